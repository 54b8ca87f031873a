/*
 * Compares the wanted file list with the saved copies, the stored list and the package, and sorts
 * the files into those to download, to delete and to leave alone. Run comes first and fills the
 * lists, Begin changes the disk before the downloads, and End closes the update. They are tied
 * together by unsure.json: Begin notes the paths there before it touches their copies, and End
 * cuts the file down to outdated copies that stay. After a broken-off update the next Run
 * therefore compares those paths by digest, whatever the stored list says.
 */
#include "client/launch/FileSelection.h"

#include "client/core/AssetDefine.h"
#include "client/core/TrustedFiles.h"
#include "client/core/XUtility.h"
#include "client/launch/LaunchUpdate.h"
#include "engine/assets/JsonRecord.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"

using AssetManagement::AssetDefine;
using FileOptions = XAssetsFiles::FileOptions;

namespace
{
constexpr std::string_view c_tempEnding =
    ".temp"; ///< of downloads under way; repeated ones have a digit behind

std::string UnsurePath()
{
    return AssetDefine::ExternalSDCardsPath() + "unsure.json";
}

std::string CopyOf(const std::string& path)
{
    return AssetDefine::ExternalSDCardsPath() + path;
}

/// A list may have named any file.
Result<void> DeleteCopy(const std::string& path)
{
    const Files::Privilege own;
    return Files::Delete(CopyOf(path));
}

// No list counts as an empty one. The entry still belongs to the list, so the pointer must not
// outlive it.
const XAssetsFiles::FileStruct* Find(const Ref<XAssetsFiles>& list, const std::string& path)
{
    if (!list)
        return nullptr;
    const auto found = list->allFilesMap().find(path);
    return found == list->allFilesMap().end() ? nullptr : found->second.get();
}

Result<void> Store(std::vector<std::string> unsure)
{
    const Files::Privilege own;
    const std::string path = UnsurePath();
    // No file stands for an empty list, which is also how Run takes one that it cannot read.
    if (unsure.empty())
        return Files::Delete(path);
    if (const Result<void> made = Files::CreateFoldersFor(path); !made)
        return made;
    return Files::Write(path, ToJson(unsure));
}
} // namespace

void FileSelection::Run()
{
    if (const Result<std::string> text = Files::ReadText(UnsurePath()))
        if (Result<std::vector<std::string>> unsure = FromJson<std::vector<std::string>>(*text))
            m_stored.insert(unsure->begin(), unsure->end());
    // Both sets start out equal, so Begin can tell from a difference whether there is anything to
    // write.
    m_unsure = m_stored;
    for (const Ref<FileStruct>& entry : files->p_AllFiles)
    {
        if (!IsOwnRecord(entry->path))
            Look(entry);
        // Skipped records count too, so the counter ends at the length of the list. Relaxed order
        // is enough, as no other data is read on the strength of it.
        counter.fetch_add(1, std::memory_order_relaxed);
    }
    // Has to follow the loop: it spares the complete downloads that Look has put into m_arrived,
    // which Begin still has to move.
    LookForLeftovers();
}

/// Only what a list has named, or a download has: scripts keep files of their own here.
void FileSelection::LookForLeftovers()
{
    const auto look = [this](const std::string& path)
    {
        if (!Find(files, path) && !IsOwnRecord(path) && IsSaved(path))
            m_leftovers.push_back(path);
    };
    // An update that was broken off and then withdrawn, or that ended before it could clean up.
    std::ranges::for_each(m_stored, look);
    if (localFiles && localFiles != files)
        for (const Ref<FileStruct>& entry : localFiles->p_AllFiles)
            look(entry->path);
    // Comes after the calls of look, since IsSaved may add folders to m_saved, which must not
    // happen while this loop goes through it.
    for (const auto& [folder, copies] : m_saved)
        for (const Files::Entry& copy : copies)
        {
            const std::size_t end = copy.name.rfind(c_tempEnding);
            // Allows one character behind the ending: "a.temp" and "a.temp3" are taken, "a.temp12"
            // is not.
            if (end == std::string::npos || copy.name.size() > end + c_tempEnding.size() + 1)
                continue;
            const std::string path = folder + copy.name.substr(0, end);
            if ((Find(files, path) || Find(localFiles, path) || m_stored.contains(path)) &&
                std::ranges::find(m_arrived, path) == m_arrived.end())
                m_leftovers.push_back(folder + copy.name);
        }
}

/// A start that was broken off had all of it, but not yet in its place.
bool FileSelection::HasArrived(const FileStruct& entry)
{
    const std::string temp = entry.path + std::string(c_tempEnding);
    // The listing is asked first, which spares reading files that are not there.
    if (!IsSaved(temp) || Files::Md5(CopyOf(temp)).ValueOr({}) != entry.md5)
        return false;
    m_arrived.push_back(entry.path);
    // Begin will move the file over whatever copy is there, so the path has to be noted before.
    m_unsure.insert(entry.path);
    return true;
}

bool FileSelection::IsSaved(const std::string& path)
{
    // "a/b/c.ab" splits into "a/b/" and "c.ab". Without a slash, npos + 1 is 0: the folder is
    // empty and the name is the whole path.
    const std::size_t name = path.rfind('/') + 1;
    const auto [folder, isNew] = m_saved.try_emplace(path.substr(0, name));
    std::vector<Files::Entry>& copies = folder->second;
    if (isNew)
    {
        // A folder that cannot be listed is kept as an empty one and not tried again.
        copies = Files::List(CopyOf(folder->first)).ValueOr({});
        std::erase_if(copies, [](const Files::Entry& entry) { return entry.isFolder; });
    }
    // Needs the entries in order of their names. Nothing here sorts them, so this relies on the
    // order in which Files::List returns them.
    return std::ranges::binary_search(copies, std::string_view(path).substr(name), {}, &Files::Entry::name);
}

