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
    Hold, ///< keeps showing the end
    Loop
};

enum class TimelineClock : std::uint8_t
{
    Game,
    Unscaled,
    Manual ///< advances only by `Advance`
};

/// Plays a timeline with objects of its scene.
class TimelinePlayer : public Component
{
    REGISTERED(TimelinePlayer)

public:
    TimelineWrap wrap = TimelineWrap::None;
    TimelineClock clock = TimelineClock::Game;
    double initialTime = 0;
    bool playOnActivation = true;

    Timeline* timeline() const { return m_timeline; }
    /// Stops the old timeline.
    void setTimeline(Ref<Timeline> timeline);

    /// Plays from the current time, or from the start when it is at the end.
    void Play();
    void Pause();
    void Resume();
    /// Ends the graph and returns to the initial time.
    void Stop();

    TimelineState state() const { return m_state; }
    double time() const { return m_time.value_or(initialTime); }
    /// Sets the time that the next evaluation shows.
    void setTime(double seconds);
    double duration() const;

    /// Null until it is built, and after its end.
    Graph* graph() const { return m_graph; }
    /// Replaces the graph by a new one, made from the timeline's current content.
    void Rebuild();
    /// Advances the time in seconds and evaluates it, within the call.
    void Advance(double seconds);
    /// Evaluates the current time once at the end of this frame.
    void EvaluateLater() { m_isAwaited = true; }

    // Objects by name, for references in the timeline asset.
    Object* GetReference(const std::string& name) const;
    void SetReference(std::string name, Ref<Object> object);
    Object* GetBinding(const Track* track) const;
    void SetBinding(const Track* track, Ref<Object> object);
    /// Tracks of the timeline with the objects that they are bound to.
    std::vector<TimelineOutput> GetOutputs() const;

    /// Called when it was stopped, has ended, or was deactivated.
    Action<TimelinePlayer*> onStopped;

    static void RunFrame();
    static void RunFrameEnd();

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override { End(); } // an inactive player may have built a graph

private:
    bool Build();
    void End();

    Ref<Timeline> m_timeline;
    std::map<std::string, Ref<Object>> m_references;
    Ref<Graph> m_graph;
    TimelineState m_state = TimelineState::Stopped;
    std::optional<double> m_time; ///< unset at the initial time
    bool m_isExact = true;        ///< the next evaluation shows the time without advancing it
    bool m_isAwaited = false;     ///< evaluates at the end of this frame
};

ENUMERATION(TimelineState)
ENUMERATION(TimelineWrap)
ENUMERATION(TimelineClock)
