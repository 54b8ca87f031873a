/*
 * Turns touches, mouse buttons and the enter keys into events for scene objects. Each finger and
 * each button has a PointerEvent in m_pointers that outlives the press, and every frame it goes
 * through Move, Press, Drag and Release as the input demands. These steps share its fields: Press
 * chooses the targets, Drag may withdraw the click, and Release empties them. Handlers run in the
 * middle of this and may disable or destroy the module, so the loops check that it is active and
 * hold their events by Ref.
 */
#include "engine/ui/StandaloneInputModule.h"

#include "engine/device/Input.h"
#include "engine/objects/AtStart.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Register.h"
#include "engine/ui/Canvas.h"

REGISTER(StandaloneInputModule, Component) {}

namespace
{
/// Presses of an object that follow each other sooner count together.
constexpr double c_repeatTime = 0.3;

const AtStart s_added = []
{
    // The current event system is looked up on each run, so this one registration serves whichever
    // system is current.
    Frame::Add(Phase::Pointer,
               []
               {
                   EventSystem* system = EventSystem::current();
                   auto* module = system ? system->GetComponent<StandaloneInputModule>() : nullptr;
                   if (module && module->isActiveAndEnabled())
                       module->Process();
               });
};
} // namespace

void StandaloneInputModule::OnCreate()
{
    // Press, Drag and Submit look for the event system on this same object.
    if (!GetComponent<EventSystem>())
        AddComponent<EventSystem>();
}

void StandaloneInputModule::OnDisable()
{
    // Nobody will tell when they are let go.
    for (auto& [id, event] : std::exchange(m_pointers, {}))
    {
        // Without a click target, Release sends the pointer up and the end of a drag, but no
        // click.
        event->m_clicked = nullptr;
        Release(*event);
        Enter(*event, nullptr);
    }
}

PointerEvent& StandaloneInputModule::Pointer(int id)
{
    // Made on first use. The map owns the event and OnDisable empties it, so callers that run
    // handlers must hold a Ref of their own.
    Ref<PointerEvent>& event = m_pointers[id];
    if (!event)
    {
        event = New<PointerEvent>();
        event->pointerId = id;
    }
    return *event;
}

bool StandaloneInputModule::IsPointerOver(int pointerId) const
{
    // While a finger acts as the mouse, its own event has the answer, since the mouse's is not
    // updated.
    if (pointerId == -1 && Input::mouseIsTouch())
        pointerId = Input::mouseFinger();
    auto at = m_pointers.find(pointerId);
    // Set from the press until the start of the frame after the release. A press that began beside
    // the interface thus stays outside it, even when it moves over an element.
    if (at != m_pointers.end() && at->second->m_wentDownOver)
        return *at->second->m_wentDownOver;
    if (pointerId < 0)
        at = m_pointers.find(-1); // the mouse is in one place, whichever button is meant
    return at != m_pointers.end() && at->second->entered;
}

SceneObject* StandaloneInputModule::PressedOver(int pointerId) const
{
    const auto at = m_pointers.find(pointerId);
    return at == m_pointers.end() ? nullptr : at->second->pressHit.object.get();
}

void StandaloneInputModule::Process()
{
    Ref<StandaloneInputModule> guard(this); // a handler may end it
    // Must come first: what was lifted in the last frame keeps its answer for IsPointerOver until
    // now.
    ForgetLifted();
    ProcessTouches();
    // A finger that acts as the mouse has been handled as a touch already; handling the mouse too
    // would press everything twice.
    if (guard)
        Input::mouseIsTouch() ? LeaveMouse() : ProcessMouse();
    if (guard)
        Submit();
}

