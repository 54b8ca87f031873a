#include "engine/animation/ActivationTrack.h"

#include "engine/objects/ActiveOverride.h"
#include "engine/objects/Register.h"

REGISTER(ActivationTrack, Track)
{
    c.Constructor<>();
    c.Field<&ActivationTrack::postPlayback>("postPlayback");
}

namespace
{
class ActivationMixer : public ClipBehaviour
{
public:
    explicit ActivationMixer(PostPlayback afterwards) : m_afterwards(afterwards) {}

    void OnFrame(Playable& self) override
    {
        auto* object = dynamic_cast<SceneObject*>(self.boundObject());
        if (!object)
            return;
        if (!std::exchange(m_object, object))
            m_wasActive = ActiveOverride::Beneath(*object);
        bool isActive = false;
        for (int i = 0; i < self.inputCount(); ++i)
            isActive |= self.GetInputWeight(i) > 0;
        ActiveOverride::Set(*m_object, *this, isActive, ActiveOverride::c_timelines);
    }

    void OnDestroy(Playable&) override
    {
        if (!m_object)
            return;
        m_object->SetActive(m_afterwards == PostPlayback::Revert ? m_wasActive
                                                                 : m_afterwards == PostPlayback::Active);
        ActiveOverride::Release(*m_object, *this);
    }

private:
    const PostPlayback m_afterwards;
    Ref<SceneObject> m_object; ///< null before the first frame
    bool m_wasActive = false;
};
} // namespace

Ref<Playable> ActivationTrack::CreateMixer(Graph& graph, SceneObject*, int inputCount)
{
    return Playable::Make(graph, New<ActivationMixer>(postPlayback), inputCount);
}
