// The demo's own script asks the platform for everything, on a phone and on PCs.

#include "client/core/ClientSettings.h"
#include "client/core/XWebUtility.h"
#include "client/gui/screen/XGUIManager.h"
#include "client/platform/Cj360.h"
#include "client/platform/HummingMicrophone.h"
#include "engine/device/SharedLibrary.h"
#include "engine/rendering/textures/Picture.h"
#include "engine/ui/RawImage.h"
#include "tests/client/platform/PhoneFixture.h"
#include "tools/server/BackEnd.h"

using testing::HasSubstr;
using Pf = GameSdkData::PfGameState;

namespace
{
// One fixture serves both tests: Say runs a function of the game.services script while the test
// turns the frames, and the web server in the same process answers what the script uploads and
// downloads.
class DemoServicesTest : public PhoneTest
{
protected:
    // The base class goes first, as folder, sdk and the Lua state used below come from it. The
    // three addresses are static and can be set only once the server has one.
    void SetUp() override
    {
        PhoneTest::SetUp();
        // The back end ends with SetUp while the server goes on answering, so what AddTo registers
        // must not need this object later.
        BackEnd backEnd({ClientSettings::Get().signingKey});
        backEnd.AddTo(server);
        XWebUtility::s_UploadVoiceUrl = server.address() + "/kq_voice/upVoice.php";
        XWebUtility::s_DownloadVoiceUrl = server.address() + "/kq_voice/downVoice.php";
        XWebUtility::s_UploadImageUrl = server.address() + "/kq_api/";
        XGUIManager::Instance()->Initialize();
        TakeLog("no splash picture");
        SceneObject::Make("microphone")->AddComponent<HummingMicrophone>();

        // With enough in it that it does not fit at the first quality.
        Texture photo(640, 480);
        // A fixed start gives the same picture in each run, and the product simply wraps at 32
        // bits. Only the high bytes are used, because the low bits of such a sequence repeat after
        // a few steps. Noise hardly compresses, which makes the file large.
        std::uint32_t noise = 1;
        for (Color32& pixel : photo.writablePixels())
        {
            noise = noise * 1664525 + 1013904223;
            pixel.r = static_cast<std::uint8_t>(noise >> 24);
            pixel.g = static_cast<std::uint8_t>(noise >> 16);
        }
        WriteFile(folder / "photo.png", Pictures::EncodePng(photo));
        sdk->photo = folder / "photo.png";

        // Has to stand before the script runs, as its print_info calls are then collected in heard
        // instead of being shown.
        Lua("heard = {} function print_info(text) heard[#heard + 1] = text end");
        // Lua's require looks into package.preload first, so each file's text is wrapped in a
        // function that runs at the first require. The closing "end" follows on the same line, so
        // a file must not finish with a comment that lacks a line break.
        for (const std::string module : {"routines", "services"})
            LuaState::Run("package.preload['game." + module + "'] = function() " +
                              *Files::ReadText("content/demo/scripts/game/" + module + ".lua") + " end",
                          '=' + module);
    }
    /// What the script says while it does one thing.
    std::string Say(const std::string& service)
    {
        // Both globals are reset first, so that nothing from an earlier call can end the wait or
        // slip into the result.
        Lua("heard = {} done = false native.TimerManager.AddCoroutine(native.util.routine(function()"
            " require('game.services')." +
            service + "() done = true end))");
        // The sleep gives work outside the frames real time, while each step moves the game's
        // clock by 0.02 seconds: 5000 rounds are 100 seconds of game time. A script that stops
        // early never sets done; then the loop runs out and what was heard so far is returned.
        for (int i = 0; i < 5000 && Lua("return done") != "true"; ++i)
        {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Step(0.02);
        }
        return Lua("return table.concat(heard, ' ')");
    }

    // A member, so that it is still up while TearDown runs.
    WebServer server;
};

TEST_F(DemoServicesTest, OnAPhone)
{
    SimulatedPhone::Permission& microphone = phone->permissions["android.permission.RECORD_AUDIO"];
    // The refusal comes first to show that it is not final: the same script asks again and gets
    // its recording once the player agrees.
    microphone.playerGrants = false;
    EXPECT_EQ(Say("voice"), "No voice message: 100");
    microphone.playerGrants = true;
    EXPECT_THAT(Say("voice"), testing::AllOf(HasSubstr("takes 1.5 seconds"), HasSubstr("was heard")));

    EXPECT_THAT(Say("photo"), HasSubstr("The photo that came back is 320 x 240"));
    EXPECT_TRUE(Scenes::FindComponent<RawImage>()->texture());
    EXPECT_THAT(Say("capture"), HasSubstr("/PhotographFolder/services.png"));
    // Earlier services have left calls behind, and ElementsAre below accepts exactly one.
    phone->calls.clear();
    EXPECT_EQ(Say("pay"), "The payment is ordered");
    EXPECT_THAT(TakeSdkCalls(), testing::ElementsAre(HasSubstr("pay(\"order-1\"")));
}

TEST_F(DemoServicesTest, OnPcs)
{
    // The current folder belongs to the whole process and is put back in the last line. Between
    // the change and that line only EXPECT is used, since a failing ASSERT would return and leave
    // the later tests in the wrong folder.
    const std::filesystem::path before = std::filesystem::current_path();
    ASSERT_TRUE(Files::CreateFolders(folder / "game") && Files::CreateFolders(folder / "dll"));
    for (const char* library : {"dll/KqGameLauncher.dll", "game/360GameEngine.dll"})
        ASSERT_TRUE(Files::Copy(PC_PLATFORM, folder / library));
    Say("pay"); // the script is loaded from here
    std::filesystem::current_path(folder / "game");
    auto last = [](const char* library)
    { return SharedLibrary(library).Call<const char*>("", "PcPlatform_Last"); };
    for (Pf platform : {Pf::QZFlash, Pf::QZPC})
    {
        // The player's uid is the platform's number, so the two rounds expect different texts and
        // a call left from the first cannot satisfy the second.
        GameSdkData::SetGameInfo(platform, {{"uid", std::to_string(std::int32_t(platform))}});
        EXPECT_EQ(Say("pay"), "The payment is ordered");
        EXPECT_EQ(std::string(last("../dll/KqGameLauncher.dll")),
                  "KQ_Pay(1|" + std::to_string(std::int32_t(platform)) + "|gems|6|order-1|)");
    }
    // The same script function now takes another way, chosen by these settings. Init has to come
    // after the change of folder, as the library lies in game/.
    config->m_ResourceCode = "600002";
    config->m_SDKPattern = false;
    Cj360::Init();
    EXPECT_EQ(Say("pay"), "The 360 platform takes the payment: true");
    EXPECT_EQ(std::string(last("./360GameEngine.dll")), "BShowIapPayWnd_f(10001, s1, 6)");
    std::filesystem::current_path(before);
}
} // namespace
