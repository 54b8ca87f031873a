/*
 * Ties counted objects to the life of a scene object through references in a component that Hold
 * adds on demand.
 */
#include "client/core/OnStage.h"

#include "client/core/EngineExtension.h"
#include "engine/objects/Register.h"

REGISTER(OnStage, Component) {}

void OnStage::Hold(SceneObject& object, Counted& what)
{
    auto* stage = EngineExtension::TryAddComponent<OnStage>(object);
    // Compares addresses: holding an object twice stores one reference, and a single Release ends
    // it.
    if (std::ranges::find(stage->m_held, &what, &Ref<Counted>::get) == stage->m_held.end())
        stage->m_held.emplace_back(&what);
}

void OnStage::Release(const SceneObject& object, const Counted& what)
{
    auto* stage = object.GetComponent<OnStage>();
    if (!stage)
        return;
    const auto at = std::ranges::find(stage->m_held, &what, &Ref<Counted>::get);
    if (at == stage->m_held.end())
        return;
    const Ref<Counted> last = std::move(*at); // its end may come back here
    // The entry goes while the local reference still keeps the object alive, so a nested call
    // finds a consistent list.
    stage->m_held.erase(at);
}
