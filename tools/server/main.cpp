// Servers for playing and testing on one machine. They listen on the loopback address alone.
//
//     server [--http PORT] [--https PORT] [--files FOLDER] [--ca FILE] [--login PORT] [--gate PORT]
//
// Port 0, the default, takes a free one. The ports come in one line: "http=41234 https=41235 login=41236 gate=41237".
// The program ends with SIGTERM, Ctrl-C or its parent.

#include "tools/server/Authority.h"
#include "tools/server/GameServer.h"
#include "tools/server/WebServer.h"

#include <csignal>
#include <cstdio>

#include <unistd.h>

namespace
{

/// The values behind "--name". Unknown names end the program.
std::map<std::string, std::string> ReadOptions(int count, char** words)
{
    std::map<std::string, std::string> options = {{"http", "0"}, {"https", "0"}, {"files", ""},
                                                  {"ca", ""},    {"login", "0"}, {"gate", "0"}};
    for (int i = 1; i < count; i += 2)
    {
        const std::string name = words[i];
        if (!name.starts_with("--") || !options.contains(name.substr(2)) || i + 1 == count)
            throw std::invalid_argument("unknown option or no value: " + name);
        options[name.substr(2)] = words[i + 1];
    }
    return options;
}

void WaitForEnd(const sigset_t& signals, pid_t parent)
{
    const timespec aWhile = {0, 200'000'000};
    while (sigtimedwait(&signals, nullptr, &aWhile) < 0 && getppid() == parent)
        ;
}

} // namespace

int main(int count, char** words)
try
{
    const pid_t parent = getppid();
    // Blocked before the first thread starts, so that only the waiting at the end sees them.
    sigset_t signals;
    sigemptyset(&signals);
    sigaddset(&signals, SIGTERM);
    sigaddset(&signals, SIGINT);
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);

    std::map<std::string, std::string> options = ReadOptions(count, words);
    const Authority authority;
    if (!options["ca"].empty())
        if (const Result<void> written = authority.WriteCertificate(options["ca"]); !written)
            throw std::runtime_error(written.error());

    WebServer http(std::stoi(options["http"]));
    WebServer https(std::stoi(options["https"]), &authority);
    for (WebServer* web : {&http, &https})
    {
        // Every part of the web back end adds its routes here.
        if (!options["files"].empty())
            web->AddFolder("/", options["files"]);
    }

    GameServer gate(std::stoi(options["gate"]));
    GameServer login(std::stoi(options["login"]), gate.port());

    // Every server with a port of its own has an entry here.
    const std::pair<const char*, int> ports[] = {
        {"http", http.port()}, {"https", https.port()}, {"login", login.port()}, {"gate", gate.port()}};
    std::string line;
    for (const auto& [name, port] : ports)
        line += (line.empty() ? "" : " ") + std::string(name) + "=" + std::to_string(port);
    std::puts(line.c_str());
    std::fflush(stdout);
    WaitForEnd(signals, parent);
    return 0;
}
catch (const std::exception& error)
{
    std::fprintf(stderr, "server: %s\n", error.what());
    return 1;
}
