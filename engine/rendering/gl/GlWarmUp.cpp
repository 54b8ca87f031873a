/*
 * Links programs and draws once with them on background threads, so that the driver has done its
 * compiling before a frame needs them. Start, StartEarly and IsDoneFor put uses into m_uses and
 * their hashes into m_waiting; Run takes the first one due, hands it to DrawFirst in the thread's
 * own context and lets IsKept judge by the time taken whether it is done or has to be repeated.
 * The programs themselves are thrown away, as what counts is what the driver keeps. m_mutex guards
 * the shared state and is released only while a thread draws or waits.
 */
#include "engine/rendering/gl/GlWarmUp.h"

#include "engine/io/StartThread.h"
#include "engine/rendering/gl/GlBatch.h"
#include "engine/rendering/gl/GlContext.h"
#include "engine/rendering/gl/GlMesh.h"
#include "engine/rendering/gl/GlProgram.h"
#include "engine/rendering/gl/GlSources.h"

namespace
{
constexpr GLsizei c_targetSize = 8;
// Shorter ones are no matter for a frame, or come from the driver's cache.
constexpr auto c_shortestLink = std::chrono::milliseconds(3), c_shortestDraw = std::chrono::milliseconds(12);
// After the first draw, so there are at most eight draws of one use.
constexpr int c_mostChecks = 7;

// Counts only the time that the calling thread itself spends computing, so other threads on a busy
// machine don't make a draw look slow. Both ends of a measurement must be taken on the same
// thread.
std::chrono::nanoseconds ProcessorTime()
{
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return std::chrono::seconds(now.tv_sec) + std::chrono::nanoseconds(now.tv_nsec);
}

/// The objects of one draw, in the thread's own context.
class Scratch
{
public:
    // Comes before the index buffer, whose binding is stored in the vertex array.
    void VertexArray()
    {
        glGenVertexArrays(1, &m_vertexArray);
        glBindVertexArray(m_vertexArray);
    }
    // Leaves the buffer bound to its place. The zeros also make all three indices 0, so the
    // triangle has no area and its vertices need no real data.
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
            // Otherwise a program that reads unit 0 could sample the texture it draws to.
            glBindTexture(GL_TEXTURE_2D, 0);
        }
        glViewport(0, 0, c_targetSize, c_targetSize);
    }
    /// Copies the samples to a texture, as is done before it is read.
    void ResolveTarget(RenderFormat format)
    {
        glGenFramebuffers(1, &m_resolved);
        // Binds only the drawing side; the samples from Target stay bound for reading.
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, m_resolved);
        const GLuint color = Texture(0);
        GlTexture::Allocate(format, c_targetSize, c_targetSize);
        glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, color, 0);
        const GLuint depth = Texture(0);
        GlTexture::AllocateDepth(c_targetSize, c_targetSize);
        glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_TEXTURE_2D, depth, 0);
        // Buffers that the source lacks are ignored, so a target without depth needs no case of
        // its own.
        glBlitFramebuffer(0, 0, c_targetSize, c_targetSize, 0, 0, c_targetSize, c_targetSize,
                          GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT, GL_NEAREST);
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
        // Only whether a side is a power of two matters here: a kind made from 256 by 100 gets 4
        // by 5.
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
        // OpenGL ignores the name 0, so what was never created needs no check. The context must
        // still be current.
        glDeleteVertexArrays(1, &m_vertexArray);
        glDeleteBuffers(static_cast<GLsizei>(m_buffers.size()), m_buffers.data());
        glDeleteTextures(static_cast<GLsizei>(m_textures.size()), m_textures.data());
        glDeleteFramebuffers(1, &m_framebuffer);
        glDeleteFramebuffers(1, &m_resolved);
        glDeleteRenderbuffers(2, m_samples);
    }

private:
    std::vector<GLuint> m_buffers, m_textures;
    GLuint m_vertexArray = 0, m_framebuffer = 0, m_resolved = 0, m_samples[2]{};
};

