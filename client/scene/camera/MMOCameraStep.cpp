// A frame of the world camera, but for its turn.

#include "client/core/CurveMotionUlitity.h"
#include "client/core/StringUtils.h"
#include "client/core/XCamera.h"
#include "client/scene/camera/CameraAngle.h"
#include "client/scene/camera/MMOCamera.h"
#include "client/scene/world/LocalPlayer.h"
#include "client/scene/world/WorldGround.h"
#include "engine/objects/Clock.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "engine/rendering/renderers/MeshRenderer.h"

static constexpr float c_withinPlayer = 1; ///< nearer than that the camera would see the figure from within

void MMOCamera::LateUpdate()
{
    if (internalCallUpdate)
        UpdateFunc(static_cast<float>(Clock::deltaTime()), static_cast<float>(Clock::gameTime()));
}

void MMOCamera::UpdateFunc(float deltaTime, float /*time*/)
{
    if (!m_Target || !m_Pivot || !m_CamTransform)
        return ShowPlayer();
    if (m_JoystickMoveMotion)
        UpdateSceneObjShowOrHide(deltaTime);
    if (m_SimulateCurveMotion)
        FollowCurve(deltaTime);
    else
        Follow(deltaTime);
    FindDistance();

    const bool isSwinging = SwingBehindTarget(deltaTime);
    const bool isLooking = LookAtAttackTarget();
    Turn(deltaTime, isSwinging, isLooking);
    Zoom();
    onControllEvent.Raise();

    if (m_FieldOfViewAdjuest && m_camera)
        m_camera->fieldOfView =
            MoveTowards(m_camera->fieldOfView, m_FieldOfViewToAdjuest, m_AdjuestSpeed * deltaTime);
    m_FollowSmooth = m_FollowSmoothAdjust ? MoveTowards(m_FollowSmooth, m_TargetFollowSmooth,
                                                        m_FollowSmoothAdjuestSpeed * deltaTime)
                                          : m_TargetFollowSmooth;
    UpdatePlayerFade();
}

Vector3 MMOCamera::PlaceOf(const Transform& object) const
{
    return m_LocalPosition ? object.localPosition() : object.position();
}

void MMOCamera::Follow(float deltaTime)
{
    constexpr float c_far = 50;
    Vector3 place = PlaceOf(*m_Target);
    const bool jumps = !m_JoystickMoveMotion && !m_isIngnoreDistance &&
                       glm::distance(transform()->position(), m_Target->position()) >= c_far;
    if (m_FollowSmooth != 0 && !jumps)
        place = Lerp(PlaceOf(*transform()), place, m_FollowSmooth * deltaTime);

    float &duration = m_TweenFollowParameter.x, &elapsed = m_TweenFollowParameter.y;
    if (duration > 0)
    {
        elapsed = std::min(elapsed + deltaTime, duration);
        place = m_TweenStartPos + (place - m_TweenStartPos) * m_TweenFollowCurve.Evaluate(elapsed / duration);
    }
    if (duration <= elapsed)
        duration = elapsed = 0;
    if (m_LocalPosition)
        transform()->setLocalPosition(place);
    else
        transform()->setPosition(place);
}

void MMOCamera::FollowCurve(float deltaTime)
{
    if (m_MotionData)
    {
        const float way = m_SimulateCurveTime > 0 ? m_CurveMoveCurrentTime / m_SimulateCurveTime : 1;
        transform()->setLocalPosition(m_DefaultCurvePos +
                                      CurveMotionUlitity::GetMotionPos3DCurve(*m_MotionData, way));
        m_CurveMoveCurrentTime += deltaTime;
        if (m_CurveMoveCurrentTime <= m_SimulateCurveTime)
            return;
    }
    m_SimulateCurveMotion = false;
    m_CurveMoveCurrentTime = 0;
    m_MotionData = nullptr;
}

Transform* MMOCamera::attackTarget() const
{
    return m_AttackTarget && m_AttackTarget->sceneObject()->activeSelf() ? m_AttackTarget.get() : nullptr;
}

