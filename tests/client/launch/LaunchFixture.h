#pragma once

#include "client/assets/AssetManager.h"
#include "client/assets/GameLoaderOptions.h"
#include "client/core/XConfig.h"
#include "client/launch/DefaultAlertGUI.h"
#include "client/launch/LaunchUpdate.h"
#include "engine/assets/JsonRecord.h"
#include "engine/device/CrashReports.h"
#include "engine/io/Digest.h"
#include "engine/io/Threads.h"
#include "engine/ui/Text.h"
#include "tests/client/launch/ViewFixture.h"
#include "tools/server/WebServer.h"

/// A content server, a package, and clients that start one after the other on the same storage folder.
class LaunchTest : public ViewTest
{
protected:
    using Options = XAssetsFiles::FileOptions;

    struct File
    {
        std::string path;
        std::string content;
        std::int32_t options = 0;
        int tag = -1;
    };

    static constexpr std::int32_t c_shipped = std::int32_t(Options::BUILDING);
    static constexpr std::int32_t c_patch = std::int32_t(Options::DLL);
    static constexpr std::int32_t c_script = std::int32_t(Options::LUA);
    static constexpr std::int32_t c_launch = std::int32_t(Options::LAUNCHDOWNLOAD);

    void SetUp() override
    {
        ViewTest::SetUp();
        server.AddFolder("/", folder / "served");
        urls = {server.address() + "/"};
    }
    void TearDown() override
    {
        ViewTest::TearDown();
        XConfig::s_DefaultConfig = nullptr;
        CrashReports::Reset();
    }

    /// Writes the records and the files of one version into a folder, as the content build does.
    static void Publish(const std::string& root, const std::string& version, const std::vector<File>& files)
    {
        auto list = New<XAssetsFiles>();
        for (const File& file : files)
        {
            auto entry = New<XAssetsFiles::FileStruct>();
            entry->path = file.path;
            entry->md5 = Md5Hex(file.content);
            entry->size = std::int32_t(file.content.size());
            entry->tag = std::int8_t(file.tag);
            entry->options = Options(file.options);
            list->p_AllFiles.push_back(entry);
            WriteFile(root + file.path, file.content);
        }
        const std::string bundle = BundleBytes({{"files.txt", ToJson(*list)}}, "files");
        const std::string manifest = "manifest of " + version;
        auto record = New<XVersionFile>();
        record->p_DevVersion.svnVer = record->p_ArtVersion.svnVer = version;
        record->p_files_md5 = Md5Hex(bundle);
        record->p_manifest_md5 = Md5Hex(manifest);
        WriteFile(root + "files", bundle);
        WriteFile(root + "xassetmanifest", manifest);
        WriteFile(root + "version.txt", ToJson(*record));
    }
    void Serve(const std::string& version, const std::vector<File>& files)
    {
        Publish(folder / "served/", version, files);
    }
    void Ship(const std::string& version, const std::vector<File>& files)
    {
        Publish(AssetManagement::AssetDefine::BuildinAssetPath(), version, files);
    }

    /// The program before its first step. What ran before counts as killed.
    void Restart()
    {
        Threads::Finish();
        Frame::Reset();
        CrashReports::Reset();
        EXPECT_TRUE(Preferences::Open(preferences));
        XConfig::s_DefaultConfig = nullptr;
        m_firstRequest = server.requests().size();
    }
    /// The program as it starts, up to its update check.
    LaunchUpdate& Begin()
    {
        Restart();
        XConfig::s_DefaultConfig = New<XConfig>(config);
        XConfig::s_DefaultConfig->m_TestDownloadUrls = urls;
        AssetManagement::AssetManager::Instance()->Initialize(New<GameLoaderOptions>());
        isComplete = false;
        LaunchUpdate* update = SceneObject::Make("Launcher")->AddComponent<LaunchUpdate>();
        update->onUpdateComplete.Add([this] { isComplete = true; });
        return *update;
    }
    /// Until the game goes on or the player is asked something. Frames are long where the server keeps silent.
    bool Run(double frame = 0.002)
    {
        for (int i = 0; i < 20000 && !isComplete && !DefaultAlertGUI::IsOpen(); ++i)
        {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Step(frame);
        }
        return isComplete;
    }
    static Transform& InMessage(const char* path)
    {
        return *DefaultAlertGUI::Instance()->transform()->GetChild(0)->Find(path);
    }
    /// What the player reads in the open message.
    static std::string Message() { return InMessage("child/Bg/context").GetComponent<Text>()->text(); }
    /// Presses its button.
    void Agree() { Press(InMessage("child/Bg/layout/sure")); }
    /// A whole start that brings all up to date.
    void Start()
    {
        Begin();
        ASSERT_TRUE(Run()) << "stopped by " << Failure();
    }
    /// The error that the player was told of.
    static std::string Failure()
    {
        for (const CrashReports::Report& report : CrashReports::reports())
            if (report.name == "更新检查异常")
                return report.message;
        return {};
    }
    void DropLog()
    {
        for (const std::string& line : log())
            TakeLog(line);
    }

    /// Paths that this start asked the server for, in their order.
    std::vector<std::string> Asked() const
    {
        std::vector<std::string> paths;
        const auto requests = server.requests();
        for (std::size_t i = m_firstRequest; i < requests.size(); ++i)
            paths.push_back(requests[i].target.substr(1, requests[i].target.find('?') - 1));
        return paths;
    }
    static std::string Saved(const std::string& path)
    {
        return Files::ReadBytes(AssetManagement::AssetDefine::ExternalSDCardsPath() + path).ValueOr("(none)");
    }
    std::string Served(const std::string& path) const
    {
        return Files::ReadBytes(folder / "served/" + path).ValueOr("(none)");
    }

    WebServer server;
    std::vector<std::string> urls; ///< of content servers, as configured
    XConfig config;
    std::string preferences = folder / "preferences";
    bool isComplete = false;

private:
    std::size_t m_firstRequest = 0;
};
