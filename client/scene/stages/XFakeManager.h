#pragma once

#include "client/assets/AssetInternalLoader.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/State.h"

/// Keeps the little scene behind a view alive across all scene changes, for the next view that wants the same one.
class XFakeManager : public Component
{
    REGISTERED(XFakeManager)

public:
    static inline State<Ref<XFakeManager>> s_Instance;
    static inline State<bool> isGuanbi =
        false; ///< closed: it stays hidden, and one that still loads is not used

    static inline State<Ref<Component>> shownBy; ///< the view that asked for it last

    /// Made at the first use.
    static XFakeManager* Instance();

    Action<> onCompleteFun; ///< once, when a new one is there
    SceneObject* FakeScene() const { return m_Prefab; }
    std::string FakeSceneName;

    /// Loads a template. Only the last one asked for is shown.
    void CreateFakeScene(const std::string& scene);
    void UnloadFakeScene();

protected:
    void LateUpdate() override;

private:
    void OnLoaded(AssetManagement::AssetInternalLoader* loader);

    Ref<AssetManagement::AssetInternalLoader> m_LoadScene;
    Ref<SceneObject> m_Prefab;
};
