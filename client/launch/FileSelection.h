#pragma once

#include "client/core/XAssetsFiles.h"
#include "engine/io/Files.h"

#include <unordered_set>

/// Finds out which files of a list are missing or outdated here, and which of them a start cannot do without.
///
/// A copy counts as current when the stored file list says so. What the list cannot vouch for stands in a file of
/// its own and is compared by its digest: copies that a broken-off update may have replaced, and outdated ones that
/// stay until the new version is there.
///
/// One thread at a time; only `counter` may be read while `Run` is under way.
class FileSelection
{
public:
    using FileStruct = XAssetsFiles::FileStruct;
    using FileList = std::vector<Ref<FileStruct>>;

    // What it goes by.
    Ref<XAssetsFiles> files;        ///< as they should be
    Ref<XAssetsFiles> localFiles;   ///< as they were stored; may be none, as the next
    Ref<XAssetsFiles> buildinFiles; ///< shipped in the package
    std::int32_t downloadTag = -1;  ///< files with this tag are needed at once, unless it is -1
    std::string nativePatchName;

    /// Looks at every file.
    void Run();
    std::atomic<std::int32_t> counter = 0; ///< files looked at

    // What it found.
    FileList m_UpdateNeedDownload;                    ///< before the game starts
    FileList m_BackgroundNeedDownload;                ///< while it runs
    std::vector<std::string> m_UpdateNeedDeleteLocal; ///< paths of outdated copies that must go
    Ref<FileStruct> m_natcodeStruct; ///< the native code patch for this device, if there is one
    bool m_LaunchDllUpdate = false;  ///< it is among those needed before the start

    /// Before the downloads: notes what is about to change and deletes the outdated copies.
    Result<void> Begin();
    /// Once all that the start needs is there. There may be thousands.
    void DeleteLeftovers();
    /// Once the list is in force.
    void End();

private:
    void Look(const Ref<FileStruct>& entry);
    bool IsSaved(const std::string& path);
    void LookForLeftovers();
    bool HasArrived(const FileStruct& entry);
    void Need(const Ref<FileStruct>& entry, bool exists, const FileStruct* known);

    /// By folder. Listing them is far cheaper than asking for each file.
    std::unordered_map<std::string, std::vector<Files::Entry>> m_saved;
    std::unordered_set<std::string> m_stored; ///< paths that the stored list does not vouch for
    std::unordered_set<std::string> m_unsure; ///< the same with those that this update touches
    std::vector<std::string> m_outdated;      ///< paths of copies that stay until they are replaced
    std::vector<std::string> m_arrived;       ///< paths of files that only wait to be put in their places
    std::vector<std::string> m_leftovers;     ///< paths of what earlier lists and broken-off downloads left
};
