#include "engine/device/Input.h"

#include "engine/device/TextField.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

REGISTER(Input)
{
    c.Operation<&Input::GetKey>("GetKey");
    c.Operation<&Input::GetKeyDown>("GetKeyDown");
    c.Operation<&Input::GetKeyUp>("GetKeyUp");
    c.Property<&Input::anyKey>("anyKey");
    c.Operation<&Input::GetMouseButton>("GetMouseButton");
    c.Operation<&Input::GetMouseButtonDown>("GetMouseButtonDown");
    c.Operation<&Input::GetMouseButtonUp>("GetMouseButtonUp");
    c.Property<&Input::mousePosition>("mousePosition");
    c.Property<&Input::mouseScroll>("mouseScroll");
    c.Property<&Input::mouseIsTouch>("mouseIsTouch");
    c.Property<&Input::touches>("touches");
    c.Property<&Input::touchCount>("touchCount");
    c.Operation<&Input::GetTouch>("GetTouch");
    c.Operation<&Input::GetAxis>("GetAxis");
    c.Operation<&Input::PostKey>("PostKey");
    c.Operation<&Input::PostMouseButton>("PostMouseButton");
    c.Operation<&Input::PostMousePosition>("PostMousePosition");
    c.Operation<&Input::PostMouseScroll>("PostMouseScroll");
    c.Operation<&Input::PostTouch>("PostTouch");
    c.Operation<&Input::PostAxis>("PostAxis");
    c.Operation<&Input::PostText>("PostText");
    c.Property<[] { return Input::textField() != nullptr; }>("isTyping");
}

REGISTER(Touch)
{
    c.Field<&Touch::fingerId>("fingerId");
    c.Field<&Touch::position>("position");
    c.Field<&Touch::phase>("phase");
}

REGISTER_ENUM(TouchPhase)
{
    c.Value("Began", TouchPhase::Began);
    c.Value("Moved", TouchPhase::Moved);
    c.Value("Stationary", TouchPhase::Stationary);
    c.Value("Ended", TouchPhase::Ended);
    c.Value("Cancelled", TouchPhase::Cancelled);
}

namespace
{
/// A key by its number, or a mouse button as -1 and below.
using Control = std::int32_t;

constexpr Control ControlOf(Key key)
{
    return static_cast<Control>(key);
}
constexpr Control ControlOf(int mouseButton)
{
    return -1 - mouseButton;
}

struct Event
{
    enum Kind : std::uint8_t
    {
        Press,
        Release,
        Move,
        Scroll,
        Finger,
        Typed,
        Composition
    };
    Kind kind;
    int number = 0; ///< the control or the finger
    Vector2 position{0};
    TouchPhase phase = TouchPhase::Began;
    std::string text = {};

    /// What follows something that has to wait waits too, if both come from one device.
    bool SameDevice(const Event& other) const
    {
        auto device = [](const Event& event)
        {
            bool mouse = event.kind == Move || (event.kind <= Release && event.number < 0);
            return mouse ? std::pair(Move, 0)
                         : std::pair(event.kind <= Release ? Press : event.kind, event.number);
        };
        return device(*this) == device(other);
    }
};

constexpr int c_noFinger = -1;

struct State
{
    std::vector<Event> posted;
    std::vector<Event> waiting; ///< for something before them to be seen for a frame
    bool fromTest = false;

    std::vector<Control> held, down, up;
    std::vector<Control>
        typed;             ///< pressed for a text field: nobody else sees them, however long they are held
    bool isRepeat = false; ///< the last key event repeats one that went down for the game
    std::vector<Touch> touches;
    std::map<std::string, float, std::less<>> axes; ///< posted for this frame
    std::map<std::string, float, std::less<>> postedAxes;

    Vector2 mouse{0}, movement{0}, scroll{0};
    bool mouseKnown = false; ///< before its first position it cannot have moved
    bool mouseIsTouch = false;
    int mouseFinger = c_noFinger;

