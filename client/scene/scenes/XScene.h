#pragma once

#include "client/assets/AssetInternalLoader.h"
#include "client/core/DictionaryExt.h"
#include "client/scene/scenes/XStreamScene.h"
#include "engine/objects/Scene.h"
#include "engine/objects/State.h"

class Light;
class XEnvironmentSetting;
class XSceneMatQuality;

/// A scene of the world, and the register of all that are loaded, by asset name. The scripts ask for scenes and
/// follow them through the callbacks.
///
/// All that belongs to a scene hangs below its root object "XScene". The child "Cameras" holds the scene's own
/// cameras, all disabled; "Effects" holds particles, sorted by quality layer.
class XScene : public Counted
{
    REGISTERED(XScene)

public:
    using Register = DictionaryExt<std::string, Ref<XScene>>;

    XScene(std::string assetName, LoadSceneMode loadSceneMode)
        : m_AssetName(std::move(assetName))
        , m_LoadSceneMode(loadSceneMode)
    {
    }

    static inline State<std::string> GLOBAL_SCENE_MAT_QUALITY =
        "GLOBAL_SCENE_MAT_QUALITY"; ///< the named quality level of scene materials
    static inline State<Action<float /*progress*/>> onProgress;
    static inline State<Action<AssetManagement::AssetInternalLoader*>>
        onProgressLoader;                     ///< at the same moment, afterwards
    static inline State<Action<>> onComplete; ///< a frame after a scene has come, or is active again
    static inline State<Action<AssetManagement::AssetInternalLoader*>> onError;
    static inline State<Ref<XScene>> activeXScene; ///< the last that became active
    static inline State<Ref<XScene>> activeLastXScene;
    static inline State<bool> testErr = false; ///< lets every load fail

    // For scripts only.
    static inline State<bool> staticBatchingEnabled = false;
    static inline State<bool> thisLoadNoUnloadasset = false,
                              thisLoadNoUnloadassetBefore = false; ///< each load ends by clearing them

    bool isAddDisabledRoot = true;             ///< an additive scene that becomes active hides this one
    std::int32_t lightmapDataIndexOffset = -1; ///< of a scene that joined others: where its lightmaps begin

    // In XScene.cpp: the register. Requests to load are served one by one.

    /// Loads the scene, or makes it active again. A single one closes all others before.
    static void LoadScene(const std::string& assetName, LoadSceneMode mode);
    /// The same, but a new scene stays hidden and nothing is closed.
    static void PreLoadScene(const std::string& assetName, LoadSceneMode mode);
    static void UnLoadScene(const std::string& assetName);
    static void UnLoadAllScene();
    static bool ContainsScene(const std::string& assetName) { return s_XScenes.ContainsKey(assetName); }
    /// Loads a scene anew that has failed; false when it is not registered.
    static bool ReLoadErrScene(const std::string& assetName);
    /// The scene "Empty", which stays open while the others come and go.
    static void CreateEmptyScene();
    static const Register& xScenes() { return s_XScenes; }

    /// The scripts end: nobody is told any more.
    static void ClearCallbacks();

    // In XSceneLoading.cpp.

    void Load(bool preload);
    /// To be run by the timer manager. With `remove` the register forgets the scene at once.
    Ref<Routine> UnloadScene(bool remove);

    const std::string& assetName() const { return m_AssetName; }
    bool isLoading() const { return m_IsLoading; }
    bool isUnload() const { return m_IsUnload; }
    bool isPreload() const { return m_IsPreload; }
    LoadSceneMode loadSceneMode() const { return m_LoadSceneMode; }

    // In XSceneActivation.cpp.

    /// What projected shadows follow: the sun first, then the scene's own light for shadows, if there is one.
    /// Whoever draws them adds itself at program start.
    static Action<Light*>& onShadowLight();

    void ActivedScene();
    /// Hides the others, if this scene joins them.
    void DisabledOtherScene();
    /// By the path below the root. Without a kind the transform; none when it is not there.
    Object* FindObject(const Class* type, const std::string& relative) const;
    void SetEnvActive(bool active);
    void InitStaticBatching();
    void InitEffectQuality();
    void DestroyStreamScene();

