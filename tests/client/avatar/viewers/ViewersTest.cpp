/*
 * Drives the viewers from C++ and from Lua: stages and characters are loaded over several frames,
 * shown in an image through a render texture, animated and released. Loading and animation advance
 * as frames are stepped, so the tests wait with Steps or StepUntil before they look at results,
 * and some give orders earlier on purpose to see them kept until the body arrives. Viewers share
 * global lists, a row of places in the world and, in some tests, one image, so releasing one can
 * change what another shows or where it stands.
 */
#include "engine/device/Screen.h"
#include "engine/objects/Layers.h"
#include "engine/ui/RectTransform.h"
#include "tests/client/avatar/viewers/ViewersFixture.h"

using namespace XGUI;
using testing::ElementsAre;

namespace
{
TEST_F(ViewersTest, AStageIsSeenInAnImage)
{
    auto* viewer = XGUIAvatar::Get();
    int finished = 0;
    viewer->onSceneLoadFinish = [&] { ++finished; };
    // Three requests come before any frame is stepped. The last name wins, stage_a must not turn
    // up beside it, and the repeated stage_b must not load or report twice: one child and one
    // report.
    viewer->setSceneAssetName("stage_a.prefab");
    viewer->setSceneAssetName("stage_b.prefab");
    viewer->setSceneAssetName("stage_b.prefab");
    StepUntil([&] { return viewer->isSceneLoadComplete; });
    Steps(5);
    EXPECT_EQ(viewer->SceneGameObject()->name(), "stage_b(Clone)");
    EXPECT_EQ(viewer->sceneRoot()->childCount(), 1);
    EXPECT_EQ(finished, 1);
    // Asking for the stage that is already there reports completion inside the call, without a
    // frame, so a script waiting for the event is not left hanging.
    viewer->setSceneAssetName("stage_b.prefab");
    EXPECT_EQ(finished, 2);

    // The texture is the image's size times this scale: 200 * 2 = 400 wide here, and 100 * 2 = 200
    // after the image has shrunk below.
    viewer->textureScaleBar = 2;
    viewer->setRawImage(image);
    ASSERT_TRUE(viewer->renderTexture());
    EXPECT_EQ(viewer->renderTexture()->width(), 400);
    EXPECT_EQ(viewer->renderTexture()->depth(), 24) << "what is behind must not cover the character";
    // An image alone does not start the camera. It draws after setCameraActive(true).
    EXPECT_FALSE(viewer->uiCamera()->isActiveAndEnabled());
    viewer->setCameraActive(true);
    EXPECT_TRUE(viewer->uiCamera()->isActiveAndEnabled());
    EXPECT_EQ(image->texture(), viewer->renderTexture());
    EXPECT_EQ(image->color().a, 1);
    EXPECT_EQ(XGUIAvatar::ReCalcAvatarNum(), 1);
    const auto resize = [&](Vector2 size)
    {
        RectTransform::Of(image->transform())->setSizeDelta(size);
        Step();
    };
    // A width of zero leaves no texture to draw into, so the camera stops. It starts by itself
    // when the image has a size again, because nobody asked for it to be off.
    resize({0, 100});
    EXPECT_FALSE(viewer->uiCamera()->isActiveAndEnabled()) << "it would fill the screen";
    resize({100, 100});
    EXPECT_TRUE(viewer->uiCamera()->isActiveAndEnabled());
    EXPECT_EQ(viewer->renderTexture()->width(), 200);
    EXPECT_EQ(image->texture(), viewer->renderTexture());
    // Unlike the zero width above, this is an explicit order, and a new usable size must not undo
    // it.
    viewer->setCameraActiveEx(true);
    viewer->setCameraActiveEx(false);
    resize({200, 100});
    EXPECT_FALSE(viewer->uiCamera()->isActiveAndEnabled()) << "a script has switched it off";

    auto* other = Open<XGUIAvatar>();
    // Two viewers stand 53 apart so that their stages do not mix. When the first is released, the
    // second takes over its place at y = 0.
    EXPECT_EQ(other->transform()->position(), Vector3(-5000, 53, 0));
    XGUIAvatar::Release(viewer);
    EXPECT_EQ(other->transform()->position(), Vector3(-5000, 0, 0));
    EXPECT_FALSE(image->texture());

    // A template that fails once may be asked for again.
    for (int i = 0; i < 2; ++i)
    {
        other->setSceneAssetName("stage_unknown.prefab");
        Steps(3);
        // Each round has to log the failure anew, which shows that the second request was really
        // tried and not dropped as a repetition. The stage that was there before stays.
        TakeLog("XGUIAvatarExScene::LoadSceneCoroutine");
    }
    EXPECT_EQ(other->SceneGameObject()->name(), "stage_a(Clone)");
}

// Scripts set everything up in one go, before a single frame, and the checks after the frames show
// that speed, colours and parts found their target although the body came later.
TEST_F(ViewersTest, ScriptsDressAndMoveACharacter)
{
    Lua(R"(
        viewer = native.XGUI.XGUIAvatar.Get()
        viewer.sceneAssetName = 'stage_a.prefab'
        loaded = ''
        viewer.onPartLoadDone = function(part) loaded = loaded .. part .. ' ' end
        info = native.XGUI.XGUIAvatar.AvatarPartInfo()
        info.sklAssetName = 'hero_tpose.prefab'
        info.meshAssetName = 'a_body_skin.prefab'
        info.animatorController = 'moves.overrideController'
        viewer:SetAvatarInfo(info, '')
        info = native.XGUI.XGUIAvatar.AvatarPartInfo()
        info.partType = native.RirUdero.XAvatar.rWeapon
        info.attachBoneName = 'Hand'
        info.sklAssetName = 'sword.prefab'
        viewer:SetAvatarInfo(info)
        viewer:Anim_SetSpeed(0.5, 1)
        viewer:SetMulityColors(0xFFFF0000, 0xFF00FF00, 0xFF0000FF))");
    Steps(20);
    // The handler appends the number of each part as it arrives: 0 for the body, whose partType
    // was left alone, and 4 for the weapon.
    EXPECT_EQ(Lua("return loaded"), "0 4 ");
    EXPECT_EQ(Lua("return viewer:Anim_GetAnimator(0, true).speed"), "0.5") << "told before it had come";
    Lua("viewer:Anim_SetSpeed(1, 1)");
    EXPECT_EQ(Lua("return #viewer.xAvatar:GetPart(0):GetBodyMaterials({})"), "1");
    auto* viewer = static_cast<XGUIAvatar*>(XGUIAvatar::s_XGUIAvatars[0].get());
    // Position (0, 0, 1) and scale 2 are those of the "Avatar" child in the fixture's stage.
    EXPECT_TRUE(NearlyEqual(viewer->avatarTs()->localPosition(), {0, 0, 1})) << "where the scenery wants it";
    EXPECT_EQ(viewer->avatarTs()->localScale(), Vector3(2));
    // What it puts on later stands in the same light.
    Lua("info.partType, info.sklAssetName = 7, 'bow.prefab' viewer:SetAvatarInfo(info)");
    Steps(10);
    // Reads the light direction from the property block of a part's renderer, so a part put on
    // late can be compared with the body.
    const auto light = [&](int part)
    { return viewer->xAvatar()->GetPart(part)->skinnedMeshRenderer()->block()->GetVector("_LightDir"); };
    EXPECT_NE(light(0), Vector4(0));
    EXPECT_EQ(light(7), light(0));
    viewer->setRawImage(image);
    EXPECT_EQ(viewer->AvatarStage::xTouchRotTarget()->target, viewer->xAvatar()->transform())
        << "drags turn it, though the image came last";
    // A position set by a script replaces the one from the scenery, and a NaN after it is ignored,
    // so (3, 0, 0) remains.
    Lua("viewer.uiPosistion = native.Vector3(3, 0, 0)");
    EXPECT_EQ(viewer->avatarTs()->localPosition(), Vector3(3, 0, 0));
    viewer->setUiPosistion({NAN, 0, 0});
    EXPECT_EQ(viewer->avatarTs()->localPosition(), Vector3(3, 0, 0));

    AnimationController* body = viewer->Anim_GetAnimator(0, true);
    ASSERT_TRUE(body);
    // Running sets "move" to 1 and the animator's speed to runAnimationSpeed, and standing brings
    // the speed back to 1.
    Lua("viewer.runAnimationSpeed = 1.5 viewer:Anim_PlayRun(1)");
    EXPECT_EQ(body->Get("move"), 1);
    EXPECT_EQ(body->speed, 1.5f);
    Lua("viewer:Anim_PlayStand(-1)");
    EXPECT_EQ(body->speed, 1);
    // An order given while the viewer is inactive must be remembered and applied once it is active
    // again, since the animator still held the standing speed when it was hidden.
    viewer->sceneObject()->SetActive(false);
    Step();
    Lua("viewer:Anim_PlayRun(1)");
    viewer->sceneObject()->SetActive(true);
    Step();
    EXPECT_EQ(body->Get("move"), 1) << "told while it was hidden";
    EXPECT_EQ(body->speed, 1.5f);
    // The first word is a prefix and the others are steps: the states "bow" and "stand" play the
    // clips role_bow and role_stand. "bow" lasts half a second, so it is on after one frame and
    // "stand" has followed 30 frames later.
    Lua("viewer:Anim_PlayQueue('role|bow|stand', -1)");
    Step();
    EXPECT_EQ(body->GetState().name, "bow");
    Steps(30);
    EXPECT_EQ(body->GetState().name, "stand");
    Lua("info.sklAssetName = 'bwo.prefab' viewer:SetAvatarInfo(info)");
    // A missing asset is logged twice, by the lookup during the call and as a load error some
    // frames later. Both entries are taken from the log here.
    TakeLog("There is no asset \"bwo.prefab\"");
    Steps(2);
    TakeLog("load error");
    Lua("viewer:ClearAvatar()");
    EXPECT_FALSE(viewer->Anim_GetAnimator(0, true));
}

TEST_F(ViewersTest, AViewerThatGoesLeavesNothingBehind)
{
    auto* first = Open<XGUIAvatar>();
    auto* second = Open<XGUIAvatar>();
    // With this delay the image is still no raycast target after the frames below, so the release
    // at the end has something to restore.
    second->DelayRotateSecond = 2;
    second->setRawImage(image);
    second->setCameraActive(true);
    // A weapon that is pinned stays in the picture when the stages move up.
    XGUI::AvatarPartInfo sword;
    sword.partType = RirUdero::XAvatar::rWeapon;
    sword.sklAssetName = "sword.prefab";
    sword.isStaticUI = true;
    second->SetAvatarInfo(Hero(), "");
    second->SetAvatarInfo(sword, "");
    Steps(20);
    const Transform* weapon = second->xAvatar()->GetPart(RirUdero::XAvatar::rWeapon)->transform();
    // The weapon's place is taken relative to the viewer, so it can be compared after the whole
    // viewer has been moved.
    const Vector3 place = second->transform()->InverseTransformPoint(weapon->position());
    const Vector3 before = second->transform()->position();
    XGUIAvatar::Release(first);
    Step();
    // If the viewer had not moved, the comparison after this would prove nothing.
    ASSERT_NE(second->transform()->position(), before);
    EXPECT_TRUE(NearlyEqual(second->transform()->InverseTransformPoint(weapon->position()), place));

    EXPECT_FALSE(image->raycastTarget());
    XGUIAvatar::Release(second);
    EXPECT_TRUE(image->raycastTarget());
    EXPECT_EQ(image->color().a, 0) << "no white box";
}

// Several viewers compete for one image. Giving a viewer the image or switching its camera on
// claims it, other changes do not, and releasing the one shown hands the image to another that is
// still open.
TEST_F(ViewersTest, AnImageShowsTheViewerThatTookItLast)
{
    const auto show = [&]
    {
        auto* viewer = Open<XGUIAvatar>();
        viewer->setRawImage(image);
        viewer->setCameraActive(true);
        Step();
        return viewer;
    };
    auto *first = show(), *second = show();
    // Counts as shown only if the viewer has a texture, the image holds that very texture and the
    // image is opaque. The first condition keeps a viewer without a texture from matching an image
    // without one.
    const auto isShown = [&](const XGUIAvatar& viewer)
    { return viewer.renderTexture() && image->texture() == viewer.renderTexture() && image->color().a == 1; };
    EXPECT_TRUE(isShown(*second));
    // New scenery for the first viewer and a new image size are both occasions to rebuild
    // textures. Neither may let the first viewer take the image from the second.
    first->setSceneAssetName("stage_b.prefab");
    StepUntil([&] { return first->isSceneLoadComplete; });
    image->rectTransform()->setSizeDelta({300, 100});
    Steps(2);
    EXPECT_TRUE(isShown(*second)) << "scenery or size do not bring the first one back";
    // Switching off a viewer that is not shown must not blank the image either.
    first->setCameraActive(false);
    EXPECT_TRUE(isShown(*second));
    first->setCameraActive(true);
    EXPECT_TRUE(isShown(*first)) << "its script does";
    second->setRawImage(image);
    EXPECT_TRUE(isShown(*second));
    // The first viewer is not the one in the image now, so its release leaves the image alone.
    XGUIAvatar::Release(first);
    Step();
    EXPECT_TRUE(isShown(*second));
    auto* third = show();
    EXPECT_TRUE(isShown(*third));
    // The third one had the image, and the second gets it back without being asked. When that goes
    // too, nobody is left and the texture is cleared.
    XGUIAvatar::Release(third);
    EXPECT_TRUE(isShown(*second)) << "it is still open";
    XGUIAvatar::Release(second);
    EXPECT_EQ(image->texture(), nullptr);
}

// A part with isStaticUI takes its place from the bone once and then keeps it relative to the
// character, while a part without it follows the bone.
TEST_F(ViewersTest, APinnedPartStaysWithItsCharacterButNotWithTheBone)
{
    auto* viewer = XGUIAvatar::Get();
    XGUI::AvatarPartInfo sword;
    sword.partType = RirUdero::XAvatar::rWeapon;
    sword.sklAssetName = "sword.prefab";
    sword.attachBoneName = "Hand";
    sword.isStaticUI = true;
    viewer->SetAvatarInfo(Hero(), "");
    viewer->SetAvatarInfo(sword, "");
    // Hidden before it has loaded, so the pinned place must also be right for a weapon that is
    // shown only later.
    viewer->xAvatar()->SetPartVisible(RirUdero::XAvatar::rWeapon, false); // as it is when it arrives
    Steps(20);
    viewer->xAvatar()->SetPartVisible(RirUdero::XAvatar::rWeapon, true);
    const RirUdero::XAvatarPart& body = *viewer->xAvatar()->GetPart(0);
    const auto place = [&]
    {
        Steps(3);
        // Measured in the character's own space, which takes the stage's position and scale of 2
        // out of the result.
        return viewer->avatarTs()->InverseTransformPoint(
            viewer->xAvatar()->GetPart(RirUdero::XAvatar::rWeapon)->transform()->position());
    };
    EXPECT_TRUE(NearlyEqual(place(), {1, 1, 0}));
    // The hand moves from x = 1 to x = 3, and the pinned sword stays at x = 1.
    body.GetBone("Hand")->setLocalPosition({3, 1, 0});
    EXPECT_TRUE(NearlyEqual(place(), {1, 1, 0}));
    viewer->setSceneAssetName("stage_a.prefab");
    StepUntil([&] { return viewer->isSceneLoadComplete; });
    // Makes sure that the stage has moved the character, as otherwise the next check could not
    // fail.
    ASSERT_NE(viewer->avatarTs()->localPosition(), c_zero);
    EXPECT_TRUE(NearlyEqual(place(), {1, 1, 0})) << "the scenery has moved both";

    // Scripts describe the same part again.
    sword.attachBoneName = "Head";
    // Naming another bone for the same part pins it anew, at the head's place (0, 2, 0). Moving
    // the head to y = 4 then changes nothing until isStaticUI is turned off, when the sword goes
    // to (0, 4, 0).
    viewer->SetAvatarInfo(sword, "");
    EXPECT_TRUE(NearlyEqual(place(), {0, 2, 0}));
    body.GetBone("Head")->setLocalPosition({0, 4, 0});
    EXPECT_TRUE(NearlyEqual(place(), {0, 2, 0}));
    sword.isStaticUI = false;
    viewer->SetAvatarInfo(sword, "");
    EXPECT_TRUE(NearlyEqual(place(), {0, 4, 0}));
}

TEST_F(ViewersTest, SeveralCharactersShareAStage)
{
    // Set before the viewer is opened, so that its camera starts from the place for a wide screen.
    Screen::SetActual(1600, 900);
    auto* viewer = Open<XGUIMultiAvatar>();
    viewer->setRawImage(image);
    viewer->setCameraActive(true);
    std::vector<std::pair<int, int>> loaded, played;
    viewer->onAvatarPartLoadDone = [&](int index, int part) { loaded.emplace_back(index, part); };
    viewer->onAnimQueuePlayDone = [&](int index, int step) { played.emplace_back(index, step); };
    // An animation order for an index nobody has must be dropped without making a character.
    // SetPureAvatarInfo is what brings one into being below.
    viewer->SetAvatarAnimInteger(3, 1, 1, -1);
    EXPECT_TRUE(XGUIPureAvatar::s_XGUIPureAvatars.empty()) << "asks for nobody new";
    viewer->SetPureAvatarInfo(Hero(), 3);
    // The character exists by now but its body is still loading, so these values have to wait for
    // the animator and be handed to it on arrival.
    viewer->SetAvatarPlayAnimMixture(3, 3, NameHash::Of("jump"), NameHash::Of("move"), 2);
    viewer->SetPureAvatarInfo(Hero(), 5);
    viewer->SetPureAvatarInfo(Hero(), 7);
    // A body hidden before it arrives must still be loaded, reported and given its animator.
    viewer->GetPureAvatar(7)->xAvatar()->SetPartVisible(0, false);
    Steps(20);
    EXPECT_THAT(loaded, ElementsAre(std::pair(3, 0), std::pair(5, 0), std::pair(7, 0)));
    EXPECT_TRUE(viewer->GetPureAvatar(7)->Anim_GetAnimator(0, true)) << "hidden, not lifeless";
    EXPECT_EQ(viewer->GetPureAvatar(3)->Anim_GetAnimator(0, true)->Get("move"), 2)
        << "what had waited for it";
    viewer->SetAvatarPlayQueue(5, "role|bow");
    Steps(30);
    // The pair holds the character's index and the step: the queue for 5 has the single step
    // "bow", whose end is reported once as step 1.
    EXPECT_THAT(played, ElementsAre(std::pair(5, 1)));
    // The new image size below brings a new texture, and that must not reset the camera's field of
    // view.
    viewer->uiCamera()->fieldOfView = 33;
    RectTransform::Of(image->transform())->setSizeDelta({100, 100});
    Step();
    EXPECT_EQ(viewer->renderTexture()->width(), 100);
    EXPECT_EQ(viewer->uiCamera()->fieldOfView, 33) << "as a script has set it";

    // The camera steps back once for a narrow screen, and not for each report of its size.
    const Vector3 place = viewer->uiCamera()->transform()->localPosition();
    Screen::SetActual(1024, 768);
    Steps(3);
    viewer->UpdateAdaptPos(false);
    // 1024 by 768 has a ratio of 1.33 against 1.78 for 1600 by 900, and the camera goes 2.63 back
    // along z. After three frames and one more explicit call the offset is still 2.63, not a
    // multiple, and the wide screen takes it away entirely.
    EXPECT_NEAR(viewer->uiCamera()->transform()->localPosition().z, place.z - 2.63f, 1e-4);
    Screen::SetActual(1600, 900);
    viewer->UpdateAdaptPos(false);
    EXPECT_NEAR(viewer->uiCamera()->transform()->localPosition().z, place.z, 1e-4);

    XGUIMultiAvatar::Release(viewer);
    EXPECT_TRUE(XGUIPureAvatar::s_XGUIPureAvatars.empty());
    auto* again = XGUIMultiAvatar::Get();
    // GetPureAvatar makes the character if the index is new, and gives it that index.
    EXPECT_EQ(again->GetPureAvatar(9)->m_index, 9);
}

TEST_F(ViewersTest, ACharacterStandsAmongTheWidgets)
{
    // The component is added and given its order before Get is called. Get has to find this one
    // and not add another, or the 5 would be missing from the sorting orders checked below.
    image->sceneObject()->AddComponent<XGUINodeAvatar>()->sortingOrder = 5;
    auto* node = XGUINodeAvatar::Get(image->sceneObject());
    ASSERT_EQ(XGUINodeAvatar::Get(image->sceneObject()), node);
    int bodies = 0;
    node->onBodyLoadDone = [&] { ++bodies; };
    node->setUiBoneName("Head");
    node->SetAvatarInfo(Hero(), "");
    // Sent before any frame has been stepped, so it must be kept until the body has its animator.
    node->Anim_SetFloat(NameHash::Of("move"), 2, 0);
    Steps(20);
    EXPECT_GE(bodies, 1);
    const SkinnedMeshRenderer* skin = node->xAvatar()->GetPart(0)->skinnedMeshRenderer();
    EXPECT_EQ(skin->sortingOrder, node->canvas()->sortingOrder() + 5);
    EXPECT_GT(skin->sharedMaterial()->renderQueue(), 3000);
    EXPECT_EQ(node->xAvatar()->transform()->localPosition(), Vector3(0, 2, 0)) << "as the bone";
    EXPECT_FALSE(node->Anim_IsAnimationClipExist(0, "role_bow"));
    EXPECT_EQ(node->Anim_GetAnimator(0, true)->Get("move"), 2) << "told before it had come";
    node->setEffectPrefab("sword.prefab");
    StepUntil([&] { return node->effectLoader()->loadGameObject(); });
    const auto* effect = node->effectLoader()->loadGameObject()->GetComponent<Renderer>();
    // The body and the effect must agree in order and layer, or one of them would be drawn over
    // the wrong widgets.
    for (const Renderer* shown : {static_cast<const Renderer*>(skin), effect})
    {
        EXPECT_EQ(shown->sortingOrder, node->canvas()->sortingOrder() + 5) << shown->name();
        EXPECT_EQ(shown->sceneObject()->layer(), Layers::Find("UIModel")) << shown->name();
    }
    // A body that does not move, after one that did.
    int parts = 0;
    node->onPartLoadDone = [&](std::int32_t) { ++parts; };
    XGUI::AvatarPartInfo still = Hero();
    still.sklAssetName = "rider_tpose.prefab";
    still.animatorController.clear();
    // The body's animation is cleared as well as the controller in the new info, so that nothing
    // remains to give the rider an animator.
    node->xAvatar()->GetPart(0)->setAnimationAssetName("");
    node->SetAvatarInfo(still, "");
    // Waits for the name of the new body, because the old one with its animator may stay until the
    // other has loaded.
    StepUntil([&] { return node->xAvatar()->GetPart(0)->curAssetName() == "rider_tpose.prefab"; });
    Steps(5);
    EXPECT_GE(parts, 1);
    EXPECT_FALSE(node->Anim_GetAnimator(0, true));

    node->ClearAvatar();
    // Getting the node again after it was cleared must leave it with one child and not set up a
    // second.
    XGUINodeAvatar::Get(image->sceneObject());
    EXPECT_EQ(node->transform()->childCount(), 1);
}

TEST_F(ViewersTest, AQueueAskedForWithTheBodyIsPlayed)
{
    // Asked for before the body has come, and when scripts hear that it has.
    for (const bool isEarly : {true, false})
    {
        SCOPED_TRACE(isEarly);
        auto* viewer = XGUIAvatar::Get();
        auto* several = XGUIMultiAvatar::Get();
        auto* node = Add<RawImage>("node", {100, 100}).sceneObject()->AddComponent<XGUINodeAvatar>();
        XGUINodeAvatar::Get(node->sceneObject());
        std::vector<int> steps;
        several->onAnimQueuePlayDone = [&](int, int step) { steps.push_back(step); };
        // Steps of the node are multiplied by 10 to tell the two reporters apart in one list: a
        // queue with one step gives 1 from the stage of several and 10 from the node.
        node->onAnimQueuePlayDone = [&](int step) { steps.push_back(10 * step); };
        const auto play = [&]
        {
            viewer->Anim_PlayQueue("role|bow", -1);
            several->SetAvatarPlayQueue(1, "role|bow");
            node->Anim_PlayQueue("role|bow");
        };
        if (!isEarly)
        {
            // The handlers are in place before the parts are asked for, and each starts the queue
            // from inside the report that a part has come.
            viewer->onPartLoadDone = [&](int) { viewer->Anim_PlayQueue("role|bow", -1); };
            several->onAvatarPartLoadDone = [&](int, int) { several->SetAvatarPlayQueue(1, "role|bow"); };
            node->onPartLoadDone = [&](int) { node->Anim_PlayQueue("role|bow"); };
        }
        viewer->SetAvatarInfo(Hero(), "");
        several->SetPureAvatarInfo(Hero(), 1);
        node->SetAvatarInfo(Hero(), "");
        // The parts have been asked for but no frame has run, so the queues must wait for the
        // bodies.
        if (isEarly)
            play();
        Steps(15);
        EXPECT_EQ(viewer->Anim_GetAnimator(0, true)->GetState().name, "bow");
        EXPECT_EQ(several->GetPureAvatar(1)->Anim_GetAnimator(0, true)->GetState().name, "bow");
        EXPECT_EQ(node->Anim_GetAnimator(0, true)->GetState().name, "bow");
        Steps(40);
        // Exactly one report from each: a queue started twice, or lost while the body was loading,
        // would change the list.
        EXPECT_THAT(steps, testing::UnorderedElementsAre(1, 10));
        // Everything is released within the round, since the handlers hold references to locals
        // such as steps, which end with it.
        XGUIAvatar::Release(viewer);
        XGUIMultiAvatar::Release(several);
        DestroyNow(node->sceneObject());
    }
}

TEST_F(ViewersTest, ScriptsMayCloseAViewerWhenItTellsThemSomething)
{
    const char* c_events[] = {"onSceneLoadFinish", "onPartLoadDone", "onPosChange"};
    for (const char* event : c_events)
    {
        // The event's name goes through a Lua global, so one script serves all three events.
        LuaState::Set("event", std::string(event));
        Lua(R"(
            local viewer = native.XGUI.XGUIAvatar.Get()
            viewer[event] = function() native.XGUI.XGUIAvatar.Release(viewer) viewer[event] = nil end
            viewer.sceneAssetName = 'stage_a.prefab'
            local info = native.XGUI.XGUIAvatar.AvatarPartInfo()
            info.sklAssetName = 'hero_tpose.prefab'
            info.meshAssetName = 'a_body_skin.prefab'
            viewer:SetAvatarInfo(info))");
        Steps(20);
        // The handler releases its viewer and then clears the very field it was called from, so
        // the viewer has to survive both until the call returns. An empty list shows that the
        // event came and the release was carried out.
        EXPECT_TRUE(XGUIAvatar::s_XGUIAvatars.empty()) << event;
    }
}
} // namespace
