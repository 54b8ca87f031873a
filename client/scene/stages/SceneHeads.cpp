/*
 * Stores the camera before raising onCamera, so that listeners can already read it through
 * camera(). Closing is opening with null.
 */
#include "client/scene/stages/SceneHeads.h"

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
