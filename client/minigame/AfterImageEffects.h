#pragma once

#include "engine/rendering/renderers/SkinnedMeshRenderer.h"

/// Blend mode of a material.
enum class RenderingMode : std::int32_t
{
    Opaque = 0,
    Cutout = 1,
    Fade = 2,
    Transparent = 3
};

/// Leaves fading copies of a moving character behind it.
class AfterImageEffects : public Component
{
    REGISTERED(AfterImageEffects)

public:
    bool _OpenAfterImage = false; ///< makes new ones
    RenderingMode renderMode = RenderingMode::Fade;
    Color _AfterImageColor = c_black;
    float _SurvivalTime = 1; ///< seconds
    float _IntervalTime = 0.05f;
    float _InitialAlpha = 1;
    std::string shaderName = "X_Shader/D_Particles/Particles";

    /// Drops all copies, and looks up again what is to be copied.
    void Init();
    static void SetMaterialRenderingMode(Material& material, RenderingMode mode);

protected:
    void OnCreate() override { Init(); }
    void Update() override;

private:
    struct AfterImage
    {
        Ref<Mesh> mesh;
        Ref<Material> material;
        Vector3 wpos;
        Quaternion rot;
        Color color;
        float alpha;
        double start; ///< real time
    };

    void MakeBatch();
    /// False once it has faded.
    bool Show(AfterImage& image) const;

    std::vector<AfterImage> _AfterImageList;
    std::vector<Ref<SkinnedMeshRenderer>> _SkinnedMeshRenderers;
    float _Time = 0; ///< since the last batch
};

ENUMERATION(RenderingMode)
