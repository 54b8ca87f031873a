/*
 * Edits a text by keyboard, pointer and script, and shows as much of it as there is room for.
 * Edits run through Change, which applies the limit, moves the caret and so calls Show. Show lays
 * out the whole text, lets VisiblePart choose a part around the caret and then leaves only that
 * part in the graphic, so pens fetched afterwards count from m_firstShown. Focus and
 * DeactivateInputField begin and end the input. Places in the text are character indices, which
 * ByteOf turns into bytes for cutting.
 */
#include "engine/ui/InputFieldBase.h"

#include "engine/device/Input.h"
#include "engine/device/Window.h"
#include "engine/io/Utf8.h"
#include "engine/objects/Clock.h"
#include "engine/objects/MadeAtRuntime.h"
#include "engine/objects/Register.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ContentSizeFitter.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/ScreenPoints.h"

REGISTER(InputFieldBase, Selectable)
{
    using Field = InputFieldBase;
    c.Field<&Field::m_text>("text", Marks::Content);
    c.Property<&Field::text, &Field::setText>("text");
    c.Field<&Field::placeholder>("placeholder");
    c.Field<&Field::m_caretGraphic>("caretGraphic", Marks::Content); // a copy has one in its text already
    c.Field<&Field::characterLimit>("characterLimit");
    c.Field<&Field::multiLine>("multiLine");
    c.Field<&Field::readOnly>("readOnly");
    c.Property<&Field::isPassword, &Field::setIsPassword>("isPassword", Marks::All);
    c.Field<&Field::onValueChanged>("onValueChanged");
    c.Field<&Field::onEndEdit>("onEndEdit");
    c.Property<&Field::isFocused>("isFocused");
    c.Property<&Field::caretPosition, &Field::setCaretPosition>("caretPosition");
    c.Operation<&Field::SetTextWithoutNotify>("SetTextWithoutNotify");
    c.Operation<&Field::ActivateInputField>("ActivateInputField");
    c.Operation<&Field::DeactivateInputField>("DeactivateInputField");
}

namespace
{
// Counts code points, the unit of the caret and the limit. What players see as one character may
// consist of several.
int Length(std::string_view text)
{
    int count = 0;
    for (std::size_t at = 0; at < text.size(); ++count)
        Utf8::Next(text, at);
    return count;
}

constexpr float c_caretWidth = 2;

/// Where a character begins.
std::size_t ByteOf(std::string_view text, int character)
{
    std::size_t at = 0;
    // An index past the end gives the size of the text, so INT_MAX can stand for the end. A
    // negative one gives 0.
    while (character-- > 0 && at < text.size())
        Utf8::Next(text, at);
    return at;
}

/// Cuts between what players see as characters, since half an emoji may be another one.
std::string Limited(std::string text, int characters)
{
    std::size_t end = ByteOf(text, characters);
    if (end == text.size())
        return text;
    const std::vector<std::size_t> borders = Utf8::ClusterEnds(text);
    // Goes back to the last cluster end that is not past the limit. Take "ab" and a flag of two
    // code points with four bytes each, whose clusters end at 1, 2 and 10. A limit of 3 characters
    // is byte 6, so the text is cut at 2 and the flag goes entirely. If even the first cluster is
    // too long, nothing remains.
    if (const auto beyond = std::ranges::upper_bound(borders, end); !borders.empty())
        end = beyond == borders.begin() ? 0 : *std::prev(beyond);
    text.resize(end);
    return text;
}
} // namespace

void InputFieldBase::OnEnable()
{
    Selectable::OnEnable();
    Show();
    // A request made while the field was inactive was only noted, and is carried out now.
    if (m_wantsFocus)
        ActivateInputField();
}

void InputFieldBase::OnDisable()
{
    // This tells the listeners of onEndEdit, who may ask for the focus again, so the wish is
    // cleared after it.
    DeactivateInputField();
    m_wantsFocus = false; // a field that insists on going on may show something else when it comes back
    Selectable::OnDisable();
}

void InputFieldBase::setIsPassword(bool password)
{
    m_isPassword = password;
    Show();
}

