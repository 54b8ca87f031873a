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
    static inline State<Action<Vector3>> SetGameCameraRotate; ///< set by scripts to rotate the camera
    static inline State<Ref<Camera>> GameCamera;              ///< camera that is rotated

    Vector3 rotateAxis{0}; ///< passed on unchanged
    float fieldOfView = 35;
    float fieldSpeed = 3;  ///< fraction of the change per second
    Ref<Camera> tarCamera; ///< used when the scripts have set no camera

    void Execute(TriggerMode mode, Collider* other) override;

protected:
    bool Heeds(const Collider& visitor) const override { return !IsStranger(visitor); }
    void Start() override;
    void Update() override;

private:
    Camera* TheCamera();

    static inline State<Ref<CameraRotateFarTrigger>> s_latest; ///< the one that may change the field of view
    bool bolfield = false;                                     ///< the field of view is changing
};
