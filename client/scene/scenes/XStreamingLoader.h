#pragma once

#include "client/assets/AssetInternalLoader.h"
#include "client/core/DictionaryExt.h"
#include "client/scene/scenes/XStreamingRefGroup.h"
#include "client/scene/scenes/XStreamingScene.h"

class MeshFilter;
class Renderer;

/// Brings a streamed scene's meshes and materials, group by group in the order of their numbers, gives each renderer
/// its own as soon as all that it needs is there, and puts templates below their marks at last. Bundles go as soon as
/// nothing of the scene waits for them.
///
/// With `DelayExtractInVisiables` renderers out of sight come later: as they come into view, and a share of the nearest
/// every few frames.
class XStreamingLoader : public Component
{
    REGISTERED(XStreamingLoader)

public:
    using AssetInternalLoader = AssetManagement::AssetInternalLoader;

    enum class GROUP_TYPE : std::int32_t
    {
        mesh = 1,
        material = 2,
        end = 3
    };

    /// A renderer that waits for its groups.
    class XStreamingRendererHandleLoader : public Counted
    {
        REGISTERED(XStreamingRendererHandleLoader)

    public:
        XStreamingRendererHandleLoader() = default;
        XStreamingRendererHandleLoader(XStreamingRendererHandle& handle, Vector3 referencePoint);

        Ref<XStreamingRendererHandle> m_handle;
        Ref<Renderer> renderer;
        std::vector<std::int32_t> GroupIdList; ///< keys of the groups that it still needs
        std::int32_t MeshLoadingCount = 0, MaterialLoadingCount = 0; ///< how many of each kind
        bool m_isDone = false;
        bool needCheckVisiable = true; ///< may wait until it is seen; ground and water never do
        bool waitingVisiable = false;
        // Only where renderers may wait: what they hold.
        std::string mesh_group_asset_name;
        std::vector<std::string> material_group_asset_names;

    private:
        friend class XStreamingLoader;

        /// A group has come; true when it was the last one of its kind.
        bool Take(GROUP_TYPE type, std::int32_t key);
        void FillMesh(const XStreamingLoader& loader);
        void FillMaterials(const XStreamingLoader& loader);
        void Show();

        Ref<MeshFilter> m_filter;
        float m_distance = 0;        ///< from where the scene appears
        std::int32_t m_unfilled = 0; ///< kinds that have come while it was out of sight, as bits
    };

    /// Loads that run at once.
    class LoaderGroup : public Waitable
    {
        REGISTERED(LoaderGroup)

    public:
        LoaderGroup() = default;
        explicit LoaderGroup(std::int32_t stepLength) : stepLength(stepLength) {}

        std::vector<Ref<AssetManagement::AssetInternalLoader>> queue;
        std::int32_t stepLength = 0;

        /// False, and nothing added, when it is full. One place stays free for the load that finds it so.
        bool Add(Ref<AssetManagement::AssetInternalLoader> loader);
        bool IsDone() const;
        void Clear() { queue.clear(); }
        bool Advance() override { return !IsDone(); }
    };

    using Loaders = std::vector<Ref<AssetInternalLoader>>;
    using Waiting = std::vector<Ref<XStreamingRendererHandleLoader>>;

    /// What one scene asks for.
    class LoadGroupParams : public Counted
    {
        REGISTERED(LoadGroupParams)

    public:
        Vector3 referencePoint{0}; ///< the nearest come first, and the scene appears from here
        float fadeinAnimaRadius = 750;
        float fadeinAnimaDuration = 10; ///< seconds
        float fadeinAnimaDelay = 0;
        std::string sceneName; ///< as the names of its groups begin
        Ref<XStreamingScene> streamingScene;
        // Stored only.
        float interval = 0.033f;
        std::int32_t step = 100;
    };

    static inline State<std::int32_t> MAX_GROUP_INDEX = 1000;      ///< for `PreloadReferenceGroup`
    static inline State<std::int32_t> PARALLEXL_LOADER_COUNT = 32; ///< groups that load at once
    static inline State<bool> DelayExtractInVisiables = false;

    /// Made at the first use; scene changes leave it alone.
    static XStreamingLoader* instance();
    /// The number of the present load.
    static std::int32_t LoadUID() { return m_loadUID; }

    /// Starts with the active scene, if that is streamed. What an earlier load still holds goes.
    void Load(Vector3 referencePoint, float fadeinRadius, float fadeinDuration, float fadeinDelay);
    /// Lets go of everything, the templates' copies too.
    void Stop();
    /// Loads a kind of groups ahead of their scene.
    void PreloadReferenceGroup(GROUP_TYPE type, const std::string& sceneName);

    Action<> onPrefabLoadDone; ///< all templates stand

