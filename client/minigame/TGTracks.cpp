/*
 * Timeline clips through which a story steers the game: they change the manager's state, camera or
 * sight check, set the player's pace, keep a timeline on the player, or put the player under
 * another transform. Each clip asset makes a playable whose behaviour does the work in its play,
 * frame, pause and destroy callbacks. Where clips are blended, their behaviours only carry values,
 * and the track's mixer sums these by weight. The player is looked up through the manager when
 * needed, and without one the player's clips do nothing.
 */
#include "client/minigame/TGTracks.h"

#include "client/minigame/TPlayerEntity.h"
#include "engine/animation/Constraint.h"
#include "engine/animation/TimelinePlayer.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"

using namespace TinyGame;

REGISTER_ENUM(TGManagerTrackChangeType)
{
    c.Value("GameState", TGManagerTrackChangeType::GameState);
    c.Value("SwitchCamera", TGManagerTrackChangeType::SwitchCamera);
    c.Value("CheckPlayerOutOfSight", TGManagerTrackChangeType::CheckPlayerOutOfSight);
}

REGISTER(TGManagerClip, ClipAsset)
{
    c.Field<&TGManagerClip::changeType>("changeType");
    c.Field<&TGManagerClip::state>("state");
    c.Field<&TGManagerClip::camereString>("camereString");
    c.Field<&TGManagerClip::checkPlayerOutOfSight>("checkPlayerOutOfSight");
}

REGISTER(TGManagerTrack, Track) {}

REGISTER(TGPlayerActionClip, ClipAsset)
{
    c.Field<&TGPlayerActionClip::runningFactor>("runningFactor");
    c.Field<&TGPlayerActionClip::animatorSpeedFactor>("animatorSpeedFactor");
}

REGISTER(TGPlayerActionTrack, Track) {}

REGISTER(TGPlayerAnchoredClip, ClipAsset)
{
    c.Field<&TGPlayerAnchoredClip::timelineRoot>("timelineRoot");
    c.Field<&TGPlayerAnchoredClip::anchored>("anchored");
}

REGISTER(TGPlayerAnchoredTrack, Track) {}

REGISTER(TGPlayerBindingClip, ClipAsset)
{
    c.Field<&TGPlayerBindingClip::parent>("parent");
}

REGISTER(TGPlayerBindingTrack, Track) {}

REGISTER(TestControlClip, ClipAsset)
{
    c.Field<&TestControlClip::value>("value");
}

REGISTER(TestControlTrack, Track) {}

namespace
{
// Null without a manager or while it has no player, so callers must test the result.
TPlayerEntity* Player()
{
    TinyGameManager* manager = TinyGameManager::instance;
    return manager ? manager->player() : nullptr;
}

class TGManagerBehaviour : public ClipBehaviour
{
public:
    explicit TGManagerBehaviour(Ref<TGManagerClip> clip) : m_clip(std::move(clip)) {}

    // Acts once as the clip starts. Nothing is put back when the clip ends, so a state, camera or
    // sight check that should not last needs another clip to change it.
    void OnPlay(Playable&) override
    {
        const Ref<TinyGameManager> manager = TinyGameManager::instance;
        if (!manager)
            return;
        switch (m_clip->changeType)
        {
        case TGManagerTrackChangeType::GameState:
            manager->SetState(m_clip->state);
            break;
        case TGManagerTrackChangeType::SwitchCamera:
            // An empty name leaves the camera as it is.
            if (!m_clip->camereString.empty())
                manager->SwitchCamera(m_clip->camereString);
            break;
        case TGManagerTrackChangeType::CheckPlayerOutOfSight:
            TinyGameManager::checkPlayerOutOfSight = m_clip->checkPlayerOutOfSight;
            break;
        }
    }

private:
    // The asset itself is kept, so its fields are read when the clip plays and not when the graph
    // is made.
    const Ref<TGManagerClip> m_clip;
};

// Carries copies of the clip's two factors, taken when the playable is made, for the mixer to
// read.
class TGPlayerActionBehaviour : public ClipBehaviour
{
public:
    explicit TGPlayerActionBehaviour(const TGPlayerActionClip& clip)
        : runningFactor(clip.runningFactor)
        , animatorSpeedFactor(clip.animatorSpeedFactor)
    {
    }
    const float runningFactor;
    const float animatorSpeedFactor;
};

class TGPlayerActionMixer : public ClipBehaviour
{
public:
    // Weights are used as they come, without being normalised: factors 1 and 2 at weights 0.25 and
    // 0.75 give 1.75. Where no clip has weight, both sums are 0 and are still set on the player.
    void OnFrame(Playable& self) override
    {
        float running = 0, speed = 0;
        // Worked out anew in each frame, so OnDestroy goes by the last one.
        m_isKept = false;
        for (int i = 0; i < self.inputCount(); ++i)
            if (const Playable* input = self.GetInput(i))
                if (const auto* clip = input->Behaviour<TGPlayerActionBehaviour>())
                {
                    // True if a clip still has weight once the track's time reaches the graph's
                    // duration. In a graph of 10, a clip with weight at 10 is kept, while one that
                    // faded out at 8 is not.
                    m_isKept |= self.GetInputWeight(i) > 0 && self.time() >= self.graph()->duration();
                    running += self.GetInputWeight(i) * clip->runningFactor;
                    speed += self.GetInputWeight(i) * clip->animatorSpeedFactor;
                }
        if (TPlayerEntity* player = Player())
        {
            // The mixer itself is the key of this entry; OnDestroy must pass the same one to keep
            // or release it.
            player->runningFactor.Set(*this, running);
            player->Animator_SetSpeed(speed);
        }
    }
    void OnDestroy(Playable&) override
    {
        TPlayerEntity* player = Player();
        if (!player)
            return;
        // Returns before the animator's speed is reset, so that stays at its last blended value
        // too.
        if (m_isKept)
            return player->runningFactor.Keep(*this);
        player->runningFactor.Release(*this); // or a player who stood last would never run again
        player->Animator_SetSpeed(1);
    }

private:
    bool m_isKept = false; ///< a clip lasts to the story's very end: its pace stays
};

class TGPlayerAnchoredBehaviour : public ClipBehaviour
{
public:
    TGPlayerAnchoredBehaviour(Transform* timelineRoot, Transform* anchored)
        : m_timelineRoot(timelineRoot)
        , m_anchored(anchored)
    {
    }
    // Shifts the root by the gap between the player and the anchored object, which lands on the
    // player if it moves along with the root. With the player at x 10, the root at 4 and the
    // anchored object at 6, the root goes to 8 and the object to 10. The next frame then changes
    // nothing unless one of them has moved.
    void OnFrame(Playable&) override
    {
        const TPlayerEntity* player = Player();
        if (player && m_timelineRoot && m_anchored)
            m_timelineRoot->setPosition(player->transform()->position() + m_timelineRoot->position() -
                                        m_anchored->position());
    }
    // The constraint is destroyed, not switched off, and playing the clip again does not bring it
    // back.
    void OnPause(Playable&) override
    {
        if (auto* constraint = m_anchored ? m_anchored->GetComponent<PositionConstraint>() : nullptr)
            ::Destroy(constraint);
    }

private:
    const Ref<Transform> m_timelineRoot;
    const Ref<Transform> m_anchored;
};

class TGPlayerBindingBehaviour : public ClipBehaviour
{
public:
    explicit TGPlayerBindingBehaviour(Transform* parent) : m_parent(parent) {}

