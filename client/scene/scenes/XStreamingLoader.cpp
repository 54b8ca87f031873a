/*
 * Fills the renderers of a streamed scene with meshes and materials from reference groups, then
 * creates the scene's templates, nearest first. Load starts one coroutine, which builds the
 * waiting lists and dependence counts, loads the mesh groups, then the material groups, then the
 * templates. Each finished group goes through CheckHandleLoaderProgress and FillWaiting to the
 * renderers that wait for its key. With DelayExtractInVisiables, complete but invisible renderers
 * move to a second list, which Update empties step by step. ClearLoadReferenceGroupCache ends a
 * load and drops its parameters, counts and groups.
 */
#include "client/scene/scenes/XStreamingLoader.h"

#include "client/assets/AssetManager.h"
#include "client/assets/AssetUtility.h"
#include "client/core/EngineExtension.h"
#include "client/scene/scenes/XScene.h"
#include "engine/io/Text.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"
#include "engine/rendering/renderers/Renderer.h"

using namespace AssetManagement;
using GROUP_TYPE = XStreamingLoader::GROUP_TYPE;
using ReferenceInfo = XStreamingRendererHandle::ReferenceInfo;

REGISTER_ENUM(XStreamingLoader::GROUP_TYPE)
{
    c.Value("mesh", GROUP_TYPE::mesh);
    c.Value("material", GROUP_TYPE::material);
    c.Value("end", GROUP_TYPE::end);
}

REGISTER(XStreamingLoader::LoadGroupParams, Counted)
{
    using Params = XStreamingLoader::LoadGroupParams;
    c.Field<&Params::referencePoint>("referencePoint");
    c.Field<&Params::fadeinAnimaRadius>("fadeinAnimaRadius");
    c.Field<&Params::fadeinAnimaDuration>("fadeinAnimaDuration");
    c.Field<&Params::fadeinAnimaDelay>("fadeinAnimaDelay");
    c.Field<&Params::sceneName>("sceneName");
    c.Field<&Params::streamingScene>("streamingScene");
    c.Field<&Params::interval>("interval");
    c.Field<&Params::step>("step");
}

REGISTER(XStreamingLoader::LoaderGroup, Waitable)
{
    using Group = XStreamingLoader::LoaderGroup;
    c.Constructor<std::int32_t>();
    c.Field<&Group::queue>("queue", Marks::ReadWrite);
    c.Field<&Group::stepLength>("stepLength", Marks::ReadWrite);
    c.Operation<&Group::Add>("Add");
    c.Operation<&Group::IsDone>("IsDone");
    c.Operation<&Group::Clear>("Clear");
    c.Operation<&Group::Clear>("Reset");
}

