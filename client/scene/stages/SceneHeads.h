#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/State.h"
#include "engine/rendering/camera/Camera.h"

/// The heads of entities can also stand in the scene that a view shows. Whoever draws them listens here; the view
/// tells what it shows.
class SceneHeads
{
public:
    static inline Action<Camera*> onCamera; ///< none when no such scene is open any more
    /// The head of the entity with that id and type follows the transform.
    static inline Action<std::int32_t /*uid*/, std::int32_t /*type*/, Transform* /*target*/> onTarget;

    static Camera* camera() { return s_camera; }
    static void Open(Camera* camera);
    /// Does nothing when another view has opened since.
    static void Close(const Camera* camera);

private:
    static inline State<Ref<Camera>> s_camera;
};
