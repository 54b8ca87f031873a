// Layout of rich texts, and the children that show them.

#include "client/gui/images/GradientEffect.h"
#include "client/gui/texts/LRichText.h"
#include "engine/io/Utf8.h"
#include "engine/ui/ContentSizeFitter.h"
#include "engine/ui/Image.h"
#include "engine/ui/Shadow.h"
#include "engine/ui/Text.h"

using namespace XGUI;

/// Limits the size of an image, since markup can contain any number.
static std::int32_t SideOf(float wanted)
{
    constexpr float c_max = 4096;
    // std::clamp passes NaN through, and converting NaN to an integer is undefined, so it is
    // caught first; markup can say "nan". Infinity ends up as 4096 and negative numbers as 0.
    return std::isnan(wanted) ? 0 : static_cast<std::int32_t>(std::clamp(wanted, 0.0f, c_max));
}

// Makes one piece per character of a text and one for any other element. The pieces point into the
// given elements, which must therefore outlive them and stay in place.
std::vector<LRenderElement> LRichText::MakePieces(const std::vector<AnyRichElement>& elements) const
{
    std::vector<LRenderElement> pieces;
    for (const AnyRichElement& any : elements)
    {
        // The alternatives of the variant must have the same order as the values of RichType.
        const auto type = static_cast<RichType>(any.index());
        if (const auto* text = std::get_if<LRichElementText>(&any))
        {
            const int size = std::max(text->fontSize, 1);
            const float height = font ? font->lineHeight() * static_cast<float>(size) : 0;
            for (std::size_t at = 0; at < text->txt.size();)
            {
                const std::size_t first = at;
                const char32_t code = Utf8::Next(text->txt, at);
                // Control characters get no width. A line feed inside a text starts no new line in
                // BreakIntoLines, which looks for newline elements.
                const float width = font && code >= ' ' ? font->GetAdvance(code, size) : 0;
                pieces.push_back({type, text, static_cast<std::int32_t>(width),
                                  static_cast<std::int32_t>(height), text->txt.substr(first, at - first)});
            }
        }
        else if (const auto* newline = std::get_if<LRichElementNewline>(&any))
            pieces.push_back({type, newline, 10, 27, {}});
        else
        {
            const auto* animation = std::get_if<LRichElementAnim>(&any);
            // Both branches refer to the element itself, not to a copy, so the address stored
            // below stays valid as long as the elements do.
            const LRichElementImage& box = animation ? *animation : std::get<LRichElementImage>(any);
            pieces.push_back({type, &box, SideOf(box.customWidth), SideOf(box.customHeight), {}});
        }
    }
    return pieces;
}

/// Punctuation does not start a line: the word before it moves, too. Letters and digits wrap one by one, like Chinese
/// characters.
static bool TakesWordAlong(const LRenderElement& piece)
{
    const char first = piece.strChar.empty() ? ' ' : piece.strChar[0];
    return first > ' ' && !std::isalnum(static_cast<unsigned char>(first));
}

/// Places the elements in lines of that width, and returns the start of each line.
static std::vector<std::size_t> BreakIntoLines(std::span<LRenderElement> pieces, std::int32_t lineWidth)
{
    // Line k runs from starts[k] to starts[k + 1], so the list ends with the number of pieces. For
    // "ab cd," with pieces 10 wide and a lineWidth of 50, the comma does not fit at 50; the search
    // goes back to "c" at index 3, and the result is {0, 3, 6}.
    std::vector<std::size_t> starts{0};
    std::int32_t x = 0;
    for (std::size_t i = 0; i < pieces.size(); ++i)
    {
        if (pieces[i].type == RichType::NEWLINE)
        {
            // The break is the first piece of the line it opens. A line with nothing else thus
            // still gets a height, and two breaks in a row leave an empty line.
            starts.push_back(i);
            x = 0;
            continue;
        }
        std::size_t first = i;
        if (x + pieces[i].width > lineWidth)
        {
            if (TakesWordAlong(pieces[i]))
            {
                std::size_t word = i;
                while (word > starts.back() && pieces[word - 1].strChar != " ")
                    --word;
                // A word that fills its line from the start stays, and the punctuation moves down
                // alone. The second condition keeps the first line from being left with a lone
                // blank.
                if (word > starts.back() && word > 1)
                    first = word;
            }
            starts.push_back(first);
            x = 0;
        }
        for (; first <= i; ++first)
        {
            pieces[first].x = x;
            x += pieces[first].width;
        }
    }
    starts.push_back(pieces.size());
    return starts;
}

