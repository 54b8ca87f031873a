/*
 * Turns the references written in an asset's JSON into live objects, and live objects back into
 * such references. Find takes a built-in object or asks the bundles that the reference may mean;
 * Describe searches the open bundles for the object.
 */
#include "engine/assets/AssetReferences.h"

#include "engine/assets/AssetNames.h"
#include "engine/assets/Bundle.h"
#include "engine/assets/Resources.h"
#include "engine/objects/Log.h"
#include "engine/objects/SceneObject.h"

#include <nlohmann/json.hpp>

namespace
{
Object* LoadFrom(const std::vector<Ref<Bundle>>& bundles, const std::string& name, const Class& kind)
{
    // The order of the list decides when several bundles have the name.
    for (const Ref<Bundle>& bundle : bundles)
        if (Object* found = bundle->Load(name, kind))
            return found;
    return nullptr;
}
} // namespace

Counted* AssetReferences::Find(const nlohmann::json& reference, const Class& wanted)
{
    // A field for a component takes the one at the root of a template.
    bool isComponent = wanted.Is(ClassOf<Component>());
    const Class& kind = isComponent ? ClassOf<SceneObject>() : wanted;
    Object* found = nullptr;
    if (auto builtin = reference.find("builtin"); builtin != reference.end() && builtin->is_string())
        found = Resources::Load(builtin->get<std::string>(), kind);
    else if (auto asset = reference.find("asset"); asset != reference.end() && asset->is_string())
    {
        std::string name = asset->get<std::string>();
        auto elsewhere = m_elsewhere.find(LowerCase(name));
        std::vector<Ref<Bundle>> bundles;
        // A path listed for this name comes first, then the bundle that the reference was read
        // from, then all open ones. An empty path means the own bundle. When the listed bundle is
        // not open, FindOpen gives null, which is erased below, and no other bundle is tried.
        if (elsewhere != m_elsewhere.end() && !elsewhere->second.empty())
            bundles = {Bundle::FindOpen(elsewhere->second)};
        else if (auto from = m_from.lock())
            bundles = {Bundle::Of(*from)};
        else
            bundles = Bundle::AllOpen();
        std::erase(bundles, nullptr);
        found = LoadFrom(bundles, name, kind);
    }
    // The cast relies on `kind` having been SceneObject for the load above.
    if (isComponent && found)
        found = static_cast<SceneObject*>(found)->GetComponent(wanted);
    if (!found)
        Log::Warning("Nothing open has the " + std::string(wanted.name()) + ' ' + reference.dump());
    return found;
}

nlohmann::ordered_json AssetReferences::Describe(const Counted& object, const Class&)
{
    // The first open bundle that holds the object gives the name. An object of no open bundle
    // becomes a JSON null.
    for (const Ref<Bundle>& bundle : Bundle::AllOpen())
        if (std::string name = bundle->NameOf(object); !name.empty())
            return {{"asset", name}};
    return nullptr;
}
