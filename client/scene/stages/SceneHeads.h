#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/State.h"
#include "engine/rendering/camera/Camera.h"

/// Connects views that show a scene with the code that draws entities' head displays there.
/// The views call these actions.
class SceneHeads
{
public:
    static inline Action<Camera*> onCamera; ///< null when no such scene is open any more
    /// Attaches the head display of the entity with that id and type to the transform.
    static inline Action<std::int32_t /*uid*/, std::int32_t /*type*/, Transform* /*target*/> onTarget;

    static Camera* camera() { return s_camera; }
    static void Open(Camera* camera);
    /// Ignored when another view was opened since.
    static void Close(const Camera* camera);

private:
    static inline State<Ref<Camera>> s_camera;
};
