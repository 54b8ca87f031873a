/*
 * Shows a number within a range as fill amount, mask size and label text. The value gets there in
 * three ways: setValue at once, runProgress through a tween, and startProgress by a fixed step in
 * each Update. A tween feeds its numbers back through setValue, and m_isStepping tells those
 * calls, and calls from callbacks, from outside ones that end the run. When a tween completes,
 * EndRun starts the next entry of waitList.
 */
#include "client/gui/controls/XProgress.h"

#include "client/gui/texts/XTextMesh.h"
#include "engine/io/Text.h"
#include "engine/objects/Register.h"
#include "engine/ui/Image.h"

using namespace XGUI;

REGISTER_ENUM(ProgressLabStyle)
{
    c.Value("Normal", ProgressLabStyle::Normal);
    c.Value("Value", ProgressLabStyle::Value);
}

REGISTER_ENUM(XGUI::Direction)
{
    c.Value("HORIZONTAL", XGUI::Direction::HORIZONTAL);
    c.Value("VERTICAL", XGUI::Direction::VERTICAL);
}

REGISTER(XProgress, Component)
{
    c.Field<&XProgress::maxValue>("maxValue");
    c.Field<&XProgress::minValue>("minValue");
    c.Field<&XProgress::value>("value", Marks::Content);
    c.Field<&XProgress::label>("label");
    c.Field<&XProgress::processImg>("processImg");
    c.Field<&XProgress::MaskRect>("m_MaskRect", "MaskRect");
    c.Field<&XProgress::EaseType>("EaseType");
    c.Field<&XProgress::style>("style");
    c.Field<&XProgress::direction>("direction");
    c.Property<[](XProgress& bar) { return RectTransform::Of(bar.transform()); }>("Rect");
    c.Callback<&XProgress::onProgress>("onProgress");
    c.Callback<&XProgress::onProgressEnd>("onProgressEnd");
    c.Operation<&XProgress::setValue>("setValue");
    c.Operation<&XProgress::getValue>("getValue");
    c.Operation<&XProgress::getPercentage>("getPercentage");
    c.Operation<&XProgress::runProgress>("runProgress");
    c.Operation<&XProgress::runProgress2>("runProgress2");
    c.Operation<&XProgress::StopAnim>("StopAnim");
    c.Operation<&XProgress::startProgress>("startProgress");
}

float XProgress::ShareOf(float number) const
{
    // An empty range gives 0 instead of a division by zero. With a range from 10 to 30, 15 gives 5
    // / 20 = 0.25.
    const float range = maxValue - minValue;
    return range != 0 ? (number - minValue) / range : 0;
}

void XProgress::setValue(float newValue)
{
    if (!m_isStepping)
    {
        StopAnim();
        waitList.clear();
        isStartProgress = false;
    }
    value = std::max(std::min(newValue, maxValue), minValue);
    const float share = getPercentage();
    ShowShare(share);
    if (MaskRect)
        MaskRect->sceneObject()->SetActive(value != minValue);
    WriteLabel(maxValue != 0 ? value / maxValue : 0, "0.00");
}

void XProgress::ShowShare(float share)
{
    if (processImg)
        processImg->setFillAmount(share);
    const RectTransform* bar = RectTransform::Of(transform());
    if (!bar || !MaskRect)
        return;
    Vector2 size = bar->size();
    // Remembered so that Update can tell when the bar was resized and set the mask again.
    m_barSize = size;
    // The comparison serves as index, 0 for width and 1 for height. A horizontal bar 200 wide with
    // a share of 0.25 gets a mask 50 wide.
    size[direction == Direction::VERTICAL] *= Clamp01(share); // the last step may exceed the end
    MaskRect->setSize(size);
}

void XProgress::WriteLabel(float share, std::string_view form)
{
    if (label)
        label->setText(style == ProgressLabStyle::Value
                           ? Format("{0:0.#######}/{1:0.#######}", value, maxValue)
                           : ToText(share * 100, form) + "%");
}

void XProgress::runProgress(float target, float duration)
{
    if (isBeyondRange(target))
        return;
    // Ends the tween but keeps waitList, so waiting runs still follow the new one.
    StopAnim();
    m_Tween = Tweens::Number(
        this, [this] { return value; },
        [this](double number)
        {
            // Without the flag setValue would take this for an outside call, kill the tween and
            // drop the waiting runs. Call clears it again.
            m_isStepping = true;
            setValue(static_cast<float>(std::floor(number)));
            Call(onProgress);
        },
        target, duration);
    m_Tween->ease = EaseType;
    m_Tween->onComplete = {this, &XProgress::EndRun};
}

void XProgress::Call(const Action<>& callback)
{
    m_isStepping = true;
    callback.Raise();
    m_isStepping = false;
}

void XProgress::EndRun()
{
    // Raised before waitList is read, so a run that the callback queues there is taken up as well.
    Call(onProgressEnd);
    if (waitList.empty())
        return;
    auto [target, duration] = waitList.front();
    waitList.pop_front();
    runProgress(target, duration);
}

void XProgress::runProgress2(float target, float duration)
{
    if (m_Tween && m_Tween->running())
        waitList.emplace_back(target, duration);
    else
        runProgress(target, duration);
}

void XProgress::StopAnim()
{
    if (m_Tween)
        m_Tween->Kill();
}

void XProgress::startProgress(float target, float step)
{
    if (isBeyondRange(target))
        return;
    if (MaskRect)
        MaskRect->sceneObject()->SetActive(true); // an empty bar hides it
    arrivePercentage = ShareOf(target);
    startProgressStep = step;
    isStartProgress = true;
}

void XProgress::Update()
{
    // A layout or another screen may have changed the bar since its value was set.
    const RectTransform* bar = RectTransform::Of(transform());
    if (m_barSize && bar && bar->size() != *m_barSize)
        ShowShare(getPercentage());
    if (!isStartProgress)
        return;
    value += startProgressStep;
    const float share = getPercentage();
    ShowShare(share);
    WriteLabel(share, "0.0");
    PlaceMarker();
    // A negative step runs until the share has come down to the target's, others until it has come
    // up to it. This is decided before the callback, so that a startProgress called there stays in
    // effect.
    isStartProgress = startProgressStep < 0 ? share > arrivePercentage : share < arrivePercentage;
    Call(isStartProgress ? onProgress : onProgressEnd);
}

void XProgress::OnDestroy()
{
    StopAnim();
    onProgress = nullptr;
    onProgressEnd = nullptr;
}
