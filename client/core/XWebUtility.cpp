#include "client/core/XWebUtility.h"

#include "client/core/ClientSettings.h"
#include "client/core/ScriptJson.h"
#include "client/core/XLogger.h"
#include "engine/io/Cipher.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "engine/io/Inflate.h"
#include "engine/io/Json.h"
#include "engine/io/OrThrow.h"
#include "engine/io/Utf8.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

#include <nlohmann/json.hpp>

REGISTER(XWebUtility, Counted)
{
    using Script = const LuaTable&;
    c.Constructor<>();
    c.Constant("REGEX_SIGNATURE_END", std::string(XWebUtility::REGEX_SIGNATURE_END));
    c.Static<&XWebUtility::s_UploadImageUrl>("s_UploadImageUrl");
    c.Operation<Overload<std::string_view>(&XWebUtility::EscapeURL)>("EscapeURL");
    c.Operation<Overload<std::string_view, std::string_view, std::string_view>(&XWebUtility::EscapeURL)>(
        "EscapeURL");
    c.Operation<&XWebUtility::UrlEncode>("UrlEncode");
    c.Operation<Overload<Script>(&XWebUtility::GenUrlParam)>("GenUrlParam");
    c.Operation<Overload<Script>(&XWebUtility::GenSCParameters)>("GenSCParameters");
    c.Operation<Overload<Script, std::string_view, std::string_view>(&XWebUtility::GenSCParameters)>(
        "GenSCParameters");
    c.Operation<Overload<Script, bool>(&XWebUtility::GenImageParameters)>("GenImageParameters", {false});
    c.Operation<&XWebUtility::Decompress>("Decompress");
    c.Operation<&XWebUtility::Encryption>("Encryption");
    c.Operation<&XWebUtility::Decryption>("Decryption");
    c.Operation<&XWebUtility::AesEncrypt>("AesEncrypt");
    c.Operation<&XWebUtility::AesDecrypt>("AesDecrypt");
    c.Operation<&XWebUtility::StrToBase64String>("StrToBase64String");
    c.Operation<&XWebUtility::StrBase64ToString>("StrBase64ToString");
    c.Operation<&XWebUtility::PCUrlEncode>("PCUrlEncode");
    c.Operation<[](Script table) { return XWebUtility::PCGenOrderParamString(FromLuaTable(table)); }>(
        "PCGenOrderParamString");
    c.Operation<&XWebUtility::PCGenGetSubjectParam>("PCGenGetSubjectParam");
    c.Operation<&XWebUtility::PCHacsha1Encryption>("PCHacsha1Encryption");
    c.Operation<Overload<std::string_view, Script, std::string_view>(&XWebUtility::PCGenWebSign)>(
        "PCGenWebSign");
    c.Operation<&XWebUtility::EscapeEncode>("EscapeEncode");
}

REGISTER(MD5Utility)
{
    c.Operation<&MD5Utility::StringMd5>("StringMd5");
    c.Operation<&MD5Utility::ByteMd5>("ByteMd5");
    c.Operation<&MD5Utility::FileMd5>("FileMd5");
}

REGISTER(IPAddessUtility, Component)
{
    c.Operation<&IPAddessUtility::GetIpAssress>("GetIpAssress");
}

