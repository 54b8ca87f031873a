/*
 * Runs the immediate-mode GUI: RunHooks opens a full-screen area for each hook and calls it, and
 * the hook's elements go to the shared painter and answer clicks within the same call. Elements
 * without a rectangle take their place from the innermost entry of a stack of flows, which areas
 * and rows push and pop. Elements keep no state of their own; the text field being edited is known
 * by its number in the pass. AddDraws hands on what the last RunHooks gathered, so it must come
 * after it.
 */
#include "engine/rendering/gui/Gui.h"

#include "engine/device/Input.h"
#include "engine/device/Screen.h"
#include "engine/device/TextField.h"
#include "engine/io/Utf8.h"
#include "engine/objects/Register.h"
#include "engine/rendering/camera/HookList.h"
#include "engine/rendering/device/Graphics.h"
#include "engine/rendering/gui/GuiPainter.h"

REGISTER_ENUM(GuiAlignment)
{
    c.Value("UpperLeft", GuiAlignment::UpperLeft);
    c.Value("UpperCenter", GuiAlignment::UpperCenter);
    c.Value("UpperRight", GuiAlignment::UpperRight);
    c.Value("MiddleLeft", GuiAlignment::MiddleLeft);
    c.Value("MiddleCenter", GuiAlignment::MiddleCenter);
    c.Value("MiddleRight", GuiAlignment::MiddleRight);
    c.Value("LowerLeft", GuiAlignment::LowerLeft);
    c.Value("LowerCenter", GuiAlignment::LowerCenter);
    c.Value("LowerRight", GuiAlignment::LowerRight);
}

REGISTER(GuiStyle)
{
    c.Field<&GuiStyle::fontSize>("fontSize");
    c.Field<&GuiStyle::alignment>("alignment");
    c.Field<&GuiStyle::richText>("richText");
    c.Field<&GuiStyle::textColor>("textColor");
}

REGISTER(GuiSize)
{
    c.Constructor<float, float>({0.0});
    c.Field<&GuiSize::width>("width");
    c.Field<&GuiSize::height>("height");
}

REGISTER(Gui)
{
    c.Operation<[](std::string_view text) { Gui::Label(text); }>("Label");
    c.Operation<[](Rect rect, std::string_view text) { Gui::Label(rect, text); }>("Label");
    c.Operation<[](std::string_view text) { return Gui::Button(text); }>("Button");
    c.Operation<[](Rect rect, std::string_view text) { return Gui::Button(rect, text); }>("Button");
    c.Operation<&Gui::Image>("Image");
    c.Operation<&Gui::Space>("Space");
    c.Operation<&Gui::BeginArea>("BeginArea");
    c.Operation<&Gui::EndArea>("EndArea");
    c.Operation<&Gui::BeginHorizontal>("BeginHorizontal");
    c.Operation<&Gui::EndHorizontal>("EndHorizontal");
    c.Static<&Gui::contentColor>("contentColor");
    c.Static<&Gui::backgroundColor>("backgroundColor");
}

namespace
{
constexpr float c_margin = 4;
constexpr Color c_buttonColor{0.25f, 0.25f, 0.25f, 0.8f};
constexpr Color c_fieldColor{0.1f, 0.1f, 0.1f, 0.8f};

/// Where the next element goes.
struct Flow
{
    Rect rect;
    Rect clip;
    Vector2 at;
    bool horizontal = false;
    float largest = 0; ///< height of the row so far
};

GuiPainter s_painter;
std::vector<Flow> s_flows;
std::string s_pressed; ///< by a test
int s_fields = 0;      ///< text fields met in this pass

/// What the player types into the field that was clicked.
class Editor : public ::TextField
{
public:
    void OnTyped(std::string_view text) override { m_typed += text; }
    void OnComposition(std::string_view) override {}
    void OnKey(Key key) override
    {
        if (key == Key::Backspace)
            m_typed += '\b';
        if (key == Key::Return || key == Key::Escape)
            Leave();
    }
    /// Gives the keys back to the game.
    void Leave()
    {
        field = -1;
        // Something else may have taken the keyboard since, so it is given back only if this
        // editor still holds it.
        if (Input::textField() == this)
            Input::SetTextField(nullptr);
    }

