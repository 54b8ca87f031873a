/*
 * Downloads one file over real connections from two local servers and checks what the client does
 * when they misbehave. Start resets the client and begins a download, Finish waits for its end,
 * and the tests then look at the error, the saved file, its neighbours and the requests noted by
 * the servers. Faults are set per path before the request that should meet them; one with a number
 * of times wears off, the others last until replaced. Time limits are reached by stepping the
 * clock and calling Update.
 */
#include "client/assets/XWebFileClient.h"

#include "engine/io/Digest.h"
#include "tests/client/ClientFixture.h"
#include "tools/server/WebServer.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

namespace
{
class XWebFileClientTest : public ClientTest
{
protected:
    void SetUp() override
    {
        ClientTest::SetUp();
        ASSERT_TRUE(Files::CreateFolders(folder / "served"));
        WriteFile(folder / "served/a", content);
        for (WebServer* server : {&main, &spare})
            server->AddFolder("/", folder / "served");
    }
    void TearDown() override
    {
        client.Dispose();
        ClientTest::TearDown();
    }
    void Start(bool withSpare = false, const std::string& version = "7")
    {
        // One client serves several downloads in a test, so what the last one left, such as its
        // error and counts, is cleared first.
        client.Reset();
        client.DownloadFileAsync(main.address() + "/a", withSpare ? spare.address() + "/a" : "", temp, saved,
                                 md5, version);
    }
    void Finish()
    {
        WaitUntil([this] { return client.isDone(); });
    }
    /// What was asked of a server, without what depends on the time.
    static std::vector<std::string> Asked(const WebServer& server)
    {
        std::vector<std::string> targets;
        // Six characters are just "/a?v=7", the request with the version. A repeated request
        // carries a time instead and is cut to its first digit.
        for (const WebServer::Entry& entry : server.requests())
            targets.push_back(entry.target.substr(0, 6));
        return targets;
    }
    std::string Saved() { return Files::ReadBytes(saved).ValueOr("(missing)"); }
    /// The file and what lies beside it.
    std::vector<std::string> Left()
    {
        std::vector<std::string> names;
        // Temporary files begin with the same letter as the target, so "a.temp" or "a.temp1" would
        // show up here.
        for (const Files::Entry& entry : *Files::List(folder / "data"))
            if (entry.name.starts_with("a"))
                names.push_back(entry.name);
        return names;
    }

