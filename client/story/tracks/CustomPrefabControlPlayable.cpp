/*
 * Creates an instance of a template for a node of the graph, shows it while the node plays, hides
 * it when the node stops playing, and destroys it with the node if postPlayback says so.
 */
#include "client/story/tracks/CustomPrefabControlPlayable.h"

#include "engine/io/Text.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

REGISTER(CustomPrefabControlPlayable, ClipBehaviour)
{
    using P = CustomPrefabControlPlayable;
    c.Property<&P::prefabInstance>("prefabInstance");
    c.Operation<&P::Create>("Create");
    c.Operation<&P::Initialize>("Initialize");
    c.Operation<&P::DestroyInstance>("DestroyInstance");
}

Ref<Playable> CustomPrefabControlPlayable::Create(Graph& graph, SceneObject* prefab,
                                                  Transform* parentTransform)
{
    if (!prefab)
        return nullptr;
    const auto behaviour = New<CustomPrefabControlPlayable>();
    const Ref<Playable> node = Playable::Make(graph, behaviour);
    behaviour->Initialize(prefab, parentTransform);
    return node;
}

SceneObject* CustomPrefabControlPlayable::Initialize(SceneObject* prefab, Transform* parentTransform)
{
    if (!prefab)
        throw std::invalid_argument("Prefab cannot be null");
    // A second call leaves the first instance in place and returns it, whatever prefab it was
    // given.
    if (m_Instance)
    {
        Log::Warning(Format("Prefab Control Playable ({0}) has already been initialized with a Prefab ({1}).",
                            prefab->name(), m_Instance->name()));
        return m_Instance;
    }
    m_Instance = Instantiate(prefab, parentTransform);
    m_Instance->setName(prefab->name() + " [Timeline]");
    // Hidden until OnPlay, or it would stand in the scene before its time.
    m_Instance->SetActive(false);
    return m_Instance;
}

void CustomPrefabControlPlayable::OnPlay(Playable&)
{
    if (m_Instance)
        m_Instance->SetActive(true);
}

void CustomPrefabControlPlayable::OnPause(Playable& self)
{
    // A pause during which the node still counts as playing leaves the instance visible.
    if (m_Instance && !self.isPlaying())
        m_Instance->SetActive(false);
}

void CustomPrefabControlPlayable::OnDestroy(Playable&)
{
    // With another setting the instance outlives the node, so that AvatarControlClip can use it
    // again.
    if (postPlayback == PostPlayback::Inactive)
        DestroyInstance();
}
