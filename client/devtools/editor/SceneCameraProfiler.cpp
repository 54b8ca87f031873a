/*
 * Shows the child cameras one at a time and turns each through a full circle. OnCreate switches
 * them all off and starts Sweep, which switches one on, turns it a little in each frame and
 * switches it off before the next.
 */
#include "client/devtools/editor/SceneCameraProfiler.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

REGISTER(SceneCameraProfiler, Component)
{
    c.Field<&SceneCameraProfiler::rotationSpeed>("rotationSpeed");
}

void SceneCameraProfiler::OnCreate()
{
    for (Transform* child : transform()->children())
    {
        child->sceneObject()->tag = "MainCamera";
        child->sceneObject()->SetActive(false);
    }
    StartRoutine(Sweep());
}

Ref<Routine> SceneCameraProfiler::Sweep()
{
    // A copy of the list, since children may come and go while the routine waits for a frame. For
    // the same reason the camera is tested again after each wait.
    const std::vector<Transform*> present(transform()->children().begin(), transform()->children().end());
    for (const Ref<Transform>& camera : std::vector<Ref<Transform>>(present.begin(), present.end()))
    {
        if (!camera)
            continue;
        camera->sceneObject()->SetActive(true);
        for (float angle = 0; camera && angle < 360;)
        {
            const float step = rotationSpeed * static_cast<float>(Clock::deltaTime());
            // At 20 degrees a second a circle takes 18 seconds at any frame rate. The loop needs a
            // positive speed to end.
            angle += step;
            camera->Rotate({0, step, 0});
            co_await NextFrame();
        }
        if (camera)
            camera->sceneObject()->SetActive(false);
    }
}
