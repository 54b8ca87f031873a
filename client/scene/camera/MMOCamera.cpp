#include "client/scene/camera/MMOCamera.h"

#include "client/core/CurveMotionUlitity.h"
#include "client/core/LateOrder.h"
#include "client/core/VirtualInputManager.h"
#include "client/core/XCamera.h"
#include "client/core/XLogger.h"
#include "client/scene/camera/CameraAngle.h"
#include "client/scene/world/LocalPlayer.h"
#include "client/scene/world/WorldGround.h"
#include "engine/device/Input.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/physics/MeshCollider.h"
#include "engine/rendering/renderers/MeshRenderer.h"
#include "engine/tweening/Tweens.h"

REGISTER_ENUM(MMOCamera::Control)
{
    c.Value("Horizontal", MMOCamera::Control::Horizontal);
    c.Value("Vertical", MMOCamera::Control::Vertical);
    c.Value("Zoom", MMOCamera::Control::Zoom);
}

REGISTER(MMOCamera, Component)
{
    using T = MMOCamera;
    c.ExecutionOrder(LateOrder::c_cameraRig);

    c.Operation<&T::CreateCamera>("CreateCamera");
    c.Operation<&T::OnCreate>("OnCreate");
    c.Operation<&T::UpdateFunc>("UpdateFunc");
    c.Operation<&T::UpdatePlayerFade>("UpdatePlayerFade");
    c.Field<&T::internalCallUpdate>("internalCallUpdate");
    c.Callback<&T::onControllEvent>("onControllEvent");
    c.Field<&T::testValue>("testValue");

    c.Field<&T::m_Target>("m_Target", "Target");
    c.Field<&T::m_FollowSmooth>("m_FollowSmooth", "FollowSmooth");
    c.Field<&T::m_TargetFollowSmooth>("m_TargetFollowSmooth", "TargetFollowSmooth");
    c.Field<&T::m_FollowSmoothAdjust>("m_FollowSmoothAdjust", "FollowSmoothAdjust");
    c.Field<&T::m_FollowSmoothAdjuestSpeed>("m_FollowSmoothAdjuestSpeed", "FollowSmoothAdjuestSpeed");
    c.Field<&T::m_LocalPosition>("m_LocalPosition", "LocalPosition");
    c.Field<&T::m_isIngnoreDistance>("m_isIngnoreDistance", "IsIgnoreDistance");
    c.Field<&T::m_TweenFollowCurve>("m_TweenFollowCurve", Marks::Content);
    c.Operation<&T::SetFollowSmooth>("SetFollowSmooth");
    c.Operation<Overload<float>(&T::SetTweenFollow)>("SetTweenFollow");
    c.Operation<Overload<float, Curve>(&T::SetTweenFollow)>("SetTweenFollow");

    c.Field<&T::m_ControlType>("m_ControlType", "ControlType");
    c.Field<&T::m_RotateAngles>("m_RotateAngles", "RotateAngles");
    c.Field<&T::m_ZoomRangeMin>("m_ZoomRangeMin", "ZoomRangeMin");
    c.Field<&T::m_ZoomRangeMax>("m_ZoomRangeMax", "ZoomRangeMax");
    c.Field<&T::m_ZoomRotateXMin>("m_ZoomRotateXMin", "ZoomRotateXMin");
    c.Field<&T::m_ZoomRotateXMax>("m_ZoomRotateXMax", "ZoomRotateXMax");
    c.Field<&T::m_ZoomRotateYMin>("m_ZoomRotateYMin", "ZoomRotateYMin");
    c.Field<&T::m_ZoomRotateYMax>("m_ZoomRotateYMax", "ZoomRotateYMax");
    c.Field<&T::m_ZoomAddValue>("m_ZoomAddValue", "ZoomAddValue");
    c.Field<&T::m_ZoomTime>("m_ZoomTime", "ZoomTime");
    c.Property<&T::currentDist>("currentDist");
    c.Operation<Overload<float, float, float>(&T::SimpleControll)>("SimpleControll");
    c.Operation<Overload<Vector3>(&T::SimpleControll)>("SimpleControll");
    c.Operation<&T::SimpleControllZ>("SimpleControllZ");
    c.Operation<&T::SetControllValues>("SetControllValues");
    c.Operation<&T::SetControllValuesImmediately>("SetControllValuesImmediately");
    c.Operation<&T::getMMOCameraPos>("getMMOCameraPos");
    c.Operation<&T::getMMOCameraRotate>("getMMOCameraRotate");

    c.Field<&T::m_TurnSmoothing>("m_TurnSmoothing", "TurnSmoothing");
    c.Field<&T::m_isUniformVelocity>("m_isUniformVelocity", Marks::Content);
    c.Property<&T::IsUniformVelocity, &T::setIsUniformVelocity>("IsUniformVelocity");
    c.Field<&T::progress>("progress", Marks::ReadWrite);
    c.Field<&T::xProgress>("xProgress", Marks::ReadWrite);
    c.Operation<&T::TweenTurnSmoothing>("TweenTurnSmoothing");
    c.Operation<&T::resetTurnSmoothing>("resetTurnSmoothing");

    c.Field<&T::m_TailFollow>("m_TailFollow", "TailFollow");
    c.Field<&T::m_DelayTime>("m_DelayTime", "DelayTime");
    c.Field<&T::m_TailFollowAnglesOffest>("m_TailFollowAnglesOffest", "TailFollowAnglesOffest");
    c.Field<&T::m_TailFollowAnglesOffestTwo>("m_TailFollowAnglesOffestTwo", "TailFollowAnglesOffestTwo");
    c.Field<&T::m_TailFollowAnglesBack>("m_TailFollowAnglesBack", "TailFollowAnglesBack");
    c.Field<&T::m_TailFollowAnglesBackTwo>("m_TailFollowAnglesBackTwo", "TailFollowAnglesBackTwo");
    c.Field<&T::m_TailFollowRotateSpeed>("m_TailFollowRotateSpeed", "TailFollowRotateSpeed");
    c.Field<&T::m_TailFollowRotateSpeedEx>("m_TailFollowRotateSpeedEx", "TailFollowRotateSpeedEx");
    c.Field<&T::m_TailFollowSpeed>("m_TailFollowSpeed", "TailFollowSpeed");
    c.Field<&T::m_TailFollowEnabledDistance>("m_TailFollowEnabledDistance", "TailFollowEnabledDistance");
    c.Field<&T::tempAnglesOffset>("tempAnglesOffset", Marks::ReadWrite);
    c.Operation<&T::ResetTailingParam>("ResetTailingParam");

    c.Field<&T::m_AttackTarget>("m_AttackTarget", "AttackTarget");
    c.Field<&T::m_AutoLookAttackTarget>("m_AutoLookAttackTarget", "AutoLookAttackTarget");
    c.Field<&T::m_AttackToTargetDis>("m_AttackToTargetDis", "AttackToTargetDis");
    c.Field<&T::m_AttackToTargetSpeed>("m_AttackToTargetSpeed", "AttackToTargetSpeed");
    c.Field<&T::m_AutoOptimizeAttackTargetView>("m_AutoOptimizeAttackTargetView",
                                                "AutoOptimizeAttackTargetView");
    c.Field<&T::m_AutoOptimizeAttackTargetPosition>("m_AutoOptimizeAttackTargetPosition",
                                                    "AutoOptimizeAttackTargetPosition");
    c.Field<&T::m_AutoOptimizeZoomFactor>("m_AutoOptimizeZoomFactor", "AutoOptimizeZoomFactor");

    c.Field<&T::m_WallCollisionEnable>("m_WallCollisionEnable", "WallCollisionEnable");
    c.Field<&T::m_SphereCastRadius>("m_SphereCastRadius", "SphereCastRadius");
    c.Field<&T::m_WallCollisionTime>("m_WallCollisionTime", "WallCollisionTime");
    c.Field<&T::m_WallCollisionReturnTime>("m_WallCollisionReturnTime", "WallCollisionReturnTime");
    c.Field<&T::m_IgnoreTag>("m_IgnoreTag", Marks::Content);
    c.Field<&T::m_CheckCollideDistance>("m_CheckCollideDistance", "CheckCollideDistance");
    c.Field<&T::m_CheckCollideScale>("m_CheckCollideScale", Marks::Content);
    c.WriteOnly<&T::setCheckCollideScale>("CheckCollideScale");
    c.Operation<&T::SetHideGo>("SetHideGo");
    c.Operation<&T::ClearHideGos>("ClearHideGos");
    c.Operation<&T::UpdateSceneObjShowOrHide>("UpdateSceneObjShowOrHide");

    c.Property<&T::Pivot>("Pivot");
    c.Property<&T::mcamera>("mcamera");
    c.Field<&T::MoveCamera>("MoveCamera");
    c.Field<&T::m_EnabledAngleZoom>("m_EnabledAngleZoom", "EnabledAngleZoom");
    c.Field<&T::m_XAngleZoomValue>("m_XAngleZoomValue", "XAngleZoomValue");
    c.Field<&T::m_FieldOfViewAdjuest>("m_FieldOfViewAdjuest", "fieldOfViewAdjuest");
    c.Field<&T::m_FieldOfViewToAdjuest>("m_FieldOfViewToAdjuest", "fieldOfViewToAdjuest");
    c.Field<&T::m_AdjuestSpeed>("m_AdjuestSpeed", "adjuestSpeed");
    c.Operation<&T::ControllFieldOfView>("ControllFieldOfView");
    c.Operation<&T::SetPivot>("SetPivot");

    c.Field<&T::m_SimulateCurveMotion>("m_SimulateCurveMotion", "simulateCurveMotion");
    c.Field<&T::m_SimulateCurveId>("m_SimulateCurveId", "simulateCurveId");
    c.Field<&T::m_SimulateCurveTime>("m_SimulateCurveTime", "simulateCurveTime");
    c.Operation<&T::StartCurveMove>("StartCurveMove");

    c.Field<&T::m_JoystickMoveMotion>("m_JoystickMoveMotion", "joystickMoveMotion");
    c.Field<&T::m_JoystickMoveSpeed>("m_JoystickMoveSpeed", "JoystickMoveSpeed");
    c.Property<&T::JoystickFollowTarget>("JoystickFollowTarget");
    c.Operation<&T::StartJoystickMove>("StartJoystickMove");
    c.Operation<&T::UpdateJoystickMove>("UpdateJoystickMove");
    c.Operation<&T::StopJoystickMove>("StopJoystickMove");
    c.Operation<&T::ConverstDirectionZ>("ConverstDirectionZ");
}

