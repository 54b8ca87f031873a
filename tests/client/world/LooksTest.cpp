/*
 * Checks that what an entity is told about its looks holds although its body is loaded later,
 * hidden, swapped or taken off. The tests share one rhythm: wait until the skin is initialized,
 * ask for a body with Dress, wait for it with WaitForBody, then look at the model, its animator or
 * its bones. Dress merely asks, so anything that needs the new model has to come after the wait.
 * Some tests give their orders before that wait on purpose, to see them carried over to the body
 * that arrives.
 */
#include "client/world/looks/XAvatarHeadLook.h"
#include "engine/animation/AnimationClip.h"
#include "engine/animation/AnimationController.h"
#include "engine/io/LocalRead.h"
#include "tests/client/world/WorldFixture.h"

using namespace RirUdero;

/// What is asked of an entity's body before it has one, and of the next one.
class LooksTest : public WorldTest
{
protected:
    void SetUp() override
    {
        WorldTest::SetUp();
        // Both bodies have the same bones and the same controller and differ in name alone, so a
        // swap changes nothing but the model. The head sits 0.2 above a neck at 1.4, which gives
        // the seat height of 1.6 that the mount test expects.
        for (const char* name : {"a_tpose", "b_tpose"})
            files.push_back({name + std::string(".prefab"), R"({
                "components": [{"type": "AnimationController", "fields": {"controller": {"asset": "legs.controller"}}}],
                "children": [{"name": "Bip001 Neck", "position": [0, 1.4, 0], "children": [
                    {"name": "Bip001 Head", "position": [0, 0.2, 0], "children": [{"name": "talk_ui"}]}]},
                    {"name": "skin_body"}]})"});
        files.push_back({"legs.controller", R"({"parameters": [{"name": "move"}],
            "layers": [{"states": [{"name": "base_stand"}]}]})"});
        Offer(files);
    }
    // Fills part 0 and leaves the optional values unset. The body is not there when this returns;
    // WaitForBody tells when it is.
    static void Dress(GMEntity& entity, const char* body)
    {
        entity.Skin_SetAvatarPart(0, body, std::nullopt, std::nullopt, std::nullopt, std::nullopt,
                                  std::nullopt, std::nullopt, 3, std::nullopt, true);
    }
    void WaitForBody(GMEntity& entity, const std::string& name)
    {
        StepUntil(
            [&]
            {
                // The model is fetched anew on each turn, because the one before may still be worn
                // when the wait begins. Comparing the beginning of the name is enough to tell
                // "a_tpose" from "b_tpose", whatever follows it.
                const SceneObject* model = entity.ModelOf(0, true);
                return model && model->name().starts_with(name);
            });
    }
};

TEST_F(LooksTest, WhatWasAskedForBeforeTheBodyHolds)
{
    GMEntity& entity = Add(0, 0);
    // The walk and the quality levels are ordered before the skin is initialized. They are read
    // back from the avatar that comes later, which has to take them over.
    entity.movement.Move_HV(0, 1);
    Lua("E = native.RirUdero.GMEntityManager.GetEntity(" + std::to_string(entity.entityId()) + ")");
    Lua("E.avatarSkinQualityLevel, E.avatarMaterialQualityIndex, E.avatarHairMaterialQualityIndex = 0, 1, 1");
    Steps(3);
    const float before = entity.localPosition().z;
    StepUntil([&] { return entity.skinInitialized(); });
    EXPECT_EQ(entity.mainAvatar()->skinQuality(), XAvatar::SkinQuality(0));
    EXPECT_EQ(entity.mainAvatar()->materialQuality(), XAvatar::MaterialQuality(1));
    // In WalksByTheStickAndTurnsToWhereItGoes 100 steps lead 10 far, so 50 steps give about 5 and
    // the bound of 4 leaves some room.
    Steps(50);
    EXPECT_GT(entity.localPosition().z, before + 4); // it still walks
    EXPECT_TRUE(entity.collider());
}