REGISTER(XStreamingLoader, Component)
{
    using T = XStreamingLoader;
    c.Static<&T::MAX_GROUP_INDEX>("MAX_GROUP_INDEX");
    c.Static<&T::PARALLEXL_LOADER_COUNT>("PARALLEXL_LOADER_COUNT");
    c.Static<&T::DelayExtractInVisiables>("DelayExtractInVisiables");
    c.Property<&T::instance>("instance");
    c.Property<&T::LoadUID>("LoadUID");
    c.Callback<&T::onPrefabLoadDone>("onPrefabLoadDone");
    c.Field<&T::loading>("loading", Marks::ReadWrite);
    c.Field<&T::rendererLoadGroupParams>("rendererLoadGroupParams", Marks::ReadWrite);
    c.Field<&T::realSceneName>("realSceneName", Marks::ReadWrite);
    c.Field<&T::handles>("handles", Marks::ReadWrite);
    c.Field<&T::rendererHandleLoaders>("rendererHandleLoaders", Marks::ReadWrite);
    c.Field<&T::inVisiableRendererHandleLoaders>("inVisiableRendererHandleLoaders", Marks::ReadWrite);
    c.Field<&T::groupType2loaders>("groupType2loaders", Marks::ReadWrite);
    c.Field<&T::groupType2groupMaxIndex>("groupType2groupMaxIndex", Marks::ReadWrite);
    c.Field<&T::groupType2groupNamePattern>("groupType2groupNamePattern", Marks::ReadWrite);
    c.Field<&T::meshRefGroups>("meshRefGroups", Marks::ReadWrite);
    c.Field<&T::materialRefGroups>("materialRefGroups", Marks::ReadWrite);
    c.Field<&T::prefabHandles>("prefabHandles", Marks::ReadWrite);
    c.Field<&T::assetName2NestParent>("assetName2NestParent", Marks::ReadWrite);
    c.Field<&T::prefabInstantiateCache>("prefabInstantiateCache", Marks::ReadWrite);
    c.Field<&T::prefabLoaders>("prefabLoaders", Marks::ReadWrite);
    c.Field<&T::extractStep>("extractStep", Marks::ReadWrite);
    c.Field<&T::autoExtractStep>("autoExtractStep", Marks::ReadWrite);
    c.Field<&T::autoExtractInVisiableInterial>("autoExtractInVisiableInterial", Marks::ReadWrite);
    c.Field<&T::autoExtractInVisiableCount>("autoExtractInVisiableCount", Marks::ReadWrite);
    c.Field<&T::loadingPrefab>("loadingPrefab", Marks::ReadWrite);
    c.Field<&T::waitGroupLoadDone>("waitGroupLoadDone", Marks::ReadWrite);
    c.Field<&T::loadingReferenceGroup>("loadingReferenceGroup", Marks::ReadWrite);
    c.Field<&T::is_all_group_load_done>("is_all_group_load_done", Marks::ReadWrite);
    c.Field<&T::interval>("interval", Marks::ReadWrite);
    c.Field<&T::step>("step", Marks::ReadWrite);
    c.Field<&T::fadeinAnimaCenter>("fadeinAnimaCenter", Marks::ReadWrite);
    c.Field<&T::groupType2groups>("groupType2groups", Marks::ReadWrite);
    c.Field<&T::inVisiableRendererDependedABCount>("inVisiableRendererDependedABCount", Marks::ReadWrite);
    c.Property<[](const T& self) { return self.MaxIndex(GROUP_TYPE::mesh); }>("mesh_group_max_index");
    c.Property<[](const T& self) { return self.MaxIndex(GROUP_TYPE::material); }>("material_group_max_index");

    c.Operation<&T::Load>("Load");
    c.Operation<&T::Stop>("Stop");
    c.Operation<&T::PreloadReferenceGroup>("PreloadReferenceGroup");
    c.Operation<&T::Load_Coroutine>("Load_Coroutine");
    c.Operation<&T::LoadReferenceGroups_Coroutine_OneByOne>("LoadReferenceGroups_Coroutine_OneByOne");
    c.Operation<&T::LoadPrefabs_Coroutine>("LoadPrefabs_Coroutine");
    c.Operation<&T::InitReferenceGroupLoadingInfo>("InitReferenceGroupLoadingInfo");
    c.Operation<&T::InitPrefabLoadingInfo>("InitPrefabLoadingInfo");
    c.Operation<&T::DoFadeinAnimation>("DoFadeinAnimation");
    c.Operation<&T::CheckHandleLoaderProgress>("CheckHandleLoaderProgress");
    c.Operation<&T::DisplayInVisiables>("DisplayInVisiables");
    c.Operation<&T::CheckInVisiablesList>("CheckInVisiablesList");
    c.Operation<&T::DestroyPrefabInstantiates>("DestroyPrefabInstantiates");
    // Callable by name but does nothing; Update notices by itself that the scene is gone.
    c.Operation<[](T&) {}>("OnStreamingSceneDestroy");
    c.Operation<&T::ClearLoadReferenceGroupCache>("ClearLoadReferenceGroupCache");
    c.Operation<[](T&, const std::vector<Ref<Component>>& components, Vector3 point) {
        return T::Streaming_SortRendererHandlesByPos(components, point);
    }>("Streaming_SortRendererHandlesByPos");
}

