/*
 * Loads a template by name and passes it to Add of the derived class once it is there.
 */
#include "client/scene/loaders/SceneTemplate.h"

#include "client/assets/AssetUtility.h"
#include "engine/objects/Register.h"

using namespace AssetManagement;

REGISTER(SceneTemplate, Component) {}

void SceneTemplate::Load(std::string name)
{
    constexpr std::string_view c_ending = ".prefab";
    if (name.empty())
        return;
    // "door" becomes "door.prefab", while "door.prefab" stays.
    if (!name.ends_with(c_ending))
        name += c_ending;
    if (AssetInternalLoader* loader = AssetUtility::LoadAsset<SceneObject>(name))
        loader->onComplete.Add(this, &SceneTemplate::OnLoaded);
}

void SceneTemplate::OnLoaded(AssetInternalLoader* loader)
{
    // Held before Add runs and until OnDestroy.
    m_RawGameObject = HeldAsset<SceneObject>::Of(*loader);
    if (m_RawGameObject)
        Add(*m_RawGameObject);
}
