/*
 * Turns key presses into the velocity of the runner's rigid body. Update records wishes in four
 * flags, and FixedUpdate carries them out in a set order, so a press between two physics steps is
 * not lost. Dash and Jump set a counter or add named velocity entries; GetExpectVelocity sums
 * these with running and gravity, and UpdateVelocity writes the result to rig. Whether the player
 * counts as on a floor matters throughout: it scales gravity, tilts the running direction and
 * holds off the end of a dash. OnStateChange switches the body on and off with the game state.
 */
#include "client/minigame/TPlayerEntity.h"

#include "client/minigame/AfterImageEffects.h"
#include "engine/device/Input.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace TinyGame;
using Actions = ExtraActionExtension;
using Velocities = ExtraVelocityExtension;

// The strings are the names under which members are looked up from outside, so they must keep
// their exact spelling, odd ones included, even if a C++ member is renamed.
REGISTER(TPlayerEntity, TEntity)
{
    using P = TPlayerEntity;
    c.Interface<IActionControl>();
    c.Interface<INumericalControl>();
    c.Static<&P::defaultColliderMaskNames>("defaultColliderMaskNames");
    c.Static<&P::translateColliderMaskNames>("translateColliderMaskNames");
    c.Field<&P::rig>("rig");
    c.Field<&P::runningFactor>("runningFactor");
    c.Field<&P::runningSpeedMagnitude>("runningSpeedMagnitude");
    c.Field<&P::gravity>("gravity");
    c.Field<&P::jumpForce>("jumpForce");
    c.Field<&P::jumpDuration>("jumpDuration");
    c.Field<&P::jumpTwiceForce>("jumpTwiceForce");
    c.Field<&P::jumpTwiceDuration>("jumpTwiceDuration");
    c.Field<&P::jumpableTimes>("jumpableTimes");
    c.Field<&P::jumpAntiGravityDuration>("jumpAntiGravityDuration");
    c.Field<&P::jumpAntiGravityDamp>("jumpAntiGravityDamp");
    c.Field<&P::coverJumpVelocity>("coverJumpVelocity");
    c.Field<&P::jumpCounter>("jumpCounter");
    c.Field<&P::dashForce>("dashForce");
    c.Field<&P::dashDirection>("dashDirection");
    c.Field<&P::dashDuration>("dashDuration");
    c.Field<&P::dashCounter>("dashCounter");
    c.Field<&P::dashCounterNormalize>("dashCounterNormalize");
    c.Field<&P::fallForce>("fallForce");
    c.Field<&P::fallDuration>("fallDuration");
    c.Field<&P::fallableTime>("fallableTime");
    c.Field<&P::fallCounter>("fallCounter");
    c.Field<&P::dashColliderOffset>("dashColliderOffset");
    c.Field<&P::dashColliderSize>("dashColliderSize");
    c.Field<&P::colliderOffet>("colliderOffet");
    c.Field<&P::colliderSize>("colliderSize");
    c.Field<&P::tweeningPosYDuration>("tweeningPosYDuration");
    c.Field<&P::m_lastStayingFloorID>("m_lastStayingFloorID");
    c.Field<&P::obstructColliderID>("obstructColliderID");
    c.Field<&P::lastFloorCollider2D>("lastFloorCollider2D");
    c.Field<&P::UpdateCameraSpotFrequency>("UpdateCameraSpotFrequency");
    c.Field<&P::CameraSpotRayOriginOffset>("CameraSpotRayOriginOffset");
    c.Field<&P::CameraSpotOffset>("CameraSpotOffset");
    c.Field<&P::TraceCameraSpotFactor>("TraceCameraSpotFactor");
    c.Field<&P::TraceCameraSpotMaxRange>("TraceCameraSpotMaxRange");
    c.Field<&P::spriteGhostCreator>("spriteGhostCreator");
    c.Field<&P::m_lastCanUp>("m_lastCanUp");
    c.Field<&P::m_fallBeginTrigger>("m_fallBeginTrigger");
    c.Field<&P::m_beginTweeningPosYTrigger>("m_beginTweeningPosYTrigger");
    c.Callback<&P::onCurrentFloorColliderChange>("onCurrentFloorColliderChange");
    c.Callback<&P::onActionControlBegin>("onActionControlBegin");
    c.Callback<&P::onActionControlUpdate>("onActionControlUpdate");
    c.Callback<&P::onActionControlComplete>("onActionControlComplete");
    c.Callback<&P::onActionControlRemove>("onActionControlRemove");
    c.Callback<&P::onCanUpChange>("onCanUpChange");
    c.Callback<&P::onFallBegin>("onFallBegin");
    c.Callback<&P::onTweeningPosYBegin>("onTweeningPosYBegin");
    c.Callback<&P::onGroundedChange>("onGroundedChange");
    // Given a setter, this property can be written; the ones below pass a getter alone.
    c.Property<&P::floorUp, &P::setFloorUp>("floorUp");
    c.Property<&P::floorRight>("floorRight");
    c.Property<&P::runningHorizentalSpeed>("runningHorizentalSpeed");
    c.Property<&P::runningVerticalSpeed>("runningVerticalSpeed");
    c.Property<&P::IsObstructed>("IsObstructed");
    c.Property<&P::lastFloorColliderIsEdge>("lastFloorColliderIsEdge");
    c.Property<&P::OnFloor>("OnFloor");
    c.Property<&P::RealOnFloor>("RealOnFloor");
    c.Operation<&P::Operation_Jump>("Operation_Jump");
    c.Operation<&P::Operation_Dash>("Operation_Dash");
    c.Operation<&P::Operation_ManualFall>("Operation_ManualFall");
    c.Operation<&P::Operation_UnHang>("Operation_UnHang");
    // CanOperate is static, so a lambda gives it the instance parameter that the other operations
    // have.
    c.Operation<[](P&) { return P::CanOperate(); }>("CanOperate");
    c.Operation<&P::CanJump>("CanJump");
    c.Operation<&P::CanDash>("CanDash");
    c.Operation<&P::CanManualFall>("CanManualFall");
    c.Operation<&P::CanHang>("CanHang");
    c.Operation<&P::CanUp>("CanUp");
    c.Operation<&P::IsDashing>("IsDashing");
    c.Operation<&P::IsJumping>("IsJumping");
    c.Operation<&P::IsHanging>("IsHanging");
    c.Operation<&P::IsGrounded>("IsGrounded");
    c.Operation<&P::StopDash>("StopDash");
    c.Operation<&P::SetJumpCount>("SetJumpCount");
    c.Operation<&P::GetGravitySign>("GetGravitySign");
    c.Operation<&P::GetGravityValue>("GetGravityValue");
    // A member pointer carries no default arguments, so the default from the header is repeated
    // here and has to be changed together with it. The same goes for DOHang.
    c.Operation<&P::GetExpectVelocity>("GetExpectVelocity", {0.0});
    c.Operation<&P::UpdateVelocity>("UpdateVelocity");
    c.Operation<&P::CheckCanUp>("CheckCanUp");
    c.Operation<&P::OnCanUpChange>("OnCanUpChange");
    c.Operation<&P::OnFallBegin>("OnFallBegin");
    c.Operation<&P::ResetFallBeginTrigger>("ResetFallBeginTrigger");
    c.Operation<&P::OnTweeningPosYBegin>("OnTweeningPosYBegin");
    c.Operation<&P::ResetBeginTweeningPosYTrigger>("ResetBeginTweeningPosYTrigger");
    c.Operation<&P::OnGroundedChange>("OnGroundedChange");
    c.Operation<&P::GhostSwitch>("GhostSwitch");
    c.Operation<&P::OnActionControlBegin>("OnActionControlBegin");
    c.Operation<&P::OnActionControlUpdate>("OnActionControlUpdate");
    c.Operation<&P::OnActionControlComplete>("OnActionControlComplete");
    c.Operation<&P::OnActionControlRemove>("OnActionControlRemove");
    c.Operation<&P::CheckCurrentFloorColliderChange>("CheckCurrentFloorColliderChange");
    c.Operation<&P::IsEdgeCollider2DGround>("IsEdgeCollider2DGround");
    c.Operation<[](P& player, InOut<Vector3> up) { return player.CheckStayingFloor(up); }>(
        "CheckStayingFloor");
    c.Operation<&P::AddStayingFloor>("AddStayingFloor");
    c.Operation<&P::RemoveStayingFloor>("RemoveStayingFloor");
    c.Operation<&P::ExistStayingFloor>("ExistStayingFloor");
    c.Operation<&P::ClearStayingFloor>("ClearStayingFloor");
    c.Operation<&P::CheckStayingFloorAndDistance>("CheckStayingFloorAndDistance");
    c.Operation<&P::DOHang>("DOHang", {false});
    c.Operation<&P::ClearTweenerPosY>("ClearTweenerPosY");
    c.Operation<&P::CheckHangCorrection>("CheckHangCorrection");
    c.Operation<&P::UpdateModelFlip>("UpdateModelFlip");
    c.Operation<&P::CheckColliderSpec>("CheckColliderSpec");
    c.Operation<&P::SetAsDefaultColliderMask>("SetAsDefaultColliderMask");
    c.Operation<&P::SetAsTranslateColliderMask>("SetAsTranslateColliderMask");
    c.Operation<&P::CheckObstructed>("CheckObstructed");
    c.Operation<&P::UpdateCameraSpot>("UpdateCameraSpot");
}

