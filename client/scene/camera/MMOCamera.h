#pragma once

#include "client/core/CurveMotionData.h"
#include "client/scene/world/LocalPlayer.h"
#include "engine/objects/Action.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/tweening/Tween.h"

class MeshRenderer;
struct RaycastHit;

/// The world's camera. Its object follows a target and carries the yaw, the child "Pivot" stands at eye height and
/// carries the pitch, and "Pivot/Camera" keeps a distance behind that. Angles are in degrees, times in seconds.
/// Scripts know the settings without their "m_".
class MMOCamera : public Component
{
    REGISTERED(MMOCamera)

public:
    /// What the player's input may change.
    enum class Control : std::int32_t
    {
        Horizontal = 1,
        Vertical = 2,
        Zoom = 4
    };

    /// A new rig, without a parent.
    static MMOCamera* CreateCamera();

    // Following.

    Ref<Transform> m_Target;           ///< without one the rig stands still
    float m_FollowSmooth = 0;          ///< share of the way a second; 0 stays on the target
    float m_TargetFollowSmooth = 0;    ///< what that becomes
    bool m_FollowSmoothAdjust = false; ///< little by little
    float m_FollowSmoothAdjuestSpeed = 3;
    bool m_LocalPosition = false;     ///< in the parents' spaces
    bool m_isIngnoreDistance = false; ///< else it jumps to a target 50 units away
    void SetFollowSmooth(float targetSmooth, float smoothSpeed, bool isLerp);
    /// Gets from here to the target in that time. A new curve stays for the next time.
    void SetTweenFollow(float time);
    void SetTweenFollow(float time, Curve curve);

    // What the player and the scripts wish to see.

    Control m_ControlType = Control(7);
    Vector3 m_RotateAngles{0}; ///< pitch, yaw and distance
    float m_ZoomRangeMin = 1, m_ZoomRangeMax = 10;
    float m_ZoomRotateXMin = -5, m_ZoomRotateXMax = 73;
    float m_ZoomRotateYMin = -360, m_ZoomRotateYMax = 360;
    float m_ZoomAddValue = 0; ///< on top of the distance, and of its limit
    float m_ZoomTime = 0.2f;
    /// Adds to yaw, pitch and distance, as far as the control type allows.
    void SimpleControll(float x, float y, float z);
    void SimpleControll(Vector3 xyz) { SimpleControll(xyz.x, xyz.y, xyz.z); }
    void SimpleControllZ(float z);
    /// The following steps turn there.
    void SetControllValues(float yaw, float pitch, float distance);
    /// Turns now. Mind the order: it takes the pitch first.
    void SetControllValuesImmediately(float pitch, float yaw, float distance);
    float currentDist() const { return m_CurrentDist; }
    Vector3 getMMOCameraPos() const { return transform()->localPosition(); }
    /// Pitch and yaw as they are.
    Vector3 getMMOCameraRotate() const;

    // Turning.

    float m_TurnSmoothing = 5; ///< share of the way a second; 0 turns at once
    bool IsUniformVelocity() const { return m_isUniformVelocity; }
    /// At an even speed, from how it stands now.
    void setIsUniformVelocity(bool isUniform);
    /// Another share for the turn to come.
    void TweenTurnSmoothing(float endValue, float time);
    void resetTurnSmoothing();

    // Swinging behind a target that walks: slowly when the two look apart by the first angle, fast from the second on.

    bool m_TailFollow = false;
    float m_DelayTime = 1.5f;
    float m_TailFollowAnglesOffest = 60, m_TailFollowAnglesOffestTwo = 90;
    float m_TailFollowAnglesBack = 20, m_TailFollowAnglesBackTwo = 1;    ///< where it ends
    float m_TailFollowRotateSpeed = 90, m_TailFollowRotateSpeedEx = 120; ///< degrees a second
    float m_TailFollowSpeed = 0.2f;                                      ///< stored only
    float m_TailFollowEnabledDistance = 0.02f;                           ///< the target's way in a frame
    float tempAnglesOffset = 0;                                          ///< the difference that began it
    void ResetTailingParam();

