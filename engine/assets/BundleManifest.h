#pragma once

#include "engine/objects/Object.h"

/// Dependencies between bundles, indirect ones included.
class BundleManifest : public Asset
{
    REGISTERED(BundleManifest)

public:
    std::map<std::string, std::vector<std::string>> dependencies; ///< by path of the bundle

    /// Empty for an unknown bundle.
    std::vector<std::string> AllDependencies(const std::string& bundle) const;
};