void TPlayerEntity::OnCreate()
{
    TEntity::OnCreate();
    // A rig that is already assigned wins over the component lookup. With neither, FixedUpdate
    // stops before its first part.
    if (!rig)
        rig = GetComponent<RigidBody2D>();
}

void TPlayerEntity::Start()
{
    onCollisionEnter2D = {this, &TPlayerEntity::OnFloorTouched};
    onCollisionExit2D = {this, &TPlayerEntity::OnFloorLeft};
    onTriggerEnter2D = {this, &TPlayerEntity::OnFloorOverlapped};
    InitPlatformEffector2D();
    SetAsDefaultColliderMask();
}

void TPlayerEntity::OnDestroy()
{
    // Velocity entries and actions are registered with the extensions under this object, so they
    // are taken out before it goes away.
    Velocities::UnregisterExtraVelocity(this);
    Velocities::UnregisterExtraVelocityMap(this);
    Actions::UnregisterExtraActionMap(this);
}

Vector3 TPlayerEntity::floorRight() const
{
    if (!OnFloor())
        return c_right;
    // Projects the right direction onto the floor. A flat floor gives (1, 0, 0); with the normal
    // (-0.6, 0.8, 0) the result is (0.64, 0.48, 0). It is not normalized, its length here being
    // 0.8, so the player runs slower the steeper the floor is.
    return glm::cross(glm::cross(m_floorUp, c_right), m_floorUp);
}

