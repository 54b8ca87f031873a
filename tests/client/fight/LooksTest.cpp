/*
 * Builds fighters out of small assets made up here and checks what is seen while those load,
 * change and go. The set-up writes prefabs, clips and a controller as JSON into files and offers
 * them; a test then asks for parts or motions and runs frames until the load shows. The first
 * tests drive an avatar directly, the later ones go through the agents of an entity, often from
 * Lua as scripts do. LocalRead::Hold keeps back paths with a given beginning, so a test can choose
 * what arrives first, and LetGo must follow before anything waiting for them can finish.
 */
#include "client/fight/agents/EtAnimAgent.h"
#include "client/fight/looks/XAvatarPart.h"
#include "engine/animation/AnimationClip.h"
#include "engine/animation/AnimationController.h"
#include "engine/io/LocalRead.h"
#include "tests/client/fight/FightFixture.h"

using Quality = ::XAvatar::BoneEffQuality;

namespace
{
// Clips are found by the skeleton's prefix and the motion's name: a_skl.prefab with "run" takes
// a_run.anim. Tests that need further assets append to files and call Offer again with the whole
// list.
class FightLooksTest : public FightTest
{
protected:
    void SetUp() override
    {
        FightTest::SetUp();
        std::string states;
        // The clip in a state bears the name of its slot. A slot that still answers "motion_3" has
        // therefore not been filled, which the tests use to tell the two apart.
        for (const std::string slot : {"motion_1", "motion_2", "motion_3"})
        {
            files.push_back({slot + ".anim", R"({"length": 1, "loop": true})"});
            // The first state goes without a leading comma and the later ones with it, so the
            // joined text is a valid JSON list.
            states += (states.empty() ? R"({"name": ")" : R"(, {"name": ")") + slot +
                      R"(", "clip": {"asset": ")" + slot + R"(.anim"}})";
        }
        files.push_back({"motions.controller",
                         R"({"parameters": [{"name": "step"}], "layers": [{"name": "Base", "states": [)" +
                             states + "]}]}"});
        // The gaps matter: there is no a_walk, so a motion without a clip can be tried, and b_run
        // gives the second skeleton a clip that differs by name from a_run.
        for (const char* clip : {"a_run.anim", "a_jump.anim", "b_run.anim"})
            files.push_back({clip, R"({"length": 2})"});
        files.push_back({"a_skl.prefab", Skeleton("")});
        // Effects for one motion. A child called Hand_boneeff goes to the bone Hand, and the
        // endings _High and _Low tell at which quality a grandchild is shown.
        files.push_back(
            {"a_tpose_BoneEffs_run.prefab",
             R"({"children": [{"name": "Hand_boneeff", "children": [{"name": "x_eff_High"}, {"name": "x_eff_Low"}]}]})"});
        files.push_back({"a_tpose_BoneEffs_jump.prefab", R"({"children": [{"name": "Head_boneeff"}]})"});
        // Effects that belong to no single motion. The plain skeleton has no bone Tail, so one of
        // the two finds no place of its own.
        files.push_back({"a_skl_BoneEffs.prefab",
                         R"({"children": [{"name": "Head_boneeff"}, {"name": "Tail_boneeff"}]})"});
        Offer(files);
        model = SceneObject::Make("model")->AddComponent<::XAvatar>();
        model->setBoneEffQuality(Quality::Low);
    }

    ::XAvatar* model = nullptr;
};
} // namespace

