#include "engine/animation/AnimationTrack.h"

#include "engine/animation/AnimationController.h"
#include "engine/animation/ClipEvents.h"
#include "engine/animation/Running.h"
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
Running<AnimationMixer> s_mixers;

class AnimationNode : public ClipBehaviour
{
public:
    explicit AnimationNode(AnimationClipAsset* source) : asset(source) {}
    const Ref<AnimationClipAsset> asset;
};

class AnimationMixer : public ClipBehaviour
{
public:
    void OnCreate(Playable&) override { s_mixers.Add(this); }
    void OnDestroy(Playable&) override { s_mixers.Remove(this); }

    void OnFrame(Playable& self) override
    {
        Object* bound = self.boundObject();
        auto* component = dynamic_cast<Component*>(bound);
        m_object = component ? component->sceneObject() : dynamic_cast<SceneObject*>(bound);
        if (!m_object)
            return;
        m_bindings.resize(static_cast<std::size_t>(self.inputCount()));
        for (int i = 0; i < self.inputCount(); ++i)
            if (AnimationClip* clip = ClipOf(self, i))
                m_rig.Bind(m_bindings[i], clip, *m_object->transform());
        m_rig.Begin();
        for (int i = 0; i < self.inputCount(); ++i)
            if (AnimationClip* clip = ClipOf(self, i))
            {
                double time = clip->length > 0 ? self.GetInput(i)->time() / clip->length : 1;
                m_rig.Add(m_bindings[i], ClipSecond(*clip, time), self.GetInputWeight(i));
            }
        Write();
    }

    void Write()
    {
        if (!m_object)
            return;
        auto* controller = m_object->GetComponent<AnimationController>();
        m_rig.WriteOver(!controller || !controller->usable());
    }

private:
    static AnimationClip* ClipOf(const Playable& self, int input)
    {
        auto* node = self.GetInput(input)->Behaviour<AnimationNode>();
        return node && node->asset && self.GetInputWeight(input) > 0 ? node->asset->clip.get() : nullptr;
    }

    Ref<SceneObject> m_object;
    Rig m_rig;
    std::vector<Rig::Binding> m_bindings;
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
