/*
 * Tests in which a fighter, part, effect or id has a life before the one being checked: a load is
 * overtaken by another, a reset comes while work is pending, or an id passes to a new owner. A
 * test mostly makes a fighter, hands it to Lua under a global name, runs script calls on it and
 * then steps the world so that asynchronous loads can finish. Callbacks leave their word in the
 * Lua string told, so one comparison shows which of them ran and in what order. Because told and
 * the named objects are globals of one Lua state, a test that goes through several phases clears
 * told between them.
 */
#include "client/fight/entities/MapftingAssets.h"
#include "client/fight/texts/EntityHead.h"
#include "client/scene/triggers/PlayEffectTrigger.h"
#include "engine/animation/AnimationController.h"
#include "engine/physics/CharacterController.h"
#include "engine/rendering/renderers/ParticleSystem.h"
#include "tests/client/fight/FightFixture.h"

// What the first fighter of a scene sees works. These are for those who come later, are hidden just then, or change
// their mind.

using namespace VIrad::Scene;

namespace
{
// Adds clips, a controller, effects and materials to the fixture's assets, and the Lua helper with
// which the tests record callbacks.
class SecondLivesTest : public FightTest
{
protected:
    // The base has to be set up first, since the Lua state and the list of files used here belong
    // to it.
    void SetUp() override
    {
        FightTest::SetUp();
        files.push_back({"run.anim", R"({"length": 1})"});
        for (const char* clip : {"a_run.anim", "b_run.anim", "c_run.anim", "d_run.anim", "hero_run.anim"})
            files.push_back({clip, R"({"length": 1})"});
        // The only state plays run.anim, so "run" is the slot that the override tests later fill
        // with other clips.
        files.push_back(
            {"moves.controller", R"({"parameters": [{"name": "step"}], "layers": [{"name": "Base", "states": [
            {"name": "run", "clip": {"asset": "run.anim"}}]}]})"});
        files.push_back({"glow.prefab", "{}"});
        // Two particle systems with the same limit under different names. The test of hidden
        // fighters compares what becomes of each of them.
        files.push_back({"spark.prefab", R"({"children": [
            {"name": "glow_high", "components": [{"type": "ParticleSystem", "fields": {"maxParticles": 100}}]},
            {"name": "glow", "components": [{"type": "ParticleSystem", "fields": {"maxParticles": 100}}]}]})"});
        files.push_back({"moss.mat", R"({"shader": {"asset": "body.shader"}})"});
        files.push_back({"Custom_DissolveEffect.mat", R"({"shader": {"asset": "body.shader"}})"});
        // Files are handed over after the list is complete. A test that adds one later calls Offer
        // again, as the one with pieces.prefab does.
        Offer(files);
        // tell('x') does nothing yet. It returns a function that appends "x " to told when it is
        // called, and it looks told up at that moment, so a callback still pending writes into the
        // string as it was last reset.
        Lua("V, told = native.Vector3, '' function tell(what) return function() told = told .. what .. ' ' "
            "end end");
    }
    void Name(const char* name, const Ref<GameEntity>& entity) { LuaState::Set(name, entity); }
    // Gets rid of what Lua no longer refers to. The first pass runs the finalizers, but Lua frees
    // a finalized object only in a later cycle, hence two passes. The steps then give the engine
    // time to act on what was let go.
    void Collect()
    {
        Lua("collectgarbage() collectgarbage()");
        Steps(3);
    }
};
} // namespace

// The last wish counts, and nothing from before a reset comes after it.

TEST_F(SecondLivesTest, TheLastWishCountsWhicheverComesFirst)
{
    const Ref<GameEntity> entity = Fighter(0, 0);
    Name("e", entity);
    // Both calls want part 1. The first has four clips to load and the second none, so the second
    // can be ready earlier; the first must neither replace its body afterwards nor report.
    Lua(R"(local a = e.avatarAgent
        a:LoadAnimAndPartAsync('moves.controller', '', 'a_run+b_run+c_run+d_run', 1, 'hero_tpose.prefab', '', -1, '', tell('slow'))
        a:LoadAnimAndPartAsync('moves.controller', '', '', 1, 'rider_tpose.prefab', '', -1, '', tell('quick')))");
    Steps(60);
    EXPECT_TRUE(entity->avatarAgent()->HadPart(1, "rider_tpose.prefab"));
    // The same race against the plain part loader, which has to overtake a combined load just as
    // well. told is not cleared here, so the check below covers both rounds: "quick" from the
    // first, "plain" from this one and no "slow" from either.
    Lua(R"(local a = e.avatarAgent
        a:LoadAnimAndPartAsync('moves.controller', '', 'a_run+b_run', 1, 'hero_tpose.prefab', '', -1, '', tell('slow'))
        a:LoadPartAsyncLua(1, 'rider_tpose.prefab', '', -1, '', tell('plain')))");
    Steps(60);
    EXPECT_TRUE(entity->avatarAgent()->HadPart(1, "rider_tpose.prefab"));
    EXPECT_EQ(Lua("return told"), "quick plain ");

    // The controller must be in place before its slots are filled, so the test waits for the
    // callback itself and not for a fixed number of steps.
    Lua("told = '' e.aimAgent:SetControllerAsync('moves.controller', tell('there'))");
    StepUntil([&] { return Lua("return told") == "there "; });
    // Three requests for the one slot "run". The list names clip and slot as pairs joined by "+".
    // It still reports when it is through, but of the two single requests only the later one may,
    // and its clip d_run must be what stays in the slot.
    Lua(R"(told = ''
        e.aimAgent:PreLoadAnims('', 'a_run.anim;run+b_run.anim;run', tell('list'))
        e.aimAgent:AssembleAnimation('c_run.anim', 'run', tell('slow'))
        e.aimAgent:AssembleAnimation('d_run.anim', 'run', tell('last')))");
    Steps(60);
    // Clips can be exchanged per slot only in an override controller, so the cast also proves that
    // the plain one was wrapped.
    const auto* slots = dynamic_cast<OverrideController*>(entity->aimAgent()->animator()->controller());
    ASSERT_TRUE(slots);
    EXPECT_EQ(slots->GetClip("run")->name(), "d_run");
    EXPECT_THAT(Lua("return told"), testing::AllOf(testing::HasSubstr("list"), testing::HasSubstr("last"),
                                                   testing::Not(testing::HasSubstr("slow"))));
}