namespace
{
constexpr const char* c_object = "XSTREAMING_PREFAB_LOADER";
constexpr std::string_view c_mark = "_streaming"; ///< part of the names of streamed scenes
constexpr GROUP_TYPE c_types[] = {GROUP_TYPE::mesh, GROUP_TYPE::material};

int KeyOf(GROUP_TYPE type, int number)
{
    // One number for type and group, used to look up m_waitingFor, which is filled from the
    // renderers' GroupIdList. Type value 1 and group 7 give 1007. Group numbers must stay below
    // 1000, or they run into the keys of the next type.
    return static_cast<int>(type) * 1000 + number;
}

const Class& KindOf(GROUP_TYPE type)
{
    return type == GROUP_TYPE::mesh ? ClassOf<XStreamingMeshRefGroup>()
                                    : ClassOf<XStreamingMaterialRefGroup>();
}

std::string TemplateOf(const XStreamingPrefabHandle& handle)
{
    return handle.name() + ".prefab";
}

std::string WithoutMark(std::string name)
{
    // Searches from the start after each removal, so a mark formed by joining the remaining parts
    // goes, too: city_streaming_night becomes city_night.
    for (std::size_t at; (at = name.find(c_mark)) != std::string::npos;)
        name.erase(at, c_mark.size());
    return name;
}

/// Fades in one renderer within a second.
void FadeIn(Renderer& renderer)
{
    static const PropertyId c_times("_DitherFadeAnimaParams");
    const auto now = static_cast<float>(Clock::realTime());
    PropertyBlock block;
    // Reads the present block first, so that setting it again keeps the renderer's other
    // properties.
    renderer.GetPropertyBlock(block);
    // Start and end of the fade in real time: started at 12, it runs until 13.
    block.SetVector(c_times, {now, now + 1, 1, 0});
    renderer.SetPropertyBlock(&block);
}
} // namespace

bool XStreamingLoader::LoaderGroup::Add(Ref<AssetInternalLoader> loader)
{
    // Holds one loader fewer than stepLength, because the caller has already started the refused
    // one. With a length of 5, four are queued and the fifth is refused, so five run at once. The
    // wide type keeps the subtraction from overflowing for the smallest length.
    if (std::ssize(queue) >= std::int64_t(stepLength) - 1)
        return false;
    queue.push_back(std::move(loader));
    return true;
}

bool XStreamingLoader::LoaderGroup::IsDone() const
{
    // Null entries count as done, and so does an empty queue.
    return std::ranges::all_of(queue, [](const auto& loader) { return !loader || loader->IsDone(); });
}

XStreamingLoader* XStreamingLoader::instance()
{
    static State<Ref<XStreamingLoader>> s_instance;
    if (!s_instance)
    {
        SceneObject* object = Scenes::FindObject(c_object);
        if (!object)
            Scenes::Persist(object = SceneObject::Make(c_object));
        s_instance = object->AddComponent<XStreamingLoader>();
    }
    return s_instance;
}

int XStreamingLoader::MaxIndex(GROUP_TYPE type) const
{
    auto found = groupType2groupMaxIndex.find(static_cast<int>(type));
    // Without an entry the result is -1, so loops from 0 up to it do not run.
    return found == groupType2groupMaxIndex.end() ? -1 : found->second;
}

std::string XStreamingLoader::GroupName(GROUP_TYPE type, int number) const
{
    auto pattern = groupType2groupNamePattern.find(static_cast<int>(type));
    // Needs realSceneName, which InitReferenceGroupLoadingInfo sets; a type without a pattern
    // yields an empty name.
    return pattern == groupType2groupNamePattern.end() ? "" : Format(pattern->second, realSceneName, number);
}

