/*
 * Tests how the files of a new version are sorted into those to download before the start, those
 * to fetch in the background and those to delete. The choice compares the server's list with the
 * stored list, the package's list and the copies on disk. Run decides, Begin deletes what would be
 * outdated, and End cleans up once the downloads are done. Several tests leave out End or swap the
 * stored list to imitate a start that broke off at a bad moment.
 */
#include "client/launch/FileSelection.h"

#include "tests/client/launch/LaunchFixture.h"

using testing::ElementsAre;

namespace
{
class FileSelectionTest : public LaunchTest
{
protected:
    // Builds a list as the server would give it, with the MD5 of each content. OnAfterRead comes
    // last, when the entries are complete.
    static Ref<XAssetsFiles> List(const std::vector<File>& files)
    {
        auto list = New<XAssetsFiles>();
        for (const File& file : files)
        {
            auto entry = New<XAssetsFiles::FileStruct>();
            entry->path = file.path;
            entry->md5 = Md5Hex(file.content);
            entry->tag = std::int8_t(file.tag);
            entry->options = Options(file.options);
            list->p_AllFiles.push_back(entry);
        }
        list->OnAfterRead();
        return list;
    }
    static void Save(const std::string& path, const std::string& content)
    {
        WriteFile(AssetManagement::AssetDefine::ExternalSDCardsPath() + path, content);
    }
    // Joins the paths in their order, so one comparison covers number, names and sequence.
    static std::string Paths(const FileSelection::FileList& files)
    {
        std::string paths;
        for (const auto& file : files)
            paths += file->path + ' ';
        return paths;
    }
};

TEST_F(FileSelectionTest, FindsWhatIsMissingOrOutdated)
{
    constexpr const char* c_none = "";
    // c_none marks a copy or a list that is not there; the loop below then skips creating it.
    // isNeeded and isDeleted are independent, as a file may be fetched again without being deleted
    // first.
    struct Case
    {
        const char* what;
        const char* saved; ///< the content of the copy, and what the lists know
        const char* listed;
        const char* shipped;
        std::int32_t options;
        bool isNeeded;
        bool isDeleted;
    };
    // The server has "new".
    const Case cases[] = {
        {"nothing here", c_none, c_none, c_none, 0, true, false},
        {"the copy is gone", c_none, "new", c_none, 0, true, false},
        {"current", "new", "new", c_none, 0, false, false},
        {"outdated", "old", "old", c_none, 0, true, true},
        {"an outdated script bundle stays until the new one is there", "old", "old", c_none, c_script, true,
         false},
        {"a broken-off update brought it", "new", "old", c_none, 0, false, false},
        {"the same without any list", "new", c_none, c_none, 0, false, false},
        {"shipped", c_none, c_none, "new", c_shipped, false, false},
        {"shipped with another version", c_none, c_none, "old", c_shipped, true, false},
        {"a shipped copy counts only if the list says so", c_none, c_none, "new", 0, true, false},
        {"a newer package came over an outdated copy", "old", "old", "new", c_shipped, false, true},
        {"the same for scripts", "old", "old", "new", c_shipped | c_script, false, true},
        {"shipped and saved", "new", "new", "new", c_shipped, false, false},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.what);
        // Each case starts from an empty folder, or a copy from the case before would decide this
        // one.
        const std::string path = "01/a.asset";
        (void)Files::DeleteTree(AssetManagement::AssetDefine::ExternalSDCardsPath());
        if (*c.saved)
            Save(path, c.saved);
        FileSelection selection;
        selection.files = List({{path, "new", c.options}});
        if (*c.listed)
            selection.localFiles = List({{path, c.listed}});
        if (*c.shipped)
            selection.buildinFiles = List({{path, c.shipped}});
        selection.nativePatchName = "none";
        selection.Run();
        // The entry has neither a launch flag nor a tag, so a needed file appears in the
        // background list.
        EXPECT_EQ(selection.m_BackgroundNeedDownload.size(), c.isNeeded ? 1u : 0u);
        EXPECT_EQ(selection.m_UpdateNeedDeleteLocal.size(), c.isDeleted ? 1u : 0u);
        EXPECT_EQ(selection.counter, 1);
        ASSERT_TRUE(selection.Begin());
        // Run has merely chosen; the deletion shows on disk after Begin.
        EXPECT_EQ(Saved(path), c.isDeleted || !*c.saved ? "(none)" : c.saved);
    }
}