// onPreSkeletonChange is called in the middle of replacing a body. Here the listener itself
// removes the part, switches the avatar, cleans the entity or asks for another body, and the
// change under way has to give way to what the listener did.
TEST_F(SecondLivesTest, ListenersMayChangeTheBodyThatIsJustChanging)
{
    struct
    {
        const char* act;
        const char* body; ///< afterwards
    } constexpr c_cases[] = {{"a:RemovePart(1)", ""},
                             {"e:SwitchAvatar(2)", ""},
                             {"e:CSClean()", ""},
                             {"a:LoadPartAsyncLua(1, 'hero_tpose.prefab')", "hero_tpose.prefab"}};
    for (const auto& [act, body] : c_cases)
    {
        SCOPED_TRACE(act);
        const Ref<GameEntity> entity = Fighter(0, 0);
        Name("e", entity);
        Lua("a, calls = e.avatarAgent, 0 a:LoadPartAsyncLua(1, 'hero_tpose.prefab')");
        Steps(10);
        // The load of the rider triggers the listener. Its own act must not trigger it again, or
        // calls would exceed 1, and the rider must not turn up afterwards, since it is the older
        // wish.
        Lua("a.onPreSkeletonChange = function() calls = calls + 1 " + std::string(act) +
            " end a:LoadPartAsyncLua(1, 'rider_tpose.prefab')");
        Steps(10);
        EXPECT_EQ(Lua("return calls"), "1");
        // After CSClean the entity has no avatar agent, and after a removal or a switch there may
        // be no part, so both are checked before the path is read. Having no part counts as the
        // empty path.
        const ::XAvatarPart* part = entity->avatarAgent() ? entity->avatarAgent()->GetPart(1) : nullptr;
        EXPECT_EQ(part ? part->doneSkeletonPath() : "", body);
        // In the CSClean case this is the second call on the same entity, which must be harmless.
        // In the others it clears the fighter away before the next case makes one.
        entity->CSClean();
    }
}

