/*
 * Builds the playables for animation clips on a timeline track and blends them into one pose. Each
 * clip asset yields a node that only carries the asset, and a mixer takes those nodes as inputs.
 * When the graph is evaluated, the mixer samples the inputs that have weight, writes the blended
 * pose and raises the events passed since the evaluation before. Mixers stand in s_mixers from
 * their creation to their end, so that RunFrame can write the last blended pose once more without
 * sampling again.
 */
#include "engine/animation/AnimationTrack.h"

#include "engine/animation/ActiveList.h"
#include "engine/animation/AnimationController.h"
#include "engine/animation/ClipEvents.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

REGISTER(AnimationClipAsset, ClipAsset)
{
    c.Constructor<>();
    c.Field<&AnimationClipAsset::clip>("clip");
}

REGISTER(AnimationTrack, Track)
{
    c.Constructor<>();
}

namespace
{
class AnimationMixer;
ActiveList<AnimationMixer>& s_mixers =
    *new ActiveList<AnimationMixer>(); // graphs in static variables end after it

class AnimationNode : public ClipBehaviour
{
public:
    explicit AnimationNode(AnimationClipAsset* source) : asset(source) {}
    const Ref<AnimationClipAsset> asset;
};

class AnimationMixer : public ClipBehaviour
{
public:
    ~AnimationMixer() override { s_mixers.Remove(this); } // a player that was never active hears of no end

    void OnCreate(Playable&) override { s_mixers.Add(this); }
    void OnDestroy(Playable&) override { s_mixers.Remove(this); }

    void OnFrame(Playable& self) override
    {
        Object* bound = self.boundObject();
        auto* component = dynamic_cast<Component*>(bound);
        m_object = component ? component->sceneObject() : dynamic_cast<SceneObject*>(bound);
        // Without an object nothing is sampled, and the null m_object also keeps a later Write
        // from posing the old model.
        if (!m_object)
            return;
        auto* controller = m_object->GetComponent<AnimationController>();
        Transform* model = controller ? &controller->model() : m_object->transform();
        if (m_model != model) // a part was changed while the graph runs
        {
            m_model = model;
            // Values and bindings belong to the old model and are made anew. m_heard stays, so the
            // events go on where they were.
            m_animated = AnimatedValues();
            m_bindings.clear();
        }
        m_bindings.resize(static_cast<std::size_t>(self.inputCount()));
        m_heard.resize(m_bindings.size());
        for (int i = 0; i < self.inputCount(); ++i)
            if (AnimationClip* clip = ClipOf(self, i))
                m_animated.Bind(m_bindings[i], clip, *m_model);
        m_animated.Begin();
        for (int i = 0; i < self.inputCount(); ++i)
            if (AnimationClip* clip = ClipOf(self, i))
            {
                // A clip without length counts as being at its end. With length 2 and input time 3
                // this is 1.5: a looping clip is sampled at second 1, another at second 2.
                double time = clip->length > 0 ? self.GetInput(i)->time() / clip->length : 1;
                m_animated.Add(m_bindings[i], ClipSecond(*clip, time), self.GetInputWeight(i));
            }
        Write();
        for (int i = 0; i < self.inputCount(); ++i)
            CollectEvents(self, i);
        // Raised last, when the pose is written and m_heard is up to date, so the called functions
        // find a finished evaluation.
        ClipEvents::Raise(m_object, m_passed);
    }

    void Write()
    {
        if (m_object)
            m_animated.WriteOver();
    }

private:
    // Null also for an input without weight, which then adds nothing to the pose. CollectEvents
    // does not use this, so such an input still raises its events.
    static AnimationClip* ClipOf(const Playable& self, int input)
    {
        auto* node = self.GetInput(input)->Behaviour<AnimationNode>();
        return node && node->asset && self.GetInputWeight(input) > 0 ? node->asset->clip.get() : nullptr;
    }

    /// What the clip passed since the last evaluation, also when it ended or began again meanwhile.
    void CollectEvents(const Playable& self, int input)
    {
        const Playable* clip = self.GetInput(input);
        std::optional<double>& last = m_heard[input];
        auto* node = clip->Behaviour<AnimationNode>();
        AnimationClip* animation = node && node->asset ? node->asset->clip.get() : nullptr;
        // A clip that does not play and has no time in m_heard has either not begun or had its end
        // handled already.
        if (!animation || (!clip->isPlaying() && !last))
            return;
        auto pass = [&](double from, double to, bool withStart)
        {
            // Without a length, seconds stand for normalised time, which avoids dividing by zero.
            double length = animation->length > 0 ? animation->length : 1;
            ClipEvents::Collect(*animation, from / length, to / length, withStart, m_passed);
        };
        double time = clip->time();
        // The clip ended since the last evaluation. With duration 2 and last 1.9, the events after
        // 1.9 up to 2 still come, unless the timeline jumped. The reset makes this happen once.
        if (!clip->isPlaying())
        {
            if (!self.graph()->hasJumped())
                pass(*last, clip->duration(), false);
            last.reset();
            return;
        }
        // What a jump skips is not passed. From and to are equal, so only events exactly at the
        // new time come.
        if (self.graph()->hasJumped())
            pass(time, time, true);
        else if (last && *last <= time)
            pass(*last, time, false);
        else
        {
            // With duration 2, last 1.8 and time 0.3, the events after 1.8 up to 2 come first,
            // then those from 0 to 0.3.
            if (last) // the timeline has looped
                pass(*last, clip->duration(), false);
            // A clip heard for the first time starts here too, so events between its start and the
            // current time are not lost.
            pass(0, time, true);
        }
        last = time;
    }

    Ref<SceneObject> m_object;
    Ref<Transform> m_model; ///< that the clips pose
    AnimatedValues m_animated;
    std::vector<std::optional<double>>
        m_heard; ///< of each clip that plays: the time up to which its events came
    std::vector<ClipEvent> m_passed;
    std::vector<AnimatedValues::Binding> m_bindings;
};
} // namespace

Ref<Playable> AnimationClipAsset::CreatePlayable(Graph& graph, SceneObject*)
{
    return Playable::Make(graph, New<AnimationNode>(this));
}

Ref<Playable> AnimationTrack::CreateMixer(Graph& graph, SceneObject*, int inputCount)
{
    return Playable::Make(graph, New<AnimationMixer>(), inputCount);
}

void AnimationTrack::RunFrame()
{
    s_mixers.ForEach([](AnimationMixer& one) { one.Write(); });
}
