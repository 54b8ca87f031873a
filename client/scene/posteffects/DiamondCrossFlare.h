#pragma once

#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/camera/CameraHooks.h"
#include "engine/rendering/materials/Material.h"

/// Lets what lies on some layers glare in its camera's picture, in two streaks that cross.
class DiamondCrossFlare : public Component, public ImageHook
{
    REGISTERED(DiamondCrossFlare)

public:
    Ref<Shader> m_blurShader, m_cutoffShader, m_blendShader;
    std::int32_t m_layerMask = 0;
    float m_blurSize = 1; ///< divides the size of what glares
    Vector2 BlurOffset{-0.01f, 0.01f};
    Vector2 BlurDir{1, 0.5f}; ///< of the first streak
    float m_lum = 1;
    float m_lumCutoff = 0.85f; ///< how bright it must be
    float m_intensity = 1;

    // Made at the first use; none without a shader.
    Material* BlendMat() { return Obtain(m_blendMat, m_blendShader); }
    Material* BlurMat() { return Obtain(m_blurMat, m_blurShader); }
    Material* CutoffMat() { return Obtain(m_cutoffMat, m_cutoffShader); }

    /// Makes the camera that draws the layers alone.
    void CopyCamera();
    void RenderImage(RenderTexture& source, RenderTexture* destination) override;

protected:
    void Start() override;
    void OnDestroy() override;

private:
    static Material* Obtain(Ref<Material>& material, const Ref<Shader>& shader);
    void DrawStreak(Vector2 way, RenderTexture* light, RenderTexture* to);

    Ref<Camera> m_maskCamera;
    Ref<RenderTexture> m_renderTex; ///< its target
    Ref<Material> m_blendMat, m_blurMat, m_cutoffMat;
};
