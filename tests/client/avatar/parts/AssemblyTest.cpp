/*
 * Drives an avatar through loading, changing and removing its models and checks what can be seen
 * on the way. The tests name what they want on the body, its skins and other parts, let frames
 * pass with Dress or Step, and read the result from renderers, bones, transforms and current asset
 * names. The body is at the centre: skins are bound to its bones, the weapon follows its hand and
 * the animation plays on it.
 */
#include "client/assets/GopManager.h"
#include "engine/io/LocalRead.h"
#include "tests/client/avatar/AvatarFixture.h"

#include <random>

using AssetManagement::AssetCache;
using testing::ElementsAre;

namespace
{
using AssemblyTest = AvatarTest;

TEST_F(AssemblyTest, APersonIsPutTogetherBodyFirst)
{
    Load();
    std::vector<int> complete;
    avatar->onPartComplete.Add([&](XAvatarPart* part) { complete.push_back(part->partType()); });
    // The wishes come as cloak, weapon, body, but the waiting list has to be 0, 4, 10, with the
    // body in front. Completion is then reported in that same order.
    avatar->AddPart(XAvatar::cloakType)->setAssetName("staff.prefab");
    Weapon().setAssetName("sword.prefab");
    Body().setAssetName("hero_tpose.prefab");
    Body().SetSkinName(Skin::Body, "a_body_skin.prefab");
    Body().SetSkinName(Skin::Hair, "a_hair_skin.prefab");
    EXPECT_THAT(avatar->waitLoadParts().mList, ElementsAre(0, 4, 10));
    Dress();
    EXPECT_THAT(complete, ElementsAre(0, 4, 10));

    const SkinnedMeshRenderer* skin = Body().skinnedMeshRenderer();
    EXPECT_EQ(skin->name(), "skin_body");
    // A skin moves with the body only if its bones are the transforms of this very skeleton, in
    // the order its mesh expects.
    EXPECT_THAT(skin->bones, ElementsAre(Body().GetBone("Root"), Body().GetBone("Hand")));
    EXPECT_TRUE(skin->isActiveAndEnabled());
    EXPECT_FALSE(Body().transform()->Find("skin_face")->sceneObject()->activeSelf());
    Step();
    EXPECT_EQ(Weapon().transform()->position(), Vector3(1, 1, 0)) << "in the hand";

    // Another skeleton takes over skins and weapon; without one the weapon lies at the feet.
    Body().setAssetName("rider_tpose.prefab");
    Dress();
    Step();
    EXPECT_TRUE(Body().GetBone("Tail"));
    EXPECT_THAT(Body().skinnedMeshRenderer()->bones,
                ElementsAre(Body().GetBone("Root"), Body().GetBone("Hand")));
    EXPECT_EQ(Weapon().transform()->position(), Vector3(1, 1, 0));
    // An empty name takes the body off. The weapon then has no hand to follow and one step later
    // is at (0, 0, 0) instead of (1, 1, 0).
    Body().setAssetName("");
    Step();
    EXPECT_EQ(Weapon().transform()->position(), Vector3(0));
}

// A character whose weapon is late stays hidden for about a second, so that it does not appear in
// pieces; after that it shows what it has.
TEST_F(AssemblyTest, ACharacterAppearsWholeOrAfterASecond)
{
    Load();
    const auto seen = [&]
    {
        // Gives the first letter of each model that can be seen, body before weapon: hs is the
        // hero with sword or staff, hb with the bow, and an empty text means nothing shows.
        std::string names;
        for (XAvatarPart* part : {static_cast<XAvatarPart*>(&Body()), &Weapon()})
            if (const SkinnedMeshRenderer* shape = part->skinnedMeshRenderer())
                names += shape->isActiveAndEnabled() ? part->curAssetName().substr(0, 1) : "";
        return names;
    };
    const auto wear = [&](const std::string& weapon)
    {
        LocalRead::Hold("test/" + weapon);
        Body().setAssetName("hero_tpose.prefab");
        Body().SetSkinName(Skin::Body, "a_body_skin.prefab");
        Weapon().setAssetName(weapon + ".prefab");
        // Stops as soon as the body is off the waiting list, which leaves the held weapon as the
        // reason for the character to stay hidden.
        StepUntil([&] { return !avatar->waitLoadParts().ContainsKey(XAvatar::bodyType); });
    };
    wear("sword");
    EXPECT_EQ(seen(), "") << "a body without its sword";
    Body().animator(); // it can be asked for all that it has
    LocalRead::LetGo();
    Dress();
    EXPECT_EQ(seen(), "hs");

    // What was put away comes back as new, and nobody waits for ever.
    for (const bool isCleared : {true, false})
    {
        // Both ways of putting the avatar away have to start the wait afresh. Each round takes a
        // weapon not yet used in this test, so that there is a file to hold back.
        isCleared ? avatar->Clear() : avatar->FakeClear();
        wear(isCleared ? "bow" : "staff");
        EXPECT_EQ(seen(), "");
        // Six steps of 0.1 make 0.6 seconds, still within the wait; the next six bring it to 1.2
        // and past it. Asking for visibility in between must not cut it short.
        Steps(6, 0.1);
        EXPECT_EQ(seen(), "");
        avatar->SetPartVisible(-1, true);
        EXPECT_EQ(seen(), "");
        Steps(6, 0.1);
        EXPECT_EQ(seen(), "h") << "the other one is too slow";
        LocalRead::LetGo();
        Dress();
        EXPECT_EQ(seen(), isCleared ? "hb" : "hs");
    }
}

TEST_F(AssemblyTest, WhatAScriptHidesAsItComesStaysHidden)
{
    Load();
    avatar->onPartComplete.Add([](XAvatarPart* part) { part->transform()->sceneObject()->SetActive(false); });
    DressHero();
    // Going too near and away again must not switch on what the script switched off; the explicit
    // SetVisible below may.
    avatar->setTooNear(true);
    avatar->setTooNear(false);
    for (XAvatarPart* part : std::initializer_list<XAvatarPart*>{&Body(), &Weapon()})
    {
        EXPECT_FALSE(part->transform()->sceneObject()->activeSelf());
        part->SetVisible(true);
        EXPECT_TRUE(part->transform()->sceneObject()->activeSelf());
    }
    avatar->setTooNear(true);
    Weapon().setAssetName("bow.prefab");
    Dress();
    EXPECT_FALSE(Weapon().transform()->sceneObject()->activeSelf());
}

TEST_F(AssemblyTest, AModelThatComesDressedShowsIt)
{
    // The last brace closes the child object that this text is put into, so each use below leaves
    // one open. Body and hair get a mesh this way, the face has none.
    const std::string shape =
        R"("components": [{"type": "SkinnedMeshRenderer", "fields": {"mesh": {"asset": "body.mesh"}}}]})";
    files.push_back({"guard_tpose.prefab", R"({"children": [{"name": "Root", "children": [{"name": "Hand"}]},
        {"name": "skin_body", )" + shape + R"(, {"name": "skin_hair", )" +
                                               shape + R"(, {"name": "skin_face"}]})"});
    Load();
    Body().setAssetName("guard_tpose.prefab");
    const auto shown = [&]
    {
        std::string names;
        for (const char* skin : {"skin_body", "skin_hair", "skin_face"})
            if (Body().transform()->Find(skin)->sceneObject()->activeInHierarchy())
                names += std::string(skin) + ' ';
        return names;
    };
    Dress();
    EXPECT_EQ(shown(), "skin_body skin_hair ");
    EXPECT_TRUE(Body().partTypeToSkinnedMeshRenderer(Skin::Hair)) << "to fade and cast with the rest";
    Body().SetSkinName(Skin::Body, "a_body_skin.prefab");
    Dress();
    EXPECT_EQ(shown(), "skin_body skin_hair ");
    // Taking off a skin that was put on does not bring back the one the model came with. Hiding
    // and showing everything must not revive it either, which leaves the hair.
    Body().SetSkinName(Skin::Body, "");
    avatar->SetPartVisible(-1, false);
    avatar->SetPartVisible(-1, true);
    EXPECT_EQ(shown(), "skin_hair ");

    // Whoever becomes such a one keeps the old clothes until then.
    Body().setAssetName("hero_tpose.prefab");
    Body().SetSkinName(Skin::Body, "a_body_skin.prefab");
    Dress();
    // One successor has clothes of its own, the other cannot be loaded. Either way the old body
    // skin has to stay visible in each frame until loading is at rest, although its name is
    // already set to empty. Then the guard shows its own two skins, while after nobody the hero's
    // model remains, undressed.
    for (const char* next : {"guard_tpose.prefab", "nobody.prefab"})
    {
        EXPECT_EQ(Body().skinPartInofs[Skin::Body]->curAssetName, "a_body_skin.prefab");
        Body().setAssetName(next);
        Body().SetSkinName(Skin::Body, "");
        for (; !IsAtRest(); Step())
            EXPECT_THAT(shown(), testing::StartsWith("skin_body")) << next;
        EXPECT_EQ(Body().skinPartInofs[Skin::Body]->curAssetName, "") << next;
        EXPECT_EQ(shown(), next[0] == 'g' ? "skin_body skin_hair " : "") << next;
        Body().setAssetName("hero_tpose.prefab");
        Body().SetSkinName(Skin::Body, "a_body_skin.prefab");
        Dress();
    }
    TakeLog("nobody.prefab");
}

TEST_F(AssemblyTest, WhatCannotBeLoadedKeepsNobodyWaiting)
{
    Load();
    int complete = 0;
    avatar->onPartComplete.Add([&](XAvatarPart*) { ++complete; });
    Body().setAssetName("hero_tpose.prefab");
    Body().SetSkinName(Skin::Body, "a_body_skin.prefab");
    // Hair, animation and weapon all fail while the body skin is fine. Each failure has to count
    // as finished, or the body would stay hidden.
    Body().SetSkinName(Skin::Hair, "nobody_has_this.prefab");
    Body().setAnimationAssetName("nor_this.overrideController");
    Weapon().setAssetName("broken.prefab");
    avatar->AddPart(XAvatar::wingsType)->setAssetName("cloth.mat");
    Dress();
    EXPECT_GE(complete, 1);
    EXPECT_TRUE(Body().IsLoadComplete());
    EXPECT_EQ(Body().SkinName(Skin::Hair), "");
    EXPECT_TRUE(Body().skinnedMeshRenderer()->isActiveAndEnabled());
    EXPECT_FALSE(Weapon().transform());
    for (const char* text : {"nobody_has_this", "nor_this", "broken"})
        TakeLog(text);

    // What has a skin or an animation but no body to put it on waits for one, and nobody waits for it.
    Body().setAssetName("");
    Body().SetSkinName(Skin::Body, "b_body_skin.prefab");
    Weapon().setAssetName("sword.prefab");
    Dress();
    EXPECT_TRUE(Weapon().transform());
    TakeLog("XAvatarPart.LoadModel m_AssetName IsNullOrEmpty name:avatar type:0");
    // No skin is named again here. The b skin was asked for while there was no body, and has to be
    // remembered until one arrives.
    Body().setAssetName("hero_tpose.prefab");
    Dress();
    EXPECT_EQ(Body().skinPartInofs[Skin::Body]->curAssetName, "b_body_skin.prefab");
}

TEST_F(AssemblyTest, WhatIsWornChangesWithinOneFrame)
{
    files.push_back({"moves.controller", R"({"layers": [{"name": "Base", "states": [
        {"name": "stand", "clip": {"asset": "stand.anim"}}, {"name": "dance", "clip": {"asset": "dance.anim"}}]}]})"});
    for (const char* clip : {"stand.anim", "dance.anim"})
        files.push_back({clip, R"({"length": 10})"});
    for (const char* body : {"hero_oc", "rider_oc"})
        files.push_back(
            {body + std::string(".overrideController"), R"({"base": {"asset": "moves.controller"}})"});
    for (const char* effect : {"a_hair_BoneEffs.prefab", "b_hair_BoneEffs.prefab",
                               "hero_tpose_BoneEffs.prefab", "rider_tpose_BoneEffs.prefab"})
        files.push_back({effect, R"({"children": [{"name": "Head_boneeff"}]})"});
    Load();

    // Everything that can be seen, in one word.
    const auto seen = [&]
    {
        // One letter each for model, body skin, hair, face, hair effect, body effect and weapon in
        // hand, then the playing state. So rbbabrwdance is the rider in body skin b and hair b,
        // with face a, the effects of hair b and of the rider, the weapon in place and the dance
        // going on. A dash marks what is missing.
        std::string seen = Body().curAssetName().substr(0, 1);
        for (const Skin skin : {Skin::Body, Skin::Hair, Skin::Face})
        {
            const SkinnedMeshRenderer* shown = Body().partTypeToSkinnedMeshRenderer(skin);
            // A skin counts only when it is switched on, with a mesh and two bones, the first of
            // them under the present model. Bones left from the previous skeleton give a dash.
            seen += shown && shown->isActiveAndEnabled() && shown->sharedMesh() && shown->bones.size() == 2 &&
                            shown->bones[0] && shown->bones[0]->IsChildOf(Body().transform())
                        ? Body().skinPartInofs[skin]->curAssetName[0]
                        : '-';
        }
        const Transform* hairEffect = Body().bodyBoneEffects[Skin::Hair]->transform;
        seen += hairEffect ? hairEffect->name()[0] : '-';
        seen += Body().boneEffecTransform() ? Body().boneEffecTransform()->name()[0] : '-';
        seen += Weapon().transform() && Weapon().transform()->position() == Vector3(1, 1, 0) ? 'w' : '-';
        const AnimationController* animator = Body().animator();
        return seen + (animator ? animator->GetState().name : "");
    };
    const auto wear = [&](const std::string& body, const std::string& skin, const std::string& hair)
    {
        Body().setAssetName(body + "_tpose.prefab");
        Body().setAnimationAssetName(body + "_oc.overrideController");
        Body().SetSkinName(Skin::Body, skin + "_body_skin.prefab");
        Body().SetSkinName(Skin::Hair, hair + "_hair_skin.prefab");
    };
    DressHero();
    for (const bool isInView : {false, true})
        for (const auto& [body, skin, hair, after] : {std::tuple("rider", "b", "b", "rbbabrwdance"),
                                                      {"rider", "a", "a", "raaaarwdance"},
                                                      {"hero", "a", "b", "hababhwdance"},
                                                      {"hero", "c", "b", "hcbabhwdance"}})
        {
            Body().isGuiPart = isInView;
            wear("hero", "a", "a");
            Dress();
            Steps(2);
            // Starts the dance halfway. A restart on the new model would fall below the time noted
            // next, so a larger one afterwards shows that the movement was carried over.
            Body().animator()->Play("dance", -1, 0.5);
            Steps(2);
            const std::string before = seen();
            ASSERT_EQ(before, "haaaahwdance");
            const double time = Body().animator()->GetState().normalizedTime;
            wear(body, skin, hair);
            int frames = 0;
            // Waits for the first frame that looks different, at most 49 steps. That frame must
            // already be the finished result, without a dash or a mix of old and new.
            while (seen() == before && ++frames < 50)
                Step();
            EXPECT_EQ(seen(), after) << "nothing in between";
            EXPECT_GT(Body().animator()->GetState().normalizedTime, time);
            Steps(5);
            EXPECT_EQ(seen(), after);
        }
}

