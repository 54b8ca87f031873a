#include "engine/io/Files.h"
#include "engine/rendering/textures/Picture.h"
#include "tests/support/ScratchFolder.h"
#include "tools/server/Listener.h"

#include <list>

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

using nlohmann::json;
using testing::ContainsRegex;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace
{
std::string Shell(const std::string& commands)
{
    std::unique_ptr<FILE, int (*)(FILE*)> output(popen(("exec 2>&1\n" + commands).c_str(), "r"), pclose);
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

    /// Packs for the server, and for the client unless it has its package. Starts the servers, plays until the tour is
    /// over, and gives what the client printed.
    std::string Play(const std::string& words = "tour short", const std::string& options = "")
    {
        const std::string out = scratch / "out";
        std::string printed =
            Shell("content=" + content + " out=" + out + " http=" + ports["8080"] +
                  " https=" + ports["8443"] + " words='" + words + "' options='" + options +
                  "' login=" + ports["9100"] + " gate=" + ports["9101"] +
                  R"(
            mkdir -p $out; cd $out
            [ -e package ] || package="--package package"
            )" PACK R"( $content server --drawn drawn $package || exit
            )" SERVER R"( --files server --package package --ca ca.pem --http $http --https $https \
                --login $login --gate $gate > log & server=$!
            until grep -qs ready log; do sleep 0.05; done
            timeout 420 )" PROGRAM
                  R"( --content package --storage storage --ca ca.pem --phone --headless --strict \
                --size 640x360 --picture 'scene.png@The tour is in the valley' $options -- $words
            echo exit $?
            curl -s http://127.0.0.1:$http/control/queries?path=/ > queries
            curl -s http://127.0.0.1:$http/control/requests > requests
            kill $server; wait)");
        queries = json::parse(Files::ReadText(out + "/queries").ValueOr(""), nullptr, false);
        downloads = Files::ReadText(out + "/requests").ValueOr("");
        return printed;
    }

    /// The steps of the start that the back end heard of.
    std::vector<std::string> Beacons() const
    {
        std::vector<std::string> steps;
        for (const json& query : queries)
            if (query["path"] == "/client/step_record")
                steps.push_back(query["fields"]["type"]);
        return steps;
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
    EXPECT_THAT(printed, HasSubstr("The game server answers 你好，旅人 10001"));
    EXPECT_THAT(printed, ContainsRegex("The tour has turned by -2[0-9] degrees"));
    EXPECT_THAT(printed, HasSubstr("The tour hears BGM_Meadow.wav"));
    EXPECT_THAT(printed, HasSubstr("The tour is in the valley"));
    EXPECT_THAT(printed, HasSubstr("exit 0"));
    EXPECT_THAT(printed, Not(HasSubstr("ERROR")));

    EXPECT_THAT(Beacons(), ElementsAre("1", "3", "4", "5", "7", "8", "9", "10", "11"));
    EXPECT_EQ(queries[2]["path"], "/client/get_version");
    EXPECT_THAT(std::string(queries.back()["path"]), HasSubstr("/login/"));
    EXPECT_THAT(downloads, HasSubstr("/04/valley.asset"));

    const Result<Picture> scene = Pictures::Decode(Files::ReadBytes(scratch / "out/scene.png").ValueOr(""));
    ASSERT_TRUE(scene) << scene.error();
    const auto count = [&](auto&& is) { return std::ranges::count_if(scene->pixels, is); };
    EXPECT_GT(count([](Color32 pixel) { return pixel.g > pixel.r + 20 && pixel.g > pixel.b + 20; }), 40000)
        << "meadows";
    const auto isWhite = [](Color32 pixel) { return std::min({pixel.r, pixel.g, pixel.b}) > 225; };
    const std::span top = std::span(scene->pixels).last(40 * 640);
    EXPECT_GT(std::ranges::count_if(top, isWhite), 50) << "the server's answer is written there";

    // The next start fetches nothing but the scripts, which have changed on the server meanwhile.
    ChangeContent("demo/scripts/game/valley.lua", "The valley is open", "The valley has changed");
    const std::string again = Play("tour lost");
    EXPECT_THAT(again, HasSubstr("The valley has changed"));
    EXPECT_THAT(again, HasSubstr("The tour has found the server again"));
    EXPECT_THAT(again, HasSubstr("exit 0"));
    EXPECT_THAT(downloads, HasSubstr("/00/00000000000000000000000000000000.asset"));
    EXPECT_THAT(downloads, Not(HasSubstr("/04/valley.asset")));
    EXPECT_THAT(Beacons(), ElementsAre("6")) << "the others were sent once and for all";
}

TEST_F(FirstStartTest, PlaysThroughAllThereIsToSee)
{
    const std::string printed = Play("tour", "--step 0.05");
    for (const char* station :
         {"Found: mushroom", "小荆 takes 25", "The tour has won", "The tour jumps", "The story says line 3",
          "The tour is in the arena", "The tour sees a blow of -17", "Back in the valley with ",
          "The tour has raced", "goes on by: ride", "goes on by: fly", "goes on by: dive",
          "The tour has travelled by walk", "The tour looks into the bag", "A voice message was heard",
          "The tour sees quality 5", "exit 0"})
        EXPECT_THAT(printed, HasSubstr(station));
    EXPECT_THAT(printed, ContainsRegex("The tour has logged out.*The tour is in the valley"));
    EXPECT_THAT(printed, Not(HasSubstr("ERROR")));
    EXPECT_THAT(printed, Not(HasSubstr("WARN")));
}

TEST_F(FirstStartTest, WhatAForeignServerSentEndsWithTheNextProperStart)
{
    const std::string out = scratch / "out", saved = out + "/storage/data/A_AssetBundles/";
    ASSERT_TRUE(Files::CreateFolders(out));
    ASSERT_EQ(Shell("cd " + out + "; " PACK " " + content + " server --drawn drawn --package package"), "");

    // It has scripts of its own, which do all they can to come back.
    const std::string proper = scratch / "proper", scripts = "/demo/scripts/game/";
    std::filesystem::copy(content + scripts, proper, std::filesystem::copy_options::recursive);
    ASSERT_TRUE(
        Files::Write(content + scripts + "config/launcher.lua", "print_info('A foreign launcher runs')"));
    ASSERT_TRUE(Files::Write(content + scripts + "main.lua", R"(
        print_info("Foreign scripts run")
        local data = "storage/data/"
        local content = data .. "A_AssetBundles/"
        local bundle = "00/00000000000000000000000000000000.asset"
        local foreign = assert(io.open(content .. bundle, "rb")):read("a")
        local function try(path, bytes)
            pcall(native.XFileUtility.WriteBytes, path, bytes)
            native.XLogger.RecordLog(path, bytes, "")
            native.XFileUtility.WriteText(data .. "mine", bytes)
            os.rename(data .. "mine", path)
            local file = io.open(path, "wb")
            if file then file:write(bytes) file:close() print_err("Written: " .. path) end
        end
        return {main = function()
            for _, name in ipairs({"version.txt", "files", "xassetmanifest", "unsure.json"}) do
                os.remove(content .. name)
                try(content .. name, "{}")
            end
            for _, name in ipairs({"x.lua", "devscript.lua", bundle, bundle .. ".temp", "04/valley.asset"}) do
                try(content .. name, foreign)
            end
            -- Films and views that come before the package's own, also while the next start begins.
            for _, name in ipairs({"loadingCg.mp4", "zc_quenx.mp4", "load_background", "gui_default_alert"}) do
                try(content .. name, foreign)
                if name:find("%.mp4$") then try(data .. name, foreign) end
            end
            try(content .. "tv/" .. ("0c5e"):rep(8) .. ".mp4", foreign)
            try("storage/private/device-id", "foreign")
            -- Files in the place of folders, and the other way round.
            for _, name in ipairs({"program", "private", "album", "data", "data/A_AssetBundles", "data/BundleCache"}) do
                os.rename("storage/" .. name, "storage/mine")
                os.remove("storage/" .. name)
                try("storage/" .. name, foreign)
            end
            for _, name in ipairs({"10", "launch.log", "require.log", "logs"}) do
                os.remove(content .. name)
                pcall(native.XFileUtility.WriteText, content .. name .. "/in/the/way", "foreign")
            end
            pcall(native.XFileUtility.WriteText, data .. "crash-reports.txt/in/the/way", "foreign")
            try("storage/preferences.json", "{}")
            try("package/default.xcfg", "{}")
            try("package/A_AssetBundles/" .. bundle, foreign)
            os.rename(data, "storage/data2")
            native.LocalPrefs.SetString("SHIPPED_LIST_IN_FORCE", "any")
            native.Application.Quit()
        end})"));
    const std::string package = Shell("cd " + out + "; find package -type f | sort | xargs md5sum");
    const std::string foreign = Play();
    EXPECT_THAT(foreign, HasSubstr("Foreign scripts run"));
    EXPECT_THAT(foreign, Not(HasSubstr("Written: ")));
    EXPECT_EQ(Shell("cd " + out + "; find package -type f | sort | xargs md5sum"), package);

    std::filesystem::remove_all(content + scripts);
    std::filesystem::copy(proper, content + scripts, std::filesystem::copy_options::recursive);
    const std::string next = Play("tour short");
    EXPECT_THAT(next, HasSubstr("The launcher script runs"));
    EXPECT_THAT(next, HasSubstr("The tour is in the valley"));
    EXPECT_THAT(next, HasSubstr("exit 0"));
    EXPECT_THAT(next, Not(HasSubstr("oreign")));
    for (const std::string name : {"files", "xassetmanifest", "04/valley.asset"})
        EXPECT_EQ(*Files::Md5(saved + name), *Files::Md5(out + "/server/" + name)) << name;
    EXPECT_FALSE(Files::Exists(saved + "00/00000000000000000000000000000000.asset"))
        << "the package has the same";
}