    int field = -1; ///< its number in the pass

    // Replays the typed characters on the text in order. A backspace cuts at the last byte that
    // begins a UTF-8 character, so that a character goes as a whole: in "aé", three bytes, this is
    // index 1, and "a" remains. An empty text stays empty. The limit counts characters, not bytes;
    // 0 or less means none, and what exceeds it is dropped.
    void Apply(std::string& text, int maxCharacters)
    {
        auto beginsCharacter = [](char c) { return (c & 0xC0) != 0x80; };
        std::string typed = std::exchange(m_typed, {});
        for (std::size_t position = 0; position < typed.size();)
        {
            char32_t character = Utf8::Next(typed, position);
            auto last = std::find_if(text.rbegin(), text.rend(), beginsCharacter);
            if (character == '\b')
                text.resize(last == text.rend() ? 0 : text.rend() - last - 1);
            else if (maxCharacters <= 0 || std::ranges::count_if(text, beginsCharacter) < maxCharacters)
                Utf8::Append(text, character);
        }
    }

private:
    std::string m_typed; ///< with its backspaces, in order
} s_editor;

Color Times(Color a, Color b)
{
    return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a};
}

Flow& CurrentFlow()
{
    if (s_flows.empty())
        throw std::logic_error("GUI elements are shown inside OnGui only");
    return s_flows.back();
}

/// What follows goes into this flow and shows within its clip.
void Enter(const Flow& flow)
{
    s_flows.push_back(flow);
    s_painter.SetClip(flow.clip);
}

// Needs at least two flows, since it restores the clip of the one below. Callers check that first.
Flow Leave()
{
    Flow left = s_flows.back();
    s_flows.pop_back();
    s_painter.SetClip(s_flows.back().clip);
    return left;
}

// Gives an element its rectangle and moves the flow past it. A requested size wins. Otherwise the
// element gets what it wants, except that outside a row it takes all the width left: a button in
// an area of 400 pixels becomes 400 wide.
Rect Place(Vector2 wanted, GuiSize size)
{
    Flow& flow = CurrentFlow();
    float free = flow.rect.x + flow.rect.width - flow.at.x;
    Rect rect{flow.at.x, flow.at.y,
              size.width > 0    ? size.width
              : flow.horizontal ? wanted.x
                                : free,
              size.height > 0 ? size.height : wanted.y};
    (flow.horizontal ? flow.at.x : flow.at.y) += flow.horizontal ? rect.width : rect.height;
    flow.largest = std::max(flow.largest, rect.height);
    return rect;
}

// The mouse counts from the lower edge, the GUI from the upper one: on a screen 600 high, a mouse
// at 590 is at 10 here. Parts outside the clip cannot be clicked.
bool IsClicked(Rect rect)
{
    Vector2 mouse = Input::mousePosition();
    return Input::GetMouseButtonDown(0) &&
           Common(rect, CurrentFlow().clip).Contains({mouse.x, Screen::height() - mouse.y});
}

void Note(std::string_view kind, std::string_view text, Rect rect, Texture* image = nullptr)
{
    Graphics::device().NoteGui({kind, text, rect, image, Gui::contentColor});
}
} // namespace

GuiHook::GuiHook()
{
    HookList<GuiHook>::Join(this);
}

GuiHook::~GuiHook()
{
    HookList<GuiHook>::Leave(this);
}

void Gui::Label(Rect rect, std::string_view text, const GuiStyle& style)
{
    Note("Label", text, rect);
    s_painter.Write(rect, text, style, contentColor);
}

void Gui::Label(std::string_view text, const GuiStyle& style, GuiSize size, Texture* image)
{
    Vector2 wanted = s_painter.SizeOf(text, style);
    float side = image ? wanted.y : 0;
    Rect rect = Place({wanted.x + side, wanted.y}, size);
    if (image)
        Image({rect.x, rect.y, side, side}, image);
    Label({rect.x + side, rect.y, rect.width - side, rect.height}, text, style);
}

void Gui::Image(Rect rect, Texture* image)
{
    Note("Image", {}, rect, image);
    s_painter.Fill(rect, image, contentColor);
}

