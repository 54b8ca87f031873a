#include "engine/rendering/gl/GlWarmUp.h"

#include "engine/rendering/gl/GlContext.h"
#include "engine/rendering/gl/GlMesh.h"
#include "engine/rendering/gl/GlProgram.h"

namespace
{
constexpr GLsizei c_targetSize = 8;
constexpr auto c_longestFromCache = std::chrono::milliseconds(30);
constexpr auto c_shortestPause = std::chrono::milliseconds(200);

/// The objects of one draw, in the thread's own context.
class Scratch
{
public:
    void VertexArray()
    {
        glGenVertexArrays(1, &m_vertexArray);
        glBindVertexArray(m_vertexArray);
    }
    GLuint Buffer(GLenum place, std::size_t size)
    {
        const std::vector<std::byte> zeros(size);
        GLuint buffer = 0;
        glGenBuffers(1, &buffer);
        glBindBuffer(place, buffer);
        glBufferData(place, static_cast<GLsizeiptr>(size), zeros.data(), GL_STATIC_DRAW);
        m_buffers.push_back(buffer);
        return buffer;
    }
    void Target(const ProgramUse& use)
    {
        glGenFramebuffers(1, &m_framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, m_framebuffer);
        if (use.samples > 1)
        {
            glGenRenderbuffers(2, m_samples);
            GlTexture::AllocateSamples(use.format, use.samples, c_targetSize, c_targetSize, m_samples[0],
                                       use.hasDepth ? m_samples[1] : 0);
        }
        else
        {
            const GLuint color = Texture(0);
            GlTexture::Allocate(use.format, c_targetSize, c_targetSize);
            glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, color, 0);
            if (use.hasDepth)
            {
                const GLuint depth = Texture(0);
                GlTexture::AllocateDepth(c_targetSize, c_targetSize);
                glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_TEXTURE_2D, depth, 0);
            }
            glBindTexture(GL_TEXTURE_2D, 0);
        }
        glViewport(0, 0, c_targetSize, c_targetSize);
    }
    GLuint Texture(int unit)
    {
        GLuint texture = 0;
        glGenTextures(1, &texture);
        glActiveTexture(GL_TEXTURE0 + unit);
        glBindTexture(GL_TEXTURE_2D, texture);
        m_textures.push_back(texture);
        return texture;
    }
    void Texture(int unit, GlTexture::Kind kind)
    {
        Texture(unit);
        const int width = kind.isWidthPower ? 4 : 5, height = kind.isHeightPower ? 4 : 5;
        if (kind.isAtlas)
            GlTexture::AllocateAtlas(width, height, nullptr);
        else
            GlTexture::Allocate(kind.format, width, height);
        if (kind.hasMipmaps)
            glGenerateMipmap(GL_TEXTURE_2D);
        GlTexture::SetSampling(kind);
    }
    ~Scratch()
    {
        glDeleteVertexArrays(1, &m_vertexArray);
        glDeleteBuffers(static_cast<GLsizei>(m_buffers.size()), m_buffers.data());
        glDeleteTextures(static_cast<GLsizei>(m_textures.size()), m_textures.data());
        glDeleteFramebuffers(1, &m_framebuffer);
        glDeleteRenderbuffers(2, m_samples);
    }

private:
    std::vector<GLuint> m_buffers, m_textures;
    GLuint m_vertexArray = 0, m_framebuffer = 0, m_samples[2]{};
};

