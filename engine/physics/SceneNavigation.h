#pragma once

#include "engine/physics/NavMeshData.h"

/// Navigation data of a scene, "navigation" in its text form. The mesh is used as
/// long as the scene is open.
class SceneNavigation : public Counted
{
    REGISTERED(SceneNavigation)

public:
    ~SceneNavigation() override;

    const Ref<NavMeshData>& mesh() const { return m_mesh; }
    void setMesh(Ref<NavMeshData> mesh);

    /// Path costs by name of the area type. They apply to all scenes, until another scene changes them.
    const std::map<std::string, float>& areaCosts() const { return m_areaCosts; }
    void setAreaCosts(std::map<std::string, float> costs);

private:
    Ref<NavMeshData> m_mesh;
    std::map<std::string, float> m_areaCosts;
};