void StandaloneInputModule::ForgetLifted()
{
    for (auto& [id, event] : m_pointers)
    {
        if (std::exchange(event->m_isLifted, false))
        {
            event->m_wentDownOver.reset();
            m_hidden.erase(id);
        }
        // Remembered only if a parent was hidden, not the object itself, and before the loop below
        // clears the field. TakeUpAgain uses it when the view is back.
        if (event->dragged && event->dragged->activeSelf() && !event->dragged->activeInHierarchy())
            m_hidden[id] = event->dragged;
        // What was hidden under it has let go, and is free for others when it shows again.
        for (Ref<SceneObject>* held : {&event->pressed, &event->dragged, &event->m_clicked})
            if (*held && !(*held)->activeInHierarchy())
                *held = nullptr;
    }
}

void StandaloneInputModule::ProcessTouches()
{
    // All move before any is lifted, so that gestures of two fingers get the movements of both.
    const std::vector<Touch> touches = Input::touches();
    for (const Touch& touch : touches)
    {
        if (!isActiveAndEnabled())
            return;
        const bool isKnown = m_pointers.contains(touch.fingerId) && touch.phase != TouchPhase::Began;
        Ref<PointerEvent> event(&Pointer(touch.fingerId));
        // A new touch starts with no movement. Otherwise a finger lifted at x = 100 and put down
        // at 300 would begin with a delta of 200.
        if (!isKnown)
            event->position = touch.position;
        Move(*event, touch.position);
        if (touch.phase == TouchPhase::Began)
            Press(*event);
        else if (!touch.isOver())
            TakeUpAgain(*event);
        // Also for a touch that ends in this frame, so that its last movement arrives before the
        // release.
        Drag(*event);
    }
    for (const Touch& touch : touches)
    {
        if (!isActiveAndEnabled())
            return;
        if (!touch.isOver())
            continue;
        Ref<PointerEvent> event(&Pointer(touch.fingerId));
        // The system took the touch away, so it must not count as a click.
        if (touch.phase == TouchPhase::Cancelled)
            event->m_clicked = nullptr;
        Release(*event);
        Enter(*event, nullptr); // the pointer stays: its next press may be the second of a double tap
    }
}

void StandaloneInputModule::ProcessMouse()
{
    // The left button must come first: it does the raycast and the entering, and the others copy
    // its result.
    for (int button : {PointerEvent::Left, PointerEvent::Right, PointerEvent::Middle})
    {
        if (!isActiveAndEnabled())
            return;
        Ref<PointerEvent> event(&Pointer(-1 - button));
        event->button = static_cast<PointerEvent::Button>(button);
        if (button == PointerEvent::Left)
            Move(*event, Input::mousePosition());
        else
        {
            // They share what the first one found.
            const PointerEvent& left = Pointer(-1);
            event->delta = left.delta;
            event->position = left.position;
            event->hit = left.hit;
        }
        event->scrollDelta = Input::mouseScroll();
        // Press, drag and release follow in this order, so a button that goes down and up within
        // one frame still gives a whole click.
        if (Input::GetMouseButtonDown(button))
            Press(*event);
        Drag(*event);
        if (Input::GetMouseButtonUp(button))
            Release(*event);
        // Only with the left button's event, or one turn of the wheel would be sent three times.
        if (button == PointerEvent::Left && event->scrollDelta != Vector2(0))
            EventSystem::Execute(EventSystem::FindHandler(event->hit.object, EventKind::Scroll),
                                 EventKind::Scroll, *event);
    }
}

void StandaloneInputModule::LeaveMouse()
{
    // The Ref keeps the event while exit handlers run, which may empty the map.
    if (auto mouse = m_pointers.find(-1); mouse != m_pointers.end())
        Enter(*Ref(mouse->second), nullptr);
}

void StandaloneInputModule::Move(PointerEvent& event, Vector2 position)
{
    // Needs the old position, so it comes before the assignment; the raycast below needs the new
    // one.
    event.delta = position - event.position;
    event.position = position;
    EventSystem::RaycastAll(event, m_hits);
    event.hit = m_hits.empty() ? PointerHit() : m_hits.front();
    Enter(event, event.hit.object);
}

