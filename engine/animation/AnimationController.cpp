/*
 * Plays state machines on models: it steps the states of each layer, blends their clips and writes
 * the resulting pose. The static functions walk the enabled controllers, and Prepare rebuilds
 * layers, parameters and bindings when the asset's state machine is no longer the one in use. Pose
 * then does the work of a frame in a fixed order: states and transitions first, blending second,
 * writing third, state behaviours last. Scripts influence this through parameters and through
 * Play, which only leaves a request for the next step. Clip events passed on the way gather in
 * m_passed and are raised separately, by RaiseFrameEvents or at the end of Advance.
 */
#include "engine/animation/AnimationController.h"

#include "engine/animation/ActiveList.h"
#include "engine/animation/AskedNames.h"
#include "engine/animation/ClipEvents.h"
#include "engine/animation/Deactivation.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/State.h"
#include "engine/rendering/renderers/Renderer.h"

REGISTER_ENUM(AnimationClock)
{
    c.Value("Game", AnimationClock::Game);
    c.Value("Fixed", AnimationClock::Fixed);
    c.Value("Unscaled", AnimationClock::Unscaled);
}

REGISTER_ENUM(AnimationCulling)
{
    c.Value("AlwaysAnimate", AnimationCulling::AlwaysAnimate);
    c.Value("SkipTransforms", AnimationCulling::SkipTransforms);
    c.Value("SkipAll", AnimationCulling::SkipAll);
}

REGISTER(StateInfo)
{
    c.Field<&StateInfo::name>("name");
    c.Field<&StateInfo::nameHash>("nameHash");
    c.Field<&StateInfo::normalizedTime>("normalizedTime");
    c.Field<&StateInfo::length>("length");
    c.Field<&StateInfo::loop>("loop");
    c.Operation<&StateInfo::IsName>("IsName");
}

namespace
{
// OnEnable adds to this list and OnDisable removes from it, so the frame and fixed step functions
// reach enabled controllers only.
ActiveList<AnimationController> s_running;

/// Whether a clip moves nothing but transforms. Asked each frame for all who are out of sight, so it is kept.
bool PosesOnly(const AnimationClip& clip)
{
    struct Known
    {
        // Clip versions start at 0 and go up, so -1 matches none and forces the first computation.
        int version = -1;
        bool answer = false;
    };
    static State<std::unordered_map<int, Known>> s_known; // by the clips' ids
    Known& known = s_known[clip.id()];
    // An entry is computed again once CurvesChanged has raised the clip's version. A clip without
    // curves counts as posing only, as all_of is true for an empty list.
    if (known.version != clip.version())
        known = {clip.version(),
                 std::ranges::all_of(clip.curves, [](const ClipCurve& curve)
                                     { return curve.target.empty() && curve.property != "active"; })};
    return known.answer;
}

/// Parameters are numbers inside; scripts set and read them by kind, by hash or by name.
template <class Id>
void DescribeParameters(ClassBuilder<AnimationController>& c)
{
    c.Operation<[](AnimationController& self, Id id, int value) { self.Set(id, value); }>("SetInteger");
    c.Operation<[](AnimationController& self, Id id, float value) { self.Set(id, value); }>("SetFloat");
    // The flag is stored as 1 or 0, the same numbers that the trigger operations below write.
    c.Operation<[](AnimationController& self, Id id, bool value) { self.Set(id, value); }>("SetBool");
    // A trigger stays at 1 until a transition that tests it is taken, or until ResetTrigger.
    c.Operation<[](AnimationController& self, Id id) { self.Set(id, 1); }>("SetTrigger");
    c.Operation<[](AnimationController& self, Id id) { self.Set(id, 0); }>("ResetTrigger");
    // The cast cuts off the fraction: a parameter of 2.7 reads as 2, and one of -2.7 as -2.
    c.Operation<[](AnimationController& self, Id id) { return static_cast<int>(self.Get(id)); }>(
        "GetInteger");
    c.Operation<[](AnimationController& self, Id id) { return static_cast<float>(self.Get(id)); }>(
        "GetFloat");
    c.Operation<[](AnimationController& self, Id id) { return self.Get(id) != 0; }>("GetBool");
    // "Play" is registered twice because a missing time differs from time 0: without one, a state
    // that is already playing goes on; with one, it starts again from there. The default layer of
    // -1 searches all layers.
    c.Operation<[](AnimationController& self, Id id, int layer) { self.Play(id, layer); }>(
        "Play", {std::int64_t(-1)});
    c.Operation<[](AnimationController& self, Id id, int layer, double time) { self.Play(id, layer, time); }>(
        "Play");
}
} // namespace

