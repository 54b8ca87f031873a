#pragma once

#include "engine/objects/Type.h"

/// Counts what is there. A game that comes back to the same place must find the same numbers.
struct Census
{
    REGISTERED_VALUE(Census)

    /// "objects", "components", "assets", "references" to these, "files" that are open, and "memory" in KiB. Then the
    /// components by class, the objects by name, as in "object Dot", and the references by asset.
    static std::map<std::string, std::int32_t> Take();
};