void StandaloneInputModule::Enter(PointerEvent& event, SceneObject* object)
{
    // For null, m_hovered must be empty as well: entered being null does not prove that all exits
    // have been sent.
    if (event.entered.get() == object && (object || event.m_hovered.empty()))
        return;
    event.entered = object;
    auto above = [](const SceneObject* child)
    {
        Transform* parent = child->transform()->parent();
        return parent ? parent->sceneObject() : nullptr;
    };
    // What lies above the new object stays entered.
    auto stays = [&](const Ref<SceneObject>& hovered)
    { return object && hovered && object->transform()->IsChildOf(hovered->transform()); };
    std::vector<Ref<SceneObject>> left;
    // m_hovered runs from the innermost object outwards. From one button to another in the same
    // panel, the first is left and the second entered, while the panel stays and hears nothing.
    std::erase_if(event.m_hovered,
                  [&](const Ref<SceneObject>& hovered)
                  {
                      if (stays(hovered))
                          return false;
                      left.push_back(hovered);
                      return true;
                  });
    std::vector<Ref<SceneObject>> come;
    for (SceneObject* at = object; at; at = above(at))
    {
        Ref<SceneObject> next(at);
        // Whatever is above an entered object has been entered with it, so the walk can stop.
        if (std::find(event.m_hovered.begin(), event.m_hovered.end(), next) != event.m_hovered.end())
            break;
        come.push_back(next);
    }
    // The list is complete before the first handler runs, so a handler that causes another Enter
    // starts from the new state. Exits are sent before enters.
    event.m_hovered.insert(event.m_hovered.begin(), come.begin(), come.end());
    for (const Ref<SceneObject>& one : left)
        EventSystem::Execute(one, EventKind::PointerExit, event);
    for (const Ref<SceneObject>& one : come)
        EventSystem::Execute(one, EventKind::PointerEnter, event);
}

void StandaloneInputModule::Press(PointerEvent& event)
{
    event.dragging = false;
    event.pressPosition = event.position;
    event.pressHit = event.hit;
    Ref<SceneObject> hit = event.hit.object;
    event.m_wentDownOver = static_cast<bool>(hit);
    event.m_isLifted = false;
    if (EventSystem* system = GetComponent<EventSystem>())
        system->SetSelected(EventSystem::FindHandler(hit, EventKind::Select));

    // Found before PointerDown is sent, so that its handler can still withdraw the click with
    // PreventClick.
    event.m_clicked = EventSystem::FindHandler(hit, EventKind::PointerClick);
    event.pressed = EventSystem::FindHandler(hit, EventKind::PointerDown);
    Ref<SceneObject> counted = event.pressed ? event.pressed : event.m_clicked;
    // Measured from the previous press, not the first: presses at 0, 0.2 and 0.4 seconds count 1,
    // 2 and 3, and one at 0.8 starts again at 1.
    bool repeats =
        counted && counted == event.m_lastPressed && Clock::unscaledTime() - event.m_pressTime < c_repeatTime;
    event.clickCount = repeats ? event.clickCount + 1 : 1;
    event.m_lastPressed = counted;
    event.m_pressTime = Clock::unscaledTime();
    event.dragged = EventSystem::FindHandler(hit, EventKind::Drag);

    EventSystem::Execute(event.pressed, EventKind::PointerDown, event);
    // An object that handles clicks but no PointerDown counts as pressed from here. If it can be
    // dragged too, Drag finds both the same and keeps its click.
    if (!event.pressed)
        event.pressed = event.m_clicked;
    EventSystem::Execute(event.dragged, EventKind::PotentialDrag, event);
}

/// A thumb that has stayed on a stick while something else played goes on with it. Buttons want a new press.
void StandaloneInputModule::TakeUpAgain(PointerEvent& event)
{
    const auto hidden = m_hidden.find(event.pointerId);
    if (hidden == m_hidden.end())
        return;
    const Ref<SceneObject> object = hidden->second;
    // The finger must be over the same drag handler again; until then the entry waits. If the
    // object itself is gone, the entry is just dropped below.
    if (object && EventSystem::FindHandler(event.hit.object, EventKind::Drag) != object)
        return; // still hidden, or covered
    m_hidden.erase(hidden);
    if (object && !EventSystem::Handles(object, EventKind::PointerClick))
        Press(event);
}