namespace
{
/// Several times what any reply holds. A small one can grow a thousandfold, and all of it is read within one frame.
constexpr std::size_t c_largestReply = 1 << 20;

bool IsPlain(unsigned char c)
{
    return std::isalnum(c) || c == '.' || c == '-' || c == '_';
}

void AppendPercent(std::string& out, unsigned char byte, const char* digits)
{
    out += '%';
    out += digits[byte >> 4];
    out += digits[byte & 15];
}

constexpr char c_upper[] = "0123456789ABCDEF";
constexpr char c_lower[] = "0123456789abcdef";

std::string Upper(std::string_view text)
{
    std::string result(text);
    for (char& c : result)
        c = static_cast<char>(std::toupper(static_cast<unsigned char>(c)));
    return result;
}

/// The table's entries as texts. Values that are tables themselves have none here.
XWebUtility::Entries TextsOf(const XWebUtility::Table& table, bool textsOnly = false)
{
    XWebUtility::Entries entries;
    for (const auto& [key, value] : table.items())
        if (value.is_string() || (!textsOnly && value.is_primitive() && !value.is_null()))
            entries.emplace_back(key, TextOf(value));
    return entries;
}

XWebUtility::Entries TextsOf(const LuaTable& table)
{
    XWebUtility::Entries entries;
    table.ForEach<std::string, std::string>([&](const std::string& key, const std::string& value)
                                            { entries.emplace_back(key, value); });
    return entries;
}

/// key=value pairs in the order of keys.
std::string Join(XWebUtility::Entries entries)
{
    std::sort(entries.begin(), entries.end(),
              [](const auto& a, const auto& b) { return XWebUtility::KeyBefore(a.first, b.first); });
    std::string query;
    for (std::size_t i = 0; i < entries.size(); ++i)
    {
        if (i > 0 && entries[i].first == entries[i - 1].first)
            throw std::invalid_argument("The key " + entries[i].first + " is given twice");
        query.append(i ? "&" : "").append(entries[i].first).append("=").append(entries[i].second);
    }
    return query;
}

/// The same without the entries that have no value.
std::string JoinFilled(XWebUtility::Entries entries)
{
    std::erase_if(entries, [](const auto& entry) { return entry.second.empty(); });
    return Join(std::move(entries));
}

template <class Escape>
std::string Query(XWebUtility::Entries entries, Escape escape)
{
    for (auto& [key, value] : entries)
        value = escape(value);
    return JoinFilled(std::move(entries));
}

std::string Query(XWebUtility::Entries entries)
{
    return Query(std::move(entries), [](const std::string& value) { return XWebUtility::EscapeURL(value); });
}

std::string Logged(std::string_view format, std::string result)
{
    if (XLogger::s_DebugLevel <= XLogger::DebugLevel::DEBUG)
        XLogger::DEBUG_Format(format, XWebUtility::ForLog(result));
    return result;
}

std::string Unsigned(XWebUtility::Entries entries)
{
    return Logged("single tab WebSCRequest::GenSCParameters. {0} ", Query(std::move(entries)));
}

std::string ForPort(XWebUtility::Entries entries, std::string_view portType, std::string_view portName)
{
    std::string query = Query(std::move(entries), [&](const std::string& value)
                              { return XWebUtility::EscapeURL(value, portType, portName); });
    std::string sign = XWebUtility::Sign(query);
    return Logged("WebSCRequest::GenSCParameters. {0}",
                  Format("/{0}/{1}?", portType, portName) + query + "&sign=" + sign);
}

std::string ForImages(XWebUtility::Entries entries)
{
    std::string query = Query(std::move(entries));
    return Logged("WebSCRequest::GenSCParameters. {0}", query + "&sign=" + XWebUtility::Sign(query));
}

std::string WebSign(std::string_view url, const std::string& parameters, std::string_view openkey)
{
    std::string subject = XWebUtility::PCGenGetSubjectParam("Get", url, parameters, openkey);
    return XWebUtility::PCHacsha1Encryption(std::string(openkey) + "&", subject);
}
} // namespace

bool XWebUtility::KeyBefore(std::string_view a, std::string_view b)
{
    auto weight = [](unsigned char c) {
        return std::isalpha(c) ? 0x200 + std::tolower(c) : std::isdigit(c) ? 0x100 + c : int(c);
    };
    auto [atA, atB] = std::mismatch(a.begin(), a.end(), b.begin(), b.end(),
                                    [&](char x, char y) { return weight(x) == weight(y); });
    if (atA != a.end() && atB != b.end())
        return weight(*atA) < weight(*atB);
    if (a.size() != b.size())
        return a.size() < b.size();
    return a > b; // only case differs: lower case first
}

std::string XWebUtility::Sign(std::string_view query)
{
    const std::string& key = ClientSettings::Get().signingKey;
    if (key.empty()) // anybody could sign like that
    {
        Log::Warning("There is no key to sign queries with");
        return {};
    }
    return Md5Hex(std::string(query) + key);
}

bool XWebUtility::IsSecret(std::string_view name)
{
    if (name == "99") // the voice server's name for a signature
        return true;
    std::string key = Upper(name);
    // The last ones hold a platform's own record of a login.
    for (const char* word : {"SIGN", "TOKEN", "KEY", "PASS", "PWD", "SECRET", "TICKET", "SESSION", "AUTH",
                             "EXT_INFO", "EXTRAINFO", "LOGINEXT", "XLDATA"})
        if (key.find(word) != std::string::npos)
            return true;
    return false;
}

