/*
 * Gives story components their access to the game: assets, the player's parts, script calls,
 * touch, shadows, weather and quality. The registrations describe the records and the interface by
 * name, with small wrappers where the registered signature differs from the C++ one. Many methods
 * just forward to a manager and do nothing if it is absent. Templates that come from
 * LoadStoryPartCoroutine or GetMainAvatarPart are the caller's to give back through DestroyAsset.
 */
#include "client/story/stage/XSInterfaceImpl.h"

#include "client/assets/AssetUtility.h"
#include "client/avatar/shadows/XProjShadow.h"
#include "client/core/EngineExtension.h"
#include "client/core/GameSdkData.h"
#include "client/core/QualityManager.h"
#include "client/core/XCamera.h"
#include "client/core/XLogger.h"
#include "client/core/XUtility.h"
#include "client/fight/looks/XAvatarPart.h"
#include "client/gui/images/XNoDrawingView.h"
#include "client/gui/texts/XTextMesh.h"
#include "client/gui/touch/XTouchDrag.h"
#include "client/gui/touch/XTouchPinch.h"
#include "client/scene/posteffects/BloomQuality.h"
#include "client/scene/scenes/WeatherManager.h"
#include "client/scene/scenes/XScene.h"
#include "client/scripts/ScriptEvents.h"
#include "engine/objects/Register.h"

using AssetManagement::AssetCache;
using AssetManagement::AssetInternalLoader;
using AssetManagement::AssetUtility;

REGISTER(StoryPartRequest, Counted)
{
    // The record is registered under this nested name too, which differs from its C++ name.
    c.Alias("XStoryAvatarChangeControl::PartInfo");
    using P = StoryPartRequest;
    c.Field<&P::ptype>("ptype");
    c.Field<&P::attType>("attType");
    c.Field<&P::attBoneName>("attBoneName");
    c.Field<&P::assetName>("assetName");
    c.Field<&P::bodyAssetName>("bodyAssetName");
    c.Field<&P::faceAssetName>("faceAssetName");
    c.Field<&P::hairAssetName>("hairAssetName");
    c.Field<&P::boneEffectName>("boneEffectName");
    c.Field<&P::assetPrefab>("assetPrefab");
    c.Field<&P::bodyAssetPrefab>("bodyAssetPrefab");
    c.Field<&P::faceAssetPrefab>("faceAssetPrefab");
    c.Field<&P::hairAssetPrefab>("hairAssetPrefab");
    c.Field<&P::boneEffectAssetPrefab>("boneEffectAssetPrefab");
}

REGISTER_FOREIGN(StoryPartType, "XSCreateStoryAvatar::AvatarPartType")
{
    c.Value("None", StoryPartType::None);
    c.Value("Mount", StoryPartType::Mount);
    c.Value("Body", StoryPartType::Body);
    c.Value("Head", StoryPartType::Head);
    c.Value("RWeapon", StoryPartType::RWeapon);
    c.Value("LWeapon", StoryPartType::LWeapon);
    c.Value("Wings", StoryPartType::Wings);
    c.Value("HeadBar", StoryPartType::HeadBar);
    c.Value("Chest", StoryPartType::Chest);
    c.Value("BackAdorn", StoryPartType::BackAdorn);
    c.Value("Cloak", StoryPartType::Cloak);
    c.Value("Horcrux", StoryPartType::Horcrux);
    c.Value("Footprint", StoryPartType::Footprint);
    c.Value("Soul", StoryPartType::Soul);
    c.Value("Face", StoryPartType::Face);
}

REGISTER(StoryAvatarPart, Counted)
{
    c.Alias("XSCreateStoryAvatar::AvatarPartInfo");
    using P = StoryAvatarPart;
    c.Field<&P::ptype>("ptype");
    c.Field<&P::attType>("attType");
    c.Field<&P::attBoneName>("attBoneName");
    c.Field<&P::sklPrefab>("sklPrefab");
    c.Field<&P::meshPrefab>("meshPrefab");
    c.Field<&P::boneEffect>("boneEffect");
    c.Field<&P::controller>("controller");
    c.Field<&P::isCopyMain>("isCopyMain");
}

