#pragma once

#include "client/assets/HeldAsset.h"
#include "client/gui/views/ItemRenderer.h"
#include "client/gui/views/XView.h"

#include <deque>

namespace XGUI
{

namespace EmojiText
{
class XInlineText;
}

class XScrollRect;

/// Messages of a chat in a column. Scripts insert them by increasing indices and fill their objects, which are then
/// measured. Only messages near the view have an object. The scroll view is on the same object.
class XChatComponent : public XView
{
    REGISTERED(XChatComponent)

public:
    /// Object of a chat message, or an unused one for messages with the same template.
    class XChatNode : public ItemRenderer
    {
        REGISTERED(XChatNode)

    public:
        int templateIndex() const { return m_TemplateIdex; }
        RectTransform* rectTransform() const { return transform(); }
        /// First text with sprites and links; null without one.
        EmojiText::XInlineText* hreftext() const;

        using ItemRenderer::SetData;
        void SetData(int templateIndex, SceneObject& object, SceneObject* original);
        /// Shows a message at a vertical position. Without a size, it is laid out again.
        void Active(int index, float y, Vector2 size);
        /// Measures it and places it below the previous message.
        void CalculatePos(Vector3 previousPos, Vector2 previousSize);
        /// Moves it out of view for reuse.
        void Recycle();

    private:
        int m_TemplateIdex = 0;
        Ref<EmojiText::XInlineText> m_hreftext;
        Vector2 m_originSize{100}; ///< of the template
    };

    using ChatViewEvent = Event<XChatNode*>;
    using ChatViewtLua = Event<std::int32_t>;

    /// Adds a message. False when it has to wait for a template to load; it is added then.
    bool InsertItem(std::int32_t templateIndex, std::int32_t insertIndex);
    /// Measures and places a new message. The flag sets whether the view follows new messages from now on.
    void CalculatePos(bool follow, std::int32_t insertIndex);
    /// Scrolls to a message, after all waiting messages were added.
    void ScrollToIndex(std::int32_t insertIndex, float smoothTime);
    /// Position of the message before the given one.
    Vector2 GetItemPositionByIndex(std::int32_t index) const;
    /// Adds waiting messages whose templates are loaded.
    void CheckInsertOrder(std::int32_t templateIndex);
    /// Removes all messages.
    void ClearAll();

    XScrollRect* scrollRect() const;

    /// Raised with each new object, before its first message.
    ChatViewEvent* onCreateRenderer() const { return m_OnCreateRenderer; }
    /// Raised with the id of a message's object, which scripts fill.
    ChatViewtLua* onUpdateRendererLua() const { return m_OnUpdateRendererLua; }
    ChatViewtLua* onRecycleRendererLua() const { return m_OnRecycleRendererLua; } ///< for use by scripts
    /// Raised with the index of a message that exceeded the limit and was removed.
    ChatViewtLua* onRemoveRendererLua() const { return m_OnRemoveRendererLua; }

    void Start() override;
    void ClearEvent() override;
    void OnDestroy() override;

private:
    struct XChatInsertData
    {
        std::int32_t templateIndex;
        std::int32_t insertIndex;
    };
    /// Message.
    struct XChatRecycleData
    {
        std::int32_t templateIndex = 0;
        Vector3 pos{0}; ///< in the content
        Vector2 size{0};
        bool isCalculatePos = false; ///< whether it was measured
        Ref<XChatNode> node;         ///< null while out of view
    };
    using Messages = std::map<std::int32_t, XChatRecycleData>;

    // Templates:
    SceneObject* FindTemplate(std::int32_t index);
    bool LoadTemplate(std::int32_t index);
    void TemplateLoaded(AssetManagement::AssetInternalLoader* loader);
    void StopLoads();

    RectTransform* content() const;
    void Insert(XChatInsertData data);
    void Refit(std::int32_t insertIndex);
    /// Fits the content to the messages, and follows the newest one.
    void FitContent();
    void DropOldest();
    float Stack(Messages::iterator first, float top);
    /// Updates the size from its object. False when it is unchanged.
    bool Measure(XChatRecycleData& message);

    void Scrolled(Vector2 place);
    /// Shows messages near the view and releases the objects of the others.
    void UpdateView();
    void Show(std::int32_t insertIndex);
    void Hide(XChatRecycleData& message);
    Ref<XChatNode> MakeNode(std::int32_t templateIndex);

    Messages m_chatRecycleList;
    std::deque<Messages::iterator> m_order; ///< measured messages by position
    std::vector<std::int32_t> m_shown;      ///< indices of messages with an object
    float contentSizeY = 0;                 ///< total height of the messages
    std::map<std::int32_t, std::deque<Ref<XChatNode>>> m_RecyclePool;
    std::deque<XChatInsertData> m_insertOrder;                     ///< waiting for templates
    bool m_inserting = false;                                      ///< while a script fills a new message
    std::optional<std::pair<std::int32_t, float>> m_waitingScroll; ///< target message and duration in seconds
    bool isScroll = true;

    std::map<std::int32_t, AssetManagement::HeldAsset<SceneObject>> m_templateObjDic;
    std::map<std::int32_t, Ref<AssetManagement::AssetInternalLoader>> m_loaders;

    /// Prefix of the templates' asset names; without one, they are children of the content.
    std::string m_fontName;
    std::int32_t m_limitNum = 0;    ///< maximum number of messages; 0 and below for no limit
    bool m_ScorllToTop = false;     ///< shows new messages at the top of the view
    std::int32_t m_upHide = 200;    ///< distance below the view within which messages keep their objects
    std::int32_t m_lowerHide = 150; ///< distance above the view within which messages keep their objects
    Ref<SceneObject> m_UpArrow;     ///< stored, but not used
    Ref<SceneObject> m_DownArrow;

    Ref<ChatViewEvent> m_OnCreateRenderer = New<ChatViewEvent>();
    Ref<ChatViewtLua> m_OnUpdateRendererLua = New<ChatViewtLua>();
    Ref<ChatViewtLua> m_OnRecycleRendererLua = New<ChatViewtLua>();
    Ref<ChatViewtLua> m_OnRemoveRendererLua = New<ChatViewtLua>();
};

} // namespace XGUI
