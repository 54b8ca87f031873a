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

/// What a figure may leave out while no camera sees any of its renderers. Its states, time and events go on.
enum class AnimationCulling : std::uint8_t
{
    AlwaysAnimate,
    SkipTransforms, ///< its bones keep their last pose
    SkipAll         ///< the same
};

/// A state as it plays on a layer. Empty when there is none.
struct StateInfo
{
    std::string name;
    int nameHash = 0;
    double normalizedTime = 0; ///< counts on over loops; 1 for a clip without length
    double length = 0;         ///< seconds
    bool loop = false;

    REGISTERED_VALUE(StateInfo)

    bool IsName(std::string_view other) const { return !name.empty() && name == other; }
};

/// Poses its object and all below it by a state machine that content and scripts drive.
class AnimationController : public Component
{
    REGISTERED(AnimationController)

public:
    float speed = 1;
    AnimationClock updateMode = AnimationClock::Game;
    AnimationCulling cullingMode = AnimationCulling::AlwaysAnimate;
    bool keepState = false;     ///< also while the object is inactive
    bool writeDefaults = false; ///< puts the animated values back to rest when it is disabled

    ControllerAsset* controller() const { return m_controller; }
    /// Another one starts anew.
    void setController(Ref<ControllerAsset> controller);

    Asset* skeleton() const { return m_skeleton; }
    /// With the skeleton of a model below, whose own controller is off, it poses that model in place of its object.
    void setSkeleton(Ref<Asset> skeleton);
    /// Poses that model in place of its object, for as long as it is there.
    void PoseInstead(Transform& model);
    /// Where clips look up their paths.
    Transform& model();

    bool initialised() const { return m_machine != nullptr; }
    /// Active, enabled, with a controller asset, and initialised.
    bool usable() const { return isActiveAndEnabled() && m_controller && initialised(); }
    /// Looks up again what the clips move, as after a change of the bones, and starts anew.
    void Rebind();

    // Parameters by name hash or name. An unknown one is ignored and reads 0.
    void Set(int parameter, double value);
    double Get(int parameter) const;
    void Set(std::string_view parameter, double value) { Set(NameHash::Of(parameter), value); }
    double Get(std::string_view parameter) const { return Get(NameHash::Of(parameter)); }

    /// In the next animation phase. Without a layer, on the first that has the state; without a time, a state that
    /// plays already goes on.
    void Play(int state, int layer = -1, std::optional<double> normalizedTime = {});
    void Play(std::string_view state, int layer = -1, std::optional<double> normalizedTime = {})
    {
        Play(NameHash::Of(state), layer, normalizedTime);
    }

    /// Goes on by so many seconds and poses, all inside the call.
    void Advance(double seconds);

    int layerCount() const { return m_machine ? static_cast<int>(m_layers.size()) : 0; }
    StateInfo GetState(int layer = 0) const;
    StateInfo GetNextState(int layer = 0) const;
    bool IsInTransition(int layer = 0) const;
    AnimationClip* GetClip(int layer = 0) const;
    std::vector<Ref<AnimationClip>> clips() const;

    /// Each advance stores one pose, at most so many; 0 for no limit.
    void StartRecording(int frames = 0);
    void StopRecording();
    /// Shows the recording instead of the states, whose time stands still.
    void StartPlayback();
    void StopPlayback();
    double recorderStartTime = 0;
    double recorderStopTime() const;
    double playbackTime = 0; ///< shows at the next advance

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
        double time = 0, before = 0; ///< normalised; `before` is that of the last advance
        bool begins = true;          ///< has not advanced yet
    };
    struct Request
    {
        int state = -1;
        std::optional<double> time;
    };
    struct Layer
    {
        Playing current, next;
        double blended = 0; ///< seconds of the transition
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
    /// Its object was deactivated.
    void FallBack();
    void Step(int layer, double seconds);
    void StepState(int layer, Playing& playing, double seconds);
    bool BeginTransition(int layer);
    bool IsDue(int layer, const StateTransition& transition) const;
    void Enter(int layer, int state);
    void Pose(double seconds);
    void Add(int layer, const Playing& playing, float weight);
    void Record(double seconds);
    void ShowRecorded();
    void CallBehaviours();

    const ControllerState& StateOf(int layer, const Playing& playing) const;
    AnimationClip* ClipOf(int layer, const Playing& playing) const;
    StateInfo InfoOf(int layer, const Playing& playing) const;
    int ParameterAt(int hash) const;

    Ref<ControllerAsset> m_controller;
    Ref<Asset> m_skeleton;
    Ref<Transform> m_given;                 ///< the model that it was told to pose
    Ref<Transform> m_model;                 ///< none until it is asked for, and once it is gone
    Ref<Transform> m_boundModel;            ///< that the clips were bound to
    std::vector<Ref<Renderer>> m_renderers; ///< of the model
    int m_untilLook = 0;                    ///< frames until it looks for them again
    bool m_isPosed = false;                 ///< since the clips were bound
    Ref<const StateMachine> m_machine;      ///< that the layers belong to
    std::vector<double> m_values;           ///< of the parameters
    std::vector<Layer> m_layers;
    AnimatedValues m_animated;
    std::vector<AnimatedValues::Binding> m_bindings; ///< one for each slot
    std::vector<ClipEvent> m_passed;
    std::vector<std::pair<Ref<StateBehaviour>, int>> m_entered; ///< with the layer
    Ref<Routine> m_frozen;                                      ///< while it is disabled on an active object

    Recorder m_recorder = Recorder::Off;
    std::vector<Recorded> m_recording;
    int m_maxFrames = 0;
    double m_recorded = 0; ///< seconds
};

ENUMERATION(AnimationClock)
ENUMERATION(AnimationCulling)