REGISTER(XSInterface)
{
    c.Static<&XSInterface::gameInterface>("gameInterface", Marks::Read);
}

REGISTER(XSInterface::GameInterface, Counted)
{
    using G = XSInterface::GameInterface;
    // The method takes a std::function while the registered form takes an Action, so the callback
    // is wrapped.
    c.Operation<[](G& game, const std::string& assetName, Action<Object*> callback) {
        game.LoadAsset(assetName, [callback](Object* loaded) { callback(loaded); });
    }>("LoadAsset");
    c.Operation<&G::LoadAssetCoroutine>("LoadAssetCoroutine");
    // The load works on a copy of the request. The wrapper keeps the caller's own record alive
    // through a Ref, moves the templates that were found into it and passes that same record to
    // the callback.
    c.Operation<[](G& game, StoryPartRequest& part, Action<StoryPartRequest*> callback)
                {
                    return game.LoadStoryPartCoroutine(part,
                                                       [part = Ref(&part), callback](StoryPartRequest& served)
                                                       {
                                                           part->TakeTemplates(served);
                                                           callback(part);
                                                       });
                }>("LoadStoryPartCoroutine", {nullptr});
    c.Operation<&G::DestroyAsset>("DestroyAsset", {0.0});
    // Two methods share this name, so each overload is picked out by its parameter type.
    c.Operation<Overload<const std::string&>(&G::CacheContainsRawObject)>("CacheContainsRawObject");
    c.Operation<Overload<const Object*>(&G::CacheContainsRawObject)>("CacheContainsRawObject");
    // A template cannot be registered as such, so the kind is fixed to Object, which leaves the
    // choice of type to the caller.
    c.Operation<[](G& game, const std::string& assetName, Transform* parent) {
        return game.CacheInstantiateRawObject<Object>(assetName, parent);
    }>("CacheInstantiateRawObject", {nullptr});
    c.Operation<&G::FindXSceneObject>("FindXSceneObject", {nullptr, ""});
    c.Operation<&G::GetMainAvatarPart>("GetMainAvatarPart");
    c.Operation<&G::SetAvatarPartMatQuality>("SetAvatarPartMatQuality");
    c.Operation<&G::SetBloomQuality>("SetBloomQuality");
    c.Operation<&G::AddCastShadow>("AddCastShadow");
    c.Operation<&G::RemoveCastShadow>("RemoveCastShadow");
    c.Operation<&G::ChangeWeather>("ChangeWeather");
    c.Operation<&G::DoLuaAction>("DoLuaAction");
    c.Operation<&G::ChangeTextToTextMesh>("ChangeTextToTextMesh");
    c.Operation<&G::AddTouchDrag>("AddTouchDrag");
    c.Operation<&G::AddTouchPinch>("AddTouchPinch");
    c.Operation<&G::AddNoDrawingView>("AddNoDrawingView");
    c.Operation<&G::GetUintToColor>("GetUintToColor");
    c.Operation<&G::GetQualityLevel>("GetQualityLevel");
    c.Operation<&G::AddQualityEvent>("AddQualityEvent");
    c.Operation<&G::RemovieQualityEvent>("RemovieQualityEvent");
    c.Operation<&G::IsHXMode>("IsHXMode");
    c.Operation<&G::GetMainCamera>("GetMainCamera");
}

void XSInterfaceImpl::LoadAsset(const std::string& assetName, std::function<void(Object*)> callback)
{
    // The load begins even if nobody waits for its result, so a call without a callback still
    // requests the asset.
    AssetInternalLoader* loader = AssetUtility::LoadAsset<Object>(assetName);
    if (!callback)
        return;
    // A callback hears of failure as null, both when no loader could be made, which is reported at
    // once, and when the loader ends with an error.
    if (!loader)
        return callback(nullptr);
    loader->onComplete.Add([callback = std::move(callback)](AssetInternalLoader* done)
                           { callback(done->Error().empty() ? done->GetRawObject<Object>() : nullptr); });
}

