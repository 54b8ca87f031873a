#pragma once

#include "client/assets/FileQueue.h"

namespace AssetManagement
{

/// Files with the same tag, which are downloaded together.
class DownloadGroup : public Counted
{
    REGISTERED(DownloadGroup)

public:
    std::int8_t donwloadtag = 0;
    std::int32_t totalFileCount = 0;
    std::int32_t donwloadedFileCount = 0;
    std::int64_t totalBytes = 0;
    std::int64_t donwloadedBtyes = 0;
    bool downloadable = true; ///< starts automatically

    bool isFinished() const { return donwloadedFileCount >= totalFileCount; }
};

/// Optional files of the game, in groups that are downloaded one after the other.
class DownloadGroups
{
public:
    using FileList = FileQueue::FileList;

    FileList totalNeedDownload;
    std::vector<Ref<DownloadGroup>> allGroups; ///< by tag
    std::int8_t currentDownloadTag = -1;
    std::string currentDownloadStr; ///< assets that were last put first

    void Init(FileList files);
    FileList CurrentFiles() const;
    DownloadGroup* Find(std::int32_t tag) const;
    /// Next group; null when all are complete or held back.
    DownloadGroup* Next() const;
    /// Notes that a file is complete. True when that completes its group.
    bool Finish(const Ref<FileQueue::FileStruct>& file);
    /// Moves the missing files of these assets to the front of a group, by default the current one, and
    /// returns them. Groups without further missing files are completed.
    FileList PutFirst(const std::string& assetNames, std::int8_t& tag, std::vector<std::int8_t>& finished);

private:
    DownloadGroup& Make(std::int8_t tag, bool downloadable);
};

} // namespace AssetManagement
