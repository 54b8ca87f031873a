/*
 * Exercises the file functions on real folders: whole-file replacement, appending, deleting trees,
 * joining names and limits on what may be reached. Most tests work in a ScratchFolder and compare
 * the folder's listing afterwards, so leftovers of a failed or finished write show up too. The
 * roots and the protection set by SetRoots and KeepToRoots are shared by the process. Tests that
 * change them therefore save the old roots first and set them again at the end.
 */
#include "engine/io/Files.h"

#include "tests/support/FullDisk.h"
#include "tests/support/ScratchFolder.h"

#include <thread>

#include <gmock/gmock.h>
#include <unistd.h>

namespace
{

struct FilesTest : testing::Test
{
    ScratchFolder scratch;

    // Lists the scratch folder with a slash after folder names. Callers compare with a fixed
    // sequence, so the order in which List returns entries matters.
    std::vector<std::string> Names() const
    {
        std::vector<std::string> names;
        for (const Files::Entry& entry : *Files::List(scratch.path()))
            names.push_back(entry.name + (entry.isFolder ? "/" : ""));
        return names;
    }
};

TEST_F(FilesTest, TextLosesItsByteOrderMarkAndBytesKeepIt)
{
    std::string path = scratch / "a.txt";
    ASSERT_TRUE(Files::Write(path, "\xEF\xBB\xBF你好"));
    EXPECT_EQ(*Files::ReadText(path), "你好");
    EXPECT_EQ(*Files::ReadBytes(path), "\xEF\xBB\xBF你好");
    // Three bytes of mark and three for each of the two characters make 9.
    EXPECT_EQ(*Files::Size(path), 9u);
}

TEST_F(FilesTest, BigFilesComeBackWhole)
{
    std::string content;
    // The pattern repeats after 251 bytes, which is no divisor of usual buffer sizes, so a block
    // that is lost, doubled or swapped changes the content. It also contains zero bytes.
    for (int i = 0; i < 300'000; i++)
        content += char(i * 7 % 251);
    ASSERT_TRUE(Files::Write(scratch / "big", content));
    EXPECT_EQ(*Files::ReadBytes(scratch / "big"), content);
    ASSERT_TRUE(Files::Copy(scratch / "big", scratch / "copy"));
    EXPECT_EQ(*Files::Md5(scratch / "copy"), *Files::Md5(scratch / "big"));
    EXPECT_EQ(Names(), (std::vector<std::string>{"big", "copy"}));
}

TEST_F(FilesTest, AFullDiskLeavesTheOldContentAndNoRest)
{
    std::string path = scratch / "state";
    ASSERT_TRUE(Files::Write(path, "old"));
    ASSERT_TRUE(Files::AppendLine(scratch / "log", "first"));
    std::string large(5000, 'x');
    ASSERT_TRUE(Files::Write(scratch / "large", large));
    {
        // While this object lives, the 5000-byte writes have to fail, but the short line still
        // fits.
        FullDisk full(1000);
        EXPECT_NE(Files::Write(path, large).error(), "");
        EXPECT_NE(Files::Copy(scratch / "large", path).error(), "");
        EXPECT_NE(Files::AppendLine(scratch / "log", large).error(), "");
        EXPECT_TRUE(Files::AppendLine(scratch / "log", "second"));
    }
    EXPECT_EQ(*Files::ReadText(path), "old");
    // The failed append of the large line must take back whatever part it had written, or "second"
    // would follow a run of x.
    EXPECT_EQ(*Files::ReadText(scratch / "log"), "first\nsecond\n");
    EXPECT_EQ(Names(), (std::vector<std::string>{"large", "log", "state"}));
}

TEST_F(FilesTest, FailuresNameThePath)
{
    std::string missing = scratch / "none/file";
    // The braces run all calls before the first check. In the Copy it is the source that is
    // missing, and its path is the one expected in the message.
    for (const std::string& error :
         {Files::ReadText(missing).error(), Files::Write(missing, "x").error(), Files::Size(missing).error(),
          Files::Md5(missing).error(), Files::List(missing).error(), Files::AppendLine(missing, "x").error(),
          Files::Copy(missing, scratch / "to").error()})
        EXPECT_NE(error.find(missing), std::string::npos) << error;
    EXPECT_FALSE(Files::ReadBytes(scratch.path())) << "a folder is no file";
    EXPECT_FALSE(Files::Delete(scratch.path())) << "nor is it deleted as one";
    // Deleting what does not exist counts as success, since the wanted state is already there.
    EXPECT_TRUE(Files::Delete(missing));
    // Exists answers for files alone; folders have FolderExists.
    EXPECT_FALSE(Files::Exists(scratch.path()));
    EXPECT_TRUE(Files::FolderExists(scratch.path()));
}

TEST_F(FilesTest, LinesFromManyThreadsStayWhole)
{
    std::string path = scratch / "log";
    std::vector<std::thread> threads;
    for (char letter = 'a'; letter < 'e'; letter++)
        threads.emplace_back(
            [&, letter]
            {
                for (int i = 0; i < 100; i++)
                    EXPECT_TRUE(Files::AppendLine(path, std::string(300, letter)));
            });
    for (std::thread& thread : threads)
        thread.join();

    std::string text = *Files::ReadText(path);
    // Four threads write 100 lines of 300 letters and a line break each: 120,400 bytes.
    ASSERT_EQ(text.size(), 4 * 100 * 301u);
    // Lines start at multiples of 301. The first character that differs from a line's first letter
    // must be its line break at offset 300; mixed lines would differ earlier.
    for (size_t line = 0; line < text.size(); line += 301)
        ASSERT_EQ(text.find_first_not_of(text[line], line), line + 300);
}

TEST_F(FilesTest, ThreadsThatWriteTheSameFileLeaveOneOfTheirTexts)
{
    std::string path = scratch / "shared";
    std::vector<std::thread> threads;
    for (char letter = 'a'; letter < 'e'; letter++)
        threads.emplace_back(
            [&, letter]
            {
                for (int i = 0; i < 50; i++)
                    EXPECT_TRUE(Files::Write(path, std::string(10'000, letter)));
            });
    for (std::thread& thread : threads)
        thread.join();
    std::string text = *Files::ReadText(path);
    // Whichever thread came last, the file must hold a single letter throughout. An empty file
    // fails as well, as text[0] is then a zero character and the lengths differ.
    EXPECT_EQ(text, std::string(10'000, text[0]));
    // A second entry would be a temporary file left behind by one of the writers.
    EXPECT_EQ(Names().size(), 1u);
}

TEST_F(FilesTest, DeletingATreeTakesWhatIsReadOnlyAndSparesWhatLinksPointTo)
{
    ASSERT_TRUE(Files::CreateFolders(scratch / "outside"));
    ASSERT_TRUE(Files::Write(scratch / "outside/kept", "x"));
    ASSERT_TRUE(Files::CreateFoldersFor(scratch / "tree/locked/inner/file"));
    ASSERT_TRUE(Files::Write(scratch / "tree/locked/inner/file", "x"));
    std::filesystem::create_directory_symlink(scratch / "outside", scratch / "tree/link");
    // Rights are taken from the inside out: once a folder has lost its search right, paths below
    // it can no longer be reached. Without write and search rights on the folders, DeleteTree has
    // to restore them before it can empty them.
    std::filesystem::permissions(scratch / "tree/locked/inner/file", std::filesystem::perms::owner_read);
    std::filesystem::permissions(scratch / "tree/locked/inner", std::filesystem::perms::owner_read);
    std::filesystem::permissions(scratch / "tree/locked", std::filesystem::perms::owner_read);

    // The administrator may delete everything anyway, so do it as somebody else.
    constexpr uid_t c_nobody = 65534;
    bool isAdministrator = geteuid() == 0;
    if (isAdministrator)
    {
        // lchown changes a link itself and not its target. The iterator does not follow links to
        // folders either.
        for (const auto& entry : std::filesystem::recursive_directory_iterator(scratch.path()))
            ASSERT_EQ(lchown(entry.path().c_str(), c_nobody, c_nobody), 0);
        // Removing "tree" needs write access to the folder that holds it, so the scratch folder
        // changes hands too.
        ASSERT_EQ(chown(scratch.path().c_str(), c_nobody, c_nobody), 0);
        ASSERT_EQ(seteuid(c_nobody), 0);
    }
    // The result is kept and checked later, so that the old user is back before any check can end
    // the test.
    Result<void> deleted = Files::DeleteTree(scratch / "tree");
    // This works because seteuid changed the effective user alone; the real user is still 0.
    ASSERT_EQ(isAdministrator ? seteuid(0) : 0, 0);

    EXPECT_TRUE(deleted) << deleted.error();
    EXPECT_EQ(Names(), (std::vector<std::string>{"outside/"}));
    EXPECT_TRUE(Files::Exists(scratch / "outside/kept"));

    // Here the link is the very path to delete, not something found within the tree. Its target
    // must stay in this case too.
    std::filesystem::create_directory_symlink(scratch / "outside", scratch / "link");
    EXPECT_TRUE(Files::DeleteTree(scratch / "link"));
    EXPECT_TRUE(Files::Exists(scratch / "outside/kept"));
    EXPECT_TRUE(Files::DeleteTree(scratch / "missing"));
}

// Join must turn a name into a path strictly below the folder, taking backslashes as separators,
// or refuse it with a reason.
TEST(Files, NamesFromOutsideStayInsideTheFolder)
{
    struct Case
    {
        std::string_view name;
        std::string joined; ///< empty: refused
    };
    // Names are resolved step by step: "a/../b" stays inside and gives "/data/b", while "a/.."
    // ends at the folder itself and is refused. "a/../../data2/x" would lead to "/data2/x", which
    // a mere comparison with the beginning "/data" would let through. Dots within a longer name,
    // as in "..a", are ordinary characters.
    const Case cases[] = {
        {"a.txt", "/data/a.txt"},
        {"a/b.txt", "/data/a/b.txt"},
        {"a\\b.txt", "/data/a/b.txt"},
        {"a//./b/", "/data/a/b"},
        {"a/../b", "/data/b"},
        {"..a/b..", "/data/..a/b.."},
        {"", ""},
        {".", ""},
        {"a/..", ""},
        {"..", ""},
        {"../x", ""},
        {"a/../../data2/x", ""},
        {"a\\..\\..\\x", ""},
        {"/etc/passwd", ""},
        {"\\\\host\\x", ""},
        {"C:\\x", ""},
        {std::string_view("a\0b", 3), ""},
    };
    for (const Case& c : cases)
    {
        Result<std::string> joined = Files::Join("/data", c.name);
        EXPECT_EQ(joined ? *joined : "", c.joined) << c.name;
        // A result carries a reason exactly when it has no value.
        EXPECT_EQ(joined.error().empty(), bool(joined));
    }
    EXPECT_EQ(*Files::Join("/data/", "a"), "/data/a");
    EXPECT_EQ(*Files::Join("", "a"), "a");
}

// After KeepToRoots, paths outside the roots and the extra paths are refused for reading and
// writing alike, and the folder queries answer as if nothing were there.
TEST(Files, TheProgramKeepsToItsOwnFolders)
{
    ScratchFolder scratch;
    const Files::Roots before = Files::roots();
    ASSERT_TRUE(Files::CreateFolders(scratch / "game/program"));
    ASSERT_TRUE(Files::CreateFolders(scratch / "others"));
    ASSERT_TRUE(Files::Write(scratch / "others/kept", "kept"));
    Files::SetRoots({.programData = scratch / "game/program"});
    Files::KeepToRoots({scratch / "picture"});
    // own lies beside the program's data folder, not in it, so the reach has to include the folder
    // around programData.
    const std::string own = scratch / "game/own", foreign = scratch / "others/kept";
    EXPECT_TRUE(Files::Write(own, "own"));
    EXPECT_TRUE(Files::Write(scratch / "picture", "picture"));
    // All calls run before the first check. Copy and Move appear in both directions because either
    // end can be out of reach, and the last entry shows that the data folder itself cannot be
    // deleted as a tree.
    for (const Result<void>& done :
         {Files::Write(foreign, ""), Files::AppendLine(foreign, ""), Files::Copy(own, foreign),
          Files::Copy(foreign, own), Files::Move(own, foreign), Files::Move(foreign, own),
          Files::CreateFolders(scratch / "more"), Files::CreateFoldersFor("file"), Files::Delete(foreign),
          Files::DeleteTree(scratch / "others"), Files::DeleteTree(scratch / "game/program")})
        EXPECT_THAT(done.error(), testing::HasSubstr("ermission denied"));
    EXPECT_FALSE(Files::ReadBytes(foreign));
    EXPECT_FALSE(Files::Md5(foreign));
    EXPECT_FALSE(Files::Size(foreign));
    EXPECT_FALSE(Files::List(scratch / "others"));
    EXPECT_FALSE(Files::Exists(foreign));
    EXPECT_FALSE(Files::FolderExists(scratch / "others"));
    // "game2" begins with the text "game" but is another folder, so whole names have to be
    // compared.
    EXPECT_FALSE(Files::IsInReach(scratch / "game2"));
    // Resolved as text, the two ".." remove "kept\0" and "others" and lead to game/own. The system
    // would stop at the zero byte and open others/kept, so such a path must be refused.
    EXPECT_FALSE(Files::IsInReach(foreign + std::string(1, '\0') + "/../../game/own"));
    EXPECT_EQ(*Files::ReadText(own), "own");
    // Must come before the read below, which is refused as long as the restriction holds.
    Files::SetRoots(before);
    EXPECT_EQ(*Files::ReadText(foreign), "kept");
}

// Protection rules pair a folder with a name or pattern. Changes to matching entries are refused
// unless a Privilege object is alive, while reading stays possible.
TEST(Files, ProtectedFilesAreChangedByTheProgramAlone)
{
    using Files::Access;
    ScratchFolder scratch;
    const Files::Roots before = Files::roots();
    const std::string record = scratch / "own/content/list", bundle = scratch / "own/content/05/a.asset";
    const std::string other = scratch / "own/content/log", package = scratch / "own/package/settings";
    for (const std::string& file : {record, bundle, other, package})
    {
        ASSERT_TRUE(Files::CreateFoldersFor(file));
        ASSERT_TRUE(Files::Write(file, "proper"));
    }
    ASSERT_TRUE(Files::CreateFolders(scratch / "own/program"));
    ASSERT_TRUE(Files::CreateFolders(scratch / "own/empty"));
    // Gives the content folder a second path, by which the list is tried further down.
    std::filesystem::create_directory_symlink(scratch / "own/content", scratch / "own/link");
    Files::SetRoots({.programData = scratch / "own/program"});
    // The first rule covers package with all that is below it. The third matches at any depth, so
    // it holds for 05/a.asset, and its Access::Delete still lets such files be deleted.
    Files::KeepToRoots({}, {{scratch / "own", "package"},
                            {scratch / "own/content", "list"},
                            {scratch / "own/content", "*.asset", Access::Delete}});

    ASSERT_TRUE(Files::Write(other, "foreign"));
    // The same names outside the content folder match no rule and can be written.
    ASSERT_TRUE(Files::CreateFolders(scratch / "own/mine/05"));
    for (const char* name : {"own/mine/list", "own/mine/05/a.asset"})
        ASSERT_TRUE(Files::Write(scratch / name, "foreign"));
    // Besides direct changes, this tries detours: a path through ".." and a link, moving or
    // deleting a folder that contains protected entries, moving in a folder whose a.asset would
    // then match, and creating a folder that matches "*.asset" itself.
    for (const Result<void>& done :
         {Files::Write(record, "foreign"), Files::Write(scratch / "own/program/../link/list", "foreign"),
          Files::AppendLine(bundle, "foreign"), Files::Copy(other, record), Files::Move(other, bundle),
          Files::Move(record, scratch / "own/away"), Files::Delete(record),
          // Folders above and around them.
          Files::Move(scratch / "own/content", scratch / "own/away"),
          Files::Move(scratch / "own/mine/05", scratch / "own/content/06"),
          Files::Move(scratch / "own/package", scratch / "own/away"),
          Files::DeleteTree(scratch / "own/content"), Files::CreateFolders(scratch / "own/package/more"),
          Files::CreateFoldersFor(scratch / "own/content/new.asset/file"), Files::Delete(package)})
        EXPECT_THAT(done.error(), testing::HasSubstr("ermission denied"));
    for (const std::string& file : {record, bundle, package})
        EXPECT_EQ(*Files::ReadText(file), "proper");
    // Folders can still be moved when neither end touches a rule.
    EXPECT_TRUE(Files::Move(scratch / "own/mine", scratch / "own/empty"));
    EXPECT_TRUE(Files::Delete(bundle));
    // The right to delete does not include putting another file in the freed place.
    EXPECT_FALSE(Files::Copy(other, bundle));
    {
        // Lifts the protection until the end of this block; the write after it is refused again.
        const Files::Privilege own;
        EXPECT_TRUE(Files::Write(record, "newer"));
        EXPECT_TRUE(Files::Move(other, bundle));
    }
    EXPECT_FALSE(Files::Write(record, "foreign"));
    Files::SetRoots(before);
}

// Roots are stored without the slash, so paths built or compared with them have one form whether
// or not the caller wrote it.
TEST(Files, RootsHaveNoSlashAtTheirEnd)
{
    Files::Roots before = Files::roots();
    Files::SetRoots({.programData = "/game/data/", .package = "/game/package"});
    EXPECT_EQ(Files::roots().programData, "/game/data");
    EXPECT_EQ(Files::roots().package, "/game/package");
    Files::SetRoots(before);
}

} // namespace