bool TPlayerEntity::OnFloor() const
{
    // While the KeepOnFloor action exists, gravity stays weak and a dash may start although no
    // floor is touched. Use RealOnFloor where actual contact counts.
    return RealOnFloor() || Actions::ExtraActionMapExist(self(), TPlayerActionType::KeepOnFloor);
}

// Movement requests

bool TPlayerEntity::CanOperate()
{
    const TinyGameManager* manager = TinyGameManager::instance;
    return manager && manager->isRunning() && TinyGameManager::playerControllable;
}

void TPlayerEntity::Operation_Jump()
{
    // The or keeps a wish that is already waiting. CanJump is asked now and not again in Jump, so
    // a wish once accepted is carried out even if the situation changes before the next fixed
    // step.
    m_isSpaceClick = m_isSpaceClick || (CanOperate() && CanJump());
}

void TPlayerEntity::Operation_Dash()
{
    m_isLeftControlClick = m_isLeftControlClick || (CanOperate() && CanDash());
}

void TPlayerEntity::Operation_ManualFall()
{
    // Asks for control alone; Drop checks the floor and the remaining drops when it takes the wish
    // up.
    m_isDownArrowClick = m_isDownArrowClick || CanOperate();
}

void TPlayerEntity::Operation_UnHang()
{
    m_isUpArrowClick = m_isUpArrowClick || CanOperate();
}

static bool IsPressed(Key one, Key other)
{
    return Input::GetKeyDown(one) || Input::GetKeyDown(other);
}

void TPlayerEntity::Update()
{
    if (!IsVaild())
        return;
    if (!CanOperate())
    {
        // Wishes still waiting when control is lost are discarded, or they would be carried out
        // during a pause or a story.
        m_isLeftControlClick = m_isSpaceClick = m_isDownArrowClick = m_isUpArrowClick = false;
        return;
    }
    // A key press on solid ground is ignored, whereas Operation_ManualFall leaves a wish that
    // waits in Drop.
    if (IsPressed(Key::Down, Key::S) && (!OnFloor() || IsEdgeCollider2DGround()))
        m_isDownArrowClick = true;
    if (IsPressed(Key::LeftControl, Key::K))
        Operation_Dash();
    if (IsPressed(Key::Space, Key::J))
    {
        // CanJump refuses while hanging, so the jump keys climb back up instead.
        if (m_hanging)
            m_isUpArrowClick = true;
        else
            Operation_Jump();
    }
    if (IsPressed(Key::Up, Key::W) && m_hanging)
        m_isUpArrowClick = true;
    CheckCanUp();
}

