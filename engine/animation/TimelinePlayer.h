#pragma once

#include "engine/animation/Playable.h"
#include "engine/objects/Action.h"
#include "engine/objects/Component.h"

enum class TimelineState : std::uint8_t
{
    Stopped,
    Paused,
    Playing
};

enum class TimelineWrap : std::uint8_t
{
    None, ///< stops at the end
    Hold, ///< keeps showing it
    Loop
};

enum class TimelineClock : std::uint8_t
{
    Game,
    Unscaled,
    Manual ///< only `Advance` moves it
};

/// Plays a timeline with the objects of its scene.
class TimelinePlayer : public Component
{
    REGISTERED(TimelinePlayer)

public:
    TimelineWrap wrap = TimelineWrap::None;
    TimelineClock clock = TimelineClock::Game;
    double initialTime = 0;
    bool playOnActivation = true;

    Timeline* timeline() const { return m_timeline; }
    /// Another one stops the old.
    void setTimeline(Ref<Timeline> timeline);

    /// From the present time, at the end from the start.
    void Play();
    void Pause();
    void Resume();
    /// Drops the graph and goes back to the initial time.
    void Stop();

    TimelineState state() const { return m_state; }
    double time() const { return m_time.value_or(initialTime); }
    /// The next evaluation shows exactly that time.
    void setTime(double seconds);
    double duration() const;

    /// None before it is built, and once it has ended.
    Graph* graph() const { return m_graph; }
    /// Ends the graph there is, and makes one from what the timeline is now.
    void Rebuild();
    /// Shows the time after so many seconds, all inside the call.
    void Advance(double seconds);
    /// Shows the present time once at the end of this frame.
    void EvaluateLater() { m_isAwaited = true; }

    // Objects by name, for what the timeline asset refers to.
    Object* GetReference(const std::string& name) const;
    void SetReference(std::string name, Ref<Object> object);
    Object* GetBinding(const Track* track) const;
    void SetBinding(const Track* track, Ref<Object> object);
    /// The timeline's, with the objects that they are bound to.
    std::vector<TimelineOutput> GetOutputs() const;

    /// It was stopped, came to its end, or was deactivated.
    Action<TimelinePlayer*> onStopped;

    static void RunFrame();
    static void RunFrameEnd();

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override { End(); } // an inactive one may have built a graph

private:
    bool Build();
    void End();

    Ref<Timeline> m_timeline;
    std::map<std::string, Ref<Object>> m_references;
    Ref<Graph> m_graph;
    TimelineState m_state = TimelineState::Stopped;
    std::optional<double> m_time; ///< none at the initial time
    bool m_isExact = true;        ///< the next evaluation shows the time as it is
    bool m_isAwaited = false;     ///< at the end of this frame
};

ENUMERATION(TimelineState)
ENUMERATION(TimelineWrap)
ENUMERATION(TimelineClock)
