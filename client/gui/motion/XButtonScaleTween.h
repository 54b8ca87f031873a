#pragma once

#include "engine/objects/Action.h"
#include "engine/ui/Selectable.h"

class Tween;

namespace XGUI
{

/// Scales a button down while it is pressed.
class XButtonScaleTween : public Component,
                          public PointerDownHandler,
                          public PointerUpHandler,
                          public PointerExitHandler
{
    REGISTERED(XButtonScaleTween)

public:
    float EndValue = 0.95f; ///< scale while pressed
    float Duration = 0.1f;  ///< in seconds
    bool isEnable = true;
    Ref<Selectable> target;      ///< control on the object; required, and must be enabled
    Ref<Transform> handleTarget; ///< object that is scaled; by default its own
    Vector3 orginScale{1};       ///< scale while not pressed
    bool isdown = false;

    // Called after the animation has started:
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
    /// Object that is scaled. Its current scale is stored at the first use.
    Transform* Handle();
    bool isAwake() const { return isEnable && target && target->enabled(); }
    void Release(const Action<>& callback);
    /// Scale of a copy that is made while this one is smaller, as by its own click; 0 while it is not.
    Vector3 returnScale() const;
    void setReturnScale(Vector3 scale);

    bool m_knowsScale = false;
    bool m_returns = false; ///< to its full size, once it is created
    Ref<Tween> m_release;   ///< back to the full size
};

} // namespace XGUI
