#include "engine/io/Files.h"

#include "engine/io/Digest.h"
#include "engine/io/Threads.h"
#include "engine/io/Utf8.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <memory>
#include <mutex>

#include <dirent.h>
#include <fnmatch.h>

namespace fs = std::filesystem;

namespace
{

struct Close
{
    void operator()(std::FILE* file) const { std::fclose(file); }
};
using File = std::unique_ptr<std::FILE, Close>;

Failure Reason(const char* what, const std::string& path, std::error_code why)
{
    return {std::string(what) + " " + path + ": " + why.message()};
}

Failure LastReason(const char* what, const std::string& path)
{
    return Reason(what, path, {errno, std::generic_category()});
}

/// What is out of reach has the reason that the system gives for others' files.
File Open(const std::string& path, const char* mode, Files::Access access)
{
    if (Files::IsInReach(path, access))
        return File(std::fopen(path.c_str(), mode));
    errno = EACCES;
    return nullptr;
}

std::error_code Denied(bool isAllowed)
{
    return isAllowed ? std::error_code() : std::make_error_code(std::errc::permission_denied);
}
std::error_code CheckReach(const std::string& path, Files::Access access = Files::Access::Read)
{
    return Denied(Files::IsInReach(path, access));
}

/// Calls `use` with each piece of the file.
template <class Use>
Result<void> ReadPieces(const std::string& path, std::size_t pieceSize, Use use)
{
    File file = Open(path, "rb", Files::Access::Read);
    if (!file)
        return LastReason("Cannot read", path);
    std::setvbuf(file.get(), nullptr, _IONBF, 0);
    std::string piece(pieceSize, '\0');
    while (std::size_t count = std::fread(piece.data(), 1, piece.size(), file.get()))
        use(std::string_view(piece.data(), count));
    if (std::ferror(file.get()))
        return LastReason("Cannot read", path);
    return {};
}

bool WriteAll(File file, ByteView content)
{
    bool written = content.empty() || std::fwrite(content.data(), content.size(), 1, file.get()) == 1;
    // A full disk may show only here.
    return std::fclose(file.release()) == 0 && written;
}

/// Each thread fills its own file beside, so that two may write the same one; the later rename wins.
std::string Beside(const std::string& path)
{
    return path + ".~" + std::to_string(Threads::Number());
}

Result<void> MoveIntoPlace(const std::string& beside, const std::string& path)
{
    std::error_code error;
    fs::rename(beside, path, error);
    if (!error)
        return {};
    Failure failure = Reason("Cannot write", path, error);
    fs::remove(beside, error);
    return failure;
}

Files::Roots s_roots;
std::vector<fs::path> s_reach; ///< without links; none while all is in reach
std::vector<Files::Protection> s_protections;
thread_local int s_privileges = 0;

fs::path WithoutLinks(const std::string& path)
{
    return fs::weakly_canonical(fs::absolute(path));
}

bool IsWithin(const fs::path& path, const fs::path& folder)
{
    return std::ranges::mismatch(path, folder).in2 == folder.end();
}

/// Of a path without links: whether it is a place that the program was given, or a folder around one. It does not start
/// again when something else is there.
bool HoldsPlace(const fs::path& path)
{
    return std::ranges::any_of(s_reach, [&](const fs::path& place) { return IsWithin(place, path); });
}

/// Of a path without links.
Files::Access AccessTo(const fs::path& path)
{
    std::string_view whole = path.native();
    if (whole.ends_with('/'))
        whole.remove_suffix(1);
    for (const Files::Protection& protection : s_protections)
    {
        const std::string& folder = protection.folder;
        if (!whole.starts_with(folder) || (whole.size() > folder.size() && whole[folder.size()] != '/'))
            continue;
        const std::string below(whole.substr(std::min(folder.size() + 1, whole.size())));
        if (fnmatch(protection.pattern.c_str(), below.c_str(), FNM_EXTMATCH | FNM_LEADING_DIR) == 0)
            return protection.access;
    }
    return Files::Access::Write;
}

/// Whether `isAllowed` holds for the path and, in a folder, for all that is there.
template <class Check>
bool AllowsTree(const std::string& path, Check isAllowed)
{
    if (s_privileges > 0 || s_protections.empty())
        return true;
    std::error_code error;
    const fs::path whole = fs::weakly_canonical(fs::absolute(path, error), error);
    if (error || !isAllowed(whole, fs::path()))
        return false;
    if (fs::symlink_status(path, error).type() != fs::file_type::directory)
        return true;
    for (fs::recursive_directory_iterator it(whole, error), end; !error && it != end; it.increment(error))
        if (!isAllowed(it->path(), it->path().lexically_relative(whole)))
            return false;
    return !error;
}

} // namespace

