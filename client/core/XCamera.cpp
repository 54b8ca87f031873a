#include "client/core/XCamera.h"

#include "engine/device/Device.h"
#include "engine/objects/Register.h"
#include "engine/rendering/camera/Camera.h"

REGISTER(XCamera)
{
    c.Constructor<>();
    c.Property<&XCamera::mainCamera>("mainCamera");
    c.Property<&XCamera::mainCameraTransform>("mainCameraTransform");
    c.Property<&XCamera::guiCamera>("guiCamera");
    c.Static<&XCamera::allowMSAA>("allowMSAA");
    c.Operation<&XCamera::Initialize>("Initialize");
}

namespace
{
bool IsUsable(const Component* component)
{
    return component && component->sceneObject()->activeInHierarchy();
}
} // namespace

Camera* XCamera::mainCamera()
{
    if (!IsUsable(s_MainCamera))
        s_MainCamera = Camera::main();
    return s_MainCamera;
}

Transform* XCamera::mainCameraTransform()
{
    if (!IsUsable(s_MainCameraTransform))
    {
        Camera* camera = mainCamera();
        s_MainCameraTransform = camera ? camera->transform() : nullptr;
    }
    return s_MainCameraTransform;
}

Camera* XCamera::guiCamera()
{
    if (!s_GUICamera)
        for (Camera* camera : Camera::all())
            if (camera->tag() == "GUICamera")
            {
                s_GUICamera = camera;
                break;
            }
    return s_GUICamera;
}

void XCamera::Initialize()
{
    Camera::onPreRender.Add(&XCamera::OnPreRender);
    std::string device = Device::facts.graphicsDevice.substr(0, 4);
    std::transform(device.begin(), device.end(), device.begin(),
                   [](unsigned char c) { return static_cast<char>(std::tolower(c)); });
    if (device == "mali")
        allowMSAA = false;
}

void XCamera::OnPreRender(Camera* camera)
{
    if (camera->type == CameraType::Game && camera->allowMsaa)
        camera->allowMsaa = allowMSAA;
}
