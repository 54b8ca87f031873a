#pragma once

#include "client/gui/texts/LRichElement.h"
#include "engine/objects/Action.h"
#include "engine/rendering/text/Font.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/UIElement.h"

namespace XGUI
{

/// Text with markup such as `Go <lab txt="home" color=#ff0000 data="1" isUnderLine=true />!`. Supports clicks and
/// boxes for images. Settings take effect at the next layout.
class LRichText : public UIElement, public PointerClickHandler
{
    REGISTERED(LRichText)

public:
    using Attributes = std::map<std::string, std::string>;
    using TagHandler = Action<std::string, Attributes>; ///< called with the name of a tag and its attributes

    RichAlignType alignType = RichAlignType::LEFT_TOP;
    std::int32_t verticalSpace = 0; ///< minimum height of a line
    std::int32_t maxLineWidth = 300;
    Ref<Font> font;
    std::int32_t defaultLabSize = 20;
    std::string defaultLabColor = "#ff00ff";
    bool raycastTarget = false; ///< whether texts without an underline take clicks, too

    Action<std::string /*data*/> onClickHandler; ///< called with the `data` of the clicked part

    /// Markup. Errors in it are thrown, and the old text stays. Plain text with "quoted words" is such an error.
    const std::string& text() const { return m_Text; }
    void setText(const std::string& text);
    /// Sets the text, with a handler for other tags.
    void parseRichDefaultString(const std::string& content, const TagHandler& extra = {});
    /// Splits markup into tags. Plain text becomes a "lab" tag with a `txt` attribute.
    static void parseRichElemString(const std::string& content, const TagHandler& handler);
    /// Reads "#rgb" or "#rrggbb", with or without "#"; white for other lengths.
    static Color StringToColor(const std::string& text);

    // Adds elements without markup. `reloadData` shows them.
    void insertElement(const std::string& txt, Color color, std::int32_t fontSize, bool isUnderLine,
                       bool isOutLine, Color outLineColor, bool isGradient, Color topColor, Color bottomColor,
                       const std::string& data);
    void insertElement(const std::string& path, float fp, const std::string& data, float customWidth,
                       float customHeight); ///< animation
    void insertElement(const std::string& path, const std::string& data, float customWidth,
                       float customHeight);   ///< image
    void insertElement(std::int32_t newline); ///< line break; the number is ignored
    /// Shows the elements added since the last call.
    void reloadData();
    void removeAllElements();

    // Size after the last layout.
    std::int32_t realLineWidth() const { return m_realLineWidth; }
    std::int32_t realLineHeight() const { return m_realLineHeight; }

    void OnPointerClick(PointerEvent& event) override;

private:
    using Pool = std::vector<LRichCacheElement>;

    void InsertTag(const std::string& tag, const Attributes& attributes, const TagHandler& extra);

    // Defined in LRichTextLayout.cpp.
    std::vector<LRenderElement> MakePieces(const std::vector<AnyRichElement>& elements) const;
    void PlaceLine(std::span<LRenderElement> line);
    std::int32_t ShowPiece(const LRenderElement& piece, Vector2 place);
    std::int32_t makeLabel(SceneObject& child, const LRenderElement& piece, Vector2 place);
    LRichCacheElement& Take(Pool& pool, const Class& graphic);
    LRichCacheElement& getCacheImage(bool isFitSize);
    static void Show(SceneObject& child, Vector2 place);

    std::string m_Text;
    std::vector<AnyRichElement> _richElements; ///< waiting for the layout
    Pool _cacheLabElements;
    Pool _cacheImgElements; ///< also used for underlines
    Pool _cacheFramAnimElements;
    std::int32_t m_realLineWidth = 0;
    std::int32_t m_realLineHeight = 0;
};

} // namespace XGUI
