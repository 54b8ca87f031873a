/*
 * Switches the particle objects below a node on or off by comparing their layer with the quality
 * level. At the start it finds the layer numbers, takes the current level and walks the tree, at
 * once or spread over frames. Each object on a particle layer is switched and remembered. When the
 * quality changes, the remembered objects are switched again without another walk.
 */
#include "client/scene/quality/ParticleQualityComponent.h"

#include "client/core/TimerManager.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"

REGISTER(ParticleQualityComponent, Component)
{
    using Quality = ParticleQualityComponent;
    c.Static<&Quality::initLayer>("initLayer");
    c.Static<&Quality::ParticleHighLayer>("ParticleHighLayer");
    c.Static<&Quality::ParticleMidLayer>("ParticleMidLayer");
    c.Static<&Quality::ParticleLowLayer>("ParticleLowLayer");
    c.Static<&Quality::ParticleSHideLayer>("ParticleSHideLayer");
    c.Field<&Quality::async>("async");
    c.Operation<[](Quality&, QualityLevel level, SceneObject& object)
                { Quality::SetObjectQuality(level, object); }>("SetObjectQuality");
    c.Operation<&Quality::AddChildNode>("AddChildNode");
    c.Operation<&Quality::FindAll>("FindAll");
    c.Operation<&Quality::FindAllAsync>("FindAllAsync");
    c.Operation<&Quality::OnGlobalQualityChange>("OnGlobalQualityChange");
    c.Operation<&Quality::UpdateQuality>("UpdateQuality");
}

static constexpr int c_nodesAFrame = 100;

void ParticleQualityComponent::InitLayers()
{
    // `std::exchange` returns the old flag, so the names are looked up by the first call only, and
    // any caller may call this again.
    if (std::exchange(initLayer.stored(), true))
        return;
    ParticleHighLayer = Layers::Find("Particle_High");
    ParticleMidLayer = Layers::Find("Particle_Mid");
    ParticleLowLayer = Layers::Find("Particle_Low");
    ParticleSHideLayer = Layers::Find("Particle_SHide");
}

void ParticleQualityComponent::Start()
{
    InitLayers();
    // The level and the subscription come before the search. If the quality changes during a
    // search over several frames, the objects found so far are switched again, and the later ones
    // already get the new level.
    m_QualityLevel = QualityManager::currentLevel();
    QualityManager::onChangeEx.Add(this, &ParticleQualityComponent::OnGlobalQualityChange);
    if (async)
        TimerManager::AddCoroutine(FindAllAsync(transform())); // goes on while the scene is hidden
    else
        FindAll(transform());
}

void ParticleQualityComponent::OnDestroy()
{
    m_List.clear();
    QualityManager::onChangeEx.Remove(this, &ParticleQualityComponent::OnGlobalQualityChange);
}

void ParticleQualityComponent::FindAll(Ref<Transform> node)
{
    // The nodes that wait are kept in a list instead of on the call stack, so a deep tree needs no
    // deep recursion.
    std::vector<Ref<Transform>> waiting{node};
    while (!waiting.empty())
        VisitNext(waiting);
}

Ref<Routine> ParticleQualityComponent::FindAllAsync(Ref<Transform> node)
{
    std::vector<Ref<Transform>> waiting(1, node);
    for (int visited = 1; !waiting.empty(); ++visited)
    {
        VisitNext(waiting);
        // Gives way after every 100 nodes: with 250 nodes, the search pauses after the 100th and
        // the 200th.
        if (visited % c_nodesAFrame == 0)
            co_await NextFrame();
    }
}

void ParticleQualityComponent::VisitNext(std::vector<Ref<Transform>>& waiting)
{
    // The last entry is taken, which makes the walk go depth first. An entry may have become null
    // while it waited, and is then skipped.
    const Ref<Transform> node = waiting.back();
    waiting.pop_back();
    if (!node)
        return;
    AddChildNode(*node);
    if (node) // switched off, it may end
        waiting.insert(waiting.end(), node->children().rbegin(), node->children().rend());
}

void ParticleQualityComponent::AddChildNode(Transform& node)
{
    SceneObject& object = *node.sceneObject();
    // Objects on other layers are neither switched nor remembered, but `VisitNext` still goes on
    // to their children.
    if (object.layer() < ParticleHighLayer || object.layer() > ParticleSHideLayer)
        return;
    m_List.emplace_back(&object);
    SetObjectQuality(m_QualityLevel, object);
}

// A lower level sets a higher bound for the layer. If the four layers were 20 to 23, the low
// levels would show 22 and 23, the middle one 21 to 23, and the high ones all four. `None` hides
// the object on whichever layer it is.
void ParticleQualityComponent::SetObjectQuality(QualityLevel level, SceneObject& object)
{
    const int layer = object.layer();
    switch (level)
    {
    case QualityLevel::None:
        return object.SetActive(false);
    case QualityLevel::SLow:
    case QualityLevel::Low:
        return object.SetActive(layer >= ParticleLowLayer);
    case QualityLevel::Middle:
        return object.SetActive(layer >= ParticleMidLayer);
    case QualityLevel::High:
    case QualityLevel::Shigh:
        return object.SetActive(layer >= ParticleHighLayer);
    default:
        return;
    }
}

void ParticleQualityComponent::OnGlobalQualityChange(std::int32_t, std::int32_t)
{
    // The arguments of the event are not used; the level is read from the manager, as at the
    // start.
    m_QualityLevel = QualityManager::currentLevel();
    UpdateQuality();
}

void ParticleQualityComponent::UpdateQuality()
{
    for (std::size_t i = 0; i < m_List.size(); ++i) // what is switched may change the list
        if (const Ref<SceneObject> object = m_List[i])
            SetObjectQuality(m_QualityLevel, *object);
}
