// Lets the world's scenes light and hide the shadows of its characters.

#include "client/avatar/shadows/XProjShadow.h"
#include "client/scene/look/ProjectedShadows.h"
#include "client/scene/scenes/XScene.h"
#include "engine/objects/AtStart.h"

namespace
{
// Returns the state from before, so that a caller can put it back; without a rig that is false.
bool SetVisible(bool visible)
{
    // Makes the rig at its first use, and can be null once the program ends.
    XProjShadow* shadows = XProjShadow::scene();
    const bool before = shadows && shadows->shadowVisible();
    if (shadows)
        shadows->setShadowVisible(visible);
    return before;
}

void TakeLight(Light* light)
{
    if (XProjShadow* shadows = XProjShadow::scene())
        shadows->SetLight(light);
}

const AtStart s_added = []
{
    ProjectedShadows::SetVisible = &SetVisible;
    XScene::onShadowLight().Add(&TakeLight);
};
} // namespace
