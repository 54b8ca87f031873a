/*
 * Sends requests through the script-facing web calls to servers inside the test and checks both
 * what arrives there and what comes back. The fixture points the configuration at a server that
 * echoes a request as text, and collects replies and errors in one list, which the tests read
 * after stepping frames until something has arrived. Further tests replace the echo with signing
 * back ends, faults or very large packed replies. The last test needs no server and checks the
 * decoding of reply text alone.
 */
#include "client/core/WebSCRequest.h"

#include "client/core/ClientSettings.h"
#include "client/core/ReplyText.h"
#include "client/core/ScriptJson.h"
#include "client/core/ShieldWordTrie.h"
#include "client/core/XConfig.h"
#include "client/core/XWebUtility.h"
#include "engine/device/Application.h"
#include "engine/io/Json.h"
#include "tests/client/ClientFixture.h"
#include "tools/server/Authority.h"
#include "tools/server/BackEnd.h"

#include <nlohmann/json.hpp>

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace
{
class WebSCRequestTest : public ClientTest
{
protected:
    void SetUp() override
    {
        ClientTest::SetUp();
        Configure(server.address());
        // Answers for the paths that have no handler of their own, so a test can compare a whole
        // request as one line.
        server.Add("/",
                   [](const HttpRequest& request)
                   {
                       // Nineteen characters are just the length of multipart/form-data, which
                       // cuts off the boundary that follows it.
                       std::string text = request.method + ' ' + request.path + '?' + request.queryText +
                                          ' ' + request.Header("content-type").substr(0, 19) + ' ';
                       for (const auto& [name, content] : request.FormSections())
                           text += name + '=' + content + ';';
                       // A form is shown by its sections, anything else by its raw body, so the
                       // content never appears twice.
                       return HttpReply{.body = text + (request.FormSections().empty() ? request.body : "")};
                   });
    }
    static void Configure(const std::string& address)
    {
        // All settings lead to one server but differ in their path prefix, so the path that it
        // sees tells which setting a call used.
        XConfig::s_DefaultConfig = New<XConfig>();
        XConfig::s_DefaultConfig->m_CenterUrl = address;
        XConfig::s_DefaultConfig->m_CenterUrlTest = address + "/test";
        XConfig::s_DefaultConfig->m_MonitorAppUrl = address + "/monitor";
        XConfig::s_DefaultConfig->m_ResourceCode = "code";
        XConfig::s_DefaultConfig->m_ChannelName = "channel";
        XWebUtility::s_UploadImageUrl = address + "/kq_api/";
    }
    /// The back end with the demo's secrets.
    static BackEnd TheBackEnd()
    {
        const ClientSettings& settings = ClientSettings::Get();
        // The last two values have to match m_ResourceCode and m_ChannelName in Configure.
        return BackEnd({settings.signingKey, settings.replySuffix, "code", "channel"});
    }

    WebSCRequest::ResponseAction Note()
    {
        return [this](const std::string& text) { replies.push_back(text); };
    }
    // Errors go into the same list as replies, so its size counts every outcome and shows whether
    // a request was answered twice.
    WebSCRequest::ErrorAction NoteError()
    {
        return [this](ErrorType type, WebRequest*)
        { replies.push_back(type == ErrorType::TimeOut ? "time" : "error"); };
    }
    /// What the server saw of one request.
    std::string Ask(const std::function<void()>& request)
    {
        // Clearing first keeps the outcome of an earlier request from being taken for this one.
        replies.clear();
        request();
        WaitUntil([this] { return !replies.empty(); });
        return replies.empty() ? std::string() : replies[0];
    }

    WebServer server;
    std::vector<std::string> replies;
};

TEST_F(WebSCRequestTest, AScriptUsesAllOfIt)
{
    Authority authority;
    ASSERT_TRUE(authority.WriteCertificate(folder / "ca.pem"));
    ASSERT_TRUE(WebTransfer::SetCertificateAuthority(folder / "ca.pem"));
    WebServer secure(0, &authority);
    secure.Add("/client/greet",
               TheBackEnd().Port(
                   [](const HttpRequest& request) {
                       // Quotes, a percent sign and a line break are characters that escaping or
                       // decoding on the way could damage.
                       return nlohmann::json{{"code", 1000},
                                             {"data", "Hello " + request.Field("name") + ", \"100%\"\n"}};
                   }));
    // As the page of the packaged configuration, under the scheme that the request itself makes safe.
    std::string address = "http" + secure.address().substr(5);
    WritePackage("default.xcfg", R"({"m_CenterUrl": ")" + address +
                                     R"(", "m_ResourceCode": "code", "m_ChannelName": "channel"})");
    // Drops the configuration made in SetUp, which names the other server, so that the packaged
    // page is the one in use.
    XConfig::s_DefaultConfig = nullptr;
    SensitiveLibrary::sl = New<SensitiveLibrary>();
    SensitiveLibrary::sl->list = {"darn"};

    // The error handler sets failure, which ends the waiting loop too. The greeting is then the
    // error text, and the check for a JSON object below prints it.
    Lua(R"(
        local util = require "native.util"
        local config = native.XConfig.ReadConfigAtFile()
        ticks, greeting = 0, nil
        native.TimerManager.AddTimer(function() ticks = ticks + 1 end, 0.001, 0)
        native.TimerManager.AddCoroutine(util.routine(function()
            native.WebSCRequest.LGet({name = "d a r n 中文", token = "s3cret"}, "client", "greet", function(reply)
                answer = reply
            end, function(kind, request) failure = request.error end, 20000, nil, true)
            while not answer and not failure do coroutine.yield() end
            greeting = native.ShieldWordTrie.GetFilterWord(answer or failure)
            native.LocalCacheUtility.SaveString("greeting", greeting)
            native.LocalCacheUtility.SaveAll()
        end)))");
    WaitUntil([this] { return Lua("return greeting") != "nil"; });
    // Opens the stored preferences, so the text compared is the one that went through SaveAll and
    // not the script's variable.
    ASSERT_TRUE(Preferences::Open(folder / "preferences"));
    std::string kept = Preferences::GetString("greeting");
    nlohmann::json reply = nlohmann::json::parse(kept, nullptr, false);
    ASSERT_TRUE(reply.is_object()) << kept;
    // The word is found although it is written with spaces, and a single star replaces all of it;
    // the text around it is unchanged.
    EXPECT_EQ(reply["data"], "Hello * 中文, \"100%\"\n");
    // The script's timer went on running while the request was under way.
    EXPECT_NE(Lua("return ticks"), "0");
    // Neither the token sent, nor the signing key, nor the token in the reply may turn up in a log
    // line.
    for (const std::string& line : log())
        for (const std::string& secret :
             {std::string("s3cret"), ClientSettings::Get().signingKey, reply["token"].get<std::string>()})
            EXPECT_THAT(line, Not(HasSubstr(secret)));
}