TEST_F(FightLooksTest, ClipsFillTheSlotsInOrderAndEffectsHangOnTheirBones)
{
    // The arguments are the type of the part, its skeleton, its skin, the type of the part it
    // hangs on (-1 for none) and the bone there.
    const Ref<::XAvatarPart> body = model->AddPart(1, "a_skl.prefab", "", -1, "");
    StepUntil([&] { return body->transformSkeleton() != nullptr; });
    body->animatorControllerAssetName = "motions.controller";
    body->setAtionNames({"run", "walk", "jump"}); // nobody has drawn how it walks
    // Until its clips are there the skeleton is kept far below the ground instead of being
    // switched off. A height of 0 is thus the sign, here and in later tests, that the animation is
    // ready.
    EXPECT_LT(body->transformSkeleton()->localPosition().y, -4000) << "nobody sees it stiff";
    StepUntil([&] { return body->transformSkeleton()->localPosition().y == 0; });

    const auto* animator = body->transformSkeleton()->GetComponent<AnimationController>();
    const auto* slots = dynamic_cast<const OverrideController*>(animator->controller());
    ASSERT_TRUE(slots);
    // Motions that have a clip move up over those that have none: run goes to motion_1, walk is
    // passed over, jump goes to motion_2, and motion_3 keeps its own clip.
    EXPECT_EQ(slots->GetClip("motion_1")->name(), "a_run");
    EXPECT_EQ(slots->GetClip("motion_2")->name(), "a_jump");
    EXPECT_EQ(slots->GetClip("motion_3")->name(), "motion_3");

    const Transform *hand = body->GetBone("Hand"), *head = body->GetBone("Head");
    // Hand gets the effect of run. Head gets two, one from the effects of jump and one from those
    // without a motion.
    StepUntil([&] { return hand->childCount() == 1 && head->childCount() == 2; });
    body->PlayAnim("motion_1");
    const SceneObject* run = hand->GetChild(0)->sceneObject();
    EXPECT_TRUE(run->activeInHierarchy());
    // activeSelf is asked for here, since activeInHierarchy would also depend on whether the
    // motion is playing.
    EXPECT_FALSE(run->transform()->Find("x_eff_High")->sceneObject()->activeSelf());
    EXPECT_TRUE(run->transform()->Find("x_eff_Low")->sceneObject()->activeSelf());
    Step();
    body->PlayAnim("motion_2");
    // The effect of the former motion is switched off in the same call, with no frame in between,
    // and stays in place to be used again.
    EXPECT_FALSE(run->activeInHierarchy());
    body->PlayAnim("motion_3");
    EXPECT_EQ(body->transformSkeleton()->Find("Tail_boneeff")->parent(), body->transformSkeleton())
        << "it lacks that bone";

    // At this quality the effects are taken away at once, without waiting for another motion.
    model->setBoneEffQuality(Quality::None);
    EXPECT_FALSE(body->boneEffRoot());
    model->Clear();
    // run is a plain pointer, so it is read before the next Step; removed objects are still there
    // until then.
    EXPECT_FALSE(run->activeInHierarchy());
    EXPECT_EQ(model->avatarParts().size(), 0u);
}

// Two requests come too early, one before there is a skeleton and one before there are clips. The
// later one has to win once the animation starts.
TEST_F(FightLooksTest, AMotionRequestedWhileItsClipsLoadIsPlayed)
{
    const Ref<::XAvatarPart> body = model->AddPart(1, "a_skl.prefab", "", -1, "");
    body->PlayAnim("motion_1"); // nobody is there yet
    StepUntil([&] { return body->transformSkeleton() != nullptr; });
    body->animatorControllerAssetName = "motions.controller";
    body->setAtionNames({"run", "jump"});
    // The names are set but the clips are still on their way, so the request must be kept and
    // carried out when the controller is put in.
    body->PlayAnim("motion_2");
    StepUntil([&] { return body->transformSkeleton()->localPosition().y == 0; });
    const auto* animator = body->transformSkeleton()->GetComponent<AnimationController>();
    EXPECT_EQ(animator->GetState().name, "motion_2");
}

