#include "client/gui/images/XImageColorFollowFillAmount.h"

#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"
#include "engine/ui/Image.h"

REGISTER(XImageColorFollowFillAmount, Component)
{
    c.Field<&XImageColorFollowFillAmount::easeType>("easeType");
    c.Field<&XImageColorFollowFillAmount::color0>("color0");
    c.Field<&XImageColorFollowFillAmount::color1>("color1");
}

void XImageColorFollowFillAmount::OnCreate()
{
    image = GetComponent<Image>();
}

void XImageColorFollowFillAmount::Update()
{
    if (image)
        image->setColor(Lerp(color0, color1, static_cast<float>(Eased(easeType, image->fillAmount()))));
}
