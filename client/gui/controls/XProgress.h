#pragma once

#include "engine/tweening/Tweens.h"
#include "engine/ui/RectTransform.h"

class Image;

namespace XGUI
{

class XTextMesh;

enum class ProgressLabStyle : std::int32_t
{
    Normal = 0, ///< a percentage
    Value = 1   ///< the value and the highest one
};

enum class Direction : std::int32_t
{
    HORIZONTAL = 0,
    VERTICAL = 1
};

/// A bar that shows a value at once, runs to it, or steps towards it frame by frame.
class XProgress : public Component
{
    REGISTERED(XProgress)

public:
    float maxValue = 0;
    float minValue = 0;
    Ref<XTextMesh> label;
    Ref<Image> processImg;       ///< filled by the share
    Ref<RectTransform> MaskRect; ///< as long or high as the share
    Ease EaseType = Ease::Unset;
    ProgressLabStyle style = ProgressLabStyle::Normal;
    Direction direction = Direction::HORIZONTAL; ///< in which the mask grows

    Action<> onProgress;    ///< each new value on the way
    Action<> onProgressEnd; ///< a run is over

    virtual void setValue(float newValue);
    float getValue() const { return value; }
    /// From 0 for the lowest value to 1.
    float getPercentage() const { return ShareOf(value); }

    /// Through whole numbers, in so many seconds. Replaces a run under way.
    void runProgress(float target, float duration);
    /// The same after all runs asked for before.
    void runProgress2(float target, float duration);
    void StopAnim();
    /// Adds the step in each frame until the target is reached.
    void startProgress(float target, float step);

protected:
    void Update() override;
    void OnDestroy() override;
    /// For bars that have one, at the end of what is filled.
    virtual void PlaceMarker() {}

    float value = 0;

private:
    bool isBeyondRange(float target) const { return target <= minValue && target >= maxValue; }
    float ShareOf(float number) const;
    /// On the picture and the mask.
    void ShowShare(float share);
    void WriteLabel(float share, std::string_view form);
    void EndRun();

    std::optional<Vector2> m_barSize; ///< that the mask goes by
    Ref<Tween> m_Tween;
    std::deque<std::pair<float, float>> waitList; ///< target and duration
    bool isStartProgress = false;                 ///< counts up in steps
    float arrivePercentage = 0;
    float startProgressStep = 0;
};

} // namespace XGUI

ENUMERATION(XGUI::ProgressLabStyle)
ENUMERATION(XGUI::Direction)