TEST_F(FightLooksTest, TheLatestNameCounts)
{
    const Ref<::XAvatarPart> body = model->AddPart(1, "a_skl.prefab", "", -1, "");
    StepUntil([&] { return body->doneSkeletonPath() == "a_skl.prefab"; });
    // A Ref turns false once its object is destroyed, which the check further down relies on.
    const Ref<Transform> first = body->transformSkeleton();
    // Both names are set within one frame and the second is what the part already has. The 20
    // frames leave time for the hero to arrive, and it must not take the place of the old
    // skeleton.
    body->setSkeletonAsset("hero_tpose.prefab");
    body->setSkeletonAsset("a_skl.prefab");
    Steps(20);
    EXPECT_EQ(body->transformSkeleton(), first);
    body->setSkeletonAsset("no such thing");
    Steps(5);
    EXPECT_EQ(body->transformSkeleton(), first) << "the old one stays until there is another";

    // What hangs on a part moves out before that goes, and on to the next one.
    const Ref<::XAvatarPart> sword = model->AddPart(3, "sword.prefab", "", 1, "skRoot");
    StepUntil([&] { return sword->transformSkeleton() && sword->transformSkeleton()->IsChildOf(first); });
    // The name skRoot stands for the top of the skeleton itself, so the part answers with the real
    // name of that transform.
    EXPECT_EQ(sword->attachBoneName(), first->name());
    sword->setAttachBoneName("Hand");
    EXPECT_EQ(sword->transformSkeleton()->parent(), body->GetBone("Hand"));
    // The sword was never told about the new body. It has to be moved from the old Hand to the new
    // one before the old skeleton is destroyed, or it would be destroyed along with it.
    body->setSkeletonAsset("rider_tpose.prefab");
    StepUntil([&] { return body->doneSkeletonPath() == "rider_tpose.prefab"; });
    EXPECT_EQ(sword->transformSkeleton()->parent(), body->GetBone("Hand"));
    // Destruction waits for the end of the frame, so the old skeleton may be checked for only
    // after a step.
    Step();
    EXPECT_FALSE(first);

    // An empty name takes the skeleton away at once, unlike a name that cannot be loaded. What
    // hung on it is kept below the model.
    body->setSkeletonAsset("");
    EXPECT_FALSE(body->transformSkeleton());
    EXPECT_TRUE(sword->transformSkeleton()->IsChildOf(model->transform()));
}

// A body waits unseen for what is to hang on it, but not for ever. The first round releases the
// weapon in time, the second lets the waiting run out.
TEST_F(FightLooksTest, AFighterAppearsWhole)
{
    // As scripts do it: what hangs on the body is asked for once that has come.
    std::string weapon;
    model->onSkeletonChange.Add(
        [&](::XAvatarPart* part)
        {
            // Only the body asks for a weapon; without this check the arrival of the weapon could
            // ask for it once more.
            if (part->partType() == 1)
                model->AddPart(3, weapon + ".prefab", "", 1, "Hand");
        });
    // Gives the types of the parts that can be seen, in order: "" for nobody, "1" for the bare
    // body, "13" for body and weapon.
    const auto seen = [&]
    {
        std::string types;
        for (const int type : {1, 3})
            if (const ::XAvatarPart* part = model->GetPart(type))
                types += part->root() && part->root()->sceneObject()->activeInHierarchy()
                             ? std::to_string(type)
                             : "";
        return types;
    };
    for (const bool isSlow : {false, true})
    {
        // The second round takes another weapon, because the first one has been loaded by then and
        // would not be late.
        weapon = isSlow ? "bow" : "sword";
        LocalRead::Hold("test/" + weapon);
        model->AddPart(1, "rider_tpose.prefab", "", -1, "");
        StepUntil([&] { return model->GetPart(3) != nullptr; });
        model->GetPart(1)->PlayAnim("motion_1"); // unseen, it does as it is told
        // Five frames of 0.1 are half a second, and the body still waits. Twelve are 1.2 seconds,
        // and by then it shows itself without the weapon.
        Steps(isSlow ? 12 : 5, 0.1);
        EXPECT_EQ(seen(), isSlow ? "1" : "");
        LocalRead::LetGo();
        StepUntil([&] { return seen() == "13"; });
        model->Clear();
        // Lets the removed parts really go before the next round adds new ones of the same types.
        Step();
    }
}

