#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Math.h"
#include "engine/objects/Routine.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/State.h"

class Camera;
class ControllerAsset;
class PointerEvent;
class Renderer;

/// What a story wants one part of a character to wear, and its templates as far as they are there.
/// `XStoryAvatarChangeControl.PartInfo` to scripts.
class StoryPartRequest : public Counted
{
    REGISTERED(StoryPartRequest)

public:
    std::int32_t ptype = 0;
    std::int32_t attType = 0; ///< the part that it hangs on; -1 for none
    std::string attBoneName;
    std::string assetName, bodyAssetName, faceAssetName, hairAssetName, boneEffectName;
    Ref<SceneObject> assetPrefab, bodyAssetPrefab, faceAssetPrefab, hairAssetPrefab, boneEffectAssetPrefab;

    /// Those that were found for a copy of it.
    void TakeTemplates(const StoryPartRequest& served)
    {
        assetPrefab = served.assetPrefab;
        bodyAssetPrefab = served.bodyAssetPrefab;
        faceAssetPrefab = served.faceAssetPrefab;
        hairAssetPrefab = served.hairAssetPrefab;
        boneEffectAssetPrefab = served.boneEffectAssetPrefab;
    }
};

enum class StoryPartType : std::int32_t
{
    None = -1,
    Mount = 0,
    Body = 1,
    Head = 2,
    RWeapon = 3,
    LWeapon = 4,
    Wings = 5,
    HeadBar = 6,
    Chest = 7,
    BackAdorn = 8,
    Cloak = 9,
    Horcrux = 10,
    Footprint = 11,
    Soul = 12,
    Face = 13
};

/// One part of a character that a story builds. `XSCreateStoryAvatar.AvatarPartInfo` to content.
class StoryAvatarPart : public Counted
{
    REGISTERED(StoryAvatarPart)

public:
    StoryPartType ptype = StoryPartType::None;
    StoryPartType attType = StoryPartType::None;
    std::string attBoneName;
    Ref<SceneObject> sklPrefab, meshPrefab, boneEffect;
    Ref<ControllerAsset> controller;
    bool isCopyMain = false; ///< skeleton and mesh are those of the local player
};

/// client/story registers them under the name of the class that they belong to.
template <>
const Class& ClassOf<StoryPartType>();

/// How the components of stories and scenes reach the game. Until the launcher has installed it, before the first
/// script of the game runs, each of them does without.
struct XSInterface
{
    REGISTERED_VALUE(XSInterface)

    class GameInterface : public Counted
    {
        REGISTERED(GameInterface)

    public:
        /// Calls once, with none when it fails. The caller gives the asset back with `DestroyAsset`.
        virtual void LoadAsset(const std::string& assetName, std::function<void(Object*)> callback) = 0;
        /// To wait for; the cache has the asset afterwards. None when there is no such asset.
        virtual Ref<Waitable> LoadAssetCoroutine(const std::string& assetName) = 0;
        /// Fills in the templates that are missing and have a name, then calls.
        virtual Ref<Routine> LoadStoryPartCoroutine(StoryPartRequest part,
                                                    std::function<void(StoryPartRequest&)> callback) = 0;
        virtual void DestroyAsset(Object* obj, float t = 0) = 0;
        virtual bool CacheContainsRawObject(const std::string& assetName) = 0;
        virtual bool CacheContainsRawObject(const Object* obj) = 0;
        /// None when the asset is not loaded or of another kind.
        virtual Object* CacheInstantiateRawObject(const std::string& assetName, const Class& kind,
                                                  Transform* parent = nullptr) = 0;
        template <class T>
        T* CacheInstantiateRawObject(const std::string& assetName, Transform* parent = nullptr)
        {
            return static_cast<T*>(CacheInstantiateRawObject(assetName, ClassOf<T>(), parent));
        }

        /// A method of the local player's script object, or of its entity.
        virtual void CallEntityFunction(const std::string& func, const std::vector<Value>& args,
                                        bool useCallEntity = false) = 0;
        /// Below the root of the active game scene: a component of the kind, the scene object, or the transform.
        virtual Object* FindXSceneObject(const Class* type = nullptr, const std::string& relative = {}) = 0;
        /// With a reference to each template, which the caller gives back.
        virtual Ref<StoryAvatarPart> GetMainAvatarPart(std::int32_t type) = 0;

        virtual void SetAvatarPartMatQuality(SceneObject& go, bool isUI) = 0;
        virtual void SetBloomQuality(SceneObject& go, bool isUI) = 0;
        virtual void AddCastShadow(Renderer* renderer, bool isUI) = 0;
        virtual void RemoveCastShadow(Renderer* renderer, bool isUI) = 0;
        virtual void ChangeWeather(std::int32_t weather, std::int32_t skylight) = 0; ///< -1 changes nothing
        /// Raises an event of the scripts.
        virtual void DoLuaAction(double actionCode, const std::string& type) = 0;

        virtual void ChangeTextToTextMesh(const std::string& content, SceneObject* go) = 0;
        virtual void AddTouchDrag(SceneObject* go, const Action<PointerEvent*>& callback) = 0;
        virtual void AddTouchPinch(SceneObject* go, const Action<float>& callback) = 0;
        virtual void AddNoDrawingView(SceneObject* go) = 0;

        virtual Color GetUintToColor(std::uint32_t color) = 0; ///< from ARGB
        virtual std::int32_t GetQualityLevel() = 0;
        /// Hears the level before and the new one.
        virtual void AddQualityEvent(const Action<std::int32_t, std::int32_t>& action) = 0;
        virtual void RemovieQualityEvent(const Action<std::int32_t, std::int32_t>& action) = 0;
        virtual bool IsHXMode() = 0;
        virtual Camera* GetMainCamera() = 0;
    };

    static inline State<Ref<GameInterface>> gameInterface;
};