void InputFieldBase::setCaretPosition(int position)
{
    // Callers may pass places outside the text, such as INT_MAX for its end.
    m_caret = std::clamp(position, 0, Length(m_text));
    // A move to a new place ends the run of up and down steps; MoveByLine puts its column back
    // afterwards.
    m_column.reset();
    m_caretSince = Clock::unscaledTime();
    Show();
}

// Replaces the text. An equal text, once limited, changes nothing: the caret stays and no listener
// hears of it.
void InputFieldBase::Change(const std::string& text, bool notify, std::optional<int> caret)
{
    std::string wanted = characterLimit > 0 ? Limited(text, characterLimit) : text;
    if (wanted == m_text)
        return;
    // Behind the last character it stays there, so that typing goes on after what a script has filled in.
    if (!caret)
        caret = m_caret < Length(m_text) ? m_caret : INT_MAX;
    // The text has to be in place before the caret, which is clamped to its length. The listeners
    // come last and find both up to date.
    m_text = std::move(wanted);
    setCaretPosition(*caret);
    if (notify && onValueChanged)
        onValueChanged->Invoke(m_text);
}

// Puts text in at the caret, for typing, pasting and the return key.
void InputFieldBase::Insert(std::string_view text)
{
    std::string added;
    for (std::size_t at = 0; at < text.size();)
    {
        char32_t character = Utf8::Next(text, at);
        // Drops control characters, and line feeds too in a field of one line. A pasted "a\r\nb"
        // becomes "a\nb" in a field with several lines and "ab" otherwise.
        if (character >= ' ' || (character == '\n' && multiLine))
            Utf8::Append(added, character);
    }
    // Limits what is added, not the result, since Change would cut off the end of the old text
    // when typing in its middle. With a limit of 10 and 8 characters present, two more get in. A
    // text already over the limit takes none.
    if (characterLimit > 0)
        added = Limited(std::move(added), std::max(characterLimit - Length(m_text), 0));
    if (readOnly || added.empty())
        return;
    std::string changed = m_text;
    changed.insert(ByteOf(m_text, m_caret), added);
    Change(changed, true, m_caret + Length(added));
}

void InputFieldBase::Erase(int first, int count)
{
    // Backspace in an empty text arrives here with -1, and the delete key at the end with the
    // length of the text.
    if (readOnly || first < 0 || first >= Length(m_text))
        return;
    std::size_t from = ByteOf(m_text, first), to = ByteOf(m_text, first + count);
    std::string changed = m_text;
    changed.erase(from, to - from);
    Change(changed, true, first);
}

// Walks over the clusters, counting code points. With "a", a flag of two code points and "b",
// place 2 lies inside the flag and gives 3 forward and 1 back, while place 1 is a border and
// stays. Places at or behind the end come back unchanged.
int InputFieldBase::Border(int place, bool forward) const
{
    int start = 0;
    std::size_t from = 0;
    for (const std::size_t to : Utf8::ClusterEnds(m_text))
    {
        const int end = start + Length(std::string_view(m_text).substr(from, to - from));
        if (place < end)
            return forward && place > start ? end : start;
        start = end;
        from = to;
    }
    return place;
}

void InputFieldBase::MoveByLine(int direction)
{
    if (!textGraphic())
        return;
    // Lays out the whole text, so that the pens can be indexed by the caret itself. Show, called
    // by setCaretPosition, brings the visible part back.
    ShowText(m_text); // there may be room for a part of it only
    GetPens(m_pens);
    const Vector2 pen = m_pens[std::min(m_caret, static_cast<int>(m_pens.size()) - 1)];
    const float column = m_column.value_or(pen.x);
    // Pens of lower lines have a smaller y, so direction 1 finds those below.
    auto isBeyond = [&](Vector2 other) { return (pen.y - other.y) * static_cast<float>(direction) > 0; };
    // Nearest line in that direction, and the nearest position to the column in it.
    auto distance = [&](Vector2 other)
    { return std::tuple(!isBeyond(other), std::abs(other.y - pen.y), std::abs(other.x - column)); };
    // The first member of the tuple puts pens that are not beyond the line last. One of them wins
    // only when there is no line in that direction, and the caret then goes to the end or the
    // start of the text.
    const auto found = std::ranges::min_element(m_pens, {}, distance);
    setCaretPosition(isBeyond(*found) ? static_cast<int>(found - m_pens.begin())
                     : direction > 0  ? INT_MAX
                                      : 0);
    // Has to follow setCaretPosition, which resets it.
    m_column = column;
}

