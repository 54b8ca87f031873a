#pragma once

#include "client/gui/texts/XInlineManager.h"
#include "engine/objects/Event.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/Text.h"

namespace XGUI::EmojiText
{

/// A link in a text.
struct HrefInfo
{
    std::string Id;
    std::string Name; ///< what is shown
    std::string ColorStr;
    std::int32_t StartIndex; ///< of the first and last vertex
    std::int32_t EndIndex;
    std::vector<Rect> Boxes; ///< one for each line that it covers
};

/// A text with pictures and links, as players send them to each other: "&smile#1&" is the picture "smile" of
/// sheet 1, "&Home#home#00ff00&" a green link with the id "home". The nearest manager above draws the pictures.
class XInlineText : public Text,
                    public PointerClickHandler,
                    public PointerDownHandler,
                    public PointerUpHandler
{
    REGISTERED(XInlineText)

public:
    using HrefClickEvent = Event<std::string, std::string>;
    Ref<HrefClickEvent> OnHrefClick = New<HrefClickEvent>(); ///< with the link's id and name

    /// Takes markup, but `text` gives what became of it.
    void setText(const std::string& markup) override;

    // No more than the present size, unless the text may overflow.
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
    /// What showing it would do. Its size counts before that, too.
    void Prepare();
    /// Reads the markup anew.
    void Rebuild();
    struct Output;
    std::string GetOutputText(const std::string& markup);
    /// False for an unknown one.
    bool AddPicture(const std::string& name, std::int32_t sheet, Output& output);
    void AddLink(const std::string& name, std::string_view target, Output& output);
    void DealSpriteTagInfo(GraphicMesh& mesh);
    void DealHrefInfo(const GraphicMesh& mesh);
    void AddUnderlines(GraphicMesh& mesh);
    void UpdateDrawSprite();

    std::string _text;         ///< the markup
    bool _isPassEvent = false; ///< clicks beside the links go on to what lies below
    Ref<XInlineManager> _inlineManager;
    std::vector<SpriteTagInfo> _spriteInfo;
    std::vector<HrefInfo> _listHrefInfos;
    std::vector<std::int32_t> _lastRenderIndexs; ///< sheets of which the manager has pictures of this text
    Ref<TextMeasurer> m_UnderlineTextCache;
};

} // namespace XGUI::EmojiText
