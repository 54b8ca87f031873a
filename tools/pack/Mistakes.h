#pragma once

#include <functional>
#include <string>
#include <string_view>

/// What the game takes without a word, though hardly anybody means it: values in files of meshes, materials, clips and
/// controllers that would show nothing.
class Mistakes
{
public:
    /// Gets each with the field that it stands in.
    using Tell = std::function<void(const std::string&)>;

    /// Materials name shader files. Add all of them first.
    void AddShader(std::string_view file, const std::string& text);

    void Find(std::string_view file, const std::string& text, const Tell& tell) const;

private:
    std::map<std::string, std::string> m_shaders; ///< their own names, by those of their files
};
