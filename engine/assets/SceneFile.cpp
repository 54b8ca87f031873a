/*
 * Keeps the parsed text of a scene and creates the scene's objects from it on demand. The
 * constructor parses and throws on bad syntax; Make then runs a TreeReader over the kept content,
 * which it leaves unchanged, so it can be called again. Packing takes the same way with checking
 * on, into a scene that is dropped afterwards.
 */
#include "engine/assets/SceneFile.h"

#include "engine/assets/JsonReader.h"
#include "engine/assets/TreeFile.h"
#include "engine/io/Json.h"
#include "engine/objects/Register.h"

#include <nlohmann/json.hpp>

REGISTER(SceneFile, Asset) {}

namespace
{
const bool s_kind = AssetKinds::Add({.extensions = {".scene"},
                                     .gives = {&ClassOf<SceneFile>},
                                     .pack =
                                         [](const AssetFile& file)
                                     {
                                         SceneFile(file).Check();
                                         // The constructor has parsed the same bytes without a
                                         // fault, so the result needs no test here.
                                         return ParseJson(file.bytes)->dump();
                                     },
                                     .read = [](AssetFile file) -> AssetMaker
                                     {
                                         auto scene = New<SceneFile>(std::move(file));
                                         return [scene](AssetObjects& made) { made.push_back(scene); };
                                     }});
} // namespace

SceneFile::SceneFile(AssetFile file) : m_references(std::move(file.references))
{
    setName(file.objectName());
    Result<nlohmann::json> json = ParseJson(file.bytes);
    if (!json)
        throw JsonError(json.error());
    m_content = std::make_shared<const nlohmann::json>(*std::move(json));
}

std::vector<Ref<SceneObject>> SceneFile::Make(Scene& scene) const
{
    return Make(scene, false);
}

void SceneFile::Check() const
{
    Make(*New<Scene>(), true);
}

std::vector<Ref<SceneObject>> SceneFile::Make(Scene& scene, bool isChecking) const
{
    TreeReader reader(m_references.get(), name() + ".scene");
    reader.isChecking = isChecking;
    // Paths start with the name of a root here, as in "Door/Handle"; with a single root they would
    // start below it.
    reader.references().hasManyRoots = true;
    if (!m_content->is_object())
        throw JsonError("a scene must be an object");
    if (auto objects = m_content->find("objects"); objects != m_content->end())
        reader.AddAll(*objects);
    // Fields come after the whole list, because a reference may lead to a tree further down.
    reader.SetFields();

    for (const auto& [key, value] : m_content->items())
    {
        if (key == "objects")
            continue;
        auto kind = Scenes::dataKinds().find(key);
        if (kind != Scenes::dataKinds().end())
            reader.SetFields(value, scene.Data(*kind->second), key);
        else if (isChecking)
            throw JsonError("a scene has no \"" + key + '"');
    }
    // Throws nothing unless this is a check, since faults go to the log otherwise.
    reader.ThrowFaults();
    return reader.references().roots;
}