// Goes through the bodies hero, rider, hero, rider on one fighter and follows what depends on
// them: the controller, effects on bones and the camera's target.
TEST_F(SecondLivesTest, ANewBodyMovesAndCarriesEffects)
{
    const Ref<GameEntity> entity = Fighter(0, 0);
    Name("e", entity);
    for (const char* body : {"hero_tpose.prefab", "rider_tpose.prefab"})
    {
        // On the second round a controller was already loaded for the former body. The request
        // must be answered again for the new one, not taken as done.
        Lua("told = '' e.avatarAgent:LoadPartAsyncLua(1, '" + std::string(body) + "')");
        Steps(10);
        Lua("e.aimAgent:SetControllerAsync('moves.controller', tell('moves'))");
        Steps(10);
        EXPECT_EQ(Lua("return told"), "moves ") << body;
    }
    // The bone is destroyed at once, while the effect meant for it is still loading. The callback
    // has to come nevertheless, or a script waiting for it would wait forever.
    Lua(R"(told = ''
        local bone = native.SceneObject('bone', e.transfrom)
        e.effectAgent:LoadEtfRes('spark.prefab', bone.transform, tell('on what has gone'))
        native.Object.DestroyNow(bone)
        e.effectAgent:LoadEtfRes('spark.prefab', e.transfrom, tell('there')))");
    Steps(20);
    EXPECT_EQ(Lua("return told"), "on what has gone there ");

    // The body changes while they load: to the new one's bone, or to the fighter itself.
    Lua(R"(told = ''
        local function bone(name) return e.avatarAgent:GetPart(1):GetBone(name) end
        tail = e.effectAgent:LoadEtfRes('glow.prefab', bone('Tail'), tell('tail'), false, true)
        hand = e.effectAgent:LoadEtfRes('glow.prefab', bone('Hand'), tell('hand'), false, true)
        e.avatarAgent:LoadPartAsyncLua(1, 'hero_tpose.prefab'))");
    Steps(20);
    EXPECT_EQ(Lua("return told"), "tail hand ");
    // The rider's Tail was asked for, but the hero has arrived in the meantime, so this effect
    // falls back to the fighter's own transform, while the one for Hand finds the bone of that
    // name in the new body.
    EXPECT_EQ(Lua("return e.effectAgent:GetEffect(tail).transform.parent == e.transfrom"), "true");
    // Looks the bone up anew each time it runs, so the same text can be used after the next change
    // and then means the new body's hand.
    const char* isInHand =
        "return e.effectAgent:GetEffect(hand).transform.parent == e.avatarAgent:GetPart(1):GetBone('Hand')";
    EXPECT_EQ(Lua(isInHand), "true");

    // So do those that are there, unless their part is taken off.
    MMOCamera* rig = MMOCamera::CreateCamera();
    DestroyNow(Scenes::FindObject("Main Camera"));
    // The camera follows a bone of the body that is about to be replaced. After the change it must
    // point to the bone of the same name in the new body.
    rig->m_Target = entity->avatarAgent()->GetBone(1, "Hand");
    Lua("glow = e.effectAgent:GetEffect(hand) e.avatarAgent:LoadPartAsyncLua(1, 'rider_tpose.prefab')");
    Steps(20);
    EXPECT_EQ(Lua("return e.avatarAgent:HadPart(1, 'rider_tpose.prefab')"), "true");
    // It has to be the very same object as before, moved over and still visible, not a second copy
    // loaded for the new body.
    EXPECT_EQ(Lua("return e.effectAgent:GetEffect(hand) == glow and glow.activeInHierarchy"), "true");
    EXPECT_EQ(Lua(isInHand), "true");
    EXPECT_EQ(rig->m_Target, entity->avatarAgent()->GetBone(1, "Hand"));
    // Taking the part off without a successor leaves the effect nowhere to go, so it is destroyed
    // with the part.
    Lua("e.avatarAgent:RemovePart(1)");
    Steps(2);
    EXPECT_EQ(Lua("return native.util.isNull(glow)"), "true");
}

// The callback itself looks at the part, because a check after further steps would not notice that
// the report came too early.
TEST_F(SecondLivesTest, APartIsToldOfWhenAllOfItIsThere)
{
    const Ref<GameEntity> entity = Fighter(0, 0);
    Name("e", entity);
    Lua(R"(e.avatarAgent:LoadPartAsyncLua(1, 'hero_tpose.prefab', 'sword.prefab', -1, '', function()
        dressed = e.avatarAgent:GetPart(1).xMaterialComponent ~= nil and e.avatarAgent:HadPart(1, 'sword.prefab')
    end))");
    // Waits for any answer, even false. Waiting for true would turn a report that came too early
    // into an endless or failed wait instead of a clear result.
    StepUntil([&] { return Lua("return dressed ~= nil") == "true"; });
    EXPECT_EQ(Lua("return dressed"), "true");
}

TEST_F(SecondLivesTest, NothingFromBeforeAResetComesAfterIt)
{
    const Ref<GameEntity> entity = Fighter(0, 0);
    Name("e", entity);
    // Loads and hit callbacks are pending when the reset comes. told is cleared just before it, so
    // anything the first SetHitTime reported does not count, while any "old" from then on would
    // show. The last line sets the hit time on the same script object, whose handlers from before
    // the reset must be gone.
    Lua(R"(e.avatarAgent:LoadPartAsyncLua(1, 'hero_tpose.prefab', '', -1, '', tell('old'))
        e.avatarAgent:LoadAnimAndPartAsync('moves.controller', '', 'a_run', 5, 'sword.prefab', '', -1, '', tell('old'))
        fly = e.motionAgent:GetScript(2)
        fly:SetData(Fight.CfgBlowyInfo(), tell('old'), tell('old'), tell('old'), tell('old'))
        fly:SetHitTime(1)
        told = ''
        e:LuaReset()
        e:InitByLua('again', 2, '2_7')
        e.avatarAgent:LoadPartAsyncLua(3, 'sword.prefab', '', -1, '', tell('new'))
        fly:SetHitTime(1))");
    Steps(60);
    EXPECT_EQ(Lua("return told"), "new ");
    EXPECT_TRUE(entity->avatarAgent()->HadPart(1, "hero_tpose.prefab")) << "parts come all the same";

    entity->SetPosition(0, c_floor, 0, false);
    // The same motion script is used again after another reset, and BeatFly must work without new
    // data having been set.
    Lua("e:LuaReset() fly:BeatFly(10)");
    float top = 0;
    // The height is taken in the loop's increment, so it is read after each step, the last one
    // included. The peak is kept because the fighter may have come down again by the end.
    for (int i = 0; i < 50; ++i, top = std::max(top, PlaceOf(entity).y))
        Step();
    EXPECT_GT(top, c_floor + 1) << "a blow on one who stood does not hold the next one down";
}

// Being hidden changes what is seen, and nothing else.

