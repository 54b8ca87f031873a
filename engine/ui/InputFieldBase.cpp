#include "engine/ui/InputFieldBase.h"

#include "engine/device/Input.h"
#include "engine/device/Window.h"
#include "engine/io/Utf8.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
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
int Length(std::string_view text)
{
    int count = 0;
    for (std::size_t at = 0; at < text.size(); ++count)
        Utf8::Next(text, at);
    return count;
}

/// Where a character begins.
std::size_t ByteOf(std::string_view text, int character)
{
    std::size_t at = 0;
    while (character-- > 0 && at < text.size())
        Utf8::Next(text, at);
    return at;
}
} // namespace

void InputFieldBase::OnEnable()
{
    Selectable::OnEnable();
    Show();
}

void InputFieldBase::OnDisable()
{
    DeactivateInputField();
    Selectable::OnDisable();
}

void InputFieldBase::setIsPassword(bool password)
{
    m_isPassword = password;
    Show();
}

void InputFieldBase::setCaretPosition(int position)
{
    m_caret = std::clamp(position, 0, Length(m_text));
    m_caretSince = Clock::unscaledTime();
}

void InputFieldBase::Change(const std::string& text, bool notify)
{
    std::string wanted = characterLimit > 0 ? text.substr(0, ByteOf(text, characterLimit)) : text;
    if (wanted == m_text)
        return;
    m_text = std::move(wanted);
    setCaretPosition(m_caret);
    Show();
    if (notify && onValueChanged)
        onValueChanged->Invoke(m_text);
}

void InputFieldBase::Insert(std::string_view text)
{
    std::string added;
    for (std::size_t at = 0; at < text.size();)
    {
        char32_t character = Utf8::Next(text, at);
        if (character >= ' ' || (character == '\n' && multiLine))
            Utf8::Append(added, character);
    }
    if (characterLimit > 0)
        added.resize(ByteOf(added, std::max(characterLimit - Length(m_text), 0)));
    if (readOnly || added.empty())
        return;
    std::string changed = m_text;
    changed.insert(ByteOf(m_text, m_caret), added);
    // The caret moves first, so that listeners find it behind what was typed.
    m_caret += Length(added);
    Change(changed, true);
}

void InputFieldBase::Erase(int first, int count)
{
    if (readOnly || first < 0 || first >= Length(m_text))
        return;
    std::size_t from = ByteOf(m_text, first), to = ByteOf(m_text, first + count);
    std::string changed = m_text;
    changed.erase(from, to - from);
    m_caret = first;
    Change(changed, true);
}

void InputFieldBase::Show()
{
    std::string shown = m_text;
    if (m_isPassword)
        shown.assign(Length(m_text), '*');
    shown.insert(ByteOf(shown, m_caret), m_composition);
    if (textGraphic())
        ShowText(shown);
    if (placeholder)
        placeholder->setEnabled(shown.empty());
}

void InputFieldBase::ActivateInputField()
{
    if (m_focused || !isActiveAndEnabled() || !IsInteractable())
        return;
    m_focused = true;
    m_before = m_text;
    setCaretPosition(Length(m_text));
    Input::SetTextField(this);
    if (EventSystem* system = EventSystem::current())
        system->SetSelected(sceneObject());
}

void InputFieldBase::DeactivateInputField()
{
    if (!std::exchange(m_focused, false))
        return;
    if (Input::textField() == this)
        Input::SetTextField(nullptr);
    m_composition.clear();
    Show();
    if (m_caretGraphic)
        m_caretGraphic->setEnabled(false);
    if (onEndEdit)
        onEndEdit->Invoke(m_text);
}

void InputFieldBase::OnSelect(PointerEvent&)
{
    ActivateInputField();
}

void InputFieldBase::OnDeselect(PointerEvent&)
{
    DeactivateInputField();
}

void InputFieldBase::OnTyped(std::string_view text)
{
    m_composition.clear();
    Insert(text);
}

void InputFieldBase::OnComposition(std::string_view text)
{
    m_composition = text;
    Show();
}

void InputFieldBase::OnKey(Key key)
{
    bool control = Input::GetKey(Key::LeftControl) || Input::GetKey(Key::RightControl);
    if (key == Key::Backspace)
        Erase(m_caret - 1, 1);
    else if (key == Key::Delete)
        Erase(m_caret, 1);
    else if (key == Key::Left || key == Key::Right)
        setCaretPosition(m_caret + (key == Key::Left ? -1 : 1));
    else if (key == Key::Home || key == Key::End)
        setCaretPosition(key == Key::Home ? 0 : INT_MAX);
    else if (control && key == Key::V)
        Insert(Window::clipboard());
    else if (control && key == Key::C && !m_isPassword)
        Window::SetClipboard(m_text);
    else if (key == Key::Escape)
    {
        Change(m_before, true);
        EndByKey();
    }
    else if (key == Key::Return || key == Key::KeypadEnter)
        multiLine ? Insert("\n") : EndByKey();
}

void InputFieldBase::EndByKey()
{
    // While it is selected, the same key would begin the next edit.
    EventSystem* system = EventSystem::current();
    if (system && system->selectedObject() == sceneObject())
        system->SetSelected(nullptr);
    DeactivateInputField();
}

int InputFieldBase::CharacterAt(Vector2 local)
{
    // The nearest pen of the nearest line.
    GetPens(m_pens);
    auto distance = [&](Vector2 pen)
    {
        float lines = std::round((pen.y + lineHeight() * 0.3f - local.y) / lineHeight());
        return std::pair(std::abs(lines), std::abs(pen.x - local.x));
    };
    auto nearest = std::min_element(m_pens.begin(), m_pens.end(),
                                    [&](Vector2 a, Vector2 b) { return distance(a) < distance(b); });
    return static_cast<int>(nearest - m_pens.begin());
}

void InputFieldBase::OnPointerDown(PointerEvent& event)
{
    Selectable::OnPointerDown(event);
    const Graphic* shown = textGraphic();
    Vector2 local;
    if (!Takes(event) || !shown)
        return;
    ActivateInputField();
    if (ScreenPoints::ToLocal(*shown->rectTransform(), event.position, event.pressCamera(), local))
        setCaretPosition(CharacterAt(local));
}

void InputFieldBase::ShowCaret()
{
    const Graphic* shown = textGraphic();
    if (!m_caretGraphic)
    {
        m_caretGraphic = SceneObject::Make("Caret", shown->transform())->AddComponent<RawImage>();
        m_caretGraphic->sceneObject()->hidden = true;
        m_caretGraphic->setRaycastTarget(false);
        m_caretGraphic->rectTransform()->setPivot({0, 0});
    }
    constexpr double c_blink = 0.5;
    m_caretGraphic->setEnabled(std::fmod(Clock::unscaledTime() - m_caretSince, 2 * c_blink) < c_blink);
    m_caretGraphic->setColor(shown->color());
    RectTransform& place = *m_caretGraphic->rectTransform();
    place.setSize({2, lineHeight()});
    GetPens(m_pens);
    Vector2 pen = m_pens[std::min<std::size_t>(m_caret + Length(m_composition), m_pens.size() - 1)];
    place.setLocalPosition({pen.x, pen.y - lineHeight() * 0.2f, 0});
}

void InputFieldBase::LateUpdate()
{
    if (m_focused && textGraphic())
        ShowCaret();
}
