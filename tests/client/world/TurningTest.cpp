/*
 * Gives bodies orders to move and to turn, and checks which way they look on the way, at the end
 * and afterwards. Several tests run a table of named orders, some of them with frames of 0.02, 0.1
 * and 0.5 s, since a turn that many short frames complete may be cut off in a few long ones. The
 * helpers pass on a report or read heading and tilt from the transform, and the order's name goes
 * into the failure text. Angles are in degrees: 0 looks along +z and 90 along +x.
 */
#include "client/core/VirtualInputManager.h"
#include "client/core/XCamera.h"
#include "client/world/movement/AutoJumpPoint.h"
#include "tests/client/world/WorldFixture.h"

using namespace RirUdero;

namespace
{
/// Where a body looks during a movement, and after it.
class TurningTest : public WorldTest
{
protected:
    using Order = std::function<void(GMEntity&)>;

    void SetUp() override
    {
        WorldTest::SetUp();
        stick = New<VirtualInputManager::VirtualAxis>("Vertical");
        VirtualInputManager::RegisterVirtualAxis(stick);
    }
    static void Fly(GMEntity& entity)
    {
        entity.SetPosition(entity.localPosition().x, c_floor + 20, entity.localPosition().z);
        entity.movement.surroundings.useAxisYMove = true;
    }
    /// Reported by another client, whose character looks in that direction.
    static void Report(GMEntity& entity, float pitch, float yaw, Vector3 place, bool isStop)
    {
        // The heading goes third among the angles, and the height comes after both ground
        // coordinates, so y and z change places here.
        entity.movement.Move_SyncSrvPointTagPlayer(pitch, 0, yaw, place.x, place.z, place.y, isStop);
    }
    static float Yaw(const GMEntity& entity) { return entity.transform()->localEulerAngles().y; }
    static float Tilt(const GMEntity& entity)
    {
        // The y of the body's up vector is the cosine of its lean, whatever its heading. Rounding
        // can lift it a little above 1, where acos gives NaN and every comparison fails, hence the
        // limit.
        return glm::degrees(std::acos(std::min(entity.transform()->up().y, 1.0f)));
    }
    static void ExpectYaw(const GMEntity& entity, float yaw, const std::string& when)
    {
        EXPECT_NEAR(DeltaAngle(Yaw(entity), yaw), 0, 1) << when;
    }