    TextField* field = nullptr;
    Weak<Counted> fieldObject; ///< the same, if it is one that may end by itself
};

State s_state;
bool s_fromDevice = false;

bool Contains(const std::vector<Control>& controls, Control control)
{
    return std::find(controls.begin(), controls.end(), control) != controls.end();
}

bool Changed(Control control)
{
    return Contains(s_state.down, control) || Contains(s_state.up, control);
}

Touch* FindTouch(int finger)
{
    for (Touch& touch : s_state.touches)
        if (touch.fingerId == finger)
            return &touch;
    return nullptr;
}

bool NoFingerDown()
{
    return std::ranges::all_of(s_state.touches, &Touch::isOver);
}

bool MouseButtonHeld()
{
    return std::ranges::any_of(s_state.held, [](Control control) { return control < 0; });
}

bool MustWait(const Event& event)
{
    switch (event.kind)
    {
    case Event::Press:
    case Event::Release:
        return Changed(event.number);
    case Event::Move:
        return Changed(ControlOf(0)) || Changed(ControlOf(1)) || Changed(ControlOf(2));
    case Event::Finger:
        if (const Touch* touch = FindTouch(event.number))
            return touch->phase == TouchPhase::Began || touch->isOver();
        return event.phase == TouchPhase::Began && NoFingerDown() && Changed(ControlOf(0));
    default:
        return false;
    }
}

void Press(Control control)
{
    s_state.held.push_back(control);
    s_state.down.push_back(control);
}

void Release(Control control)
{
    if (std::erase(s_state.held, control))
        s_state.up.push_back(control);
}

void MoveMouse(Vector2 position, bool jumps)
{
    if (!jumps)
        s_state.movement += position - s_state.mouse;
    s_state.mouse = position;
    s_state.mouseKnown = true;
}

void MoveFinger(const Event& event)
{
    Touch* touch = FindTouch(event.number);
    if (event.phase == TouchPhase::Began && !touch)
    {
        if (NoFingerDown() && !MouseButtonHeld())
        {
            s_state.mouseFinger = event.number;
            s_state.mouseIsTouch = true;
            MoveMouse(event.position, true);
            Press(ControlOf(0));
        }
        s_state.touches.push_back({event.number, event.position, event.phase});
        return;
    }
    if (!touch)
        return; // went down before the window had the focus
    bool moved = touch->position != event.position || touch->phase == TouchPhase::Moved;
    touch->position = event.position;
    touch->phase = event.phase >= TouchPhase::Ended ? event.phase
                   : moved                          ? TouchPhase::Moved
                                                    : TouchPhase::Stationary;
    if (event.number != s_state.mouseFinger)
        return;
    MoveMouse(event.position, false);
    if (touch->isOver())
        Release(ControlOf(0));
}

void Apply(const Event& event)
{
    switch (event.kind)
    {
    case Event::Press:
        if (event.number < 0)
            s_state.mouseIsTouch = false;
        if (!Contains(s_state.held, event.number)) // a held key is repeated for the text field alone
            Press(event.number);
        break;
    case Event::Release:
        Release(event.number);
        break;
    case Event::Move:
        MoveMouse(event.position, std::exchange(s_state.mouseIsTouch, false) || !s_state.mouseKnown);
        break;
    case Event::Scroll:
        s_state.scroll += event.position;
        break;
    case Event::Finger:
        MoveFinger(event);
        break;
    case Event::Typed:
    case Event::Composition:
        break; // the text field's alone
    }
}

/// Keys that only change what others do.
bool IsModifier(Control key)
{
    return key >= ControlOf(Key::LeftControl) && key <= ControlOf(Key::RightSystem);
}

/// True for what is the text field's alone. A key that types must not also steer the game, nor do so once the field is
/// left while it is still held.
bool IsTyping(const Event& event)
{
    switch (event.kind)
    {
    case Event::Press:
        if (event.number <= 0 || Contains(s_state.typed, event.number))
            return event.number > 0;
        if (!Input::textField() || IsModifier(event.number) || Contains(s_state.held, event.number))
            return false;
        s_state.typed.push_back(event.number);
        return true;
    case Event::Release:
        return std::erase(s_state.typed, event.number) > 0;
    default:
        return event.kind == Event::Typed || event.kind == Event::Composition;
    }
}

void TellTextField(const Event& event)
{
    const bool isKey = event.kind <= Event::Release && event.number > 0;
    if (isKey)
        s_state.isRepeat =
            event.kind == Event::Press && !IsModifier(event.number) && Contains(s_state.held, event.number);
    TextField* field = Input::textField();
    if (!field)
        return;
    // A key that went down for the game repeats for nobody, and neither does its letter, which follows.
    if (isKey && event.kind == Event::Press && !s_state.isRepeat)
        field->OnKey(Key(event.number));
    if (event.kind == Event::Typed && !s_state.isRepeat)
        field->OnTyped(event.text);
    if (event.kind == Event::Composition)
        field->OnComposition(event.text);
}

/// Ends what the event leaves no room for.
void MakeRoom(const Event& event)
{
    const bool isMouse = event.kind == Event::Move || (event.kind <= Event::Release && event.number < 0);
    if (isMouse && s_state.mouseFinger != c_noFinger && !Changed(ControlOf(0)))
        Release(ControlOf(0));
    // Nobody has told that the finger before was lifted.
    const Touch* touch = event.kind == Event::Finger ? FindTouch(event.number) : nullptr;
    if (touch && event.phase == TouchPhase::Began && !MustWait(event))
        MoveFinger({Event::Finger, event.number, touch->position, TouchPhase::Cancelled});
}

/// Shows the event in this frame if it can.
void Show(Event event)
{
    const bool isBehind = std::any_of(s_state.waiting.begin(), s_state.waiting.end(),
                                      [&](const Event& other) { return event.SameDevice(other); });
    if (!isBehind)
        MakeRoom(event);
    if (isBehind || MustWait(event))
        s_state.waiting.push_back(std::move(event));
    else
        Apply(event);
}

/// False for what a real device does while a test has the input in its hands.
bool Accept()
{
    if (!s_fromDevice)
        s_state.fromTest = true;
    return !s_fromDevice || !s_state.fromTest;
}

void Post(Event event)
{
    if (Accept())
        s_state.posted.push_back(std::move(event));
}

float Direction(Key up, Key alsoUp, Key down, Key alsoDown)
{
    if (Input::textField()) // letters are for the text, and nobody walks by them
        return 0;
    return float(Input::GetKey(up) || Input::GetKey(alsoUp)) -
           float(Input::GetKey(down) || Input::GetKey(alsoDown));
}
} // namespace

