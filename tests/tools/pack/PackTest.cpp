/*
 * Writes a small content folder into a scratch folder, packs it and reads back the bundles, lists
 * and tables that come out. The fixture makes fresh content and options for a test; the test then
 * changes some of them, calls Pack and looks at the output, the warnings or the error. Most tests
 * call Pack within this process, where the component Beacon is registered. The last ones run the
 * packing program as a process of its own, which does not know Beacon, and judge it by its exit
 * code and what it writes to the error stream.
 */
#include "client/assets/XAssetManifest.h"
#include "client/core/XAssetsFiles.h"
#include "client/core/XVersionFile.h"
#include "engine/assets/Bundle.h"
#include "engine/assets/JsonRecord.h"
#include "engine/assets/TextAsset.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "engine/media/AudioClip.h"
#include "engine/media/VideoFile.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"
#include "engine/rendering/textures/Sprite.h"
#include "tests/support/ScratchFolder.h"
#include "tools/pack/Packer.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace
{
// Gives the test content something to refer from: twin needs an object from another asset, while
// sparks holds plain text that may happen to look like the name of an asset.
class Beacon : public Component
{
    REGISTERED(Beacon)

public:
    Ref<SceneObject> twin;
    std::vector<std::string> sparks;
};
} // namespace

// Without this the prefabs below could not be packed, as "type": "Beacon" is looked up among the
// registered components. The names given here are the ones the JSON uses.
REGISTER(Beacon, Component)
{
    c.Field<&Beacon::twin>("twin");
    c.Field<&Beacon::sparks>("sparks");
}

namespace
{
using testing::ElementsAre;
using testing::HasSubstr;

// The text of a prefab whose Beacon.twin points to the asset. The name is pasted in as it is, so
// it must need no escaping in JSON.
std::string Referring(const std::string& asset)
{
    return R"({"components": [{"type": "Beacon", "fields": {"twin": {"asset": ")" + asset + R"("}}}]})";
}

struct PackTest : testing::Test
{
    ScratchFolder folder;
    // Has to stay below folder, since members are initialized in the order of their declaration
    // and both paths are made from it.
    PackOptions options{.content = folder / "content", .output = folder / "out"};

    // Replaces the file if there is one, which is how tests change the content of SetUp. A failed
    // ASSERT leaves only this function, not the test that called it.
    void Write(const std::string& name, const std::string& text)
    {
        ASSERT_TRUE(Files::CreateFoldersFor(options.content + '/' + name));
        ASSERT_TRUE(Files::Write(options.content + '/' + name, text));
    }

    void SetUp() override
    {
        // The references form a chain over three bundles: z.prefab in 01/gui/view.asset needs
        // Lamp.prefab in 02/shared.asset, which needs deep.prefab in 02/deep.asset, there named
        // without its ending. Every file written below is covered by a bundle or by "package",
        // because a file in neither is a fault.
        Write("bundles.json", R"({
            "program": {"svnVer": "12", "buildDate": "today"},
            "bundles": {
                "00/00000000000000000000000000000000.asset": {"files": ["scripts/"], "options": ["BUILDING", "LUA"]},
                "01/gui/view.asset": {"files": ["ui/z.prefab", "ui/"], "tag": 3, "priority": 9},
                "02/shared.asset": {"files": ["shared/"], "options": ["BUILDING", "LAUNCHDOWNLOAD"]},
                "02/deep.asset": {"files": ["deep/"]},
                "03/city.asset": {"files": ["worlds/"]},
                "builtin.bundle": {"files": ["builtin/"], "inPackage": true}},
            "package": ["launch/loading.mp4", "launch/Video/night.mp4"]})");
        Write("scripts/game/config/launcher.lua", "return 1");
        Write("ui/a.prefab", "{}");
        Write("ui/z.prefab", Referring("Lamp.prefab"));
        Write("shared/Lamp.prefab", Referring("deep"));
        Write("deep/deep.prefab", "{}");
        Write("worlds/city/Plain.scene", R"({"objects": [{"name": "Root"}]})");
        Write("builtin/Shadow/Blob.prefab", "{}");
        Write("launch/loading.mp4", "film");
        Write("launch/Video/night.mp4", "a story's");
    }

    // After a failure this returns null, with the error already reported. Pass a checksum where
    // the manifest gives one.
    Ref<Bundle> Open(const std::string& path, std::uint32_t checksum = 0)
    {
        Result<Ref<Bundle>> bundle = Bundle::Open(options.output + '/' + path, checksum);
        EXPECT_TRUE(bundle) << bundle.error();
        return bundle ? *bundle : nullptr;
    }

