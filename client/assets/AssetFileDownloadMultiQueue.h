#pragma once

#include "client/assets/FileQueue.h"

#include <unordered_set>

namespace AssetManagement
{

/// Downloads a list of files, several at a time, highest priority first. Starts no more than the measured
/// speed can complete before a download counts as stuck.
class AssetFileDownloadMultiQueue : public FileQueue
{
    REGISTERED(AssetFileDownloadMultiQueue)

public:
    Action<AssetDownloader*> onBeginStep; ///< for each file that is requested
    Action<AssetDownloader*> onEndStep;   ///< after success, failure or an abort
    // By path:
    std::unordered_map<std::string, Ref<FileStruct>> totalFilesMap; ///< all files that were ever in the queue
    std::unordered_map<std::string, Ref<FileStruct>> curFSMap;      ///< requested, but not complete
    std::unordered_map<std::string, Ref<AssetBundleDownloader>> curDownloaderMap;
    float checkKBInterval = 10; ///< seconds between measurements of the speed

    /// Call it once per queue. Paths must be unique.
    virtual AssetFileDownloadMultiQueue* SetFiles(FileList files);
    void StartDownload(std::int8_t tag = -1) override;
    /// Notes a file that other code has downloaded.
    void ExtraDownload(FileStruct& fs, AssetDownloader& loader);
    bool CheckContainsExtra(const FileStruct& fs) const { return IsExtra(fs.path); }
    virtual void OperateCurFSMap(FileStruct& fs, bool add);

    std::int64_t bytesReceived() const override;
    virtual std::int32_t maxDownLoaderCount() const; ///< -1 for no limit
    /// One line for each file that is requested, but not complete.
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
    /// Called when a file is complete, or after an error.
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
    std::int64_t m_calculateReceived = 0; ///< bytes that the measured speed brings in time
    std::int64_t m_intervalBytes = 0;     ///< at the last measurement
};

} // namespace AssetManagement
