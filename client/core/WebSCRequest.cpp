/*
 * Builds the addresses and bodies of web requests, sends them and turns the replies into calls of
 * the handlers. Each request method prepares a WebRequest and a Reader, and Start hands both to
 * the coroutine Exchange, which waits frame by frame. Exchange alone decides about failure: an
 * error of the request, a time limit that has passed or a Reader that returns false leads to the
 * error handler. The Reader otherwise inflates, checks and decodes the reply as its method asks
 * and calls the response handler itself. LC2OpenUrl stands apart, as it only passes an address to
 * the system.
 */
#include "client/core/WebSCRequest.h"

#include "client/core/ClientSettings.h"
#include "client/core/GameSdkData.h"
#include "client/core/ReplyText.h"
#include "client/core/ScriptJson.h"
#include "client/core/TimerManager.h"
#include "client/core/XConfig.h"
#include "client/core/XLogger.h"
#include "client/core/XWebUtility.h"
#include "engine/device/Application.h"
#include "engine/io/Json.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

#include <nlohmann/json.hpp>

REGISTER_ENUM(ErrorType)
{
    c.Value("Request", ErrorType::Request);
    c.Value("TimeOut", ErrorType::TimeOut);
}

REGISTER(WebSCRequest)
{
    c.Constructor<>();
    using Script = const LuaTable&;
    using Text = const std::string&;
    using Response = WebSCRequest::ResponseAction;
    using Error = WebSCRequest::ErrorAction;
    // Exchange compares only limits above 0, so -1 makes it wait for as long as the request takes.
    constexpr std::int64_t c_noLimit = -1;

    // Scripts pass a Lua table where this method takes JSON, hence the conversion in a wrapper.
    // The values in braces stand for the last parameters, here the error handler, the time limit
    // and `isVerify`; their order must follow the signature.
    c.Operation<[](Script param, Text portType, Text portName, Response response, Error errAction,
                   std::int32_t timeout, bool isVerify) {
        NGet(FromLuaTable(param), portType, portName, response, errAction, timeout, isVerify);
    }>("NGet", {nullptr, c_noLimit, false});
    c.Operation<[](Script param, Text portType, Text portName, Response response, Error errAction,
                   std::int32_t timeout, bool isVerify) {
        Get(FromLuaTable(param), portType, portName, response, errAction, timeout, isVerify);
    }>("Get", {nullptr, c_noLimit, false});
    // Takes the Lua table as it is, so no wrapper is needed. The second `nullptr` stands for no
    // image, which makes it a GET.
    c.Operation<&WebSCRequest::LGet>("LGet", {nullptr, c_noLimit, nullptr, false});
    c.Operation<&WebSCRequest::MultiFilePost>("MultiFilePost", {nullptr, c_noLimit});
    c.Operation<&WebSCRequest::LCPDataGet>("LCPDataGet", {nullptr, c_noLimit});
    c.Operation<&WebSCRequest::LCPDataPCPost>("LCPDataPCPost", {nullptr, c_noLimit});
    // Both forms share one script name and differ in the first parameter, a table or a string.
    // `Overload` picks the C++ function meant by each registration.
    c.Operation<Overload<Script, Text, Response, Error, std::int32_t>(&WebSCRequest::LC2UrlGet)>(
        "LC2UrlGet", {nullptr, c_noLimit});
    c.Operation<Overload<Text, Text, Response, Error, std::int32_t>(&WebSCRequest::LC2UrlGet)>(
        "LC2UrlGet", {nullptr, c_noLimit});
    c.Operation<&WebSCRequest::DownloadFile>("DownloadFile", {nullptr, c_noLimit});
    c.Operation<&WebSCRequest::GetImage>("GetImage", {nullptr, c_noLimit});
    c.Operation<&WebSCRequest::PostImage>("PostImage", {nullptr, c_noLimit});
    c.Operation<Overload<Script, Text, bool>(&WebSCRequest::LC2OpenUrl)>("LC2OpenUrl", {false});
    c.Operation<Overload<Text, Text>(&WebSCRequest::LC2OpenUrl)>("LC2OpenUrl", {""});
    c.Static<&WebSCRequest::tempfileBytelist>("tempfileBytelist");
    c.Static<&WebSCRequest::formData>("formData");
}

