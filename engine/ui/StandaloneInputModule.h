#pragma once

#include "engine/ui/EventSystem.h"

/// Converts touch, mouse and keyboard input to events, once a frame before Update.
class StandaloneInputModule : public Component
{
    REGISTERED(StandaloneInputModule)

public:
    /// Whether it is the interface's: while it is down, what it went down on decides, and else what lies under it.
    bool IsPointerOver(int pointerId) const;
    /// Element that the finger or mouse button went down on last, its last frame included; null for none.
    SceneObject* PressedOver(int pointerId) const;
    /// Suppresses the click after a press that had another effect.
    static void PreventClick(PointerEvent& event) { event.m_clicked = nullptr; }

    /// Called once a frame.
    void Process();

protected:
    void OnCreate() override;
    void OnDisable() override;

private:
    PointerEvent& Pointer(int id);
    void ForgetLifted();
    void ProcessTouches();
    void ProcessMouse();
    /// A finger has taken the mouse over.
    void LeaveMouse();
    void Move(PointerEvent& event, Vector2 position);
    void Enter(PointerEvent& event, SceneObject* object);
    void Press(PointerEvent& event);
    void TakeUpAgain(PointerEvent& event);
    void Drag(PointerEvent& event);
    void BeginDrag(PointerEvent& event);
    void Release(PointerEvent& event);
    void Submit();

    std::map<int, Ref<PointerEvent>> m_pointers;
    std::map<int, Ref<SceneObject>> m_hidden; ///< by finger: dragged until its view was hidden
    std::vector<PointerHit> m_hits;
};
