/*
 * Creates OpenGL objects at once but deletes them late. A destructor, on whatever thread, only
 * queues the id, and `DeleteDropped` empties the queue where the context is current. The mutex
 * guards the queue and keeps the generation from changing between a destructor's check and its
 * entry.
 */
#include "engine/rendering/gl/GlObject.h"

namespace
{
std::mutex s_mutex;
std::vector<std::pair<GlObject::Kind, GLuint>> s_dropped;

GLuint Make(GlObject::Kind kind)
{
    GLuint id = 0;
    switch (kind)
    {
    case GlObject::Buffer:
        glGenBuffers(1, &id);
        break;
    case GlObject::VertexArray:
        glGenVertexArrays(1, &id);
        break;
    case GlObject::Texture:
        glGenTextures(1, &id);
        break;
    case GlObject::Framebuffer:
        glGenFramebuffers(1, &id);
        break;
    case GlObject::Renderbuffer:
        glGenRenderbuffers(1, &id);
        break;
    }
    return id;
}

void Delete(GlObject::Kind kind, GLuint id)
{
    switch (kind)
    {
    case GlObject::Buffer:
        return glDeleteBuffers(1, &id);
    case GlObject::VertexArray:
        return glDeleteVertexArrays(1, &id);
    case GlObject::Texture:
        return glDeleteTextures(1, &id);
    case GlObject::Framebuffer:
        return glDeleteFramebuffers(1, &id);
    case GlObject::Renderbuffer:
        return glDeleteRenderbuffers(1, &id);
    }
}
} // namespace

std::atomic<int> GlObject::s_generation = 1;

GlObject::GlObject(Kind kind) : m_kind(kind), m_generation(s_generation), m_id(Make(kind)) {}

GlObject::~GlObject()
{
    std::lock_guard lock(s_mutex);
    // An id of an earlier context is not queued, as the new context may have given the same number
    // to another object.
    if (m_generation == s_generation)
        s_dropped.emplace_back(m_kind, m_id);
}

void GlObject::DeleteDropped()
{
    std::lock_guard lock(s_mutex);
    for (auto [kind, id] : s_dropped)
        Delete(kind, id);
    s_dropped.clear();
}

void GlObject::ForgetAll()
{
    std::lock_guard lock(s_mutex);
    // What is queued belongs to the context that is gone, so it must not reach the next one.
    s_dropped.clear();
    ++s_generation;
}