namespace
{
using ResponseAction = WebSCRequest::ResponseAction;
using ErrorAction = WebSCRequest::ErrorAction;

/// What to make of a good reply; false when it cannot be read.
using Reader = std::function<bool(const WebRequest& reply)>;

/// Sends the request and sees it through to one of the handlers.
Ref<Routine> Exchange(Ref<WebRequest> request, std::int32_t timeout, ErrorAction errAction, Reader read)
{
    // The parameters are taken by value because the coroutine outlives the call that started it;
    // references would dangle after the first wait.
    request->Send();
    const double start = Clock::realTime();
    // Stays at this value unless the time limit strikes, so a reply that cannot be read is also
    // reported as `Request`.
    ErrorType error = ErrorType::Request;
    // Completion is tested before the clock in each pass, so a reply that is there when the
    // coroutine resumes still counts, even if the limit has passed meanwhile. With a limit of 5000
    // and a start at 10.0, a request still open at 15.02 has taken 5020 ms and times out.
    while (!request->isDone() && error != ErrorType::TimeOut)
        if (timeout > 0 && (Clock::realTime() - start) * 1000 > timeout)
            error = ErrorType::TimeOut;
        else
            co_await NextFrame();
    // The order matters: `read` may only see a finished request without an error. It also calls
    // the response handler, so a true result means that nothing is left to do.
    if (!request->isDone() || !request->error().empty() || !read(*request))
        errAction.Raise(error, request);
    // Comes after the handlers, since they may still look into the request. They should copy what
    // they need later.
    request->Dispose();
}

// Returns without waiting for the reply. The handlers and the request belong to the coroutine from
// here on.
void Start(Ref<WebRequest> request, std::int32_t timeout, ErrorAction errAction, Reader read)
{
    TimerManager::AddCoroutine(Exchange(std::move(request), timeout, std::move(errAction), std::move(read)));
}

// Cuts every occurrence of `from` out and puts nothing in its place: "a12b12c" without "12"
// becomes "abc".
std::string Replaced(std::string text, const std::string& from)
{
    std::string result;
    std::size_t at = 0;
    // An empty `from` would be found at every position without moving `at` forward, so it is ruled
    // out before the search.
    for (std::size_t found; !from.empty() && (found = text.find(from, at)) != std::string::npos;
         at = found + from.size())
        result.append(text, at, found - at);
    return result.append(text, at);
}

/// Whether the reply comes from the back end. Only those that report success carry a proof.
bool LocalVerifyPhp(const std::string& reply)
{
    Result<nlohmann::json> json = ParseJson(reply);
    if (!json || !json->is_object() || TextOf(json->value("code", nlohmann::json())) != "1000")
        return true;
    std::string token = TextOf(json->value("token", nlohmann::json()));
    if (token.size() != 32) // no digest, and a long one would take an age to be cut out
        return false;
    // Rebuilds the text that was signed: anything after the last brace is dropped and the token's
    // digits are cut out, while its quotes stay. So `{"code":1000,"token":"<digest>"}` is hashed
    // as `{"code":1000,"token":""}`. The raw reply is used, not the parsed JSON, because writing
    // it out again could change spaces or the order of keys.
    std::string body = Replaced(reply.substr(0, reply.rfind('}') + 1), token);
    // The digest covers resource code, platform, body and suffix in just this order, and a missing
    // code or platform counts as empty text. The comparison is case-sensitive.
    return token == MD5Utility::StringMd5(XConfig::Get().m_ResourceCode.value_or("") +
                                          GameSdkData::GetPlatform().value_or("") + body +
                                          ClientSettings::Get().replySuffix);
}

// Makes the Reader for text replies. The lambda copies its settings, as it runs long after this
// function has returned.
Reader ForText(ResponseAction response, bool isPacked, bool isVerify = false)
{
    return [=](const WebRequest& reply)
    {
        // Without a handler there is nobody to read for, so the content is neither inflated nor
        // checked and cannot cause an error.
        if (!response)
            return true;
        // An empty body is no compressed data and skips the inflating; it goes on as empty text.
        bool mustInflate = isPacked && !reply.data().empty();
        std::string text = mustInflate ? XWebUtility::Decompress(reply.data()) : std::string(reply.text());
        // The check needs the inflated text but must come before decoding, as the digest was made
        // over the undecoded form. Returning true keeps Exchange from calling the error handler.
        if (isVerify && !LocalVerifyPhp(text))
            return true;
        std::optional<std::string> decoded = DecodeReply(text);
        if (decoded)
        {
            // Lives exactly as long as the handler runs, so it must be declared before `Raise` and
            // in the same block.
            UndecodedReply source(text);
            response.Raise(*decoded);
        }
        // False when decoding failed, which Exchange reports as a `Request` error.
        return decoded.has_value();
    };
}

// For replies that are not text: the bytes go out as they came, and an empty body is a success
// too.
Reader ForBytes(WebSCRequest::ResponseImagAction response)
{
    return [=](const WebRequest& reply)
    {
        Log::Info(Format("{0} bytes from {1}", reply.data().size(), XWebUtility::ForLog(reply.url())));
        response.Raise(reply.data());
        return true;
    };
}

std::string Secure(std::string address, bool isSecure)
{
    constexpr std::string_view c_plain = "http://";
    return isSecure && address.starts_with(c_plain) ? "https://" + address.substr(c_plain.size()) : address;
}

/// The test server takes the reports of one port.
const std::string& BaseFor(const std::string& portType, const std::string& portName)
{
    bool isReport = portType == "client" && portName == "report_step";
    return isReport ? XConfig::Get().m_CenterUrlTest : XConfig::Get().centerUrl();
}

// Common end of the two JSON posts: adds logging around both handlers and expects replies that are
// not compressed.
void PostJson(Ref<WebRequest> request, const ResponseAction& response, ErrorAction errAction,
              std::int32_t timeout)
{
    // Time-outs are passed on without a log line, since the request has no error text of its own
    // then.
    auto fail = [errAction](ErrorType type, WebRequest* failed)
    {
        if (type == ErrorType::Request)
            Log::Info(failed->error());
        errAction.Raise(type, failed);
    };
    // Wraps the usual text Reader, so the size is logged even if the content cannot be decoded
    // afterwards.
    Reader read = [deliver = ForText(response, false)](const WebRequest& reply)
    {
        Log::Info(Format("{0} bytes from {1}", reply.data().size(), XWebUtility::ForLog(reply.url())));
        return deliver(reply);
    };
    Start(std::move(request), timeout, fail, std::move(read));
}

constexpr const char* c_json = "application/json";
constexpr const char* c_form =
    "multipart/form-data"; ///< the image service wants it so, though it gets plain bytes
} // namespace

