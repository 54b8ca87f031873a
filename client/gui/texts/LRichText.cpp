/*
 * Turns markup into a queue of elements, and reports clicks on the parts shown from it. setText
 * goes through parseRichDefaultString, which cuts the content into tags, reads their attributes
 * and has InsertTag append elements to _richElements. Nothing is visible until reloadData takes
 * that queue and places children for it. Elements inserted by hand wait in the same queue, so they
 * come before the text of a later setText. An error in the markup is thrown before reloadData
 * runs, which leaves the shown children as they were.
 */
#include "client/gui/texts/LRichText.h"

#include "engine/io/Utf8.h"
#include "engine/objects/Register.h"
#include "engine/ui/PointerEvent.h"

#include <charconv>

using namespace XGUI;

REGISTER(LRichText, UIElement)
{
    using T = LRichText;
    c.Field<&T::alignType>("alignType");
    c.Field<&T::verticalSpace>("verticalSpace");
    c.Field<&T::maxLineWidth>("maxLineWidth");
    c.Field<&T::font>("font");
    c.Field<&T::defaultLabSize>("defaultLabSize");
    c.Field<&T::defaultLabColor>("defaultLabColor");
    c.Field<&T::raycastTarget>("raycastTarget");
    // Copies contain the children of the original.
    c.Field<&T::m_Text>("m_Text", Marks::Content);
    c.Field<&T::_cacheLabElements>("_cacheLabElements", Marks::Content);
    c.Field<&T::_cacheImgElements>("_cacheImgElements", Marks::Content);
    c.Field<&T::_cacheFramAnimElements>("_cacheFramAnimElements", Marks::Content);
    c.Callback<&T::onClickHandler>("onClickHandler");
    c.Property<&T::text, &T::setText>("text");
    c.Property<&T::realLineWidth>("realLineWidth");
    c.Property<&T::realLineHeight>("realLineHeight");
    c.Operation<&T::parseRichDefaultString>("parseRichDefaultString", {nullptr});
    // Scripts call them on the component.
    c.Operation<[](T&, const std::string& content, const TagHandler& handler)
                { parseRichElemString(content, handler); }>("parseRichElemString");
    c.Operation<[](T&, const std::string& text) { return StringToColor(text); }>("StringToColor");
    // The overloads take ten, five, four and one arguments. Their plain name would be ambiguous as
    // a template argument, so each is picked by its parameter list.
    c.Operation<Overload<const std::string&, Color, std::int32_t, bool, bool, Color, bool, Color, Color,
                         const std::string&>(&T::insertElement)>("insertElement");
    c.Operation<Overload<const std::string&, float, const std::string&, float, float>(&T::insertElement)>(
        "insertElement");
    c.Operation<Overload<const std::string&, const std::string&, float, float>(&T::insertElement)>(
        "insertElement");
    c.Operation<Overload<std::int32_t>(&T::insertElement)>("insertElement");
    c.Operation<&T::reloadData>("reloadData");
    c.Operation<&T::removeAllElements>("removeAllElements");
    c.Operation<&T::OnPointerClick>("OnPointerClick");
}

