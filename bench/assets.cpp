// uses client/assets
// What a bundle's size, a template, a full manifest and many bundles in use cost.

#include "bench/Measure.h"
#include "client/assets/AssetBundleManager.h"
#include "client/assets/AssetManager.h"
#include "client/assets/AssetUtility.h"
#include "client/assets/DefaultAssetLoaderOptions.h"
#include "client/assets/XAssetManifest.h"
#include "client/core/AssetDefine.h"
#include "engine/assets/Bundle.h"
#include "engine/assets/BundleWriter.h"
#include "engine/assets/JsonRecord.h"
#include "engine/assets/TextAsset.h"
#include "engine/io/Files.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"
#include "tests/support/ScratchFolder.h"

#include <nlohmann/json.hpp>

// Sets the cost of asset work against plainer code on the same data: loads from a large and a
// small bundle, a prefab and a long record against parsing their JSON, a manifest against hash
// maps. Widget and NameList are registered with the engine under the field names that this JSON
// uses as keys. Data is built ahead of the timed lambdas, so these hold just the work in question.
// Frames comes last in main: it changes file roots, loader options and the download hook for the
// whole program and does not put them back.
class Widget : public Component
{
    REGISTERED(Widget)

public:
    float size = 1;
    std::string text;
    // Written in the template as the name of another child, so loading has to find an object here
    // and not just read a value.
    Ref<Widget> next;
};

REGISTER(Widget, Component)
{
    // The strings are the keys under "fields" in the JSON of Templates; a key changed on one side
    // alone would no longer meet its field.
    c.Field<&Widget::size>("size");
    c.Field<&Widget::text>("text");
    c.Field<&Widget::next>("next");
}

class NameList : public Asset
{
    REGISTERED(NameList)

public:
    std::vector<std::string> names;
    // Runs parallel to names: Records gives entry 12,345 the index 2,345.
    std::vector<int> indices;
};

REGISTER(NameList, Asset)
{
    c.Field<&NameList::names>("names");
    c.Field<&NameList::indices>("indices");
}

