/*
 * Moves entities by stick, path, server report, jump, curve, tween, seat and companion, and checks
 * where they end and what the listeners hear. A typical test adds an entity, gives an order
 * through its movement, steps the clock and compares the position, moveMode() and the collected
 * event codes. Many orders stand in tables of functions, so that one rule is tried on several ways
 * of moving, often with frames from 0.02 to 0.5 seconds. Orders named Move_SyncSrv take the height
 * last, unlike Move_PathPoint and Move_Find3D. The event listeners are shared by all entities, so
 * a test that assigns one replaces what was there.
 */
#include "client/core/SportLibrary.h"
#include "client/core/VirtualInputManager.h"
#include "client/net/NetworkInterface.h"
#include "client/net/NetworkManager.h"
#include "client/world/movement/AutoJumpPoint.h"
#include "engine/io/Threads.h"
#include "engine/physics/NavMeshAreas.h"
#include "engine/physics/NavMeshBuilder.h"
#include "engine/physics/SceneNavigation.h"
#include "tests/client/world/WorldFixture.h"
#include "tools/server/GameServer.h"

using namespace RirUdero;

namespace
{
class MovementTest : public WorldTest
{
protected:
    /// A gate from which a curve leads over the lake, with a box around where it begins.
    static void AddGate(std::int32_t code, Vector3 from, Vector3 to)
    {
        SceneObject* object = SceneObject::Make("gate");
        // Inactive until its fields are filled, so the gate is never active with a missing code,
        // position or curve.
        object->SetActive(false);
        object->transform()->setPosition(from);
        object->AddComponent<BoxCollider>()->setSize(Vector3(4));
        auto* gate = object->AddComponent<AutoJumpPoint>();
        gate->m_ConfigCode = code;
        gate->m_IsUseCurve = true;
        gate->m_StartPos = from;
        gate->m_TargetPos = to;
        // Runs evenly from 0 to 1 within a time of 1, so progress along the way grows in step with
        // time.
        gate->curves.Own().curveFoward = Curve::Linear(0, 0, 1, 1);
        object->SetActive(true);
    }
    // A jump straight up: no horizontal speed is set here, so tests that want distance add speedH
    // or dropSpeedH. The start, glide and drop times are 0.2 seconds each.
    static JumpVo HighJump()
    {
        JumpVo jump;
        jump.dir = c_forward;
        jump.speedV = 5;
        jump.startTime = jump.shiftGlideTime = jump.dropTime = 0.2f;
        jump.dropAcceleraV = -9;
        return jump;
    }
};

TEST_F(MovementTest, WalksByTheStickAndTurnsToWhereItGoes)
{
    GMEntity& player = AddPlayer();
    std::string told;
    // The events come as digits, 1 for the start of a move and 0 for its end. "10" therefore means
    // one start and one end, with no repeats in between.
    player.movement.movecallLevel = 1;
    EntityMovement::onMoveEvent.Add([&](std::int32_t, std::int32_t type) { told += std::to_string(type); });
    player.movement.Move_HV(1, 0);
    Steps(100);
    EXPECT_NEAR(player.localPosition().x, 10, 0.3f);
    EXPECT_NEAR(player.localPosition().y, c_floor, 0.1f);
    EXPECT_NEAR(player.transform()->eulerAngles().y, 90, 1);
    player.movement.Move_HV(0, 0);
    Steps(2);
    EXPECT_EQ(told, "10");
    EXPECT_FALSE(player.movement.moveing());

    // A listener sends it on.
    EntityMovement::onMoveEvent = [&](std::int32_t, std::int32_t type)
    {
        // Gives the new order while the end of the old move is still being reported. Whatever
        // finishes that move afterwards must not wipe out the walk that begins here, or z would
        // stay near 0.
        if (type == 0)
            player.movement.Move_HV(0, 1);
    };
    player.movement.Move_HV(1, 0);
    Steps(2);
    player.movement.Move_HV(0, 0);
    Steps(50);
    EXPECT_GT(player.localPosition().z, 4);
}

TEST_F(MovementTest, TheFirstReportTellsWhereTheStickLeads)
{
    GameServer gate;
    Network::NetworkManager& network = *Network::NetworkManager::Instance();
    network.ConnectGate("127.0.0.1", gate.port());
    WaitUntil([&] { return network.activeNetworkInterface()->Valid(); });
    GMEntity& player = AddPlayer(3, 4);
    player.movement.reports.moveSendInterval = 1;
    player.movement.Move_HV(1, 0);
    WaitUntil([&] { return !gate.requests().empty(); });
    // The connection is reset and the threads are finished before the request is taken apart.
    network.Reset();
    Threads::Finish();

    const std::string payload = gate.requests().front().payload;
    std::array<float, 9> told{}; // the tag, the angles and the position, each with its height last
    // One leading byte and nine floats of 4 bytes make 37. The floats start at an odd offset,
    // which is why they are copied out and not read in place.
    ASSERT_EQ(payload.size(), 1 + sizeof told);
    std::memcpy(told.data(), payload.data() + 1, sizeof told);
    EXPECT_EQ(told[0], -9999);
    // With three values to a group, index 5 is the last of the angles, the heading: 90 for a stick
    // pushed to the right. Index 7 is z, second in the position because the height comes last; it
    // is still the 4 at which the player was added, as the walk runs along x.
    EXPECT_NEAR(told[5], 90, 0.1f);
    EXPECT_NEAR(told[7], 4, 0.1f);
}

TEST_F(MovementTest, GoesWhereTheServerSays)
{
    GMEntity& other = Add(0, 0);
    // The server counts heights last.
    other.movement.Move_SyncSrvPoint(0, 10, c_floor);
    Steps(150);
    EXPECT_NEAR(other.localPosition().z, 10, 0.2f);
    EXPECT_EQ(other.movement.moveMode(), MoveMode::NONE);
    // None of these numbers may move the entity or spoil its position, neither as a target nor
    // when set directly. Each is tried in one coordinate while the others stay sensible.
    for (const float absurd : {NAN, INFINITY, 1e30f})
    {
        other.movement.Move_SyncSrvPoint(absurd, 10, c_floor);
        other.movement.Move_SyncSrvNextPoint(0, absurd, c_floor, 0, 0, 0);
        other.SetPosition(absurd, 0, 0);
    }
    Steps(5);
    EXPECT_NEAR(other.localPosition().z, 10, 0.2f);

    // Reports of another kind come in between.
    other.SetPosition(50, c_floor, 50);
    // Three kinds of order take turns, each followed by a plain report for x 52. All targets lie
    // between 50 and 52, so an entity more than 4 away from 51 has followed a stale target or
    // mixed up the axes.
    for (int report = 0; report < 6; ++report)
    {
        if (report % 3 == 0)
            other.movement.Move_SyncSrvPointTagPlayer(0, 0, 90, 50, 50, c_floor, false);
        else if (report % 3 == 1)
            other.movement.Move_SyncSrvNextPoint(52, 50, c_floor, 50, 50, c_floor);
        else
            other.movement.Move_PathPoint(51, c_floor, 50, true);
        Steps(5);
        other.movement.Move_SyncSrvPoint(52, 50, c_floor);
        for (int i = 0; i < 20; ++i)
        {
            Step();
            EXPECT_LT(glm::distance(other.localPosition(), Vector3(51, c_floor, 50)), 4) << report;
        }
    }
}

TEST_F(MovementTest, FliesThereAtAnyPace)
{
    const Vector3 target(0, 15, 40);
    // The pace times the frame gives the length of one step: 0.2, 1, 4 and 5. The bird has to stop
    // within 0.1 of its target, so a step longer than the rest of the way must not carry it past.
    for (const auto& [speed, seconds] : {std::pair(10.0f, 0.02), {10, 0.1}, {40, 0.1}, {10, 0.5}})
    {
        GMEntity& bird = Add(0, 0);
        bird.SetPosition(0, 15, 0);
        bird.movement.surroundings.useAxisYMove = true;
        bird.moveSpeed = speed;
        bird.movement.Move_Find3D(target.x, target.y, target.z);
        Step(0.3);
        // In the shortest frames 220 steps make 4.4 seconds, enough for 44 at a pace of 10, while
        // the way is 40 long.
        Steps(220, seconds);
        EXPECT_LT(glm::distance(bird.localPosition(), target), 0.1f) << speed << " " << seconds;
        EXPECT_FALSE(bird.movement.moveing());
    }
}

TEST_F(MovementTest, JumpsAlongTheCurveOfItsGateThoughItTouchesTheNext)
{
    const Vector3 shore(0, c_floor, -10), other(0, c_floor, 10);
    // The gates lead in opposite directions, and each target lies in the box of the other gate.
    // Landing at the second one touches it, which must not send the player back.
    AddGate(1, shore, other);
    AddGate(2, other, shore);
    GMEntity& player = AddPlayer(0, -20);
    player.movement.InitJumpGateEnterEvent();
    std::string touched;
    EntityMovement::onContactJumpTrigger = [&](std::int32_t, std::int32_t code, bool)
    {
        touched += std::to_string(code);
        // Gate 2 is noted in `touched` but starts no jump. The final "12" shows that each gate
        // reported once.
        if (code != 1)
            return;
        CurveJumpVo jump;
        jump.totalTime = 1;
        jump.shiftGlideTime = jump.dropTime = {0.2f};
        jump.attachTime = 0.1f;
        player.movement.Move_CurveJump(jump);
    };
    player.SetPosition(shore);
    float before = shore.z;
    for (int i = 0; i < 80; ++i)
    {
        Step();
        EXPECT_GE(player.localPosition().z, before);
        before = player.localPosition().z;
    }
    EXPECT_EQ(touched, "12");
    EXPECT_NEAR(before, other.z, 0.01f);
    EXPECT_FALSE(player.movement.jumping());

    // A reported jump finds its gate by the code that it has now.
    AutoJumpPoint::JumpPoints[1]->setConfigCode(7);
    CurveJumpVo reported;
    // This jumper touches no gate. It is told the code, and has to end exactly at the gate's
    // target although it starts far away at 50, 50.
    reported.isSync = true;
    reported.configId = 7;
    reported.totalTime = 1;
    reported.shiftGlideTime = reported.dropTime = {0.2f};
    GMEntity& stranger = Add(50, 50);
    stranger.movement.Move_CurveJump(reported);
    Steps(80);
    EXPECT_EQ(stranger.localPosition(), other);
    EXPECT_FALSE(AutoJumpPoint::JumpPoints.contains(1));
}

TEST_F(MovementTest, WhateverTakesOverEndsAJump)
{
    GMEntity& other = Add(5, 5);
    const std::function<void(GMEntity&)> takeOvers[] = {
        [&](GMEntity& e) { e.movement.Move_SetAttachTarget(other.transform()); },
        [](GMEntity& e) { e.movement.Move_Find3D(5, 20, 5); },
        [&](GMEntity& e) { e.movement.MoveFollow_SetTarget(other.entityId(), 3, 0, 1, 50); },
        [](GMEntity& e) { e.movement.Move_SyncSrvPoint(5, 5, c_floor); },
        [](GMEntity& e) { e.movement.MoveFollow_StopImmediate(); }};
    for (std::size_t i = 0; i < std::size(takeOvers); ++i)
    {
        GMEntity& jumper = Add(0, 0);
        std::string told;
        EntityMovement::onJumpEvent = [&](std::int32_t, std::int32_t type) { told += std::to_string(type); };
        jumper.movement.Move_Jump(HighJump(), true);
        Steps(5);
        EXPECT_TRUE(jumper.movement.jumping());
        // No step follows before the checks: the order itself has to end the jump. The single 0 in
        // "10" means that the end is reported once, not again by whatever takes over.
        takeOvers[i](jumper);
        EXPECT_FALSE(jumper.movement.jumping()) << i;
        EXPECT_EQ(told, "10") << i;
    }
}

TEST_F(MovementTest, JumpsAndFallsAlikeInSlowFrames)
{
    constexpr float c_x = 100;
    // The wall is 0.2 thick. At a speed of 10, a frame of 0.4 seconds covers 4, from z 4 to 8 for
    // instance, which would leap over it if only the end of each step were looked at.
    Box("wall", "Floor", {c_x, c_floor + 5, 6}, {20, 10, 0.2f});
    for (const double seconds : {0.02, 0.1, 0.4})
    {
        const auto land = [&](GMEntity& jumper)
        {
            // Starts at the floor, so it changes only when some frame leaves the jumper below it.
            // The exact comparison allows no sinking in, not even for one frame.
            float lowest = c_floor;
            for (double time = 0; time < 6; time += seconds)
            {
                Step(seconds);
                lowest = std::min(lowest, jumper.localPosition().y);
            }
            EXPECT_EQ(lowest, c_floor) << seconds;
            EXPECT_FALSE(jumper.movement.jumping()) << seconds;
        };
        JumpVo fall = HighJump();
        fall.isForceDrop = true;
        // A plain fall through 60 at this rate takes 2 seconds and ends at a speed of 60, which is
        // up to 24 in one frame of 0.4 seconds. The floor must stop it all the same.
        fall.dropAcceleraV = -30;
        GMEntity& falling = Add(0, 0);
        falling.SetPosition(0, 60, 0);
        falling.movement.Move_Jump(fall, true);
        land(falling);

        JumpVo leap = HighJump();
        leap.speedH = 10;
        GMEntity& before = Add(c_x, 0);
        before.movement.Move_Jump(leap, true);
        land(before);
        EXPECT_LT(before.localPosition().z, 6) << seconds;

        GMEntity& other = Add(-100, 0); // as another client reports it
        other.movement.Move_Jump(leap, false);
        other.movement.Jump_StateChange(JumpState::StartJump);
        Steps(2, seconds);
        // Two frames at a horizontal speed of 10 give 20 times the length of a frame: 0.4, 2 and
        // 8. The reported jump therefore loses no part of its first frame.
        EXPECT_NEAR(other.localPosition().z, 20 * seconds, 0.01) << seconds;

        leap.speedH = 0;
        leap.upAcceleraV = -14;
        // The rise ends after 5 / 14, about 0.36 seconds, within a single frame of 0.4. Plain
        // ballistics leave it at 5 * 0.4 - 7 * 0.16 = 0.88 after that frame, so it has to be seen
        // above the floor even there.
        leap.shiftGlideTime = 1;
        GMEntity& onTheSpot = Add(-50, 0);
        onTheSpot.movement.Move_Jump(leap, true);
        Step(seconds);
        EXPECT_GT(onTheSpot.localPosition().y, c_floor) << seconds;
        land(onTheSpot);
    }
}

TEST_F(MovementTest, JumpsUpAHillsideAndBeforeAWallAboveTheGround)
{
    constexpr float c_slope = 35; // degrees
    const float rise = std::tan(glm::radians(c_slope));
    const Quaternion tilt = FromEuler(-c_slope, 0, 0);
    // The offset puts the near upper edge of the tilted box at z 0 on the floor. From there the
    // surface climbs by `rise`, about 0.7 for each unit of z, so at z 5 the ground is about 3.5
    // higher.
    BoxCollider& hill =
        Box("hill", "Floor", Vector3(0, c_floor, 0) + tilt * Vector3(0, -5, 50), {20, 10, 100});
    hill.transform()->setRotation(tilt);
    JumpVo leap = HighJump();
    leap.speedV = 7;
    leap.upAcceleraV = leap.dropAcceleraV = -14;
    for (const float speed : {5.0f, 10.0f})
    {
        GMEntity& rider = Add(0, 5);
        rider.SetPosition(0, c_floor + 5 * rise, 5);
        leap.speedH = speed;
        rider.movement.Move_Jump(leap, true);
        // Checked after every step until the jump ends: the rider must not be pushed back along z,
        // nor dip below the slope by more than 0.01.
        for (float last = 5; rider.movement.jumping(); last = rider.localPosition().z)
        {
            Step();
            EXPECT_GE(rider.localPosition().z, last) << speed;
            EXPECT_GE(rider.localPosition().y, c_floor + rider.localPosition().z * rise - 0.01f) << speed;
        }
    }

    Box("wall", "Floor", {100, c_floor + 5, 6}, {20, 10, 0.2f});
    // Close to the wall, whose near face is at 5.9. The jump has to go on in place without pushing
    // the jumper under the floor or through to the other side.
    GMEntity& before = Add(100, 5.5f);
    leap.speedH = 5;
    before.movement.Move_Jump(leap, true);
    while (before.movement.jumping())
    {
        Step();
        EXPECT_GE(before.localPosition().y, c_floor);
    }
    EXPECT_LT(before.localPosition().z, 6);
}

TEST_F(MovementTest, AJumpEndsWhateverIsReportedOfIt)
{
    using State = JumpState;
    Steps(500); // the game has run for a while
    struct Case
    {
        bool isKnown; ///< it was told to jump before
        std::vector<State> reports;
    };
    // Reports come twice, leave out states, arrive for a jump that was never announced, or start
    // again after the landing. In each case the entity must be out of the jump in the end.
    const Case cases[] = {{true, {State::StartJump, State::StartJump, State::Glide, State::Glide}},
                          {true, {State::StartJump, State::Fall, State::Reach, State::Reach}},
                          {false, {State::Fall}},
                          {false, {State::StartJump, State::Reach, State::StartJump}}};
    for (std::size_t i = 0; i < std::size(cases); ++i)
    {
        GMEntity& other = Add(0, 0);
        other.SetPosition(0, c_floor + 3, 0);
        if (cases[i].isKnown)
            other.movement.Move_Jump(HighJump(), false);
        for (const State state : cases[i].reports)
        {
            other.movement.Jump_StateChange(state);
            Step();
        }
        // Relies on the order of the JumpState values: a list that ends with a state before Fall,
        // as the last one does with StartJump, gets the Fall that brings the entity down.
        if (cases[i].reports.back() < State::Fall)
            other.movement.Jump_StateChange(State::Fall);
        Steps(100);
        EXPECT_FALSE(other.movement.isInJump()) << i;
    }
}

TEST_F(MovementTest, JumpsThatCannotBeAreRefused)
{
    AddGate(5, {0, c_floor, 0}, {0, c_floor, 5});
    GMEntity& jumper = Add(0, 0);
    // Spoils one field at a time through a pointer to member, so each number is tested by itself
    // while the rest of the jump stays usable.
    for (float JumpVo::*number : {&JumpVo::speedV, &JumpVo::upAcceleraV, &JumpVo::dropAcceleraV,
                                  &JumpVo::startTime, &JumpVo::dropTime, &JumpVo::attachTime})
    {
        JumpVo jump = HighJump();
        jump.*number = NAN;
        jumper.movement.Move_Jump(jump, true);
        TakeLog("no such jump");
        EXPECT_FALSE(jumper.movement.isInJump());
    }
    for (float CurveJumpVo::*number :
         {&CurveJumpVo::totalTime, &CurveJumpVo::attachTime, &CurveJumpVo::currentTime})
    {
        CurveJumpVo jump;
        jump.isSync = true;
        // Gate 5 was added above, so the jump is not refused for want of a gate.
        jump.configId = 5;
        jump.shiftGlideTime = jump.dropTime = {0.1f};
        jump.*number = NAN;
        jumper.movement.Move_CurveJump(jump);
        TakeLog("no gate 5");
        EXPECT_FALSE(jumper.movement.isInJump());
    }
}

TEST_F(MovementTest, LowLandUnderARoofIsGroundLikeAnyOther)
{
    constexpr float c_low = -1, c_x = 300;
    // The box is 1 thick and its centre lies half of that below c_low, which puts its surface
    // exactly at c_low. At x 250 to 350 it is also clear of the main floor, which ends at 200.
    Box("low", "Floor", {c_x, c_low - 0.5f, 0}, {100, 1, 100});
    // The underside is at 8.5, well above the entities. A search for the ground that began above
    // it would meet the roof first and lift them onto it.
    Box("roof", "Floor", {c_x, 9, 0}, {100, 1, 100});
    const std::function<void(GMEntity&)> orders[] = {
        [](GMEntity& e) { e.movement.Move_PathPoint(c_x, c_low, 5, false); },
        [](GMEntity& e) { e.movement.Move_SyncSrvPoint(c_x, 5, c_low); },
        [](GMEntity& e) { e.movement.Move_SyncSrvNextPoint(c_x, 5, c_low, c_x, 0, c_low); },
        [](GMEntity& e) { e.movement.motion.Motion_TweenPosition(c_x, c_low, 5, 1, true, 1, 0); },
        [](GMEntity& e)
        {
            JumpVo jump = HighJump();
            // Enough to come down near z 5, which the check allows to be off by 1.
            jump.speedH = 2.75f;
            e.movement.Move_Jump(jump, true);
        }};
    for (std::size_t i = 0; i < std::size(orders); ++i)
    {
        GMEntity& entity = Add(c_x, 0);
        entity.SetPosition(c_x, c_low, 0);
        orders[i](entity);
        Steps(150);
        EXPECT_NEAR(entity.localPosition().y, c_low, 0.01f) << i;
        EXPECT_NEAR(entity.localPosition().z, 5, 1) << i;
        EXPECT_FALSE(entity.movement.jumping()) << i;
    }
}

TEST_F(MovementTest, APetLeftBehindComesDownBesideItsOwner)
{
    constexpr float c_hill = 3;
    Box("hill", "Floor", {0, c_floor + c_hill / 2, 0}, {6, c_hill, 6});
    GMEntity& owner = Add(0, 0);
    owner.SetPosition(0, c_floor + c_hill, 0);
    GMEntity& pet = Add(0, -50);
    // The pet is 50 away, beyond the 18 given last, so it is set down near its owner and does not
    // walk. It ends 5 behind, at z -5; the hill reaches to -3, so the ground there is the floor
    // and not the owner's height.
    pet.movement.MoveFollow_SetTarget(owner.entityId(), 5, 0, 5, 18);
    Steps(3);
    EXPECT_EQ(pet.localPosition(), Vector3(0, c_floor, -5));
    // The owner stands 3 higher and 5 away. Facing it directly would tip the pet by about 31
    // degrees, but it has to stay level.
    EXPECT_NEAR(pet.transform()->localEulerAngles().x, 0, 0.01f);
}

TEST_F(MovementTest, StaysWhereItIsWithoutTheCurve)
{
    GMEntity& entity = Add(3, 4);
    entity.movement.motion.Motion_CurvePosition(5, c_floor, 5, 1, 4711, false, false, 0, 1);
    TakeLog("curveId=4711");
    Steps(5);
    EXPECT_EQ(entity.localPosition(), Vector3(3, c_floor, 4));
    // The refused motion must not leave the entity stuck: an ordinary path right after it still
    // works.
    entity.movement.Move_PathPoint(3, c_floor, 6, false);
    Steps(40);
    EXPECT_NEAR(entity.localPosition().z, 6, 0.1f);

    // Nor do a length that is no number, and a bone of its own, lead anywhere.
    SportLibrary::sl = New<SportLibrary>();
    const SportLibrary::SportCurveObject* known = SportLibrary::sl->AddCurve(false);
    known->sportCurve->curveFoward = Curve::Linear(0, 0, 1, 1);
    // The curve exists this time, so the length is what must be refused.
    entity.movement.motion.Motion_CurvePosition(5, c_floor, 5, NAN, known->curveId, false, false, 0, 1);
    // A seat that hangs on the entity itself would move along with it and carry it ever further.
    entity.movement.Move_SetAttachTarget(SceneObject::Make("bone", entity.transform())->transform());
    Steps(5);
    EXPECT_FALSE(entity.movement.motion.isMotioning());
    EXPECT_EQ(entity.movement.moveMode(), MoveMode::NONE);
    EXPECT_NEAR(entity.localPosition().z, 6, 0.1f);
}

TEST_F(MovementTest, WhatAListenerOrdersIsDoneWhateverEnded)
{
    // By how it moves first: the notification that gives the next order, a jump or a walk.
    struct Case
    {
        const char* name;
        std::function<void(GMEntity&)> first;
        bool isJump;
    };
    const Case cases[] = {
        {"path", [](GMEntity& e) { e.movement.Move_PathPoint(e.localPosition().x, c_floor, 1, false); },
         false},
        {"trail", [](GMEntity& e) { e.movement.Move_SyncSrvPoint(e.localPosition().x, 1, c_floor); }, false},
        {"flight", [](GMEntity& e) { e.movement.Move_Find3D(e.localPosition().x, c_floor, 1); }, false},
        {"jump", [](GMEntity& e) { e.movement.Move_Jump(HighJump(), true); }, true},
        {"curve",
         [](GMEntity& e)
         {
             CurveJumpVo jump;
             jump.isSync = true;
             jump.configId = 3;
             jump.totalTime = 0.3f;
             jump.shiftGlideTime = jump.dropTime = {0.1f};
             e.movement.Move_CurveJump(jump);
         },
         true}};
    AddGate(3, {0, c_floor, 0}, {0, c_floor, 1});
    for (const Case& one : cases)
        for (const bool jumpsNext : {false, true})
        {
            SCOPED_TRACE(one.name + std::string(jumpsNext ? " jump" : " path"));
            GMEntity& entity = Add(0, 0);
            entity.movement.movecallLevel = 1;
            std::string jumps;
            bool hasOrdered = false;
            const auto order = [&]
            {
                // Lets through the first notification alone. The new move or jump ends too, and
                // without this its end would give the order again.
                if (std::exchange(hasOrdered, true))
                    return;
                if (jumpsNext)
                    entity.movement.Move_Jump(HighJump(), true);
                else
                    entity.movement.Move_PathPoint(20, c_floor, 0, false);
            };
            EntityMovement::onMoveEvent = [&](std::int32_t, std::int32_t type)
            {
                if (type == 0 && !one.isJump)
                    order();
            };
            EntityMovement::onJumpStateChange = [&](std::int32_t, std::int32_t state, std::int32_t)
            {
                jumps += std::to_string(state);
                if (state == 0 && one.isJump)
                    order();
            };
            one.first(entity);
            StepUntil([&] { return hasOrdered; });
            // Checked in the same step in which the listener gave its order. What ends the first
            // move runs on after the listener returns, and must not undo the new jump or path.
            EXPECT_EQ(entity.movement.jumping(), jumpsNext);
            // The new jump has already reported state 1 by now, so "2340" is what is left of it. A
            // path reports no jump states at all.
            jumps.clear();
            Steps(300);
            EXPECT_EQ(jumps, jumpsNext ? "2340" : "");
            EXPECT_FALSE(entity.movement.jumping());
            EXPECT_EQ(entity.movement.moveMode(), MoveMode::NONE);
            // After a path, the entity has to be at x 20 as well, not merely at rest.
            EXPECT_TRUE(jumpsNext || std::abs(entity.localPosition().x - 20) < 0.1f);
        }

    // One jump follows the other: nobody hears that the first has ended once the second is under way.
    GMEntity& jumper = Add(0, 0);
    std::string told;
    int left = 1;
    EntityMovement::onJumpStateChange = [&](std::int32_t, std::int32_t state, std::int32_t)
    { told += std::to_string(state); };
    EntityMovement::onJumpEvent = [&](std::int32_t, std::int32_t type)
    {
        if (type == 0 && left-- > 0)
            jumper.movement.Move_Jump(HighJump(), true);
    };
    jumper.movement.Move_Jump(HighJump(), true);
    Steps(300);
    // The first jump gives 1234 without a 0, because the second starts in the listener before the
    // end could be reported. The second one runs through to its 0.
    EXPECT_EQ(told, "123412340");
}

TEST_F(MovementTest, AStepEndsWhereAListenerEndsIt)
{
    // Its top is 4 above the floor and its edge at x 2. At a pace of 7, a frame of 0.5 seconds
    // covers 3.5, so the slowest case is past the edge in its first step.
    Box("ledge", "Floor", {0, c_floor + 2, 0}, {4, 4, 4});
    for (const double seconds : {0.02, 0.1, 0.5})
    {
        GMEntity& player = AddPlayer(0, 0);
        player.SetPosition(0, c_floor + 4, 0);
        player.moveSpeed = 7;
        player.movement.movecallLevel = 2;
        std::string told;
        EntityMovement::onMoveEvent = [&](std::int32_t, std::int32_t type) { told += std::to_string(type); };
        EntityMovement::onHighJump = [&](std::int32_t, Vector3 way)
        {
            // The listener has to be asked before the entity drops, so that its own fall can begin
            // at the height of the ledge.
            EXPECT_NEAR(player.localPosition().y, c_floor + 4, 0.1f) << "it falls already";
            JumpVo fall = HighJump();
            fall.dir = way;
            fall.dropSpeedH = 4;
            fall.isForceDrop = true;
            player.movement.Move_Jump(fall, true);
        };
        player.movement.Move_HV(1, 0);
        // One second in all: 50, 10 or 2 steps. Reaching the edge takes about 0.3 seconds, and a
        // plain fall of 4 at 9 takes about 0.94, so the player is still in the air when its mode
        // is checked.
        Steps(std::lround(1 / seconds), seconds);
        EXPECT_EQ(player.movement.moveMode(), MoveMode::JUMP_MOVE);
        EXPECT_EQ(told.back(), '0');
        Steps(100);
        EXPECT_NEAR(player.localPosition().y, c_floor, 0.1f);
    }
}

TEST_F(MovementTest, ABoulderIsInTheWayInSlowFramesToo)
{
    Box("boulder", "Floor", {0, c_floor + 1, 5}, {2, 2, 2});
    const std::function<void(GMEntity&)> orders[] = {
        [](GMEntity& e) { e.movement.Move_HV(0, 1); },
        [](GMEntity& e) { e.movement.Move_SyncSrvPointTagPlayer(0, 0, 0, 0, 0, c_floor, false); }};
    for (std::size_t i = 0; i < std::size(orders); ++i)
        for (const double seconds : {0.02, 0.1, 0.5})
        {
            GMEntity& walker = AddPlayer();
            orders[i](walker);
            Steps(std::lround(2 / seconds), seconds);
            // The near face of the boulder is at z 4, and the walker has to stop in front of it,
            // around 3.5. Both orders would otherwise lead straight on along z.
            EXPECT_LT(glm::distance(walker.localPosition(), Vector3(0, c_floor, 3.5f)), 0.5f)
                << i << " " << seconds;
        }

    GMEntity& rocket = AddPlayer(50, 0);
    // So fast that a step divided into short pieces would need an enormous number of them. The
    // work for one frame and the distance covered have to be limited.
    rocket.moveSpeed = 1e9f;
    rocket.movement.Move_HV(0, 1);
    Steps(3); // takes no longer
    EXPECT_LT(glm::length(rocket.localPosition()), 1e3f);
}

TEST_F(MovementTest, ManyPointsAreWalkedAsFastAsOne)
{
    for (const double seconds : {0.02, 0.1})
        for (const bool isReported : {false, true})
        {
            GMEntity& walker = Add(-50, 0);
            walker.moveSpeed = 10;
            // Sixty points, 0.5 apart, reach to z 30, more than the 20 that a pace of 10 covers in
            // 2 seconds. In a frame of 0.1 the walker passes two of them, and must not lose the
            // rest of the step at each.
            for (int i = 1; i <= 60; ++i)
                if (!isReported)
                    walker.movement.Move_PathPoint(-50, c_floor, float(i) * 0.5f, true);
            float paced = 0; // a trail of one or two places
            for (double time = 0; time < 2; time += seconds, paced += float(seconds) * 10)
            {
                // The reported place moves on by the walker's own pace, so the trail is kept short
                // and the walker has to keep up with it.
                if (isReported)
                    walker.movement.Move_SyncSrvPoint(-50, paced, c_floor);
                Step(seconds);
            }
            EXPECT_NEAR(walker.localPosition().z, 20, 2.1) << seconds << isReported;
        }
}

TEST_F(MovementTest, AnOrderInEachFrameCostsNoTime)
{
    const std::function<void(GMEntity&)> orders[] = {
        [](GMEntity& e) { e.movement.Move_PathPoint(100, c_floor, 50, false); },
        [](GMEntity& e) { e.movement.Move_Find3D(100, c_floor, 50); },
        [](GMEntity& e)
        {
            e.movement.Move_SyncSrvNextPoint(100, 50, c_floor, 100, 0, c_floor);
            e.movement.Move_PathPoint(100, c_floor, 50, true);
        }};
    for (std::size_t i = 0; i < std::size(orders); ++i)
    {
        GMEntity& chaser = Add(100, 0);
        // Repeats the same order in every frame. If each one threw away the time of the current
        // step, the chaser would fall behind or stand still.
        Manager::onUpdateEvent = [&] { orders[i](chaser); };
        Steps(21, 0.1);
        EXPECT_NEAR(chaser.localPosition().z, 10, 0.6f) << i;
        // The listener refers to `chaser` and `i`, which do not outlive this loop, so it is taken
        // off before they go.
        Manager::onUpdateEvent = nullptr;
    }
}

TEST_F(MovementTest, WhoeverIsStoppedStays)
{
    const std::function<void(GMEntity&)> orders[] = {
        [](GMEntity& e) { e.movement.Move_HV(0, 1); },
        [](GMEntity& e)
        {
            e.movement.surroundings.useAxisYMove = true;
            e.movement.Move_HVZ(0, 1, 0);
        },
        [](GMEntity& e) { e.movement.Move_PathPoint(0, c_floor, 5, false); },
        [](GMEntity& e) { e.movement.Move_SyncSrvNextPoint(0, 5, c_floor, 0, 0, c_floor); },
        [](GMEntity& e) { e.movement.Move_SyncSrvPointTagPlayer(0, 0, 0, 0, 0, c_floor, false); }};
    for (std::size_t i = 0; i < std::size(orders); ++i)
        for (const int steps : {0, 3})
        {
            GMEntity& entity = Add(0, 0);
            orders[i](entity);
            Steps(steps);
            entity.movement.Move_Stop();
            const float stopped = entity.localPosition().z;
            Steps(20);
            EXPECT_EQ(entity.localPosition().z, stopped) << i << " " << steps;
            EXPECT_EQ(entity.movement.moveMode(), MoveMode::NONE) << i << " " << steps;
        }
}

TEST_F(MovementTest, WhoeverIsSentToWhereHeIsArrives)
{
    NavMeshBuilder ground;
    // Two triangles over the same diagonal form a square of 18 by 18 at floor height. Without this
    // mesh Move_NavMeshFind would have nothing to find a path on.
    ground.AddTriangles(std::array{Vector3(-9, c_floor, -9), Vector3(-9, c_floor, 9), Vector3(9, c_floor, 9),
                                   Vector3(9, c_floor, -9)},
                        std::array{0u, 1u, 2u, 0u, 2u, 3u}, NavMeshAreas::Find("Walkable"));
    Scenes::active()->Data<SceneNavigation>().setMesh(ground.Build({}));
    const std::function<void(GMEntity&)> orders[] = {
        [](GMEntity& e) { e.movement.Move_NavMeshFind(0, c_floor, 5); },
        [](GMEntity& e) { e.movement.Move_PathPoint(0, c_floor, 5, false); },
        [](GMEntity& e) { e.movement.Move_Find3D(0, c_floor, 5); },
        [](GMEntity& e) { e.movement.Move_SyncSrvPoint(0, 5, c_floor); },
        [](GMEntity& e) { e.movement.Move_SyncSrvNextPoint(0, 5, c_floor, 0, 5, c_floor); }};
    for (std::size_t i = 0; i < std::size(orders); ++i)
    {
        GMEntity& entity = Add(0, 0);
        entity.movement.movecallLevel = 1;
        std::string told;
        EntityMovement::onMoveEvent = [&](std::int32_t, std::int32_t type) { told += std::to_string(type); };
        // The first round walks to the target. In the other three the entity is already there, and
        // still has to report one start and one end, also in slow frames.
        for (const double seconds : {0.02, 0.02, 0.1, 0.5})
        {
            told.clear();
            orders[i](entity);
            Steps(100, seconds);
            EXPECT_EQ(told, "10") << i << " " << seconds;
            EXPECT_EQ(entity.movement.moveMode(), MoveMode::NONE) << i;
            EXPECT_LT(glm::distance(entity.localPosition(), Vector3(0, c_floor, 5)), 0.15f) << i;
        }
    }

    // A path that leads nowhere is over at once.
    GMEntity& entity = Add(0, 0);
    entity.movement.Move_NavMeshPath(*New<NavMeshPath>());
    Steps(2);
    EXPECT_EQ(entity.movement.moveMode(), MoveMode::NONE);
}

TEST_F(MovementTest, WhoeverIsCarriedAwayStillGoesWhereHeWasSent)
{
    const std::function<void(GMEntity&)> orders[] = {
        [](GMEntity& e) { e.movement.Move_SyncSrvPoint(0, 5, c_floor); },
        [](GMEntity& e) { e.movement.Move_PathPoint(0, c_floor, 5, false); }};
    for (std::size_t i = 0; i < std::size(orders); ++i)
        for (const auto& [x, z] :
             {std::pair(0.0f, 60.0f), {0.0f, 10.0f}, {50.0f, 0.0f}}) // far off, past it, aside
            for (const double seconds : {0.02, 0.1, 0.5})
            {
                GMEntity& entity = Add(0, 0);
                orders[i](entity);
                Step();
                // Carries the entity off in half a second while its order stands. The target is at
                // z 5, so 60 is far beyond it, 10 just past it, and x 50 to the side.
                entity.movement.motion.Motion_TweenPosition(x, c_floor, z, 0.5f, true, 1, 0.1f);
                // Twenty seconds in frames of any length. The way back from z 60 is 55 long, about
                // 11 seconds at a pace of 5.
                Steps(std::lround(20 / seconds), seconds);
                EXPECT_LT(glm::distance(entity.localPosition(), Vector3(0, c_floor, 5)), 0.1f)
                    << i << " " << x << " " << z << " " << seconds;
                EXPECT_FALSE(entity.movement.moveing());
            }
}

TEST_F(MovementTest, WhoeverIsPutElsewhereGoesOnFromThere)
{
    const std::function<void(GMEntity&)> orders[] = {
        [](GMEntity& e) { e.movement.Move_PathPoint(0, c_floor, 10, false); },
        [](GMEntity& e) { e.movement.Move_SyncSrvPoint(0, 10, c_floor); },
        [](GMEntity& e) { e.movement.Move_SyncSrvNextPoint(0, 10, c_floor, 0, 0, c_floor); }};
    for (std::size_t i = 0; i < std::size(orders); ++i)
    {
        GMEntity& entity = Add(0, 0);
        orders[i](entity);
        Steps(20);
        entity.SetPosition(5, c_floor, 5);
        Steps(2);
        // Two steps later it must still be near the new place, not pulled back to the line it was
        // walking on. From there the order is carried out to its end.
        EXPECT_NEAR(entity.localPosition().x, 5, 0.5f) << i;
        Steps(200);
        EXPECT_LT(glm::distance(entity.localPosition(), Vector3(0, c_floor, 10)), 0.1f) << i;
    }
}

TEST_F(MovementTest, NobodyRunsOnWithoutAStick)
{
    const Ref<VirtualInputManager::VirtualAxis> stick = New<VirtualInputManager::VirtualAxis>("Vertical");
    VirtualInputManager::RegisterVirtualAxis(stick);
    for (const bool swims : {false, true})
    {
        GMEntity& player = AddPlayer();
        player.movement.stick.setJoystickEnabled(true);
        player.movement.surroundings.useAxisYMove = swims;
        stick->Update(1);
        Steps(10);
        EXPECT_TRUE(player.movement.moveing());
        // The axis still reads 1. Switching the stick off has to end the walk by itself, on the
        // ground as well as with movement along y.
        player.movement.stick.setJoystickEnabled(false);
        Steps(2);
        EXPECT_FALSE(player.movement.moveing());

        // What the scripts order instead goes on.
        player.movement.stick.setJoystickEnabled(true);
        Steps(5);
        // This order takes over from the stick, so switching the stick off afterwards must not
        // cancel it.
        player.movement.Move_SyncSrvPoint(8, 0, c_floor);
        player.movement.stick.setJoystickEnabled(false);
        Steps(5);
        EXPECT_EQ(player.movement.moveMode(), MoveMode::SYNC_POINT);
    }
}

TEST_F(MovementTest, TheStickLeadsNobodyWhomItsListenerHasTakenFromIt)
{
    const Ref<VirtualInputManager::VirtualAxis> stick = New<VirtualInputManager::VirtualAxis>("Vertical");
    VirtualInputManager::RegisterVirtualAxis(stick);
    GMEntity& other = Add(20, 0);
    const std::pair<const char*, std::function<void(GMEntity&)>> acts[] = {
        {"disabled", [](GMEntity& e) { e.movement.stick.setJoystickEnabled(false); }},
        {"given to another",
         [&](GMEntity& e)
         {
             e.movement.stick.setJoystickEnabled(false);
             other.movement.stick.setJoystickEnabled(true);
         }},
        {"cached", [](GMEntity& e) { Manager::CacheEntity(e.entityId()); }},
        {"deleted", [](GMEntity& e) { Manager::DeleteEntity(e.entityId()); }},
        {"without an object", [](GMEntity& e) { DestroyNow(e.gameObject()); }}};
    for (const int before : {0, 5}) // steps for which it has led
        for (const auto& [name, act] : acts)
        {
            SCOPED_TRACE(name);
            // A Ref, because some of the acts delete the entity or its object while the checks
            // below still read its movement.
            const Ref<GMEntity> player = &AddPlayer();
            player->movement.stick.setJoystickEnabled(true);
            stick->Update(1);
            Steps(before);
            player->movement.stick.onJoystickEvent = [&](float, float)
            {
                // Runs in the middle of the stick's own update. When it returns, the update has to
                // notice that the entity may no longer be led, and must not start a move with the
                // values it has already read.
                act(*player);
                return true;
            };
            Steps(3);
            EXPECT_EQ(player->movement.moveMode(), MoveMode::NONE);
            EXPECT_FALSE(player->movement.moveing());
            // Lets go of the stick, so that the next case begins at rest and whoever has been
            // given it stops too.
            stick->Update(0);
            Steps(3);
        }
    // The other entity is led only in the cases that hand it the stick, so it shows that the stick
    // itself goes on working.
    EXPECT_GT(other.localPosition().z, 0);
}

TEST_F(MovementTest, WhoeverLosesTheSeatStaysThereUntilDetached)
{
    const auto seatAt = [](Vector3 place)
    {
        const Ref<Transform> seat = SceneObject::Make("seat")->transform();
        seat->setPosition(place);
        return seat;
    };
    GMEntity& entity = Add(0, 0);
    const Vector3 high(0, 30, 0), higher(5, 40, 5);
    for (const Vector3 place : {high, higher})
    {
        const Ref<Transform> seat = seatAt(place);
        entity.movement.Move_SetAttachTarget(seat);
        Steps(2);
        EXPECT_EQ(entity.localPosition(), place);
        // Only the seat goes. The entity keeps both its place and the attached mode until the next
        // order, so it does not drop from 30 or 40 up.
        DestroyNow(seat->sceneObject());
        Steps(5);
        EXPECT_EQ(entity.localPosition(), place);
        EXPECT_EQ(entity.movement.moveMode(), MoveMode::SPECIAL_ATTACHTARGET);
    }
    const Ref<Transform> brief = seatAt(high);
    entity.movement.Move_SetAttachTarget(brief);
    // Destroyed before any step, so the entity never got to this seat and stays where the last one
    // was.
    DestroyNow(brief->sceneObject());
    Steps(5);
    EXPECT_EQ(entity.localPosition(), higher) << "it never sat there";
    // Detaching sets it on the ground below at once, with no step in between, and keeps x and z.
    entity.movement.Move_SetAttachTarget(nullptr);
    EXPECT_EQ(entity.localPosition(), Vector3(5, c_floor, 5));
    EXPECT_EQ(entity.movement.moveMode(), MoveMode::NONE);
}

TEST_F(MovementTest, AReleasedStickLeavesTheJumpAsItIs)
{
    for (const double seconds : {0.02, 0.1, 0.4})
    {
        JumpVo leap = HighJump();
        leap.speedH = 5;
        leap.upAcceleraV = -9;
        float landed[2];
        for (const int release : {0, 1})
        {
            GMEntity& jumper = Add(0, 0);
            jumper.movement.Move_Jump(leap, true);
            Step(seconds);
            // Letting go of the stick in mid-air would end a walk, but must not take the speed
            // from a jump. Both jumps are compared after the same number of steps, whether or not
            // they have landed.
            if (release)
                jumper.movement.Move_HV(0, 0);
            Steps(10, seconds);
            landed[release] = jumper.localPosition().z;
        }
        EXPECT_NEAR(landed[1], landed[0], 0.01f) << seconds;
    }

    // On the spot there is no direction to turn to.
    GMEntity& jumper = Add(0, 0);
    jumper.SetEulerAngles(0, 120, 0);
    JumpVo hop = HighJump();
    hop.dir = c_zero;
    jumper.movement.Move_Jump(hop, true);
    Steps(5);
    EXPECT_NEAR(jumper.transform()->localEulerAngles().y, 120, 0.01f);
}

TEST_F(MovementTest, WhatLeansStandsUprightOnLevelGround)
{
    // The upper side lies about 0.53 above the floor at z 0 and falls by 0.36 for each unit of z,
    // so it meets the level ground near z 1.5. At z -5 it is about 2.3 above the floor.
    BoxCollider& slope = Box("slope", "Floor", {100, c_floor, 0}, {20, 1, 20});
    slope.transform()->setEulerAngles({20, 0, 0}); // down towards +z, and into the level ground
    const std::function<void(GMEntity&)> reports[] = {
        [](GMEntity& e) { e.movement.Move_SyncSrvPoint(100, e.localPosition().z + 2, c_floor); },
        [](GMEntity& e) {
            e.movement.Move_SyncSrvPointTagPlayer(0, 0, 0, 100, e.localPosition().z, e.localPosition().y,
                                                  false);
        }};
    for (std::size_t i = 0; i < std::size(reports); ++i)
    {
        GMEntity& beast = Add(100, -5);
        beast.SetPosition(100, c_floor + 6, -5, 20);
        beast.movement.turn.setUseGroundNormal(true);
        const float high = beast.localPosition().y;
        EXPECT_GT(high, c_floor + 1);
        float steepest = 0;
        for (int frame = 0; frame < 400; ++frame)
        {
            // Reports come every tenth frame and end at z 20, so the last frames show how the
            // beast stands once nobody moves it.
            if (frame % 10 == 0 && beast.localPosition().z < 20)
                reports[i](beast);
            Step();
            steepest = std::max(steepest, beast.transform()->eulerAngles().x);
        }
        EXPECT_GT(beast.localPosition().z, 15) << i;
        // The lean has to reach the 20 degrees of the slope without going far beyond it, for
        // instance where slope and floor meet.
        EXPECT_NEAR(steepest, 20, 3) << i;
        EXPECT_NEAR((beast.transform()->up()).y, 1, 0.001f) << i;
    }
}

TEST_F(MovementTest, ACompanionWalksAndStopsWhenNobodyLeads)
{
    GMEntity& leader = Add(0, 0);
    leader.moveSpeed = 3;
    GMEntity& pet = Add(0, -12);
    Steps(50);
    pet.movement.MoveFollow_SetTarget(leader.entityId(), 5, 0, 2, 18);
    leader.movement.Move_PathPoint(0, c_floor, 50, false);
    float before = pet.localPosition().z;
    for (int i = 0; i < 50; ++i)
    {
        Step();
        // The pet is 12 away, within the limit of 18, so it has to walk. A step of 0.2 or more
        // would mean that it was put there instead.
        EXPECT_LT(pet.localPosition().z - before, 0.2f);
        before = pet.localPosition().z;
    }
    EXPECT_GT(before, -10);
    EXPECT_TRUE(pet.movement.moveing());

    // Told again, it stands until the delay is over.
    pet.movement.MoveFollow_SetTarget(leader.entityId(), 5, 0.5f, 2, 18);
    Step();
    EXPECT_FALSE(pet.movement.moveing());
    Steps(30);
    EXPECT_TRUE(pet.movement.moveing());
    Manager::DeleteEntity(leader.entityId());
    Steps(2);
    EXPECT_FALSE(pet.movement.moveing());
}

TEST_F(MovementTest, APlayerWhoIsNoLongerReportedStaysOnTheLastFloor)
{
    GMEntity& other = Add(195, 0); // the floor ends at 200
    // A single report with heading 90 at x 195, after which nothing more comes. The entity may go
    // on for a while, but not beyond the edge at 200.
    other.movement.Move_SyncSrvPointTagPlayer(0, 0, 90, 195, 0, c_floor, false);
    Steps(200);
    EXPECT_LT(other.localPosition().x, 200.1f);
    EXPECT_FALSE(other.movement.moveing());
    // The message may appear a few times, but not in each of the 200 steps.
    EXPECT_LT(std::ranges::count_if(log(), [](const std::string& line)
                                    { return line.find("没有逻辑地表") != std::string::npos; }),
              15);

    // In slow frames a fast one is always far ahead of where it was.
    GMEntity& bird = Add(0, 0);
    bird.moveSpeed = 100;
    bird.movement.surroundings.useAxisYMove = true;
    bird.movement.Move_SyncSrvPointTagPlayer(0, 0, 90, 0, 0, 30, false);
    Steps(30, 0.1);
    // One frame covers 10, so 30 frames would lead to 300. It must stop after about 11 of them,
    // and not at the first ones merely because it is already far from the reported place.
    EXPECT_NEAR(bird.localPosition().x, 110, 11);
    EXPECT_FALSE(bird.movement.moveing());
}
} // namespace