TEST_F(LooksTest, ANearCameraHidesThePlayerBesideTheScripts)
{
    GMEntity& player = AddPlayer();
    StepUntil([&] { return player.skinInitialized(); });
    Dress(player, "a_tpose.prefab");
    WaitForBody(player, "a_tpose");
    // Two switches decide together: ShowAvatar for the whole, SetPartVisible for the part. The
    // model is active when both are on. The steps below try avatar off with part on, then avatar
    // on with part off, and last both on, so neither switch may overwrite the other.
    const auto isSeen = [&] { return player.ModelOf(0, true)->activeSelf(); };
    player.ShowAvatar(false);
    EXPECT_FALSE(isSeen());
    player.mainAvatar()->SetPartVisible(0, true);
    EXPECT_FALSE(isSeen());
    player.mainAvatar()->SetPartVisible(0, false);
    player.ShowAvatar(true);
    EXPECT_FALSE(isSeen());
    player.mainAvatar()->SetPartVisible(0, true);
    EXPECT_TRUE(isSeen());
}

TEST_F(LooksTest, RunsAtItsPaceAndStandsAtTheUsualOne)
{
    GMEntity& entity = Add(0, 0);
    // Set before there is an animator, and kept while the entity stands: the speed is 1 until
    // Anim_PlayRun makes it 2. A change during the run applies at once, and standing brings back
    // 1.
    entity.setRunAnimationSpeed(2);
    StepUntil([&] { return entity.skinInitialized(); });
    Dress(entity, "a_tpose.prefab");
    WaitForBody(entity, "a_tpose");
    const auto speed = [&] { return entity.Anim_GetAnimator(0, 0)->speed; };
    EXPECT_EQ(speed(), 1);
    entity.Anim_PlayRun(1);
    EXPECT_EQ(speed(), 2);
    entity.setRunAnimationSpeed(3);
    EXPECT_EQ(speed(), 3);
    entity.Anim_PlayStand(1);
    EXPECT_EQ(speed(), 1);
}

TEST_F(LooksTest, AHiddenBodyHearsOfItsPose)
{
    GMEntity& entity = Add(0, 0);
    StepUntil([&] { return entity.skinInitialized(); });
    Dress(entity, "a_tpose.prefab");
    WaitForBody(entity, "a_tpose");
    RirUdero::XAvatarPart& body = *entity.mainAvatar()->GetPart(0);
    // The order to run falls into the time in which the body is hidden. Once it is visible again,
    // its controller must have "move" at 1 as if it had been seen all along.
    body.SetVisible(false);
    entity.Anim_PlayRun(1);
    body.SetVisible(true);
    Step();
    EXPECT_EQ(entity.Anim_GetInteger(NameHash::Of("move"), 1), 1);
}

TEST_F(LooksTest, LooksAtThePlayerWhoeverChangesHisBody)
{
    GMEntity& player = AddPlayer(0, 2);
    GMEntity& guard = Add(0, 0);
    for (GMEntity* one : {&player, &guard})
    {
        StepUntil([&] { return one->skinInitialized(); });
        Dress(*one, "a_tpose.prefab");
        WaitForBody(*one, "a_tpose");
    }
    guard.setIsUseHeadLook(true); // though it has its body already
    // Lets two steps pass before it looks, so it is more than a query. The look and the bone are
    // fetched again each time, because a change of body replaces the objects they belong to.
    const auto isSeen = [&]
    {
        Steps(2);
        const XAvatarHeadLook* look = guard.headLookCompelte();
        return look && look->enabled() &&
               look->lookTarget == player.Utility_GetBoneByPart(0, "talk_ui", true);
    };
    EXPECT_TRUE(isSeen());
    // The guard changes first, which needs a look on its new body; then the player does, which
    // needs the new "talk_ui" bone as the target in place of the old one.
    for (GMEntity* one : {&guard, &player})
    {
        Dress(*one, "b_tpose.prefab");
        WaitForBody(*one, "b_tpose");
        EXPECT_TRUE(isSeen());
    }
}