    // A file that can't be read gives the text "missing", so tests can compare without checking
    // first. AFaultIsToldAndNothingIsWritten uses it to see whether a file was there before.
    std::string Read(const std::string& path) { return Files::ReadBytes(path).ValueOr("missing"); }
};

TEST_F(PackTest, WritesBundlesWithTheirLists)
{
    Result<void> packed = Pack(options);
    ASSERT_TRUE(packed) << packed.error();
    // Scripts are named by their path below "scripts/" with dots for slashes, so
    // scripts/game/config/launcher.lua becomes game.config.launcher.lua.
    EXPECT_THAT(Open("00/00000000000000000000000000000000.asset")->names(),
                ElementsAre("game.config.launcher.lua"));
    // The order follows "files": z.prefab is listed by itself ahead of the folder "ui/", so it
    // comes first and is not taken a second time with the folder.
    EXPECT_THAT(Open("01/gui/view.asset")->names(), ElementsAre("z.prefab", "a.prefab"));
    EXPECT_THAT(Open("03/city.asset")->scenePaths(), ElementsAre("worlds/city/Plain.scene"));

    auto version = FromJson<XVersionFile>(Read(options.output + "/version.txt"));
    ASSERT_TRUE(version) << version.error();
    EXPECT_EQ((*version)->p_DevVersion.svnVer, "12");
    // The sums are of the finished bundle files, so version.txt can only be completed after both
    // lists have been written.
    EXPECT_EQ((*version)->p_files_md5, Md5Hex(Read(options.output + "/files")));
    EXPECT_EQ((*version)->p_manifest_md5, Md5Hex(Read(options.output + "/xassetmanifest")));

    Ref<Bundle> files = Open("files");
    auto list = FromJson<XAssetsFiles>(files->Load<TextAsset>(files->names()[0])->text());
    ASSERT_TRUE(list) << list.error();
    // Six bundles are planned, but builtin.bundle has "inPackage" and is not counted.
    EXPECT_EQ((*list)->p_FileCount, 5);
    const XAssetsFiles::FileStruct& entry = *(*list)->allFilesMap().at("01/gui/view.asset");
    std::string view = Read(options.output + "/01/gui/view.asset");
    EXPECT_EQ(entry.md5, Md5Hex(view));
    EXPECT_EQ(entry.size, view.size());
    EXPECT_EQ(std::tuple(entry.tag, entry.priority), std::tuple(3, 9));
    // The first entry is the script bundle, whose options BUILDING and LUA are joined as bits: 1 |
    // 4 gives 5.
    EXPECT_EQ(int((*list)->p_AllFiles[0]->options), 1 | 4);

    Ref<Bundle> bundle = Open("xassetmanifest");
    auto* manifest = bundle->Load<XAssetManifest>(bundle->names()[0]);
    ASSERT_TRUE(manifest);
    EXPECT_EQ(manifest->assetBundleNames().size(), 5u);
    // view.asset refers to shared.asset only; deep.asset has to be found by following the chain
    // one step further.
    EXPECT_THAT(manifest->GetAllDependencies("01/gui/view.asset"),
                testing::UnorderedElementsAre("02/shared.asset", "02/deep.asset"));
    // Opens each listed bundle with the checksum the manifest holds for it, so that the two are
    // known to agree.
    for (const std::string& name : manifest->assetBundleNames())
        EXPECT_TRUE(Open(name, manifest->GetAssetBundleCrc(name))) << name;
    // Assets are looked up by file name alone, without a folder, which is why two bundles may not
    // hold the same name.
    EXPECT_EQ(manifest->GetAssetBundleNameAtAssetName("Lamp.prefab"), "02/shared.asset");
    EXPECT_EQ(manifest->GetAssetBundleNameAtAssetName("Plain.scene"), "03/city.asset");
    EXPECT_FALSE(manifest->ContainsAsset("game.config.launcher.lua"))
        << "the script loader finds these by itself";
}

