/*
 * Dresses story characters in skeletons, skins, hair, weapons and bone effects, and checks what
 * hangs where, what is visible and when scripts are told. Dressing writes the clip as text and
 * AddHero makes the object that it dresses. Clothes then change through XStoryAvatarControl by the
 * character's name, or through XStoryAvatarSimpleControl, where GetPart collects requests and
 * StartChangePart carries them out. Loading takes frames, so tests wait for a flag set by the
 * script's callback. Later tests cover the older XStoryAvatar and the switching of dialogues.
 */
#include "client/story/actors/XStoryAvatar.h"
#include "client/story/actors/XStoryAvatarBodyPart.h"
#include "client/story/stage/XStoryAvatarControl.h"
#include "client/story/stage/XStoryAvatarSimpleControl.h"
#include "engine/io/LocalRead.h"
#include "tests/client/story/StoryFixture.h"

namespace
{
class DressingTest : public StoryTest
{
protected:
    /// A track that dresses the object "Hero" as a knight with a sword.
    static std::string Dressing(const std::string& name = "player", const std::string& clip = "player")
    {
        // The tests find Body as part 0 and RWeapon as part 4. attType and attBoneName tie the
        // sword to the bone Hand of the body's skeleton.
        return R"({"type": "AvatarControlTrack", "fields": {"name": ")" + name + R"(", "clips": [
            {"displayName": ")" +
               clip + R"(", "duration": 3, "asset": {"type": "AvatarControlClip", "fields": {
                "parentPath": "Hero", "parts": [
                    {"ptype": "Body", "sklPrefab": {"asset": "knight.prefab"},
                     "bodyPrefab": {"asset": "a_body_skin.prefab"}, "facePrefab": {"asset": "a_face_skin.prefab"}},
                    {"ptype": "RWeapon", "attType": "Body", "attBoneName": "Hand",
                     "sklPrefab": {"asset": "sword.prefab"}}]}}}]}})";
    }
    // "Hero" is the clip's parentPath, and its child bears the ptype of the weapon, for the sword
    // is put under it. Both names must match the text in Dressing.
    static void AddHero(TimelinePlayer& player)
    {
        SceneObject* hero = SceneObject::Make("Hero", player.transform());
        SceneObject::Make("RWeapon", hero->transform());
    }
    /// The showcase, "show" to scripts.
    static XStoryAvatarControl* Show(const TimelinePlayer& player)
    {
        SceneObject* show = SceneObject::Make("Show");
        // Off until the list is filled, so that the control wakes with its timelines in place.
        show->SetActive(false);
        auto* control = show->AddComponent<XStoryAvatarControl>();
        control->avatarDirectorObjs = {player.sceneObject()};
        show->SetActive(true);
        LuaState::Set("show", Ref(control));
        return control;
    }
    // Tests compare two of these counts to see whether a change of clothes made or left behind any
    // objects.
    static int CountObjects()
    {
        int count = 0;
        Scenes::ForEachObject([&](SceneObject&) { ++count; });
        return count;
    }
    // Takes the first clip of the first track and casts it unchecked, so Dressing must come first
    // in the timeline's text.
    AvatarControlClip& ClipOf(const TimelinePlayer& player)
    {
        return static_cast<AvatarControlClip&>(*player.timeline()->tracks[0]->clips[0]->asset);
    }
};

