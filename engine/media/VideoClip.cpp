/*
 * Makes .mp4 files into video assets that stay encoded. Reading opens the video once to learn its
 * size and length, then returns a maker that creates the clip around the same bytes. A file that
 * does not open throws.
 */
#include "engine/media/VideoClip.h"

#include "engine/assets/AssetKinds.h"
#include "engine/media/VideoFile.h"
#include "engine/objects/Register.h"

REGISTER(VideoClip, Asset)
{
    c.Property<&VideoClip::width>("width");
    c.Property<&VideoClip::height>("height");
    c.Property<&VideoClip::length>("length");
}

namespace
{
AssetMaker Read(AssetFile file)
{
    auto bytes = std::make_shared<const std::string>(std::move(file.bytes));
    // Declared before the opened file, which keeps the flag's address and so must be destroyed
    // first.
    std::atomic<bool> stop = false;
    Result<std::unique_ptr<VideoFile>> opened = VideoFile::Open({.address = {}, .bytes = bytes}, stop);
    if (!opened)
        throw std::runtime_error(opened.error());
    const VideoFile& video = **opened;
    // Copies the numbers, as the opened video is gone when the maker runs.
    return [bytes, width = video.width(), height = video.height(), length = video.length(),
            name = file.objectName()](AssetObjects& made)
    {
        Ref<VideoClip> clip = New<VideoClip>(bytes, width, height, length);
        clip->setName(name);
        made.push_back(clip);
    };
}

const bool s_kind = AssetKinds::Add({.extensions = {".mp4"}, .gives = {&ClassOf<VideoClip>}, .read = &Read});
} // namespace

VideoClip::VideoClip(std::shared_ptr<const std::string> bytes, int width, int height, double length)
    : m_bytes(std::move(bytes))
    , m_width(width)
    , m_height(height)
    , m_length(length)
{
}
