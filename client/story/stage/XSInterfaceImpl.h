#pragma once

#include "client/core/XSInterface.h"

/// The game, as the components of stories and scenes see it.
class XSInterfaceImpl final : public XSInterface::GameInterface
{
public:
    void LoadAsset(const std::string& assetName, std::function<void(Object*)> callback) override;
    Ref<Waitable> LoadAssetCoroutine(const std::string& assetName) override;
    Ref<Routine> LoadStoryPartCoroutine(StoryPartRequest part,
                                        std::function<void(StoryPartRequest&)> callback) override;
    void DestroyAsset(Object* obj, float t = 0) override;
    bool CacheContainsRawObject(const std::string& assetName) override;
    bool CacheContainsRawObject(const Object* obj) override;
    Object* CacheInstantiateRawObject(const std::string& assetName, const Class& kind,
                                      Transform* parent = nullptr) override;

    void CallEntityFunction(const std::string& func, const std::vector<Value>& args,
                            bool useCallEntity = false) override;
    Object* FindXSceneObject(const Class* type = nullptr, const std::string& relative = {}) override;
    Ref<StoryAvatarPart> GetMainAvatarPart(std::int32_t type) override;

    void SetAvatarPartMatQuality(SceneObject& go, bool isUI) override;
    void SetBloomQuality(SceneObject& go, bool isUI) override;
    void AddCastShadow(Renderer* renderer, bool isUI) override;
    void RemoveCastShadow(Renderer* renderer, bool isUI) override;
    void ChangeWeather(std::int32_t weather, std::int32_t skylight) override;
    void DoLuaAction(double actionCode, const std::string& type) override;

    void ChangeTextToTextMesh(const std::string& content, SceneObject* go) override;
    void AddTouchDrag(SceneObject* go, const Action<PointerEvent*>& callback) override;
    void AddTouchPinch(SceneObject* go, const Action<float>& callback) override;
    void AddNoDrawingView(SceneObject* go) override;

    Color GetUintToColor(std::uint32_t color) override;
    std::int32_t GetQualityLevel() override;
    void AddQualityEvent(const Action<std::int32_t, std::int32_t>& action) override;
    void RemovieQualityEvent(const Action<std::int32_t, std::int32_t>& action) override;
    bool IsHXMode() override;
    Camera* GetMainCamera() override;
};
