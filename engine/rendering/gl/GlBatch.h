#pragma once

#include "engine/rendering/device/Draw.h"
#include "engine/rendering/gl/GlObject.h"

/// Small shapes that are made anew for each frame, put together as long as they differ in nothing but their
/// corners: a whole canvas may then take a few draws.
class GlBatch
{
public:
    bool empty() const { return m_triangles.empty(); }
    /// Whether the shape looks the same as those that are waiting.
    bool Takes(const Draw& draw, const Shader& shader, int pass) const;
    void Start(const Draw& draw, const Shader& shader, int pass);
    /// Moves the corners to their place in the world.
    void Add(const Draw& draw);
    void Clear();

    /// What all of them have in common.
    const Draw& look() const { return m_look; }
    const Shader& shader() const { return *m_shader; }
    int pass() const { return m_pass; }

    struct Loaded
    {
        GLuint vertexArray;
        GLsizei count; ///< of corners to draw
    };
    /// Sends what a program reads of them, with a bit for each place. The batch is empty afterwards.
    Loaded Load(std::uint32_t read);

private:
    /// Corners with nothing in them but what some programs read.
    struct Form
    {
        std::uint32_t read;
        std::size_t size = 0; ///< of a corner
        GlObject array{GlObject::VertexArray};
    };
    Form& FormFor(std::uint32_t read);

    Draw m_look;
    Clip m_clip;
    const Shader* m_shader = nullptr;
    int m_pass = 0;
    std::vector<Vertex> m_corners;
    std::vector<std::uint32_t> m_triangles;
    std::vector<std::byte> m_bytes; ///< on their way
    std::deque<Form> m_forms;
    GlObject m_cornerBuffer{GlObject::Buffer};
    GlObject m_triangleBuffer{GlObject::Buffer};
};
