#pragma once

#include <string>

/// Optional shared library of another program. It is loaded at the first call and stays loaded.
///
///     SharedLibrary launcher("../dll/KqGameLauncher.dll");
///     int result = launcher.Call(-1, "KQ_Start");
class SharedLibrary
{
public:
    explicit SharedLibrary(std::string path) : m_path(std::move(path)) {}

    const std::string& path() const { return m_path; }
    bool isLoaded();
    /// Null when the library or the function is missing.
    void* Find(const char* function);

    /// Calls a C function. The types of arguments and result must match it exactly.
    template <class R, class... A>
    R Call(R whenMissing, const char* function, A... arguments)
    {
        if (void* address = Find(function))
            return reinterpret_cast<R (*)(A...)>(address)(arguments...);
        return whenMissing;
    }

private:
    std::string m_path;
    void* m_library = nullptr;
};