TEST_F(DressingTest, ATimelineDressesItsCharacterOnceAndKeepsTheClothes)
{
    TimelinePlayer& player = Player("[" + Dressing() + "]");
    AddHero(player);
    Use(player);
    player.Play();
    AvatarControlClip& clip = ClipOf(player);
    const XStoryAvatarNew* avatar = clip.Avatar();
    ASSERT_TRUE(avatar);
    XStoryAvatarPartNew* body = avatar->GetPart(0);
    Step(0.1);
    EXPECT_EQ(body->transform()->parent()->name(), "Hero");
    EXPECT_EQ(body->transform()->name(), "knight [Timeline]");
    EXPECT_EQ(body->bodySkinnedMeshRenderer()->name(), "skin_body");
    // The skin has to be bound to the bones of the skeleton that was made for it.
    EXPECT_EQ(body->bodySkinnedMeshRenderer()->bones[1]->name(), "Hand");
    XStoryAvatarPartNew* sword = avatar->GetPart(4);
    EXPECT_EQ(sword->transform()->parent()->name(), "RWeapon");
    // The sword is a child of RWeapon, not of the bone, yet it has to stand where the hand is.
    EXPECT_TRUE(NearlyEqual(sword->transform()->position(), {1, 1, 0})) << "in the hand";

    const int objects = CountObjects();
    // A rebuild must find the parts again that are already there; a new set each time would raise
    // the count.
    for (int i = 0; i < 3; ++i)
    {
        player.Rebuild();
        Step(0.1);
    }
    EXPECT_EQ(CountObjects(), objects) << "nothing new is made";
    player.Stop();
    EXPECT_TRUE(clip.Avatar()->GetPart(0)->transform()) << "the clothes stay for the next time";
    // Stop leaves the parts on the character. ClearPart lets them go, and the frame after it gives
    // the objects time to vanish.
    clip.ClearPart();
    Step();
    EXPECT_FALSE(clip.Avatar()->GetPart(0)->transform());
}

TEST_F(DressingTest, AShownCharacterChangesItsPartsByName)
{
    const Ref<TimelinePlayer> player = &Player("[" + Dressing() + "]");
    AddHero(*player);
    Use(*player);
    XStoryAvatarControl* control = Show(*player);
    control->PlayOnlyStory(0);
    // In calls of ChangePart the second argument is the skeleton, the third the body skin, the
    // fifth the hair, the eighth the character's name, the ninth a bone effect and the last a
    // callback. An empty text leaves that piece as it is.
    Lua(R"(done = 0
        show:ChangePart(0, "mage.prefab", "b_body_skin.prefab", "", "", -1, nil, "player", "", function() done = done + 1 end))");
    StepUntil([&] { return Lua("return done") == "1"; });
    XStoryAvatarPartNew* body = control->GetAvatarPart("player", 0);
    EXPECT_EQ(body->transform()->name(), "mage [Timeline]");
    EXPECT_EQ(body->bodySkinnedMeshRenderer()->bones[1]->root(), body->transform()->root());
    EXPECT_TRUE(body->bodySkinnedMeshRenderer()->bones[1]->IsChildOf(body->transform()))
        << "not the old skeleton's";
    // The old body is switched off, not destroyed, so that it can be worn again.
    EXPECT_FALSE(player->transform()->Find("Hero/knight [Timeline]")->sceneObject()->activeSelf());
    Step(0.1);
    EXPECT_TRUE(NearlyEqual(control->GetAvatarPart("player", 4)->transform()->position(), {1, 1, 0}))
        << "the sword came along";

    // Counted after both skeletons have been worn once, so changing between them must make nothing
    // new.
    const int objects = CountObjects();
    for (const char* skeleton : {"knight", "mage", "knight"})
    {
        Lua("done = 0; show:ChangePart(0, '" + std::string(skeleton) +
            ".prefab', '', '', '', -1, '', 'player', '', function() done = 1 end)");
        StepUntil([&] { return Lua("return done") == "1"; });
        EXPECT_EQ(control->GetAvatarPart("player", 0)->transform()->name(),
                  skeleton + std::string(" [Timeline]"));
    }
    EXPECT_EQ(CountObjects(), objects) << "one of each is kept";

    // A missing asset is logged, but the callback still runs; a script that waits for it would
    // otherwise wait for ever.
    Lua("done = 0; show:ChangePart(0, 'missing.prefab', '', '', '', -1, '', 'player', '', function() done = "
        "1 end)");
    StepUntil([&] { return Lua("return done") == "1"; });
    TakeLog("There is no asset \"missing.prefab\"");
    // Nobody of that name exists. The change passes without an error, and the question for a
    // controller gives nil.
    Lua("show:ChangePart(0, 'mage.prefab', '', '', '', -1, '', 'nobody')");
    EXPECT_EQ(Lua("return show:GetHeadLookController('nobody')"), "nil");
}

