#pragma once

#include "client/assets/HeldAsset.h"
#include "engine/objects/SceneObject.h"

/// Base of what adds a template to a scene in its first frame, by the name in its content.
class SceneTemplate : public Component
{
    REGISTERED(SceneTemplate)

protected:
    /// The ending of templates may be left out.
    void Load(std::string name);
    /// The template is there; it is given back when the component ends.
    virtual void Add(SceneObject& raw) = 0;

    void OnDestroy() override { m_RawGameObject = nullptr; }

private:
    void OnLoaded(AssetManagement::AssetInternalLoader* loader);

    AssetManagement::HeldAsset<SceneObject> m_RawGameObject;
};