void TPlayerEntity::CheckCanUp()
{
    // The new value is stored before the callback, because OnCanUpChange passes m_lastCanUp to its
    // listeners.
    if (const bool can = CanUp(); std::exchange(m_lastCanUp, can) != can)
        OnCanUpChange();
}

void TPlayerEntity::OnFallBegin()
{
    // Without a listener the trigger stays armed, so one added later still gets its call. The
    // trigger is cleared before the raise, which lets a listener arm it again with
    // ResetFallBeginTrigger.
    if (onFallBegin && std::exchange(m_fallBeginTrigger, false))
        onFallBegin.Raise();
}

void TPlayerEntity::OnTweeningPosYBegin()
{
    // Follows the same one-shot rule as OnFallBegin, with its own trigger.
    if (onTweeningPosYBegin && std::exchange(m_beginTweeningPosYTrigger, false))
        onTweeningPosYBegin.Raise();
}

void TPlayerEntity::SetJumpCount(std::int32_t value)
{
    // Change the counter through this method; writing the field directly leaves the animator with
    // the old number.
    jumpCounter = value;
    Animator_SetInt(TEntityDefine::ANIME_HASH_JUMP_COUNT, value);
}

// Fixed step

void TPlayerEntity::FixedUpdate()
{
    Animator_SetFloat(TEntityDefine::ANIME_HASH_MOVE, simulatedX ? 1.0f : 0.0f);
    TEntity::FixedUpdate();
    using P = TPlayerEntity;
    // The order matters. Ended floors go first, so that later parts do not stand on them; Dash
    // precedes CountDashDown, so a new dash loses its first step at once; Jump precedes Move, so
    // its velocity entries count in the same step. The loop repeats its check before each part.
    static constexpr void (P::*c_parts[])() = {
        &P::LeaveEndedFloor,
        &P::CheckCurrentFloorColliderChange,
        &P::Drop,
        &P::Climb,
        &P::Dash,
        &P::CountDashDown,
        &P::Jump,
        &P::ShowJump,
        &P::Move,
        &P::CheckHangCorrection,
        &P::LeadCameras,
    };
    for (const auto part : c_parts)
    {
        // A listener in one of the parts may have ended the player or its level.
        if (!IsVaild() || !rig || !capsuleCollider2d)
            return;
        (this->*part)();
    }
}

void TPlayerEntity::Drop()
{
    // On solid ground the request waits until the player is in the air or on a thin floor.
    if (!m_isDownArrowClick || (OnFloor() && !m_lastFloorColliderIsEdge))
        return;
    m_isDownArrowClick = false;
    // The wish is already cleared here, so a drop that is refused does not come back later. With
    // fallableTime 1, a second drop is refused until fallCounter is reset.
    if (m_hanging || fallCounter >= fallableTime)
        return;
    ++fallCounter;
    DOHang();
}

void TPlayerEntity::Climb()
{
    // The exchange comes first, so the wish is used up even when the player cannot climb. DOHang
    // serves both directions: Drop calls it when not hanging, Climb when hanging.
    if (std::exchange(m_isUpArrowClick, false) && m_hanging && OnFloor() && m_lastFloorColliderIsEdge)
        DOHang();
}

void TPlayerEntity::Dash()
{
    if (!std::exchange(m_isLeftControlClick, false))
        return;
    dashCounter = dashDuration;
    Actions::ExtraActionMapAdd(this, TPlayerActionType::CreateGhost, dashDuration);
    // Shifts the body at once by 0.05 times the direction, before any dash velocity applies.
    transform()->setLocalPosition(transform()->localPosition() + Vector3(dashDirection * 0.05f, 0));
}