void InputFieldBase::Show()
{
    // One asterisk for each character keeps the indices of both texts equal.
    std::string whole = m_isPassword ? std::string(Length(m_text), '*') : m_text;
    whole.insert(ByteOf(whole, m_caret), m_composition);
    // Looks at the text with the composition, so the placeholder is gone as soon as a word is
    // begun.
    if (placeholder)
        placeholder->setEnabled(whole.empty());
    if (!textGraphic())
        return;
    // The text is set twice: whole, for VisiblePart to measure with its pens, then cut to what
    // that returned.
    ShowText(whole);
    const auto [first, end] = VisiblePart();
    m_firstShown = first;
    const std::size_t from = ByteOf(whole, first);
    ShowText(whole.substr(from, ByteOf(whole, end) - from));
}

/// Of the text that is shown whole: the first character around the caret that there is room for, and the one after the
/// last.
std::pair<int, int> InputFieldBase::VisiblePart()
{
    const Graphic& graphic = *textGraphic();
    // LateUpdate compares this with the current size to notice when the part must be chosen again.
    m_room = graphic.rectTransform()->size();
    // A rectangle that takes its size from the text must get all of it; a shortened text would
    // shrink it further.
    const bool growsWithText = graphic.GetComponent<ContentSizeFitter>();
    if (growsWithText || m_room.x <= 0 || lineHeight() <= 0)
        return {0, INT_MAX};
    // In this order the limits hold for endless sizes too, whose ratio is no number.
    const int lines = static_cast<int>(std::min(std::max(1.0f, m_room.y / lineHeight()), 1000.0f));
    // A field without line feeds still uses several lines if it is high enough and wraps.
    // Otherwise it scrolls sideways.
    const bool isOneLine = !multiLine && (lines == 1 || !wraps());
    // Has to come before GetPens, since VisibleCharacters compares only x and needs the pens on
    // one line.
    if (isOneLine && wraps())
        StopWrapping();
    GetPens(m_pens);
    const int count = static_cast<int>(m_pens.size()) - 1;
    if (count == 0) // also without a font
        return {0, INT_MAX};
    // The text may have become shorter since the last time.
    m_firstShown = std::min(m_firstShown, count);
    // The caret stands behind the composition. Without focus it counts as 0, which scrolls the
    // text back to its start.
    const int caret = m_focused ? std::min(m_caret + Length(m_composition), count) : 0;
    return isOneLine ? VisibleCharacters(caret, m_room.x) : VisibleLines(caret, lines);
}

std::pair<int, int> InputFieldBase::VisibleCharacters(int caret, float width) const
{
    const int count = static_cast<int>(m_pens.size()) - 1;
    auto isRoomFor = [&](int first, int end, float more)
    { return m_pens[end].x - m_pens[first].x + more <= width; };
    // It moves no further than it must, and leaves no room free while there is text before it.
    int first = std::min(m_firstShown, caret);
    // Scrolls on until the caret fits. With characters 10 wide, a width of 42 and the caret at 6,
    // the first one moves from 0 to 2, since 40 and the caret's 2 just fit.
    while (first < caret && !isRoomFor(first, caret, c_caretWidth))
        ++first;
    // Scrolls back when the text has become shorter. If 5 of those characters are left, first goes
    // from 2 to 1, where the four up to the end fit again.
    while (first > 0 && isRoomFor(first - 1, count, c_caretWidth))
        --first;
    int end = first;
    while (end < count && isRoomFor(first, end + 1, 0))
        ++end;
    return {first, end};
}

std::pair<int, int> InputFieldBase::VisibleLines(int caret, int lines) const
{
    std::vector<int> starts{0};
    const int count = static_cast<int>(m_pens.size()) - 1;
    // A line begins where the pen drops.
    for (int i = 1; i <= count; ++i)
        if (m_pens[i].y < m_pens[i - 1].y)
            starts.push_back(i);
    auto lineOf = [&](int character)
    { return static_cast<int>(std::ranges::upper_bound(starts, character) - starts.begin()) - 1; };
    const int all = static_cast<int>(starts.size()), caretLine = lineOf(caret);
    int first = std::clamp(lineOf(m_firstShown), std::max(caretLine - lines + 1, 0), caretLine);
    // Leaves no empty lines at the bottom while there are lines above.
    first = std::min(first, std::max(all - lines, 0));
    return {starts[first], first + lines < all ? starts[first + lines] : count};
}

