/*
 * Checks what the agents of an entity do when it moves about the world: fog areas, gates to jump
 * across, coming into view, triggers by distance, and colliders that follow the body it wears. The
 * tests place entities directly with SetPosition and then run steps, because several agents only
 * notice a new place in a step. Gates are entered by calling the jump agent with a collider,
 * without waiting for physics. Callbacks append to one string, so a single comparison covers both
 * how many calls came and in which order.
 */
#include "client/scene/jumps/AutoJumpGroup.h"
#include "client/scene/jumps/SkipTriggerScript.h"
#include "client/scene/triggers/FogTrigger.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/rendering/light/Environment.h"
#include "tests/client/fight/FightFixture.h"

using namespace VIrad::Scene;

namespace
{
class FightAgentsTest : public FightTest
{
protected:
    static Transform* Place(float x)
    {
        Transform* place = SceneObject::Make("place")->transform();
        place->setPosition({x, c_floor, 0});
        return place;
    }
    // A gate is a box with its links on the same object. The box is returned because
    // OnColliderEnter takes a collider, and the agent gets from there to the links.
    static Collider* Gate(Transform* from, Transform* to, std::int32_t code, AutoJumpGroup* group = nullptr)
    {
        SceneObject* object = SceneObject::Make("gate");
        auto* box = object->AddComponent<BoxCollider>();
        auto* link = object->AddComponent<AutoJumpLinks>();
        link->start = from;
        link->end = to;
        link->configCode = code;
        link->group = group;
        return box;
    }
};
} // namespace

TEST_F(FightAgentsTest, OnlyThePlayerBringsTheFogOfAnArea)
{
    auto* fog = SceneObject::Make("mist")->AddComponent<FogTrigger>();
    fog->transform()->setPosition({0, c_floor, 0});
    fog->triggerCount = -1;
    fog->targetEndDistance = 12;
    // Type 0 is the player and has to come second. Once the player has brought the fog, fogEnd
    // would already be 12 and the check for type 2 could not tell who caused it.
    for (const std::int32_t type : {2, 0})
    {
        const Ref<GameEntity> entity = Fighter(10, 0, type);
        entity->CreatBodyCharacterCtrl();
        // The entity starts 10 away from the fog and spends a few steps there, so that the move to
        // 0 is an arrival and not the place where it began.
        Steps(3);
        entity->SetPosition(0, c_floor, 0, false);
        Steps(100);
        EXPECT_EQ(Environment::current().fogEnd == 12, type == 0);
        entity->Dead();
    }
}

