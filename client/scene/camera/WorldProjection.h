#pragma once

#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/renderers/Renderer.h"

/// Turns a surface in the scene into a window: it shows the world as seen from another place, turned like the
/// player's camera. The picture is drawn only when the surface is in view, and from afar only after a change.
class WorldProjection : public Component
{
    REGISTERED(WorldProjection)

public:
    Ref<Renderer> targetRenderer; ///< the surface
    Vector3 eyepos{0};            ///< from where the world is seen
    Vector3 eyerot{0};            ///< stored only
    int cullingMask = -1;
    int textureSize = 256;    ///< pixels to each side
    float renderDistance = 2; ///< up to here the picture is drawn in every frame
    Camera* renderCamera() const { return m_Camera; }

protected:
    void LateUpdate() override;
    void OnDisable() override;

private:
    void MoveCamera(const Transform& eye);
    void MakeTexture();
    bool IsInView(const Camera& camera) const;

    Ref<Camera> m_Camera;
    Ref<RenderTexture> m_RenderTexture;
    int m_OldTextureSize = 0;
    bool m_FirstRenderer = false; ///< something has changed
};
