#include "engine/io/Files.h"
#include "engine/rendering/Picture.h"
#include "tests/support/ScratchFolder.h"
#include "tools/server/Listener.h"

#include <list>

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

using nlohmann::json;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace
{
std::string Shell(const std::string& commands)
{
    std::unique_ptr<FILE, int (*)(FILE*)> output(popen(("exec 2>&1; " + commands).c_str(), "r"), pclose);
    std::string text;
    char piece[1000];
    while (std::fgets(piece, sizeof piece, output.get()))
        text += piece;
    return text;
}

/// The demo as ./run plays it: the real program, without a window, against the real servers.
class FirstStartTest : public testing::Test
{
protected:
    void SetUp() override
    {
        std::filesystem::copy("content", content, std::filesystem::copy_options::recursive);
        // Ports of its own, so that a running demo is not disturbed.
        std::list<Listener> taken;
        for (const char* port : {"8080", "8443", "9100", "9101"})
            ports[port] = std::to_string(taken.emplace_back(0, [](TcpSocket&) {}).port());
        ChangeContent("demo/default.xcfg", "8080", ports["8080"]);
        ChangeContent("demo/default.xcfg", "8443", ports["8443"]);
        ChangeContent("demo/client.settings", "8443", ports["8443"]);
        ChangeContent("demo/scripts/game/config/server.lua", "9100", ports["9100"]);
    }

    void ChangeContent(const std::string& file, const std::string& from, const std::string& to) const
    {
        std::string text = *Files::ReadText(content + '/' + file);
        ASSERT_THAT(text, HasSubstr(from)) << file;
        for (std::size_t at = 0; (at = text.find(from, at)) != std::string::npos; at += to.size())
            text.replace(at, from.size(), to);
        ASSERT_TRUE(Files::Write(content + '/' + file, text));
    }

    /// Packs, starts the servers, plays until the tour is over, and gives what the client printed.
    std::string Play()
    {
        const std::string out = scratch / "out";
        const std::string printed = Shell(
            PACK " " + content + " " + out + "/server --package " + out + "/package || exit; cd " + out + "; " +
            SERVER " --files server --package package --ca ca.pem --http " + ports["8080"] + " --https " +
            ports["8443"] + " --login " + ports["9100"] + " --gate " + ports["9101"] + " > log & server=$!; " +
            "until grep -qs ready " + out + "/log; do sleep 0.05; done; cd " + out + "; timeout 120 " PROGRAM
            " --content package --storage storage --ca ca.pem --phone --headless --size 640x360"
            " --picture 'scene.png@The tour is in the valley' -- tour; echo exit $?; "
            "curl -s http://127.0.0.1:" + ports["8080"] + "/control/queries?path=/ > queries; "
            "curl -s http://127.0.0.1:" + ports["8080"] + "/control/requests > requests; kill $server; wait");
        queries = json::parse(Files::ReadText(out + "/queries").ValueOr(""), nullptr, false);
        downloads = Files::ReadText(out + "/requests").ValueOr("");
        return printed;
    }

    ScratchFolder scratch;
    const std::string content = scratch / "content";
    std::map<std::string, std::string> ports;
    json queries;          ///< of the web back end
    std::string downloads; ///< and all requests, with the content's
};
} // namespace

TEST_F(FirstStartTest, LeadsFromAnEmptyStorageFolderIntoTheScene)
{
    const std::string printed = Play();
    EXPECT_THAT(printed, HasSubstr("Logged in as "));
    EXPECT_THAT(printed, HasSubstr("The game server answers "));
    EXPECT_THAT(printed, HasSubstr("The tour is in the valley"));
    EXPECT_THAT(printed, HasSubstr("exit 0"));
    EXPECT_THAT(printed, Not(HasSubstr("ERROR")));

    std::vector<std::string> beacons;
    std::vector<std::string> others;
    for (const json& query : queries)
        if (query["path"] == "/client/step_record")
            beacons.push_back(query["fields"]["type"]);
        else
            others.push_back(query["path"]);
    EXPECT_THAT(beacons, ElementsAre("1", "3", "4", "5", "6", "7", "8", "9", "10", "11"));
    EXPECT_EQ(others.front(), "/client/get_version");
    EXPECT_THAT(others.back(), HasSubstr("/login/"));
    EXPECT_THAT(downloads, HasSubstr("/04/valley.asset"));

    const Result<Picture> scene = Pictures::Decode(Files::ReadBytes(scratch / "out/scene.png").ValueOr(""));
    ASSERT_TRUE(scene) << scene.error();

    // The next start fetches nothing again, but for a script that has changed meanwhile.
    ChangeContent("demo/scripts/game/valley.lua", "The valley is open", "The valley has changed");
    const std::string again = Play();
    EXPECT_THAT(again, HasSubstr("The valley has changed"));
    EXPECT_THAT(again, HasSubstr("exit 0"));
    EXPECT_THAT(downloads, Not(HasSubstr("/04/valley.asset")));
}
