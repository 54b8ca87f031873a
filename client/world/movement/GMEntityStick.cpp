// The stick on the screen and the keys, read for the entity that the scripts let follow them.

#include "client/core/VirtualInputManager.h"
#include "client/core/XCamera.h"
#include "client/world/entities/GMEntity.h"
#include "engine/device/Input.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

EXTEND(GMEntity)
{
    using E = GMEntity;
    c.Field<&E::joystickEnabled>("joystickEnabled");
    c.Callback<&E::onJoystickEvent>("onJoystickEvent");
    c.Field<&E::moveDirLimit>("moveDirLimit");
    c.Field<&E::moveDirH>("moveDirH");
    c.Field<&E::moveDirV>("moveDirV");
    c.Operation<&E::DirLimit_Actived>("DirLimit_Actived");
}

namespace
{
/// Of the stick, or else of a key, which counts in full.
float AxisOf(float stick, std::string_view keys)
{
    if (stick != 0)
        return stick;
    const float key = Input::GetAxis(keys);
    return key > 0 ? 1.0f : key < 0 ? -1.0f : 0.0f;
}

Vector2 AtMostOne(Vector2 input)
{
    const float length = glm::length(input);
    return length > 1 ? input / length : input;
}

Vector3 Limited(Vector3 input, Vector2 h, Vector2 v)
{
    return {std::clamp(input.x, std::min(h.x, h.y), std::max(h.x, h.y)),
            std::clamp(input.y, std::min(v.x, v.y), std::max(v.x, v.y)), input.z};
}

Vector3 AsSeen(Vector2 input, Vector3 forward)
{
    const Transform* eye = XCamera::mainCameraTransform();
    return (eye ? eye->right() : c_right) * input.x + Normalized(forward) * input.y;
}

Vector3 EyeForward()
{
    const Transform* eye = XCamera::mainCameraTransform();
    return eye ? eye->forward() : c_forward;
}

constexpr Vector3 c_flat(1, 0, 1);
} // namespace

void GMEntity::DirLimit_Actived(bool isLimit, Vector2 vh, Vector2 vv)
{
    moveDirLimit = isLimit;
    moveDirH = vh;
    moveDirV = vv;
}

void GMEntity::Joystick_Update()
{
    if (!joystickEnabled)
        return;
    Vector3 input(AxisOf(VirtualInputManager::GetAxisHorizontal(), "Horizontal"),
                  AxisOf(VirtualInputManager::GetAxisVertical(), "Vertical"),
                  VirtualInputManager::GetAxisVectorZ());
    if (moveDirLimit)
        input = Limited(input, moveDirH, moveDirV);
    m_JoysticCurrentValue = input;
    // The first frame without input ends a move; further ones are of no interest.
    if (input != c_zero || m_JoystickLastValue != c_zero)
    {
        Vector3 passed = input;
        if (onJoystickEvent)
            Log::Guard(
                [&]
                {
                    if (!onJoystickEvent(input.x, input.y))
                        passed = c_zero;
                });
        if (useAxisYMove)
            Move_HVZ(passed.x, passed.y, passed.z);
        else
            Move_HV(passed.x, passed.y);
    }
    m_JoystickLastValue = input;
}

Vector3 GMEntity::ConverstDirection(float h, float v) const
{
    return AsSeen(AtMostOne({h, v}), EyeForward() * c_flat);
}

Vector3 GMEntity::ConverstDirectionZ(float h, float v, float z) const
{
    const Vector3 forward = move_Special ? Vector3(0, 0, -1) : EyeForward();
    return AsSeen(AtMostOne({h, v}), forward * move_AxisY_Vector3) + Vector3(0, useAxisYMove ? z : 0, 0);
}

Vector3 GMEntity::Joystick_GetDirction() const
{
    Vector3 input = m_JoysticCurrentValue;
    if (const float length = glm::length(input); length > 1)
        input /= length;
    return AsSeen(Vector2(input), EyeForward() * (useAxisYMove ? move_AxisY_Vector3 : c_flat));
}