TEST_F(PackTest, WritesThePackageWithItsTables)
{
    options.package = folder / "package";
    options.convertNames = true;
    // 0x15A is 346 in decimal, the form in which assetmodify.txt holds it. It is wider than a byte
    // on purpose: only the low byte, 0x5A, changes the content.
    options.mask = 0x15A;
    Result<void> packed = Pack(options);
    ASSERT_TRUE(packed) << packed.error();
    std::string content = options.package + "/A_AssetBundles/";
    std::string shared = Read(options.output + "/02/shared.asset");
    std::string stored = Read(content + Md5Hex("02/shared.asset"));
    // A line holds the bundle's name, the name it is stored under, which is the MD5 of that name,
    // and the MD5 of the stored bytes, thus taken after the mask was applied.
    EXPECT_THAT(Read(content + "convert.txt"),
                HasSubstr("\n02/shared.asset|" + Md5Hex("02/shared.asset") + '|' + Md5Hex(stored) + '\n'));
    EXPECT_THAT(Read(content + "assetmodify.txt"), HasSubstr("\n02/shared.asset|346\n"));
    // Applying XOR with the same byte again restores the bundle, which must then equal the one in
    // the output folder.
    for (char& byte : stored)
        byte ^= 0x5A;
    EXPECT_EQ(stored, shared);
    EXPECT_FALSE(Files::Exists(content + Md5Hex("02/deep.asset"))) << "it is no part of the package";
    // The version file keeps its name and is not masked, unlike the bundles beside it.
    EXPECT_EQ(Read(content + "version.txt"), Read(options.output + "/version.txt"));

    // "launch/" is dropped from the path, but folders below it stay, as with Video/night.mp4.
    EXPECT_EQ(Read(options.package + "/loading.mp4"), "film");
    EXPECT_EQ(Read(options.package + "/Video/night.mp4"), "a story's") << "where stories look for it";
    EXPECT_EQ(Read(options.package + "/streamingAssetsMap.txt"),
              "loading.mp4,loading.mp4\nVideo/night.mp4,Video/night.mp4\n");
    // This bundle lies beside A_AssetBundles under its plain name and opens as it is, although
    // names are converted and a mask is set.
    Result<Ref<Bundle>> builtin = Bundle::Open(options.package + "/builtin.bundle");
    ASSERT_TRUE(builtin) << builtin.error();
    // Its assets keep their path below "builtin/", in small letters, where other bundles use the
    // file name.
    EXPECT_THAT((*builtin)->names(), ElementsAre("shadow/blob.prefab"));
}

TEST_F(PackTest, FieldsReferIntoCopiesOfTemplates)
{
    // Knob exists only in this template. "Door/Knob" can thus be found only if the reference is
    // followed into the copy that Door becomes; "Door/Lock" shows that a wrong path there is still
    // noticed.
    Write("deep/deep.prefab", R"({"children": [{"name": "Knob"}]})");
    const auto door = [](const std::string& part)
    {
        return R"({"components": [{"type": "Beacon", "fields": {"twin": {"ref": "Door/)" + part +
               R"("}}}], "children": [{"name": "Door", "template": {"asset": "deep.prefab"}}]})";
    };
    Write("ui/a.prefab", door("Knob"));
    const Result<void> packed = Pack(options);
    EXPECT_TRUE(packed) << packed.error();
    Write("ui/a.prefab", door("Lock"));
    EXPECT_THAT(Pack(options).error(), HasSubstr("\"Door/Lock\" leads to no"));
}

TEST_F(PackTest, EqualContentGivesEqualFiles)
{
    ASSERT_TRUE(Pack(options));
    std::string first = options.output;
    // A second folder shows that neither the time nor the place of packing gets into the files.
    options.output = folder / "again";
    ASSERT_TRUE(Pack(options));
    for (const char* file : {"files", "xassetmanifest", "version.txt", "01/gui/view.asset"})
        EXPECT_EQ(Read(first + '/' + file), Read(options.output + '/' + file)) << file;
}

