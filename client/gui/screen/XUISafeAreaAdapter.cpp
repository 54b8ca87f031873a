/*
 * Turns the platform's report about the notch into layout offsets. Start subscribes
 * OnAdapterHandler and sends the request; the answer is parsed there, CheckSafeArea converts it
 * into referenceSafeArea, and AdjustLayout passes that on to UIAdpat. These steps are static and
 * share static state, so the result applies to the whole program and not to one component.
 */
#include "client/gui/screen/XUISafeAreaAdapter.h"

#include "client/core/Split.h"
#include "client/core/UIAdpat.h"
#include "client/platform/GameSdkProxy.h"
#include "engine/device/Screen.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

#include <charconv>

REGISTER_ENUM(XUISafeAreaAdapter::Mode)
{
    c.Value("NORMAL", XUISafeAreaAdapter::Mode::NORMAL);
    c.Value("INPHONE_XL", XUISafeAreaAdapter::Mode::INPHONE_XL);
    c.Value("INPHONE_XR", XUISafeAreaAdapter::Mode::INPHONE_XR);
}

REGISTER(XUISafeAreaAdapter, Component)
{
    c.Static<&XUISafeAreaAdapter::referenceResolution>("referenceResolution");
    c.Static<&XUISafeAreaAdapter::referenceSafeArea>("referenceSafeArea");
    // Scripts call them on the component.
    using Adapter = XUISafeAreaAdapter;
    c.Operation<[](Adapter&) { GetScreenAdaptation(); }>("GetScreenAdaptation");
    c.Operation<[](Adapter&, const std::string& answer) { OnAdapterHandler(answer); }>("OnAdapterHandler");
    c.Operation<[](Adapter&, float x, float y, float width, float height)
                { return CheckSafeArea(x, y, width, height); }>("CheckSafeArea", {0.0, 0.0, 0.0, 0.0});
    c.Operation<[](Adapter&) { AdjustLayout(); }>("AdjustLayout");
}

static std::optional<float> ReadPixels(std::string_view text)
{
    float pixels = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), pixels);
    // The number must fill the whole text and be finite: "100px", "inf" and an empty text all give
    // no value.
    bool isWhole = error == std::errc() && end == text.data() + text.size() && std::isfinite(pixels);
    return isWhole ? std::optional(pixels) : std::nullopt;
}

void XUISafeAreaAdapter::Start()
{
    // Both the launcher and content may add one; a single request is enough.
    auto& answers = GameSdkProxy::instance()->onAdapterEvent;
    // Removing the handler first keeps it in the list once, however many components start.
    answers.Remove(&OnAdapterHandler);
    answers.Add(&OnAdapterHandler);
    GetScreenAdaptation();
}

void XUISafeAreaAdapter::GetScreenAdaptation()
{
    if (GameSdkProxy::instance()->sdk.IsScreenAdapt())
        GameSdkProxy::instance()->sdk.StartScreenAdaptation();
}

void XUISafeAreaAdapter::OnAdapterHandler(std::string answer)
{
    std::vector<float> numbers;
    for (std::string_view part : Split(answer, '|'))
        if (std::optional<float> pixels = ReadPixels(part))
            numbers.push_back(*pixels);
        else
            return;
    // Nothing has been stored up to here, so a malformed answer such as "100|0|2400" leaves the
    // former insets and offsets unchanged.
    if (numbers.size() != 4)
        return;
    // The insets are stored in pixels as reported, even if CheckSafeArea then finds nothing to
    // adapt.
    UIAdpat::safeInsetLeft = numbers[0];
    UIAdpat::safeInsetRight = numbers[1];
    Log::Info(
        Format("adapterHandler  += {0}/ {1} / {2} / {3}", numbers[0], numbers[1], numbers[2], numbers[3]));
    if (CheckSafeArea(numbers[0], numbers[1], numbers[2], numbers[3]))
        AdjustLayout();
}

bool XUISafeAreaAdapter::CheckSafeArea(float x, float y, float width, float height)
{
    // Applied to the left edge, whichever side has the notch.
    float offset = std::max(x, y);
    Log::Info(Format("刘海偏移值 +={0}", offset));
    Rect safe{offset, 0, width - offset, height};
    // A width or height of 0 is replaced by that of the screen, but only here; the safe rectangle
    // keeps the value passed in.
    Vector2 room((width == 0 ? Screen::size().x : std::trunc(width)) - offset,
                 height == 0 ? Screen::size().y : std::trunc(height));
    bool isWholeScreen = safe.size() == Screen::size();
    // Positive room is required before the division below. The negated comparison also rejects
    // values that are not a number.
    if (isWholeScreen || !(room.x > 0 && room.y > 0) || !std::isfinite(room.x + room.y))
        return false;
    // For "100|0|2400|1080" the room is 2300 x 1080, which gives scales of about 0.557 and 0.667.
    // The area then starts at about 55.7 and measures 1280 x 720.
    Vector2 scale = referenceResolution / room;
    Log::Info(Format("safe_area +={0} / {1}", safe.x, scale.x));
    referenceSafeArea = {safe.x * scale.x, safe.y * scale.y, safe.width * scale.x, safe.height * scale.y};
    return true;
}

void XUISafeAreaAdapter::AdjustLayout()
{
    const Rect& area = referenceSafeArea;
    // An area without extent, as results from a width or height of 0, leaves the former offsets in
    // place.
    if (area.width <= 0 || area.height <= 0)
        return;
    // Both are distances from the corners of the reference resolution: the minimum from its
    // origin, the maximum from the opposite corner.
    UIAdpat::offsetMin = area.min();
    UIAdpat::offsetMax = area.max() - referenceResolution;
    Log::Info(Format("refrenceSafeArea {0} / {1}", UIAdpat::offsetMin.x, UIAdpat::offsetMax.x));
}
