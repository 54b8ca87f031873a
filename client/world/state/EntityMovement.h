#pragma once

#include "client/world/state/EntityMotion.h"
#include "client/world/state/EntityReports.h"
#include "client/world/state/EntityStick.h"
#include "client/world/state/EntitySurroundings.h"
#include "client/world/state/EntityTurn.h"
#include "engine/physics/NavMeshPath.h"

namespace RirUdero
{
class AutoJumpPoint;
class Mover;

/// State that is reset when an entity ends or is cached.
struct MovementState
{
    std::int32_t movecallLevel = 0; ///< events that are raised: none, begin and end, or each step, too
    std::vector<Vector3> points; ///< remaining points; a path's points wait while the stick leads elsewhere

protected:
    bool m_moveing = false;
    bool m_pauseMove = false;
    bool m_isOver = false;          ///< the end event is being raised
    bool m_isMakingWay = false;     ///< the last mover is being removed for a new command
    Vector3 m_place{0};             ///< position to which the mover has brought the entity
    std::optional<float> m_stopYaw; ///< direction in which another client's character has stopped
    Ref<NavMeshPath> m_Move_Navpath;
    Ref<AutoJumpPoint> m_gate; ///< last gate that was touched
};

/// Settings for following another entity.
struct FollowSettings
{
    float m_MoveFollow_Speed = 0;
    float m_Follow_SpeedScale = 0;      ///< above 0: the leader's speed is divided by it
    float m_FollowSafeDis = -1;         ///< distance to the own position below which the follower slows down
    float m_FollowStopRotateDis = 1.3f; ///< distance to a moving leader below which the follower rests
    Action<bool> m_FollowRayHitWall;    ///< used by the scripts
    float m_Follow_wallJumMinDistance = 4; ///< used by the scripts
    bool usesFloor = true;
    Vector3 offset{0, 0, -3}; ///< position relative to the leader
};

/// Movement of an entity. One `Mover` is active at a time. Each way of moving has a class of its own in `movement/`,
/// whose file also has the commands for it. A command for the present way goes to the active mover; a command for
/// another way creates a new mover. This class has what all ways share.
class EntityMovement : public MovementState
{
public:
    static inline State<Action<std::int32_t /*id*/, std::int32_t /*step*/>>
        onMoveEvent;                                     ///< 1 began, 2 moved, 0 ended
    static inline State<float> addMoveOffset{1.13f};     ///< used by the scripts
    static inline State<float> moveTimeOut{1.0f};        ///< seconds for which a player's report is valid
    static inline State<float> wallJumMinDistance{2.0f}; ///< height from which on a drop is a high fall
    /// 1 began, 2 `autoTime` is over, 0 ended
    static inline State<Action<std::int32_t /*id*/, std::int32_t /*step*/>> onJumpEvent;
    static inline State<Action<std::int32_t /*id*/, std::int32_t /*state*/, std::int32_t /*lastState*/>>
        onJumpStateChange;
    static inline State<Action<std::int32_t /*id*/, Vector3 /*direction*/>> onHighJump;
    static inline State<Action<std::int32_t /*id*/, std::int32_t /*code*/, bool /*isCurve*/>>
        onContactJumpTrigger;
    static inline State<Action<std::int32_t /*id*/, std::int32_t /*step*/>> onCurveAnimaStepChange;

    bool nativeCtrlAnim = false; ///< plays running and idle animations itself, not by the scripts
    EntityTurn turn;
    EntityStick stick;
    EntitySurroundings surroundings;
    EntityMotion motion;
    EntityReports reports;
    FollowSettings follow;

    explicit EntityMovement(GMEntity& entity);
    ~EntityMovement();
    void Init();
    void Release();
    void Update(float deltaTime);
    void LateUpdate();

    /// How the entity moves at present.
    MoveMode moveMode() const;
    /// Whether `onMoveEvent` has told that it began to move, and not yet that it ended.
    bool moveing() const { return m_moveing; }
    bool pauseMove() const { return m_pauseMove; }
    bool jumping() const;
    bool isInJump() const; ///< also before the jump has begun, and after the landing
    /// Holds the movement; with true it goes on.
    void Move_Pause(bool recover);
    /// Ends any movement.
    void Move_Stop();