REGISTER(AnimationController, Component)
{
    c.Field<&AnimationController::m_controller>("controller", Marks::Content);
    // Assigning through this property runs setController, which drops the old machine. Writing the
    // field alone leaves that to the next Prepare.
    c.Property<&AnimationController::controller, &AnimationController::setController>("controller");
    c.Field<&AnimationController::speed>("speed");
    c.Field<&AnimationController::updateMode>("updateMode");
    c.Field<&AnimationController::cullingMode>("cullingMode");
    c.Property<&AnimationController::skeleton, &AnimationController::setSkeleton>("skeleton", Marks::All);
    c.Field<&AnimationController::keepState>("keepState");
    c.Field<&AnimationController::writeDefaults>("writeDefaults");
    c.Property<&AnimationController::initialised>("initialised");
    c.Property<&AnimationController::usable>("usable");
    c.Operation<&AnimationController::Rebind>("Rebind");
    DescribeParameters<int>(c);
    DescribeParameters<std::string_view>(c);
    c.Operation<&AnimationController::Advance>("Advance");
    c.Property<&AnimationController::layerCount>("layerCount");
    c.Operation<&AnimationController::GetState>("GetState", {std::int64_t(0)});
    c.Operation<&AnimationController::GetNextState>("GetNextState", {std::int64_t(0)});
    c.Operation<&AnimationController::IsInTransition>("IsInTransition", {std::int64_t(0)});
    c.Operation<&AnimationController::GetClip>("GetClip", {std::int64_t(0)});
    c.Property<&AnimationController::clips>("clips");
    c.Operation<&AnimationController::StartRecording>("StartRecording", {std::int64_t(0)});
    c.Operation<&AnimationController::StopRecording>("StopRecording");
    c.Operation<&AnimationController::StartPlayback>("StartPlayback");
    c.Operation<&AnimationController::StopPlayback>("StopPlayback");
    c.Field<&AnimationController::recorderStartTime>("recorderStartTime", Marks::ReadWrite);
    c.Property<&AnimationController::recorderStopTime>("recorderStopTime");
    c.Field<&AnimationController::playbackTime>("playbackTime", Marks::ReadWrite);
}

// Controllers on the fixed clock are left out, as RunFixedStep advances them. Prepare has to come
// before Pose, which does not look for a changed asset itself. The events stay in m_passed for
// RaiseFrameEvents.
void AnimationController::RunFrame()
{
    s_running.ForEach(
        [](AnimationController& one)
        {
            if (one.updateMode != AnimationClock::Fixed)
                one.Prepare();
            if (one.updateMode == AnimationClock::Game)
                one.Pose(Clock::deltaTime());
            else if (one.updateMode == AnimationClock::Unscaled)
                one.Pose(Clock::unscaledDeltaTime());
        });
}

void AnimationController::RaiseFrameEvents()
{
    s_running.ForEach([](AnimationController& one) { ClipEvents::Raise(one.sceneObject(), one.m_passed); });
}

// Advance raises the events of the step at once, so several fixed steps within a frame each
// deliver their own.
void AnimationController::RunFixedStep()
{
    s_running.ForEach(
        [](AnimationController& one)
        {
            if (one.updateMode == AnimationClock::Fixed)
                one.Advance(Clock::fixedStep());
        });
}

// Assigning the same asset again changes nothing, so the states play on. For a disabled controller
// the new layers are built later, by the Prepare in OnEnable.
void AnimationController::setController(Ref<ControllerAsset> controller)
{
    if (m_controller == controller)
        return;
    m_controller = std::move(controller);
    // With no machine, layerCount is 0 and the parameter functions find nothing, so the old layers
    // cannot be read with the new asset.
    m_machine = nullptr;
    if (isActiveAndEnabled())
        Prepare();
}

