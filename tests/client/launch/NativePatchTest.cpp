#include "engine/device/Application.h"
#include "engine/device/Bootstrap.h"
#include "engine/device/Device.h"
#include "engine/device/SimulatedPhone.h"
#include "tests/client/launch/LaunchFixture.h"

using AssetManagement::AssetDefine;
using testing::HasSubstr;

namespace
{
class NativePatchTest : public LaunchTest
{
protected:
    void SetUp() override
    {
        LaunchTest::SetUp();
        config.m_IsDllUpdate = true;
        Ship("1", {});
        WriteFile(AssetDefine::RuntimePatchPath() + "old", "of an older patch");
    }

    static std::string Patch(const std::string& code, const std::string& dataName = "a.bin")
    {
        return BundleBytes({{"libvirad.so_" + c_processor + ".bytes", code},
                            {"libvirad.so_m68k.bytes", "for others"},
                            {dataName + ".bytes", "data"}});
    }
    void ServePatch(const std::string& version, const std::string& bundle, const std::string& digests)
    {
        Serve(version, {{c_bundle, bundle, c_launch | c_patch}, {"01/z", "z " + version, c_launch}});
        WriteFile(folder / ("served/00/natcode_md5_" + c_processor + ".txt"), digests);
    }
    static std::string Digests(const std::string& code)
    {
        return "libvirad.so.new=" + Md5Hex(code) + "\r\n\r\nassets_bin_Data/a.bin=" + Md5Hex("data") + "\n";
    }
    static std::string Installed(const std::string& name)
    {
        return Files::ReadBytes(AssetDefine::RuntimePatchPath() + name).ValueOr("(none)");
    }
    void ExpectInstalled(const std::string& code)
    {
        EXPECT_EQ(Installed("libvirad.so.new"), code);
        EXPECT_EQ(Installed("assets_bin_Data/a.bin"), "data");
        EXPECT_EQ(Installed("old"), "(none)");
        EXPECT_EQ(Bootstrap::state.dataPath, AssetDefine::RuntimePatchPath());
    }
    void ExpectOldOne()
    {
        EXPECT_EQ(Installed("old"), "of an older patch");
        EXPECT_EQ(Bootstrap::state.dataPath, "");
        EXPECT_EQ(Files::List(AssetDefine::DataDataPath())->size(), 1u) << "nothing lies beside its folder";
    }

