/*
 * Moves a fighter about and checks where it ends up: following the server, walking around corners,
 * thrown by blows or standing on slopes. Movements are started through the move agent or, from
 * Lua, through the motion scripts, then a number of frames runs and the place is compared with
 * what speed and time give. A frame takes 0.02 seconds, so 50 steps are one second. Heights are
 * counted from c_floor, and further ground and walls are boxes given by centre and size on the
 * layers Floor and Wall.
 */
#include "client/fight/tick/SceneUtil.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/NavMeshBuilder.h"
#include "engine/physics/SceneNavigation.h"
#include "tests/client/fight/FightFixture.h"

using namespace VIrad::Fight;
using VIrad::Scene::EtMoveAgent;
using VIrad::Scene::SceneUtil;

namespace
{
// The shared entity starts at the origin, and its motion scripts are known to Lua as motions.
class FightMovesTest : public FightTest
{
protected:
    void SetUp() override
    {
        FightTest::SetUp();
        entity = Fighter(0, 0);
        move = entity->moveAgent();
        // Both speeds are 5, which makes 0.1 in a frame; the distances and frame counts below are
        // built on that.
        move->setMoveSpeed(5);
        move->m_moveSpeed = 5;
        LuaState::Set("motions", Ref(entity->motionAgent()));
        // finish counts its calls, so an end that is told twice shows up as 2.
        Lua("done = 0 function finish() done = done + 1 end");
    }
    Vector3 place() const { return PlaceOf(entity); }

    Ref<GameEntity> entity;
    EtMoveAgent* move = nullptr;
};
} // namespace

TEST_F(FightMovesTest, PlayersKeepUpWithTheServer)
{
    // A gap of 12.9 is still run, and one frame covers 0.1 of it. The next target is 13.1 away,
    // and there the player is put in place at once.
    move->SyncPlayer({12.9f, c_floor, 0}, {1, 0, 0}, false);
    Step();
    EXPECT_NEAR(place().x, 0.1, 0.05) << "it runs";
    move->SyncPlayer({13.2f, c_floor, 0}, {1, 0, 0}, false);
    Step();
    EXPECT_NEAR(place().x, 13.2, 0.001) << "it is too far behind";

    move->SyncPlayer({13.5f, c_floor, 0}, {1, 0, 0}, false);
    // The point lies behind the place already reached, seen in the direction of the run, so the
    // player must not turn back for it.
    move->SyncPointMove({11, c_floor, 0}, {1, 0, 0}, true, true);
    Steps(20);
    EXPECT_NEAR(place().x, 13.5, 0.001) << "it has passed the other one";

    // The server is late: it goes on a little, and then waits.
    int ends = 0;
    move->OnEndMove = [&] { ++ends; };
    move->SyncPlayer({14, c_floor, 0}, {1, 0, 0}, false);
    Steps(200);
    // The run goes on past 14 for three times 0.2 seconds at speed 5, which is 3 more, and ends
    // near 17. Four seconds pass, so it really has stopped there.
    EXPECT_NEAR(place().x, 14 + 3 * 0.2 * 5, 0.1);
    EXPECT_EQ(ends, 0);
    // The last argument says that this is where the run ends. Only now is the place exact and
    // OnEndMove called.
    move->SyncPlayer({18, c_floor, 0}, {1, 0, 0}, true);
    Steps(100);
    EXPECT_NEAR(place().x, 18, 0.001);
    EXPECT_EQ(ends, 1);

    // The near side of the wall is at 20.1, so running on past 20 as above would lead into it.
    Box("wall", "Wall", {20.6f, c_floor, 0}, {1, 9, 9});
    move->SyncPlayer({20, c_floor, 0}, {1, 0, 0}, false);
    Steps(200);
    EXPECT_NEAR(place().x, 20, 0.001) << "not through a wall";
}

