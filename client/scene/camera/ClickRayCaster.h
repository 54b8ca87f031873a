#pragma once

#include "engine/objects/Event.h"
#include "engine/rendering/camera/Camera.h"

/// Tells the scripts the name of what the player clicks in a camera's picture.
class ClickRayCaster : public Component
{
    REGISTERED(ClickRayCaster)

public:
    Ref<Camera> camera; ///< none looks at nothing
    Ref<Event<std::string /*name*/>> onHitNameLua = New<Event<std::string>>();
    std::int32_t rayCastLayer = 0; ///< stored only
    bool mouseDown = false;
    Ray ray; ///< of the last click

    void SetCamera(Camera* wanted) { camera = wanted; }
    void SetRayCastLayer(const std::vector<std::string>& layerNames);

protected:
    void Update() override;
};
