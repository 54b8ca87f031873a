/*
 * Checks which files scripts can alter once the guard over trusted files is set up. The test
 * writes a set of trusted files with known content, passes TrustedFiles to KeepToRoots, then tries
 * Lua's own file functions and the native writers on them. The content has to be unchanged after
 * each round of attempts. Afterwards it makes sure that folders stay in place and that scripts can
 * still write, append to and remove files of their own.
 */
#include "client/core/TrustedFiles.h"

#include "tests/client/ClientFixture.h"

namespace
{
class TrustedFilesTest : public ClientTest
{
};

TEST_F(TrustedFilesTest, ScriptsChangeNothingThatTheNextStartTrusts)
{
    // Already ends in a separator, since names are joined to it directly, here and in the scripts.
    const std::string& content = AssetManagement::AssetDefine::ExternalSDCardsPath();
    // With a package file of this name, the copy of the same name in the content folder is among
    // the trusted ones below.
    WritePackage("load_background", "a view");
    // Variants stand beside plain names, such as files.dtemp.temp1 beside files, or
    // version_6401.txt beside version.txt. A rule that matches the plain names alone fails here.
    const std::vector<std::string> trusted = {folder / "package/client.settings",
                                              content + "version.txt",
                                              content + "version_6401.txt",
                                              content + "files",
                                              content + "files.dtemp.temp1",
                                              content + "xassetmanifest.~3",
                                              content + "unsure.json",
                                              content + "x.lua",
                                              content + "devscript.lua",
                                              content + "00/00000000000000000000000000000000.asset",
                                              content + "05/figures.asset.temp",
                                              content + "load_background",
                                              content + "tv/0c5e.mp4",
                                              folder / "data/loadingCg.mp4",
                                              folder / "data/BundleCache/b/00",
                                              folder / "private/device-id",
                                              folder / "private/patch/libvirad.so",
                                              folder / "private/patch.new/libvirad.so.new",
                                              folder / "A_Scripts/Lua/game/extra.lua",
                                              folder / "start/360GameEngine.dll",
                                              folder / "dll/KqGameLauncher.dll"};
    // The files have to exist before the attempts: opening with r+ or renaming a missing file
    // fails anyway and would prove nothing.
    for (const std::string& file : trusted)
        WriteFile(file, "proper");
    // An existing file outside the list, so that a rename onto a trusted name can fail only
    // because of its target.
    WriteFile(folder / "data/mine", "foreign");
    const std::filesystem::path before = std::filesystem::current_path();
    std::filesystem::current_path(folder / "start"); // where the platforms' libraries are looked for
    // TrustedFiles has to be called while the working directory is the start folder, as it takes
    // that directory into account; the old one is put back right after.
    Files::KeepToRoots({}, TrustedFiles());
    std::filesystem::current_path(before);
    LuaState::Set("mine", folder / "data/mine");
    for (const std::string& file : trusted)
    {
        LuaState::Set("file", file);
        // Renaming is tried in both directions, since moving a trusted file away harms as much as
        // replacing it. The three native writers have to raise an error. CreateConfig is given no
        // path, so its target does not depend on the file of this round.
        Lua(R"(
            for _, mode in ipairs({"w", "a", "r+"}) do assert(not io.open(file, mode)) end
            assert(not os.rename(mine, file) and not os.rename(file, mine .. 2))
            for _, write in ipairs({
                function() native.XFileUtility.WriteText(file, "foreign") end,
                function() native.XFileUtility.WriteBytes(file, "foreign", 0) end,
                function() native.XConfig.CreateConfig(native.XConfig()) end
            }) do assert(not pcall(write)) end
            native.XLogger.RecordLog(file, "foreign", "")
            native.XLogger.ClearRecordLog(file))");
        // The two XLogger calls report nothing to the script, so only the content can show whether
        // they wrote.
        EXPECT_EQ(*Files::ReadText(file), "proper") << file;
    }
    // Folders above them, and empty ones that a start needs.
    for (const std::string name : {"data", "data/A_AssetBundles", "data/A_AssetBundles/00", "private",
                                   "private/patch", "program", "album"})
    {
        LuaState::Set("name", folder / name);
        // Renaming comes first because removing a folder that holds files fails in any case. Both
        // calls give nil when refused; a success of either would return true.
        EXPECT_EQ(Lua("return os.rename(name, name .. 2) or os.remove(name)"), "nil") << name;
    }
    // All else stays the scripts'.
    LuaState::Set("content", content);
    // The names are close to trusted ones on purpose: files.log beside files, own/version.txt.old
    // beside version.txt. The trusted asset may be removed although it could not be changed, so
    // this has to come after the loop that needs it. A value saved through the cache utility must
    // also still be readable.
    EXPECT_EQ(Lua(R"(
        for _, name in ipairs({"launch.log", "files.log", "own/version.txt.old", "06/notes.txt"}) do
            native.XFileUtility.WriteText(content .. name, "foreign")
            assert(io.open(content .. name, "a")):close()
            assert(os.remove(content .. name))
        end
        assert(os.remove(content .. "00/00000000000000000000000000000000.asset"))
        for _, name in ipairs({"notes.txt", "load_background"}) do -- also copies of what the package has
            assert(io.open(native.Application.persistentDataPath .. "/" .. name, "w")):close()
        end
        native.LocalCacheUtility.SaveString("FIRST_PACK", "any")
        native.LocalCacheUtility.SaveAll()
        return native.LocalCacheUtility.GetString("FIRST_PACK"))"),
              "any");
    EXPECT_TRUE(IsOwnRecord("files/more")) << "a folder would take its place";
    for (const std::string& line : log())
        TakeLog(line);
}
} // namespace