bool Gui::Button(Rect rect, std::string_view text, const GuiStyle& style)
{
    Note("Button", text, rect);
    s_painter.Fill(rect, nullptr, Times(c_buttonColor, backgroundColor));
    s_painter.Write(rect, text, style, contentColor);
    // A test's press goes to the first button with the caption; clearing it keeps later ones with
    // the same caption from answering too.
    if (!s_pressed.empty() && s_pressed == text)
    {
        s_pressed.clear();
        return true;
    }
    return IsClicked(rect);
}

bool Gui::Button(std::string_view text, const GuiStyle& style, GuiSize size)
{
    return Button(Place(s_painter.SizeOf(text, style) + 2 * c_margin, size), text, style);
}

// The caller must pass the returned text in again in the next frame, since no copy is kept here.
// Editing stays with a field only while the same number of fields comes before it in the pass.
std::string Gui::TextField(std::string text, int maxCharacters, GuiSize size)
{
    GuiStyle style{13, GuiAlignment::MiddleLeft, false};
    Rect rect = Place(s_painter.SizeOf(text, style) + 2 * c_margin, size);
    int number = s_fields++;
    // A click moves the editor between fields in either direction: from 0 to 1, field 0 leaves
    // before 1 enters; from 1 to 0, field 1 no longer finds its number and leaves the editor
    // alone.
    if (IsClicked(rect))
    {
        s_editor.field = number;
        Input::SetTextField(&s_editor);
    }
    else if (s_editor.field == number && Input::GetMouseButtonDown(0))
        s_editor.Leave();
    if (s_editor.field == number && Input::textField() == &s_editor)
        s_editor.Apply(text, maxCharacters);
    Note("TextField", text, rect);
    s_painter.Fill(rect, nullptr, Times(c_fieldColor, backgroundColor));
    s_painter.Write({rect.x + c_margin, rect.y, rect.width, rect.height}, text, style, contentColor);
    return text;
}

void Gui::Space(float pixels)
{
    Flow& flow = CurrentFlow();
    (flow.horizontal ? flow.at.x : flow.at.y) += pixels;
}

// The rectangle is in screen coordinates, also inside another area, whose clip still applies. The
// outer flow does not move on.
void Gui::BeginArea(Rect rect)
{
    Enter({rect, s_flows.empty() ? rect : Common(rect, s_flows.back().clip), rect.min()});
}

void Gui::EndArea()
{
    if (s_flows.size() > 1)
        Leave();
}

void Gui::BeginHorizontal()
{
    Flow row = CurrentFlow();
    row.horizontal = true;
    row.largest = 0;
    Enter(row);
}

// In a column, the next element goes below the row's highest one: after elements of 24 and 16
// pixels, 24 further down. In an outer row, it goes to the right of the inner row, whose height
// then counts for the outer one as well.
void Gui::EndHorizontal()
{
    if (s_flows.size() < 2)
        return;
    const Flow row = Leave();
    Flow& outer = s_flows.back();
    if (outer.horizontal)
        outer.at.x = row.at.x;
    else
        outer.at.y += row.largest;
    outer.largest = std::max(outer.largest, row.largest);
}

void Gui::Press(std::string caption)
{
    s_pressed = std::move(caption);
}

void Gui::RunHooks()
{
    s_painter.Clear();
    s_fields = 0;
    HookList<GuiHook>::Run(
        [](GuiHook& hook)
        {
            // Drops groups that the last hook left open. This has to come before BeginArea, which
            // would otherwise clip the screen to them.
            s_flows.clear();
            BeginArea({0, 0, float(Screen::width()), float(Screen::height())});
            contentColor = backgroundColor = c_white;
            hook.OnGui();
        });
    s_flows.clear();
    // A caption that no button had is dropped, so that it cannot press one in a later frame.
    s_pressed.clear();
    // Numbers start at 0: if field 2 is edited and only two fields were shown, 2 >= 2 ends the
    // editing.
    if (s_editor.field >= s_fields) // its page has been closed
        s_editor.Leave();
}

void Gui::AddDraws(const View& view, DrawList& list)
{
    s_painter.AddDraws(list, view.height);
}