void LRichText::reloadData()
{
    removeAllElements();
    if (!font) // scripts need not know one
        font = Font::Packaged();
    rectTransform()->setPivot({0, 1});
    m_realLineWidth = m_realLineHeight = 0;
    // The pieces point into this local vector, so it has to last until the lines are placed. As
    // the queue is now empty, a second call without new elements shows nothing.
    const std::vector<AnyRichElement> elements = std::exchange(_richElements, {});
    std::vector<LRenderElement> pieces = MakePieces(elements);
    const std::vector<std::size_t> starts = BreakIntoLines(pieces, maxLineWidth);
    // Each line has a child with a copy of its element's data: two long texts would take gigabytes.
    constexpr std::size_t c_lineBytes = 10000, c_mostBytes = 64 << 20;
    std::size_t bytes = 0;
    // A range is empty if a piece wider than the whole line starts it: a single image 400 wide,
    // with a maxLineWidth of 300, gives starts of {0, 0, 1}. With empty data, the limit of
    // 67108864 bytes is passed after 6711 lines, and later ones get no children.
    for (std::size_t line = 0; line + 1 < starts.size() && bytes < c_mostBytes; ++line)
        if (starts[line] < starts[line + 1])
        {
            bytes += c_lineBytes + pieces[starts[line]].element->data.size();
            PlaceLine(std::span(pieces).subspan(starts[line], starts[line + 1] - starts[line]));
        }
    rectTransform()->setSize({m_realLineWidth, m_realLineHeight});
}

void LRichText::PlaceLine(std::span<LRenderElement> line)
{
    std::int64_t width = 0;
    std::int32_t height = verticalSpace;
    for (const LRenderElement& piece : line)
    {
        width += piece.width;
        height = std::max(height, piece.height);
    }
    constexpr std::int64_t c_highest = std::numeric_limits<std::int32_t>::max();
    m_realLineHeight =
        static_cast<std::int32_t>(std::min(std::int64_t(m_realLineHeight) + height, c_highest));
    const auto indent =
        static_cast<std::int32_t>(alignType == RichAlignType::DESIGN_CENTER ? (maxLineWidth - width) / 2 : 0);

    std::int32_t shownWidth = 0;
    for (std::size_t i = 0; i < line.size();)
    {
        LRenderElement& piece = line[i++];
        // Joins neighbours of one style into a single label, which takes its place and its data
        // from the first piece.
        while (piece.type == RichType::TEXT && i < line.size() && line[i].type == RichType::TEXT &&
               line[i].style().isSameStyle(line[i - 1].style()))
            piece.strChar += line[i++].strChar;
        if (piece.type != RichType::NEWLINE)
            shownWidth += ShowPiece(piece, {piece.x + indent, -m_realLineHeight});
    }
    m_realLineWidth = std::max(m_realLineWidth, shownWidth);
}

/// Returns the preferred width of the child.
std::int32_t LRichText::ShowPiece(const LRenderElement& piece, Vector2 place)
{
    LRichCacheElement& child = piece.type == RichType::TEXT ? Take(_cacheLabElements, Text::StaticClass())
                               : piece.type == RichType::IMAGE
                                   ? getCacheImage(true)
                                   : Take(_cacheFramAnimElements, Image::StaticClass());
    child.data = piece.element->data;
    Show(*child.node, place);
    if (piece.type == RichType::TEXT)
        return makeLabel(*child.node, piece, place);
    if (piece.type == RichType::ANIM)
        return piece.width;
    auto& image = *child.node->GetComponent<Image>();
    image.setEnabled(false); // only the empty box
    return static_cast<std::int32_t>(image.GetLayoutSize(0).preferred);
}

// Children are reused with the effects of their last text, so unwanted ones must go, and at once,
// because makeLabel may ask for the same component again. The null result lets callers skip the
// settings.
template <class Effect>
static Effect* KeepEffect(SceneObject& child, bool wanted)
{
    auto* effect = child.GetComponent<Effect>();
    if (wanted)
        return effect ? effect : child.AddComponent<Effect>();
    DestroyNow(effect);
    return nullptr;
}