TEST_F(SecondLivesTest, WhoeverIsHiddenGetsABody)
{
    // The visible fighter is the measure for the others. It comes first in the list, so its effect
    // exists by the time a hidden one is compared with it.
    const Ref<GameEntity> seen = Fighter(0, 0, 2, "2_1");
    std::vector<Ref<GameEntity>> all{seen};
    // Two different ways to be out of sight: switched invisible, and dead. Both happen before
    // anything is loaded.
    for (const char* hide : {"e:SetVisiblely(false, true)", "e:Dead()"})
    {
        all.push_back(Fighter(0, 0, 2, "2_2"));
        Name("e", all.back());
        Lua(hide);
    }
    for (const Ref<GameEntity>& entity : all)
    {
        Name("e", entity);
        // The sword is to hang on the Hand of a body that is requested in the same breath, so the
        // bone does not exist yet when the part is asked for.
        Lua(R"(e.avatarAgent:LoadPartAsyncLua(1, 'hero_tpose.prefab', '', -1, '')
            e.avatarAgent:LoadPartAsyncLua(3, 'sword.prefab', '', 1, 'Hand')
            e.effectAgent.m_belongType = 0
            e.effectAgent:LoadEtfRes('spark.prefab'))");
        StepUntil([&] { return entity->avatarAgent()->DonePart(1) && entity->avatarAgent()->DonePart(3); });
        ::XAvatarPart& body = *entity->avatarAgent()->GetPart(1);
        // Controller and action names are given only after the parts are done, while the fighter
        // is still hidden, so they too must take effect on a body nobody sees.
        body.animatorControllerAssetName = "moves.controller";
        body.setAtionNames({"run"});
        Steps(20);
        // Undoes both ways of hiding, whichever was used. For the visible fighter neither call may
        // change anything.
        Lua("e:Live() e:SetVisiblely(true, false)");
        Step();
        EXPECT_TRUE(body.transformSkeleton()->sceneObject()->activeInHierarchy());
        EXPECT_EQ(body.transformSkeleton()->localPosition().y, 0) << "not far below the ground";
        EXPECT_EQ(body.transformSkeleton()->GetComponent<AnimationController>()->Get("step"), 1);
        ASSERT_TRUE(body.GetBone("Hand"));
        EXPECT_TRUE(entity->avatarAgent()->GetPart(3)->root()->IsChildOf(body.GetBone("Hand")));
        const SceneObject* spark = entity->effectAgent()->GetEffect("spark.prefab");
        ASSERT_TRUE(spark);
        const SceneObject* first = seen->effectAgent()->GetEffect("spark.prefab");
        for (const char* part : {"glow_high", "glow"})
        {
            // No expected values are written down. Whatever the effect settings make of the two
            // systems, the result must be the same for a fighter that was hidden during the load.
            const SceneObject &its = *spark->transform()->Find(part)->sceneObject(),
                              &known = *first->transform()->Find(part)->sceneObject();
            EXPECT_EQ(its.activeSelf(), known.activeSelf()) << part;
            EXPECT_EQ(its.GetComponent<ParticleSystem>()->maxParticles,
                      known.GetComponent<ParticleSystem>()->maxParticles)
                << part;
        }
    }
}

// The stage holds what is on it, and an id belongs to whoever has it now.

TEST_F(SecondLivesTest, WhatIsShownStaysWithoutAnyScriptThatKnowsIt)
{
    // Only place and shown outlive the block. The effect, the figure and the effect agent are
    // locals, so nothing in Lua refers to them when the collector runs.
    Lua(R"(place = native.SceneObject('place').transform
        do
            local effect = Fight.AloneEffect()
            effect:LoadRes('spark.prefab', place)
            local figure = Scene.GameEntity('figure')
            figure:InitByLua('figure', 2, '2_9')
            figure:Live(false)
            shown = figure.gameObject
            Scene.EtEffectAgent(place):LoadEtfRes('spark.prefab')
        end)");
    Collect();
    Steps(10);
    // One child comes from the lone effect and one from the effect agent. The figure is not under
    // place and is checked by itself.
    EXPECT_EQ(Lua("return place.childCount"), "2");
    EXPECT_EQ(Lua("return native.util.isNull(shown)"), "false");
    EXPECT_TRUE(EntityHeadBarBones::GetBone("2_9"));

    // It ends with its object, whoever ends that.
    Lua(R"(local figure = Scene.GameEntity('figure')
        figure:Live()
        figure.effectAgent:LoadEtfRes('spark.prefab', nil, nil, true)
        trace = figure.effectAgent:GetEffect('spark.prefab')
        native.Object.DestroyNow(figure.gameObject))");
    Step();
    Collect();
    EXPECT_EQ(Lua("return native.util.isNull(trace)"), "true");

    // Put away, it waits for a script that wants it again, if there is one.
    Lua("effect = Fight.AloneEffect() effect:LoadRes('spark.prefab', place) parked = effect.gameObject "
        "effect:Dead() effect = nil");
    // Dead puts the effect away, and with the last reference gone no script can wake it again, so
    // here, unlike above, the object has to go.
    Collect();
    EXPECT_EQ(Lua("return native.util.isNull(parked)"), "true");
}

