/*
 * Moves one scene object frame by frame. The move calls only store a mode with a direction or a
 * list of points and then go through StartMove, which raises OnBeginMove. The stepping happens in
 * Update: it turns the object, eases the speed toward the wanted one and makes one step of the
 * current mode, or lets the object coast when no move is running. A step that finds nothing left
 * to do calls MoveFinish, which raises OnEndMove. Callbacks run inside these calls and may start
 * another move or clean the agent, so state is changed before they are raised and checked again
 * afterwards.
 */
#include "client/fight/agents/EtMoveAgent.h"

#include "client/core/Coordinates.h"
#include "client/core/EngineExtension.h"
#include "client/core/XCamera.h"
#include "client/fight/tick/SceneUtil.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace VIrad::Scene;

REGISTER_ENUM(EtMoveAgent::MoveMode)
{
    using Mode = EtMoveAgent::MoveMode;
    c.Value("NONE", Mode::NONE);
    c.Value("VS_KEYBOARD", Mode::VS_KEYBOARD);
    c.Value("FIND_NAV", Mode::FIND_NAV);
    c.Value("FIND_NAV_FIGHT", Mode::FIND_NAV_FIGHT);
    c.Value("PATH_POINT", Mode::PATH_POINT);
    c.Value("SYNC_POINT_Other", Mode::SYNC_POINT_Other);
    c.Value("SYNC_POINT_PLAYER", Mode::SYNC_POINT_PLAYER);
    c.Value("SYNC_POINT_PLAYER_Final", Mode::SYNC_POINT_PLAYER_Final);
}

REGISTER(EtMoveAgent, Counted)
{
    using A = EtMoveAgent;
    using F = float;
    using V = Vector3;
    c.Constructor<SceneObject*>();
    c.Field<&A::entityType>("entityType");
    c.Field<&A::monsterMoveCallLua>("monsterMoveCallLua");
    c.Field<&A::m_mapEdge>("m_mapEdge");
    c.Field<&A::m_moveSpeed>("m_moveSpeed");
    c.Callback<&A::OnBeginMove>("OnBeginMove");
    c.Callback<&A::OnEndMove>("OnEndMove");
    c.Callback<&A::OnUpdateMove>("OnUpdateMove");
    c.Property<&A::CharacterCtrlAgent>("CharacterCtrlAgent");
    c.Property<&A::CharacterCtrlAgent>("characterCtrl");
    c.Property<&A::ctargetPos, &A::setTargetPos>("ctargetPos");
    // Reading gives the present speed, while writing sets the one that Update approaches, so a
    // script does not read back at once what it wrote.
    c.Property<[](A& a) { return a.m_moveSpeed; }, &A::setMoveSpeed>("MoveSpeed");
    c.Field<&A::m_lockRotate>("lockRotate");
    c.Property<&A::IsMoveing>("IsMoveing");
    c.Property<&A::SyncList>("PointPath");
    c.Property<&A::SyncList>("SyncList");
    c.Property<&A::LockMove, &A::setLockMove>("LockMove");
    c.Property<&A::CameraTransform>("CameraTransform");
    c.Operation<&A::Update>("Update");
    c.Operation<&A::StartSlowDown>("StartSlowDown", {5.0});
    c.Operation<&A::StopSlowDown>("StopSlowDown");
    c.Operation<[](A& a, F& y, F& z) { return Coordinates(a.ctargetPos(), y, z); }>("TargetPos");
    c.Operation<[](A& a, F& y, F& z) { return Coordinates(a.m_faceTarget, y, z); }>("TargetDir");
    c.Operation<&A::Stop>("Stop", {true});
    c.Operation<&A::MoveFinish>("MoveFinish", {true});
    c.Operation<&A::RotateFinish>("RotateFinish");
    c.Operation<&A::FaceToTarget>("FaceToTarget", {10.0});
    c.Operation<&A::FaceToDir>("FaceToDir", {10.0});
    c.Operation<&A::FaceToY>("FaceToY", {10.0});
    c.Operation<&A::CreatCharacterCtrl>("CreatCharacterCtrl");
    c.Operation<&A::ConverstDirection>("ConverstDirection");
    c.Operation<&A::VSKeyBoardMove>("VSKeyBoardMove");
    c.Operation<&A::PathPointMove>("PathPointMove");
    c.Operation<[](A& a, V point) { a.PathPointMove({point}); }>("PathPointMove");
    c.Operation<[](A& a, F x, F y, F z) { a.PathPointMove({{x, y, z}}); }>("PathPointMove");
    c.Operation<&A::SyncPointMove>("SyncPointMove", {false, false});
    c.Operation<[](A& a, F x, F y, F z, F dx, F dy, F dz) {
        a.SyncPlayer({x, y, z}, {dx, dy, dz}, false);
    }>("SyncPlayerPointMove");
    c.Operation<[](A& a, F x, F y, F z, F dx, F dy, F dz) {
        a.SyncPlayer({x, y, z}, {dx, dy, dz}, true);
    }>("SyncPlayerPointMoveFainel");
    c.Operation<[](A& a, F x, F y, F z) {
        a.SyncPointMove({x, y, z}, c_zero, false, false);
    }>("OtherPointMove");
    c.Operation<&A::IsFtStoping>("IsFtStoping");
    c.Operation<[](A& a, F val) { a.XSpeedOffset = val; }>("SetXSpeed");
    c.Operation<&A::FightNavMove>("FightNavMove");
    c.Operation<[](A& a, F x, F y, F z) { return a.FightNavMove({x, y, z}); }>("FightNavMove");
    c.Operation<Overload<V>(&A::NavFindMove)>("NavFindMove");
    c.Operation<Overload<const NavMeshPath&>(&A::NavFindMove)>("NavFindMove");
    c.Operation<[](A& a, F x, F y, F z) { a.NavFindMove(V(x, y, z)); }>("NavFindMove");
    c.Operation<&A::NavMoveOffset>("NavMoveOffset");
    c.Operation<[](A& a, F x, F y, F z) { a.NavMoveOffset({x, y, z}); }>("NavMoveOffset");
    c.Operation<&A::ResetMove>("ResetMove");
    c.Operation<&A::Reset>("Reset");
    c.Operation<&A::Clean>("Clean");
}

