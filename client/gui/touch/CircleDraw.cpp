/*
 * Moves a knob along the lower half of a circle, by finger or automatically, and calls back at the
 * end. Each frame `Update` first settles which finger holds the knob, then runs either `AutoMove`
 * or the pair `OnUp` and `DragGoods`. Both ways turn a horizontal position into a point and an
 * angle with `FollowArc` and test the end with `HasArrived`. Only dragging reports progress, which
 * also feeds the glow of the image through `DragCircleUV`; a timer fades it.
 */
#include "client/gui/touch/CircleDraw.h"

#include "client/assets/XShader.h"
#include "client/core/TimerManager.h"
#include "engine/device/Input.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/ScreenPoints.h"

REGISTER(CircleDraw, UIElement)
{
    using T = CircleDraw;
    c.Field<&T::target>("target");
    c.Field<&T::baseRect>("baseRect");
    c.Field<&T::circleImage>("circleImage");
    c.Field<&T::uiCamera>("uiCamera");
    c.Field<&T::distance>("distance");
    c.Field<&T::targetAngle>("targetAngle");
    c.Field<&T::AutoMoveSpeed>("AutoMoveSpeed");
    c.Field<&T::m_AdditiveMaterial>("m_AdditiveMaterial", Marks::ReadWrite);
    c.Callback<&T::onDragDown>("onDragDown");
    c.Callback<&T::onDragUp>("onDragUp");
    c.Callback<&T::onEnd>("onEnd");
    c.Callback<&T::onValueChanged>("onValueChanged");
    c.Field<&T::orginPoint>("orginPoint", Marks::ReadWrite);
    c.Field<&T::currentPos>("currentPos", Marks::ReadWrite);
    c.Field<&T::currentAngle>("currentAngle", Marks::ReadWrite);
    c.Field<&T::currentValue>("currentValue", Marks::ReadWrite);
    c.Field<&T::startDir>("startDir", Marks::ReadWrite);
    c.Field<&T::currentDir>("currentDir", Marks::ReadWrite);
    c.Field<&T::canDrag>("canDrag", Marks::ReadWrite);
    c.Field<&T::isEnd>("isEnd", Marks::ReadWrite);
    c.Field<&T::isAuto>("isAuto");
    c.Field<&T::canAutoMove>("canAutoMove", Marks::ReadWrite);
    c.Field<&T::autoPos>("autoPos", Marks::ReadWrite);
    c.Field<&T::circleValue>("circleValue", Marks::ReadWrite);
    c.Operation<&T::PlayAutoMove>("PlayAutoMove");
    c.Operation<&T::Reset>("Reset");
    c.Operation<&T::ClearTimer>("ClearTimer");
    c.Operation<&T::InitCircleMat>("InitCircleMat");
    c.Operation<&T::DragCircleUV>("DragCircleUV");
    c.Operation<[](T&, Vector2 position, const SceneObject* go) {
        return IsPointerOverGameObject(position, go);
    }>("IsPointerOverGameObject"); // scripts call it on the component
    c.Operation<&T::OnUp>("OnUp");
    c.Operation<&T::DragGoods>("DragGoods");
    c.Operation<&T::AutoMove>("AutoMove");
    c.Operation<&T::OnTimer>("OnTimer");
}

void CircleDraw::Start()
{
    orginPoint = {rectTransform()->anchoredPosition(), 0};
    // The left end of the arc is angle 0, also when the object is rotated.
    startDir = -Vector2(transform()->right());
    autoPos = {-distance, 0, 0};
    MoveKnob(autoPos);
    if (!uiCamera)
    {
        const auto& cameras = Camera::all();
        const auto found =
            std::find_if(cameras.begin(), cameras.end(),
                         [](const Camera* camera) { return camera->name() == "GUICamera_3D"; });
        uiCamera = found == cameras.end() ? nullptr : *found;
    }
    InitCircleMat();
}

void CircleDraw::OnDestroy()
{
    // Callbacks and the timer refer to objects that may be gone after this, so none may remain.
    onDragUp.Clear();
    onDragDown.Clear();
    onEnd.Clear();
    onValueChanged.Clear();
    ClearTimer();
}

void CircleDraw::InitCircleMat()
{
    if (!circleImage)
        return;
    if (!m_AdditiveMaterial)
        if (Shader* shader = XShader::GetShader("X_Shader/G_GUI/EffectAdditive"))
            m_AdditiveMaterial = New<Material>(shader);
    circleImage->setMaterial(m_AdditiveMaterial);
}

bool CircleDraw::IsPointerOverGameObject(Vector2 position, const SceneObject* go)
{
    PointerEvent pointer;
    pointer.position = position;
    std::vector<PointerHit> hits;
    EventSystem::RaycastAll(pointer, hits);
    return go &&
           std::any_of(hits.begin(), hits.end(), [go](const PointerHit& hit) { return hit.object == go; });
}

void CircleDraw::Update()
{
    // Must run before the loop below, which only accepts a new finger while `canDrag` is false. A
    // finger that has just begun is a new one, even with the old id.
    if (const Touch* finger = FindFinger(); !finger || finger->phase == TouchPhase::Began)
        canDrag = false; // its id is free for the next finger
    if (Input::touchCount() == 0)
        onDragUp();
    // Loops over a copy, as `onDragDown` runs inside the loop. Once a finger holds the knob,
    // further ones are ignored.
    for (const Touch& touch : std::vector(Input::touches()))
        if (!canDrag && touch.phase == TouchPhase::Began && IsPointerOverGameObject(touch.position, target))
        {
            canDrag = true;
            m_finger = touch.fingerId;
            onDragDown();
        }
    if (isAuto)
        return AutoMove();
    OnUp();
    DragGoods();
}

