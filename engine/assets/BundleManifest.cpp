/*
 * Registers a table of bundle dependencies and answers lookups from it; the stored lists already
 * include indirect dependencies, so nothing is followed further.
 */
#include "engine/assets/BundleManifest.h"

#include "engine/objects/Register.h"

REGISTER(BundleManifest, Asset)
{
    c.Field<&BundleManifest::dependencies>("dependencies");
    c.Operation<&BundleManifest::AllDependencies>("AllDependencies");
}

std::vector<std::string> BundleManifest::AllDependencies(const std::string& bundle) const
{
    auto at = dependencies.find(bundle);
    return at == dependencies.end() ? std::vector<std::string>() : at->second;
}