TEST_F(WebSCRequestTest, SaysWhatItIsAskedToSay)
{
    // The mirror does not compress, so what inflates replies is asked without a handler for text.
    const LuaTable param(LuaState::Run("return {b = 'x y', a = 1, c = ''}", "=test")[0]);
    // Keys are sorted, as a Lua table has no order of its own, and the empty c is left out. The
    // signature is made over the escaped text.
    const std::string query = "a=1&b=x%20y", sign = "&sign=" + XWebUtility::Sign(query);
    const std::string url = server.address() + "/any";
    auto error = NoteError();
    // The calls without a signature arrive with a plain space, the signed ones below with %20.
    EXPECT_EQ(Ask([&] { WebSCRequest::LC2UrlGet(param, url, Note(), error); }), "GET /any?a=1&b=x y  ");
    EXPECT_EQ(Ask([&] { WebSCRequest::LC2UrlGet(url, "q=1", Note(), error); }), "GET /any?q=1  ");
    // Despite its name this call posts, with the text as a JSON body.
    EXPECT_EQ(Ask([&] { WebSCRequest::LCPDataGet("{}", url, Note(), error); }),
              "POST /any? application/json {}");
    EXPECT_EQ(Ask([&] { WebSCRequest::DownloadFile(param, url, Note(), error); }),
              "GET /any?" + query + sign + "  ");
    EXPECT_EQ(Ask([&] { WebSCRequest::GetImage(param, Note(), error); }),
              "GET /kq_api/downImage2.php?" + query + sign + "  ");
    // The text arrives as the raw body, not as a named section, so backslash and plus have to come
    // through unchanged.
    EXPECT_EQ(Ask([&] { WebSCRequest::PostImage(param, "a\\z+", Note(), error); }),
              "POST /kq_api/upImage2.php?" + query + sign + " multipart/form-data a\\z+");

    server.Add("/pc", [](const HttpRequest& request)
               { return HttpReply{.body = request.Header("signature") + request.Header("version")}; });
    // The signature is the MD5 of the body with the key appended, here of {}key.
    EXPECT_EQ(Ask([&] { WebSCRequest::LCPDataPCPost("{}", server.address() + "/pc", "key", Note(), error); }),
              MD5Utility::StringMd5("{}key") + "1.0");

    WebSCRequest::LC2OpenUrl(param, "app:page");
    // With the last argument set, the parameters are left off and the address opens as it is.
    WebSCRequest::LC2OpenUrl(param, "app:page", true);
    WebSCRequest::LC2OpenUrl("http://a", "x=1");
    EXPECT_THAT(Application::openedAddresses(), ElementsAre("app:page?" + query, "app:page", "http://a?x=1"));
}

