#pragma once

#include "client/assets/AssetFileThreadDownloader.h"
#include "client/assets/FileQueue.h"

namespace AssetManagement
{

/// Downloads a list of files one after the other, highest priority first.
class AssetFileDownloadQueue : public FileQueue
{
    REGISTERED(AssetFileDownloadQueue)

public:
    Action<> onBeginStep; ///< for each file that is requested
    Action<> onEndStep;   ///< after success or failure

    virtual AssetFileDownloadQueue* SetFiles(FileList files);
    /// Notes a file that other code has downloaded.
    void ExtraDownload(const std::string& path);
    bool CheckContainsExtra(const std::string& path) const { return IsExtra(path); }

    std::int64_t bytesReceived() const override;
    virtual const FileList& totalFiles() const { return m_currentFiles; }
    FileStruct* currentFS() const { return m_currentFS.get(); } ///< last requested file
    AssetFileThreadDownloader* currentDownloader() const { return m_currentDownloader.get(); }

protected:
    FileList OpenFiles() const override;
    void PauseCurDownload() override;
    void DownLoadNext() override;
    void OnDestroy() override;
    virtual void OnLoaderComplete();
    virtual void CompleteHandler(bool right);

private:
    void OnLoaderProgress() { onProgress.Raise(); }
    void Follow(bool follow);

    Ref<FileStruct> m_currentFS;
    Ref<AssetFileThreadDownloader> m_currentDownloader;
    bool m_isOpen = false; ///< the current file is not complete
};

} // namespace AssetManagement
