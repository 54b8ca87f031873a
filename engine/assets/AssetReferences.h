#pragma once

#include "engine/assets/References.h"

#include <map>
#include <memory>
#include <string>

class BundleFile;

/// References from one asset to others: {"asset": name} in its own bundle or another open one, and
/// {"builtin": name}. An unknown name gives null and a log line.
class AssetReferences : public References
{
public:
    /// Without a bundle, finds assets of all open ones.
    AssetReferences() = default;
    /// `elsewhere` maps asset names in lower case to the paths of other bundles.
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
