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
    int features = 0;
    GlState::PipelineState pipeline;
    std::optional<std::uint32_t> attributes; ///< of the mesh; none for the shapes of a batch
    RenderFormat format{};                   ///< of the target
    int samples = 0;                         ///< 0 only links the program
    bool hasDepth = false;
    std::vector<std::pair<int, GlTexture::Kind>> textures; ///< with their units
};

/// Links programs and draws with them for the first time on threads and in contexts of their own. The driver keeps what
/// it compiles in its cache, where the next frame finds it instead of standing still.
class GlWarmUp
{
public:
    ~GlWarmUp();

    /// Starts the first draw of a use, given by its hash, when nobody has yet. `describe` then gives the use.
    void Start(std::uint64_t hash, const std::function<ProgramUse()>& describe);
    /// The same for what may be needed at some time: it comes after all others, and nobody waits for it.
    void StartEarly(std::uint64_t hash, ProgramUse use);
    /// Whether a frame can draw what was started. Otherwise it goes before all others.
    bool IsDone(std::uint64_t hash);
    /// Whether a frame can link the program without standing still. Starts it when nobody has yet.
    bool IsLinked(const std::string& variant, int features);
    /// Whether all that was started for targets with so many samples is done for others as well. Starts what is missing.
    bool IsDoneFor(int samples, int otherSamples);
    /// Whether all that somebody may wait for is done.
    bool IsIdle();
    /// Part of a use's hash, joined to the rest by XOR.
    static std::uint64_t HashOfSamples(int samples) { return samples * 0x9E3779B97F4A7C15u; }

private:
    using Clock = std::chrono::steady_clock;
    struct Entry
    {
        ProgramUse use;
        bool isEarly = false;
        bool isDone = false;
        std::chrono::nanoseconds compiling{0}; ///< what the first time took of the processor
        int checks = 0;                        ///< for the result in the driver's cache
        Clock::time_point nextCheck{};
    };

    void Add(std::uint64_t hash, ProgramUse use, bool isEarly);
    /// Starts early what lamps will ask for, all at once, when they are lit.
    void AddLit(std::uint64_t hash);
    /// `takesEarly`: else it leaves alone what nobody waits for, so that frames have the processor.
    void Run(bool takesEarly);
    /// Whether the driver has the result in its cache by now, given what the last time took.
    bool IsKept(Entry& entry, std::chrono::nanoseconds taken);

    std::mutex m_mutex; ///< of all below
    std::condition_variable m_changed;
    std::unordered_map<std::uint64_t, Entry> m_uses;
    std::deque<std::uint64_t> m_waiting;
    bool m_hasCache = true; ///< as far as is known
    bool m_ends = false;
    std::thread m_threads[2]; ///< from the first start on
};