TEST_F(AssemblyTest, ScriptsChangeWhatABodyPlays)
{
    files.push_back({"moves.controller", R"({"layers": [{"name": "Base", "states": [
        {"name": "stand", "clip": {"asset": "stand.anim"}}]}]})"});
    for (const char* clip : {"stand.anim", "ride.anim", "wave.anim"})
        files.push_back({clip, R"({"length": 1})"});
    for (const auto& [name, clip] : {std::pair("hero_oc", ""),
                                     {"hero_oc_ride", ""},
                                     {"hero_oc_ex", "wave"},
                                     {"hero_oc_ride_ex", "ride"}})
        files.push_back(
            {name + std::string(".overrideController"),
             R"({"base": {"asset": "moves.controller"})" +
                 (*clip ? R"(, "overrides": [{"base": {"asset": "stand.anim"}, "clip": {"asset": ")" +
                              std::string(clip) + R"(.anim"}}])"
                        : std::string()) +
                 "}"});
    Load();
    Body().setAssetName("hero_tpose.prefab");
    Dress();
    const auto played = [&]
    {
        const AnimationClip* clip = Body().aoc() ? Body().aoc()->GetClip("stand") : nullptr;
        return clip ? clip->name() : "none";
    };
    // The second asset of each variant fills the slots of the model's own copy.
    for (const auto& [variant, clip] : {std::pair("", "wave"), {"ride", "ride"}, {"", "wave"}})
    {
        // With ride, the slot named stand has to hold ride; going back to the empty variant has to
        // bring wave again, so nothing of the previous variant may stick.
        Body().setAnimationExName(variant);
        Dress();
        Steps(5);
        EXPECT_EQ(played(), clip) << variant;
        // The clips have to be exchanged in the controller that is really playing, not in a copy
        // beside it.
        EXPECT_EQ(Body().transform()->GetComponent<AnimationController>()->controller(), Body().aoc());
    }

    // What cannot be loaded leaves the old model, which still can be taken off.
    Body().setAssetName("nobody.prefab");
    Dress();
    TakeLog("nobody.prefab");
    EXPECT_TRUE(Body().transform());
    Body().setAssetName("");
    EXPECT_FALSE(Body().transform());
}