// Skeleton, skin, clips and motion of a fighter have to change together. A frame with the new
// skeleton and the old skin, or with no motion, counts as a failure.
TEST_F(FightLooksTest, AFighterChangesWithinOneFrame)
{
    files.push_back({"b_skl.prefab", Skeleton(R"(, {"name": "Tail"})")});
    Offer(files);
    const Ref<::XAvatarPart> body = model->AddPart(1, "a_skl.prefab", "sword.prefab", -1, "");
    body->animatorControllerAssetName = "motions.controller";
    body->setAtionNames({"run", "jump"});
    StepUntil([&] { return body->transformSkeleton() && body->transformSkeleton()->localPosition().y == 0; });
    // Puts everything that can be seen into one text, so that a single comparison finds a mixture.
    // It says "stiff" without filled slots, and adds " unseen" when the body is hidden or parked
    // below the ground.
    const auto seen = [&]
    {
        const auto* animator = body->transformSkeleton()->GetComponent<AnimationController>();
        const auto* slots =
            animator ? dynamic_cast<const OverrideController*>(animator->controller()) : nullptr;
        return body->doneSkeletonPath() + ' ' + body->doneMeshPath() + ' ' +
               (slots ? slots->GetClip("motion_1")->name() + ' ' + animator->GetState().name : "stiff") +
               (body->transformSkeleton()->localPosition().y == 0 &&
                        body->skeletonGameObject()->activeInHierarchy()
                    ? ""
                    : " unseen");
    };
    body->PlayAnim("motion_2");
    Steps(2);
    const std::string before = "a_skl.prefab sword.prefab a_run motion_2";
    EXPECT_EQ(seen(), before);
    // The rounds do the same; in the second one the assets of b have been loaded before, and the
    // change takes another course in time.
    for (const bool isKnown : {false, true})
    {
        model->AddPart(1, "b_skl.prefab", "bow.prefab", -1, "");
        // Stops at the first frame that differs from the old look, and that very frame must
        // already show the whole new one. The limit of 50 keeps a change that never comes from
        // hanging the test.
        for (int i = 0; i < 50 && seen() == before; ++i)
            Step();
        EXPECT_EQ(seen(), "b_skl.prefab bow.prefab b_run motion_2") << isKnown;
        model->AddPart(1, "a_skl.prefab", "sword.prefab", -1, "");
        StepUntil([&] { return seen() == before; });
    }

    // A skin that is not there keeps nobody waiting, and a change of mind leaves nothing behind.
    model->AddPart(1, "b_skl.prefab", "no such thing", -1, "");
    // The skeleton changes although the skin cannot be loaded, and the old skin stays on it.
    StepUntil([&] { return body->doneSkeletonPath() == "b_skl.prefab"; });
    EXPECT_EQ(body->doneMeshPath(), "sword.prefab");
    // The mind is changed after 0 to 7 frames, so the second request meets the first at different
    // stages of its loading. With 0 both come within one frame.
    for (int frames = 0; frames < 8; ++frames)
    {
        model->AddPart(1, "a_skl.prefab", "bow.prefab", -1, "");
        Steps(frames);
        model->AddPart(1, "b_skl.prefab", "sword.prefab", -1, "");
        Steps(20);
        EXPECT_EQ(seen(), "b_skl.prefab sword.prefab b_run motion_2") << frames;
    }
    model->Clear();
    Step();
    // A load that was given up but still left its object below the model would be counted here.
    EXPECT_EQ(model->transform()->childCount(), 0);
}

