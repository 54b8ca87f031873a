#pragma once

#include "client/scene/stages/SceneBackGround.h"

namespace XGUI
{

/// Scene behind a view that opens with a camera flight. Afterwards the player rotates the camera.
class XKelvoranBackGround : public SceneBackGround
{
    REGISTERED(XKelvoranBackGround)

public:
    XKelvoranBackGround();

    // Flight of the rig. Angles are in degrees.
    Vector3 startLocalPosition{11.47f, 0, 0};
    Vector3 endLocalPosition{0};
    Vector3 startRoate{0};
    Vector3 endRotate{0, -33, 0};
    float animTime = 5; ///< seconds

    Vector3 CarmerLocalPosition{68, -16, -204}; ///< target of `SetCameraPos`
    bool followTarget = true;                   ///< the rig looks at the scene's focus after the flight
    Action<Transform*> onClick;                 ///< receives the object under the pointer

    void SetCameraPos();
    void InitCamera() override;
    void OnDrag(Ref<PointerEvent> event);
    void RayCast(Ref<PointerEvent> event) { TellHit(onClick, event); }

protected:
    void OnDestroy() override;
    void ListenToTouches() override;
    void LeaveScene() override;
    void CameraMade(Camera& camera) override;

private:
    void Landed();
};

} // namespace XGUI
