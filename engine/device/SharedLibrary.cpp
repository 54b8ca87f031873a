#include "engine/device/SharedLibrary.h"

#include <filesystem>

#include <dlfcn.h>

bool SharedLibrary::isLoaded()
{
    // Tried anew each time: a launcher may bring its library later.
    if (!m_library)
        // By its full path: the loader takes the same relative path in another folder for the same library.
        m_library = dlopen(std::filesystem::absolute(m_path).c_str(), RTLD_NOW | RTLD_LOCAL);
    return m_library;
}

void* SharedLibrary::Find(const char* function)
{
    return isLoaded() ? dlsym(m_library, function) : nullptr;
}
