/*
 * Each late frame puts the rig's parent on the followed target, then eases turn, tilt and distance
 * towards m_RotateAngles. Dragging, pinching and SimpleControll write those wanted values, while
 * cameraTarget overwrites them as long as isFollow is set. A touch clears isFollow and notes the
 * time in curTime, and LateUpdate sets it again after rate seconds. OnCreate has to come first,
 * since it finds the transforms that are moved.
 */
#include "client/story/stage/XSCameraFollow.h"

#include "client/core/XSInterface.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/ui/PointerEvent.h"

REGISTER(XSCameraFollow, Component)
{
    using F = XSCameraFollow;
    c.Field<&F::canvas>("canvas");
    c.Field<&F::cameraTarget>("cameraTarget");
    c.Field<&F::m_Target>("m_Target");
    c.Field<&F::m_RotateAngles>("m_RotateAngles");
    c.Field<&F::isFollow>("isFollow");
    c.Field<&F::m_TailFollowRotateSpeed>("m_TailFollowRotateSpeed");
    c.Field<&F::m_TurnSmoothing>("m_TurnSmoothing");
    c.Field<&F::m_ZoomRotateXMin>("m_ZoomRotateXMin");
    c.Field<&F::m_ZoomRotateXMax>("m_ZoomRotateXMax");
    c.Field<&F::m_ZoomRotateYMin>("m_ZoomRotateYMin");
    c.Field<&F::m_ZoomRotateYMax>("m_ZoomRotateYMax");
    c.Field<&F::m_ZoomRangeMin>("m_ZoomRangeMin");
    c.Field<&F::m_ZoomRangeMax>("m_ZoomRangeMax");
    c.Field<&F::m_ZoomTime>("m_ZoomTime");
    c.Field<&F::rate>("rate");
    c.Field<&F::start>("start");
    c.Unused({"m_CamTransform", "m_Transform", "m_Pivot", "m_CurrentDist", "m_TargetDist", "m_OriginalDist",
              "currentVelocity", "curTime"});
    c.Operation<&F::SimpleControll>("SimpleControll");
}

void XSCameraFollow::OnCreate()
{
    if (XSInterface::gameInterface && canvas)
    {
        XSInterface::gameInterface->AddTouchDrag(canvas, {this, &XSCameraFollow::OnDrag});
        XSInterface::gameInterface->AddTouchPinch(canvas, {this, &XSCameraFollow::OnPinch});
        XSInterface::gameInterface->AddNoDrawingView(canvas);
    }
    m_Transform = transform();
    m_Pivot = m_Transform->Find("Pivot");
    m_CamTransform = m_Transform->Find("Pivot/CameraPos/Camera");
    m_RotateAngles.z = m_OriginalDist = m_CurrentDist = m_TargetDist = 20;
}

void XSCameraFollow::LateUpdate()
{
    // The wanted distance is taken over on every fifth frame only, so a pinch may wait up to four
    // frames before the camera reacts.
    if (cameraTarget && Clock::frameCount() % 5 == 0)
    {
        // The target's local z is negated, so -15 asks for a distance of 15. The inner max keeps
        // the bounds in order, without which std::clamp is undefined.
        if (isFollow)
            m_RotateAngles.z = std::clamp(-cameraTarget->localPosition().z, m_ZoomRangeMin,
                                          std::max(m_ZoomRangeMin, m_ZoomRangeMax));
        m_TargetDist = m_RotateAngles.z;
    }
    if (m_Target && m_Transform->parent())
        m_Transform->parent()->setPosition(m_Target->position());
    if (cameraTarget && start)
        Turn(static_cast<float>(Clock::deltaTime()));
    if (const auto now = static_cast<float>(Clock::gameTime()); now - curTime > rate)
    {
        isFollow = true;
        curTime = now;
    }
}

void XSCameraFollow::Turn(float seconds)
{
    if (isFollow)
    {
        const Vector3 wanted = cameraTarget->eulerAngles();
        // Limited to 1 so that a long frame cannot overshoot the wanted angle.
        const float part = Clamp01(m_TailFollowRotateSpeed * seconds);
        m_RotateAngles.y = LerpAngle(m_RotateAngles.y, wanted.y, part);
        m_RotateAngles.x = LerpAngle(m_RotateAngles.x, wanted.x, part);
    }
    const float part = Clamp01(m_TurnSmoothing * seconds);
    m_Transform->setLocalRotation(Slerp(m_Transform->rotation(), AngleAxis(m_RotateAngles.y, c_up), part));
    if (m_Pivot)
        m_Pivot->setLocalRotation(Lerp(m_Pivot->localRotation(), AngleAxis(m_RotateAngles.x, c_right), part));
    m_CurrentDist = SmoothDamp(m_CurrentDist, m_TargetDist, currentVelocity, m_ZoomTime, seconds);
    if (m_CamTransform)
        m_CamTransform->setLocalPosition(Lerp(m_CamTransform->localPosition(), {0, 0, -m_CurrentDist}, part));
}

void XSCameraFollow::Touched()
{
    curTime = static_cast<float>(Clock::gameTime());
    isFollow = false;
}

void XSCameraFollow::OnDrag(PointerEvent* event)
{
    // Eight pixels make one degree: 40 pixels give 5, and one event gives between -10 and 15.
    const auto degrees = [](float pixels) { return std::clamp(pixels, -80.0f, 120.0f) * 0.125f; };
    SimpleControll(degrees(event->delta.x), degrees(-event->delta.y), 0);
    Touched();
}

void XSCameraFollow::OnPinch(float amount)
{
    Zoom(std::clamp(amount, -1.0f, 1.0f));
    Touched();
}

void XSCameraFollow::Zoom(float amount)
{
    if (amount == 0 || !std::isfinite(amount))
        return;
    // Starts from the smaller of the last zoom and the distance in use. Zooming in therefore adds
    // up between takeovers, 20 to 19 to 18, while zooming out stays one step beyond m_TargetDist.
    m_OriginalDist = std::clamp(std::min(m_OriginalDist, m_TargetDist) + amount, m_ZoomRangeMin,
                                std::max(m_ZoomRangeMin, m_ZoomRangeMax));
    m_RotateAngles.z = m_OriginalDist;
}

void XSCameraFollow::SimpleControll(float x, float y, float z)
{
    const auto turn = [](float& angle, float by, float least, float most)
    {
        // A value that is not finite would pass through the clamp and stay in the angle. Wrapping
        // comes before the limits, so 355 plus 10 becomes 5.
        if (by != 0 && std::isfinite(by))
            angle = std::clamp(std::fmod(angle + by, 360.0f), least, std::max(least, most));
    };
    // The arguments cross over: sideways movement turns about y, and upward movement tilts about
    // x.
    turn(m_RotateAngles.x, y, m_ZoomRotateXMin, m_ZoomRotateXMax);
    turn(m_RotateAngles.y, x, m_ZoomRotateYMin, m_ZoomRotateYMax);
    Zoom(z);
}