    Ref<VirtualInputManager::VirtualAxis> stick;
};

TEST_F(TurningTest, ASlowLookRoundSlowsNoOtherRotation)
{
    GMEntity& entity = Add(0, 0);
    const Vector3 behind(0, c_floor, -5);
    // Half a turn, of which less than 30 degrees are done after five steps. So the slow turn is
    // still under way when the path order comes and needs its own, faster one.
    entity.Tween_FaceToTarget(behind, 0.5f, true);
    Steps(5);
    EXPECT_LT(std::abs(DeltaAngle(Yaw(entity), 0)), 30);
    entity.movement.Move_PathPoint(9, c_floor, 0, false);
    Steps(30);
    ExpectYaw(entity, 90, "on its way");
    entity.movement.Move_Stop();
    // The slow turn starts again so that the next call has something to replace. No step lies
    // between that call and the check: a rate of 0 has to turn him within the call itself.
    entity.Tween_FaceToTarget(behind, 0.5f, true);
    entity.Tween_FaceToTarget(entity.localPosition() + c_forward, 0, true);
    ExpectYaw(entity, 0, "at once");
}

TEST_F(TurningTest, ARotationGivenAtTheEndOfAWayStays)
{
    // Far from 0, 45 and 90, the headings that the ways below lead to, so a leftover turn shows.
    constexpr float c_yaw = 200;
    // The last stretch is too short to turn to its direction.
    const std::pair<const char*, Order> ways[] = {
        {"path",
         [](GMEntity& e)
         {
             e.movement.Move_PathPoint(0, c_floor, 3, false);
             e.movement.Move_PathPoint(0.3f, c_floor, 3, true);
         }},
        {"trail",
         [](GMEntity& e)
         {
             e.movement.Move_SyncSrvPoint(0, 3, c_floor);
             e.movement.Move_SyncSrvPoint(0.3f, 3, c_floor);
         }},
        {"next point",
         [](GMEntity& e) { e.movement.Move_SyncSrvNextPoint(0.3f, 0, c_floor, 0, 0, c_floor); }},
        {"report",
         [](GMEntity& e)
         {
             Report(e, 0, 90, {0, c_floor, 0}, false);
             e.Tween_FaceToTarget(Vector3(5, c_floor, 5), 10, true);
         }},
        {"flight", [](GMEntity& e) { e.movement.Move_Find3D(0.3f, c_floor, 0); }}};
    const std::pair<const char*, Order> rotations[] = {
        {"angles", [](GMEntity& e) { e.SetEulerAngles(0, c_yaw, 0); }},
        {"transform",
         [](GMEntity& e) {
             e.transform()->setLocalEulerAngles({0, c_yaw, 0});
         }},
        {"turn", [](GMEntity& e) { e.Tween_SetAngle(0, c_yaw, 0, 10); }}};
    // 3 frame lengths, 5 ways, 3 rotations and 2 moments make 90 runs. With later at 0 the
    // rotation is given inside the event that ends the movement, with 3 it comes three steps after
    // it.
    for (const double seconds : {0.02, 0.1, 0.5})
        for (const auto& [way, go] : ways)
            for (const auto& [rotation, rotate] : rotations)
                for (const int later : {0, 3})
                {
                    GMEntity& entity = Add(0, 0);
                    entity.movement.movecallLevel = 1;
                    bool hasEnded = false;
                    EntityMovement::onMoveEvent = [&](std::int32_t, std::int32_t type)
                    {
                        // The order of the conditions matters. The exchange comes before the look
                        // at later, so hasEnded is set in both cases and the wait below can
                        // finish. It also lets the first end rotate the entity and keeps a second
                        // one from doing it again.
                        if (type == 0 && !std::exchange(hasEnded, true) && later == 0)
                            rotate(entity);
                    };
                    go(entity);
                    StepUntil(
                        [&]
                        {
                            Step(seconds);
                            return hasEnded;
                        });
                    Steps(later);
                    if (later > 0)
                        rotate(entity);
                    // Long enough for the gradual turn to arrive, and for a remnant of the
                    // movement to pull the body back if there is one.
                    Steps(60);
                    ExpectYaw(entity, c_yaw,
                              std::string(way) + " " + rotation + " " + std::to_string(later) + " " +
                                  std::to_string(seconds));
                    Manager::DeleteEntity(entity.entityId());
                }
}

TEST_F(TurningTest, WhoeverRestsTurnsWhenAsked)
{
    GMEntity& other = Add(3, 0);
    const std::pair<const char*, Order> rests[] = {
        {"nothing", [](GMEntity&) {}},
        {"stopped twice",
         [this](GMEntity& e)
         {
             Report(e, 0, 0, e.localPosition(), false);
             Steps(10);
             Report(e, 0, 0, e.localPosition(), true);
             Steps(3);
             Report(e, 0, 0, e.localPosition(), true);
         }},
        {"came standing", [](GMEntity& e) { Report(e, 0, 0, e.localPosition(), true); }},
        {"companion", [&](GMEntity& e) { e.movement.MoveFollow_SetTarget(other.entityId(), 5, 0, 5, 18); }},
        {"companion that waits",
         [&](GMEntity& e) { e.movement.MoveFollow_SetTarget(other.entityId(), 5, 9, 1, 18); }},
        {"paused", [](GMEntity& e) { e.movement.Move_Pause(false); }},
        {"let go", [this](GMEntity& e)
         {
             e.movement.Move_HV(0, 1);
             Steps(3);
             e.movement.Move_HV(0, 0);
         }}};
    for (const auto& [name, rest] : rests)
        for (const int later : {0, 3})
        {
            GMEntity& entity = Add(0, 0);
            rest(entity);
            Steps(later);
            // Some of the rests have moved the entity or the other by now. Placing the other three
            // units to the right of wherever the entity stands makes 90 the right answer in each
            // case.
            other.SetPosition(entity.localPosition() + 3.0f * c_right);
            entity.Tween_FaceToEntity(other.entityId(), 10, true);
            Steps(50);
            ExpectYaw(entity, 90, name + std::to_string(later));
        }

    // A report that comes twice does not turn him back.
    GMEntity& twice = Add(0, 0);
    for (int report = 0; report < 2; ++report)
    {
        Report(twice, 0, 0, twice.localPosition(), true);
        Steps(3);
        // Turned between the two reports. The second repeats the yaw of 0, which is old news and
        // must leave the 90 alone.
        if (report == 0)
            twice.SetEulerAngles(0, 90, 0);
    }
    ExpectYaw(twice, 90, "reported again");

    // Whoever is carried or jumps does not.
    GMEntity &carried = Add(0, 0), &jumper = Add(0, 0);
    carried.movement.Move_SetAttachTarget(SceneObject::Make("seat")->transform());
    JumpVo jump;
    jump.dir = c_forward;
    jump.speedV = 5;
    jump.startTime = jump.shiftGlideTime = jump.dropTime = 1;
    jumper.movement.Move_Jump(jump, true);
    for (GMEntity* one : {&carried, &jumper})
    {
        one->Tween_FaceToEntity(other.entityId(), 10, true);
        Steps(10);
        ExpectYaw(*one, 0, one == &jumper ? "jumps" : "carried");
    }
}

TEST_F(TurningTest, APlayerWhoStopsLooksWhereHisReportSays)
{
    for (const double seconds : {0.02, 0.1, 0.5})
        for (const float away : {0.0f, 0.5f, 3.0f, 20.0f}) // from where he is put right
        {
            SCOPED_TRACE(std::to_string(away) + " " + std::to_string(seconds));
            GMEntity& other = Add(0, 0);
            other.movement.movecallLevel = 1;
            // No heading is near -1, so the check against 120 also fails if the event never comes.
            // He has to look right when the stop is told, not some frames later.
            float told = -1;
            EntityMovement::onMoveEvent = [&](std::int32_t, std::int32_t type)
            {
                if (type == 0)
                    told = Yaw(other);
            };
            Report(other, 50, 0, {0, c_floor, 0}, false);
            Steps(3, seconds);
            const Vector3 at = other.localPosition();
            Report(other, 50, 120, {at.x + away, c_floor, at.z}, true);
            // Even the shortest frames give 300 * 0.02 = 6 s here, time to cover the 20 units
            // before his place is checked.
            Steps(300, seconds);
            EXPECT_NEAR(told, 120, 1);
            ExpectYaw(other, 120, "stopped");
            EXPECT_LT(Tilt(other), 0.1f);
            // A small error is left as it is and a larger one is put right: reported 0.5 away he
            // stays at at.x, reported 3 away he ends at at.x + 3.
            EXPECT_NEAR(other.localPosition().x, at.x + (away > 1 ? away : 0), 0.1f);
        }
}

TEST_F(TurningTest, NobodyStaysAskewAfterAFlight)
{
    // The dive goes where the camera looks, so its pitch of 50 is the tilt expected below, and its
    // yaw of 0 the heading.
    XCamera::mainCameraTransform()->setLocalEulerAngles({50, 0, 0});
    const std::pair<const char*, Order> ends[] = {
        {"stopped", [](GMEntity& e) { e.movement.Move_Stop(); }},
        {"paused", [](GMEntity& e) { e.movement.Move_Pause(false); }},
        {"let go", [](GMEntity& e) { e.movement.Move_HVZ(0, 0, 0); }},
        {"rises", [](GMEntity& e) { e.movement.Move_HVZ(0, 0, 1); }},
        {"jumps on the spot",
         [](GMEntity& e)
         {
             JumpVo jump;
             jump.speedV = 1;
             jump.dropAcceleraV = -9;
             e.movement.Move_Jump(jump, true);
         }},
        {"follows",
         [this](GMEntity& e) { e.movement.MoveFollow_SetTarget(Add(0, 0).entityId(), 1, 0, 100, 200); }}};
    for (const double seconds : {0.02, 0.1, 0.5})
        for (const auto& [name, end] : ends)
        {
            GMEntity& diver = AddPlayer();
            Fly(diver);
            diver.moveSpeed = 1;
            diver.movement.Move_HVZ(0, 1, 0);
            Steps(40, 0.02);
            // The dive settles in short frames first and the recovery runs in short ones too. This
            // single frame has the length under test, and the order comes right after it.
            Step(seconds);
            EXPECT_NEAR(Tilt(diver), 50, 2) << name;
            end(diver);
            Steps(40, 0.02);
            EXPECT_LT(Tilt(diver), 0.1f) << name << " " << seconds;
            ExpectYaw(diver, 0, name);
            Manager::DeleteEntity(diver.entityId());
        }
}

TEST_F(TurningTest, AStickThatIsHeldBackLeavesOrdersAlone)
{
    GMEntity& leader = Add(0, 15);
    leader.moveSpeed = 0.1f;
    leader.movement.Move_PathPoint(0, c_floor, 100, false);
    const Ref<Transform> carrier = SceneObject::Make("carrier")->transform();
    carrier->setPosition({0, c_floor, 12});
    const std::pair<const char*, Order> orders[] = {
        {"follows", [&](GMEntity& e) { e.movement.MoveFollow_SetTarget(leader.entityId(), 5, 0, 3, 50); }},
        {"flies", [](GMEntity& e) { e.movement.Move_Find3D(0, c_floor, 12); }},
        {"is carried", [&](GMEntity& e) { e.movement.Move_SetAttachTarget(carrier); }},
        {"walks", [](GMEntity& e) { e.movement.Move_PathPoint(0, c_floor, 12, false); }},
        {"is led", [](GMEntity& e) { e.movement.Move_HV(0, 1); }}};
    for (const bool holdsFromTheStart : {true, false})
        for (const auto& [name, order] : orders)
        {
            SCOPED_TRACE(name + std::string(holdsFromTheStart ? "" : ", after the stick has led"));
            GMEntity& player = AddPlayer();
            player.movement.stick.setJoystickEnabled(true);
            bool passes = !holdsFromTheStart;
            // The handler's answer decides whether the stick may lead. It reads passes by
            // reference, so changing the variable further down holds back a stick that has led
            // until then, without a new handler.
            player.movement.stick.onJoystickEvent = [&](float, float) { return passes; };
            if (passes)
            {
                stick->Update(-1);
                Steps(5);
                EXPECT_TRUE(player.movement.moveing());
                passes = false;
            }
            order(player);
            Steps(20);
            // The order is already running when the held-back stick is pushed, and goes on after
            // it is let go. Each order leads beyond z = 9, unless the stick breaks it off.
            stick->Update(-1);
            Steps(20);
            stick->Update(0);
            Steps(100);
            EXPECT_GT(player.localPosition().z, 9);
            Manager::DeleteEntity(player.entityId());
        }

    // What the stick began ends, and so does what a script ends itself.
    GMEntity& player = AddPlayer();
    player.movement.stick.setJoystickEnabled(true);
    stick->Update(1);
    Steps(5);
    // This player had no handler so far and the stick led him. Refused from now on, the movement
    // has to end although the axis still stands at 1.
    player.movement.stick.onJoystickEvent = [](float, float) { return false; };
    Steps(2);
    EXPECT_FALSE(player.movement.moveing());
    player.SetEulerAngles(0, 200, 0); // with the finger still on it
    Steps(10);
    ExpectYaw(player, 200, "held back");
    player.movement.MoveFollow_SetTarget(leader.entityId(), 5, 0, 3, 50);
    Steps(5);
    player.movement.Move_HV(0, 0);
    Steps(2);
    EXPECT_FALSE(player.movement.moveing());
    // Standing still would also fit a follower who waits near his leader. The mode shows that the
    // following itself is over.
    EXPECT_EQ(player.movement.moveMode(), MoveMode::NONE);
}
} // namespace
