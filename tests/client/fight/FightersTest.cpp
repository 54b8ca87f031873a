/*
 * Checks entities as a whole: how they move, are thrown, recycled, dressed and ended, and how the
 * clock, frame events and camera of the fight carry them along. Most tests put an entity into a
 * Lua global, let scripts set callbacks that count or note, run a number of steps and compare what
 * was told with where the entity stands. Recycling is tested by writing the state of a used and a
 * fresh entity out as text, which must be the same.
 */
#include "client/assets/GopManager.h"
#include "client/fight/effects/EffectLoader.h"
#include "client/fight/texts/EntityHead.h"
#include "engine/io/Text.h"
#include "engine/objects/Walk.h"
#include "tests/client/fight/FightFixture.h"

using namespace VIrad;
using VIrad::Scene::EtMoveAgent;

namespace
{
class FightersTest : public FightTest
{
protected:
    void SetUp() override
    {
        FightTest::SetUp();
        // These files are only collected here. A test that wears them calls Offer itself, after
        // adding its own.
        files.push_back(
            {"bones.asset",
             R"({"type": "XAvatarBoneData", "fields": {"m_BoneNames": ["Root", "Hand"], "m_RootBoneName": "Root"}})"});
        files.push_back({"robe.prefab", R"({"components": [
            {"type": "XAvatarSkinned", "fields": {"m_XAvatarBoneData": {"asset": "bones.asset"}}},
            {"type": "SkinnedMeshRenderer", "fields": {"mesh": {"asset": "body.mesh"}, "materials": [{"asset": "cloth.mat"}]}}]})"});
    }

    /// All that scripts can read of an object that is a plain value, and the objects below it.
    static std::string Describe(const Counted& object)
    {
        std::string text;
        // Goes up from the class of the object through its bases, so inherited fields are
        // included. Only readable fields of the object itself count. Statics are left out, since
        // two objects share them and they could not differ.
        for (const Class* kind = &object.classRecord(); kind; kind = kind->base())
            for (const Property& property : kind->properties())
                if (property.isField() && !property.isStatic && (property.marks & Marks::Read))
                {
                    // At takes a pointer that is not const, though the value is only read here.
                    const void* value = property.At(const_cast<Counted*>(&object));
                    text += std::string(property.name) + "=";
                    switch (property.type->kind)
                    {
                    case Kind::Bool:
                        text += ToText(*static_cast<const bool*>(value));
                        break;
                    case Kind::Integer:
                        text += ToText(LoadInteger(*property.type, value));
                        break;
                    case Kind::Float:
                        text += ToText(*static_cast<const float*>(value));
                        break;
                    case Kind::Text:
                        text += *static_cast<const std::string*>(value);
                        break;
                    // Two callbacks cannot be compared, so the text says only whether one is set.
                    // That is enough to find one left over from earlier use.
                    case Kind::Callback:
                        text += static_cast<const CallbackBase*>(value)->empty() ? "none" : "set";
                        break;
                    // Other kinds, such as references, leave just their name. Two entities refer
                    // to different objects, so writing those out would make even equal entities
                    // differ.
                    default:
                        break;
                    }
                    text += " ";
                }
        return text;
    }
    static std::string Describe(GameEntity& entity)
    {
        // The cast picks the overload for Counted. Without it this function would call itself
        // without end.
        std::string text = Describe(static_cast<Counted&>(entity));
        for (const Counted* agent :
             {static_cast<Counted*>(entity.moveAgent()), static_cast<Counted*>(entity.bundAgent()),
              static_cast<Counted*>(entity.triggerAgent()), static_cast<Counted*>(entity.effectAgent()),
              static_cast<Counted*>(entity.avatarAgent())})
            text += "\n" + Describe(*agent);
        const ::XAvatar& model = *entity.avatarAgent()->GetCurAvatar();
        text += "\n" + Describe(static_cast<const Counted&>(model)) + model.repShaderName() +
                model.extShaderName() + ToText(model.isCastShadow());
        // Children are written in the order of the hierarchy, so a child left over, missing or
        // moved to another place among its siblings changes the text as well. Positions are not
        // part of it.
        entity.gameObject()->ForEachInChildren<Transform>(
            true,
            [&](const Transform& child)
            {
                text += "\n" + child.name() + ToText(child.localScale().x) +
                        ToText(child.sceneObject()->activeSelf());
                // A speed is written only when it is not 1, so an animator left standing at speed
                // 0 shows up as an extra piece of text.
                if (const auto* animator = child.sceneObject()->GetComponent<AnimationController>();
                    animator && animator->speed != 1)
                    text += " at speed " + ToText(animator->speed);
                if (const auto* renderer = child.sceneObject()->GetComponent<Renderer>())
                    for (const Ref<Material>& worn : renderer->sharedMaterials())
                        text += " " + worn->name() + " by " + worn->shader()->name() +
                                ToText(worn->renderQueue()) + ToText(worn->GetFloat("_ColorRange"));
            });
        return text;
    }
};