MMOCamera* MMOCamera::CreateCamera()
{
    SceneObject* root = SceneObject::Make("MMOCamera");
    SceneObject* pivot = SceneObject::Make("Pivot", root->transform());
    pivot->transform()->setLocalPosition({0, 1.45f, 0});
    SceneObject* camera = SceneObject::Make("Camera", pivot->transform());
    camera->tag = "MainCamera";
    camera->AddComponent<Camera>();
    return root->AddComponent<MMOCamera>();
}

void MMOCamera::OnCreate()
{
    m_Pivot = transform()->Find("Pivot");
    m_CamTransform = transform()->Find("Pivot/Camera");
    m_camera = m_CamTransform ? m_CamTransform->sceneObject()->GetComponentInChildren<Camera>(true) : nullptr;
    m_OriginalDist = m_CurrentDist = m_TargetDist = m_RotateAngles.z;
}

bool MMOCamera::Allows(Control control) const
{
    return (static_cast<int>(m_ControlType) & static_cast<int>(control)) != 0;
}

void MMOCamera::SimpleControll(float x, float y, float z)
{
    if (y != 0 && Allows(Control::Vertical))
    {
        // Below the horizon the angle reads as nearly 360, which would count as looking down.
        if (m_IsAutoOptimizeAttackViewing && m_Pivot)
            m_RotateAngles.x = DeltaAngle(0, m_Pivot->eulerAngles().x);
        m_RotateAngles.x = LimitedAngle(m_RotateAngles.x + y, m_ZoomRotateXMin, m_ZoomRotateXMax);
    }
    if (x != 0 && Allows(Control::Horizontal))
        m_RotateAngles.y = LimitedAngle(m_RotateAngles.y + x, m_ZoomRotateYMin, m_ZoomRotateYMax);
    SimpleControllZ(z);
}

