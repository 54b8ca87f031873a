#include "client/world/movement/AutoJumpPoint.h"
#include "tests/client/world/WorldFixture.h"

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
        object->SetActive(false);
        object->transform()->setPosition(from);
        object->AddComponent<BoxCollider>()->setSize(Vector3(4));
        auto* gate = object->AddComponent<AutoJumpPoint>();
        gate->m_ConfigCode = code;
        gate->m_IsUseCurve = true;
        gate->m_StartPos = from;
        gate->m_TargetPos = to;
        gate->curves.Own().curveFoward = Curve::Linear(0, 0, 1, 1);
        object->SetActive(true);
    }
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
        if (type == 0)
            player.movement.Move_HV(0, 1);
    };
    player.movement.Move_HV(1, 0);
    Steps(2);
    player.movement.Move_HV(0, 0);
    Steps(50);
    EXPECT_GT(player.localPosition().z, 4);
}

TEST_F(MovementTest, GoesWhereTheServerSays)
{
    GMEntity& other = Add(0, 0);
    // The server counts heights last.
    other.movement.Move_SyncSrvPoint(0, 10, c_floor);
    Steps(150);
    EXPECT_NEAR(other.localPosition().z, 10, 0.2f);
    EXPECT_EQ(other.movement.moveMode(), MoveMode::NONE);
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
    for (const auto& [speed, seconds] : {std::pair(10.0f, 0.02), {10, 0.1}, {40, 0.1}, {10, 0.5}})
    {
        GMEntity& bird = Add(0, 0);
        bird.SetPosition(0, 15, 0);
        bird.movement.surroundings.useAxisYMove = true;
        bird.moveSpeed = speed;
        bird.movement.Move_Find3D(target.x, target.y, target.z);
        Step(0.3);
        Steps(220, seconds);
        EXPECT_LT(glm::distance(bird.localPosition(), target), 0.1f) << speed << " " << seconds;
        EXPECT_FALSE(bird.movement.moveing());
    }
}

TEST_F(MovementTest, JumpsAlongTheCurveOfItsGateThoughItTouchesTheNext)
{
    const Vector3 shore(0, c_floor, -10), other(0, c_floor, 10);
    AddGate(1, shore, other);
    AddGate(2, other, shore);
    GMEntity& player = AddPlayer(0, -20);
    player.movement.InitJumpGateEnterEvent();
    std::string touched;
    EntityMovement::onContactJumpTrigger = [&](std::int32_t, std::int32_t code, bool)
    {
        touched += std::to_string(code);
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
        takeOvers[i](jumper);
        EXPECT_FALSE(jumper.movement.jumping()) << i;
        EXPECT_EQ(told, "10") << i;
    }
}

TEST_F(MovementTest, JumpsAndFallsAlikeInSlowFrames)
{
    constexpr float c_x = 100;
    Box("wall", "Floor", {c_x, c_floor + 5, 6}, {20, 10, 0.2f});
    for (const double seconds : {0.02, 0.1, 0.4})
    {
        const auto land = [&](GMEntity& jumper)
        {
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
        EXPECT_NEAR(other.localPosition().z, 20 * seconds, 0.01) << seconds;
    }
}

TEST_F(MovementTest, LowLandUnderARoofIsGroundLikeAnyOther)
{
    constexpr float c_low = -1, c_x = 300;
    Box("low", "Floor", {c_x, c_low - 0.5f, 0}, {100, 1, 100});
    Box("roof", "Floor", {c_x, 9, 0}, {100, 1, 100});
    const std::function<void(GMEntity&)> orders[] = {
        [](GMEntity& e) { e.movement.Move_PathPoint(c_x, c_low, 5, false); },
        [](GMEntity& e) { e.movement.Move_SyncSrvPoint(c_x, 5, c_low); },
        [](GMEntity& e) { e.movement.Move_SyncSrvNextPoint(c_x, 5, c_low, c_x, 0, c_low); },
        [](GMEntity& e) { e.movement.motion.Motion_TweenPosition(c_x, c_low, 5, 1, true, 1, 0); },
        [](GMEntity& e)
        {
            JumpVo jump = HighJump();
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
    pet.movement.MoveFollow_SetTarget(owner.entityId(), 5, 0, 5, 18);
    Steps(3);
    EXPECT_EQ(pet.localPosition(), Vector3(0, c_floor, -5));
    EXPECT_NEAR(pet.transform()->localEulerAngles().x, 0, 0.01f);
}

TEST_F(MovementTest, StaysWhereItIsWithoutTheCurve)
{
    GMEntity& entity = Add(3, 4);
    entity.movement.motion.Motion_CurvePosition(5, c_floor, 5, 1, 4711, false, false, 0, 1);
    TakeLog("curveId=4711");
    Steps(5);
    EXPECT_EQ(entity.localPosition(), Vector3(3, c_floor, 4));
    entity.movement.Move_PathPoint(3, c_floor, 6, false);
    Steps(40);
    EXPECT_NEAR(entity.localPosition().z, 6, 0.1f);
}
} // namespace
