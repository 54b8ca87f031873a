#pragma once

#include "engine/device/Touch.h"
#include "engine/objects/Action.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/ui/Image.h"

/// Gesture along an arc: the player drags a knob from the left end of a lower semicircle to a target angle. It can
/// also play by itself.
class CircleDraw : public UIElement
{
    REGISTERED(CircleDraw)

public:
    Ref<SceneObject> target;     ///< knob, a child of this object
    Ref<RectTransform> baseRect; ///< rectangle in which the pointer is measured
    Ref<Image> circleImage;      ///< glows during the gesture
    Ref<Camera> uiCamera;        ///< by default the first one named "GUICamera_3D"
    float distance = 0;          ///< radius
    float targetAngle = 180;     ///< end of the gesture, in degrees
    float AutoMoveSpeed = 0;     ///< horizontal speed of the automatic movement, in units per second
    Ref<Material> m_AdditiveMaterial;

    Action<> onDragDown; ///< called when the knob is pressed
    Action<> onDragUp;   ///< called in every frame without a touch
    Action<> onEnd;
    Action<float /*progress*/>
        onValueChanged; ///< called with the progress from 0 to 1, after changes of more than 0.01

    // Current state:
    Vector3 orginPoint{0}; ///< own position at the start
    Vector3 currentPos{0}; ///< position of the knob
    float currentAngle = 0;
    float currentValue = 0;
    Vector2 startDir{-1, 0};
    Vector2 currentDir{0};
    bool canDrag = false;
    bool isEnd = false; ///< stays true until `Reset`
    bool isAuto = false;
    bool canAutoMove = false;
    Vector3 autoPos{0};
    float circleValue = 0.2f; ///< strength of the glow

    void PlayAutoMove(float moveSpeed, float targetAngle);
    void Reset();
    void InitCircleMat();
    void ClearTimer();
    void DragCircleUV(float value);
    static bool IsPointerOverGameObject(Vector2 position, const SceneObject* go);

    // Called each frame.
    void OnUp();
    void DragGoods();
    void AutoMove();
    void OnTimer();

protected:
    void Start() override;
    void Update() override;
    void OnDestroy() override;

private:
    void MoveKnob(Vector3 place);
    /// Moves the knob to the nearest point of the arc at a horizontal distance from its middle.
    void FollowArc(float x);
    float AngleTo(Vector2 place) const;
    bool HasArrived();
    /// Finger that holds the knob; null without one.
    const Touch* FindFinger() const;

    int m_finger = 0;          ///< id, while it holds the knob
    std::int32_t m_TimeId = 0; ///< while the glow fades out
};
