#pragma once

#include "client/assets/AssetDownloader.h"

class XWebFileClient;

namespace AssetManagement
{

/// Downloads with a file client, which checks the file and retries by itself.
class AssetFileThreadDownloader : public AssetDownloader
{
    REGISTERED(AssetFileThreadDownloader)

public:
    ~AssetFileThreadDownloader() override;

    /// Returns the downloader of this path, with these values. Without a target file, the options name one.
    /// Null when the path has a downloader of another type.
    static Ref<AssetFileThreadDownloader> Get(const std::string& assetPath,
                                              const std::string& downloadPath = {},
                                              const std::string& md5 = {}, const std::string& version = {},
                                              std::int32_t timeout = 0, std::int32_t priority = 0);

    /// Begins the transfer before the download manager hands the file out, which then takes it on as it is. Higher
    /// priorities go first, and what the game waits for before them; one that still waits may get another.
    void TravelAhead(std::int16_t priority);
    bool AdvanceAhead() override;

    const std::string& DownloadPath() const { return m_DownloadPath; }
    const std::string& TempDownloadPath() const { return m_TempDownloadPath; }
    float progress() const { return m_progress; }
    float GetProgress() override { return m_progress; }

protected:
    void SetFile(const std::string& assetPath, const std::string& downloadPath, const std::string& md5,
                 const std::string& version, std::int32_t timeout);
    /// The game waits for it: it travels at once, and before all others.
    void SetWanted();
    void InitResetWebRequest() override;
    void DoLoadingUpdate() override;
    void StopTransfer() override;
    std::string_view LogName() const override { return "AssetFileThreadDownloader"; }

private:
    void BeginTransfer();
    void UpdatePriority();
    void ReadProgress();
    void ReadClient();

    std::string m_Md5;
    std::string m_Version;
    std::string m_DownloadPath;
    std::string m_TempDownloadPath;
    XWebFileClient* m_XWebClient = nullptr; ///< from the pool, while there is a transfer
    float m_progress = 0;
    std::int16_t m_filePriority = 0;
    bool m_isAhead = false;
    bool m_isWanted = false;
};

} // namespace AssetManagement
