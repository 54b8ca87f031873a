#pragma once

#include "engine/animation/ControllerAsset.h"

class AnimationController;

/// Hash of a parameter's or state's name. Content stores it, so the function never changes.
struct NameHash
{
    REGISTERED_VALUE(NameHash)

    static int Of(std::string_view name);
};

/// Component of a state, called when a controller enters it.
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
    Trigger ///< reset by the transition that uses it
};

struct ControllerParameter
{
    std::string name;
    ParameterType type = ParameterType::Int;
    double value = 0; ///< initial value
    int hash = 0;

    REGISTERED_VALUE(ControllerParameter)
};

enum class ConditionTest : std::uint8_t
{
    IsSet, ///< for flags and triggers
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

/// Transition to another state, once all conditions hold and the state has played past its exit time.
struct StateTransition
{
    std::string to;
    std::vector<TransitionCondition> conditions;
    float exitTime = -1; ///< normalised, below 1 in each loop; negative for none
    float duration = 0;  ///< of the cross-fade, in seconds
    bool toSelf = false; ///< for transitions from any state: also from its own target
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
    int slot = -1; ///< index of its clip

    REGISTERED_VALUE(ControllerState)
};

/// Layer of states. Higher layers override lower ones where their clips animate the same value.
struct ControllerLayer
{
    std::string name;
    float weight = 1;
    std::string defaultState; ///< by default the first one
    std::vector<ControllerState> states;
    std::vector<StateTransition> fromAny;
    int start = 0; ///< index of the default state

    REGISTERED_VALUE(ControllerLayer)

    int FindState(int hash) const;
};

/// Animation state machine. Each state plays one clip; there are no blend trees. Immutable once it is read.
class StateMachine : public ControllerAsset
{
    REGISTERED(StateMachine)

public:
    std::vector<ControllerParameter> parameters;
    std::vector<ControllerLayer> layers;

    /// Resolves the names and throws for unknown ones. Call it for machines made by code, too.
    void OnAfterRead() override;

    const StateMachine* machine() const override { return this; }
    AnimationClip* ClipAt(int slot) const override;

    std::vector<Ref<AnimationClip>> slots; ///< each clip once, in the order of layers and states

private:
    void Resolve(std::vector<StateTransition>& transitions, const ControllerLayer& layer) const;
};

ENUMERATION(ParameterType)
ENUMERATION(ConditionTest)
