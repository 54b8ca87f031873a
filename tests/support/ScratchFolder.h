#pragma once

#include <filesystem>
#include <random>
#include <string>

/// An empty folder of its own for a test, gone with all that is in it when the test ends.
class ScratchFolder
{
public:
    ScratchFolder() { std::filesystem::create_directories(m_path); }
    ~ScratchFolder()
    {
        std::error_code ignored;
        std::filesystem::remove_all(m_path, ignored);
    }
    ScratchFolder(const ScratchFolder&) = delete;
    ScratchFolder& operator=(const ScratchFolder&) = delete;

    const std::string& path() const { return m_path; }
    std::string operator/(const std::string& name) const { return m_path + "/" + name; }

private:
    std::string m_path = (std::filesystem::temp_directory_path() / "virad-test-").string() +
                         std::to_string(std::random_device()());
};
