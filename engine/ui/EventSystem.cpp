/*
 * Finds what lies under a pointer, delivers events to components and keeps track of the selected
 * object. Execute is the way in for delivery: it collects the handlers of one object, then passes
 * the event through Tell, which lets components that follow one finger refuse it, and Offer, which
 * picks the call for the kind. Handles and FindHandler use the same path with no event, so they
 * ask without calling a handler. SetSelected sends its changes through Execute, too.
 */
#include "engine/ui/EventSystem.h"

#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasContent.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/EventTrigger.h"
#include "engine/ui/OneFinger.h"
#include "engine/ui/StandaloneInputModule.h"

REGISTER_ENUM(EventKind)
{
    c.Value("PointerEnter", EventKind::PointerEnter);
    c.Value("PointerExit", EventKind::PointerExit);
    c.Value("PointerDown", EventKind::PointerDown);
    c.Value("PointerUp", EventKind::PointerUp);
    c.Value("PointerClick", EventKind::PointerClick);
    c.Value("PotentialDrag", EventKind::PotentialDrag);
    c.Value("BeginDrag", EventKind::BeginDrag);
    c.Value("Drag", EventKind::Drag);
    c.Value("EndDrag", EventKind::EndDrag);
    c.Value("Scroll", EventKind::Scroll);
    c.Value("Select", EventKind::Select);
    c.Value("Deselect", EventKind::Deselect);
    c.Value("Submit", EventKind::Submit);
}

REGISTER(EventSystem, Component)
{
    c.Property<&EventSystem::current>("current");
    c.Field<&EventSystem::dragThreshold>("dragThreshold");
    c.Property<&EventSystem::selectedObject, &EventSystem::SetSelected>("selectedObject");
    c.Operation<&EventSystem::IsPointerOver>("IsPointerOver", {std::int64_t(-1)});
    // Returns the hits as a value, where the C++ function fills a vector of the caller.
    c.Operation<[](const PointerEvent& event)
                {
                    std::vector<PointerHit> hits;
                    EventSystem::RaycastAll(event, hits);
                    return hits;
                }>("RaycastAll");
    c.Operation<&EventSystem::Execute>("Execute");
}

namespace
{
// In the order of enabling: the front is the current one, and when it is disabled the next takes
// over.
std::vector<EventSystem*> s_enabled;

template <class H, void (H::*Operation)(PointerEvent&)>
bool Call(Component& component, PointerEvent* event)
{
    auto* handler = dynamic_cast<H*>(&component);
    if (handler && event)
        Log::Guard([&] { (handler->*Operation)(*event); });
    return handler;
}

/// By kind. Without an event they only tell whether the component handles it.
constexpr bool (*c_calls[])(Component&, PointerEvent*) = {
    &Call<PointerEnterHandler, &PointerEnterHandler::OnPointerEnter>,
    &Call<PointerExitHandler, &PointerExitHandler::OnPointerExit>,
    &Call<PointerDownHandler, &PointerDownHandler::OnPointerDown>,
    &Call<PointerUpHandler, &PointerUpHandler::OnPointerUp>,
    &Call<PointerClickHandler, &PointerClickHandler::OnPointerClick>,
    &Call<PotentialDragHandler, &PotentialDragHandler::OnPotentialDrag>,
    &Call<BeginDragHandler, &BeginDragHandler::OnBeginDrag>,
    &Call<DragHandler, &DragHandler::OnDrag>,
    &Call<EndDragHandler, &EndDragHandler::OnEndDrag>,
    &Call<ScrollHandler, &ScrollHandler::OnScroll>,
    &Call<SelectHandler, &SelectHandler::OnSelect>,
    &Call<DeselectHandler, &DeselectHandler::OnDeselect>,
    &Call<SubmitHandler, &SubmitHandler::OnSubmit>};

bool Offer(Component& component, EventKind kind, PointerEvent* event)
{
    if (!component.isActiveAndEnabled())
        return false;
    // A trigger decides by itself which kinds it handles, so it does not go through the table of
    // interfaces.
    if (auto* trigger = dynamic_cast<EventTrigger*>(&component))
        return trigger->Handle(kind, event);
    // The kind is the index, so the entries of c_calls must stay in the order of EventKind. A new
    // kind needs an entry at the same place.
    return c_calls[static_cast<int>(kind)](component, event);
}

/// Some components follow one finger at a time.
void Tell(Component& component, EventKind kind, PointerEvent& event)
{
    auto* one = dynamic_cast<OneFinger*>(&component);
    if (!one || one->Follows(kind, event))
        Offer(component, kind, &event);
}

/// A finger that had to wait takes over what the first one has let go.
void CatchUp(const SceneObject& object, PointerEvent& event)
{
    // Gathered first and sent afterwards, because handlers may change the object's components
    // while they run.
    std::vector<std::pair<Ref<Component>, EventKind>> late;
    for (Component* component : object.components())
        if (auto* one = dynamic_cast<OneFinger*>(component))
            for (EventKind missed : one->TakeMissed(event))
                late.emplace_back(component, missed);
    // From where it was until now, so that this frame's movement counts.
    const Vector2 now = event.position;
    for (const auto& [component, missed] : late)
    {
        // At position 100 with a delta of 4, the missed events see 96. The drag that follows sees
        // 100 again, so the handler notices the movement of 4.
        event.position = now - event.delta;
        if (component)
            Tell(*component, missed, event);
    }
    event.position = now;
}
} // namespace

