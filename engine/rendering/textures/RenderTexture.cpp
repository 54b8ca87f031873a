/*
 * Describes render targets and recycles temporary ones through a pool shared by all callers.
 * GetTemporary takes out a pooled texture with an equal description or makes a new one, and
 * ReleaseTemporary puts it back with the number of the current frame. Textures that lie unused are
 * dropped during a later release, not by a timer. The pool and the format flags are static data
 * without a lock, so calls must not overlap.
 */
#include "engine/rendering/textures/RenderTexture.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

REGISTER_ENUM(RenderFormat)
{
    c.Value("Default", RenderFormat::Default);
    c.Value("Rgb565", RenderFormat::Rgb565);
    c.Value("Argb4444", RenderFormat::Argb4444);
    c.Value("HalfFloat", RenderFormat::HalfFloat);
}

REGISTER(RenderDescription)
{
    c.Field<&RenderDescription::width>("width");
    c.Field<&RenderDescription::height>("height");
    c.Field<&RenderDescription::depth>("depth");
    c.Field<&RenderDescription::format>("format");
    c.Field<&RenderDescription::samples>("samples");
    c.Field<&RenderDescription::mipmaps>("mipmaps");
}

REGISTER(RenderTexture, Texture)
{
    // The two zeros agree with the defaults in C++: no depth, and RenderFormat::Default.
    c.Constructor<int, int, int, RenderFormat>({std::int64_t(0), std::int64_t(0)});
    c.Constructor<const RenderDescription&>();
    c.Property<&RenderTexture::description>("description");
    c.Property<&RenderTexture::depth>("depth");
    c.Property<&RenderTexture::renderFormat>("renderFormat");
    c.Property<&RenderTexture::samples>("samples");
    c.Operation<&RenderTexture::GetTemporary>("GetTemporary");
    c.Operation<&RenderTexture::ReleaseTemporary>("ReleaseTemporary");
    c.Operation<&RenderTexture::Supports>("Supports");
}

namespace
{
struct Pooled
{
    Ref<RenderTexture> texture;
    std::int64_t since; ///< the frame in which it came back
};

std::vector<Pooled> s_pool;
// Indexed by RenderFormat, so a fifth format needs a longer array. The flags are negative because
// static memory starts as false, which makes every format supported until told otherwise.
bool s_unsupported[4];

/// A texture that nobody took for so many frames goes.
constexpr int c_framesKept = 15;
} // namespace

RenderDescription RenderTexture::Sound(RenderDescription description)
{
    // A request for 0 x 5000 becomes 1 x 5000. Turning 0 samples into 1 also makes both spellings
    // compare equal in the pool.
    description.width = std::clamp(description.width, 1, c_largest);
    description.height = std::clamp(description.height, 1, c_largest);
    description.samples = std::max(description.samples, 1);
    return description;
}

// The base is built without a size, so no pixels are allocated in main memory; only the dimensions
// are set here.
RenderTexture::RenderTexture(const RenderDescription& description) : m_description(Sound(description))
{
    m_width = m_description.width;
    m_height = m_description.height;
    wrapMode = TextureWrap::Clamp;
}

RenderTexture::RenderTexture(int width, int height, int depth, RenderFormat format)
    : RenderTexture(RenderDescription{width, height, depth, format})
{
}

Ref<RenderTexture> RenderTexture::GetTemporary(const RenderDescription& description)
{
    // Pooled descriptions went through Sound in the constructor, so the wanted one must too, or a
    // size of 0 would never find its match.
    RenderDescription wanted = Sound(description);
    // The search starts with the latest return, which lets older spares age and go. The test
    // before the decrement keeps the unsigned index from wrapping, also for an empty pool.
    for (std::size_t i = s_pool.size(); i-- > 0;)
        if (s_pool[i].texture && s_pool[i].texture->m_description == wanted)
        {
            Ref<RenderTexture> texture = std::move(s_pool[i].texture);
            s_pool.erase(s_pool.begin() + i);
            // The next user must not inherit the name or sampling modes of the last one. The image
            // itself is not cleared here.
            texture->setName({});
            texture->filterMode = FilterMode::Bilinear;
            texture->wrapMode = TextureWrap::Clamp;
            return texture;
        }
    return New<RenderTexture>(wanted);
}

void RenderTexture::ReleaseTemporary(Ref<RenderTexture> texture)
{
    std::int64_t now = Clock::frameCount();
    // A texture returned in frame 100 stays through frame 115 and goes with the first release from
    // frame 116 on. This cleaning also happens when the argument is null.
    std::erase_if(s_pool, [&](const Pooled& old) { return !old.texture || old.since + c_framesKept < now; });
    // A texture released twice must not enter the pool twice, or two callers would be given the
    // same one.
    bool again =
        std::any_of(s_pool.begin(), s_pool.end(), [&](const Pooled& old) { return old.texture == texture; });
    if (texture && !again)
        s_pool.push_back({std::move(texture), now});
}

bool RenderTexture::Supports(RenderFormat format)
{
    return !s_unsupported[static_cast<int>(format)];
}

void RenderTexture::SetSupported(RenderFormat format, bool supported)
{
    s_unsupported[static_cast<int>(format)] = !supported;
}

void RenderTexture::Reset()
{
    s_pool.clear();
    std::fill(std::begin(s_unsupported), std::end(s_unsupported), false);
}