TEST_F(DressingTest, AScriptLearnsThatThereIsNoFirstTimeline)
{
    SceneObject* show = SceneObject::Make("Show");
    show->SetActive(false);
    auto* control = show->AddComponent<XStoryAvatarControl>();
    // The first entry is null and the second is a real timeline. SetAnimationClip must throw and
    // not quietly use the second.
    control->avatarDirectorObjs = {nullptr, Player("[]").sceneObject()};
    show->SetActive(true);
    EXPECT_THROW(control->SetAnimationClip("dance", {}), std::invalid_argument);
}

TEST_F(DressingTest, TheLastBodyAloneIsShownAndMoves)
{
    const Ref<TimelinePlayer> player = &Player("[" + Dressing() + "]");
    AddHero(*player);
    // The controller sits on Hero, above the bodies, so its model has to be changed whenever
    // another body is shown.
    auto* mover = player->transform()->Find("Hero")->sceneObject()->AddComponent<AnimationController>();
    Use(*player);
    player->Play();
    AvatarControlClip& clip = ClipOf(*player);
    // Names the active children of Hero apart from the weapon's holder. Two names would mean that
    // two bodies are seen at once.
    const auto shown = [&]
    {
        std::string names;
        for (const Transform* child : player->transform()->Find("Hero")->children())
            if (child->sceneObject()->activeSelf() && child->name() != "RWeapon")
                names += child->name() + " ";
        return names;
    };
    EXPECT_EQ(&mover->model(), clip.Avatar()->GetPart(0)->transform()) << "bare bones have no controller";

    // Another skin alone, then another body.
    Show(*player);
    // Both wishes are made before a frame has passed. The second names no skin, and both callbacks
    // must still run, in the order of the calls.
    Lua(R"(told = ""
        local function wear(skeleton, skin, name)
            show:ChangePart(0, skeleton, skin, "", "", -1, nil, "player", "", function() told = told .. name end)
        end
        wear("", "b_body_skin.prefab", "skin ")
        wear("mage.prefab", "", "mage"))");
    StepUntil([&] { return Lua("return told").ends_with("mage"); });
    EXPECT_EQ(Lua("return told"), "skin mage") << "the first wish is served along with the second";
    EXPECT_EQ(clip.Avatar()->GetPart(0)->bodySkinnedMeshRenderer()->name(), "skin_body");
    EXPECT_EQ(shown(), "mage [Timeline] ");
    // If the model still were the knight's, the animation would move a hidden body while the mage
    // stood still.
    EXPECT_EQ(&mover->model(), clip.Avatar()->GetPart(0)->transform());
}

TEST_F(DressingTest, ClothesAndHairThatAreChosenOneAfterTheOtherBothCome)
{
    TimelinePlayer& player = Player("[" + Dressing() + "]");
    AddHero(player);
    Use(player);
    player.Play();
    Show(player);
    // Three changes of one part are asked for before the first has loaded. Each leaves the other
    // field empty, so the wishes have to add up: the clothes of the first stay, and the hair is
    // that of the last.
    Lua(R"(told = ""
        local function wear(skin, hair, name)
            show:ChangePart(0, "", skin, "", hair, -1, nil, "player", "", function() told = told .. name end)
        end
        wear("b_body_skin.prefab", "", "clothes ")
        wear("", "a_hair_skin.prefab", "hair ")
        wear("", "b_hair_skin.prefab", "other hair"))");
    StepUntil([&] { return Lua("return told").ends_with("other hair"); });
    EXPECT_EQ(Lua("return told"), "clothes hair other hair");
    // Part 0 is the body, which this cast relies on.
    const auto* body = static_cast<XStoryAvatarBodyPart*>(ClipOf(player).Avatar()->GetPart(0));
    EXPECT_EQ(body->bodyAssetPrefab->name(), "b_body_skin");
    EXPECT_EQ(body->hairAssetPrefab->name(), "b_hair_skin");
}