namespace Files
{

const Roots& roots()
{
    return s_roots;
}

void SetRoots(Roots roots)
{
    for (std::string* root :
         {&roots.programData, &roots.package, &roots.persistentData, &roots.privateFolder, &roots.album})
        while (root->ends_with('/'))
            root->pop_back();
    s_roots = std::move(roots);
    s_reach.clear();
    s_protections.clear();
}

void KeepToRoots(std::vector<std::string> others, std::vector<Protection> protections)
{
    const Roots& own = s_roots;
    const std::string data = fs::path(own.programData).parent_path();
    for (const std::string& place :
         {data, own.programData, own.package, own.persistentData, own.privateFolder, own.album})
        others.push_back(place);
    std::erase(others, "");
    for (const std::string& place : others)
        s_reach.push_back(WithoutLinks(place));
    for (Protection& protection : protections)
    {
        protection.folder = WithoutLinks(protection.folder);
        if (protection.folder.ends_with('/'))
            protection.folder.pop_back();
    }
    // The package may lie in the storage folder, or the other way round.
    std::ranges::stable_sort(protections, std::ranges::greater(),
                             [](const Protection& protection) { return protection.folder.size(); });
    s_protections = std::move(protections);
}

Privilege::Privilege()
{
    ++s_privileges;
}
Privilege::~Privilege()
{
    --s_privileges;
}

bool IsInReach(const std::string& path, Access access)
{
    if (s_reach.empty())
        return true;
    if (path.find('\0') != std::string::npos) // where the system stops reading
        return false;
    std::error_code error;
    const fs::path real = fs::weakly_canonical(fs::absolute(path, error), error);
    // A link whose end is missing stays in the path, and writing would make that end.
    return !error && !fs::is_symlink(real, error) &&
           std::ranges::any_of(s_reach, [&](const fs::path& place) { return IsWithin(real, place); }) &&
           (access == Access::Read || s_privileges > 0 ||
            (AccessTo(real) >= access && (access != Access::Delete || !HoldsPlace(real))));
}

bool MayMove(const std::string& from, const std::string& to)
{
    if (!IsInReach(from, Access::Delete) || !IsInReach(to, Access::Write))
        return false;
    std::error_code error;
    const fs::path target = fs::weakly_canonical(fs::absolute(to, error), error);
    return !error && AllowsTree(from,
                                [&](const fs::path& file, const fs::path& below)
                                {
                                    return AccessTo(file) == Access::Write &&
                                           AccessTo(below.empty() ? target : target / below) == Access::Write;
                                });
}

Result<std::string> ReadBytes(const std::string& path)
{
    std::error_code error;
    uintmax_t size = fs::file_size(path, error);
    std::string content;
    if (!error)
        content.reserve(size);
    Result<void> read = ReadPieces(path, 1 << 16, [&](std::string_view piece) { content += piece; });
    if (!read)
        return Failure{read.error()};
    return content;
}

Result<std::string> ReadText(const std::string& path)
{
    Result<std::string> text = ReadBytes(path);
    if (text)
        text->erase(0, text->size() - Utf8::WithoutMark(*text).size());
    return text;
}

Result<void> Write(const std::string& path, ByteView content)
{
    std::string beside = Beside(path);
    if (std::error_code error = CheckReach(path, Access::Write))
        return Reason("Cannot write", path, error);
    File file(std::fopen(beside.c_str(), "wb"));
    if (!file)
        return LastReason("Cannot write", path);
    if (WriteAll(std::move(file), content))
        return MoveIntoPlace(beside, path);
    Failure failure = LastReason("Cannot write", path);
    std::remove(beside.c_str());
    return failure;
}

Result<void> AppendLine(const std::string& path, std::string_view line)
{
    static std::mutex s_mutex;
    std::string whole(line);
    whole += '\n';

    std::lock_guard lock(s_mutex);
    File file = Open(path, "ab", Access::Write);
    if (!file)
        return LastReason("Cannot write", path);
    std::error_code error;
    uintmax_t before = fs::file_size(path, error);
    if (WriteAll(std::move(file), whole))
        return {};
    Failure failure = LastReason("Cannot write", path);
    if (!error)
        fs::resize_file(path, before, error); // half a line would run into the next one
    return failure;
}

Result<void> Copy(const std::string& from, const std::string& to)
{
    std::string beside = Beside(to);
    std::error_code error = Denied(IsInReach(from) && IsInReach(to, Access::Write));
    if (!error && fs::copy_file(from, beside, fs::copy_options::overwrite_existing, error))
        return MoveIntoPlace(beside, to);
    Failure failure = Reason("Cannot copy", from + " to " + to, error);
    if (IsInReach(to, Access::Write))
        fs::remove(beside, error);
    return failure;
}

Result<void> Move(const std::string& from, const std::string& to)
{
    std::error_code error = Denied(MayMove(from, to));
    if (!error)
        fs::rename(from, to, error);
    if (error)
        return Reason("Cannot move", from + " to " + to, error);
    return {};
}

bool Exists(const std::string& path)
{
    std::error_code error;
    fs::file_status status = fs::status(path, error);
    return fs::exists(status) && !fs::is_directory(status) && IsInReach(path);
}

bool FolderExists(const std::string& path)
{
    std::error_code error;
    return fs::is_directory(path, error) && IsInReach(path);
}

Result<std::uint64_t> Size(const std::string& path)
{
    std::error_code error = CheckReach(path);
    uintmax_t size = error ? 0 : fs::file_size(path, error);
    if (error)
        return Reason("Cannot read", path, error);
    return std::uint64_t(size);
}

Result<std::string> Md5(const std::string& path)
{
    ::Md5 digest;
    Result<void> read = ReadPieces(path, 1 << 16, [&](std::string_view piece) { digest.Add(piece); });
    if (!read)
        return Failure{read.error()};
    return digest.Hex();
}

Result<std::vector<Entry>> List(const std::string& folder)
{
    if (const std::error_code error = CheckReach(folder))
        return Reason("Cannot list", folder, error);
    // The standard library would build a path for each entry, which takes longer than the listing.
    const std::unique_ptr<DIR, int (*)(DIR*)> listing(opendir(folder.c_str()), &closedir);
    if (!listing)
        return LastReason("Cannot list", folder);
    std::vector<Entry> entries;
    errno = 0;
    while (const dirent* entry = readdir(listing.get()))
    {
        const std::string_view name = entry->d_name;
        if (name == "." || name == "..")
            continue;
        std::error_code ignored;
        const bool isFolder = entry->d_type == DT_UNKNOWN // on a few file systems
                                  ? fs::is_directory(fs::symlink_status(fs::path(folder) / name, ignored))
                                  : entry->d_type == DT_DIR;
        entries.push_back({std::string(name), isFolder});
        errno = 0;
    }
    if (errno != 0)
        return LastReason("Cannot list", folder);
    std::ranges::sort(entries, {}, &Entry::name);
    return entries;
}

Result<void> CreateFolders(const std::string& folder)
{
    std::error_code error = CheckReach(folder, Access::Write);
    if (!error)
        fs::create_directories(folder, error);
    if (error)
        return Reason("Cannot create", folder, error);
    return {};
}

Result<void> CreateFoldersFor(const std::string& file)
{
    std::string folder = fs::path(file).parent_path().string();
    return CreateFolders(folder.empty() ? "." : folder);
}

Result<void> Delete(const std::string& path)
{
    std::error_code error;
    if (FolderExists(path) && !fs::is_symlink(path, error))
        return Failure{"Cannot delete " + path + ": it is a folder"};
    error = CheckReach(path, Access::Delete);
    if (!error)
        fs::remove(path, error);
    if (error)
        return Reason("Cannot delete", path, error);
    return {};
}

Result<void> DeleteTree(const std::string& path)
{
    std::error_code error = CheckReach(path, Access::Delete);
    const auto mayDelete = [](const fs::path& file, const fs::path&)
    { return AccessTo(file) >= Access::Delete; };
    if (!error)
        error = Denied(AllowsTree(path, mayDelete));
    if (error)
        return Reason("Cannot delete", path, error);
    fs::remove_all(path, error);
    if (error == std::errc::permission_denied)
    {
        // Folders that refuse changes keep their files; open them and try again.
        std::error_code ignored;
        auto open = [&](const fs::path& folder)
        { fs::permissions(folder, fs::perms::owner_all, fs::perm_options::add, ignored); };
        if (fs::symlink_status(path, ignored).type() == fs::file_type::directory)
            open(path);
        for (fs::recursive_directory_iterator it(path, ignored), end; it != end; it.increment(ignored))
            if (it->symlink_status(ignored).type() == fs::file_type::directory)
                open(it->path());
        fs::remove_all(path, error);
    }
    if (error)
        return Reason("Cannot delete", path, error);
    return {};
}

Result<std::string> Join(const std::string& folder, std::string_view outsideName)
{
    auto refuse = [&] { return Failure{"Not a name inside the folder: " + std::string(outsideName)}; };
    auto isSlash = [](char c) { return c == '/' || c == '\\'; };
    bool hasDrive = outsideName.size() > 1 && outsideName[1] == ':';
    if (outsideName.empty() || isSlash(outsideName[0]) || hasDrive ||
        outsideName.find('\0') != std::string_view::npos)
        return refuse();

    std::vector<std::string_view> parts;
    for (std::size_t start = 0; start <= outsideName.size();)
    {
        std::size_t end = std::min(outsideName.find_first_of("/\\", start), outsideName.size());
        std::string_view part = outsideName.substr(start, end - start);
        start = end + 1;
        if (part == "..")
        {
            if (parts.empty())
                return refuse();
            parts.pop_back();
        }
        else if (!part.empty() && part != ".")
            parts.push_back(part);
    }
    if (parts.empty())
        return refuse();

    std::string path = folder;
    for (std::string_view part : parts)
    {
        if (!path.empty() && !path.ends_with('/'))
            path += '/';
        path += part;
    }
    return path;
}

} // namespace Files
