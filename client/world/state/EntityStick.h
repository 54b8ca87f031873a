#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Math.h"

namespace RirUdero
{
class GMEntity;

/// State that is reset when an entity ends or is cached.
struct StickState
{
    using JoystickVeto = Callback<bool, float, float>;

    JoystickVeto onJoystickEvent; ///< returns false to stop the input
    bool moveDirLimit = false;
    Vector2 moveDirH{0}; ///< smallest and largest value of the stick
    Vector2 moveDirV{0};

protected:
    bool m_joystickEnabled = false;
    Vector3 m_JoystickLastValue{0};
    Vector3 m_JoysticCurrentValue{0};
    bool m_isLeading = false; ///< the movement under way is the stick's, and ends with its input
};

/// Input from the stick on the screen and the keys, for the entity that the scripts let follow them.
class EntityStick : public StickState
{
public:
    Vector3 move_AxisY_Vector3{1}; ///< weight of the camera's direction for swimming and flying

    explicit EntityStick(GMEntity& entity) : m_entity(entity) {}
    void Release() { static_cast<StickState&>(*this) = {}; }
    void Update();

    bool joystickEnabled() const { return m_joystickEnabled; }
    /// Also ends the movement that the stick has begun, when it is disabled.
    void setJoystickEnabled(bool enabled);
    /// Leaves the movement to a command from elsewhere, which a stick at rest doesn't end.
    void Yield() { m_isLeading = false; }

    void DirLimit_Actived(bool isLimit, Vector2 vh, Vector2 vv);
    Vector3 Joystick_GetDirction() const;
    /// Converts an input to a direction in the world, relative to the camera.
    Vector3 ConverstDirection(float h, float v) const;
    Vector3 ConverstDirectionZ(float h, float v, float z) const;

private:
    void Lead(Vector3 input);

    GMEntity& m_entity;
};

} // namespace RirUdero
