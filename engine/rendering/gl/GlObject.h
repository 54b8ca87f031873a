#pragma once

#include <GLES3/gl3.h>

/// OpenGL object. The last reference to a texture may go on any thread, so objects are only deleted when
/// the device begins its next frame.
class GlObject
{
public:
    enum Kind : std::uint8_t
    {
        Buffer,
        VertexArray,
        Texture,
        Framebuffer,
        Renderbuffer
    };

    explicit GlObject(Kind kind);
    GlObject(const GlObject&) = delete;
    ~GlObject();

    GLuint id() const { return m_id; }

    /// Id of the context, counted up with each one: objects of an earlier context are gone.
    static int generation() { return s_generation; }
    /// Only on the device's thread.
    static void DeleteDropped();
    /// Call it when the context is destroyed, and all objects with it.
    static void ForgetAll();

private:
    static std::atomic<int> s_generation;

    Kind m_kind;
    int m_generation;
    GLuint m_id;
};
