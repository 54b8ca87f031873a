/*
 * Decodes about a quarter of a second per call into a new buffer, and starts over at the end when
 * the sound loops.
 */
#include "engine/media/SoundStream.h"

#include "engine/media/SoundBuffer.h"

std::shared_ptr<SoundBuffer> SoundStream::Next(bool inSpace, bool loop)
{
    constexpr double c_length = 0.25; // seconds; decoding so much takes one or two milliseconds
    const int channels = m_file->channels();
    // The extra frame keeps the piece from being empty at very low rates, which would look like
    // the end.
    SoundSamples piece{
        channels, m_file->rate(),
        std::vector<float>(std::size_t(c_length * m_file->rate() + 1) * std::size_t(channels))};
    std::size_t count = m_file->Read(piece.samples);
    // A looping file without samples gives nothing after the rewind either, and so ends.
    if (count == 0 && loop)
    {
        m_file->Rewind();
        count = m_file->Read(piece.samples);
    }
    m_isOver = count == 0;
    if (m_isOver)
        return nullptr;
    piece.samples.resize(count);
    return SoundBuffer::Of(piece, inSpace);
}