// The callback of the end starts a new path while Stop is still at work, and Stop must not wipe
// that out. The second end is that of the new path, which must be told as well.
TEST_F(FightMovesTest, WhoeverIsStoppedMayBeSentOnAtOnce)
{
    LuaState::Set("m", Ref(move));
    Lua("ends = 0 m.OnEndMove = function() ends = ends + 1 if ends == 1 then m:PathPointMove(0, 0, 3) end "
        "end "
        "m:PathPointMove(9, 0, 0)");
    Steps(5);
    Lua("m:Stop()");
    Steps(100);
    EXPECT_LT(glm::distance(place(), Vector3(0, c_floor, 3)), 0.01);
    EXPECT_EQ(Lua("return ends"), "2");
}

// Turns to the front from the left and from the right. Taking the difference of angles matters,
// since 0 and 360 are the same direction.
TEST_F(FightMovesTest, ATurnEndsFromEitherSide)
{
    for (const float from : {45.0f, -45.0f})
    {
        entity->SetRotationV(0, from, 0, false);
        move->FaceToDir({0, 0, 1}, 10);
        Steps(35);
        EXPECT_NEAR(DeltaAngle(entity->EulerAnglesY(), 0), 0, 0.1) << from;
        // Once the turn is over it must not pull the entity back from a rotation set by hand.
        entity->SetRotationV(0, 90, 0, false);
        Steps(5);
        EXPECT_NEAR(entity->EulerAnglesY(), 90, 0.1) << from;
    }
}

TEST_F(FightMovesTest, ItFindsItsWayAroundCorners)
{
    NavMeshBuilder ground;
    // Adds a flat rectangle as two triangles over the same four corners; the y of a Vector2 is the
    // z of the world.
    const auto add = [&](Vector2 from, Vector2 to, const char* area)
    {
        ground.AddTriangles(std::array{Vector3(from.x, c_floor, from.y), Vector3(from.x, c_floor, to.y),
                                       Vector3(to.x, c_floor, to.y), Vector3(to.x, c_floor, from.y)},
                            std::array{0u, 1u, 2u, 0u, 2u, 3u}, NavMeshAreas::Find(area));
    };
    // The two rectangles form an L with its inner corner at (10, 5). The straight way from the
    // origin to (12, 25) leaves the ground, so the path has to bend there.
    add({-5, -5}, {20, 5}, "Walkable");
    add({10, 5}, {20, 30}, "Indoor");
    NavMeshSettings narrow;
    // Without a radius the ground reaches to its very edge and the path may touch the corner.
    narrow.radius = 0;
    narrow.cellSize = 0.5f;
    Scenes::active()->Data<SceneNavigation>().setMesh(ground.Build(narrow));
    EXPECT_EQ(SceneUtil::GetPointNavAreaName(15, c_floor, 20), "Indoor");
    EXPECT_TRUE(SceneUtil::PathUnimpeded(0, c_floor, 0, 15, c_floor, 25));
    EXPECT_FALSE(SceneUtil::PathUnimpeded(0, c_floor, 0, -50, c_floor, 25));

    LuaState::Set("m", Ref(move));
    // The first call returns nothing, which is not "false" either, so one check serves both.
    for (const char* way : {"m:NavFindMove(12, 10, 25)", "return m:FightNavMove(12, 10, 25)"})
    {
        entity->SetPosition(0, c_floor, 0, false);
        EXPECT_NE(Lua(way), "false") << way;
        float nearest = 100;
        // The way is about 11.2 to the corner and 20.1 beyond it, some 313 frames at 0.1. The
        // limit of 400 leaves room and ends the loop if it never arrives.
        for (int i = 0; i < 400 && move->IsMoveing(); ++i)
        {
            Step();
            nearest = std::min(nearest, glm::distance(place(), Vector3(10, c_floor, 5)));
        }
        EXPECT_LT(nearest, 1) << way;
        EXPECT_LT(glm::distance(place(), Vector3(12, c_floor, 25)), 0.5) << way;
    }
    // The target lies off the ground, whose edge is at -5, so the walk is accepted but ends near
    // that edge.
    EXPECT_TRUE(move->FightNavMove({-50, c_floor, 25})) << "as far as it can";
    Steps(400);
    EXPECT_GT(place().x, -6);
}