// Starts a load only if the active scene has the mark in its name and an active root with
// XStreamingScene. For other scenes it just stores the reference point and the fade values, and a
// running load goes on.
void XStreamingLoader::Load(Vector3 referencePoint, float fadeinRadius, float fadeinDuration,
                            float fadeinDelay)
{
    const Scene* scene = Scenes::active();
    const std::string name = scene->name().substr(0, scene->name().rfind('.'));
    // Other open scenes have roots of that name, too.
    const SceneObject* root = name.find(c_mark) != std::string::npos ? XScene::FindRoot(scene) : nullptr;
    auto* streamed = root && root->activeInHierarchy() ? root->GetComponent<XStreamingScene>() : nullptr;
    // A load that still runs, or has invisible renderers left, is ended first. Stop also drops
    // rendererLoadGroupParams, so they must be created after it.
    if (streamed && (loading || !inVisiableRendererHandleLoaders.empty()))
        Stop();

    if (!rendererLoadGroupParams)
        rendererLoadGroupParams = New<LoadGroupParams>();
    rendererLoadGroupParams->referencePoint = referencePoint;
    rendererLoadGroupParams->fadeinAnimaRadius = fadeinRadius;
    rendererLoadGroupParams->fadeinAnimaDuration = fadeinDuration;
    rendererLoadGroupParams->fadeinAnimaDelay = fadeinDelay;
    if (!streamed)
        return;
    rendererLoadGroupParams->sceneName = WithoutMark(name);
    rendererLoadGroupParams->streamingScene = streamed;
    // Callbacks carry the number of their load, so a group requested in load 3 is ignored once
    // load 4 has begun.
    m_loadUID += 1;
    loading = true;
    loadCoroutine = StartRoutine(Load_Coroutine());
}

void XStreamingLoader::Stop()
{
    StopRoutine(std::exchange(loadCoroutine, nullptr));
    loading = false;
    rendererHandleLoaders.clear();
    inVisiableRendererHandleLoaders.clear();
    m_waitingFor.clear();
    ClearAssetBundle();
    // Must precede ClearLoadReferenceGroupCache, which empties prefabInstantiateCache: after that
    // the instances could no longer be found and destroyed.
    DestroyPrefabInstantiates();
    ClearLoadReferenceGroupCache();
    prefabHandles.clear();
    assetName2NestParent.clear();
}

Ref<Routine> XStreamingLoader::Load_Coroutine()
{
    // Both preparations run before the first wait, so the templates are already counted when
    // finished groups trigger unloading.
    const bool hasRenderers = InitReferenceGroupLoadingInfo();
    const bool hasTemplates = InitPrefabLoadingInfo();
    if (hasRenderers)
    {
        const Ref<Routine> groups = LoadReferenceGroups_Coroutine_OneByOne();
        co_await groups;
    }
    if (hasTemplates)
    {
        const Ref<Routine> templates = LoadPrefabs_Coroutine();
        co_await templates;
    }
    // Invisible renderers still need their groups.
    if (!DelayExtractInVisiables || inVisiableRendererHandleLoaders.empty())
    {
        // With invisible renderers left, CheckInVisiablesList does this cleanup later.
        ClearAssetBundle();
        ClearLoadReferenceGroupCache();
    }
    loading = false;
    co_await NextFrame();
}

