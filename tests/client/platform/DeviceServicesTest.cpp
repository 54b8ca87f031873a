/*
 * Feeds made-up device values to the testers' overlay, the screen capture, the mini program query
 * and the address and encoding helpers, then checks what scripts, files and frames show. Calls
 * mostly go in through Lua; callbacks leave their answers in the global heard, which is read back
 * after the frames that deliver them. The overlay's text is taken from the null device's record of
 * the current frame. Memory, time scale and mini program state are shared by the process, so the
 * tests that change them put them back at their end.
 */
#include "client/core/UIAdpat.h"
#include "client/platform/ImageExtensionUtil.h"
#include "client/platform/TemperatureManager.h"
#include "engine/device/Device.h"
#include "engine/device/MiniProgram.h"
#include "engine/device/Screen.h"
#include "engine/rendering/device/NullDevice.h"
#include "tests/client/platform/PhoneFixture.h"
#include "tests/support/RealDrawing.h"

using testing::HasSubstr;
using testing::StartsWith;

namespace
{
using DeviceServicesTest = PhoneTest;

// Gives the first text drawn in this frame, or an empty one if there was none, which is how a test
// sees that the overlay is off.
std::string ShownText()
{
    for (const RecordedStep& step : NullDevice::Current().thisFrame())
        if (step.kind == RecordedStep::Gui)
            return step.text;
    return {};
}

TEST_F(DeviceServicesTest, TestersSeeTemperatureAndMemory)
{
    // Written before the manager is first asked for: the old content shows up as "last:->" in the
    // overlay, and the manager later writes its own lines over it.
    const std::string file = AssetManagement::AssetDefine::ExternalSDCardsPath() + "logs/mem.log";
    WriteFile(file, "what was last");
    Device::facts.memory = MemoryUse{3 << 20, 4 << 20, 1 << 20, 1536, 2048};
    // Tenths of a degree: 365 is drawn as 36.5. The script's callback gets the raw number, as "365
    // 372 " below shows.
    sdk->temperature = 365;
    Lua("heard = '' manager = native.TemperatureManager.Instance "
        "manager.temperatureFunc = function(t) heard = heard .. t .. ' ' end");
    Steps(3);
    EXPECT_EQ(ShownText(), "");
    Lua("manager:TemperatureBroadcast('372') manager.isShowTemperature = true");
    // A text that is no number raises an error and does not reach temperatureFunc, so heard holds
    // just the two readings.
    LuaFails("manager:TemperatureBroadcast('warm')");
    EXPECT_EQ(Lua("return heard"), "365 372 ");

    // One frame each 0.02 seconds makes 1 / 0.02 = 50 frames a second.
    Steps(20, 0.02);
    const std::string text = ShownText();
    EXPECT_THAT(text,
                StartsWith("<color=#00ff00><size=16>last:-> what was last\nHeap: 1.50 KB/2.00 KB  Lua: "));
    EXPECT_THAT(text, HasSubstr("  FPS:50.00 \nAllocated：3.00 MB/4.00 MB/1.00 MB"));
    EXPECT_THAT(text, HasSubstr(" 温度：36.5℃ -> 37.2℃</size></color>"));
    // With the clock halted no time passes between frames, and the rate must come out as 0.00
    // rather than as a division by zero.
    Clock::setTimeScale(0);
    Steps(20);
    EXPECT_THAT(ShownText(), HasSubstr("FPS:0.00 "));
    Clock::setTimeScale(1);

    Lua("manager.isShowTemperature = false");
    // The used heap falls from 1536 to 1023 bytes while the allocated memory climbs to 5 GiB. The
    // file then says 1.50/1.50 KB and 3.00/5120.00 MB: the second number of a pair rises but does
    // not fall, and MB stays the unit above 1024 of them. The cast comes before the shift because
    // 5 << 30 does not fit an int.
    Device::facts.memory->heapUsed = 1023;
    Device::facts.memory->allocated = std::int64_t(5) << 30;
    // Goes on to a frame count that 120 divides, at most 119 steps away, where the file is
    // expected to hold the new line.
    while (Clock::frameCount() % 120 != 0)
        Step();
    EXPECT_THAT(*Files::ReadText(file), StartsWith("asset:3.00 MB/5120.00 MB Heap:1.50 KB/1.50 KB lua:"));
    EXPECT_EQ(Lua("manager:StopGetTemperature()"), "nil");
    Device::facts.memory.reset();
}

TEST_F(DeviceServicesTest, TestersCaptureWhatTheySee)
{
    ASSERT_TRUE(OpenDrawing(1280, 720));
    Lua("native.TemperatureManager.Instance.isShowTemperature = true");
    Steps(9);
    Lua("native.ImageExtensionUtil.instance:ApplyScreenCapturer('all')");
    Step();
    // The reference keeps the capture alive while the drawing layer is closed below.
    Ref<Texture> capture = ImageExtensionUtil::instance()->curCapturer;
    Drawing::layer.close();
    KeepPicture("overlay", capture);
    // Counts pure green only, the overlay's #00ff00, so the blended edges of the letters do not
    // add to the number.
    EXPECT_GT(std::ranges::count(capture->pixels(), Color32(0, 255, 0, 255)), 500) << "green letters";
}

TEST_F(DeviceServicesTest, TheMiniProgramTellsOfNotchAndStatusBar)
{
    Screen::SetResolution(1280, 720, false);
    Step();
    Lua("function hear(notch, height) heard = tostring(notch) .. height end");
    // On a screen of 1280 x 720 a notch needs an offset on either axis and an area that is neither
    // empty nor as large as the screen. The last three rows each break one of these. The bar's
    // height of 24.75 reaches the script cut to 24, not rounded to 25.
    const std::pair<Rect, const char*> cases[] = {{{0, 40, 1200, 680}, "true24"},
                                                  {{40, 0, 1200, 680}, "true24"},
                                                  {{0, 0, 1200, 680}, "false24"},
                                                  {{0, 40, 0, 680}, "false24"},
                                                  {{0, 40, 1280, 720}, "false24"}};
    for (const auto& [safeArea, expected] : cases)
    {
        MiniProgram::state.info = {safeArea, 24.75f};
        Lua("native.WebGLSdkUtiltity.GetWebGLScreenAdapt(hear)");
        Step();
        EXPECT_EQ(Lua("return heard"), expected);
    }
    // The layout keeps the fraction that the script's number loses, and both offsets get the same
    // value.
    EXPECT_EQ(UIAdpat::offsetMin, Vector2(24.75f, 0));
    EXPECT_EQ(UIAdpat::offsetMax, Vector2(24.75f, 0));

    MiniProgram::state.error = "no system";
    // Cleared first, so that an answer from the loop cannot pass for one given after the error: on
    // an error the callback is not called.
    Lua("heard = nil native.WebGLSdkUtiltity.GetWebGLScreenAdapt(hear)");
    Step();
    EXPECT_EQ(Lua("return heard"), "nil");
    TakeLog("no system");
    TakeLog("no system"); // once more at the end
    MiniProgram::state = {};

    Lua("native.WebGLSdkUtiltity.WebGLWriteFileSync('{}')");
    EXPECT_EQ(Files::ReadText(folder / "private/viewLoadTime.text").ValueOr(""), "{}");
}

TEST_F(DeviceServicesTest, ReadsAddressesAndEncodings)
{
    // An address loses one line break at its end, and only if it is valid as a whole; otherwise
    // the text comes back untouched. The '|' makes a remaining break visible. In GBK the character
    // is the two bytes D0 A1, hence "0KE=", where UTF-8 would have three. Decoding with an unknown
    // encoding hands the input back, while encoding with one is an error, as is text that is not
    // Base64.
    const std::pair<const char*, const char*> cases[] = {
        {"PickIPAddress('10.0.255.1\\n') .. '|'", "10.0.255.1|"},
        {"PickIPAddress('10.0.0.1\\n\\n') .. '|'", "10.0.0.1\n\n|"},
        {"PickIPAddress('10.0.0.256')", "10.0.0.256"},
        {"PickIPAddress('10.0.0.01\\n') .. '|'", "10.0.0.01\n|"},
        {"PickIPAddress('at 10.0.0.1')", "at 10.0.0.1"},
        {"EncodeBase64('gbk', '小')", "0KE="},
        {"DecodeBase64('gbk', '0KE=')", "小"},
        {"DecodeBase64('no such encoding', '0KE=')", "0KE="},
        {"GetAddressIP():match('^%d+%.%d+%.%d+%.%d+$') ~= nil", "true"}};
    for (const auto& [call, result] : cases)
        EXPECT_EQ(Lua(std::string("return native.SdkPhpUtil.") + call), result) << call;
    LuaFails("native.SdkPhpUtil.EncodeBase64('no such encoding', 'a')");
    LuaFails("native.SdkPhpUtil.DecodeBase64('utf-8', '*')");
}
} // namespace