// True for lengths below 0.00001, since the squared length is compared. A vector with NaN is not
// none, so callers check for finite values separately.
static bool IsNone(Vector3 vector)
{
    return glm::dot(vector, vector) < 1e-10f;
}

// Lifetime

void EtMoveAgent::Reset()
{
    ResetMove();
    StopSlowDown();
    // The flags are cleared directly rather than through Stop, so a reset neither raises OnEndMove
    // nor snaps the object to its last wanted rotation.
    m_isMoveing = m_isTurning = m_lockMove = m_lockRotate = monsterMoveCallLua = m_mapEdge = false;
    m_mode = MoveMode::NONE;
    m_moveSpeed = c_usualSpeed;
    targetmSpeed = LerpSpeed = XSpeedOffset = 0;
    m_faceTarget = mtargetPos = c_zero;
    if (m_navAgent)
        ::Destroy(m_navAgent);
    // Until CreatCharacterCtrl is called again, steps by the stick do nothing.
    m_navAgent = nullptr;
    OnBeginMove = nullptr;
    OnEndMove = nullptr;
    OnUpdateMove = nullptr;
}

// Without the object, Update returns at once, so the agent stays idle from here on.
void EtMoveAgent::Clean()
{
    Reset();
    m_object = nullptr;
}

CharacterController* EtMoveAgent::CreatCharacterCtrl(SceneObject* bodyObject)
{
    // A second call returns the first controller and ignores the new body. Reset has to come
    // between to take over another body's size.
    if (m_navAgent || !m_object)
        return m_navAgent;
    m_navAgent = EngineExtension::TryAddComponent<CharacterController>(*m_object);
    // If the body's controller is the very one just obtained, disabling it below would switch off
    // the entity's own.
    if (auto* body = bodyObject ? bodyObject->GetComponent<CharacterController>() : nullptr;
        body && body != m_navAgent)
    {
        m_navAgent->slopeLimit = body->slopeLimit;
        m_navAgent->stepOffset = body->stepOffset;
        m_navAgent->minMoveDistance = body->minMoveDistance;
        m_navAgent->setCenter(body->center());
        m_navAgent->setRadius(body->radius());
        m_navAgent->setHeight(body->height());
        body->setEnabled(false);
    }
    return m_navAgent;
}

void EtMoveAgent::StartMove()
{
    // Reset even when a move is already running, so that each new server point allows Forecast its
    // full number of made-up points again.
    PrePosNum = 0;
    // Only the change from standing to moving raises OnBeginMove. The stick may therefore call
    // this every frame.
    if (std::exchange(m_isMoveing, true))
        return;
    StopSlowDown(); // else the last movement would run out after this one
    OnBeginMove.Raise();
}

