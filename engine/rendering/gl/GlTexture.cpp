/*
 * Gives textures their OpenGL objects on first use and keeps them up to date. Find creates the
 * object, or replaces one from another context generation, and Update uploads changed pixels and
 * sampling. Render textures get their color buffer at once, then depth and samples one by one
 * through AddNext, which Whole repeats until nothing is left. Drawing goes to the samples, if
 * there are some, and marks them as new; Of and DepthOf resolve them before a read. Several steps
 * bind framebuffers directly and then make GlState forget, so callers set target and pipeline
 * afterwards.
 */
#include "engine/rendering/gl/GlTexture.h"

#include "engine/rendering/gl/GlDevice.h"

namespace
{
// The internal formats are sized ones, so that they also serve for multisampled renderbuffers,
// which accept no others.
struct Format
{
    GLint internal;
    GLenum format, type;
};

Format FormatOf(RenderFormat format)
{
    switch (format)
    {
    case RenderFormat::Rgb565:
        return {GL_RGB565, GL_RGB, GL_UNSIGNED_SHORT_5_6_5};
    case RenderFormat::Argb4444:
        return {GL_RGBA4, GL_RGBA, GL_UNSIGNED_SHORT_4_4_4_4};
    case RenderFormat::HalfFloat:
        return {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT};
    case RenderFormat::Default:
        break;
    }
    return {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE};
}

// Depth and stencil can only be copied with GL_NEAREST, and a multisampled source needs equal
// rectangles on both sides.
void CopyBuffers(GLuint from, glm::ivec2 fromSize, GLuint to, glm::ivec2 toSize, GLbitfield buffers)
{
    GlDevice::state().Set({.writesDepth = true});
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
    glBlitFramebuffer(0, 0, fromSize.x, fromSize.y, 0, 0, toSize.x, toSize.y, buffers, GL_NEAREST);
    // Reading and drawing now have different framebuffers, which the single target in GlState
    // can't express.
    GlDevice::state().Forget();
}

/// What nobody has drawn is black, not whatever the memory held.
void ClearAll()
{
    // glClear obeys the masks, and an earlier draw may have closed them. They are changed behind
    // the back of GlState, so callers let it forget afterwards.
    glColorMask(true, true, true, true);
    glDepthMask(true);
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}
} // namespace

std::vector<GlTexture::Kind> GlTexture::s_kinds;

// Works on the texture bound to the active unit and leaves its contents undefined until something
// is drawn or cleared.
void GlTexture::Allocate(RenderFormat format, int width, int height)
{
    const Format parts = FormatOf(format);
    glTexImage2D(GL_TEXTURE_2D, 0, parts.internal, width, height, 0, parts.format, parts.type, nullptr);
}

void GlTexture::AllocateDepth(int width, int height)
{
    glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH24_STENCIL8, width, height, 0, GL_DEPTH_STENCIL,
                 GL_UNSIGNED_INT_24_8, nullptr);
    // The default filter expects mipmaps, and depth can't be filtered linearly without a
    // comparison; either would make the texture incomplete and unreadable.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
}

void GlTexture::AllocateSamples(RenderFormat format, int count, int width, int height, GLuint color,
                                GLuint depth)
{
    const auto attach = [&](GLuint buffer, GLint kind, GLenum place)
    {
        glBindRenderbuffer(GL_RENDERBUFFER, buffer);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, count, static_cast<GLenum>(kind), width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, buffer);
    };
    // A 0 leaves that attachment as it is, so AddNext can add color in one step and depth in
    // another.
    if (color)
        attach(color, FormatOf(format).internal, GL_COLOR_ATTACHMENT0);
    if (depth)
        attach(depth, GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL_ATTACHMENT);
}

// For readers. Code that draws goes through Whole instead, which doesn't resolve.
GlTexture& GlTexture::Of(const Texture& texture)
{
    GlTexture& found = Find(texture);
    found.ResolveSamples();
    return found;
}

GlTexture& GlTexture::Find(const Texture& texture)
{
    auto* known = static_cast<GlTexture*>(texture.device.resource.get());
    // Names from another generation of the context mean nothing in this one, so a new object takes
    // the place of the old.
    if (!known || known->m_generation != GlObject::generation())
    {
        known = new GlTexture(texture);
        // The texture owns its object from here on.
        texture.device.resource.reset(known);
    }
    known->Update(texture);
    return *known;
}

