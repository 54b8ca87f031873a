#pragma once

#include "engine/assets/AssetKinds.h"
#include "engine/objects/Scene.h"

/// Scene in text form: {"objects": [...]} with its root objects, and beside them the scene's data of other
/// layers, such as "fog", under the name that they registered.
class SceneFile : public Asset
{
    REGISTERED(SceneFile)

public:
    SceneFile() = default;
    explicit SceneFile(AssetFile file);

    /// Reads the scene's data and creates its root objects.
    std::vector<Ref<SceneObject>> Make(Scene& scene) const;
    /// Throws at the first fault.
    void Check() const;

private:
    std::vector<Ref<SceneObject>> Make(Scene& scene, bool isChecking) const;

    std::shared_ptr<const nlohmann::json> m_content;
    std::shared_ptr<References> m_references;
};
