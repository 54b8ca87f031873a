#pragma once

#include "client/gui/texts/XInlineManager.h"
#include "engine/objects/Event.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/Text.h"

namespace XGUI::EmojiText
{

/// Link in a text.
struct HrefInfo
{
    std::string Id;
    std::string Name; ///< visible text
    std::string ColorStr;
    std::int32_t StartIndex; ///< indices of the first and last vertex
    std::int32_t EndIndex;
    std::vector<Rect> Boxes; ///< one per line
};

/// Text with sprites and links, as used in chats: "&smile#1&" is the sprite "smile" of sheet 1, "&Home#home#00ff00&"
/// a green link with the id "home". Needs an `XInlineManager` above it, which draws the sprites.
class XInlineText : public Text,
                    public PointerClickHandler,
                    public PointerDownHandler,
                    public PointerUpHandler
{
    REGISTERED(XInlineText)

public:
    using HrefClickEvent = Event<std::string, std::string>;
    Ref<HrefClickEvent> OnHrefClick = New<HrefClickEvent>(); ///< raised with id and text of the link

    /// Sets markup. Reading `text` returns the result without it.
    void setText(const std::string& markup) override;

    // Limited to the current size, unless the text may overflow.
    float preferredWidth() const override;
    float preferredHeight() const override;

    TextMeasurer* cachedUnderlineTextGenerator();

    void OnPointerClick(PointerEvent& event) override;
    void OnPointerDown(PointerEvent&) override {}
    void OnPointerUp(PointerEvent&) override {}

protected:
    void OnEnable() override;
    void OnDisable() override;
    void Start() override;
    void OnMoved() override;
    void OnPopulateMesh(GraphicMesh& mesh) override;

private:
    /// Does what is otherwise done when it is shown, since hidden texts can be measured.
    void Prepare();
    /// Reads the markup again.
    void Rebuild();
    struct Output;
    std::string GetOutputText(const std::string& markup);
    /// False for an unknown sprite.
    bool AddPicture(const std::string& name, std::int32_t sheet, Output& output);
    void AddLink(const std::string& name, std::string_view target, Output& output);
    void DealSpriteTagInfo(GraphicMesh& mesh);
    void DealHrefInfo(const GraphicMesh& mesh);
    void AddUnderlines(GraphicMesh& mesh);
    void UpdateDrawSprite();

    std::string _text;         ///< markup
    bool _isPassEvent = false; ///< whether clicks next to the links go to the object below
    Ref<XInlineManager> _inlineManager;
    std::vector<SpriteTagInfo> _spriteInfo;
    std::vector<HrefInfo> _listHrefInfos;
    std::vector<std::int32_t> _lastRenderIndexs; ///< sheets for which the manager has sprites of this text
    Ref<TextMeasurer> m_UnderlineTextCache;
};

} // namespace XGUI::EmojiText
