/*
 * Puts a BackEnd on a WebServer in the same process and talks to it over real HTTP, so that
 * routes, signatures, packing and JSON are tested together. Signed questions go through Ask, which
 * unpacks the reply, while control paths, uploads and downloads are read as they come. Player
 * numbers and refusals begin afresh in each test, since gtest builds the fixture anew.
 */
#include "tools/server/BackEnd.h"

#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "engine/io/Inflate.h"
#include "engine/io/WebTransfer.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

using nlohmann::json;

namespace
{

struct BackEndTest : testing::Test
{
    BackEndTest() { backEnd.AddTo(server); }

    std::string Get(const std::string& target) const
    {
        WebTransfer transfer;
        transfer.Start({.url = server.address() + target});
        transfer.Wait();
        return transfer.body();
    }
    /// As a client asks: signed, and the reply unpacked.
    json Ask(const std::string& path, const std::string& query) const
    {
        // The signature is the MD5 of the query with the key behind it: "uid=a" is signed as
        // "uid=akey". The key has to be the first setting given to backEnd below.
        const std::string packed = Get(path + "?" + query + "&sign=" + Md5Hex(query + "key"));
        // What can't be unpacked becomes an empty text, and parse, told not to throw, makes a
        // discarded value of that.
        return json::parse(Inflate(packed, 1 << 20).ValueOr(""), nullptr, false);
    }

    WebServer server;
    BackEnd backEnd{{"key", "suffix", "100100", "demo"}};
};

TEST_F(BackEndTest, AnswersWhatTheGameAsksAtItsStart)
{
    backEnd.SetContent("http://127.0.0.1:80/content/");
    backEnd.SetVersion({{"hx", "1"}});
    const json version = Ask("/client/get_version", "app_ver=1")["data"];
    // Escaped twice, a colon first becomes %3A and then %253A.
    EXPECT_EQ(version["res_url"],
              "http%253A%252F%252F127.0.0.1%253A80%252Fcontent%252F"); // clients undo it twice
    EXPECT_EQ(version["hx"], "1");
    EXPECT_EQ(version["platform"], "demo");
    EXPECT_EQ(Ask("/client/step_record", "type=1")["code"], 1000);

    // Numbers go by first login: a gets 10001, b gets 10002, and a finds its old one again.
    EXPECT_EQ(Ask("/login/lomira", "uid=a")["data"]["user_id"], "10001");
    EXPECT_EQ(Ask("/login/lomira", "uid=b")["data"]["user_id"], "10002");
    EXPECT_EQ(Ask("/login/lomira", "uid=a")["data"]["user_id"], "10001");
    EXPECT_NE(Ask("/login/lomira", "x=1")["code"], 1000);
    EXPECT_EQ(Ask("/login/lomira", "uid=%FF")["data"]["user_name"], "\uFFFD"); // no text at all
}

TEST_F(BackEndTest, PlayersKeepTheirNumbersWhenItStartsAgain)
{
    const std::string file = testing::TempDir() + "players.json";
    ASSERT_TRUE(Files::Write(file, "{\"c\": 1"));
    backEnd.KeepPlayers(file); // a damaged one begins anew
    // These take 10001 to 10003. Neither %FF nor %FE is valid UTF-8, yet they must stay two
    // accounts in the file.
    for (const char* account : {"a", "%FF", "%FE"})
        Ask("/login/lomira", std::string("uid=") + account);

    BackEnd again({"key", "suffix", "100100", "demo"});
    again.KeepPlayers(file);
    again.AddTo(server);
    EXPECT_EQ(Ask("/login/lomira", "uid=b")["data"]["user_id"], "10004");
    EXPECT_EQ(Ask("/login/lomira", "uid=%FE")["data"]["user_id"], "10003");
    EXPECT_EQ(Ask("/login/lomira", "uid=a")["data"]["user_id"], "10001");
    EXPECT_TRUE(Files::Delete(file));
}

TEST_F(BackEndTest, KeepsVoicesAndPictures)
{
    // The signature is put at the very end, so a query has to end with the name that carries it,
    // "sign=" or "99=". A body makes it an upload.
    auto ask =
        [&](const std::string& query, const std::string& signedText, std::optional<std::string> body = {})
    {
        WebTransfer transfer;
        transfer.Start(
            {.url = server.address() + query + Md5Hex(signedText + "key"), .body = std::move(body)});
        transfer.Wait();
        return transfer.body();
    };
    // Signed before the way escapes it.
    EXPECT_EQ(ask("/kq_voice/upVoice.php?name=%E5%B0%8F%20+%26&sign=", "name=\u5c0f  %26", "sound"),
              R"({"code":"1","voiceId":"voiceId1"})");
    // A picture's text is signed still escaped, unlike a voice's. Its number 2 follows voiceId1,
    // so both kinds are counted together.
    EXPECT_EQ(ask("/kq_api/upImage2.php?a=%20&99=", "a=%20", "picture"),
              R"({"code":"1","imageId":"imageId2"})");
    EXPECT_EQ(ask("/kq_voice/downVoice.php?voiceId=voiceId1&sign=", "voiceId=voiceId1"), "sound");
    EXPECT_EQ(ask("/kq_api/downImage2.php?imageId=imageId2&sign=", "imageId=imageId2"), "picture");
    EXPECT_EQ(ask("/kq_voice/downVoice.php?voiceId=other&sign=", "voiceId=other"), "");
    EXPECT_EQ(ask("/kq_voice/downVoice.php?voiceId=voiceId1&sign=", "forged"), "");

    backEnd.Refuse("/kq_voice/", 7);
    EXPECT_EQ(ask("/kq_voice/upVoice.php?a=1&sign=", "a=1", "sound"), R"({"code":"7"})");
    EXPECT_EQ(ask("/kq_voice/downVoice.php?voiceId=voiceId1&sign=", "voiceId=voiceId1"), "");
}

TEST_F(BackEndTest, RefusesAsToldAndKeepsAList)
{
    Get("/control/refuse?path=/login/&code=1005&times=1");
    EXPECT_EQ(Ask("/login/x", "uid=a")["code"], 1005);
    EXPECT_EQ(Ask("/login/x", "uid=a")["code"], 1000);
    backEnd.Refuse("/", 7);
    EXPECT_EQ(Ask("/client/step_record", "type=3")["code"], 7);
    backEnd.Refuse("/", 0);
    Get("/client/step_record?type=4&sign=wrong");

    const json list = json::parse(Get("/control/queries?path=/client/"), nullptr, false);
    // The path picks the two /client/ queries out of four; the other two went to /login/x, and the
    // /control/ requests are not counted.
    ASSERT_EQ(list.size(), 2u);
    EXPECT_EQ(list[0]["fields"]["type"], "3");
    EXPECT_EQ(list[0]["code"], 7);
    EXPECT_EQ(list[1]["code"], 1001);
    EXPECT_EQ(backEnd.queries().size(), 4u);
}

} // namespace
