#include "client/core/UIAdpat.h"

#include "engine/objects/Register.h"

REGISTER(UIAdpat)
{
    c.Property<&UIAdpat::AdpTargetScale>("AdpTargetScale");
    c.Property<&UIAdpat::IsCanAdpScale>("IsCanAdpScale");
    c.Static<&UIAdpat::AnchorMin>("AnchorMin");
    c.Static<&UIAdpat::AnchorMax>("AnchorMax");
    c.Static<&UIAdpat::offsetMin>("offsetMin");
    c.Static<&UIAdpat::offsetMax>("offsetMax");
    c.Static<&UIAdpat::safeInsetLeft>("safeInsetLeft");
    c.Static<&UIAdpat::safeInsetRight>("safeInsetRight");
}

Vector3 UIAdpat::AnchorMin{0};
Vector3 UIAdpat::AnchorMax{0};
Vector2 UIAdpat::offsetMin{0};
Vector2 UIAdpat::offsetMax{0};
float UIAdpat::safeInsetLeft = 0;
float UIAdpat::safeInsetRight = 0;

void UIAdpat::Reset()
{
    AnchorMin = AnchorMax = Vector3(0);
    offsetMin = offsetMax = Vector2(0);
    safeInsetLeft = safeInsetRight = 0;
}
