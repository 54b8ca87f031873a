#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/State.h"

/// Notifies the scripts when the tracked object enters and leaves boxes in the world. Positions are checked every few
/// frames; added and removed boxes count from the next check on.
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
        float counter = 0;  ///< seconds since the last reported entry
        float rateTime = 0; ///< smallest number of seconds between two reported entries; 0 for none
    };

    static inline State<std::int32_t> s_TickFrameCount = 5; ///< number of frames between two checks

    /// Created on first use; stays when scenes change.
    static XSceneAreaEvent* instance();

    XSceneArea* Add(const std::string& name, float x, float y, float z, float sizeX, float sizeY, float sizeZ,
                    Action<bool> onChange, float rate);
    void Remove(XSceneArea* area);
    /// Reports that all entered boxes were left, and removes all boxes.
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
