#pragma once

#include "engine/animation/Timeline.h"

/// What a node of a playing timeline does. Clips and tracks derive their own.
class ClipBehaviour : public Counted
{
    REGISTERED(ClipBehaviour)

public:
    virtual void OnCreate(Playable&) {}
    virtual void OnGraphStart(Playable&) {} ///< all nodes are there
    virtual void OnPlay(Playable&) {}
    virtual void OnFrame(Playable&) {}
    /// The clip ended, or only the player paused: then the node still counts as playing. Never before `OnPlay`.
    virtual void OnPause(Playable&) {}
    virtual void OnDestroy(Playable&) {}
};

/// A node of a playing timeline: a clip's instance, a track's mixer, or one that a clip added for itself, which
/// plays and pauses with the player.
class Playable : public Counted
{
    REGISTERED(Playable)

public:
    /// Joins the graph.
    static Ref<Playable> Make(Graph& graph, Ref<ClipBehaviour> behaviour, int inputCount = 0);

    ClipBehaviour* behaviour() const { return m_behaviour; }
    template <class T>
    T* Behaviour() const
    {
        return dynamic_cast<T*>(m_behaviour.get());
    }
    /// None once the graph is gone.
    Graph* graph() const;
    /// What the track is bound to.
    Object* boundObject() const { return m_bound; }

    // Of a mixer: the clips of its track.
    int inputCount() const { return static_cast<int>(m_inputs.size()); }
    Playable* GetInput(int index) const { return m_inputs.at(static_cast<std::size_t>(index)).node; }
    float GetInputWeight(int index) const { return m_inputs.at(static_cast<std::size_t>(index)).weight; }

    double time() const { return m_time; } ///< since the clip's start, in seconds
    double duration() const { return m_duration; }
    /// Also while only the player pauses.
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
    bool m_isTold = false; ///< has had `OnPlay`, and no `OnPause` since
};

/// A timeline built for one player: what its tracks and clips were at that moment.
class Graph : public Counted
{
    REGISTERED(Graph)

public:
    Graph(TimelinePlayer& player, double duration);
    Graph() = default;

    TimelinePlayer* player() const;
    double duration() const { return m_duration; }
    /// False from the moment it ends.
    bool isValid() const { return !m_isOver; }
    /// The time that is evaluated was set: playback did not come there from the one before.
    bool hasJumped() const { return m_hasJumped; }

private:
    friend class Playable;
    friend class TimelinePlayer;

    /// When a clip plays, and when it has come in and begins to go.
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

    /// Errors end it as exceptions.
    void Build(const Timeline& timeline);
    void BuildTrack(Track& track, SceneObject* owner);
    static std::vector<Stretch> Stretches(const Track& track);
    void Evaluate(double time, bool isJump);
    bool isEvaluating() const { return m_isEvaluating; }
    void Weigh(const Row& row, double time);
    /// Tells all nodes what has changed for them.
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