void TPlayerEntity::CountDashDown()
{
    const auto step = static_cast<float>(Clock::fixedStep());
    const bool isDashing = dashCounter > 0;
    // On a floor the counter may end slightly below zero. In the air the step is given back: with
    // a step of 0.02, a counter of 0.01 falls to -0.01 and returns to 0.01, so the dash stays
    // alive until the player is on a floor again.
    if (isDashing)
    {
        dashCounter -= step;
        if (!OnFloor())
        {
            // Neither the dash nor its trail ends in the air.
            if (dashCounter <= 0)
                dashCounter += step;
            ExtraAction* ghost = Actions::GetExtraActionMap(this, TPlayerActionType::CreateGhost);
            if (ghost && ghost->counter - step <= 0)
                ghost->counter += step;
        }
    }
    // This share scales dashForce, so the dash fades evenly: 0.4 s left of 0.8 s gives 0.5, and a
    // force of 2.3 adds 1.15. The maximum hides a counter below zero, and a dash duration of zero
    // gives 0 instead of a division by zero.
    dashCounterNormalize = dashDuration > 0 ? std::max(dashCounter, 0.0f) / dashDuration : 0;
    Animator_SetInt(TEntityDefine::ANIME_HASH_DASH_STATE, isDashing && dashCounter >= 0 && OnFloor());
}

void TPlayerEntity::Jump()
{
    if (!std::exchange(m_isSpaceClick, false))
        return;
    // Counted before the force is chosen, so the first jump sees 1 and later ones see 2 or more.
    SetJumpCount(jumpCounter + 1);
    // The jump has to leave the floor in this very step, or gravity would keep its weak floor
    // share. For the same reason KeepOnFloor is removed below.
    ClearStayingFloor();
    const bool isFirst = jumpCounter < 2;
    const Vector2 force = isFirst ? jumpForce : jumpTwiceForce;
    const float duration = isFirst ? jumpDuration : jumpTwiceDuration;
    Velocities::ExtendVelocityMapRemove(this, TEntityDefine::KD_TINYGRAVITY);
    // Cancels gravity while the jump lasts: with gravity (0, -3) it adds (0, 3) to the (0, -3)
    // that GetGravityValue gives in the air. A jumpAntiGravityDuration of -1 falls back to the
    // jump's own duration.
    Velocities::ExtraVelocityMapAdd(this, TEntityDefine::KD_ANTIGRAVITY, gravity * -GetGravitySign(),
                                    jumpAntiGravityDuration > 0 ? jumpAntiGravityDuration : duration,
                                    jumpAntiGravityDamp);
    Velocities::ExtraVelocityMapAdd(this, TEntityDefine::KD_JUMP, force, duration, -1, coverJumpVelocity);
    Actions::ExtraActionMapRemove(this, TPlayerActionType::KeepOnFloor);
}

void TPlayerEntity::ShowJump()
{
    std::int32_t shown = -2;
    if (!m_isTweeningPosY)
    {
        // Rising wins over standing: 1 is up, 0 on a floor, -1 falling, and -2 stays during a drop
        // or climb. Move runs later, so the velocity read here dates from before this step's
        // update.
        shown = rig->velocity.y > 0 ? 1 : OnFloor() ? 0 : -1;
        if (shown < 0)
            OnFallBegin();
    }
    Animator_SetInt(TEntityDefine::ANIME_HASH_JUMP_STATE, m_isTweeningPosY || !OnFloor());
    Animator_SetInt(TEntityDefine::ANIME_HASH_JUMP_INT_VALUE, shown);
}

void TPlayerEntity::Move()
{
    // A push cancels a jump.
    if (Velocities::ExtendVelocityMapExist(this, TEntityDefine::KD_DASH_TRIGGER))
        Velocities::ExtendVelocityMapRemove(this, TEntityDefine::KD_JUMP);
    // Passes the floor normal by reference, ahead of UpdateVelocity, which takes the running and
    // gravity directions from it.
    CheckStayingFloor(m_floorUp);
    CheckColliderSpec();
    UpdateVelocity(static_cast<float>(Clock::fixedStep()));
}

void TPlayerEntity::LeadCameras()
{
    // A frequency of 1 updates the spot in each step, 3 in every third; 0 or less acts like 1.
    if (++_UpdateCameraSpotFrequency >= UpdateCameraSpotFrequency)
    {
        UpdateCameraSpot();
        _UpdateCameraSpotFrequency = 0;
    }
    CheckObstructed();
}

// Velocity

Vector2 TPlayerEntity::GetGravityValue() const
{
    // Takes the length of gravity and applies it against the floor's normal, so the body is
    // pressed to slopes too. With length 3 that is 0.3 on a floor, and the full 3 in the air or
    // when obstructed. Hanging flips the sign, which presses the player up against the underside.
    const float share = IsObstructed() ? 1 : OnFloor() ? 0.1f : 1;
    return Vector2(floorUp()) * -(glm::length(gravity) * GetGravitySign() * share);
}

