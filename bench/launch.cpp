// uses client/launch tools/server
// What the update check costs a start that finds nothing new.

#include "bench/Measure.h"
#include "client/assets/AssetManager.h"
#include "client/assets/GameLoaderOptions.h"
#include "client/core/AssetDefine.h"
#include "client/core/XConfig.h"
#include "client/core/XLogger.h"
#include "client/launch/LaunchUpdate.h"
#include "client/launch/UpdateUtility.h"
#include "engine/assets/Bundle.h"
#include "engine/assets/BundleWriter.h"
#include "engine/assets/JsonRecord.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "engine/io/Preferences.h"
#include "engine/io/Threads.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Log.h"
#include "engine/objects/SceneObject.h"
#include "tests/support/ScratchFolder.h"
#include "tools/server/WebServer.h"

#include <ctime>

using AssetManagement::AssetDefine;

namespace
{
// Spread over the folders, these come to 600 files in each.
constexpr int c_files = 30'000;
constexpr int c_shipped = 3'000;
constexpr int c_folders = 50;
constexpr int c_rounds = 9;

// Throws instead of going on, because a start measured on half-written data would mean nothing.
void Store(const std::string& path, std::string_view content)
{
    if (!Files::CreateFoldersFor(path) || !Files::Write(path, content))
        throw std::runtime_error("Cannot write " + path);
}

/// The bundle with a list of so many files, which are written too if there is a folder for them.
std::string MakeList(int count, const std::string& folder)
{
    // The content of each file is its number as text. Number 123 gets the path
    // 23/some_folder/some_asset_bundle_123.asset, the size 3 and the digest of "123", so the list
    // agrees with the files.
    auto list = New<XAssetsFiles>();
    for (int i = 0; i < count; ++i)
    {
        const std::string content = std::to_string(i);
        auto file = New<XAssetsFiles::FileStruct>();
        file->path = Format("{0:00}/some_folder/some_asset_bundle_{1}.asset", i % c_folders, i);
        file->md5 = Md5Hex(content);
        file->size = std::int32_t(content.size());
        if (!folder.empty())
            Store(folder + file->path, content);
        list->p_AllFiles.push_back(file);
    }
    BundleWriter writer;
    writer.Add("files", "files.txt", ToJson(*list));
    return *writer.Write("files");
}

/// Seconds of processor time, of all threads.
double Cost(const std::function<void()>& work)
{
    // Processor time, not time on the clock: the pauses in which Start waits for other threads
    // hardly count, but the work those threads do does.
    const std::clock_t start = std::clock();
    work();
    return double(std::clock() - start) / CLOCKS_PER_SEC;
}

// The least that a start must do with a stored list, open it and parse it, and so the measure that
// the whole start is held against.
Ref<XAssetsFiles> ReadStored(const std::string& path)
{
    return UpdateUtility::DeFileList(UpdateUtility::ReadAssetList(*Bundle::Open(path)));
}

/// Gives the longest frame in seconds.
double Start()
{
    bool isComplete = false;
    double longest = 0;
    auto* update = SceneObject::Make()->AddComponent<LaunchUpdate>();
    update->onUpdateComplete.Add([&] { isComplete = true; });
    while (!isComplete)
    {
        const auto before = std::chrono::steady_clock::now();
        // Without this limit, an update check that never reports its end would keep the loop going
        // for ever.
        if (Clock::gameTime() > 60)
            throw std::runtime_error("The update check does not end");
        Frame::Run(0.005);
        const std::chrono::duration<double> frame = std::chrono::steady_clock::now() - before;
        longest = std::max(longest, frame.count());
        // Lets other threads hand in their results before the next frame. It comes after the
        // frame's time is taken, so waiting does not look like a long frame.
        MainThread::WaitForPost(std::chrono::milliseconds(5));
    }
    return longest;
}

void Measure(std::string_view what, const WebServer& server)
{
    // The two costs keep their best round, the frame its worst: a single long frame is what a
    // player would notice.
    double start = 1e9, read = 1e9, longest = 0;
    for (int round = 0; round < c_rounds; ++round)
    {
        // Each round starts from a reset frame, a new configuration and a newly initialized
        // manager. None of this is inside Cost.
        Frame::Reset();
        XConfig::s_DefaultConfig = New<XConfig>();
        XConfig::s_DefaultConfig->m_TestDownloadUrls = {server.address()};
        AssetManagement::AssetManager::Instance()->Initialize(New<GameLoaderOptions>());
        start = std::min(start, Cost([&] { longest = std::max(longest, Start()); }));

        // Declared outside the measured lambda, so that freeing 33,000 entries is not counted as
        // reading them.
        Ref<XAssetsFiles> lists[2];
        read = std::min(read, Cost(
                                  [&]
                                  {
                                      lists[0] = ReadStored(AssetDefine::ExternalSDCardsPath() + "files");
                                      lists[1] = ReadStored(AssetDefine::BuildinAssetPath() + "files");
                                  }));
    }
    std::printf("  %.1f ms against %.1f ms, frames of %.1f ms at most\n", start * 1e3, read * 1e3,
                longest * 1e3);
    // Half of the rest is the system's listing of their folders and the digest of the manifest.
    Report(Format("an unchanged start with 30,000 files, {0}, against reading its lists", what), start / read,
           1.7);
    // 1 stands for a frame of 100 ms.
    Report("its longest frame, in tenths of a second", longest * 10, 1);
}
} // namespace

int main()
{
    const ScratchFolder folder;
    // The roots come before the reset and before the two paths are asked for below.
    Files::SetRoots({folder / "program", folder / "package", folder / "data", folder / "private"});
    AssetDefine::Reset();
    (void)Preferences::Open(folder / "preferences");
    // Drops all messages, so that writing them does not become part of what is measured.
    Log::SetSink([](Log::Level, std::string_view) {});

    const std::string& data = AssetDefine::ExternalSDCardsPath();
    const std::string& package = AssetDefine::BuildinAssetPath();
    // 5 << 20 is 5,242,880 bytes, enough for the digest of the manifest to take noticeable time.
    const std::string list = MakeList(c_files, data), manifest(5 << 20, 'm');
    auto version = New<XVersionFile>();
    // The digests are those of the very files stored below, and the server answers with the same
    // version. That is why the check finds nothing new.
    version->p_files_md5 = Md5Hex(list);
    version->p_manifest_md5 = Md5Hex(manifest);
    Store(data + "files", list);
    Store(data + "xassetmanifest", manifest);
    Store(data + "version.txt", ToJson(*version));
    // With no folder given, MakeList writes no files: the package has a list only.
    Store(package + "files", MakeList(c_shipped, {}));

    WebServer server;
    // The reply reads version by reference. The server is declared after it and so is destroyed
    // before it.
    server.Add("/version.txt", [&](const HttpRequest&) { return HttpReply{.body = ToJson(*version)}; });

    Measure("all of them here", server);
    // Takes away all 50 folders of files but leaves the lists and the version, so the second
    // measurement has the same lists with none of their files present.
    for (int i = 0; i < c_folders; ++i)
        if (!Files::DeleteTree(data + Format("{0:00}", i)))
            return 1;
    Measure("all of them still to come", server);
    return Verdict();
}