void Draw(const ProgramUse& use)
{
    constexpr std::size_t c_vertexSize = 256; // more than any has
    const GLuint program = GlProgram::Link(use.variant, use.features);
    {
        Scratch scratch;
        scratch.Target(use);
        scratch.VertexArray();
        scratch.Buffer(GL_ARRAY_BUFFER, 3 * c_vertexSize);
        scratch.Buffer(GL_ELEMENT_ARRAY_BUFFER, 3 * sizeof(std::uint16_t));
        GlMesh::DescribeVertices(use.attributes);
        for (GLuint block : {GlProgram::c_viewBlock, GlProgram::c_boneBlock})
            glBindBufferBase(GL_UNIFORM_BUFFER, block,
                             scratch.Buffer(GL_UNIFORM_BUFFER, GlProgram::c_maxBones * 3 * sizeof(Vector4)));
        for (const auto& [unit, kind] : use.textures)
            scratch.Texture(unit, kind);
        GlState().Set(use.pipeline);
        glDrawElements(GL_TRIANGLES, 3, GL_UNSIGNED_SHORT, nullptr);
        glFinish();
    }
    glDeleteProgram(program);
}
} // namespace

GlWarmUp::~GlWarmUp()
{
    {
        std::lock_guard lock(m_mutex);
        m_ends = true;
    }
    m_changed.notify_one();
    if (m_thread.joinable())
        m_thread.join();
}

void GlWarmUp::Start(std::uint64_t hash, const std::function<ProgramUse()>& describe)
{
    std::lock_guard lock(m_mutex);
    if (!m_uses.contains(hash))
        Add(hash, describe());
}

void GlWarmUp::Add(std::uint64_t hash, ProgramUse use)
{
    m_uses.emplace(hash, Entry{std::move(use)});
    m_waiting.push_back(hash);
    m_changed.notify_one();
    if (!m_thread.joinable())
        m_thread = std::thread([this] { Run(); });
}

bool GlWarmUp::IsDone(std::uint64_t hash)
{
    std::lock_guard lock(m_mutex);
    if (const auto at = std::ranges::find(m_waiting, hash); at != m_waiting.end())
        std::rotate(m_waiting.begin(), at, at + 1);
    return m_uses.at(hash).ready <= Clock::now();
}

bool GlWarmUp::IsIdle()
{
    std::lock_guard lock(m_mutex);
    return m_waiting.empty() && m_idleFrom <= Clock::now();
}

bool GlWarmUp::IsDoneFor(int samples, int otherSamples)
{
    std::lock_guard lock(m_mutex);
    bool isDone = true;
    std::vector<std::pair<std::uint64_t, ProgramUse>> added;
    for (const auto& [hash, entry] : m_uses)
        if (entry.use.samples == samples)
        {
            const std::uint64_t other = hash ^ HashOfSamples(samples) ^ HashOfSamples(otherSamples);
            const auto known = m_uses.find(other);
            isDone = isDone && known != m_uses.end() && known->second.ready <= Clock::now();
            if (known == m_uses.end())
                added.emplace_back(other, entry.use).second.samples = otherSamples;
        }
    for (auto& [hash, use] : added)
        Add(hash, std::move(use));
    return isDone;
}

void GlWarmUp::Run()
{
    const Result<std::unique_ptr<GlContext>> context = GlContext::Open(nullptr);
    for (std::unique_lock lock(m_mutex);;)
    {
        m_changed.wait(lock, [this] { return m_ends || !m_waiting.empty(); });
        if (m_ends)
            return;
        const std::uint64_t hash = m_waiting.front();
        m_waiting.pop_front();
        const ProgramUse use = m_uses.at(hash).use;
        const Clock::time_point idleFrom = std::exchange(m_idleFrom, Clock::time_point::max());
        lock.unlock();
        const Clock::time_point start = Clock::now();
        try
        {
            if (context)
                Draw(use);
        }
        catch (const std::exception&)
        {
            // The frame meets the same error and tells it.
        }
        // What the driver compiled, it writes to its cache on a thread of its own, later on a busy machine.
        const Clock::time_point end = Clock::now();
        const Clock::duration taken = end - start;
        const bool isCompiled = taken > c_longestFromCache;
        lock.lock();
        const Clock::time_point ready =
            isCompiled ? end + std::max<Clock::duration>(taken, c_shortestPause) : end;
        m_uses.at(hash).ready = ready;
        m_idleFrom = std::max(idleFrom, ready);
    }
}