std::int32_t LRichText::makeLabel(SceneObject& child, const LRenderElement& piece, Vector2 place)
{
    const LRichElementText& style = piece.style();
    auto& label = *child.GetComponent<Text>();
    label.setSupportRichText(false); // its text is not markup
    label.setText(piece.strChar);
    label.setFont(font);
    label.setFontSize(style.fontSize);
    label.setFontStyle(FontStyle::Normal);
    label.setColor(style.color);
    label.setLineSpacing(0);
    label.setHorizontalOverflow(Text::HorizontalOverflow::Overflow);
    label.setVerticalOverflow(Text::VerticalOverflow::Overflow);
    label.setRaycastTarget(raycastTarget || style.isUnderLine);

    // Effects are applied in the order in which they were added; a gradient would also change an outline.
    if (style.isGradient && !child.GetComponent<GradientEffect>())
        KeepEffect<Outline>(child, false);
    if (auto* gradient = KeepEffect<GradientEffect>(child, style.isGradient))
    {
        gradient->setTopColor(style.topColor);
        gradient->setBottomColor(style.bottomColor);
    }
    if (auto* outline = KeepEffect<Outline>(child, style.isOutLine))
        outline->setEffectColor(style.outLineColor);

    const float width = label.preferredWidth();
    if (style.isUnderLine)
    {
        LRichCacheElement& line = getCacheImage(false);
        line.data.clear();
        Show(*line.node, place - Vector2(0, 1));
        line.node->transform()->SetAsFirstSibling();
        auto& image = *line.node->GetComponent<Image>();
        // Boxes for images come from the same pool and leave their image disabled.
        image.setEnabled(true);
        image.setColor(style.color);
        image.rectTransform()->setSizeDelta({width, 1});
    }
    return static_cast<std::int32_t>(width);
}

// Reuses the first free child or makes one. The reference holds until the next Take from the same
// pool, which may enlarge the vector and move its entries.
LRichCacheElement& LRichText::Take(Pool& pool, const Class& graphic)
{
    auto free =
        std::find_if(pool.begin(), pool.end(), [](const LRichCacheElement& child) { return !child.isUse; });
    if (free == pool.end())
        free = pool.emplace(pool.end());
    free->isUse = true;
    if (free->node)
        return *free;
    SceneObject& object = *SceneObject::Make(std::string(graphic.name()), transform());
    object.setLayer(sceneObject()->layer());
    object.AddComponent(graphic);
    auto* fitter = object.AddComponent<ContentSizeFitter>();
    fitter->setHorizontalFit(ContentSizeFitter::Fit::Preferred);
    fitter->setVerticalFit(ContentSizeFitter::Fit::Preferred);
    RectTransform& rect = *fitter->rectTransform();
    // The child is anchored to the upper left corner of the rich text and placed by its own lower
    // left one, which is why PlaceLine passes negative heights.
    rect.setPivot({0, 0});
    rect.setAnchorMin({0, 1});
    rect.setAnchorMax({0, 1});
    free->node = &object;
    return *free;
}

LRichCacheElement& LRichText::getCacheImage(bool isFitSize)
{
    LRichCacheElement& child = Take(_cacheImgElements, Image::StaticClass());
    // A box takes its size from the fitter. For an underline the fitter is off, or it would
    // override the size that makeLabel sets.
    child.node->GetComponent<ContentSizeFitter>()->setEnabled(isFitSize);
    return child;
}

void LRichText::Show(SceneObject& child, Vector2 place)
{
    child.transform()->setLocalPosition({place, 0});
    child.transform()->setLocalScale(c_one);
    child.SetActive(true);
}

// Hides the children and marks them as free, but keeps them for Take. Elements waiting in
// _richElements are not touched, and m_Text stays.
void LRichText::removeAllElements()
{
    for (Pool* pool : {&_cacheLabElements, &_cacheImgElements, &_cacheFramAnimElements})
        for (LRichCacheElement& child : *pool)
        {
            child.isUse = false;
            if (child.node)
                child.node->SetActive(false);
        }
}
