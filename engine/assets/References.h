#pragma once

#include "engine/objects/Object.h"

#include <nlohmann/json_fwd.hpp>

/// Resolves references in content: {"ref": path} to an object of the same file, {"asset": name}
/// and {"builtin": name}.
class References
{
public:
    virtual ~References() = default;

    /// Null for an unknown name, or an exception where that is a fault.
    virtual Counted* Find(const nlohmann::json& reference, const Class& wanted) = 0;
    /// Writes a reference to the object for a field of that class; null when there is none.
    virtual nlohmann::ordered_json Describe(const Counted& object, const Class& field) = 0;

    /// While packing, for kinds that are made from other assets: creates the object of another content file.
    virtual Ref<Object> Open(const std::string& /*asset*/, const Class& /*wanted*/) { return nullptr; }
    /// While packing: false for a text that looks like the name of an asset, but is that of none.
    virtual bool MayStand(const std::string& /*text*/) const { return true; }
};
