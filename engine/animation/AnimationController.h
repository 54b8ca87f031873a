#pragma once

#include "engine/animation/AnimatedValues.h"
#include "engine/animation/StateMachine.h"

class Renderer;

enum class AnimationClock : std::uint8_t
{
    Game,
    Fixed, ///< in each fixed step, after its callbacks
    Unscaled
};

/// What to skip while no camera sees any of the renderers. States, time and events continue.
enum class AnimationCulling : std::uint8_t
{
    AlwaysAnimate,
    SkipTransforms, ///< keeps the last pose
    SkipAll         ///< same as SkipTransforms
};

/// State playing on a layer. Empty when there is none.
struct StateInfo
{
    std::string name;
    int nameHash = 0;
    double normalizedTime = 0; ///< increases over loops; 1 for a clip without length
    double length = 0;         ///< seconds
    bool loop = false;

    REGISTERED_VALUE(StateInfo)

    bool IsName(std::string_view other) const { return !name.empty() && name == other; }
};

/// Animates its object and all below it with a state machine that content and scripts control.
class AnimationController : public Component
{
    REGISTERED(AnimationController)

public:
    float speed = 1;
    AnimationClock updateMode = AnimationClock::Game;
    AnimationCulling cullingMode = AnimationCulling::AlwaysAnimate;
    bool keepState = false;     ///< while the object is inactive
    bool writeDefaults = false; ///< resets the animated values when it is disabled

    ControllerAsset* controller() const { return m_controller; }
    /// Another asset restarts it.
    void setController(Ref<ControllerAsset> controller);

    Asset* skeleton() const { return m_skeleton; }
    /// With the skeleton of a model below, whose own controller is off, animates that model instead.
    void setSkeleton(Ref<Asset> skeleton);
    /// Animates that model in place of its object, as long as the model exists.
    void PoseInstead(Transform& model);
    /// Root of the paths in clips.
    Transform& model();

    bool initialised() const { return m_machine != nullptr; }
    /// Whether it is active and enabled, with a controller asset, and initialised.
    bool usable() const { return isActiveAndEnabled() && m_controller && initialised(); }
    /// Looks up the animated values again, for instance after a change of the bones, and restarts.
    void Rebind();

    // Parameters by name hash or name. Unknown ones are ignored and read 0. The name is for messages.
    void Set(int parameter, double value, std::string_view name = {});
    double Get(int parameter, std::string_view name = {}) const;
    void Set(std::string_view parameter, double value) { Set(NameHash::Of(parameter), value, parameter); }
    double Get(std::string_view parameter) const { return Get(NameHash::Of(parameter), parameter); }

    /// Takes effect in the next animation phase. Without a layer, on the first that has the state; without a
    /// time, a state that plays already continues.
    void Play(int state, int layer = -1, std::optional<double> normalizedTime = {},
              std::string_view name = {});
    void Play(std::string_view state, int layer = -1, std::optional<double> normalizedTime = {})
    {
        Play(NameHash::Of(state), layer, normalizedTime, state);
    }

    struct Progress;
    /// States with their times, parameters and speed.
    Progress progress() const;
    /// Goes on from there, as another model's controller or after another asset. Ignores what another state machine
    /// has played.
    void Continue(const Progress& from);

    /// Advances the time in seconds and writes the pose, within the call.
    void Advance(double seconds);

    int layerCount() const { return m_machine ? static_cast<int>(m_layers.size()) : 0; }
    StateInfo GetState(int layer = 0) const;
    StateInfo GetNextState(int layer = 0) const;
    bool IsInTransition(int layer = 0) const;
    AnimationClip* GetClip(int layer = 0) const;
    std::vector<Ref<AnimationClip>> clips() const;

    /// Records the pose of each advance, up to a maximum number of frames; 0 for no limit.
    void StartRecording(int frames = 0);
    void StopRecording();
    /// Shows the recording instead of the states, whose time stands still.
    void StartPlayback();
    void StopPlayback();
    double recorderStartTime = 0;
    double recorderStopTime() const;
    double playbackTime = 0; ///< shown at the next advance

    static void RunFrame();
    static void RaiseFrameEvents();
    static void RunFixedStep();

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    struct Playing
    {
        int state = -1;
        double time = 0, before = 0; ///< normalised; `before` is the time of the last advance
        bool begins = true;          ///< before its first advance
    };
    struct Request
    {
        int state = -1;
        std::optional<double> time;
    };
    struct Layer
    {
        Playing current, next;
        double blended = 0; ///< seconds since the transition began
        double duration = 0;
        Request request;
    };
    struct Recorded
    {
        double time;
        AnimatedValues::Pose pose;
    };
    enum class Recorder : std::uint8_t
    {
        Off,
        Recording,
        Playback
    };

    bool Prepare();
    void Bind();
    bool isHidden();
    void BeginAnew();
    /// Called when its object was deactivated.
    void FallBack();
    void Step(int layer, double seconds);
    void StepState(int layer, Playing& playing, double seconds);
    bool BeginTransition(int layer);
    bool IsDue(int layer, const StateTransition& transition) const;
    void Enter(int layer, int state);
    void Pose(double seconds);
    /// Without a weight, it is all that the layer shows.
    void Add(int layer, const Playing& playing, std::optional<float> weight = {});
    void Record(double seconds);
    void ShowRecorded();
    void CallBehaviours();

    const ControllerState& StateOf(int layer, const Playing& playing) const;
    AnimationClip* ClipOf(int layer, const Playing& playing) const;
    StateInfo InfoOf(int layer, const Playing& playing) const;
    int ParameterAt(int hash, std::string_view name) const;

    Ref<ControllerAsset> m_controller;
    Ref<Asset> m_skeleton;
    Ref<Transform> m_given;                 ///< set by `PoseInstead`
    Ref<Transform> m_model;                 ///< null until it is needed, and once it is destroyed
    Ref<Transform> m_boundModel;            ///< model of the current bindings
    std::vector<Ref<Renderer>> m_renderers; ///< of the model
    int m_untilLook = 0;                    ///< frames until the renderers are searched again
    bool m_isPosed = false;                 ///< since the last binding
    Ref<const StateMachine> m_machine;      ///< of the current layers
    std::vector<double> m_values;           ///< by parameter
    std::vector<Layer> m_layers;
    AnimatedValues m_animated;
    std::vector<AnimatedValues::Binding> m_bindings; ///< by slot
    std::vector<ClipEvent> m_passed;
    std::vector<std::pair<Ref<StateBehaviour>, int>> m_entered; ///< with the layer
    Ref<Routine> m_frozen;                                      ///< while it is disabled on an active object

    Recorder m_recorder = Recorder::Off;
    std::vector<Recorded> m_recording;
    int m_maxFrames = 0;
    double m_recorded = 0; ///< seconds
};

struct AnimationController::Progress
{
private:
    friend AnimationController;

    Ref<const StateMachine> machine; ///< null before it was initialised
    std::vector<double> values;
    std::vector<Layer> layers;
    float speed = 1;
};

ENUMERATION(AnimationClock)
ENUMERATION(AnimationCulling)