TEST_F(FightAgentsTest, GatesLeadAcrossOnceUntilTheyAreLeft)
{
    const Ref<GameEntity> player = Fighter(0, 0, 0, "0_1");
    std::string jumps;
    // Gates made by Gate are told by their number and the older kind by its text. Both callbacks
    // write into the same string, so a call too many from either of them shows.
    EtAutoJumpAgent* agent =
        player->GetSkipAgent([&](const std::string& id) { jumps += id + " "; },
                             [&](std::int32_t code) { jumps += std::to_string(code) + " "; });
    Transform *here = Place(0), *beyond = Place(10);
    Collider *there = Gate(here, beyond, 1), *back = Gate(beyond, here, 2);

    player->moveAgent()->PathPointMove({{1, c_floor, 0}});
    player->moveAgent()->setTargetPos({1, c_floor, 0});
    agent->OnColliderEnter(there);
    // Entering the same gate again during the jump must not start a second one, hence a single 1
    // in the string.
    agent->OnColliderEnter(there);
    EXPECT_EQ(jumps, "1 ");
    EXPECT_TRUE(player->moveAgent()->LockMove());
    EXPECT_FALSE(player->moveAgent()->IsMoveing());
    EXPECT_TRUE(NearlyEqual(player->moveAgent()->ctargetPos(), c_zero)) << "it lay before the gate";
    EXPECT_TRUE(NearlyEqual(agent->endPos, {10, c_floor, 0}));
    EXPECT_TRUE(NearlyEqual(player->transform()->forward(), {1, 0, 0}));
    player->SetPosition(10, c_floor, 0, false);
    agent->StopJump();
    EXPECT_FALSE(player->moveAgent()->LockMove());
    // The player stands at 10, where the gate back begins. A jump straight back would send it to
    // and fro without end, so that gate stays shut until a step has seen the player away from it,
    // here at 13.
    Step();
    agent->OnColliderEnter(back);
    EXPECT_EQ(jumps, "1 ") << "it has just landed there";
    player->SetPosition(13, c_floor, 0, false);
    Step();
    agent->OnColliderEnter(back);
    EXPECT_EQ(jumps, "1 2 ");
    agent->StopJump();

    auto* group = SceneObject::Make("row")->AddComponent<AutoJumpGroup>();
    // Each gate of the row ends where the next begins: 20 to 30, 30 to 40, 40 to 50. They are
    // entered without StopJump in between. The group counts jumpstep to 1 and 2, and at the third
    // gate the agent reports the last skip, which gives 12last.
    const std::vector<Collider*> row = {Gate(Place(20), Place(30), 3, group),
                                        Gate(Place(30), Place(40), 4, group),
                                        Gate(Place(40), Place(50), 5, group)};
    Step();
    std::string last;
    for (Collider* gate : row)
    {
        agent->OnColliderEnter(gate);
        last += agent->lastSkip() ? "last" : std::to_string(group->jumpstep);
    }
    EXPECT_EQ(last, "12last");
    EXPECT_EQ(jumps, "1 2 3 4 5 ");

    // The older kind of gate has an OffMeshLink and a SkipTriggerScript in place of AutoJumpLinks,
    // and its jump is named by a text. The player was last put at 13, so the start at 60 is the
    // nearer end, and the forward id is told.
    SceneObject* older = SceneObject::Make("older gate");
    auto* link = older->AddComponent<OffMeshLink>();
    link->setStartTransform(Place(60));
    link->setEndTransform(Place(70));
    auto* gate = older->AddComponent<SkipTriggerScript>();
    gate->offLink = link;
    gate->jumpIdForward = "leap";
    agent->OnColliderEnter(older->AddComponent<BoxCollider>());
    EXPECT_EQ(jumps, "1 2 3 4 5 leap ");
}

TEST_F(FightAgentsTest, OneComesIntoViewAtATime)
{
    // Distances are measured from this target at 0, both for coming into view and for the trigger
    // further down.
    LocalPlayer::focusTarget = Ref(Place(0));
    std::vector<Ref<GameEntity>> entities;
    std::string seen;
    for (int i = 0; i < 4; ++i)
    {
        entities.push_back(Fighter(float(i), 0, 2, "2_" + std::to_string(i)));
        // The index is captured by value because the loop variable is gone by the time the
        // callback runs, while seen is shared by all four.
        entities[i]->bundAgent()->LuaScreenChange = [&seen, i](bool in)
        { seen += (in ? "+" : "-") + std::to_string(i); };
    }
    entities[3]->bundAgent()->fierce = true;
    entities[2]->SetPosition(100, c_floor, 0, false);
    VIrad::Mapfting::MapFtingPro::instance()->fightProgram->bundframeCount = 4;
    Steps(20);
    // Three entries of two characters make 6, so the entity at 100 has said nothing. The order in
    // which the three come is left open.
    EXPECT_EQ(std::string(seen).size(), 6u) << seen;
    EXPECT_THAT(seen,
                testing::AllOf(testing::HasSubstr("+0"), testing::HasSubstr("+1"), testing::HasSubstr("+3")));
    seen.clear();
    entities[0]->SetVisiblely(false, true);
    entities[1]->SetPosition(20.1f, c_floor, 0, false);
    Steps(10);
    EXPECT_EQ(seen, "-1") << "who is hidden on purpose says nothing";
    // The entity has not moved from 20.1. With offDistance at 1 and b_cameraView off the same
    // place counts as in view, which adds the +1.
    entities[1]->bundAgent()->offDistance = 1;
    entities[1]->bundAgent()->b_cameraView = false;
    Steps(10);
    EXPECT_EQ(seen, "-1+1");

    int enters = 0, leaves = 0;
    entities[0]->SetVisiblely(true, false);
    entities[0]->triggerAgent()->SetTriigerLocal([&] { ++enters; }, [&] { ++leaves; }, 2);
    // The trigger distance is 2. At 1.9 the entity is inside and enters is 1; going on to 0 and
    // back out to exactly 2 must not count another enter. By the time it has been at 5 there has
    // been one leave.
    for (const float x : {2.0f, 1.9f, 0.0f, 2.0f, 5.0f})
    {
        entities[0]->SetPosition(x, c_floor, 0, false);
        Steps(2);
        EXPECT_EQ(enters, x == 2 && leaves == 0 && enters == 0 ? 0 : 1) << x;
    }
    EXPECT_EQ(leaves, 1);
}