TEST_F(FightMovesTest, GroundIsFoundFromJustAboveItAtAnyHeight)
{
    for (const float height : {40.0f, 1.0f, 0.0f, -3.0f, -50.0f})
    {
        // The box is 1 high and its centre lies 0.5 lower, so its top is exactly at the height
        // asked for. GetPointHeight takes x and z first and the height to look from after them.
        SceneObject* ground = Box("deep", "Floor", {500, height - 0.5f, 0}, {9, 1, 9}).sceneObject();
        Step();
        EXPECT_FLOAT_EQ(SceneUtil::GetPointHeight(500, 0, height + 1, "Floor"), height);
        // Must be gone at once, or the next round would find two grounds at the same place.
        DestroyNow(ground);
    }
}

TEST_F(FightMovesTest, ItStaysOnTheGround)
{
    // The tops are 1 and 4 above the floor. The first can be walked onto; the second is too high
    // for a player who runs against it.
    Box("step", "Floor", {5, c_floor, 0}, {4, 2, 9});
    Box("tower", "Floor", {15, c_floor, 0}, {4, 8, 9});
    move->PathPointMove({{5, 0, 0}});
    Steps(100);
    EXPECT_NEAR(place().y, c_floor + 1, 0.01);
    move->SyncPlayer({15, c_floor, 0}, {1, 0, 0}, true);
    Steps(150);
    EXPECT_NEAR(place().x, 15, 0.01);
    EXPECT_LT(place().y, c_floor + 2) << "players do not climb that";
    for (const bool isPlayer : {true, false}) // so far behind that they come there at once
    {
        entity->SetPosition(-20, c_floor, 0, false);
        move->Stop(false);
        // The gap of 35 is beyond what is run, so it is put in place at once, and then it does
        // stand on top of the tower.
        move->SyncPointMove({15, c_floor, 0}, c_zero, isPlayer, true);
        Steps(3);
        EXPECT_NEAR(place().y, c_floor + 4, 0.01) << isPlayer;
    }

    entity->SetPosition(199.5f, c_floor, 0, false);
    // Fifty frames would lead to 204.5 if nothing stopped it.
    move->SyncPointMove({210, c_floor, 0}, c_zero, false, false);
    Steps(50);
    EXPECT_LT(place().x, 202) << "the world ends there";
    entity->SetPosition(0, c_floor, 0, false);
    entity->LookAtDir(0, 0, 1);
    move->Stop(false);
    // Slides on in the direction it faces, about 1 in all, and comes to rest by itself.
    move->StartSlowDown(5);
    Steps(100);
    EXPECT_GT(place().z, 0.5);
    EXPECT_LT(place().z, 1.5);

    // The path begins while it still slides; the rest of the slide must not be added to the end of
    // the path.
    move->StartSlowDown(5);
    move->PathPointMove({{0, c_floor, 4}});
    Steps(150);
    EXPECT_NEAR(place().z, 4, 0.01f) << "it has stopped where it was to go";
}