void AnimationController::OnEnable()
{
    s_running.Add(this);
    // Enabled again while its object stayed active, the controller must not be reset by a later
    // deactivation callback from the time it was off. Its states go on where they stood.
    StopRoutine(m_frozen);
    Prepare();
}

void AnimationController::OnDisable()
{
    s_running.Remove(this);
    // Events collected but not yet raised are dropped, so that they do not fire when it is enabled
    // again.
    m_passed.clear();
    if (writeDefaults)
        m_animated.WriteRest();
    // Switching off the component alone keeps the states. Only when the object itself is
    // deactivated does FallBack decide whether they restart.
    m_frozen = WhenDeactivated(*this, [this] { FallBack(); });
}

// Skipped without a machine, because BeginAnew reads its parameters and layers directly.
void AnimationController::FallBack()
{
    if (!keepState && m_machine)
        BeginAnew();
}

void AnimationController::Rebind()
{
    // Forgetting the machine makes Prepare see a change, even though the asset is the same. This
    // also resets parameters and states.
    m_machine = nullptr;
    Prepare();
}

// Returns whether there is a machine to play. It is cheap while nothing has changed, so every way
// into an advance can call it.
bool AnimationController::Prepare()
{
    const StateMachine* machine = m_controller ? m_controller->machine() : nullptr;
    if (machine == m_machine)
        return machine;
    // The machine is set before the two calls below, since both read it. Bind also runs without a
    // machine, to release the bindings of the old one.
    m_machine = machine;
    m_layers.clear();
    m_values.clear();
    if (machine)
        BeginAnew();
    Bind();
    return machine;
}

// Connects the clip of each slot with the values below the model. It leaves states and parameters
// alone, so Pose can call it in the middle of playing when the model changes.
void AnimationController::Bind()
{
    m_bindings.clear();
    Transform& root = model();
    if (m_boundModel == &root)
        m_animated.Unbind();
    else
    {
        if (m_boundModel)
            m_animated.WriteRest(); // who wears the old model next expects it so
        m_animated = AnimatedValues();
    }
    m_boundModel = &root;
    // The next Pose has to write the bones at least once, even out of sight, or the model would
    // keep a pose from before the binding.
    m_isPosed = false;
    // At 0 the next isHidden call searches the renderers at once, because those in the list may
    // belong to another model.
    m_untilLook = 0;
    if (!m_machine)
        return;
    m_bindings.resize(m_machine->slots.size());
    for (std::size_t slot = 0; slot < m_bindings.size(); ++slot)
        m_animated.Bind(m_bindings[slot], m_controller->ClipAt(static_cast<int>(slot)), root);
}

void AnimationController::setSkeleton(Ref<Asset> skeleton)
{
    m_skeleton = std::move(skeleton);
    // Clears the remembered model so that model() searches again. Pose then notices the difference
    // from m_boundModel and binds anew.
    m_model = nullptr;
}

void AnimationController::PoseInstead(Transform& model)
{
    m_given = &model;
    Rebind(); // its bones have just come
}

// A model given by PoseInstead comes first, then the remembered one. A remembered model below the
// object counts only while it is active; after that the search runs again and falls back to the
// own transform.
Transform& AnimationController::model()
{
    if (m_given)
        return *m_given;
    if (m_model && (m_model == transform() || m_model->sceneObject()->activeInHierarchy()))
        return *m_model;
    m_model = transform();
    if (m_skeleton)
        sceneObject()->ForEachInChildren<AnimationController>(false,
                                                              [&](AnimationController& other)
                                                              {
                                                                  // The first match wins, since m_model no longer
                                                                  // equals the own transform afterwards. The other
                                                                  // controller has to be disabled, or both would write
                                                                  // the same bones.
                                                                  if (m_model == transform() &&
                                                                      &other != this && !other.enabled() &&
                                                                      other.m_skeleton == m_skeleton)
                                                                      m_model = other.transform();
                                                              });
    return *m_model;
}

