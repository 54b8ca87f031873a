#pragma once

#include "client/gui/texts/LRichElement.h"
#include "engine/objects/Action.h"
#include "engine/rendering/text/Font.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/UIElement.h"

namespace XGUI
{

/// Shows markup such as `Go <lab txt="home" color=#ff0000 data="1" isUnderLine=true />!` as runs of text, with
/// boxes that keep room for pictures, and tells which piece was clicked. Settings take effect at the next layout.
class LRichText : public UIElement, public PointerClickHandler
{
    REGISTERED(LRichText)

public:
    using Attributes = std::map<std::string, std::string>;
    using TagHandler = Action<std::string, Attributes>; ///< gets the name of a tag and what it says

    RichAlignType alignType = RichAlignType::LEFT_TOP;
    std::int32_t verticalSpace = 0; ///< the least height of a line
    std::int32_t maxLineWidth = 300;
    Ref<Font> font;
    std::int32_t defaultLabSize = 20;
    std::string defaultLabColor = "#ff00ff";
    bool raycastTarget = false; ///< texts without an underline take clicks too

    Action<std::string> onClickHandler; ///< with the `data` of what was clicked

    /// A mistake in the markup leaves as an error, and the old text stays.
    const std::string& text() const { return m_Text; }
    void setText(const std::string& text);
    /// The same, with a handler for tags of other names.
    void parseRichDefaultString(const std::string& content, const TagHandler& extra = {});
    /// Only cuts markup into its tags. Plain text comes as a "lab" with its `txt`.
    static void parseRichElemString(const std::string& content, const TagHandler& handler);
    /// "#rgb" or "#rrggbb", with or without the "#"; white for any other length.
    static Color StringToColor(const std::string& text);

    // A text can also be put together without markup.
    void insertElement(const std::string& txt, Color color, std::int32_t fontSize, bool isUnderLine,
                       bool isOutLine, Color outLineColor, bool isGradient, Color topColor, Color bottomColor,
                       const std::string& data);
    void insertElement(const std::string& path, float fp, const std::string& data, float customWidth,
                       float customHeight); ///< an animation
    void insertElement(const std::string& path, const std::string& data, float customWidth,
                       float customHeight);   ///< a picture
    void insertElement(std::int32_t newline); ///< a line break, whatever the number
    /// Shows what was inserted since the last time.
    void reloadData();
    void removeAllElements();

    // Size of the last layout.
    std::int32_t realLineWidth() const { return m_realLineWidth; }
    std::int32_t realLineHeight() const { return m_realLineHeight; }

    void OnPointerClick(PointerEvent& event) override;

private:
    using Pool = std::vector<LRichCacheElement>;

    void InsertTag(const std::string& tag, const Attributes& attributes, const TagHandler& extra);

    // In LRichTextLayout.cpp.
    std::vector<LRenderElement> MakePieces(const std::vector<AnyRichElement>& elements) const;
    void PlaceLine(std::span<LRenderElement> line);
    std::int32_t ShowPiece(const LRenderElement& piece, Vector2 place);
    std::int32_t makeLabel(SceneObject& child, const LRenderElement& piece, Vector2 place);
    LRichCacheElement& Take(Pool& pool, const Class& graphic);
    LRichCacheElement& getCacheImage(bool isFitSize);
    static void Show(SceneObject& child, Vector2 place);

    std::string m_Text;
    std::vector<AnyRichElement> _richElements; ///< not laid out yet
    Pool _cacheLabElements;
    Pool _cacheImgElements; ///< underlines too
    Pool _cacheFramAnimElements;
    std::int32_t m_realLineWidth = 0;
    std::int32_t m_realLineHeight = 0;
};

} // namespace XGUI
