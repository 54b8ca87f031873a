#pragma once

#include "engine/device/Touch.h"
#include "engine/objects/Action.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/ui/Image.h"

/// A gesture along an arc: the player drags a knob from the left end of a circle's lower half towards an angle. It
/// can also play by itself.
class CircleDraw : public UIElement
{
    REGISTERED(CircleDraw)

public:
    Ref<SceneObject> target;     ///< the knob, a child of this object
    Ref<RectTransform> baseRect; ///< in which the pointer is measured
    Ref<Image> circleImage;      ///< glows while the player draws
    Ref<Camera> uiCamera;        ///< unless set, the first called "GUICamera_3D"
    float distance = 0;          ///< the circle's radius
    float targetAngle = 180;     ///< where the gesture ends, in degrees
    float AutoMoveSpeed = 0;     ///< sideways, in units a second
    Ref<Material> m_AdditiveMaterial;

    Action<> onDragDown; ///< the knob was touched
    Action<> onDragUp;   ///< in every frame without a touch
    Action<> onEnd;
    Action<float> onValueChanged; ///< the share of the way, when it has changed by more than a hundredth

    // How things stand.
    Vector3 orginPoint{0}; ///< its own place when it started
    Vector3 currentPos{0}; ///< the knob's
    float currentAngle = 0;
    float currentValue = 0;
    Vector2 startDir{-1, 0};
    Vector2 currentDir{0};
    bool canDrag = false;
    bool isEnd = false; ///< until it is reset
    bool isAuto = false;
    bool canAutoMove = false;
    Vector3 autoPos{0};
    float circleValue = 0.2f; ///< the glow

    void PlayAutoMove(float moveSpeed, float targetAngle);
    void Reset();
    void InitCircleMat();
    void ClearTimer();
    void DragCircleUV(float value);
    static bool IsPointerOverGameObject(Vector2 position, const SceneObject* go);

    // Steps of each frame.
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
    /// To the point of the arc at or next to that distance from its middle.
    void FollowArc(float x);
    float AngleTo(Vector2 place) const;
    bool HasArrived();
    /// The finger that holds the knob; none without.
    const Touch* FindFinger() const;

    int m_finger = 0;          ///< while it holds the knob
    std::int32_t m_TimeId = 0; ///< while the glow fades
};
