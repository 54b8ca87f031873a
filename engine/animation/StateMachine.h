#pragma once

#include "engine/animation/ControllerAsset.h"

class AnimationController;

/// The number that stands for a name of a parameter or a state. Content stores it, so it never changes.
struct NameHash
{
    REGISTERED_VALUE(NameHash)

    static int Of(std::string_view name);
};

/// Sits on a state and is called when a controller enters it.
class StateBehaviour : public Asset
{
    REGISTERED(StateBehaviour)

public:
    virtual void OnEnter(AnimationController& controller, int layer) = 0;
};

enum class ParameterType : std::uint8_t
{
    Int,
    Float,
    Bool,
    Trigger ///< set until a transition uses it
};

struct ControllerParameter
{
    std::string name;
    ParameterType type = ParameterType::Int;
    double value = 0; ///< at the start
    int hash = 0;

    REGISTERED_VALUE(ControllerParameter)
};

enum class ConditionTest : std::uint8_t
{
    IsSet, ///< a flag or a trigger
    IsNotSet,
    Greater,
    Less,
    Equals,
    Differs
};

struct TransitionCondition
{
    std::string parameter;
    ConditionTest test = ConditionTest::IsSet;
    double value = 0;
    int index = -1; ///< of the parameter

    REGISTERED_VALUE(TransitionCondition)
};

/// Taken once all its conditions hold and the state has played past its exit time.
struct StateTransition
{
    std::string to;
    std::vector<TransitionCondition> conditions;
    float exitTime = -1; ///< normalised, below 1 in each loop; negative for any time
    float duration = 0;  ///< seconds of cross-fade
    bool toSelf = false; ///< from any state: also from the one that it leads to
    int state = -1;      ///< index of `to`

    REGISTERED_VALUE(StateTransition)
};

struct ControllerState
{
    std::string name;
    Ref<AnimationClip> clip;
    float speed = 1;
    std::vector<StateTransition> transitions;
    std::vector<Ref<StateBehaviour>> behaviours;
    int hash = 0;
    int slot = -1; ///< that its clip is in

    REGISTERED_VALUE(ControllerState)
};

/// Higher layers lie over lower ones where their clips move something.
struct ControllerLayer
{
    std::string name;
    float weight = 1;
    std::string defaultState; ///< the first when left out
    std::vector<ControllerState> states;
    std::vector<StateTransition> fromAny;
    int start = 0; ///< index of the default state

    REGISTERED_VALUE(ControllerLayer)

    int FindState(int hash) const;
};

/// Animation state machine. Each state plays one clip; there are no blend trees. Never changes once it is read.
class StateMachine : public ControllerAsset
{
    REGISTERED(StateMachine)

public:
    std::vector<ControllerParameter> parameters;
    std::vector<ControllerLayer> layers;

    /// Resolves the names; an unknown one is an error. For machines made by code too.
    void OnAfterRead() override;

    const StateMachine* machine() const override { return this; }
    AnimationClip* ClipAt(int slot) const override;

    std::vector<Ref<AnimationClip>> slots; ///< each clip once, in the order of layers and states

private:
    void Resolve(std::vector<StateTransition>& transitions, const ControllerLayer& layer) const;
};

ENUMERATION(ParameterType)
ENUMERATION(ConditionTest)