TEST_F(WebSCRequestTest, FindsTheRightServerForEachPort)
{
    const nlohmann::json param = {{"a", 1}};
    const LuaTable files(LuaState::Run("return {'first', 'second'}", "=test")[0]), none = LuaTable::New();
    // The two calls treat these ports in opposite ways: NGet sends step_record to the monitor and
    // report_step to the centre, Get sends report_step to the test address and step_record to the
    // centre. Empty handlers must be accepted as well.
    WebSCRequest::NGet(param, "client", "step_record", {}, {});
    WebSCRequest::NGet(param, "client", "report_step", {}, {});
    WebSCRequest::Get(param, "client", "report_step", {}, {});
    WebSCRequest::Get(param, "client", "step_record", {}, {});
    // Content in the last argument turns the request into a POST; without files, MultiFilePost
    // becomes a GET.
    WebSCRequest::LGet(none, "client", "report_step", {}, {}, -1, "picture");
    WebSCRequest::MultiFilePost(none, "a", "b", none, {}, {});
    WebSCRequest::MultiFilePost(none, "a", "b", files, {}, {});
    // The form data is shared by all requests, so it has to be empty again as soon as the call
    // returns, or the next form would carry the old files.
    EXPECT_THAT(WebSCRequest::formData, IsEmpty());
    WaitUntil([this] { return server.requests().size() == 7; });
    std::vector<std::string> seen;
    for (const WebServer::Entry& entry : server.requests())
        seen.push_back(entry.method + ' ' + entry.target.substr(0, entry.target.find("sign=")));
    // The requests run side by side, so their order of arrival is not fixed.
    EXPECT_THAT(seen, testing::UnorderedElementsAre(
                          "GET /monitor/client/step_record?a=1&", "GET /client/report_step?a=1&",
                          "GET /test/client/report_step?a=1&", "GET /client/step_record?a=1&",
                          "POST /test/client/report_step?&", "GET /a/b?&", "POST /a/b?&"));
}

