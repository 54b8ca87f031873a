#pragma once

#include "engine/ui/PointerEvent.h"

class MMOCamera;

/// Turns, zooms and moves the camera below it with the mouse.
class XEditorCameraController : public Component
{
    REGISTERED(XEditorCameraController)

protected:
    void Start() override;
    void Update() override;

private:
    bool IsOverInterface();
    void MoveTarget(float distance);

    Ref<MMOCamera> m_MMOCamera;
    std::vector<PointerHit> result; ///< lent to one look at a time, to save its memory
};
