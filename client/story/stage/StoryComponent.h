#pragma once

#include "client/assets/AssetInternalLoader.h"
#include "client/scene/posteffects/StoryCameraEnv.h"

/// Loads a story for the scripts, which activate it when everything is ready. The player may stand in it meanwhile.
class StoryComponent : public Component
{
    REGISTERED(StoryComponent)

public:
    std::string error;   ///< why the last load brought nothing
    Action<> onComplete; ///< once for each load, whether it succeeded or not
    Action<float /*progress*/> onProgress;
    Ref<BloomParams> bloomParams; ///< for the cameras of the next story

    void LoadAsset(const std::string& assetName);
    /// The player follows the node at that path of the story; an empty path lets go.
    void SetAttachTarget(const std::string& relative) const;
    void ActiveStoryGameObject() const;
    void SetParameter(float threshold, float intensity, float blursize, Vector3 tonemapping);
    /// Ends the story at once: of the next one, scripts hear nothing that belongs to this one.
    void Destory();

    SceneObject* curObj() const { return m_GameObject; }
    AssetManagement::AssetInternalLoader* assetLoader() const { return m_loader; }

protected:
    void OnCreate() override;
    void OnDisable() override;

private:
    Ref<Routine> Load(std::string name);
    void Prepare(SceneObject& story) const;
    void EndStory();
    void Fail(std::string reason);

    std::string m_AssetName;
    Ref<SceneObject> m_GameObject;
    Ref<AssetManagement::AssetInternalLoader> m_loader;
    Ref<Routine> m_loading;
};
