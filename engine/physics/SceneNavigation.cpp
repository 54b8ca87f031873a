/*
 * Passes the navigation data of a scene on to state that all scenes share. The mesh is added to
 * `NavMeshWorld` with the address of this object as its owner, and the costs go to `NavMeshAreas`.
 * The destructor takes the mesh out again, but leaves the costs as they are.
 */
#include "engine/physics/SceneNavigation.h"

#include "engine/objects/AtStart.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"
#include "engine/physics/NavMeshAreas.h"
#include "engine/physics/NavMeshWorld.h"

REGISTER(SceneNavigation, Counted)
{
    c.Property<&SceneNavigation::mesh, &SceneNavigation::setMesh>("mesh", Marks::All);
    c.Property<&SceneNavigation::areaCosts, &SceneNavigation::setAreaCosts>("areaCosts", Marks::All);
}

namespace
{
const AtStart s_kind = [] { Scenes::RegisterData("navigation", ClassOf<SceneNavigation>()); };
} // namespace

SceneNavigation::~SceneNavigation()
{
    setMesh(nullptr);
}

void SceneNavigation::setMesh(Ref<NavMeshData> mesh)
{
    // Comes first, while `m_mesh` still holds the old mesh. A null mesh ends here, with nothing
    // added.
    NavMeshWorld::Remove(this);
    m_mesh = std::move(mesh);
    if (m_mesh)
        NavMeshWorld::Add(this, *m_mesh);
}

void SceneNavigation::setAreaCosts(std::map<std::string, float> costs)
{
    for (const auto& [name, cost] : costs)
    {
        int area = NavMeshAreas::Find(name);
        if (area < 0)
            Log::Error("There is no navigation area \"" + name + '"');
        NavMeshAreas::SetCost(area, cost);
    }
    m_areaCosts = std::move(costs);
}
