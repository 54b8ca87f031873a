// Detection of walking, swimming, diving and flying.

#include "client/core/VirtualInputManager.h"
#include "client/scene/scenes/XScene.h"
#include "client/scene/world/WorldGround.h"
#include "client/world/entities/GMEntity.h"
#include "client/world/queries/Ground.h"
#include "engine/objects/RegisterPart.h"

using namespace RirUdero;

// Works out whether an entity walks, swims, dives or flies from its height above the water and the
// floor, and tells listeners when that changes. Update runs the check for the local player and for
// robots on automatic tasks, except during jumps. Check3DEnvState measures the heights and leaves
// the choice to StateOverWater or StateOverGround. Both depend on the state of the frame before,
// so lastEnvstate may be overwritten only at the end of the check.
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
    using S = EntitySurroundings;
    // The distances and events are static and so shared by the entities; the events raised below
    // pass the entity's id to tell them apart.
    c.Static<&S::upWaterDis>("upWaterDis");
    c.Static<&S::downWaterDis>("downWaterDis");
    c.Static<&S::upFloorDis>("upFloorDis");
    c.Static<&S::onEnvStateChangeEvent>("onEnvStateChangeEvent");
    c.Static<&S::onCanDivingEvent>("onCanDivingEvent");
    c.Static<&S::onMinFlyHeightEvent>("onMinFlyHeightEvent");
    Through<&GMEntity::movement, &EntityMovement::surroundings> around(c);
    around.Field<&S::curEnvstate>("curEnvstate");
    around.Field<&S::lastEnvstate>("lastEnvstate");
    around.Field<&S::isCheck3D>("isCheck3D");
    around.Field<&S::isCheckWater>("isCheckWater");
    around.Field<&S::isCheckFly>("isCheckFly");
    around.Field<&S::flyGoDown>("flyGoDown");
    around.Field<&S::isMinFlyHeight>("isMinFlyHeight");
    around.Field<&S::useAxisYMove>("useAxisYMove");
    around.Field<&S::move_Special>("move_Special");
    around.Operation<&S::Check3DEnvState>("Check3DEnvState");
    around.Operation<&S::State_OnChange>("State_OnChange");
    around.Operation<&S::UpdateStateType>("UpdateStateType");
    around.Operation<&S::Estate_Release>("Estate_Release");
}

void EntitySurroundings::Update(float deltaTime)
{
    if (!isCheck3D || m_entity.movement.jumping() ||
        !(m_entity.IsLocalPlayer() || m_entity.IsAutoTaskRobot()))
        return;
    Check3DEnvState();
    // Added after the check, so a change raised in this frame starts the count at this frame's
    // time.
    CDs += deltaTime;
}

void EntitySurroundings::State_OnChange(std::int32_t state, std::int32_t lastState)
{
    onEnvStateChangeEvent.Raise(m_entity.entityId(), state, lastState);
}

// Until the caller assigns the result, curEnvstate still holds the state from before, so returning
// it means no change. From 0.5 up to upWaterDis, the outcome depends on where the entity came
// from.
StateType EntitySurroundings::StateOverWater(float height, float stick)
{
    if (height >= upWaterDis)
        return StateType::FLY;
    if (height < 0.5f)
        return height > downWaterDis ? StateType::SWIM : StateType::DIVING;
    // Just above the water
    if (lastEnvstate == StateType::SWIM)
        return curEnvstate;
    if (lastEnvstate != StateType::FLY)
        return StateType::NORMAL;
    // A flying entity stays in the air here until the stick points down or flyGoDown asks for it.
    if (stick >= 0 && !flyGoDown)
        return curEnvstate;
    // The request is used up by the descent, so the next flight does not end by itself.
    flyGoDown = false;
    return StateType::SWIM;
}

StateType EntitySurroundings::StateOverGround(bool isFloor, float height, float stick)
{
    if (!isCheckFly)
        return StateType::NORMAL;
    if (!isFloor || height >= upFloorDis)
        return StateType::FLY;
    // Below the measured floor the height says nothing useful, so the state stays.
    if (height < 0)
        return curEnvstate;
    // Near the floor, only an entity that was already flying goes on flying; one that walks stays
    // NORMAL whatever the stick does.
    if (stick >= 0 && !flyGoDown && lastEnvstate == StateType::FLY)
        return StateType::FLY;
    flyGoDown = false;
    return StateType::NORMAL;
}

void EntitySurroundings::Check3DEnvState()
{
    const XScene* scene = XScene::activeXScene;
    if (!scene || scene->isLoading())
        return;
    // In modes not listed here, the state stays as it is and no event is raised.
    switch (m_entity.movement.moveMode())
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
    const Vector3 at = m_entity.worldPosition();
    const float stick = VirtualInputManager::GetAxisVectorZ();
    const std::optional<float> aboveWater = WorldGround::HeightAboveWater(at);
    const auto ground = Ground::Below(at);
    const bool isFloor = ground.has_value();
    const float floor = ground ? ground->point.y : -9999;
    // The difference is the height of the water's surface, which must lie above the floor. At y =
    // 5 and 2 above the water, the surface is at 3; a bridge at 4 then counts as ground, 1 below
    // the entity.
    const bool isOverWater = isCheckWater && aboveWater && at.y - *aboveWater > floor;
    curEnvstate =
        isOverWater ? StateOverWater(*aboveWater, stick) : StateOverGround(isFloor, at.y - floor, stick);
    // The exchange comes last so that isCanDiving is updated only while swimming over water, and
    // the event is raised only when the value flips.
    if (isOverWater && lastEnvstate == StateType::SWIM && std::exchange(isCanDiving, isFloor) != isFloor)
        onCanDivingEvent.Raise(m_entity.entityId(), isCanDiving);

    if (curEnvstate != lastEnvstate)
    {
        // Keeps the state from flickering at the surface.
        const auto isInWater = [](StateType state)
        { return state == StateType::SWIM || state == StateType::DIVING; };
        // A change between swimming and diving is raised only if CDs has reached 0.3 seconds;
        // other changes are raised at once.
        if (!isInWater(curEnvstate) || !isInWater(lastEnvstate) || CDs >= 0.3f)
        {
            CDs = 0;
            State_OnChange(std::int32_t(curEnvstate), std::int32_t(lastEnvstate));
        }
    }
    lastEnvstate = curEnvstate;
}