Ref<Waitable> XSInterfaceImpl::LoadAssetCoroutine(const std::string& assetName)
{
    return AssetUtility::PreLoadAsset(assetName);
}

namespace
{
/// Loaded templates without an owner. If the load is cancelled, they are released.
struct Loaded
{
    std::vector<Ref<SceneObject>> templates;

    Loaded() = default;
    // A copy would release the same templates a second time.
    Loaded(const Loaded&) = delete;
    // Destroying a suspended routine also destroys its locals, so this runs if the load is dropped
    // during a wait. After a normal end the list is already empty.
    ~Loaded()
    {
        for (const Ref<SceneObject>& one : templates)
            AssetUtility::DestroyAsset(one);
    }
};

// Request and callback are taken by value because the routine outlives the call that started it;
// references could dangle after the first wait.
Ref<Routine> LoadPart(StoryPartRequest part, std::function<void(StoryPartRequest&)> callback)
{
    using P = StoryPartRequest;
    // Pairs the member that holds an asset's name with the member that receives its template, so
    // one loop serves all five pieces.
    struct Piece
    {
        std::string P::*name;
        Ref<SceneObject> P::*place;
    };
    static constexpr Piece c_pieces[] = {{&P::assetName, &P::assetPrefab},
                                         {&P::bodyAssetName, &P::bodyAssetPrefab},
                                         {&P::hairAssetName, &P::hairAssetPrefab},
                                         {&P::faceAssetName, &P::faceAssetPrefab},
                                         {&P::boneEffectName, &P::boneEffectAssetPrefab}};
    Loaded loaded;
    // The pieces load one after another: each wait ends before the next load begins.
    for (const Piece& piece : c_pieces)
    {
        // A template that the request already brings is kept and not entered in the list, so a
        // cancelled load does not release it.
        if (part.*piece.place || (part.*piece.name).empty())
            continue;
        const Ref<AssetInternalLoader> loader = AssetUtility::LoadAsset<Object>(part.*piece.name);
        if (!loader)
            continue;
        co_await loader;
        // A piece that fails leaves its place empty and the others go on, so the callback may
        // receive a request that is only partly filled.
        if (!loader->Error().empty())
            continue;
        // The template goes into both the list and the request. The list is what releases it if a
        // later piece is still loading when the routine is dropped.
        if (auto* found = loader->GetRawObject<SceneObject>())
            part.*piece.place = loaded.templates.emplace_back(found);
    }
    // This has to come before the callback and the end of the routine, or the destructor would
    // release templates that the caller now holds. Clearing drops the references without calling
    // DestroyAsset.
    loaded.templates.clear(); // they are the caller's now
    if (callback)
        callback(part);
}
} // namespace

Ref<Routine> XSInterfaceImpl::LoadStoryPartCoroutine(StoryPartRequest part,
                                                     std::function<void(StoryPartRequest&)> callback)
{
    return LoadPart(std::move(part), std::move(callback));
}

void XSInterfaceImpl::DestroyAsset(Object* obj, float t)
{
    AssetUtility::DestroyAsset(obj, t);
}

bool XSInterfaceImpl::CacheContainsRawObject(const std::string& assetName)
{
    return AssetCache::ContainsRawObject(assetName);
}

bool XSInterfaceImpl::CacheContainsRawObject(const Object* obj)
{
    return obj && AssetCache::ContainsRawObject(obj);
}

Object* XSInterfaceImpl::CacheInstantiateRawObject(const std::string& assetName, const Class& kind,
                                                   Transform* parent)
{
    // Only the cache is asked, so an asset that is not loaded gives null. The kind is checked on
    // the template itself, so a mismatch creates no instance that would have to be removed.
    const Object* raw = assetName.empty() ? nullptr : AssetCache::GetCacheRawObject(assetName);
    return raw && raw->classRecord().Is(kind) ? AssetCache::InstantiateObject(assetName, parent) : nullptr;
}

