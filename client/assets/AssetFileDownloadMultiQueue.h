#pragma once

#include "client/assets/FileQueue.h"

#include <unordered_set>

namespace AssetManagement
{

/// Downloads a list of files several at a time, the most urgent first. It hands out no more than the measured speed
/// brings before a download counts as stuck.
class AssetFileDownloadMultiQueue : public FileQueue
{
    REGISTERED(AssetFileDownloadMultiQueue)

public:
    Action<AssetDownloader*> onBeginStep; ///< a file is asked for
    Action<AssetDownloader*> onEndStep;   ///< it came, failed or was broken off
    // By path.
    std::unordered_map<std::string, Ref<FileStruct>> totalFilesMap; ///< all that were ever in the queue
    std::unordered_map<std::string, Ref<FileStruct>> curFSMap;      ///< asked for and not there yet
    std::unordered_map<std::string, Ref<AssetBundleDownloader>> curDownloaderMap;
    float checkKBInterval = 10; ///< seconds between measurements of the speed

    /// Once for each queue. No path may come twice.
    virtual AssetFileDownloadMultiQueue* SetFiles(FileList files);
    void StartDownload(std::int8_t tag = -1) override;
    /// Someone else has downloaded the file.
    void ExtraDownload(FileStruct& fs, AssetDownloader& loader);
    bool CheckContainsExtra(const FileStruct& fs) const { return IsExtra(fs.path); }
    virtual void OperateCurFSMap(FileStruct& fs, bool add);

    std::int64_t bytesReceived() const override;
    virtual std::int32_t maxDownLoaderCount() const; ///< -1 for no limit
    /// One line for each file that was asked for and is not there yet.
    std::string GetCurFileStructPaths() const;

protected:
    virtual void InitDownloadGroup();
    void AddToTotal(const FileList& files);
    void RecalcInit() override;
    FileList OpenFiles() const override;
    void PauseCurDownload() override;
    void DownLoadNext() override;
    void Update() override;
    void OnDestroy() override;
    virtual void OnLoaderComplete(AssetDownloader* loader);
    void CompleteHandler(Ref<FileStruct> fs, AssetDownloader& loader);
    /// The file came, or there is an error.
    virtual void CompleteHandler(const Ref<FileStruct>&, const std::string&) {}

private:
    void OnLoaderProgress(AssetDownloader*) { onProgress.Raise(); }
    bool CheckAllCompleteDownload() const { return !HasNext() && curDownloaderMap.empty(); }
    void CheckIntervalBytes();
    void DownLoadRecoverAbort();
    void DownLoadAddList();
    std::int64_t Budget() const;
    void HandOutAgain(const Ref<FileStruct>& fs);

    std::unordered_set<std::string> m_counted; ///< paths whose bytes are in the sum
    float m_checkKBTime = 0;
    std::int64_t m_calculateReceived = 0; ///< what the measured speed brings in time
    std::int64_t m_intervalBytes = 0;     ///< at the last measurement
};

} // namespace AssetManagement