    void OnPlay(Playable&) override
    {
        const TPlayerEntity* player = Player();
        if (!player || !m_parent)
            return;
        m_player = player->transform();
        // Must be read before SetParent, as OnPause returns the player to this parent.
        m_before = m_player->parent();
        m_player->SetParent(m_parent);
        m_player->setLocalPosition(c_zero);
    }
    // Holds the player on the parent's origin against movement since the last frame. A player who
    // has been given another parent meanwhile is left alone.
    void OnFrame(Playable&) override
    {
        if (m_player && m_parent && m_player->parent() == m_parent)
            m_player->setLocalPosition(c_zero);
    }
    // Uses the transform stored by OnPlay and not a new lookup, so the one that was moved is the
    // one that goes back.
    void OnPause(Playable&) override
    {
        if (m_player && m_before)
            m_player->SetParent(m_before);
    }

private:
    const Ref<Transform> m_parent;
    Ref<Transform> m_player;
    Ref<Transform> m_before;
};

class TestControlBehaviour : public ClipBehaviour
{
public:
    explicit TestControlBehaviour(float wanted) : value(wanted) {}
    const float value;
};

class TestControlMixer : public ClipBehaviour
{
public:
    // Logs the weighted sum in every frame: values 2 and 4 at weights of 0.5 each give 3.
    void OnFrame(Playable& self) override
    {
        float sum = 0;
        for (int i = 0; i < self.inputCount(); ++i)
            if (const Playable* input = self.GetInput(i))
                if (const auto* clip = input->Behaviour<TestControlBehaviour>())
                    sum += self.GetInputWeight(i) * clip->value;
        Log::Info(ToText(sum));
    }
};

// The reference may lead to a scene object or directly to a transform. Anything else, or a graph
// without a timeline player, gives null, which the behaviours test for.
Transform* TransformOf(const ExposedReference& reference, const Graph& graph)
{
    Object* found = graph.player() ? reference.Resolve(*graph.player()) : nullptr;
    if (const auto* object = dynamic_cast<SceneObject*>(found))
        return object->transform();
    return dynamic_cast<Transform*>(found);
}
} // namespace

Ref<Playable> TGManagerClip::CreatePlayable(Graph& graph, SceneObject*)
{
    return Playable::Make(graph, New<TGManagerBehaviour>(this));
}

Ref<Playable> TGPlayerActionClip::CreatePlayable(Graph& graph, SceneObject*)
{
    return Playable::Make(graph, New<TGPlayerActionBehaviour>(*this));
}

Ref<Playable> TGPlayerActionTrack::CreateMixer(Graph& graph, SceneObject*, int inputCount)
{
    return Playable::Make(graph, New<TGPlayerActionMixer>(), inputCount);
}

// Both references are resolved once, here, so the behaviour keeps these transforms for as long as
// the playable lives.
Ref<Playable> TGPlayerAnchoredClip::CreatePlayable(Graph& graph, SceneObject*)
{
    return Playable::Make(graph, New<TGPlayerAnchoredBehaviour>(TransformOf(timelineRoot, graph),
                                                                TransformOf(anchored, graph)));
}

Ref<Playable> TGPlayerBindingClip::CreatePlayable(Graph& graph, SceneObject*)
{
    return Playable::Make(graph, New<TGPlayerBindingBehaviour>(TransformOf(parent, graph)));
}

Ref<Playable> TestControlClip::CreatePlayable(Graph& graph, SceneObject*)
{
    return Playable::Make(graph, New<TestControlBehaviour>(value));
}

Ref<Playable> TestControlTrack::CreateMixer(Graph& graph, SceneObject*, int inputCount)
{
    return Playable::Make(graph, New<TestControlMixer>(), inputCount);
}
