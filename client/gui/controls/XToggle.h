#pragma once

#include "client/gui/base/XIEvent.h"
#include "engine/ui/Toggle.h"

class Tween;

namespace XGUI
{

using InvalidSelectEvent = Event<>;

/// Switch with a knob that slides when it is clicked. After a script has set `isOn`, `SetPos` or `PlayEffect` moves the
/// knob.
class XToggle : public Toggle, public XIEvent
{
    REGISTERED(XToggle)

public:
    Ref<RectTransform> m_MoveGameObject; ///< knob; its pivot should be at its left end
    // Positions of the knob when off and on; set in the first frame, and when the size changes.
    Vector3 StartVec3{0};
    Vector3 EndVec3{0};

    bool enabledSelect = true; ///< otherwise clicks only raise `onInvalidSelect`
    Ref<InvalidSelectEvent> onInvalidSelect = New<InvalidSelectEvent>();

    void OnPointerClick(PointerEvent& event) override;
    /// Slides the knob to its place.
    void PlayEffect();
    /// Moves the knob to its place at once. It does not follow `isOn = ...` by itself.
    void SetPos();

    void ClearEvent() override;

protected:
    void Start() override;
    void OnRectChanged() override;
    void OnDestroy() override;

private:
    Vector3 place() const { return isOn() ? EndVec3 : StartVec3; }
    void StopSliding();
    void FindEnds();

    std::optional<std::pair<Vector3, Vector3>> m_ends; ///< as found; scripts may have set others
    Ref<Tween> m_slide;
};

} // namespace XGUI
