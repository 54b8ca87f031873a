#pragma once

#include <GLES3/gl3.h>

/// Cache of the OpenGL state, so that only changes are set.
class GlState
{
public:
    struct Stencil
    {
        GLenum comparison = GL_ALWAYS;
        GLint reference = 0;
        GLuint readMask = 0xFF;
        GLuint writeMask = 0xFF;
        GLenum operation = GL_KEEP;
        bool on = false;
        friend bool operator==(const Stencil&, const Stencil&) = default;
    };
    /// Pipeline state of a draw call: blending, culling, depth and stencil.
    struct PipelineState
    {
        GLenum source = GL_ONE;
        GLenum destination = GL_ZERO;
        GLenum cull = 0;      ///< 0 shows both sides
        GLenum front = GL_CW; ///< winding of front faces
        GLenum depthTest = 0; ///< 0 tests nothing
        bool writesDepth = false;
        std::uint8_t colorMask = 15;
        float offsetFactor = 0;
        float offsetUnits = 0;
        Stencil stencil;
        friend bool operator==(const PipelineState&, const PipelineState&) = default;
    };

    void Set(const PipelineState& wanted);
    void Bind(int unit, GLuint texture);
    const std::array<GLuint, 16>& textures() const { return m_textures; } ///< by unit
    /// To a unit that no program reads, so that its contents can be changed.
    void BindForUpload(GLuint texture);
    void BindArray(GLuint vertexArray);
    void BindTarget(GLuint framebuffer, int width, int height);
    /// Clears the cache after changes by other code.
    void Forget() { *this = GlState(); }

private:
    std::optional<PipelineState> m_pipeline;
    std::array<GLuint, 16> m_textures{};
    int m_unit = -1;
    std::optional<GLuint> m_array;
    std::optional<GLuint> m_target;
    int m_width = 0, m_height = 0;
};
