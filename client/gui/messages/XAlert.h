#pragma once

#include "client/gui/views/ItemRenderer.h"
#include "client/gui/views/XView.h"
#include "engine/lua/LuaState.h"

#include <deque>

class CanvasGroup;
class GradientEffect;
class Outline;
class Shadow;
class Tween;

namespace XGUI
{

class XImage;
class XImageSequence;
class XTextMesh;

/// A column of short messages. Each rises from its start to where it can be read, and fades; the more are waiting,
/// the faster it goes. Other kinds of columns derive from it and bring in their messages by a `checkShow` of their
/// own.
class XAlert : public XView
{
    REGISTERED(XAlert)

public:
    /// A short message on the screen, with the parts that its template has. Each may be none.
    class AlertRenderer : public ItemRenderer
    {
        REGISTERED(AlertRenderer)

    public:
        Ref<CanvasGroup> canvasGroup; ///< fades it; always there
        Ref<XTextMesh> label;
        Vector2 offset{0}; ///< for scripts alone
        Ref<GradientEffect> effectColor;
        Ref<Outline> outLine;
        Ref<Shadow> shadow;
        Ref<XImage> BackBoder;
        Ref<XImage> Icon;
        Ref<XImageSequence> IconSequence;

        using ItemRenderer::SetData;
        void SetData(SceneObject& object);
        /// With its tweens.
        void Destroy();
    };

    using AlertCloseEventLua = Event<>;
    /// Of the scripts: an item's images as a table with "icon" and "backBoder", by its code.
    using ItemCodeToImage = Callback<LuaTable, std::int32_t>;

    float DelayTime = 1.6f;      ///< seconds for which a message stays after it has appeared
    float Space = 48;            ///< between neighbours
    std::int32_t VisibleNum = 4; ///< points of the column; only counts at its start

    /// With `checkClick`, drops a message that comes soon after another such one. The item's picture stands beside
    /// it, or plays when it is a sequence; 0 for none.
    void ShowAlert(const std::string& context, bool checkClick, std::int32_t itemCode, bool sequence);
    /// Forgets what is waiting, and stands still.
    void StopAnim();

    /// The column is empty and may close.
    AlertCloseEventLua* onCloseFunLua() const { return m_OnCloseFunLua; }
    void OnDestroy() override;

protected:
    void OnCreate() override;
    void Update() override;

    /// Brings in the next message, if there is one and the column has room.
    virtual void checkShow();
    /// An idle item or a new one, on the screen.
    Ref<AlertRenderer> CreateAlertItem();
    /// Takes an item off the screen.
    void Recycle(AlertRenderer* item);
    /// Puts the item at the column's start, and makes the column move and close in time.
    void Begin(AlertRenderer& item);
    /// Lets it appear, stay and fade. The caller says what follows.
    Ref<Tween> Fade(CanvasGroup& group, float fadeIn, float stay, float fadeOut);

    float m_FadeTime = 0.2f;
    float m_FadeOutTime = 0.2f;
    bool m_IsUpdate = false;   ///< the column moves
    bool m_IsAnimLock = false; ///< the newest message is still at the start

private:
    struct AlertData
    {
        std::string content;
        std::int32_t itemCode;
        bool sequence;
    };

    void Fill(const AlertRenderer& item, const AlertData& data) const;
    /// Of the column, from the start up.
    Vector3 point(std::int32_t index) const;
    float speed() const;
    void Rise();

    Ref<SceneObject> m_Template;
    Ref<Transform> m_itemMask; ///< above the items
    std::int32_t m_lastPoint = 0;
    std::int32_t m_StopPos = 2; ///< the point at which the newest message stops
    std::int32_t m_ExitPos = 3; ///< the point at which messages leave
    Vector3 m_StartPos{0};
    Vector3 m_OffsetPos{0};         ///< from one point to the next
    bool m_RecycleDeActive = false; ///< switches idle items off rather than moving them out of sight

    // Units a second, and how many must wait for that.
    float m_FastSpeed = 450, m_MediumSpeed = 300, m_SlowSpeed = 190, m_DefaultSpeed = 130;
    std::int32_t m_FastCount = 21, m_MediumCount = 11, m_SlowCount = 5;

    ItemCodeToImage CodeToImage;
    std::vector<Ref<AlertRenderer>> m_ListItems; ///< on the screen, the oldest first
    std::deque<Ref<AlertRenderer>> m_RecyclePool;
    std::deque<AlertData> m_MsgQueue;
    float m_CurSpeed = 130;
    float appendY = 0;      ///< how far the newest one has just risen
    double m_nextClick = 0; ///< game time from which a message of a click is taken again
    double m_closing = 0;   ///< game time at which the newest message is gone
    Ref<Tween> m_sequence;  ///< of the newest message
    Ref<AlertCloseEventLua> m_OnCloseFunLua = New<AlertCloseEventLua>();
};

} // namespace XGUI