void InputFieldBase::ActivateInputField()
{
    // An inactive field only remembers the wish, for OnEnable.
    m_wantsFocus = !isActiveAndEnabled();
    if (m_focused || m_wantsFocus || !IsInteractable())
        return;
    EventSystem* system = EventSystem::current();
    if (system)
        system->SetSelected(sceneObject());
    // The selection may have gone elsewhere or been refused, and then the field must not take the
    // keyboard. If OnSelect has already given it the focus, Focus returns at once.
    if (!system || system->HasSelected(sceneObject()))
        Focus();
}

void InputFieldBase::Focus()
{
    if (m_focused || !IsInteractable())
        return;
    // Set before the caret moves, because VisiblePart follows the caret only in a focused field.
    m_focused = true;
    m_before = m_text;
    setCaretPosition(Length(m_text));
    Input::SetTextField(this);
}

void InputFieldBase::DeactivateInputField()
{
    m_wantsFocus = false;
    // Cleared first, so that a second call from a listener or OnDeselect ends here and onEndEdit
    // fires once per input.
    if (!std::exchange(m_focused, false))
        return;
    // Another field may have taken the keyboard already, and must keep it.
    if (Input::textField() == this)
        Input::SetTextField(nullptr);
    // Needs a copy, since OnTyped empties m_composition before it inserts the text.
    OnTyped(std::string(m_composition)); // a word that the input method has not finished is meant too
    if (m_caretGraphic)
        m_caretGraphic->setEnabled(false);
    if (onEndEdit)
        onEndEdit->Invoke(m_text);
}

void InputFieldBase::OnSelect(PointerEvent&)
{
    Focus();
}

void InputFieldBase::OnDeselect(PointerEvent&)
{
    DeactivateInputField();
}

void InputFieldBase::OnTyped(std::string_view text)
{
    // The confirmed text takes the place of the composition, which would otherwise be shown next
    // to it.
    OnComposition({});
    Insert(text);
}

void InputFieldBase::OnComposition(std::string_view text)
{
    m_composition = text;
    Show();
}

void InputFieldBase::OnKey(Key key)
{
    if (!m_composition.empty()) // the input method edits its own word
        return;
    bool control = Input::GetKey(Key::LeftControl) || Input::GetKey(Key::RightControl);
    // Places one cluster back and one ahead, so that an emoji of several code points is passed or
    // erased as a whole.
    const int before = Border(m_caret - 1, false), after = Border(m_caret + 1, true);
    if (key == Key::Backspace)
        Erase(before, m_caret - before);
    else if (key == Key::Delete)
        Erase(m_caret, after - m_caret);
    else if (key == Key::Left || key == Key::Right)
        setCaretPosition(key == Key::Left ? before : after);
    else if (multiLine && (key == Key::Up || key == Key::Down))
        MoveByLine(key == Key::Up ? -1 : 1);
    else if (key == Key::Home || key == Key::End)
        setCaretPosition(key == Key::Home ? 0 : INT_MAX);
    else if (control && key == Key::V)
        Insert(Window::clipboard());
    else if (control && key == Key::C && !m_isPassword)
        Window::SetClipboard(m_text);
    else if (key == Key::Escape)
    {
        // Comes before the end of the input, so that onEndEdit reports the restored text.
        Change(m_before, true);
        EndByKey();
    }
    else if (key == Key::Return || key == Key::KeypadEnter)
        multiLine ? Insert("\n") : EndByKey();
}

void InputFieldBase::EndByKey()
{
    // While it is selected, the return key would begin the next edit and be lost to everybody else.
    EventSystem* system = EventSystem::current();
    if (system && system->selectedObject() == sceneObject())
        system->SetSelected(nullptr);
    else
        DeactivateInputField();
}

