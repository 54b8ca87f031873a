#pragma once

#include "engine/tweening/Tweens.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/OneFinger.h"

namespace XGUI
{

/// Turns a figure that is shown in the interface by drags over its picture, or only its head.
class XTouchRotTarget : public Component, public DragHandler, public OneFinger
{
    REGISTERED(XTouchRotTarget)

public:
    Ref<Transform> target;
    float time = 1;  ///< seconds; for the head also degrees for each pixel
    float speed = 1; ///< degrees for each pixel; for the head how fast it follows
    Ease ease = Ease::OutExpo;

    bool limitRotate = false;
    // Degrees from the front, for the whole figure.
    float limitRight = 0;
    float limitLeft = 0;

    bool isHeadRotate = false;
    // Degrees that the head can nod.
    float UpBound = 10;
    float DownBound = -10;
    // For scripts.
    float boundleft = 0;
    float boundright = 0;

    void OnDrag(PointerEvent& event) override;
    /// And turns it to the front.
    void StopRotation();
    /// Sets the head up, or gives the figure its own values back when it is not the head that turns.
    void SetHeadRotate(float up, float down, float times, float headSpeed);

private:
    struct Settings
    {
        Ease ease;
        float speed;
        float time;
    };

    void TurnBody(float way);
    void TurnHead(Vector2 way);
    void Limit();

    Vector3 headRotate{0};             ///< degrees
    std::optional<Settings> m_forBody; ///< while those of the head are in force
};

} // namespace XGUI
