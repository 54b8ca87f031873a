#pragma once

#include "client/assets/AssetInternalLoader.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/State.h"

/// Keeps the small scene behind a view alive when scenes change, for the next view that uses the same one.
class XFakeManager : public Component
{
    REGISTERED(XFakeManager)

public:
    static inline State<Ref<XFakeManager>> s_Instance;
    static inline State<bool> isGuanbi =
        false; ///< closed: the scene stays hidden, and a running load is ignored

    static inline State<Ref<Component>> shownBy; ///< last view that requested the scene

    /// Created on first use.
    static XFakeManager* Instance();

    Action<> onCompleteFun; ///< called once, when a new scene is loaded
    SceneObject* FakeScene() const { return m_Prefab; }
    std::string FakeSceneName;

    /// Loads a template. Only the last request is shown.
    void CreateFakeScene(const std::string& scene);
    void UnloadFakeScene();

protected:
    void LateUpdate() override;

private:
    void OnLoaded(AssetManagement::AssetInternalLoader* loader);

    Ref<AssetManagement::AssetInternalLoader> m_LoadScene;
    Ref<SceneObject> m_Prefab;
};
