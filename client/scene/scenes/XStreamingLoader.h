#pragma once

#include "client/assets/AssetInternalLoader.h"
#include "client/core/DictionaryExt.h"
#include "client/scene/scenes/XStreamingRefGroup.h"
#include "client/scene/scenes/XStreamingScene.h"

class MeshFilter;
class Renderer;

/// Loads the meshes and materials of a streamed scene group by group, in the order of the groups' ids. Each renderer
/// gets its own when all its groups are loaded; templates follow last. Bundles are unloaded when nothing in the scene
/// waits for them.
///
/// With `DelayExtractInVisiables`, invisible renderers come later: when they come into view, and a part of the nearest
/// ones every few frames.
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

    /// Renderer that waits for its groups.
    class XStreamingRendererHandleLoader : public Counted
    {
        REGISTERED(XStreamingRendererHandleLoader)

    public:
        XStreamingRendererHandleLoader() = default;
        XStreamingRendererHandleLoader(XStreamingRendererHandle& handle, Vector3 referencePoint);

        Ref<XStreamingRendererHandle> m_handle;
        Ref<Renderer> renderer;
        std::vector<std::int32_t> GroupIdList;                       ///< keys of the missing groups
        std::int32_t MeshLoadingCount = 0, MaterialLoadingCount = 0; ///< missing groups of each type
        bool m_isDone = false;
        bool needCheckVisiable = true; ///< may wait until it is visible; false for ground and water
        bool waitingVisiable = false;
        // Used only when renderers may wait: the assets that they hold
        std::string mesh_group_asset_name;
        std::vector<std::string> material_group_asset_names;

    private:
        friend class XStreamingLoader;

        /// Called for a loaded group. Returns true for the last missing group of its type.
        bool Take(GROUP_TYPE type, std::int32_t key);
        void FillMesh(const XStreamingLoader& loader);
        void FillMaterials(const XStreamingLoader& loader);
        void Show();

        Ref<MeshFilter> m_filter;
        float m_distance = 0;        ///< from the reference point
        std::int32_t m_unfilled = 0; ///< types that were loaded while the renderer was invisible, as bits
    };

    /// Loads that run at the same time.
    class LoaderGroup : public Waitable
    {
        REGISTERED(LoaderGroup)

    public:
        LoaderGroup() = default;
        explicit LoaderGroup(std::int32_t stepLength) : stepLength(stepLength) {}

        std::vector<Ref<AssetManagement::AssetInternalLoader>> queue;
        std::int32_t stepLength = 0;

        /// Returns false without adding when it is full. One place is reserved for the load that finds it full.
        bool Add(Ref<AssetManagement::AssetInternalLoader> loader);
        bool IsDone() const;
        void Clear() { queue.clear(); }
        bool Advance() override { return !IsDone(); }
    };

    using Loaders = std::vector<Ref<AssetInternalLoader>>;
    using Waiting = std::vector<Ref<XStreamingRendererHandleLoader>>;

    /// Settings of one scene.
    class LoadGroupParams : public Counted
    {
        REGISTERED(LoadGroupParams)

    public:
        Vector3 referencePoint{0}; ///< the nearest renderers come first, and the scene appears from here
        float fadeinAnimaRadius = 750;
        float fadeinAnimaDuration = 10; ///< in seconds
        float fadeinAnimaDelay = 0;
        std::string sceneName; ///< prefix of the groups' names
        Ref<XStreamingScene> streamingScene;
        // Stored only
        float interval = 0.033f;
        std::int32_t step = 100;
    };

    static inline State<std::int32_t> MAX_GROUP_INDEX = 1000;      ///< used by `PreloadReferenceGroup`
    static inline State<std::int32_t> PARALLEXL_LOADER_COUNT = 32; ///< groups that load at the same time
    static inline State<bool> DelayExtractInVisiables = false;

    /// Created on first use; stays when scenes change.
    static XStreamingLoader* instance();
    /// Returns the id of the present load.
    static std::int32_t LoadUID() { return m_loadUID; }

    /// Loads the active scene, if it is streamed, and releases the assets of the last load.
    void Load(Vector3 referencePoint, float fadeinRadius, float fadeinDuration, float fadeinDelay);
    /// Releases everything, including the templates' copies.
    void Stop();
    /// Loads one type of groups before their scene.
    void PreloadReferenceGroup(GROUP_TYPE type, const std::string& sceneName);

    Action<> onPrefabLoadDone; ///< raised when all templates are loaded

    // Steps of a load
    Ref<Routine> Load_Coroutine();
    bool InitReferenceGroupLoadingInfo();
    bool InitPrefabLoadingInfo();
    Ref<Routine> LoadReferenceGroups_Coroutine_OneByOne();
    Ref<Routine> LoadPrefabs_Coroutine();
    void DoFadeinAnimation();
    void CheckHandleLoaderProgress(std::int32_t loadUID, GROUP_TYPE type, AssetInternalLoader* handle);
    /// Completes invisible renderers, the nearest first; with `force` also those that are still invisible.
    void DisplayInVisiables(std::int32_t budget, bool force, bool inverse);
    void CheckInVisiablesList();
    void DestroyPrefabInstantiates();

    // Numbers of users that wait for a bundle: the asset's own bundle and all its dependencies
    void AddDependenceCount(const std::string& bundle);
    void ReduceDependenceCount(const std::string& bundle);
    void AddDependenceCountByAssetName(const std::string& assetName);
    void ReduceDependenceCountByAssetName(const std::string& assetName);
    /// Unloads bundles without waiting users.
    void CheckAndUnloadDependenceCount();
    void UnloadAllDependence();
    std::vector<std::string> GetDependencesByAssetName(const std::string& assetName) const;
    void UnloadAssetBundleByAssetName(const std::string& assetName);
    void UnloadSpecialPrefixDependences(const std::string& bundle, const std::string& prefix);
    void ClearGroupAssetBundle();
    void ClearAssetBundle();
    void ClearLoadReferenceGroupCache();

    /// Sorts the nearest first, and removes destroyed renderers.
    static std::vector<Ref<Component>>
    Streaming_SortRendererHandlesByPos(const std::vector<Ref<Component>>& components, Vector3 point);

    // State of the present load
    bool loading = false;
    Ref<LoadGroupParams> rendererLoadGroupParams;
    std::string realSceneName;
    std::vector<Ref<XStreamingRendererHandle>> handles;
    Waiting rendererHandleLoaders;           ///< waiting for groups
    Waiting inVisiableRendererHandleLoaders; ///< waiting until they are visible
    std::map<std::int32_t, Loaders> groupType2loaders;
    std::map<std::int32_t, std::int32_t> groupType2groupMaxIndex;
    std::map<std::int32_t, std::string> groupType2groupNamePattern{{1, "{0}_Mesh_{1}.asset"},
                                                                   {2, "{0}_Material_{1}.asset"}};
    std::map<std::int16_t, Ref<XStreamingMeshRefGroup>> meshRefGroups; ///< by id
    std::map<std::int16_t, Ref<XStreamingMaterialRefGroup>> materialRefGroups;
    std::vector<Ref<XStreamingPrefabHandle>> prefabHandles; ///< the nearest first
    std::map<std::string, Ref<Transform>> assetName2NestParent;
    std::vector<Ref<SceneObject>> prefabInstantiateCache;
    Loaders prefabLoaders;
    DictionaryExt<std::string, std::int32_t> dependenceMap;

    // Renderers that are completed in each frame, and at least every few frames; one more each
    std::int32_t extractStep = 6;
    std::int32_t autoExtractStep = 125;
    float autoExtractInVisiableInterial = 0.0677f; ///< in seconds
    float autoExtractInVisiableCount = 0;

    // Used by the scripts only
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
    /// Returns the highest group id that a renderer refers to, or -1.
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
    bool m_isSorted = true;                        ///< order of the invisible renderers
};

ENUMERATION(XStreamingLoader::GROUP_TYPE)
