/*
 * Loads the template with the set name and puts its instance below the loader's object. A new name
 * first runs Clear, which drops the load and gives the old instance back; the next load waits for
 * Start and for an active object. Once loaded, the instance gets its place, layer, particle mask,
 * sorting, stencil and sprites, and then the event is raised. Activation and listeners run other
 * code that may set another name meanwhile, so several steps check again what is current.
 */
#include "client/scene/loaders/PrefabLoader.h"

#include "client/assets/AssetCache.h"
#include "client/assets/AssetUtility.h"
#include "client/assets/AssetWanted.h"
#include "client/assets/GopManager.h"
#include "client/assets/XShader.h"
#include "client/core/EngineExtension.h"
#include "client/scene/loaders/ModelStencilUtility.h"
#include "client/scene/quality/QualityCtrlUtilty.h"
#include "engine/animation/AnimationController.h"
#include "engine/objects/Register.h"
#include "engine/rendering/renderers/ParticleRenderer.h"

using AssetManagement::AssetCache;
using AssetManagement::AssetUtility;
using AssetManagement::HeldAsset;
using AssetManagement::ObjectLoad;
using EffectMaskingMode = PrefabLoader::EffectMaskingMode;

REGISTER_ENUM(PrefabLoader::Layer)
{
    c.Value("None", PrefabLoader::Layer::None);
    c.Value("Default", PrefabLoader::Layer::Default);
    c.Value("UI", PrefabLoader::Layer::UI);
    c.Value("UIModel", PrefabLoader::Layer::UIModel);
    c.Value("GUI3DX", PrefabLoader::Layer::GUI3DX);
}

REGISTER_ENUM(PrefabLoader::EffectMaskingMode)
{
    c.Value("NoMasking", EffectMaskingMode::NoMasking);
    c.Value("VisibleInsideMask", EffectMaskingMode::VisibleInsideMask);
    c.Value("VisibleOutSideMask", EffectMaskingMode::VisibleOutSideMask);
}

REGISTER(PrefabLoader, Component)
{
    using T = PrefabLoader;
    c.Interface<IModelStencilable>();
    c.Field<&T::m_AssetName>("m_AssetName", Marks::Content);
    c.Field<&T::layer>("layer");
    c.Field<&T::setChildLayer>("setChildLayer");
    c.Field<&T::effectMaskMode>("effectMaskMode");
    c.Field<&T::isSrollMask>("isSrollMask");
    c.Field<&T::isControl>("isControl");
    c.Field<&T::isPool>("isPool");
    c.Field<&T::ctrlQuality>("ctrlQuality");
    c.Field<&T::prab_position>("prab_position");
    c.Field<&T::prab_rotation>("prab_rotation");
    c.Field<&T::prab_scale>("prab_scale");
    c.Field<&T::lastAssetName>("lastAssetName", Marks::ReadWrite);
    c.Field<&T::m_OnComplete>("m_OnComplete", "onComplete");
    c.Field<&T::m_CompleteDisabled>("m_CompleteDisabled", "completeDisabled");
    c.Field<&T::m_sortingOrder>("m_sortingOrder", "sortingOrder");
    c.Field<&T::m_isUI>("m_isUI", "isUI");
    c.Field<&T::m_CheckModelStencil>("m_CheckModelStencil", Marks::Content);
    c.Field<&T::m_ErrorSprite>("m_ErrorSprite", Marks::Content);
    c.Field<&T::xOrder>("xOrder");
    c.Property<&T::assetName, &T::setAssetName>("assetName");
    c.Property<&T::loadGameObject>("loadGameObject");
    c.Operation<&T::Clear>("Clear");
    c.Operation<&T::SetupModelStencil>("SetupModelStencil");
    c.Operation<&T::GoodItemClear>("GoodItemClear");
    c.Operation<&T::SetEffectAvtive>("SetEffectAvtive");
    c.Operation<&T::SetEffectGray>("SetEffectGray");
    c.Operation<&T::PlayAnimation>("PlayAnimation");
    c.Operation<&T::RenderProperty_SetTexture>("RenderProperty_SetTexture");
}

void PrefabLoader::setAssetName(const std::string& name)
{
    // The same name again neither reloads nor drops the listeners, as Clear is not reached.
    if (name == m_AssetName)
        return;
    const std::string next = name; // it may be the one that is cleared
    Clear();
    lastAssetName = std::exchange(m_AssetName, next);
    AssetManagement::FindsAsset(next);
    // Before Start the name is only stored, so several names set in a row lead to one load, of the
    // last.
    if (!m_isStart)
        return;
    // An inactive object notes that a load is due, and OnEnable makes up for it. The flag is also
    // set for an empty name; OnEnable tests the name before it loads.
    needOnEnableLoad = !sceneObject()->activeInHierarchy();
    if (!needOnEnableLoad && !m_AssetName.empty())
        LoadPrefab();
}