TEST_F(FightMovesTest, BlowsThrowItAboutAndTell)
{
    entity->motionAgent()->GetScript(1);
    // Half a second at speed 4 gives 2. The 50 frames are twice that time, so it must also have
    // stopped.
    Lua("motions:GetScript(1):BeatBack(native.Vector3(1, 0, 0), 0.5, 4)");
    Steps(50);
    EXPECT_NEAR(place().x, 2, 0.15);

    entity->SetPosition(0, c_floor, 0, false);
    // Speed 6 at 45 degrees rises with 4.24, which under 9.8 gives a top of 18 / 19.6 = 0.92 and a
    // width of 36 / 9.8 = 3.67.
    Lua("motions:GetScript(4):BeatThrow(1, 0, 0, 6, 45, 9.8, finish)");
    float top = 0;
    for (int i = 0; i < 150; ++i, top = std::max(top, place().y))
        Step();
    EXPECT_NEAR(top - c_floor, 0.92, 0.1);
    EXPECT_EQ(place().y, c_floor);
    EXPECT_GT(place().x, 3.6);
    EXPECT_EQ(Lua("return done"), "1");

    // Both drops aim at (4, 10, 3), and both have to end on the floor below that point instead of
    // at the height given.
    for (const char* drop :
         {"Throw(4, 10, 3, 10, 2, 10, 10, finish)",
          "ThrowBezier(native.Vector3(2, 16, 1), native.Vector3(4, 10, 3), 2, 10, 0, finish)"})
    {
        Lua("done = 0");
        entity->SetPosition(0, c_floor, 0, false);
        Lua(std::string("motions:GetScript(6):") + drop);
        Steps(40);
        EXPECT_GT(place().y, c_floor + 1) << drop;
        StepUntil([&] { return Lua("return done") == "1"; });
        EXPECT_LT(glm::distance(place(), Vector3(4, c_floor, 3)), 0.001) << drop;
    }

    // Scripts may divide a distance by a time of 0, and wait for the end all the same.
    for (const char* flight :
         {"4):BeatThrow(1, 0, 0, 1 / 0, 45, 9.8, finish)", "6):Throw(4, 10, 3, 1 / 0, 2, 10, 10, finish)",
          "6):Throw(4, 10, 3, 10, 2, 1 / 0, 10, finish)",
          "6):ThrowBezier(native.Vector3(2, 16, 1), native.Vector3(4, 10, 3), 2, 1 / 0, 0, finish)"})
    {
        // In Lua 1 / 0 is infinity and no error. Where it lands is left open here; what counts is
        // that the end is told exactly once.
        Lua(std::string("done = 0 motions:GetScript(") + flight);
        Steps(400);
        EXPECT_EQ(Lua("return done"), "1") << flight;
    }

    entity->gameObject()->AddComponent<CapsuleCollider>()->setRadius(0.5f);
    Lua("motions:GetScript(3).buryTime = 1 motions:GetScript(3):Bury()");
    // The burying takes 50 frames, so it is over here, and the 30 that follow must not let it sink
    // deeper.
    Steps(60);
    EXPECT_LT(place().y, c_floor - 0.4);
    const float sunk = place().y;
    Steps(30);
    EXPECT_EQ(place().y, sunk);
}

// The second blow strikes after 0.1, 0.3 and 0.7 seconds: for the throw that is on the way up,
// near the top and shortly before landing. Taking the height at that moment for the ground would
// leave the entity hanging in the air.
TEST_F(FightMovesTest, WhoIsStruckInTheAirComesDownToTheGround)
{
    const char* const blows[] = {"motions:GetScript(2):BeatFly(8, -14, 1, 14, 0.3, 1, 2.4)",
                                 "motions:GetScript(4):BeatThrow(1, 0, 0, 6, 50, 12)"};
    for (const char* first : blows)
        for (const char* second : blows)
            for (const int frames : {5, 15, 35})
            {
                entity->SetPosition(0, c_floor, 0, false);
                Lua(first);
                Steps(frames);
                Lua(second);
                Steps(200);
                EXPECT_NEAR(place().y, c_floor, 0.01f) << first << ", " << second << " " << frames;
            }
}

