#pragma once

#include "engine/device/Key.h"
#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"

/// Keyboard shortcuts for scripts, on desktops and during development.
class InputAuxiliary : public Component
{
    REGISTERED(InputAuxiliary)

public:
    // Several actions for one key are called in the order of registration.

    static void RegisterKey(Key key, const Action<>& action); ///< called when the key is released
    /// Called when the key is released while the left control key is pressed.
    static void RegisterCtrlKey(Key key, const Action<>& action);
    /// Called with true when the key is pressed, and false when it is released.
    static void RegisterDoubleKey(Key key, const Action<bool>& action);

    /// Removes all shortcuts.
    void OnDestroy() override;

protected:
    void Update() override;

private:
    template <class... A>
    using Map = std::vector<std::pair<Key, Action<A...>>>; ///< in the order of registration

    template <class... A>
    static void Register(Map<A...>& map, Key key, const Action<A...>& action);
    static void RunReleased(const Map<>& map);

    static inline State<Ref<InputAuxiliary>> s_Instance;
    static inline State<Map<>> m_EventMap;
    static inline State<Map<bool>> m_EventDoubleMap;
    static inline State<Map<>> m_CtrlEventMap;
};
