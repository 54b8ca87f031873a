/*
 * Registers the state machine's types and prepares a machine for playback after reading.
 * `OnAfterRead` hashes the names, gives each distinct clip a slot and turns the names in
 * transitions and conditions into indices, so that playback needs no search by name. The indices
 * are positions in the vectors, so they hold only while parameters, layers and states keep their
 * order. Whatever cannot be resolved throws, which leaves the machine partly prepared.
 */
#include "engine/animation/StateMachine.h"

#include "engine/animation/AskedNames.h"
#include "engine/assets/AssetKinds.h"
#include "engine/io/Digest.h"
#include "engine/objects/Register.h"

REGISTER(NameHash)
{
    c.Operation<&AskedNames::OfScript>("Of");
}

REGISTER(StateBehaviour, Asset) {}

REGISTER_ENUM(ParameterType)
{
    c.Value("Int", ParameterType::Int);
    c.Value("Float", ParameterType::Float);
    c.Value("Bool", ParameterType::Bool);
    c.Value("Trigger", ParameterType::Trigger);
}

REGISTER_ENUM(ConditionTest)
{
    c.Value("IsSet", ConditionTest::IsSet);
    c.Value("IsNotSet", ConditionTest::IsNotSet);
    c.Value("Greater", ConditionTest::Greater);
    c.Value("Less", ConditionTest::Less);
    c.Value("Equals", ConditionTest::Equals);
    c.Value("Differs", ConditionTest::Differs);
}

REGISTER(ControllerParameter)
{
    c.Field<&ControllerParameter::name>("name");
    c.Field<&ControllerParameter::type>("type");
    c.Field<&ControllerParameter::value>("value");
}

REGISTER(TransitionCondition)
{
    c.Field<&TransitionCondition::parameter>("parameter");
    c.Field<&TransitionCondition::test>("test");
    c.Field<&TransitionCondition::value>("value");
}

REGISTER(StateTransition)
{
    c.Field<&StateTransition::to>("to");
    c.Field<&StateTransition::conditions>("conditions");
    c.Field<&StateTransition::exitTime>("exitTime");
    c.Field<&StateTransition::duration>("duration");
    c.Field<&StateTransition::toSelf>("toSelf");
}

REGISTER(ControllerState)
{
    c.Field<&ControllerState::name>("name");
    c.Field<&ControllerState::clip>("clip");
    c.Field<&ControllerState::speed>("speed");
    c.Field<&ControllerState::transitions>("transitions");
    c.Field<&ControllerState::behaviours>("behaviours");
}

REGISTER(ControllerLayer)
{
    c.Field<&ControllerLayer::name>("name");
    c.Field<&ControllerLayer::weight>("weight");
    c.Field<&ControllerLayer::defaultState>("defaultState");
    c.Field<&ControllerLayer::states>("states");
    c.Field<&ControllerLayer::fromAny>("fromAny");
}

REGISTER(ControllerAsset, Asset)
{
    c.Property<&ControllerAsset::clips>("clips");
}

REGISTER(StateMachine, ControllerAsset)
{
    c.Constructor<>();
    c.Field<&StateMachine::parameters>("parameters", Marks::Content);
    c.Field<&StateMachine::layers>("layers", Marks::Content);
}

// The variable exists only for its initialiser, which registers the file extension at startup.
[[maybe_unused]] static const bool s_kind = AssetKinds::Add<StateMachine>(".controller");

int NameHash::Of(std::string_view name)
{
    // The upper half of the unsigned range becomes negative, so a negative hash is a normal value
    // and not a sign of failure.
    return static_cast<int>(Crc32(ByteView(reinterpret_cast<const std::uint8_t*>(name.data()), name.size())));
}

// Asks the virtual `ClipAt` for each slot, so a derived controller lists the clips it really
// plays. Empty slots are left out, so a position in the result is not a slot number.
std::vector<Ref<AnimationClip>> ControllerAsset::clips() const
{
    std::vector<Ref<AnimationClip>> clips;
    if (const StateMachine* states = machine())
        for (std::size_t slot = 0; slot < states->slots.size(); ++slot)
            if (AnimationClip* clip = ClipAt(static_cast<int>(slot)))
                clips.push_back(clip);
    return clips;
}

// Gives -1 if no state has the hash. With equal names in a layer, the first state is found.
int ControllerLayer::FindState(int hash) const
{
    auto at =
        std::find_if(states.begin(), states.end(), [&](const auto& state) { return state.hash == hash; });
    return at == states.end() ? -1 : static_cast<int>(at - states.begin());
}

AnimationClip* StateMachine::ClipAt(int slot) const
{
    // An override controller may have got another base since the slot was looked up.
    auto index = static_cast<std::size_t>(slot);
    return index < slots.size() ? slots[index].get() : nullptr;
}

void StateMachine::OnAfterRead()
{
    for (ControllerParameter& parameter : parameters)
    {
        parameter.hash = NameHash::Of(parameter.name);
        AskedNames::Add(AskedNames::Kind::Parameter, parameter.hash);
    }
    // Starts afresh, so that a second call does not keep slots of clips that are no longer used.
    slots.clear();
    for (ControllerLayer& layer : layers)
    {
        // The start index is 0 by default and needs a state to point to.
        if (layer.states.empty())
            throw std::runtime_error("The layer \"" + layer.name + "\" has no state");
        if (!std::isfinite(layer.weight))
            throw std::runtime_error("The layer \"" + layer.name + "\" has no weight");
        for (ControllerState& state : layer.states)
        {
            if (!std::isfinite(state.speed))
                throw std::runtime_error("The state \"" + state.name + "\" has no speed");
            state.hash = NameHash::Of(state.name);
            AskedNames::Add(AskedNames::Kind::State, state.hash);
            if (!state.clip)
                continue;
            // States with the same clip share a slot: clips A, B, A get 0, 1, 0. For a new clip
            // the search stops at the end, which is the index that it takes once it is added.
            auto slot = std::find(slots.begin(), slots.end(), state.clip);
            state.slot = static_cast<int>(slot - slots.begin());
            if (slot == slots.end())
                slots.push_back(state.clip);
        }
        layer.start = layer.defaultState.empty() ? 0 : layer.FindState(NameHash::Of(layer.defaultState));
        if (layer.start < 0)
            throw std::runtime_error("There is no state \"" + layer.defaultState + "\" to start with");
        // Transitions may lead to later states, so this has to wait until the loop above has
        // hashed all states of the layer.
        Resolve(layer.fromAny, layer);
        for (ControllerState& state : layer.states)
            Resolve(state.transitions, layer);
    }
}

// Fills in the transitions that it is given; the machine itself stays as it is. Targets are
// searched in the given layer only, so no transition can lead to another layer.
void StateMachine::Resolve(std::vector<StateTransition>& transitions, const ControllerLayer& layer) const
{
    for (StateTransition& transition : transitions)
    {
        transition.state = layer.FindState(NameHash::Of(transition.to));
        if (transition.state < 0)
            throw std::runtime_error("A transition leads to \"" + transition.to + "\", which is no state");
        for (TransitionCondition& condition : transition.conditions)
        {
            // Compares the names themselves, so this does not depend on the parameters' hashes.
            // The first of several equal names is taken.
            auto at = std::find_if(parameters.begin(), parameters.end(),
                                   [&](const auto& one) { return one.name == condition.parameter; });
            if (at == parameters.end())
                throw std::runtime_error("A condition asks for \"" + condition.parameter +
                                         "\", which is no parameter");
            condition.index = static_cast<int>(at - parameters.begin());
        }
    }
}
