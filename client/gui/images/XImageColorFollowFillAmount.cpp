/*
 * Each frame blends from color0 to color1 by the image's eased fill amount: with InQuad, a fill of
 * 0.5 becomes 0.25, a quarter of the way to color1.
 */
#include "client/gui/images/XImageColorFollowFillAmount.h"

#include "client/gui/base/Beside.h"
#include "engine/objects/Register.h"
#include "engine/ui/Image.h"

REGISTER(XImageColorFollowFillAmount, Component)
{
    c.Field<&XImageColorFollowFillAmount::easeType>("easeType");
    c.Field<&XImageColorFollowFillAmount::color0>("color0");
    c.Field<&XImageColorFollowFillAmount::color1>("color1");
}

void XImageColorFollowFillAmount::Update()
{
    if (Beside(*this, image))
        image->setColor(Lerp(color0, color1, static_cast<float>(Eased(easeType, image->fillAmount()))));
}
