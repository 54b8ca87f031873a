#pragma once

#include "client/scene/scenes/XStreamSceneObject.h"
#include "engine/objects/State.h"
#include "engine/rendering/camera/CullingGroup.h"

/// Loads the objects of a scene one after another, as they come into view. The scene lists them by the names of their
/// templates. Component of the scene's root.
class XStreamScene : public Component
{
    REGISTERED(XStreamScene)

public:
    enum class LoadLevel : std::int32_t
    {
        None = 0,
        Low = 1,
        High = 2
    };

    class XStreamObject : public Counted
    {
        REGISTERED(XStreamObject)

    public:
        std::string assetName;
        LoadLevel loadLevel = LoadLevel::None; ///< left out while the scene has this level, except for High
        Bounds bounds;                         ///< in world space
        std::int32_t parentNodeIdx = -1;       ///< parent's index below the root; invalid for the root
        Ref<XStreamSceneObject> ssObject;      ///< visible object; null until loaded

    private:
        friend class XStreamScene;
        bool isWaiting = false; ///< waits in the queue
    };

    static inline State<float> streamLoadBias = 1; ///< factor for the limits of the distance bands

    std::vector<Ref<XStreamObject>> streamObjects; ///< the order never changes
    // Stored for tools
    Ref<Asset> svc;
    std::string assetPath;
    bool drawGizom = false;

    LoadLevel currentLoadLevel() const { return m_CurrentLoadLevel; }
    /// Removes objects that the level excludes, and loads objects that it allows again.
    void setCurrentLoadLevel(LoadLevel level);
    CullingGroup* cullingGroup() const { return m_CullingGroup; }
    void SetCullingGroupCamera(Camera* camera);

    /// Releases all loaded objects, and loads no more, when the scene closes.
    void Release();

protected:
    void OnDisable() override;
    void Start() override;
    void Update() override;
    void OnDestroy() override { Release(); }

private:
    void WatchObjects();
    void OnStateChanged(CullingEvent event);
    void Want(int index);
    void Unwant(int index);
    void StartLoading();
    Ref<Routine> LoadWanted();
    Transform* ParentOf(const XStreamObject& object) const;

    std::vector<float> m_CullingDistances{0, 10, 20, 50};
    LoadLevel m_CurrentLoadLevel = LoadLevel::High;
    std::vector<int> m_WaitLoadQueue; ///< in the order in which they came into view
    Ref<CullingGroup> m_CullingGroup;
    Ref<Routine> m_LoadCoroutine;
    float m_LastStreamLoadBias = 1;
    bool isDestory = false; ///< everything was released
};

ENUMERATION(XStreamScene::LoadLevel)
