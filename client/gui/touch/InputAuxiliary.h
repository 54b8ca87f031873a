#pragma once

#include "engine/device/Key.h"
#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"

/// Keyboard shortcuts of the scripts, for desktops and for development.
class InputAuxiliary : public Component
{
    REGISTERED(InputAuxiliary)

public:
    // Several actions of a key run in the order registered.

    static void RegisterKey(Key key, const Action<>& action); ///< runs when the key is released
    /// The same while the left control key is held.
    static void RegisterCtrlKey(Key key, const Action<>& action);
    /// Gets true on the press and false on the release.
    static void RegisterDoubleKey(Key key, const Action<bool>& action);

    /// Forgets all shortcuts.
    void OnDestroy() override;

protected:
    void Update() override;

private:
    template <class... A>
    using Map = std::vector<std::pair<Key, Action<A...>>>; ///< in the order registered

    template <class... A>
    static void Register(Map<A...>& map, Key key, const Action<A...>& action);
    static void RunReleased(const Map<>& map);

    static inline State<Ref<InputAuxiliary>> s_Instance;
    static inline State<Map<>> m_EventMap;
    static inline State<Map<bool>> m_EventDoubleMap;
    static inline State<Map<>> m_CtrlEventMap;
};
