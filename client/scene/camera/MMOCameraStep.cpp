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

static constexpr float c_turnAtOnce = 90;       ///< degrees a second
static constexpr float c_leastClearance = 0.3f; ///< over ground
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
    PlaceCamera(deltaTime);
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

    const Vector3 eye = m_Pivot->position(), back = Back(m_GroundRaise);
    std::array<RaycastHit, 3> room; // ground, which is avoided in each frame, takes none of it
    const int count =
        Physics::SphereCastInto(room, eye, m_SphereCastRadius, back, m_TargetDist, ~WorldGround::floor());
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
    const Vector3 eye = m_Pivot->position(), back = Back(m_GroundRaise);
    const float depth = glm::dot(wall.point - eye, back);
    if (depth >= c_withinPlayer)
        return depth;
    // The ball has touched what stands close to the player, which a look from there may well pass by.
    std::array<RaycastHit, 3> ahead;
    const int count = Physics::RaycastInto(ahead, eye, back, m_TargetDist, ~WorldGround::floor());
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
    // The least distance limits where it goes and not where it is, so that it leaves a wall by and by.
    float target = std::max(m_TargetDist, m_ZoomRangeMin), seconds = m_ZoomTime;
    if (m_WallCollisionSmoothingFlag)
    {
        target = m_TargetDist;
        seconds = m_CurrentDist > m_TargetDist ? m_WallCollisionTime : m_WallCollisionReturnTime;
    }
    if (m_GroundRoom < target)
    {
        target = m_GroundRoom;
        seconds = m_WallCollisionReturnTime;
    }
    m_CurrentDist =
        SmoothDamp(m_CurrentDist, target, currentVelocity, seconds, static_cast<float>(Clock::deltaTime()));
    m_CurrentDist = std::fmin(m_CurrentDist, m_ZoomRangeMax + std::max(m_ZoomAddValue, 0.0f));
}

/// Direction from the pivot to the camera, as the pivot sees it.
static Vector3 Raised(float degrees)
{
    const float angle = glm::radians(degrees);
    return {0, std::sin(angle), -std::cos(angle)};
}

void MMOCamera::PlaceCamera(float deltaTime)
{
    const float before = m_GroundRaise;
    const bool isNearGround = AvoidGround(deltaTime);
    const float maxRaise = before + c_turnAtOnce * deltaTime, lastDist = m_CurrentDist;
    Zoom();
    if (!MoveCamera)
    {
        m_GroundRaise = before; // what the camera still has
        return;
    }
    if (isNearGround)
        StayAboveGround(maxRaise);
    if (m_WallCollisionEnable)
        KeepInSight(lastDist, maxRaise);
    m_CamTransform->setLocalPosition(Raised(m_GroundRaise) * m_CurrentDist);
    if (m_GroundRaise != before)
        m_CamTransform->setLocalRotation(FromEuler(m_GroundRaise, 0, 0));
}

// Ground. On a slope, the distance to it along the view changes by metres with each step, but its height hardly does.
// So the camera rises, but where it would see little else than the ground then, it comes nearer.

Vector3 MMOCamera::Back(float raise) const
{
    return m_Pivot->rotation() * Raised(raise);
}

float MMOCamera::RoomBeforeGround(float raise, float length, float clearance) const
{
    RaycastHit ground;
    const Vector3 eye = m_Pivot->position();
    if (eye.y - m_Target->position().y < 2 * clearance &&
        Physics::Raycast(eye, -c_up, ground, 2 * clearance, WorldGround::floor()))
        clearance = ground.distance / 2; // a low pivot looks from above the ground, too
    const Vector3 from = eye - c_up * clearance;
    if (!Physics::Raycast(from, Back(raise), ground, length + clearance, WorldGround::floor()))
        return length;
    return std::max(std::min(ground.distance - clearance, length), 0.0f);
}

/// The least number of degrees, from the first one on, that a test lets pass.
template <class F>
static std::optional<float> LeastRaise(float from, float most, F&& isRefused)
{
    constexpr float c_step = 5, c_exact = 0.1f;
    float low = from, high = from;
    while (isRefused(high))
    {
        if (!(high < most))
            return std::nullopt;
        low = std::exchange(high, std::min(high + c_step, most));
    }
    while (high - low > c_exact)
    {
        const float middle = (low + high) / 2;
        (isRefused(middle) ? low : high) = middle;
    }
    return high;
}

float MMOCamera::MaxRaise() const
{
    constexpr float c_steepest = 60, c_lookingUp = 10;
    // Who looks up wants to see the sky, and has the camera come nearer.
    const float pitch = DeltaAngle(0, m_Pivot->localEulerAngles().x);
    return std::max(std::min(m_ZoomRotateXMax, c_steepest) - pitch, 0.0f) * Clamp01(1 + pitch / c_lookingUp);
}

