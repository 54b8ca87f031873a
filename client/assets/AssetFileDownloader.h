#pragma once

#include "client/assets/AssetDownloader.h"
#include "engine/io/Result.h"
#include "engine/io/Threads.h"

namespace AssetManagement
{
class FileDownloadHandle;

/// Downloads a file to a temporary one on the main thread, and moves it to its path once it is checked.
class AssetFileDownloader : public AssetDownloader
{
    REGISTERED(AssetFileDownloader)

public:
    ~AssetFileDownloader() override;

    /// Returns the downloader of this path, with these values. Without a target file, the options name one.
    /// Null when the path has a downloader of another type.
    static Ref<AssetFileDownloader> Get(const std::string& assetPath, const std::string& downloadPath = {},
                                        const std::string& md5 = {}, const std::string& version = {},
                                        std::int32_t timeout = 0, std::int32_t priority = 0);

    const std::string& DownloadPath() const { return m_DownloadPath; }
    const std::string& TempDownloadPath() const { return m_TempDownloadPath; }
    float GetProgress() override;

protected:
    void InitResetWebRequest() override;
    void DoLoadingUpdate() override;
    void StopTransfer() override;
    virtual void OnComplete();

private:
    void OnDigested(const Result<std::string>& digest);

    std::string m_Md5;
    std::string m_Version;
    std::string m_DownloadPath;
    std::string m_TempDownloadPath;
    std::shared_ptr<FileDownloadHandle> m_DownLoadHandle;
    std::shared_ptr<Result<std::string>> m_Digest; ///< result of the check, on a worker thread
    std::optional<Threads::Job> m_Digesting;
};

} // namespace AssetManagement
