/*
 * Compares the wanted OpenGL state with what was last set and calls the driver only for the
 * differences. The cached values hold only while other code leaves that state alone, so whoever
 * changes it directly has to call Forget, after which the next Set no longer trusts any earlier
 * pipeline. An empty m_pipeline, m_array or m_target stands for an unknown state; 0 could not, as
 * it is a valid name to bind.
 */
#include "engine/rendering/gl/GlState.h"

namespace
{
void Switch(GLenum what, bool on)
{
    on ? glEnable(what) : glDisable(what);
}
} // namespace

void GlState::Set(const PipelineState& wanted)
{
    if (m_pipeline == wanted)
        return;
    bool all = !m_pipeline;
    const PipelineState old = m_pipeline.value_or(PipelineState());
    m_pipeline = wanted;

    if (all || old.source != wanted.source || old.destination != wanted.destination)
    {
        // One and zero replace the target's color by the source, which needs no blending.
        Switch(GL_BLEND, wanted.source != GL_ONE || wanted.destination != GL_ZERO);
        // The target's own alpha grows as things cover it, so that its picture can be shown over others.
        glBlendFuncSeparate(wanted.source, wanted.destination,
                            wanted.source == GL_SRC_ALPHA ? GL_ONE : wanted.source, wanted.destination);
    }
    if (all || old.cull != wanted.cull)
    {
        Switch(GL_CULL_FACE, wanted.cull != 0);
        if (wanted.cull != 0)
            glCullFace(wanted.cull);
    }
    if (all || old.front != wanted.front)
        glFrontFace(wanted.front);
    // Without the test, nothing would be written either.
    if (all || old.depthTest != wanted.depthTest || old.writesDepth != wanted.writesDepth)
    {
        Switch(GL_DEPTH_TEST, wanted.depthTest != 0 || wanted.writesDepth);
        glDepthFunc(wanted.depthTest != 0 ? wanted.depthTest : GL_ALWAYS);
        glDepthMask(wanted.writesDepth);
    }
    // A mask of 14, for example, has the bits 8, 4 and 2 and writes the colors but not alpha.
    if (all || old.colorMask != wanted.colorMask)
        // In the order alpha, blue, green, red from the lowest bit.
        glColorMask(wanted.colorMask & 8, wanted.colorMask & 4, wanted.colorMask & 2, wanted.colorMask & 1);
    if (all || old.offsetFactor != wanted.offsetFactor || old.offsetUnits != wanted.offsetUnits)
    {
        Switch(GL_POLYGON_OFFSET_FILL, wanted.offsetFactor != 0 || wanted.offsetUnits != 0);
        glPolygonOffset(wanted.offsetFactor, wanted.offsetUnits);
    }
    if (all || old.stencil != wanted.stencil)
    {
        const Stencil& stencil = wanted.stencil;
        Switch(GL_STENCIL_TEST, stencil.on);
        glStencilFunc(stencil.comparison, stencil.reference, stencil.readMask);
        // The operation takes effect only where the stencil and the depth test both pass.
        glStencilOp(GL_KEEP, GL_KEEP, stencil.operation);
        glStencilMask(stencil.writeMask);
    }
}

void GlState::Bind(int unit, GLuint texture)
{
    // On this way out the unit isn't made the active one, so code that goes on to change the
    // texture needs BindForUpload.
    if (m_textures[unit] == texture)
        return;
    m_textures[unit] = texture;
    if (m_unit != unit)
        glActiveTexture(GL_TEXTURE0 + unit);
    m_unit = unit;
    glBindTexture(GL_TEXTURE_2D, texture);
}

void GlState::BindForUpload(GLuint texture)
{
    constexpr int c_unit = 14;
    // Unconditional, since uploads and parameters go to whatever the active unit has bound.
    glActiveTexture(GL_TEXTURE0 + c_unit);
    glBindTexture(GL_TEXTURE_2D, texture);
    m_unit = c_unit;
    m_textures[c_unit] = texture;
}

void GlState::BindArray(GLuint vertexArray)
{
    if (m_array != vertexArray)
        glBindVertexArray(vertexArray);
    m_array = vertexArray;
}

void GlState::BindTarget(GLuint framebuffer, int width, int height)
{
    if (m_target != framebuffer)
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    if (m_target != framebuffer || m_width != width || m_height != height)
        glViewport(0, 0, width, height);
    m_target = framebuffer;
    m_width = width;
    m_height = height;
}