// Compares a fighter's parts before and after a reset, with a former owner that moved, turned,
// scaled and switched off their transforms in between.
TEST_F(SecondLivesTest, PartsAreSeenWhereTheyBelongWhateverTheFormerOwnerDid)
{
    const Ref<GameEntity> entity = Fighter(0, 0);
    Name("e", entity);
    const char* dress = R"(e.avatarAgent:LoadPartAsyncLua(1, 'hero_tpose.prefab', '', -1, '')
        e.avatarAgent:LoadPartAsyncLua(3, 'sword.prefab', '', 1, 'Hand')
        e.avatarAgent:LoadPartAsyncLua(4, 'rider_tpose.prefab', 'bow.prefab', -1, ''))";
    Lua(dress);
    Steps(20);
    // Writes the state of five transforms as text, one line each. Position, rotation and scale are
    // world values, so something left over on a parent shows up as well as a change to the
    // transform itself.
    const auto seen = [&]
    {
        std::string all;
        for (const char* part : {"GetPartTransform(1)", "GetPartTransform(3)", "GetPartTransform(4)",
                                 "GetPartSkeleteon(4)", "GetCurAvatarTransfrom()"})
            all += Lua("local t = e.avatarAgent:" + std::string(part) +
                       " return tostring(t.sceneObject.activeInHierarchy) .. tostring(t.position) .. "
                       "tostring(t.eulerAngles) .. tostring(t.lossyScale)") +
                   '\n';
        return all;
    };
    const std::string first = seen();
    Lua(R"(local a = e.avatarAgent
        for _, t in ipairs {a:GetPartTransform(1), a:GetPartTransform(3), a:GetPartTransform(4),
                            a:GetPartSkeleteon(4), a:GetCurAvatarTransfrom()} do
            t.localPosition, t.localEulerAngles, t.localScale = V(1, 2, 3), V(0, 90, 0), V(2, 2, 2)
            t.sceneObject:SetActive(false)
        end
        e:LuaReset() e:Dead() e:InitByLua('again', 2, '2_8') e:Live(true))");
    // The texts contain world positions, so the fighter has to stand on the same spot for them to
    // be comparable.
    entity->SetPosition(0, c_floor, 0, false);
    Lua(dress);
    Steps(20);
    EXPECT_EQ(seen(), first);
}

// Two owners give up their ids in different ways, one by cleaning and one by a reset, and others
// take the ids over. What the former owners do later must not touch the new entries.
TEST_F(SecondLivesTest, AnIdBelongsToWhoeverHasItNow)
{
    const Ref<GameEntity> first = Fighter(0, 0), other = Fighter(2, 0, 2, "2_8");
    first->CSClean();
    other->LuaReset();
    const Ref<GameEntity> second = Fighter(5, 0), third = Fighter(6, 0, 2, "2_8");
    first->CSClean(); // as when a script's collector comes to it at last
    // Taking a new id releases the old one, but "2_8" is no longer this entity's to release.
    other->InitByLua("other", 2, "2_10");
    EXPECT_EQ(EntityHeadBarBones::GetBone("2_7"), second->HeadBarTransfrom());
    EXPECT_EQ(EntityHeadBarBones::GetBone("2_8"), third->HeadBarTransfrom());
}

// Entities are used again in other roles. XAvatar::main and the local trigger agent belong to the
// player's role and have to go with it.
TEST_F(SecondLivesTest, WhoeverWasThePlayerIsNobodySpecialAfterwards)
{
    const Ref<GameEntity> entity = Fighter(0, 0, 0, "0_1");
    ASSERT_TRUE(entity->avatarAgent()->GetCurAvatar());
    EXPECT_EQ(::XAvatar::main, entity->avatarAgent()->GetCurAvatar());
    entity->LuaReset();
    entity->InitByLua("wolf", 2, "2_1");
    EXPECT_FALSE(::XAvatar::main);
    EXPECT_FALSE(dynamic_cast<LocalEtTriggerAgent*>(entity->triggerAgent()));

    const Ref<GameEntity> player = Fighter(0, 0, 0, "0_1");
    const Ref<::XAvatar> main = player->avatarAgent()->GetCurAvatar();
    // This time a wolf is initialised while someone else is the player, so it must leave main
    // alone and not clear it because it held it once.
    entity->InitByLua("another wolf", 2, "2_2");
    EXPECT_EQ(::XAvatar::main, main);
}