TEST_F(PackTest, SketchesBecomePicturesSoundsAndVideos)
{
    Write("bundles.json", R"({"bundles": {"x": {"files": ["x/"]}}, "package": ["intro.mp4.sketch"]})");
    // At a tempo of 60 a beat lasts one second: A4 sounds from 0 to 1, then comes half a second of
    // silence, then C#5 from 1.5 to 2.
    Write("x/two.wav.sketch",
          R"({"tempo": 60, "voices": [{"notes": "A4:1 -:0.5 C#5:0.5", "wave": "Square"}]})");
    Write("intro.mp4.sketch", R"({"film": {"seconds": 1, "colors": [[1, 0, 0, 1]]}})");
    Write("x/frame.png.sketch", R"({"painting": {"width": 8, "height": 8, "layers": [
        {"stroke": "Panel", "colors": [[0, 0, 1, 1]], "at": [4, 4], "size": [4, 4]}]}})");
    // The settings belong to the sketch and carry its full name with ".json" added. They make the
    // picture load as a Sprite.
    Write("x/frame.png.sketch.json", R"({"isSprite": true, "border": [1, 2, 3, 4]})");
    // The new bundles.json no longer names these folders, and files that belong to no bundle would
    // make Pack fail.
    for (const char* unused : {"scripts", "ui", "shared", "deep", "worlds", "builtin", "launch"})
        ASSERT_TRUE(Files::DeleteTree(options.content + '/' + unused));
    options.package = folder / "package";
    options.drawn = folder / "drawn";
    Result<void> packed = Pack(options);
    ASSERT_TRUE(packed) << packed.error();
    const std::string drawn = Read(options.output + "/x");
    ASSERT_TRUE(Pack(options));
    EXPECT_EQ(Read(options.output + "/x"), drawn) << "taken from what was kept";
    Ref<Bundle> bundle = Open("x");
    // The asset goes by the name of what was drawn, without ".sketch".
    auto* frame = bundle->Load<Sprite>("frame.png");
    ASSERT_TRUE(frame);
    EXPECT_EQ(frame->border(), Vector4(1, 2, 3, 4));
    EXPECT_EQ(frame->texture()->GetPixel(4, 4), (Color{0, 0, 1, 1}));
    // The panel is 4 wide and placed at 4, so column 1 lies outside it and stays clear.
    EXPECT_EQ(frame->texture()->GetPixel(1, 4).a, 0);
    auto* clip = bundle->Load<AudioClip>("two.wav");
    ASSERT_TRUE(clip);
    EXPECT_EQ(clip->length(), 2);
    // How often a note goes up through 0 in its half a second.
    auto tone = [&](int from)
    {
        std::span<const float> part =
            clip->samples().subspan(std::size_t(from), std::size_t(clip->rate()) / 2);
        int waves = 0;
        for (std::size_t i = 1; i < part.size(); ++i)
            waves += part[i - 1] <= 0 && part[i] > 0;
        return waves;
    };
    // A4 has 440 waves a second, hence 220 in half a second; C#5 has about 554, hence 277. The 2
    // allows for waves cut at the ends of the part.
    EXPECT_NEAR(tone(0), 220, 2);
    // One second in, the rest begins, so the signal never crosses zero there.
    EXPECT_EQ(tone(clip->rate()), 0);
    EXPECT_NEAR(tone(clip->rate() * 3 / 2), 277, 2);

    std::atomic<bool> stop = false;
    auto video = VideoFile::Open({.address = options.package + "/intro.mp4"}, stop);
    ASSERT_TRUE(video) << video.error();
    EXPECT_EQ((*video)->length(), 1);

    Write("x/two.wav.sketch", R"({"voices": [{"notes": "H4"}]})");
    EXPECT_EQ(Pack(options).error(), "x/two.wav.sketch: \"H4\" is no note");
}

