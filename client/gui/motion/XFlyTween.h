#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/SceneObject.h"

namespace XGUI
{

/// Lets its children fly from one place to another, one after another and swinging on the way.
class XFlyTween : public Component
{
    REGISTERED(XFlyTween)

public:
    Ref<Transform> point;            ///< where they fly to
    Ref<Transform> origin;           ///< where they come from
    float rotateduration = 0.2f;     ///< seconds of one swing
    Vector3 rotateStartVecter{0};    ///< degrees
    float rotateEndVecter = 30;      ///< degrees
    float moveduration = 0.2f;       ///< seconds of the flight
    float delayinterval = 0.15f;     ///< seconds between two of them
    std::vector<Vector3> offsetList; ///< from the origin; a child without one stays where it is

    /// Looks for the children.
    void getTweenTrans();
    /// Calls back for each child that arrives.
    void PlayFlyAnim(Action<> callback);

protected:
    void OnDestroy() override;

private:
    std::vector<Ref<Transform>> tweenTranss;
};

} // namespace XGUI
