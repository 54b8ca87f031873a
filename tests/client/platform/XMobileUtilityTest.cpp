#include "client/platform/XMobileUtility.h"

#include "client/launch/DefaultAlertGUI.h"
#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/device/Window.h"
#include "tests/client/platform/PhoneFixture.h"

using testing::ElementsAre;

namespace
{
using XMobileUtilityTest = PhoneTest;

TEST_F(XMobileUtilityTest, ServesScripts)
{
    phone->systemBrightness = 128;
    phone->permissions["camera"].granted = true;
    const std::pair<const char*, const char*> cases[] = {
        {"GetApplicationBrightness()", "0.5"},
        {"GetActivityBrightness()", "-1.0"},
        {"GetTargetSdkVersion()", "30"},
        {"GetBuildSdkVersion()", "30"},
        {"CheckPermission('camera')", "true"},
        {"CheckPermission('microphone')", "false"},
        {"CheckPermission('')", "false"},
        {"JavaMethodIsExist('com.sdk.ZekMainActivity', 'login')", "true"},
        {"JavaMethodIsExist('com.sdk.ZekMainActivity', 'logout')", "false"},
        {"JavaMethodIsExist('com.sdk.Other', 'login')", "false"},
        {"JavaMethodIsExist('', 'login')", "false"}};
    for (const auto& [call, result] : cases)
        EXPECT_EQ(Lua(std::string("return native.XMobileUtility.") + call), result) << call;

    Lua("native.XMobileUtility.CopyClipboard('copied') native.XMobileUtility.SetApplicationBrightness(0.25)");
    EXPECT_EQ(Window::clipboard(), "copied");
    Step();
    EXPECT_EQ(phone->windowBrightness(), 0.25f);
}

TEST_F(XMobileUtilityTest, StartsTheGameAnew)
{
    Clock::SetUtcTicks(621'355'968'000'000'000 + 5'000 * 10'000LL);
    const struct
    {
        void (*restart)();
        std::vector<std::int64_t> alarms;
    } cases[] = {{XMobileUtility::RestartApplicationFull, {5000}},
                 {XMobileUtility::reboot_app, {6000}},
                 {XMobileUtility::RestartApplication, {}}};
    for (const auto& [restart, alarms] : cases)
    {
        phone->alarms.clear();
        phone->calls.clear();
        restart();
        Step();
        EXPECT_EQ(phone->alarms, alarms);
        EXPECT_THAT(phone->calls, testing::Contains(testing::HasSubstr("android.os.Process.killProcess")));
        EXPECT_THAT(phone->calls, testing::Contains(testing::HasSubstr(".finish()")));
        EXPECT_EQ(Mobile::openReferences(), 0);
    }
    EXPECT_THAT(phone->calls, testing::Contains(testing::HasSubstr(".startActivity(")))
        << "in place of an alarm";
    EXPECT_TRUE(Application::hasEnded());
    TakeLog("alarm_manager set time 50001000");
}

TEST_F(XMobileUtilityTest, SomePhonesLeaveTheRestartToThePlayer)
{
    Device::facts.deviceModel = "Xiaomi M2102K1AC";
    Lua("native.XMobileUtility.RestartApplication()");
    EXPECT_TRUE(DefaultAlertGUI::IsOpen());
    Steps(3);
    EXPECT_FALSE(Application::hasEnded());
}
} // namespace
