#pragma once

#include "client/core/EngineExtension.h"

/// What a page's template must have at that path. Without it the page is switched off, and an error names the part.
template <class T>
T& Part(Component& page, std::string_view path)
{
    if (T* found = EngineExtension::FindComponent<T>(*page.transform(), path))
        return *found;
    page.setEnabled(false);
    throw std::runtime_error(page.name() + " has no " + std::string(ClassOf<T>().name()) + " at \"" +
                             std::string(path) + "\"");
}
