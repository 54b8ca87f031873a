#pragma once

#include "engine/tweening/Tweens.h"
#include "engine/ui/Image.h"

namespace XGUI
{

class XTextMesh;

/// A bar for values that grow in steps and may fill it several times.
class XProgressSize : public Component
{
    REGISTERED(XProgressSize)

public:
    enum class ProgressType : std::int32_t
    {
        Simple = 0, ///< the image is as long as the share
        Filled = 1  ///< the image is filled by the share
    };
    enum class PlayType : std::int32_t
    {
        NONE = 0,            ///< at once
        WAIT_PRE_FINISH = 1, ///< one after another
        COVER = 2,           ///< the newest at once, in place of all others
        OVERFLOW = 3         ///< as `NONE`
    };
    enum class Direction : std::int32_t
    {
        HORIZONTAL = 0,
        VERTICAL = 1,
        REDAIL360 = 2
    };
    enum class LabeStyle : std::int32_t
    {
        Normal = 0, ///< a percentage
        Value = 1
    };

    Ref<Image> progress_img;
    Ref<Image> bg_img;
    Ref<Image> eff_img; ///< a marker at the end of what is filled
    Ref<XTextMesh> label;
    std::int32_t interval = 0; ///< by which the full bar is smaller than this rectangle
    ProgressType m_progressType = ProgressType::Simple;
    PlayType m_playType = PlayType::WAIT_PRE_FINISH;
    Ease m_easeType = Ease::Linear;
    Direction driction = Direction::HORIZONTAL;
    LabeStyle labeStyle = LabeStyle::Value;
    bool useDoFill = false;      ///< content sets it; nothing reads it
    bool showMaxText = true;     ///< writes "MAX" when it is full
    bool FloorTween = true;      ///< shows whole numbers on the way
    bool RoundTween = true;      ///< else numbers with one place
    bool insepect = true;        ///< a target that repeats the last one is ignored
    bool isLocalPosition = true; ///< how the marker is moved; else by its anchored position

    Action<> onProgress;     ///< each step on the way
    Action<> onProgressEnd;  ///< a target that asked for it is reached, and another one follows
    Action<> onProgressDone; ///< the last one is reached

    void SetValue(float target, float maximum, float duration = 0, bool isAction = false);
    /// Shows it at once.
    void InitValue(float target, float maximum);
    float curVal() const { return m_curVal; }
    float maxVal() const { return m_maxVal; }

    /// A form for the label, with {0} for the value and {1} for the highest one.
    void SetText(std::string format) { labStr = std::move(format); }
    void RefreshText();
    void DrawUI();
    void StopAnim(); ///< what waits goes on waiting
    void CleanWait() { waitList.clear(); }
    /// Never in exponent form.
    static std::string ConvertFloatValue(float number);

protected:
    void OnCreate() override;
    void Update() override;
    void OnDestroy() override;

private:
    struct ProgressRenderer
    {
        float target = 0, maximum = 0, duration = 0;
        bool isAction = false; ///< calls `onProgressEnd`
    };

    void InitUI();
    /// The bar goes with its object, which may get its size later, or another one. Tells whether it has.
    bool Measure();
    void runProgress();
    bool isProRun() const { return m_Tween && m_Tween->running(); }
    void Show(double number);
    void EndRun();
    void PlaceMarker(float share);

    float m_curVal = 0;
    float m_maxValue = 100;           ///< of the run
    float m_value = 0;                ///< its target
    float m_tarVal = 0, m_maxVal = 0; ///< as last asked for
    std::string labStr;

    std::deque<ProgressRenderer> waitList;
    ProgressRenderer m_running;
    Ref<Tween> m_Tween;
    bool validDraw = false; ///< something was queued in this frame

    Ref<RectTransform> imgRect;
    Vector2 osizeDelta{0}; ///< of the full bar
    Vector2 effectPos{0};  ///< of the marker there
};

} // namespace XGUI

ENUMERATION(XGUI::XProgressSize::ProgressType)
ENUMERATION(XGUI::XProgressSize::PlayType)
ENUMERATION(XGUI::XProgressSize::Direction)
ENUMERATION(XGUI::XProgressSize::LabeStyle)