GlTexture::GlTexture(const Texture& texture) : m_generation(GlObject::generation())
{
    GlDevice::state().BindForUpload(id());
    auto* target = dynamic_cast<const RenderTexture*>(&texture);
    // An ordinary texture has only its name so far; Update brings the pixels.
    if (!target)
        return;
    m_width = target->width();
    m_height = target->height();
    Allocate(target->renderFormat(), m_width, m_height);
    m_framebuffer.emplace(GlObject::Framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, m_framebuffer->id());
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, id(), 0);
    ClearAll();
    GlDevice::state().Forget();
}

bool GlTexture::AddBuffer(const RenderTexture& texture)
{
    return Find(texture).AddNext(texture);
}

GlTexture& GlTexture::Whole(const RenderTexture& texture)
{
    GlTexture& found = Find(texture);
    while (found.AddNext(texture))
        ;
    return found;
}

// Does one step per call. With depth and 4 samples, the first call adds the depth texture, the
// second the color samples and the third the depth samples, each returning true; the fourth
// finishes and returns false. The order matters: depth samples are only added once both m_depth
// and m_samples exist.
bool GlTexture::AddNext(const RenderTexture& texture)
{
    if (m_isWhole)
        return false;
    GLint most = 0;
    glGetIntegerv(GL_MAX_SAMPLES, &most);
    // Asking for more samples than the device has is an error, so the wish is cut down to its
    // limit.
    const GLint count = std::min(texture.samples(), most);
    if (texture.depth() > 0 && !m_depth)
    {
        m_depth.emplace(GlObject::Texture);
        GlDevice::state().BindForUpload(m_depth->id());
        AllocateDepth(m_width, m_height);
        glBindFramebuffer(GL_FRAMEBUFFER, m_framebuffer->id());
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_TEXTURE_2D, m_depth->id(), 0);
        ClearAll();
    }
    else if (count > 1 && !m_samples)
    {
        m_samples = std::make_unique<Samples>();
        glBindFramebuffer(GL_FRAMEBUFFER, m_samples->framebuffer.id());
        AllocateSamples(texture.renderFormat(), count, m_width, m_height, m_samples->color.id(), 0);
    }
    else if (m_samples && m_depth && !std::exchange(m_samples->hasDepth, true))
    {
        glBindFramebuffer(GL_FRAMEBUFFER, m_samples->framebuffer.id());
        AllocateSamples(texture.renderFormat(), count, m_width, m_height, 0, m_samples->depth.id());
    }
    else
    {
        m_isWhole = true;
        if (m_samples)
            FinishSamples();
    }
    GlDevice::state().Forget();
    return !m_isWhole;
}

void GlTexture::FinishSamples()
{
    glBindFramebuffer(GL_FRAMEBUFFER, m_samples->framebuffer.id());
    // Not every device has them for every format; the picture then does with one.
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
        return m_samples.reset();
    ClearAll();
    // The cleared samples still have to reach the texture, even if nothing is drawn before the
    // first read.
    m_samples->isNew = true;
}

void GlTexture::ResolveSamples()
{
    // Taking the flag back makes further reads free until FramebufferOf sets it again.
    if (m_samples && std::exchange(m_samples->isNew, false))
        CopyBuffers(m_samples->framebuffer.id(), {m_width, m_height}, m_framebuffer->id(),
                    {m_width, m_height},
                    GL_COLOR_BUFFER_BIT | (m_depth ? GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT : 0));
}

void GlTexture::Copy(const RenderTexture& from, const RenderTexture& to, GLbitfield buffers)
{
    // Samples are brought together on the way.
    const GlTexture& source = Whole(from);
    // The arguments are worked out before CopyBuffers binds anything, which is needed because
    // completing a texture binds framebuffers itself.
    CopyBuffers(source.m_samples ? source.m_samples->framebuffer.id() : source.m_framebuffer->id(),
                {from.width(), from.height()}, FramebufferOf(to), {to.width(), to.height()}, buffers);
}

GLuint GlTexture::FramebufferOf(const RenderTexture& texture)
{
    GlTexture& found = Whole(texture);
    if (!found.m_samples)
        return found.m_framebuffer->id();
    // Marked when the framebuffer is asked for, not when it is drawn to. After a read, ask again
    // before drawing more, or the next read won't resolve the new picture.
    found.m_samples->isNew = true;
    return found.m_samples->framebuffer.id();
}