    Transform* sceneRootTransform() const { return m_XSceneRootTransform; }
    XStreamScene* streamScene() const { return m_StreamScene; }
    XSceneMatQuality* matQuality() const;
    XEnvironmentSetting* environmentSetting() const;
    Light* mainLight() const;

    // In XSceneStreaming.cpp: what scenes that come in bit by bit share.

    /// Orders components by their distance from a place, the farthest first.
    struct EntityDistanceComparer
    {
        Vector3 targetPosition{0};

        REGISTERED_VALUE(EntityDistanceComparer)

        std::int32_t Compare(const Component& a, const Component& b) const;
    };

    static inline State<std::string> s_ditherTextureName =
        "BayerDither8x8"; ///< as the shader registry knows it
    static inline State<float> s_ditherScale = 4;
    static inline State<float> _fadeInAnima_roughness = 0.28f,
                               _fadeInAnima_spread = 0; ///< unless a fade-in has its own

    static void Streaming_SetDitherInfo(const std::string& textureName, float scale);
    /// The scene's shaders let everything appear from the centre outwards, in seconds from now.
    static void Streaming_PlayFadeinAnimation(float x, float y, float z, float radius, float duration,
                                              float delay);
    static void Streaming_PlayFadeinAnimation(float x, float y, float z, float radius, float duration,
                                              float delay, float spread, float roughness);
    static std::vector<Ref<Component>>
    Streaming_SortRendererHandlesByPos(const std::vector<Ref<Component>>& handles, Vector3 position);
    // Each gives a reference to the loaded group; none before it is there.
    static Object* Streaming_GetRawMeshRefGroup(AssetManagement::AssetInternalLoader* loader);
    static Object* Streaming_GetRawMaterialhRefGroup(AssetManagement::AssetInternalLoader* loader);

private:
    static constexpr const char* c_empty = "Empty";

    struct Unloading;

    static XScene* Find(const std::string& assetName);
    static Ref<Routine> ServeRequest(std::string assetName, LoadSceneMode mode, bool preload);
    static bool MustWait(const std::string& assetName);

    /// It stands beside the scenes that are open, also one that is to replace them later.
    bool isBesideOthers() const { return m_IsPreload || m_LoadSceneMode == LoadSceneMode::Additive; }
    void OnAssetLoadProgress(float progress);
    void OnAssetLoadComplete(AssetManagement::AssetInternalLoader* loader);
    void OnSceneLoaded(Scene* scene, bool isAdditive);
    void EndLoad();
    Ref<Routine> FinishLoad();
    void InitScene();
    bool isClosing() const;
    void FindSceneToClose();
    bool IsLastOpen() const;

    SceneObject* FindRoot() const;
    void TakeRoot(SceneObject* root);
    void InitLight();
    void InitActivedCamera();

    static inline State<Register> s_XScenes;
    static inline State<std::vector<Ref<XScene>>> s_unloading; ///< those that close, registered or not
    static void Streaming_FollowActiveScene(Scene* before, Scene* scene);

    static inline State<Vector4> s_temp_v4_1 = Vector4(0),
                                 s_temp_v4_2 = Vector4(0); ///< the centre and the times of the last fade-in
    static inline State<Ref<Scene>> s_fadingScene;         ///< that it belongs to
    static State<std::int32_t> s_bayerDitherId, s_ditherScaleId, s_fadeCenterId, s_fadeParamsId;

    const std::string m_AssetName;
    const LoadSceneMode m_LoadSceneMode;
    bool m_IsLoading = false;
    bool m_IsUnload = false;
    bool m_IsPreload = false;
    Ref<AssetManagement::AssetInternalLoader> m_loader; ///< until it ends
    Ref<Scene> m_EngineScene;
    Ref<SceneObject> m_XSceneRoot;
    Ref<Transform> m_XSceneRootTransform;
    Ref<XStreamScene> m_StreamScene;
    Ref<XSceneMatQuality> m_MatQuality;
    Ref<XEnvironmentSetting> m_EnvironmentSetting;
    Ref<Light> m_MainLight;
};