const Touch* CircleDraw::FindFinger() const
{
    const auto found = std::ranges::find(Input::touches(), m_finger, &Touch::fingerId);
    return found == Input::touches().end() ? nullptr : &*found;
}

void CircleDraw::MoveKnob(Vector3 place)
{
    currentPos = place;
    if (target)
        target->transform()->setLocalPosition(place);
}

void CircleDraw::FollowArc(float x)
{
    // Beyond the ends the knob stays at the end. With a distance of 100, an x of -150 becomes
    // -100, which is angle 0.
    const float reach = std::copysign(std::min(std::abs(x), distance), x);
    // The negative root selects the lower half: for a distance of 100 and an x of -60, y is -80
    // and the angle about 53 degrees. The maximum keeps rounding from giving a negative radicand.
    MoveKnob({reach, -std::sqrt(std::max(distance * distance - reach * reach, 0.0f)), 0});
    currentDir = currentPos;
    currentAngle = AngleTo(currentDir);
}

float CircleDraw::AngleTo(Vector2 place) const
{
    return Angle(Vector3(startDir, 0), Vector3(place, 0));
}

bool CircleDraw::HasArrived()
{
    // One degree of tolerance: for a target of 60, angles from 59 to 61 count as arrived and leave
    // the knob where it is.
    if (currentAngle < targetAngle - 1)
        return false;
    // Puts the knob back on the end point. For a distance of 100 and a target of 60 degrees, x is
    // -50.
    if (currentAngle > targetAngle + 1) // a long frame moved it past the end
        FollowArc(-distance * std::cos(glm::radians(targetAngle)));
    isEnd = true;
    // Set exactly, so that the progress computed from it is 1.
    currentAngle = targetAngle;
    return true;
}

void CircleDraw::DragGoods()
{
    if (!canDrag || !target || isEnd || !baseRect)
        return;
    const Touch* finger = FindFinger();
    Vector2 pointer;
    if (!finger || !ScreenPoints::ToLocal(*baseRect, finger->position, uiCamera, pointer))
        return;
    // Subtracting the own start position gives the distance from the middle of the arc.
    FollowArc(pointer.x - orginPoint.x);
    if (HasArrived())
    {
        canDrag = false;
        onEnd();
    }
    // For example, 45 of 180 degrees is 0.25. `onEnd` has already been called when the last
    // progress is reported.
    const float value = currentAngle / targetAngle;
    if (!onValueChanged || std::abs(value - currentValue) <= 0.01f)
        return;
    currentValue = value;
    onValueChanged(value);
    DragCircleUV(value);
}

void CircleDraw::OnUp()
{
    // A knob let go before the end returns to the left; a finished one keeps its place until
    // `Reset`.
    if (canDrag || isEnd || currentAngle <= 0 || !target)
        return;
    MoveKnob({-distance, 0, 0});
    currentAngle = AngleTo(Vector2(currentPos - orginPoint));
    if (currentAngle > 1)
        return;
    currentAngle = 0;
    MoveKnob({-distance, orginPoint.y, 0});
}

void CircleDraw::PlayAutoMove(float moveSpeed, float targetAngle)
{
    this->targetAngle = targetAngle;
    AutoMoveSpeed = moveSpeed;
    autoPos = {-distance, 0, 0};
    isAuto = true;
    canAutoMove = true;
}

void CircleDraw::AutoMove()
{
    if (!canAutoMove || !target)
        return;
    // The speed is horizontal, so the angle grows unevenly. With a distance of 100 and a speed of
    // 50, x is -50 after one second, which is 60 degrees, and 180 degrees take four seconds.
    autoPos.x += AutoMoveSpeed * static_cast<float>(Clock::deltaTime());
    FollowArc(autoPos.x - orginPoint.x);
    if (!HasArrived())
        return;
    // `isAuto` stays set, so `Update` still comes here, but the check at the top now leaves the
    // knob alone and `onEnd` is not repeated.
    canAutoMove = false;
    onEnd();
}

void CircleDraw::Reset()
{
    canDrag = false;
    isEnd = false;
    currentAngle = 0;
    currentValue = 0;
    MoveKnob({-distance, 0, 0});
    ClearTimer();
}

void CircleDraw::DragCircleUV(float value)
{
    if (!circleImage || !m_AdditiveMaterial)
        return;
    m_AdditiveMaterial->SetFloat("_Range", value);
    // Each reported step adds as much glow as two runs of `OnTimer` remove, so quick dragging
    // builds it up.
    circleValue += 0.03f;
    if (m_TimeId <= 0)
        m_TimeId = TimerManager::AddTimer({this, &CircleDraw::OnTimer}, 0.01f, 0, 0.2f);
}

void CircleDraw::OnTimer()
{
    circleValue = std::max(circleValue - 0.015f, 0.0f);
    if (m_AdditiveMaterial)
        m_AdditiveMaterial->SetFloat("_ShowRange", circleValue);
    if (circleValue <= 0)
        ClearTimer();
}

void CircleDraw::ClearTimer()
{
    // The id becomes 0, which lets `DragCircleUV` start a new timer.
    TimerManager::DelTimer(std::exchange(m_TimeId, 0));
}