void GlTexture::Update(const Texture& texture)
{
    // Pixels are never uploaded to a render texture, whose contents come from drawing. For others,
    // m_revision starts at the highest number, so a first revision such as 0 counts as stale.
    bool stale = !m_framebuffer && m_revision != texture.revision();
    bool look = !m_hasSampling || m_filter != texture.filterMode || m_wrap != texture.wrapMode;
    if (!stale && !look)
        return;
    GlDevice::state().BindForUpload(id());
    if (stale)
    {
        // Remembered even if there are no pixels; the next attempt then waits for another
        // revision.
        m_revision = texture.revision();
        if (auto* atlas = dynamic_cast<const GlyphAtlas*>(&texture))
            UploadAtlas(const_cast<GlyphAtlas&>(*atlas));
        else if (!texture.pixels().empty())
        {
            m_width = texture.width();
            m_height = texture.height();
            m_hasMipmaps = texture.hasMipmaps();
            glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, m_width, m_height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                         texture.pixels().data());
            if (m_hasMipmaps)
                glGenerateMipmap(GL_TEXTURE_2D);
        }
    }
    // Also needed after an upload alone, since size and mipmaps are part of the kind.
    SetSampling(texture);
}

// Takes one byte per pixel, or null to allocate without contents. A coverage of 255 is sampled as
// opaque white, 0 as fully transparent white.
void GlTexture::AllocateAtlas(int width, int height, const std::uint8_t* coverage)
{
    glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, width, height, 0, GL_RED, GL_UNSIGNED_BYTE, coverage);
    // White with the coverage as alpha, like any other picture.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_R, GL_ONE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_G, GL_ONE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_B, GL_ONE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, GL_RED);
}

void GlTexture::UploadAtlas(GlyphAtlas& atlas)
{
    // Rows are packed without gaps. With the usual alignment of 4, a row of 6 bytes would be read
    // as 8 and the picture would be skewed.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    GlyphAtlas::Rows changed = atlas.TakeChangedRows();
    // m_height starts at 0, so the first upload of an atlas with any height allocates it whole.
    if (m_height != atlas.height())
    {
        m_width = atlas.width();
        m_height = atlas.height();
        AllocateAtlas(m_width, m_height, atlas.coverage().data());
    }
    else if (changed.count > 0)
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, changed.first, m_width, changed.count, GL_RED, GL_UNSIGNED_BYTE,
                        &atlas.coverage()[std::size_t(changed.first) * m_width]);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
}

void GlTexture::SetSampling(const Texture& texture)
{
    m_hasSampling = true;
    m_filter = texture.filterMode;
    m_wrap = texture.wrapMode;
    // Names index the list directly, so it grows up to this one; names between get a default kind.
    if (s_kinds.size() <= id())
        s_kinds.resize(id() + 1);
    const auto* target = dynamic_cast<const RenderTexture*>(&texture);
    const auto isPower = [](int size) { return std::has_single_bit(static_cast<unsigned>(size)); };
    // Overwrites what an earlier texture of the same name may have left.
    s_kinds[id()] = {m_filter,
                     m_wrap,
                     m_hasMipmaps,
                     dynamic_cast<const GlyphAtlas*>(&texture) != nullptr,
                     isPower(m_width),
                     isPower(m_height),
                     target ? target->renderFormat() : RenderFormat::Default};
    SetSampling(s_kinds[id()]);
}

// Needs no Texture, so that warming up can give its own textures the same parameters.
void GlTexture::SetSampling(Kind kind)
{
    const bool smooth = kind.filter != FilterMode::Point;
    GLint smaller = smooth ? GL_LINEAR : GL_NEAREST;
    // A filter that uses mipmaps would make a texture without them incomplete. Enlarging has no
    // such variants.
    if (kind.hasMipmaps)
        smaller = smooth ? GL_LINEAR_MIPMAP_LINEAR : GL_NEAREST_MIPMAP_NEAREST;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, smaller);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, smooth ? GL_LINEAR : GL_NEAREST);
    // Indexed by the value of TextureWrap, so the order here has to match that enumeration.
    constexpr GLint c_wraps[]{GL_REPEAT, GL_CLAMP_TO_EDGE, GL_MIRRORED_REPEAT};
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, c_wraps[static_cast<int>(kind.wrap)]);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, c_wraps[static_cast<int>(kind.wrap)]);
}
