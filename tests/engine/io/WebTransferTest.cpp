/*
 * Checks transfers from web addresses and local files, with servers in the same process that can
 * be told to be slow, stall, cut a reply off or answer with an error. The network is served on
 * other threads, while results and onDone reach the test when the main thread runs posted calls or
 * blocks in Wait. Hence the pattern: start, turn frames through Until or UntilDone, then compare.
 * Several tests leave out the frames on purpose, to show what must go on without them and what
 * must not change.
 */
#include "engine/io/WebTransfer.h"

#include "engine/io/Files.h"
#include "engine/io/LocalRead.h"
#include "engine/io/Threads.h"
#include "engine/io/WebThread.h"
#include "tests/support/ScratchFolder.h"
#include "tools/server/Authority.h"
#include "tools/server/WebServer.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace std::chrono_literals;
using testing::HasSubstr;

namespace
{

// The values repeat after 251 bytes, which divides no power of two, so a lost or doubled block
// shows: 4096 % 251 is 80, hence a shift by 4096 bytes gives other values.
std::string Pattern(size_t size)
{
    std::string content(size, '\0');
    for (size_t i = 0; i < size; i++)
        content[i] = char(i * 7 % 251);
    return content;
}

struct WebTransferTest : testing::Test
{
    ScratchFolder scratch;
    WebServer server;

    // Calls left over from this test's transfers must not run in the next one.
    void TearDown() override { MainThread::DropPosted(); }

    /// Runs frames until the condition holds.
    static testing::AssertionResult Until(const std::function<bool()>& condition)
    {
        // The limit turns a hang into a failed assertion of the caller.
        const auto end = std::chrono::steady_clock::now() + 20s;
        while (!condition())
        {
            if (std::chrono::steady_clock::now() > end)
                return testing::AssertionFailure() << "waited too long";
            // Waits at most 10 ms even if nothing is posted, because some conditions change
            // without a post. A condition that already holds runs no frame.
            MainThread::WaitForPost(10ms);
            MainThread::RunPosted();
        }
        return testing::AssertionSuccess();
    }

    static testing::AssertionResult UntilDone(const WebTransfer& transfer)
    {
        return Until([&] { return transfer.isDone(); });
    }

    void Answer(const std::string& path, const std::string& body)
    {
        // The body is captured by value, as the reply is made long after the argument is gone.
        server.Add(path, [body](const HttpRequest&) { return HttpReply{.body = body}; });
    }