void MMOCamera::SimpleControllZ(float z)
{
    if (z != 0 && Allows(Control::Zoom))
    {
        // Held in by a wall or by ground, it goes on from there. Else the present target may be some frames behind.
        const float held = m_WallCollisionSmoothingFlag ? std::min(m_TargetDist, m_GroundRoom) : m_GroundRoom;
        const float from = std::min(m_OriginalDist, held);
        m_WallCollisionSmoothingFlag = false;
        m_OriginalDist = m_RotateAngles.z = Limited(from + z, m_ZoomRangeMin, m_ZoomRangeMax);
    }
    turnSmoothing = true;
}

void MMOCamera::SetControllValues(float yaw, float pitch, float distance)
{
    m_RotateAngles = {LimitedAngle(pitch, m_ZoomRotateXMin, m_ZoomRotateXMax),
                      LimitedAngle(yaw, m_ZoomRotateYMin, m_ZoomRotateYMax),
                      Limited(distance, m_ZoomRangeMin, m_ZoomRangeMax)};
    m_OriginalDist = m_RotateAngles.z;
    // A wall holds the camera until the next look for walls.
    m_TargetDist = m_WallCollisionSmoothingFlag ? std::min(m_TargetDist, m_OriginalDist) : m_OriginalDist;
}

void MMOCamera::SetControllValuesImmediately(float pitch, float yaw, float distance)
{
    SetControllValues(yaw, pitch, distance);
    if (!m_Pivot || !m_CamTransform)
        return;
    // A script that sets it in each frame turns it by and by.
    if (std::exchange(m_CutFrame, Clock::frameCount()) < Clock::frameCount() - 1)
    {
        m_isCut = true;
        m_GroundRaise = 0;
        m_CamTransform->setLocalRotation(c_identity);
    }
    m_CamTransform->setLocalPosition({0, 0, -m_RotateAngles.z});
    transform()->setLocalEulerAngles({0, m_RotateAngles.y, 0});
    m_Pivot->setLocalEulerAngles({m_RotateAngles.x, 0, 0});
}

