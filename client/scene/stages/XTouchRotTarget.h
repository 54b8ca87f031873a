#pragma once

#include "engine/tweening/Tweens.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/OneFinger.h"

namespace XGUI
{

/// Rotates a character in the interface, or only the character's head, by drags over its image.
class XTouchRotTarget : public Component, public DragHandler, public OneFinger
{
    REGISTERED(XTouchRotTarget)

public:
    Ref<Transform> target;
    float time = 1;  ///< seconds; for the head also degrees per pixel
    float speed = 1; ///< degrees per pixel; for the head the speed of the movement
    Ease ease = Ease::OutExpo;

    bool limitRotate = false;
    // Limits for the whole character, in degrees from the front
    float limitRight = 0;
    float limitLeft = 0;

    bool isHeadRotate = false;
    // Limits of the head's pitch, in degrees
    float UpBound = 10;
    float DownBound = -10;
    // Used by scripts
    float boundleft = 0;
    float boundright = 0;

    void OnDrag(PointerEvent& event) override;
    /// Sets the target, and turns it to the front.
    void StopRotation();
    /// Applies the settings for the head, or restores those for the character.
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

    Vector3 headRotate{0};             ///< in degrees
    std::optional<Settings> m_forBody; ///< settings for the character, while those for the head are active
};

} // namespace XGUI
