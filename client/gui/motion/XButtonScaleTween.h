#pragma once

#include "engine/tweening/Tween.h"
#include "engine/ui/Selectable.h"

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
    /// Object that is scaled. Its scale is stored at the first use at which it has a size that stays.
    Transform* Handle();
    /// Whether the object still has the scale that it was given here last. Otherwise somebody has changed it meanwhile,
    /// as to hide the button, and that stays.
    bool isOwnScale() const
    {
        return m_knowsScale && handleTarget && handleTarget->localScale() == m_shownScale;
    }
    bool isScaled() const { return (isdown || (m_scaling && m_scaling->running())) && isOwnScale(); }
    void SetScale(Vector3 scale);
    bool isAwake() const { return isEnable && target && target->enabled(); }
    void Release(const Action<>& callback);
    /// Scale of a copy that is made while this one is smaller, as by its own click; 0 while it is not.
    Vector3 returnScale() const { return isScaled() ? orginScale : c_zero; }
    void setReturnScale(Vector3 scale);

    bool m_knowsScale = false;
    bool m_returns = false;  ///< to its full size, once it is created
    Vector3 m_shownScale{1}; ///< last set by the press or its release
    Ref<Tween> m_scaling;
};

} // namespace XGUI
