#pragma once

#include "engine/objects/SceneObject.h"
#include "engine/rendering/camera/Camera.h"

/// Element under a pointer.
struct PointerHit
{
    Ref<SceneObject> object;
    Ref<Camera> camera; ///< camera that shows it; null for an overlay
    bool overlay = false;
    float cameraDepth = 0;
    int sortingOrder = 0;
    int drawn = 0; ///< drawing order; higher ones are in front

    REGISTERED_VALUE(PointerHit)

    std::string ToString() const;
};

/// State of a finger or mouse button, from press to release. Positions are screen pixels.
class PointerEvent : public Counted
{
    REGISTERED(PointerEvent)

public:
    enum Button : std::uint8_t
    {
        Left,
        Right,
        Middle
    };

    int pointerId = -1; ///< fingers from 0, mouse buttons from -1 down to -3
    Button button = Left;
    Vector2 position{0};
    Vector2 delta{0}; ///< movement since the last frame; when a drag begins, since the press
    Vector2 pressPosition{0};
    Vector2 scrollDelta{0};
    bool dragging = false;
    int clickCount = 0; ///< consecutive clicks on the same object

    PointerHit hit; ///< topmost element under the pointer
    PointerHit pressHit;
    Ref<SceneObject> entered; ///< object hit; its parents count as entered too
    Ref<SceneObject> pressed; ///< gets the release
    Ref<SceneObject> dragged;

    Camera* enterCamera() const { return hit.camera; }
    Camera* pressCamera() const { return pressHit.camera; }
    double pressTime() const { return m_pressTime; } ///< of `Clock::unscaledTime`

private:
    friend class StandaloneInputModule;

    Ref<SceneObject> m_clicked; ///< has the click handler for this press
    Ref<SceneObject> m_lastPressed;
    double m_pressTime = 0;
    std::optional<bool> m_wentDownOver; ///< the interface; while it is down, its last frame included
    bool m_isLifted = false;
    std::vector<Ref<SceneObject>> m_hovered;
};

ENUMERATION(PointerEvent::Button)
