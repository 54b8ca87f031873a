#pragma once

#include "engine/ui/PointerEvent.h"

enum class EventKind : std::uint8_t
{
    PointerEnter,
    PointerExit,
    PointerDown,
    PointerUp,
    PointerClick,
    PotentialDrag,
    BeginDrag,
    Drag,
    EndDrag,
    Scroll,
    Select,
    Deselect,
    Submit
};

/// Finds what lies under pointers and hands events to it. Runs while an input module on its object is active.
class EventSystem : public Component
{
    REGISTERED(EventSystem)

public:
    /// The first enabled one.
    static EventSystem* current();

    float dragThreshold = 10; ///< pixels that a press may move before it is a drag

    SceneObject* selectedObject() const { return m_selected; }
    /// The old one is told first.
    void SetSelected(SceneObject* object);
    /// Whether the finger, by its `fingerId`, is the interface's: what it went down on decides until it is lifted.
    /// The mouse is -1, and -1 to -3 are its buttons. One that is not down belongs to what lies under it.
    bool IsPointerOver(int pointerId = -1) const;

    /// All that takes the pointer, front to back.
    static void RaycastAll(const PointerEvent& event, std::vector<PointerHit>& hits);

    /// Calls all enabled components of this very object that handle the kind; tells whether there were any.
    static bool Execute(SceneObject* object, EventKind kind, PointerEvent& event);
    static bool Handles(const SceneObject* object, EventKind kind);
    /// The object or the nearest above it that handles the kind.
    static SceneObject* FindHandler(SceneObject* object, EventKind kind);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Ref<SceneObject> m_selected;
    bool m_selecting = false;
};

ENUMERATION(EventKind)
