#pragma once

#include "engine/media/SoundFile.h"

class SoundBuffer;

/// Decodes a long sound in parts while it plays.
class SoundStream
{
public:
    explicit SoundStream(std::unique_ptr<SoundFile> file) : m_file(std::move(file)) {}

    /// Next buffer; null at the end, which a looping sound does not have.
    std::shared_ptr<SoundBuffer> Next(bool inSpace, bool loop);
    bool isOver() const { return m_isOver; }

private:
    std::unique_ptr<SoundFile> m_file;
    bool m_isOver = false;
};
