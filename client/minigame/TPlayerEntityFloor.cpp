// Standing on floors, dropping through thin ones and hanging beneath them, and the camera spot.

#include "client/minigame/TBlockUtility.h"
#include "client/minigame/TPlayerEntity.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Layers.h"
#include "engine/physics/EdgeCollider2D.h"
#include "engine/rendering/device/DebugDraw.h"

using namespace TinyGame;
using Actions = ExtraActionExtension;
using Velocities = ExtraVelocityExtension;

namespace
{
constexpr float c_aboveFloor = 1.15f / 2; ///< where the capsule's centre lies, in heights of it
constexpr float c_settlingTime = 0.5f;    ///< seconds after a drop or a climb until it touches the floor
constexpr float c_steepest = 15;          ///< degrees between a wall and the vertical

/// Time after leaving a floor during which the player still counts as on it.
float GraceTime()
{
    const TinyGameManager* manager = TinyGameManager::instance;
    return 5 * (manager ? manager->fixedDeltaTime : static_cast<float>(Clock::fixedStep()));
}

bool IsFloor(const Collider2D& collider)
{
    return (Layers::Bit(collider.sceneObject()->layer()) & TBlockUtility::FloorLayer()) != 0;
}

bool IsEdge(const Collider2D* collider)
{
    return collider && &collider->classRecord() == &ClassOf<EdgeCollider2D>();
}

Ref<TActionEvent> HeightRecord(float height)
{
    Ref<TActionEvent> record = New<TActionEvent>();
    record->floatValue = height;
    return record;
}

Ref<TActionEvent> PointRecord(Vector3 point)
{
    Ref<TActionEvent> record = New<TActionEvent>();
    record->vector3Value = point;
    return record;
}

void ShowRay(Vector2 from, Vector2 to, bool isHit)
{
    if (TinyGameManager::debug)
        DebugDraw::Line({from, 0}, {to, 0}, isHit ? Color{0, 1, 0, 1} : Color{1, 0, 0, 1}, 0.05f);
}
} // namespace

// Contacts

void TPlayerEntity::StandOn(SceneObject& floor)
{
    const std::int32_t id = floor.id();
    if (std::ranges::none_of(m_met, [id](const auto& met) { return met.first == id; }))
        m_met.emplace_back(id, &floor);
    AddStayingFloor(id);
}

void TPlayerEntity::LeaveEndedFloor()
{
    const auto ended = std::ranges::find_if(m_met, [](const auto& met) { return !met.second; });
    if (ended == m_met.end())
        return;
    const std::int32_t id = ended->first;
    m_met.erase(ended);
    if (ExistStayingFloor(id))
        Leave(id);
}

void TPlayerEntity::OnFloorTouched(Contact2D contact)
{
    if (!contact.enabled || !IsColliderVaild(contact.collider) || !IsFloor(*contact.collider))
        return;
    SetJumpCount(0);
    fallCounter = 0;
    StandOn(*contact.collider->sceneObject());
    CheckObstructed();
    if (!IsObstructed())
        Actions::ExtraActionMapRemove(this, TPlayerActionType::KeepOnFloorPoint);
    if (!destroyed() && m_isTweeningPosY && !IsEdgeCollider2DGround())
        ClearTweenerPosY();
}

void TPlayerEntity::OnFloorLeft(Contact2D contact)
{
    if (IsColliderVaild(contact.collider) && IsFloor(*contact.collider))
        Leave(contact.collider->sceneObject()->id());
}

void TPlayerEntity::Leave(std::int32_t floorId)
{
    RemoveStayingFloor(floorId);
    if (destroyed() || OnFloor())
        return;
    obstructColliderID = 0;
    if (jumpCounter <= 0)
    {
        Actions::ExtraActionMapAdd(this, std::int32_t(TPlayerActionType::KeepOnFloor), GraceTime(), false);
        PullGently();
    }
    const ExtraAction* kept = Actions::GetExtraActionMap(this, TPlayerActionType::KeepOnFloorPoint);
    const Vector3 point = kept && kept->tActionEvent ? kept->tActionEvent->vector3Value : floorPoint;
    Actions::ExtraActionMapAdd(this, TPlayerActionType::KeepOnFloorPoint, -1)->tActionEvent =
        PointRecord(point);
}

void TPlayerEntity::OnFloorOverlapped(Collider2D* other)
{
    if (!IsColliderVaild(other) || !IsFloor(*other) || other->isTrigger())
        return;
    if (m_isTweeningPosY && !IsEdge(other) && !IsEdgeCollider2DGround())
    {
        ClearTweenerPosY();
        SetJumpCount(0);
        fallCounter = 0;
    }
    StandOn(*other->sceneObject());
}

void TPlayerEntity::AddStayingFloor(std::int32_t instanceId)
{
    if (!ExistStayingFloor(instanceId))
    {
        StayingFloors.push_back(instanceId);
        m_lastStayingFloorID = instanceId;
    }
    OnGroundedChange();
}

void TPlayerEntity::RemoveStayingFloor(std::int32_t instanceId)
{
    std::erase(StayingFloors, instanceId);
    OnGroundedChange();
}

