#pragma once

#include "engine/rendering/gl/GlState.h"
#include "engine/rendering/gl/GlTexture.h"

#include <condition_variable>
#include <deque>
#include <thread>

/// All for which drivers finish a program at its first draw.
struct ProgramUse
{
    std::string variant;
    int features;
    GlState::PipelineState pipeline;
    std::uint32_t attributes; ///< of the mesh
    RenderFormat format;      ///< of the target
    int samples;
    bool hasDepth;
    std::vector<std::pair<int, GlTexture::Kind>> textures; ///< with their units
};

/// Draws with programs for the first time on a thread and in a context of its own. The driver keeps what it compiles in
/// its cache, where the next frame finds it instead of standing still.
class GlWarmUp
{
public:
    ~GlWarmUp();

    /// Starts the first draw of a use, given by its hash, when nobody has yet. `describe` then gives the use.
    void Start(std::uint64_t hash, const std::function<ProgramUse()>& describe);
    /// Whether a frame can draw what was started. Otherwise it goes before all others.
    bool IsDone(std::uint64_t hash);
    /// Whether all that was started for targets with so many samples is done for others as well. Starts what is missing.
    bool IsDoneFor(int samples, int otherSamples);
    /// Whether all that was started is done.
    bool IsIdle();
    /// Part of a use's hash, joined to the rest by XOR.
    static std::uint64_t HashOfSamples(int samples) { return samples * 0x9E3779B97F4A7C15u; }

private:
    using Clock = std::chrono::steady_clock;
    struct Entry
    {
        ProgramUse use;
        Clock::time_point ready = Clock::time_point::max();
    };

    void Add(std::uint64_t hash, ProgramUse use);
    void Run();

    std::mutex m_mutex; ///< of all below
    std::condition_variable m_changed;
    std::unordered_map<std::uint64_t, Entry> m_uses;
    std::deque<std::uint64_t> m_waiting;
    Clock::time_point m_idleFrom{}; ///< when all are done; far away while the thread draws
    bool m_ends = false;
    std::thread m_thread; ///< from the first start on
};
