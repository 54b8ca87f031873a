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

/// Column of short messages that rise and fade, faster when more are waiting, also while the game is paused. Derived
/// classes override `checkShow` to show their own messages.
class XAlert : public XView
{
    REGISTERED(XAlert)

public:
    /// Message on the screen, with the parts of its template. Each may be null.
    class AlertRenderer : public ItemRenderer
    {
        REGISTERED(AlertRenderer)

    public:
        Ref<CanvasGroup> canvasGroup; ///< fades it; never null
        Ref<XTextMesh> label;
        Vector2 offset{0}; ///< for use by scripts
        Ref<GradientEffect> effectColor;
        Ref<Outline> outLine;
        Ref<Shadow> shadow;
        Ref<XImage> BackBoder;
        Ref<XImage> Icon;
        Ref<XImageSequence> IconSequence;

        using ItemRenderer::SetData;
        void SetData(SceneObject& object);
        /// Destroys it with its tweens.
        void Destroy();
    };

    using AlertCloseEventLua = Event<>;
    /// Global function of the scripts: returns a table with the images "icon" and "backBoder" for an item code.
    using ItemCodeToImage = Callback<LuaTable, std::int32_t>;

    float DelayTime = 1.6f;      ///< seconds that a message stays visible
    float Space = 48;            ///< distance between messages
    std::int32_t VisibleNum = 4; ///< number of positions in the column; only read at the start

    /// Adds a message. With `checkClick`, ignores messages that follow the last one too soon. The image of the item
    /// is shown next to it, animated for a sequence; 0 for no image.
    void ShowAlert(const std::string& context, bool checkClick, std::int32_t itemCode, bool sequence);
    /// Removes all waiting messages and stops the movement.
    void StopAnim();

    /// Raised when the column is empty and can be closed.
    AlertCloseEventLua* onCloseFunLua() const { return m_OnCloseFunLua; }
    void OnDestroy() override;

protected:
    void OnCreate() override;
    void Update() override;

    /// Shows the next message if there is space.
    virtual void checkShow();
    /// Takes an unused item, or creates one.
    Ref<AlertRenderer> CreateAlertItem();
    /// Removes an item from the screen.
    void Recycle(AlertRenderer* item);
    /// Places the item at the start of the column, and starts the movement.
    void Begin(AlertRenderer& item);
    /// Fades it in and out again. The caller sets the completion.
    Ref<Tween> Fade(CanvasGroup& group, float fadeIn, float stay, float fadeOut);

    float m_FadeTime = 0.2f;
    float m_FadeOutTime = 0.2f;
    bool m_IsUpdate = false;   ///< whether the column is moving
    bool m_IsAnimLock = false; ///< whether the newest message is still at the start

private:
    struct AlertData
    {
        std::string content;
        std::int32_t itemCode;
        bool sequence;
    };

    void Fill(const AlertRenderer& item, const AlertData& data);
    /// Position in the column, counted from the start.
    Vector3 point(std::int32_t index) const;
    float speed() const;
    void Rise();

    Ref<SceneObject> m_Template;
    Ref<Transform> m_itemMask; ///< drawn above the items
    std::int32_t m_lastPoint = 0;
    std::int32_t m_StopPos = 2; ///< position at which the newest message stops
    std::int32_t m_ExitPos = 3; ///< position at which messages disappear
    Vector3 m_StartPos{0};
    Vector3 m_OffsetPos{0};         ///< distance between two positions
    bool m_RecycleDeActive = false; ///< deactivates unused items instead of moving them out of view

    // In units per second, with the number of waiting messages from which they apply.
    float m_FastSpeed = 450, m_MediumSpeed = 300, m_SlowSpeed = 190, m_DefaultSpeed = 130;
    std::int32_t m_FastCount = 21, m_MediumCount = 11, m_SlowCount = 5;

    ItemCodeToImage CodeToImage;
    std::vector<Ref<AlertRenderer>> m_ListItems; ///< visible, oldest first
    std::deque<Ref<AlertRenderer>> m_RecyclePool;
    std::deque<AlertData> m_MsgQueue;
    float m_CurSpeed = 130;
    float appendY = 0;      ///< last step of the newest message
    double m_nextClick = 0; ///< unscaled time from which `checkClick` accepts messages again
    double m_closing = 0;   ///< unscaled time at which the newest message has disappeared
    Ref<Tween> m_sequence;  ///< animation of the newest message
    Ref<AlertCloseEventLua> m_OnCloseFunLua = New<AlertCloseEventLua>();
};

} // namespace XGUI
