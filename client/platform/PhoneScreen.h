#pragma once

#include "engine/objects/Component.h"
#include "engine/rendering/gui/Gui.h"

class SimulatedPhone;

/// Shows a simulated phone's own message boxes over the game, so that the player can answer them. What lies behind
/// takes no input meanwhile.
class PhoneScreen : public Component, public GuiHook
{
    REGISTERED(PhoneScreen)

public:
    std::weak_ptr<SimulatedPhone> phone;

    void OnGui() override;

protected:
    void Update() override;

private:
    Ref<SceneObject> m_shade; ///< between the game and the boxes
    Ref<Texture> m_white = New<Texture>(1, 1);
};