TEST_F(SecondLivesTest, ThePlayerHearsOfGatesAndEffectsInItsWay)
{
    const Ref<GameEntity> player = New<GameEntity>("player");
    player->Live(true);
    player->InitByLua("player", 0, "0_1"); // the other way round than most
    // The pointer is used again after the reset below, so the test relies on this agent outliving
    // a reset that leads back to the player's role.
    auto* agent = dynamic_cast<LocalEtTriggerAgent*>(player->triggerAgent());
    ASSERT_TRUE(agent);
    EXPECT_TRUE(agent->GetTriggerEnter);
    EXPECT_TRUE(agent->inScnece);
    player->LuaReset();
    player->InitByLua("player", 0, "0_1");
    EXPECT_TRUE(agent->inScnece) << "as in its first life";
    player->moveAgent()->CreatCharacterCtrl(nullptr);
    player->SetPosition(0, c_floor, 0, false);
    Name("e", player);
    Lua("e.triggerAgent.triggerEnter = function(kind, effect) told = told .. kind .. effect .. ' ' end");
    // Both a volume for one use and one with count -1 must report a single time on entry. The
    // first volume is not removed here, so on the second round the player enters both at once, and
    // a second word from the used-up one would show in told.
    for (const std::int32_t count : {1, -1})
    {
        auto* volume = SceneObject::Make("volume")->AddComponent<PlayEffectTrigger>();
        volume->sceneObject()->tag = "SceneTrigger";
        volume->transform()->setPosition({10, c_floor, 0});
        volume->assetName = "spark.prefab";
        volume->curTriggerType = Trigger::TriggerType::PlayEffect;
        volume->triggerCount = count;
        Steps(3);
        // The volume has had some steps to settle before the player enters, so it is the entry
        // that is noticed and not the volume appearing around the player.
        player->SetPosition(10, c_floor, 0, false);
        Steps(3);
        EXPECT_EQ(Lua("return told"), "1spark.prefab ") << count;
        Lua("told = ''");
        player->SetPosition(0, c_floor, 0, false);
        Steps(3);
    }
}

// A body is what it is, whatever lies over it.

TEST_F(SecondLivesTest, ABodyIsAsItWasOnceAllChangesAreOver)
{
    // One mesh with two material slots, so that a change which puts a single material in place of
    // the whole list is noticed.
    files.push_back({"pieces.prefab", R"({"components": [{"type": "SkinnedMeshRenderer", "fields": {
        "mesh": {"asset": "body.mesh"}, "materials": [{"asset": "cloth.mat"}, {"asset": "cloth.mat"}]}}]})"});
    Offer(files);
    const Ref<GameEntity> entity = Fighter(0, 0);
    Name("e", entity);
    Lua("e.avatarAgent:LoadPartAsyncLua(1, 'hero_tpose.prefab', 'pieces.prefab', -1, '')");
    StepUntil([&] { return entity->avatarAgent()->HadPart(1, "pieces.prefab"); });
    const Renderer& body = *entity->avatarAgent()->GetPart(1)->skinnedMeshRenderer();
    // A copy of the list with the very materials. The comparison after each case is by object, so
    // an equal copy left in a slot would fail.
    const std::vector<Ref<Material>> own = body.sharedMaterials();
    ASSERT_EQ(own.size(), 2u);

    // Overlays are put on and taken off in different orders, also with the one beneath removed
    // first. Whoever remembers another overlay's material as the original would bring it back at
    // the end.
    for (const char* changes :
         {"stone dissolve out cancel", "stone dissolve cancel out", "dissolve stone cancel out",
          "hit dissolve wait cancel", "red stone unred out"})
    {
        Lua(std::string("changes = '") + changes + "'");
        // Turns the words into a list of functions: "hit dissolve wait cancel" becomes four steps,
        // of which wait does nothing but let another ten frames pass.
        Lua(R"(acts = {stone = function() e.stoneAgent:IntoStoneState('moss') end, out = function() e.stoneAgent:OutStoneState() end,
            dissolve = function() e.deadDissolveAgent:PlayDissovle() end, cancel = function() e.deadDissolveAgent:CanelReflective() end,
            hit = function() e.reflectiveAgent:PlayHitWither(1, 0.1) end, wait = function() end,
            red = function() e.reflectiveAgent:OnReflective(1) end, unred = function() e.reflectiveAgent:CanelReflective() end}
            steps = {} for act in changes:gmatch('%a+') do steps[#steps + 1] = acts[act] end)");
        // Lua lists start at 1, and the first missing entry ends the loop.
        for (int i = 1; Lua("return steps[" + std::to_string(i) + "] ~= nil") == "true"; ++i)
        {
            Lua("steps[" + std::to_string(i) + "]()");
            Steps(10);
            EXPECT_EQ(body.sharedMaterials().size(), 2u) << changes << i;
        }
        EXPECT_EQ(body.sharedMaterials(), own) << changes;
        // The materials are shared, so a colour effect written into them instead of into a copy
        // would outlast the overlay even though the list is right again.
        for (const Ref<Material>& piece : own)
            EXPECT_EQ(piece->GetFloat("_ColorRange"), 0) << changes;
    }

    // Nobody waits for it, and it turns to stone all the same.
    Lua(R"(do local agent = Scene.EtStoneAgent() agent.renderer = e.avatarAgent:GetPart(1).skinnedMeshRenderer
        agent:IntoStoneState('moss') end)");
    // The agent was a local of the block and is collected while its material may still be loading.
    // The load has to finish without it.
    Collect();
    Steps(10);
    EXPECT_THAT(body.sharedMaterial()->name(), testing::StartsWith("moss"));
}

