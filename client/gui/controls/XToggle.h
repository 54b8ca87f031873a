#pragma once

#include "client/gui/base/XIEvent.h"
#include "engine/ui/Toggle.h"

class Tween;

namespace XGUI
{

using InvalidSelectEvent = Event<>;

/// A switch whose knob slides from end to end when it is clicked.
class XToggle : public Toggle, public XIEvent
{
    REGISTERED(XToggle)

public:
    Ref<RectTransform> m_MoveGameObject; ///< the knob
    // Where it stands, off and on; known from the first frame on.
    Vector3 StartVec3{0};
    Vector3 EndVec3{0};

    bool enabledSelect = true; ///< else clicks only tell `onInvalidSelect`
    Ref<InvalidSelectEvent> onInvalidSelect = New<InvalidSelectEvent>();

    void OnPointerClick(PointerEvent& event) override;
    // The knob does not follow when code switches it; these two bring it to where it belongs.
    void PlayEffect();
    void SetPos();

    void ClearEvent() override;

protected:
    void Start() override;
    void OnDestroy() override;

private:
    Vector3 place() const { return isOn() ? EndVec3 : StartVec3; }
    void StopSliding();

    Ref<Tween> m_slide;
};

} // namespace XGUI