// Both players use the same timeline and therefore the same clip. What one of them wears must
// still not reach the other, nor vanish when the other is destroyed.
TEST_F(DressingTest, TwoShowingsOfAStoryHaveTheirOwnPeople)
{
    TimelinePlayer& first = Player("[" + Dressing() + "]");
    AddHero(first);
    Use(first);
    const auto dress = [&](TimelinePlayer& player, const std::string& skeleton)
    {
        // The Lua global is overwritten by each call, so one dressing is waited for before the
        // next begins.
        LuaState::Set("control", Ref(player.sceneObject()->AddComponent<XStoryAvatarSimpleControl>()));
        Lua("told = false control:GetPart(0, '" + skeleton +
            "') control:StartChangePart(function() told = true end)");
        StepUntil([&] { return Lua("return told") == "true"; });
        player.Play();
        Step(0.1);
    };
    const auto shown = [](const TimelinePlayer& player)
    {
        std::string names;
        player.sceneObject()->ForEachInChildren<SkinnedMeshRenderer>(false, [&](SkinnedMeshRenderer& renderer)
                                                                     { names += renderer.name() + " "; });
        // The word mage is added only if that body is active with all its parents, so a hidden
        // leftover does not count.
        const Transform* body = player.transform()->Find("Hero/mage [Timeline]");
        return names + (body && body->sceneObject()->activeInHierarchy() ? "mage" : "");
    };
    dress(first, "mage.prefab");
    const std::string people = shown(first);
    EXPECT_TRUE(people.ends_with("mage") && people.find("sword") != std::string::npos) << people;

    auto* second = SceneObject::Make("Second")->AddComponent<TimelinePlayer>();
    AddHero(*second);
    // Keeps the second player still until dress has finished and plays it.
    second->playOnActivation = false;
    second->setTimeline(first.timeline());
    dress(*second, "mage.prefab");
    EXPECT_EQ(shown(first), people) << "it still fades out";
    EXPECT_EQ(shown(*second), people);
    DestroyNow(first.sceneObject());
    Step(0.1);
    EXPECT_EQ(shown(*second), people);
    second->Rebuild(); // the next dialogue
    Step(0.1);
    EXPECT_EQ(shown(*second), people) << "the player's looks, not the timeline's";
}

TEST_F(DressingTest, ADressingThatIsOvertakenIsToldWithTheNext)
{
    TimelinePlayer& player = Player("[" + Dressing() + "]");
    AddHero(player);
    Use(player);
    LuaState::Set("control", Ref(player.sceneObject()->AddComponent<XStoryAvatarSimpleControl>()));
    // The knight is asked for while the mage is still loading. The first callback is not dropped
    // but runs before the second.
    Lua(R"(told = ""
        for _, name in ipairs({"mage", "knight"}) do
            control:GetPart(0, name .. ".prefab")
            control:StartChangePart(function() told = told .. name .. " " end)
        end)");
    StepUntil([&] { return Lua("return told").ends_with("knight "); });
    // A few more frames, in which a callback that was run twice would show.
    Steps(5);
    EXPECT_EQ(Lua("return told"), "mage knight ");
}

TEST_F(DressingTest, TheLastBoneEffectAloneIsShownAlsoWhenItWasWornBefore)
{
    for (const std::string name : {"glow", "spark"})
        files.push_back(
            {name + ".prefab",
             R"({"children": [{"name": "Hand_boneeff", "children": [{"name": ")" + name + R"("}]}]})"});
    TimelinePlayer& player = Player("[" + Dressing() + "]");
    AddHero(player);
    Use(player);
    XStoryAvatarControl* control = Show(player);
    control->PlayOnlyStory(0);
    // A row holds the skeleton, the effect and the effect that must be seen. glow returns after
    // spark, this time on a new skeleton; the last row changes the skeleton alone, so glow has to
    // come along.
    for (const auto& [skeleton, effect, shown] : {std::array{"", "glow.prefab", "glow "},
                                                  {"", "spark.prefab", "spark "},
                                                  {"mage.prefab", "glow.prefab", "glow "},
                                                  {"knight.prefab", "", "glow "}})
    {
        Lua(Format("done = false; show:ChangePart(0, '{0}', '', '', '', -1, nil, 'player', '{1}', "
                   "function() done = true end)",
                   skeleton, effect));
        StepUntil([&] { return Lua("return done") == "true"; });
        std::string names;
        const Transform* hand = control->GetSklPart("player", "Hand");
        hand->sceneObject()->ForEachInChildren<Transform>(false,
                                                          [&](const Transform& node)
                                                          {
                                                              // Names only nodes without children, which leaves
                                                              // out the holders between the hand and the effect.
                                                              if (node.childCount() == 0)
                                                                  names += node.name() + " ";
                                                          });
        EXPECT_EQ(names, shown) << skeleton << effect;
    }
}

