#pragma once

#include "client/core/QualityManager.h"
#include "client/scene/scenes/XStreamScene.h"
#include "engine/objects/Component.h"
#include "engine/rendering/materials/Shader.h"

/// Applies the quality level to a scene: shaders, water, terrain and streamed parts. The scene register adds it to each
/// scene's root.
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

    std::int32_t memorySize = 2048; ///< in MB; only devices with more memory load all streamed parts

    MaterialQuality materialQuality() const { return m_MaterialQuality; }
    void setMaterialQuality(MaterialQuality quality);
    /// Material quality follows the scenes' own level, if there is one.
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
