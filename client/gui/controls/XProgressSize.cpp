/*
 * Shows a value out of a maximum as a bar, a marker and a label, either at once or by tweened
 * runs. SetValue clamps a request and, for the play types that animate, puts it in waitList; the
 * next Update starts the first run when none is active. Each tween number goes through Show to
 * DrawUI and onProgress, and EndRun then starts the next waiting run or raises onProgressDone. The
 * target is in m_value and m_maxValue, while m_curVal holds the number drawn. A set
 * m_isInterrupted makes SetValue accept a repeated request.
 */
#include "client/gui/controls/XProgressSize.h"

#include "client/gui/texts/XTextMesh.h"
#include "engine/io/Text.h"
#include "engine/objects/Register.h"

#include <charconv>

using namespace XGUI;

REGISTER_ENUM(XProgressSize::ProgressType)
{
    c.Value("Simple", XProgressSize::ProgressType::Simple);
    c.Value("Filled", XProgressSize::ProgressType::Filled);
}

REGISTER_ENUM(XProgressSize::PlayType)
{
    c.Value("NONE", XProgressSize::PlayType::NONE);
    c.Value("WAIT_PRE_FINISH", XProgressSize::PlayType::WAIT_PRE_FINISH);
    c.Value("COVER", XProgressSize::PlayType::COVER);
    c.Value("OVERFLOW", XProgressSize::PlayType::OVERFLOW);
}

REGISTER_ENUM(XProgressSize::Direction)
{
    c.Value("HORIZONTAL", XProgressSize::Direction::HORIZONTAL);
    c.Value("VERTICAL", XProgressSize::Direction::VERTICAL);
    c.Value("REDAIL360", XProgressSize::Direction::REDAIL360);
}

REGISTER_ENUM(XProgressSize::LabeStyle)
{
    c.Value("Normal", XProgressSize::LabeStyle::Normal);
    c.Value("Value", XProgressSize::LabeStyle::Value);
}

REGISTER(XProgressSize, Component)
{
    c.Field<&XProgressSize::progress_img>("progress_img");
    c.Field<&XProgressSize::bg_img>("bg_img");
    c.Field<&XProgressSize::eff_img>("eff_img");
    c.Field<&XProgressSize::label>("label");
    c.Field<&XProgressSize::interval>("interval");
    c.Field<&XProgressSize::m_progressType>("m_progressType");
    c.Field<&XProgressSize::useDoFill>("useDoFill");
    c.Field<&XProgressSize::m_playType>("m_playType");
    c.Field<&XProgressSize::m_easeType>("m_easeType");
    c.Field<&XProgressSize::driction>("driction");
    c.Field<&XProgressSize::labeStyle>("labeStyle");
    c.Field<&XProgressSize::showMaxText>("showMaxText");
    c.Field<&XProgressSize::FloorTween>("FloorTween");
    c.Field<&XProgressSize::RoundTween>("RoundTween");
    c.Field<&XProgressSize::insepect>("insepect");
    c.Field<&XProgressSize::isLocalPosition>("isLocalPosition");
    c.Field<&XProgressSize::m_value>("m_value", Marks::Content);
    c.Field<&XProgressSize::m_maxValue>("m_maxValue", Marks::Content);
    // The original has moved its marker.
    c.Field<&XProgressSize::effectPos>("effectPos", Marks::Content);
    c.Field<&XProgressSize::m_knowsEffectPos>("knowsEffectPos", Marks::Content);
    c.Callback<&XProgressSize::onProgress>("onProgress");
    c.Callback<&XProgressSize::onProgressEnd>("onProgressEnd");
    c.Callback<&XProgressSize::onProgressDone>("onProgressDone");
    c.Property<&XProgressSize::curVal>("curVal");
    c.Property<&XProgressSize::maxVal>("maxVal");
    c.Operation<&XProgressSize::SetValue>("SetValue", {0.0, false});
    c.Operation<&XProgressSize::InitValue>("InitValue");
    c.Operation<&XProgressSize::SetText>("SetText");
    c.Operation<&XProgressSize::RefreshText>("RefreshText");
    c.Operation<&XProgressSize::DrawUI>("DrawUI");
    c.Operation<&XProgressSize::StopAnim>("StopAnim");
    c.Operation<&XProgressSize::CleanWait>("CleanWait");
    c.Operation<[](XProgressSize&, float number) { return ConvertFloatValue(number); }>("ConvertFloatValue");
}

void XProgressSize::OnCreate()
{
    ShowAtOnce(m_value, m_maxValue);
}

