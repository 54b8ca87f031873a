#pragma once

#include "engine/physics/NavMeshData.h"

/// What a scene has for those who find their way in it, "navigation" in its text form. The mesh counts for as
/// long as the scene is open.
class SceneNavigation : public Counted
{
    REGISTERED(SceneNavigation)

public:
    ~SceneNavigation() override;

    const Ref<NavMeshData>& mesh() const { return m_mesh; }
    void setMesh(Ref<NavMeshData> mesh);

    /// By the area's name. They hold for all scenes, until one says otherwise.
    const std::map<std::string, float>& areaCosts() const { return m_areaCosts; }
    void setAreaCosts(std::map<std::string, float> costs);

private:
    Ref<NavMeshData> m_mesh;
    std::map<std::string, float> m_areaCosts;
};