TEST_F(DressingTest, AStoryMayBeSkippedWhileItsPeopleAreDressed)
{
    TimelinePlayer& player = Player("[" + Dressing() + "]");
    AddHero(player);
    Use(player);
    LuaState::Set("control", Ref(player.sceneObject()->AddComponent<XStoryAvatarSimpleControl>()));
    // Here the script starts the coroutine itself. The player is destroyed before the assets have
    // arrived, so the change must end quietly and the callback must not run.
    Lua(R"(told = false
        control:GetPart(0, "mage.prefab", "b_body_skin.prefab", "", "")
        control.parts[0].assetName = "knight.prefab"
        name = control.parts[0].assetName
        native.TimerManager.AddCoroutine(control:ChangePart(function() told = true end)))");
    EXPECT_EQ(Lua("return name"), "knight.prefab") << "scripts change the record itself";
    DestroyNow(player.sceneObject());
    Steps(20);
    EXPECT_EQ(Lua("return told"), "false");
}

// Clothes chosen through a control belong to that one player. The next player of the same timeline
// begins with what the clip's text says, the knight, although the last body seen was a mage.
TEST_F(DressingTest, WhoComesNextIsDressedAsTheTimelineHasIt)
{
    TimelinePlayer& player = Player("[" + Dressing() + "]");
    AddHero(player);
    Use(player);
    AvatarControlClip& clip = ClipOf(player);
    // Taken now, because the player is gone by the time the next one needs its timeline.
    const Ref<Timeline> timeline = player.timeline();
    LuaState::Set("control", Ref(player.sceneObject()->AddComponent<XStoryAvatarSimpleControl>()));
    Lua("control:GetPart(0, 'mage.prefab') control:StartChangePart(function() dressed = true end)");
    StepUntil([&] { return Lua("return dressed") == "true"; });
    player.Play();
    EXPECT_EQ(clip.Avatar()->GetPart(0)->transform()->name(), "mage [Timeline]");
    DestroyNow(player.sceneObject());

    auto* next = SceneObject::Make("Next")->AddComponent<TimelinePlayer>();
    AddHero(*next);
    next->setTimeline(timeline);
    next->Play();
    EXPECT_EQ(clip.Avatar()->GetPart(0)->transform()->name(), "knight [Timeline]");
}

TEST_F(DressingTest, ColoursAndLightStayOnTheOneCharacter)
{
    TimelinePlayer& player = Player("[" + Dressing() + "]");
    AddHero(player);
    Use(player);
    player.Play();
    XStoryAvatarNew& avatar = *ClipOf(player).Avatar();
    SkinnedMeshRenderer& skin = *avatar.GetPart(0)->bodySkinnedMeshRenderer();
    const Ref<Material> shared = skin.sharedMaterial();
    // The light goes into the renderer's property block, so the shared material stays in use.
    // Angles of zero are stored as the direction (0, 0, -1). The colour is multiplied by the
    // strength, 0.5 * 2 = 1 and 0.25 * 2 = 0.5, and the strength 2 itself takes the fourth place.
    avatar.Material_SetLightData({0, 0, 0}, 2, {0.5f, 0.25f, 0, 1});
    EXPECT_EQ(skin.block()->GetVector("_LightDir"), Vector4(0, 0, -1, 1));
    EXPECT_EQ(skin.block()->GetVector("_LightColor"), Vector4(1, 0.5f, 0, 2));
    EXPECT_EQ(skin.sharedMaterial(), shared) << "no copy is needed";
    // A keyword belongs to a material and not to a block, so this call must give the renderer a
    // copy of its own first.
    avatar.Material_SetMulityColors({1, 0, 0, 1}, {0, 1, 0, 1}, {0, 0, 1, 1});
    EXPECT_TRUE(skin.sharedMaterial()->IsKeywordEnabled("_MULTICOLOR"));
    EXPECT_FALSE(shared->IsKeywordEnabled("_MULTICOLOR")) << "others wear it too";
    avatar.Material_DisableMulityColors();
    EXPECT_FALSE(skin.sharedMaterial()->IsKeywordEnabled("_MULTICOLOR"));
}