namespace
{
// Goes through a real file, so that the bundle is one opened from disk. The file is deleted before
// the return, and later loads have to work from what Open holds, not from the path.
Ref<Bundle> BundleOf(int count)
{
    BundleWriter writer;
    for (int i = 0; i < count; ++i)
        writer.Add("bench", "some_asset_" + std::to_string(i) + ".txt", std::string(1000, 'x'));
    // The count in the name keeps the bundles of 100 and of 10,000 assets in separate files.
    std::string file = std::filesystem::temp_directory_path() / ("virad-bench-" + std::to_string(count));
    if (Result<void> written = Files::Write(file, *writer.Write("bench")); !written)
        throw std::runtime_error(written.error());
    Ref<Bundle> bundle = *Bundle::Open(file);
    (void)Files::Delete(file);
    return bundle;
}

void Loads()
{
    Ref<Bundle> small = BundleOf(100), large = BundleOf(10'000);
    // Makes the work for one side. The counter lives in the returned lambda, so the two sides go
    // round independently.
    auto load = [](Ref<Bundle> bundle, int count)
    {
        return [bundle, count, i = 0]() mutable
        {
            // As many different ones of each, or the processor's cache would decide.
            i = (i + 1) % 100;
            if (i == 0)
                Frame::Run(0); // frees what has ended
            // Both sides go round 100 names, spread over the whole bundle: with i at 7 this is
            // some_asset_7 out of 100 and some_asset_700 out of 10,000. Destroying the asset at
            // once keeps loaded ones from piling up over the calls.
            DestroyNow(bundle->Load("some_asset_" + std::to_string(i * (count / 100))));
        };
    };
    Report("one asset out of 10,000, against one out of 100", Ratio(load(large, 10'000), load(small, 100)),
           1.5);
}

void Templates()
{
    nlohmann::json root = {{"children", nlohmann::json::array()}};
    // Each child carries one Widget whose next names its mirror image: item0 points to item49 and
    // item49 back to item0. Half of the references thus name a child that comes later in the
    // array, and the pairs form cycles.
    for (int i = 0; i < 50; ++i)
        root["children"].push_back({{"name", "item" + std::to_string(i)},
                                    {"components",
                                     {{{"type", "Widget"},
                                       {"fields",
                                        {{"size", i},
                                         {"text", "a text"},
                                         {"next", {{"ref", "item" + std::to_string(49 - i)}}}}}}}}});
    BundleWriter writer;
    writer.Add("bench", "a.prefab", root.dump());
    std::string bytes = *writer.Write("bench");
    Ref<SceneObject> original = (*Bundle::OpenBytes(bytes))->Load<SceneObject>("a");
    std::string text = root.dump();
    Report("opening a bundle and loading a template of 50 objects, against parsing its text",
           Ratio(
               [&]
               {
                   // Each round starts from the bytes again and unloads at its end, so the time
                   // covers opening, building the 50 objects and taking them down. The other side
                   // only parses the text and builds no object.
                   Ref<Bundle> bundle = *Bundle::OpenBytes(bytes);
                   bundle->Load("a");
                   bundle->Unload(true);
               },
               [&] { nlohmann::json parsed = nlohmann::json::parse(text); }),
           5);
}

void Records()
{
    auto list = New<NameList>();
    for (int i = 0; i < 100'000; ++i)
    {
        list->names.push_back("some_folder_some_asset_" + std::to_string(i) + ".prefab");
        list->indices.push_back(i % 10'000);
    }
    // Made once, outside the timing. Both sides start from this same text, so the ratio shows what
    // filling the fields adds to parsing.
    std::string text = ToJson(*list);
    Report("a record with 100,000 names, against parsing its text",
           Ratio([&] { (void)*FromJson<NameList>(text); },
                 [&] { nlohmann::json parsed = nlohmann::json::parse(text); }),
           3);
}

void Manifests()
{
    std::vector<std::string> bundles, assets;
    nlohmann::json infos = nlohmann::json::array(), places = nlohmann::json::array();
    for (int i = 0; i < 10'000; ++i)
    {
        bundles.push_back("05/some_folder/some_bundle_" + std::to_string(i) + ".asset");
        infos.push_back(
            {{"m_AssetBundleCrc", i + 1}, {"m_AssetBundleDependencies", nlohmann::json::array()}});
        // Bundle i needs i % 16 others, from none to 15: bundle 18 needs the two bundles 126 and
        // 127. Over all 10,000 that makes 75,000 entries. The remainder keeps each index inside
        // the list of bundles.
        for (int needed = 0; needed < i % 16; ++needed)
            infos.back()["m_AssetBundleDependencies"].push_back((i * 7 + needed) % 10'000);
    }
    for (int i = 0; i < 100'000; ++i)
    {
        assets.push_back("some_folder_some_asset_" + std::to_string(i) + ".prefab");
        // The place at position i belongs to the asset at position i, so the two lists must grow
        // together. Asset 12,345 lies in bundle 2,345, and each bundle gets ten assets.
        places.push_back(i % 10'000);
    }
    BundleWriter writer;
    writer.Add("bench", "manifest.manifest",
               nlohmann::json{{"m_AssetBundleNames", bundles},
                              {"m_AssetBundleInfos", infos},
                              {"m_AssetRomKeySer", assets},
                              {"m_AssetRomIndexSer", places}}
                   .dump());
    // Has to outlive both lambdas, which read the file again in each round.
    const ScratchFolder folder;
    const std::string file = folder / "manifest";
    if (Result<void> written = Files::Write(file, *writer.Write("bench")); !written)
        throw std::runtime_error(written.error());

    // Asking for the last of the 100,000 names shows that the list was read to its end. A manifest
    // without it throws, so that a broken load can't pass as a fast one.
    auto ready = [&]
    {
        Ref<Bundle> bundle = *Bundle::Open(file);
        if (!bundle->Load<XAssetManifest>("manifest")->ContainsAsset(assets.back()))
            throw std::runtime_error("an asset is missing");
        bundle->Unload(true);
    };
    // The least that a lookup by name needs: the bytes of the file and two maps from name to
    // position, with no parsing and no dependencies. The maps are made anew each time, so their
    // growth and release count too.
    auto plain = [&]
    {
        const std::string bytes = *Files::ReadBytes(file);
        std::unordered_map<std::string, int> byAsset, byBundle;
        for (const std::string& name : assets)
            byAsset.emplace(name, static_cast<int>(byAsset.size()));
        for (const std::string& name : bundles)
            byBundle.emplace(name, static_cast<int>(byBundle.size()));
    };
    Report("a manifest of 100,000 assets and 10,000 bundles, against plain maps", Ratio(ready, plain), 1.5);
}

/// The asset "a7" lies in the bundle "b7". Bundles from "b10000" on never arrive and need 30 others each.
class Options : public AssetManagement::DefaultAssetLoaderOptions
{
public:
    // Goes by length: "b10000" has six characters, "b2999" five. It holds for the names that
    // Frames uses, b0 to b2999 and b10000 to b10199.
    static bool IsLate(const std::string& bundle) { return bundle.size() == 6; }

    std::string GetAssetBundleName(const std::string& asset) const override { return "b" + asset.substr(1); }
    std::vector<std::string> GetAssetBundleDependence(const std::string& bundle) const override
    {
        std::vector<std::string> needed;
        // IsLate stands in the loop condition, so other bundles get an empty list. For "b10000"
        // the sum starts at 70,000 % 3000 = 1000, which gives b1000 to b1029. All of them are
        // below 3000 and so among the bundles that Frames writes.
        for (int i = 0; IsLate(bundle) && i < 30; ++i)
            needed.push_back("b" + std::to_string((std::stoi(bundle.substr(1)) * 7 + i) % 3000));
        return needed;
    }
    bool GetAssetBundleIsBuildin(const std::string& bundle) const override { return !IsLate(bundle); }
    bool GetAssetBundleIsNeeedDownload(const std::string&) const override { return true; }
    bool IsEditorLoad(const std::string&) const override { return false; }
};

// Neither finishes nor aborts, so a loader that depends on it gets no result and no failure to act
// on.
class LateDownload : public AssetManagement::BundleDownload
{
public:
    void Update() override {}
    bool IsDone() override { return false; }
    std::int64_t GetReceivedBytes() const override { return 0; }
    bool IsAborted() const override { return false; }
};

void Frames()
{
    using namespace AssetManagement;
    const ScratchFolder folder;
    Files::SetRoots({.package = folder / "package", .persistentData = folder / "data"});
    AssetDefine::Reset();
    (void)Files::CreateFolders(AssetDefine::BuildinAssetPath());
    // Log lines would add their own time and allocations to the frames.
    AssetManager::LogEnabled = AssetBundleManager::testlog = false;
    AssetManager::Instance()->Initialize(New<Options>());
    BundleDownload::s_Start = [](const auto&...) -> Ref<BundleDownload> { return New<LateDownload>(); };

    // Keeps the loaders, and with them their bundles, in use until the function ends.
    std::vector<Ref<AssetInternalLoader>> loaders;
    for (int i = 0; i < 3000; ++i)
    {
        const std::string number = std::to_string(i);
        BundleWriter writer;
        writer.Add("b" + number, "a" + number + ".txt", "text");
        if (!Files::Write(AssetDefine::BuildinAssetPath() + "b" + number, *writer.Write("b" + number)))
            throw std::runtime_error("no room for the bundles");
        loaders.emplace_back(AssetUtility::LoadAsset<TextAsset>("a" + number));
    }
    while (!std::all_of(loaders.begin(), loaders.end(), [](auto& loader) { return loader->IsDone(); }))
        Frame::Run(0.02);
    // Being done does not mean having succeeded, so the object itself is asked for. A failed load
    // would otherwise be counted as a held bundle.
    for (const Ref<AssetInternalLoader>& loader : loaders)
        if (!loader->GetRawObject<TextAsset>())
            throw std::runtime_error(loader->assetName() + " did not come: " + loader->Error());
    auto frame = [] { Frame::Run(0.02); };
    frame();
    ReportAllocations("a frame with 3,000 held bundles", AllocationsOf(frame));
    std::printf("  %.0f us\n", SecondsFor(frame) * 1e6);

    for (int i = 10'000; i < 10'200; ++i)
        loaders.emplace_back(AssetUtility::LoadAsset<TextAsset>("a" + std::to_string(i)));
    for (int i = 0; i < 3; ++i)
        frame();
    // Exactly 200 means that the 3,000 finished loaders have left the manager's list and that none
    // of the late ones has ended. With another number the next figures would describe a different
    // state.
    if (AssetManager::Instance()->assetLoader().size() != 200)
        throw std::runtime_error("the loaders do not wait");
    // 31 bundles are the asset's own and the 30 it depends on.
    ReportAllocations("the same with 200 waiting loaders, each for 31 bundles", AllocationsOf(frame));
    std::printf("  %.0f us\n", SecondsFor(frame) * 1e6);
}
} // namespace

int main()
{
    Loads();
    Templates();
    Records();
    Manifests();
    Frames();
    return Verdict();
}
