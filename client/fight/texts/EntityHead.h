#pragma once

#include "client/gui/controls/TrailingBar.h"
#include "engine/objects/State.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/ui/CanvasGroup.h"

namespace VIrad::Scene
{

/// The health bar over an entity of a fight. It faces the camera, keeps its size on the screen up to a distance, and fades
/// beyond another.
class EntityHead : public Component, public XGUI::TrailingBar
{
    REGISTERED(EntityHead)

public:
    static inline State<float> FADE_DISTANCE{30.6f};
    static inline State<float> FADE_THRESHOLD{0.1f}; ///< lost for each unit beyond
    static inline State<float> sizeMax{1.8f};
    static inline State<float> SIZE_THRESHOLD{0.1f}; ///< size for each unit

    Ref<Camera> UICamera;
    Ref<Camera> SceneCamera; ///< that sees the entity
    bool bshow = true;
    float tweenSpeed = 10;
    Vector3 offSet{0};
    std::int32_t belongType = -1; ///< those of group 0 stay when the others are forgotten
    // Used by scripts only.
    float duration = 0.5f;
    bool autoSize = true;
    float minSize = 0.3f;
    Vector3 auSize{0};

    /// When the target was part of a body that its entity has changed, that entity's anchor.
    Transform* target() const { return m_target ? m_target : m_anchor; }
    void SetTarget(Transform* targ);
    /// With `force`, also for an unchanged value.
    void SetCurMax(float cur, float max, bool isTween, bool force);
    void Hide();
    void Show() { bshow = true; }
    bool IsInSceneView() const;
    RectTransform* GetParentRTS() const;

protected:
    void OnCreate() override;
    void LateUpdate() override;
    void OnDestroy() override { SetTarget(nullptr); }

private:
    Ref<Transform> m_target, m_anchor;
    Ref<CanvasGroup> mCanvasGroup;
    float curValue = -10;
    float maxValue = 1;
};

/// Steps all bars that have a target.
class EntityHeadManager : public Counted
{
    REGISTERED(EntityHeadManager)

public:
    static EntityHeadManager* instance();

    void AddItem(EntityHead* bar);
    void RmoveItem(EntityHead* bar);
    void RemoveAll();
    void Start();
    void Stop();

private:
    std::vector<Ref<EntityHead>> totalBars;
};

/// Over which point the texts of an entity appear, by the id that it fights under.
struct EntityHeadBarBones
{
    static constexpr const char* c_anchor = "Head_temp"; ///< name of an entity's point above its head

    /// The first one counts. The texts rise from the bone for as long as the entity has it, and else from its anchor.
    static void AddItem(const std::string& combinedId, Transform* anchor, Transform* bone = nullptr);
    /// Removes it only if the id still belongs to that anchor.
    static void RemoveItem(const std::string& combinedId, const Transform* anchor);
    static Transform* GetBone(const std::string& combinedId);

private:
    struct Point
    {
        Ref<Transform> anchor, bone;
    };

    static State<std::unordered_map<std::string, Point>> totalBones;
};

} // namespace VIrad::Scene