// Goes through changes between parts with and without a skeleton while the new assets are held
// back. The part must show the old look or the new one, never nothing and never a blend.
TEST_F(FightLooksTest, AFighterIsSeenWhileItBecomesSomebodyElse)
{
    using Assets = std::array<const char*, 2>; // skeleton and skin
    struct
    {
        Assets before, after;
        bool isKnown = true; ///< the new one can be loaded
    } constexpr c_changes[] = {
        {{"a_skl.prefab", "bow.prefab"}, {"rider_tpose.prefab", ""}},
        {{"", "bow.prefab"}, {"sword.prefab", ""}}, // weapons have no skeleton of their own
        {{"sword.prefab", ""}, {"", "bow.prefab"}},
        {{"a_skl.prefab", "bow.prefab"}, {"no such thing", ""}, false}};
    // The part under test hangs on the Hand of this body, so the body has to be there first.
    model->AddPart(1, "hero_tpose.prefab", "", -1, "");
    StepUntil([&] { return model->GetPart(1)->root() != nullptr; });
    for (const auto& [before, after, isKnown] : c_changes)
    {
        SCOPED_TRACE(std::string(before[0]) + before[1] + " to " + after[0] + after[1]);
        const Ref<::XAvatarPart> part = model->AddPart(5, before[0], before[1], 1, "Hand");
        StepUntil([&] { return !part->isLoading(); });
        Step();
        // Both paths are joined, so half a change gives a text that is neither the old nor the new
        // one: for the first row a_skl.prefab alone would fail.
        const auto seen = [&]
        {
            return !part->root()->sceneObject()->activeInHierarchy()
                       ? "nobody"
                       : part->doneSkeletonPath() + part->doneMeshPath();
        };
        LocalRead::Hold("test/");
        model->AddPart(5, after[0], after[1], 1, "Hand");
        const std::string first = std::string(before[0]) + before[1], next = std::string(after[0]) + after[1];
        // Looks before each step, so the frame of the request itself is covered too. The row with
        // an unknown asset skips this and is judged by its end alone.
        for (int i = 0; i < 10 && isKnown; ++i, Step())
            EXPECT_THAT(seen(), testing::AnyOf(first, next)) << i;
        LocalRead::LetGo();
        StepUntil([&] { return !part->isLoading(); });
        // When the new skeleton is unknown the old one stays, but the skin goes, since an empty
        // skin was asked for: a_skl.prefab is left and bow.prefab is not.
        EXPECT_EQ(seen(), isKnown ? next : before[0]);
        part->SetAssets(part->doneSkeletonPath(), "");
        EXPECT_FALSE(part->transformMesh()) << "nothing comes in its place";
        part->Clear();
        Step();
    }
}

// A script hides the sword in its own callback. Neither the end of the waiting for the body nor a
// later change of its skin may switch the sword on again.
TEST_F(FightLooksTest, WhatScriptsHideAsItComesStaysHidden)
{
    for (const bool isSlow : {false, true}) // the body comes first, or the sword
    {
        const Ref<GameEntity> entity = Fighter(0, 0);
        LuaState::Set("e", entity);
        if (isSlow)
            LocalRead::Hold("test/hero");
        // The bow is there for comparison: no script hides it, so it has to be seen in the end
        // while the sword is not.
        Lua(R"(e.avatarAgent:LoadPartAsyncLua(1, 'hero_tpose.prefab', '', -1, '')
            e.avatarAgent:LoadPartAsyncLua(4, 'bow.prefab', '', 1, 'Head')
            sword = nil
            e.avatarAgent:LoadPartAsyncLua(3, '', 'sword.prefab', 1, 'Hand', function()
                sword = e.avatarAgent:GetPartTransform(3).sceneObject
                sword:SetActive(false)
            end))");
        StepUntil([&] { return Lua("return sword ~= nil") == "true"; });
        LocalRead::LetGo();
        StepUntil([&] { return entity->avatarAgent()->DonePart(1); });
        // At 0.02 seconds a frame this is 1.6 seconds, longer than the bare body stayed hidden in
        // AFighterAppearsWhole.
        Steps(80);
        EXPECT_TRUE(entity->avatarAgent()->GetPartTransform(4)->sceneObject()->activeInHierarchy());
        EXPECT_EQ(Lua("return sword.activeInHierarchy"), "false") << isSlow;
        entity->avatarAgent()->GetPart(1)->setMeshAsset(
            "bow.prefab"); // what hangs on it finds its place again
        StepUntil([&] { return !entity->avatarAgent()->GetPart(1)->isLoading(); });
        EXPECT_EQ(Lua("return sword.activeInHierarchy"), "false") << isSlow;
        // Nothing else may hold the sword back: once the script switches it on, it is seen at
        // once.
        Lua("sword:SetActive(true)");
        EXPECT_EQ(Lua("return sword.activeInHierarchy"), "true") << isSlow;
        entity->CSClean();
    }
}

