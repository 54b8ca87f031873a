#pragma once

#include "engine/objects/SceneObject.h"

class PointerEvent;

/// Camera that follows a character through a story. The player turns it by dragging and zooms with two fingers; left alone,
/// it returns to the view that the story wants.
///
/// Its object belongs to a rig: the object turns about the vertical axis, "Pivot" below it tilts, and
/// "Pivot/CameraPos/Camera" is moved away. The object's parent follows the character.
class XSCameraFollow : public Component
{
    REGISTERED(XSCameraFollow)

public:
    Ref<SceneObject> canvas;     ///< the surface for the player's fingers
    Ref<Transform> cameraTarget; ///< has the view that the story wants
    Ref<Transform> m_Target;     ///< who is followed
    Vector3 m_RotateAngles{0};   ///< tilt and turn in degrees, and the distance that is wanted
    bool isFollow = true;        ///< the story's view; off once the player has touched it
    float m_TailFollowRotateSpeed = 0.1f;
    float m_TurnSmoothing = 5;
    float m_ZoomRotateXMin = -5, m_ZoomRotateXMax = 73;
    float m_ZoomRotateYMin = -360, m_ZoomRotateYMax = 360;
    float m_ZoomRangeMin = 10, m_ZoomRangeMax = 30;
    float m_ZoomTime = 0.2f;
    float rate = 2;     ///< seconds that the player must have left it alone
    bool start = false; ///< turns and zooms

    /// Degrees of turn and tilt, and a change of the distance.
    void SimpleControll(float x, float y, float z);

protected:
    void OnCreate() override;
    void LateUpdate() override;

private:
    void OnDrag(PointerEvent* event);
    void OnPinch(float amount);
    void Zoom(float amount);
    void Touched();
    void Turn(float seconds);

    Ref<Transform> m_CamTransform, m_Transform, m_Pivot;
    float m_CurrentDist = 0, m_TargetDist = 0, m_OriginalDist = 0;
    float currentVelocity = 0;
    float curTime = 0; ///< of the last touch
};
