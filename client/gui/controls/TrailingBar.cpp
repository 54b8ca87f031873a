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
    share = -1;
    SetShare(newShare, false);
}

void TrailingBar::Follow(float rate, float seconds)
{
    if (trail && trail->fillAmount() != share)
        trail->setFillAmount(glm::mix(trail->fillAmount(), share, Clamp01(rate * seconds)));
}
