#pragma once

#include "engine/objects/Component.h"

/// Lists every object of every open scene, for developers. The list goes to the log when it starts.
class HierarchyInspector : public Component
{
    REGISTERED(HierarchyInspector)

public:
    /// An object a line, indented below its parent, with its components; "-" marks an inactive one.
    static std::string text();

protected:
    void Start() override;
};
