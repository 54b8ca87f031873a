#pragma once

#include "client/scene/triggers/Trigger.h"
#include "engine/objects/Action.h"
#include "engine/objects/State.h"
#include "engine/rendering/camera/Camera.h"

/// Turns the game's camera and changes its field of view.
class CameraRotateFarTrigger : public Trigger
{
    REGISTERED(CameraRotateFarTrigger)

public:
    static inline State<Action<Vector3>> SetGameCameraRotate; ///< set by scripts: turns the camera
    static inline State<Ref<Camera>> GameCamera;              ///< the camera that is turned

    Vector3 rotateAxis{0}; ///< handed on as it is
    float fieldOfView = 35;
    float fieldSpeed = 3;  ///< share of the way a second
    Ref<Camera> tarCamera; ///< unless the scripts have named one

    void Execute(TriggerMode mode, Collider* other) override;

protected:
    void Start() override;
    void Update() override;

private:
    Camera* TheCamera();

    bool bolfield = false; ///< the field of view changes
};