    // By the stick, on the ground, in water and air
    /// Steers as a stick does: right and forward from -1 to 1, seen from the camera. 0, 0 lets it go.
    void Move_HV(float h, float v, float z = 0);
    /// The same in water and air, with up and down.
    void Move_HVZ(float h, float v, float z);
    void Move_UpdateVHZ(float deltaTime);

    // Along points, over the navigation mesh, through the air
    /// Walks straight to a point, or after those that it has when `added`.
    void Move_PathPoint(float tx, float ty, float tz, bool added);
    /// Walks along a path that was found before.
    void Move_NavMeshPath(NavMeshPath& path);
    /// Walks to a point, around what is in the way. `onMoveEvent` tells the beginning and the end.
    void Move_NavMeshFind(float tx, float ty, float tz);
    /// Flies or swims to a point, straight.
    void Move_Find3D(float tx, float ty, float tz);

    // By reports of the server, in its order of axes. Invalid positions are ignored.
    /// Follows the positions that the server reports.
    void Move_SyncSrvPoint(float x, float y, float z);
    void Move_SyncSrvPointTagPlayer(float dirx, float diry, float dirz, float x, float y, float z,
                                    bool isStop);
    void Move_SyncSrvNextPoint(float x, float y, float z, float cx, float cy, float cz);

    // After another entity, and together with a transform
    /// Starts to run after the leader at `followMoveMixDis` units, and jumps to it at `followMoveMaxDis`. The delay is
    /// in seconds. Any other movement ends this one, also a jump: call it again after that.
    void MoveFollow_SetTarget(std::int32_t id, float speed, float followMoveDelay, float followMoveMixDis,
                              float followMoveMaxDis);
    /// Where it walks, seen from its leader.
    void MoveFollow_SetFollowOffset(float x, float y, float z);
    void MoveFollow_SetUseFloorHeight(bool value) { follow.usesFloor = value; }
    /// Ends following where it stands.
    void MoveFollow_Stop() { Finish(); }
    void MoveFollow_StopImmediate();
    /// Stays with a transform, such as a seat, until null is given.
    void Move_SetAttachTarget(Transform* ts);
    void LeaveLostSeat(); ///< puts it on the ground if that transform has been destroyed

    // Jumps, also along a gate's curve
    JumpState CurrentJumpState() const;
    /// Jumps as the record says.
    void Move_Jump(const JumpVo& jumpVo, bool isChangeState);
    void Jump_StateChange(JumpState state);
    void UpdateDirection(float h, float v);
    void Jump_SynChangeRotateDir(float x, float y, float z);
    void Jump_ModifyPosError(float x, float y, float z);
    void Move_CurveJump(const CurveJumpVo& curveJumpVo);
    void Curve_StateChange(JumpState state);
    void InitJumpGateEnterEvent();

    // Used by movers

    /// Returns the active mover if it is of type `M`, otherwise null.
    template <class M>
    M* At() const;
    /// Returns the active mover if it is of type `M`, otherwise a new one.
    template <class M>
    M& Order();
    const Mover* mover() const { return m_mover.get(); }
    /// Returns false once a command for another way was given, or the entity was cached or lost its object.
    bool IsAtWork(const Mover& mover) const;

    /// Raises the begin event, unless the entity moves already.
    void Begin();
    void OnUpdate();
    /// Ends the mover, which has nowhere left to go. Raises the end event if it has begun.
    void Arrive();
    /// Raises the end event, and ends the mover.
    void Finish();
    /// Raises the end event, and keeps the mover.
    void Rest();
    /// Removes the mover, and raises its end event.
    void End();
    /// Puts the entity upright on the ground or the water below, after something has carried it.
    void Alight();
    void Shift(Vector3 displacement);
    /// Moves the entity over the ground, until `goesOn` returns false. Returns false when there is no ground ahead.
    bool Walk(Vector3 way, int mask, const std::function<bool()>& goesOn);
    /// Moves the entity for a mover that keeps its own position, and has to notice when something else moves it.
    void Place(Vector3 position);

private:
    void Take(std::unique_ptr<Mover> next);
    bool isDisplaced() const;
    void Retire();
    void TellEnd();
    void CallEvent(std::int32_t type);
    void OnTrigger(Collider* gate);

    GMEntity& m_entity;
    std::unique_ptr<Mover> m_mover;
    std::vector<std::unique_ptr<Mover>> m_ended; ///< movers whose steps may not have returned yet
};

} // namespace RirUdero
