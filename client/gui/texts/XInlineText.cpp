/*
 * Turns chat markup into visible text plus lists of sprites and links, and ties both to the mesh.
 * Rebuild parses _text through GetOutputText, which fills _spriteInfo and _listHrefInfos with
 * vertex indices counted at four per character. When the mesh is built, OnPopulateMesh uses those
 * indices to read sprite corners and link boxes, adds underlines and hands the sprites to the
 * manager. OnPointerClick later tests clicks against the same boxes. Parsing has to come before
 * the mesh, because the indices fit only the text they were counted in.
 */
#include "client/gui/texts/XInlineText.h"

#include "client/core/Split.h"
#include "client/gui/texts/XText.h"
#include "client/gui/touch/XPassEvent.h"
#include "engine/io/Text.h"
#include "engine/io/Utf8.h"
#include "engine/objects/Register.h"
#include "engine/rendering/text/RichText.h"
#include "engine/ui/BuiltText.h"
#include "engine/ui/ScreenPoints.h"

#include <charconv>

using namespace XGUI::EmojiText;

REGISTER(XInlineText, Text)
{
    using T = XInlineText;
    c.Field<&T::_text>("_text", Marks::Content);
    c.Field<&T::_isPassEvent>("_isPassEvent", Marks::Content);
    c.Field<&T::_inlineManager>("_inlineManager", Marks::Content);
    c.Field<&T::OnHrefClick>("OnHrefClick");
    c.Property<&T::cachedUnderlineTextGenerator>("cachedUnderlineTextGenerator");
    c.Operation<&T::OnPointerClick>("OnPointerClick");
    c.Operation<&T::OnPointerDown>("OnPointerDown");
    c.Operation<&T::OnPointerUp>("OnPointerUp");
}

// Has to run before the markup is parsed, as AddPicture finds no sprite without a manager.
// Repeated calls search for the manager only while none is known.
void XInlineText::Prepare()
{
    if (_text.empty()) // a template may just give a text
        _text = text();
    if (!_inlineManager && sceneObject())
        _inlineManager = sceneObject()->GetComponentInParent<XInlineManager>(true);
    setSupportRichText(true);
    setAlignByGeometry(true);
}

void XInlineText::OnEnable()
{
    Prepare();
    Text::OnEnable();
}

// Takes the text out of each sheet it was drawn in by passing no sprites. _lastRenderIndexs is
// emptied at the same time, so later moves do not mark those sheets.
void XInlineText::OnDisable()
{
    // The next mesh adds the sprites again.
    for (std::int32_t sheet : std::exchange(_lastRenderIndexs, {}))
        if (_inlineManager)
            _inlineManager->UpdateTextInfo(*this, sheet);
    Text::OnDisable();
}

void XInlineText::Start()
{
    Prepare();
    Rebuild();
}

// The manager keeps the corners in local space, so for the sprites a move only needs a new
// transformation there.
void XInlineText::OnMoved()
{
    Text::OnMoved();
    for (std::int32_t sheet : _lastRenderIndexs)
        if (_inlineManager)
            _inlineManager->TextMoved(sheet);
}

// Compares markup with markup, since the base class holds the parsed result. Prepare comes first
// because it may take a template's text over into _text.
void XInlineText::setText(const std::string& markup)
{
    Prepare();
    if (markup == _text)
        return;
    _text = markup;
    Rebuild();
}

void XInlineText::Rebuild()
{
    // Calls the base method, as the override would store the visible text as markup.
    Text::setText(GetOutputText(_text));
    if (_spriteInfo.empty()) // before its object is reused for another message
        UpdateDrawSprite();
    // Other links may contain the same characters.
    SetVerticesDirty();
}