bool XStreamingLoader::InitReferenceGroupLoadingInfo()
{
    if (!rendererLoadGroupParams || !rendererLoadGroupParams->streamingScene)
        return false;
    handles = rendererLoadGroupParams->streamingScene->streamingRendererHandles;
    // An empty list in the scene is replaced by a search for handle components.
    if (handles.empty())
        for (const Ref<Component>& handle : Scenes::FindComponents(ClassOf<XStreamingRendererHandle>()))
            handles.emplace_back(static_cast<XStreamingRendererHandle*>(handle.get()));
    if (handles.empty())
        return false;

    realSceneName = rendererLoadGroupParams->sceneName;
    rendererHandleLoaders.clear();
    inVisiableRendererHandleLoaders.clear();
    m_waitingFor.clear();
    groupType2loaders.clear();
    meshRefGroups.clear();
    materialRefGroups.clear();
    int &lastMesh = groupType2groupMaxIndex[static_cast<int>(GROUP_TYPE::mesh)],
        &lastMaterial = groupType2groupMaxIndex[static_cast<int>(GROUP_TYPE::material)];
    // Starts at -1, so a type that no handle refers to loads nothing. Meshes in groups 0 and 3
    // give 3, and the loader then tries 0, 1, 2 and 3.
    lastMesh = lastMaterial = -1;
    for (const Ref<XStreamingRendererHandle>& handle : handles)
    {
        if (!handle)
            continue;
        auto waiting = New<XStreamingRendererHandleLoader>(*handle, rendererLoadGroupParams->referencePoint);
        for (const std::int32_t key : waiting->GroupIdList)
            m_waitingFor[key].push_back(waiting);
        rendererHandleLoaders.push_back(waiting);
        if (handle->meshId)
            lastMesh = std::max<int>(lastMesh, handle->meshId->referenceGroupId);
        for (const auto& material : handle->materialIds)
            if (material)
                lastMaterial = std::max<int>(lastMaterial, material->referenceGroupId);
        // There are two ways of counting. With the delay, each renderer counts for the groups it
        // uses; without it, each group counts once and is given back as soon as it has filled its
        // renderers.
        if (DelayExtractInVisiables)
            HoldGroups(*waiting);
    }
    if (!DelayExtractInVisiables)
        for (const GROUP_TYPE type : c_types)
            for (int number = 0; number <= MaxIndex(type); ++number)
                AddDependenceCountByAssetName(GroupName(type, number));
    return true;
}

void XStreamingLoader::HoldGroups(XStreamingRendererHandleLoader& waiting)
{
    const XStreamingRendererHandle& handle = *waiting.m_handle;
    // The names are kept for ReleaseGroups, which gives back the same counts. Two materials from
    // one group count twice here and are given back twice.
    if (!ReferenceInfo::IsNullOrEmpty(handle.meshId))
        AddDependenceCountByAssetName(waiting.mesh_group_asset_name =
                                          GroupName(GROUP_TYPE::mesh, handle.meshId->referenceGroupId));
    for (const auto& material : handle.materialIds)
        if (!ReferenceInfo::IsNullOrEmpty(material))
            AddDependenceCountByAssetName(waiting.material_group_asset_names.emplace_back(
                GroupName(GROUP_TYPE::material, material->referenceGroupId)));
}

void XStreamingLoader::DoFadeinAnimation()
{
    if (!rendererLoadGroupParams)
        return;
    const LoadGroupParams& params = *rendererLoadGroupParams;
    XScene::Streaming_SetDitherInfo("BayerDither8x8", 4);
    XScene::Streaming_PlayFadeinAnimation(params.referencePoint.x, params.referencePoint.y,
                                          params.referencePoint.z, params.fadeinAnimaRadius,
                                          params.fadeinAnimaDuration, params.fadeinAnimaDelay);
}

Ref<Routine> XStreamingLoader::LoadReferenceGroups_Coroutine_OneByOne()
{
    const Ref<LoaderGroup> batch = New<LoaderGroup>(PARALLEXL_LOADER_COUNT);
    DoFadeinAnimation();
    for (const GROUP_TYPE type : c_types)
    {
        for (int number = 0; number <= MaxIndex(type); ++number)
        {
            const std::string name = GroupName(type, number);
            const Ref<AssetInternalLoader> handle =
                AssetUtility::Contains(name) ? AssetUtility::LoadAsset(name, KindOf(type)) : nullptr;
            // A gap in the numbers is skipped, and the later groups still load.
            if (!handle)
                continue;
            StartGroup(type, *handle);
            if (batch->Add(handle))
                continue;
            // The refused handle is already loading. Once the batch is finished, it becomes the
            // first entry of the next one.
            if (!batch->IsDone())
                co_await batch;
            batch->queue = {handle};
        }
        // The rest of this type must finish before the next type begins.
        if (!batch->IsDone())
            co_await batch;
        batch->Clear();
    }
    co_await NextFrame();
}

