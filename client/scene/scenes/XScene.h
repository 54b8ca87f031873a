#pragma once

#include "client/assets/AssetInternalLoader.h"
#include "client/core/DictionaryExt.h"
#include "client/scene/scenes/XStreamScene.h"
#include "engine/objects/Scene.h"
#include "engine/objects/State.h"

class Light;
class XEnvironmentSetting;
class XSceneMatQuality;

/// Scene of the world, and the register of all loaded scenes by asset name. The scripts request scenes, and follow them
/// through the callbacks.
///
/// All objects of a scene are below its root object "XScene". The child "Cameras" has the scene's own cameras, all
/// disabled; "Effects" has particles, sorted by quality layer.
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
        "GLOBAL_SCENE_MAT_QUALITY"; ///< named quality level of scene materials
    static inline State<Action<float /*progress*/>> onProgress;
    static inline State<Action<AssetManagement::AssetInternalLoader*>>
        onProgressLoader;                     ///< raised after `onProgress`
    static inline State<Action<>> onComplete; ///< a frame after a scene was loaded or activated
    static inline State<Action<AssetManagement::AssetInternalLoader*>> onError;
    static inline State<Ref<XScene>> activeXScene; ///< last activated scene
    static inline State<Ref<XScene>> activeLastXScene;
    static inline State<bool> testErr = false; ///< makes every load fail, for tests

    // Used by scripts only
    static inline State<bool> staticBatchingEnabled = false;
    static inline State<bool> thisLoadNoUnloadasset = false,
                              thisLoadNoUnloadassetBefore = false; ///< reset at the end of each load

    bool isAddDisabledRoot = true;             ///< hidden when an additive scene becomes active
    std::int32_t lightmapDataIndexOffset = -1; ///< first lightmap of an additive scene

    // Register, in XScene.cpp. Load requests are processed one after another.

    /// Loads the scene, or activates it again. A single scene first closes all others.
    static void LoadScene(const std::string& assetName, LoadSceneMode mode);
    /// Loads the scene, but keeps it hidden and closes no others.
    static void PreLoadScene(const std::string& assetName, LoadSceneMode mode);
    static void UnLoadScene(const std::string& assetName);
    static void UnLoadAllScene();
    static bool ContainsScene(const std::string& assetName) { return s_XScenes.ContainsKey(assetName); }
    /// Loads a scene again after an error. Returns false for an unregistered scene.
    static bool ReLoadErrScene(const std::string& assetName);
    /// Loads the scene "Empty", which stays open while other scenes change.
    static void CreateEmptyScene();
    static const Register& xScenes() { return s_XScenes; }
    /// Returns the root object of a scene's content; null without one.
    static SceneObject* FindRoot(const Scene* scene);

    /// Removes all callbacks, when the scripts end.
    static void ClearCallbacks();

    // Loading, in XSceneLoading.cpp

    void Load(bool preload);
    /// Must be run by the timer manager. With `remove`, the scene leaves the register at once.
    Ref<Routine> UnloadScene(bool remove);

    const std::string& assetName() const { return m_AssetName; }
    bool isLoading() const { return m_IsLoading; }
    bool isUnload() const { return m_IsUnload; }
    bool isPreload() const { return m_IsPreload; }
    LoadSceneMode loadSceneMode() const { return m_LoadSceneMode; }

    // Activation, in XSceneActivation.cpp

    /// Called with the lights that projected shadows follow: the sun, then the scene's light for shadows, if there is
    /// one. The class that draws the shadows sets it at program start.
    static Action<Light*>& onShadowLight();

    void ActivedScene();
    /// Hides the other scenes, if this one is additive.
    void DisabledOtherScene();
    /// Finds a component by the path below the root; without a type, the transform. May be null.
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

    // Streamed scenes, in XSceneStreaming.cpp

    /// Sorts components by their distance from a position, the farthest first.
    struct EntityDistanceComparer
    {
        Vector3 targetPosition{0};

        REGISTERED_VALUE(EntityDistanceComparer)

        std::int32_t Compare(const Component& a, const Component& b) const;
    };

    static inline State<std::string> s_ditherTextureName = "BayerDither8x8"; ///< name in the shader registry
    static inline State<float> s_ditherScale = 4;
    static inline State<float> _fadeInAnima_roughness = 0.28f,
                               _fadeInAnima_spread = 0; ///< default for fade-ins

    static void Streaming_SetDitherInfo(const std::string& textureName, float scale);
    /// Makes the scene appear from the centre outwards, by the scene's shaders. Times are in seconds from now.
    static void Streaming_PlayFadeinAnimation(float x, float y, float z, float radius, float duration,
                                              float delay);
    static void Streaming_PlayFadeinAnimation(float x, float y, float z, float radius, float duration,
                                              float delay, float spread, float roughness);
    static std::vector<Ref<Component>>
    Streaming_SortRendererHandlesByPos(const std::vector<Ref<Component>>& handles, Vector3 position);
    // Each returns a reference to the loaded group, or null before it is loaded.
    static Object* Streaming_GetRawMeshRefGroup(AssetManagement::AssetInternalLoader* loader);
    static Object* Streaming_GetRawMaterialhRefGroup(AssetManagement::AssetInternalLoader* loader);

private:
    static constexpr const char* c_empty = "Empty";

    struct Unloading;

    static XScene* Find(const std::string& assetName);
    static Ref<Routine> ServeRequest(std::string assetName, LoadSceneMode mode, bool preload);
    static bool MustWait(const std::string& assetName);

    /// Returns whether the scene is open beside others, also when it will replace them later.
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

    void TakeRoot(SceneObject* root);
    void InitLight();
    void InitActivedCamera();

    static inline State<Register> s_XScenes;
    static inline State<std::vector<Ref<XScene>>> s_unloading; ///< scenes that are closing, registered or not
    static void Streaming_FollowActiveScene(Scene* before, Scene* scene);

    static inline State<Vector4> s_temp_v4_1 = Vector4(0),
                                 s_temp_v4_2 = Vector4(0); ///< centre and times of the last fade-in
    static inline State<Ref<Scene>> s_fadingScene;         ///< scene of the last fade-in
    static State<std::int32_t> s_bayerDitherId, s_ditherScaleId, s_fadeCenterId, s_fadeParamsId;

    const std::string m_AssetName;
    const LoadSceneMode m_LoadSceneMode;
    bool m_IsLoading = false;
    bool m_IsUnload = false;
    bool m_IsPreload = false;
    Ref<AssetManagement::AssetInternalLoader> m_loader; ///< null after the load
    Ref<Scene> m_EngineScene;
    Ref<SceneObject> m_XSceneRoot;
    Ref<Transform> m_XSceneRootTransform;
    Ref<XStreamScene> m_StreamScene;
    Ref<XSceneMatQuality> m_MatQuality;
    Ref<XEnvironmentSetting> m_EnvironmentSetting;
    Ref<Light> m_MainLight;
};