static void Blot(nlohmann::json& part, bool isSecret)
{
    if (part.is_object())
        for (const auto& [key, value] : part.items())
            Blot(value, isSecret || XWebUtility::IsSecret(key));
    else if (part.is_array())
        for (nlohmann::json& value : part)
            Blot(value, isSecret);
    else if (isSecret && part != "") // a missing one explains many a failure
        part = "***";
    else if (part.is_string())
        part = XWebUtility::JsonForLog(part.get<std::string>());
}

std::string XWebUtility::JsonForLog(const std::string& text)
{
    constexpr std::size_t c_longestLine = 1 << 16;
    if (text.size() <= c_longestLine && text.find('{') == std::string::npos)
        return ForLog(text);
    Result<nlohmann::json> shown = text.size() <= c_longestLine ? ParseJson(text) : Failure{};
    if (!shown)
        return Format("({0} bytes)", text.size());
    Blot(*shown, false);
    return shown->dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
}

std::string XWebUtility::ForLog(std::string_view address)
{
    std::string result;
    // "https://user:password@host/"
    if (const std::size_t scheme = address.find("://"); scheme != address.npos)
    {
        const std::size_t host = scheme + 3,
                          path = std::min(address.find_first_of("/?#", host), address.size());
        if (const std::size_t at = address.substr(0, path).rfind('@'); at != address.npos && at > host)
        {
            result.append(address.substr(0, host)).append("***");
            address.remove_prefix(at);
        }
    }
    for (std::size_t start = 0; start < address.size();)
    {
        std::size_t end = std::min(address.find_first_of("?&", start), address.size());
        std::string_view part = address.substr(start, end - start);
        // A nested table has its first key behind its own name: "data=token=..."
        for (std::size_t name = 0, equals; (equals = part.find('=', name)) != std::string_view::npos;
             name = equals + 1)
            if (IsSecret(part.substr(name, equals - name)))
            {
                result.append(part.substr(0, equals + 1)).append("***");
                part = {};
            }
        result += part;
        if (end < address.size())
            result += address[end];
        start = end + 1;
    }
    return result;
}

std::string XWebUtility::EscapeURL(std::string_view text)
{
    std::string result;
    result.reserve(text.size());
    for (unsigned char byte : text)
        if (IsPlain(byte))
            result += static_cast<char>(byte);
        else
            AppendPercent(result, byte, c_upper);
    return result;
}

std::string XWebUtility::EscapeURL(std::string_view text, std::string_view portType,
                                   std::string_view portName)
{
    bool written = portName == "feed_back" || portName == "report" || portName == "get_my_question" ||
                   portType == "order";
    if (!written)
        return EscapeURL(text);
    std::string cleaned;
    for (std::size_t at = 0; at < text.size();)
    {
        std::string_view rest = text.substr(at);
        if (rest.starts_with("%3D") || rest.starts_with("%3A") || rest.starts_with("%2F"))
        {
            at += 3;
            continue;
        }
        std::size_t start = at;
        char32_t c = Utf8::Next(text, at);
        if (!Utf8::IsWhiteSpace(c) && std::u32string_view(U"<>=*/").find(c) == std::string_view::npos)
            cleaned += text.substr(start, at - start);
    }
    return EscapeURL(cleaned);
}

std::string XWebUtility::UrlEncode(std::string_view text)
{
    if (text.find_first_of(".-_") != std::string_view::npos)
        return std::string(text);
    std::string result;
    for (unsigned char byte : text)
        AppendPercent(result, byte, c_lower);
    return result;
}

std::string XWebUtility::GenUrlParam(const Table& table)
{
    Entries entries;
    for (const auto& [key, value] : table.items())
        entries.emplace_back(key, value.is_structured() ? Query(TextsOf(value)) : EscapeURL(TextOf(value)));
    return JoinFilled(std::move(entries));
}

std::string XWebUtility::GenUrlParam(const Table& table, std::string (*escape)(std::string_view))
{
    return Query(TextsOf(table), escape);
}

std::string XWebUtility::GenUrlParam(const LuaTable& table)
{
    return Query(TextsOf(table));
}

std::string XWebUtility::GenSCParameters(const Table& table)
{
    return Unsigned(TextsOf(table));
}
std::string XWebUtility::GenSCParameters(const LuaTable& table)
{
    return Unsigned(TextsOf(table));
}