TEST_F(PackTest, WarnsOfWhatIsLikelyAMistake)
{
    std::vector<std::string> warnings;
    options.warn = [&](const std::string& line) { warnings.push_back(line); };
    // Defines globals in two ways, both of which launcher.lua uses without a warning. After "local
    // _ENV" the names in the last line are fields of that table, so neither "all" nor "mine" may
    // be reported.
    Write("scripts/game/names.lua", "function greet() end\n_G.farewell = greet\nlocal _ENV = {}\nall = mine");
    std::string large = "local words = {"; // its names no longer fit into the instructions
    for (int i = 0; i < 300; ++i)
        large += '"' + std::to_string(i) + "\",";
    Write("ui/twice.prefab", R"({"children": [{"name": "a"}], "name": "twice", "children": []})");
    // A vector read from a native object is a copy. Changing it in a local and assigning it back
    // is right, and own is a plain table whose fields may be changed freely; neither gives a
    // warning. Only the fourth and fifth line do, the fifth reaching box from an inner function.
    Write("scripts/game/parts.lua", R"(local box, own = native.SceneObject('box'), {transform = {place = {}}}
        local at = box.transform.position at.x = 5 box.transform.position = at box.transform.place.x = 5
        own.transform.place.x = 5 own.position = at own.position.x = 1 own.transform.position.x = 5
        box.transform.position.y = at.x + math.max(1, 2)
        return function() box.transform.localScale.x = 2 end)");
    // After 300 strings, "late" must still count as defined, since launcher.lua calls it, and the
    // misspelled "laet" must still be caught.
    Write("scripts/game/large.lua", large + "}\nfunction late() return words end\nreturn laet");
    Write("scripts/game/config/launcher.lua", R"(
        local function act()
            greet() farewell() late() print_info(native.Clock.time, string.format("x"))
            print_error("x")
            native.util.isNull(native.Log.Level.Info.name) native.SceneObject.Find("x"):Fnd(native.Clock.time.x)
            local level = native.Log.Level.Inof
            native.Log.Levl("x") native.SceneObject:Fnd("x")
            require("game.names") require("native.util") require("game.name") require("game." .. level)
        end)");
    Write("ui/stone.mesh", R"({"vertices": [[0, 0, 0], [1, 0, 0], [0, 1, 0]], "uv": [[0, 0], [1, 0]],
                               "subMeshes": [{"triangles": [0, 1, 2]}]})");
    // The material below asks for "stone.shader"; names of assets match whatever the case of their
    // letters.
    Write("ui/Stone.shader", R"({"shaderName": "X_Shader/B_Scene/Light BlinnPhong"})");
    // Right and wrong entries are mixed, so that _Cutoff and _ALPHATEST_ON show that known names
    // pass.
    Write("ui/stone.mat", R"({"shader": {"asset": "stone.shader"}, "keywords": ["_ALPHATEST_ON", "_WIND"],
                              "numbers": {"_Cutof": 1, "_Cutoff": 1, "_Color": 1}})");
    Write("ui/bare.mat", "{}");
    Write("ui/bare.prefab", R"({"children": [{"name": "stone", "components": [
        {"type": "MeshFilter", "fields": {"mesh": {"asset": "stone.mesh"}}}, {"type": "MeshRenderer"}]}]})");
    Write("ui/roll.anim", R"({"curves": [{"property": "localPositon.x", "curve": [[0, 0], [1, 1]]},
        {"property": "localPosition.x", "curve": [[0, 0], [1, 1]]},
        {"target": "Transform", "property": "localScale.x", "curve": [[0, 0], [1, 1]]},
        {"target": "Transfrm", "property": "localScale.x", "curve": [[0, 0], [1, 1]]}]})");
    Write("ui/roll.controller", R"({"layers": [{"states": [{"name": "roll"}, {"name": "roll"}]}]})");
    const Result<void> packed = Pack(options);
    EXPECT_TRUE(packed) << packed.error();
    // The list is complete and in order, so a warning too many fails the test as well. Files come
    // sorted by path, whatever order they were written in.
    EXPECT_THAT(
        warnings,
        ElementsAre("scripts/game/config/launcher.lua:4: nothing defines the global \"print_error\"",
                    "scripts/game/config/launcher.lua:6: nothing defines \"native.Log.Level.Inof\"",
                    "scripts/game/config/launcher.lua:7: nothing defines \"native.Log.Levl\"",
                    "scripts/game/config/launcher.lua:7: nothing defines \"native.SceneObject.Fnd\"",
                    "scripts/game/config/launcher.lua:8: there is no module \"game.name\"",
                    "scripts/game/large.lua:3: nothing defines the global \"laet\"",
                    "scripts/game/parts.lua:4: \"position.y\" changes a copy only; assign the whole vector",
                    "scripts/game/parts.lua:5: \"localScale.x\" changes a copy only; assign the whole vector",
                    "ui/bare.mat: shader: without one it shows nothing",
                    "ui/bare.prefab: bare/stone MeshRenderer.materials: without one it shows nothing",
                    "ui/roll.anim: curves[0].property: there is no \"localPositon\" to animate",
                    "ui/roll.anim: curves[3].target: there is no component \"Transfrm\"",
                    "ui/roll.controller: layers[0].states: there are two of the name \"roll\"; only the "
                    "first one counts",
                    "ui/stone.mat: numbers._Color: X_Shader/B_Scene/Light BlinnPhong has no such number",
                    "ui/stone.mat: numbers._Cutof: X_Shader/B_Scene/Light BlinnPhong has no such number",
                    "ui/stone.mat: keywords: X_Shader/B_Scene/Light BlinnPhong has no \"_WIND\"",
                    "ui/stone.mesh: uv: 2 for 3 vertices, so none of them counts",
                    "ui/twice.prefab: \"children\" stands twice in one object; only the last one counts"));
}

