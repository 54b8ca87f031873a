#pragma once

#include "engine/rendering/device/Draw.h"
#include "engine/rendering/gl/GlObject.h"

/// Small shapes that are made anew for each frame, put together as long as they differ in nothing but their
/// corners: a whole canvas may then take a few draws.
class GlBatch
{
public:
    GlBatch();

    bool empty() const { return m_triangles.empty(); }
    /// Whether the shape looks the same as those that are waiting.
    bool Takes(const Draw& draw, const Shader& shader, int pass) const;
    void Start(const Draw& draw, const Shader& shader, int pass);
    /// Moves the corners to their place in the world.
    void Add(const Draw& draw);

    /// What all of them have in common.
    const Draw& look() const { return m_look; }
    const Shader& shader() const { return *m_shader; }
    int pass() const { return m_pass; }

    GLuint vertexArray() const { return m_array.id(); }
    /// Loads them; gives the number of corners to draw. The batch is empty afterwards.
    GLsizei Load();

private:
    Draw m_look;
    Clip m_clip;
    const Shader* m_shader = nullptr;
    int m_pass = 0;
    std::vector<Vertex> m_corners;
    std::vector<std::uint32_t> m_triangles;
    GlObject m_array{GlObject::VertexArray};
    GlObject m_cornerBuffer{GlObject::Buffer};
    GlObject m_triangleBuffer{GlObject::Buffer};
};