// The flag falls before the event is raised, so a script that starts the next move in OnEndMove
// gets its OnBeginMove, and a repeated call raises nothing.
void EtMoveAgent::MoveFinish(bool callLua)
{
    if (std::exchange(m_isMoveing, false) && callLua)
        OnEndMove.Raise();
}

void EtMoveAgent::Stop(bool callLua)
{
    // Points and turn are cleared before the event, as otherwise they would wipe out a move that
    // the script starts in it.
    ResetMove();
    RotateFinish();
    MoveFinish(callLua); // the script may send it on
}

void EtMoveAgent::ClearPoints()
{
    // Both lists go together because their entries belong together by index.
    m_syncList.clear();
    m_synDirList.clear();
}

void EtMoveAgent::ResetMove()
{
    // With lastDir at zero, StepToPoint does not take the next point for one already passed. The
    // move itself stays on until a step or MoveFinish ends it.
    m_moveDirction = lastDir = c_zero;
    ClearPoints();
}

void EtMoveAgent::MoveTo(Vector3 place)
{
    if (IsFinite(place)) // the speed may be anything
        transform()->setPosition(place);
}

void EtMoveAgent::Update(float deltaTime, float)
{
    const Ref<EtMoveAgent> self = this; // scripts may end it
    if (m_lockMove || !m_object)
        return;
    // The lock only pauses the gradual turn. A turn asked for meanwhile stays pending and goes on
    // when the lock is lifted.
    if (!m_lockRotate)
        Turn(deltaTime);
    if (m_isMoveing)
    {
        // Eases by half of the difference per second: from 7 toward 0, a frame of 0.02 s takes 1
        // percent off and leaves 6.93.
        m_moveSpeed = Lerp(m_moveSpeed, targetmSpeed, 0.5f * deltaTime);
        if (m_moveSpeed <= 0)
            Stop(true);
        // Checked again because OnEndMove may have cleaned the agent, or have started a new move
        // that can step right away.
        if (m_object && m_isMoveing)
            RunMode(deltaTime);
    }
    else if (m_checkSlowDown)
        Coast(deltaTime);
}

void EtMoveAgent::TellStep(bool byStick)
{
    // The step just made may have ended the move, in which case OnEndMove was the last word and no
    // update follows it.
    if (m_isMoveing && Clock::frameCount() % 2 == 0)
        OnUpdateMove.Raise(byStick);
}

void EtMoveAgent::RunMode(float deltaTime)
{
    // Copied because a step can raise OnEndMove, and a script may switch the mode there. The
    // notice below must fit the step that was made.
    const MoveMode mode = m_mode;
    bool isTold = true;
    if (mode == MoveMode::NONE)
        return;
    if (mode == MoveMode::VS_KEYBOARD)
        StepByStick(deltaTime);
    else if (mode == MoveMode::PATH_POINT)
        StepAlong(deltaTime);
    else
    {
        const bool isMoved = StepToPoint(deltaTime);
        if (mode == MoveMode::SYNC_POINT_Other)
            isTold = monsterMoveCallLua;
        else if (mode >= MoveMode::SYNC_POINT_PLAYER)
            isTold = isMoved;
    }
    if (isTold)
        TellStep(mode == MoveMode::VS_KEYBOARD);
}

// Turning

void EtMoveAgent::StartRotate()
{
    m_faceTarQua = LookRotation(m_faceTarget);
    m_isTurning = true;
}

void EtMoveAgent::FaceToTarget(Vector3 target, float speed)
{
    // Height is ignored. A target straight above or below yields no usable direction, and
    // FaceToDir then keeps the old one.
    if (m_object)
        FaceToDir(Normalized(Level(target - transform()->position())), speed);
}

void EtMoveAgent::FaceToDir(Vector3 tardir, float speed)
{
    // Stored before the check, so even a refused direction changes the speed of a turn in
    // progress.
    m_rotaSpeed = speed;
    if (IsNone(Level(tardir)) || !IsFinite(tardir))
        return;
    m_faceTarget = Level(tardir);
    StartRotate();
}

void EtMoveAgent::FaceToY(float y, float speed)
{
    m_rotaSpeed = speed;
    if (!std::isfinite(y))
        return;
    m_faceTarQua = AngleAxis(y, c_up);
    m_isTurning = true;
}

