#pragma once

#include "engine/media/SoundFile.h"

class SoundBuffer;

/// A long sound on its way to a voice, decoded piece by piece while it plays.
class SoundStream
{
public:
    explicit SoundStream(std::unique_ptr<SoundFile> file) : m_file(std::move(file)) {}

    /// None at the end, which a looping one does not have.
    std::shared_ptr<SoundBuffer> Next(bool inSpace, bool loop);
    bool isOver() const { return m_isOver; }

private:
    std::unique_ptr<SoundFile> m_file;
    bool m_isOver = false;
};
