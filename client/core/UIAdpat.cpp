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
