#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Math.h"

namespace RirUdero
{
class GMEntity;

/// What begins anew with each life of an entity.
struct StickState
{
    using JoystickVeto = Callback<bool, float, float>;

    bool joystickEnabled = false;
    JoystickVeto onJoystickEvent; ///< false stops the input
    bool moveDirLimit = false;
    Vector2 moveDirH{0}; ///< the least and the most that the stick gives
    Vector2 moveDirV{0};

protected:
    Vector3 m_JoystickLastValue{0};
    Vector3 m_JoysticCurrentValue{0};
};

/// The stick on the screen and the keys, read for the entity that the scripts let follow them.
class EntityStick : public StickState
{
public:
    Vector3 move_AxisY_Vector3{1}; ///< how much of the camera's direction counts for who swims or flies

    explicit EntityStick(GMEntity& entity) : m_entity(entity) {}
    void Release() { static_cast<StickState&>(*this) = {}; }
    void Update();

    void DirLimit_Actived(bool isLimit, Vector2 vh, Vector2 vv);
    Vector3 Joystick_GetDirction() const;
    /// Where an input leads, as the camera sees it.
    Vector3 ConverstDirection(float h, float v) const;
    Vector3 ConverstDirectionZ(float h, float v, float z) const;

private:
    GMEntity& m_entity;
};

} // namespace RirUdero
