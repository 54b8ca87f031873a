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

/// The messages of a chat, one below the other. Scripts insert them by running numbers and fill each one's object;
/// it is measured then, and has an object only while it is near the view. The scroll view is on the same object.
class XChatComponent : public XView
{
    REGISTERED(XChatComponent)

public:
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

    using ChatViewEvent = Event<XChatNode*>;
    using ChatViewtLua = Event<std::int32_t>;

    /// Adds a message. False while its template or another one loads: then it comes once they are there.
    bool InsertItem(std::int32_t templateIndex, std::int32_t insertIndex);
    /// Gives a message that is not measured yet its size and place. The flag says whether the view follows new
    /// messages from now on.
    void CalculatePos(bool follow, std::int32_t insertIndex);
    /// Once all messages are there that wait for their templates.
    void ScrollToIndex(std::int32_t insertIndex, float smoothTime);
    /// Where the message before that one begins.
    Vector2 GetItemPositionByIndex(std::int32_t index) const;
    /// Adds those that had to wait, unless they still have to.
    void CheckInsertOrder(std::int32_t templateIndex);
    /// Forgets all messages.
    void ClearAll();

    XScrollRect* scrollRect() const;

    ChatViewEvent* onCreateRenderer() const { return m_OnCreateRenderer; }
    /// Fill a message; with its object's id.
    ChatViewtLua* onUpdateRendererLua() const { return m_OnUpdateRendererLua; }
    ChatViewtLua* onRecycleRendererLua() const { return m_OnRecycleRendererLua; } ///< for scripts' own use
    /// The limit has dropped a message; with its number.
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
    /// A message.
    struct XChatRecycleData
    {
        std::int32_t templateIndex = 0;
        Vector3 pos{0}; ///< in the content
        Vector2 size{0};
        bool isCalculatePos = false; ///< measured
        Ref<XChatNode> node;         ///< none while it is out of sight
    };
    using Messages = std::map<std::int32_t, XChatRecycleData>;

    // Templates.
    SceneObject* FindTemplate(std::int32_t index);
    bool LoadTemplate(std::int32_t index);
    void TemplateLoaded(AssetManagement::AssetInternalLoader* loader);
    void StopLoads();

    RectTransform* content() const;
    void Insert(XChatInsertData data);
    void DropOldest();
    float Stack(Messages::iterator first, float top);
    /// Takes over how large its object is now. False when it is as before.
    bool Measure(XChatRecycleData& message);

    void Scrolled(Vector2 place);
    /// Gives objects to the messages near the view, and takes those of the others.
    void UpdateView();
    void Show(std::int32_t insertIndex);
    void Hide(XChatRecycleData& message);
    Ref<XChatNode> MakeNode(std::int32_t templateIndex);

    Messages m_chatRecycleList;
    std::deque<Messages::iterator> m_order; ///< those that are measured, to search by place
    std::vector<std::int32_t> m_shown;      ///< numbers of those with an object
    float contentSizeY = 0;                 ///< of all messages together
    std::map<std::int32_t, std::deque<Ref<XChatNode>>> m_RecyclePool;
    std::deque<XChatInsertData> m_insertOrder;                     ///< that wait
    bool m_inserting = false;                                      ///< a script fills a new message
    std::optional<std::pair<std::int32_t, float>> m_waitingScroll; ///< to a message, in so many seconds
    bool isScroll = true;

    std::map<std::int32_t, AssetManagement::HeldAsset<SceneObject>> m_templateObjDic;
    std::map<std::int32_t, Ref<AssetManagement::AssetInternalLoader>> m_loaders;

    std::string m_fontName;      ///< begins the templates' asset names; else they are the content's children
    std::int32_t m_limitNum = 0; ///< above 0, the most messages that are kept
    bool m_ScorllToTop = false;  ///< new messages show at the top
    std::int32_t m_upHide = 200; ///< how far below the view messages keep their objects
    std::int32_t m_lowerHide = 150; ///< how far above the view messages keep their objects
    Ref<SceneObject> m_UpArrow;     ///< content may have one; nothing shows it
    Ref<SceneObject> m_DownArrow;

    Ref<ChatViewEvent> m_OnCreateRenderer = New<ChatViewEvent>();
    Ref<ChatViewtLua> m_OnUpdateRendererLua = New<ChatViewtLua>();
    Ref<ChatViewtLua> m_OnRecycleRendererLua = New<ChatViewtLua>();
    Ref<ChatViewtLua> m_OnRemoveRendererLua = New<ChatViewtLua>();
};

} // namespace XGUI