struct Way
{
    const char* how;
    bool isTold; ///< of each second step
};

TEST_F(FightersTest, EveryWayLeadsToItsTarget)
{
    // Each way must reach x = 6, whoever gives the order: a path, a plain point, or one
    // synchronised from elsewhere. Only OtherPointMove does not tell OnUpdateMove. In the last one
    // 0 / 0 is NaN: that target must neither spoil the place nor add an end of its own before the
    // good one is walked to.
    const Way ways[] = {
        {"m:PathPointMove(6, 10, 0)", true},
        {"m:OtherPointMove(6, 10, 0)", false},
        {"m:SyncPlayerPointMove(3, 10, 0, 1, 0, 0) m:SyncPointMove(V(6, 10, 0), V(1, 0, 0), true, true)",
         true},
        {"m:SyncPlayerPointMoveFainel(6, 10, 0, 1, 0, 0)", true},
        {"m:PathPointMove(0 / 0, 10, 0) m:PathPointMove(6, 10, 0)", true}};
    Lua("V = native.Vector3");
    for (const Way& way : ways)
    {
        const Ref<GameEntity> entity = Fighter(0, 0);
        LuaState::Set("m", Ref<EtMoveAgent>(entity->moveAgent()));
        // The callbacks have to be set before the way is run, or a begin told inside that call
        // would be missed. At speed 5 the 6 units take 1.2 seconds.
        Lua(R"(begins, ends, steps = 0, 0, 0
            m.MoveSpeed = 5
            m.OnBeginMove = function() begins = begins + 1 end
            m.OnEndMove = function() ends = ends + 1 end
            m.OnUpdateMove = function() steps = steps + 1 end)");
        Lua(way.how);
        Steps(150);
        EXPECT_NEAR(PlaceOf(entity).x, 6, 0.3) << way.how;
        EXPECT_NEAR(PlaceOf(entity).y, c_floor, 0.01) << way.how;
        // Some ways give two orders, so there may be more than one begin. The end must be told
        // exactly once.
        EXPECT_NE(Lua("return begins"), "0") << way.how;
        EXPECT_EQ(Lua("return ends"), "1") << way.how;
        EXPECT_EQ(Lua("return steps > 0"), way.isTold ? "true" : "false") << way.how;
        entity->CSClean();
    }
}

TEST_F(FightersTest, TheStickMovesThePlayerAsTheCameraSeesIt)
{
    const Ref<GameEntity> player = Fighter(0, 0, 0, "0_1");
    player->moveAgent()->CreatCharacterCtrl(nullptr);
    player->moveAgent()->VSKeyBoardMove(0, 1);
    Steps(20);
    EXPECT_GT(PlaceOf(player).z, 1);
    EXPECT_NEAR(PlaceOf(player).x, 0, 0.01);
    // NaN from the stick must not reach the place. NearlyEqual would fail on it below, as it would
    // if the player went on moving after the stick is back at 0, 0.
    player->moveAgent()->VSKeyBoardMove(NAN, 1);
    player->moveAgent()->VSKeyBoardMove(0, 0);
    const Vector3 stopped = PlaceOf(player);
    Steps(10);
    EXPECT_TRUE(NearlyEqual(PlaceOf(player), stopped));
}