void XStreamingLoader::StartGroup(GROUP_TYPE type, AssetInternalLoader& handle)
{
    groupType2loaders[static_cast<int>(type)].emplace_back(&handle);
    if (handle.IsDone())
        return CheckHandleLoaderProgress(m_loadUID, type, &handle);
    // Keeps the number of the load that asked, and tests the reference because the component may
    // be gone by the time the asset arrives.
    handle.onComplete.Add(
        [self = Ref<XStreamingLoader>(this), uid = LoadUID(), type](AssetInternalLoader* done)
        {
            if (self)
                self->CheckHandleLoaderProgress(uid, type, done);
        });
}

void XStreamingLoader::CheckHandleLoaderProgress(std::int32_t loadUID, GROUP_TYPE type,
                                                 AssetInternalLoader* handle)
{
    // Drops results of earlier or stopped loads as well as failed ones. After a failure, the
    // renderers that need the group stay in rendererHandleLoaders.
    if (loadUID != m_loadUID || !loading || !handle || !handle->Error().empty())
        return;
    auto* group = static_cast<XStreamingRefGroup*>(handle->GetRawObject(KindOf(type)));
    if (!group)
        return;
    // The group's own id is the key, and the first group with an id stays.
    if (type == GROUP_TYPE::mesh)
        meshRefGroups.try_emplace(group->id, static_cast<XStreamingMeshRefGroup*>(group));
    else
        materialRefGroups.try_emplace(group->id, static_cast<XStreamingMaterialRefGroup*>(group));
    Log::Info("[Group LoadDone] " + handle->assetName());
    // The renderers take their assets before the count drops, as that may unload the group.
    FillWaiting(type, group->id);
    if (!DelayExtractInVisiables)
    {
        ReduceDependenceCountByAssetName(handle->assetName());
        CheckAndUnloadDependenceCount();
    }
}

void XStreamingLoader::FillWaiting(GROUP_TYPE type, std::int16_t id)
{
    const int key = KeyOf(type, id);
    // Takes the entry out of the map, so a second group with this id finds nobody waiting.
    const auto waiting = m_waitingFor.extract(key);
    if (waiting.empty())
        return;
    for (const Ref<XStreamingRendererHandleLoader>& renderer : waiting.mapped())
    {
        if (!renderer->Take(type, key))
            continue;
        Extract(*renderer, type, false);
        // Done means that no group is outstanding, not that the assets are applied: an invisible
        // renderer then moves to the second list.
        renderer->m_isDone = renderer->MeshLoadingCount <= 0 && renderer->MaterialLoadingCount <= 0;
        if (renderer->m_isDone && renderer->waitingVisiable)
        {
            inVisiableRendererHandleLoaders.push_back(renderer);
            // New entries arrive in loading order, so the list must be sorted again.
            m_isSorted = false;
        }
    }
    std::erase_if(rendererHandleLoaders, [](const auto& renderer) { return renderer->m_isDone; });
}

void XStreamingLoader::Extract(XStreamingRendererHandleLoader& waiting, GROUP_TYPE type, bool force)
{
    if (!waiting.m_handle || !waiting.renderer)
        return;
    // Each type has a bit in m_unfilled that stays set while the renderer is invisible. If the
    // mesh arrives unseen and the materials arrive when the renderer is visible, both bits are set
    // and both are applied. The force flag skips the visibility test.
    waiting.m_unfilled |= 1 << static_cast<int>(type);
    waiting.waitingVisiable =
        DelayExtractInVisiables && waiting.needCheckVisiable && !force && !waiting.renderer->isVisible();
    if (waiting.waitingVisiable)
        return;
    // Also applies assets that were loaded while the renderer was invisible.
    const int due = std::exchange(waiting.m_unfilled, 0);
    if (due & 1 << static_cast<int>(GROUP_TYPE::mesh))
        waiting.FillMesh(*this);
    if (due & 1 << static_cast<int>(GROUP_TYPE::material))
        waiting.FillMaterials(*this);
}