bool Input::GetKey(Key key)
{
    return Contains(s_state.held, ControlOf(key));
}
bool Input::GetKeyDown(Key key)
{
    return Contains(s_state.down, ControlOf(key));
}
bool Input::GetKeyUp(Key key)
{
    return Contains(s_state.up, ControlOf(key));
}
bool Input::anyKey()
{
    return !s_state.held.empty() || !s_state.typed.empty();
}

bool Input::GetMouseButton(int button)
{
    return Contains(s_state.held, ControlOf(button));
}
bool Input::GetMouseButtonDown(int button)
{
    return Contains(s_state.down, ControlOf(button));
}
bool Input::GetMouseButtonUp(int button)
{
    return Contains(s_state.up, ControlOf(button));
}
Vector2 Input::mousePosition()
{
    return s_state.mouse;
}
Vector2 Input::mouseScroll()
{
    return s_state.scroll;
}
bool Input::mouseIsTouch()
{
    return s_state.mouseIsTouch;
}
int Input::mouseFinger()
{
    return s_state.mouseFinger;
}

const std::vector<Touch>& Input::touches()
{
    return s_state.touches;
}

float Input::GetAxis(std::string_view name)
{
    if (auto posted = s_state.axes.find(name); posted != s_state.axes.end())
        return posted->second;
    if (name == "Horizontal")
        return Direction(Key::Right, Key::D, Key::Left, Key::A);
    if (name == "Vertical")
        return Direction(Key::Up, Key::W, Key::Down, Key::S);
    if (name == "Mouse X")
        return s_state.movement.x * 0.1f;
    if (name == "Mouse Y")
        return s_state.movement.y * 0.1f;
    if (name == "Mouse ScrollWheel")
        return s_state.scroll.y;
    throw std::invalid_argument("There is no input axis \"" + std::string(name) + "\"");
}

