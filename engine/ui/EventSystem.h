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

/// Finds elements under pointers and sends events to them. Needs an active input module on its object.
class EventSystem : public Component
{
    REGISTERED(EventSystem)

public:
    /// First enabled event system.
    static EventSystem* current();

    float dragThreshold = 10; ///< distance in pixels from which a press becomes a drag

    SceneObject* selectedObject() const { return m_selected; }
    /// Selects an object. The old one is notified first; when that selects another one, or itself again, that counts.
    void SetSelected(SceneObject* object);
    /// Whether the object is selected, and no change is under way.
    bool HasSelected(const SceneObject* object) const { return m_selected.get() == object && !m_selecting; }
    /// Whether the finger, by its `fingerId`, is the interface's: what it went down on decides until it is lifted.
    /// The mouse is -1, and -1 to -3 are its buttons. One that is not down belongs to what lies under it.
    bool IsPointerOver(int pointerId = -1) const;

    /// All elements that take the pointer, front to back.
    static void RaycastAll(const PointerEvent& event, std::vector<PointerHit>& hits);

    /// Calls all enabled components of exactly this object that handle the event; false when there are none.
    static bool Execute(SceneObject* object, EventKind kind, PointerEvent& event);
    static bool Handles(const SceneObject* object, EventKind kind);
    /// Nearest object that handles the event, from the given one upwards.
    static SceneObject* FindHandler(SceneObject* object, EventKind kind);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Ref<SceneObject> m_selected;
    Ref<SceneObject> m_wanted; ///< latest request
    bool m_selecting = false;
};

ENUMERATION(EventKind)
