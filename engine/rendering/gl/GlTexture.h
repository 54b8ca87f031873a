#pragma once

#include "engine/rendering/gl/GlObject.h"
#include "engine/rendering/text/GlyphAtlas.h"
#include "engine/rendering/textures/RenderTexture.h"

/// OpenGL texture, created and updated when it is needed.
class GlTexture : public GpuResource
{
public:
    /// Returns it up to date. This may change target and pipeline state, so call it before setting those.
    static GlTexture& Of(const Texture& texture);

    GLuint id() const { return m_texture.id(); }
    /// What of a texture matters for the programs that sample it.
    struct Kind
    {
        FilterMode filter{};
        TextureWrap wrap{};
        bool hasMipmaps = false;
        bool isAtlas = false;
        bool isWidthPower = false; ///< a power of two
        bool isHeightPower = false;
        RenderFormat format{}; ///< of a render texture

        int code() const
        {
            return static_cast<int>(filter) | static_cast<int>(wrap) << 2 | hasMipmaps << 4 | isAtlas << 5 |
                   isWidthPower << 6 | isHeightPower << 7 | static_cast<int>(format) << 8;
        }
    };
    static Kind KindOf(GLuint id) { return id < s_kinds.size() ? s_kinds[id] : Kind(); }
    // For the bound texture.
    static void SetSampling(Kind kind);
    static void AllocateAtlas(int width, int height, const std::uint8_t* coverage);
    static void Allocate(RenderFormat format, int width, int height); ///< of a render texture
    static void AllocateDepth(int width, int height);
    /// Multisampled buffers of the bound framebuffer; one of them may be 0.
    static void AllocateSamples(RenderFormat format, int count, int width, int height, GLuint color,
                                GLuint depth);

    // Only for render textures. Multisampled ones are resolved when they
    // are next read.
    static GLuint FramebufferOf(const RenderTexture& texture);
    /// Allocates the next of its buffers, which take long when they are large; false when it has all. Whoever draws to it
    /// earlier allocates the rest at once.
    static bool AddBuffer(const RenderTexture& texture);
    static GLuint ReadableFramebufferOf(const RenderTexture& texture)
    {
        return Of(texture).m_framebuffer->id();
    }
    /// Copies some of the buffers between textures of the same size. Changes target and pipeline state.
    static void Copy(const RenderTexture& from, const RenderTexture& to, GLbitfield buffers);
    /// Depth buffer as a texture; only for render textures with depth.
    static GLuint DepthOf(const RenderTexture& texture)
    {
        GlTexture& whole = Whole(texture);
        whole.ResolveSamples();
        return whole.m_depth->id();
    }

private:
    /// Multisampled buffers, which no program can read.
    struct Samples
    {
        GlObject framebuffer{GlObject::Framebuffer};
        GlObject color{GlObject::Renderbuffer};
        GlObject depth{GlObject::Renderbuffer};
        bool hasDepth = false;
        bool isNew = false; ///< changed since they were last resolved
    };

    explicit GlTexture(const Texture& texture);
    static GlTexture& Find(const Texture& texture);
    static GlTexture& Whole(const RenderTexture& texture); ///< with all buffers
    void Update(const Texture& texture);
    bool AddNext(const RenderTexture& texture);
    void FinishSamples();
    void ResolveSamples();
    void UploadAtlas(GlyphAtlas& atlas);
    void SetSampling(const Texture& texture);

    int m_generation; ///< of the context
    GlObject m_texture{GlObject::Texture};
    std::optional<GlObject> m_framebuffer;
    std::optional<GlObject> m_depth;
    std::unique_ptr<Samples> m_samples;
    bool m_isWhole = false; ///< a render texture with all buffers
    std::uint32_t m_revision = ~0u;
    int m_width = 0, m_height = 0;
    FilterMode m_filter{};
    TextureWrap m_wrap{};
    bool m_hasSampling = false;
    bool m_hasMipmaps = false;

    static std::vector<Kind> s_kinds; ///< by id
};
