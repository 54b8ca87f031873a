/*
 * Checks the helpers that the client's start uses for version texts, file lists, step reports,
 * deletions and questions. The functions are called directly, and each effect is looked for where
 * it lands: in a returned text, the log, the preferences, a folder or the alert box. Routines run
 * on a component made for the purpose and advance as the test steps frames. The configuration and
 * the device facts are global, so a test sets the ones it needs before it calls.
 */
#include "client/launch/UpdateUtility.h"

#include "client/core/ClientSettings.h"
#include "client/core/GameSdkData.h"
#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/device/SimulatedPhone.h"
#include "tests/client/launch/LaunchFixture.h"
#include "tools/server/BackEnd.h"

#include <nlohmann/json.hpp>

using testing::EndsWith;
using testing::HasSubstr;

namespace
{
class UpdateUtilityTest : public LaunchTest
{
protected:
    // Days and checksums are fixed, so two versions made here differ just in the numbers passed
    // in.
    static Ref<XVersionFile> Version(const char* dev, const char* art)
    {
        auto version = New<XVersionFile>();
        version->p_DevVersion = {dev, "monday"};
        version->p_ArtVersion = {art, "friday"};
        version->p_files_md5 = "f";
        version->p_manifest_md5 = "m";
        return version;
    }
};

TEST_F(UpdateUtilityTest, VersionsAsText)
{
    EXPECT_EQ(UpdateUtility::GetVersionStrInfo(*Version("12", "34")),
              "Dev:12|monday Art:34|friday files:f manifest:m");

    const std::string program = Device::facts.applicationVersion;
    const Ref<XVersionFile> here = Version("7", "120"), there = Version("7", "125");
    // The art numbers differ, 120 here and 125 there, so the newer one follows in green. Both
    // development numbers are 7, so the program part gets no such addition.
    EXPECT_EQ(UpdateUtility::GetUIVersionInfo(here, there),
              "资源:" + program + ".120<color=#00ff00>.125</color> 程序:" + program + ".7");
    // Without a local version neither number is shown, although the remote one is known.
    EXPECT_EQ(UpdateUtility::GetUIVersionInfo(nullptr, there), "资源:" + program + " 程序:" + program);

    XConfig::s_DefaultConfig = New<XConfig>();
    // The tag is cut after six characters, so "vq2_abcdef" gives "vq2_ab", while the shorter
    // "vq2_a" stays whole. An address without a slash before the name, or with nothing after the
    // host, gives an empty tag.
    for (const auto& [address, tag] : {std::pair{"http://host/vq2_abcdef/", "vq2_ab"},
                                       {"http://host/vq2_a", "vq2_a"},
                                       {"vq2_abc", ""},
                                       {"http://host/", ""}})
    {
        XConfig::s_DefaultConfig->m_TestDownloadUrls = {address};
        EXPECT_THAT(UpdateUtility::GetUIVersionInfo(here, nullptr),
                    EndsWith(".7\t   版本:" + std::string(tag) + "版本"));
    }
}

TEST_F(UpdateUtilityTest, AFileListComesOutOfItsBundle)
{
    const std::string list = R"({"p_AllFiles": []})";
    EXPECT_EQ(UpdateUtility::ReadAssetList(nullptr), "");
    // The list may be plain text or an asset of its own type. The asset has no fields here, so an
    // empty text is expected, and that empty text also marks the second case below.
    for (const auto& [name, text] : {std::pair{"files.txt", list}, {"files.asset", std::string()}})
    {
        const std::string content = text.empty() ? R"({"type": "XAssetsFiles", "fields": {}})" : text;
        Ref<Bundle> bundle = OpenBundle({{name, content}});
        EXPECT_EQ(UpdateUtility::ReadAssetList(bundle), text);
        // Reading closes the bundle, which is why it is opened again for the asynchronous call.
        EXPECT_FALSE(bundle->isOpen());

        bundle = OpenBundle({{name, content}});
        // An empty result is valid, so the start value must be a text that no case can return;
        // otherwise the wait could not tell an answer from none.
        std::string read = "nothing yet";
        SceneObject::Make()->AddComponent<Component>()->StartRoutine(
            UpdateUtility::ReadAssetListAsync(bundle, [&](std::string found) { read = found; }));
        WaitUntil([&] { return read != "nothing yet"; });
        EXPECT_EQ(read, text);
        EXPECT_FALSE(bundle->isOpen());
    }
    // The first text is valid JSON without the list, the second is no JSON at all.
    EXPECT_THROW(UpdateUtility::DeFileList("{}"), std::exception);
    EXPECT_THROW(UpdateUtility::DeFileList("p_AllFiles"), std::exception);
}

TEST_F(UpdateUtilityTest, AStepIsToldOnceForAnInstallation)
{
    XConfig::s_DefaultConfig = New<XConfig>();
    XConfig::s_DefaultConfig->m_MonitorAppUrl = server.address() + "/monitor";
    XConfig::s_DefaultConfig->m_ResourceCode = "code";
    UpdateUtility::SetMonitorInfo(4);
    // With monitoring off no key is stored, so the step can still be told once it is on.
    EXPECT_FALSE(Preferences::HasKey("MONITOR_KEY4"));

    XConfig::s_DefaultConfig->m_IsGameMonitor = true;
    // Code and query are shared with the request handler. The query is read after the log shows
    // the answer, when the handler has already written it.
    std::atomic<int> code = 1000;
    std::mutex mutex;
    std::string query;
    const ClientSettings& settings = ClientSettings::Get();
    const BackEnd backEnd({settings.signingKey, settings.replySuffix, "code"});
    server.Add("/monitor/client/step_record", backEnd.Port(
                                                  [&](const HttpRequest& request)
                                                  {
                                                      std::lock_guard lock(mutex);
                                                      query = request.queryText;
                                                      return nlohmann::json{{"code", code.load()}};
                                                  }));
    const auto tell = [&](int id, std::string_view answer)
    {
        UpdateUtility::SetMonitorInfo(id);
        WaitFor(answer);
    };
    GameSdkData::SetGameInfo(GameSdkData::PfGameState::QQ, {{"openid", "player"}});
    tell(4, "success!4");
    EXPECT_THAT(query, HasSubstr("type=4"));
    EXPECT_THAT(query, HasSubstr("user_id=player"));
    EXPECT_THAT(query, HasSubstr("channel_id=code"));
    // Three outcomes are tried: accepted with 1000, refused with 1001, and an HTTP error. The
    // repeat below shows that each of them counts as told.
    code = 1001;
    tell(5, "结果失败！1001");
    server.SetFault("/monitor", {.status = 500});
    UpdateUtility::SetMonitorInfo(6);
    WaitFor("500");

    const std::size_t before = server.requests().size();
    ASSERT_TRUE(Preferences::Open(folder / "preferences")); // as after a kill
    for (int id : {4, 5, 6})
        UpdateUtility::SetMonitorInfo(id);
    Steps(20);
    EXPECT_EQ(server.requests().size(), before);
}

TEST_F(UpdateUtilityTest, FoldersGoWithAllThatIsInThem)
{
    WriteFile(folder / "a/b/c", "x");
    // Windows refuses to delete a read-only file as it stands, so the deletion has to cope with
    // that.
    std::filesystem::permissions(folder / "a/b/c", std::filesystem::perms::owner_read);
    UpdateUtility::DeleteDirectory(folder / "a");
    EXPECT_FALSE(Files::FolderExists(folder / "a"));
}

TEST_F(UpdateUtilityTest, AQuestionStaysUntilItIsAnswered)
{
    const Ref<Routine> question = UpdateUtility::Ask("really?", 11206);
    Component* host = SceneObject::Make()->AddComponent<Component>();
    host->StartRoutine(question);
    // Another message takes over the box and closes it. The question must come back by itself, and
    // its routine must not take that closing for an answer.
    DefaultAlertGUI::Open("", "something else");
    DefaultAlertGUI::Close();
    Steps(2);
    EXPECT_EQ(Message(), "really?");
    EXPECT_FALSE(question->done());
    Agree();
    EXPECT_TRUE(question->done());

    // Where the box cannot be shown, the start goes on by itself.
    ASSERT_TRUE(Files::Delete(folder / "package/gui_default_alert"));
    const Ref<Routine> unasked = host->StartRoutine(UpdateUtility::Ask("really?", 11206));
    // One plain step is not enough, so the routine waits for a while instead of ending at once.
    Step();
    EXPECT_FALSE(unasked->done());
    Step(6);
    EXPECT_TRUE(unasked->done());
}

TEST_F(UpdateUtilityTest, ThePlayerEndsTheGame)
{
    // The platform is global and is put back at the end. The inner scope ends the simulated phone
    // before that happens.
    const Platform before = std::exchange(Device::facts.platform, Platform::Android);
    {
        SimulatedPhone phone;
        SceneObject::Make()->AddComponent<Component>()->StartRoutine(UpdateUtility::CloseApplication());
        Steps(3);
        EXPECT_TRUE(DefaultAlertGUI::IsOpen());
        // Nothing is called on the phone until the player has agreed.
        EXPECT_TRUE(phone.calls.empty());
        Agree();
        Steps(2);
        EXPECT_EQ(phone.calls.size(), 3u) << "finish, myPid, killProcess";
        EXPECT_TRUE(Application::hasEnded());
        EXPECT_EQ(Mobile::openReferences(), 0);
    }
    Device::facts.platform = before;
}
} // namespace