TEST_F(LooksTest, WhoRidesAlongStaysWithAHiddenMount)
{
    GMEntity &carrier = Add(0, 5), &rider = Add(0, 3);
    StepUntil([&] { return carrier.skinInitialized(); });
    Dress(carrier, "a_tpose.prefab");
    WaitForBody(carrier, "a_tpose");
    rider.constraintPartType = 0;
    rider.doubleMountBoneName = "Bip001 Head";
    EXPECT_TRUE(rider.try_on_doubleMountEnter(carrier.entityId()));
    Steps(2);
    // The offset from carrier to rider, measured once while all is visible. The later checks
    // compare with it, whether the mount is hidden, moved or in another body. Its height is 1.4
    // for the neck plus 0.2 for the head.
    const Vector3 seat = rider.localPosition() - carrier.localPosition();
    EXPECT_NEAR(seat.y, 1.6f, 0.01f);
    const auto expectSeated = [&](const char* when)
    {
        Steps(2);
        EXPECT_LT(glm::distance(rider.localPosition(), carrier.localPosition() + seat), 0.01f) << when;
    };
    carrier.SetVisible(EntityVisibleTag::Shielding, false);
    expectSeated("hidden");
    carrier.SetPosition(4, c_floor, 6);
    expectSeated("moved");
    Dress(carrier, "b_tpose.prefab");
    carrier.SetVisible(EntityVisibleTag::Shielding, true);
    WaitForBody(carrier, "b_tpose");
    expectSeated("in another body");
    carrier.SetVisible(EntityVisibleTag::Shielding, false);
    expectSeated("hidden again");
    rider.try_on_doubleMountEnter(carrier.entityId()); // once more
    carrier.SetVisible(EntityVisibleTag::Shielding, true);
    expectSeated("told again");
    rider.set_doubleMountExit();
    EXPECT_NEAR(rider.localPosition().y, c_floor, 0.01f) << "it gets off";
    rider.try_on_doubleMountEnter(carrier.entityId());

    // Without a carrier, the rider stands on the ground, and sits as well on the next one.
    carrier.SetEulerAngles(30, 0, 0);
    // Gives the rider time to tilt along with its mount, so that the check for an upright stance
    // after the mount has gone means something.
    Steps(2);
    // Read while the entity is still in use: the next carrier is created under the same id, and
    // the rider is sent to it by that id.
    const std::int32_t id = carrier.entityId();
    Manager::CacheEntity(id);
    Steps(2);
    EXPECT_NEAR(rider.localPosition().y, c_floor, 0.01f);
    EXPECT_NEAR(rider.transform()->up().y, 1, 0.001f);
    GMEntity& next = *Manager::CreateCacheEntity(2, id);
    next.SetPosition(4, c_floor, 6);
    // The seat was measured on an upright carrier, so the next one must not keep the tilt of 30
    // degrees.
    next.SetEulerAngles(0, 0, 0);
    StepUntil([&] { return next.skinInitialized(); });
    Dress(next, "a_tpose.prefab");
    WaitForBody(next, "a_tpose");
    EXPECT_TRUE(rider.try_on_doubleMountEnter(id));
    expectSeated("on the next one");
    Manager::DeleteEntity(id);
    Steps(2);
    EXPECT_NEAR(rider.localPosition().y, c_floor, 0.01f);
    // The deletion has already set the rider down. A late exit must therefore leave it in the air,
    // 3 above the floor, and not put it on the ground a second time.
    rider.SetPosition(4, c_floor + 3, 6); // in a jump
    rider.set_doubleMountExit();
    EXPECT_NEAR(rider.localPosition().y, c_floor + 3, 0.01f) << "it has got off before";
}

