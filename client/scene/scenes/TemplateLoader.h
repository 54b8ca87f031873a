#pragma once

#include "engine/objects/Type.h"

/// A component that shows one object template, by its asset name, below its own object.
class TemplateLoader
{
public:
    REGISTERED_VALUE(TemplateLoader)

    virtual ~TemplateLoader() = default;

    /// Shows the template in place of the one before; an empty name shows none.
    virtual void setAssetName(const std::string& name) = 0;
    /// What it remembers as the name before; shows nothing.
    virtual void setLastAssetName(const std::string& name) = 0;
};
