#pragma once

#include "engine/objects/Component.h"
#include "engine/rendering/gui/Gui.h"
#include "engine/ui/PointerEvent.h"

/// For developers: lists the elements under a finger, or under the mouse after a right click with the left control
/// key.
class SelectedObjectHelper : public Component, public GuiHook
{
    REGISTERED(SelectedObjectHelper)

public:
    void OnGui() override;

protected:
    void Update() override;

private:
    std::vector<PointerHit> m_RaycastResult;
};
