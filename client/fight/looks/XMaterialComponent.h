#pragma once

#include "client/assets/HeldAsset.h"
#include "client/core/LatestRequest.h"
#include "client/core/QualityManager.h"
#include "engine/objects/State.h"
#include "engine/rendering/renderers/Renderer.h"

/// Changes how one character's model is drawn, without a change of the materials that others share with it.
class XMaterialComponent : public Component
{
    REGISTERED(XMaterialComponent)

public:
    bool uiShow = false;         ///< stands in the interface
    bool foceLowQuality = false; ///< follows the quality level; else it has low detail outside the interface
    bool isUpdateOrder = false;  ///< draws hair that it changes to after the rest

    /// Takes the model's renderers; again after `Reset`.
    void Initialize();
    /// Everything is drawn as the template has it.
    void Reset();

    /// Other shaders: the name in place of their own, and an ending to it. Without either, their own ones again. True when
    /// something changed.
    bool UpdateMaterialShader(const std::string& repShaderName, const std::string& extShaderName);
    void UpdateMaterialKeyword();
    void UpdateMaterialLight(bool enabled, Vector3 dir, Color color);
    // Models with one renderer only. 0xAARRGGBB; 0 removes the colour.
    void UpdateMaterialColor(std::int32_t part, std::uint32_t color);
    void UpdateHairColor(std::uint32_t colorStr);
    void ChangeHairMaterial(const std::string& name);

    /// Another material shows the body in the same colours.
    static void CopyDyes(const Material& from, Material& to);

    static constexpr const char* c_xray = "Xray"; ///< the ending for shapes that show through walls

private:
    struct MaterialInfo
    {
        Ref<Renderer> renderer;
        std::vector<Ref<Material>> sharedMaterials; ///< of the template
        int sortingOrder;
    };

    /// Calls with each of the model's own materials, and that of the template.
    template <class F>
    void ForEach(F&& act);
    template <class F>
    void ForOnly(F&& act);
    Ref<Routine> LoadHairMaterial(std::string name);

    std::vector<MaterialInfo> m_MaterialInfos;
    AssetManagement::HeldAsset<Material> m_hairMaterial;
    LatestRequest m_hairLoad;
    bool m_IsInitialize = false;
};

/// Keeps the materials of a story's character at the quality that is set for characters.
class XAvatarPartMaterialQuality : public Component
{
    REGISTERED(XAvatarPartMaterialQuality)

public:
    /// The setting for characters alone.
    static inline State<std::string> GLOBAL_AVATAR_QUALITY{"GLOBAL_AVATAR_QUALITY"};

    bool isUI = false;
    bool materialAutoQuality = false;

    void MaterialQualityUpdate();
    static void MaterialKeyword(Material& mat, bool isUI, bool materialAutoQuality);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void OnGloableQuality(QualityManager::QualityLevel last, QualityManager::QualityLevel cur);
};
