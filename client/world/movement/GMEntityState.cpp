// Whether an entity walks, swims, dives or flies.

#include "client/core/VirtualInputManager.h"
#include "client/scene/scenes/XScene.h"
#include "client/scene/world/WorldGround.h"
#include "client/world/entities/GMEntity.h"
#include "client/world/queries/Ground.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

REGISTER_ENUM(StateType)
{
    c.Alias("RirUdero::GMEntity::StateType");
    c.Value("NIL", StateType::NIL);
    c.Value("NORMAL", StateType::NORMAL);
    c.Value("SWIM", StateType::SWIM);
    c.Value("DIVING", StateType::DIVING);
    c.Value("FLY", StateType::FLY);
}

EXTEND(GMEntity)
{
    using E = GMEntity;
    c.Static<&E::upWaterDis>("upWaterDis");
    c.Static<&E::downWaterDis>("downWaterDis");
    c.Static<&E::upFloorDis>("upFloorDis");
    c.Static<&E::onEnvStateChangeEvent>("onEnvStateChangeEvent");
    c.Static<&E::onCanDivingEvent>("onCanDivingEvent");
    c.Static<&E::onMinFlyHeightEvent>("onMinFlyHeightEvent");
    c.Field<&E::curEnvstate>("curEnvstate");
    c.Field<&E::lastEnvstate>("lastEnvstate");
    c.Field<&E::isCheck3D>("isCheck3D");
    c.Field<&E::isCheckWater>("isCheckWater");
    c.Field<&E::isCheckFly>("isCheckFly");
    c.Field<&E::flyGoDown>("flyGoDown");
    c.Field<&E::isMinFlyHeight>("isMinFlyHeight");
    c.Operation<&E::Check3DEnvState>("Check3DEnvState");
    c.Operation<&E::State_OnChange>("State_OnChange");
    c.Operation<&E::UpdateStateType>("UpdateStateType");
    c.Operation<&E::Estate_Release>("Estate_Release");
}

void GMEntity::State_Update(float deltaTime)
{
    if (!isCheck3D || m_Jump_Jumping || !(IsLocalPlayer() || IsAutoTaskRobot()))
        return;
    Check3DEnvState();
    CDs += deltaTime;
}

void GMEntity::State_OnChange(std::int32_t state, std::int32_t lastState)
{
    onEnvStateChangeEvent.Raise(m_entityId, state, lastState);
}

void GMEntity::Estate_Release()
{
    Renew<Surroundings>();
}

StateType GMEntity::StateOverWater(float height, float stick)
{
    if (height >= upWaterDis)
        return StateType::FLY;
    if (height < 0.5f)
        return height > downWaterDis ? StateType::SWIM : StateType::DIVING;
    // Just above the water.
    if (lastEnvstate == StateType::SWIM)
        return curEnvstate;
    if (lastEnvstate != StateType::FLY)
        return StateType::NORMAL;
    if (stick >= 0 && !flyGoDown)
        return curEnvstate;
    flyGoDown = false;
    return StateType::SWIM;
}

StateType GMEntity::StateOverGround(bool isFloor, float height, float stick)
{
    if (!isCheckFly)
        return StateType::NORMAL;
    if (!isFloor || height >= upFloorDis)
        return StateType::FLY;
    if (height < 0)
        return curEnvstate;
    if (stick >= 0 && !flyGoDown && lastEnvstate == StateType::FLY)
        return StateType::FLY;
    flyGoDown = false;
    return StateType::NORMAL;
}

void GMEntity::Check3DEnvState()
{
    const XScene* scene = XScene::activeXScene;
    if (!scene || scene->isLoading())
        return;
    switch (m_Move_MoveMode)
    {
    case MoveMode::NONE:
    case MoveMode::HV:
    case MoveMode::PATH:
    case MoveMode::HVZ:
    case MoveMode::FIND_3D:
        break;
    default:
        return;
    }
    const Vector3 at = worldPosition();
    const float stick = VirtualInputManager::GetAxisVectorZ();
    const std::optional<float> aboveWater = WorldGround::HeightAboveWater(at);
    const auto ground = Ground::Below(at);
    const bool isFloor = ground.has_value();
    const float floor = ground ? ground->point.y : -9999;
    const bool isOverWater = isCheckWater && aboveWater && at.y - *aboveWater > floor;
    curEnvstate =
        isOverWater ? StateOverWater(*aboveWater, stick) : StateOverGround(isFloor, at.y - floor, stick);
    if (isOverWater && lastEnvstate == StateType::SWIM && std::exchange(isCanDiving, isFloor) != isFloor)
        onCanDivingEvent.Raise(m_entityId, isCanDiving);

    if (curEnvstate != lastEnvstate)
    {
        // At the surface it would flicker.
        const auto isInWater = [](StateType state)
        { return state == StateType::SWIM || state == StateType::DIVING; };
        if (!isInWater(curEnvstate) || !isInWater(lastEnvstate) || CDs >= 0.3f)
        {
            CDs = 0;
            State_OnChange(std::int32_t(curEnvstate), std::int32_t(lastEnvstate));
        }
    }
    lastEnvstate = curEnvstate;
}
