#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/SceneObject.h"

class Camera;

/// A camera that is moved as a whole. Its root stands at a target and turns, the pivot above that tilts, and the camera
/// looks from behind the pivot.
class CameraRig : public Component
{
    REGISTERED(CameraRig)

public:
    /// Makes one, below no other object. Set by the kind of rig that the world has; gives none until then.
    static Callback<CameraRig*> make;

    virtual Camera* camera() const = 0;
    virtual Transform* pivot() const = 0;
    /// None lets it stand.
    virtual void SetTarget(Transform* target) = 0;
    /// For a view that places the camera by itself: it can turn all the way round, tilt from -20 to 60 degrees, and go
    /// that far from the pivot.
    virtual void ServeView(float mostDistance) = 0;
    /// Degrees and a distance, to which it goes by and by. Each stays in its range.
    virtual void SetControllValues(float yaw, float pitch, float distance) = 0;
    virtual void SimpleControll(float yaw, float pitch, float distance) = 0; ///< adds
    /// Moves the pivot, in place of a movement that is still going on.
    virtual void SetPivot(float x, float y, float z, bool isTween, float during) = 0;
    /// Circles its target slowly.
    virtual void SetOrbit(bool isOn) = 0;
};
