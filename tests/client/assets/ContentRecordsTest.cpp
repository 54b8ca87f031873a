/*
 * Checks the records that describe downloadable content: version, file list, manifests, asset
 * records and animation packs. Most tests read a record from JSON, query it, and write it back to
 * see what survives the round trip. The larger manifest is also read from a bundle in two forms
 * and from damaged bytes, where bad indexes must give empty answers and cut data an exception.
 */
#include "client/assets/AnimationPack.h"
#include "client/assets/AssetManifest.h"
#include "client/assets/AssetsRecord.h"
#include "client/assets/XAssetManifest.h"
#include "client/core/XAssetsFiles.h"
#include "client/core/XVersionFile.h"
#include "engine/assets/JsonRecord.h"
#include "tests/support/Bundles.h"
#include "tests/support/Fixture.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace
{
class ContentRecordsTest : public FrameTest
{
protected:
    // Puts the entries into a file list whose count is deliberately 0, so a test can see that the
    // count is worked out anew on writing.
    static Result<Ref<XAssetsFiles>> FilesFrom(const std::string& entries)
    {
        return FromJson<XAssetsFiles>(R"({"p_FileCount":0,"p_AllFiles":[)" + entries + "]}");
    }
};

TEST_F(ContentRecordsTest, TheVersionRecordKeepsWhatItDoesNotKnow)
{
    const std::string text =
        R"({"p_DevVersion":{"svnVer":"12","buildDate":"today"},"p_ArtVersion":{"svnVer":"34","buildDate":""},)"
        R"("p_files_md5":"aa","p_manifest_md5":"bb","codes":["x","y"],"p_code_md5":"cc"})";
    Result<Ref<XVersionFile>> version = FromJson<XVersionFile>(text);
    ASSERT_TRUE(version) << version.error();
    EXPECT_EQ(ToJson(**version), text);
}

TEST_F(ContentRecordsTest, TheFileListFindsItsFiles)
{
    Result<Ref<XAssetsFiles>> files = FilesFrom(
        R"({"path":"01/a.asset","md5":"m","size":5,"tag":2,"priority":7,"options":17},{"path":"files"})");
    ASSERT_TRUE(files) << files.error();
    // The options value 17 is 16 + 1, two bits, and two of the three options asked for are found
    // in it. The second entry leaves out its tag, which then reads as -1.
    const XAssetsFiles::FileStruct& file = *(*files)->allFilesMap().at("01/a.asset");
    EXPECT_TRUE(file.Has(XAssetsFiles::FileOptions::BUILDING));
    EXPECT_TRUE(file.Has(XAssetsFiles::FileOptions::LAUNCHDOWNLOAD));
    EXPECT_FALSE(file.Has(XAssetsFiles::FileOptions::DLL));
    EXPECT_EQ((*files)->allFilesMap().at("files")->tag, -1);
    (*files)->p_AllFiles.pop_back();
    // One of two entries has been removed from the list itself; the written count is 1, neither
    // the 0 that was read nor the former 2.
    EXPECT_EQ(ToJson(**files),
              R"({"p_FileCount":1,"p_AllFiles":[{"path":"01/a.asset","md5":"m","size":5,"tag":2,)"
              R"("priority":7,"options":17}]})");
}

TEST_F(ContentRecordsTest, AFileListThatLeadsAstrayIsRefusedWhole)
{
    // The bad path stands behind a good entry, and still nothing of the list is accepted. Even
    // a/../b is refused, which would stay inside the folder. The last case fails because the path
    // good occurs twice.
    for (const char* path :
         {"", "/etc/passwd", "../a", "a/../../b", "a/../b", "a//b", "./a", "a/", "c:\\\\a", "a\\\\b", "good"})
        EXPECT_FALSE(FilesFrom(R"({"path":"good"},{"path":")" + std::string(path) + "\"}")) << path;
    EXPECT_FALSE(FilesFrom("null"));
}

// Keys and indexes are parallel lists: one has index 0 and so lies in a.asset. Of the rest, 7 is
// past the three names, -2 is negative, and the fifth key has no index. The checksum is too large
// for a signed 32-bit number.
const std::string c_manifest = R"({
    "m_AssetBundleNames": ["a.asset", "b.asset", "c.asset"],
    "m_AssetBundleInfos": [{"m_AssetBundleCrc": 4000000000, "m_AssetBundleDependencies": [2, 1, 9, -1]}, {}],
    "m_AssetRomKeySer": ["one", "two", "lost", "faulty", "no index"],
    "m_AssetRomIndexSer": [0, 1, 7, -2]})";