void DrawFirst(const ProgramUse& use)
{
    constexpr std::size_t c_vertexSize = 256; // more than any has
    const GLuint program = GlProgram::Link(use.variant, use.features);
    // Without samples there is no target to draw to, and linking is all that is done.
    if (use.samples > 0)
    {
        Scratch scratch;
        scratch.Target(use);
        scratch.VertexArray();
        // Must be bound before the vertices are described, as each attribute remembers the array
        // buffer of that moment.
        scratch.Buffer(GL_ARRAY_BUFFER, 3 * c_vertexSize);
        scratch.Buffer(GL_ELEMENT_ARRAY_BUFFER, 3 * sizeof(std::uint16_t));
        if (use.attributes)
            GlMesh::DescribeVertices(*use.attributes);
        else
            GlBatch::DescribeVertices(GlProgram::AttributesOf(program));
        // A block without a large enough buffer behind it would make the draw undefined, so both
        // get one.
        for (GLuint block : {GlProgram::c_viewBlock, GlProgram::c_boneBlock})
            glBindBufferBase(GL_UNIFORM_BUFFER, block,
                             scratch.Buffer(GL_UNIFORM_BUFFER, GlProgram::c_maxBones * 3 * sizeof(Vector4)));
        for (const auto& [unit, kind] : use.textures)
            scratch.Texture(unit, kind);
        // A fresh cache has no pipeline to compare with and sets it in full. The one of GlDevice
        // isn't touched, as it is not this thread's context that it describes.
        GlState().Set(use.pipeline);
        glDrawElements(GL_TRIANGLES, 3, GL_UNSIGNED_SHORT, nullptr);
        if (use.samples > 1)
            scratch.ResolveTarget(use.format);
        // The driver may only have queued the draw; it has to be carried out before the time is
        // taken.
        glFinish();
    }
    glDeleteProgram(program);
}
} // namespace

GlWarmUp::~GlWarmUp()
{
    {
        // Set under the lock, so that no thread can check m_ends and then fall asleep past the
        // notification. The lock is released before joining, because Run needs it to return. A
        // draw under way is still finished.
        std::lock_guard lock(m_mutex);
        m_ends = true;
    }
    m_changed.notify_all();
    for (std::thread& thread : m_threads)
        if (thread.joinable())
            thread.join();
}

// Cheap to repeat, since describe is called only for an unknown hash. It runs under the lock and
// must not call back into this object.
void GlWarmUp::Start(std::uint64_t hash, const std::function<ProgramUse()>& describe)
{
    std::lock_guard lock(m_mutex);
    if (const auto known = m_uses.find(hash); known == m_uses.end())
        Add(hash, describe(), false);
    else if (std::exchange(known->second.isEarly, false))
        m_changed.notify_all();
    else
        return;
    AddLit(hash);
}

void GlWarmUp::StartEarly(std::uint64_t hash, ProgramUse use)
{
    std::lock_guard lock(m_mutex);
    // A known use stays as it is, so one that is needed never falls back to early.
    if (!m_uses.contains(hash))
        Add(hash, std::move(use), true);
}

// Expects the lock to be held. Needed uses go to the very front, early ones before the first early
// one: with A needed and B early, adding C early gives A, C, B, and then D needed gives D, A, C,
// B.
void GlWarmUp::Add(std::uint64_t hash, ProgramUse use, bool isEarly)
{
    const auto comesAfter = [&](std::uint64_t other) { return !isEarly || m_uses.at(other).isEarly; };
    m_waiting.insert(std::ranges::find_if(m_waiting, comesAfter), hash); // the latest is needed first
    m_uses.emplace(hash, Entry{std::move(use), isEarly});
    m_changed.notify_all();
    for (std::thread& thread : m_threads)
        if (!thread.joinable())
            thread = StartThread([this, takesEarly = &thread == m_threads] { Run(takesEarly); });
}

// Prepares the same draw with point lights as an early use, since a lamp may come near later.
// Expects the lock to be held and the hash to be known.
void GlWarmUp::AddLit(std::uint64_t hash)
{
    constexpr std::uint64_t c_isLit = 0xC2B2AE3D27D4EB4F;
    ProgramUse lit = m_uses.at(hash).use;
    // Nothing to do for uses that are only linked, are already lit, can't be lit or have their lit
    // twin in the list.
    if (lit.samples == 0 || lit.features & ShaderFeature::PointLit ||
        !(ShaderFeaturesOf(lit.variant) & ShaderFeature::PointLit) || m_uses.contains(hash ^ c_isLit))
        return;
    lit.features |= ShaderFeature::PointLit;
    Add(hash ^ c_isLit, std::move(lit), true);
}

bool GlWarmUp::IsDone(std::uint64_t hash)
{
    std::lock_guard lock(m_mutex);
    // What is asked for moves to the front and the rest keep their order: asking for C in A, B, C
    // gives C, A, B. The hash must have been started before, or the lookup below throws.
    if (const auto at = std::ranges::find(m_waiting, hash); at != m_waiting.end())
        std::rotate(m_waiting.begin(), at, at + 1);
    return m_uses.at(hash).isDone;
}

bool GlWarmUp::IsLinked(const std::string& variant, int features)
{
    const std::uint64_t hash = std::hash<std::string>()(variant) + static_cast<std::uint64_t>(features);
    // Start and IsDone each take the lock themselves, so it must not be held here.
    Start(hash, [&] { return ProgramUse{.variant = variant, .features = features}; });
    return IsDone(hash);
}

