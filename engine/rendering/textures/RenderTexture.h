#pragma once

#include "engine/rendering/textures/Texture.h"

enum class RenderFormat : std::uint8_t
{
    Default,
    Rgb565,
    Argb4444,
    HalfFloat
};

/// What a render texture is made from. 0 samples means one.
struct RenderDescription
{
    int width = 1;
    int height = 1;
    int depth = 0; ///< bits: 0, 16 or 24
    RenderFormat format = RenderFormat::Default;
    int samples = 1;
    bool mipmaps = false;

    REGISTERED_VALUE(RenderDescription)
    friend bool operator==(const RenderDescription&, const RenderDescription&) = default;
};

/// A texture that cameras and full-screen draws fill on the device.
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

    /// One from the pool. Whoever takes it gives it back.
    static Ref<RenderTexture> GetTemporary(const RenderDescription& description);
    static void ReleaseTemporary(Ref<RenderTexture> texture);

    /// What the device can draw into; tests set it.
    static bool Supports(RenderFormat format);
    static void SetSupported(RenderFormat format, bool supported);

    /// Everything is supported again, and the pool empty.
    static void Reset();

    /// Counts what was drawn into it, to tell whether anything was.
    std::uint32_t writes = 0;

private:
    /// At least one pixel and one sample.
    static RenderDescription Sound(RenderDescription description);

    RenderDescription m_description;
};

ENUMERATION(RenderFormat)