    // Keeping an opponent in view.

    Ref<Transform> m_AttackTarget;
    bool m_AutoLookAttackTarget = false; ///< by the yaw, from this distance on
    float m_AttackToTargetDis = 5;
    float m_AttackToTargetSpeed = 6;
    bool m_AutoOptimizeAttackTargetView = false; ///< by distance and pitch
    Vector3 m_AutoOptimizeAttackTargetPosition{0, 1, 0};
    float m_AutoOptimizeZoomFactor = 0.4f; ///< more distance for each unit beyond 5

    // Walls, and things in between.

    bool m_WallCollisionEnable = true;
    float m_SphereCastRadius = 0.58f;
    float m_WallCollisionTime = 0.07f;
    float m_WallCollisionReturnTime = 0.3f;
    float m_CheckCollideDistance = 10;
    void setCheckCollideScale(float scale) { m_CheckCollideScale = Vector3(scale); }
    /// Hides it while it stands between the camera and the pivot, in free look only. The first of a name counts.
    void SetHideGo(SceneObject* go);
    void ClearHideGos();
    void UpdateSceneObjShowOrHide(float deltaTime);

    // The camera itself.

    Transform* Pivot() const { return m_Pivot; }
    Camera* mcamera() const { return m_camera; }
    bool MoveCamera = true; ///< else it stays where it is behind the pivot
    /// Local position of the camera's object, as each frame sets it. None for other objects, and while the rig rests.
    std::optional<Vector3> PlaceOfCamera(const Transform& object) const;
    bool m_EnabledAngleZoom = false; ///< comes nearer the lower it looks from
    float m_XAngleZoomValue = 25;    ///< from this pitch down to 0
    bool m_FieldOfViewAdjuest = false;
    float m_FieldOfViewToAdjuest = 60;
    float m_AdjuestSpeed = 3; ///< degrees a second
    void ControllFieldOfView(float fieldOfView, float speed, bool isLerp);
    void SetPivot(float x, float y, float z, bool isTween, float during);

    // A flight along a curve in place of the target.

    bool m_SimulateCurveMotion = false;
    int m_SimulateCurveId = 0;
    float m_SimulateCurveTime = 0;
    void StartCurveMove(int curveId, float moveTime);

    // Free look: a target of its own that the stick moves.

    bool m_JoystickMoveMotion = false;
    float m_JoystickMoveSpeed = 30;
    Transform* JoystickFollowTarget() const { return m_JoystickFollowTarget; }
    void StartJoystickMove(Transform* parent);
    void UpdateJoystickMove(float deltaTime);
    void StopJoystickMove();
    /// The way in the world that a stick means, as the main camera looks; `z` adds height.
    Vector3 ConverstDirectionZ(float h, float v, float z) const;

    /// One step of it all. The rig takes it by itself unless someone else has taken that over.
    void UpdateFunc(float deltaTime, float time);
    bool internalCallUpdate = true;
    /// Hides the player's own figure while the camera would look at it from within.
    void UpdatePlayerFade();
    Action<> onControllEvent; ///< after each turn and zoom

    float progress = 0;  ///< of an even turn of the yaw
    float xProgress = 0; ///< of an even turn of the pitch
    float testValue = 100000;

    /// Finds its parts; scripts call it after they have changed them.
    void OnCreate() override;

protected:
    void LateUpdate() override;
    void OnDisable() override;

private:
    bool Allows(Control control) const;