Vector3 MMOCamera::getMMOCameraRotate() const
{
    return {m_Pivot ? m_Pivot->localEulerAngles().x : 0, transform()->localEulerAngles().y, 0};
}

void MMOCamera::SetPivot(float x, float y, float z, bool isTween, float during)
{
    if (!m_Pivot)
        return XLogger::ERROR("Camera Pivot is null");
    Tweens::Kill(m_Pivot, TweenedProperty::Position);
    if (!isTween)
        return m_Pivot->setLocalPosition({x, y, z});
    Tweens::LocalPosition(*m_Pivot, {x, y, z}, during);
}

void MMOCamera::SetTweenFollow(float time)
{
    m_TweenStartPos = PlaceOf(*transform());
    m_TweenFollowParameter.x = time;
    // A script that requests it in each frame would never see it arrive.
    if (std::exchange(m_TweenFollowFrame, Clock::frameCount()) < Clock::frameCount() - 1)
        m_TweenFollowParameter.y = 0;
}

void MMOCamera::SetTweenFollow(float time, Curve curve)
{
    SetTweenFollow(time);
    if (curve.length() > 0)
        m_TweenFollowCurve = std::move(curve);
}

void MMOCamera::SetFollowSmooth(float targetSmooth, float smoothSpeed, bool isLerp)
{
    m_TargetFollowSmooth = targetSmooth;
    m_FollowSmoothAdjuestSpeed = smoothSpeed;
    m_FollowSmoothAdjust = isLerp;
}

void MMOCamera::ControllFieldOfView(float fieldOfView, float speed, bool isLerp)
{
    m_FieldOfViewToAdjuest = fieldOfView;
    m_AdjuestSpeed = speed;
    m_FieldOfViewAdjuest = isLerp;
}

void MMOCamera::setIsUniformVelocity(bool isUniform)
{
    m_isUniformVelocity = isUniform;
    lastUniformVelocityQuaternion.reset();
    lastUniformVelocityXQuaternion.reset();
    progress = xProgress = 0;
}

void MMOCamera::TweenTurnSmoothing(float endValue, float time)
{
    // What one tween has made of it is not what the next one should leave behind.
    if (tween)
        tween->Kill();
    else
        temp_TurnSmoothing = m_TurnSmoothing;
    tween = Tweens::Number(
        this, [this] { return m_TurnSmoothing; },
        [this](double smoothing) { m_TurnSmoothing = static_cast<float>(smoothing); }, endValue, time);
}

