/*
 * Turns a timeline into nodes for one player and drives their behaviours. Building makes a mixer
 * and one node per clip for each track that is not muted, and stores the clips' time ranges in a
 * row whose entries match the mixer's inputs by index. Evaluation works from these stored ranges:
 * it sets weights and local times, announces what starts or stops, then shows the frame. Callbacks
 * may end the graph or add nodes in between, so loops over the nodes go by index and the validity
 * is asked again.
 */
#include "engine/animation/Playable.h"

#include "engine/animation/TimelinePlayer.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

REGISTER(ClipBehaviour, Counted) {}

REGISTER(Playable, Counted)
{
    c.Property<&Playable::behaviour>("behaviour");
    c.Property<&Playable::graph>("graph");
    c.Property<&Playable::boundObject>("boundObject");
    c.Property<&Playable::inputCount>("inputCount");
    c.Operation<&Playable::GetInput>("GetInput");
    c.Operation<&Playable::GetInputWeight>("GetInputWeight");
    c.Property<&Playable::time>("time");
    c.Property<&Playable::duration>("duration");
    c.Property<&Playable::isPlaying>("isPlaying");
}

REGISTER(Graph, Counted)
{
    c.Property<&Graph::player>("player");
    c.Property<&Graph::duration>("duration");
    c.Property<&Graph::isValid>("isValid");
}

Ref<Playable> Playable::Make(Graph& graph, Ref<ClipBehaviour> behaviour, int inputCount)
{
    Ref<Playable> made = New<Playable>();
    made->m_behaviour = std::move(behaviour);
    // The graph owns its nodes, so the way back is weak; a strong one would keep both alive for
    // good.
    made->m_graph = Weak<Graph>(&graph);
    made->m_inputs.resize(static_cast<std::size_t>(inputCount));
    // Listed before `OnCreate`, so that `End` also reaches the node if that callback throws or
    // ends the graph.
    graph.m_nodes.push_back(made);
    if (made->m_behaviour)
        made->m_behaviour->OnCreate(*made);
    return made;
}

Graph* Playable::graph() const
{
    return m_graph;
}

TimelinePlayer* Graph::player() const
{
    return m_player;
}

Graph::Graph(TimelinePlayer& player, double duration) : m_player(&player), m_duration(duration) {}

void Graph::Build(const Timeline& timeline)
{
    Ref<SceneObject> owner = m_player->sceneObject();
    for (const TimelineOutput& output : timeline.outputs(false))
        if (isValid())
            BuildTrack(*output.track, owner);
    // `OnGraphStart` may add nodes. The size is read again in each round, so these get their call
    // too.
    for (std::size_t i = 0; i < m_nodes.size() && isValid(); ++i)
        if (Ref<Playable> node = m_nodes[i]; node->m_behaviour)
            node->m_behaviour->OnGraphStart(*node);
    // A callback that ended the graph may have made more nodes afterwards. A second `End` destroys
    // them; with none left it does nothing.
    if (!isValid()) // what was made since
        End();
}

void Graph::BuildTrack(Track& track, SceneObject* owner)
{
    // The mixer comes first: it may put into the clip assets what their instances copy.
    Row row{nullptr, Stretches(track)};
    const std::vector<Ref<TimelineClip>> clips = track.clips;
    row.mixer = track.CreateMixer(*this, owner, static_cast<int>(clips.size()));
    if (!row.mixer)
        row.mixer = Playable::Make(*this, nullptr);
    // A track's own mixer may have been made with another input count. `Weigh` uses one index for
    // the stretches and the inputs, so both need the same size.
    row.mixer->m_inputs.resize(clips.size());
    row.mixer->m_bound = m_player ? m_player->GetBinding(&track) : nullptr;
    for (std::size_t i = 0; i < clips.size() && isValid(); ++i)
    {
        Ref<Playable> node = clips[i]->asset ? clips[i]->asset->CreatePlayable(*this, owner) : nullptr;
        if (!node)
            node = Playable::Make(*this, nullptr);
        // Nodes start out as playing, which suits mixers and added nodes. Those of clips must wait
        // until `Weigh` finds the time in their range.
        node->m_isPlaying = false;
        node->m_duration = clips[i]->duration;
        node->m_bound = row.mixer->m_bound;
        row.mixer->m_inputs[i].node = node;
    }
    m_rows.push_back(std::move(row));
}

