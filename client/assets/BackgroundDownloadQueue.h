#pragma once

#include "client/assets/AssetFileDownloadQueue.h"
#include "client/assets/InGroups.h"

namespace AssetManagement
{

/// Downloads optional files while the player plays: group by group, one file at a time.
class BackgroundDownloadQueue : public InGroups<AssetFileDownloadQueue>
{
    REGISTERED(BackgroundDownloadQueue)

public:
    static BackgroundDownloadQueue* Instance();

    AssetFileDownloadQueue* SetFiles(FileList files) override;

    const FileList& totalFiles() const override { return m_totalFiles; }
    float GetSignalProgress() const; ///< of the current file, from 0 to 1
    float GetSignalSize() const;     ///< in bytes

protected:
    void CompleteHandler(bool right) override;

private:
    FileList m_totalFiles;
};

} // namespace AssetManagement
