#pragma once

#include "client/scene/scenes/XStreamSceneObject.h"
#include "engine/objects/State.h"
#include "engine/rendering/camera/CullingGroup.h"

/// Brings in the objects of a scene as they come into view, one after the other. The scene lists them by the names of
/// their templates. Sits on the scene's root.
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
        LoadLevel loadLevel = LoadLevel::None; ///< it is left out while the scene has that level, unless High
        Bounds bounds;                         ///< in the world
        std::int32_t parentNodeIdx = -1;  ///< the root's child to stand below; any other number is the root
        Ref<XStreamSceneObject> ssObject; ///< what stands there; none until it is loaded

    private:
        friend class XStreamScene;
        bool isWaiting = false; ///< in the queue
    };

    static inline State<float> streamLoadBias = 1; ///< multiplies the limits of the distance bands

    std::vector<Ref<XStreamObject>> streamObjects; ///< in an order that never changes
    // Stored for tools.
    Ref<Asset> svc;
    std::string assetPath;
    bool drawGizom = false;

    LoadLevel currentLoadLevel() const { return m_CurrentLoadLevel; }
    /// Ends what the level leaves out, and brings in what it allows again.
    void setCurrentLoadLevel(LoadLevel level);
    CullingGroup* cullingGroup() const { return m_CullingGroup; }
    void SetCullingGroupCamera(Camera* camera);

    /// Lets go of all that it has brought in, and brings in no more. The scene closes.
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
    std::vector<int> m_WaitLoadQueue; ///< the first to come into view first
    Ref<CullingGroup> m_CullingGroup;
    Ref<Routine> m_LoadCoroutine;
    float m_LastStreamLoadBias = 1;
    bool isDestory = false; ///< has let go of everything
};

ENUMERATION(XStreamScene::LoadLevel)
