/*
 * Sets up starts of the launcher from a small package and gives tests a way to read and press the
 * message box. A start writes its configuration to default.xcfg, creates the launcher and takes
 * one step. For tests of the version query, a local back end is added: a test sets the answer, Ask
 * starts the launcher with that server's address, and the query that arrived can be read back.
 * Answer and query are shared between handler and test under one lock.
 */
#pragma once

#include "client/core/AssetDefine.h"
#include "client/core/ClientSettings.h"
#include "client/core/XConfig.h"
#include "client/launch/DefaultAlertGUI.h"
#include "client/launch/Launcher.h"
#include "client/scripts/LuaEnvironment.h"
#include "engine/device/Device.h"
#include "engine/ui/Text.h"
#include "tests/client/launch/ViewFixture.h"
#include "tools/server/BackEnd.h"

#include <nlohmann/json.hpp>

/// A package with a few scripts and no sound, started by the launcher without a content server.
class LauncherTest : public ViewTest
{
protected:
    void SetUp() override
    {
        ViewTest::SetUp();
        for (const char* video : {"loadingCg.mp4", "zc_quenx.mp4"})
            WritePackage(video, "a video");
        for (const char* picture : {"start_1.jpg", "start_2.jpg"})
            WritePackage(picture, Packed(picture));
        // The main function sets the global story, so a test can tell whether it has run: before
        // that, story is nil.
        Script("return {main = function() story = 'main' end}");
    }
    void TearDown() override
    {
        Device::facts.reachability = Reachability::LocalNetwork;
        ViewTest::TearDown();
        XConfig::s_DefaultConfig = nullptr;
    }

    /// Ships the scripts, with this one as the main module.
    static void Script(const std::string& main)
    {
        const char* start = "return {progress = 1, progressText = 'ready', start = function() end}";
        WriteFile(AssetManagement::AssetDefine::BuildinAssetPath() + LuaLoader::s_LuaAssetBundleName,
                  BundleBytes({{"game.config.launcher.lua", ""},
                               {"game.config.zh_cn.lua", ""},
                               {"game.require.lua", start},
                               {"game.main.lua", main}}));
    }
    // The order matters: the configuration is on disk before the launcher exists, and checkUpdate
    // is cleared before its first step.
    void Start(const nlohmann::json& config = nlohmann::json::object())
    {
        WritePackage("default.xcfg", config.dump());
        launcher = SceneObject::Make("launcher")->AddComponent<Launcher>();
        launcher->checkUpdate = false;
        Step();
    }
    /// Up to the moment in which only the sound is missing.
    void StartUpToSound(const nlohmann::json& config = nlohmann::json::object())
    {
        Start(config);
        WaitUntil([] { return LuaEnvironment::Instance(); });
        Steps(3);
        // The small package has none of these, and each leaves a log line that is expected here.
        for (const char* missing : {"VIradAudioMixer.mixer", "GUI_Login_View.prefab",
                                    "Default-Texture.shader", "XShader::InitShaders"})
            TakeLog(missing);
    }
    // Gives empty text when no message is open, so tests can compare without asking first.
    static std::string Message()
    {
        return DefaultAlertGUI::IsOpen() ? Part("child/Bg/context")->GetComponent<Text>()->text() : "";
    }
    static Transform* Part(const char* path)
    {
        return DefaultAlertGUI::Instance()->transform()->GetChild(0)->Find(path);
    }
    // Needs a message on screen, as Part looks into the existing window.
    void PressSure() { Press(*Part("child/Bg/layout/sure")); }

    Ref<Launcher> launcher;
};

/// The web back end, which can be told what to answer.
class VersionQueryTest : public LauncherTest
{
protected:
    void SetUp() override
    {
        LauncherTest::SetUp();
        const ClientSettings& settings = ClientSettings::Get();
        // Key and suffix come from the client's own settings, so both sides agree on them.
        BackEnd backEnd({settings.signingKey, settings.replySuffix, ""});
        server.Add("/client/get_version", backEnd.Port(
                                              [this](const HttpRequest& request)
                                              {
                                                  // The answer is copied under the lock, so a test may
                                                  // replace it while a request is being served.
                                                  std::lock_guard lock(m_lock);
                                                  m_query = request.queryText;
                                                  return m_answer;
                                              }));
    }
    void Answer(nlohmann::json answer)
    {
        std::lock_guard lock(m_lock);
        m_answer = std::move(answer);
    }
    std::string query()
    {
        std::lock_guard lock(m_lock);
        return m_query;
    }
    void Ask(nlohmann::json config = nlohmann::json::object())
    {
        // These four win over equal keys in the given configuration. Code and channel come back in
        // the query as code_ver=7 and channel_id=channel.
        config.update({{"m_GetUrlByPHP", true},
                       {"m_CenterUrl", server.address()},
                       {"m_CodeVer", "7"},
                       {"m_ResourceCode", "channel"}});
        Start(config);
    }
    // The update component is added once a usable reply has come, so it marks the end of the
    // query.
    bool isUpdating() const { return launcher->sceneObject()->GetComponent("LaunchUpdate"); }
    // The count is the total since the last success, not the number of further failures.
    void WaitForFailures(int count)
    {
        WaitUntil([&] { return launcher->getReaptNum == count; });
    }

    WebServer server;

private:
    std::mutex m_lock;
    nlohmann::json m_answer;
    std::string m_query;
};
