/*
 * Shows a fraction on up to three images: SetShare updates the fill and marker at once, and
 * Follow, called each frame, lets the trail catch up.
 */
#include "client/gui/controls/TrailingBar.h"

using namespace XGUI;

void TrailingBar::SetShare(float newShare, bool trails)
{
    if (newShare == share || !std::isfinite(newShare))
        return;
    share = std::max(newShare, 0.0f);
    if (fill)
        fill->setFillAmount(share);
    if (trail && !trails)
        trail->setFillAmount(share);
    if (!marker)
        return;
    marker->setEnabled(newShare != 0 && newShare != 1);
    if (RectTransform* rect = marker->rectTransform())
        rect->setAnchoredPosition({width() * newShare, 0});
}

void TrailingBar::Begin(float newShare)
{
    // SetShare keeps share at 0 or more, so -1 differs from each fraction and the early return for
    // an unchanged value is not taken.
    share = -1;
    SetShare(newShare, false);
}

void TrailingBar::Follow(float rate, float seconds)
{
    if (!trail || trail->fillAmount() == share)
        return;
    // With the trail at 1, share at 0.5, rate 4 and a frame of 0.05 s, the factor is 0.2 and next
    // is 0.9. The clamp keeps a long frame from overshooting.
    const float next = glm::mix(trail->fillAmount(), share, Clamp01(rate * seconds));
    constexpr float c_unseen = 1e-3f; // the last thousandth would take seconds, with a new mesh in each frame
    trail->setFillAmount(std::abs(next - share) < c_unseen ? share : next);
}
