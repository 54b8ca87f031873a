#pragma once

#include "engine/tweening/Tweens.h"
#include "engine/ui/Image.h"

namespace XGUI
{

class XTextMesh;

/// Progress bar for values that grow in steps and may fill it several times.
class XProgressSize : public Component
{
    REGISTERED(XProgressSize)

public:
    enum class ProgressType : std::int32_t
    {
        Simple = 0, ///< the image's size shows the value
        Filled = 1  ///< the image's fill amount shows the value
    };
    enum class PlayType : std::int32_t
    {
        NONE = 0,            ///< immediate
        WAIT_PRE_FINISH = 1, ///< one after another
        COVER = 2,           ///< replaces the current and all waiting ones
        OVERFLOW = 3         ///< like `NONE`
    };
    enum class Direction : std::int32_t
    {
        HORIZONTAL = 0,
        VERTICAL = 1,
        REDAIL360 = 2
    };
    enum class LabeStyle : std::int32_t
    {
        Normal = 0, ///< percentage
        Value = 1
    };

    Ref<Image> progress_img;
    Ref<Image> bg_img;  ///< stretched over its parent
    Ref<Image> eff_img; ///< marker at the end of the filled part
    Ref<XTextMesh> label;
    std::int32_t interval = 0; ///< by which the full bar is smaller than its rectangle
    ProgressType m_progressType = ProgressType::Simple;
    PlayType m_playType = PlayType::WAIT_PRE_FINISH;
    Ease m_easeType = Ease::Linear;
    Direction driction = Direction::HORIZONTAL;
    LabeStyle labeStyle = LabeStyle::Value;
    bool useDoFill = false;      ///< stored, but not used
    bool showMaxText = true;     ///< shows "MAX" when it is full
    bool FloorTween = true;      ///< shows integers while running
    bool RoundTween = true;      ///< shows integers, otherwise one decimal place
    bool insepect = true;        ///< ignores a target that repeats the last one, unless that was interrupted
    bool isLocalPosition = true; ///< moves the marker by its local position, otherwise by its anchored one

    Action<> onProgress;     ///< raised for each step of a run
    Action<> onProgressEnd;  ///< raised when a run with `isAction` ends and another one follows
    Action<> onProgressDone; ///< raised when the last run ends

    /// Runs to a value within a duration in seconds. With `isAction`, `onProgressEnd` is raised at its end.
    void SetValue(float target, float maximum, float duration = 0, bool isAction = false);
    /// Shows a value at once. Ends the current run and the waiting ones, unless one of the callbacks above calls it.
    void InitValue(float target, float maximum);
    float curVal() const { return m_curVal; }
    float maxVal() const { return m_maxVal; }

    /// Sets the label's format, with {0} for the value and {1} for the maximum.
    void SetText(std::string format) { labStr = std::move(format); }
    void RefreshText();
    void DrawUI();
    void StopAnim(); ///< waiting runs are kept
    /// Removes the waiting runs.
    void CleanWait();
    /// Formats a number, never with an exponent.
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
    /// Updates the size of the full bar from its rectangle. False while that has no size.
    bool Measure();
    void ShowAtOnce(float target, float maximum);
    void Call(const Action<>& callback);
    void runProgress();
    void EndRuns();
    bool isProRun() const { return m_Tween && m_Tween->running(); }
    void Show(double number);
    void EndRun();
    void ShowShare();
    void PlaceMarker();

    float m_curVal = 0;
    float m_share = 0;                ///< filled part, which stays full at the end of a run
    float m_maxValue = 100;           ///< of the current run
    float m_value = 0;                ///< target of the current run
    float m_tarVal = 0, m_maxVal = 0; ///< as last requested
    std::string labStr;

    std::deque<ProgressRenderer> waitList;
    ProgressRenderer m_running;
    Ref<Tween> m_Tween;
    bool validDraw = false;       ///< a run was added in this frame
    bool m_isCalling = false;     ///< one of the callbacks runs
    bool m_isInterrupted = false; ///< the last request may not have been carried out to its end

    Ref<RectTransform> imgRect;
    Vector2 osizeDelta{0}; ///< of the full bar
    Vector2 effectPos{0};  ///< position of the marker on the full bar, where content has it
    bool m_knowsEffectPos = false;
};

} // namespace XGUI

ENUMERATION(XGUI::XProgressSize::ProgressType)
ENUMERATION(XGUI::XProgressSize::PlayType)
ENUMERATION(XGUI::XProgressSize::Direction)
ENUMERATION(XGUI::XProgressSize::LabeStyle)
