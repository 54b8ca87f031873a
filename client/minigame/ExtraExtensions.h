#pragma once

#include "client/minigame/ExtraControl.h"
#include "engine/objects/State.h"

namespace TinyGame
{

/// The timed actions of each target, one of a kind.
class ExtraActionExtension
{
public:
    REGISTERED_VALUE(ExtraActionExtension)

    using Actions = std::map<std::int32_t, Ref<ExtraAction>>;

    // Registered entries, shared with all callers. Null, and no effect, without a target.
    static Ref<Shared<Actions>> RegisterExtraActionMap(IActionControl* obj);
    static void UnregisterExtraActionMap(IActionControl* obj);
    /// Removes all without notifying the target.
    static void Clear(IActionControl* target);

    /// Restarts an action that is running; without `coverExist` its remaining time is added.
    static ExtraAction* ExtraActionMapAdd(IActionControl* target, std::int32_t key, float duration,
                                          bool coverExist = true);
    static ExtraAction* ExtraActionMapAdd(IActionControl* target, TPlayerActionType type, float duration)
    {
        return ExtraActionMapAdd(target, static_cast<std::int32_t>(type), duration);
    }
    static void ExtraActionMapRemove(IActionControl* target, std::int32_t key, bool isComplete = true);
    static void ExtraActionMapRemove(IActionControl* target, TPlayerActionType type, bool isComplete = true)
    {
        ExtraActionMapRemove(target, static_cast<std::int32_t>(type), isComplete);
    }
    static ExtraAction* GetExtraActionMap(IActionControl* target, std::int32_t key);
    static ExtraAction* GetExtraActionMap(IActionControl* target, TPlayerActionType type)
    {
        return GetExtraActionMap(target, static_cast<std::int32_t>(type));
    }
    static bool ExtraActionMapExist(IActionControl* target, std::int32_t key)
    {
        return GetExtraActionMap(target, key);
    }
    static bool ExtraActionMapExist(IActionControl* target, TPlayerActionType type)
    {
        return GetExtraActionMap(target, type);
    }

    /// Removes actions that are over, and steps the others. Once in a fixed step.
    static void UpdateExtraAction(IActionControl* target, float deltaTime);

private:
    static inline State<std::map<IActionControl*, Ref<Shared<Actions>>>> m_MapDict;
};

/// The velocity entries of each target: some by name, some without.
class ExtraVelocityExtension
{
public:
    REGISTERED_VALUE(ExtraVelocityExtension)

    using Velocities = std::vector<Ref<ExtraVelocity>>;
    using NamedVelocities = std::map<std::string, Ref<ExtraVelocity>, std::less<>>;

    static Ref<Shared<Velocities>> RegisterExtraVelocity(INumericalControl* obj);
    static void UnregisterExtraVelocity(INumericalControl* obj);
    static Ref<Shared<NamedVelocities>> RegisterExtraVelocityMap(INumericalControl* obj);
    static void UnregisterExtraVelocityMap(INumericalControl* obj);

    static void AddExtraVelocity(INumericalControl* target, Vector2 force, float duration, float damp = -1);
    /// Restarts a running entry, as `ExtraActionMapAdd` does.
    static ExtraVelocity* ExtraVelocityMapAdd(INumericalControl* target, const std::string& key,
                                              Vector2 force, float duration, float damp = -1,
                                              bool coverExist = true);
    static void ExtendVelocityMapRemove(INumericalControl* target, std::string_view key);
    static bool ExtendVelocityMapExist(INumericalControl* target, std::string_view key);

    /// Moves all entries on by one step, and gives what they add up to.
    static Vector2 UpdateExtraVelocity(INumericalControl* target, float deltaTime = 0);

private:
    static inline State<std::map<INumericalControl*, Ref<Shared<Velocities>>>> m_Dict;
    static inline State<std::map<INumericalControl*, Ref<Shared<NamedVelocities>>>> m_MapDict;
};

} // namespace TinyGame