// Covers requests that come too early, that fail and that contain nonsense, and the numbers
// AssembleAnimation answers with.
TEST_F(FightLooksTest, ScriptsFillSlotsByHand)
{
    const Ref<GameEntity> entity = Fighter(0, 0);
    entity->avatarAgent()->LoadPartAsyncLua(1, "a_skl.prefab", "", -1, "", {});
    StepUntil([&] { return entity->aimAgent() != nullptr; });
    LuaState::Set("a", Ref(entity->aimAgent()));
    // The callbacks write down their order in done, and "never" marks those that must not run. In
    // the list a plus divides the entries and a semicolon the clip from its slot. An entry without
    // a slot and a clip that does not exist are passed over, and the end is still told.
    Lua(R"(done = ""
        local function note(what) return function() done = done .. what end end
        early = a:AssembleAnimation("a_run.anim", "motion_1")
        a:PreLoadAnims("", "a_run.anim;motion_1", note("never"))
        a:SetControllerAsync("a_run.anim", note("never"), note("never"))
        a:SetControllerAsync("nothing.controller", note("never"), function()
            note("failed ")()
            a:SetControllerAsync("motions.controller", function()
                note("controller ")()
                a:PreLoadAnims("", "a_run.anim;motion_1+nonsense+none.anim;motion_2+a_jump.anim;motion_3", note("clips "))
            end)
        end))");
    StepUntil([&] { return Lua("return done") == "failed controller clips "; });
    TakeLog("There is no asset \"nothing.controller\"");
    // Without a controller there is no slot to fill, so the answer is 0, just as for an unknown
    // slot further down.
    EXPECT_EQ(Lua("return early"), "0");
    // Only the file's name counts, not its folder: a_run is in that slot already, which gives 1.
    EXPECT_EQ(Lua("return a:AssembleAnimation('other/a_run.anim', 'motion_1')"), "1") << "it is there";
    // a_jump has been loaded for motion_3, so it can be put in at once and gives 2. b_run has yet
    // to be loaded, which gives 3 and a callback later.
    EXPECT_EQ(Lua("return a:AssembleAnimation('a_jump.anim', 'motion_2')"), "2");
    EXPECT_EQ(Lua("return a:AssembleAnimation('b_run.anim', 'motion_2', function() done = 'b' end)"), "3");
    EXPECT_EQ(Lua("return a:AssembleAnimation('b_run.anim', 'no slot')"), "0");
    StepUntil([&] { return Lua("return done") == "b"; });
    // After the reset the clips are asked for before the controller has come, this time as a
    // table. The request has to wait for it instead of being lost.
    Lua("a:Reset() done = '' a:SetControllerAsync('motions.controller') a:PreLoadAnims({{'a_run.anim', "
        "'motion_2'}}, function() done = 'again' end)");
    StepUntil([&] { return Lua("return done") == "again"; });
}

TEST_F(FightLooksTest, SlotsKeepTheirClipsWhenAnotherPackComes)
{
    // Each pack lies in a bundle of its own, so that one could be unloaded while the other is in
    // use.
    for (const std::string name : {"walks", "blows"})
        Offer({{name + "_a.anim", R"({"length": 1})"},
               {name + "_b.anim", R"({"length": 1})"},
               {name + ".asset", R"({"type": "AnimationPack", "fields": {"m_list": [
                    {"key": ")" + name +
                                     R"(_a", "clip": {"asset": ")" + name + R"(_a.anim"}},
                    {"key": ")" + name +
                                     R"(_b", "clip": {"asset": ")" + name + R"(_b.anim"}}]}})"}},
              name);
    const Ref<GameEntity> entity = Fighter(0, 0);
    entity->avatarAgent()->LoadPartAsyncLua(1, "a_skl.prefab", "", -1, "", {});
    StepUntil([&] { return entity->aimAgent() != nullptr; });
    LuaState::Set("a", Ref(entity->aimAgent()));
    // The second pack is asked for only when the first has filled its slots; it must not take
    // their clips away.
    Lua(R"(a:SetControllerAsync("motions.controller", function()
            a:PreLoadAnims("walks.asset", "walks_a.anim;motion_1+walks_b.anim;motion_2", function()
                a:PreLoadAnims("blows.asset", "blows_a.anim;motion_3", function() done = true end)
            end)
        end))");
    StepUntil([&] { return Lua("return done") == "true"; });
    // 600 frames are twelve seconds.
    Steps(600); // bundles that nobody uses go after some seconds
    const auto* slots = dynamic_cast<const OverrideController*>(entity->aimAgent()->animator()->controller());
    ASSERT_TRUE(slots);
    EXPECT_EQ(slots->GetClip("motion_1")->name(), "walks_a");
    EXPECT_EQ(slots->GetClip("motion_3")->name(), "blows_a");
}

