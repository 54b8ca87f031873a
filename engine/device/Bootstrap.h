#pragma once

#include <string>

/// Library that selects the native code before the game starts. Only phones have it; this one
/// stores its arguments.
class Bootstrap
{
public:
    /// Processor architecture, constant during a run.
    static const std::string& get_arch_abi() { return state.processor; }
    /// Returns an error message, empty on success.
    static const std::string& use_data_dir(std::string dataPath, std::string packagePath);

    struct State
    {
        std::string processor; ///< set by tests before the first use
        std::string answer;    ///< result of `use_data_dir`
        std::string dataPath;
        std::string packagePath;

        State();
    };
    static State state;
};
