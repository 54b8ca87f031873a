#pragma once

#include "client/minigame/ExtraExtensions.h"
#include "client/minigame/TEntity.h"
#include "engine/objects/Overridable.h"
#include "engine/physics/RigidBody2D.h"

class AfterImageEffects;

namespace TinyGame
{

/// The runner. Each fixed step computes its velocity from running, the dash, gravity and the named velocity entries. It
/// drops through thin floors to hang beneath them, and leads the point that the cameras follow.
class TPlayerEntity : public TEntity, public IActionControl, public INumericalControl
{
    REGISTERED(TPlayerEntity)

public:
    // Layer names that scripts pass to `ChangeColliderMask`.
    static inline State<std::vector<std::string>> defaultColliderMaskNames{
        std::vector<std::string>{"Default", "Entity", "Floor"}};
    static inline State<std::vector<std::string>> translateColliderMaskNames{
        std::vector<std::string>{"Entity"}};

    Ref<RigidBody2D> rig;
    Overridable<float> runningFactor = 1;
    float runningSpeedMagnitude = 3;
    Vector2 gravity{0, -3}; ///< its length counts

    Vector2 jumpForce{0, 7.5f};
    float jumpDuration = 0.5f;
    Vector2 jumpTwiceForce{0, 7.5f}; ///< of each jump after the first
    float jumpTwiceDuration = 0.5f;
    std::int32_t jumpableTimes = 2;
    float jumpAntiGravityDuration = -1; ///< 0 and less: as long as the jump
    float jumpAntiGravityDamp = -1;
    bool coverJumpVelocity = false; ///< a new jump replaces a running one, or else adds its time
    std::int32_t jumpCounter = 0;   ///< since the last floor

    Vector2 dashForce{2.3f, 0};
    Vector2 dashDirection{1, 0};
    float dashDuration = 0.8f;
    float dashCounter = 0;
    float dashCounterNormalize = 0;

    Vector2 fallForce{0, -5}; ///< for the level data, as is the next
    float fallDuration = 0.3f;
    std::int32_t fallableTime = 1;
    std::int32_t fallCounter = 0; ///< since the last floor

    Vector2 dashColliderOffset{0, -0.125f};
    Vector2 dashColliderSize{0.6f, 1};
    Vector2 colliderOffet{0};
    Vector2 colliderSize{0.6f, 1.25f};

    float tweeningPosYDuration = 0.333f; ///< of a drop or a climb
    std::int32_t m_lastStayingFloorID = -1;
    std::int32_t obstructColliderID = 0;   ///< id of the floor that blocks the way; 0 without one
    std::int32_t lastFloorCollider2D = -1; ///< id of the floor under the player

    std::int32_t UpdateCameraSpotFrequency = 1; ///< fixed steps
    Vector3 CameraSpotRayOriginOffset{-0.1f, 0, 0};
    Vector3 CameraSpotOffset{0};        ///< where the camera spot is
    float TraceCameraSpotFactor = 0.8f; ///< for the level data
    float TraceCameraSpotMaxRange = 5;  ///< behind the spot, at which it runs twice as fast
    Ref<AfterImageEffects> spriteGhostCreator;

    Action<bool /*isEdge*/> onCurrentFloorColliderChange;
    Action<ExtraAction*> onActionControlBegin;
    Action<ExtraAction*> onActionControlUpdate;
    Action<ExtraAction*> onActionControlComplete;
    Action<ExtraAction*> onActionControlRemove;
    Action<bool /*canStandUp*/> onCanUpChange;
    Action<> onFallBegin;
    Action<> onTweeningPosYBegin;
    Action<bool /*isGrounded*/> onGroundedChange;
    bool m_lastCanUp = false;
    // Whether each callback is still due.
    bool m_fallBeginTrigger = true;
    bool m_beginTweeningPosYTrigger = true;

    Vector3 floorUp() const { return OnFloor() ? m_floorUp : c_up; }
    void setFloorUp(Vector3 up) { m_floorUp = up; }
    Vector3 floorRight() const;
    float runningHorizentalSpeed() const { return floorRight().x * runningSpeedMagnitude * runningFactor; }
    float runningVerticalSpeed() const { return floorRight().y * runningSpeedMagnitude * runningFactor; }
    bool IsObstructed() const { return obstructColliderID != 0; }
    bool lastFloorColliderIsEdge() const { return m_lastFloorColliderIsEdge; }
    /// Also true for a moment after it ran off a ledge.
    bool OnFloor() const;
    bool RealOnFloor() const { return !StayingFloors.empty(); }

    // Requests, which the next fixed step carries out.
    void Operation_Jump();
    void Operation_Dash();
    void Operation_ManualFall();
    void Operation_UnHang();

