// Servers for playing and testing on one machine. They listen on the loopback address alone.

#include "engine/io/Files.h"
#include "tools/server/Authority.h"
#include "tools/server/BackEnd.h"
#include "tools/server/Chat.h"
#include "tools/server/GameServer.h"
#include "tools/server/Valley.h"

#include <charconv>
#include <csignal>
#include <cstdio>

#include <unistd.h>

namespace
{

// The options named here, apart from --help, need an entry in ReadOptions, which refuses names it
// does not hold.
constexpr const char* c_help = R"(Usage: server [options]
  server --files out/server --package out/package --ca out/ca.pem --http 8080 --https 8443

  --files FOLDER     packed content, given out below /content/
  --package FOLDER   the client's package; with its settings the web back end knows the client
  --ca FILE          where the certificate lies that clients must trust for https, and its key beside it; made anew
                     when there is none
  --players FILE     keeps the players' numbers for the next start
  --http, --https    ports of the web server; both give out content and the back end
  --login, --gate    ports of the game server
  --help             this text

Port 0, the default, takes a free one. The ports come in one line: "http=41234 https=41235 login=41236 gate=41237".
The next one says "ready".

The back end tells clients to fetch their content from this server. Clients that are to fetch it from another one need
"m_GetUrlByPHP": false and its address in "m_TestDownloadUrls" in their default.xcfg. The program ends with SIGTERM, Ctrl-C or its parent.
)";

/// The values behind "--name". Unknown names end the program.
std::map<std::string, std::string> ReadOptions(int count, char** words)
{
    // The keys are the permitted names and the values their defaults. An option given twice keeps
    // its last value.
    std::map<std::string, std::string> options = {{"http", "0"},   {"https", "0"}, {"files", ""},
                                                  {"package", ""}, {"ca", ""},     {"players", ""},
                                                  {"login", "0"},  {"gate", "0"}};
    for (int i = 1; i < count; i += 2)
    {
        const std::string name = words[i];
        // The test for "--" comes first, because substr(2) throws on a name shorter than two
        // characters. A name at the very end has no value and is refused as well.
        if (!name.starts_with("--") || !options.contains(name.substr(2)) || i + 1 == count)
            throw std::invalid_argument("unknown option or no value: " + name + "; --help lists them");
        options[name.substr(2)] = words[i + 1];
    }
    return options;
}

int ReadPort(const std::string& text)
{
    // The type sets the range: 65536 does not fit and is an error, as are an empty text and "-1".
    // For "80x" the parsing stops at the x, so *end is not the closing zero and the text is
    // refused.
    std::uint16_t port = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), port);
    if (error != std::errc() || *end)
        throw std::invalid_argument("\"" + text + "\" is no port");
    return port;
}

void WaitForEnd(const sigset_t& signals, pid_t parent)
{
    const timespec aWhile = {0, 200'000'000};
    // sigtimedwait returns the signal's number, or a negative value when 200 ms pass without one.
    // The parent is therefore checked about five times a second; once it has died, getppid() names
    // another process and the loop ends.
    while (sigtimedwait(&signals, nullptr, &aWhile) < 0 && getppid() == parent)
        ;
}

} // namespace

int main(int count, char** words)
try
{
    // Taken first, so that a parent that dies while the servers start is still noticed.
    const pid_t parent = getppid();
    // Blocked before the first thread starts, so that only the waiting at the end sees them.
    sigset_t signals;
    sigemptyset(&signals);
    sigaddset(&signals, SIGTERM);
    sigaddset(&signals, SIGINT);
    // Threads inherit this mask. sigtimedwait needs the signals blocked, or their default action
    // would end the process before it could take them.
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);

    // Handled ahead of ReadOptions, which would refuse a name without a value.
    if (count == 2 && std::string_view(words[1]) == "--help")
    {
        std::fputs(c_help, stdout);
        return 0;
    }
    std::map<std::string, std::string> options = ReadOptions(count, words);
    // Checked before a port is taken, so a wrong folder ends the program with a message rather
    // than with a 404 for each file.
    if (!options["files"].empty() && !Files::FolderExists(options["files"]))
        throw std::runtime_error("there is no folder " + options["files"]);
    const Authority authority = options["ca"].empty() ? Authority() : Authority::Keep(options["ca"]);

    WebServer http(ReadPort(options["http"]));
    WebServer https(ReadPort(options["https"]), &authority);
    const std::string content = "/content/";
    if (!options["files"].empty())
        for (WebServer* web : {&http, &https})
            web->AddFolder(content, options["files"]);
    if (!options["package"].empty())
    {
        BackEnd backEnd(BackEnd::SecretsOf(options["package"]));
        backEnd.SetContent(http.address() + content);
        if (!options["players"].empty())
            backEnd.KeepPlayers(options["players"]);
        for (WebServer* web : {&http, &https})
            backEnd.AddTo(*web);
    }

    // The gate comes before the login server, which is given its port; with port 0 that number is
    // known only once the gate exists.
    GameServer gate(ReadPort(options["gate"]));
    GameServer login(ReadPort(options["login"]), gate.port());
    // Declared after the gate server they work on, so they are destroyed before it.
    const Valley valley(gate);
    const Chat chat(gate, valley);

    // Every server with a port of its own has an entry here.
    const std::pair<const char*, int> ports[] = {
        {"http", http.port()}, {"https", https.port()}, {"login", login.port()}, {"gate", gate.port()}};
    std::string line;
    for (const auto& [name, port] : ports)
        line += (line.empty() ? "" : " ") + std::string(name) + "=" + std::to_string(port);
    std::puts(line.c_str());
    std::puts("ready");
    // Output to a pipe is buffered in full, so without this a waiting program would not see
    // "ready" until the end. By now the servers have been constructed and their ports are known.
    std::fflush(stdout);
    WaitForEnd(signals, parent);
    return 0;
}
catch (const std::exception& error)
{
    // Wrong options, a missing folder and other exceptions from above end here, with the message
    // on stderr and exit code 1.
    std::fprintf(stderr, "server: %s\n", error.what());
    return 1;
}
