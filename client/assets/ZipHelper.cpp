/*
 * Packs one file into a zip archive and unpacks whole archives, from a path or from memory, with
 * libzip. Both ways of unpacking open an archive and hand it to the same loop, which makes the
 * folders and writes a file under a side name before moving it into place. Failures leave as
 * exceptions, whether they come from the library or the engine. An archive handle that goes out of
 * scope is discarded, so a new archive reaches the disk only through an explicit close.
 */
#include "client/assets/ZipHelper.h"

#include "engine/io/Files.h"
#include "engine/io/OrThrow.h"

#include <fstream>

#include <zip.h>

namespace
{
using Archive = std::unique_ptr<zip_t, decltype(&zip_discard)>;
using Entry = std::unique_ptr<zip_file_t, decltype(&zip_fclose)>;

constexpr int c_usualLevel = 5;
constexpr std::size_t c_pieceSize = 64 << 10;

[[noreturn]] void Fail(const std::string& what, const char* reason)
{
    throw std::runtime_error(what + ": " + reason);
}

Archive Open(const std::string& path, int flags)
{
    if (!Files::IsInReach(path, flags & ZIP_RDONLY ? Files::Access::Read : Files::Access::Write))
        Fail(path, "is no file of the game");
    int code = 0;
    Archive archive(zip_open(path.c_str(), flags, &code), zip_discard);
    if (archive)
        return archive;
    zip_error_t error;
    zip_error_init_with_code(&error, code);
    // Copied, because the text may belong to the error that the next line frees.
    const std::string reason = zip_error_strerror(&error);
    zip_error_fini(&error);
    Fail(path, reason.c_str());
}

/// The file appears under its name once all of it is there.
void Extract(zip_t* archive, zip_uint64_t index, const std::string& path)
{
    const Entry entry(zip_fopen_index(archive, index, 0), zip_fclose);
    if (!entry)
        Fail(path, zip_strerror(archive));
    const std::string beside = path + ".unzip";
    try
    {
        // Declared inside the try, so that an exception closes the file before the handler deletes
        // it.
        std::ofstream file(beside, std::ios::binary);
        std::vector<char> piece(c_pieceSize);
        zip_int64_t count;
        while ((count = zip_fread(entry.get(), piece.data(), piece.size())) > 0)
            file.write(piece.data(), count);
        // The loop ends on 0 at the end of the entry and on -1 after an error; only this check
        // tells them apart.
        if (count < 0)
            Fail(path, zip_file_strerror(entry.get()));
        // Closing flushes the last bytes, so the check comes after it. A write that failed earlier
        // shows here too, as the stream keeps its bad state.
        file.close();
        if (!file)
            Fail(path, "cannot be written");
        OrThrow(Files::Move(beside, path));
    }
    catch (...)
    {
        (void)Files::Delete(beside);
        throw;
    }
}

void ExtractAll(zip_t* archive, const std::string& strDirectory, const std::string& password, bool overWrite)
{
    const std::string folder = strDirectory.empty() ? "." : strDirectory;
    OrThrow(Files::CreateFolders(folder));
    // Has to come before the first entry is opened, as entries are opened without a password of
    // their own.
    if (!password.empty())
        zip_set_default_password(archive, password.c_str());
    const zip_int64_t count = zip_get_num_entries(archive, 0);
    for (zip_int64_t i = 0; i < count; ++i)
    {
        const auto index = static_cast<zip_uint64_t>(i);
        const char* name = zip_get_name(archive, index, 0);
        const Result<std::string> path = Files::Join(folder, name ? name : "");
        if (!path)
            continue;
        // Zip marks a folder by a slash at the end of its name; there is no content to extract.
        if (std::string_view(name).ends_with('/'))
        {
            OrThrow(Files::CreateFolders(*path));
            continue;
        }
        // An archive need not list a folder before the files in it, or at all.
        OrThrow(Files::CreateFoldersFor(*path));
        if (overWrite || !Files::Exists(*path))
            Extract(archive, index, *path);
    }
}
} // namespace

void ZipHelper::ZipFile(const std::string& fileToZip, const std::string& filePathInZip,
                        const std::string& zipedFile, int compressionLevel)
{
    if (!Files::Exists(fileToZip))
        throw std::runtime_error("file not exist: " + fileToZip);
    Archive archive = Open(zipedFile, ZIP_CREATE | ZIP_TRUNCATE);
    zip_source_t* source = zip_source_file(archive.get(), fileToZip.c_str(), 0, -1);
    const zip_int64_t index =
        source ? zip_file_add(archive.get(), filePathInZip.c_str(), source, ZIP_FL_ENC_UTF_8) : -1;
    if (index < 0)
    {
        // Adding hands the source to the archive only when it succeeds; until then it has to be
        // freed here. Null is allowed.
        zip_source_free(source);
        Fail(zipedFile, zip_strerror(archive.get()));
    }
    // The library takes level 0 for its own choice.
    const int method = compressionLevel > 0 ? ZIP_CM_DEFLATE : ZIP_CM_STORE;
    // The file is read during the close. If that fails the archive stays open, and its handle
    // discards it.
    if (zip_set_file_compression(archive.get(), static_cast<zip_uint64_t>(index), method,
                                 static_cast<zip_uint32_t>(compressionLevel)) != 0 ||
        zip_close(archive.get()) != 0)
        Fail(zipedFile, zip_strerror(archive.get()));
    (void)archive.release(); // closing has freed it
}

void ZipHelper::ZipFile(const std::string& fileToZip, const std::string& zipedFile)
{
    // Without a slash `rfind` gives `npos`, and adding 1 wraps to 0, which keeps the whole name.
    // For "a/b.txt" it gives 1, so the name starts at 2: "b.txt".
    ZipFile(fileToZip, fileToZip.substr(fileToZip.rfind('/') + 1), zipedFile, c_usualLevel);
}

void ZipHelper::UnZip(const std::string& zipedFile, const std::string& strDirectory,
                      const std::string& password, bool overWrite)
{
    ExtractAll(Open(zipedFile, ZIP_RDONLY).get(), strDirectory, password, overWrite);
}

void ZipHelper::UnZipBytes(ByteView zipedContent, const std::string& strDirectory,
                           const std::string& password, bool overWrite)
{
    zip_error_t error;
    zip_error_init(&error);
    // The 0 leaves the bytes with the caller: they are not copied, and must stay until unpacking
    // has ended.
    zip_source_t* source = zip_source_buffer_create(zipedContent.data(), zipedContent.size(), 0, &error);
    const Archive archive(source ? zip_open_from_source(source, ZIP_RDONLY, &error) : nullptr, zip_discard);
    const std::string reason = archive ? "" : zip_error_strerror(&error);
    zip_error_fini(&error);
    if (!archive)
    {
        // An opened archive owns its source; after a failed opening it is still ours.
        zip_source_free(source);
        Fail("archive", reason.c_str());
    }
    ExtractAll(archive.get(), strDirectory, password, overWrite);
}