void EtMoveAgent::Turn(float deltaTime)
{
    constexpr float c_reached = 0.1f; // degrees
    if (!m_isTurning)
        return;
    // Only the angles about the vertical axis count, and DeltaAngle takes the short way round: 359
    // and 1 are 2 degrees apart.
    const float left = std::abs(DeltaAngle(ToEuler(m_faceTarQua).y, transform()->eulerAngles().y));
    if (IsNone(m_faceTarget) || left < c_reached)
        return RotateFinish();
    // Covers a fraction of what is left: speed 10 and a frame of 0.02 s make 0.2 of the angle.
    // Such steps get ever smaller, hence the limit of 0.1 degrees that ends the turn.
    transform()->setRotation(Lerp(transform()->rotation(), m_faceTarQua, m_rotaSpeed * deltaTime));
}

void EtMoveAgent::RotateFinish()
{
    if (std::exchange(m_isTurning, false) && m_object)
        transform()->setRotation(m_faceTarQua);
}

// Slowing down

void EtMoveAgent::StartSlowDown(float factor)
{
    if (m_moveSpeed == 0)
        return;
    // Coasting starts from the present speed, but Update applies it only while no move is running.
    m_slowDownspeed = m_moveSpeed;
    m_slowDownFactor = factor;
    m_checkSlowDown = true;
}

void EtMoveAgent::StopSlowDown()
{
    m_checkSlowDown = false;
    m_slowDownspeed = 0;
}

void EtMoveAgent::Coast(float deltaTime)
{
    constexpr float c_min = 0.001f;
    // With factor 5 and a frame of 0.02 s a tenth is lost: 7 becomes 6.3. As this only approaches
    // zero, c_min ends it.
    m_slowDownspeed = Lerp(m_slowDownspeed, 0, m_slowDownFactor * deltaTime);
    if (m_slowDownspeed <= c_min)
        return StopSlowDown();
    const Vector3 next = transform()->position() + transform()->forward() * (m_slowDownspeed * deltaTime);
    // A height of 0 means no ground, so the object stays before the edge while its speed runs
    // down. The height is only tested, not applied.
    if (SceneUtil::GetTerrainHeight(next.x, next.z, true) != 0)
        MoveTo(next);
}

// Movement by the stick

Transform* EtMoveAgent::CameraTransform()
{
    if (!m_cameraTransform || !m_cameraTransform->sceneObject()->activeInHierarchy())
        m_cameraTransform = XCamera::mainCameraTransform();
    return m_cameraTransform;
}

Vector3 EtMoveAgent::ConverstDirection(float h, float v)
{
    const Transform* camera = CameraTransform();
    const float length = std::hypot(h, v);
    if (!camera || !std::isfinite(length))
        return c_zero;
    // Caps the length at 1, so diagonals are no faster: for (1, 1) the scale is about 0.707. A
    // stick pushed less far keeps its shorter length and thus a slower pace.
    const float scale = length > 1 ? 1 / length : 1;
    // The forward axis is levelled and normalized, as otherwise a camera looking down would slow
    // the way ahead.
    return camera->right() * (h * scale) + Normalized(Level(camera->forward())) * (v * scale);
}

void EtMoveAgent::VSKeyBoardMove(float h, float v)
{
    m_moveDirction = Level(ConverstDirection(h, v));
    mtargetPos = c_zero;
    // A released stick, a missing camera and input that is not finite all give zero and end the
    // move here.
    if (IsNone(m_moveDirction))
        return MoveFinish(true);
    m_mode = MoveMode::VS_KEYBOARD;
    StartMove();
}

void EtMoveAgent::StepByStick(float deltaTime)
{
    if (!m_navAgent)
        return;
    if (IsNone(m_moveDirction))
        return MoveFinish(true);
    Vector3 step = m_moveDirction * (deltaTime * m_moveSpeed);
    const Vector3 place = transform()->position(), next = place + step;
    // For a height of 0 and below, the first query would return the uppermost ground, such as a bridge above.
    const float height =
        next.y > 0 ? SceneUtil::GetTerrainHeight(next.x, next.y, next.z, false)
                   : SceneUtil::GetFloorHeight(next.x, next.y + SceneUtil::floorHeightOffset, next.z);
    m_mapEdge = height == 0;
    if (height != 0)
    {
        // Puts the feet on the ground: standing at 2 with ground at 2.3 ahead, the step rises by
        // 0.3.
        step.y = height - place.y;
        // A collision at the sides counts as an edge too, just like missing ground.
        m_mapEdge = m_navAgent->Move(step) & CollisionFlags::Sides;
    }
    // The object turns even when it could not step. FaceToDir levels the direction, so the rise
    // does not tilt it.
    FaceToDir(step, 10);
}