std::string XWebUtility::GenSCParameters(const Table& table, std::string_view portType,
                                         std::string_view portName)
{
    return ForPort(TextsOf(table), portType, portName);
}
std::string XWebUtility::GenSCParameters(const LuaTable& table, std::string_view portType,
                                         std::string_view portName)
{
    return ForPort(TextsOf(table), portType, portName);
}

std::string XWebUtility::GenImageParameters(const Table& table, bool)
{
    return ForImages(TextsOf(table, true));
}
std::string XWebUtility::GenImageParameters(const LuaTable& table, bool)
{
    return ForImages(TextsOf(table));
}

std::string XWebUtility::Decompress(std::string_view bytes)
{
    Result<std::string> text = Inflate(bytes, c_largestReply);
    if (!text)
        Log::Error(text.error());
    return std::move(text).ValueOr({});
}

std::string XWebUtility::Encryption(const std::string& text)
{
    return AesEncrypt(text, ClientSettings::Get().payloadKey).value_or("");
}

std::string XWebUtility::Decryption(const std::string& text)
{
    return AesDecrypt(text, ClientSettings::Get().payloadKey).value_or("");
}

std::optional<std::string> XWebUtility::AesEncrypt(const std::optional<std::string>& text,
                                                   const std::string& key)
{
    if (!text || text->empty())
        return std::nullopt;
    return ToBase64(OrThrow(::AesEncrypt(*text, key)));
}

std::optional<std::string> XWebUtility::AesDecrypt(const std::optional<std::string>& text,
                                                   const std::string& key)
{
    if (!text || text->empty())
        return std::nullopt;
    return OrThrow(::AesDecrypt(OrThrow(FromBase64(*text)), key));
}

std::string XWebUtility::StrToBase64String(const std::string& text)
{
    return ToBase64(text);
}
std::string XWebUtility::StrBase64ToString(const std::string& text)
{
    return OrThrow(FromBase64(text));
}

std::string XWebUtility::PCUrlEncode(std::string_view text)
{
    std::string result;
    for (std::size_t at = 0; at < text.size();)
    {
        std::size_t start = at;
        char32_t c = Utf8::Next(text, at);
        if (Utf8::IsWordCharacter(c) || std::u32string_view(U"!*()_.-").find(c) != std::string_view::npos)
            result += text.substr(start, at - start);
        else
            for (char16_t unit : Utf8::ToUtf16(text.substr(start, at - start)))
            {
                char digits[8];
                std::snprintf(digits, sizeof digits, "%%%X", static_cast<unsigned>(unit));
                result += digits;
            }
    }
    return result;
}

std::string XWebUtility::PCGenOrderParamString(const Table& table)
{
    return Join(TextsOf(table));
}

std::string XWebUtility::PCGenOrderParamString(const DictionaryExt<std::string, std::string>& parameters)
{
    std::string result;
    for (const std::string& key : parameters.mList)
        result.append(result.empty() ? "" : "&").append(key).append("=").append(parameters[key]);
    return result;
}

std::string XWebUtility::PCGenGetSubjectParam(std::string_view method, std::string_view url,
                                              std::string_view paramStr, std::string_view)
{
    return Format("{0}&{1}&{2}", Upper(method), PCUrlEncode(Upper(url)), PCUrlEncode(paramStr));
}

std::string XWebUtility::PCHacsha1Encryption(std::string_view secret, std::string_view subject)
{
    return ToBase64(HmacSha1(secret, subject));
}

std::string XWebUtility::PCGenWebSign(std::string_view url, const Table& table, std::string_view openkey)
{
    return WebSign(url, PCGenOrderParamString(table), openkey);
}

std::string XWebUtility::PCGenWebSign(std::string_view url, const LuaTable& table, std::string_view openkey)
{
    DictionaryExt<std::string, std::string> parameters;
    for (auto& [key, value] : TextsOf(table))
        parameters.Set(key, std::move(value));
    parameters.Sort(&KeyBefore);
    return WebSign(url, PCGenOrderParamString(parameters), openkey);
}

std::string MD5Utility::StringMd5(std::string_view text)
{
    return Md5Hex(text);
}
std::string MD5Utility::ByteMd5(std::string_view bytes)
{
    return Md5Hex(bytes);
}

std::string MD5Utility::FileMd5(const std::string& path)
{
    Result<std::string> digest = Files::Md5(path);
    if (!digest)
        throw std::runtime_error("md5file() fail, error:" + digest.error());
    return *digest;
}
