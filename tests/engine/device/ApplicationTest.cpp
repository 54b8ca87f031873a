#include "engine/device/Application.h"

#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/io/Files.h"
#include "engine/objects/Register.h"
#include "tests/support/Fixture.h"
#include "tests/support/ScratchFolder.h"

using testing::ElementsAre;

namespace
{
/// Writes down what it is told.
class Witness : public Component
{
    REGISTERED(Witness)

public:
    static inline std::vector<std::string> told;
    std::function<void()> onQuit;

protected:
    void OnPause(bool paused) override { told.push_back(paused ? "paused" : "resumed"); }
    void OnFocus(bool focused) override { told.push_back(focused ? "focused" : "left"); }
    void OnQuit() override
    {
        told.push_back("quitting");
        if (onQuit)
            onQuit();
    }
    void OnDestroy() override { told.push_back("destroyed"); }
};

class ApplicationTest : public FrameTest
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        Witness::told.clear();
        witness = SceneObject::Make("witness")->AddComponent<Witness>();
    }
    static std::vector<std::string> Told() { return std::exchange(Witness::told, {}); }

    Witness* witness = nullptr;
};
} // namespace

REGISTER(Witness, Component) {}

TEST_F(ApplicationTest, TellsOfChangesAloneAndNeverWithinTheCall)
{
    Application::SetFocused(true); // as it was
    Application::SetPaused(true);
    EXPECT_FALSE(Application::paused());
    EXPECT_THAT(Told(), ElementsAre());
    Step();
    EXPECT_TRUE(Application::paused());
    EXPECT_THAT(Told(), ElementsAre("paused"));
    Application::SetPaused(true);
    Application::SetFocused(false);
    Application::SetFocused(true);
    Application::SetPaused(false);
    Step();
    EXPECT_THAT(Told(), ElementsAre("left", "focused", "resumed"));

    Lua("native.Application.onLowMemory = function() low = true end");
    Application::ReportLowMemory();
    EXPECT_EQ(Lua("return low"), "nil");
    Step();
    EXPECT_EQ(Lua("return low"), "true");
}

TEST_F(ApplicationTest, AFilterInstalledByTheNotificationHoldsTheGame)
{
    int asked = 0;
    Callback<bool> filter([&] { return ++asked > 1; });
    witness->onQuit = [&]
    {
        Application::AddQuitFilter(filter);
        Application::AddQuitFilter(filter);
    };
    Application::Quit(3);
    EXPECT_THAT(Told(), ElementsAre());
    Step();
    EXPECT_THAT(Told(), ElementsAre("quitting"));
    EXPECT_EQ(asked, 1);
    EXPECT_EQ(Application::quitRefusals(), 1);
    Steps(3);
    EXPECT_FALSE(Application::hasEnded());
    EXPECT_THAT(Told(), ElementsAre());

    Application::Quit(4);
    Step();
    EXPECT_EQ(asked, 2);
    EXPECT_THAT(Told(), ElementsAre("quitting", "destroyed"));
    EXPECT_TRUE(Application::hasEnded());
    EXPECT_EQ(Application::exitCode(), 4);
    EXPECT_EQ(Application::quitRequests(), 2);
}

TEST_F(ApplicationTest, FiltersStopAtTheFirstRefusalAndMayAskAnew)
{
    std::string asked;
    Application::AddQuitFilter([&] { return asked += "a", true; });
    Application::AddQuitFilter(
        [&]
        {
            asked += "b";
            if (asked == "ab")
                Application::Quit(); // the player said yes in the meantime
            return asked != "ab";
        });
    Application::AddQuitFilter([&] { return asked += "c", true; });
    Lua("function allow() return true end native.Application.AddQuitFilter(allow)");
    Application::Quit();
    Step();
    EXPECT_EQ(asked, "ab");
    EXPECT_FALSE(Application::hasEnded());
    Step();
    EXPECT_EQ(asked, "ababc");
    EXPECT_TRUE(Application::hasEnded());
}

TEST_F(ApplicationTest, EndingAsksNobody)
{
    Application::AddQuitFilter([] { return false; });
    Application::End(7);
    Step();
    EXPECT_TRUE(Application::hasEnded());
    EXPECT_EQ(Application::exitCode(), 7);
    EXPECT_THAT(Told(), ElementsAre("destroyed"));
}

