// Input from the stick on the screen and the keys, for the entity that the scripts let follow them.

#include "client/core/VirtualInputManager.h"
#include "client/core/XCamera.h"
#include "client/world/entities/GMEntity.h"
#include "engine/device/Input.h"
#include "engine/objects/Log.h"
#include "engine/objects/RegisterPart.h"

using namespace RirUdero;

// Turns the stick or the keys into movement of the entity, and converts stick values into
// directions as the camera sees them. Update reads the input, limits it, offers it to the script's
// listener and hands the result to Lead, which calls EntityMovement. Lead remembers in m_isLeading
// whether the stick is moving the entity, so that an idle stick does not break off a movement
// ordered elsewhere. The conversions change no state, and Joystick_GetDirction works from the
// input that Update stored last.
EXTEND(GMEntity)
{
    using S = EntityStick;
    Through<&GMEntity::movement, &EntityMovement::stick> stick(c);
    stick.Property<&S::joystickEnabled, &S::setJoystickEnabled>("joystickEnabled");
    stick.Callback<&S::onJoystickEvent>("onJoystickEvent");
    stick.Field<&S::moveDirLimit>("moveDirLimit");
    stick.Field<&S::moveDirH>("moveDirH");
    stick.Field<&S::moveDirV>("moveDirV");
    stick.Field<&S::move_AxisY_Vector3>("move_AxisY_Vector3");
    stick.Operation<&S::DirLimit_Actived>("DirLimit_Actived");
}

namespace
{
/// Returns the stick's value, or else that of a key, which is always -1 or 1.
float AxisOf(float stick, std::string_view keys)
{
    if (stick != 0)
        return stick;
    // Just the sign of the key's axis counts, so a value of 0.3 while it builds up already gives
    // 1.
    const float key = Input::GetAxis(keys);
    return key > 0 ? 1.0f : key < 0 ? -1.0f : 0.0f;
}

Vector2 AtMostOne(Vector2 input)
{
    // Keeps diagonals from being faster: (1, 1) becomes about (0.71, 0.71), while (0.3, 0.4) keeps
    // its length of 0.5.
    const float length = glm::length(input);
    return length > 1 ? input / length : input;
}

Vector3 Limited(Vector3 input, Vector2 h, Vector2 v)
{
    // The ends of a range may come in either order, but std::clamp needs the lower one first. With
    // h = (1, -0.5), an x of -0.8 becomes -0.5.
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

// Multiplied into a direction, this removes its height, so that a camera looking down does not
// push the entity into the ground.
constexpr Vector3 c_flat(1, 0, 1);
} // namespace

void EntityStick::DirLimit_Actived(bool isLimit, Vector2 vh, Vector2 vv)
{
    moveDirLimit = isLimit;
    moveDirH = vh;
    moveDirV = vv;
}

void EntityStick::setJoystickEnabled(bool enabled)
{
    m_joystickEnabled = enabled;
    if (enabled)
        return;
    // Forgets the last input, so that enabling the stick again does not start with a frame that
    // seems to end a movement.
    m_JoystickLastValue = c_zero;
    Lead(c_zero);
}

/// Passes an input on to the movement. Without input, it ends only what the stick has begun.
void EntityStick::Lead(Vector3 input)
{
    if (input == c_zero && !m_isLeading)
        return;
    EntityMovement& movement = m_entity.movement;
    if (movement.surroundings.useAxisYMove)
        movement.Move_HVZ(input.x, input.y, input.z);
    else
        movement.Move_HV(input.x, input.y);
    m_isLeading = input != c_zero;
}

void EntityStick::Update()
{
    if (!m_joystickEnabled)
        return;
    Vector3 input(AxisOf(VirtualInputManager::GetAxisHorizontal(), "Horizontal"),
                  AxisOf(VirtualInputManager::GetAxisVertical(), "Vertical"),
                  VirtualInputManager::GetAxisVectorZ());
    if (moveDirLimit)
        input = Limited(input, moveDirH, moveDirV);
    // Stored before the listener runs, so that Joystick_GetDirction already answers with this
    // frame's input there.
    m_JoysticCurrentValue = input;
    // The first frame without input ends a movement; later ones are ignored.
    if (input != c_zero || m_JoystickLastValue != c_zero)
    {
        Vector3 passed = input;
        if (onJoystickEvent)
            Log::Guard(
                [&]
                {
                    // A listener that returns false turns the input into none, which ends a
                    // movement the stick has begun.
                    if (!onJoystickEvent(input.x, input.y))
                        passed = c_zero;
                });
        if (!m_joystickEnabled)
            return; // the listener has disabled it, or ended the entity
        Lead(passed);
    }
    // Keeps the input itself, not what the listener let pass, so that the listener also hears of
    // the release after a refusal.
    m_JoystickLastValue = input;
}

Vector3 EntityStick::ConverstDirection(float h, float v) const
{
    return AsSeen(AtMostOne({h, v}), EyeForward() * c_flat);
}

Vector3 EntityStick::ConverstDirectionZ(float h, float v, float z) const
{
    const EntitySurroundings& around = m_entity.movement.surroundings;
    const Vector3 forward = around.move_Special ? Vector3(0, 0, -1) : EyeForward();
    // The vertical part is added after the limit to length 1, so it does not weaken h and v.
    return AsSeen(AtMostOne({h, v}), forward * move_AxisY_Vector3) +
           Vector3(0, around.useAxisYMove ? z : 0, 0);
}

Vector3 EntityStick::Joystick_GetDirction() const
{
    Vector3 input = m_JoysticCurrentValue;
    // Here z counts towards the length: (1, 0, 1) leaves an x of about 0.71 even though z itself
    // is dropped below.
    if (const float length = glm::length(input); length > 1)
        input /= length;
    const bool isFree = m_entity.movement.surroundings.useAxisYMove;
    return AsSeen(Vector2(input), EyeForward() * (isFree ? move_AxisY_Vector3 : c_flat));
}