void PrefabLoader::Start()
{
    m_isStart = true;
    if (!m_AssetName.empty() && !m_load.isLoading() && !m_InstanceGameObject)
        LoadPrefab();
}

void PrefabLoader::OnEnable()
{
    // The flag is cleared whatever the other tests say, so a later activation does not load again.
    if (std::exchange(needOnEnableLoad, false) && !m_AssetName.empty() && !m_InstanceGameObject)
        LoadPrefab();
}

void PrefabLoader::LoadPrefab()
{
    // Kept because Clear must give the instance back under the name it was loaded with, which can
    // differ from m_AssetName.
    m_loadedName = AssetUtility::GetLowLevelAssetName(m_AssetName);
    // Clear reads isPool again to decide where the instance goes, so it must not change between
    // the load and Clear.
    m_load.Start(
        {.name = m_loadedName, .pool = isPool ? GopManager::UIPrefabLoader : nullptr, .parent = transform()},
        [this](SceneObject* instance)
        {
            // A load without a result shows nothing and does not raise the event.
            if (instance)
                InitGameObject(instance);
        });
}

void PrefabLoader::InitGameObject(Ref<SceneObject> instance)
{
    // Set before Place, because activation may run code that calls Clear, and Clear must find this
    // instance to give it back.
    m_InstanceGameObject = instance;
    if (instance)
        Place(*instance);
    if (m_InstanceGameObject != instance) // what came to life there has asked for something else
        return;
    UpdateSorting();
    SetupModelStencil();
    // Serves the sprites that were asked for while no instance was there; later requests start
    // their own routine.
    for (const auto& [relative, sprite] : m_wantedSprites)
        StartRoutine(LoadSprite(relative));
    // The local reference keeps the event alive during the call, since a listener may destroy this
    // component and OnDestroy lets go of the member.
    if (const Ref<PrefabLoaderEvent> event = m_OnComplete)
        event->Invoke();
}

void PrefabLoader::Place(SceneObject& object)
{
    const Ref<SceneObject> instance = &object;
    instance->SetActive(true);
    if (ctrlQuality)
        QualityCtrlUtilty::MyEffectCtrl(instance);
    // Asked again because the steps above run other code, which may have done away with the
    // object.
    if (!instance)
        return;
    Transform& place = *instance->transform();
    place.SetParent(transform(), false);
    // Follows SetParent, since these values count relative to the new parent. They replace the
    // template's own.
    place.SetLocal(prab_position, FromEuler(prab_rotation), prab_scale);
    // Must stay in the order of Layer, whose value is the index: UIModel is 3 and finds "UIModel".
    static constexpr const char* c_layers[] = {"", "Default", "UI", "UIModel", "GUI3DX"};
    // None keeps the template's layers. A negative value becomes a huge index in the cast, and is
    // skipped like one above 4.
    if (const auto index = static_cast<std::size_t>(layer); index > 0 && index < std::size(c_layers))
        EngineExtension::SetLayer(place, c_layers[index], setChildLayer);
    // isSrollMask wins over the mode: together with VisibleOutSideMask the result is still
    // VisibleInside.
    const MaskInteraction mask =
        isSrollMask || effectMaskMode == EffectMaskingMode::VisibleInsideMask ? MaskInteraction::VisibleInside
        : effectMaskMode == EffectMaskingMode::VisibleOutSideMask ? MaskInteraction::VisibleOutside
                                                                  : MaskInteraction::None;
    // Written for None as well, so an instance from the pool does not keep the mask of an earlier
    // use.
    instance->ForEachInChildren<ParticleRenderer>(false, [&](ParticleRenderer& particles)
                                                  { particles.maskInteraction = mask; });
    // Switches off the loader's object, not just the instance. InitGameObject still goes on to
    // sorting, stencil and event, unless this has replaced the instance.
    if (m_CompleteDisabled)
        sceneObject()->SetActive(false);
}

// Finds or adds the sorting component once and keeps it in xOrder. The loader's own order and isUI
// go into a component added here, at that moment; later changes of them do not reach it.
void PrefabLoader::UpdateSorting()
{
    if (!xOrder)
        xOrder = GetComponent<XGUI::XSortingOrder>();
    if (!xOrder)
    {
        xOrder = AddComponent<XGUI::XSortingOrder>();
        xOrder->setIsUI(m_isUI);
        xOrder->setSortingOrder(m_sortingOrder);
    }
    xOrder->UpdateSortingOrder();
}

bool PrefabLoader::SetupModelStencil()
{
    if (!m_CheckModelStencil || !m_InstanceGameObject)
        return false;
    // A mask that was found is kept for later calls, while a search without result is repeated
    // next time.
    if (!m_IModelStencil)
        m_IModelStencil = sceneObject()->GetComponentInParent(ClassOf<IModelStencil>());
    auto* stencil = dynamic_cast<IModelStencil*>(m_IModelStencil.get());
    if (!stencil)
        return false;
    // A value of 0 or less first takes the models out of the stencil. The mask is called in either
    // case, and the result is true.
    if (stencil->StencilRef() <= 0)
        ModelStencilUtility::TryRemoveRendererFromStencil(m_InstanceGameObject);
    stencil->TryGetRendererNdoProcess(m_InstanceGameObject, static_cast<int>(CompareFunction::Equal));
    return true;
}

