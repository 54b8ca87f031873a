/*
 * Holds the encoded bytes of a video with its size and length; the bytes are shared, so readers
 * need no copy.
 */
#pragma once

#include "engine/objects/Object.h"

/// Video asset, still encoded.
class VideoClip : public Asset
{
    REGISTERED(VideoClip)

public:
    VideoClip() = default;
    VideoClip(std::shared_ptr<const std::string> bytes, int width, int height, double length);

    const std::shared_ptr<const std::string>& bytes() const { return m_bytes; }
    int width() const { return m_width; }
    int height() const { return m_height; }
    double length() const { return m_length; } ///< in seconds

private:
    // Empty, not null, so the bytes of a default clip can be dereferenced.
    std::shared_ptr<const std::string> m_bytes = std::make_shared<std::string>();
    int m_width = 0;
    int m_height = 0;
    double m_length = 0;
};