TEST_F(FightMovesTest, BlowsFollowTheSlope)
{
    // Up the hill, down again, and not up the tower.
    Box("hill", "Floor", {50, 20, 0}, {60, 2, 9}).transform()->setLocalEulerAngles({0, 0, 15});
    Box("tower", "Floor", {60, 30, 0}, {4, 30, 9});
    // Looks from the present height of the entity, so the ground found is what it stands on and
    // not the top of the tower.
    const auto ground = [&] { return SceneUtil::GetTerrainHeight(place().x, place().y, place().z, false); };
    for (const char* blow :
         {"1):BeatBack(native.Vector3(WAY, 0, 0), 0.5, 4)", "4):BeatThrow(WAY, 0, 0, 6, 45, 9.8)",
          "2):BeatFly() motions:GetScript(1):BeatBack(native.Vector3(WAY, 0, 0), 0.5, 4)"})
        for (const int way : {1, -1})
        {
            entity->SetPosition(50, SceneUtil::GetTerrainHeight(50, 0, false), 0, false);
            const float before = place().y;
            std::string text = blow;
            // Puts 1 or -1 in the place of WAY, for uphill or downhill; replace changes text
            // itself, which the messages then show.
            Lua("motions:GetScript(" + text.replace(text.find("WAY"), 3, std::to_string(way)));
            Steps(150);
            // Multiplying by the way turns a descent into a positive number. Going 2 along a slope
            // of 15 degrees changes the height by about 0.54, so 0.4 is surely passed.
            EXPECT_GT((place().y - before) * static_cast<float>(way), 0.4f) << text;
            EXPECT_NEAR(place().y, ground(), 0.01f) << text;
        }
    entity->SetPosition(52, SceneUtil::GetTerrainHeight(52, 0, false), 0, false);
    // The blow is long enough to go 12, past the near side of the tower at 58. The tower reaches
    // up to 45, so a height below 30 shows that it was not climbed.
    Lua("motions:GetScript(1):BeatBack(native.Vector3(1, 0, 0), 2, 6)");
    Steps(150);
    EXPECT_GT(place().x, 58);
    EXPECT_LT(place().y, 30);
}

TEST_F(FightMovesTest, MotionsAreInTheWorldWhateverItStandsOn)
{
    SceneObject* ship = SceneObject::Make("ship");
    // The parent is away from the origin, so a motion that mixed up local and world places would
    // show: (101, 10, 0) taken as local would lie at (201, 15, 0) in the world.
    ship->transform()->setPosition({100, 5, 0});
    LuaState::Set("item", Ref(SceneObject::Make("item", ship->transform())->transform()));
    for (const char* motion : {"Scene.FTMotionsAgent(item):GetScript(2) m:BeatFly(5)",
                               "Fight.DropMotion(item) m:Throw(101, 10, 0)"})
        EXPECT_EQ(Lua(std::string("item.position = native.Vector3(101, 10, 0) m = ") + motion +
                      " m:Update(0.02, 0) m:Stop() return tostring(item.position)"),
                  "(101.0, 10.0, 0.0)")
            << motion;
}

TEST_F(FightMovesTest, BlowsHoldItInTheAirForThreeSeconds)
{
    Lua(R"(up = motions:GetScript(2)
        local blow = Fight.CfgBlowyInfo()
        blow.upSpeed, blow.downSpeed, blow.gravity, blow.maxHeight, blow.fllowAttack = 10, 5, 20, 3, 1
        up:SetData(blow, finish))");
    Steps(100);
    EXPECT_GT(place().y, c_floor + 1) << "it stays until it is told to fall";
    double held = 0;
    // A new hit in every frame asks to be held for another second, and still it has to come down.
    // The second condition ends the loop if it does not.
    while (place().y > c_floor + 0.01f && held < 10)
    {
        Lua("up:SetHitTime(1)");
        Step();
        held += 0.02;
    }
    // Three seconds in the air and then the fall: from a height of 3, with speed 5 and gravity 20,
    // that takes about 0.35 seconds.
    EXPECT_NEAR(held, 3.3, 0.4);
    Steps(5);
    EXPECT_EQ(place().y, c_floor);
    EXPECT_EQ(Lua("return done"), "1");
}

