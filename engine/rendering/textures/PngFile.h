#pragma once

#include "engine/io/Bytes.h"
#include "engine/rendering/textures/Color32.h"

#include <memory>

/// Reads a PNG file in two steps, so that the caller can check its size in between.
class PngReader
{
public:
    explicit PngReader(ByteView file);
    ~PngReader();

    bool ReadHeader();
    int width() const;
    int height() const;
    bool hasAlpha() const;
    std::int64_t storedSize() const; ///< uncompressed, in bytes
    /// `pixels` must hold the whole image; the lowest row comes first.
    bool ReadPixels(Color32* pixels);
    const std::string& error() const;

private:
    struct State;
    std::unique_ptr<State> m_state;
};

std::string WritePng(int width, int height, const Color32* pixels, bool withAlpha);