// Runs through three effects on the same renderer, where each one that swaps the material has to
// give the body its own back.
TEST_F(FightLooksTest, BodiesFlashDissolveAndTurnToStone)
{
    files.push_back({"Custom_DissolveEffect.mat", R"({"shader": {"asset": "body.shader"}})"});
    files.push_back({"moss.mat", R"({"shader": {"asset": "body.shader"}})"});
    files.push_back({"slate.mat", R"({"shader": {"asset": "body.shader"}})"});
    Offer(files);
    const Ref<GameEntity> entity = Fighter(0, 0);
    entity->avatarAgent()->LoadPartAsyncLua(1, "hero_tpose.prefab", "sword.prefab", -1, "", {});
    StepUntil([&] { return entity->reflectiveAgent() != nullptr; });
    Renderer& body = *entity->reflectiveAgent()->renderer();
    const auto flash = [&] { return body.material()->GetColor("_FlashColor"); };

    // The first number is the strength that _ColorRange starts with, the second the time in
    // seconds. The 20 frames further down are 0.4 seconds, so the flash of 0.3 is over by then.
    entity->reflectiveAgent()->PlayHitWither(0.5f, 0.3f);
    EXPECT_EQ(flash(), c_white);
    EXPECT_FLOAT_EQ(body.material()->GetFloat("_ColorRange"), 0.5f);
    entity->reflectiveAgent()->OnReflective(1, 2);
    entity->reflectiveAgent()->PlayHitWither(0.5f, 0.3f);
    EXPECT_EQ(flash(), Color(1, 0, 0, 1)) << "a hit does not change a colour that stays";
    Steps(20);
    EXPECT_EQ(body.material()->GetFloat("_ColorRange"), 0);
    EXPECT_EQ(flash(), Color(1, 0, 0, 1)) << "it is not seen any more, and stays";

    // Kept for comparison: the dissolving and the stone are recognised by the body no longer
    // having this material.
    const Ref<Material> own = body.sharedMaterial();
    entity->deadDissolveAgent()->PlayDissovle(Color(0, 1, 0, 1));
    StepUntil([&] { return body.sharedMaterial() != own; });
    EXPECT_EQ(body.material()->GetColor("_DissolveEdgeColor"), Color(0, 1, 0, 1));
    // One second brings the threshold to 0.5, so the whole takes two.
    Steps(50);
    EXPECT_NEAR(body.material()->GetFloat("_DissolveThreshold"), 0.5, 0.05);
    entity->deadDissolveAgent()->PlayDissovle(Color(1, 0, 0, 1));
    // Together with the first 50 these frames make 2.4 seconds. Had the second call begun anew,
    // 1.4 seconds would have brought it to about 0.7 only.
    Steps(70);
    EXPECT_NEAR(body.material()->GetFloat("_DissolveThreshold"), 1, 0.02) << "the second call began nothing";
    entity->deadDissolveAgent()->CanelReflective();
    EXPECT_EQ(body.sharedMaterial(), own);

    entity->stoneAgent()->IntoStoneState("moss");
    // Called while moss is still loading, so its arrival must be ignored.
    entity->stoneAgent()->OutStoneState();
    Steps(10);
    EXPECT_EQ(body.sharedMaterial(), own) << "it came too late";
    entity->stoneAgent()->IntoStoneState("moss");
    StepUntil([&] { return body.sharedMaterial() != own; });
    entity->stoneAgent()->IntoStoneState("slate");
    Steps(10);
    EXPECT_THAT(body.sharedMaterial()->name(), testing::StartsWith("moss")) << "the first one stays";
    // Also ends the state of stone. Without that slate would be turned down, as it was a moment
    // ago.
    entity->LuaReset();
    const auto isOf = [&](const char* name) { return body.sharedMaterial()->name().starts_with(name); };
    entity->stoneAgent()->IntoStoneState("slate"); // somebody else by now
    StepUntil([&] { return isOf("slate"); });
    entity->stoneAgent()->OutStoneState();
    // With a colour of all zeros the edge comes out red, as the check below shows.
    entity->deadDissolveAgent()->PlayDissovle(Color(0));
    StepUntil([&] { return isOf("Custom_DissolveEffect"); });
    EXPECT_EQ(body.material()->GetColor("_DissolveEdgeColor"), Color(1, 0, 0, 1));
    // The body is changed and cleaned up in the midst of dissolving; the test has only to get
    // through this.
    entity->ChangeBodyModel();
    entity->CSClean();
}

