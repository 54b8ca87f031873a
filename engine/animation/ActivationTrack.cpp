#include "engine/animation/ActivationTrack.h"

#include "engine/objects/ActiveOverride.h"
#include "engine/objects/Register.h"
#include "engine/objects/State.h"

REGISTER(ActivationTrack, Track)
{
    c.Constructor<>();
    c.Field<&ActivationTrack::postPlayback>("postPlayback");
}

namespace
{
/// Object that one or more playing tracks switch. The last one to end leaves it as it was before the first.
struct Switched
{
    int tracks = 0;
    bool activeAfterwards = false;
};

State<std::unordered_map<int, Switched>> s_switched; ///< by the object's id

class ActivationMixer : public ClipBehaviour
{
public:
    explicit ActivationMixer(PostPlayback afterwards) : m_afterwards(afterwards) {}

    void OnFrame(Playable& self) override
    {
        auto* object = dynamic_cast<SceneObject*>(self.boundObject());
        if (!object)
            return;
        if (m_id == 0)
        {
            m_object = object;
            m_id = object->id();
            if (Switched& switched = s_switched[m_id]; switched.tracks++ == 0)
                switched.activeAfterwards = ActiveOverride::Beneath(*object);
        }
        bool isActive = false;
        for (int i = 0; i < self.inputCount(); ++i)
            isActive |= self.GetInputWeight(i) > 0;
        object->SetActive(isActive);
    }

    void OnDestroy(Playable&) override
    {
        const auto at = s_switched.find(m_id);
        if (at == s_switched.end())
            return;
        Switched& switched = at->second;
        if (m_afterwards != PostPlayback::Revert)
            switched.activeAfterwards = m_afterwards == PostPlayback::Active;
        if (--switched.tracks > 0)
            return;
        const bool isActive = switched.activeAfterwards;
        s_switched.erase(at);
        if (m_object)
            m_object->SetActive(isActive);
    }

private:
    const PostPlayback m_afterwards;
    Ref<SceneObject> m_object;
    int m_id = 0; ///< 0 before the first frame
};
} // namespace

Ref<Playable> ActivationTrack::CreateMixer(Graph& graph, SceneObject*, int inputCount)
{
    return Playable::Make(graph, New<ActivationMixer>(postPlayback), inputCount);
}
