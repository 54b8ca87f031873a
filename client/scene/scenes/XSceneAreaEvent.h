#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/State.h"

/// Tells the scripts when the tracked object enters and leaves boxes in the world. It looks every few frames; what is
/// added or removed counts from the next look on.
class XSceneAreaEvent : public Component
{
    REGISTERED(XSceneAreaEvent)

public:
    class XSceneArea : public Counted
    {
        REGISTERED(XSceneArea)

    public:
        Action<bool /*isInside*/> onChange;
        std::string name;
        Bounds bounds;
        float counter = 0;  ///< seconds counted since the last entry that was told
        float rateTime = 0; ///< above 0, so many must have been counted before the next one is
    };

    static inline State<std::int32_t> s_TickFrameCount = 5; ///< it looks in frames that this divides

    /// Made on first use; it outlives scenes.
    static XSceneAreaEvent* instance();

    XSceneArea* Add(const std::string& name, float x, float y, float z, float sizeX, float sizeY, float sizeZ,
                    Action<bool> onChange, float rate);
    void Remove(XSceneArea* area);
    /// Tells of leaving every box that was entered, and forgets them all.
    void Clear();

    Transform* target() const { return m_target; }
    void setTarget(Transform* target) { m_target = target; }

protected:
    void Update() override;
    void OnDestroy() override { Clear(); }

private:
    using Areas = std::vector<Ref<XSceneArea>>;

    static bool Has(const Areas& areas, const XSceneArea* area);
    bool IsInside(const XSceneArea& area) const;
    void TakeChanges();
    void CheckEntering();
    void CheckLeaving();

    static inline State<Ref<XSceneAreaEvent>> m_Instance;

    Ref<Transform> m_target;
    Areas m_AllAreas;
    Areas m_EnterAreas;
    Areas m_WaitRemove, m_WaitAdd;
};