TEST_F(DressingTest, TheHeadTurnsTowardsWhoStandsInFrontAndKeepsTheShoulders)
{
    TimelinePlayer& player = Player("[" + Dressing() + "]");
    AddHero(player);
    Use(player);
    // The 200 steps of 0.02 below make 4 seconds, but the clip lasts 3. Hold keeps the timeline at
    // its end instead of stopping it.
    player.wrap = TimelineWrap::Hold;
    player.Play();
    ClipOf(player).AddHeadLock();
    const XStoryAvatarPartNew& body = *ClipOf(player).Avatar()->GetPart(0);
    HeadLookController* look = body.headLookController;
    ASSERT_TRUE(look);
    SceneObject* friendly = SceneObject::Make("Friend");
    // x = 3 and z = 3 put the friend 45 degrees to the side, the turn that the head is checked
    // for.
    friendly->transform()->setPosition({3, 1.8f, 3});
    look->lookTarget = friendly->transform();
    look->setEnabled(true);
    Steps(200, 0.02);
    const Transform& head = *body.GetBone("Bip001 Head");
    EXPECT_NEAR(head.eulerAngles().y, 45, 6);
    // The head turns alone; the collarbone must keep its rotation, or the shoulders would swing
    // along.
    EXPECT_NEAR(Angle(body.GetBone("Bip001 L Clavicle")->rotation(), c_identity), 0, 1);
    friendly->transform()->setPosition({30, 1.8f, 0});
    Steps(200, 0.02);
    // Angles run from 0 to 360, so a head at 358 is just 2 degrees off. The smaller of the two
    // distances counts.
    EXPECT_LT(std::min(head.eulerAngles().y, 360 - head.eulerAngles().y), 5) << "too far away";
}

TEST_F(DressingTest, PartsOfAnOlderCharacterWaitForTheirSkeleton)
{
    // The robe has no skeleton of its own. These names tell which bones of the body's skeleton its
    // skin is bound to, with Hand as bones[1].
    files.push_back(
        {"bones.asset",
         R"({"type": "XAvatarBoneData", "fields": {"m_BoneNames": ["Root", "Hand"], "m_RootBoneName": "Root"}})"});
    files.push_back(
        {"robe.prefab",
         R"({"components": [{"type": "XAvatarSkinned", "fields": {"m_XAvatarBoneData": {"asset": "bones.asset"}}},
        {"type": "SkinnedMeshRenderer", "fields": {"mesh": {"asset": "body.mesh"}, "materials": [{"asset": "cloth.mat"}]}}]})"});
    Offer(files);
    auto* hero = SceneObject::Make("Hero")->AddComponent<XStoryAvatar>();
    // AddPart takes the number, the skeleton, the mesh, the number of the part to attach to and a
    // bone. Robe and weapon both attach to part 1, which does not exist yet, so they load but stay
    // switched off.
    XStoryAvatarPart* robe = hero->AddPart(7, "", "robe.prefab", 1);
    XStoryAvatarPart* weapon = hero->AddPart(3, "", "sword.prefab", 1, "Hand");
    StepUntil([&] { return robe->meshGameObject() && weapon->meshGameObject(); });
    EXPECT_FALSE(robe->meshGameObject()->activeSelf());
    EXPECT_FALSE(weapon->meshGameObject()->activeSelf());
    XStoryAvatarPart* body = hero->AddPart(1, "knight.prefab");
    StepUntil([&] { return body->skeletonGameObject() != nullptr; });
    EXPECT_TRUE(robe->meshGameObject()->activeSelf());
    EXPECT_EQ(robe->skinnedMeshRenderer()->bones[1], body->GetBone("Hand"));
    EXPECT_EQ(weapon->transformMesh()->parent(), body->GetBone("Hand"));
    // A known number gives back the same part. With no asset named, the new attachment to part 5
    // is not taken over and 1 remains.
    EXPECT_EQ(hero->AddPart(3, "", "", 5, "Root"), weapon);
    EXPECT_EQ(weapon->attachPartType(), 1);
    // The weapon hangs from the body's hand and would be destroyed with it, so it must move to the
    // hero first.
    body->Clear();
    EXPECT_EQ(weapon->transformMesh()->parent(), hero->transform());
    Step();

    XStoryAvatarPart* late = hero->AddPart(9, "mage.prefab");
    hero->Clear();
    Steps(20);
    EXPECT_FALSE(late->skeletonGameObject()) << "it came after the end";

    body = hero->AddPart(1, "knight.prefab", "robe.prefab");
    body->optimeizeGameObjects = true;
    Steps(20);
    EXPECT_TRUE(body->meshGameObject()->activeInHierarchy()) << "on its skeleton";
}