TEST_F(FightersTest, ABlowThrowsUpHoldsAndDrops)
{
    const Ref<GameEntity> entity = Fighter(0, 0);
    LuaState::Set("e", entity);
    // Lua assigns these by position: upSpeed 10, downSpeed 5, gravity 20, floatTime 0.4 and
    // maxHeight 3. The four callbacks of SetData each note a word, so told holds the course of the
    // flight in order.
    Lua(R"(told = {}
        local function note(what) return function() told[#told + 1] = what end end
        fly = e.motionAgent:GetScript(2)
        local info = Fight.CfgBlowyInfo()
        info.upSpeed, info.downSpeed, info.gravity, info.floatTime, info.maxHeight = 10, 5, 20, 0.4, 3
        fly:SetData(info, note("down"), note("falls"), note("hit"), note("stays")))");
    float top = 0;
    for (int i = 0; i < 200; ++i)
    {
        Step();
        top = std::max(top, PlaceOf(entity).y);
    }
    // The highest point must show a real throw and still respect maxHeight, with 0.5 to spare for
    // what one step may overshoot. By plain ballistics 10 * 10 / (2 * 20) = 2.5, which lies
    // between the two limits.
    EXPECT_GT(top, c_floor + 1);
    EXPECT_LE(top, c_floor + 3.5f);
    EXPECT_NEAR(PlaceOf(entity).y, c_floor, 0.01);
    EXPECT_THAT(Lua("return table.concat(told, ' ')"), testing::EndsWith("down"));
    // The motions are numbered from 1 to 6, and a number on either side gives null.
    for (int kind = 0; kind <= 7; ++kind)
        EXPECT_EQ(entity->motionAgent()->GetScript(kind) != nullptr, kind >= 1 && kind <= 6) << kind;
}

TEST_F(FightersTest, ARecycledOneIsAsANewOne)
{
    files.push_back({"spark.prefab", R"({"children": [{"name": "light"}]})"});
    files.push_back({"moss.mat", R"({"shader": {"asset": "body.shader"}})"});
    Offer(files);
    // Both entities go through the same loading and wait for it. A part still on its way in one of
    // them would otherwise look like a difference in state.
    const auto dress = [&](const Ref<GameEntity>& entity)
    {
        entity->avatarAgent()->LoadPartAsyncLua(1, "hero_tpose.prefab", "robe.prefab", -1, "", {});
        StepUntil([&] { return entity->avatarAgent()->HadPart(1, "robe.prefab"); });
    };
    // Scripts may reset and end an entity in either order, or dispose of it, and each way must
    // leave it fit for use again. A fresh pair is made for each.
    for (const char* way : {"e:LuaReset() e:Dead()", "e:Dead() e:LuaReset()", "e:Dead() e:Dispose()"})
    {
        const Ref<GameEntity> fresh = Fighter(0, 0), used = Fighter(0, 0);
        dress(fresh);
        dress(used);
        LuaState::Set("e", used);
        // Sets as much as scripts can set on one entity, agent by agent, including moves, a motion
        // and a stone state that are still running. Describe can find a leftover only in what is
        // changed here, so a new field that scripts may write belongs in this list too.
        Lua(R"(
            local m, bund, avatar = e.moveAgent, e.bundAgent, e.avatarAgent
            local function heard() end
            m.m_moveSpeed, m.MoveSpeed, m.lockRotate, m.LockMove, m.monsterMoveCallLua = 50, 99, true, true, true
            m.OnBeginMove, m.OnEndMove, m.OnUpdateMove = heard, heard, heard
            m:PathPointMove(50, 10, 50) m:FaceToY(90) m:SetXSpeed(3) m:StartSlowDown()
            bund.fierce, bund.offDistance, bund.b_cameraView, bund.callTime, bund.LuaScreenChange = true, 9, false, 8, heard
            e.triggerAgent:SetTriigerLocal(heard, heard, 5)
            e.stateName, e.invalidAutoJump = "run", true
            e:SetVisiblely(false, true)
            e.HeadBarTransfrom.localPosition = native.Vector3(0, 9, 0)
            e.motionAgent:GetScript(1):BeatBack(native.Vector3(1, 0, 0), 0, 5, 0)
            e.effectAgent.m_belongType = 1
            e.effectAgent:LoadEtfRes("missing.prefab", nil, nil, false, false)
            e.effectAgent:LoadEtfRes("spark.prefab", nil, nil, false, true)
            avatar.onMeshChanged, avatar.onPreSkeletonChange = heard, heard
            avatar:SetLocalScale(3, 3, 3) avatar:SetPartScale(1, 2, 2, 2)
            avatar.isXray, avatar.isCastShadow = true, false
            avatar:SetYinYang(true) avatar:SetHairColor("ff0000")
            local model = avatar:GetCurAvatar()
            model:SetEffectVisible(false)
            model.isUI, model.onEffectChange = true, heard
            e.reflectiveAgent:OnReflective(1)
            e.aimAgent:SetSpeed(0)
            e.stoneAgent:IntoStoneState("moss"))");
        TakeLog("There is no asset \"missing.prefab\"");
        Steps(10);
        Lua(way);
        EXPECT_FALSE(used->gameObject()->activeInHierarchy()) << way;
        // The same object goes through the calls that Fighter makes for a new one, and then gets
        // the same clothes. What differs in the text afterwards comes from its earlier life.
        used->InitByLua("fighter", 2, "2_7");
        used->Live(true);
        dress(used);
        Steps(2);
        EXPECT_EQ(Describe(*used), Describe(*fresh)) << way;
        // Describe writes no positions, and the script moved the head bar, so its place is
        // compared on its own.
        EXPECT_EQ(used->HeadBarTransfrom()->localPosition(), fresh->HeadBarTransfrom()->localPosition());
        EXPECT_EQ(used->avatarAgent()->GetCurAvatar()->boneEffQuality(),
                  fresh->avatarAgent()->GetCurAvatar()->boneEffQuality());
        // Equal fields do not prove that it still works, so it walks as well. A speed of 50 or the
        // old target at 50, 50 left behind would keep it from stopping at 4.
        used->SetPosition(0, c_floor, 0, false);
        used->moveAgent()->setMoveSpeed(7);
        used->moveAgent()->PathPointMove({{4, c_floor, 0}});
        Steps(60);
        EXPECT_NEAR(PlaceOf(used).x, 4, 0.1) << way;
        fresh->CSClean();
        used->CSClean();
    }
}

TEST_F(FightersTest, ScriptsMayEndAnEntityInAnyOfItsCallbacks)
{
    for (const char* when : {"OnBeginMove", "OnUpdateMove", "OnEndMove"})
    {
        const Ref<GameEntity> entity = Fighter(0, 0);
        LuaState::Set("e", entity);
        // CSClean runs while the move agent is in the middle of its own call. Setting ended after
        // it shows that the script returned from CSClean, and the steps that follow must cope with
        // an entity that is gone.
        Lua(std::string("ended = false; e.moveAgent.") + when + " = function() e:CSClean() ended = true end");
        Lua("e.moveAgent:PathPointMove(3, 10, 0)");
        Steps(100);
        EXPECT_EQ(Lua("return ended"), "true") << when;
        // The Ref keeps the entity itself in memory, so it can still be asked, but its object is
        // gone.
        EXPECT_FALSE(entity->gameObject()) << when;
    }
}

TEST_F(FightersTest, ItWearsWhatScriptsNameAndGivesItBack)
{
    Offer(files);
    const Ref<GameEntity> entity = Fighter(0, 0);
    LuaState::Set("e", entity);
    // The sword is asked for before the body whose Hand it hangs on. Whichever arrives first, it
    // must end up on that bone.
    Lua(R"(done = {}
        e.avatarAgent:ShowModel(1)
        e.avatarAgent:LoadPartAsyncLua(3, "sword.prefab", "", 1, "Hand", function() done[#done + 1] = "sword" end)
        e.avatarAgent:LoadPartAsyncLua(1, "hero_tpose.prefab", "robe.prefab", -1, "", function() done[#done + 1] = "body" end))");
    StepUntil([&] { return Lua("return #done") == "2"; });
    const auto* body = entity->avatarAgent()->GetPart(1);
    // An assertion, because the lines below go through this pointer and a null would end the whole
    // program.
    ASSERT_TRUE(body->skinnedMeshRenderer());
    EXPECT_TRUE(body->transformMesh()->sceneObject()->activeInHierarchy());
    // Hand is the second name in bones.asset, hence index 1.
    EXPECT_EQ(body->skinnedMeshRenderer()->bones[1], body->GetBone("Hand"));
    EXPECT_TRUE(entity->avatarAgent()->GetPart(3)->transformSkeleton()->IsChildOf(body->GetBone("Hand")));
    // The material of the prefab itself, which everybody wearing the robe shares. The hit effect
    // below has to work on a copy, or they would all change colour with this entity.
    const Ref<Material> shared = AssetManagement::AssetCache::GetRawObject<SceneObject>("robe.prefab")
                                     ->GetComponent<SkinnedMeshRenderer>()
                                     ->sharedMaterial();
    entity->UpdateHUDTextBone(1, "Hand");
    EXPECT_EQ(VIrad::Scene::EntityHeadBarBones::GetBone("2_7"), body->GetBone("Hand"));
    entity->reflectiveAgent()->PlayHitWither(1, 0.2f);
    EXPECT_NE(body->skinnedMeshRenderer()->sharedMaterial(), shared) << "others wear it too";
    Steps(30);

    // Taken while the skeleton, the robe and the sword are all in use. Being at least 3, it cannot
    // wrap below zero when 3 is subtracted from this unsigned count at the end.
    const auto used = AssetManagement::AssetCache::AllInstanceObjectMap().size();
    EXPECT_GE(used, 3u);
    entity->avatarAgent()->RemovePart(1);
    EXPECT_EQ(VIrad::Scene::EntityHeadBarBones::GetBone("2_7"), entity->HeadBarTransfrom())
        << "the bone may be somebody else's";
    entity->CSClean();
    // Both steps are needed before counting: the entity gives up its parts, and then the pool
    // gives up what it holds. The three prefabs worn must be gone from the cache after that, and
    // no others.
    GopManager::Instance()->ClearAll();
    Steps(3);
    EXPECT_EQ(AssetManagement::AssetCache::AllInstanceObjectMap().size(), used - 3);
}

TEST_F(FightersTest, EffectsComeLiveAndFlyToTheirTarget)
{
    files.push_back({"spark.prefab", R"({"children": [{"name": "light"}]})"});
    Offer(files);
    const Ref<GameEntity> target = Fighter(8, 0);
    LuaState::Set("target", Ref<Transform>(target->transform()));
    // The value of loads is kept in inside straight after LoadRes. It must still be 0 there, so
    // that a script can finish setting up the effect before its callback runs.
    Lua(R"(loads = 0
        fly = Fight.BezierFlyEffect()
        fly.loadFunLua = function() loads = loads + 1 end
        fly:LoadRes("spark.prefab", nil)
        inside = loads
        fly.speed = 10
        fly:SetBezierCorner(native.Vector3(0, 11, 0), target)
        fly:SwithLogin(1))");
    StepUntil([&] { return Lua("return loads") == "1"; });
    EXPECT_EQ(Lua("return inside"), "0") << "never within the call that asked";
    int frames = 0;
    // UpdateBz is driven by hand, 0.02 seconds a call, and returns true on arrival. The target
    // creeps away by 0.01 each time, so the flight has to follow it. The straight 8 units at speed
    // 10 take 0.8 seconds or 40 calls, well between the limits of 20 and 200, and the upper one
    // keeps a flight that does not arrive from looping for ever.
    while (Lua("return fly:UpdateBz(0.02, 0)") == "false" && ++frames < 200)
        target->OffSetPos(0.01f, 0, 0);
    EXPECT_GT(frames, 20);
    EXPECT_LT(frames, 200);
    EXPECT_LT(glm::distance(LuaState::Get<Ref<Fight::BezierFlyEffect>>("fly")->transform()->position(),
                            PlaceOf(target)),
              1.5);
    Lua("fly:Dispose()");
}

TEST_F(FightersTest, StepsMayFailLeaveAndJoinWhileTheyRun)
{
    using namespace VIrad::Fight::Util;
    std::vector<std::string> ran;
    // Declared ahead of its event because the second one captures it by reference. The id is
    // filled in before the first step runs.
    std::int32_t third = 0;
    // An event that throws is dropped and logged. It appears once in the result although five
    // steps go by, and the events after it still run.
    FightFrameUtil.AddEvent(
        [&](float, float)
        {
            ran.push_back("a");
            throw std::runtime_error("lost");
        });
    const std::int32_t second = FightFrameUtil.AddEvent(
        [&](float, float)
        {
            ran.push_back("b");
            // Removed by an event that runs before it in the same step, the third one must be
            // skipped at once, so c does not appear at all.
            FightFrameUtil.Remove(third);
            FightFrameUtil.NextFrameCall([&](float, float) { ran.push_back("once"); });
        });
    third = FightFrameUtil.AddEvent([&](float, float) { ran.push_back("c"); });
    Step();
    // Without this b would run in each of the next steps. What it put off with NextFrameCall must
    // still come, and just once.
    FightFrameUtil.Remove(second);
    Steps(4);
    TakeLog("lost");
    EXPECT_THAT(ran, testing::ElementsAre("a", "b", "once"));

    int calls = 0;
    // Three calls at intervals of 0.1 seconds give 3. A count of 0 repeats without end, but the
    // second one deletes itself during its first call and adds 10 only once, so the sum is 13.
    FightDelayCall::DelayCall([&] { ++calls; }, 0.1f, 3);
    std::int32_t endless = 0;
    endless = FightDelayCall::DelayCall(
        [&]
        {
            calls += 10;
            FightDelayCall::Delete(endless);
        },
        0.05f, 0);
    Steps(50);
    EXPECT_EQ(calls, 13);
}

TEST_F(FightersTest, TheClockStandsStillWithTheFightAndNeverRunsFasterThanAWatch)
{
    using VIrad::Fight::Util::FtTime;
    const double start = FtTime::time;
    Steps(10, 0.1);
    EXPECT_NEAR(FtTime::time - start, 1, 1e-6);
    // Ten steps of 0.1 seconds are one second of real time. At a scale of 3 the game counts three
    // seconds, but the clock of the fight goes on by one only, from 1 to 2.
    Clock::setTimeScale(3);
    Steps(10, 0.1);
    EXPECT_NEAR(FtTime::time - start, 2, 1e-6);
    // The scale goes back to 1 first, so that the lock alone explains why the clock stays at 2 in
    // the next second.
    Clock::setTimeScale(1);
    Lua("Map.MapFtingPro.instance.fightProgram.LockTick = true");
    Steps(10, 0.1);
    EXPECT_NEAR(FtTime::time - start, 2, 1e-6);
}

TEST_F(FightersTest, ANewFightTicksOnceByTheGamesClockWhateverTheLastOneLeft)
{
    using VIrad::Fight::Util::FtTime;
    // Lua's Fight_Update is called once per tick. The lock holds the old fight for fifty steps,
    // which leaves its clock far behind that of the game.
    Lua(R"(root, ticks = Map.MapFtingPro.instance, 0
        function Fight_Update() ticks = ticks + 1 end
        root.fightProgram.LockTick = true)");
    Steps(50);
    // Ten steps must give exactly 10 ticks: 0 would mean that the lock has outlived the old fight,
    // and 20 that both programs are running. The clock must also have caught up with the game, to
    // within about one step.
    Lua("root.fightProgram = nil root:AwakeFight()");
    Steps(10);
    EXPECT_EQ(Lua("return ticks"), "10");
    EXPECT_NEAR(FtTime::time, Clock::gameTime(), 0.021);
}

TEST_F(FightersTest, TheCameraMovesWithTheFightAndByItselfOnceThatIsOver)
{
    Lua("root, rig = Map.MapFtingPro.instance, native.MMOCamera.CreateCamera() "
        "rig.Target = native.SceneObject('target').transform");
    // The three changes build on each other with the same camera: it is given to the fight, the
    // fight is awakened again, and then its program is destroyed. After each one the target jumps
    // 10 further, so the camera can only be there if something still moves it.
    for (const char* change : {"root.fightProgram:AwakeMMCamera(rig)", "root:AwakeFight()",
                               "native.Object.DestroyNow(root.fightProgram.sceneObject)"})
    {
        Lua(std::string(change) + " rig.Target.position = rig.Target.position + native.Vector3(10, 0, 0)");
        Steps(50);
        EXPECT_EQ(Lua("return rig.transform.position == rig.Target.position"), "true") << change;
    }
}
} // namespace
