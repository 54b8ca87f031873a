// Object of a chat message.

#include "client/gui/base/EndTyping.h"
#include "client/gui/base/FindShownWith.h"
#include "client/gui/messages/XChatComponent.h"
#include "client/gui/texts/XInlineText.h"
#include "engine/objects/Register.h"
#include "engine/ui/Layout.h"

using namespace XGUI;

REGISTER(XChatComponent::XChatNode, ItemRenderer)
{
    c.Property<&XChatComponent::XChatNode::templateIndex>("templateIndex");
    c.Property<&XChatComponent::XChatNode::rectTransform>("rectTransform");
    c.Property<&XChatComponent::XChatNode::hreftext>("hreftext");
    c.Operation<Overload<int, SceneObject&, SceneObject*>(&XChatComponent::XChatNode::SetData)>("SetData");
    c.Operation<&XChatComponent::XChatNode::Active>("Active");
    c.Operation<&XChatComponent::XChatNode::CalculatePos>("CalculatePos");
    c.Operation<&XChatComponent::XChatNode::Recycle>("Recycle");
}

EmojiText::XInlineText* XChatComponent::XChatNode::hreftext() const
{
    return m_hreftext;
}

// The rect transform is added before the base class takes the object, because the rest of the
// setup and the placing methods work on it. The size of the original is kept as the starting size
// for messages that have not been measured; without an original, the earlier value stays.
void XChatComponent::XChatNode::SetData(int templateIndex, SceneObject& object, SceneObject* original)
{
    if (!RectTransform::Of(object.transform()))
        object.AddComponent<RectTransform>();
    ItemRenderer::SetData(0, object);
    m_TemplateIdex = templateIndex;
    if (const RectTransform* rect = original ? RectTransform::Of(original->transform()) : nullptr)
        m_originSize = rect->size();
    transform()->setLocalScale(c_one);
    transform()->setAnchoredPosition(Vector2(0));
    object.setName(std::to_string(instanceID()));
    object.SetActive(true);
    m_hreftext = FindShownWith<EmojiText::XInlineText>(object);
}

void XChatComponent::XChatNode::Active(int index, float y, Vector2 size)
{
    // A reused node may still be typing the text of another message. Showing the same index again
    // leaves the typing alone.
    if (index != m_Index)
        EndTyping(gameObject());
    m_Index = index;
    if (!transform())
        return;
    // A zero size stands for a message that was not measured yet. It starts from the template's
    // size, not from the one left by the previous message, and the layout then adapts it.
    const bool isMeasured = !NearlyEqual(size, Vector2(0));
    transform()->setSize(isMeasured ? size : m_originSize);
    if (!isMeasured)
        Layout::Rebuild(*transform());
    transform()->setLocalPosition({transform()->localPosition().x, y, 0});
}

void XChatComponent::XChatNode::CalculatePos(Vector3 previousPos, Vector2 previousSize)
{
    if (!transform())
        return;
    Layout::Rebuild(*transform());
    // Positions decrease downwards: below a message at -100 with a height of 40, this one is
    // placed at -140. Its own height is not needed here.
    transform()->setLocalPosition({transform()->localPosition().x, previousPos.y - previousSize.y, 0});
}

void XChatComponent::XChatNode::Recycle()
{
    if (!transform())
        return;
    // The object stays active and is only moved far down; Active brings it back by setting the
    // height again.
    transform()->setLocalPosition({transform()->localPosition().x, -9191589, 0});
    if (m_hreftext)
        m_hreftext->setText({});
}