TEST_F(DressingTest, AnOlderCharacterAppearsAndChangesWhole)
{
    Offer(files);
    auto* hero = SceneObject::Make("Hero")->AddComponent<XStoryAvatar>();
    // Counts the skinned shapes that are visible, leaving out those on switched-off objects.
    const auto seen = [&]
    {
        int shapes = 0;
        hero->sceneObject()->ForEachInChildren<SkinnedMeshRenderer>(false,
                                                                    [&](SkinnedMeshRenderer&) { ++shapes; });
        return shapes;
    };
    // Holds back the reading of the sword, so that the staff is ready first. Nothing of the hero
    // may be seen until the sword has come too.
    LocalRead::Hold("test/sword");
    hero->AddPart(1, "knight.prefab", "", -1);
    XStoryAvatarPart* staff = hero->AddPart(3, "staff.prefab", "", 1, "Hand");
    XStoryAvatarPart* sword = hero->AddPart(4, "sword.prefab", "", 1, "Hand");
    StepUntil([&] { return staff->skeletonGameObject() != nullptr; });
    Steps(3);
    EXPECT_EQ(seen(), 0);
    LocalRead::LetGo();
    StepUntil([&] { return sword->skeletonGameObject() != nullptr; });
    Step();
    EXPECT_EQ(seen(), 2);

    // What replaces both halves of a part comes with both.
    LocalRead::Hold("test/bow");
    // Part 4 gets a new skeleton and a new mesh together. While the bow is held back the old sword
    // must stay whole, instead of the staff appearing without its other half.
    hero->AddPart(4, "staff.prefab", "bow.prefab");
    Steps(20, 0.1);
    EXPECT_EQ(sword->skeletonGameObject()->name(), "sword(Clone)");
    EXPECT_EQ(seen(), 2);
    LocalRead::LetGo();
    StepUntil([&] { return sword->meshGameObject() != nullptr; });
    EXPECT_EQ(sword->skeletonGameObject()->name(), "staff(Clone)");

    sword->Clear();
    // The same skeleton as before the Clear. It has to be made again and not be taken for one that
    // is still there.
    hero->AddPart(4, "staff.prefab");
    StepUntil([&] { return sword->skeletonGameObject() != nullptr; });
}

