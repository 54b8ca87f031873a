#pragma once

#include "client/world/state/GMEntityRecords.h"
#include "engine/objects/Action.h"
#include "engine/objects/State.h"

namespace RirUdero
{
class GMEntity;

/// State that is reset when an entity ends or is cached.
struct SurroundingsState
{
    StateType curEnvstate = StateType::NORMAL;
    StateType lastEnvstate = StateType::NIL;
    bool isCheck3D = false;
    bool isCheckWater = false;
    bool isCheckFly = false;
    bool flyGoDown = false;
    bool isMinFlyHeight = false; ///< used by the scripts
    bool useAxisYMove = false;   ///< true while swimming or flying
    bool move_Special = false;   ///< steers along a fixed direction instead of the camera's
    bool isMinFly = false;       ///< hovers just above the ground, and the event was raised

protected:
    bool isCanDiving = false;
    float CDs = 0; ///< seconds since the last reported change
};

/// Detects whether an entity walks, swims, dives or flies.
class EntitySurroundings : public SurroundingsState
{
public:
    static inline State<float> upWaterDis{3.0f};
    static inline State<float> downWaterDis{-0.05f};
    static inline State<float> upFloorDis{3.0f};
    static inline State<Action<std::int32_t /*id*/, std::int32_t /*state*/, std::int32_t /*lastState*/>>
        onEnvStateChangeEvent;
    static inline State<Action<std::int32_t /*id*/, bool /*canDive*/>> onCanDivingEvent;
    static inline State<Action<std::int32_t /*id*/, bool /*wantsDown*/>> onMinFlyHeightEvent;

    explicit EntitySurroundings(GMEntity& entity) : m_entity(entity) {}
    void Update(float deltaTime);

    void Check3DEnvState();
    void State_OnChange(std::int32_t state, std::int32_t lastState);
    void UpdateStateType() { State_OnChange(std::int32_t(curEnvstate), std::int32_t(lastEnvstate)); }
    void Estate_Release() { static_cast<SurroundingsState&>(*this) = {}; }

private:
    StateType StateOverWater(float height, float stick);
    StateType StateOverGround(bool isFloor, float height, float stick);

    GMEntity& m_entity;
};

} // namespace RirUdero