// Each round piles up twenty random wishes, with only a few frames here and there, and then states
// a final set that has to win over whatever is still loading.
TEST_F(AssemblyTest, AnyOrderOfWishesEndsWithTheLastAndGivesEverythingBack)
{
    Load();
    const std::vector<std::string> skeletons{"", "hero_tpose.prefab", "rider_tpose.prefab"};
    const std::vector<std::string> bodies{"", "a_body_skin.prefab", "b_body_skin.prefab",
                                          "c_body_skin.prefab"};
    const std::vector<std::string> hairs{"", "a_hair_skin.prefab", "b_hair_skin.prefab"};
    const std::vector<std::string> weapons{"", "sword.prefab", "bow.prefab", "staff.prefab"};
    std::mt19937 random(7);
    const auto any = [&](const std::vector<std::string>& names) { return names[random() % names.size()]; };
    for (int round = 0; round < 60; ++round)
    {
        Body().isGuiPart = round % 2;
        for (int wish = 0; wish < 20; ++wish)
        {
            switch (random() % 10)
            {
            case 0:
                Body().setAssetName(any(skeletons));
                break;
            case 1:
                Body().SetSkinName(Skin::Body, any(bodies));
                break;
            case 2:
                Body().SetSkinName(Skin::Hair, any(hairs));
                break;
            case 3:
                Weapon().setAssetName(any(weapons));
                break;
            case 4:
                avatar->sceneObject()->SetActive(random() % 2);
                break;
            case 5:
                avatar->FakeClear();
                break;
            case 6:
                avatar->SetPartVisible(-1, random() % 2);
                break;
            case 7:
                Steps(random() % 4);
                break;
            case 8:
                GopManager::Instance()->ClearAll();
                break; // so that templates load anew
            case 9:
                // Clears completely only in rounds 0, 7, 14 and so on up to 56; in the others this
                // wish is one more frame.
                round % 7 ? Steps(1) : avatar->Clear();
                break;
            }
        }
        const std::string body = any(bodies), hair = any(hairs), weapon = any(weapons);
        // The final set always includes a body, as a skin without one would go on waiting.
        Body().setAssetName("hero_tpose.prefab");
        Body().SetSkinName(Skin::Body, body);
        Body().SetSkinName(Skin::Hair, hair);
        Weapon().setAssetName(weapon);
        // A random wish may have switched the object off, and skins of a hidden character can wait
        // until it is shown.
        avatar->sceneObject()->SetActive(true);
        Dress();
        ASSERT_EQ(Body().curAssetName(), "hero_tpose.prefab");
        ASSERT_EQ(Body().skinPartInofs[Skin::Body]->curAssetName, body);
        ASSERT_EQ(Body().skinPartInofs[Skin::Hair]->curAssetName, hair);
        ASSERT_EQ(Weapon().curAssetName(), weapon);
        // The avatar's object holds the models in place and nothing else.
        ASSERT_EQ(avatar->transform()->childCount(), weapon.empty() ? 1 : 2);
    }
    // First the avatar lets go of its models, then the manager drops what it keeps. Anything that
    // the 1200 wishes failed to give back is still in one of the maps after the step.
    avatar->Clear();
    GopManager::Instance()->ClearAll();
    Step();
    EXPECT_TRUE(AssetCache::AllInstanceObjectMap().empty());
    EXPECT_TRUE(AssetCache::AllRawObjectMap().empty());
}