bool AnimationController::isHidden()
{
    constexpr int c_framesBetweenLooks = 16; // skins come and go
    // After a search the counter stands at 16. The next sixteen calls bring it down to 0, and the
    // seventeenth searches again.
    if (--m_untilLook < 0)
    {
        m_untilLook = c_framesBetweenLooks;
        m_renderers.clear();
        model().sceneObject()->ForEachInChildren<Renderer>(true, [&](Renderer& renderer)
                                                           { m_renderers.emplace_back(&renderer); });
    }
    // Without anything to see, someone may still ask where its bones are.
    return !m_renderers.empty() && std::ranges::none_of(m_renderers, [](const Ref<Renderer>& one)
                                                        { return one && one->isVisible(); });
}

// Sets parameters to their initial values and each layer to its start state, without transition or
// request. It needs m_machine and leaves the bindings as they are.
void AnimationController::BeginAnew()
{
    m_values.clear();
    for (const ControllerParameter& parameter : m_machine->parameters)
        m_values.push_back(parameter.value);
    // Has to come before the loop, because layerCount takes its number from m_layers.
    m_layers.assign(m_machine->layers.size(), {});
    m_entered.clear();
    for (int layer = 0; layer < layerCount(); ++layer)
    {
        m_layers[layer].current.state = m_machine->layers[layer].start;
        Enter(layer, m_layers[layer].current.state);
    }
}

// The index found is valid for both the machine's parameters and m_values, which BeginAnew fills
// in the same order. An unknown hash is reported only if there is a machine to search.
int AnimationController::ParameterAt(int hash, std::string_view name) const
{
    for (std::size_t i = 0; m_machine && i < m_values.size(); ++i)
        if (m_machine->parameters[i].hash == hash)
            return static_cast<int>(i);
    if (m_machine)
        AskedNames::ReportMissing(AskedNames::Kind::Parameter, hash, name);
    return -1;
}

// Before the controller has a machine, the value is dropped and not kept for later.
void AnimationController::Set(int parameter, double value, std::string_view name)
{
    if (int at = ParameterAt(parameter, name); at >= 0)
        m_values[at] = value;
}

double AnimationController::Get(int parameter, std::string_view name) const
{
    int at = ParameterAt(parameter, name);
    return at < 0 ? 0 : m_values[at];
}

void AnimationController::Play(int state, int layer, std::optional<double> normalizedTime,
                               std::string_view name)
{
    // An infinite or undefined time would stay in the state's time for good, as steps only add to
    // it. It becomes 0.
    if (normalizedTime && !std::isfinite(*normalizedTime))
        normalizedTime = 0;
    // With layer -1 the loop runs over all layers until one has the state; with layer 2 it looks
    // at that one and ends. A layer out of range finds nothing and is reported like an unknown
    // state.
    for (int at = std::max(layer, 0); at < layerCount() && (layer < 0 || at == layer); ++at)
        if (int found = m_machine->layers[at].FindState(state); found >= 0)
        {
            // Step picks this up. A second Play on the same layer before then replaces the first.
            m_layers[at].request = {found, normalizedTime};
            return;
        }
    if (m_machine)
        AskedNames::ReportMissing(AskedNames::Kind::State, state, name);
}

AnimationController::Progress AnimationController::progress() const
{
    Progress now;
    now.machine = m_machine;
    now.values = m_values;
    now.layers = m_layers;
    now.speed = speed;
    return now;
}

// Values, layers and state numbers are indices into one machine, so they are copied only if both
// controllers use the same one. Prepare runs first, to compare with the machine of the present
// asset.
void AnimationController::Continue(const Progress& from)
{
    if (!from.machine || !Prepare() || m_machine != from.machine)
        return;
    m_values = from.values;
    m_layers = from.layers;
    m_entered.clear(); // the states were entered before
    speed = from.speed;
}

void AnimationController::Advance(double seconds)
{
    if (!Prepare())
        return;
    Pose(seconds);
    ClipEvents::Raise(sceneObject(), m_passed);
}