class ManifestTest : public ContentRecordsTest, public testing::WithParamInterface<ContentFile>
{
};
// As any record, and in the form that large ones take.
INSTANTIATE_TEST_SUITE_P(Forms, ManifestTest,
                         testing::Values(ContentFile{"xassetmanifest.asset",
                                                     R"({"type": "XAssetManifest", "fields": )" + c_manifest +
                                                         "}"},
                                         ContentFile{"xassetmanifest.manifest", c_manifest}),
                         [](const auto& form) { return "Form" + std::to_string(form.index); });

TEST_P(ManifestTest, KnowsBundlesAndWhatTheyNeed)
{
    Ref<Bundle> bundle = OpenBundle({GetParam()});
    Ref<XAssetManifest> manifest = bundle->Load<XAssetManifest>("xassetmanifest");
    ASSERT_TRUE(manifest);
    const std::pair<const char*, const char*> cases[] = {{"one", "a.asset"}, {"two", "b.asset"},
                                                         {"lost", ""},       {"faulty", ""},
                                                         {"no index", ""},   {"other", ""}};
    for (auto [asset, name] : cases)
    {
        EXPECT_EQ(manifest->GetAssetBundleNameAtAssetName(asset), name) << asset;
        EXPECT_EQ(manifest->ContainsAsset(asset), *name != 0) << asset;
    }
    // The answer keeps order and length of the stored indexes 2, 1, 9, -1: those out of range
    // become empty names and are not left out.
    EXPECT_THAT(manifest->GetAllDependencies("a.asset"), ElementsAre("c.asset", "b.asset", "", ""));
    for (const char* name : {"b.asset", "c.asset", "other"})
    {
        EXPECT_THAT(manifest->GetAllDependencies(name), IsEmpty());
        EXPECT_EQ(manifest->GetAssetBundleCrc(name), 0u);
    }
    EXPECT_EQ(manifest->GetAssetBundleCrc("a.asset"), 4000000000u);

    // As written and read again.
    Result<Ref<XAssetManifest>> copy = FromJson<XAssetManifest>(ToJson(*manifest));
    ASSERT_TRUE(copy) << copy.error();
    EXPECT_TRUE((*copy)->ContainsAsset("two"));
}

TEST_F(ContentRecordsTest, ADamagedManifestIsRefused)
{
    const std::string bytes = (*FromJson<XAssetManifest>(c_manifest))->ToBytes();
    // A prefix of any length short of the whole must throw. For a changed byte, below, reading may
    // succeed or throw a std::exception; what counts is that it does nothing worse.
    for (std::size_t size = 0; size < bytes.size(); ++size)
        EXPECT_THROW(New<XAssetManifest>()->FromBytes(bytes.substr(0, size)), std::exception) << size;
    for (std::size_t at = 0; at < bytes.size(); ++at)
    {
        std::string damaged = bytes;
        damaged[at] = '\xff';
        try // some of it may still make sense
        {
            New<XAssetManifest>()->FromBytes(damaged);
        }
        catch (const std::exception&)
        {
        }
    }
}

TEST_F(ContentRecordsTest, TheFirstOfANameCounts)
{
    Result<Ref<AssetManifest>> map = FromJson<AssetManifest>(
        R"({"m_AssetList":[{"m_AssetName":"a","m_AssetPath":"1"},{"m_AssetName":"a","m_AssetPath":"2"}]})");
    ASSERT_TRUE(map) << map.error();
    EXPECT_EQ((*map)->GetAssetPath("a"), "1");
    EXPECT_EQ((*map)->GetAssetPath("b"), "");
    EXPECT_THAT(ToJson(**map), HasSubstr(R"([{"m_AssetName":"a","m_AssetPath":"1"}])"));
    (*map)->Clear();
    EXPECT_FALSE((*map)->ContainsAsset("a"));

    // Recording a name again moves it to the end: A, B, A leaves B, A, with the latest last and no
    // duplicates.
    AssetsRecord record;
    for (const char* name : {"A", "B", "A"})
        record.Record(name);
    EXPECT_THAT(record.p_Assets, ElementsAre("B", "A"));
}

TEST_F(ContentRecordsTest, AnAnimationPackKeepsTheMapOfItsFirstUse)
{
    auto pack = New<AnimationPack>();
    auto old = New<AnimationClip>(), fresh = New<AnimationClip>();
    pack->AddClip("run", old);
    pack->AddClip("stand", old);
    pack->AddClip("run", fresh);
    EXPECT_EQ(pack->Count(), 2);
    EXPECT_EQ(pack->GetClip("run"), fresh);
    // The first GetClip() has fixed the lookup map. A clip added later is counted but not found,
    // whereas the second run, added before that call, has replaced the first.
    pack->AddClip("swim", fresh);
    EXPECT_EQ(pack->Count(), 3);
    EXPECT_FALSE(pack->GetClip("swim"));
    pack->Clean();
    EXPECT_EQ(pack->Count(), 0);
    EXPECT_FALSE(pack->GetClip("run"));
}
} // namespace
