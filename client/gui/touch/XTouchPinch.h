#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/PointerEvent.h"

namespace XGUI
{

/// Tells how two fingers on its object open and close.
class XTouchPinch : public Component,
                    public DragHandler,
                    public PointerDownHandler,
                    public PointerUpHandler,
                    public ScrollHandler
{
    REGISTERED(XTouchPinch)

public:
    float deltaDisnatnce = 0.1f; ///< pixels; smaller changes are not told
    Action<float> onPinch;       ///< pixels by which the fingers have come closer

    void OnDrag(PointerEvent& event) override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnScroll(PointerEvent&) override {}

protected:
    void OnDisable() override { m_fingers = {}; } ///< nobody will tell it of their release
    void OnDestroy() override { onPinch = nullptr; }

private:
    static constexpr int c_free = -99;

    struct Finger
    {
        int id = c_free;
        Vector2 position{0};
    };
    /// The place that the pointer holds; none without.
    Finger* Find(int pointerId);

    std::array<Finger, 2> m_fingers;
};

} // namespace XGUI