/// The denser a screen, the more pixels does a trembling finger cover. Canvases grow with it.
static float PixelsPerUnit(const SceneObject* object)
{
    const auto* canvas = object ? object->GetComponentInParent<Canvas>(true) : nullptr;
    // At least 1, so a canvas scaled down does not make dragging start sooner. A threshold of 10
    // at scale 2 becomes 20 pixels.
    return canvas && canvas->renderMode() != RenderMode::World ? std::max(canvas->scaleFactor(), 1.0f) : 1;
}

void StandaloneInputModule::Drag(PointerEvent& event)
{
    if ((!event.dragged && !event.m_clicked) || event.delta == Vector2(0))
        return;
    const auto* system = GetComponent<EventSystem>();
    if (!event.dragging)
    {
        // Measured from the place of the press, so slow movement adds up to a drag too.
        if (glm::distance(event.pressPosition, event.position) <=
            (system ? system->dragThreshold * PixelsPerUnit(event.pressHit.object) : 0))
            return;
        event.dragging = true;         // also without a drag handler, since click handlers check it
        event.m_lastPressed = nullptr; // the next press is the first of its series
        BeginDrag(event);
    }
    if (!event.dragged)
        return;
    if (event.pressed != event.dragged)
    {
        // The press has become a drag of another object, so it is not a click.
        EventSystem::Execute(std::exchange(event.pressed, nullptr), EventKind::PointerUp, event);
        event.m_clicked = nullptr;
    }
    // Right after BeginDrag the delta still spans the whole way. Pressed at 100 with a threshold
    // of 10 and moved to 106, then 114, the first Drag brings 14 and not 8.
    EventSystem::Execute(event.dragged, EventKind::Drag, event);
}

/// Whoever is dragged follows from the press on, however far the finger has come before this was a drag.
void StandaloneInputModule::BeginDrag(PointerEvent& event)
{
    event.delta = event.position - event.pressPosition;
    // The handler sees the position and hit of the press; both are put back afterwards, but delta
    // is kept for the Drag that follows.
    const Vector2 position = std::exchange(event.position, event.pressPosition);
    const PointerHit hit = std::exchange(event.hit, event.pressHit);
    EventSystem::Execute(event.dragged, EventKind::BeginDrag, event);
    event.position = position;
    event.hit = hit;
}

void StandaloneInputModule::Release(PointerEvent& event)
{
    event.m_isLifted = true;
    // Each target is taken out of the event before its handler runs, so a Release caused by that
    // handler does not send the same event again.
    EventSystem::Execute(std::exchange(event.pressed, nullptr), EventKind::PointerUp, event);
    Ref<SceneObject> clicked = std::exchange(event.m_clicked, nullptr);
    // A click needs the pointer to be still over the object where it was pressed. dragging is
    // cleared only afterwards, since click handlers check it.
    if (clicked && clicked.get() == EventSystem::FindHandler(event.hit.object, EventKind::PointerClick))
        EventSystem::Execute(clicked, EventKind::PointerClick, event);
    Ref<SceneObject> dragged = std::exchange(event.dragged, nullptr);
    // Sent only if BeginDrag was; a press without enough movement ends without it.
    if (std::exchange(event.dragging, false))
        EventSystem::Execute(dragged, EventKind::EndDrag, event);
}

void StandaloneInputModule::Submit()
{
    auto* system = GetComponent<EventSystem>();
    if (!system || !system->selectedObject())
        return;
    if (Input::GetKeyDown(Key::Return) || Input::GetKeyDown(Key::KeypadEnter))
    {
        // Keys belong to no pointer, so the event is a fresh one with default fields.
        Ref<PointerEvent> event = New<PointerEvent>();
        EventSystem::Execute(system->selectedObject(), EventKind::Submit, *event);
    }
}