void MMOCamera::resetTurnSmoothing()
{
    if (!tween)
        return;
    tween->Kill();
    tween = nullptr;
    m_TurnSmoothing = temp_TurnSmoothing;
}

void MMOCamera::ResetTailingParam()
{
    isResetingTailing = false;
    delayTimer = tempAnglesOffset = 0;
}

void MMOCamera::StartCurveMove(int curveId, float moveTime)
{
    m_SimulateCurveId = curveId;
    m_SimulateCurveTime = moveTime;
    m_SimulateCurveMotion = true;
    m_CurveMoveCurrentTime = 0; // a flight may have been skipped
    m_TweenFollowParameter = {0, 0};
    m_DefaultCurvePos = transform()->localPosition();
    m_MotionData = CurveMotionUlitity::GetSportData(curveId);
}

void MMOCamera::StartJoystickMove(Transform* parent)
{
    const LocalPlayer* player = LocalPlayer::current;
    if (!player)
        return;
    if (!m_JoystickFollowTarget)
        m_JoystickFollowTarget = SceneObject::Make("joystickFollowTarget", parent)->transform();
    m_JoystickFollowTarget->sceneObject()->SetActive(true);
    m_JoystickFollowTarget->setLocalPosition(player->position());
    m_Target = m_JoystickFollowTarget;
    checkHideGos.clear();
}

/// The way in the world that a stick means, as the main camera looks.
static Vector3 DirectionOf(Vector2 stick, bool isOnGround)
{
    const Transform* eye = XCamera::mainCameraTransform();
    if (!eye)
        return c_zero;
    if (glm::length(stick) > 1)
        stick = Normalized(stick);
    const Vector3 forward = eye->forward();
    return eye->right() * stick.x +
           (isOnGround ? Normalized(Vector3(forward.x, 0, forward.z)) : forward) * stick.y;
}

Vector3 MMOCamera::ConverstDirectionZ(float h, float v, float z) const
{
    return DirectionOf({h, v}, false) + c_up * z;
}

void MMOCamera::UpdateJoystickMove(float deltaTime)
{
    auto axis = [](const char* name)
    {
        const float stick = VirtualInputManager::GetAxis(name), keys = Input::GetAxis(name);
        return stick != 0 ? stick : static_cast<float>((keys > 0) - (keys < 0));
    };
    const LocalPlayer* player = LocalPlayer::current;
    if (player && m_JoystickFollowTarget)
    {
        const Vector3 way = DirectionOf({axis("Horizontal"), axis("Vertical")}, true);
        const Vector3 place = m_JoystickFollowTarget->localPosition() + way * m_JoystickMoveSpeed * deltaTime;
        if (const WorldGround::Look look = WorldGround::LookFrom(place, 5);
            WorldGround::BoxBelow(look.from, 1, look.length))
            m_JoystickFollowTarget->setLocalPosition(place);
    }
    if (m_Target)
        Follow(deltaTime);
}

void MMOCamera::StopJoystickMove()
{
    const LocalPlayer* player = LocalPlayer::current;
    if (!player)
        return;
    m_Target = player->transform();
    if (m_JoystickFollowTarget)
        m_JoystickFollowTarget->sceneObject()->SetActive(false);
    ClearHideGos();
}

void MMOCamera::SetHideGo(SceneObject* go)
{
    if (!go || std::find(checkHideGos.begin(), checkHideGos.end(), go) != checkHideGos.end())
        return;
    checkHideGos.emplace_back(go);
    auto [entry, isNew] = checkMeshDic.try_emplace(go->name());
    if (!isNew)
        return;
    go->ForEachInChildren<MeshRenderer>(false,
                                        [&renderers = entry->second](MeshRenderer& renderer)
                                        {
                                            if (!renderer.GetComponent<MeshCollider>())
                                                renderers.emplace_back(&renderer);
                                        });
}

void MMOCamera::ClearHideGos()
{
    for (const auto& [name, renderers] : checkMeshDic)
        for (const Ref<MeshRenderer>& renderer : renderers)
            if (renderer)
                renderer->setEnabled(true);
    checkMeshDic.clear();
    checkHideGos.clear();
}
