/*
 * Checks how the package's default.xcfg becomes the shared XConfig and how its addresses are
 * handed to AssetDefine and XWebUtility. Tests write a file with Write and then read it directly
 * or through the coroutine. A successful ReadConfigAtFile is kept in s_DefaultConfig, so within a
 * test the order of writes and reads decides what is seen.
 */
#include "client/core/XConfig.h"

#include "client/core/ClientSettings.h"
#include "client/core/TimerManager.h"
#include "client/core/XWebUtility.h"
#include "engine/device/Device.h"
#include "tests/client/ClientFixture.h"

using AssetManagement::AssetDefine;
using testing::HasSubstr;

namespace
{
class XConfigTest : public ClientTest
{
protected:
    void Write(std::string_view json) { WritePackage("default.xcfg", json); }
};

TEST_F(XConfigTest, TheDemoHasEveryKey)
{
    std::string demo = *Files::ReadText("content/demo/default.xcfg");
    Write(demo);
    Ref<XConfig> config = XConfig::ReadConfigAtFile();
    ASSERT_TRUE(config);
    XConfig::CreateConfig(config);
    // CreateConfig writes no final line break while the demo file has one, hence the added '\n'.
    // Equal texts mean that no key of the demo is lost or reordered on the way through XConfig.
    EXPECT_EQ(*Files::ReadText(XConfig::c_Path()) + '\n', demo);
}

TEST_F(XConfigTest, IsReadOnceAndSetsTheAddresses)
{
    Write(R"({"m_TestDownloadUrls": ["http://a/", "http://b/"], "m_UploadUrl": "http://up",
              "m_CenterUrl": "http://center", "m_VerifyAppUrl": "http://verify", "m_SDKPattern": true})");
    Ref<XConfig> config = XConfig::ReadConfigAtFile();
    ASSERT_TRUE(config);
    EXPECT_EQ(AssetDefine::RemoteDownloadUrl, "http://a/");
    EXPECT_EQ(XWebUtility::s_UploadVoiceUrl, "http://up/kq_voice/upVoice.php");
    EXPECT_EQ(XWebUtility::s_DownloadVoiceUrl, "http://up/kq_voice/downVoice.php");
    EXPECT_EQ(XWebUtility::s_UploadImageUrl, "http://up/kq_api/");
    EXPECT_EQ(config->m_InitDownloadTag, -1); // what the file leaves out

    // The file is now empty of keys, yet the same object comes back, so the second call did not
    // read it again.
    Write("{}");
    EXPECT_EQ(XConfig::ReadConfigAtFile(), config);
    EXPECT_EQ(Lua(R"(
        local config = native.XConfig.defaultConfig
        config.isEditorModel = true
        assert(not pcall(function() config.isSDKPattern = false end))
        return config.centerUrl .. config.testDownloadUrls[1] .. tostring(config.isSDKPattern))"),
              "http://centerhttp://b/true");
    EXPECT_TRUE(config->isEditorModel);
}

TEST_F(XConfigTest, WithoutAddressesTheOldOnesStay)
{
    Write("{}");
    AssetDefine::RemoteDownloadUrl = "http://old/";
    XWebUtility::s_UploadVoiceUrl = "http://voice";
    ASSERT_TRUE(XConfig::ReadConfigAtFile());
    EXPECT_EQ(AssetDefine::RemoteDownloadUrl, "http://old/");
    EXPECT_EQ(XWebUtility::s_UploadVoiceUrl, "http://voice");
    EXPECT_EQ(XWebUtility::s_UploadImageUrl, "https://127.0.0.1:8443/kq_api/"); // the deployment's own
}

TEST_F(XConfigTest, WhatCannotBeReadIsTriedAgain)
{
    EXPECT_EQ(XConfig::ReadConfigAtFile(), nullptr);
    EXPECT_EQ(TakeLog("XConfig"), "XConfig::ReadConfig() file not exists path=" + XConfig::c_Path());
    Device::facts.platform = Platform::Android;
    EXPECT_EQ(XConfig::ReadConfigAtFile(), nullptr);
    EXPECT_THAT(TakeLog("XConfig"), HasSubstr("XConfig::ReadConfig()  www error="));
    // In turn: no text, a list instead of an object, a number where text is wanted, and an object
    // that is cut off. ReadConfigAtFile logs these and returns null, while ReadConfig throws to
    // its caller.
    for (const char* text : {"", "[]", "{\"m_CodeVer\": 5}", "{\"m_EntryMode\": 1"})
    {
        Write(text);
        EXPECT_EQ(XConfig::ReadConfigAtFile(), nullptr) << text;
        TakeLog("XConfig::ReadConfig() ");
        EXPECT_THROW(XConfig::ReadConfig(XConfig::c_Path()), std::runtime_error);
    }
    Write("{\"m_CodeVer\": \"5\"}");
    EXPECT_EQ(XConfig::ReadConfig(XConfig::c_Path())->m_CodeVer, "5");
    // ReadConfig hands back its result without making it the default. That, and the failures
    // above, leave the next ReadConfigAtFile free to read the file.
    EXPECT_EQ(XConfig::s_DefaultConfig, nullptr);
    EXPECT_TRUE(XConfig::ReadConfigAtFile());
}

TEST_F(XConfigTest, ScriptsSeeNoKeys)
{
    EXPECT_EQ(ClientSettings::Get().payloadKey.size(), 32u);
    EXPECT_EQ(
        Lua("local settings = native.ClientSettings() return settings.signingKey or settings.payloadKey"),
        "nil");
    EXPECT_EQ(Lua("return native.ClientSettings.Get"), "nil");
}

TEST_F(XConfigTest, ComesThroughARequestToo)
{
    Write(R"({"m_TestDownloadUrls": ["http://a/"]})");
    Lua("native.TimerManager.AddCoroutine(native.XConfig.ReadConfigAtUrl())");
    StepUntil([] { return XConfig::s_DefaultConfig != nullptr; });
    EXPECT_EQ(AssetDefine::RemoteDownloadUrl, "http://a/");
    // Cleared so that the null check at the end speaks about the second request and not the first.
    XConfig::s_DefaultConfig = nullptr;
    Write("[]");
    TimerManager::AddCoroutine(XConfig::ReadConfigAtUrl());
    // A failed read sets nothing that could be waited for, so the test runs a fixed number of
    // frames and then looks for the log line.
    Steps(5);
    TakeLog("XConfig::ReadConfigAtUrl() ");
    EXPECT_EQ(XConfig::s_DefaultConfig, nullptr);
}
} // namespace