void MMOCamera::FindDistance()
{
    constexpr int c_framesBetween = 5;
    constexpr double c_slowFrame = 1.0 / 40;
    constexpr float c_nearOpponent = 5;
    if (!m_WallCollisionEnable)
    {
        m_TargetDist = m_RotateAngles.z;
        return;
    }
    // With few frames the camera would move in jerks, and a hill would stand before it for a second.
    if (Clock::frameCount() % c_framesBetween != 0 && Clock::deltaTime() < c_slowFrame)
        return;
    m_TargetDist = m_RotateAngles.z + m_ZoomAddValue;
    if (const Transform* opponent = attackTarget(); opponent && m_AutoOptimizeAttackTargetView)
    {
        const float beyond = glm::distance(m_Target->position(), opponent->position()) - c_nearOpponent;
        m_TargetDist += std::max(beyond, 0.0f) * m_AutoOptimizeZoomFactor;
    }
    if (m_EnabledAngleZoom && m_RotateAngles.x <= m_XAngleZoomValue)
    {
        if (m_XAngleZoomBeginValue == -1)
            m_XAngleZoomBeginValue = m_TargetDist;
        const float down = m_XAngleZoomValue == 0 ? 0 : Clamp01(1 - m_RotateAngles.x / m_XAngleZoomValue);
        m_TargetDist = m_XAngleZoomBeginValue * (1 - down);
    }

    const Vector3 eye = m_Pivot->position(), back = -m_Pivot->forward();
    std::array<RaycastHit, 3> room;
    const int count = Physics::SphereCastInto(room, eye, m_SphereCastRadius, back, m_TargetDist);
    if (count == 0) // on its way out again it keeps the pace of walls
        return;
    const std::span hits(room.data(), static_cast<std::size_t>(count));
    const Vector3 wantedPlace = eye + back * m_TargetDist;
    std::optional<float> depth;
    for (const RaycastHit& hit : hits)
        if (!depth && IsInTheWay(hit, wantedPlace))
            depth = DepthOf(hit);
    m_WallCollisionSmoothingFlag = depth.has_value();
    m_TargetDist = std::min(m_TargetDist, depth.value_or(m_TargetDist));
}

std::optional<float> MMOCamera::DepthOf(const RaycastHit& wall) const
{
    const float depth = -m_Pivot->InverseTransformPoint(wall.point).z;
    if (depth >= c_withinPlayer)
        return depth;
    // The ball has touched what stands close to the player, which a look from there may well pass by.
    std::array<RaycastHit, 3> ahead;
    const int count = Physics::RaycastInto(ahead, m_Pivot->position(), -m_Pivot->forward(), m_TargetDist);
    for (const RaycastHit& hit : std::span(ahead.data(), static_cast<std::size_t>(count)))
        if (hit.collider == wall.collider)
            return std::max(depth, hit.distance - m_SphereCastRadius);
    return std::nullopt;
}

bool MMOCamera::IsInTheWay(const RaycastHit& hit, Vector3 wantedPlace) const
{
    const Collider& collider = *hit.collider;
    if (collider.isTrigger() || collider.attachedRigidBody() || collider.tag() == m_IgnoreTag)
        return false;
    // Marked ones count wherever they are touched, all others only when the camera would stand in them.
    return (XBaseUtility::EndsWithEx(collider.name(), "_cameraHitSign") && hit.distance != 0) ||
           collider.bounds().Contains(wantedPlace);
}

void MMOCamera::Zoom()
{
    float least = m_ZoomRangeMin, seconds = m_ZoomTime;
    if (m_WallCollisionSmoothingFlag)
    {
        least = -INFINITY;
        seconds = m_CurrentDist > m_TargetDist ? m_WallCollisionTime : m_WallCollisionReturnTime;
    }
    m_CurrentDist = SmoothDamp(m_CurrentDist, m_TargetDist, currentVelocity, seconds,
                               static_cast<float>(Clock::deltaTime()));
    m_CurrentDist = Limited(m_CurrentDist, least, m_ZoomRangeMax + std::max(m_ZoomAddValue, 0.0f));
    if (m_WallCollisionEnable)
        m_CurrentDist = std::min(m_CurrentDist, DistanceAboveGround());
    if (MoveCamera)
        m_CamTransform->setLocalPosition({0, 0, -m_CurrentDist});
}

