#pragma once

#include "client/gui/ItemRenderer.h"

namespace XGUI
{

namespace EmojiText
{
class XInlineText;
}

/// The object of a chat message in view, or one that waits for the next message of its template.
class XChatNode : public ItemRenderer
{
    REGISTERED(XChatNode)

public:
    int templateIndex() const { return m_TemplateIdex; }
    RectTransform* rectTransform() const { return transform(); }
    /// The first text with pictures and links in it, if there is one.
    EmojiText::XInlineText* hreftext() const;

    using ItemRenderer::SetData;
    void SetData(int templateIndex, SceneObject& object, SceneObject* original);
    /// Puts it at that height to show a message. Without a size it is laid out anew.
    void Active(int index, float y, Vector2 size);
    /// Measures it, and puts it below a message that stands there.
    void CalculatePos(Vector3 previousPos, Vector2 previousSize);
    /// Parks it far below all others.
    void Recycle();

private:
    int m_TemplateIdex = 0;
    Ref<EmojiText::XInlineText> m_hreftext;
    Vector2 m_originSize{100}; ///< of the template
};

} // namespace XGUI
