#pragma once

#include "engine/rendering/textures/Texture.h"

enum class RenderFormat : std::uint8_t
{
    Default,
    Rgb565,
    Argb4444,
    HalfFloat
};

/// Size and format of a render texture. 0 samples means one.
struct RenderDescription
{
    int width = 1;
    int height = 1;
    int depth = 0; ///< in bits: 0, 16 or 24
    RenderFormat format = RenderFormat::Default;
    int samples = 1;
    bool mipmaps = false;

    REGISTERED_VALUE(RenderDescription)
    friend bool operator==(const RenderDescription&, const RenderDescription&) = default;
};

/// Render target: a texture that cameras and full-screen passes draw into.
class RenderTexture : public Texture
{
    REGISTERED(RenderTexture)

public:
    RenderTexture() : RenderTexture(RenderDescription{}) {}
    explicit RenderTexture(const RenderDescription& description);
    RenderTexture(int width, int height, int depth = 0, RenderFormat format = RenderFormat::Default);

    const RenderDescription& description() const { return m_description; }
    int depth() const { return m_description.depth; }
    RenderFormat renderFormat() const { return m_description.format; }
    int samples() const { return m_description.samples; }

    /// Takes one from the pool. Return it with `ReleaseTemporary`.
    static Ref<RenderTexture> GetTemporary(const RenderDescription& description);
    static void ReleaseTemporary(Ref<RenderTexture> texture);

    /// Whether the GPU can render to the format; tests set it.
    static bool Supports(RenderFormat format);
    static void SetSupported(RenderFormat format, bool supported);

    /// Clears the pool, and marks all formats as supported.
    static void Reset();

    /// Counts draws into it, for code that checks whether there were any.
    std::uint32_t writes = 0;

private:
    /// Raises sizes and samples to at least 1.
    static RenderDescription Sound(RenderDescription description);

    RenderDescription m_description;
};

ENUMERATION(RenderFormat)