bool MMOCamera::AvoidGround(float deltaTime)
{
    constexpr float c_clearance = 0.6f, c_nearest = 1.5f;
    constexpr float c_tooSteep = 55;                // degrees of rising; as bad as a distance of 1
    constexpr float c_rising = 4, c_sinking = 1.5f; // share of the way a second
    m_GroundRoom = INFINITY;
    if (!m_WallCollisionEnable)
    {
        m_GroundRaise = 0;
        return false;
    }
    const bool isCut = std::exchange(m_isCut, false);
    const float wanted = std::max(m_TargetDist, m_CurrentDist);
    if (m_GroundRaise == 0 && RoomBeforeGround(0, wanted, c_clearance) == wanted)
        return false;
    float to = 0, room = 0, least = INFINITY;
    const float most = MaxRaise();
    LeastRaise(0, most, // or what is better than that
               [&](float raise)
               {
                   const float here = RoomBeforeGround(raise, wanted, c_clearance);
                   if (const float cost = 1 / here + std::pow(raise / c_tooSteep, 3.0f); cost < least)
                   {
                       least = cost;
                       to = raise;
                       room = here;
                   }
                   return here < wanted;
               });
    const float next = Lerp(m_GroundRaise, to, deltaTime * (to > m_GroundRaise ? c_rising : c_sinking));
    m_GroundRaise = isCut ? to : std::min({next, m_GroundRaise + c_turnAtOnce * deltaTime, most});
    if (m_GroundRaise < 0.01f)
        m_GroundRaise = 0;
    if (room < wanted)
        m_GroundRoom = std::max(RoomBeforeGround(m_GroundRaise, wanted, c_clearance), c_nearest);
    return true;
}

bool MMOCamera::IsBelowGround(float raise) const
{
    const Vector3 place = m_Pivot->position() + Back(raise) * m_CurrentDist;
    return RoomBeforeGround(raise, m_CurrentDist, c_leastClearance) < m_CurrentDist &&
           WorldGround::Below(place + c_up * m_CurrentDist, m_CurrentDist + c_leastClearance);
}

void MMOCamera::StayAboveGround(float maxRaise)
{
    // A hillside asks for a little more with each step. Before a cliff the camera comes nearer, or it would leap up.
    const float most = std::max(m_GroundRaise, std::min(maxRaise, MaxRaise()));
    if (const std::optional<float> above =
            LeastRaise(m_GroundRaise, most, [this](float raise) { return IsBelowGround(raise); }))
        m_GroundRaise = *above;
    else
    {
        m_CurrentDist = RoomBeforeGround(m_GroundRaise, m_CurrentDist, c_leastClearance);
        currentVelocity = 0; // else it would go on through its target
    }
}

void MMOCamera::KeepInSight(float lastDist, float maxRaise)
{
    RaycastHit floor;
    if (!Physics::Raycast(m_Pivot->position(), Back(m_GroundRaise), floor, m_CurrentDist + c_leastClearance,
                          WorldGround::floor()))
        return;
    // What comes in between and is no ceiling, such as a boulder: it rises over that, and does not leap to its target.
    const auto isHidden = [this](float raise)
    { return RoomBeforeGround(raise, m_CurrentDist, 0) < m_CurrentDist; };
    if (floor.distance < lastDist)
        if (const std::optional<float> over = LeastRaise(m_GroundRaise, MaxRaise(), isHidden))
        {
            m_GroundRaise = std::max(m_GroundRaise, std::min(*over, maxRaise));
            return;
        }
    const float room = std::max(floor.distance - c_leastClearance, floor.distance / 2);
    m_GroundRoom = m_CurrentDist = std::min(m_CurrentDist, room);
    currentVelocity = 0;
}

std::optional<Vector3> MMOCamera::PlaceOfCamera(const Transform& object) const
{
    if (!enabled() || !m_Target || !MoveCamera || m_CamTransform != &object)
        return std::nullopt;
    return Raised(m_GroundRaise) * m_CurrentDist;
}

void MMOCamera::UpdatePlayerFade()
{
    LocalPlayer* player = LocalPlayer::current;
    const bool isFollowed = player && m_Target && m_Target == player->transform();
    if (isFollowed && !player->skinInitialized())
        return;
    const bool isHidden = isFollowed && s_hidesPlayer == this && m_hiddenPlayer == player;
    // A script that has the camera keeps it where it is, however near walls and zoom would bring it.
    const float distance =
        MoveCamera || !m_CamTransform ? m_CurrentDist : glm::length(m_CamTransform->localPosition());
    if (!isFollowed || (isHidden ? distance > c_withinPlayer : distance >= c_withinPlayer))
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
