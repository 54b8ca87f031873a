#pragma once

#include "engine/objects/Object.h"

/// Tells which bundles each one needs: all of them, not only those that it refers to itself.
class BundleManifest : public Asset
{
    REGISTERED(BundleManifest)

public:
    std::map<std::string, std::vector<std::string>> dependencies; ///< by the bundle's own path

    /// Empty for an unknown bundle.
    std::vector<std::string> AllDependencies(const std::string& bundle) const;
};
