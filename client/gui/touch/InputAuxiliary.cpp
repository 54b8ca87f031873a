/*
 * Keeps shortcuts in three static lists and polls the keyboard for them each frame. The first
 * registration creates the component that does the polling, on an object that persists across
 * scenes. Each key has one entry per list, which gathers its actions.
 */
#include "client/gui/touch/InputAuxiliary.h"

#include "engine/device/Input.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"

REGISTER(InputAuxiliary, Component)
{
    c.Operation<&InputAuxiliary::RegisterKey>("RegisterKey");
    c.Operation<&InputAuxiliary::RegisterCtrlKey>("RegisterCtrlKey");
    c.Operation<&InputAuxiliary::RegisterDoubleKey>("RegisterDoubleKey");
    c.Operation<&InputAuxiliary::OnDestroy>("OnDestroy");
}

template <class... A>
void InputAuxiliary::Register(Map<A...>& map, Key key, const Action<A...>& action)
{
    if (!s_Instance)
    {
        SceneObject* object = SceneObject::Make("InputAuxiliary");
        s_Instance = object->AddComponent<InputAuxiliary>();
        Scenes::Persist(object);
        if (SceneObject* client = Scenes::FindObject("virad"))
            object->transform()->SetParent(client->transform());
    }
    auto known = std::ranges::find(map, key, &std::pair<Key, Action<A...>>::first);
    // A known key keeps its place in the list and gets the action appended.
    if (known == map.end())
        map.emplace_back(key, action);
    else
        known->second.Add(action);
}

void InputAuxiliary::RegisterKey(Key key, const Action<>& action)
{
    Register(m_EventMap, key, action);
}

void InputAuxiliary::RegisterCtrlKey(Key key, const Action<>& action)
{
    Register(m_CtrlEventMap, key, action);
}

void InputAuxiliary::RegisterDoubleKey(Key key, const Action<bool>& action)
{
    Register(m_EventDoubleMap, key, action);
}

// Actions may register further keys or remove all.

void InputAuxiliary::RunReleased(const Map<>& map)
{
    // Index and size are read anew each turn, because an action that registers a key may move the
    // vector's storage and invalidate iterators.
    for (std::size_t i = 0; i < map.size(); ++i)
        if (Input::GetKeyUp(map[i].first))
            map[i].second.Raise();
}

void InputAuxiliary::Update()
{
    // Control must still be down in the frame in which the key is released. The plain actions of
    // that key run as well, after these.
    if (Input::GetKey(Key::LeftControl))
        RunReleased(m_CtrlEventMap);
    RunReleased(m_EventMap);
    for (std::size_t i = 0; i < m_EventDoubleMap.size(); ++i)
    {
        const Key key = m_EventDoubleMap[i].first;
        const bool isDown = Input::GetKeyDown(key);
        if (isDown || Input::GetKeyUp(key))
            m_EventDoubleMap[i].second.Raise(isDown);
    }
}

void InputAuxiliary::OnDestroy()
{
    // The lists are static and would otherwise outlive the component.
    m_EventMap.clear();
    m_EventDoubleMap.clear();
    m_CtrlEventMap.clear();
}