TEST_F(LooksTest, WhoIsStillToComeDoesWhatItWasToldMeanwhile)
{
    files.push_back(
        {"moves.controller", R"({"parameters": [{"name": "move"}, {"name": "mood"}], "layers": [{"states": [
        {"name": "stand", "clip": {"asset": "stand.anim"}}, {"name": "dance", "clip": {"asset": "dance.anim"}},
        {"name": "fall", "clip": {"asset": "fall.anim"}}]}]})"});
    for (const char* clip : {"stand.anim", "dance.anim"})
        files.push_back({clip, R"({"length": 1, "loop": true})"});
    // The one clip that does not loop, so its normalized time can tell that it ended long ago.
    files.push_back({"fall.anim", R"({"length": 1})"});
    for (const char* body : {"1_tpose", "2_tpose", "3_tpose", "4_tpose"})
        files.push_back({body + std::string(".prefab"), R"({"components": [
            {"type": "AnimationController", "fields": {"controller": {"asset": "moves.controller"}}}]})"});
    Offer(files);
    int number = 0;
    for (const bool isInView : {false, true}) // or before it has a body that can be dressed
    {
        GMEntity& entity = Add(0, 0);
        // Orders a motion while the body is held back, lets time pass, then lets the body in and
        // returns the state it is in. "stand" goes first so that the last order has to win. With
        // two calls in each of two rounds, the bodies 1 to 4 are used once each.
        const auto come = [&](const std::string& motion)
        {
            const std::string body = std::to_string(++number) + "_tpose";
            LocalRead::Hold("test/" + body);
            if (isInView)
                StepUntil([&] { return entity.skinInitialized(); });
            entity.Anim_PlayAnim("stand", 1);
            entity.Anim_PlayAnim(motion, 1);
            StepUntil([&] { return entity.skinInitialized(); });
            Dress(entity, (body + ".prefab").c_str());
            // For "fall" 60 steps of 0.1 make 6 seconds, far beyond its clip of 1 second, so the
            // body has to arrive with the fall already over. The others get 2 seconds.
            Steps(motion == "fall" ? 60 : 20, 0.1);
            // Must come before WaitForBody, which would otherwise wait for a body whose reading is
            // still held.
            LocalRead::LetGo();
            WaitForBody(entity, body);
            Steps(3);
            return entity.Anim_GetAnimator(0, 0)->GetState();
        };
        entity.Anim_SetSpeed(0.5f, 1);
        entity.Anim_SetValue(NameHash::Of("mood"), 7, 1);
        EXPECT_EQ(come("dance").name, "dance");
        EXPECT_EQ(entity.Anim_GetAnimator(0, 0)->speed, 0.5f);
        EXPECT_EQ(entity.Anim_GetInteger(NameHash::Of("mood"), 1), 7);
        entity.mainAvatar()->FakeClear();
        StepUntil([&] { return entity.Anim_GetAnimator(0, 0) != nullptr; });
        Steps(3);
        EXPECT_EQ(entity.Anim_GetAnimator(0, 0)->GetState().name, "dance") << "it was only out of sight";
        EXPECT_EQ(entity.Anim_GetInteger(NameHash::Of("mood"), 1), 7);

        // What a body was told that has been taken off is not for the next.
        XAvatarPart& part = *entity.mainAvatar()->GetPart(0);
        part.setAssetName("");
        // Told between two bodies. The next one must start at the usual speed of 1, neither at
        // this 3 nor at the 0.5 from before.
        entity.Anim_SetSpeed(3, 1);
        part.setAssetName("a_tpose.prefab");
        part.setAssetName("");
        const StateInfo fallen = come("fall");
        EXPECT_EQ(fallen.name, "fall");
        EXPECT_GE(fallen.normalizedTime, 1) << "long ago";
        EXPECT_EQ(entity.Anim_GetAnimator(0, 0)->speed, 1);
        Manager::DeleteEntity(entity.entityId());
    }
}

TEST_F(LooksTest, AClipForABodyThatIsStillToComeIsLoadedOnce)
{
    files.push_back({"slots.controller", R"({"layers": [{"states": [
        {"name": "base_stand", "clip": {"asset": "base_stand.anim"}}, {"name": "wave", "clip": {"asset": "wave.anim"}}]}]})"});
    for (const char* clip : {"base_stand.anim", "wave.anim", "a_wave.anim"})
        files.push_back({clip, R"({"length": 1})"});
    files.push_back({"a_oc.overrideController", R"({"base": {"asset": "slots.controller"}})"});
    Offer(files);
    GMEntity& entity = Add(0, 0);
    StepUntil([&] { return entity.skinInitialized(); });
    Dress(entity, "a_tpose.prefab");
    entity.mainAvatar()->GetPart(0)->setAnimationAssetName("a_oc.overrideController");
    int told = 0;
    // Ordered right after Dress, with no wait for the body. The callback must not run inside this
    // call; `told` is still 0 on the next line.
    entity.Anim_LoadAnimationClipQueueAdd(
        nullptr, "wave", "a_wave.anim", true, [&] { ++told; }, true, false);
    EXPECT_EQ(told, 0);
    StepUntil([&] { return told > 0; });
    // Leaves time for a second callback, which would make the count 2.
    Steps(20);
    EXPECT_EQ(told, 1);
    EXPECT_EQ(entity.Anim_GetAnimationClip(0, "wave", 0)->name(), "a_wave");
}
