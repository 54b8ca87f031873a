#pragma once

#include "client/core/LatestRequest.h"
#include "engine/objects/ActiveOverride.h"

/// Has a character appear whole: what comes of it is held back until nothing more is loading. After a second it is seen in
/// any case, and the rest comes later by itself.
class Entrance
{
public:
    bool isUnderWay() const { return m_isUnderWay; }
    /// Ends by itself once `isLoading` tells that nothing more is to come.
    void Begin(std::function<bool()> isLoading);
    void End();
    /// An object of the character has come, or is shown from now on.
    void Admit(SceneObject& object);

private:
    Ref<Routine> Wait(std::function<bool()> isLoading);

    LatestRequest m_wait;
    bool m_isUnderWay = false;
    ActivationHold m_held;
    double m_since = 0; ///< when the first of them came
};
