#pragma once

#include "client/assets/AssetFileDownloadMultiQueue.h"
#include "client/assets/DownloadGroups.h"

namespace AssetManagement
{

/// Fetches, while the player plays, what the game could start without: group by group, several files at a time.
class BackgroundDownloadMultiQueue : public AssetFileDownloadMultiQueue
{
    REGISTERED(BackgroundDownloadMultiQueue)

public:
    static BackgroundDownloadMultiQueue* Instance();

    Action<std::int8_t> onGroupComplete; ///< with its tag
    bool isAutoNext = true;              ///< a finished group starts the next one

    AssetFileDownloadMultiQueue* SetFiles(FileList files) override;
    void StartDownload(std::int8_t tag = -1) override;
    void StartAutoDownload();
    /// Also starts a group that is held back.
    void StartLimitDownload(std::int32_t tag);
    /// Puts these assets, separated by commas, and all that they need first.
    void ExternalDownload(const std::string& downStr, std::int8_t tag = -1);
    void OperateCurFSMap(FileStruct& fs, bool add) override;

    std::int32_t maxDownLoaderCount() const override;
    std::int8_t currentDownloadTag() const { return m_groups.currentDownloadTag; }
    const std::string& currentDownloadStr() const { return m_groups.currentDownloadStr; }
    void setCurrentDownloadStr(std::string names) { m_groups.currentDownloadStr = std::move(names); }
    const FileList& totalNeedDownload() const { return m_groups.totalNeedDownload; }
    const std::vector<Ref<DownloadGroup>>& allGroups() const { return m_groups.allGroups; }
    DownloadGroup* GetDownloadGroup(std::int32_t tag) const { return m_groups.Find(tag); }
    FileStruct* currentFS() const { return m_currentFS.get(); } ///< the last one asked for
    float GetSignalProgress() const;                            ///< of the files on their way, from 0 to 1
    float GetSignalSize() const;                                ///< their bytes

protected:
    void InitDownloadGroup() override;
    void RecalcInit() override;
    void OnDestroy() override;
    using AssetFileDownloadMultiQueue::CompleteHandler;
    void CompleteHandler(const Ref<FileStruct>& fs, const std::string& error) override;

private:
    DownloadGroups m_groups;
    Ref<FileStruct> m_currentFS;
};

} // namespace AssetManagement
