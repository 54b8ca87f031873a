#pragma once

#include "client/core/EngineExtension.h"

/// What a page's template must have at that path; an error that names it when it is missing.
template <class T>
T& Part(const Component& page, std::string_view path)
{
    if (T* found = EngineExtension::FindComponent<T>(*page.transform(), path))
        return *found;
    throw std::runtime_error(page.name() + " has no " + std::string(ClassOf<T>().name()) + " at \"" +
                             std::string(path) + "\"");
}