/// The camera follows walls little by little. When its target lands before a hill, it would see the world from below
/// meanwhile.
float MMOCamera::DistanceAboveGround() const
{
    constexpr float c_clearance = 0.3f, c_longest = 1;
    constexpr float c_smallLand = 4; ///< half the width of the largest boulder
    const Vector3 from = m_Pivot->position(), back = -m_Pivot->forward();
    float distance = INFINITY;
    std::array<RaycastHit, 8> hits;
    const int count = Physics::RaycastInto(hits, from, back, m_CurrentDist + c_longest, WorldGround::floor());
    for (const RaycastHit& hit : std::span(hits).first(static_cast<std::size_t>(count)))
    {
        const Bounds land = hit.collider->bounds();
        if (std::max(land.extents.x, land.extents.z) < c_smallLand &&
            !land.Contains({from.x, land.center.y, from.z}))
            continue; // a boulder or a step that the target is not on passes by
        const float slant = std::abs(glm::dot(back, hit.normal));
        const float gap = std::min(c_clearance / std::max(slant, 1e-3f), c_longest);
        distance = std::min(distance, std::max(hit.distance - gap, 0.0f));
    }
    return distance;
}

std::optional<Vector3> MMOCamera::PlaceOfCamera(const Transform& object) const
{
    if (!enabled() || !m_Target || !MoveCamera || m_CamTransform != &object)
        return std::nullopt;
    return Vector3(0, 0, -m_CurrentDist);
}

void MMOCamera::UpdatePlayerFade()
{
    LocalPlayer* player = LocalPlayer::current;
    const bool isFollowed = player && m_Target && m_Target == player->transform();
    if (isFollowed && !player->skinInitialized())
        return;
    const bool isHidden = isFollowed && s_hidesPlayer == this && m_hiddenPlayer == player;
    if (!isFollowed || (isHidden ? m_CurrentDist > c_withinPlayer : m_CurrentDist >= c_withinPlayer))
        return ShowPlayer();
    if (isHidden)
        return;
    s_hidesPlayer = this;
    m_hiddenPlayer = player;
    player->ShowAvatar(false);
}

void MMOCamera::ShowPlayer()
{
    LocalPlayer* player = std::exchange(m_hiddenPlayer, nullptr);
    if (s_hidesPlayer != this) // another rig decides by now
        return;
    s_hidesPlayer = nullptr;
    if (player)
        player->ShowAvatar(true);
}

void MMOCamera::OnDisable()
{
    ShowPlayer();
}

void MMOCamera::UpdateSceneObjShowOrHide(float deltaTime)
{
    constexpr float c_secondsBetween = 0.5f;
    checkHideTime += deltaTime;
    if (checkHideTime < c_secondsBetween)
        return;
    checkHideTime = 0;
    HideWhatIsBetween();
}

void MMOCamera::HideWhatIsBetween()
{
    const Camera* eye = XCamera::mainCamera();
    if (checkHideGos.empty() || !eye || !m_Pivot)
        return;
    const Vector3 from = eye->transform()->position();
    const std::vector<RaycastHit> hits = Physics::BoxCastAll(
        from, m_CheckCollideScale, m_Pivot->position() - from, c_identity, m_CheckCollideDistance);
    // Those of one name share their renderers, so that one of them in between is enough.
    auto isBetween = [&](const std::string& name)
    {
        return std::any_of(hits.begin(), hits.end(),
                           [&](const RaycastHit& hit)
                           {
                               const Transform* parent = hit.transform()->parent();
                               return parent && parent->name() == name &&
                                      std::find(checkHideGos.begin(), checkHideGos.end(),
                                                parent->sceneObject()) != checkHideGos.end();
                           });
    };
    for (const Ref<SceneObject>& go : checkHideGos)
    {
        auto found = go ? checkMeshDic.find(go->name()) : checkMeshDic.end();
        if (found == checkMeshDic.end())
            continue;
        const bool isShown = !isBetween(go->name());
        for (const Ref<MeshRenderer>& renderer : found->second)
            if (renderer)
                renderer->setEnabled(isShown);
    }
}
