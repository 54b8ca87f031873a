#pragma once

#include "engine/objects/Object.h"

/// Widget of a view, with the name by which scripts access it.
struct EngineObjectStructure
{
    struct EngineObject
    {
        std::string m_Name;
        Ref<Object> m_Target; ///< used by tools only
        Ref<Object> m_Component;

        REGISTERED_VALUE(EngineObject)
    };

    std::vector<EngineObject> m_EngineObjects;

    REGISTERED_VALUE(EngineObjectStructure)
};
