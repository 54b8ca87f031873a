/*
 * Checks how XWebUtility builds, signs, hides and unpacks what goes to and from the game's web
 * services. Query builders sort and escape a table, and Signed recomputes the expected signature
 * from the finished query. Further tests cover the masked text for the log, zlib replies, ciphers
 * and digests, and the separate signing rules of the PC platform.
 */
#include "client/core/XWebUtility.h"

#include "client/core/XLogger.h"
#include "engine/io/Digest.h"
#include "tests/client/ClientFixture.h"

#include <nlohmann/json.hpp>
#include <zlib.h>

using testing::HasSubstr;
using testing::Not;

namespace
{
class XWebUtilityTest : public ClientTest
{
protected:
    static constexpr const char* c_key = "demo-signing-key";
    // The key follows the query inside the digest but is not part of the result. The digest is
    // taken over the escaped query, so a change in escaping or order changes the signature too.
    static std::string Signed(const std::string& query) { return query + "&sign=" + Md5Hex(query + c_key); }
};

TEST_F(XWebUtilityTest, EscapesValues)
{
    const std::pair<std::string, const char*> cases[] = {
        {"aZ09.-_", "aZ09.-_"},        {"a b", "a%20b"},
        {"a\nb\t", "a%0Ab%09"},        {"中", "%E4%B8%AD"},
        {"😀", "%F0%9F%98%80"},         {"a/b?c=d&e%", "a%2Fb%3Fc%3Dd%26e%25"},
        {std::string(1, '\0'), "%00"}, {"", ""}};
    for (const auto& [text, escaped] : cases)
        EXPECT_EQ(XWebUtility::EscapeURL(text), escaped);
    // Here the whole text is escaped byte by byte in small hex digits, even the plain 'a', while
    // the next text passes unchanged with its space.
    EXPECT_EQ(XWebUtility::UrlEncode("a\n中"), "%61%0a%e4%b8%ad");
    EXPECT_EQ(XWebUtility::UrlEncode("a b."), "a b.");

    // What players write to the feedback ports loses what would confuse them.
    const std::string written = std::string("<a>\u3000b = *c/ %3D%3a%2F\n") + '\0';
    // Angle brackets, both kinds of space, '=', '*', '/', the line break and the capital escapes
    // %3D and %2F are dropped. The small %3a stays, and its percent sign becomes %25. Three ports
    // ask for this whatever the type, and the type "order" whatever the port.
    for (auto [type, port] :
         {std::pair("x", "feed_back"), {"x", "report"}, {"x", "get_my_question"}, {"order", "x"}})
        EXPECT_EQ(XWebUtility::EscapeURL(written, type, port), "abc%253a%00") << port;
    EXPECT_EQ(XWebUtility::EscapeURL("a/b", "client", "login"), "a%2Fb");
}

TEST_F(XWebUtilityTest, SignsSortedQueries)
{
    nlohmann::json table = {{"b", 2}, {"a", "x y"}, {"c", ""}, {"d", nullptr}};
    // Empty and null values are left out before signing, so c and d do not appear.
    EXPECT_EQ(XWebUtility::GenSCParameters(table, "client", "login"),
              "/client/login?" + Signed("a=x%20y&b=2"));
    EXPECT_EQ(XWebUtility::GenSCParameters(nlohmann::json::object(), "a", "b"), "/a/b?" + Signed(""));
    EXPECT_EQ(XWebUtility::GenSCParameters(table), "a=x%20y&b=2");
    EXPECT_EQ(XWebUtility::GenImageParameters(table), Signed("a=x%20y")); // texts alone

    // The JSON object keeps its keys in byte order, with capitals first, so the expected order has
    // to come from the function. It ignores case except to settle a tie: a1, A1, a10. The
    // underscore sorts before digits, and digits before letters.
    table = {{"Zone", 1}, {"apple", 2}, {"a1", 3}, {"a_b", 4}, {"A1", 5}, {"a", 6}, {"a10", 7}};
    EXPECT_EQ(XWebUtility::GenSCParameters(table), "a=6&a_b=4&a1=3&A1=5&a10=7&apple=2&Zone=1");

    EXPECT_EQ(Lua("return native.XWebUtility.GenSCParameters({b = 2, a = 'x y', c = '', d = {1}})"),
              "a=x%20y&b=2");
    EXPECT_EQ(Lua("return native.XWebUtility.GenSCParameters({a = 1}, 'client', 'login')"),
              "/client/login?" + Signed("a=1"));
    EXPECT_EQ(Lua("return native.XWebUtility.GenImageParameters({a = '1'})"), Signed("a=1"));
    // The inner table is sorted and escaped by itself, then placed unescaped behind "data=". A
    // table whose only value is empty disappears together with its name.
    EXPECT_EQ(XWebUtility::GenUrlParam(
                  nlohmann::json({{"z", 1}, {"data", {{"y", "&"}, {"x", 2}}}, {"none", {{"a", ""}}}})),
              "data=x=2&y=%26&z=1");
}

TEST_F(XWebUtilityTest, NoSecretReachesTheLog)
{
    nlohmann::json table = {{"password", "hunter2"}, {"openkey", "hunter2"}, {"name", "me"}};
    XWebUtility::GenSCParameters(table, "a", "b");
    std::string line = TakeLog("/a/b?");
    EXPECT_THAT(line, HasSubstr("name=me&openkey=***&password=***&sign=***"));
    // A hidden value reaches to the next '&', so the "==" at the end of abc== goes too. Names are
    // found whatever their case, also inside another value, as in data=Token=abc.
    const std::pair<const char*, const char*> cases[] = {
        {"https://a/b?x=1&access_token=abc==&y=2", "https://a/b?x=1&access_token=***&y=2"},
        {"data=Token=abc&x=1", "data=Token=***&x=1"},
        {"sign=a&&?", "sign=***&&?"},
        {"", ""}};
    for (auto [address, shown] : cases)
        EXPECT_EQ(XWebUtility::ForLog(address), shown);
    // Below a hidden name the shape stays but its values are masked, numbers included; an empty
    // text stays empty. JSON or a query held inside a text is searched as well. JSON that cannot
    // be parsed is replaced by its length.
    const std::pair<const char*, const char*> texts[] = {
        {"failed", "failed"},
        {"token=hunter2&x=1", "token=***&x=1"},
        {R"({"token": ""})", R"({"token":""})"},
        {R"({"a": [{"sdk_sign": [1, {"b": 2}]}], "id": 3})",
         R"({"a":[{"sdk_sign":["***",{"b":"***"}]}],"id":3})"},
        {R"({"order": "{\"session_id\": \"hunter2\"}"})", R"({"order":"{\"session_id\":\"***\"}"})"},
        {R"({"params": "auth_key=hunter2&sid=1"})", R"({"params":"auth_key=***&sid=1"})"},
        {R"({"token": "hunter2)", "(18 bytes)"}};
    for (auto [text, shown] : texts)
        EXPECT_EQ(XWebUtility::JsonForLog(text), shown);
}

TEST_F(XWebUtilityTest, InflatesReplies)
{
    auto pack = [](const std::string& text)
    {
        // compress takes size as the room available and returns the bytes used, hence the resize
        // afterwards.
        uLongf size = compressBound(text.size());
        std::string packed(size, '\0');
        compress(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(text.data()),
                 text.size());
        packed.resize(size);
        return packed;
    };
    for (const std::string& text : {std::string(), std::string("中 text"), std::string(100'000, 'x')})
        EXPECT_EQ(XWebUtility::Decompress(pack(text)), text);
    std::string damaged = pack("some text");
    // The last byte belongs to the checksum of a zlib stream, so the text itself still unpacks and
    // only the final check fails.
    damaged.back() ^= 1;
    for (const std::string& bytes : {std::string(), std::string("<html>"), damaged})
    {
        std::size_t before = log().size();
        EXPECT_EQ(XWebUtility::Decompress(bytes), "");
        // Each failure must give exactly one log line, which is then taken from the log.
        ASSERT_EQ(log().size(), before + 1);
        TakeLog(log().back());
    }
}

TEST_F(XWebUtilityTest, CiphersAndDigests)
{
    // Keys of 16, 24 and 32 bytes are the three AES sizes. The text of 16 bytes fills a whole
    // block, the edge case for padding.
    for (const char* key :
         {"0123456789abcdef", "0123456789abcdef01234567", "0123456789abcdef0123456789abcdef"})
        for (const char* text : {"a", "0123456789abcdef", "中文 text"})
            EXPECT_EQ(XWebUtility::AesDecrypt(XWebUtility::AesEncrypt(text, key), key), text);
    // An empty text returns nullopt even with a bad key; the same key throws once there is
    // something to encrypt.
    EXPECT_EQ(XWebUtility::AesEncrypt("", "short"), std::nullopt);
    EXPECT_THROW(XWebUtility::AesEncrypt("a", "short"), std::runtime_error);
    EXPECT_THROW(XWebUtility::Decryption("no base64!"), std::runtime_error);
    // Made with another program from the text and the demo's key.
    EXPECT_EQ(Lua("return native.XWebUtility():Encryption('hello')"), "7/9qg1+KJ1FywrcIwhAlIw==");
    EXPECT_EQ(XWebUtility::StrBase64ToString(XWebUtility::StrToBase64String("中")), "中");

    EXPECT_EQ(MD5Utility::StringMd5(""), "d41d8cd98f00b204e9800998ecf8427e");
    WriteFile(folder / "a", "abc");
    EXPECT_EQ(MD5Utility::FileMd5(folder / "a"), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_THAT(LuaFails("native.MD5Utility.FileMd5('/none')"), HasSubstr("md5file() fail, error:"));
}

TEST_F(XWebUtilityTest, SignsForThePcPlatform)
{
    EXPECT_EQ(XWebUtility::PCUrlEncode("a b&c%d中!*()_.-/"), "a%20b%26c%25d中!*()_.-%2F");
    nlohmann::json table = {{"b", ""}, {"a", "x y"}, {"c", nullptr}};
    // Unlike GenSCParameters, this keeps empty values, drops only the null, and leaves the text
    // unescaped.
    EXPECT_EQ(XWebUtility::PCGenOrderParamString(table), "a=x y&b=");
    // Method and escaped path are put in capitals, while the parameters keep their case and are
    // escaped as one piece, so '=' and '&' become %3D and %26.
    EXPECT_EQ(XWebUtility::PCGenGetSubjectParam("Get", "/v3/a", "a=x y&b=", "key"),
              "GET&%2FV3%2FA&a%3Dx%20y%26b%3D");
    // The HMAC key is the given key with '&' appended.
    std::string expected = ToBase64(HmacSha1("key&", "GET&%2FV3%2FA&a%3Dx%20y%26b%3D"));
    EXPECT_EQ(XWebUtility::PCGenWebSign("/v3/a", table, "key"), expected);
    EXPECT_EQ(Lua("return native.XWebUtility.PCGenWebSign('/v3/a', {b = '', a = 'x y'}, 'key')"), expected);
    // A table that holds itself is reported as an error instead of being followed without end.
    EXPECT_THAT(LuaFails("local t = {} t.t = t native.XWebUtility.PCGenOrderParamString(t)"),
                HasSubstr("contains itself"));
}
} // namespace
