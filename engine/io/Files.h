#pragma once

#include "engine/io/Bytes.h"
#include "engine/io/Result.h"

#include <cstdint>
#include <string>
#include <vector>

/// Files and folders. Paths are UTF-8 with "/". All functions may be called from any thread, except that
/// the roots are set once, before other threads start.
namespace Files
{

/// Folders that the program uses, without a "/" at the end.
struct Roots
{
    std::string programData; ///< the program's own data; its parent folder is writable
    std::string package;     ///< what is shipped with the program, also called the streaming assets
    std::string persistentData;
    std::string privateFolder; ///< not readable by other programs
    std::string album;         ///< the phone's photo album
};

const Roots& roots();
void SetRoots(Roots roots);

/// Permissions of a file, each with those before it.
enum class Access : std::uint8_t
{
    Read,
    Delete,
    Write
};

/// Limits what scripts may do with some files, such as those that the program trusts at its next start.
struct Protection
{
    std::string folder;
    /// Of the path below the folder, as in a shell; `*` also stands for "/". What lies below a match is protected too, so
    /// that no folder can take its place.
    std::string pattern;
    Access access = Access::Read;
};

/// Sandbox: until other roots are set, only these folders and files can be reached, with the folder around the
/// program's data and the `others`. Scripts and lists that come from outside may name any path. Of the protections that
/// match a file, the innermost folder's first one counts.
void KeepToRoots(std::vector<std::string> others, std::vector<Protection> protections = {});

/// While it lives, its thread may change protected files. For the program's own work, never around a call of scripts.
class Privilege
{
public:
    Privilege();
    ~Privilege();
    Privilege(const Privilege&) = delete;
};

/// Whether the sandbox allows it, after all ".." and links. The functions below keep to it: they return an error or,
/// where there is none, act as if nothing were there.
bool IsInReach(const std::string& path, Access access = Access::Read);
/// For a folder, everything in it counts, at both places.
bool MayMove(const std::string& from, const std::string& to);

Result<std::string> ReadBytes(const std::string& path);
Result<std::string> ReadText(const std::string& path); ///< without the byte-order mark, if there is one

/// Replaces the whole file, or leaves it unchanged on an error. The folder must exist.
Result<void> Write(const std::string& path, ByteView content);

/// Appends the line and a line feed. Lines from several threads never mix.
Result<void> AppendLine(const std::string& path, std::string_view line);

/// Replaces `to` as a whole, like `Write`.
Result<void> Copy(const std::string& from, const std::string& to);

/// Renames a file or folder on the same disk and replaces a file of that name.
Result<void> Move(const std::string& from, const std::string& to);

bool Exists(const std::string& path);       ///< true for files only
bool FolderExists(const std::string& path); ///< true for folders only
Result<std::uint64_t> Size(const std::string& path);
Result<std::string> Md5(const std::string& path); ///< 32 lower-case hex digits

struct Entry
{
    std::string name;
    bool isFolder = false;
};
Result<std::vector<Entry>> List(const std::string& folder); ///< by name; links to folders count as files

Result<void> CreateFolders(const std::string& folder);  ///< with all its parents
Result<void> CreateFoldersFor(const std::string& file); ///< the folder of the file, with all its parents

Result<void> Delete(const std::string& path);     ///< a missing file counts as deleted
Result<void> DeleteTree(const std::string& path); ///< read-only files too; links, but not their targets

/// Appends a name that comes from outside to a folder. Refuses absolute names and those that lead out of the
/// folder or to the folder itself. Both kinds of slashes separate.
Result<std::string> Join(const std::string& folder, std::string_view outsideName);

} // namespace Files
