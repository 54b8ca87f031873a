#pragma once

#include "engine/objects/State.h"

#include <cstdint>
#include <fstream>
#include <span>
#include <string>

namespace AssetManagement
{

/// Reads a masked file and removes the mask.
class ABStream
{
public:
    /// Last value of the masking table; 0 for files that are not masked.
    static inline State<std::int64_t> modifyKey = 0;

    explicit ABStream(const std::string& path) : m_file(path, std::ios::binary) {}

    /// Returns the number of bytes; 0 at the end, or when the file cannot be read.
    std::size_t Read(std::span<char> to);

private:
    std::ifstream m_file;
};

} // namespace AssetManagement