    static inline const std::string c_processor = Bootstrap::get_arch_abi();
    static inline const std::string c_bundle =
        "00/00000000000000000000000000000002_" + c_processor + ".asset";
};

TEST_F(NativePatchTest, IsInstalledOnceAndChecked)
{
    ServePatch("2", Patch("code"), Digests("code"));
    Start();
    ExpectInstalled("code");
    EXPECT_TRUE(DefaultAlertGUI::IsOpen()) << "the player is asked to start the game again";

    Start();
    EXPECT_EQ(Bootstrap::state.dataPath, "");
    EXPECT_FALSE(DefaultAlertGUI::IsOpen());
}

TEST_F(NativePatchTest, APhoneStartsTheGameAgainByItself)
{
    SimulatedPhone phone;
    ServePatch("2", Patch("code"), Digests("code"));
    Begin();
    Device::facts.platform = Platform::Android;
    EXPECT_TRUE(Run());
    Steps(2);
    EXPECT_FALSE(DefaultAlertGUI::IsOpen());
    EXPECT_TRUE(Application::hasEnded());
}

TEST_F(NativePatchTest, OnlyWhereTheConfigurationWantsIt)
{
    config.m_IsDllUpdate = false;
    ServePatch("2", Patch("code"), Digests("code"));
    Start();
    EXPECT_NE(Saved(c_bundle), "(none)");
    ExpectOldOne();
}

TEST_F(NativePatchTest, ABadOneLocksNobodyOut)
{
    struct Case
    {
        const char* what;
        std::string bundle;
        std::string digests;
        const char* reason;
    };
    const std::string code = Md5Hex("code");
    const Case cases[] = {
        {"no digests", Patch("code"), "", "natcode_md5_"},
        {"another library", Patch("evil"), Digests("code"), "md5对不上"},
        {"another data file", Patch("code"), "libvirad.so.new=" + code + "\nassets_bin_Data/a.bin=" + code,
         "md5对不上"},
        {"a missing file", Patch("code"), Digests("code") + "assets_bin_Data/b.bin=" + code, "路径不存在:"},
        {"a library that is not listed", Patch("code"), "assets_bin_Data/a.bin=" + Md5Hex("data"),
         "does not name"},
        {"a line without a digest", Patch("code"), Digests("code") + "assets_bin_Data/a.bin", "md5对不上"},
        {"a listed file outside", Patch("code"),
         Digests("code") + "../patch/old=" + Md5Hex("of an older patch"), "../patch/old"},
        {"an asset outside", Patch("code", "..\\..\\outside"), "libvirad.so.new=" + code, "outside"},
        {"no bundle", "garbage", Digests("code"), "bundle"},
    };
    int version = 2;
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.what);
        ASSERT_TRUE(Files::DeleteTree(AssetDefine::ExternalSDCardsPath()));
        ServePatch(std::to_string(version++), c.bundle, c.digests);
        Begin();
        EXPECT_FALSE(Run()) << "the player can try again";
        EXPECT_THAT(Message(), testing::AllOf(HasSubstr("文件natcode解压发生异常"), HasSubstr(c.reason)));
        Agree();
        EXPECT_TRUE(Run()) << "and plays on when that fails too";
        ExpectOldOne();
        Start();
        ExpectOldOne();
        DropLog();
    }
    ServePatch("99", Patch("code"), Digests("code"));
    Start();
    ExpectInstalled("code");
}

TEST_F(NativePatchTest, AFailedInstallationIsRepeatedByThePlayerOrByTheNextStart)
{
    ServePatch("2", Patch("code"), Digests("code"));
    server.SetFault("/00/natcode", {.status = 500, .times = 1});
    Begin();
    EXPECT_FALSE(Run());
    Agree();
    WaitUntil([this] { return isComplete; });
    ExpectInstalled("code");

    ServePatch("3", Patch("newer"), Digests("newer"));
    server.SetFault("/00/natcode", {.stallAt = 5, .times = 1});
    Begin();
    EXPECT_FALSE(Run(0.2));
    EXPECT_EQ(Installed("libvirad.so.new"), "code");
    Start();
    EXPECT_THAT(Asked(), testing::Not(testing::Contains(c_bundle))) << "the version is stored already";
    ExpectInstalled("newer");
    DropLog();
}

TEST_F(NativePatchTest, AStartThatBrokeOffIsMadeGood)
{
    ServePatch("2", Patch("code"), Digests("code"));
    server.SetFault("/01/z", {.stallAt = 0});
    Begin();
    WaitUntil([this] { return Saved(c_bundle) != "(none)"; });
    ExpectOldOne();
    server.SetFault("/01/z", {});
    // What lies on the disk has gone bad meanwhile, so it has to come again first.
    server.SetFault("/00/natcode", {.status = 500});
    Start();
    ExpectOldOne();
    WriteFile(AssetDefine::ExternalSDCardsPath() + c_bundle, "garbage");
    server.SetFault("/00/natcode", {});
    Start();
    ExpectOldOne();
    Start();
    ExpectInstalled("code");
    DropLog();
}

TEST_F(NativePatchTest, OneThatTheDeviceRefusesIsLeftAlone)
{
    ServePatch("2", Patch("code"), Digests("code"));
    Begin();
    Bootstrap::state.answer = "no room";
    EXPECT_TRUE(Run());
    EXPECT_FALSE(DefaultAlertGUI::IsOpen());
    TakeLog("no room");
    Start();
    EXPECT_EQ(Bootstrap::state.dataPath, "");
}
} // namespace
