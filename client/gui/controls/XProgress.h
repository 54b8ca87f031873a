#pragma once

#include "engine/tweening/Tweens.h"
#include "engine/ui/RectTransform.h"

class Image;

namespace XGUI
{

class XTextMesh;

enum class ProgressLabStyle : std::int32_t
{
    Normal = 0, ///< percentage
    Value = 1   ///< value and maximum
};

enum class Direction : std::int32_t
{
    HORIZONTAL = 0,
    VERTICAL = 1
};

/// Progress bar that shows a value at once, runs to it, or changes step by step.
class XProgress : public Component
{
    REGISTERED(XProgress)

public:
    float maxValue = 0;
    float minValue = 0;
    Ref<XTextMesh> label;
    Ref<Image> processImg;       ///< its fill amount shows the value
    Ref<RectTransform> MaskRect; ///< its width or height shows the value
    Ease EaseType = Ease::Unset;
    ProgressLabStyle style = ProgressLabStyle::Normal;
    Direction direction = Direction::HORIZONTAL; ///< in which the mask grows

    Action<> onProgress;    ///< raised for each new value while running
    Action<> onProgressEnd; ///< raised at the end of a run

    /// Shows a value at once. Ends the current run and what waits behind it, unless a callback of the bar calls it.
    virtual void setValue(float newValue);
    float getValue() const { return value; }
    /// Fraction of the range from `minValue` to `maxValue`, from 0 to 1.
    float getPercentage() const { return ShareOf(value); }

    /// Runs to a value through all integers, within a duration in seconds. Replaces the current run.
    void runProgress(float target, float duration);
    /// Like `runProgress`, but waits for the runs before it.
    void runProgress2(float target, float duration);
    void StopAnim();
    /// Adds `step` in each frame until the target is reached.
    void startProgress(float target, float step);

protected:
    void Update() override;
    void OnDestroy() override;
    /// Moves the marker at the end of the filled part, for bars that have one.
    virtual void PlaceMarker() {}

    float value = 0;

private:
    bool isBeyondRange(float target) const { return target <= minValue && target >= maxValue; }
    float ShareOf(float number) const;
    /// Updates image and mask.
    void ShowShare(float share);
    void WriteLabel(float share, std::string_view form);
    void Call(const Action<>& callback);
    void EndRun();

    std::optional<Vector2> m_barSize; ///< size of the bar that the mask was set for
    Ref<Tween> m_Tween;
    std::deque<std::pair<float, float>> waitList; ///< target and duration
    bool m_isStepping = false;                    ///< a run sets the value, or calls back
    bool isStartProgress = false;                 ///< changes step by step
    float arrivePercentage = 0;
    float startProgressStep = 0;
};

} // namespace XGUI

ENUMERATION(XGUI::ProgressLabStyle)
ENUMERATION(XGUI::Direction)
