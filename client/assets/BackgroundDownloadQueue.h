#pragma once

#include "client/assets/AssetFileDownloadQueue.h"
#include "client/assets/DownloadGroups.h"

namespace AssetManagement
{

/// Fetches, while the player plays, what the game could start without: group by group, one file at a time.
class BackgroundDownloadQueue : public AssetFileDownloadQueue
{
    REGISTERED(BackgroundDownloadQueue)

public:
    static BackgroundDownloadQueue* Instance();

    bool isAutoNext = true; ///< a finished group starts the next one

    AssetFileDownloadQueue* SetFiles(FileList files) override;
    void StartDownload(std::int8_t tag = -1) override;
    void StartAutoDownload();
    /// Also starts a group that is held back.
    void StartLimitDownload(std::int32_t tag);
    /// Puts these assets, separated by commas, and all that they need first.
    void ExternalDownload(const std::string& downStr, std::int8_t tag = -1);

    std::int8_t currentDownloadTag() const { return m_groups.currentDownloadTag; }
    const std::string& currentDownloadStr() const { return m_groups.currentDownloadStr; }
    void setCurrentDownloadStr(std::string names) { m_groups.currentDownloadStr = std::move(names); }
    const FileList& totalFiles() const override { return m_totalFiles; }
    const FileList& totalNeedDownload() const { return m_groups.totalNeedDownload; }
    const std::vector<Ref<DownloadGroup>>& allGroups() const { return m_groups.allGroups; }
    DownloadGroup* GetDownloadGroup(std::int32_t tag) const { return m_groups.Find(tag); }
    float GetSignalProgress() const; ///< of the current file, from 0 to 1
    float GetSignalSize() const;     ///< its bytes

protected:
    void RecalcInit() override;
    void CompleteHandler(bool right) override;

private:
    FileList m_totalFiles;
    DownloadGroups m_groups;
};

} // namespace AssetManagement