int InputFieldBase::CharacterAt(Vector2 local)
{
    // The nearest pen of the nearest line.
    GetPens(m_pens);
    auto distance = [&](Vector2 pen)
    {
        // A pen lies on the base line, and the caret reaches from 0.2 lines below it to 0.8 above,
        // so its middle is 0.3 above. Rounding to whole lines makes the pens of a line equal, and
        // x decides among them.
        float lines = std::round((pen.y + lineHeight() * 0.3f - local.y) / lineHeight());
        return std::pair(std::abs(lines), std::abs(pen.x - local.x));
    };
    auto nearest = std::min_element(m_pens.begin(), m_pens.end(),
                                    [&](Vector2 a, Vector2 b) { return distance(a) < distance(b); });
    const int character = static_cast<int>(nearest - m_pens.begin()) + m_firstShown;
    // Takes out the composition, which is shown but not part of the text. With the caret at 3 and
    // a composition of 4, a hit at 9 is character 5, and a hit at 5, inside the composition, is
    // the caret's place 3.
    return character - std::clamp(character - m_caret, 0, Length(m_composition));
}

void InputFieldBase::OnPointerDown(PointerEvent& event)
{
    Selectable::OnPointerDown(event);
    const Graphic* shown = textGraphic();
    Vector2 local;
    if (!Takes(event) || !shown)
        return;
    // The press has selected it, unless the field before insists on going on.
    const EventSystem* system = EventSystem::current();
    const bool wasRefused = system && !system->HasSelected(sceneObject()) &&
                            EventSystem::FindHandler(event.hit.object, EventKind::Select) == sceneObject();
    if (wasRefused)
        return;
    ActivateInputField();
    // Has to follow the activation, which puts the caret at the end of the text.
    if (ScreenPoints::ToLocal(*shown->rectTransform(), event.position, event.pressCamera(), local))
        setCaretPosition(Border(CharacterAt(local), true));
}

void InputFieldBase::ShowCaret()
{
    const Graphic* shown = textGraphic();
    if (!m_caretGraphic)
    {
        // Made when first needed, below the text graphic, so that pens can serve as its local
        // position.
        m_caretGraphic = SceneObject::Make("Caret", shown->transform())->AddComponent<RawImage>();
        m_caretGraphic->sceneObject()->hidden = true;
        m_caretGraphic->AddComponent<MadeAtRuntime>();
        // Presses have to reach the field behind it.
        m_caretGraphic->setRaycastTarget(false);
        m_caretGraphic->rectTransform()->setPivot({0, 0});
    }
    constexpr double c_blink = 0.5;
    // Visible in the first half of each second since the last movement: shown after 0.2 seconds,
    // hidden after 0.7, shown again after 1.2.
    m_caretGraphic->setEnabled(std::fmod(Clock::unscaledTime() - m_caretSince, 2 * c_blink) < c_blink);
    m_caretGraphic->setColor(shown->color());
    RectTransform& place = *m_caretGraphic->rectTransform();
    place.setSize({c_caretWidth, lineHeight()});
    GetPens(m_pens);
    // The pens belong to the visible part only, so the index is shifted by what was scrolled away.
    const int caret = m_caret + Length(m_composition) - m_firstShown;
    Vector2 pen = m_pens[std::clamp(caret, 0, static_cast<int>(m_pens.size()) - 1)];
    place.setLocalPosition({pen.x, pen.y - lineHeight() * 0.2f, 0});
}

Rect InputFieldBase::caretOnScreen() const
{
    if (!m_caretGraphic)
        return {};
    const auto corners = m_caretGraphic->rectTransform()->worldCorners();
    const Canvas* drawnBy = m_caretGraphic->canvas();
    Camera* camera = drawnBy ? drawnBy->eventCamera() : nullptr;
    const Vector2 low = ScreenPoints::FromWorld(corners[0], camera);
    const Vector2 size = ScreenPoints::FromWorld(corners[2], camera) - low;
    return {low.x, low.y, size.x, size.y};
}

void InputFieldBase::LateUpdate()
{
    if (m_focused && !IsInteractable()) // switched off while the player types
        DeactivateInputField();
    const Graphic* shown = textGraphic();
    if (!shown)
        return;
    // The layout may have resized the text. Show stores the new size, so this runs once per
    // change.
    if (shown->rectTransform()->size() != m_room)
        Show();
    if (m_focused)
        ShowCaret();
}
