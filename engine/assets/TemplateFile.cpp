// Templates: ".prefab", one scene object with all that is below it.

#include "engine/assets/JsonReader.h"
#include "engine/assets/TreeFile.h"
#include "engine/io/Json.h"

#include <nlohmann/json.hpp>

namespace
{
nlohmann::json Parse(const AssetFile& file)
{
    Result<nlohmann::json> json = ParseJson(file.bytes);
    if (!json)
        throw JsonError(json.error());
    return *std::move(json);
}

std::string Pack(const AssetFile& file)
{
    nlohmann::json content = Parse(file);
    TreeReader reader(file.references.get(), file.name);
    reader.isChecking = true;
    // The root is named after the file. A "name" in the text passes the check but is not used.
    reader.Add(content, file.objectName());
    // The reader holds pointers into the content from Add until here, so the content must not
    // change or go away in between.
    reader.SetFields();
    reader.ThrowFaults();
    return content.dump();
}

AssetMaker Read(AssetFile file)
{
    // The maker shares the parsed content and leaves it as it is, so it needs no copy for the
    // reader to point into.
    auto content = std::make_shared<const nlohmann::json>(Parse(file));
    return [content, name = file.name, root = file.objectName(),
            references = file.references](AssetObjects& made)
    {
        TreeReader reader(references.get(), name);
        made.push_back(reader.Add(*content, root));
        reader.SetFields();
    };
}

std::string Save(const Object& object, References& outside)
{
    const auto* root = dynamic_cast<const SceneObject*>(&object);
    if (!root)
        throw std::invalid_argument("\"" + object.name() + "\" is no scene object");
    TreeReferences references(&outside);
    // With the object listed as a root, references within its tree are written as paths, and
    // others go to `outside`. The cast is there because the list holds objects that are not const;
    // WriteTree takes it as const again.
    references.roots.push_back(const_cast<SceneObject*>(root));
    nlohmann::ordered_json content = WriteTree(*root, references);
    content.erase("name"); // the file's
    return content.dump();
}

const bool s_kind = AssetKinds::Add({.extensions = {".prefab"},
                                     .gives = {&ClassOf<SceneObject>},
                                     .pack = &Pack,
                                     .read = &Read,
                                     .save = &Save});
} // namespace
