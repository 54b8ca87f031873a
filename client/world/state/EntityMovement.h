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

/// What begins anew with each life of an entity.
struct MovementState
{
    std::int32_t movecallLevel = 0; ///< tells nothing, beginning and end, or each step too
    std::vector<Vector3> points;    ///< still to come; those of a path wait while the stick leads elsewhere

protected:
    bool m_moveing = false;
    bool m_pauseMove = false;
    bool m_isHeld = false;      ///< by a tween or a curve
    bool m_isOver = false;      ///< the mover's end is being told
    bool m_isMakingWay = false; ///< for the order that is being given
    Ref<NavMeshPath> m_Move_Navpath;
    Ref<AutoJumpPoint> m_gate; ///< the one it touched last
};

/// How an entity trails another one.
struct FollowSettings
{
    float m_MoveFollow_Speed = 0;
    float m_Follow_SpeedScale = 0;         ///< above 0 the leader's speed is divided by it
    float m_FollowSafeDis = -1;            ///< nearer than that to its place it slows down
    float m_FollowStopRotateDis = 1.3f;    ///< so near to a moving leader it rests
    Action<bool> m_FollowRayHitWall;       ///< for the scripts
    float m_Follow_wallJumMinDistance = 4; ///< for the scripts
    bool usesFloor = true;
    Vector3 offset{0, 0, -3}; ///< its place, as the leader sees it
};

/// How an entity moves. One `Mover` is at work at a time, a class for each way; its file in `movement/` has the orders
/// for it too. An order for the way that is under way goes to the mover at work, one for another way makes a new one.
/// Here is what holds for every way.
class EntityMovement : public MovementState
{
public:
    static inline State<Action<std::int32_t /*id*/, std::int32_t /*step*/>>
        onMoveEvent;                                     ///< 1 began, 2 moves, 0 ended
    static inline State<float> addMoveOffset{1.13f};     ///< for the scripts
    static inline State<float> moveTimeOut{1.0f};        ///< seconds that a player's report holds
    static inline State<float> wallJumMinDistance{2.0f}; ///< a deeper drop is a high fall
    /// 1 began, 2 its time has come, 0 ended.
    static inline State<Action<std::int32_t /*id*/, std::int32_t /*step*/>> onJumpEvent;
    static inline State<Action<std::int32_t /*id*/, std::int32_t /*state*/, std::int32_t /*lastState*/>>
        onJumpStateChange;
    static inline State<Action<std::int32_t /*id*/, Vector3 /*direction*/>> onHighJump;
    static inline State<Action<std::int32_t /*id*/, std::int32_t /*code*/, bool /*isCurve*/>>
        onContactJumpTrigger;
    static inline State<Action<std::int32_t /*id*/, std::int32_t /*step*/>> onCurveAnimaStepChange;

    bool nativeCtrlAnim = false; ///< runs and stands by itself instead of telling the scripts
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

    MoveMode moveMode() const;
    bool moveing() const { return m_moveing; }
    bool pauseMove() const { return m_pauseMove; }
    bool jumping() const;
    bool isInJump() const; ///< also before it has begun, and after the landing
    void Move_Pause(bool recover);
    void Move_Stop();

    // By the stick: on the ground, in water and air.
    void Move_HV(float h, float v, float z = 0);
    void Move_HVZ(float h, float v, float z);
    void Move_UpdateVHZ(float deltaTime);

    // Along points, over the navigation mesh, through the air.
    void Move_PathPoint(float tx, float ty, float tz, bool added);
    void Move_NavMeshPath(NavMeshPath& path);
    void Move_NavMeshFind(float tx, float ty, float tz);
    void Move_Find3D(float tx, float ty, float tz);

    // As the server reports it, in its order of axes. Places that cannot be are ignored.
    void Move_SyncSrvPoint(float x, float y, float z);
    void Move_SyncSrvPointTagPlayer(float dirx, float diry, float dirz, float x, float y, float z,
                                    bool isStop);
    void Move_SyncSrvNextPoint(float x, float y, float z, float cx, float cy, float cz);

    // After another entity, and together with a transform.
    /// Begins to run after it at `followMoveMixDis` units, and leaps to it at `followMoveMaxDis`. The delay is in seconds.
    /// Any other move ends it, also a jump: follow again after that.
    void MoveFollow_SetTarget(std::int32_t id, float speed, float followMoveDelay, float followMoveMixDis,
                              float followMoveMaxDis);
    void MoveFollow_SetFollowOffset(float x, float y, float z);
    void MoveFollow_SetUseFloorHeight(bool value) { follow.usesFloor = value; }
    void MoveFollow_Stop() { Finish(); }
    void MoveFollow_StopImmediate();
    void Move_SetAttachTarget(Transform* ts);

    // Jumps, and those along the curve of a gate.
    JumpState CurrentJumpState() const;
    void Move_Jump(const JumpVo& jumpVo, bool isChangeState);
    void Jump_StateChange(JumpState state);
    void UpdateDirection(float h, float v);
    void Jump_SynChangeRotateDir(float x, float y, float z);
    void Jump_ModifyPosError(float x, float y, float z);
    void Move_CurveJump(const CurveJumpVo& curveJumpVo);
    void Curve_StateChange(JumpState state);
    void InitJumpGateEnterEvent();

    // For movers.

    /// The one at work if it goes that way, else none.
    template <class M>
    M* At() const;
    /// The mover for an order.
    template <class M>
    M& Order();
    const Mover* mover() const { return m_mover.get(); }
    /// False once an order for another way was given, or the entity has been put away or lost its object.
    bool IsAtWork(const Mover& mover) const;

    /// Tells that it moves, unless it did before.
    void Begin();
    void OnUpdate();
    /// Tells that it moves no more; then the mover's work is done.
    void Finish();
    /// The same for a mover that goes on later.
    void Rest();
    /// Takes the mover off its work, whose end is told then.
    void End();
    void Shift(Vector3 displacement);

private:
    void Take(std::unique_ptr<Mover> next);
    void Retire();
    void TellEnd();
    void CallEvent(std::int32_t type);
    void OnTrigger(Collider* gate);

    GMEntity& m_entity;
    std::unique_ptr<Mover> m_mover;
    std::vector<std::unique_ptr<Mover>> m_ended; ///< their steps may not have returned yet
};

} // namespace RirUdero
