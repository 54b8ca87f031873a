#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/SceneObject.h"

namespace XGUI
{

/// Moves its children to another position, one after another, while they swing.
class XFlyTween : public Component
{
    REGISTERED(XFlyTween)

public:
    Ref<Transform> point;            ///< destination
    Ref<Transform> origin;           ///< start
    float rotateduration = 0.2f;     ///< duration of one swing, in seconds
    Vector3 rotateStartVecter{0};    ///< in degrees
    float rotateEndVecter = 30;      ///< in degrees
    float moveduration = 0.2f;       ///< duration of the flight, in seconds
    float delayinterval = 0.15f;     ///< between two children, in seconds
    std::vector<Vector3> offsetList; ///< from the start; children without one do not move

    /// Finds the children again.
    void getTweenTrans();
    /// Starts the animation, and calls back for each child that arrives.
    void PlayFlyAnim(Action<> callback);

protected:
    void OnDestroy() override;

private:
    std::vector<Ref<Transform>> tweenTranss;
};

} // namespace XGUI
