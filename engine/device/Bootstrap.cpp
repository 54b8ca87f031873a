/*
 * Holds the processor's name, read at construction, and the folders last passed in.
 */
#include "engine/device/Bootstrap.h"

#include <sys/utsname.h>

Bootstrap::State Bootstrap::state;

Bootstrap::State::State()
{
    utsname system;
    // If this fails, the name stays empty.
    if (uname(&system) == 0)
        processor = system.machine;
}

const std::string& Bootstrap::use_data_dir(std::string dataPath, std::string packagePath)
{
    state.dataPath = std::move(dataPath);
    state.packagePath = std::move(packagePath);
    return state.answer;
}
