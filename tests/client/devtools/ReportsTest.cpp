/*
 * Checks two reports made from asset data. One gathers the bundle records below a folder and
 * writes the assets that occur more than once to a log beside them; the other collects lines under
 * a key and writes them as a CSV file. Both write real files under the test's folder, and the
 * tests read these back. The CSV report is static, so Init has to come before lines are applied
 * and Output after them.
 */
#include "client/devtools/reports/AssetsFileOrm.h"
#include "client/devtools/reports/CSVReport.h"
#include "engine/device/Application.h"
#include "tests/client/ClientFixture.h"

using testing::HasSubstr;
using testing::Not;

namespace
{
using ReportsTest = ClientTest;

TEST_F(ReportsTest, TellsWhatABuildHasTwice)
{
    // Makes a record with one bundle that holds one asset, its path always "Art/" and the name.
    auto record = [](const char* bundle, const char* hash, const char* asset)
    {
        return std::string(R"({"p_AssetBundleList": [{"p_AssetBundleName": ")") + bundle +
               R"(", "p_AssetHashBundleName": ")" + hash + R"(", "p_Assets": [{"p_AssetName": ")" + asset +
               R"(", "p_AssetPath": "Art/)" + asset + R"("}]}]})";
    };
    // "ui" and "ui2" both hold Art/a.png, so it is a duplicate. "b.png" lies in one bundle and
    // must stay out of the log.
    WriteFile(folder / "build/a/fileorm.txt", record("ui", "00", "a.png"));
    WriteFile(folder / "build/b/fileorm.txt", record("ui2", "00", "a.png"));
    WriteFile(folder / "build/c/fileorm.txt", record("npc", "01", "b.png"));
    const Ref<AssetsFileOrm> all = AssetsFileOrm::OpenAll(folder / "build");
    EXPECT_EQ(all->allFileOrm().size(), 3u);
    // OpenAll leaves this log in the folder that it was given.
    const std::string found = *Files::ReadText(folder / "build/error.log");
    EXPECT_THAT(found, HasSubstr("fileorm.txt count 3\r\n"));
    EXPECT_THAT(found, HasSubstr("[ui]:[00]   [ui2]:[00]\r\n"));
    EXPECT_THAT(found, HasSubstr("重复资源 AssetName [a.png]:[Art/a.png]"));
    EXPECT_THAT(found, Not(HasSubstr("b.png")));
    EXPECT_THROW(AssetsFileOrm::md5file(folder / "none"), std::runtime_error);
}

TEST_F(ReportsTest, WritesALineForEachAsset)
{
    CSVReport::Init(folder / "data", "art");
    CSVLine line("Art/Monster/Textures/wolf.png");
    line.SetMemory("512");
    // There is no column 99; the value is dropped and does not turn up in the file.
    line.SetValue(99, "nowhere");
    line.ApplyLine("wolf");
    // Both calls use the key "wolf", and the second adds its text after the first line instead of
    // replacing it.
    line.ApplyLine("wolf", "own text");
    EXPECT_TRUE(CSVReport::AnyCache("wolf"));
    CSVReport::Output();
    const std::vector<Files::Entry> files = *Files::List(folder / "data");
    ASSERT_EQ(files.size(), 1u);
    // The middle of the name is not fixed, so its two ends are checked.
    EXPECT_TRUE(files[0].name.starts_with("art_2") && files[0].name.ends_with(".csv"));
    // The folder columns come from the path, whose slashes are turned around. Six empty fields
    // follow them, which puts 512 into the tenth column, the one for memory.
    EXPECT_EQ(*Files::ReadText(folder / ("data/" + files[0].name)),
              "路径,文件夹类型,文件夹名,类型,尺寸,压缩格式,顶点,面数,时长(秒),内存(B),\n"
              "Art\\Monster\\Textures\\wolf.png,Monster,Monster,,,,,,,512,,,\nown text");
    // Writing the file also opens one address.
    EXPECT_EQ(Application::openedAddresses().size(), 1u);
    CSVReport::Init(folder / "missing");
    // A folder that does not exist must not make the output throw.
    CSVReport::Output();
}
} // namespace
