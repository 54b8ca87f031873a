#pragma once

#include "client/assets/AssetFileThreadDownloader.h"
#include "client/assets/FileQueue.h"

namespace AssetManagement
{

/// Downloads a list of files one after the other, the most urgent first.
class AssetFileDownloadQueue : public FileQueue
{
    REGISTERED(AssetFileDownloadQueue)

public:
    Action<> onBeginStep; ///< a file is asked for
    Action<> onEndStep;   ///< it came or failed

    virtual AssetFileDownloadQueue* SetFiles(FileList files);
    /// Someone else has downloaded the file.
    void ExtraDownload(const std::string& path);
    bool CheckContainsExtra(const std::string& path) const { return IsExtra(path); }

    std::int64_t bytesReceived() const override;
    virtual const FileList& totalFiles() const { return m_currentFiles; }
    FileStruct* currentFS() const { return m_currentFS.get(); } ///< the last one asked for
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
    bool m_isOpen = false; ///< the current file still has to come
};

} // namespace AssetManagement
