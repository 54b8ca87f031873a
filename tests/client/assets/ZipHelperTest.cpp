/*
 * Packs and unpacks archives in a scratch folder and looks at the files that result. Archives come
 * either from ZipHelper itself or from Pack, which uses libzip directly and so can make entries
 * with folders, passwords and unusual paths. Failures are expected as exceptions, and after each
 * the earlier files must be unchanged.
 */
#include "client/assets/ZipHelper.h"

#include "engine/io/Files.h"
#include "tests/support/ScratchFolder.h"

#include <gtest/gtest.h>
#include <zip.h>

namespace
{
class ZipHelperTest : public testing::Test
{
protected:
    struct Item
    {
        std::string name; ///< of a folder when it ends in "/"
        std::string content;
    };

    std::string Write(const std::string& name, const std::string& content)
    {
        EXPECT_TRUE(Files::Write(folder / name, content));
        return folder / name;
    }
    // The substitute text tells a file that can't be read from an empty one.
    std::string Read(const std::string& name) { return Files::ReadBytes(folder / name).ValueOr("(missing)"); }
    std::string Pack(const std::vector<Item>& items, const char* password = nullptr)
    {
        const std::string path = folder / "packed.zip";
        // Truncating starts an empty archive at the same path, so a second call in a test replaces
        // the first archive.
        zip_t* archive = zip_open(path.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
        for (const Item& item : items)
        {
            if (item.name.ends_with('/'))
            {
                zip_dir_add(archive, item.name.c_str(), 0);
                continue;
            }
            // libzip keeps a pointer to the content and reads it only in zip_close, so the items
            // must live until then. The last argument, 0, leaves the memory with its owner.
            zip_source_t* source = zip_source_buffer(archive, item.content.data(), item.content.size(), 0);
            const zip_int64_t index = zip_file_add(archive, item.name.c_str(), source, 0);
            if (password)
                zip_file_set_encryption(archive, zip_uint64_t(index), ZIP_EM_AES_256, password);
        }
        EXPECT_EQ(zip_close(archive), 0);
        return path;
    }

    ScratchFolder folder;
};

TEST_F(ZipHelperTest, WhatIsPackedComesBackUnderItsName)
{
    const std::string content(300'000, 'x');
    const std::string file = Write("map.bytes", content);
    for (int level : {0, 1, 9})
    {
        // An older file stands where the archive goes, so packing must replace it rather than add
        // to it.
        const std::string archive = Write("a.zip", "an older file"), out = folder / std::to_string(level);
        ZipHelper::ZipFile(file, "deep/er/b", archive, level);
        // Level 0 stores the 300'000 bytes as they are, and the headers make the archive larger
        // than the file. Any other level shrinks a run of one letter.
        EXPECT_EQ(*Files::Size(archive) < content.size(), level > 0);
        ZipHelper::UnZip(archive, out, "", false);
        EXPECT_EQ(Read(std::to_string(level) + "/deep/er/b"), content);
    }
    // Without a name for the entry, the file's own name without its folder is used.
    ZipHelper::ZipFile(file, folder / "b.zip");
    ZipHelper::UnZipBytes(*Files::ReadBytes(folder / "b.zip"), folder / "out/", "", false);
    EXPECT_EQ(Read("out/map.bytes"), content);
}

TEST_F(ZipHelperTest, UnpacksFoldersAndReplacesOnlyWhenTold)
{
    const std::string archive = Pack({{"top", "new"}, {"empty/", ""}, {"sub/file", "content"}});
    ASSERT_TRUE(Files::CreateFolders(folder / "out"));
    Write("out/top", "old");
    // The last argument decides about existing files only: the old one stays, while the other
    // entries of the archive are still unpacked.
    ZipHelper::UnZip(archive, folder / "out", "", false);
    EXPECT_EQ(Read("out/top"), "old");
    EXPECT_EQ(Read("out/sub/file"), "content");
    EXPECT_TRUE(Files::FolderExists(folder / "out/empty"));
    ZipHelper::UnZip(archive, folder / "out", "", true);
    EXPECT_EQ(Read("out/top"), "new");
}

TEST_F(ZipHelperTest, NothingLandsOutsideTheFolder)
{
    const std::string absolute = folder / "absolute";
    // The paths that lead out all end within the scratch folder, where a stray file would raise
    // the count below. They must be passed over without an exception, as the last entry is still
    // expected. Its path goes up as well but stays inside: "a/../stays" is "stays".
    ZipHelper::UnZip(Pack({{"../climbs", "x"},
                           {"a/../../climbs", "x"},
                           {"..\\climbs", "x"},
                           {absolute, "x"},
                           {"../folder/", ""},
                           {"a/../stays", "y"}}),
                     folder / "out", "", true);
    EXPECT_EQ(Files::List(folder.path())->size(), 2u); // the archive and the folder
    EXPECT_EQ(Read("out/stays"), "y");
}

TEST_F(ZipHelperTest, FailuresLeaveWhatWasThere)
{
    EXPECT_THROW(ZipHelper::ZipFile(folder / "none", folder / "a.zip"), std::runtime_error);
    EXPECT_FALSE(Files::Exists(folder / "a.zip"));
    EXPECT_THROW(ZipHelper::UnZip(Write("text", "no archive"), folder / "out", "", true), std::runtime_error);
    EXPECT_THROW(ZipHelper::UnZipBytes(std::string_view("no archive"), folder / "out", "", true),
                 std::runtime_error);

    const std::string archive = Pack({{"a", "secret"}}, "right");
    ASSERT_TRUE(Files::CreateFolders(folder / "out"));
    Write("out/a", "old");
    // Replacing is allowed here, yet the old file must survive, so it may be replaced only after
    // the entry has been read in full. The count of 1 shows that no partial file is left beside
    // it.
    EXPECT_THROW(ZipHelper::UnZip(archive, folder / "out", "wrong", true), std::runtime_error);
    EXPECT_EQ(Read("out/a"), "old");
    EXPECT_EQ(Files::List(folder / "out")->size(), 1u);
    ZipHelper::UnZip(archive, folder / "out", "right", true);
    EXPECT_EQ(Read("out/a"), "secret");

    // One byte of the content changed: the check sum finds it.
    std::string damaged = *Files::ReadBytes(Pack({{"a", "stored as it is"}}));
    // The search works because so short a text gains nothing from compression and lies in the
    // archive as plain bytes. Longer or repetitive content might not be found.
    damaged[damaged.find("stored")] = 'S';
    EXPECT_THROW(ZipHelper::UnZipBytes(damaged, folder / "out", "", true), std::runtime_error);
    EXPECT_EQ(Read("out/a"), "secret");
}
} // namespace