void XSInterfaceImpl::CallEntityFunction(const std::string& func, const std::vector<Value>& args,
                                         bool useCallEntity)
{
    if (!LuaState::isOpen())
        return;
    // The flag chooses between the player's table and the centity table within it. The chosen
    // table is also what the function receives as self.
    const std::string path =
        useCallEntity ? "FightRoleData.localPlayer.centity" : "FightRoleData.localPlayer";
    const auto entity = LuaState::Get<LuaTable>(path);
    if (!entity)
        return XLogger::WARNING_Format("XSInterfaceImpl::CallEntityFunction {0} null, funName={1}", path,
                                       func);
    const auto function = entity.GetPath<LuaValue>(func);
    if (!function.isFunction())
        return XLogger::WARNING_Format("XSInterfaceImpl::CallEntityFunction {0}:{1} is null", path, func);
    // Script tables count from 1, so args[0] is stored at 1.
    auto list = LuaTable::New();
    for (std::size_t i = 0; i < args.size(); ++i)
        std::visit(
            [&]<class T>(const T& value)
            {
                // A null argument leaves a gap. For 5, null, 7 only places 1 and 3 are set, and
                // the count 3 passed along makes unpack yield 5, nil, 7; the table's own length
                // would not be reliable with a gap.
                if constexpr (!std::is_same_v<T, std::nullptr_t>)
                    list.Set(i + 1, value);
            },
            args[i]);
    // An error in the script function ends here as a warning, so a story component that calls it
    // carries on.
    try
    {
        // The chunk returns a helper function, which at(0) picks out. The helper spreads the list
        // into separate arguments, with the entity in front as self.
        LuaState::Run("return function(f, self, list, n) f(self, table.unpack(list, 1, n)) end",
                      "=CallEntityFunction")
            .at(0)
            .Call(function, entity, list, static_cast<std::int64_t>(args.size()));
    }
    catch (const std::exception& error)
    {
        XLogger::WARNING_Format("XSInterfaceImpl::CallEntityFunction {0}:{1}  {2}", path, func, error.what());
    }
}

Object* XSInterfaceImpl::FindXSceneObject(const Class* type, const std::string& relative)
{
    const Ref<XScene>& scene = XScene::activeXScene;
    // Without an active scene, or with an empty path, nothing is searched and the result is null.
    return scene && !relative.empty() ? scene->FindObject(type, relative) : nullptr;
}

Ref<StoryAvatarPart> XSInterfaceImpl::GetMainAvatarPart(std::int32_t type)
{
    const XAvatar* avatar = XAvatar::main.get();
    // An empty result means that there is no player or no such part. Once the part exists a record
    // is returned, though either of its templates may be null.
    const XAvatarPart* part = avatar ? avatar->GetPart(type) : nullptr;
    if (!part)
        return {};
    const auto take = [](const std::string& name) -> SceneObject*
    {
        // The cached object is looked at first to learn whether it is a SceneObject. Only then is
        // it fetched with GetRawObject, whose result has to be given back, so a wrong type leaves
        // nothing to return.
        auto* found =
            name.empty() ? nullptr : dynamic_cast<SceneObject*>(AssetCache::GetCacheRawObject(name));
        return found ? AssetCache::GetRawObject<SceneObject>(name) : nullptr;
    };
    auto worn = New<StoryAvatarPart>();
    worn->sklPrefab = take(part->doneSkeletonPath());
    worn->meshPrefab = take(part->doneMeshPath());
    return worn;
}

void XSInterfaceImpl::SetAvatarPartMatQuality(SceneObject& go, bool isUI)
{
    auto* quality = EngineExtension::TryAddComponent<XAvatarPartMaterialQuality>(go);
    quality->isUI = isUI;
    // For the interface the automatic setting is left as it was, not switched off.
    if (!isUI)
        quality->materialAutoQuality = true;
    // Runs after the flags are set, so that the update works with the new values.
    quality->MaterialQualityUpdate();
    EngineExtension::TryAddComponent<XMaterialComponent>(go);
}

