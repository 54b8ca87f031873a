// uses client/scene
// Scenes that come in bit by bit: 5,000 renderers whose meshes and materials travel in 400 groups, 2,000 watched
// spheres before a camera that turns, and 10,000 short sounds through one group.

#include "bench/Measure.h"
#include "client/assets/AssetManager.h"
#include "client/assets/DefaultAssetLoaderOptions.h"
#include "client/core/AssetDefine.h"
#include "client/scene/scenes/XStreamingLoader.h"
#include "client/scene/sound/AudioManager.h"
#include "client/scene/sound/AudioPool.h"
#include "client/scene/sound/XAudioGroup.h"
#include "engine/assets/BundleWriter.h"
#include "engine/io/Files.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Log.h"
#include "engine/objects/Random.h"
#include "engine/objects/Scene.h"
#include "engine/rendering/camera/CullingGroup.h"
#include "engine/rendering/renderers/MeshRenderer.h"
#include "tests/support/ScratchFolder.h"

using namespace AssetManagement;

namespace
{
/// Each asset has a bundle of its own.
struct Options : DefaultAssetLoaderOptions
{
    // What all lookups here answer from. An asset exists for the loader once Offer has entered its
    // name.
    std::set<std::string> names;

    std::string GetAssetBundleName(const std::string& name) const override
    {
        return names.contains(name) ? name : "";
    }
    bool IsEditorLoad(const std::string&) const override { return false; }
    bool ContainsAsset(const std::string& name) const override { return names.contains(name); }
};

// Packs the files and the main asset into one bundle, with the asset's name serving as the
// bundle's name too, and writes it where the options look for it. Throws if the folder or the file
// cannot be made, since the timing would mean nothing without it.
void Offer(Options& options, const std::string& name, const std::string& content,
           const std::vector<std::pair<std::string, std::string>>& files)
{
    BundleWriter writer;
    for (const auto& [file, text] : files)
        writer.Add(name, file, text);
    writer.Add(name, name, content);
    options.names.insert(name);
    const std::string path = options.GetBuildinAssetPath(name);
    if (!Files::CreateFoldersFor(path) || !Files::Write(path, *writer.Write(name)))
        throw std::runtime_error("cannot write " + path);
}

// Writes two bundles for each group, one with a mesh and one with a material, so 200 groups make
// the 400 that travel. The id inside has to match the number in the name, as renderers refer to
// their groups by number.
void OfferGroups(Options& options, const std::string& scene, int groups)
{
    for (int group = 0; group < groups; ++group)
    {
        const std::string id = std::to_string(group);
        Offer(
            options, scene + "_Mesh_" + id + ".asset",
            R"({"type": "XStreamingMeshRefGroup", "fields": {"id": )" + id +
                R"(, "meshes": [{"asset": "m.mesh"}]}})",
            {{"m.mesh",
              R"({"vertices": [[0, 0, 0], [0, 1, 0], [1, 0, 0]], "subMeshes": [{"triangles": [0, 1, 2]}]})"}});
        // The material finds its shader in the same bundle, so a group needs nothing from another
        // one.
        Offer(options, scene + "_Material_" + id + ".asset",
              R"({"type": "XStreamingMaterialRefGroup", "fields": {"id": )" + id +
                  R"(, "materials": [{"asset": "m.mat"}]}})",
              {{"lit.shader", R"({"shaderName": "X_Shader/B_Scene/Light BlinnPhong"})"},
               {"m.mat", R"({"shader": {"asset": "lit.shader"}})"}});
    }
}

/// Seconds until all renderers of a scene have come, each with a mesh and a material from two groups.
double StreamIn(const std::string& scene, int renderers, int groups, bool isDeferred)
{
    Scenes::SetActive(Scenes::Create(scene + "_streaming"));
    SceneObject* root = SceneObject::Make("XScene");
    std::vector<MeshRenderer*> all;
    for (int i = 0; i < renderers; ++i)
    {
        SceneObject* object = SceneObject::Make("house", root->transform());
        object->transform()->setPosition({Random::Range(-500.f, 500.f), 0, Random::Range(-500.f, 500.f)});
        object->AddComponent<MeshFilter>();
        all.push_back(object->AddComponent<MeshRenderer>());
        // Starts switched off and without mesh or material; the handle only says which groups they
        // are to come from.
        all.back()->setEnabled(false);
        auto* handle = object->AddComponent<XStreamingRendererHandle>();
        // Mesh and material come from different groups for most renderers: with 200 groups,
        // renderer 30 takes mesh 30 and material 210 % 200 = 10. As 7 shares no factor with 20 or
        // 200, every material group gets used.
        handle->meshId->referenceGroupId = static_cast<std::int16_t>(i % groups);
        handle->materialIds = {New<XStreamingRendererHandle::ReferenceInfo>(i * 7 % groups, 0)};
    }
    // Set before the streaming scene is added, so that the loader works in the wanted order from
    // its first frame.
    XStreamingLoader::DelayExtractInVisiables = isDeferred;
    root->AddComponent<XStreamingScene>();
    // Fetched after the scene component is there and used in the loop below without a check.
    XStreamingLoader* loader = XStreamingLoader::instance();
    const auto begin = std::chrono::steady_clock::now();
    double worst = 0;
    const auto isMissing = [](const MeshRenderer* each) { return !each->mesh() || !each->sharedMaterial(); };
    int frames = 0;
    // At least one frame runs before the state is looked at. The limit of 20,000 frames ends the
    // wait if something never arrives, and the check after the loop turns that into an error.
    do
    {
        const auto frame = std::chrono::steady_clock::now();
        Frame::Run(1 / 30.0);
        worst =
            std::max(worst, std::chrono::duration<double>(std::chrono::steady_clock::now() - frame).count());
    } while (++frames < 20'000 && (loader->loading || std::ranges::any_of(all, isMissing)));
    if (std::ranges::any_of(all, isMissing))
        throw std::runtime_error("some renderers never came");
    // Real time, whatever the thirtieth of a second that each frame is told.
    const double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
    std::printf("  %d renderers, %d groups%s: %.2f s in %d frames, the longest %.1f ms\n", renderers,
                groups * 2, isDeferred ? ", those in sight first" : "", seconds, frames, worst * 1000);
    // Clears the scene's objects away, so that the next run does not carry them along.
    DestroyNow(root);
    return seconds;
}

void Streaming(Options& options)
{
    OfferGroups(options, "small", 20);
    OfferGroups(options, "large", 200);
    StreamIn("small", 500, 20, false); // warms up
    // Both counts grow tenfold, from 500 and 20 to 5,000 and 200. A cost that grows evenly with
    // them would give a ratio near 10, while one that grows with their product would give about
    // 100.
    const double small = StreamIn("small", 500, 20, false), large = StreamIn("large", 5000, 200, false);
    Report("ten times the renderers and groups, against one", large / small, 30);
    // Only prints its times; the order by sight has no part in the ratio.
    StreamIn("large", 5000, 200, true);
}

void Culling()
{
    auto* camera = SceneObject::Make("eye")->AddComponent<Camera>();
    const Ref<CullingGroup> group = New<CullingGroup>();
    auto spheres = New<CullingGroup::Spheres>();
    // Spheres of radius 1, scattered over a square of 400 by 400 around the origin.
    for (int i = 0; i < 2000; ++i)
        spheres->items.push_back({{Random::Range(-200.f, 200.f), 0, Random::Range(-200.f, 200.f)}, 1});
    int events = 0;
    group->camera = camera;
    group->SetBoundingSpheres(spheres);
    // The count is set apart from the list and has to match its 2,000 items.
    group->SetBoundingSphereCount(2000);
    group->SetBoundingDistances({10, 50, 100});
    group->onStateChanged.Add([&](CullingEvent) { ++events; });
    const auto turn = [&]
    {
        // Three degrees a call, so 120 calls make a full circle and the 200 below pass every
        // direction at least once.
        camera->transform()->Rotate({0, 3, 0});
        CullingGroup::EvaluateAll();
    };
    for (int i = 0; i < 200; ++i)
        turn();
    // Fewer than one change for each sphere on average would mean that the turns hardly tested
    // anything, and their time would look too good.
    if (events < 2000)
        throw std::runtime_error("the camera saw too little");
    ReportAllocations("a turn before 2,000 watched spheres", AllocationsOf(turn));
    std::printf("  %.1f microseconds a turn\n", SecondsFor(turn) * 1e6);
}

void Sounds()
{
    // 480 samples at 48,000 a second last 10 ms, less than one frame of 33 ms, so a sound can end
    // by the next frame.
    const Ref<AudioClip> clip = New<AudioClip>("beep", 480, 1, 48'000);
    SceneObject* object = SceneObject::Make("group");
    auto* group = object->AddComponent<XAudioGroup>();
    group->isMulti = true;
    int most = 0;
    for (int i = 0; i < 10'000; ++i)
    {
        group->PlayAudio(*clip, 0.5f, 0);
        // Taken right after the start of a sound and before a frame can end any, so it catches the
        // peak.
        most = std::max(most, group->AudioCount());
        // Twenty sounds start between two frames, which makes them overlap and the group hold
        // several at once.
        if (i % 20 == 0)
            Frame::Run(1 / 30.0);
    }
    const int made = AudioManager::audioPool()->countAll();
    std::printf("  10,000 sounds, at most %d at once, %d scene objects\n", most, made);
    // If objects are used again after their sound, no more are made than the most that played at
    // once, far below 10,000.
    ReportCount("scene objects for 10,000 sounds", made, most);
}
} // namespace

int main()
{
    Log::SetSink([](Log::Level, std::string_view) {});
    // A fixed seed gives the houses and spheres the same places in each run, so results can be
    // compared.
    Random::Seed(1);
    // Declared before the options, so it is destroyed after them.
    const ScratchFolder folder;
    // The folders have to be set before anything asks for a path, and the bundles are written
    // below them.
    Files::SetRoots({.programData = folder / "program",
                     .package = folder / "package",
                     .persistentData = folder / "data",
                     .privateFolder = folder / "private",
                     .album = folder / "album"});
    AssetDefine::Reset();
    const Ref<Options> options = New<Options>();
    // The manager gets the same object that Streaming fills later, so bundles offered after this
    // call can still be found.
    AssetManager::Instance()->Initialize(options);
    Streaming(*options);
    Culling();
    Sounds();
    Frame::Reset();
    return Verdict();
}
