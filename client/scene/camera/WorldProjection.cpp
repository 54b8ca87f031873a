/*
 * Renders the world from eyepos into a texture that lies on the target renderer's material. Each
 * late update places a camera of its own first and then decides whether to draw. That order
 * matters, because MoveCamera creates the camera and the texture and sets m_FirstRenderer, which
 * the decision reads.
 */
#include "client/scene/camera/WorldProjection.h"

#include "client/core/LateOrder.h"
#include "client/core/XCamera.h"
#include "engine/objects/Register.h"

REGISTER(WorldProjection, Component)
{
    c.ExecutionOrder(LateOrder::c_onCamera);
    c.Field<&WorldProjection::targetRenderer>("targetRenderer");
    c.Field<&WorldProjection::eyepos>("eyepos");
    c.Field<&WorldProjection::eyerot>("eyerot");
    c.Field<&WorldProjection::cullingMask>("m_CullingMask", "cullingMask");
    c.Field<&WorldProjection::textureSize>("m_TextureSize", "textureSize");
    c.Field<&WorldProjection::renderDistance>("m_RenderDistance", "renderDistance");
    c.Property<&WorldProjection::renderCamera>("renderCamera");
}

void WorldProjection::LateUpdate()
{
    const Camera* player = XCamera::mainCamera();
    if (!targetRenderer || !targetRenderer->enabled() || !player || player->type == CameraType::Preview ||
        player->type == CameraType::SceneView)
        return;
    MoveCamera(*player->transform());
    // Set in each frame, since MoveCamera may just have replaced the texture.
    m_Camera->setTarget(m_RenderTexture);
    const bool isNear =
        glm::distance(player->transform()->position(), transform()->position()) <= renderDistance;
    // The flag is cleared only by drawing, so a change that happens out of view waits and is drawn
    // once the surface comes into view.
    if ((m_FirstRenderer || isNear) && IsInView(*player))
    {
        m_FirstRenderer = false;
        m_Camera->Render();
    }
}

void WorldProjection::MoveCamera(const Transform& eye)
{
    constexpr float c_change = 0.01f;
    if (!m_Camera)
    {
        m_Camera = SceneObject::Make("__WorldProjectionCamera", transform())->AddComponent<Camera>();
        m_Camera->setEnabled(false); // it draws when told
    }
    Transform& place = *m_Camera->transform();
    // Only y and z follow the eye; x keeps the value that this camera already has.
    const Vector3 angles = place.eulerAngles(), wanted(angles.x, eye.eulerAngles().y, eye.eulerAngles().z);
    // Compared before the new values are written, or no difference would be left to find. The |=
    // keeps an earlier change that hasn't been drawn yet.
    m_FirstRenderer |=
        glm::distance(place.position(), eyepos) > c_change || glm::distance(angles, wanted) > c_change;
    place.setPosition(eyepos);
    place.setEulerAngles(wanted);
    m_Camera->cullingMask = cullingMask;
    if (!m_RenderTexture || m_OldTextureSize != textureSize)
        MakeTexture();
}

void WorldProjection::MakeTexture()
{
    DestroyNow(m_RenderTexture);
    m_OldTextureSize = textureSize;
    m_RenderTexture = New<RenderTexture>(textureSize, textureSize, 16, RenderFormat::Rgb565);
    m_RenderTexture->setName("__WorldProjection" + std::to_string(id()));
    // Only the first of the two properties that the material has gets the texture.
    if (Material* surface = targetRenderer->material())
        for (const char* property : {"_MainTex", "_TintColor"})
            if (surface->HasProperty(property))
            {
                surface->SetTexture(property, m_RenderTexture);
                break;
            }
    // The new texture has no picture yet, so one must be drawn even from afar.
    m_FirstRenderer = true;
}

bool WorldProjection::IsInView(const Camera& camera) const
{
    // Tests the object's position alone, not the extent of the surface. Both axes run from 0 to 1
    // across the screen, and z must lie in front of the camera.
    const Vector3 place = camera.WorldToViewportPoint(transform()->position());
    return place.x >= 0 && place.x <= 1 && place.y >= 0 && place.y <= 1 && place.z > 1e-5f;
}

void WorldProjection::OnDisable()
{
    DestroyNow(m_RenderTexture);
}