// The first skeleton is an object given by the caller, not loaded from an asset. It has to make
// way like a loaded one, and going back to the hero at the end must not bring a second child
// either.
TEST_F(SecondLivesTest, ObjectsThatWereHandedInMakePlaceForOthers)
{
    auto* model = SceneObject::Make("model")->AddComponent<::XAvatar>();
    const Ref<SceneObject> handed = SceneObject::Make("handed");
    const Ref<::XAvatarPart> body = model->AddPart(1, handed.get(), nullptr, -1, "");
    for (const char* next : {"hero_tpose.prefab", "rider_tpose.prefab", "hero_tpose.prefab"})
    {
        body->setSkeletonAsset(next);
        StepUntil([&] { return body->doneSkeletonPath() == next; });
        Step();
        // The reference is empty once the object is destroyed. Being destroyed and being switched
        // off are both accepted.
        EXPECT_FALSE(handed && handed->activeInHierarchy());
        EXPECT_EQ(model->transform()->childCount(), 1) << next;
    }
}

// Ground may lie anywhere. Only a height of 0 is none.

TEST_F(SecondLivesTest, LowGroundIsGround)
{
    constexpr float c_away = 500; // from the floor of the world
    for (const float ground : {0.3f, 0.6f, 1.5f, 4.0f, -0.7f})
    {
        // The box is 1 high and centred half a unit below, so its top is exactly at ground: for
        // 0.3 the centre is at -0.2 and the top at 0.3.
        BoxCollider& floor = Box("low", "Floor", {c_away, ground - 0.5f, 0}, {60, 1, 60});
        // The targets lie 6 units along x and give 0 as height, which stands for no height, so
        // each way of moving has to find the ground by itself.
        for (const char* way :
             {"m:PathPointMove(506, 0, 0)", "m:OtherPointMove(506, 0, 0)",
              "m:SyncPlayerPointMove(506, 0, 0, 1, 0, 0)", "m:SyncPlayerPointMoveFainel(506, 0, 0, 1, 0, 0)",
              "m:CreatCharacterCtrl(nil).center = V(0, 1, 0) m:VSKeyBoardMove(1, 0)"})
        {
            const Ref<GameEntity> entity = Fighter(c_away, 0);
            entity->SetPosition(c_away, ground, 0, false);
            LuaState::Set("m", Ref(entity->moveAgent()));
            Lua("m.MoveSpeed = 5 m.m_moveSpeed = 5");
            Lua(way);
            Steps(70);
            EXPECT_GT(PlaceOf(entity).x, c_away + 5) << way << " at " << ground;
            EXPECT_NEAR(PlaceOf(entity).y, ground, 0.02) << way << " at " << ground;
            entity->moveAgent()->Stop(false);
            // The walk went along x. Turning to z before slowing down makes the coasting
            // measurable on an axis where nothing has moved so far.
            entity->LookAtDir(0, 0, 1);
            entity->moveAgent()->StartSlowDown(5);
            Steps(20);
            EXPECT_GT(PlaceOf(entity).z, 0.3) << "it coasts at " << ground;
            entity->CSClean();
        }
        // The next ground may be lower, as -0.7 after 4.0, and would lie beneath this box if it
        // stayed.
        DestroyNow(floor.sceneObject());
    }

    // Nor does the stick lift the player onto a bridge over it.
    Box("low", "Floor", {-c_away, -1, 0}, {60, 1, 60});
    // Spans x from 2 to 6 beyond the start, with its underside at 5.5 and its top at 6.5, while
    // the ground below is at -0.5. A search for the highest floor would put the player on top.
    Box("bridge", "Floor", {-c_away + 4, 6, 0}, {4, 1, 60});
    const Ref<GameEntity> player = Fighter(0, 0, 0, "0_1");
    player->SetPosition(-c_away, -0.5f, 0, false);
    player->moveAgent()->setMoveSpeed(7);
    player->moveAgent()->CreatCharacterCtrl(nullptr)->setCenter(c_up);
    player->moveAgent()->VSKeyBoardMove(1, 0);
    // Checked after each step, since a short jump onto the bridge and back would not show at the
    // end.
    for (int i = 0; i < 50; ++i)
    {
        Step();
        EXPECT_NEAR(PlaceOf(player).y, -0.5, 0.1) << PlaceOf(player).x;
    }
    EXPECT_GT(PlaceOf(player).x, -c_away + 5);

    // A player does not climb a cliff, but others go where the server says.
    Box("plateau", "Floor", {c_away, 10, 0}, {10, 1, 60});
    // Its top is at 4.5 and it ends at x = 495, where the plateau with its top at 10.5 begins. The
    // walk from 492 to 500 therefore meets a cliff 6 high.
    Box("below", "Floor", {c_away - 15, 4, 0}, {20, 1, 60});
    for (const bool isPlayer : {true, false})
    {
        const Ref<GameEntity> entity = Fighter(0, 0);
        entity->SetPosition(c_away - 8, 4.5f, 0, false);
        entity->moveAgent()->setMoveSpeed(5);
        entity->moveAgent()->SyncPointMove({c_away, 0, 0}, {1, 0, 0}, isPlayer, true);
        Steps(120);
        EXPECT_NEAR(PlaceOf(entity).x, c_away, 0.1) << isPlayer;
        // Both reach the target in x. The player stays at the height it came from, anyone else is
        // put on the plateau.
        EXPECT_NEAR(PlaceOf(entity).y, isPlayer ? 4.5 : 10.5, 0.01);
    }
}

