#pragma once

#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/camera/CameraHooks.h"
#include "engine/rendering/materials/Material.h"

/// Adds glare to objects on some layers of the camera's image, as two crossing streaks.
class DiamondCrossFlare : public Component, public ImageHook
{
    REGISTERED(DiamondCrossFlare)

public:
    Ref<Shader> m_blurShader, m_cutoffShader, m_blendShader;
    std::int32_t m_layerMask = 0;
    float m_blurSize = 1; ///< divides the size of the glare
    Vector2 BlurOffset{-0.01f, 0.01f};
    Vector2 BlurDir{1, 0.5f}; ///< direction of the first streak
    float m_lum = 1;
    float m_lumCutoff = 0.85f; ///< smallest brightness with glare
    float m_intensity = 1;

    // Created on first use; null without a shader.
    Material* BlendMat() { return Obtain(m_blendMat, m_blendShader); }
    Material* BlurMat() { return Obtain(m_blurMat, m_blurShader); }
    Material* CutoffMat() { return Obtain(m_cutoffMat, m_cutoffShader); }

    /// Creates the camera that draws these layers only.
    void CopyCamera();
    void RenderImage(RenderTexture& source, RenderTexture* destination) override;

protected:
    void Start() override;
    void OnDestroy() override;

private:
    static Material* Obtain(Ref<Material>& material, const Ref<Shader>& shader);
    void DrawStreak(Vector2 way, RenderTexture* light, RenderTexture* to);

    Ref<Camera> m_maskCamera;
    Ref<RenderTexture> m_renderTex; ///< the camera's render target
    Ref<Material> m_blendMat, m_blurMat, m_cutoffMat;
};