    static bool CanOperate();
    bool CanJump() const { return jumpCounter < jumpableTimes && !m_hanging; }
    bool CanDash() const { return OnFloor() && dashCounter <= 0; }
    bool CanManualFall() const { return !OnFloor() && fallCounter < fallableTime && !m_isTweeningPosY; }
    bool CanHang() const { return OnFloor() && IsEdgeCollider2DGround(); }
    bool CanUp() const { return m_hanging && CanHang(); }
    bool IsDashing() const { return dashCounter > 0; }
    bool IsJumping() const { return !OnFloor(); }
    bool IsHanging() const { return m_hanging; }
    bool IsGrounded() const { return OnFloor(); }
    void StopDash() { dashCounter = 0; }
    void SetJumpCount(std::int32_t value);

    float GetGravitySign() const { return m_hanging ? -1.0f : 1.0f; }
    Vector2 GetGravityValue() const;
    /// Moves the velocity entries on: once a step.
    Vector2 GetExpectVelocity(float deltaTimeForUpdate = 0);
    void UpdateVelocity(float deltaTime);
    /// Lets an outside push carry it, without gravity and without a jump.
    void DashAlong(Vector2 velocity, float duration, float damp);

    void CheckCanUp();
    void OnCanUpChange() { onCanUpChange.Raise(m_lastCanUp); }
    void OnFallBegin();
    void ResetFallBeginTrigger() { m_fallBeginTrigger = true; }
    void OnTweeningPosYBegin();
    void ResetBeginTweeningPosYTrigger() { m_beginTweeningPosYTrigger = true; }
    void OnGroundedChange() { onGroundedChange.Raise(OnFloor()); }

    // Floors.
    void CheckCurrentFloorColliderChange();
    bool IsEdgeCollider2DGround() const;
    bool CheckStayingFloor(Vector3& up);
    bool CheckStayingFloorAndDistance(float& distance);
    void AddStayingFloor(std::int32_t instanceId);
    void RemoveStayingFloor(std::int32_t instanceId);
    bool ExistStayingFloor(std::int32_t instanceId) const;
    void ClearStayingFloor() { StayingFloors.clear(); }
    void OnDestroyBlock(Transform* block) override;
    bool CheckObstructed();

    // Below a floor and back.
    bool DOHang(bool immediately = false);
    void ClearTweenerPosY();
    void CheckHangCorrection();
    void UpdateModelFlip();

    void CheckColliderSpec();
    void SetAsDefaultColliderMask();
    void SetAsTranslateColliderMask();
    void UpdateCameraSpot();

    /// Adds a timed action of the record's kind and duration.
    void AddAction(TActionEvent& record);
    void GhostSwitch(bool enabled);
    void OnActionControlBegin(ExtraAction& extraAction) override;
    void OnActionControlUpdate(ExtraAction& extraAction) override;
    void OnActionControlComplete(ExtraAction& extraAction) override;
    void OnActionControlRemove(ExtraAction& extraAction) override;

    void OnStateChange(GameState state, GameState oldState) override;
    void OnOutOfSight(OutOfSightType outOfSightType) override;

protected:
    void OnCreate() override;
    void Start() override;
    void Update() override;
    void FixedUpdate() override;
    void OnDestroy() override;

private:
    void Drop();
    void Climb();
    void Dash();
    void CountDashDown();
    void Jump();
    void ShowJump();
    void Move();
    void LeadCameras();

    void StandOn(SceneObject& floor);
    void Leave(std::int32_t floorId);
    void LeaveEndedFloor();
    void OnFloorTouched(Contact2D contact);
    void OnFloorLeft(Contact2D contact);
    void OnFloorOverlapped(Collider2D* other);
    /// Casts a ray ahead at that height of the body.
    bool MeetsWall(float height);
    void EndMove();
    /// A pull for the moment after a floor or a move.
    void PullGently();
    void AttractBonuses(const TActionEvent& record);

    IActionControl* self() const { return const_cast<TPlayerEntity*>(this); }

    Vector3 m_floorUp{0, 1, 0};
    std::vector<std::int32_t> StayingFloors; ///< ids of the floors that it touches
    std::vector<std::pair<std::int32_t, Ref<SceneObject>>>
        m_met; ///< floors with their ids, since no event reports a destroyed floor
    std::int32_t _UpdateCameraSpotFrequency = 0;
    bool m_lastFloorColliderIsEdge = false;
    bool m_hanging = false;
    bool m_isTweeningPosY = false; ///< a drop or a climb is running

    bool m_isLeftControlClick = false; ///< wants to dash
    bool m_isSpaceClick = false;       ///< to jump
    bool m_isDownArrowClick = false;   ///< to drop
    bool m_isUpArrowClick = false;     ///< to climb
};

} // namespace TinyGame