TEST_F(FightMovesTest, QuestionsAboutTheGround)
{
    // The top is at 20 and the edge at 505, so 505.5 lies half a unit beside it. Passing true
    // finds the plate from there, passing false gives 0.
    Box("plate", "Floor", {500, 19.5f, 0}, {10, 1, 10});
    Box("wall", "Wall", {3, c_floor, 0}, {1, 9, 9});
    EXPECT_NEAR(SceneUtil::GetTerrainHeight(500, 0, true), 20, 0.01);
    EXPECT_NEAR(SceneUtil::GetTerrainHeight(505.5f, 0, true), 20, 0.3) << "a small hole";
    EXPECT_EQ(SceneUtil::GetTerrainHeight(505.5f, 0, false), 0);
    EXPECT_EQ(SceneUtil::GetTerrainHeight(500, 5, 0, true), 0) << "it looks from just above";
    // The answer is 1 for a wall ahead, 2 for one behind and 0 for none. The wall reaches 4.5
    // above the floor, so a start at 9 passes over it.
    EXPECT_EQ(SceneUtil::CrashWallTest(0, c_floor + 1, 0, 1, 0, 0, 3), 1);
    EXPECT_EQ(SceneUtil::CrashWallTest(0, c_floor + 1, 0, -1, 0, 0, 3), 2);
    EXPECT_EQ(SceneUtil::CrashWallTest(0, c_floor + 9, 0, -1, 0, 0, 3), 0);
    EXPECT_EQ(SceneUtil::GetPointNavAreaName(0, 0, 0), "none");
    EXPECT_EQ(SceneUtil::GetNavAreaNameBymask(3), "none");
    EXPECT_EQ(Lua("return Scene.CENaveshArea.water .. Scene.CENaveshArea.Indoor"), "WaterIndoor");
}

TEST_F(FightMovesTest, PartsCircleAroundABone)
{
    Offer(files);
    entity->avatarAgent()->LoadPartAsyncLua(1, "hero_tpose.prefab", "", -1, "", {});
    entity->avatarAgent()->LoadPartAsyncLua(5, "sword.prefab", "", 1, "Hand", {});
    StepUntil([&] { return entity->avatarAgent()->DonePart(1) && entity->avatarAgent()->DonePart(5); });
    auto& avatar = *entity->avatarAgent();
    Ref<Transform> sword = avatar.GetPart(5)->root();
    // Part 5 circles around the Head of part 1 at a distance of 2, turning 90 degrees in a second.
    avatar.FllowBone(5, 1, "Head", 90, 2);
    // The centre is the height of the bone above the place of the entity, not the bone's own x and
    // z.
    const auto offset = [&]
    { return sword->position() - Vector3(place().x, avatar.GetBone(1, "Head")->position().y, place().z); };
    Step();
    EXPECT_NEAR(glm::length(offset()), 2, 0.01);
    const Vector3 before = offset();
    Steps(50);
    // After a quarter turn the two offsets stand at right angles, so their product is 0.
    EXPECT_NEAR(glm::dot(before, offset()), 0, 0.1) << "a quarter in a second";
    // Half a second is 25 frames: after 20 it still waits, after 40 it moves again.
    avatar.SuspendFllow(5, true, 0.5f);
    const Vector3 waiting = sword->position();
    Steps(20);
    EXPECT_EQ(sword->position(), waiting);
    Steps(20);
    EXPECT_NE(sword->position(), waiting);

    // Either may get another body meanwhile.
    for (const auto& [part, name] :
         {std::pair(1, "rider_tpose.prefab"), {5, "bow.prefab"}, {5, "sword.prefab"}})
    {
        avatar.LoadPartAsyncLua(part, name, "", -1, "", {});
        StepUntil([&] { return avatar.HadPart(part, name); });
        Steps(2);
        // The root has to be fetched anew, since a change of the part may have replaced it.
        sword = avatar.GetPart(5)->root();
        const Vector3 from = offset();
        EXPECT_NEAR(glm::length(from), 2, 0.01) << name;
        // Ten frames turn it by 18 degrees, about 0.63 at this distance, so 0.1 shows that it
        // still circles.
        Steps(10);
        EXPECT_GT(glm::distance(from, offset()), 0.1) << name;
    }
    entity->Dead();
    Step();
    EXPECT_FALSE(sword->sceneObject()->activeInHierarchy()) << "it goes with its entity";
    // The reset ends the circling and puts the sword back below its entity.
    entity->LuaReset();
    EXPECT_TRUE(sword->IsChildOf(entity->transform()));
}
