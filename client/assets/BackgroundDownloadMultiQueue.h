#pragma once

#include "client/assets/AssetFileDownloadMultiQueue.h"
#include "client/assets/InGroups.h"

namespace AssetManagement
{

/// Downloads optional files while the player plays: group by group, several files at a time.
class BackgroundDownloadMultiQueue : public InGroups<AssetFileDownloadMultiQueue>
{
    REGISTERED(BackgroundDownloadMultiQueue)

public:
    static BackgroundDownloadMultiQueue* Instance();

    Action<std::int8_t /*tag*/> onGroupComplete;

    AssetFileDownloadMultiQueue* SetFiles(FileList files) override;
    void OperateCurFSMap(FileStruct& fs, bool add) override;

    std::int32_t maxDownLoaderCount() const override;
    FileStruct* currentFS() const { return m_currentFS.get(); } ///< last requested file
    float GetSignalProgress() const;                            ///< of the current files, from 0 to 1
    float GetSignalSize() const;                                ///< in bytes

protected:
    void InitDownloadGroup() override;
    void OnDestroy() override;
    void OnGroupComplete(std::int8_t group) override { onGroupComplete.Raise(group); }
    using AssetFileDownloadMultiQueue::CompleteHandler;
    void CompleteHandler(const Ref<FileStruct>& fs, const std::string& error) override;

private:
    Ref<FileStruct> m_currentFS;
};

} // namespace AssetManagement
