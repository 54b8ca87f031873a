/*
 * Sorts optional files by tag into groups and keeps the counts that decide which group comes next.
 * Init builds the groups, Next picks one, CurrentFiles collects the files of currentDownloadTag,
 * and Finish books a completed file and takes it off totalNeedDownload. PutFirst moves missing
 * files to another group by changing the file objects themselves, so tags and group counts have to
 * change together. Next only returns a group; setting currentDownloadTag is left to the caller.
 */
#include "client/assets/DownloadGroups.h"

#include "client/assets/AssetLoaderOptions.h"
#include "client/assets/AssetManager.h"
#include "client/core/LocalPrefs.h"
#include "client/core/Split.h"
#include "engine/objects/Register.h"

#include <unordered_set>

using namespace AssetManagement;

REGISTER(DownloadGroup, Counted)
{
    c.Alias("AssetManagement::BackgroundDownloadQueue::DownloadGroup");
    c.Alias("AssetManagement::BackgroundDownloadMultiQueue::DownloadGroup");
    c.Constructor();
    c.Field<&DownloadGroup::donwloadtag>("donwloadtag", Marks::ReadWrite);
    c.Field<&DownloadGroup::totalFileCount>("totalFileCount", Marks::ReadWrite);
    c.Field<&DownloadGroup::donwloadedFileCount>("donwloadedFileCount", Marks::ReadWrite);
    c.Field<&DownloadGroup::totalBytes>("totalBytes", Marks::ReadWrite);
    c.Field<&DownloadGroup::donwloadedBtyes>("donwloadedBtyes", Marks::ReadWrite);
    c.Field<&DownloadGroup::downloadable>("downloadable", Marks::ReadWrite);
}

namespace
{
constexpr std::int8_t c_lastGroup = -1;
constexpr std::int8_t c_lastByItself = 100; ///< groups above wait until they are asked for
constexpr std::int8_t c_storedGroup = 127;  ///< scripts keep its assets in the preferences
constexpr std::int16_t c_first = 32767;

std::unordered_set<std::string> BundlesOf(const std::string& assetNames)
{
    AssetLoaderOptions& options = AssetManager::Instance()->options();
    std::unordered_set<std::string> bundles;
    for (const auto& name : Split(assetNames, ','))
    {
        const std::string bundle = options.GetAssetBundleName(std::string(name));
        // A bundle that is in the set already is not expanded again, even if it came in as a
        // dependency. The list of dependencies therefore has to be complete, not just one level
        // deep.
        if (bundle.empty() || !bundles.insert(bundle).second)
            continue;
        const std::vector<std::string> needed = options.GetAssetBundleDependence(bundle);
        bundles.insert(needed.begin(), needed.end());
    }
    return bundles;
}
} // namespace

void DownloadGroups::Init(FileList files)
{
    currentDownloadTag = -1;
    totalNeedDownload = std::move(files);
    allGroups.clear();
    for (const Ref<FileQueue::FileStruct>& file : totalNeedDownload)
    {
        DownloadGroup* group = Find(file->tag);
        // Tag 100 still starts by itself, 101 does not.
        if (!group)
            group = &Make(file->tag, file->tag <= c_lastByItself);
        group->totalBytes += file->size;
        ++group->totalFileCount;
    }
    // Next searches from the front, so this order makes lower tags come first.
    std::sort(allGroups.begin(), allGroups.end(),
              [](const auto& a, const auto& b) { return a->donwloadtag < b->donwloadtag; });
}

DownloadGroup& DownloadGroups::Make(std::int8_t tag, bool downloadable)
{
    // The returned reference stays valid when the vector grows, because the vector holds only
    // pointers to the groups.
    DownloadGroup& group = *allGroups.emplace_back(New<DownloadGroup>());
    group.donwloadtag = tag;
    group.downloadable = downloadable;
    return group;
}

DownloadGroups::FileList DownloadGroups::CurrentFiles() const
{
    FileList files;
    for (const Ref<FileQueue::FileStruct>& file : totalNeedDownload)
        if (file->tag == currentDownloadTag)
            files.push_back(file);
    return files;
}

DownloadGroup* DownloadGroups::Find(std::int32_t tag) const
{
    for (const Ref<DownloadGroup>& group : allGroups)
        if (group->donwloadtag == tag)
            return group.get();
    return nullptr;
}

DownloadGroup* DownloadGroups::Next() const
{
    // The group -1 sorts first but has its turn last: with -1, 1 and 2 unfinished, the order is 1,
    // 2, -1.
    for (const Ref<DownloadGroup>& group : allGroups)
        if (group->donwloadtag != c_lastGroup && group->downloadable && !group->isFinished())
            return group.get();
    DownloadGroup* last = Find(c_lastGroup);
    return last && !last->isFinished() ? last : nullptr;
}

bool DownloadGroups::Finish(const Ref<FileQueue::FileStruct>& file)
{
    // `file` must not be null. Its tag may have been changed by PutFirst since Init, and the group
    // that has it now is credited.
    DownloadGroup* group = Find(file->tag);
    // A file that is no longer in the list, for example one reported twice, changes no counts.
    if (std::erase(totalNeedDownload, file) == 0 || !group)
        return false;
    group->donwloadedBtyes += file->size;
    ++group->donwloadedFileCount;
    if (!group->isFinished())
        return false;
    // Clearing currentDownloadStr lets PutFirst accept the same names again, which it would
    // otherwise ignore as a repetition.
    if (currentDownloadTag == c_storedGroup)
    {
        LocalPrefs::SetString("DownloadTag127", "");
        currentDownloadStr.clear();
    }
    return true;
}

DownloadGroups::FileList DownloadGroups::PutFirst(const std::string& assetNames, std::int8_t& tag,
                                                  std::vector<std::int8_t>& finished)
{
    if (allGroups.empty() || assetNames == currentDownloadStr)
        return {};
    currentDownloadStr = assetNames;
    const std::unordered_set<std::string> bundles = BundlesOf(assetNames);
    // -1 stands for the current group; the caller gets the tag that was really used back through
    // the reference.
    if (tag == -1)
        tag = currentDownloadTag;
    DownloadGroup* group = Find(tag);
    if (!group)
        group = &Make(tag, true);

    FileList files;
    for (const Ref<FileQueue::FileStruct>& file : totalNeedDownload)
    {
        if (!bundles.contains(file->path))
            continue;
        if (DownloadGroup* before = Find(file->tag))
        {
            // Taking the file out can complete its old group without a download: with 2 of 3 files
            // done, moving the third leaves 2 of 2. The target group is not reported, since it
            // gets the file back below.
            before->totalBytes -= file->size;
            --before->totalFileCount;
            if (before != group && before->isFinished())
                finished.push_back(before->donwloadtag);
        }
        group->totalBytes += file->size;
        ++group->totalFileCount;
        file->tag = tag;
        // The queue sorts by falling priority, so the largest 16-bit number goes to the front.
        file->priority = c_first;
        files.push_back(file);
    }
    return files;
}
