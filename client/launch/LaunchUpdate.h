#pragma once

#include "client/core/XAssetsFiles.h"
#include "client/core/XVersionFile.h"
#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"

class FileSelection;
namespace AssetManagement
{
class AssetFileDownloadMultiQueue;
}

/// Brings the downloaded content up to date before the scripts run. It begins by itself in the frame after it was
/// added; set its fields before. What goes wrong is shown to the player, who can try again.
///
/// The stored version record and file list change only when all that the start needs is there, so a start that breaks
/// off anywhere is made good by the next one.
class LaunchUpdate : public Component
{
    REGISTERED(LaunchUpdate)

public:
    enum class HotUpdateStepConst : std::int32_t
    {
        LocalVer = 0,
        RemoteVer = 1,
        AssetsFiles = 2,
        RemoteAssetsFiles = 3,
        DownloadManifest = 4,
        DownloaderHotUpdateAssets = 5
    };
    enum class ProgressType : std::int32_t
    {
        Checkup = 0,
        Downloading = 1
    };
    enum class HotUpdateErrorCode : std::int32_t
    {
        None = 0,
        RemoteVerDownloaderError = 1000,
        RemoteVerDecodeError = 2000,
        RemoteFileListDownloaderError = 3000,
        RemoteFileListDecodeError = 3002,
        RemoteFileListMD5Error = 3003,
        ManifestMD5Error = 4001,
        ManifestDownloaderError = 4003,
        DownloaderHotUpdateError = 4004
    };

    static constexpr const char* c_VersionFileName = "version.txt";
    static constexpr const char* c_FileListFileName = "files";
    static constexpr const char* c_ManifestFileName = "xassetmanifest";
    static constexpr const char* FIRST_PACK = "FIRST_PACK"; ///< preference: the package that was here last
    static constexpr std::int64_t s_LogFileSize = 5 << 20;  ///< a longer launch log is deleted at start

    static inline State<bool> LogEnabled = true; ///< more lines in the log
    static inline State<std::string> VersionExFileName =
        c_VersionFileName; ///< the names on the content server and in its folder here
    static inline State<std::string> FileListExFileName = c_FileListFileName;
    static inline State<std::string>
        s_nativePatchName; ///< content path of the native code patch for this device

    static LaunchUpdate* Instance();
    /// Channels with an extension have a version record and a file list of their own.
    static void InitExtension();
    static std::string s_LogFilePath();
    /// A line in the launch log. Any thread.
    static void RecordLogger(std::string_view content);
    static void CheckUpdateLoggerSize();

    bool p_IsCheckUpdate = true;                          ///< else the content is taken as it is
    Action<> onUpdateComplete;                            ///< the content is current
    Action<float /*progress*/> onDownloadVerFileProgress; ///< of the version record, each frame
    Action<bool /*isNew*/> onPlayingEvent;                ///< after `PlayingCheckVer`
    bool isOverwriteInstall = false;                      ///< a newer package came over an older one

    /// Looks for a new version during play. Downloads nothing.
    void PlayingCheckVer();

protected:
    void OnCreate() override;
    void Start() override;

private:
    using FileStruct = XAssetsFiles::FileStruct;

    /// What one attempt has found out so far. It goes from step to step, and nothing of it stays for the next one,
    /// since the server may have another version by then.
    struct Attempt
    {
        Ref<XVersionFile> localVersion, remoteVersion;
        Ref<XAssetsFiles> buildinFiles, localFiles, remoteFiles;
        std::string remoteFilesBytes;             ///< of the list's bundle, until it is stored
        std::shared_ptr<FileSelection> selection; ///< none without a check
        bool isFirstInstall = false;              ///< nothing has been stored yet
        HotUpdateErrorCode errorCode = HotUpdateErrorCode::None;
        std::string error;

        bool hasFailed() const { return errorCode != HotUpdateErrorCode::None; }
        void Fail(HotUpdateErrorCode code, std::string text = {});
        /// The newest list that there is.
        const Ref<XAssetsFiles>& files() const;
    };

    Ref<Routine> StartUpHotUpdate();
    Ref<Routine> HotUpdate(Attempt& now);
    Ref<Routine> ShowError(const Attempt& now);
    void SetProgress(ProgressType t, float v, const std::string& desc = {}, float time = 0);

    // Versions.
    void CheckLocalVersion(Attempt& now);
    void CheckPackage();
    void ReadDownloadedVersion(Attempt& now);
    void ReadBuildinVersion(Attempt& now);
    Ref<Routine> CheckRemoteVersion(Attempt& now, const char* caller);
    Ref<Routine> CheckRemoteVersionCoroutine(Attempt& now, bool isPatient);
    static Ref<Routine> CheckVerChange(const Attempt& now, bool& isChanged);
    static bool isVerChange(const Attempt& now);
    Ref<Routine> StartCheckVer();

    // File lists.
    Ref<Routine> CheckLocalAssetFiles(Attempt& now);
    Ref<Routine> CheckRemoteAssetFilesCoroutine(Attempt& now);
    Ref<Routine> CheckDownloadMainfest(Attempt& now);

    // Files.
    Ref<Routine> CollectNeedDownloadFiles(Attempt& now);
    Ref<Routine> DownloadUpdateAssets(Attempt& now);
    Ref<Routine> PrepareFolder(Attempt& now);
    Ref<Routine> RunQueue(Attempt& now, Ref<AssetManagement::AssetFileDownloadMultiQueue> queue);
    Ref<Routine> OnUpdateComplete(Attempt& now);
    static bool Commit(Attempt& now);
    static Ref<XAssetsFiles> GetListOfCopies(const Attempt& now);
    static void NoteListOfCopies(const Attempt& now);
    static void ShowSelection(const FileSelection& found);
    void LaunchBackgroundDownloader(const FileSelection& found);
};

ENUMERATION(LaunchUpdate::HotUpdateStepConst)
ENUMERATION(LaunchUpdate::HotUpdateErrorCode)
