#pragma once

#include "engine/rendering/gl/GlObject.h"
#include "engine/rendering/text/GlyphAtlas.h"
#include "engine/rendering/textures/RenderTexture.h"

/// A texture on the device, made and brought up to date when it is first needed.
class GlTexture : public GpuResource
{
public:
    /// Ready to be bound. Making one changes the target and how things are written, so ask for textures first.
    static GlTexture& Of(const Texture& texture);

    GLuint id() const { return m_texture.id(); }
    /// Format and sampling of a texture by its id, for which drivers finish a program.
    static std::uint8_t KindOf(GLuint id) { return id < s_kinds.size() ? s_kinds[id] : 0; }

    // Only of render textures. One with several samples a pixel is drawn into as such; they are brought together
    // when the picture is next read.
    static GLuint FramebufferOf(const RenderTexture& texture);
    static GLuint ReadableFramebufferOf(const RenderTexture& texture)
    {
        return Of(texture).m_framebuffer->id();
    }
    /// Copies these of the buffers, pixel by pixel. Changes the target and how things are written.
    static void Copy(const RenderTexture& from, const RenderTexture& to, GLbitfield buffers);
    /// Its depth as a texture; only of render textures that have one.
    static GLuint DepthOf(const RenderTexture& texture) { return Of(texture).m_depth->id(); }

private:
    /// Several samples a pixel, which no program can read.
    struct Samples
    {
        GlObject framebuffer{GlObject::Framebuffer};
        GlObject color{GlObject::Renderbuffer};
        GlObject depth{GlObject::Renderbuffer};
        bool isNew = false; ///< drawn since the picture was last read
    };

    explicit GlTexture(const Texture& texture);
    static GlTexture& Find(const Texture& texture);
    void Update(const Texture& texture);
    void AddSamples(const RenderTexture& texture);
    void ResolveSamples();
    void UploadAtlas(GlyphAtlas& atlas);
    void SetSampling(const Texture& texture);

    int m_generation; ///< of the context
    GlObject m_texture{GlObject::Texture};
    std::optional<GlObject> m_framebuffer;
    std::optional<GlObject> m_depth;
    std::unique_ptr<Samples> m_samples;
    std::uint32_t m_revision = ~0u;
    int m_width = 0, m_height = 0;
    FilterMode m_filter{};
    TextureWrap m_wrap{};
    bool m_hasSampling = false;
    bool m_hasMipmaps = false;

    static std::vector<std::uint8_t> s_kinds; ///< by id
};
