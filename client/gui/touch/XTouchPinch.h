#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/PointerEvent.h"

namespace XGUI
{

/// Reports pinch gestures of two fingers on its object.
class XTouchPinch : public Component,
                    public DragHandler,
                    public PointerDownHandler,
                    public PointerUpHandler,
                    public ScrollHandler
{
    REGISTERED(XTouchPinch)

public:
    float deltaDisnatnce = 0.1f; ///< minimum change to report, in pixels
    /// Called with the change of distance in pixels; positive when the fingers get closer.
    Action<float /*distance*/> onPinch;

    void OnDrag(PointerEvent& event) override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnScroll(PointerEvent&) override {}

protected:
    void OnDisable() override { m_fingers = {}; } ///< their release will not be reported
    void OnDestroy() override { onPinch = nullptr; }

private:
    static constexpr int c_free = -99;

    struct Finger
    {
        int id = c_free;
        Vector2 position{0};
    };
    /// Entry of the pointer; null without one.
    Finger* Find(int pointerId);

    std::array<Finger, 2> m_fingers;
};

} // namespace XGUI