void XStreamingLoader::Update()
{
    const Ref<XStreamingScene> scene =
        rendererLoadGroupParams ? rendererLoadGroupParams->streamingScene : nullptr;
    // No object but still a handle means that there was a scene and it has been destroyed. Without
    // parameters, both are missing and nothing is stopped.
    if (!scene && scene.handle())
        Stop(); // it was left
    if (!DelayExtractInVisiables)
        return;
    // Each frame fills renderers that have come into view; at intervals some are also filled
    // unseen, so the list shrinks even if the camera never turns to them. Unscaled time keeps this
    // going while the game time stands still.
    DisplayInVisiables(extractStep, false, false);
    autoExtractInVisiableCount += static_cast<float>(Clock::unscaledDeltaTime());
    if (autoExtractInVisiableCount > autoExtractInVisiableInterial)
    {
        autoExtractInVisiableCount = 0;
        DisplayInVisiables(autoExtractStep, true, false);
    }
    CheckInVisiablesList();
}

void XStreamingLoader::DisplayInVisiables(std::int32_t budget, bool force, bool inverse)
{
    if (!DelayExtractInVisiables || inVisiableRendererHandleLoaders.empty())
        return;
    // Sorts by distance only after additions, since removal keeps the order.
    if (!std::exchange(m_isSorted, true))
        std::ranges::stable_sort(inVisiableRendererHandleLoaders, {},
                                 [](const auto& renderer) { return renderer->m_distance; });
    std::int32_t filled = 0;
    // Doubles as the removal test: true drops the entry. It captures by reference, so the copies
    // that the algorithms make share one counter.
    const auto isOver = [&](const Ref<XStreamingRendererHandleLoader>& waiting)
    {
        if (!waiting->m_handle || !waiting->renderer)
            return true;
        // A budget of 2 lets three renderers through, at counts 0, 1 and 2. The others stay in the
        // list for a later call.
        if (filled > budget || (!force && !waiting->renderer->isVisible()))
            return false;
        Extract(*waiting, GROUP_TYPE::mesh, force);
        Extract(*waiting, GROUP_TYPE::material, force);
        ReleaseGroups(*waiting);
        FadeIn(*waiting->renderer);
        ++filled;
        return true;
    };
    Waiting& all = inVisiableRendererHandleLoaders;
    // Starts with the farthest renderer and keeps the order. If D is filled out of A, B, C, D, the
    // reverse pass moves the survivors to the back, leaving one stale slot before A, B, C; base()
    // points at A, and the erase drops the slot before it.
    if (inverse)
        all.erase(all.begin(), std::remove_if(all.rbegin(), all.rend(), isOver).base());
    else
        std::erase_if(all, isOver);
}

void XStreamingLoader::ReleaseGroups(const XStreamingRendererHandleLoader& waiting)
{
    if (!waiting.mesh_group_asset_name.empty())
        ReduceDependenceCountByAssetName(waiting.mesh_group_asset_name);
    for (const std::string& name : waiting.material_group_asset_names)
        ReduceDependenceCountByAssetName(name);
    if (!loading)
        CheckAndUnloadDependenceCount();
}

// Makes up for the cleanup that Load_Coroutine skips while invisible renderers remain. Clearing
// groupType2loaders is what keeps later frames from repeating it.
void XStreamingLoader::CheckInVisiablesList()
{
    // Once per load, since nothing is left afterwards.
    if (!DelayExtractInVisiables || loading || !inVisiableRendererHandleLoaders.empty() ||
        groupType2loaders.empty())
        return;
    Log::Info("[All Renderer Visiable Once!]");
    ClearAssetBundle();
    ClearLoadReferenceGroupCache();
}

bool XStreamingLoader::InitPrefabLoadingInfo()
{
    const XStreamingScene* scene =
        rendererLoadGroupParams ? rendererLoadGroupParams->streamingScene : nullptr;
    if (!scene || scene->streamingPrefabHandles.empty())
        return false;
    prefabHandles.clear();
    const std::vector<Ref<Component>> all(scene->streamingPrefabHandles.begin(),
                                          scene->streamingPrefabHandles.end());
    for (const Ref<Component>& handle :
         Streaming_SortRendererHandlesByPos(all, rendererLoadGroupParams->referencePoint))
        prefabHandles.emplace_back(static_cast<XStreamingPrefabHandle*>(handle.get()));
    prefabLoaders.clear();
    prefabInstantiateCache.clear();
    assetName2NestParent.clear();
    // Handles are not null here, since the sort drops those. Two handles with the same template
    // count twice, and LoadPrefabs_Coroutine gives back one count per loaded handle, so the first
    // instance does not release the template for the second.
    for (const Ref<XStreamingPrefabHandle>& handle : prefabHandles)
        if (const std::string name = TemplateOf(*handle); AssetUtility::Contains(name))
            AddDependenceCountByAssetName(name);
    return true;
}