/// Limits font sizes, which players can set. Large glyphs would take the space of all others in the atlas.
static std::string LimitSizes(std::string_view markup, int most)
{
    constexpr std::string_view c_name = "size=";
    std::string limited;
    std::size_t done = 0;
    for (std::size_t open = markup.find('<'); open != markup.npos; open = markup.find('<', open + 1))
    {
        const std::string_view tag = markup.substr(open, markup.find_first_of("<>", open + 1) - open);
        const std::size_t value = tag.find(c_name);
        if (value == tag.npos)
            continue;
        const std::size_t first = markup.find_first_not_of('"', open + value + c_name.size());
        const std::size_t end = std::min(markup.find_first_not_of("0123456789", first), markup.size());
        int size = most + 1; // for numbers that do not fit
        std::from_chars(markup.data() + std::min(first, end), markup.data() + end, size);
        if (first >= end || size <= most)
            continue;
        // With most = 40, "<size=300>" becomes "<size=40>": everything up to the first digit is
        // copied, the number is replaced, and copying goes on after it.
        limited.append(markup.substr(done, first - done)) += std::to_string(most);
        done = end;
    }
    return limited.append(markup.substr(done));
}

/// Visible text during parsing.
struct XInlineText::Output
{
    std::string text;
    std::int32_t vertices = 0; ///< four per character

    // Counts characters, not bytes: "é" takes two bytes in UTF-8 but adds four vertices, like "e".
    // Tags that pass through here are counted as well.
    void Add(std::string_view part)
    {
        text += part;
        for (std::size_t at = 0; at < part.size(); vertices += 4)
            Utf8::Next(part, at);
    }
};

std::string XInlineText::GetOutputText(const std::string& markup)
{
    _spriteInfo.clear();
    _listHrefInfos.clear();
    // A font size of 20 allows sizes up to 40. Both changes are made before the quad tags are
    // added, so these keep their own size and the ordinary spaces between their attributes.
    const std::string tamed = LimitSizes(XText::Unbroken(markup), 2 * std::clamp(fontSize(), 0, 1000));
    const std::string_view input = tamed;
    Output output;
    // "&", at least one character, "#", at least one, "&"; each part as short as it can be.
    std::size_t done = 0;
    while (true)
    {
        // In "&smile#1&" start is 0, mark is 6 and end is 8, which gives the name "smile" and the
        // target "1".
        const std::size_t start = input.find('&', done);
        const std::size_t mark = start == input.npos ? start : input.find('#', start + 2);
        const std::size_t end = mark == input.npos ? mark : input.find('&', mark + 2);
        if (end == input.npos)
            break;
        output.Add(input.substr(done, start - done));
        done = end + 1;
        const std::string name(input.substr(start + 1, mark - start - 1));
        const std::string_view target = input.substr(mark + 1, end - mark - 1);
        std::int32_t sheet = 0;
        const auto read = std::from_chars(target.begin(), target.end(), sheet);
        // Only a target that is a number to its last character names a sheet: "1" does, while
        // "home#00ff00" and "12a" make a link. An unknown sprite is put out as it was written.
        if (read.ec != std::errc() || read.ptr != target.end())
            AddLink(name, target, output);
        else if (!AddPicture(name, sheet, output))
            output.Add(input.substr(start, done - start));
    }
    output.Add(input.substr(done));
    return output.text;
}

bool XInlineText::AddPicture(const std::string& name, std::int32_t sheet, Output& output)
{
    const SpriteInforGroup* group = _inlineManager ? _inlineManager->Find(sheet, name) : nullptr;
    if (!group)
        return false;
    SpriteTagInfo& picture = _spriteInfo.emplace_back();
    // Taken before the tag is added, so it is the index of the tag's first character, where
    // DealSpriteTagInfo looks for the quad.
    picture.Index = output.vertices;
    picture.Id = sheet;
    picture.Tag = name;
    // A group of size 24 and width 1.5 gives a sprite 36 wide and 24 high.
    picture.Size = {group->Size * group->Width, group->Size};
    const std::vector<Vector2>& corners = group->ListSpriteInfor.front().Uv;
    std::copy_n(corners.begin(), std::min(corners.size(), picture.UVs.size()), picture.UVs.begin());
    output.Add(Format("<quad size={0} width={1} />", group->Size, group->Width));
    return true;
}