TEST_F(FightAgentsTest, ItsColliderFitsItsBody)
{
    const auto bodyWith = [&](const char* name, const std::string& collider) {
        files.push_back({name, R"({"components": [)" + collider + "]}"});
    };
    bodyWith("capsule.prefab",
             R"({"type": "CapsuleCollider", "fields": {"radius": 0.4, "height": 2, "center": [0, 1, 0]}})");
    bodyWith("box.prefab", R"({"type": "BoxCollider", "fields": {"size": [1, 2, 1], "center": [0, 1, 0]}})");
    bodyWith("none.prefab", "");
    Offer(files);
    const Ref<GameEntity> entity = Fighter(0, 0);
    const Ref<CharacterController> mover = entity->moveAgent()->CreatCharacterCtrl(nullptr);
    // CorrectCollider has to replace this box rather than add to it. Together with the
    // CharacterController, which is a collider too, the object must hold two colliders after each
    // fit.
    entity->gameObject()->AddComponent<BoxCollider>(); // from before it had a body
    // The radius and height are those kept in the entity, and size is that of the collider it
    // gets. For a capsule, size holds its radius, its height and 0.
    struct Fit
    {
        const char* body;
        float radius, height;
        Vector3 size;
    };
    // The scale passed is 2. The capsule of radius 0.4 and height 2 becomes 0.8 and 4. The box
    // reports 1 * 2 = 2 and 2 * 2 = 4, while its collider keeps the size 1, 2, 1. A body without a
    // collider gets the fixed 1.5 by 1. The capsule comes again at the end, so that the change
    // back from a box is covered as well.
    for (const Fit& fit : {Fit{"capsule.prefab", 0.8f, 4, {0.8f, 4, 0}},
                           {"box.prefab", 2, 4, {1, 2, 1}},
                           {"none.prefab", 1.5f, 1, {1.5f, 1, 1.5f}},
                           {"capsule.prefab", 0.8f, 4, {0.8f, 4, 0}}})
    {
        entity->avatarAgent()->LoadPartAsyncLua(1, fit.body, "", -1, "", {});
        StepUntil([&] { return entity->avatarAgent()->HadPart(1, fit.body); });
        EXPECT_TRUE(entity->CorrectCollider(1, 2));
        EXPECT_FLOAT_EQ(entity->boxRadius, fit.radius) << fit.body;
        EXPECT_FLOAT_EQ(entity->boxHeight, fit.height) << fit.body;
        const SceneObject& object = *entity->gameObject();
        EXPECT_EQ(object.GetComponents(ClassOf<Collider>()).size(), 2u) << fit.body;
        EXPECT_TRUE(mover) << "it walks with that one";
        const auto* capsule = object.GetComponent<CapsuleCollider>();
        const Vector3 size = capsule ? Vector3(capsule->radius(), capsule->height(), 0)
                                     : object.GetComponent<BoxCollider>()->size();
        EXPECT_TRUE(NearlyEqual(size, fit.size)) << fit.body;
        // The centre at height 1 is scaled to 2; only the body without a collider has its centre
        // at 1. The name is compared as a std::string because two char pointers would compare
        // addresses.
        EXPECT_FLOAT_EQ(capsule ? capsule->center().y : object.GetComponent<BoxCollider>()->center().y,
                        fit.body == std::string("none.prefab") ? 1 : 2);
        // The collider of the body part must be absent or switched off, so that it does not take
        // part beside the one on the entity.
        const Collider* part = entity->GetPartCollider(1);
        EXPECT_FALSE(part && part->enabled()) << fit.body;
    }
    EXPECT_FALSE(Fighter(0, 0, 0, "0_1")->CorrectCollider(1, 2)) << "players have another one";
}
