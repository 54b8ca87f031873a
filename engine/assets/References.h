#pragma once

#include "engine/objects/Object.h"

#include <nlohmann/json_fwd.hpp>

/// Knows what the references in content lead to: {"ref": path} to an object of the same file, {"asset": name}
/// and {"builtin": name}.
class References
{
public:
    virtual ~References() = default;

    /// None when it leads nowhere; or an exception, where that must not pass.
    virtual Counted* Find(const nlohmann::json& reference, const Class& wanted) = 0;
    /// The reference that leads to the object from a field of that class; null when there is none.
    virtual nlohmann::ordered_json Describe(const Counted& object, const Class& field) = 0;

    /// While packing, for kinds that are made from other assets: what that content file will give.
    virtual Ref<Object> Open(const std::string& /*asset*/, const Class& /*wanted*/) { return nullptr; }
};