TEST_F(PackTest, AFaultIsToldAndNothingIsWritten)
{
    // The faults are tried one after another on the same content. In the case of sparks the first
    // six texts must pass and only the seventh, with index 6, be taken for a misspelled asset.
    const std::tuple<const char*, std::string, const char*> cases[] = {
        {"ui/b.prefab", Referring("none.png"),
         "01/gui/view.asset/b.prefab: b Beacon.twin: there is no SceneObject \"none.png\""},
        {"ui/b.prefab",
         R"({"components": [{"type": "Beacon", "fields": {"sparks": [
             "Lamp.prefab", "loading.mp4", "sky/new.png", "_low.png", "icon{0}.png", "Mr. Png", "Lmap.prefab"]}}]})",
         "01/gui/view.asset/b.prefab: b Beacon.sparks[6]: there is no asset \"Lmap.prefab\""},
        {"ui/A.PREFAB", "{}", "another file has this name"},
        {"ui/lamp.prefab", "{}", "has an asset of this name too"},
        {"lost.txt", "", "lost.txt: it is in no bundle"},
        {"ui/icon.png.json", "{}", "ui/icon.png.json: there is no file ui/icon.png for these settings"},
        {"ui/b.prefab", R"({"template": {"asset": "Lamp.prefab"}})",
         "b: only what lies below another object can be a copy of a template"},
        {"bundles.json", R"({"bundles": {"x": {"file": []}}})",
         "bundles.json: bundles.x.file: PlannedBundle has no such field"},
        {"bundles.json", R"({"bundles": {"x": {"files": ["y"]}}})", "x: there is no file y"},
        {"bundles.json", R"({"bundles": {"x": {"files": ["ui/", "shared/", "deep/"], "options": ["FAST"]}}})",
         "FileOptions has no value \"FAST\""},
    };
    for (const auto& [name, text, fault] : cases)
    {
        // Kept to undo the change below; otherwise a fault would still be there in the next case
        // and could hide its error.
        std::string before = Read(options.content + '/' + name);
        Write(name, text);
        EXPECT_THAT(Pack(options).error(), HasSubstr(fault));
        // No case packs successfully, so the folder would exist only if Pack had begun to write
        // before it found the fault.
        EXPECT_FALSE(Files::FolderExists(options.output));
        if (before == "missing")
            ASSERT_TRUE(Files::Delete(options.content + '/' + name));
        else
            Write(name, before);
    }
}

/// Runs the program, which knows the classes of all folders.
struct PackProgramTest : PackTest
{
    // Leaves out the usual content, which uses Beacon, a component the program does not have.
    // Folder and options are still set, being members with initializers.
    void SetUp() override {}

    // Packs the folder with the program and returns what it wrote to the error stream, empty if
    // all went well. The shell creates the file "errors" even if nothing is written, so Read gives
    // empty text then and not "missing".
    std::string Run(const std::string& content)
    {
        std::string command =
            PROGRAM " " + content + ' ' + options.output + " 2> " + folder.path() + "/errors";
        int code = std::system(command.c_str());
        std::string errors = Read(folder / "errors");
        // Exit code and error text must agree: a failure without a message is wrong, and so is a
        // message with exit code 0.
        EXPECT_EQ(code != 0, !errors.empty());
        return errors;
    }
};

TEST_F(PackProgramTest, KnowsWhatOnlyContentNames)
{
    Write("bundles.json", R"({"bundles": {"x": {"files": ["x/"]}}})");
    Write("x/a.prefab", R"({"components": [{"type": "Camera"}],
                            "children": [{"name": "b", "rect": {"pivot": [0, 1]}}]})");
    EXPECT_EQ(Run(options.content), "");
    EXPECT_TRUE(Files::Exists(options.output + "/x"));
    // The same type packs in the tests above, because it is registered in this test's executable
    // but not in the program.
    Write("x/a.prefab", R"({"components": [{"type": "Beacon"}]})");
    EXPECT_EQ(Run(options.content), "x/a.prefab: a: there is no component \"Beacon\"\n");
}

TEST_F(PackProgramTest, OurOwnContentIsSound)
{
    // These paths are relative, so the test must be started in the folder that holds both.
    EXPECT_EQ(Run("content"), "");
    EXPECT_EQ(Run("tests/content"), "");
}
} // namespace