void AnimationController::Pose(double seconds)
{
    if (!m_machine)
        return;
    // Playback returns before the states are stepped, so no time passes for them, and neither
    // events nor behaviours arise.
    if (m_recorder == Recorder::Playback)
        return ShowRecorded();

    auto finite = [](double time) { return std::isfinite(time) ? time : 0; };
    for (int layer = 0; layer < layerCount(); ++layer)
        Step(layer, finite(seconds * speed));
    // Comes after the steps and before blending: the model may have changed since the last frame,
    // and Add needs bindings to the present one.
    if (m_boundModel != &model())
        Bind();
    // Bones may be left out only after they were posed once since the binding, and never while
    // recording, which needs the full pose.
    const bool canRest =
        cullingMode != AnimationCulling::AlwaysAnimate && m_isPosed && m_recorder == Recorder::Off;
    m_isPosed = true;
    const bool withBones = !canRest || !isHidden();
    // Out of sight, with clips that only pose, there is nothing to blend. Time, transitions and
    // events have already advanced above. If a clip animates anything else, blending goes on
    // without the bones.
    if (!withBones && std::ranges::all_of(m_bindings, [](const AnimatedValues::Binding& binding)
                                          { return !binding.clip() || PosesOnly(*binding.clip()); }))
        return CallBehaviours();

    m_animated.Begin(withBones);
    for (int layer = 0; layer < layerCount(); ++layer)
    {
        const Layer& playing = m_layers[layer];
        // Share of the state being entered: 0.1 seconds into a transition of 0.4 give 0.25, which
        // leaves 0.75 for the current one. The duration is above 0 here, as BeginTransition fills
        // `next` only then.
        auto next = static_cast<float>(playing.next.state < 0 ? 0 : playing.blended / playing.duration);
        const float weight = m_machine->layers[layer].weight;
        // One state on a layer of full weight needs no blending, so its values are put directly
        // and EndLayer is not needed.
        if (next == 0 && weight >= 1)
        {
            Add(layer, playing.current);
            continue;
        }
        Add(layer, playing.current, 1 - next);
        Add(layer, playing.next, next);
        m_animated.EndLayer(weight);
    }
    // The recording counts the seconds as passed in, without the controller's speed.
    if (m_recorder == Recorder::Recording)
        Record(finite(seconds));
    m_animated.Write();
    CallBehaviours();
}

void AnimationController::Add(int layer, const Playing& playing, std::optional<float> weight)
{
    // ClipOf has to come before the StateOf below: it returns null for an empty state or one
    // without a slot, either of which would give an invalid index.
    AnimationClip* clip = !weight || *weight > 0 ? ClipOf(layer, playing) : nullptr;
    if (!clip)
        return;
    AnimatedValues::Binding& binding = m_bindings[StateOf(layer, playing).slot];
    m_animated.Bind(binding, clip, *m_boundModel); // its slot may have another clip by now
    const float second = ClipSecond(*clip, playing.time);
    weight ? m_animated.Add(binding, second, *weight) : m_animated.Put(binding, second);
}

void AnimationController::Step(int layer, double seconds)
{
    Layer& playing = m_layers[layer];
    // The exchange empties the request, so it is carried out once.
    if (Request request = std::exchange(playing.request, {}); request.state >= 0)
    {
        bool isNext = request.state == playing.next.state;
        // A request with a time always restarts the state. Without one, it starts a state that is
        // neither current nor next. A request for the next state lets the transition finish.
        if (request.time || (!isNext && request.state != playing.current.state))
        {
            // `before` equals the start time, so the first step covers no part of the clip ahead
            // of that point.
            playing.current = {request.state, request.time.value_or(0), request.time.value_or(0)};
            playing.next = {};
            Enter(layer, request.state);
        }
        else if (!isNext)
            playing.next = {}; // stays where it was about to leave
    }
    // Checks before time moves on, so parameters set since the last step count at once. No other
    // transition begins while one is still blending.
    bool hasChanged = playing.next.state < 0 && BeginTransition(layer);
    StepState(layer, playing.current, seconds);
    if (playing.next.state >= 0)
    {
        StepState(layer, playing.next, seconds);
        // The absolute value lets a transition finish at negative speed too. As the seconds
        // include the speed, a blend of 0.4 takes 0.2 at speed 2.
        playing.blended += std::abs(seconds);
        if (playing.blended >= playing.duration)
        {
            // The entered state keeps the time it reached during the blend. A further transition
            // can begin in the next step at the earliest.
            playing.current = playing.next;
            playing.next = {};
        }
    }
    else if (!hasChanged)
        BeginTransition(layer);
}