namespace
{
[[noreturn]] void Fail(std::string_view what, std::string_view where)
{
    throw std::invalid_argument("rich text: " + std::string(what) + ": " + std::string(where));
}

std::string Lower(std::string text)
{
    for (char& character : text)
        if (character >= 'A' && character <= 'Z')
            character += 'a' - 'A';
    return text;
}

std::string_view Trimmed(std::string_view text, std::string_view marks)
{
    // Text made up of marks alone gives an empty view; otherwise substr would get npos as its
    // start and throw. The result points into the argument and must not outlive it.
    const std::size_t first = text.find_first_not_of(marks);
    return first == text.npos ? std::string_view()
                              : text.substr(first, text.find_last_not_of(marks) + 1 - first);
}

/// Splits the text, except between quotation marks.
std::vector<std::string_view> SplitOutsideQuotes(std::string_view text, char mark)
{
    std::vector<std::string_view> parts;
    std::size_t start = 0;
    bool quoted = false;
    for (std::size_t i = 0; i < text.size(); ++i)
    {
        if (text[i] == '"' && (i == 0 || text[i - 1] != '\\'))
            quoted = !quoted;
        else if (text[i] == mark && !quoted)
        {
            parts.push_back(text.substr(start, i - start));
            start = i + 1;
        }
    }
    // A mark at the end adds no empty part, so a tag may have a blank before its "/>". Two marks
    // in a row do add one, which ReadTag rejects as a name without a value.
    if (start < text.size())
        parts.push_back(text.substr(start));
    return parts;
}

/// Reads the part between "<" and "/>".
void ReadTag(std::string_view body, const LRichText::TagHandler& handler)
{
    // The name ends at the first blank, so a tag without attributes still needs one: "newline "
    // gives an empty map, "newline" fails.
    const std::size_t blank = body.find(' ');
    if (blank == body.npos)
        Fail("a tag needs a blank after its name", body);
    LRichText::Attributes attributes;
    for (std::string_view token : SplitOutsideQuotes(body.substr(blank + 1), ' '))
    {
        // The value is the second part, so one with an equals sign in it needs quotation marks.
        const auto parts = SplitOutsideQuotes(token, '=');
        if (parts.size() < 2)
            Fail("a name without a value", body);
        // This local name hides the colour c_white that other functions here use.
        constexpr std::string_view c_white = " \t\r\n\f\v";
        std::string_view value = Trimmed(parts[1], c_white);
        if (value.starts_with('"') && value.ends_with('"'))
            value = Trimmed(value, "\"");
        if (!attributes.emplace(Trimmed(parts[0], c_white), value).second)
            Fail("a name given twice", body);
    }
    handler(std::string(body.substr(0, blank)), std::move(attributes));
}

void Parse(const std::string& text, std::string& value)
{
    value = text;
}

// from_chars has no overload for bool, so flags are read here, in any mix of upper and lower case.
// Other words, and "1" or "0", fail.
void Parse(const std::string& text, bool& value)
{
    value = Lower(text) == "true";
    if (!value && Lower(text) != "false")
        Fail("neither true nor false", text);
}

template <class Number>
void Parse(const std::string& text, Number& value)
{
    const char* end = text.data() + text.size();
    const auto result = std::from_chars(text.data(), end, value);
    // The number must fill the whole text: for "20px" reading stops at "p", before the end, and
    // fails. So do an empty text and a number too large for its type.
    if (result.ec != std::errc() || result.ptr != end)
        Fail("not a number", text);
}

// The default doubles as the buffer for the result. A missing attribute yields it unchanged, while
// one that is present but malformed throws instead of falling back.
template <class T>
T Read(const LRichText::Attributes& attributes, const char* name, T otherwise)
{
    if (auto found = attributes.find(name); found != attributes.end())
        Parse(found->second, otherwise);
    return otherwise;
}
} // namespace

void LRichText::parseRichElemString(const std::string& content, const TagHandler& handler)
{
    // Plain text is wrapped as the body of a tag, so one path reads both. An end of npos works
    // because substr cuts the length to what is left.
    auto readPlain = [&](std::size_t from, std::size_t end)
    { ReadTag("lab txt=\"" + content.substr(from, end - from) + '"', handler); };
    for (std::size_t at = 0;;)
    {
        const std::size_t open = content.find('<', at);
        readPlain(at, open);
        if (open == content.npos)
            return;
        // The search pays no heed to quotation marks, so a value cannot contain "/>". If none
        // follows, the rest is plain text: "a < b" leads to two calls, with "a " and "< b".
        const std::size_t close = content.find("/>", open);
        if (close == content.npos)
            return readPlain(open, content.size());
        ReadTag(std::string_view(content).substr(open + 1, close - open - 1), handler);
        at = close + 2;
    }
}

void LRichText::setText(const std::string& text)
{
    m_Text = text;
    parseRichDefaultString(text);
}

// The handler for other tags runs while the queue is being filled, so elements it inserts land at
// the place of its tag. If it throws, the whole queue is dropped as for an error in the markup,
// including elements inserted before this call.
void LRichText::parseRichDefaultString(const std::string& content, const TagHandler& extra)
{
    try
    {
        parseRichElemString(content, [&](const std::string& tag, const Attributes& attributes)
                            { InsertTag(tag, attributes, extra); });
    }
    catch (...)
    {
        _richElements.clear(); // otherwise they would be part of the next text
        throw;
    }
    reloadData();
}