TEST_F(DressingTest, DialoguesTakeTurnsAndTheEndIsToldOnce)
{
    // A dialogue is a group called talk with its number. It has a line that lasts as many seconds
    // and two groups, career1 with track a and career2 with track b, of which NextTalk picks one
    // by name.
    const auto talk = [](int number)
    {
        const std::string n = std::to_string(number);
        return R"({"type": "GroupTrack", "fields": {"name": "talk)" + n + R"(", "tracks": [
            {"type": "Track", "fields": {"name": "line)" +
               n + R"(", "clips": [{"duration": )" + n + R"(}]}},
            {"type": "GroupTrack", "fields": {"name": "career1", "tracks": [{"type": "Track", "fields": {"name": "a"}}]}},
            {"type": "GroupTrack", "fields": {"name": "career2", "tracks": [{"type": "Track", "fields": {"name": "b"}}]}}]}})";
    };
    TimelinePlayer& player = Player("[" + Dressing() + "," + talk(1) + "," + talk(2) + "," + talk(3) + "]");
    AddHero(player);
    Use(player);
    auto* control = player.sceneObject()->AddComponent<XStoryAvatarSimpleControl>();
    // Lists the outputs that play, without the dressing track. It also checks that no top-level
    // group is left muted, so the choice of a dialogue must not remain in that flag.
    const auto playing = [&]
    {
        std::string names;
        for (const TimelineOutput& output : player.timeline()->outputs(false))
            if (output.name != "player")
                names += output.name + " ";
        for (const Ref<Track>& track : player.timeline()->tracks)
            EXPECT_FALSE(track->muted && dynamic_cast<const GroupTrack*>(track.get()));
        return names;
    };
    EXPECT_EQ(playing(), "");
    LuaState::Set("control", Ref<XStoryAvatarSimpleControl>(control));
    // Number 13 adds no request, so the list stays at one. request is the first record itself, and
    // its prefab is filled in by the time the callback has run.
    Lua(R"(ends = 0
        control:GetPart(0, "", "b_body_skin.prefab", "", "")
        control:GetPart(13, "sword.prefab")
        request = control.parts[0]
        control:StartChangePart(function() dressed = #control.parts end))");
    StepUntil([&] { return Lua("return dressed") == "1"; });
    EXPECT_EQ(Lua("return request.bodyAssetPrefab.name"), "b_body_skin");
    Lua("control:NextTalk(1, 'career2')");
    EXPECT_EQ(playing(), "line1 b ");
    EXPECT_EQ(player.state(), TimelineState::Playing);
    Step(0.5);
    const double time = player.time();
    Lua("control:NextTalk(1, 'career1')");
    EXPECT_EQ(player.time(), time) << "it is there already";
    Lua("control:NextTalk(2, 'career1')");
    EXPECT_EQ(playing(), "line2 a ");
    EXPECT_EQ(player.time(), 0);
    // The first handler puts another in its place while it is being called. It adds 1 and its
    // successor 10, so ends goes from 1 to 11, and any further call would show as a higher number.
    Lua("control.onPlayableFinish = function() ends = ends + 1; control.onPlayableFinish = function() ends = "
        "ends + 10 end end");
    Step(0.5);
    EXPECT_EQ(Lua("return ends"), "0");
    Lua("control:BreakTalk('')");
    Step();
    EXPECT_EQ(Lua("return ends"), "1");
    Step();
    EXPECT_EQ(Lua("return ends"), "11");
    Steps(3);
    // The dialogue is over already, so breaking it again must not tell the end a second time.
    Lua("control:BreakTalk('')");
    Step();
    EXPECT_EQ(Lua("return ends"), "11");
    DestroyNow(player.sceneObject());
}

// One timeline serves both players, so the chosen dialogue has to be kept for each player.
// Changing one of them must leave the other's line as it was.
TEST_F(DressingTest, EachShowingPlaysItsOwnDialogue)
{
    const auto talk = [](const std::string& n)
    {
        return R"({"type": "GroupTrack", "fields": {"name": "talk)" + n + R"(", "tracks": [
            {"type": "Track", "fields": {"name": "line)" +
               n + R"(", "clips": [{"duration": 1}]}}]}})";
    };
    TimelinePlayer& first = Player("[" + Dressing() + "," + talk("1") + "," + talk("2") + "]");
    AddHero(first);
    Use(first);
    auto* second = SceneObject::Make("Second")->AddComponent<TimelinePlayer>();
    AddHero(*second);
    second->playOnActivation = false;
    second->setTimeline(first.timeline());
    auto* one = first.sceneObject()->AddComponent<XStoryAvatarSimpleControl>();
    one->NextTalk(1, "");
    auto* two = second->sceneObject()->AddComponent<XStoryAvatarSimpleControl>();
    two->NextTalk(2, "");
    const auto playing = [](const TimelinePlayer& player)
    { return player.timeline()->outputs(false).at(1).name; };
    EXPECT_EQ(playing(first), "line1");
    EXPECT_EQ(playing(*second), "line2");
    one->NextTalk(2, "");
    two->NextTalk(1, "");
    EXPECT_EQ(playing(first), "line2");
    EXPECT_EQ(playing(*second), "line1");
    // After all the switching each body still hangs under its own player, so the two have not come
    // to share one.
    for (auto* control : {one, two})
        EXPECT_TRUE(control->GetAvatarPart(0)->transform()->IsChildOf(control->transform()));
}
} // namespace
