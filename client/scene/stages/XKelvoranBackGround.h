#pragma once

#include "client/scene/stages/SceneBackGround.h"

namespace XGUI
{

/// A scene behind a view that opens with a flight of the camera. After that the player turns it.
class XKelvoranBackGround : public SceneBackGround
{
    REGISTERED(XKelvoranBackGround)

public:
    XKelvoranBackGround();

    // The flight of the rig, with angles in degrees.
    Vector3 startLocalPosition{11.47f, 0, 0};
    Vector3 endLocalPosition{0};
    Vector3 startRoate{0};
    Vector3 endRotate{0, -33, 0};
    float animTime = 5; ///< seconds

    Vector3 CarmerLocalPosition{68, -16, -204}; ///< to which `SetCameraPos` brings the camera
    bool followTarget = true;                   ///< the rig looks at the scene's own place after the flight
    Action<Transform*> onClick;                 ///< with what lies there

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