void PrefabLoader::Clear()
{
    m_load.Drop();
    m_wantedSprites.clear();
    // The member is already null when GiveBack runs, so a nested Clear cannot give the same object
    // back twice.
    ObjectLoad::GiveBack(std::exchange(m_InstanceGameObject, nullptr),
                         isPool ? GopManager::UIPrefabLoader : nullptr, m_loadedName);
    // The sprites are let go after the instance whose renderers show them.
    m_sprites.clear();
    if (m_OnComplete)
        m_OnComplete->RemoveAllListeners();
}

void PrefabLoader::OnDestroy()
{
    Clear();
    m_OnComplete = nullptr;
}

// Deactivates objects but keeps the name and the instance. Setting the same name again therefore
// shows nothing; SetEffectAvtive(true) reactivates the instance itself.
void PrefabLoader::GoodItemClear()
{
    for (const Ref<Transform>& child : EngineExtension::FindAllChilds(*transform()))
        if (child)
            child->sceneObject()->SetActive(false);
}

void PrefabLoader::SetEffectAvtive(bool b)
{
    if (m_InstanceGameObject)
        m_InstanceGameObject->SetActive(b);
}

void PrefabLoader::SetEffectGray(bool isGray)
{
    // Without grey the start colour becomes white, whatever the template had.
    const Color color = isGray ? Color{0.5f, 0.5f, 0.5f, 1} : c_white;
    if (m_InstanceGameObject)
        m_InstanceGameObject->ForEachInChildren<ParticleSystem>(false, [&](ParticleSystem& particles)
                                                                { particles.startColor = color; });
}

void PrefabLoader::PlayAnimation(const std::string& clipName)
{
    // Looks on the instance's top object, not on those below it.
    auto* animator =
        m_InstanceGameObject ? m_InstanceGameObject->GetComponent<AnimationController>() : nullptr;
    if (animator)
        animator->Play(clipName);
}

void PrefabLoader::RenderProperty_SetTexture(const std::string& relative, const std::string& spriteAssetName,
                                             bool isGrey)
{
    // An empty sprite name is ignored and does not take the present sprite away.
    if (relative.empty() || spriteAssetName.empty())
        return;
    // Stored even without an instance, for InitGameObject to serve. A newer request for the path
    // overwrites this one.
    m_wantedSprites[relative] = {spriteAssetName, isGrey};
    if (m_InstanceGameObject)
        StartRoutine(LoadSprite(relative));
}

// Needs an instance and an entry for the path when it starts, which both callers see to. The path
// is taken by value because the routine outlives the call.
Ref<Routine> PrefabLoader::LoadSprite(std::string relative)
{
    // A copy, as the entry can change or vanish while the routine waits.
    const auto [name, isGrey] = m_wantedSprites.at(relative);
    const Ref<Renderer> renderer =
        EngineExtension::FindComponent<Renderer>(*m_InstanceGameObject->transform(), relative);
    HeldAsset<Sprite> sprite;
    // A name found in neither place ends here and leaves the renderer as it is; the error sprite
    // is for a load that yields nothing.
    if (!AssetCache::ContainsRawObject(name) && !AssetManagement::FindsAsset(name))
        co_return;
    co_await sprite.Load(name);
    const auto wanted = m_wantedSprites.find(relative);
    // The renderer may be gone, or Clear may have emptied the map. If A and then B were wanted
    // here, the routine for A finds B and stops.
    if (!renderer || wanted == m_wantedSprites.end() || wanted->second.name != name)
        co_return;
    SetMaterial(*renderer, sprite ? sprite.get() : m_ErrorSprite.get(), isGrey);
    // Replaces the sprite held for this path only now that the renderer no longer shows it.
    m_sprites[relative] = std::move(sprite);
}

void PrefabLoader::SetMaterial(Renderer& renderer, Sprite* sprite, bool isGrey)
{
    // Made on first need and shared by later grey requests. Without the shader the renderer keeps
    // its material, and just the texture changes.
    if (isGrey && !m_GrayMaterial)
        if (Shader* shader = XShader::GetShader("X_Shader/D_Particles/Particles Desaturate"))
            m_GrayMaterial = New<Material>(shader);
    if (isGrey && m_GrayMaterial)
        renderer.setSharedMaterial(m_GrayMaterial);
    // Asked for after the exchange, so that the texture goes to the material now in use.
    if (Material* material = renderer.material())
        material->setMainTexture(sprite ? sprite->texture() : nullptr);
}
