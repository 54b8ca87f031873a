#pragma once

#include "engine/animation/Timeline.h"

/// Behaviour of a node in a playing timeline. Clips and tracks derive their own.
class ClipBehaviour : public Counted
{
    REGISTERED(ClipBehaviour)

public:
    virtual void OnCreate(Playable&) {}
    virtual void OnGraphStart(Playable&) {} ///< all nodes exist
    virtual void OnPlay(Playable&) {}
    virtual void OnFrame(Playable&) {}
    /// The clip has ended, or the player is paused; the node still counts as playing. Never before `OnPlay`.
    virtual void OnPause(Playable&) {}
    virtual void OnDestroy(Playable&) {}
};

/// Node of a playing timeline: an instance of a clip, the mixer of a track, or one that a clip added for
/// itself, which plays and pauses with the player.
class Playable : public Counted
{
    REGISTERED(Playable)

public:
    /// Creates a node and adds it to the graph.
    static Ref<Playable> Make(Graph& graph, Ref<ClipBehaviour> behaviour, int inputCount = 0);

    ClipBehaviour* behaviour() const { return m_behaviour; }
    template <class T>
    T* Behaviour() const
    {
        return dynamic_cast<T*>(m_behaviour.get());
    }
    /// Null once the graph has ended.
    Graph* graph() const;
    /// Object that the track is bound to.
    Object* boundObject() const { return m_bound; }

    // For mixers: the clips of the track.
    int inputCount() const { return static_cast<int>(m_inputs.size()); }
    Playable* GetInput(int index) const { return m_inputs.at(static_cast<std::size_t>(index)).node; }
    float GetInputWeight(int index) const { return m_inputs.at(static_cast<std::size_t>(index)).weight; }

    double time() const { return m_time; } ///< since the start of the clip, in seconds
    double duration() const { return m_duration; }
    /// Stays true while the player is paused.
    bool isPlaying() const { return m_isPlaying; }

private:
    friend class Graph;

    struct Input
    {
        Ref<Playable> node;
        float weight = 0;
    };

    Ref<ClipBehaviour> m_behaviour;
    Weak<Graph> m_graph;
    Ref<Object> m_bound;
    std::vector<Input> m_inputs;
    double m_time = 0;
    double m_duration = 0;
    bool m_isPlaying = true;
    bool m_isTold = false; ///< `OnPlay` was called, and no `OnPause` since
};

/// Graph of a playing timeline, built for one player from the tracks and clips at that time.
class Graph : public Counted
{
    REGISTERED(Graph)

public:
    Graph(TimelinePlayer& player, double duration);
    Graph() = default;

    TimelinePlayer* player() const;
    double duration() const { return m_duration; }
    /// False once it has ended.
    bool isValid() const { return !m_isOver; }
    /// Whether the time was set since the last evaluation, instead of reached by playback.
    bool hasJumped() const { return m_hasJumped; }

private:
    friend class Playable;
    friend class TimelinePlayer;

    /// Time range of a clip, with the ends of its blends.
    struct Stretch
    {
        double start, end;
        double in, out;
        bool blends;
    };
    struct Row
    {
        Ref<Playable> mixer;
        std::vector<Stretch> clips;
    };

    /// Creates all nodes. Exceptions end the graph.
    void Build(const Timeline& timeline);
    void BuildTrack(Track& track, SceneObject* owner);
    static std::vector<Stretch> Stretches(const Track& track);
    void Evaluate(double time, bool isJump);
    /// Start of the first clip that plays only between the two times.
    std::optional<double> NextWithin(double from, double to) const;
    bool isEvaluating() const { return m_isEvaluating; }
    void Weigh(const Row& row, double time);
    /// Notifies all nodes of their changes.
    void Tell(bool playerPlays);
    void End();

    Weak<TimelinePlayer> m_player;
    double m_duration = 0;
    std::vector<Ref<Playable>> m_nodes;
    std::vector<Row> m_rows;
    bool m_isOver = false;
    bool m_isEvaluating = false;
    bool m_hasJumped = false;
};
