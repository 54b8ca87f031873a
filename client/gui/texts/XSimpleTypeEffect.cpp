/*
 * Types a text into a text mesh one character at a time. Play resets the visible part, then Update
 * adds up unscaled time and calls Type whenever the next character is due. Type extends
 * _curContent, a prefix of m_content, so isDone only has to compare lengths. Both are kept as code
 * points, so a character of several bytes is never split, and UpdateDialogText converts the
 * visible part to UTF-8.
 */
#include "client/gui/texts/XSimpleTypeEffect.h"

#include "client/gui/base/Beside.h"
#include "engine/io/Utf8.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

REGISTER(XSimpleTypeEffect, Component)
{
    using T = XSimpleTypeEffect;
    c.Property<[](T& self) { return Beside(self, self.DialogContentText); },
               [](T& self, Ref<XGUI::XTextMesh> text) { self.DialogContentText = std::move(text); }>(
        "DialogContentText");
    c.Field<&T::secondPerChar>("secondPerChar");
    c.Field<&T::UseColorCode>("UseColorCode");
    c.Callback<&T::onComplete>("onComplete");
    c.Property<&T::Content, &T::setContent>("Content", Marks::All);
    c.Property<&T::isDone>("isDone");
    c.Operation<Overload<const std::string&>(&T::Play)>("Play");
    c.Operation<Overload<>(&T::Play)>("Play");
    c.Operation<&T::Finish>("Finish");
}

static std::string ToUtf8(std::u32string_view characters)
{
    std::string text;
    for (char32_t character : characters)
        Utf8::Append(text, character);
    return text;
}

std::string XSimpleTypeEffect::Content() const
{
    return ToUtf8(m_content);
}

// Leaves _curContent alone; a new text starts at its first character only through Play.
void XSimpleTypeEffect::setContent(const std::string& content)
{
    m_content.clear();
    for (std::size_t at = 0; at < content.size();)
        m_content += Utf8::Next(content, at);
}

void XSimpleTypeEffect::Play(const std::string& content)
{
    setContent(content);
    Play();
}

// An empty text counts as done at once, so onComplete follows in the next Update.
void XSimpleTypeEffect::Play()
{
    _curContent.clear();
    _colorChange = false;
    _timeRecorder = 0;
    m_onCompleteTrigger = true;
    UpdateDialogText();
}

// Leaves m_onCompleteTrigger set, so the next Update still reports the completion of a running
// text.
void XSimpleTypeEffect::Finish()
{
    _curContent = m_content;
    _colorChange = false;
    UpdateDialogText();
}

void XSimpleTypeEffect::Update()
{
    if (!m_onCompleteTrigger)
        return;
    if (isDone())
    {
        // Cleared before the call, so a listener can start another text with Play without losing
        // its completion.
        m_onCompleteTrigger = false;
        onComplete.Raise();
    }
    if (isDone() || !Beside(*this, DialogContentText))
        return;
    _timeRecorder += Clock::unscaledDeltaTime();
    if (Clock::HasCome(secondPerChar, _timeRecorder))
        Type();
}

// Must not be called when isDone, as it reads the character after the visible part. With
// UseColorCode, "<color=red>Hi</color>" first shows a coloured "H", because the tag and one
// character are added in the same step; then comes "i", then the closing tag.
void XSimpleTypeEffect::Type()
{
    const bool isTag = UseColorCode && m_content[_curContent.size()] == '<';
    if (isTag && _colorChange)
    {
        // Takes no time: the next character follows in the next frame.
        _curContent += U"</color>";
        _colorChange = false;
    }
    else
    {
        const std::u32string_view tag = isTag ? NextTag() : std::u32string_view();
        _colorChange = _colorChange || !tag.empty();
        _curContent += tag;
        // The tag may have been the last thing in the text.
        if (!isDone())
            _curContent += m_content[_curContent.size()];
        _timeRecorder = 0;
    }
    UpdateDialogText();
}

/// "<color=#rrggbb>", "<color=#rrggbbaa>" or "<color=name>".
static bool IsColorTag(std::u32string_view tag)
{
    constexpr std::u32string_view c_start = U"<color=";
    // The length is checked first, so that the comparison stays inside the tag. Setting bit 0x20
    // turns capitals into small letters, so "<COLOR=red>" matches too.
    if (tag.size() <= c_start.size() || tag.back() != '>' ||
        !std::equal(c_start.begin(), c_start.end(), tag.begin(),
                    [](char32_t wanted, char32_t given)
                    { return given == wanted || (given | 0x20) == wanted; }))
        return false;
    const std::u32string_view value = tag.substr(c_start.size(), tag.size() - c_start.size() - 1);
    if (value.starts_with('#'))
        return value.size() == 7 || value.size() == 9;
    return std::all_of(value.begin(), value.end(), Utf8::IsWordCharacter);
}

// Tries ever longer pieces and returns the first that is a colour tag, or the piece of c_longest
// characters if none was found before.
std::u32string_view XSimpleTypeEffect::NextTag() const
{
    constexpr std::size_t c_longest = 19; // maximum length of other tags
    const std::u32string_view rest = std::u32string_view(m_content).substr(_curContent.size());
    for (std::size_t length = 1; length <= rest.size(); ++length)
        if (length == c_longest || IsColorTag(rest.substr(0, length)))
            return rest.substr(0, length);
    return {};
}

void XSimpleTypeEffect::UpdateDialogText()
{
    // The closing tag is added only to what is shown, not to _curContent, so the next character
    // still falls inside the coloured part.
    if (XGUI::XTextMesh* text = Beside(*this, DialogContentText))
        text->setText(ToUtf8(_curContent) + (_colorChange ? "</color>" : ""));
}