    /// Answers with what was asked: method, query, a header, the body.
    void AddMirror()
    {
        // The blanks stay even where a field is empty, so a GET without type and mark ends in
        // three of them.
        server.Add("/mirror",
                   [](const HttpRequest& request)
                   {
                       std::string text = request.method + " " + request.Field("q") + " " +
                                          request.Header("content-type") + " " + request.Header("x-mark") +
                                          " ";
                       for (const auto& [name, content] : request.FormSections())
                           text += "[" + name + "=" + content + "]";
                       return HttpReply{.body = text + (request.FormSections().empty() ? request.body : "")};
                   });
    }
};

TEST_F(WebTransferTest, SendsWhatItIsGiven)
{
    AddMirror();
    // The length is given because of the zero byte, which would otherwise end the text after "a".
    const std::string raw("a\0b\r\n", 5);
    const std::string url = server.address() + "/mirror";
    // Setting a body, even an empty one, makes the request a POST. Its type is
    // application/octet-stream unless a header names another.
    const struct
    {
        WebTransfer::Request request;
        std::string reply;
    } cases[] = {
        {{.url = url + "?q=%E4%BD%A0+1"}, "GET 你 1   "},
        {{.url = url + "?q=你 好"}, "GET 你 好   "}, // escaped on its way
        {{.url = url, .headers = {{"X-Mark", "7"}}}, "GET   7 "},
        {{.url = url, .body = raw}, "POST  application/octet-stream  " + raw},
        {{.url = url, .headers = {{"content-type", "text/x"}}, .body = ""}, "POST  text/x  "},
        {{.url = url, .body = Pattern(3 << 20)}, "POST  application/octet-stream  " + Pattern(3 << 20)},
    };
    for (const auto& [request, reply] : cases)
    {
        WebTransfer transfer;
        transfer.Start(request);
        ASSERT_TRUE(UntilDone(transfer));
        EXPECT_EQ(transfer.error(), "");
        // Compared inside EXPECT_TRUE so that a failure prints 200 bytes rather than two texts of
        // 3 MiB.
        EXPECT_TRUE(transfer.body() == reply) << request.url << ": " << transfer.body().substr(0, 200);
    }

    WebTransfer form;
    // The contents are chosen to disturb a multipart body: a zero byte, a line end, nothing at
    // all, and the two dashes with which a boundary line begins.
    form.Start({.url = url, .sections = {{"0", raw}, {"1", ""}, {"2", "--x"}}});
    ASSERT_TRUE(UntilDone(form));
    EXPECT_THAT(form.body(), HasSubstr("POST  multipart/form-data; boundary="));
    EXPECT_THAT(form.body(), HasSubstr("[0=" + raw + "][1=][2=--x]"));
}

TEST_F(WebTransferTest, NothingChangesBetweenFrames)
{
    Answer("/a", "hello");
    WebTransfer transfer;
    int notified = 0;
    transfer.onDone = [&] { notified++; };
    transfer.Start({.url = server.address() + "/a"});
    // Sleeps instead of turning frames: the reply has time to arrive, yet the transfer must look
    // untouched until the main thread runs its posts.
    while (server.requests().empty())
        std::this_thread::sleep_for(1ms);
    std::this_thread::sleep_for(20ms);
    EXPECT_FALSE(transfer.isDone());
    EXPECT_EQ(transfer.received(), 0);

    ASSERT_TRUE(UntilDone(transfer));
    EXPECT_EQ(notified, 1);
    EXPECT_EQ(transfer.body(), "hello");
    EXPECT_EQ(transfer.status(), 200);
    EXPECT_EQ(transfer.received(), 5);
    EXPECT_EQ(transfer.percent(), 100);
    EXPECT_FLOAT_EQ(transfer.progress(), 1);
}

TEST_F(WebTransferTest, TheNextOfALineStartsWithoutTheMainThread)
{
    // running counts the handlers at work at this moment, most keeps the highest count seen.
    std::atomic<int> running = 0, most = 0;
    std::mutex lock;
    std::string order;
    server.Add("/line/",
               [&](const HttpRequest& request)
               {
                   const int now = ++running;
                   {
                       const std::lock_guard guard(lock);
                       order += request.path.back();
                       most = std::max<int>(most, now);
                   }
                   std::this_thread::sleep_for(5ms);
                   --running;
                   return HttpReply{.body = "12345678"};
               });
    std::deque<WebTransfer> transfers(8);
    int next = 0;
    for (WebTransfer& transfer : transfers)
    {
        const std::string name(1, char('a' + next++));
        // Eight transfers named a to h share a line of two. The last, h, gets priority 1, and g
        // may take 7 bytes of a reply of 8, while for the others 8 is just enough.
        transfer.Start({.url = server.address() + "/line/" + name,
                        .maxAtOnce = 2,
                        .priority = name == "h",
                        .maxBytes = name == "g" ? 7 : 8});
    }
    // This is f, given up while it waits for its turn; it must never reach the server, which
    // therefore sees 7 requests and not 8.
    transfers[5].Dispose();
    // Takes the lock because the server's threads add to order meanwhile.
    const auto seen = [&]
    {
        const std::lock_guard guard(lock);
        return order.size();
    };
    for (int i = 0; seen() < 7 && i < 2000; i++) // the main thread hears of nothing
        std::this_thread::sleep_for(5ms);
    EXPECT_EQ(seen(), 7u);
    EXPECT_EQ(most, 2);
    // Not an exact place: a and b are on their way before h is queued, and another may slip in.
    EXPECT_LT(order.find('h'), 4u) << order;
    ASSERT_TRUE(UntilDone(transfers[6]));
    EXPECT_EQ(transfers[6].error(), "the reply is longer than 7 bytes");
    ASSERT_TRUE(UntilDone(transfers[4]));
    EXPECT_EQ(transfers[4].body(), "12345678");
}

TEST_F(WebTransferTest, AHigherRankTakesThePlaceOfALowerOne)
{
    const std::string content = Pattern(8 << 20); // more than the system itself takes in
    Answer("/large", content);
    const auto start = std::chrono::steady_clock::now();
    Answer("/small", "small");
    server.SetFault("/large", {.rate = 20 << 20});
    WebTransfer large, small, late;
    // With room for one, this transfer holds the place that the others want.
    large.Start({.url = server.address() + "/large", .maxAtOnce = 1});
    late.Start({.url = server.address() + "/small", .maxAtOnce = 1, .priority = 5});
    // Data must have come before the interruption, so that it strikes in the middle of the body.
    ASSERT_TRUE(Until([&] { return large.received() > 0; }));
    EXPECT_FALSE(large.isWaiting());
    EXPECT_TRUE(late.isWaiting()) << "a priority alone moves nobody away";

    // The delay keeps the small transfer in its place long enough for large to be seen waiting.
    server.SetFault("/small", {.delay = 300});
    small.Start({.url = server.address() + "/small", .maxAtOnce = 1, .rank = 1});
    ASSERT_TRUE(Until([&] { return large.isWaiting(); }));
    ASSERT_TRUE(UntilDone(small));
    EXPECT_FALSE(large.isDone());
    ASSERT_TRUE(UntilDone(large));
    // The body must be whole although it was interrupted, with no part lost or doubled.
    EXPECT_EQ(large.body(), content);
    ASSERT_TRUE(UntilDone(late));
    const std::chrono::duration<double> all = std::chrono::steady_clock::now() - start;
    // late had to wait at least as long as small was delayed, 0.3 s. Its own time must therefore
    // be shorter than the whole by more than that.
    EXPECT_LT(late.seconds(), all.count() - 0.3) << "the wait for its turn does not count";
}

TEST_F(WebTransferTest, ARankAboveZeroHasTheLineToItself)
{
    const std::string content = Pattern(8 << 20);
    Answer("/large", content);
    Answer("/small", "small");
    server.SetFault("/large", {.rate = 20 << 20});
    server.SetFault("/small", {.delay = 300});
    WebTransfer large, first, second;
    // The line has room for four, so it is the rank and not a lack of places that makes this one
    // give way.
    large.Start({.url = server.address() + "/large", .maxAtOnce = 4, .rank = -1});
    ASSERT_TRUE(Until([&] { return large.received() > 0; }));
    for (WebTransfer* urgent : {&first, &second})
        urgent->Start({.url = server.address() + "/small", .maxAtOnce = 4, .rank = 1});
    ASSERT_TRUE(Until([&] { return large.isWaiting(); }));
    // Two transfers of the same high rank do run side by side.
    EXPECT_FALSE(first.isWaiting() || second.isWaiting());
    ASSERT_TRUE(UntilDone(first));
    ASSERT_TRUE(UntilDone(second));
    EXPECT_FALSE(large.isDone());
    EXPECT_TRUE(large.hasYielded());
    ASSERT_TRUE(UntilDone(large));
    EXPECT_EQ(large.body(), content);
}

TEST_F(WebTransferTest, ABusyServerGetsItsPause)
{
    Answer("/a", "content");
    // The fault strikes once: the first request gets the 503 with a pause of one second, the next
    // one the content.
    server.SetFault("/a", {.status = 503, .times = 1, .retryAfter = 1});
    const auto start = std::chrono::steady_clock::now();
    const auto elapsed = [&] { return std::chrono::steady_clock::now() - start; };
    const WebTransfer::Request request = {.url = server.address() + "/a", .maxAtOnce = 2};
    WebTransfer first, second, other;
    first.Start(request);
    ASSERT_TRUE(UntilDone(first));
    // The first is not repeated by itself; it ends and says why.
    EXPECT_TRUE(first.isServerBusy());
    second.Start(request);
    other.Start({.url = server.address() + "/a"}); // without a limit it is none of those that share the pause
    ASSERT_TRUE(UntilDone(other));
    EXPECT_LT(elapsed(), 900ms);
    EXPECT_TRUE(second.isWaiting());
    ASSERT_TRUE(UntilDone(second));
    // The clock started before the first request, so a pause that was kept cannot end earlier than
    // this.
    EXPECT_GE(elapsed(), 1s);
    EXPECT_EQ(second.body(), "content");
}

TEST_F(WebTransferTest, SilentServersDoNotHoldUpAllOthers)
{
    // A static value that other transfers share, put back at the end. The checks between are
    // EXPECTs, since a failed ASSERT would leave the test before that.
    WebThread::maxSilence = 0.5;
    Answer("/a", "content");
    Answer("/silent", "never");
    server.SetFault("/silent", {.stallAt = 0});
    // Started before the one that can be answered, so that they are ahead of it wherever room is
    // short.
    std::deque<WebTransfer> silent(210);
    for (WebTransfer& transfer : silent)
        transfer.Start({.url = server.address() + "/silent"});
    WebTransfer transfer;
    transfer.Start({.url = server.address() + "/a"});
    EXPECT_TRUE(UntilDone(transfer));
    EXPECT_EQ(transfer.body(), "content");
    // More than 150 of the 210 must still be going, so fewer than 60 may have been given up to
    // make room.
    EXPECT_GT(std::ranges::count_if(silent, [](const WebTransfer& one) { return !one.isDone(); }), 150)
        << "the others may go on";
    WebThread::maxSilence = 30;
}

TEST_F(WebTransferTest, TellsNetworkErrorsFromHttpErrors)
{
    Answer("/whole", Pattern(1000));
    Answer("/cut", Pattern(1000));
    // The header has arrived by then, so this case is a network error that nevertheless has status
    // 200.
    server.SetFault("/cut", {.cutAt = 400});
    Answer("/silent", "");
    server.Add("/sorry", [](const HttpRequest&) { return HttpReply{.status = 500, .body = "broken"}; });
    int closedPort = 0;
    {
        // Its port is free again after the block, so a connection to it is refused.
        const WebServer gone;
        closedPort = gone.port();
    }
    enum Kind
    {
        None,
        Network,
        Http
    };
    const struct
    {
        std::string url;
        Kind kind;
        int status;
    } cases[] = {
        {server.address() + "/whole", None, 200},
        {server.address() + "/silent", None, 200},
        {server.address() + "/cut", Network, 200},
        {server.address() + "/sorry", Http, 500},
        {server.address() + "/missing", Http, 404},
        {"http://127.0.0.1:" + std::to_string(closedPort) + "/", Network, 0},
        {"http://", Network, 0},
        {"ftp://127.0.0.1/a", Network, 0},
        {"no address", Network, 0},
        {"", Network, 0},
    };
    // The two kinds of error exclude each other, and a transfer without either has no error text.
    // Status 0 means that no answer came at all.
    for (const auto& [url, kind, status] : cases)
    {
        SCOPED_TRACE(url);
        WebTransfer transfer;
        transfer.Start({.url = url});
        ASSERT_TRUE(UntilDone(transfer));
        EXPECT_EQ(transfer.isNetworkError(), kind == Network);
        EXPECT_EQ(transfer.isHttpError(), kind == Http);
        EXPECT_EQ(transfer.error().empty(), kind == None);
        EXPECT_EQ(transfer.status(), status);
        if (status == 500)
        {
            EXPECT_EQ(transfer.error(), "HTTP/1.1 500 Internal Server Error");
            // The body of an error page stays readable.
            EXPECT_EQ(transfer.body(), "broken");
        }
    }
}

TEST_F(WebTransferTest, FollowsRedirectionsOnTheWebOnly)
{
    Answer("/new", "here");
    ASSERT_TRUE(Files::Write(scratch / "secret", "secret"));
    server.Add("/old",
               [](const HttpRequest&) {
                   return HttpReply{.status = 302, .body = "moved", .headers = {{"Location", "/new"}}};
               });
    server.Add("/trap",
               [this](const HttpRequest&) {
                   // A server must not be able to make the client read a local file by sending it
                   // there.
                   return HttpReply{.status = 302, .headers = {{"Location", "file://" + scratch / "secret"}}};
               });
    WebTransfer transfer;
    transfer.Start({.url = server.address() + "/old"});
    ASSERT_TRUE(UntilDone(transfer));
    EXPECT_EQ(transfer.body(), "here");
    // The same transfer is used again, so "here" from the first reply must be gone as well.
    transfer.Start({.url = server.address() + "/trap"});
    ASSERT_TRUE(UntilDone(transfer));
    EXPECT_TRUE(transfer.isNetworkError());
    EXPECT_EQ(transfer.body(), "");
}

TEST_F(WebTransferTest, ChecksCertificates)
{
    // Just one of the two is made known to the client; the server signed by the other has to be
    // refused.
    const Authority known, unknown;
    ASSERT_TRUE(known.WriteCertificate(scratch / "ca.pem"));
    EXPECT_FALSE(WebTransfer::SetCertificateAuthority(scratch / "missing"));
    ASSERT_TRUE(WebTransfer::SetCertificateAuthority(scratch / "ca.pem"));
    WebServer good(0, &known), bad(0, &unknown);
    for (WebServer* web : {&good, &bad})
        web->Add("/", [](const HttpRequest&) { return HttpReply{.body = "secret"}; });

    WebTransfer transfer;
    transfer.Start({.url = good.address() + "/"});
    ASSERT_TRUE(UntilDone(transfer));
    EXPECT_EQ(transfer.error(), "");
    EXPECT_EQ(transfer.body(), "secret");
    transfer.Start({.url = bad.address() + "/"});
    ASSERT_TRUE(UntilDone(transfer));
    EXPECT_TRUE(transfer.isNetworkError());
    EXPECT_EQ(transfer.body(), "");
    // The refusal comes during the handshake, before the request itself is sent.
    EXPECT_TRUE(bad.requests().empty());
}

TEST_F(WebTransferTest, WritesOnlyWholeFiles)
{
    Answer("/good", Pattern(300'000));
    Answer("/empty", "");
    Answer("/cut", Pattern(20'000'000));
    server.SetFault("/cut", {.cutAt = 15'000'000});
    Answer("/large", Pattern(20'000'000));
    const std::string path = scratch / "file";
    WebTransfer transfer;
    // Fetches to a file and returns what is there afterwards, or "none" if no file is left.
    const auto fetch = [&](const std::string& name, const std::string& to)
    {
        std::string inspected = "none";
        transfer.Start({.url = server.address() + name,
                        .file = to,
                        .inspect = [&]
                        {
                            // Reads the target itself: by the time inspect is called, the complete
                            // content must be in place.
                            inspected = Files::ReadBytes(to).ValueOr("missing");
                            return nullptr;
                        }});
        EXPECT_TRUE(UntilDone(transfer));
        const std::string left = Files::Exists(to) ? *Files::ReadBytes(to) : "none";
        // After a failure inspect must not have been called, so its variable still says "none".
        EXPECT_TRUE(inspected == (transfer.error().empty() ? left : "none")) << "whole ones only";
        return left;
    };
    EXPECT_EQ(fetch("/empty", path), "");
    EXPECT_TRUE(fetch("/good", path) == Pattern(300'000));
    EXPECT_EQ(transfer.body(), "");
    EXPECT_EQ(transfer.received(), 300'000);
    // A 404 leaves the earlier file alone, unlike the cut reply below, which ends with no file at
    // all.
    EXPECT_TRUE(fetch("/missing", path) == Pattern(300'000)) << "an error page is no content";
    EXPECT_TRUE(transfer.isHttpError());
    EXPECT_TRUE(fetch("/cut", path) == "none");
    EXPECT_TRUE(transfer.isNetworkError());
    EXPECT_TRUE(fetch("/large", path) == Pattern(20'000'000));
    // The folder does not exist, so the file cannot be opened, and the error carries the system's
    // own words.
    EXPECT_TRUE(fetch("/large", scratch / "no folder/file") == "none");
    EXPECT_THAT(transfer.error(), HasSubstr("No such file"));
    EXPECT_TRUE(fetch("/missing", scratch / "new") == "none");

    // From one local file to another.
    ASSERT_TRUE(Files::Write(scratch / "source", "local"));
    transfer.Start({.url = "file://" + scratch / "source", .file = path});
    // One frame is enough for a local file.
    MainThread::RunPosted();
    EXPECT_EQ(*Files::ReadBytes(path), "local");
}

TEST_F(WebTransferTest, ShowsItsProgress)
{
    Answer("/slow", Pattern(100'000));
    server.SetFault("/slow", {.rate = 500'000});
    WebTransfer transfer;
    std::vector<std::pair<int64_t, int>> steps;
    transfer.onProgress = [&] { steps.emplace_back(transfer.received(), transfer.percent()); };
    transfer.Start({.url = server.address() + "/slow", .file = scratch / "file"});
    ASSERT_TRUE(UntilDone(transfer));
    ASSERT_GT(steps.size(), 3u);
    // Compares pairs of bytes and percent, so neither the amount nor its share may go back.
    EXPECT_TRUE(std::ranges::is_sorted(steps));
    // One percent of 100000 bytes is 1000, and fractions are cut off: 45678 bytes are 45 percent.
    for (const auto& [bytes, percent] : steps)
        EXPECT_EQ(percent, bytes / 1000);
    EXPECT_EQ(steps.back().second, 100);
}

TEST_F(WebTransferTest, AbortingIsAnErrorAndDisposingIsSilent)
{
    Answer("/stuck", Pattern(1'000'000));
    // Stops at half of the body, so the transfer is certainly unfinished and received() settles at
    // a known number.
    server.SetFault("/stuck", {.stallAt = 500'000});
    const std::string path = scratch / "file";
    WebTransfer transfer;
    std::string heard;
    transfer.onDone = [&] { heard += "done "; };
    transfer.onDisposed = [&] { heard += "disposed "; };

    const auto start = [&]
    {
        transfer.Start({.url = server.address() + "/stuck", .file = path});
        return Until([&] { return transfer.received() == 500'000 && Files::Exists(path); });
    };
    ASSERT_TRUE(start());
    transfer.Abort();
    // The partial file is gone as soon as Abort returns, while onDone waits for a frame.
    EXPECT_FALSE(Files::Exists(path));
    EXPECT_EQ(heard, "");
    ASSERT_TRUE(UntilDone(transfer));
    EXPECT_EQ(heard, "done ");
    EXPECT_TRUE(transfer.isAborted());
    EXPECT_TRUE(transfer.isNetworkError());

    ASSERT_TRUE(start());
    // A new start clears the mark of the earlier abort.
    EXPECT_FALSE(transfer.isAborted());
    transfer.Dispose();
    // Unlike Abort, Dispose notifies at once, through onDisposed, and no "done" follows.
    EXPECT_EQ(heard, "done disposed ");
    EXPECT_FALSE(Files::Exists(path));
    // The path is free after Dispose. The sleep gives any late work of the old transfer time to
    // overwrite or delete the new file, which must not happen.
    ASSERT_TRUE(Files::Write(path, "of someone else"));
    std::this_thread::sleep_for(30ms);
    MainThread::RunPosted();
    EXPECT_EQ(heard, "done disposed ");
    EXPECT_EQ(*Files::ReadBytes(path), "of someone else");
}

TEST_F(WebTransferTest, ALateAnswerNeverReachesTheNextUse)
{
    Answer("/first", "first");
    Answer("/second", "second");
    ASSERT_TRUE(Files::Write(scratch / "local", "first"));
    WebTransfer transfer;
    std::vector<std::string> heard;
    transfer.onDone = [&] { heard.push_back(transfer.body()); };
    for (int round = 0; round < 100; round++)
    {
        // Broken off at every stage: on its way, answered, or answered and posted.
        const bool isLocal = round % 4 == 3;
        transfer.Start({.url = isLocal ? scratch / "local" : server.address() + "/first"});
        // Grows from 0 to 1980 microseconds, so that the second start meets the first transfer at
        // different stages; every fourth round reads a local file instead.
        std::this_thread::sleep_for(std::chrono::microseconds(round * 20));
        transfer.Start({.url = server.address() + "/second"});
        ASSERT_TRUE(UntilDone(transfer));
    }
    // One entry per round, so the broken-off transfer neither notified nor left its body behind.
    EXPECT_EQ(heard, std::vector<std::string>(100, "second"));
}

TEST_F(WebTransferTest, NotificationsMayEndOrReuseIt)
{
    Answer("/a", Pattern(1000));
    std::vector<int> seen;
    auto transfer = std::make_unique<WebTransfer>();
    // Called three times: after 200 it starts anew, after 404 it disposes and starts, and after
    // the last 200 it destroys the transfer that is calling it.
    transfer->onDone = [&]
    {
        seen.push_back(transfer->status());
        if (seen.size() == 1)
            return transfer->Start({.url = server.address() + "/missing"});
        if (seen.size() == 2)
        {
            transfer->Dispose();
            return transfer->Start({.url = server.address() + "/a"});
        }
        // Must be the last step, as the transfer that holds this callback is gone afterwards.
        transfer.reset();
    };
    transfer->Start({.url = server.address() + "/a"});
    ASSERT_TRUE(Until([&] { return !transfer; }));
    EXPECT_EQ(seen, (std::vector{200, 404, 200}));

    transfer = std::make_unique<WebTransfer>();
    transfer->onProgress = [&] { transfer.reset(); };
    // Would empty the list; that it still has three entries shows that no onDone follows a
    // destruction in onProgress.
    transfer->onDone = [&] { seen.clear(); };
    transfer->Start({.url = server.address() + "/a"});
    ASSERT_TRUE(Until([&] { return !transfer; }));
    EXPECT_EQ(seen.size(), 3u);
}

/// Notes what it gets and refuses more than a certain amount.
struct Notebook : WebReceiver
{
    explicit Notebook(size_t pieceSize, size_t most = SIZE_MAX) : WebReceiver(pieceSize), most(most) {}

    void ReceiveContentLength(int64_t length) override { events += "length " + std::to_string(length) + " "; }
    // Returning false refuses the rest of the body. The piece that goes over the limit has been
    // kept by then.
    bool ReceiveData(ByteView piece) override
    {
        EXPECT_TRUE(MainThread::IsCurrent());
        EXPECT_LE(piece.size(), pieceSize());
        // Noted for the first piece alone, so that events does not depend on how many pieces the
        // body comes in.
        events += content.empty() ? "data " : "";
        content += piece.text();
        return content.size() <= most;
    }
    void CompleteContent() override { events += "complete"; }

    const size_t most;
    std::string events;
    std::string content;
};

TEST_F(WebTransferTest, HandsTheBodyToAReceiver)
{
    const std::string large = Pattern(30 << 20); // more than it keeps waiting
    Answer("/large", large);
    ASSERT_TRUE(Files::Write(scratch / "local", Pattern(1000)));
    WebTransfer transfer;

    auto notebook = std::make_shared<Notebook>(64 << 10);
    transfer.Start({.url = server.address() + "/large", .receiver = notebook});
    // No frames run here, so the receiver takes nothing and the server gets stuck in the middle of
    // its reply.
    std::this_thread::sleep_for(50ms);
    // Relies on the server listing a request no earlier than its reply has gone out.
    EXPECT_LT(server.requests().size(), 1u) << "the sender should have to wait";
    ASSERT_TRUE(UntilDone(transfer));
    EXPECT_EQ(transfer.error(), "");
    // 30 << 20 is 31457280. The length comes before the data, and the completion once after it.
    EXPECT_EQ(notebook->events, "length 31457280 data complete");
    EXPECT_TRUE(notebook->content == large);

    for (const std::string& url : {server.address() + "/large", scratch / "local"})
    {
        notebook = std::make_shared<Notebook>(100, 500);
        transfer.Start({.url = url, .receiver = notebook});
        transfer.Wait();
        EXPECT_TRUE(transfer.isNetworkError());
        // Pieces of 100 bytes with a limit of 500: the fifth makes 500 and is accepted, the sixth
        // makes 600 and is refused, and no seventh follows.
        EXPECT_EQ(notebook->content.size(), 600u);
        EXPECT_THAT(notebook->events, testing::Not(HasSubstr("complete")));
    }
}

TEST_F(WebTransferTest, WaitingNeedsNoFrames)
{
    Answer("/a", "hello");
    ASSERT_TRUE(Files::Write(scratch / "a", "local"));
    LocalRead::Hold("");
    for (const auto& [url, content] : {std::pair(server.address() + "/a", "hello"), {scratch / "a", "local"}})
    {
        WebTransfer transfer;
        int notified = 0;
        transfer.onDone = [&] { notified++; };
        transfer.Start({.url = url});
        transfer.Wait();
        EXPECT_EQ(transfer.body(), content);
        // Wait has called onDone itself, without a frame.
        EXPECT_EQ(notified, 1);
        LocalRead::LetGo();
        // Gives anything still posted for this transfer the chance to notify a second time, which
        // it must not.
        MainThread::RunPosted();
        MainThread::RunPosted();
        EXPECT_EQ(notified, 1);
    }
}

TEST_F(WebTransferTest, LocalFilesAreThereInTheNextFrame)
{
    ASSERT_TRUE(Files::Write(scratch / "a b%20你.txt", "content"));
    const std::string path = scratch / "a b%20你.txt";
    // Enough busy threads that the pool cannot help.
    static std::atomic<int> isOver; // outlives the test, as the jobs that wait for it may
    // A static keeps its value if the test is repeated in one process, and a leftover 1 would let
    // the jobs pass at once.
    isOver = 0;
    for (int i = 0; i < 32; i++)
        Threads::Run([&] { isOver.wait(0); });
    for (const std::string& url : {path, "file://" + path, "file:///" + path})
    {
        WebTransfer transfer;
        transfer.Start({.url = url});
        EXPECT_FALSE(transfer.isDone());
        // A single frame must be enough, although the jobs above keep the pool busy.
        MainThread::RunPosted();
        EXPECT_TRUE(transfer.isDone());
        EXPECT_EQ(transfer.body(), "content");
        EXPECT_EQ(transfer.status(), 200);
    }
    isOver = 1;
    isOver.notify_all();
    // Lets the blocked jobs end here, so that they do not take up threads in later tests.
    Threads::Finish();

    WebTransfer missing;
    missing.Start({.url = "file://" + scratch / "missing"});
    MainThread::RunPosted();
    EXPECT_TRUE(missing.isNetworkError());
}

TEST_F(WebTransferTest, OutOfStepNoFrameWaitsForAFile)
{
    ASSERT_TRUE(Files::Write(scratch / "a", "content"));
    static std::atomic<int> isOver; // outlives the test, as the jobs that wait for it may
    isOver = 0;
    for (int i = 0; i < 32; i++)
        Threads::Run([&] { isOver.wait(0); });
    // The mode at the time of Start is what counts for this transfer, so it can be put back right
    // after.
    LocalRead::SetDeterministic(false);
    WebTransfer transfer;
    transfer.Start({.url = scratch / "a"});
    LocalRead::SetDeterministic(true);
    for (int frame = 0; frame < 5; frame++)
        MainThread::RunPosted();
    // The read now depends on the pool, whose threads are blocked; the frames pass without waiting
    // for it.
    EXPECT_FALSE(transfer.isDone());
    isOver = 1;
    isOver.notify_all();
    EXPECT_TRUE(UntilDone(transfer));
    EXPECT_EQ(transfer.body(), "content");
}

TEST_F(WebTransferTest, ALocalReadCanBeHeld)
{
    ASSERT_TRUE(Files::Write(scratch / "held", "held"));
    ASSERT_TRUE(Files::Write(scratch / "free", "free"));
    WebTransfer held, other, aborted;
    // Applies to the two transfers of "held", while the one of "free" is done within the five
    // frames.
    LocalRead::Hold("held");
    held.Start({.url = scratch / "held"});
    aborted.Start({.url = scratch / "held"});
    other.Start({.url = scratch / "free"});
    for (int frame = 0; frame < 5; frame++)
        MainThread::RunPosted();
    EXPECT_TRUE(other.isDone());
    EXPECT_FALSE(held.isDone());
    aborted.Abort();
    MainThread::RunPosted();
    // An aborted transfer ends in the next frame although its read is still held.
    EXPECT_TRUE(aborted.isAborted() && aborted.isDone());

    LocalRead::LetGo();
    // Letting go does not finish the transfer by itself; that takes a frame.
    EXPECT_FALSE(held.isDone());
    MainThread::RunPosted();
    EXPECT_EQ(held.body(), "held");
    EXPECT_EQ(aborted.body(), "");
}

TEST_F(WebTransferTest, ConnectionsAreKeptAndAStuckOneStopsNobody)
{
    Answer("/a", Pattern(1000));
    Answer("/stuck", Pattern(1000));
    server.SetFault("/stuck", {.stallAt = 0});
    WebTransfer stuck, transfer;
    // Keeps a connection to the same server occupied during the whole test.
    stuck.Start({.url = server.address() + "/stuck"});
    for (int i = 0; i < 5; i++)
    {
        transfer.Start({.url = server.address() + "/a"});
        transfer.Wait();
    }
    std::set<int> connections;
    for (const WebServer::Entry& entry : server.requests())
        connections.insert(entry.connection);
    // The five transfers in turn share one connection. The stuck request has no entry here, or its
    // own connection would make it two.
    EXPECT_EQ(connections.size(), 1u);

    // Started at once and without a limit, so far more transfers than one kept connection can
    // serve side by side.
    std::deque<WebTransfer> many(500);
    for (WebTransfer& each : many)
        each.Start({.url = server.address() + "/a"});
    for (WebTransfer& each : many)
    {
        ASSERT_TRUE(UntilDone(each));
        ASSERT_TRUE(each.body() == Pattern(1000)) << each.error();
    }
    // The others got through without the stuck one being given up for them.
    EXPECT_FALSE(stuck.isDone());
}

} // namespace