    // The order matters: members are initialised from top to bottom, and temp needs saved, as md5
    // needs content. The client comes last and so is destroyed before the servers it talks to.
    const std::string content = std::string(100'000, 'c');
    const std::string saved = folder / "data/a", temp = saved + ".temp";
    std::string md5 = Md5Hex(content);
    WebServer main, spare;
    XWebFileClient client;
};

TEST_F(XWebFileClientTest, BringsTheFileToItsPlace)
{
    // The target may be absent, an older file or even a folder with something in it. Each must
    // give way to the new file, with no temporary file left beside it.
    for (const std::string before : {"", "an old one", "folder"})
    {
        if (before == "folder")
        {
            ASSERT_TRUE(Files::Delete(saved));
            WriteFile(saved + "/inside", "x");
        }
        else if (!before.empty())
            WriteFile(saved, before);
        Start();
        Finish();
        EXPECT_EQ(client.error(), "");
        EXPECT_EQ(client.bytesReceived(), 100'000);
        EXPECT_FLOAT_EQ(client.progress(), 1);
        EXPECT_EQ(Saved(), content);
        EXPECT_THAT(Left(), ElementsAre("a"));
    }
    // An empty digest turns the check off, so content that doesn't fit the old digest is accepted.
    md5.clear();
    WriteFile(folder / "served/a", "unchecked");
    Start();
    Finish();
    EXPECT_EQ(Saved(), "unchecked");
    EXPECT_THAT(Asked(main), ElementsAre("/a?v=7", "/a?v=7", "/a?v=7", "/a?v=7"));
}

TEST_F(XWebFileClientTest, TriesOnceMoreAfterAFailure)
{
    // 99'999 is the last of the 100'000 bytes: the length is right and only the digest shows the
    // fault.
    for (const WebServer::Fault fault :
         {WebServer::Fault{.status = 500}, {.wrongAt = 99'999}, {.status = 404}})
    {
        WriteFile(saved, "an old one");
        WebServer::Fault once = fault;
        // The fault strikes the first request only, so the second attempt succeeds. Below it
        // strikes both, the download fails, and the older file must still be there.
        once.times = 1;
        main.SetFault("/a", once);
        Start();
        Finish();
        EXPECT_EQ(client.error(), "");
        EXPECT_EQ(Saved(), content);

        WriteFile(saved, "an old one");
        main.SetFault("/a", fault);
        Start();
        Finish();
        EXPECT_THAT(client.error(), HasSubstr(main.address() + "/a?v="));
        EXPECT_EQ(client.isMD5Error(), fault.wrongAt >= 0);
        EXPECT_EQ(Saved(), "an old one");
        EXPECT_THAT(Left(), ElementsAre("a"));
    }
    // Each second request got round caches by a query of its own.
    const std::vector<WebServer::Entry> requests = main.requests();
    // Three faults, two downloads for each and two requests for each download make 12. Numbers 1
    // and 3 are the repeated requests of the first two downloads.
    ASSERT_EQ(requests.size(), 12u);
    EXPECT_EQ(requests[0].target, "/a?v=7");
    EXPECT_THAT(requests[1].target, StartsWith("/a?v=1"));
    EXPECT_NE(requests[1].target, requests[3].target);
}

TEST_F(XWebFileClientTest, TheSpareAddressHelpsOut)
{
    main.SetFault("/a", {.wrongAt = 0});
    Start(true);
    Finish();
    EXPECT_EQ(client.error(), "");
    EXPECT_EQ(Saved(), content);
    // With a spare address the second attempt goes there, so the main server is asked just once.
    // Neither request needs a query of its own.
    EXPECT_THAT(Asked(main), ElementsAre("/a?v=7"));
    EXPECT_THAT(Asked(spare), ElementsAre("/a?v=7"));
}

TEST_F(XWebFileClientTest, ABusyServerIsAskedAgainLater)
{
    // An ordinary failure is tried only once more, so two busy answers would end the download if
    // they counted as failures.
    main.SetFault("/a", {.status = 429, .times = 2});
    Start();
    Finish();
    EXPECT_EQ(client.error(), "");
    EXPECT_EQ(client.busyRepairCount(), 2);
    EXPECT_EQ(Saved(), content);
}

TEST_F(XWebFileClientTest, AServerThatIsAwayForASecondOrTwoIsNoFailure)
{
    // Its connections are cut first, then refused.
    std::optional<WebServer> away(std::in_place);
    const int port = away->port();
    away->AddFolder("/", folder / "served");
    away->SetFault("/a", {.cutAt = 5000});
    client.DownloadFileAsync(away->address() + "/a", "", temp, saved, md5);
    WaitUntil([this] { return client.defErrRepairCount() == 1; });
    away.reset();
    // The counter passes 1 for the cut connection and reaches 3 while nobody listens on the port.
    // The new server takes the same port, has no faults, and lets the same download finish.
    WaitUntil([this] { return client.defErrRepairCount() == 3; });
    away.emplace(port);
    away->AddFolder("/", folder / "served");
    Finish();
    EXPECT_EQ(client.error(), "");
    EXPECT_EQ(Saved(), content);
    away.reset();
    // The second call replaces a download that has just begun. This time no server comes back, so
    // the retries must run out and give an error.
    Start();
    client.DownloadFileAsync("http://127.0.0.1:" + std::to_string(port) + "/a", "", temp, saved, md5);
    Finish();
    EXPECT_THAT(client.error(), HasSubstr("onnect"));
}

TEST_F(XWebFileClientTest, WaitingForAPlaceIsNoSilence)
{
    main.SetFault("/silent", {.stallAt = 0});
    XWebFileClient other;
    // With one place for both clients, the silent transfer holds it and the other has to queue.
    other.limits.maxAtOnce = client.limits.maxAtOnce = 1;
    other.DownloadFileAsync(main.address() + "/silent", "", temp + "b", saved + "b", md5);
    Start();
    std::this_thread::sleep_for(std::chrono::milliseconds(300)); // until it knows that it has to wait
    // 100 seconds are far beyond the first limit of 30, yet the silence counted must stay below 5,
    // since waiting in the queue is not the server's fault.
    for (int seconds = 0; seconds < 100; ++seconds)
    {
        Step(1);
        client.Update();
    }
    EXPECT_LT(client.timeoutTag(), 5);
    other.CancelDownload();
    Finish();
    EXPECT_EQ(client.error(), "");
}

TEST_F(XWebFileClientTest, AConnectionThatWasLostWhileOthersWentFirstIsNoFailure)
{
    // The first two connections are cut at byte 5000 and the third may carry the whole file.
    // Waiting for one repair and some bytes makes sure that the second is running when the urgent
    // download comes in.
    main.SetFault("/a", {.rate = 5000, .cutAt = 5000, .times = 2});
    main.SetFault("/b", {.delay = 300});
    WriteFile(folder / "served/b", content);
    Start();
    WaitUntil([this] { return client.defErrRepairCount() == 1 && client.bytesReceived() > 0; });
    XWebFileClient urgent;
    urgent.limits.rank = 1;
    urgent.DownloadFileAsync(main.address() + "/b", "", temp + "b", saved + "b", md5);
    WaitUntil([&] { return urgent.isDone(); });
    EXPECT_FALSE(client.isDone());
    Finish();
    EXPECT_EQ(client.error(), "");
    EXPECT_EQ(Saved(), content);
}

TEST_F(XWebFileClientTest, SilenceEndsAttemptsLaterAndLater)
{
    main.SetFault("/a", {.stallAt = 0});
    Start();
    // Each round takes limit - 1 steps during which nothing may change, and then one more that
    // ends the attempt. After 30 + 40 + 50 + 60 + 70 = 250 seconds there is no further attempt.
    for (const int limit : {30, 40, 50, 60, 70})
    {
        EXPECT_EQ(client.timeoutValue(), limit);
        for (int second = 1; second < limit; ++second)
        {
            Step(1);
            client.Update();
        }
        EXPECT_EQ(client.timeoutValue(), limit);
        EXPECT_FALSE(client.isDone());
        Step(1);
        client.Update();
    }
    EXPECT_TRUE(client.isDone());
    EXPECT_THAT(client.error(), StartsWith("XWebFileClient::Update timeout"));

    // A later attempt that succeeds clears away what a killed program has left.
    Start();
    // The leftover lies where the first attempt keeps its data. The second attempt writes to a
    // name with "1" added, so the final list shows whether success also clears files other than
    // its own.
    WriteFile(temp, "half");
    for (int second = 0; second < 30; ++second)
    {
        Step(1);
        client.Update();
    }
    EXPECT_EQ(client.localTempSavePath(), temp + "1");
    main.SetFault("/a", {});
    client.ReDownload();
    Finish();
    EXPECT_EQ(Saved(), content);
    EXPECT_THAT(Left(), ElementsAre("a"));
}

TEST_F(XWebFileClientTest, ACancelledDownloadIsSilentAndLeavesNothing)
{
    main.SetFault("/a", {.rate = 200'000});
    Start();
    WaitUntil([this] { return client.bytesReceived() > 0; });
    client.CancelDownload();
    EXPECT_TRUE(client.isClientDispose());
    // Nothing is waited for in between: the temporary file must be gone when CancelDownload
    // returns.
    EXPECT_TRUE(Left().empty());
    Steps(5);
    // A cancelled download never counts as done, so code that waits for isDone alone would wait
    // forever. Reset makes the client usable again.
    EXPECT_FALSE(client.isDone());
    main.SetFault("/a", {});
    Start();
    Finish();
    EXPECT_EQ(Saved(), content);
}

TEST_F(XWebFileClientTest, APlaceThatCannotBeWrittenIsAnError)
{
    // The client doesn't create the folder of its target but reports the failure as an error.
    ASSERT_TRUE(Files::DeleteTree(folder / "data"));
    Start();
    Finish();
    EXPECT_THAT(client.error(), StartsWith("XWebFileClient::OnDownloadFileCompleted 85"));
}
} // namespace
