#pragma once

#include "client/assets/HeldAsset.h"
#include "client/assets/ObjectLoad.h"
#include "client/gui/screen/XSortingOrder.h"
#include "client/scene/loaders/IModelStencil.h"
#include "engine/objects/Event.h"
#include "engine/objects/SceneObject.h"
#include "engine/rendering/materials/Material.h"
#include "engine/rendering/textures/Sprite.h"

class Renderer;

/// Shows one object template, by its asset name, below its own object. Another name takes the place of what it shows.
class PrefabLoader : public Component, public IModelStencilable
{
    REGISTERED(PrefabLoader)

public:
    using PrefabLoaderEvent = Event<>;

    enum class Layer : std::int32_t
    {
        None = 0, ///< as the template has it
        Default = 1,
        UI = 2,
        UIModel = 3,
        GUI3DX = 4
    };
    /// How masks of the interface cut its particles.
    enum class EffectMaskingMode : std::int32_t
    {
        NoMasking = 0,
        VisibleInsideMask = 1,
        VisibleOutSideMask = 2
    };

    Layer layer = Layer::None;
    bool setChildLayer = false; ///< the layer counts for all below, too; effects in a screen need it
    EffectMaskingMode effectMaskMode = EffectMaskingMode::NoMasking;
    bool isSrollMask =
        false; ///< stands in a scroll view: particles show inside the mask, whatever the mode says
    bool isControl = true;    ///< stored for scripts
    bool isPool = false;      ///< what it shows comes from the shared pool, and goes back there
    bool ctrlQuality = false; ///< effects follow the quality level
    Vector3 prab_position{0}, prab_rotation{0}, prab_scale{1};

    /// What it shows, as soon as that is there. Nothing is loaded while its object is inactive.
    const std::string& assetName() const { return m_AssetName; }
    void setAssetName(const std::string& name);
    std::string lastAssetName; ///< the name before
    SceneObject* loadGameObject() const { return m_InstanceGameObject; }

    /// Each time that something new stands there. A change of the name drops the listeners of scripts.
    PrefabLoaderEvent* onComplete() const { return m_OnComplete; }

    /// Ends up inactive itself.
    bool completeDisabled() const { return m_CompleteDisabled; }
    void setCompleteDisabled(bool disabled) { m_CompleteDisabled = disabled; }
    Ref<XGUI::XSortingOrder> xOrder; ///< on its own object
    // Of the sorting component that it adds when its object has none.
    int sortingOrder() const { return m_sortingOrder; }
    void setSortingOrder(int order) { m_sortingOrder = order; }
    bool isUI() const { return m_isUI; }
    void setIsUI(bool isUI) { m_isUI = isUI; }

    /// Shows nothing, and forgets who listens.
    void Clear();
    /// Cuts what it shows to the mask around it; false when there is none.
    bool SetupModelStencil();
    /// Hides everything below its object.
    void GoodItemClear();

    // With what it shows; nothing happens without.
    void SetEffectAvtive(bool b);
    void SetEffectGray(bool isGray);
    void PlayAnimation(const std::string& clipName);
    /// Puts a sprite on the renderer at that path, as soon as that is loaded. The last one wanted there holds.
    void RenderProperty_SetTexture(const std::string& relative, const std::string& spriteAssetName,
                                   bool isGrey);

protected:
    void OnEnable() override;
    void Start() override;
    void OnDestroy() override;

private:
    void LoadPrefab();
    void InitGameObject(Ref<SceneObject> instance);
    void Place(SceneObject& instance);
    void UpdateSorting();
    Ref<Routine> LoadSprite(std::string relative);
    void SetMaterial(Renderer& renderer, Sprite* sprite, bool isGrey);

    Ref<PrefabLoaderEvent> m_OnComplete = New<PrefabLoaderEvent>();
    std::string m_AssetName;
    bool m_isStart = false;
    bool needOnEnableLoad = false; ///< waits until its object is active
    bool m_CompleteDisabled = false;
    bool m_CheckModelStencil = false; ///< there may be a mask around it
    bool m_isUI = false;
    int m_sortingOrder = 0;
    AssetManagement::ObjectLoad m_load{this};
    std::string m_loadedName; ///< of the variant for this device
    Ref<SceneObject> m_InstanceGameObject;
    Ref<Component> m_IModelStencil; ///< the mask around it, once found
    Ref<Sprite> m_ErrorSprite;      ///< in place of one that cannot be loaded
    Ref<Material> m_GrayMaterial;
    struct WantedSprite
    {
        std::string name;
        bool isGrey = false;
    };
    // By the renderers' paths.
    std::map<std::string, WantedSprite> m_wantedSprites;
    std::map<std::string, AssetManagement::HeldAsset<Sprite>> m_sprites;
};

ENUMERATION(PrefabLoader::Layer)
ENUMERATION(PrefabLoader::EffectMaskingMode)