TEST_F(WebSCRequestTest, ReportsFailuresOnce)
{
    server.SetFault("/slow", {.delay = 60'000});
    server.SetFault("/bad", {.status = 500});
    auto get = [&](const std::string& path, int timeout)
    { WebSCRequest::LC2UrlGet(server.address() + path, "", Note(), NoteError(), timeout); };
    EXPECT_EQ(Ask([&] { get("/bad", 3000); }), "error");
    // Nothing is expected to listen on port 1, so the connection itself fails.
    EXPECT_EQ(Ask([&] { WebSCRequest::LC2UrlGet("http://127.0.0.1:1/", "", Note(), NoteError()); }), "error");
    // It cannot be inflated: an empty text, and a line in the log.
    EXPECT_EQ(Ask([&] { WebSCRequest::Get(nlohmann::json::object(), "a", "b", Note(), NoteError()); }), "");
    ASSERT_FALSE(log().empty());
    TakeLog(log().back());

    replies.clear();
    get("/slow", 3000);
    // Three steps make 2.7 s, still below the limit of 3 s; the next 0.5 s goes past it. The five
    // steps after that show that the timed-out request reports nothing more.
    Steps(3, 0.9);
    EXPECT_THAT(replies, IsEmpty());
    Step(0.5);
    EXPECT_THAT(replies, ElementsAre("time"));
    Steps(5, 1);
    EXPECT_EQ(replies.size(), 1u);
}

TEST_F(WebSCRequestTest, PostsFilesAsAForm)
{
    server.Add("/a/files", TheBackEnd().Port(
                               [](const HttpRequest& request)
                               {
                                   std::string text;
                                   for (const auto& [name, content] : request.FormSections())
                                       text += name + '=' + content + ';';
                                   return nlohmann::json{{"data", text}};
                               }));
    // The empty table in the middle is skipped and the numbering closes up, so the second text is
    // named 1 and not 2.
    Lua(R"(native.WebSCRequest.MultiFilePost({x = 1}, "a", "files", {"first", {}, "second"},
                                            function(text) reply = text end))");
    WaitUntil([this] { return Lua("return reply") != "nil"; });
    EXPECT_THAT(Lua("return reply"), HasSubstr("0=first;1=second;"));
}

TEST_F(WebSCRequestTest, RepliesCanBeAskedForProof)
{
    Authority authority;
    ASSERT_TRUE(authority.WriteCertificate(folder / "ca.pem"));
    ASSERT_TRUE(WebTransfer::SetCertificateAuthority(folder / "ca.pem"));
    WebServer secure(0, &authority);
    const std::string& key = ClientSettings::Get().signingKey;
    const std::string& suffix = ClientSettings::Get().replySuffix;
    // The first back end shares both secrets with the client. The second accepts the request but
    // proves its reply with another suffix. The third has another key and so refuses the request.
    const std::pair<const char*, BackEnd> ports[] = {
        {"/a/good", TheBackEnd()},
        {"/a/forged", BackEnd({key, "another suffix", "code", "channel"})},
        {"/a/refused", BackEnd({"another key", suffix, "", ""})}};
    for (const auto& [path, backEnd] : ports)
        secure.Add(path, backEnd.Port(
                             [](const HttpRequest&) {
                                 return nlohmann::json{{"code", "1000"}, {"data", "1+1"}};
                             }));
    XConfig::s_DefaultConfig->m_CenterUrl = "http" + secure.address().substr(5); // made safe by the request
    auto ask = [&](const char* port) {
        WebSCRequest::NGet(nlohmann::json{{"x", 1}}, "a", port, Note(), NoteError(), -1, true);
    };
    // Asked first and seen by the server before the next request starts: if its reply were handed
    // on late, it could take the place of the good one or raise the final count.
    ask("forged");
    WaitUntil([&] { return secure.requests().size() == 1; });
    EXPECT_THAT(Ask([&] { ask("good"); }), HasSubstr(R"("data":"1+1")"));
    EXPECT_THAT(Ask([&] { ask("refused"); }), HasSubstr("not signed")); // only a success needs a proof
    EXPECT_EQ(replies.size(), 1u);

    // The client was given only the first authority's certificate, so a server certified by
    // another one ends in an error.
    Authority unknown;
    WebServer stranger(0, &unknown);
    XConfig::s_DefaultConfig->m_CenterUrl = stranger.address();
    EXPECT_EQ(Ask([&] { ask("good"); }), "error");
}

TEST_F(WebSCRequestTest, NoReplyHoldsUpTheFrame)
{
    // Counts the processor time of this thread alone, in seconds, so sleeping and the work of
    // other threads do not add to a frame.
    const auto processorTime = []
    {
        timespec now;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
        return double(now.tv_sec) + double(now.tv_nsec) / 1e9;
    };
    // Does with a reply what costs time on arrival: decoding, shortening for the log, parsing and
    // building a Lua table. Text that cannot be parsed becomes an empty value, so the reply is
    // still counted.
    const auto read = [this](const std::string& reply)
    {
        const std::string text = WholeReply(reply);
        XWebUtility::JsonForLog(text);
        ToLuaTable(ParseJson(text).ValueOr({}));
        replies.push_back(text);
    };
#ifdef __SANITIZE_ADDRESS__
    // The address sanitizer slows the same work down, so the limit is ten times as high.
    constexpr double c_longest = 0.5;
#else
    constexpr double c_longest = 0.05;
#endif
    std::string chinese, numbers = R"({"code": 1000, "data": [0)";
    // Each escape has six characters, so ten million of them fill the 60,000,000.
    while (chinese.size() < 60'000'000)
        chinese += "\\u4e2d";
    while (numbers.size() < 1'000'000)
        numbers += ",0";
    // The short Chinese text is cut at 1,048,576 characters, four into an escape, so it ends in a
    // broken one. The numbers are closed to valid JSON with about half a million elements, which
    // tests the building of the table.
    for (const std::string& text : {std::string(60'000'000, '\\'), chinese, std::string(1 << 20, '\\'),
                                    chinese.substr(0, 1 << 20), numbers + "]}"})
    {
        // Packed once in the capture, not again for each request.
        server.Add("/a/b", [packed = BackEnd::Compress(text)](const HttpRequest&)
                   { return HttpReply{.body = packed}; });
        replies.clear();
        WebSCRequest::Get(nlohmann::json::object(), "a", "b", read, NoteError());
        double longest = 0;
        for (int i = 0; i < 5000 && replies.empty(); ++i)
        {
            // Gives the other threads real time to work; measuring starts after it, so only the
            // step counts.
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            const double start = processorTime();
            Step(0.001);
            longest = std::max(longest, processorTime() - start);
        }
        // The slowest single step decides, not the average. The message shows 20 characters, as
        // the text can have 60 million.
        EXPECT_LT(longest, c_longest) << text.substr(0, 20);
        EXPECT_EQ(replies.size(), 1u);
    }
    TakeLog("more than");
    TakeLog("more than");
}

TEST(ReplyTextTest, UndoesTheEscapesOfTheBackEnd)
{
    // Percent signs and plus are undone first, then backslashes, so %5Cn becomes a backslash with
    // n and then a line break. A percent sign without two hex digits stays as it is. Two
    // surrogates join into one character, and octal 101 is 65, the letter A.
    const std::pair<const char*, const char*> cases[] = {
        {"plain 中 text", "plain 中 text"},
        {"%E4%B8%AD+a%2Bb%zz%", "中 a+b%zz%"},
        {R"({"a":"x\"y\/"})", R"({"a":"x"y/"})"},
        {R"(\u4e2d\ud83d\ude00\x41\101\7\cA\t\\\.)", "中😀AA\a\x01\t\\."},
        {"%5Cn", "\n"},
        {"", ""}};
    for (auto [reply, text] : cases)
        EXPECT_EQ(DecodeReply(reply), text) << reply;
    // One unknown or incomplete escape voids the whole text, even after good letters as in a\q.
    // The last case becomes a lone backslash only once its percent code is undone.
    for (const char* reply : {"\\", "a\\q", "\\_", "\\8", "\\u12", "\\xg1", "\\c1", "\\中", "%5C"})
        EXPECT_EQ(DecodeReply(reply), std::nullopt) << reply;
}
} // namespace