bool TPlayerEntity::ExistStayingFloor(std::int32_t instanceId) const
{
    return std::ranges::find(StayingFloors, instanceId) != StayingFloors.end();
}

void TPlayerEntity::OnDestroyBlock(Transform* block)
{
    if (block)
        for (const Ref<SceneObject>& floor : TBlockUtility::GetFloor(*block))
            if (floor) // a listener may have ended it
                RemoveStayingFloor(floor->id());
}

// Floor below the player

bool TPlayerEntity::IsEdgeCollider2DGround() const
{
    return IsEdge(GetCurrentFloorCollider());
}

void TPlayerEntity::CheckCurrentFloorColliderChange()
{
    const Collider2D* floor = GetCurrentFloorCollider();
    const std::int32_t id = floor ? floor->sceneObject()->id() : -1;
    if (id == lastFloorCollider2D)
        return;
    m_lastFloorColliderIsEdge = IsEdge(floor);
    lastFloorCollider2D = id;
    onCurrentFloorColliderChange.Raise(m_lastFloorColliderIsEdge);
}

bool TPlayerEntity::CheckStayingFloor(Vector3& up)
{
    const RaycastHit2D hit = GetCurrentFloorHit();
    if (!hit.collider)
        return false;
    up = {hit.normal, 0};
    lastFloorObject = hit.collider->sceneObject()->id();
    return true;
}

bool TPlayerEntity::CheckStayingFloorAndDistance(float& distance)
{
    distance = -9999;
    const RaycastHit2D hit = GetCurrentFloorHit();
    if (!hit.collider)
        return false;
    m_floorUp = {hit.normal, 0};
    distance = transform()->position().y - hit.point.y;
    return true;
}

// Hanging below a floor

bool TPlayerEntity::DOHang(bool immediately)
{
    const RaycastHit2D floor = GetCurrentFloorHit();
    if (!floor.collider || !capsuleCollider2d)
        return false;
    Velocities::ExtendVelocityMapRemove(this, TEntityDefine::KD_JUMP);
    Actions::ExtraActionMapRemove(this, TPlayerActionType::TweeningPosY);
    if (!capsuleCollider2d) // a listener has ended the player
        return false;

    const float above = capsuleCollider2d->size().y * c_aboveFloor;
    if (immediately)
    {
        SetAsDefaultColliderMask();
        Animator_SetInt(TEntityDefine::ANIME_HASH_JUMP_STATE, 0);
        Animator_SetInt(TEntityDefine::ANIME_HASH_JUMP_INT_VALUE, 0);
        SetJumpCount(0);
        fallCounter = 0;
        m_isTweeningPosY = m_hanging = false;
        UpdateModelFlip();
        const Vector3 at = transform()->position();
        transform()->setPosition({at.x, floor.point.y + above, at.z});
        return true;
    }

    m_hanging = !m_hanging;
    (m_hanging ? fallCounter : jumpCounter) = 0;
    m_isTweeningPosY = true;
    SetAsTranslateColliderMask();
    Actions::ExtraActionMapAdd(this, TPlayerActionType::KeepOnFloor, tweeningPosYDuration + GraceTime());
    ExtraAction* move =
        Actions::ExtraActionMapAdd(this, TPlayerActionType::TweeningPosY, tweeningPosYDuration);
    move->tActionEvent = HeightRecord(floor.point.y + (m_hanging ? -above : above));
    move->onComplete = {this, &TPlayerEntity::EndMove};
    return true;
}

void TPlayerEntity::EndMove()
{
    SetAsDefaultColliderMask();
    m_isTweeningPosY = false;
    UpdateModelFlip();
    PullGently();
    // A floor that it only overlapped on its way never reports that it has been left: it has to touch one by then.
    ClearStayingFloor();
    Actions::ExtraActionMapAdd(this, TPlayerActionType::KeepOnFloor, c_settlingTime);
}

void TPlayerEntity::PullGently()
{
    Velocities::ExtraVelocityMapAdd(this, TEntityDefine::KD_TINYGRAVITY, gravity * GetGravitySign() * 0.1f,
                                    GraceTime());
}

void TPlayerEntity::ClearTweenerPosY()
{
    Actions::ExtraActionMapRemove(this, TPlayerActionType::TweeningPosY);
    if (destroyed())
        return;
    SetAsDefaultColliderMask();
    m_isTweeningPosY = m_hanging = false;
    UpdateModelFlip();
}

bool TPlayerEntity::IsBelowFloor(float side) const
{
    const float height = RaycastHit2DDistance;
    const Vector2 above(side * capsuleCollider2d->size().x / 2, height);
    const Vector2 from = Vector2(transform()->position()) + above;
    return Physics2D::Raycast(from, {0, -1}, height, TBlockUtility::FloorLayer()).collider.get() != nullptr;
}