// At the start of a text, "&Home#home#00ff00&" first adds a colour tag of 15 characters, so
// StartIndex is 60. The four characters of "Home" add 16 vertices, so EndIndex is 75.
void XInlineText::AddLink(const std::string& name, std::string_view target, Output& output)
{
    const std::vector<std::string_view> parts = Split(target, '#'); // id and colour
    std::string color(parts.size() > 1 ? parts[1] : std::string_view());
    if (Color32 parsed; !ParseColor('#' + color, parsed))
        color.clear(); // players can write anything
    if (!color.empty())
        output.Add("<color=#" + color + '>');
    const std::int32_t first = output.vertices;
    output.Add(name);
    _listHrefInfos.push_back({std::string(parts[0]), name, color, first, output.vertices - 1, {}});
    if (!color.empty())
        output.Add("</color>");
}

// A text that wants 300 in a rect 200 wide reports 200, unless it may overflow.
float XInlineText::preferredWidth() const
{
    const float wanted = Text::preferredWidth();
    return horizontalOverflow() == HorizontalOverflow::Overflow ? wanted
                                                                : std::min(wanted, rectTransform()->size().x);
}

float XInlineText::preferredHeight() const
{
    const float wanted = Text::preferredHeight();
    return verticalOverflow() == VerticalOverflow::Overflow ? wanted
                                                            : std::min(wanted, rectTransform()->size().y);
}

// The order of the steps counts: AddUnderlines needs the boxes that DealHrefInfo measures, and
// UpdateDrawSprite passes on the corners that DealSpriteTagInfo has just stored. Without a font,
// boxes and sprites stay as they were.
void XInlineText::OnPopulateMesh(GraphicMesh& mesh)
{
    if (!font())
        return;
    Text::OnPopulateMesh(mesh);
    DealSpriteTagInfo(mesh);
    DealHrefInfo(mesh);
    AddUnderlines(mesh);
    UpdateDrawSprite();
}

void XInlineText::DealSpriteTagInfo(GraphicMesh& mesh)
{
    constexpr float c_foot = 4; // sprites extend below the line
    for (SpriteTagInfo& picture : _spriteInfo)
    {
        const std::size_t first = static_cast<std::size_t>(picture.Index);
        if (first + 4 >= mesh.vertices.size())
            continue;
        for (std::size_t i = 0; i < 4; ++i)
        {
            Vertex& corner = mesh.vertices[first + i];
            corner.uv0 = Vector4(0); // the text itself draws nothing here
            corner.position.y -= c_foot;
            // Stored after the shift, so the manager draws the sprite at the lowered place.
            picture.Pos[i] = corner.position;
        }
    }
}

// Grows a box around the vertices of each link. When a character begins a new line, the box is
// closed and another one started, so a link broken over two lines gets two boxes.
void XInlineText::DealHrefInfo(const GraphicMesh& mesh)
{
    const std::vector<TextLine>& lines = LinesOfBuiltText();
    for (HrefInfo& link : _listHrefInfos)
    {
        link.Boxes.clear();
        const std::size_t first = static_cast<std::size_t>(link.StartIndex);
        if (first >= mesh.vertices.size())
            continue;
        Vector2 low = mesh.vertices[first].position, high = low;
        auto close = [&] { link.Boxes.push_back({low.x, low.y, high.x - low.x, high.y - low.y}); };
        const std::size_t end = std::min(static_cast<std::size_t>(link.EndIndex), mesh.vertices.size());
        for (std::size_t i = first + 1; i < end; ++i)
        {
            const Vector2 corner = mesh.vertices[i].position;
            // Only the first vertex of a character can begin a line: i = 40 is character 10. The
            // binary search needs the lines in ascending order of their first character.
            const bool beginsLine =
                i % 4 == 0 && std::ranges::binary_search(lines, i / 4, {}, &TextLine::first);
            if (beginsLine)
            {
                if (high.x > low.x) // markup alone may stand at the end of the line above
                    close();
                low = high = corner;
            }
            low = glm::min(low, corner);
            high = glm::max(high, corner);
        }
        close();
    }
}