void Input::SetTextField(TextField* field)
{
    s_state.field = field;
    s_state.fieldObject = dynamic_cast<Counted*>(field);
}
TextField* Input::textField()
{
    return s_state.fieldObject.isGone() ? nullptr : s_state.field;
}

void Input::PostKey(Key key, bool down)
{
    Post({down ? Event::Press : Event::Release, ControlOf(key)});
}
void Input::PostMouseButton(int button, bool down)
{
    Post({down ? Event::Press : Event::Release, ControlOf(button)});
}
void Input::PostMousePosition(Vector2 position)
{
    Post({Event::Move, 0, position});
}
void Input::PostMouseScroll(Vector2 notches)
{
    Post({Event::Scroll, 0, notches});
}
void Input::PostTouch(int fingerId, TouchPhase phase, Vector2 position)
{
    Post({Event::Finger, fingerId, position, phase});
}
void Input::PostAxis(std::string_view name, float value)
{
    if (Accept())
        s_state.postedAxes.insert_or_assign(std::string(name), value);
}
void Input::PostText(std::string text)
{
    Post({.kind = Event::Typed, .text = std::move(text)});
}
void Input::PostComposition(std::string text)
{
    Post({.kind = Event::Composition, .text = std::move(text)});
}

Input::FromDevice::FromDevice()
{
    s_fromDevice = true;
}
Input::FromDevice::~FromDevice()
{
    s_fromDevice = false;
}

void Input::ReleaseAll()
{
    // Releasing what is not held changes nothing, so what is still on its way down is simply released too.
    std::vector<Event> releases;
    for (const std::vector<Control>* controls : {&s_state.held, &s_state.typed})
        for (Control control : *controls)
            releases.push_back({Event::Release, control});
    for (const Touch& touch : s_state.touches)
        releases.push_back({Event::Finger, touch.fingerId, touch.position, TouchPhase::Cancelled});
    for (const std::vector<Event>* coming : {&s_state.waiting, &s_state.posted})
        for (const Event& event : *coming)
        {
            if (event.kind == Event::Press)
                releases.push_back({Event::Release, event.number});
            if (event.kind == Event::Finger)
                releases.push_back({Event::Finger, event.number, event.position, TouchPhase::Cancelled});
        }
    s_state.posted.insert(s_state.posted.end(), releases.begin(), releases.end());
}

void Input::Advance()
{
    s_state.down.clear();
    s_state.up.clear();
    s_state.movement = s_state.scroll = Vector2(0);
    s_state.axes = std::exchange(s_state.postedAxes, {});
    std::erase_if(s_state.touches, std::mem_fn(&Touch::isOver));
    for (Touch& touch : s_state.touches)
        touch.phase = TouchPhase::Stationary;
    if (!Contains(s_state.held, ControlOf(0)))
        s_state.mouseFinger = c_noFinger;

    for (Event& event : std::exchange(s_state.waiting, {}))
        Show(std::move(event));
    std::vector<Event> posted = std::exchange(s_state.posted, {});
    for (auto event = posted.begin(); event != posted.end(); ++event)
    {
        // Typing never waits: several keys within one long frame must keep their order.
        const TextField* const field = textField();
        const bool isTyping = IsTyping(*event);
        Log::Guard([&] { TellTextField(*event); });
        if (isTyping && event->kind == Event::Press && field && textField() != field)
        {
            // Scripts send the line, or close its window, by the key that ended the edit. What was typed behind it
            // is for the field that they choose then.
            std::erase(s_state.typed, event->number);
            Show(std::move(*event));
            s_state.posted.insert(s_state.posted.begin(), std::make_move_iterator(event + 1),
                                  std::make_move_iterator(posted.end()));
            return;
        }
        if (!isTyping)
            Show(std::move(*event));
    }
}

void Input::Reset()
{
    s_state = {};
}