void FileSelection::Look(const Ref<FileStruct>& entry)
{
    const std::string& path = entry->path;
    if (path.starts_with(nativePatchName))
        m_natcodeStruct = entry;

    const bool exists = IsSaved(path);
    const FileStruct* local =
        localFiles == files ? entry.get() : Find(localFiles, path); // most often the same
    if (exists)
    {
        // Scripts are looked at each time: a damaged copy would stop every start.
        const bool isListed = local && local->md5 == entry->md5 && !m_unsure.contains(path);
        // The one case accepted without reading the file: a bundle without scripts whose digest is
        // the same in both lists. All other copies are read in full.
        if (isListed && !entry->Has(FileOptions::LUA) && path.ends_with(c_bundleEnding))
            return;
        // Noted even if the digest turns out right, because the stored list does not vouch for
        // this version until the new one is in force.
        if (!isListed)
            m_unsure.insert(path);
        if (Files::Md5(CopyOf(path)).ValueOr({}) == entry->md5)
            return;
        m_unsure.insert(path);
    }

    const FileStruct* buildin = Find(buildinFiles, path);
    // The package already has the wanted version, so nothing is downloaded.
    if (entry->Has(FileOptions::BUILDING) && buildin && buildin->md5 == entry->md5)
    {
        // A saved copy comes before the shipped one.
        if (exists)
            m_UpdateNeedDeleteLocal.push_back(path);
        return;
    }
    if (HasArrived(*entry))
        return;
    // Outdated scripts stay until their new version arrives; other outdated copies are deleted by
    // Begin before the downloads.
    if (exists)
        (entry->Has(FileOptions::LUA) ? m_outdated : m_UpdateNeedDeleteLocal).push_back(path);
    Need(entry, exists, local ? local : buildin);
}

void FileSelection::Need(const Ref<FileStruct>& entry, bool exists, const FileStruct* known)
{
    // With -1 no file counts as tagged, not even one whose own tag is -1.
    const bool hasTag = downloadTag != -1 && entry->tag == downloadTag;
    if (!hasTag && !entry->Has(FileOptions::LAUNCHDOWNLOAD))
        return m_BackgroundNeedDownload.push_back(entry);
    if (entry->Has(FileOptions::DLL))
    {
        // The others are for devices of another kind.
        if (!entry->path.starts_with(nativePatchName))
            return;
        m_LaunchDllUpdate = true;
    }
    m_UpdateNeedDownload.push_back(entry);
    LaunchUpdate::RecordLogger(
        Format("{0} -> name={1}  size={2} tag={3} exist={4} isBuilding={5} smd5={6} lmd5={7}",
               hasTag ? "tagDownload                  " : "LaunchDownload                ", entry->path,
               XUtility::FormatBytes(std::int64_t(entry->size)), entry->tag, exists,
               entry->Has(FileOptions::BUILDING), entry->md5, known ? known->md5 : ""));
}

Result<void> FileSelection::Begin()
{
    for (const Ref<FileStruct>& entry : m_UpdateNeedDownload)
        m_unsure.insert(entry->path);
    // Taken before the leftovers are added: failing to note a file that will change stops the
    // update, failing to note a mere leftover does not.
    const bool isNeeded = m_unsure != m_stored;
    m_unsure.insert(m_leftovers.begin(), m_leftovers.end());
    if (m_unsure != m_stored) // a full disk does not keep anyone from playing what is all there
        if (const Result<void> stored = Store({m_unsure.begin(), m_unsure.end()}); !stored && isNeeded)
            return stored;
    for (const std::string& path : m_UpdateNeedDeleteLocal)
        if (const Result<void> deleted = DeleteCopy(path); !deleted)
        {
            Log::Warning(deleted.error());
            // End then keeps the path in unsure.json, unless a download has replaced the copy.
            m_outdated.push_back(path);
        }
    for (const std::string& path : m_arrived)
    {
        const Files::Privilege own;
        if (const Result<void> moved = Files::Move(CopyOf(path) + std::string(c_tempEnding), CopyOf(path));
            !moved)
            return moved;
    }
    return {};
}

void FileSelection::DeleteLeftovers()
{
    // Empties the list first, so the call in End does nothing if the leftovers have been dealt
    // with before.
    for (const std::string& path : std::exchange(m_leftovers, {}))
        if (const Result<void> deleted = DeleteCopy(path); !deleted)
            Log::Warning(deleted.error());
}

// Takes the needed downloads as done without looking, so they must be in place by now. If "a" and
// "b" were outdated and only "b" was among them, unsure.json keeps "a".
void FileSelection::End()
{
    std::unordered_set<std::string> replaced;
    for (const Ref<FileStruct>& entry : m_UpdateNeedDownload)
        replaced.insert(entry->path);
    std::erase_if(m_outdated, [&](const std::string& path) { return replaced.contains(path); });
    DeleteLeftovers();
    if (const Result<void> stored = Store(m_outdated); !stored)
        Log::Warning(stored.error()); // then more is compared than is needed
}
