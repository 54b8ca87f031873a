/*
 * Checks the tables that map asset names to stored ones or to numeric keys, the folders that the
 * client uses for them, and the stream that undoes a mask. The tests write small text tables into
 * the package and then ask the manager for single entries. Reading the key table also sets
 * ABStream::modifyKey, a static that the streams use.
 */
#include "client/assets/AssetConvertManager.h"

#include "client/assets/ABStream.h"
#include "tests/client/ClientFixture.h"

using AssetManagement::ABStream;
using AssetManagement::AssetConvertManager;

namespace
{
class AssetConvertManagerTest : public ClientTest
{
protected:
    void WriteTable(const std::string& name, std::string_view content)
    {
        WritePackage("A_AssetBundles/" + name, content);
    }
};

TEST_F(AssetConvertManagerTest, TheRootsTakeBundlePathsAsTheyAre)
{
    using AssetManagement::AssetDefine;
    EXPECT_EQ(AssetDefine::ExternalSDCardsPath(), folder / "data/A_AssetBundles/");
    EXPECT_EQ(AssetDefine::BuildinAssetPath(), folder / "package/A_AssetBundles/");
    EXPECT_EQ(AssetDefine::RuntimePatchPath(), folder / "private/patch/");
    EXPECT_EQ(AssetDefine::TempVideoPath(), folder / "data/A_AssetBundles/tv/");
}

TEST_F(AssetConvertManagerTest, WithoutTablesEverythingLiesUnderItsName)
{
    const AssetConvertManager& tables = *AssetConvertManager::Instance();
    // Without an entry the three lookups differ: an empty path, the key 0 and the name itself.
    EXPECT_EQ(tables.GetConvertPath("a"), "");
    EXPECT_EQ(tables.GetAssetmodifyRecord("a"), 0);
    EXPECT_EQ(tables.GetStreamingAssetsRecord("a"), "a");
    EXPECT_EQ(Lua("return native.AssetManagement.AssetConvertManager.Instance.name"), "AssetConver");
}

TEST_F(AssetConvertManagerTest, ReadsTheTablesAsTheyAreShipped)
{
    // Line ends of both kinds and empty lines are accepted. A line needs at least three fields, so
    // 01/b.asset with two counts as missing, while a fourth field is ignored.
    WriteTable("convert.txt", "01/a.asset|x/1|md5\r\n01/b.asset|x/2\n\n01/c.asset|x/3|md5|more");
    // Spaces around the number and a plus sign before it are allowed. A word in its place or no
    // number at all gives 0, the second a is refused so that 300 stays, and the empty line ends
    // the table, so f is not read.
    WriteTable("assetmodify.txt", "a| 300 \r\nb|-1\r\nc|much\na|5\nd\ne|+7\n\r\nf|9\n");
    // Here too the empty line ends the table, so late stands for itself. The line without a comma
    // is passed over.
    WritePackage("streamingAssetsMap.txt", "logo.png,1.png\r\nno comma\nvideo.mp4,2.mp4\n\nlate,3\n");
    const AssetConvertManager& tables = *AssetConvertManager::Instance();
    for (auto [path, stored] : {std::pair("01/a.asset", "x/1"), {"01/b.asset", ""}, {"01/c.asset", "x/3"}})
        EXPECT_EQ(tables.GetConvertPath(path), stored) << path;
    for (auto [path, key] : {std::pair("a", 300), {"b", -1}, {"c", 0}, {"d", 0}, {"e", 7}, {"f", 0}})
        EXPECT_EQ(tables.GetAssetmodifyRecord(path), key) << path;
    for (auto [name, stored] : {std::pair("logo.png", "1.png"), {"video.mp4", "2.mp4"}, {"late", "late"}})
        EXPECT_EQ(tables.GetStreamingAssetsRecord(name), stored) << name;
    EXPECT_EQ(TakeLog("cKEY"), "cKEY Error");
    EXPECT_EQ(TakeLog("aKEY"), "aKEY Error  2222");
    EXPECT_EQ(TakeLog("dKEY"), "dKEY Error");
    // The key of e, the last entry read, stays in the static.
    EXPECT_EQ(ABStream::modifyKey, 7);

    WriteTable("assetmodify.txt", "g|2");
    // Reading again replaces the table: a is gone and falls back to 0.
    Lua("native.AssetManagement.AssetConvertManager.Instance:AssetModifyRecord()");
    EXPECT_EQ(tables.GetAssetmodifyRecord("a"), 0);
    EXPECT_EQ(tables.GetAssetmodifyRecord("g"), 2);
}

TEST_F(AssetConvertManagerTest, StreamsTakeTheMaskOff)
{
    // Only the low byte of the key shows in these four bytes: the first, 0x60, becomes 0x60 ^ 0x01
    // = 0x61, the letter a.
    ABStream::modifyKey = 0x101;
    WriteFile(folder / "masked", "`cbe");
    ABStream stream(folder / "masked");
    std::string text(3, '-');
    EXPECT_EQ(stream.Read(text), 3u);
    EXPECT_EQ(text, "abc");
    // One byte is left, so only the first letter is overwritten and the old bc remains. The return
    // value tells how much counts.
    EXPECT_EQ(stream.Read(text), 1u);
    EXPECT_EQ(text, "dbc");
    // A file that is not there reads as empty.
    EXPECT_EQ(ABStream(folder / "none").Read(text), 0u);
}
} // namespace