TEST_F(ApplicationTest, AddressesAreNotedWithoutAWindow)
{
    Application::OpenAddress("https://127.0.0.1/help?a=1;reboot");
    EXPECT_THAT(Application::openedAddresses(), ElementsAre("https://127.0.0.1/help?a=1;reboot"));
    ScratchFolder scratch;
    // Openers decode an address, and take its end for a mark within the file.
    for (const char* name : {"a%2Fgame.desktop", "game.desktop#x", "a", "two words"})
        ASSERT_TRUE(Files::CreateFolders(scratch / name));
    ASSERT_TRUE(Files::Write(scratch / "a/game.desktop", "[Desktop Entry]"));
    Application::OpenAddress("file://" + scratch / "two%20words");
    Application::OpenAddress("mailto:help@example.org?subject=attached");
    EXPECT_EQ(Application::openedAddresses().size(), 3u);
    const std::string here = scratch.path();
    const std::vector<std::string> refused = {"--help",
                                              "/bin/true",
                                              "file:///bin/true",
                                              "FILE:/bin/true",
                                              "file://",
                                              "file://" + here + "/a%2Fgame.desktop",
                                              "file://" + here + "/game.desktop#x",
                                              "file:/" + here + "/a",
                                              "a/b:" + here + "/a",
                                              "SMB://host/share",
                                              "ssh://host",
                                              "mailto:a@b?%41ttach=/etc/passwd",
                                              "mailto:a@b?subject=a&attachment=/etc/passwd"};
    for (const std::string& address : refused)
        EXPECT_THAT(LuaFails("native.Application.OpenAddress('" + address + "')"),
                    testing::HasSubstr("Not an address"))
            << address;
}

TEST_F(ApplicationTest, AResolutionHoldsFromTheNextFrameOn)
{
    Screen::SetResolution(1921, 1080, true);
    EXPECT_EQ(Screen::width(), 1280);
    Step();
    EXPECT_EQ(Lua("return native.Screen.width .. ' x ' .. native.Screen.height"), "1921 x 1080");
    EXPECT_TRUE(Screen::fullScreen());
    Lua("native.Screen.SetResolution(-5, 10^9 // 1 | 0, false)");
    Step();
    EXPECT_EQ(Screen::size(), Vector2(1, 8192));
    Lua("native.Screen.sleepTimeout = native.Screen.neverSleep");
    EXPECT_EQ(Screen::settings.sleepTimeout, Screen::c_neverSleep);
    EXPECT_EQ(Lua("return native.Screen.orientation.value"), "3");
}

TEST_F(ApplicationTest, FactsReadAsSetAndStandInOneList)
{
    Device::facts.platform = Platform::Android;
    Device::facts.reachability = Reachability::Carrier;
    Device::facts.textureFormats = {48, 50};
    Device::facts.memory = MemoryUse{.allocated = 3'000'000'000, .heapSize = 5};
    Device::commandLine = {"virad", "auth_key:secret"};
    EXPECT_EQ(Lua("return native.Device.platform == native.Platform.Android"), "true");
    EXPECT_EQ(Lua("return native.Device.isMobile"), "true");
    EXPECT_EQ(Lua("return native.Device.allocatedMemory"), "3000000000");
    EXPECT_EQ(Lua("return native.Device.commandLine[1]"), "auth_key:secret");
    EXPECT_EQ(Lua("return native.Device.SupportsTextureFormat(49)"), "false");

    auto list = Device::List();
    ASSERT_FALSE(list.empty());
    EXPECT_EQ(list[0], std::pair(std::string("platform"), std::string("Android")));
    std::map<std::string, std::string> values(list.begin(), list.end());
    EXPECT_EQ(values["reachability"], "Carrier");
    EXPECT_EQ(values["textureFormats"], "48, 50");
    EXPECT_EQ(values["allocatedMemory"], "3000000000");
    EXPECT_EQ(values["imageEffects"], "True");
    EXPECT_EQ(values.size(), list.size());
    for (const auto& [name, value] : list)
        EXPECT_EQ(value.find("secret"), std::string::npos) << name;

    Frame::Reset();
    EXPECT_FALSE(Device::isMobile());
    EXPECT_LT(Device::memory().allocated, 3'000'000'000);
    EXPECT_LE(Device::memory().allocated, Device::memory().reserved);
    EXPECT_GT(Device::facts.systemMemory, 0);
}

TEST_F(ApplicationTest, TheDeviceKeepsItsId)
{
    ScratchFolder scratch;
    Files::Roots before = Files::roots();
    Files::SetRoots({.privateFolder = scratch / "private"});
    std::string id = Device::uniqueId();
    EXPECT_EQ(id.size(), 32u);
    Frame::Reset();
    EXPECT_EQ(Device::uniqueId(), id);
    ASSERT_TRUE(Files::DeleteTree(scratch / "private"));
    Frame::Reset();
    EXPECT_NE(Device::uniqueId(), id);
    Files::SetRoots(before);
}
