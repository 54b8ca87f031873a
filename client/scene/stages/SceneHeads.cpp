#include "client/scene/stages/SceneHeads.h"

Action<Camera*> SceneHeads::onCamera;
Action<std::int32_t, std::int32_t, Transform*> SceneHeads::onTarget;
Ref<Camera> SceneHeads::s_camera;

void SceneHeads::Open(Camera* camera)
{
    s_camera = camera;
    onCamera.Raise(camera);
}

void SceneHeads::Close(const Camera* camera)
{
    if (camera && s_camera == camera)
        Open(nullptr);
}

void SceneHeads::Reset()
{
    s_camera = nullptr;
}