// Time is counted in clip lengths and is not wrapped: 0.1 seconds at state speed 2 on a clip of
// 0.5 add 0.4, and a third loop lies between 2 and 3. Without a clip or length it is 1 at once, so
// exit times up to 1 are reached in the first step.
void AnimationController::StepState(int layer, Playing& playing, double seconds)
{
    AnimationClip* clip = ClipOf(layer, playing);
    playing.before = playing.time;
    if (!clip || clip->length <= 0)
        playing.time = 1;
    else
        playing.time += seconds * StateOf(layer, playing).speed / clip->length;
    if (clip)
        ClipEvents::Collect(*clip, playing.before, playing.time, playing.begins, m_passed);
    playing.begins = false;
}

// A negative exit time means there is none. With no conditions either, the transition is due
// immediately.
bool AnimationController::IsDue(int layer, const StateTransition& transition) const
{
    const Playing& current = m_layers[layer].current;
    if (transition.exitTime >= 0)
    {
        AnimationClip* clip = ClipOf(layer, current);
        bool eachLoop = clip && clip->loop && transition.exitTime < 1;
        double exit = transition.exitTime;
        // In a loop, the last step must have crossed the exit point. For exit 0.75, going from 1.7
        // to 1.8 raises the floor from 0 to 1 and is due; from 1.8 to 1.9 it stays 1 and is not.
        // Otherwise the transition stays due from the exit time on.
        if (eachLoop ? std::floor(current.time - exit) <= std::floor(current.before - exit)
                     : current.time < exit)
            return false;
    }
    return std::all_of(transition.conditions.begin(), transition.conditions.end(),
                       [&](const TransitionCondition& condition)
                       {
                           double value = m_values[condition.index];
                           switch (condition.test)
                           {
                           case ConditionTest::IsSet:
                               return value != 0;
                           case ConditionTest::IsNotSet:
                               return value == 0;
                           case ConditionTest::Greater:
                               return value > condition.value;
                           case ConditionTest::Less:
                               return value < condition.value;
                           case ConditionTest::Equals:
                               return value == condition.value;
                           case ConditionTest::Differs:
                               return value != condition.value;
                           }
                           return false;
                       });
}

// Takes the first transition that is due, in stored order, with those from any state ahead of the
// current state's own. Returns whether one began, which keeps Step from starting a second one.
bool AnimationController::BeginTransition(int layer)
{
    Layer& playing = m_layers[layer];
    const StateTransition* due = nullptr;
    for (const StateTransition& transition : m_machine->layers[layer].fromAny)
        if (!due && (transition.toSelf || transition.state != playing.current.state) &&
            IsDue(layer, transition))
            due = &transition;
    for (const StateTransition& transition : StateOf(layer, playing.current).transitions)
        if (!due && IsDue(layer, transition))
            due = &transition;
    if (!due)
        return false;

    // Uses up the triggers of the chosen transition only; others keep theirs for a later check.
    for (const TransitionCondition& condition : due->conditions)
        if (m_machine->parameters[condition.index].type == ParameterType::Trigger)
            m_values[condition.index] = 0;
    // Without a duration the new state replaces the current one directly, and `next` stays empty,
    // so Pose never divides by 0.
    Playing& next = due->duration > 0 ? playing.next : playing.current;
    next = {due->state};
    playing.blended = 0;
    playing.duration = due->duration;
    Enter(layer, due->state);
    return true;
}

// Only queues the behaviours. Their code runs in CallBehaviours, when all layers are stepped and
// the pose is done.
void AnimationController::Enter(int layer, int state)
{
    for (const Ref<StateBehaviour>& behaviour : m_machine->layers[layer].states[state].behaviours)
        m_entered.emplace_back(behaviour, layer);
}

void AnimationController::CallBehaviours()
{
    if (m_entered.empty())
        return;
    // A behaviour may call back into this controller and enter further states. Those go to the
    // emptied member list and do not disturb this loop.
    auto entered = std::exchange(m_entered, {});
    for (auto& [behaviour, layer] : entered)
        if (behaviour)
            Log::Guard([&] { behaviour->OnEnter(*this, layer); });
}

// Needs a state number of 0 or more; callers check for an empty `Playing` first.
const ControllerState& AnimationController::StateOf(int layer, const Playing& playing) const
{
    return m_machine->layers[layer].states[playing.state];
}

