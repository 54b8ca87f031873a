#pragma once

#include "engine/assets/References.h"

#include <map>
#include <memory>
#include <string>

class BundleFile;

/// References of one asset to others: {"asset": name} in its own bundle or another open one, and
/// {"builtin": name}. One that leads nowhere is none, with a log line.
class AssetReferences : public References
{
public:
    /// Without a bundle, assets of any open one are found.
    AssetReferences() = default;
    /// `elsewhere` tells the paths of the other bundles by asset name, in lower case.
    AssetReferences(std::weak_ptr<BundleFile> from, std::map<std::string, std::string> elsewhere)
        : m_from(std::move(from))
        , m_elsewhere(std::move(elsewhere))
    {
    }

    Counted* Find(const nlohmann::json& reference, const Class& wanted) override;
    nlohmann::ordered_json Describe(const Counted& object, const Class& field) override;

private:
    std::weak_ptr<BundleFile> m_from;
    std::map<std::string, std::string> m_elsewhere;
};
