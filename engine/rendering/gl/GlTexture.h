#pragma once

#include "engine/rendering/gl/GlObject.h"
#include "engine/rendering/pictures/RenderTexture.h"
#include "engine/rendering/text/GlyphAtlas.h"

/// A texture on the device, made and brought up to date when it is first needed.
class GlTexture : public DeviceResource
{
public:
    /// Ready to be bound. Making one changes the target and how things are written, so ask for textures first.
    static GlTexture& Of(const Texture& texture);

    GLuint id() const { return m_texture.id(); }

    /// For drawing into it; only of render textures.
    static GLuint FramebufferOf(const RenderTexture& texture);
    /// Its depth as a texture; only of render textures that have one.
    static GLuint DepthOf(const RenderTexture& texture) { return Of(texture).m_depth->id(); }

private:
    explicit GlTexture(const Texture& texture);
    void Update(const Texture& texture);
    void LoadAtlas(GlyphAtlas& atlas);
    void SetLook(const Texture& texture);

    int m_generation; ///< of the context
    GlObject m_texture{GlObject::Texture};
    std::optional<GlObject> m_framebuffer;
    std::optional<GlObject> m_depth;
    std::uint32_t m_revision = ~0u;
    int m_width = 0, m_height = 0;
    FilterMode m_filter{};
    TextureWrap m_wrap{};
    bool m_hasLook = false;
    bool m_hasMipmaps = false;
};