bool GlWarmUp::IsIdle()
{
    std::lock_guard lock(m_mutex);
    // Early uses don't count, as nobody waits for them.
    return std::ranges::all_of(m_uses,
                               [](const auto& use) { return use.second.isDone || use.second.isEarly; });
}

// Tells whether the uses known with one number of samples are also done with another, and queues
// those that are missing as early ones. Meant to be asked again until it is true; it is true at
// once if no use has the first number.
bool GlWarmUp::IsDoneFor(int samples, int otherSamples)
{
    std::lock_guard lock(m_mutex);
    bool isDone = true;
    // Collected first, because adding to m_uses during the loop could invalidate its iterators.
    std::vector<std::pair<std::uint64_t, ProgramUse>> added;
    for (const auto& [hash, entry] : m_uses)
        if (entry.use.samples == samples && !(entry.isEarly && entry.use.features & ShaderFeature::PointLit))
        {
            // Takes the old number out of the hash and puts the new one in, as a second XOR with
            // the same value undoes the first. This relies on hashes that were combined with
            // HashOfSamples in the same way.
            const std::uint64_t other = hash ^ HashOfSamples(samples) ^ HashOfSamples(otherSamples);
            const auto known = m_uses.find(other);
            isDone = isDone && known != m_uses.end() && known->second.isDone;
            if (known == m_uses.end())
                added.emplace_back(other, entry.use).second.samples = otherSamples;
        }
    for (auto& [hash, use] : added)
        Add(hash, std::move(use), true);
    return isDone;
}

void GlWarmUp::Run(bool takesEarly)
{
    const Result<std::unique_ptr<GlContext>> context = GlContext::Open(nullptr);
    for (std::unique_lock lock(m_mutex); !m_ends;)
    {
        const Clock::time_point now = Clock::now();
        Clock::time_point next = Clock::time_point::max();
        // Finds the first in the order of the list that is due, not the one due longest. Until
        // then next gathers the earliest check, and uses that this thread doesn't take leave it
        // unchanged.
        const auto due = std::ranges::find_if(m_waiting,
                                              [&](std::uint64_t hash)
                                              {
                                                  const Entry& entry = m_uses.at(hash);
                                                  if (takesEarly || !entry.isEarly)
                                                      next = std::min(next, entry.nextCheck);
                                                  return next <= now;
                                              });
        if (due == m_waiting.end())
        {
            // The highest time means that nothing in the list is for this thread, so only a
            // notification can bring work.
            if (next == Clock::time_point::max())
                m_changed.wait(lock);
            else
                m_changed.wait_until(lock, next);
            continue;
        }
        const std::uint64_t hash = *due;
        // Taken out while it is worked on, so that no other thread draws the same.
        m_waiting.erase(due);
        // Copied, because the lock is released during the draw.
        const ProgramUse use = m_uses.at(hash).use;
        lock.unlock();
        const std::chrono::nanoseconds start = ProcessorTime();
        try
        {
            // Without a context nothing is drawn, and the tiny time taken makes IsKept report it
            // as done, so nobody waits for it forever.
            if (context)
                DrawFirst(use);
        }
        catch (const std::exception&)
        {
            // The frame meets the same error and tells it.
        }
        const std::chrono::nanoseconds taken = ProcessorTime() - start;
        lock.lock();
        // Looked up again, as others may have added uses meanwhile.
        Entry& entry = m_uses.at(hash);
        entry.isDone = IsKept(entry, taken);
        // Stands in front but is passed over until its nextCheck, so it doesn't hold up those
        // behind it.
        if (!entry.isDone)
            m_waiting.push_front(hash);
    }
}

// Decides whether a use is done, and otherwise sets when to draw it again. Expects the lock to be
// held.
bool GlWarmUp::IsKept(Entry& entry, std::chrono::nanoseconds taken)
{
    // Drivers write to their cache on a thread of its own, on a busy machine much later. Whether it is there shows only
    // by the time that it takes to do the same again.
    if (entry.checks == 0)
        entry.compiling = taken;
    if (taken < (entry.use.samples > 0 ? c_shortestDraw : c_shortestLink))
        return true;
    // If the first draw took 100 ms, one below 50 ms shows that the driver has kept its work.
    if (entry.checks > 0 && taken < entry.compiling / 2)
        return m_hasCache = true;
    // After this many repetitions without a gain, the driver is taken to have no cache, and later
    // slow uses are done after a single draw.
    if (entry.checks == c_mostChecks)
        m_hasCache = false;
    // The pause doubles from 5 ms up to 320 ms before the seventh repetition, 635 ms in all.
    entry.nextCheck = Clock::now() + std::chrono::milliseconds(5 << entry.checks++);
    return !m_hasCache;
}
