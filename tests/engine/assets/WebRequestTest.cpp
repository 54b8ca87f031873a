#include "engine/assets/WebRequest.h"

#include "engine/assets/Bundle.h"
#include "engine/assets/TextAsset.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "tests/support/Bundles.h"
#include "tests/support/Fixture.h"
#include "tests/support/ScratchFolder.h"
#include "tools/server/WebServer.h"

namespace
{
struct WebRequestTest : FrameTest
{
    void SetUp() override
    {
        FrameTest::SetUp();
        before = Files::roots();
        Files::Roots roots = before;
        roots.persistentData = folder.path();
        Files::SetRoots(roots);
    }
    void TearDown() override
    {
        Files::SetRoots(before);
        FrameTest::TearDown();
    }

    void Wait(const Ref<WebRequest>& request)
    {
        ASSERT_FALSE(request->isDone());
        for (int i = 0; i < 2000 && !request->isDone(); ++i)
        {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Step();
        }
        ASSERT_TRUE(request->isDone());
    }

    ScratchFolder folder;
    Files::Roots before;
    WebServer server;
};

TEST_F(WebRequestTest, ScriptsSendAndReadRequests)
{
    server.Add("/mirror",
               [](const HttpRequest& request)
               {
                   std::string text = request.method + ' ' + request.Header("x-mark") + ' ';
                   for (const auto& [name, content] : request.FormSections())
                       text += name + '=' + content + ';';
                   return HttpReply{.body = text + (request.FormSections().empty() ? request.body : "")};
               });
    LuaState::Set("url", server.address());
    Lua(R"(
        local function mark(request) request:SetHeader("X-Mark", "m") return request:Send() end
        get = mark(native.WebRequest.Get(url .. "/mirror"))
        post = mark(native.WebRequest.Post(url .. "/mirror", "a\0b", "text/plain"))
        form = mark(native.WebRequest.PostForm(url .. "/mirror",
            {native.WebSection("0", "first"), native.WebSection("1", "\0")}))
        missing = native.WebRequest.Get(url .. "/none"):Send()
        nowhere = native.WebRequest.Get("http://127.0.0.1:1/"):Send())");
    for (const char* name : {"get", "post", "form", "missing", "nowhere"})
        for (int i = 0; i < 2000 && Lua(std::string("return ") + name + ".isDone") != "true"; ++i)
        {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Step();
        }
    EXPECT_EQ(Lua("return get.text"), "GET m ");
    EXPECT_EQ(LuaState::Get<Ref<WebRequest>>("post")->data(), std::string("POST m a\0b", 10));
    EXPECT_EQ(LuaState::Get<Ref<WebRequest>>("form")->data(), std::string("POST m 0=first;1=\0;", 19));
    EXPECT_EQ(Lua("return missing.responseCode .. tostring(missing.isHttpError) .. "
                  "tostring(missing.isNetworkError)"),
              "404truefalse");
    EXPECT_EQ(Lua("return nowhere.responseCode .. tostring(nowhere.isHttpError) .. "
                  "tostring(nowhere.isNetworkError)"),
              "0falsetrue");
    EXPECT_EQ(Lua("return #missing.error > 0 and #nowhere.error > 0 and #get.error == 0"), "true");
}

TEST_F(WebRequestTest, AReplyCanBeABundle)
{
    ASSERT_TRUE(Files::Write(folder / "a", BundleBytes({{"a.txt", "text"}})));
    ASSERT_TRUE(Files::Write(folder / "b", "no bundle"));
    Ref<WebRequest> good = WebRequest::Get("file://" + folder / "a")->Send();
    Ref<WebRequest> bad = WebRequest::Get(folder / "b")->Send();
    Step();
    ASSERT_TRUE(good->bundle());
    EXPECT_EQ(good->bundle()->Load<TextAsset>("a")->text(), "text");
    EXPECT_FALSE(bad->bundle());
    EXPECT_THAT(bad->error(), testing::HasSubstr("it is no bundle"));
}

TEST_F(WebRequestTest, AStoredVersionIsNotDownloadedAgain)
{
    const std::string one = BundleBytes({{"a.txt", "one"}}), two = BundleBytes({{"a.txt", "two"}}),
                      three = BundleBytes({{"a.txt", "three"}});
    std::string reply = one;
    server.Add("/b", [&](const HttpRequest&) { return HttpReply{.body = reply}; });
    const CachedBundle first{"b.asset", Md5Hex(one)}, second{"b.asset", Md5Hex(two)},
        third{"b.asset", Md5Hex(three)};
    auto load = [&](const CachedBundle& version)
    {
        Ref<WebRequest> request = WebRequest::GetBundle(server.address() + "/b", version)->Send();
        Wait(request);
        return request->bundle() ? std::string(request->bundle()->Load<TextAsset>("a")->text())
                                 : request->error();
    };
    EXPECT_EQ(load(first), "one");
    reply = two;
    EXPECT_EQ(load(first), "one");
    EXPECT_EQ(server.requests().size(), 1u);
    EXPECT_EQ(load(second), "two");

    // An error page or another bundle in its place must not stay in the store.
    EXPECT_THAT(load(third), testing::HasSubstr("has the digest " + second.hash));
    reply = "<html>";
    EXPECT_THAT(load(third), testing::HasSubstr("it is no bundle"));
    reply = three;
    EXPECT_EQ(load(third), "three");
    EXPECT_EQ(Files::List(Files::roots().persistentData + "/BundleCache/b.asset")->size(), 3u);

    EXPECT_THAT(load({"b.asset", "../../x"}), testing::HasSubstr("no hash"));
    EXPECT_THAT(load({"../../b", first.hash}), testing::Not(testing::IsEmpty()));
    EXPECT_THAT(load({"b.asset/" + first.hash, first.hash}), testing::HasSubstr("no name"));
    EXPECT_EQ(server.requests().size(), 5u);
}
} // namespace