// The model is destroyed behind the agent's back, and the next load has to make a new one, either
// directly or after a ShowModel call with one number or the other.
TEST_F(SecondLivesTest, AModelThatAScriptHasDestroyedIsReplaced)
{
    const Ref<GameEntity> entity = Fighter(0, 0);
    Name("e", entity);
    Lua("e.avatarAgent:LoadPartAsyncLua(1, 'hero_tpose.prefab', '')");
    Steps(20);
    for (const char* next : {"", "e.avatarAgent:ShowModel(2)", "e.avatarAgent:ShowModel(1)"})
    {
        Lua("native.Object.Destroy(e.avatarAgent:GetCurAvatar().sceneObject)");
        // Destroy takes effect only with the frame, so without this step the following calls would
        // still find the old model.
        Step();
        Lua(next);
        Lua("e.avatarAgent:LoadPartAsyncLua(1, 'rider_tpose.prefab', '')");
        Steps(20);
        EXPECT_TRUE(entity->avatarAgent()->DonePart(1)) << next;
    }
}

// A short move back replaces a longer one that is still under way. With no target given, the
// anchor returns to the place of the head bar.
TEST_F(SecondLivesTest, TheCamerasAnchorGoesWhereItWasSentLast)
{
    const Ref<GameEntity> entity = Fighter(0, 0);
    Transform* far = SceneObject::Make("far")->transform();
    far->setPosition({50, c_floor, 0});
    entity->TweenCameraPos(1, far);
    Steps(10);
    entity->TweenCameraPos(0.2f, nullptr);
    // If the longer move were still running, it would be the last to end and would leave the
    // anchor near far.
    Steps(60);
    EXPECT_TRUE(
        NearlyEqual(entity->CreateCameraPos()->localPosition(), entity->HeadBarTransfrom()->localPosition()));
}

// Scripts call things as they know them.

TEST_F(SecondLivesTest, ArgumentsThatGoBothWaysArePassed)
{
    // The wall is 1 thick and centred at x = 3, so a ray along x from 0 meets it at 2.5, the
    // number expected below.
    Box("wall", "Wall", {3, c_floor, 0}, {1, 9, 9});
    // Lua source and its result as text. Parameters that C++ code would fill by reference come
    // back to Lua as additional return values, which is why results are gathered in a table. The
    // 7s in the second call must not come back, and a float reads "10.0" where a count reads "30".
    const std::pair<const char*, const char*> calls[] = {
        {"return table.concat({U.WallRaycast(0, 10, 0, 1, 0, 0, 0, 0, 5)}, ' ')", "2.5 10.0 0.0"},
        {"return table.concat({U.WallRaycast(0, 10, 0, 1, 0, 0, 7, 7)}, ' ')", "0.0 0.0 0.0"},
        {"local hit, point = U.CrashWallEx(V(0, 0, 0), V(0, 10, 0), V(1, 0, 0), 5) return hit and point.x",
         "2.5"},
        {"return table.concat({U.GetSuperFloorHeight(1, 2, 50, 'Floor', 0, 0)}, ' ')", "1.0 10.0 2.0"},
        {"return #{U.NavMeshRaycast2(0, 0, 0, 1, 1, 1, 0, 0)}", "3"},
        {"local ok, hit = U.RayRaycaset(native.Ray(V(0, 20, 0), V(0, -1, 0)), 50, native.RaycastHit()) "
         "return ok and hit.point.y",
         "10.0"},
        {"return #native.VIrad.Fight.Util.BezierUtil.Bezier({V(0, 0, 0), V(1, 0, 0)}, 30, {})", "30"},
        {"return #native.VIrad.Fight.Util.BezierUtil.Bezier({V(0, 0, 0), V(1, 0, 0)}, 30, nil)", "30"},
        {"return native.VIrad.Fight.Util.BezierUtil.Bezier(0.5, {e.transfrom, e.transfrom}) == "
         "e.transfrom.position",
         "true"},
        {"local p = Fight.CPoint(0, 0) local q = Fight.FightMathf2.PolarCoordinateToXY(2, 0, p) return p == "
         "q and q.x",
         "2.0"},
        {"return Scene.MapftingAssets.instance:GetJumpPosList(77)", "nil"},
        {"return Scene.EtAvatarAgent(native.SceneObject('x').transform, 2):GetCurAvatar() ~= nil", "true"},
        {"return Scene.EtAvatarAnimAgent(native.SceneObject('x').transform, 2).entityType", "2"},
        {"return native.XAvatarPart(native.SceneObject('x'):AddComponent('XAvatar'), 4).partType", "4"},
        {"return table.concat({e.avatarAgent:GetPartScale(1, 0, 0)}, ' ')", "0.0 0.0 0.0"}};
    // The sources above are only strings so far, so it is enough that e and U exist before the
    // loop runs them.
    Name("e", Fighter(0, 0));
    Lua("U = Scene.SceneUtil");
    for (const auto& [source, result] : calls)
        EXPECT_EQ(Lua(source), result) << source;

    // The list is taken by reference and emptied by the call, so it has to be a variable and
    // cannot be used afterwards as the list of what was loaded.
    std::vector<std::string> names{"spark.prefab", "moss.mat"};
    MapftingAssets::instance->PreLoadMapAssets(names, {});
    EXPECT_TRUE(names.empty());
}
