#pragma once

#include "engine/io/Bytes.h"
#include "engine/io/Result.h"

#include <cstdint>
#include <string>
#include <vector>

/// Files and folders. Paths are UTF-8 with "/". Everything here may be called from any thread, except that
/// the roots are set once, before other threads start.
namespace Files
{

/// The folders that the program lives in, none with a "/" at its end.
struct Roots
{
    std::string programData; ///< the program's own data; its parent folder can be written
    std::string package;     ///< what is shipped with the program, also called the streaming assets
    std::string persistentData;
    std::string privateFolder; ///< where no other program may look
    std::string album;         ///< the device's pictures
};

const Roots& roots();
void SetRoots(Roots roots);

/// Sandbox: until other roots are set, only these folders and files can be reached, with the folder around the
/// program's data and the `others`. Scripts and lists that come from outside may name any path.
void KeepToRoots(std::vector<std::string> others);

/// Whether the program may touch the file, wherever ".." and links lead. All below keeps to it, with an error or, where
/// there is none, as if nothing were there.
bool IsInReach(const std::string& path);

Result<std::string> ReadBytes(const std::string& path);
Result<std::string> ReadText(const std::string& path); ///< without the byte-order mark, if there is one

/// Replaces the whole file or, when anything goes wrong, leaves it as it was. The folder must exist.
Result<void> Write(const std::string& path, ByteView content);

/// Adds the line and a line feed. Lines from several threads never mix.
Result<void> AppendLine(const std::string& path, std::string_view line);

/// Replaces `to` as a whole, as Write does.
Result<void> Copy(const std::string& from, const std::string& to);

/// Gives a file or folder another name on the same disk, in place of the file that has it.
Result<void> Move(const std::string& from, const std::string& to);

bool Exists(const std::string& path);       ///< a file, not a folder
bool FolderExists(const std::string& path); ///< a folder, not a file
Result<uint64_t> Size(const std::string& path);
Result<std::string> Md5(const std::string& path); ///< 32 lower-case hex digits

struct Entry
{
    std::string name;
    bool isFolder = false;
};
Result<std::vector<Entry>> List(const std::string& folder); ///< by name; what links point to is not a folder

Result<void> CreateFolders(const std::string& folder);  ///< with all its parents
Result<void> CreateFoldersFor(const std::string& file); ///< the folder that the file will lie in

Result<void> Delete(const std::string& path);     ///< a file; a missing one counts as deleted
Result<void> DeleteTree(const std::string& path); ///< read-only files too; links go, not what they point to

/// Joins a name that comes from outside to a folder. Refuses absolute names and those that lead out of the
/// folder or to the folder itself. Both kinds of slashes separate.
Result<std::string> Join(const std::string& folder, std::string_view outsideName);

} // namespace Files