AnimationClip* AnimationController::ClipOf(int layer, const Playing& playing) const
{
    int slot = playing.state < 0 ? -1 : StateOf(layer, playing).slot;
    return slot < 0 || !m_controller ? nullptr : m_controller->ClipAt(slot);
}

StateInfo AnimationController::InfoOf(int layer, const Playing& playing) const
{
    if (playing.state < 0)
        return {};
    const ControllerState& state = StateOf(layer, playing);
    const AnimationClip* clip = ClipOf(layer, playing);
    double length = clip ? clip->length : 0;
    // A clip without length reports 1 even before its first step, while the stored time is still
    // 0.
    return {state.name, state.hash, length > 0 ? playing.time : 1, length, clip && clip->loop};
}

// During a transition this is still the state being left. The one being entered comes from
// GetNextState until the blend is complete.
StateInfo AnimationController::GetState(int layer) const
{
    return layer >= 0 && layer < layerCount() ? InfoOf(layer, m_layers[layer].current) : StateInfo();
}

StateInfo AnimationController::GetNextState(int layer) const
{
    return layer >= 0 && layer < layerCount() ? InfoOf(layer, m_layers[layer].next) : StateInfo();
}

bool AnimationController::IsInTransition(int layer) const
{
    return layer >= 0 && layer < layerCount() && m_layers[layer].next.state >= 0;
}

AnimationClip* AnimationController::GetClip(int layer) const
{
    return layer >= 0 && layer < layerCount() ? ClipOf(layer, m_layers[layer].current) : nullptr;
}

std::vector<Ref<AnimationClip>> AnimationController::clips() const
{
    return m_controller ? m_controller->clips() : std::vector<Ref<AnimationClip>>();
}

// Discards an earlier recording and ends a playback. A negative number sets no limit, as 0 does.
void AnimationController::StartRecording(int frames)
{
    m_recorder = Recorder::Recording;
    m_recording.clear();
    m_recorded = 0;
    m_maxFrames = frames;
}

void AnimationController::StopRecording()
{
    // The check keeps this from ending a playback. The recorded frames remain for StartPlayback.
    if (m_recorder == Recorder::Recording)
        m_recorder = Recorder::Off;
}

void AnimationController::StartPlayback()
{
    m_recorder = Recorder::Playback;
    // Playback does not move this time on by itself; whoever plays the recording sets it for each
    // advance.
    playbackTime = recorderStartTime;
}

void AnimationController::StopPlayback()
{
    // The layers were not touched meanwhile, so the states continue from where playback began.
    if (m_recorder == Recorder::Playback)
        m_recorder = Recorder::Off;
}

double AnimationController::recorderStopTime() const
{
    return recorderStartTime + m_recorded;
}

void AnimationController::Record(double seconds)
{
    // Once full, the recording keeps its first frames, and its stop time no longer grows.
    if (m_maxFrames > 0 && m_recording.size() >= static_cast<std::size_t>(m_maxFrames))
        return;
    m_recorded += seconds;
    // The time is added first: two steps of 0.5 seconds are stored at 0.5 and 1.0, with no frame
    // at 0.
    m_recording.emplace_back().time = m_recorded;
    m_animated.SavePose(m_recording.back().pose);
}

void AnimationController::ShowRecorded()
{
    if (m_recording.empty())
        return;
    double time = playbackTime - recorderStartTime;
    // Finds the first frame at or after the time and blends from the one before it. With frames at
    // 0.5 and 1.0, time 0.6 gives a share of 0.2.
    auto next = std::lower_bound(m_recording.begin(), m_recording.end(), time,
                                 [](const Recorded& one, double at) { return one.time < at; });
    if (next == m_recording.end())
        --next;
    // Ahead of the first frame both ends are the same, the length is 0 and that frame is shown.
    // Past the last one, the clamp to 1 shows the last.
    auto from = next == m_recording.begin() ? next : next - 1;
    double length = next->time - from->time;
    m_animated.Begin();
    m_animated.SetPose(from->pose, next->pose,
                       length > 0 ? static_cast<float>(std::clamp((time - from->time) / length, 0.0, 1.0))
                                  : 1);
    m_animated.Write();
}
