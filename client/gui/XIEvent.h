#pragma once

#include "engine/objects/Type.h"

/// A widget that can drop every listener it holds, those of scripts too.
class XIEvent
{
public:
    REGISTERED_VALUE(XIEvent)

    virtual ~XIEvent() = default;
    virtual void ClearEvent() = 0;
};
