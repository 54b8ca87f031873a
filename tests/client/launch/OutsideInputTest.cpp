#include "client/assets/AssetConvertManager.h"
#include "client/assets/XAssetManifest.h"
#include "client/core/ClientSettings.h"
#include "client/core/ReplyText.h"
#include "client/core/StringUtils.h"
#include "client/core/XAssetsFiles.h"
#include "client/core/XConfig.h"
#include "client/core/XVersionFile.h"
#include "client/gui/texts/LRichText.h"
#include "engine/assets/AssetKinds.h"
#include "engine/assets/AssetReferences.h"
#include "engine/assets/JsonRecord.h"
#include "engine/io/Files.h"
#include "engine/ui/TextMarkup.h"
#include "tests/client/ClientFixture.h"
#include "tests/support/Fuzz.h"
#include "tools/studio/Sketch.h"

namespace
{
/// One who reads what comes from outside the program, with an example of what is meant for it.
struct Reader
{
    const char* name;
    std::string seed;
    std::function<void(const std::string& input)> read;
};

template <class T>
void ReadRecord(const std::string& input)
{
    (void)FromJson<T>(input);
}

/// Everything that downloaded bundles can hold, by the kind of its file.
Reader Asset(const char* file, std::string seed)
{
    return {file, std::move(seed),
            [file](const std::string& input)
            {
                AssetFile asset{
                    .name = file, .bytes = input, .references = std::make_shared<AssetReferences>()};
                AssetObjects made;
                AssetKinds::Find(file)->read(std::move(asset))(made);
            }};
}

std::string Drawn(const char* file, std::string_view sketch)
{
    return *Sketch::Draw(sketch, file);
}

void ReadTexts(const std::string& input)
{
    std::vector<TextCharacter> characters;
    std::vector<TextLink> links;
    for (MarkupKind kind : {MarkupKind::Plain, MarkupKind::Mesh})
        ReadMarkup(input, {}, kind, characters, &links);
    using VIrad::Utils::StringUtils;
    StringUtils::VldString(input);
    StringUtils::AnalysisRtf(input);
    StringUtils::GetHtmlEditReplace(input);
    StringUtils::GetSubString(input, 7, true);
    XGUI::LRichText::parseRichElemString(input, {});
}

class OutsideInputTest : public ClientTest
{
protected:
    void SetUp() override
    {
        ClientTest::SetUp();
        Log::SetSink([](Log::Level, std::string_view) {}); // faults may be logged
    }
};

TEST_F(OutsideInputTest, FuzzAllReaders)
{
    auto table = [this](const char* file, auto read)
    {
        return [this, file, read](const std::string& input)
        {
            WritePackage("A_AssetBundles/" + std::string(file), input);
            read(*AssetManagement::AssetConvertManager::Instance());
        };
    };
    using Tables = AssetManagement::AssetConvertManager;
    const std::vector<Reader> readers = {
        {"manifest",
         R"({"m_AssetBundleNames": ["a"], "m_AssetBundleInfos": [{"m_AssetBundleCrc": 1,
             "m_AssetBundleDependencies": [0]}], "m_AssetRomKeySer": ["x.png"], "m_AssetRomIndexSer": [0]})",
         &ReadRecord<XAssetManifest>},
        {"file-list", R"({"p_AllFiles": [{"path": "a/b", "md5": "0", "size": 1, "tag": -1, "priority": 2}]})",
         &ReadRecord<XAssetsFiles>},
        {"version", R"({"p_DevVersion": {"svnVer": "1"}, "p_files_md5": "0"})", &ReadRecord<XVersionFile>},
        {"configuration",
         R"({"m_CenterUrl": "http://x/", "m_EntryMode": 1, "m_TestDownloadUrls": ["http://y"]})",
         [](const std::string& input) { XConfig::ReadConfig(input); }},
        {"settings", R"({"signingKey": "k", "crashReportIds": ["1"]})", &ReadRecord<ClientSettings>},
        {"preferences", R"({"a": 1, "b": "x", "c": 0.5})",
         [this](const std::string& input)
         {
             WriteFile(folder / "other", input);
             (void)Preferences::Open(folder / "other");
         }},
        {"reply", R"(%7B%22a%22%3A+%22\u4e2d\n%22%7D)",
         [](const std::string& input)
         {
             (void)DecodeReply(input);
             UndecodedReply undecoded(input);
             WholeReply(input);
         }},
        {"texts",
         R"(<color=#ff0000>a</color><size=20>b</size><link="x">c</link><sprite=1>[d]{e}&nbsp;<lab txt="f" />)",
         &ReadTexts},
        {"convert", "a/b|c|0123\n", table("convert.txt", [](Tables& tables) { tables.ReadCOnvert(); })},
        {"modify", "a/b|17\n", table("assetmodify.txt", [](Tables& tables) { tables.AssetModifyRecord(); })},
        Asset("a.scene",
              R"({"objects": [{"name": "x", "components": [{"type": "Camera", "fields": {"depth": 1}}]}]})"),
        Asset(
            "a.png",
            Drawn(
                "a.png",
                R"({"painting": {"width": 8, "height": 8, "layers": [{"stroke": "Dither", "colors": [[0, 0, 0, 1], [1, 1, 1, 1]]}]}})")),
        Asset("a.wav", Drawn("a.wav", R"({"voices": [{"notes": "C4:0.05"}]})")),
        Asset("a.ttf", Files::ReadBytes("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf").ValueOr("true")),
        Asset("a.mat", R"({"shader": null, "floats": {"_Cutoff": 0.5}})"),
        Asset("a.mesh", R"({"vertices": [[0, 0, 0], [1, 0, 0], [0, 1, 0]], "triangles": [0, 1, 2]})"),
        Asset("a.anim", R"({"length": 1, "curves": []})"),
        Asset("a.controller", R"({"layers": []})"),
        Asset("a.navmesh", "navmesh"),
        Asset("a.spriteasset", R"({"sprites": [null]})"),
        Asset("a.mixer", "{}"),
    };
    for (const Reader& reader : readers)
    {
        SCOPED_TRACE(reader.name);
        int runs = 0;
        Fuzz(
            reader.name, {reader.seed},
            [&](const std::string& input)
            {
                reader.read(input);
                if (++runs % 50 == 0)
                    Frame::Run(0); // frees what ended
            },
            0.1);
    }
}
} // namespace
