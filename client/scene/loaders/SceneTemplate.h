#pragma once

#include "client/assets/HeldAsset.h"
#include "engine/objects/SceneObject.h"

/// Base of components that add a template to a scene in its first frame, by its name in the content.
class SceneTemplate : public Component
{
    REGISTERED(SceneTemplate)

protected:
    /// The file extension may be missing.
    void Load(std::string name);
    /// Called when the template is loaded. The template is released with the component.
    virtual void Add(SceneObject& raw) = 0;

    void OnDestroy() override { m_RawGameObject = nullptr; }

private:
    void OnLoaded(AssetManagement::AssetInternalLoader* loader);

    AssetManagement::HeldAsset<SceneObject> m_RawGameObject;
};