TEST_F(AssemblyTest, ScriptsMayTurnEverythingAroundWhileTheyAreTold)
{
    Load();
    LuaState::Set("avatar", avatar);
    // Undressed in the middle of dressing, and given something else to wear.
    Lua(R"(
        avatar.onPartComplete = function(part)
            if part.partType == 0 and part.assetName == 'hero_tpose.prefab' then
                avatar:Clear()
                avatar:AddPart(0).assetName = 'rider_tpose.prefab'
                avatar:AddPart(4).assetName = 'bow.prefab'
            end
        end
        avatar.onPartUninstall = function(part) part:Clear() error('on purpose') end)");
    DressHero();
    EXPECT_EQ(Body().curAssetName(), "rider_tpose.prefab");
    EXPECT_EQ(Weapon().curAssetName(), "bow.prefab");
    EXPECT_EQ(avatar->transform()->childCount(), 2);
    Body().setAssetName("");
    TakeLog("on purpose");
    TakeLog("on purpose");

    // It may hide the character, whose other skins then wait until it is shown.
    Lua("avatar.onPartUninstall = nil avatar.onPartComplete = function() avatar.sceneObject:SetActive(false) "
        "end");
    Body().isGuiPart = true;
    Body().setAssetName("hero_tpose.prefab");
    for (const auto& [skin, name] :
         {std::pair(Skin::Body, "a_body_skin.prefab"), {Skin::Hair, "a_hair_skin.prefab"}})
        Body().SetSkinName(skin, name);
    for (int i = 0; i < 2; ++i)
    {
        // Each round asks for the work again and lets the handler hide the character. It was
        // switched on after the first, so finding it off in the second proves that something
        // completed again.
        Body().SetDirty();
        Steps(10);
        EXPECT_FALSE(avatar->sceneObject()->activeSelf());
        avatar->sceneObject()->SetActive(true);
    }
    Body().setAssetName("");

    // It may even end the character.
    Lua("avatar.onPartUninstall = nil avatar.onPartComplete = function() "
        "native.Object.DestroyNow(avatar.sceneObject) end");
    Body().setAssetName("hero_tpose.prefab");
    // The object goes away inside the callback with frames still to run, so the loading around it
    // has to stop without touching it again.
    Steps(10);
    EXPECT_FALSE(avatar);
}
} // namespace
