#include "engine/device/SharedLibrary.h"

#include <dlfcn.h>

bool SharedLibrary::isLoaded()
{
    // Tried anew each time: a launcher may bring its library later.
    if (!m_library)
        m_library = dlopen(m_path.c_str(), RTLD_NOW | RTLD_LOCAL);
    return m_library;
}

void* SharedLibrary::Find(const char* function)
{
    return isLoaded() ? dlsym(m_library, function) : nullptr;
}