void XSInterfaceImpl::SetBloomQuality(SceneObject& go, bool isUI)
{
    // An object that already has the component keeps its present isUI, whatever is passed here.
    if (!go.GetComponent<BloomQuality>())
        go.AddComponent<BloomQuality>()->isUI = isUI;
}

// Interface and scene have separate shadows, and either may be null. A renderer must be removed
// with the same flag it was added with, or the other one is asked to remove it.
static XProjShadow* Shadows(bool isUI)
{
    return isUI ? XProjShadow::gui() : XProjShadow::scene();
}

void XSInterfaceImpl::AddCastShadow(Renderer* renderer, bool isUI)
{
    if (XProjShadow* shadows = Shadows(isUI))
        shadows->AddCast(renderer);
}

void XSInterfaceImpl::RemoveCastShadow(Renderer* renderer, bool isUI)
{
    if (XProjShadow* shadows = Shadows(isUI))
        shadows->RemoveCast(renderer);
}

void XSInterfaceImpl::ChangeWeather(std::int32_t weather, std::int32_t skylight)
{
    WeatherManager* manager = WeatherManager::Instance();
    // A value of -1 leaves that part as it is: 3 and -1 change the weather but not the skylight.
    if (manager && weather != -1)
        manager->SetWeather(weather);
    if (manager && skylight != -1)
        manager->SetSkylight(static_cast<WeatherManager::Skylight>(skylight));
}

void XSInterfaceImpl::DoLuaAction(double actionCode, const std::string& type)
{
    if (!LuaState::isOpen())
        return;
    // The event is raised under the given type, with the code in a table that also marks the call
    // as coming from C++. As a double, the code is exact for whole numbers up to 2 to the power of
    // 53.
    auto data = LuaTable::New();
    data.Set("isCSCall", true);
    data.Set("actionCode", actionCode);
    ScriptEvents::Raise(type, "ActionModule", data);
}

void XSInterfaceImpl::ChangeTextToTextMesh(const std::string& content, SceneObject* go)
{
    // Each call asks for a new component without looking for an earlier one, so this is meant for
    // an object that has no text yet.
    if (auto* text = go ? go->AddComponent<XGUI::XTextMesh>() : nullptr)
        text->setText(content);
}

void XSInterfaceImpl::AddTouchDrag(SceneObject* go, const Action<PointerEvent*>& callback)
{
    // The component delivers a Ref while the callback takes a plain pointer, hence the wrapper. It
    // holds its own copy of the callback, because the parameter is gone when a drag arrives.
    if (auto* drag = go ? go->AddComponent<XGUI::XTouchDrag>() : nullptr)
        drag->onDrag = [callback](const Ref<PointerEvent>& event) { callback(event); };
}

void XSInterfaceImpl::AddTouchPinch(SceneObject* go, const Action<float>& callback)
{
    if (auto* pinch = go ? go->AddComponent<XGUI::XTouchPinch>() : nullptr)
        pinch->onPinch = callback;
}

void XSInterfaceImpl::AddNoDrawingView(SceneObject* go)
{
    if (go)
        go->AddComponent<XGUI::XNoDrawingView>();
}

Color XSInterfaceImpl::GetUintToColor(std::uint32_t color)
{
    return XUtility::ColorOf(color);
}

std::int32_t XSInterfaceImpl::GetQualityLevel()
{
    return QualityManager::currentLevelInt();
}

void XSInterfaceImpl::AddQualityEvent(const Action<std::int32_t, std::int32_t>& action)
{
    // The action stays registered until RemovieQualityEvent is called with the same one, so a
    // listener has to take itself off before it goes away.
    QualityManager::onChangeEx.Add(action);
}

void XSInterfaceImpl::RemovieQualityEvent(const Action<std::int32_t, std::int32_t>& action)
{
    QualityManager::onChangeEx.Remove(action);
}

bool XSInterfaceImpl::IsHXMode()
{
    return GameSdkData::IsAndoridHX();
}

Camera* XSInterfaceImpl::GetMainCamera()
{
    return XCamera::mainCamera();
}