EventSystem* EventSystem::current()
{
    return s_enabled.empty() ? nullptr : s_enabled.front();
}

void EventSystem::OnEnable()
{
    s_enabled.push_back(this);
}

void EventSystem::OnDisable()
{
    std::erase(s_enabled, this);
}

bool EventSystem::Handles(const SceneObject* object, EventKind kind)
{
    if (object && !object->destroyed())
        for (Component* component : object->components())
            if (Offer(*component, kind, nullptr))
                return true;
    return false;
}

SceneObject* EventSystem::FindHandler(SceneObject* object, EventKind kind)
{
    // Ends with null if nothing up to the root handles the kind.
    while (object && !Handles(object, kind))
    {
        Transform* parent = object->transform()->parent();
        object = parent ? parent->sceneObject() : nullptr;
    }
    return object;
}

bool EventSystem::Execute(SceneObject* object, EventKind kind, PointerEvent& event)
{
    // A null object is allowed and simply handles nothing; SetSelected relies on this when nothing
    // was or will be selected.
    if (!object || object->destroyed() || !object->activeInHierarchy())
        return false;
    // Handlers add, remove and end components, the object itself included.
    Ref<SceneObject> guard(object);
    Ref<PointerEvent> kept(&event);
    // Has to come before the drag is delivered, so that a component hears of the events it missed
    // first.
    if (kind == EventKind::Drag)
        CatchUp(*object, event);
    // A first pass without the event only collects. Calling handlers while walking through the
    // components would break when one adds or removes some.
    std::vector<Ref<Component>> handlers;
    for (Component* component : object->components())
        if (Offer(*component, kind, nullptr))
            handlers.emplace_back(component);
    for (const Ref<Component>& handler : handlers)
        if (handler)
            Tell(*handler, kind, event);
    // True if there was a handler at the start, even if it follows another finger and did not get
    // the event.
    return !handlers.empty();
}

void EventSystem::SetSelected(SceneObject* object)
{
    // A call from inside a handler only leaves its wish here and returns; the loop of the outer
    // call carries it out.
    m_wanted = object;
    if (m_selecting)
        return; // a handler of a change decides where it leads
    m_selecting = true;
    const Ref<PointerEvent> event = New<PointerEvent>();
    constexpr int c_maxChanges = 10; // some handlers may never agree
    // Each round makes one change. If the Select handler of B asks for C, the next round deselects
    // B and selects C; when the rounds run out, the last object selected stays.
    for (int i = 0; i < c_maxChanges && m_selected != m_wanted; ++i)
    {
        Execute(m_selected, EventKind::Deselect, *event);
        // Read after Deselect has run: if A is to give way to B but its handler asks for C, C is
        // selected at once and B hears nothing.
        m_selected = m_wanted;
        Execute(m_selected, EventKind::Select, *event);
    }
    m_selecting = false;
}

bool EventSystem::IsPointerOver(int pointerId) const
{
    auto* module = GetComponent<StandaloneInputModule>();
    return module && module->IsPointerOver(pointerId);
}

void EventSystem::RaycastAll(const PointerEvent& event, std::vector<PointerHit>& hits)
{
    hits.clear();
    // A graphic's own hit test may change the canvases.
    for (std::size_t i = 0; i < Canvas::roots().size(); ++i)
        Canvas::roots()[i]->content().AddHits(event.position, hits);
    // Records the order in which the hits were added, since the sort below loses it.
    for (std::size_t i = 0; i < hits.size(); ++i)
        hits[i].drawn = static_cast<int>(i);
    std::sort(hits.begin(), hits.end(),
              [](const PointerHit& a, const PointerHit& b)
              {
                  // Compared as greater, so the front comes first: overlay, then camera depth,
                  // then sorting order. For equal ones the later hit wins, so drawn 3 precedes
                  // drawn 0.
                  return std::tie(a.overlay, a.cameraDepth, a.sortingOrder, a.drawn) >
                         std::tie(b.overlay, b.cameraDepth, b.sortingOrder, b.drawn);
              });
}
