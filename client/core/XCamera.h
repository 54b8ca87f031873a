#pragma once

#include "engine/objects/State.h"
#include "engine/objects/Type.h"

class Camera;
class Transform;

/// The cameras that everyone asks for, at no cost: each is looked for only when the one known is of no use any
/// more. Any of them may be none.
class XCamera
{
public:
    REGISTERED_VALUE(XCamera)

    static inline State<bool> allowMSAA = true; ///< for the game's cameras that want smooth edges

    static Camera* mainCamera();
    static Transform* mainCameraTransform();
    static Camera* guiCamera();

    /// Once at start: finds out whether the graphics device is up to smooth edges.
    static void Initialize();
    static void OnPreRender(Camera* camera);

private:
    static inline State<Ref<Camera>> s_MainCamera;
    static inline State<Ref<Transform>> s_MainCameraTransform;
    static inline State<Ref<Camera>> s_GUICamera;
};