    /// Its place as the rig follows it.
    Vector3 PlaceOf(const Transform& object) const;
    void Follow(float deltaTime);
    void FollowCurve(float deltaTime);
    /// Of a fight; none while it is switched off.
    Transform* attackTarget() const;
    void ShowPlayer();
    void FindDistance();
    /// Direction from the pivot to the camera, raised by those degrees.
    Vector3 Back(float raise) const;
    void PlaceCamera(float deltaTime);
    /// Looks down from higher, or from nearer, while ground that rises behind the target hides it. Tells whether there
    /// is such ground.
    bool AvoidGround(float deltaTime);
    /// Makes up for what came too fast for that.
    void StayAboveGround(float maxRaise);
    /// Rises over what still hides the pivot, or comes nearer at once where a ceiling does.
    void KeepInSight(float lastDist, float maxRaise);
    float MaxRaise() const;
    /// The distance that the camera can have, up to that length.
    float RoomBeforeGround(float raise, float length, float clearance) const;
    bool IsBelowGround(float raise) const;
    bool IsInTheWay(const RaycastHit& hit, Vector3 wantedPlace) const;
    /// At which distance a wall holds the camera; none when it only stands beside the player.
    std::optional<float> DepthOf(const RaycastHit& wall) const;
    void HideWhatIsBetween();

    // One part of a frame's turn each; the first two tell whether they turn the yaw.
    bool SwingBehindTarget(float deltaTime);
    bool LookAtAttackTarget();
    void Turn(float deltaTime, bool isSwinging, bool isLooking);
    void TurnSmoothly(float deltaTime, bool isLooking);
    void Swing(float step);
    void EndSwingAtTarget();
    float PitchToSeeAttackTarget();
    void EndTurn();
    void Zoom();

    Ref<Transform> m_Pivot;
    Ref<Transform> m_CamTransform;
    Ref<Camera> m_camera;

    float m_OriginalDist = 0; ///< what the player chose
    float m_TargetDist = 0;   ///< what walls and opponents make of it
    float m_CurrentDist = 0;  ///< where the camera is
    float currentVelocity = 0;
    bool m_WallCollisionSmoothingFlag = false; ///< a wall holds the camera
    std::string m_IgnoreTag = "Player";        ///< of what never does
    float m_XAngleZoomBeginValue = -1;         ///< the distance when it first came nearer; -1 before

    float m_GroundRaise = 0;       ///< degrees
    float m_GroundRoom = INFINITY; ///< the distance at which ground holds it
    bool m_isCut = false;          ///< the next step raises the camera at once
    std::int64_t m_CutFrame = -1;  ///< in which its angles were last set immediately

    Vector2 m_TweenFollowParameter{0};    ///< its time, and how much of that is over
    std::int64_t m_TweenFollowFrame = -1; ///< in which it was last requested
    Vector3 m_TweenStartPos{0};
    Curve m_TweenFollowCurve = Curve::EaseInOut(0, 0, 1, 1);

    Ref<CurveMotionData> m_MotionData;
    float m_CurveMoveCurrentTime = 0;
    Vector3 m_DefaultCurvePos{0};

    bool turnSmoothing = false; ///< input has asked for a turn that is not over
    bool m_isUniformVelocity = false;
    std::optional<Quaternion> lastUniformVelocityQuaternion; ///< where an even turn of the yaw began
    std::optional<Quaternion> lastUniformVelocityXQuaternion;
    Ref<Tween> tween;
    float temp_TurnSmoothing = 0; ///< what holds again after it

    float delayTimer = 0;
    bool isResetingTailing = false; ///< swings
    float targetAngel = 0;          ///< to this yaw
    Vector3 lastTailPos{0};
    bool isToPlayer = false; ///< turns back from an opponent
    bool m_IsAutoOptimizeAttackViewing = false;

    Weak<LocalPlayer> m_hiddenPlayer; ///< by this rig, the last one to do so
    static inline State<Ref<MMOCamera>> s_hidesPlayer;

    Ref<Transform> m_JoystickFollowTarget;
    Vector3 m_CheckCollideScale{5}; ///< half the size of what is looked through
    float checkHideTime = 0;
    std::vector<Ref<SceneObject>> checkHideGos;
    std::map<std::string, std::vector<Ref<MeshRenderer>>> checkMeshDic; ///< by the objects' names
};

ENUMERATION(MMOCamera::Control)