TEST_F(FightLooksTest, APartComesWithItsAnimation)
{
    for (const char* slot : {"run.anim", "jump.anim"})
        files.push_back({slot, R"({"length": 1})"});
    files.push_back({"moves.controller", R"({"layers": [{"name": "Base", "states": [
        {"name": "run", "clip": {"asset": "run.anim"}}, {"name": "jump", "clip": {"asset": "jump.anim"}}]}]})"});
    // The key a_run leads to the clip b_run, so the name found in the slot tells whether it came
    // from the pack or from the loose file.
    files.push_back({"pack.asset", R"({"type": "AnimationPack", "fields": {"m_list": [
        {"key": "a_run", "clip": {"asset": "b_run.anim"}}]}})"});
    Offer(files);
    const Ref<GameEntity> entity = Fighter(0, 0);
    LuaState::Set("a", Ref(entity->avatarAgent()));
    // With a pack the loose files are not looked at: a_jump is missing from it, so the slot jump
    // keeps its own clip. a_none exists in neither and keeps nobody waiting.
    for (const auto& [pack, run, jump] : {std::tuple("", "a_run", "a_jump"), {"pack.asset", "b_run", "jump"}})
    {
        Lua("done = 0 a:LoadAnimAndPartAsync('moves.controller', '" + std::string(pack) +
            "', 'a_run+a_jump+a_none', 1, 'a_skl.prefab', '', -1, '', function() done = done + 1 end)");
        StepUntil([&] { return Lua("return done") == "1"; });
        const auto* slots =
            dynamic_cast<OverrideController*>(entity->avatarAgent()->GetPartAnimator(1)->controller());
        ASSERT_TRUE(slots) << pack;
        EXPECT_EQ(slots->GetClip("run")->name(), run) << pack;
        EXPECT_EQ(slots->GetClip("jump")->name(), jump) << pack;
        entity->avatarAgent()->RemovePart(1);
    }
    Lua("a:LoadAnimAndPartAsync('moves.controller', '', 'a_run', 1, 'rider_tpose.prefab', '', -1, '', "
        "function() done = 9 end)");
    // The reset comes while the part is loading. The part still arrives, but its callback belongs
    // to the scripts from before and must not set done to 9.
    entity->LuaReset();
    StepUntil([&] { return entity->avatarAgent()->DonePart(1); });
    EXPECT_EQ(Lua("return done"), "1") << "the scripts have begun anew";

    // Carried by somebody, and then by somebody else.
    const Ref<GameEntity> one = Fighter(5, 0, 2, "2_8"), two = Fighter(9, 0, 2, "2_9");
    for (const Ref<GameEntity>& carrier : {one, two})
    {
        // A new source takes the place of the former one, so in the second round the entity leaves
        // one and goes to two.
        entity->constraintAgent()->OnSetSource(carrier->transform());
        Steps(2);
        EXPECT_LT(glm::distance(PlaceOf(entity), PlaceOf(carrier)), 0.001);
    }
    entity->LuaReset();
    // The carrier moves on after the reset, and the entity has to stay at 9, where it was let go.
    two->OffSetPos(5, 0, 0);
    Steps(2);
    EXPECT_NEAR(PlaceOf(entity).x, 9, 0.001);
}