void XProgressSize::InitUI()
{
    // A set imgRect doubles as the mark that this was done. Until the parts are there the call has
    // no effect, and DrawUI repeats it.
    if (imgRect || !RectTransform::Of(transform()) || !progress_img)
        return;
    imgRect = progress_img->rectTransform();
    constexpr Vector2 c_upperLeft{0, 1};
    // With anchors and pivot in the upper left corner, a change of size moves the right or lower
    // edge and leaves the start in place.
    if (progress_img->type() != Image::Type::Filled)
    {
        imgRect->setAnchorMin(c_upperLeft);
        imgRect->setAnchorMax(c_upperLeft);
        imgRect->setPivot(c_upperLeft);
    }
    else if (driction == Direction::REDAIL360)
        progress_img->setFillMethod(Image::FillMethod::Radial360);
    else
        progress_img->setFillMethod(driction == Direction::VERTICAL ? Image::FillMethod::Vertical
                                                                    : Image::FillMethod::Horizontal);
    if (bg_img)
    {
        RectTransform& background = *bg_img->rectTransform();
        background.setAnchorMin({0, 0});
        background.setAnchorMax({1, 1});
        background.setSizeDelta({0, 0});
        background.setPivot(c_upperLeft);
    }
}

bool XProgressSize::Measure()
{
    const RectTransform* content = imgRect ? RectTransform::Of(transform()) : nullptr;
    // The interval is taken off both axes: a bar of 200 by 20 with an interval of 4 measures 196
    // by 16. Before InitUI has found the parts the old size stands, so no change is reported.
    const Vector2 size = content ? content->size() - static_cast<float>(interval) : osizeDelta;
    if (size == std::exchange(osizeDelta, size))
        return false;
    const int axis = driction == Direction::VERTICAL;
    if (progress_img && progress_img->type() == Image::Type::Filled && driction != Direction::REDAIL360)
        imgRect->SetSizeWithCurrentAnchors(axis, size[axis]);
    return true;
}

void XProgressSize::InitValue(float target, float maximum)
{
    // A callback of a run may call this without ending the runs.
    if (!m_isCalling)
        EndRuns();
    m_isInterrupted = true;
    ShowAtOnce(target, maximum);
}

void XProgressSize::ShowAtOnce(float target, float maximum)
{
    // A maximum of 0 or less becomes 1 so that the share can be divided by it, and the value is
    // then 0: 5 of 0 is drawn as 0 of 1, and 12 of 10 as 10 of 10.
    m_maxValue = maximum > 0 ? maximum : 1;
    m_value = m_curVal = std::clamp(target, 0.0f, std::max(maximum, 0.0f));
    DrawUI();
}

void XProgressSize::SetValue(float target, float maximum, float duration, bool isAction)
{
    // Compares the numbers as they were passed, before clamping, which is why they are stored
    // apart from m_value and m_maxValue.
    if (insepect && !m_isInterrupted && target == m_tarVal && maximum == m_maxVal)
        return;
    m_tarVal = target;
    m_maxVal = maximum;
    m_isInterrupted = false;
    target = std::clamp(target, 0.0f, std::max(maximum, 0.0f));
    if (maximum <= 0)
        maximum = 1;

    const bool waits = m_playType == PlayType::WAIT_PRE_FINISH;
    if (!waits && m_playType != PlayType::COVER)
        return ShowAtOnce(target, maximum);
    // COVER drops what is running and waiting; WAIT_PRE_FINISH does so only for a duration of 0,
    // which is shown at once.
    if (!waits || duration == 0)
        EndRuns();
    if (waits && duration == 0)
    {
        validDraw = false;
        return ShowAtOnce(target, maximum);
    }
    auto isSame = [&](const ProgressRenderer& one) { return one.target == target && one.maximum == maximum; };
    if (std::any_of(waitList.begin(), waitList.end(), isSame))
        return;
    // Started by the next Update rather than here, so a COVER request made earlier in the same
    // frame is replaced before it begins.
    waitList.push_back({target, maximum, duration, isAction});
    validDraw = true;
}

void XProgressSize::Update()
{
    if (Measure())
        ShowShare();
    // The current run continues with the waiting ones.
    if (std::exchange(validDraw, false) && !isProRun())
        runProgress();
}

void XProgressSize::runProgress()
{
    if (waitList.empty())
        return;
    // Kept as a copy, since the entry leaves the list and EndRun still needs its isAction.
    m_running = waitList.front();
    waitList.pop_front();
    m_value = m_running.target;
    m_maxValue = m_running.maximum;
    m_Tween = Tweens::Number(
        this, [this] { return m_curVal; }, {this, &XProgressSize::Show}, m_value, m_running.duration);
    m_Tween->ease = m_easeType;
    m_Tween->onComplete = {this, &XProgressSize::EndRun};
}