void LRichText::InsertTag(const std::string& tag, const Attributes& attributes, const TagHandler& extra)
{
    auto text = [&](const char* name) { return Read(attributes, name, std::string()); };
    auto flag = [&](const char* name) { return Read(attributes, name, false); };
    auto side = [&](const char* name) { return Read(attributes, name, 30.0f); };
    auto color = [&](const char* name, const std::string& otherwise)
    { return StringToColor(Read(attributes, name, otherwise)); };

    if (tag == "lab")
        insertElement(text("txt"), color("color", defaultLabColor), Read(attributes, "size", defaultLabSize),
                      flag("isUnderLine"), flag("isOutLine"), color("outLineColor", "#000000"),
                      flag("isGradient"), color("topColor", "#000000"), color("bottomColor", "#000000"),
                      text("data"));
    else if (tag == "img")
        insertElement(text("path"), text("data"), side("customWidth"), side("customHeight"));
    else if (tag == "anim")
    {
        if (!attributes.contains("path"))
            Fail("an animation needs a path", tag);
        insertElement(text("path"), Read(attributes, "fps", 15.0f), text("data"), side("customWidth"),
                      side("customHeight"));
    }
    else if (tag == "newline")
        insertElement(0);
    else
        extra(tag, attributes);
}

Color LRichText::StringToColor(const std::string& text)
{
    // Any number of leading # is skipped. Without the min, a text of nothing but # would pass npos
    // to substr, which would throw.
    std::string digits = Lower(text.substr(std::min(text.find_first_not_of('#'), text.size())));
    // Letters beyond f are dropped rather than rejected: "red" leaves "ed", whose length of 2
    // gives white.
    std::erase_if(digits, [](char character) { return character >= 'g' && character <= 'z'; });
    const std::size_t length = Utf8::Utf16Length(digits);
    if (length != 3 && length != 6)
        return c_white;
    float channels[3];
    for (std::size_t i = 0, width = length / 3; i < 3; ++i)
    {
        const char *first = digits.data() + i * width, *end = first + width;
        std::uint32_t value = 0;
        if (std::from_chars(first, end, value, 16).ptr != end)
            Fail("not a colour", text);
        // One digit stands for two equal ones: in "#f80" the 8 becomes 8 * 17 = 136, which is
        // 0x88, and then 136 / 255, about 0.53.
        channels[i] = static_cast<float>(width == 1 ? value * 17 : value) / 255;
    }
    return {channels[0], channels[1], channels[2], 1};
}

void LRichText::insertElement(const std::string& txt, Color color, std::int32_t fontSize, bool isUnderLine,
                              bool isOutLine, Color outLineColor, bool isGradient, Color topColor,
                              Color bottomColor, const std::string& data)
{
    _richElements.emplace_back(LRichElementText{{color, data},
                                                txt,
                                                fontSize,
                                                isUnderLine,
                                                isOutLine,
                                                outLineColor,
                                                isGradient,
                                                topColor,
                                                bottomColor});
}

void LRichText::insertElement(const std::string& path, float fp, const std::string& data, float customWidth,
                              float customHeight)
{
    // An animation extends an image, which extends the common part, hence the three levels of
    // braces. White fills the colour, for which pictures have no parameter.
    _richElements.emplace_back(LRichElementAnim{{{c_white, data}, path, customWidth, customHeight}, fp});
}

void LRichText::insertElement(const std::string& path, const std::string& data, float customWidth,
                              float customHeight)
{
    _richElements.emplace_back(LRichElementImage{{c_white, data}, path, customWidth, customHeight});
}

void LRichText::insertElement(std::int32_t)
{
    _richElements.emplace_back(LRichElementNewline());
}

void LRichText::OnPointerClick(PointerEvent& event)
{
    // Parts without data call nothing, and neither do underlines, whose data makeLabel clears.
    // Entries out of use keep their old data, so isUse must be checked. The loops end with the
    // call, because a new text can enlarge the pools and move the entries they walk over.
    for (const Pool* pool : {&_cacheLabElements, &_cacheImgElements, &_cacheFramAnimElements})
        for (const LRichCacheElement& child : *pool)
            if (child.isUse && child.node && child.node == event.entered && !child.data.empty())
                return onClickHandler(std::string(child.data)); // the listener may set another text
}