void WebSCRequest::NGet(const Table& param, const std::string& portType, const std::string& portName,
                        ResponseAction response, ErrorAction errAction, std::int32_t timeout, bool isVerify)
{
    // This one port has a server of its own; every other pair goes to the center address.
    bool isMonitor = portType == "client" && portName == "step_record";
    // Built once and used for both the address and the signature, so that what is signed is
    // exactly what is sent.
    std::string query = XWebUtility::GenUrlParam(param);
    std::string address =
        Format("{0}/{1}/{2}?", isMonitor ? XConfig::Get().m_MonitorAppUrl : XConfig::Get().centerUrl(),
               portType, portName) +
        query + "&sign=" + XWebUtility::Sign(query);
    XLogger::DEBUG_Format("WebSCRequest::GenSCParameters. {0}", XWebUtility::ForLog(address));
    // `isVerify` has two effects that belong together: it moves the request to https and makes the
    // Reader check the reply.
    Start(WebRequest::Get(Secure(address, isVerify)), timeout, std::move(errAction),
          ForText(std::move(response), true, isVerify));
}

void WebSCRequest::Get(const Table& param, const std::string& portType, const std::string& portName,
                       ResponseAction response, ErrorAction errAction, std::int32_t timeout, bool isVerify)
{
    // Nothing is put between the two parts, so GenSCParameters has to supply the path as well as
    // the query.
    std::string address =
        BaseFor(portType, portName) + XWebUtility::GenSCParameters(param, portType, portName);
    Start(WebRequest::Get(Secure(address, isVerify)), timeout, std::move(errAction),
          ForText(std::move(response), true, isVerify));
}

void WebSCRequest::LGet(const LuaTable& param, const std::string& portType, const std::string& portName,
                        ResponseAction response, ErrorAction errAction, std::int32_t timeout,
                        std::optional<std::string> sendImage, bool isVerify)
{
    std::string address = Secure(
        BaseFor(portType, portName) + XWebUtility::GenSCParameters(param, portType, portName), isVerify);
    // The presence of `sendImage` decides, not its length: an empty string still makes a POST. The
    // parameters stay in the address in both cases, and the image alone is the body.
    Start(sendImage ? WebRequest::Post(address, *std::move(sendImage), c_form) : WebRequest::Get(address),
          timeout, std::move(errAction), ForText(std::move(response), true, isVerify));
}

void WebSCRequest::MultiFilePost(const LuaTable& param, const std::string& portType,
                                 const std::string& portName, const LuaTable& fileTable,
                                 ResponseAction response, ErrorAction errAction, std::int32_t timeout)
{
    std::string address = Format("{0}/{1}/{2}?", XConfig::Get().centerUrl(), portType, portName) +
                          XWebUtility::GenImageParameters(param);
    // Both lists are shared by all calls and open to scripts, so leftovers must go before new
    // entries are added.
    tempfileBytelist.clear();
    formData.clear();
    // The keys of the table are ignored; only its values are sent.
    fileTable.ForEach<LuaValue, std::string>([](const LuaValue&, const std::string& file)
                                             { tempfileBytelist.push_back(file); });
    // Each section is named by its position, since the size is read before the entry is added:
    // "0", "1", "2" and so on.
    for (const std::string& file : tempfileBytelist)
        formData.push_back({ToText(formData.size()), file});
    Log::Info("url:" + XWebUtility::ForLog(address));

    // A table without strings leads to a plain GET. Otherwise `std::exchange` moves the sections
    // into the request and leaves `formData` empty for the next call.
    Ref<WebRequest> request = formData.empty()
                                  ? WebRequest::Get(address)
                                  : WebRequest::PostForm(address, std::exchange(formData.stored(), {}));
    tempfileBytelist.clear();
    Start(std::move(request), timeout, std::move(errAction), ForText(std::move(response), true));
}

