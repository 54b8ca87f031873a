// Content files of navigation meshes. They say from which scene a mesh is baked, and for whom:
//
//     {"scene": "worlds/town.scene", "settings": {"radius": 0.4}}
//
// The file goes into the scene's own bundle, and the scene names it: "navigation": {"mesh": {"asset": "town.navmesh"}}

#include "engine/assets/JsonReader.h"
#include "engine/assets/SceneFile.h"
#include "engine/io/Json.h"
#include "engine/objects/Register.h"
#include "engine/physics/NavMeshBuilder.h"

#include <nlohmann/json.hpp>

struct NavMeshRecipe
{
    std::string scene;
    NavMeshSettings settings;

    REGISTERED_VALUE(NavMeshRecipe)
};

REGISTER(NavMeshRecipe)
{
    c.Field<&NavMeshRecipe::scene>("scene");
    c.Field<&NavMeshRecipe::settings>("settings");
}

namespace
{
// Parses the recipe, opens its scene through the references of the file, makes the objects in a
// new Scene and gives each root to the builder. Failures leave as exceptions, so nothing half
// baked is returned.
Ref<NavMeshData> Bake(const AssetFile& file)
{
    Result<nlohmann::json> json = ParseJson(file.bytes);
    if (!json)
        throw JsonError(json.error());
    NavMeshRecipe recipe;
    JsonReader reader;
    reader.refuseUnknown = true;
    reader.Read(*json, TypeOf<NavMeshRecipe>(), &recipe);

    Ref<Object> scene = file.references->Open(recipe.scene, ClassOf<SceneFile>());
    if (!scene)
        throw JsonError("the scene " + recipe.scene + " must come after its mesh in the bundle");
    NavMeshBuilder builder;
    for (const Ref<SceneObject>& root : static_cast<SceneFile&>(*scene).Make(*New<Scene>()))
        builder.Add(*root);
    Ref<NavMeshData> mesh = builder.Build(recipe.settings);
    // Build can return a mesh without tiles, which would otherwise be packed without notice.
    if (mesh->tiles.empty())
        throw JsonError("the scene " + recipe.scene + " has no ground to walk on");
    return mesh;
}

// Packing takes a recipe or a finished mesh, told apart by the first bytes. A finished one still
// goes through Read and Write, so it is checked and its twisted polygons are cut. Reading takes
// finished meshes only; a recipe ends in the error of Read. The maker hands out the same mesh
// whenever it is called.
const bool s_kind = AssetKinds::Add(
    {.extensions = {".navmesh"},
     .gives = {&ClassOf<NavMeshData>},
     .pack = [](const AssetFile& file)
     { return (NavMeshData::IsBaked(file.bytes) ? NavMeshData::Read(file.bytes) : Bake(file))->Write(); },
     .read = [](AssetFile file) -> AssetMaker
     {
         Ref<NavMeshData> mesh = NavMeshData::Read(file.bytes);
         mesh->setName(file.objectName());
         return [mesh](AssetObjects& made) { made.push_back(mesh); };
     },
     .save = [](const Object& object, References&)
     { return static_cast<const NavMeshData&>(object).Write(); }});
} // namespace
