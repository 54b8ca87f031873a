#pragma once

#include "client/core/LatestRequest.h"
#include "engine/objects/SceneObject.h"

/// Has a character appear whole: what comes of it waits, inactive, until nothing more is loading. After a second it is
/// seen in any case, and the rest comes later by itself.
class Entrance
{
public:
    bool isUnderWay() const { return m_isUnderWay; }
    /// Ends by itself once `isLoading` tells that nothing more is to come.
    void Begin(std::function<bool()> isLoading);
    void End();
    /// All that shows and hides the character's objects does so here.
    void SetActive(SceneObject& object, bool active);

private:
    Ref<Routine> Wait(std::function<bool()> isLoading);

    LatestRequest m_wait;
    bool m_isUnderWay = false;
    std::vector<Ref<SceneObject>> m_waiting;
    double m_since = 0; ///< when the first of them came
};
