/*
 * Turns the quality level into detail limits for shaders and a load level for the streamed parts.
 * Start and QualityManager::onChange both lead to SetManagerQuality, which picks a MaterialQuality
 * and informs the XStreamScene on the same object. A changed MaterialQuality makes UpdateMaterial
 * write new limits into shaders that are looked up by name, not taken from the scene's own
 * materials. Water objects get their own component in Start, and terrains get fixed values there
 * that don't depend on the level.
 */
#include "client/scene/scenes/XSceneMatQuality.h"

#include "client/assets/XShader.h"
#include "client/core/EngineExtension.h"
#include "client/scene/look/XEnvironmentSetting.h"
#include "client/scene/quality/WaterQuality.h"
#include "client/scene/scenes/XScene.h"
#include "engine/device/Device.h"
#include "engine/objects/Register.h"
#include "engine/rendering/renderers/ReflectiveWater.h"
#include "engine/rendering/stored/BasicWater.h"
#include "engine/rendering/stored/Terrain.h"

using QualityLevel = QualityManager::QualityLevel;
using MaterialQuality = XSceneMatQuality::MaterialQuality;

REGISTER_ENUM(XSceneMatQuality::MaterialQuality)
{
    c.Value("None", MaterialQuality::None);
    c.Value("Low", MaterialQuality::Low);
    c.Value("Mid", MaterialQuality::Mid);
    c.Value("Hih", MaterialQuality::Hih);
}

REGISTER(XSceneMatQuality, Component)
{
    c.Field<&XSceneMatQuality::memorySize>("memorySize");
    c.Property<&XSceneMatQuality::materialQuality, &XSceneMatQuality::setMaterialQuality>("materialQuality");
    c.Operation<&XSceneMatQuality::SetManagerQuality>("SetManagerQuality");
    c.Operation<&XSceneMatQuality::UpdateMaterial>("UpdateMaterial");
    c.Operation<&XSceneMatQuality::SetShaderLodLinear>("SetShaderLodLinear");
    c.Operation<&XSceneMatQuality::OnQualityChange>("OnQualityChange");
}

namespace
{
// These shaders get three steps of detail from SetShaderLodLinear; those listed in
// XEnvironmentSetting::shadersName get two.
constexpr const char* c_sceneShaders[] = {
    "X_Shader/B_Scene/Building-Full-PBR",
    "X_Shader/B_Scene/Terrain-Full-PBR",
    "X_Shader/B_Scene/t4m_terrain01",
    "X_Shader/B_Scene/Cloud Parallax",
};

bool IsLow(QualityLevel level)
{
    return level == QualityLevel::SLow || level == QualityLevel::Low;
}
} // namespace

void XSceneMatQuality::Start()
{
    for (const Class* kind : {&ClassOf<BasicWater>(), &ClassOf<ReflectiveWater>()})
        for (const Ref<Component>& water : sceneObject()->GetComponentsInChildren(*kind, true))
            EngineExtension::TryAddComponent<WaterQuality>(*water->sceneObject());
    // Has to be set before SetManagerQuality, which would otherwise skip the streamed parts until
    // the next change of level.
    m_XStreamScene = GetComponent<XStreamScene>();
    QualityManager::onChange.Add(this, &XSceneMatQuality::OnQualityChange);
    // The event tells of later changes only, so the present level is applied by hand.
    SetManagerQuality(QualityManager::currentLevel());
    sceneObject()->ForEachInChildren<Terrain>(true,
                                              [](Terrain& terrain)
                                              {
                                                  terrain.heightmapPixelError = 200;
                                                  terrain.drawsTreesAndFoliage = false;
                                                  terrain.baseMapResolution = 16;
                                              });
}

void XSceneMatQuality::OnDestroy()
{
    // The event is static and outlives this component, so the subscription has to end with it.
    QualityManager::onChange.Remove(this, &XSceneMatQuality::OnQualityChange);
}

void XSceneMatQuality::OnQualityChange(QualityLevel, QualityLevel cur)
{
    SetManagerQuality(cur);
}

void XSceneMatQuality::SetManagerQuality(QualityLevel level)
{
    const QualityLevel own = QualityManager::GetCustomQuality(XScene::GLOBAL_SCENE_MAT_QUALITY, level);
    // High and Shigh give Hih, SLow and Low give Low, and what remains gives Mid.
    const bool isHigh = own == QualityLevel::High || own == QualityLevel::Shigh;
    setMaterialQuality(IsLow(own) ? MaterialQuality::Low
                       : isHigh   ? MaterialQuality::Hih
                                  : MaterialQuality::Mid);
    // Full loading needs both enough memory and a level that isn't low. With memorySize at 2048, a
    // device with 4096 MB gets High at a middle level but Low at a low one, and a device with
    // exactly 2048 MB gets Low.
    if (m_XStreamScene)
        m_XStreamScene->setCurrentLoadLevel(Device::facts.systemMemory > memorySize && !IsLow(own)
                                                ? XStreamScene::LoadLevel::High
                                                : XStreamScene::LoadLevel::Low);
}

void XSceneMatQuality::setMaterialQuality(MaterialQuality quality)
{
    // The value starts as None, so the first level set by Start counts as a change and reaches the
    // shaders.
    if (std::exchange(m_MaterialQuality, quality) != quality)
        UpdateMaterial();
}

void XSceneMatQuality::UpdateMaterial()
{
    // A shader that isn't found is skipped and keeps its limit until a later update finds it.
    for (const char* name : c_sceneShaders)
        if (Shader* shader = XShader::GetShader(name))
            SetShaderLodLinear(*shader);
    // The comparison relies on the order of the enumerators. Mid already gives 300 here, while the
    // scene shaders above get 200.
    for (const std::string& name : XEnvironmentSetting::shadersName)
        if (Shader* shader = XShader::GetShader(name))
            shader->maximumDetail = m_MaterialQuality >= MaterialQuality::Mid ? 300 : 200;
}

void XSceneMatQuality::SetShaderLodLinear(Shader& shader)
{
    // None falls through to 100, the same as Low.
    shader.maximumDetail = m_MaterialQuality == MaterialQuality::Hih   ? 300
                           : m_MaterialQuality == MaterialQuality::Mid ? 200
                                                                       : 100;
}
