/*
 * Tests the web server at three levels: raw bytes over sockets, its routes and faults set from
 * code or over /control/, and the finished program run from a shell. Exchange sends bytes
 * unchanged and collects the reply until the server closes, so malformed requests can be tried as
 * easily as good ones. The program tests read ports and exit status from the shell's output, and
 * the order in which they read it matters.
 */
#include "tools/server/WebServer.h"

#include "engine/io/Files.h"
#include "engine/io/WebTransfer.h"
#include "tests/support/ScratchFolder.h"
#include "tools/server/Authority.h"

#include <csignal>

#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/socket.h>

using namespace std::chrono_literals;
using testing::HasSubstr;
using testing::StartsWith;

namespace
{

using Clock = std::chrono::steady_clock;

// Uses the plain blocking connect, so the socket is ready on return. The timeouts turn a server
// that keeps silent into a failed test instead of one that hangs.
std::unique_ptr<TcpSocket> Connect(int port)
{
    auto socket = std::make_unique<TcpSocket>();
    sockaddr_in peer = {};
    peer.sin_family = AF_INET;
    peer.sin_port = htons(uint16_t(port));
    peer.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    connect(socket->descriptor(), reinterpret_cast<sockaddr*>(&peer), sizeof peer);
    socket->SetTimeouts(10s, 10s);
    return socket;
}

/// Sends the bytes as they are, and that no more will follow, and gives all that comes until the server closes.
std::string Exchange(int port, const std::string& bytes, bool isAll = true)
{
    const auto socket = Connect(port);
    EXPECT_TRUE(socket->Send(bytes));
    // Closing just the sending half tells the server that a body is cut short, while the reply can
    // still be read.
    if (isAll)
        shutdown(socket->descriptor(), SHUT_WR);
    std::string reply;
    uint8_t buffer[10'000];
    while (const size_t count = socket->Receive(buffer).ValueOr(0))
        reply.append(reinterpret_cast<char*>(buffer), count);
    return reply;
}

std::string Get(int port, const std::string& target)
{
    // The sending half stays open here, so the header has to make the server close; without it the
    // read would last until a timeout.
    return Exchange(port, "GET " + target + " HTTP/1.1\r\nConnection: close\r\n\r\n", false);
}

struct WebServerTest : testing::Test
{
    ScratchFolder scratch;
    WebServer server;
};

TEST_F(WebServerTest, ServesOnlyWhatLiesInTheFolder)
{
    ASSERT_TRUE(Files::CreateFolders(scratch / "public/deep"));
    ASSERT_TRUE(Files::Write(scratch / "public/deep/a b.txt", "content"));
    // Lies right beside the served folder, so "../secret" would reach it if a target could climb
    // out.
    ASSERT_TRUE(Files::Write(scratch / "secret", "secret"));
    server.AddFolder("/files/", scratch / "public");
    EXPECT_THAT(Get(server.port(), "/files/deep/a%20b.txt?v=1"), StartsWith("HTTP/1.1 200 OK"));
    EXPECT_THAT(Get(server.port(), "/files/deep/a%20b.txt"), testing::EndsWith("\r\n\r\ncontent"));
    // The ways out are tried plain, with escaped dots, with escaped slashes and with a backslash.
    // Folders themselves, an absolute path and a name with a zero byte must give 404 as well.
    for (const std::string target :
         {"/files/../secret", "/files/%2e%2e/secret", "/files/deep/..%2f..%2fsecret", "/files/..%5csecret",
          "/files/", "/files/deep", "/files//etc/hostname", "/secret", "/files/a%00b"})
    {
        EXPECT_THAT(Get(server.port(), target), StartsWith("HTTP/1.1 404")) << target;
    }
}

TEST_F(WebServerTest, TheClosestRouteAnswers)
{
    for (const std::string path : {"/", "/a/", "/a/b", "/a/b/c/"})
        server.Add(path, [path](const HttpRequest&) { return HttpReply{.body = "<" + path + ">"}; });
    // A route that ends in a slash takes what lies beneath it, and the longest one wins. A route
    // without it takes its own path alone, so "/a/bc" goes to "/a/" and not to "/a/b".
    for (const auto& [target, route] : {std::pair("/x", "</>"),
                                        {"/a/x", "</a/>"},
                                        {"/a/b", "</a/b>"},
                                        {"/a/bc", "</a/>"},
                                        {"/a/b/c/d", "</a/b/c/>"}})
    {
        EXPECT_THAT(Get(server.port(), target), HasSubstr(route)) << target;
    }
}

TEST_F(WebServerTest, SurvivesWhateverItIsSent)
{
    server.Add("/", [](const HttpRequest& request) { return HttpReply{.body = "got " + request.body}; });
    const std::string refused = "HTTP/1.1 400";
    // Pairs what is sent with how the reply must begin. An empty beginning fits whatever comes,
    // even nothing: there the server just has to live on for the next case. The last case sends a
    // second request right behind the three bytes of the first one's body.
    const std::pair<std::string, std::string> cases[] = {
        {"\r\n\r\n", refused},
        {"GET\r\n\r\n", refused},
        {"GET / SPDY/9\r\n\r\n", refused},
        {"GET x HTTP/1.1\r\n\r\n", refused},
        {"POST / HTTP/1.1\r\nContent-Length: -5\r\n\r\n", refused},
        {"POST / HTTP/1.1\r\nContent-Length: 99999999999999\r\n\r\n", refused},
        {"POST / HTTP/1.1\r\nTransfer-Encoding: chunked\r\n\r\n0\r\n\r\n", refused},
        {"GET /%zz%?&=&%=+& HTTP/1.1\r\n:\r\nx\r\nConnection: close\r\n\r\n", "HTTP/1.1 200"},
        {"POST / HTTP/1.1\r\nContent-Length: 5\r\n\r\nabc", ""},
        {std::string(200'000, 'x'), ""},
        {"POST / HTTP/1.1\r\nContent-Length: 3\r\n\r\nabcGET / HTTP/1.1\r\n\r\n", "HTTP/1.1 200"},
    };
    for (const auto& [bytes, reply] : cases)
        EXPECT_THAT(Exchange(server.port(), bytes), StartsWith(reply)) << bytes.substr(0, 100);

    // The form is taken apart without a server. Broken bodies may still yield sections, but none
    // with a name or content.
    HttpRequest form;
    for (const char* body :
         {"", "--x", "--x\r\n", "--x\r\n\r\n", "--x\r\nname=\"", "--x--\r\n", "\r\n--x\r\n--x"})
    {
        form.body = body;
        // No boundary, an empty one, and one under a type that is no form.
        for (const char* type : {"multipart/form-data", "multipart/form-data; boundary=", "a; boundary=x"})
        {
            form.headers["content-type"] = type;
            for (const auto& [name, content] : form.FormSections())
                EXPECT_EQ(name + content, "") << body;
        }
    }
}

TEST_F(WebServerTest, FailsAsToldAndKeepsAList)
{
    server.Add("/a/", [](const HttpRequest&) { return HttpReply{.body = "0123456789"}; });
    Get(server.port(), "/control/fault?path=/a/&status=503&times=2");
    // The closer path has its own fault, so the request for /a/cut uses up neither of the two 503
    // replies set for /a/.
    Get(server.port(), "/control/fault?path=/a/cut&cutAt=3");
    EXPECT_THAT(Get(server.port(), "/a/x?v=1"), StartsWith("HTTP/1.1 503"));
    EXPECT_THAT(Get(server.port(), "/a/cut"), testing::EndsWith("\r\n\r\n012"));
    EXPECT_THAT(Get(server.port(), "/a/x"), StartsWith("HTTP/1.1 503"));
    EXPECT_THAT(Get(server.port(), "/a/x"), StartsWith("HTTP/1.1 200"));
    // A line holds method, target with its query, status and the bytes of body sent: 3 of 10 for
    // the one cut short.
    EXPECT_THAT(Get(server.port(), "/control/requests"),
                HasSubstr("GET /a/x?v=1 503 7\nGET /a/cut 200 3\nGET /a/x 503 "
                          "7\nGET /a/x 200 10\n"));

    // Counted from zero, byte 1 is spoiled, so "abc" arrives as "acc"; times=1 leaves the second
    // reply whole. The fault may be set before the route is there.
    Get(server.port(), "/control/fault?path=/b&wrongAt=1&times=1");
    server.Add("/b", [](const HttpRequest&) { return HttpReply{.body = "abc"}; });
    EXPECT_THAT(Get(server.port(), "/b"), testing::EndsWith("\r\n\r\nacc"));
    EXPECT_THAT(Get(server.port(), "/b"), testing::EndsWith("\r\n\r\nabc"));

    const auto timeOf = [this](WebServer::Fault fault)
    {
        server.SetFault("/a/slow", fault);
        const auto start = Clock::now();
        EXPECT_THAT(Get(server.port(), "/a/slow"), HasSubstr("0123456789"));
        return Clock::now() - start;
    };
    EXPECT_GE(timeOf({.delay = 100}), 100ms);
    // The ten bytes come slowly at this rate. The empty fault after it must replace it, or the
    // last request would take as long.
    EXPECT_GE(timeOf({.rate = 100}), 80ms);
    EXPECT_LT(timeOf({}), 80ms);
}

TEST_F(WebServerTest, EndsAtOnceWhateverGoesOn)
{
    // Declared before the servers because one of them holds a pointer to it and must be gone
    // first.
    const Authority authority;
    auto secure = std::make_unique<WebServer>(0, &authority);
    auto plain = std::make_unique<WebServer>();
    // With 20 MiB and a client that does not read, the server is caught in the middle of sending.
    plain->Add("/", [](const HttpRequest&) { return HttpReply{.body = std::string(20 << 20, 'x')}; });
    plain->SetFault("/stuck", {.stallAt = 5});
    plain->SetFault("/late", {.delay = 60'000});
    std::vector<std::unique_ptr<TcpSocket>> clients;
    // Leaves connections in different states: a request without a target, a reply halted after
    // five bytes, one a minute away, and one unread. Those to the secure server send nothing, so
    // their handshake does not begin.
    for (const char* target : {"", "/stuck", "/late", "/unread"})
    {
        clients.push_back(Connect(plain->port()));
        EXPECT_TRUE(clients.back()->Send("GET " + std::string(target) + " HTTP/1.1\r\n\r\n"));
        clients.push_back(Connect(secure->port()));
    }
    // Gives the server time to get into those states before it is ended.
    std::this_thread::sleep_for(100ms);
    const auto start = Clock::now();
    plain.reset();
    secure.reset();
    EXPECT_LT(Clock::now() - start, 10s);
}

/// The output of shell commands.
struct Shell
{
    explicit Shell(const std::string& commands) : output(popen(commands.c_str(), "r"), pclose) {}

    std::string Rest() ///< until the last writer has gone
    {
        std::string text;
        // An int, since a char could not tell EOF from a byte of text.
        for (int c; (c = std::fgetc(output.get())) != EOF;)
            text += char(c);
        return text;
    }

    std::unique_ptr<FILE, int (*)(FILE*)> output;
};

TEST(ServerProgramTest, PrintsItsPortsAndEndsWithASignal)
{
    const ScratchFolder scratch;
    ASSERT_TRUE(Files::Write(scratch / "a.txt", "content"));
    // The program runs in the background, so the shell can print its id, then wait for it and
    // print its exit status.
    Shell shell(PROGRAM " --files " + scratch.path() + " --ca " + scratch / "ca.pem" +
                " --package content/demo & echo $!; wait $!; echo $?");
    int id = 0, http = 0, https = 0, login = 0, gate = 0;
    ASSERT_EQ(std::fscanf(shell.output.get(), "%d http=%d https=%d login=%d gate=%d", &id, &http, &https,
                          &login, &gate),
              5);
    for (int port : {login, gate})
        EXPECT_NE(Connect(port)->remoteEndPoint(), "");

    // The program writes this file itself, so it can be loaded only after the ports have been
    // printed. The https request below needs it to accept the server.
    ASSERT_TRUE(WebTransfer::SetCertificateAuthority(scratch / "ca.pem"));
    for (const std::string& url :
         {"http://127.0.0.1:" + std::to_string(http), "https://localhost:" + std::to_string(https)})
    {
        WebTransfer transfer;
        transfer.Start({.url = url + "/content/a.txt"});
        transfer.Wait();
        EXPECT_EQ(transfer.body(), "content") << transfer.error();
    }
    kill(id, SIGTERM);
    // The scan stopped behind the last port, so the rest starts with the end of that line. The 0
    // is the exit status: the signal is handled and does not kill.
    EXPECT_EQ(shell.Rest(), "\nready\n0\n");
}

TEST(ServerProgramTest, EndsWithItsParent)
{
    // The shell prints its own id and stays as the parent by waiting. SIGKILL leaves it no chance
    // to tell its child anything.
    Shell shell("echo $$; " PROGRAM " & wait");
    int parent = 0, http = 0, https = 0;
    ASSERT_EQ(std::fscanf(shell.output.get(), "%d http=%d https=%d", &parent, &http, &https), 3);
    const auto start = Clock::now();
    kill(parent, SIGKILL);
    // The program holds the other end of the pipe, so this returns once it is gone.
    shell.Rest();
    EXPECT_LT(Clock::now() - start, 5s);
}

TEST(ServerProgramTest, RefusesWhatItDoesNotKnow)
{
    for (const char* options :
         {"--nonsense 1", "--http", "--http x", "--http 99999", "--files /no/such/folder",
          "--ca /no/such/folder/file", "--package /no/such/folder"})
        EXPECT_THAT(Shell(std::string("timeout 20 " PROGRAM " ") + options + " 2>&1; echo $?").Rest(),
                    testing::AllOf(StartsWith("server: "), testing::EndsWith("\n1\n")))
            << options;
}

} // namespace
