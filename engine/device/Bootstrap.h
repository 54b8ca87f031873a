#pragma once

#include <string>

/// The library that chooses, before the game itself starts, which native code runs. Only phones have it; this one
/// keeps what it is told.
class Bootstrap
{
public:
    /// The kind of processor, the same for the whole run.
    static const std::string& get_arch_abi() { return state.processor; }
    /// Empty on success, else what went wrong.
    static const std::string& use_data_dir(std::string dataPath, std::string packagePath);

    struct State
    {
        std::string processor; ///< set by tests before the first use
        std::string answer;    ///< what `use_data_dir` gives
        std::string dataPath;
        std::string packagePath;

        State();
    };
    static State state;
};