TextMeasurer* XInlineText::cachedUnderlineTextGenerator()
{
    if (!m_UnderlineTextCache)
        m_UnderlineTextCache = New<TextMeasurer>();
    return m_UnderlineTextCache;
}

void XInlineText::AddUnderlines(GraphicMesh& mesh)
{
    if (_listHrefInfos.empty())
        return;
    // A dash, stretched to the length of the link.
    TextMeasurer& measurer = *cachedUnderlineTextGenerator();
    measurer.Populate("—", GetSettings(rectTransform()->size()));
    std::array<Vertex, 4> dash;
    std::copy_n(measurer.vertices().begin(), 4, dash.begin());
    for (std::size_t i = 0; i < 4; ++i)
        // Including the transparent pixels around it, which makes the line thin.
        dash[i].uv0.y += i < 2 ? 1 : -1;
    const Color32 textColor = dash[0].color;
    constexpr float c_below = 1.8f;
    const float thickness = 0.2f * static_cast<float>(fontSize());
    for (const HrefInfo& link : _listHrefInfos)
    {
        // These links get no underline but keep their boxes, so they still react to clicks.
        if (link.Id.starts_with("svrItem@"))
            continue;
        // Starts from the text's colour for each link, so the colour of the previous link is not
        // carried over.
        Color32 color = textColor;
        ParseColor('#' + link.ColorStr, color);
        for (Vertex& corner : dash)
            corner.color = color;
        for (const Rect& box : link.Boxes)
        {
            // For a box with its lower edge at -10 and a font size of 20, the line reaches from
            // -11.8 up to -7.8.
            const float y = box.y - c_below, right = box.x + box.width;
            dash[0].position = {box.x, y + thickness, 0};
            dash[1].position = {right, y + thickness, 0};
            dash[2].position = {right, y, 0};
            dash[3].position = {box.x + 1, y, 0};
            mesh.AddQuad(dash);
        }
    }
}

// Compares the sheets used now with those of the last call. Each sheet in use gets the list once,
// however many sprites it has in the text. Sheets no longer used get an empty list, which removes
// the old sprites.
void XInlineText::UpdateDrawSprite()
{
    if (!_inlineManager)
        return;
    const std::vector<std::int32_t> before = std::exchange(_lastRenderIndexs, {});
    auto isShown = [this](std::int32_t sheet) {
        return std::find(_lastRenderIndexs.begin(), _lastRenderIndexs.end(), sheet) !=
               _lastRenderIndexs.end();
    };
    for (const SpriteTagInfo& picture : _spriteInfo)
        if (!isShown(picture.Id))
        {
            _lastRenderIndexs.push_back(picture.Id);
            _inlineManager->UpdateTextInfo(*this, picture.Id, _spriteInfo);
        }
    for (std::int32_t sheet : before)
        if (!isShown(sheet))
            _inlineManager->UpdateTextInfo(*this, sheet);
}

// The boxes are in local space, so the point is converted first. The first box containing it
// decides, and the click goes no further. Otherwise, if _isPassEvent is set, the click goes to the
// first object below that has no XPassEvent.
void XInlineText::OnPointerClick(PointerEvent& event)
{
    Vector2 place;
    if (!ScreenPoints::ToLocal(*rectTransform(), event.position, event.pressCamera(), place))
        return;
    for (const HrefInfo& link : _listHrefInfos)
        for (const Rect& box : link.Boxes)
            if (box.Contains(place))
            {
                const std::string id = link.Id, name = link.Name; // the listener may set another text
                if (OnHrefClick)
                    OnHrefClick->Invoke(id, name);
                return;
            }
    if (!_isPassEvent)
        return;
    for (const Ref<SceneObject>& below : XPassEvent::ObjectsBelow(*this, event))
        if (!below->GetComponent<XPassEvent>())
        {
            EventSystem::Execute(below, EventKind::PointerClick, event);
            return;
        }
}