void XProgressSize::Show(double number)
{
    // FloorTween wins if both are set. 2.37 becomes 2 with it and 2.4 with RoundTween.
    if (FloorTween)
        number = std::floor(number);
    else if (RoundTween)
        number = std::nearbyint(number * 10) / 10; // halves to even
    m_curVal = static_cast<float>(number);
    DrawUI();
    Call(onProgress);
}

void XProgressSize::Call(const Action<>& callback)
{
    m_isCalling = true;
    callback.Raise();
    m_isCalling = false;
}

void XProgressSize::EndRun()
{
    if (m_curVal == m_maxValue)
        m_curVal = 0; // the next target begins with an empty bar
    if (!waitList.empty() && m_running.isAction)
        Call(onProgressEnd);
    // Asked again, because the callback may have emptied the list through CleanWait.
    if (!waitList.empty())
        return runProgress();
    Call(onProgressDone);
}

void XProgressSize::DrawUI()
{
    InitUI(); // scripts may set the parts later
    Measure();
    m_share = m_curVal / m_maxValue;
    ShowShare();
    RefreshText();
}

void XProgressSize::ShowShare()
{
    if (m_progressType == ProgressType::Filled)
    {
        if (progress_img)
            progress_img->setFillAmount(m_share);
        PlaceMarker();
    }
    else if (imgRect && driction != Direction::REDAIL360)
    {
        const int axis = driction == Direction::VERTICAL;
        imgRect->SetSizeWithCurrentAnchors(axis, m_share * osizeDelta[axis]);
    }
}

void XProgressSize::PlaceMarker()
{
    if (!eff_img)
        return;
    // The marker's first position is taken as its place on a full bar. It must be read once,
    // before the marker is moved, or the offsets would add up.
    if (!std::exchange(m_knowsEffectPos, true))
        effectPos = eff_img->transform()->localPosition();
    Vector2 place = effectPos;
    if (driction != Direction::REDAIL360)
    {
        const int axis = driction == Direction::VERTICAL;
        // At a share of 0.25 on a length of 200 the marker stands 150 before its full place.
        place[axis] -= (1 - m_share) * osizeDelta[axis];
    }
    if (isLocalPosition)
        eff_img->transform()->setLocalPosition({place, 0});
    else
        eff_img->rectTransform()->setAnchoredPosition(place);
}

/// Formats write large floats with an exponent.
static double InFull(float number)
{
    // The detour through text gives the double nearest to the short decimal: 0.1f becomes 0.1 and
    // not 0.10000000149.
    const std::string digits = XProgressSize::ConvertFloatValue(number);
    double full = number;
    std::from_chars(digits.data(), digits.data() + digits.size(), full);
    return full;
}

void XProgressSize::RefreshText()
{
    if (!label)
        return;
    // The first case that fits decides: the percentage, such as "25.0%" for 30 of 120, then the
    // custom format, then MAX, then the plain pair.
    if (labeStyle == LabeStyle::Normal)
        label->setText(ToText(m_curVal / m_maxValue * 100, "0.0") + "%");
    else if (!labStr.empty())
        label->setText(Format(labStr, InFull(m_curVal), InFull(m_maxValue)));
    else if (showMaxText && m_curVal == m_maxValue)
        label->setText("MAX");
    else if (FloorTween)
        label->setText(ConvertFloatValue(m_curVal) + "/" + ConvertFloatValue(m_maxValue));
    else
        label->setText(Format("{0:0.0}/{1:0.0}", m_curVal, m_maxValue));
}

std::string XProgressSize::ConvertFloatValue(float number)
{
    return ToText(number, "0.#######");
}

void XProgressSize::CleanWait()
{
    // A waiting request that is dropped was not shown, so SetValue must accept the same numbers
    // again.
    m_isInterrupted |= !waitList.empty();
    waitList.clear();
}

void XProgressSize::StopAnim()
{
    // Asked before the kill, while the run still counts as active.
    m_isInterrupted |= isProRun();
    if (m_Tween)
        m_Tween->Kill();
}

// Leaves m_isInterrupted alone; the callers set it themselves.
void XProgressSize::EndRuns()
{
    waitList.clear();
    if (m_Tween)
        m_Tween->Kill();
}

void XProgressSize::OnDestroy()
{
    StopAnim();
    for (Action<>* callback : {&onProgress, &onProgressEnd, &onProgressDone})
        callback->Clear();
}
