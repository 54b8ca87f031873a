#pragma once

#include "engine/objects/Object.h"

/// The widgets of a view, by the names under which its scripts know them.
struct EngineObjectStructure
{
    struct EngineObject
    {
        std::string m_Name;
        Ref<Object> m_Target; ///< from which the author picked the component; not used in the game
        Ref<Object> m_Component;

        REGISTERED_VALUE(EngineObject)
    };

    std::vector<EngineObject> m_EngineObjects;

    REGISTERED_VALUE(EngineObjectStructure)
};