// An overlap takes the place of the clip's own blend time. With blending clips at 0 to 4 and 3 to
// 6, the first gets `out` = 3 and the second `in` = 4, so at 3.5 both weigh 0.5.
std::vector<Graph::Stretch> Graph::Stretches(const Track& track)
{
    std::vector<Stretch> stretches;
    for (const Ref<TimelineClip>& clip : track.clips)
    {
        Stretch one{clip->start, clip->end(), clip->start, clip->end(), clip->blends()};
        if (one.blends)
        {
            one.in += clip->blendIn;
            one.out -= clip->blendOut;
            for (const Ref<TimelineClip>& other : track.clips)
            {
                // Clips that only touch do not overlap. The clip itself also comes by here, but
                // equal starts change neither end.
                if (!other->blends() || other->end() <= one.start || one.end <= other->start)
                    continue;
                // The earlier clip may outlast this one, so the fade is cut off at this clip's
                // end.
                if (other->start < one.start)
                    one.in = std::min(other->end(), one.end);
                else if (other->start > one.start)
                    one.out = other->start;
            }
        }
        stretches.push_back(one);
    }
    return stretches;
}

void Graph::Weigh(const Row& row, double time)
{
    float sum = 0;
    int blending = 0;
    for (std::size_t i = 0; i < row.clips.size(); ++i)
    {
        const Stretch& clip = row.clips[i];
        Playable::Input& input = row.mixer->m_inputs[i];
        // At the very end of the timeline its last clips still count.
        bool isLast = time >= m_duration && clip.end >= m_duration;
        // The end is exclusive: where one clip ends and the next one starts, only the next one
        // plays.
        bool plays = time >= clip.start && (time < clip.end || isLast);
        double weight = plays;
        if (plays && clip.blends)
        {
            // `in` lies after `start` whenever this holds, so the divisor is not zero.
            if (time < clip.in)
                weight = (time - clip.start) / (clip.in - clip.start);
            // Where the two fades of a short clip overlap, the smaller weight counts.
            if (time > clip.out)
                weight = std::min(weight, (clip.end - time) / (clip.end - clip.out));
            sum += static_cast<float>(weight);
            ++blending;
        }
        input.weight = static_cast<float>(weight);
        input.node->m_isPlaying = plays;
        input.node->m_time = time - clip.start;
    }
    // A single clip keeps its weight, so that it can fade against nothing. Otherwise the weights
    // are scaled to a sum of 1: with clips at 0 to 10 and 4 to 6, time 5 gives 0.833 and 0.5,
    // which become 0.625 and 0.375.
    if (blending < 2 || sum <= 0)
        return;
    for (std::size_t i = 0; i < row.clips.size(); ++i) // one inside another, or three at once
        if (row.clips[i].blends)
            row.mixer->m_inputs[i].weight /= sum;
}

void Graph::Evaluate(double time, bool isJump)
{
    // A callback may end the graph, and drop it.
    Ref<Graph> self = this;
    m_isEvaluating = true;
    m_hasJumped = isJump;
    auto show = [&](Playable& node)
    {
        if (isValid() && node.m_behaviour)
            Log::Guard([&] { node.m_behaviour->OnFrame(node); });
    };
    for (const Row& row : m_rows)
        Weigh(row, time);
    // All rows are weighed by now, so a clip that ends on one track is paused before one on
    // another track starts.
    Tell(true);
    for (std::size_t i = 0; i < m_rows.size() && isValid(); ++i)
    {
        Ref<Playable> mixer = m_rows[i].mixer;
        mixer->m_time = time;
        for (const Playable::Input& input : mixer->m_inputs)
            if (input.node->m_isPlaying)
                show(*input.node);
        show(*mixer);
    }
    m_isEvaluating = false;
}

std::optional<double> Graph::NextWithin(double from, double to) const
{
    std::optional<double> next;
    for (const Row& row : m_rows)
        for (const Stretch& clip : row.clips)
            if (from < clip.start && clip.start < clip.end && clip.end <= to)
                next = std::min(clip.start, next.value_or(clip.start));
    return next;
}

void Graph::Tell(bool playerPlays)
{
    // What ends comes first, so that it gives back what the next one takes. Callbacks may add nodes.
    for (bool play : {false, true})
        for (std::size_t i = 0; i < m_nodes.size(); ++i)
        {
            Ref<Playable> node = m_nodes[i];
            if (node->m_isTold == play || (playerPlays && node->m_isPlaying) != play)
                continue;
            // Set before the call, so that a callback that ends the graph does not get the same
            // notice twice.
            node->m_isTold = play;
            if (ClipBehaviour* behaviour = node->m_behaviour)
                Log::Guard([&] { play ? behaviour->OnPlay(*node) : behaviour->OnPause(*node); });
        }
}

void Graph::End()
{
    Ref<Graph> self = this;
    m_isOver = true;
    // `OnPause` and `OnDestroy` may add nodes, so this repeats until none are left. The list is
    // taken out before the calls and cannot change under the inner loop.
    while (!m_nodes.empty())
    {
        for (const Ref<Playable>& node : m_nodes)
            node->m_isPlaying = false;
        Tell(false);
        for (const Ref<Playable>& node : std::exchange(m_nodes, {}))
            if (ClipBehaviour* behaviour = node->m_behaviour)
                Log::Guard([&] { behaviour->OnDestroy(*node); });
    }
}