Vector2 TPlayerEntity::GetExpectVelocity(float deltaTimeForUpdate)
{
    // With the default values on a flat floor, without entries or a dash, this gives (3, -0.3); a
    // dash that has just begun brings x close to 5.3. Calling it with a nonzero time more than
    // once a step would run the entries down too fast.
    return Velocities::UpdateExtraVelocity(this, deltaTimeForUpdate) +
           Vector2(floorRight()) * runningFactor.Get() * runningSpeedMagnitude +
           dashForce * dashCounterNormalize + GetGravityValue();
}

// The parameter is ignored: whatever a caller passes, the fixed step is used.
void TPlayerEntity::UpdateVelocity(float)
{
    const auto step = static_cast<float>(Clock::fixedStep());
    // Actions advance before the velocity is computed, so the sum below already sees their state
    // after this step.
    Actions::UpdateExtraAction(this, step);
    Vector2 expected = GetExpectVelocity(step);
    // One bad number would otherwise reach the body and the camera spot, where it would stay,
    // since the spot is summed up from step to step.
    if (!IsFinite(Vector3(expected, 0)))
        expected = {};
    const TinyGameManager* manager = TinyGameManager::instance;
    if (!manager || !rig)
        return;

    const Vector3 position = transform()->position();
    // A spot at the origin counts as not yet set and starts at the player.
    if (glm::dot(CameraSpotOffset, CameraSpotOffset) < 1e-10f)
        CameraSpotOffset = position;
    if (simulatedX)
        CameraSpotOffset.x += expected.x * step;
    // Behind the spot it runs faster.
    float behind = 0;
    // The distance is clamped to 0 up to the maximum range and then scaled to 0 up to 1. At 2.5
    // behind with a range of 5 it is 0.5, so an expected 3 becomes 4.5. A player ahead of the spot
    // is not slowed.
    if (manager->cameraSpot && TraceCameraSpotMaxRange > 0)
        behind = std::clamp(manager->cameraSpot->position().x - position.x, 0.0f, TraceCameraSpotMaxRange) /
                 TraceCameraSpotMaxRange;
    rig->velocity = {expected.x * (1 + behind), expected.y};
    // During a drop or climb the height is not left to the velocity, so gravity and jump entries
    // must not act on it.
    if (!simulatedY || m_isTweeningPosY)
        rig->velocity.y = 0;
    if (!simulatedX || IsObstructed())
        rig->velocity.x = 0;
}

void TPlayerEntity::DashAlong(Vector2 velocity, float duration, float damp)
{
    Velocities::ExtraVelocityMapAdd(this, TEntityDefine::KD_DASH_TRIGGER, velocity, duration, damp);
    // Uses the push's duration and damp, so the lift against gravity fades along with the push.
    Velocities::ExtraVelocityMapAdd(this, TEntityDefine::KD_ANTIGRAVITY, gravity * -GetGravitySign(),
                                    duration, damp);
    Velocities::ExtendVelocityMapRemove(this, TEntityDefine::KD_JUMP);
}

void TPlayerEntity::OnStateChange(GameState state, GameState)
{
    // The body stays simulated in the End state, and simulatedX keeps its value there, so a player
    // that was running runs on. Other states stop it, and its collider becomes a trigger.
    const bool isPlayed = state == GameState::Running || state == GameState::End;
    if (state == GameState::Running)
        simulatedX = true;
    else if (!isPlayed)
    {
        const TinyGameManager* manager = TinyGameManager::instance;
        // In a story the touched floors are forgotten, so RealOnFloor is false until a floor is
        // added again.
        if (manager && manager->isInStory())
            ClearStayingFloor();
        simulatedX = false;
    }
    if (rig)
        rig->simulated = isPlayed;
    if (capsuleCollider2d)
        capsuleCollider2d->setTrigger(!isPlayed);
}

void TPlayerEntity::OnOutOfSight(OutOfSightType outOfSightType)
{
    const TinyGameManager* manager = TinyGameManager::instance;
    // Leaving the view has no effect while the game initializes or while checkPlayerOutOfSight is
    // off.
    if (TinyGameManager::checkPlayerOutOfSight && manager && !manager->IsState(GameState::Initialize))
        TEntity::OnOutOfSight(outOfSightType);
}