    // The steps of a load.
    Ref<Routine> Load_Coroutine();
    bool InitReferenceGroupLoadingInfo();
    bool InitPrefabLoadingInfo();
    Ref<Routine> LoadReferenceGroups_Coroutine_OneByOne();
    Ref<Routine> LoadPrefabs_Coroutine();
    void DoFadeinAnimation();
    void CheckHandleLoaderProgress(std::int32_t loadUID, GROUP_TYPE type, AssetInternalLoader* handle);
    /// Completes renderers that waited out of sight, the nearest first; with `force` those that still are, too.
    void DisplayInVisiables(std::int32_t budget, bool force, bool inverse);
    void CheckInVisiablesList();
    void DestroyPrefabInstantiates();

    // How many wait for a bundle: for the asset's own and all that this needs.
    void AddDependenceCount(const std::string& bundle);
    void ReduceDependenceCount(const std::string& bundle);
    void AddDependenceCountByAssetName(const std::string& assetName);
    void ReduceDependenceCountByAssetName(const std::string& assetName);
    /// Unloads those that nobody waits for any more.
    void CheckAndUnloadDependenceCount();
    void UnloadAllDependence();
    std::vector<std::string> GetDependencesByAssetName(const std::string& assetName) const;
    void UnloadAssetBundleByAssetName(const std::string& assetName);
    void UnloadSpecialPrefixDependences(const std::string& bundle, const std::string& prefix);
    void ClearGroupAssetBundle();
    void ClearAssetBundle();
    void ClearLoadReferenceGroupCache();

    /// The nearest first; without those that are gone.
    static std::vector<Ref<Component>>
    Streaming_SortRendererHandlesByPos(const std::vector<Ref<Component>>& components, Vector3 point);

    // What the present load has come to.
    bool loading = false;
    Ref<LoadGroupParams> rendererLoadGroupParams;
    std::string realSceneName;
    std::vector<Ref<XStreamingRendererHandle>> handles;
    Waiting rendererHandleLoaders;           ///< for their groups
    Waiting inVisiableRendererHandleLoaders; ///< until they are seen
    std::map<std::int32_t, Loaders> groupType2loaders;
    std::map<std::int32_t, std::int32_t> groupType2groupMaxIndex;
    std::map<std::int32_t, std::string> groupType2groupNamePattern{{1, "{0}_Mesh_{1}.asset"},
                                                                   {2, "{0}_Material_{1}.asset"}};
    std::map<std::int16_t, Ref<XStreamingMeshRefGroup>> meshRefGroups; ///< by their ids
    std::map<std::int16_t, Ref<XStreamingMaterialRefGroup>> materialRefGroups;
    std::vector<Ref<XStreamingPrefabHandle>> prefabHandles; ///< the nearest first
    std::map<std::string, Ref<Transform>> assetName2NestParent;
    std::vector<Ref<SceneObject>> prefabInstantiateCache;
    Loaders prefabLoaders;
    DictionaryExt<std::string, std::int32_t> dependenceMap;

    // How many waiting renderers a frame completes, and how many every few frames at the latest; one more each.
    std::int32_t extractStep = 6;
    std::int32_t autoExtractStep = 125;
    float autoExtractInVisiableInterial = 0.0677f; ///< seconds
    float autoExtractInVisiableCount = 0;

    // For the scripts' own use.
    bool loadingPrefab = false, waitGroupLoadDone = false, loadingReferenceGroup = false,
         is_all_group_load_done = false;
    float interval = 0;
    std::int32_t step = 0;
    Vector3 fadeinAnimaCenter{0};
    std::map<std::int32_t, std::vector<Ref<XStreamingRefGroup>>> groupType2groups;
    std::map<std::string, std::int32_t> inVisiableRendererDependedABCount;

protected:
    void Update() override;

private:
    /// The highest number that any renderer refers to; -1 for none.
    int MaxIndex(GROUP_TYPE type) const;
    std::string GroupName(GROUP_TYPE type, int number) const;
    void HoldGroups(XStreamingRendererHandleLoader& waiting);
    void StartGroup(GROUP_TYPE type, AssetInternalLoader& handle);
    void FillWaiting(GROUP_TYPE type, std::int16_t id);
    void Extract(XStreamingRendererHandleLoader& waiting, GROUP_TYPE type, bool force);
    void ReleaseGroups(const XStreamingRendererHandleLoader& waiting);

    static inline State<std::int32_t> m_loadUID = -1;

    Ref<Routine> loadCoroutine;
    std::unordered_map<int, Waiting> m_waitingFor; ///< by the groups' keys
    bool m_isSorted = true;                        ///< those that wait to be seen
};

ENUMERATION(XStreamingLoader::GROUP_TYPE)
