#pragma once

#include "client/core/QualityManager.h"
#include "client/scene/scenes/XStreamScene.h"
#include "engine/objects/Component.h"
#include "engine/rendering/materials/Shader.h"

/// Fits a scene to the quality level: its shaders, its water, its terrain, and how much of it streams in. The scene
/// register adds it to each scene's root.
class XSceneMatQuality : public Component
{
    REGISTERED(XSceneMatQuality)

public:
    enum class MaterialQuality : std::int32_t
    {
        None = 0,
        Low = 1,
        Mid = 2,
        Hih = 3
    };

    std::int32_t memorySize = 2048; ///< in MB; only devices with more get everything that streams in

    MaterialQuality materialQuality() const { return m_MaterialQuality; }
    void setMaterialQuality(MaterialQuality quality);
    /// Materials follow the scenes' own level where there is one.
    void SetManagerQuality(QualityManager::QualityLevel level);
    void UpdateMaterial();
    void SetShaderLodLinear(Shader& shader);
    void OnQualityChange(QualityManager::QualityLevel last, QualityManager::QualityLevel cur);

protected:
    void Start() override;
    void OnDestroy() override;

private:
    MaterialQuality m_MaterialQuality = MaterialQuality::None;
    Ref<XStreamScene> m_XStreamScene;
};

ENUMERATION(XSceneMatQuality::MaterialQuality)