Ref<Routine> XStreamingLoader::LoadPrefabs_Coroutine()
{
    // Works on a copy, because prefabHandles can change while the routine waits. A handle can also
    // be destroyed meanwhile, hence the test.
    for (const Ref<XStreamingPrefabHandle>& handle : std::vector(prefabHandles))
    {
        const std::string name = handle ? TemplateOf(*handle) : "";
        if (!AssetUtility::Contains(name))
            continue;
        // The first handle of a template, the nearest one, sets the parent for later handles with
        // the same name.
        const Ref<Transform> parent =
            assetName2NestParent.try_emplace(name, handle->transform()).first->second;
        const Ref<AssetInternalLoader> loader = AssetUtility::LoadAsset<SceneObject>(name);
        if (!loader)
            continue;
        prefabLoaders.push_back(loader);
        if (!loader->IsDone())
            co_await loader;
        // The parent may have been destroyed during the wait. No instance is made then, but the
        // count is still given back.
        if (auto* instance = parent ? loader->Instantiate<SceneObject>(parent) : nullptr)
        {
            prefabInstantiateCache.emplace_back(instance);
            EngineExtension::SetParentOEx(*instance->transform(), parent);
        }
        ReduceDependenceCountByAssetName(name);
        CheckAndUnloadDependenceCount();
    }
    // Raised once after the last template, and not at all if the scene has none.
    onPrefabLoadDone.Raise();
    co_await NextFrame();
}

void XStreamingLoader::DestroyPrefabInstantiates()
{
    // Empties the member before destroying; instances that are already gone are skipped.
    for (const Ref<SceneObject>& instance : std::exchange(prefabInstantiateCache, {}))
        if (instance)
            AssetUtility::DestroyAsset(instance);
}

void XStreamingLoader::PreloadReferenceGroup(GROUP_TYPE type, const std::string& sceneName)
{
    if (sceneName.empty())
        return;
    const std::string& pattern = groupType2groupNamePattern[static_cast<int>(type)];
    // Stops at the first number without a bundle, so the groups must be numbered without gaps:
    // with 0, 1 and 3, only 0 and 1 are loaded. The handles are neither kept here nor applied to
    // renderers.
    for (int number = 0; number <= MAX_GROUP_INDEX; ++number)
    {
        const std::string name = Format(pattern, sceneName, number);
        if (AssetManager::Instance()->GetAssetBundleName(name).empty())
            return;
        AssetUtility::LoadAsset(name, KindOf(type));
    }
}

std::vector<Ref<Component>>
XStreamingLoader::Streaming_SortRendererHandlesByPos(const std::vector<Ref<Component>>& components,
                                                     Vector3 point)
{
    std::vector<Ref<Component>> sorted;
    // Nulls go first, because the sort reads each transform. Equal distances keep the given order.
    std::ranges::copy_if(components, std::back_inserter(sorted),
                         [](const Ref<Component>& component) { return component != nullptr; });
    std::ranges::stable_sort(sorted, {},
                             [&](const Ref<Component>& component)
                             { return glm::distance(component->transform()->position(), point); });
    return sorted;
}

void XStreamingLoader::ClearLoadReferenceGroupCache()
{
    rendererLoadGroupParams = nullptr;
    groupType2loaders.clear();
    groupType2groupMaxIndex.clear();
    meshRefGroups.clear();
    materialRefGroups.clear();
    dependenceMap.Clear();
    // Forgets the instances without destroying them: after a finished load they stay under their
    // parents.
    prefabInstantiateCache.clear();
}