TEST_F(FileSelectionTest, TagsAndFlagsTellWhatAStartNeeds)
{
    // Two patches are marked for launch, but only the one named by nativePatchName may be taken.
    // The other must be missing from both lists.
    const Ref<XAssetsFiles> files = List({{"tag3", "", 0, 3},
                                          {"launch", "", c_launch, 1},
                                          {"later", "", 0, 1},
                                          {"untagged", ""},
                                          {"patch_me.asset", "", c_patch | c_launch},
                                          {"patch_other.asset", "", c_patch | c_launch},
                                          {"patch_later.asset", "", c_patch}});
    auto select = [&](std::int32_t tag)
    {
        auto selection = std::make_unique<FileSelection>();
        selection->files = files;
        selection->downloadTag = tag;
        selection->nativePatchName = "patch_me.asset";
        selection->Run();
        // Holds for each tag, since this patch is new to the device whichever files are asked for.
        EXPECT_TRUE(selection->m_LaunchDllUpdate);
        EXPECT_EQ(selection->m_natcodeStruct->path, "patch_me.asset");
        return selection;
    };
    // Tag 3 adds "tag3" to the launch files. "launch" itself has tag 1 and is there because of its
    // flag.
    EXPECT_EQ(Paths(select(3)->m_UpdateNeedDownload), "tag3 launch patch_me.asset ");
    const auto selection = select(-1);
    // With -1 no tag is asked for, so "tag3" moves to the background with the other files that can
    // wait.
    EXPECT_EQ(Paths(selection->m_UpdateNeedDownload), "launch patch_me.asset ");
    EXPECT_EQ(Paths(selection->m_BackgroundNeedDownload), "tag3 later untagged patch_later.asset ");
}

TEST_F(FileSelectionTest, NothingStaysOfAVersionThatIsGone)
{
    const Ref<XAssetsFiles> first = List({{"1/kept", "a"}, {"1/dropped", "b"}});
    const Ref<XAssetsFiles> second =
        List({{"1/kept", "a"}, {"2/new", "c", c_launch}, {"2/half", "d", c_launch}});
    // Leaves End to the caller: a start without it is one that was killed or broken off.
    const auto select = [](const Ref<XAssetsFiles>& files, const Ref<XAssetsFiles>& stored)
    {
        auto selection = std::make_unique<FileSelection>();
        selection->files = files;
        selection->localFiles = stored;
        selection->nativePatchName = "none";
        selection->Run();
        EXPECT_TRUE(selection->Begin());
        return selection;
    };
    Save("1/kept", "a");
    Save("1/dropped", "b");
    // No list mentions this file, so no cleaning up may touch it.
    Save("2/own", "a script's");

    // The second version is withdrawn while it is being downloaded.
    select(second, first);
    Save("2/new", "c");
    Save("2/half.temp", "d, in part");
    // Back at the first version, "1/dropped" belongs to it again and stays, while the finished and
    // the half-loaded file of the second have to go.
    select(first, first)->End();
    EXPECT_EQ(Saved("1/dropped"), "b");
    EXPECT_EQ(Saved("2/new"), "(none)");
    EXPECT_EQ(Saved("2/half.temp"), "(none)");

    // The program is killed between storing the list and cleaning up.
    select(second, first);
    Save("2/new", "c");
    Save("2/half", "d");
    // The stored list is already the second one and no longer names "1/dropped". The file can be
    // found and removed only because the start before left a note of it.
    select(second, second)->End();
    EXPECT_EQ(Saved("1/dropped"), "(none)");
    EXPECT_EQ(Saved("1/kept") + Saved("2/new") + Saved("2/own"), "aca script's");
    // Once everything is settled, no such note may remain.
    EXPECT_EQ(Saved("unsure.json"), "(none)");
}

TEST_F(FileSelectionTest, AnOutdatedCopyThatStaysIsRemembered)
{
    // The new list has been stored, so that it alone would call the old scripts current.
    const Ref<XAssetsFiles> before = List({{"scripts", "old"}}), now = List({{"scripts", "new", c_script}});
    Save("scripts", "old");
    // Plays one whole start and returns what it found to be missing. Nothing is downloaded, so the
    // outdated copy is still there for the next one.
    auto select = [&](const Ref<XAssetsFiles>& stored)
    {
        FileSelection selection;
        selection.files = now;
        selection.localFiles = stored;
        selection.nativePatchName = "none";
        selection.Run();
        EXPECT_TRUE(selection.Begin());
        selection.End();
        return Paths(selection.m_BackgroundNeedDownload);
    };
    EXPECT_EQ(select(before), "scripts ");
    EXPECT_EQ(select(now), "scripts ");
    // Asked twice with the new list stored, since the start in between must not lose what it was
    // told.
    EXPECT_EQ(select(now), "scripts ");
    Save("scripts", "new");
    // As soon as the copy has the new content nothing is needed, although the stored list is the
    // same as before.
    EXPECT_EQ(select(now), "");
    EXPECT_EQ(Saved("unsure.json"), "(none)");
}
} // namespace