void TPlayerEntity::CheckHangCorrection()
{
    if (!m_hanging)
        return;
    if (!m_isTweeningPosY && !IsBelowFloor(-1) && !IsBelowFloor(1))
    {
        // The bridge has ended above it: it falls, and does not run on through the air, upside down.
        ClearStayingFloor();
        return ClearTweenerPosY();
    }
    const RaycastHit2D floor = GetCurrentFloorHit();
    if (floor.collider && !floor.collider->isTrigger() && !IsEdge(floor.collider) &&
        floor.point.y > transform()->position().y)
        DOHang();
}

void TPlayerEntity::UpdateModelFlip()
{
    if (spriteRenderer)
        spriteRenderer->flipY = m_hanging;
    if (Transform* model = ModelRoot())
    {
        const Vector3 factor(1, m_hanging ? -1 : 1, 1);
        model->setLocalPosition(modelRoot_localPosition * factor);
        model->setLocalScale(modelRoot_localScale * factor);
    }
}

// Collider

void TPlayerEntity::CheckColliderSpec()
{
    if (!capsuleCollider2d)
        return;
    const bool isDashing = dashCounter > 0;
    const Vector2 offset = (isDashing ? dashColliderOffset : colliderOffet) * GetGravitySign();
    const Vector2 size = isDashing ? dashColliderSize : colliderSize;
    if (capsuleCollider2d->offset() != offset)
        capsuleCollider2d->setOffset(offset);
    if (capsuleCollider2d->size() != size)
        capsuleCollider2d->setSize(size);
}

void TPlayerEntity::SetAsDefaultColliderMask()
{
    if (capsuleCollider2d)
        capsuleCollider2d->setTrigger(false);
    ChangeColliderMask({"Default", "Entity", "Floor"});
}

void TPlayerEntity::SetAsTranslateColliderMask()
{
    if (capsuleCollider2d)
        capsuleCollider2d->setTrigger(true);
    ChangeColliderMask({"Default", "Entity", "Floor"});
}

// Obstacles

bool TPlayerEntity::MeetsWall(float height)
{
    const Vector2 from = Vector2(transform()->position()) + Vector2(capsuleCollider2d->offset().x, height);
    const float length = capsuleCollider2d->size().x;
    const RaycastHit2D hit = Physics2D::Raycast(from, {1, 0}, length, TBlockUtility::FloorLayer());
    ShowRay(from, from + Vector2(length, 0), hit.collider.get() != nullptr);
    if (!hit.collider)
    {
        obstructColliderID = 0;
        return false;
    }
    const std::int32_t id = hit.collider->sceneObject()->id();
    const float angle = glm::length(hit.normal) > 0
                            ? glm::degrees(std::acos(std::clamp(-glm::normalize(hit.normal).x, -1.0f, 1.0f)))
                            : 0;
    if (angle >= c_steepest || !ExistStayingFloor(id))
        return false;
    obstructColliderID = id;
    return true;
}

bool TPlayerEntity::CheckObstructed()
{
    if (!RealOnFloor() || !capsuleCollider2d)
        return false; // the collider goes with the player
    const float half = capsuleCollider2d->size().y / 2, offset = capsuleCollider2d->offset().y;
    return MeetsWall(half + offset) || MeetsWall(-half * 0.6f + offset);
}

// Camera spot

void TPlayerEntity::UpdateCameraSpot()
{
    const TinyGameManager* manager = TinyGameManager::instance;
    if (!manager || !manager->cameraSpot || !capsuleCollider2d)
        return;
    const Vector3 position = transform()->position();
    Vector3 floor = floorPoint; // of the last update
    const ExtraAction* keeping = Actions::GetExtraActionMap(this, TPlayerActionType::KeepOnFloorPoint);
    const Ref<TActionEvent> kept = keeping ? keeping->tActionEvent : nullptr;

    constexpr float c_length = 20;
    const Vector2 from =
        Vector2(position + CameraSpotRayOriginOffset) + Vector2(0, capsuleCollider2d->size().y * 0.5f * 1.2f);
    const RaycastHit2D hit = Physics2D::Raycast(from, {0, -1}, c_length, TBlockUtility::FloorLayer());
    const bool isHit = hit.collider.get() != nullptr;
    if (isHit)
    {
        floorPoint = kept ? kept->vector3Value : Vector3(hit.point, 0);
        lastFloorObject = hit.collider->sceneObject()->id();
        ShowRay(from, hit.point, true);
    }
    else
    {
        if (floorPoint != c_zero && !keeping)
            Actions::ExtraActionMapAdd(this, TPlayerActionType::KeepOnFloorPoint, 1.5f)->tActionEvent =
                PointRecord(floorPoint);
        floorPoint = c_zero;
        ShowRay(from, from - Vector2(0, c_length * 1.1f), false);
    }
    if (kept)
        floor = kept->vector3Value;
    if (floor == c_zero)
        floor.y = position.y;

    float height = floor.y;
    if (position.y < floor.y)
    {
        if (!keeping)
            height = floor.y - (floor.y - position.y) * manager->hangingCameraSpotYFactor;
        else if (isHit)
            height = position.y;
    }
    CameraSpotOffset.y = height;
    manager->cameraSpot->setPosition(CameraSpotOffset);
}
