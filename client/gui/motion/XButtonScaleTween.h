#pragma once

#include "engine/objects/Action.h"
#include "engine/ui/Selectable.h"

namespace XGUI
{

/// Shrinks a button while it is held.
class XButtonScaleTween : public Component,
                          public PointerDownHandler,
                          public PointerUpHandler,
                          public PointerExitHandler
{
    REGISTERED(XButtonScaleTween)

public:
    float EndValue = 0.95f; ///< of its size, while it is held
    float Duration = 0.1f;  ///< seconds
    bool isEnable = true;
    Ref<Selectable> target;      ///< the control on the object; without one that is enabled, nothing happens
    Ref<Transform> handleTarget; ///< what is scaled; its own object unless set
    Vector3 orginScale{1};       ///< at rest
    bool isdown = false;

    // Each after its movement has begun.
    Action<> onPointerDown;
    Action<> onPointerUp;
    Action<> onPointerExit;

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;
    void ScaleAnim(bool isForward = true);

protected:
    void OnCreate() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    /// What is scaled. Its scale at rest is the one that it has at the first need.
    Transform* Handle();
    bool isAwake() const { return isEnable && target && target->enabled(); }
    void Release(const Action<>& callback);

    bool m_knowsScale = false;
};

} // namespace XGUI
