#pragma once

#include "client/assets/FileQueue.h"

namespace AssetManagement
{

/// The files with one tag, which are downloaded together.
class DownloadGroup : public Counted
{
    REGISTERED(DownloadGroup)

public:
    std::int8_t donwloadtag = 0;
    std::int32_t totalFileCount = 0;
    std::int32_t donwloadedFileCount = 0;
    std::int64_t totalBytes = 0;
    std::int64_t donwloadedBtyes = 0;
    bool downloadable = true; ///< its turn comes by itself

    bool isFinished() const { return donwloadedFileCount >= totalFileCount; }
};

/// What the game can do without at first, in groups that come one after the other.
class DownloadGroups
{
public:
    using FileList = FileQueue::FileList;

    FileList totalNeedDownload;
    std::vector<Ref<DownloadGroup>> allGroups; ///< by tag
    std::int8_t currentDownloadTag = -1;
    std::string currentDownloadStr; ///< the assets that were last put first

    void Init(FileList files);
    FileList CurrentFiles() const;
    DownloadGroup* Find(std::int32_t tag) const;
    /// The group whose turn it is; none when all are done or held back.
    DownloadGroup* Next() const;
    /// Notes that a file is there. True if that finishes its group.
    bool Finish(const Ref<FileQueue::FileStruct>& file);
    /// Moves what these assets still need to the front of the group, by default the current one, and gives it. Groups
    /// that have nothing left to wait for are finished.
    FileList PutFirst(const std::string& assetNames, std::int8_t& tag, std::vector<std::int8_t>& finished);

private:
    DownloadGroup& Make(std::int8_t tag, bool downloadable);
};

} // namespace AssetManagement