void WebSCRequest::LCPDataGet(std::string content, const std::string& url, ResponseAction response,
                              ErrorAction errAction, std::int32_t timeout)
{
    // Sends a POST, whatever the name suggests; `content` is expected to be finished JSON text.
    PostJson(WebRequest::Post(url, std::move(content), c_json), response, std::move(errAction), timeout);
}

void WebSCRequest::LCPDataPCPost(std::string content, const std::string& url, const std::string& secretKey,
                                 ResponseAction response, ErrorAction errAction, std::int32_t timeout)
{
    // Must be computed before the next statement moves `content` away. The key is appended
    // straight to the content, without a separator, and is not sent itself.
    std::string signature = MD5Utility::StringMd5(content + secretKey);
    Ref<WebRequest> request = WebRequest::Post(url, std::move(content), c_json);
    request->SetHeader("signature", signature);
    request->SetHeader("version", "1.0");
    PostJson(std::move(request), response, std::move(errAction), timeout);
}

void WebSCRequest::LC2UrlGet(const LuaTable& param, const std::string& url, ResponseAction response,
                             ErrorAction errAction, std::int32_t timeout)
{
    LC2UrlGet(url, XWebUtility::GenSCParameters(param), std::move(response), std::move(errAction), timeout);
}

void WebSCRequest::LC2UrlGet(const std::string& url, const std::string& param, ResponseAction response,
                             ErrorAction errAction, std::int32_t timeout)
{
    // The question mark is added even if `param` is empty, unlike in LC2OpenUrl.
    std::string address = url + "?" + param;
    XLogger::DEBUG_Format("LC2UrlGet WebSCRequest::GenSCParameters. {0}", XWebUtility::ForLog(address));
    Start(WebRequest::Get(address), timeout, std::move(errAction), ForText(std::move(response), false));
}

void WebSCRequest::DownloadFile(const LuaTable& param, const std::string& url, ResponseImagAction response,
                                ErrorAction errAction, std::int32_t timeout)
{
    // The parameters go through GenImageParameters here, not through GenSCParameters as in
    // LC2UrlGet.
    Start(WebRequest::Get(url + "?" + XWebUtility::GenImageParameters(param)), timeout, std::move(errAction),
          ForBytes(std::move(response)));
}

void WebSCRequest::GetImage(const LuaTable& param, ResponseImagAction response, ErrorAction errAction,
                            std::int32_t timeout)
{
    // The script name is appended directly, so `s_UploadImageUrl` has to end with a slash. The
    // same holds for PostImage.
    DownloadFile(param, XWebUtility::s_UploadImageUrl + "downImage2.php", std::move(response),
                 std::move(errAction), timeout);
}

void WebSCRequest::PostImage(const LuaTable& param, std::string byteArray, ResponseAction response,
                             ErrorAction errAction, std::int32_t timeout)
{
    std::string address =
        XWebUtility::s_UploadImageUrl + "upImage2.php?" + XWebUtility::GenImageParameters(param);
    // The reply is handed over without inflating or decoding. As the Reader returns true, only a
    // failed or late request reaches the error handler.
    Start(WebRequest::Post(address, std::move(byteArray), c_form), timeout, std::move(errAction),
          [response = std::move(response)](const WebRequest& reply)
          {
              response.Raise(std::string(reply.text()));
              return true;
          });
}

void WebSCRequest::LC2OpenUrl(const LuaTable& param, const std::string& url, bool nonuseParam)
{
    // Both branches pass a complete address and an empty `param`, so the other overload adds no
    // second question mark.
    if (nonuseParam)
        LC2OpenUrl(url, std::string());
    else
        LC2OpenUrl(url + "?" + XWebUtility::GenSCParameters(param), std::string());
}

void WebSCRequest::LC2OpenUrl(const std::string& url, const std::string& param)
{
    std::string address = param.empty() ? url : url + "?" + param;
    XLogger::DEBUG_Format("LC2OpenUrl WebSCRequest::GenSCParameters. {0}", XWebUtility::ForLog(address));
    Application::OpenAddress(address);
}
