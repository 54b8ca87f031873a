/*
 * Checks what effects, qualities and visibility leave on materials, property blocks and models.
 * Most tests load and dress a hero, start an effect, step past a known moment and read the
 * renderers; others start effects first and dress afterwards, to see that late models take them
 * over. Effects end by time, so the step counts are chosen to fall just before or after an end.
 * Several effects and the quality act on the same materials, which is why many tests change one
 * while another is still on.
 */
#include "client/avatar/looks/XAvatarPartMaterialAnimation.h"
#include "client/core/EngineExtension.h"
#include "engine/io/LocalRead.h"
#include "engine/objects/Layers.h"
#include "engine/rendering/renderers/DetailGroup.h"
#include "tests/client/avatar/AvatarFixture.h"

using testing::ElementsAre;

namespace
{
class LooksTest : public AvatarTest
{
protected:
    // Load makes the avatar that DressHero needs, and the shaders come before any effect is put
    // on.
    void Open()
    {
        Load();
        LoadShaders();
        DressHero();
    }
    // The skin must be worn already, as the renderer is dereferenced at once.
    SkinnedMeshRenderer& Shown(Skin skin) { return *Body().partTypeToSkinnedMeshRenderer(skin); }
    std::string MaterialOf(Skin skin) { return Shown(skin).sharedMaterial()->name(); }
    // 3000 is the queue of transparent things, so this tells whether a skin is drawn as
    // see-through at the moment.
    bool IsBlended(Skin skin) { return Shown(skin).material()->renderQueue() == 3000; }
};

TEST_F(LooksTest, AFadeEndsHiddenAndComesBackSolid)
{
    Open();
    // To 0 within 1 s, after a delay of 0.5 s, for all parts (-1). The skins are blended at once,
    // though the delay has yet to run.
    avatar->Material_SetFade(0, 1, 0.5f, -1, false, false);
    EXPECT_TRUE(IsBlended(Skin::Body) && IsBlended(Skin::Face));
    // x and y are the begin and end of the fade, so they differ by its length of 1; z is the value
    // it goes to and w the one it comes from.
    const Vector4 fade = Shown(Skin::Hair).block()->GetVector("_FadeParameter");
    EXPECT_NEAR(fade.y - fade.x, 1, 1e-4);
    EXPECT_EQ(Vector2(fade.z, fade.w), Vector2(0, 1));
    // The fade is over at 1.5 s: after 1.4 s the body still counts as visible, after 1.7 s it is
    // hidden and its queue is put back.
    Steps(14, 0.1);
    EXPECT_TRUE(Body().visible);
    Steps(3, 0.1);
    EXPECT_FALSE(Body().visible || Weapon().visible);
    EXPECT_FALSE(IsBlended(Skin::Body));

    // The body is switched on as soon as it begins to come back, not at the end, or the fade could
    // not be seen.
    avatar->Material_SetFade(1, 0.2f, 0, 0, false, false);
    EXPECT_TRUE(Body().transform()->sceneObject()->activeInHierarchy());
    EXPECT_FALSE(Weapon().visible) << "only the body was asked for";
    // A skin that arrives in the middle fades along, and is as solid as the rest afterwards.
    Body().SetSkinName(Skin::Body, "b_body_skin.prefab");
    Dress();
    EXPECT_TRUE(IsBlended(Skin::Body));
    // Equal vectors mean that the new skin took over the running fade with its times, and did not
    // start one of its own.
    EXPECT_EQ(Shown(Skin::Body).block()->GetVector("_FadeParameter"),
              Shown(Skin::Face).block()->GetVector("_FadeParameter"));
    Steps(4, 0.1);
    EXPECT_FALSE(IsBlended(Skin::Body) || IsBlended(Skin::Face));

    // With the last argument set the skins stay blended after the fade has ended, even when the
    // object is switched off and on. Only a fade back to 1 ends it.
    avatar->Material_SetFade(0.5f, 0.1f, 0, 0, false, true); // like a ghost
    Steps(3, 0.1);
    EXPECT_TRUE(IsBlended(Skin::Body));
    avatar->sceneObject()->SetActive(false);
    avatar->sceneObject()->SetActive(true);
    EXPECT_TRUE(IsBlended(Skin::Body));
    avatar->Material_SetFade(1, 0, 0, 0, false, true);
    Steps(3, 0.1);
    EXPECT_FALSE(IsBlended(Skin::Body));

    avatar->SetPartVisible(4, true);
    const std::string sword = Weapon().assetName();
    // With the fifth argument set the part gives up its asset when the fade is over. A new name
    // given meanwhile is kept, and the model changes only after the old one has gone.
    avatar->Material_SetFade(0, 0.1f, 0, 4, true, false);
    Weapon().setAssetName("hero_tpose.prefab");
    // The old renderer is held by itself, since the part may have moved on to its new model by the
    // time it is looked at.
    const Ref<SkinnedMeshRenderer> old = Weapon().skinnedMeshRenderer();
    // At most 100 steps of 0.05 s, so a change that never comes fails the check below instead of
    // hanging the test.
    for (int i = 0; i < 100 && Weapon().curAssetName() == sword; ++i)
    {
        EXPECT_EQ(old->material()->renderQueue(), 3000) << "unseen until the next one is there";
        Step(0.05);
    }
    EXPECT_EQ(Weapon().curAssetName(), "hero_tpose.prefab") << "ordered while the old one faded";
    Weapon().setAssetName(sword);
    Steps(3, 0.1);

    avatar->Material_SetFade(0, 0.1f, 0, 4, true, false);
    Steps(3, 0.1);
    EXPECT_EQ(Weapon().assetName(), "") << "gone for good";
}

// Naming the weapon that is fading away for good calls the removal off, while a fade that is not
// meant to remove it goes on.
TEST_F(LooksTest, AWeaponThatIsDrawnAgainWhileItFadesStays)
{
    Open();
    const std::string sword = Weapon().assetName();
    const Ref<Transform> model = Weapon().transform();
    const auto isBlended = [&] { return Weapon().skinnedMeshRenderer()->material()->renderQueue() == 3000; };
    for (const char* first : {"sword.prefab", "bow.prefab"}) // the hand may reach for another one before
    {
        avatar->Material_SetFade(0, 0.5f, 0, XAvatar::rWeapon, true, false);
        Steps(2, 0.1);
        Weapon().setAssetName(first);
        Weapon().setAssetName(sword);
        EXPECT_FALSE(isBlended()) << first;
        // 0.8 s is longer than the fade of 0.5 s, so a removal that was still running would have
        // taken the model by now.
        Steps(8, 0.1);
        ASSERT_EQ(Weapon().transform(), model) << first;
        // A zero vector means that no fade is set.
        EXPECT_EQ(Weapon().skinnedMeshRenderer()->block()->GetVector("_FadeParameter"), Vector4(0)) << first;
    }

    // Other fades go on, whoever says once more what it is to wear.
    for (const float value : {1.0f, 0.5f, 0.0f})
    {
        avatar->Material_SetFade(value, 0.5f, 0, XAvatar::rWeapon, false, false);
        // Four steps make 0.4 s of a fade of 0.5 s, and the same name is given before each. The
        // next four steps take it past its end, where only the value 0 leaves the weapon hidden.
        for (int i = 0; i < 4; ++i, Step(0.1))
            Weapon().setAssetName(sword);
        EXPECT_TRUE(isBlended()) << value;
        Steps(4, 0.1);
        EXPECT_EQ(Weapon().visible, value > 0) << value;
    }

    // It may also be asked for once more before it has come.
    LocalRead::Hold("test/");
    // Reading is held back, so the bow stays on its way while the fade with removal runs for 0.5
    // s. The second request has to outlive it, and the bow arrives after LetGo.
    Weapon().SetVisible(true);
    Weapon().setAssetName("bow.prefab");
    avatar->Material_SetFade(0, 0.1f, 0, XAvatar::rWeapon, true, false);
    Weapon().setAssetName("bow.prefab");
    Steps(5, 0.1);
    LocalRead::LetGo();
    Dress();
    EXPECT_EQ(Weapon().curAssetName(), "bow.prefab");
}

// There is no body skin whose state the hair could follow, so its own queue and its very own
// material must come back after a fade and after being invisible.
TEST_F(LooksTest, HairWithoutABodySkinIsSolidAfterEachEffect)
{
    Load();
    LoadShaders();
    Body().setAssetName("hero_tpose.prefab");
    Body().SetSkinName(Skin::Hair, "a_hair_skin.prefab");
    Dress();
    const Ref<Material> own = Shown(Skin::Hair).material();
    const int queue = own->renderQueue();
    avatar->Material_SetFade(1, 0.1f, 0, -1, false, false);
    Steps(3, 0.1);
    EXPECT_EQ(own->renderQueue(), queue);
    avatar->Material_SetInvisible(true);
    avatar->Material_SetInvisible(false);
    EXPECT_EQ(Shown(Skin::Hair).material(), own);
}

TEST_F(LooksTest, ModelsThatArriveOnAGhostAreAsTransparent)
{
    Load();
    LoadShaders();
    // The avatar has no parts yet, so the value has to be kept on it and handed to each model that
    // arrives.
    avatar->Material_SetFade(0.5f, 0, 0, -1, false, true); // nothing of it has been loaded yet
    DressHero();
    EXPECT_TRUE(IsBlended(Skin::Face));
    EXPECT_EQ(Shown(Skin::Face).block()->GetVector("_FadeParameter").z, 0.5f);
    // Puts on a weapon, waits for it and tells its queue. Each call needs another name, so that a
    // model really arrives.
    const auto queueOf = [this](const char* weapon)
    {
        Weapon().setAssetName(weapon);
        Dress();
        return Weapon().skinnedMeshRenderer()->material()->renderQueue();
    };
    EXPECT_EQ(queueOf("bow.prefab"), 3000);
    // Back at 1 the avatar is no ghost any more, and later models keep their solid queue.
    avatar->Material_SetFade(1, 0, 0, -1, false, true);
    EXPECT_LT(queueOf("staff.prefab"), 3000);
}

TEST_F(LooksTest, WhoWasGoneIsWholeWhenHeShowsAgain)
{
    Open();
    avatar->Material_SetFade(0, 0.1f, 0, -1, false, false);
    Steps(3, 0.1);
    avatar->SetPartVisible(-1, true);
    // Being shown also wipes what the finished fade left in the block.
    EXPECT_EQ(Shown(Skin::Body).block()->GetVector("_FadeParameter"), Vector4(0)) << "or it has no shadow";

    avatar->Material_SetFade(0, 0.2f, 0, -1, false, false);
    Step(0.1);
    // The fade is halfway, at 0.1 of 0.2 s. Showing him must end it, or it would hide him again
    // within the 0.3 s that follow.
    avatar->SetPartVisible(-1, true); // somebody wants to see him after all
    EXPECT_FALSE(IsBlended(Skin::Body));
    Steps(3, 0.1);
    EXPECT_TRUE(Body().visible);

    avatar->Material_SetDissolve(1, 0.1f, 0);
    Steps(3, 0.1);
    EXPECT_FALSE(Body().visible);
    // The end value decides: 1 leaves him hidden, while 0 brings him back.
    avatar->Material_SetDissolve(0, 0.1f, 0); // until nothing of it is dissolved
    Steps(3, 0.1);
    EXPECT_TRUE(Body().visible);
}

// Colours and quality are changed while the effect is on, and have to be found on the skin's
// materials afterwards. The first pass switches them on while he is invisible, the second switches
// them off while he dissolves, so each pass begins with what the other left.
TEST_F(LooksTest, WhatChangesUnderAnEffectShowsAfterIt)
{
    Open();
    for (const bool isDissolving : {false, true})
    {
        if (isDissolving)
        {
            avatar->Material_SetDissolve(-1, 0.1f, 0);
            EXPECT_TRUE(Shown(Skin::Body).material()->IsKeywordEnabled("_MULTICOLOR"))
                << "in its own colours";
        }
        else
            avatar->Material_SetInvisible(true);
        avatar->setMaterialQuality(isDissolving ? XAvatar::MaterialQuality::Normal
                                                : XAvatar::MaterialQuality::Low);
        if (isDissolving)
            avatar->Material_ClearMulityColors();
        else
            avatar->Material_SetMulityColors(c_white, c_white, c_white);
        // This ends the effect of the first pass; in the second the dissolving runs out in the 0.3
        // s below.
        avatar->Material_SetInvisible(false);
        Steps(3, 0.1);
        EXPECT_EQ(Shown(Skin::Body).material()->IsKeywordEnabled("_MULTICOLOR"), !isDissolving);
        EXPECT_EQ(Shown(Skin::Face).material()->IsKeywordEnabled("_QUALITY_LOW"), !isDissolving);
    }
}

TEST_F(LooksTest, OneEffectPutsBackWhatTheLastChanged)
{
    Open();
    const std::string cloth = MaterialOf(Skin::Body);
    // The name is only compared at its start here, as more may follow it. The invisible material
    // is compared whole.
    avatar->Material_SetDissolve(1, 2, 0);
    EXPECT_TRUE(MaterialOf(Skin::Body).starts_with("DissolveEffect"));
    avatar->Material_SetInvisible(true);
    EXPECT_EQ(MaterialOf(Skin::Body), "InvisibleEffect");
    EXPECT_EQ(MaterialOf(Skin::Face), "InvisibleEffect");
    // Whoever changes clothes while he cannot be seen stays unseen.
    Body().SetSkinName(Skin::Hair, "b_hair_skin.prefab");
    Dress();
    EXPECT_EQ(MaterialOf(Skin::Hair), "InvisibleEffect");
    avatar->Material_SetInvisible(false);
    // The cloth comes back, not the dissolving material that was on when he became invisible.
    EXPECT_EQ(MaterialOf(Skin::Body), cloth);
    EXPECT_TRUE(MaterialOf(Skin::Hair).starts_with("cloth"));

    avatar->Material_SetFrozen(0, 2, 1, true);
    EXPECT_EQ(Shown(Skin::Face).material()->GetFloat("_Frozen"), 1);
    EXPECT_GT(Shown(Skin::Face).block()->GetFloat("_Frezz"), 0);
    avatar->Material_SetDissolve(1, 0.1f, 0);
    Steps(3, 0.1);
    EXPECT_FALSE(Body().visible);
    // With -1 the dissolving runs backwards: he is visible from its first moment and stays so. The
    // ice from before is still on him afterwards.
    avatar->Material_SetDissolve(-1, 0.1f, 0);
    EXPECT_TRUE(Body().visible) << "it forms again before everybody's eyes";
    Steps(3, 0.1);
    EXPECT_TRUE(Body().visible);
    EXPECT_EQ(Shown(Skin::Face).material()->GetFloat("_Frozen"), 1);

    // A pooled model takes nothing of it along.
    avatar->Material_SetSaturation(0, -1);
    // The renderer is held on its own, because the body lets go of it with the skeleton. Without a
    // block, nothing of the saturation reaches whoever gets the model next.
    const Ref<SkinnedMeshRenderer> face = &Shown(Skin::Face);
    Body().setAssetName("");
    EXPECT_FALSE(face->block());
}

TEST_F(LooksTest, WhoCannotBeSeenStaysUnseenWhateverElseChanges)
{
    Open();
    avatar->Material_SetShining(true, c_white, 2, c_white, 1);
    avatar->Material_SetInvisible(true);
    avatar->Material_SetFrozen(0, 2, 1, true);
    Body().SetSkinName(Skin::Body, "b_body_skin.prefab");
    Weapon().setAssetName("bow.prefab");
    Dress();
    // The materials of the cloth are off at this time, so shining is only noted. It shows once he
    // is visible again: no shining, but frozen.
    avatar->Material_SetShining(false, c_white, 2, c_white, 1);
    EXPECT_EQ(MaterialOf(Skin::Body), "InvisibleEffect");
    EXPECT_EQ(Weapon().skinnedMeshRenderer()->sharedMaterial()->name(), "InvisibleEffect");
    avatar->Material_SetInvisible(false);
    EXPECT_EQ(Shown(Skin::Body).material()->GetFloat("_Shining"), 0);
    EXPECT_EQ(Shown(Skin::Body).material()->GetFloat("_Frozen"), 1);
}

// Shining and ice belong to the avatar and pass on to a new skin; a dye belongs to the skin it was
// put on and goes with it.
TEST_F(LooksTest, WhoShinesOrIsFrozenStaysSoInNewClothes)
{
    Open();
    avatar->Material_SetShining(true, c_white, 2, c_white, 1);
    avatar->Material_SetFrozen(0, 2, 1, true);
    avatar->Material_SetMulityColors(c_white, c_white, c_white);
    Body().SetSkinName(Skin::Body, "b_body_skin.prefab");
    Dress();
    EXPECT_EQ(Shown(Skin::Body).material()->GetFloat("_Shining"), 1);
    EXPECT_EQ(Shown(Skin::Body).material()->GetFloat("_ShiningStrength"), 2);
    // The 2 is the second argument of Material_SetFrozen, found again in the block of the new
    // skin.
    EXPECT_EQ(Shown(Skin::Body).block()->GetVector("_FrozenParameter").z, 2);
    EXPECT_EQ(Shown(Skin::Body).block()->GetFloat("_MultiColorEnabled"), 0) << "a dye is the old skin's";
    avatar->Material_SetDissolve(-1, 2, 0);
    // Switched off in the middle of its 2 s, an appearance counts as finished: he comes back in
    // his own cloth and not half dissolved.
    avatar->sceneObject()->SetActive(false);
    avatar->sceneObject()->SetActive(true);
    EXPECT_FALSE(MaterialOf(Skin::Body).starts_with("DissolveEffect")) << "it was about to appear";
}

TEST_F(LooksTest, ABodyWearsWhatItWasGivenBeforeAndAHiddenPartFadesAsWell)
{
    Load();
    LoadShaders();
    // No body is there yet. Unlike at a change of clothes, the first skin takes the dye as well as
    // the ice.
    avatar->Material_SetMulityColors(c_white, c_white, c_white);
    avatar->Material_SetFrozen(0, 2, 1, true);
    DressHero();
    EXPECT_EQ(Shown(Skin::Body).block()->GetFloat("_MultiColorEnabled"), 1);
    EXPECT_EQ(Shown(Skin::Body).material()->GetFloat("_Frozen"), 1);
    avatar->Material_SetFrozen(0, 2, 1, false);
    EXPECT_EQ(Shown(Skin::Body).material()->GetFloat("_Frozen"), 0);

    Weapon().SetVisible(false);
    // The weapon is hidden, yet the fade has to run to its end and take the model away.
    avatar->Material_SetFade(0, 0.1f, 0, XAvatar::rWeapon, true, false);
    Steps(3, 0.1);
    EXPECT_FALSE(Weapon().transform());
    avatar->Material_SetFade(0, 0.1f, 0, XAvatar::rWeapon, true, false); // there is none
    // A part without a model must not keep a fade, or the next model would start with it.
    EXPECT_EQ(Weapon().PartTypeToMaterialPropertyBlock(Skin::Body)->GetVector("_FadeParameter"), Vector4(0));
}

TEST_F(LooksTest, QualityPicksVariantsThatExist)
{
    files.push_back({"a_body_skin_low.prefab", SkinOf(R"({"name": "Root"})")});
    files.push_back({"sword_high.prefab", R"({"name": "x"})"});
    Open();
    // The variant's name has _low before the extension. The body has such a file and takes it; the
    // face has none and keeps its normal skin.
    avatar->setSkinQuality(XAvatar::SkinQuality::Low);
    Dress();
    EXPECT_EQ(Body().skinPartInofs[Skin::Body]->curAssetName, "a_body_skin_low.prefab");
    EXPECT_EQ(Body().skinPartInofs[Skin::Face]->curAssetName, "a_face_skin.prefab");
    // With no high variant the body keeps what it wears, here the low one; only the normal quality
    // leads back to the plain name.
    avatar->setSkinQuality(XAvatar::SkinQuality::High);
    Dress();
    EXPECT_EQ(Body().skinPartInofs[Skin::Body]->curAssetName, "a_body_skin_low.prefab")
        << "there is no high one";
    avatar->setSkinQuality(XAvatar::SkinQuality::Normal);
    Dress();
    EXPECT_EQ(Body().skinPartInofs[Skin::Body]->curAssetName, "a_body_skin.prefab");

    avatar->setLodGroupFactor(0.2f);
    const auto* group = Body().transform()->GetComponent<DetailGroup>();
    // The threshold is a tenth of the factor: 0.2 gives 0.02. A negative factor switches the group
    // off but leaves it in place.
    EXPECT_FLOAT_EQ(group->threshold, 0.02f);
    // Body, hair and face; the sword is not among them.
    EXPECT_EQ(group->renderers.size(), 3u);
    avatar->setLodGroupFactor(-1);
    EXPECT_FALSE(group->enabled());

    avatar->setMaterialQuality(XAvatar::MaterialQuality::Low);
    EXPECT_TRUE(Shown(Skin::Face).material()->IsKeywordEnabled("_QUALITY_LOW"));
    EXPECT_FALSE(Shown(Skin::Face).material()->IsKeywordEnabled("_QUALITY_HIGH"));
}

TEST_F(LooksTest, HairAndFurThatComeLaterAreDrawnAsPlainlyAsAsked)
{
    const std::string full = "X_Shader/C_Charactar/Hair/CharactarNewHair",
                      plain = "X_Shader/C_Charactar/Hair/CharactarLowHair";
    files.push_back({"hair.shader", R"({"shaderName": ")" + full + R"("})"});
    files.push_back({"low_hair.shader", R"({"shaderName": ")" + plain + R"("})"});
    files.push_back({"hair.mat", R"({"shader": {"asset": "hair.shader"}})"});
    for (const char* name : {"long_hair_skin.prefab", "short_hair_skin.prefab"})
    {
        std::string skin = SkinOf(R"({"name": "Root"}, {"name": "Hand"})");
        // The 9 is the length of cloth.mat, which occurs once in the text of a skin.
        skin.replace(skin.find("cloth.mat"), 9, "hair.mat");
        files.push_back({name, skin});
    }
    Load();
    LoadShaders();
    // Set before any hair is there, so each hair that arrives has to be given the plain shader by
    // itself. Two skins in turn show that it is not done just once.
    avatar->setHairMaterialQuality(XAvatar::MaterialQuality::Low);
    DressHero();
    for (const char* name : {"long_hair_skin.prefab", "short_hair_skin.prefab"})
    {
        Body().SetSkinName(Skin::Hair, name);
        Dress();
        EXPECT_EQ(Shown(Skin::Hair).material()->shader()->name(), plain) << name;
    }
    avatar->setHairMaterialQuality(XAvatar::MaterialQuality::Normal);
    EXPECT_EQ(Shown(Skin::Hair).material()->shader()->name(), full);
}

TEST_F(LooksTest, AdornmentsHideWhenThereIsTooMuchToDraw)
{
    Open();
    avatar->AddPart(XAvatar::cloakType)->setAssetName("bow.prefab");
    avatar->AddPart(XAvatar::wingsType)->setAssetName("staff.prefab");
    Dress();
    avatar->SetSkinDecorateQuality(XAvatar::DecorateQuality::Invalid, 1);
    // Time for the wings to go; coming back needs none, as they are visible right after the
    // quality is normal again.
    Steps(8, 0.1);
    EXPECT_TRUE(avatar->GetPart(XAvatar::cloakType)->visible) << "may not hide in this group";
    EXPECT_FALSE(avatar->GetPart(XAvatar::wingsType)->visible);
    avatar->SetSkinDecorateQuality(XAvatar::DecorateQuality::Normal, 1);
    EXPECT_TRUE(avatar->GetPart(XAvatar::wingsType)->visible);
    // Neither 3 nor -1 is a group, and neither is the 7 below. Setting only logs a line, and
    // getting logs one and answers Normal, so three lines are taken from the log at the end.
    avatar->SetSkinDecorateQuality(XAvatar::DecorateQuality::Normal, 3);
    avatar->SetSkinDecorateQuality(XAvatar::DecorateQuality::Normal, -1);
    EXPECT_EQ(avatar->GetSkinDecorateQuality(7), XAvatar::DecorateQuality::Normal);
    for (const char* text : {"尝试设置", "尝试设置", "尝试获取"})
        TakeLog(text);
}

TEST_F(LooksTest, AnAdornmentThatWasHiddenFarAwayComesBackWithEachModel)
{
    using Quality = XAvatar::DecorateQuality;
    Open();
    XAvatarPart& wings = *avatar->AddPart(XAvatar::wingsType);
    wings.setAssetName("staff.prefab");
    Dress();
    // Lets the quality hide the wings and waits 0.8 s for it. The assertion leaves only this
    // lambda.
    const auto goAway = [&]
    {
        avatar->SetSkinDecorateQuality(Quality::Invalid, 1);
        Steps(8, 0.1);
        ASSERT_FALSE(wings.visible);
    };
    // Asks the object in the scene and not the flag, because a newly loaded model could be active
    // while its part counts as hidden.
    const auto isShown = [&] { return wings.transform()->sceneObject()->activeInHierarchy(); };
    for (const bool isChanged : {true, false})
    {
        goAway();
        // In both cases a new model arrives while the quality still hides the wings: it must come
        // hidden, and show as soon as the quality allows it.
        if (isChanged) // there, others put on other wings; else the models were given back
            wings.setAssetName("bow.prefab");
        else
            avatar->FakeClear();
        Dress();
        EXPECT_FALSE(isShown());
        avatar->SetSkinDecorateQuality(Quality::Normal, 1);
        EXPECT_TRUE(isShown()) << isChanged;
        Steps(8, 0.1);
    }

    // What scripts hide or let fade is none of the quality's business.
    avatar->Material_SetFade(0, 1, 0, -1, false, false);
    // The fade of 1 s is at 0.3 s when the quality speaks up. After 1.2 s more everything is
    // hidden, so the quality has not stopped it.
    Steps(3, 0.1);
    avatar->SetSkinDecorateQuality(Quality::Normal, 1);
    avatar->Quality_OnDecorateQualityChange(1, XAvatar::bodyType);
    Steps(12, 0.1);
    EXPECT_FALSE(Body().visible);
    EXPECT_FALSE(wings.visible);
    avatar->SetSkinDecorateQuality(Quality::Invalid, 1);
    avatar->SetSkinDecorateQuality(Quality::Normal, 1);
    // The quality may bring back only what it has hidden itself; these wings faded because of a
    // script.
    EXPECT_FALSE(wings.visible);
    avatar->SetPartVisible(-1, true);
    goAway();
    // Now both have hidden the wings, and it takes both to show them: the quality first, then the
    // script.
    avatar->SetPartVisible(-1, false);
    avatar->SetSkinDecorateQuality(Quality::Normal, 1);
    EXPECT_FALSE(wings.visible) << "nobody wears them";
    avatar->SetPartVisible(-1, true);
    EXPECT_TRUE(wings.visible);
}

TEST_F(LooksTest, WhatArrivesIsAsHiddenAsItsOwner)
{
    Open();
    avatar->Material_SetInvisible(true);
    Weapon().setAssetName("bow.prefab");
    avatar->AddPart(XAvatar::wingsType)->setAssetName("staff.prefab");
    Dress();
    const auto materialOf = [&](XAvatarPart& part)
    { return part.skinnedMeshRenderer()->sharedMaterial()->name(); };
    EXPECT_EQ(materialOf(Weapon()), "InvisibleEffect");
    EXPECT_EQ(materialOf(*avatar->GetPart(XAvatar::wingsType)), "InvisibleEffect");
    avatar->Material_SetInvisible(false);
    Weapon().setAssetName("sword.prefab");
    Dress();
    EXPECT_NE(materialOf(Weapon()), "InvisibleEffect");

    // One weapon is ordered before the fade and a cloak is added during it. Both have to end
    // hidden with their owner, though neither was there when it began.
    Weapon().setAssetName("bow.prefab"); // on its way when its owner fades out
    avatar->Material_SetFade(0, 0.5f, 0, -1, false, false);
    Dress();
    avatar->AddPart(XAvatar::cloakType)->setAssetName("staff.prefab");
    Dress();
    Steps(8, 0.1);
    for (XAvatarPart* part : {&Weapon(), avatar->GetPart(XAvatar::cloakType)})
        EXPECT_FALSE(part->transform()->sceneObject()->activeInHierarchy()) << part->partType();
    // Both are active at once when the owner comes back, without waiting for the 0.5 s.
    avatar->Material_SetFade(1, 0.5f, 0, -1, false, false);
    for (XAvatarPart* part : {&Weapon(), avatar->GetPart(XAvatar::cloakType)})
        EXPECT_TRUE(part->transform()->sceneObject()->activeInHierarchy()) << part->partType();

    // Whoever is cleared begins again.
    avatar->SetPartVisible(-1, false);
    // Clearing also forgets that all parts were hidden, or the new sword would arrive unseen.
    avatar->Clear();
    DressHero();
    EXPECT_TRUE(Weapon().transform()->sceneObject()->activeInHierarchy());
}

TEST_F(LooksTest, GauntletsFadeWithTheBody)
{
    files.push_back({"a_hand_skin.prefab", SkinOf(R"({"name": "Root"}, {"name": "Hand"})")});
    Open();
    Body().SetSkinName(Skin::Hand, "a_hand_skin.prefab");
    Dress();
    avatar->Material_SetFade(0, 1, 0, -1, false, false);
    // Set in the middle of the fade, to see that one effect does not push the other out of the
    // block.
    avatar->Material_SetFresnel(true, c_white, 2, 1);
    const PropertyValues& hand = *Shown(Skin::Hand).block();
    EXPECT_EQ(hand.GetVector("_FadeParameter"), Shown(Skin::Body).block()->GetVector("_FadeParameter"));
    EXPECT_EQ(hand.GetFloat("_FresnelOn"), 1);
}

TEST_F(LooksTest, BoneEffectsFollowTheirBonesAndTheQuality)
{
    // Three children in three layers: the high quality shows the first two, the low one only
    // spark, and shine is hidden in both.
    const std::string glow =
        R"({"name": "glow", "layer": "Particle_High"}, {"name": "spark", "layer": "Particle_Low"},
                                {"name": "shine", "layer": "Particle_SHide"})";
    const std::string effect =
        R"({"children": [{"name": "Hand_boneeff", "position": [0, 0, 1], "children": [)" + glow +
        R"(]}, {"name": "Wing_boneeff"}]})";
    // The effects are found by name: that of the skeleton with _BoneEffs added, and for the hair
    // its skin's name with _BoneEffs in place of _skin. A child goes to the bone named before
    // _boneeff.
    files.push_back({"hero_tpose_BoneEffs.prefab", effect});
    files.push_back({"a_hair_BoneEffs.prefab", R"({"children": [{"name": "Head_boneeff"}]})"});
    Open();
    Step();
    const Ref<Transform> hand = Body().GetBone("Hand")->Find("Hand_boneeff");
    ASSERT_TRUE(hand);
    // The hand is at (1, 1, 0) and the effect sits (0, 0, 1) from it.
    EXPECT_EQ(hand->position(), Vector3(1, 1, 1));
    const auto shown = [&]
    {
        // Names come in the order of the children, each followed by a space.
        std::string names;
        for (const Transform* child : hand->children())
            names += child->sceneObject()->activeInHierarchy() ? child->name() + ' ' : "";
        return names;
    };
    EXPECT_EQ(shown(), "glow spark ");
    avatar->setEffectQuality(XAvatar::EffectQuality::Low);
    EXPECT_EQ(shown(), "spark ");
    avatar->setEffectQuality(static_cast<XAvatar::EffectQuality>(5));
    EXPECT_EQ(shown(), "spark ") << "no quality that changes anything";
    EXPECT_TRUE(Body().GetBone("Head")->Find("Head_boneeff")->sceneObject()->activeInHierarchy());

    // Off and on again, and over to another skeleton.
    Body().boneEffectComponent()->setVisible(false);
    // The quality changes while the effects are hidden, and has to be applied when they are shown
    // again.
    avatar->setEffectQuality(XAvatar::EffectQuality::High);
    Body().boneEffectComponent()->setVisible(true);
    EXPECT_EQ(shown(), "glow spark ");
    EXPECT_FALSE(Body().boneEffecTransform()->Find("Wing_boneeff")->sceneObject()->activeSelf())
        << "has no bone";
    // What loses its bone waits at home, and comes back in the layer that the body has by then.
    constexpr int c_layer = 9;
    // Without bones the effect goes back under its own root and is switched off there, ready to be
    // attached again.
    Body().boneEffectComponent()->AttachBone({}, 0);
    EXPECT_EQ(hand->parent(), Body().boneEffecTransform());
    EXPECT_EQ(shown(), "");
    Body().boneEffectComponent()->AttachBone(Body().allBone(), 0);
    // The second call finds the effect on its bone already and must still give it the new layer.
    // What the quality shows stays the same.
    Body().boneEffectComponent()->AttachBone(Body().allBone(), c_layer);
    EXPECT_EQ(hand->sceneObject()->layer(), c_layer);
    EXPECT_EQ(shown(), "glow spark ");
    int gone = 0;
    // Counts the effects that are reported gone while their objects still exist, and clears the
    // part from within the report, as a listener may do.
    avatar->onPartParticle = [&](XAvatarPart* part, bool isThere)
    {
        gone += !isThere && part->boneEffecTransform(); // it can still be looked at
        part->ClearModelEffect(-1);
    };
    avatar->SetPartEffectVisible(-1, false);
    EXPECT_EQ(gone, 2) << "the body's own and the hair's";
    // Taken off before the effects are loaded again, so that the later changes are not cleared
    // too.
    avatar->onPartParticle = nullptr;
    EXPECT_FALSE(Body().GetBone("Hand")->Find("Hand_boneeff"));
    avatar->SetPartEffectVisible(-1, true);
    Dress();
    EXPECT_TRUE(Body().GetBone("Hand")->Find("Hand_boneeff"));
    EXPECT_TRUE(Body().GetBone("Head")->Find("Head_boneeff"));
    // The new skeleton has no effects of its own, so the one on its head can only be the hair's,
    // moved over from the old skeleton. It goes when the hair is taken off.
    Body().setAssetName("rider_tpose.prefab");
    Dress();
    EXPECT_TRUE(Body().GetBone("Head")->Find("Head_boneeff")) << "the hair's own";
    Body().SetSkinName(Skin::Hair, "");
    EXPECT_FALSE(Body().GetBone("Head")->Find("Head_boneeff"));

    // Effects are switched off before clearing; that they are there on the next hero shows that
    // Clear resets this choice as well.
    avatar->SetPartEffectVisible(-1, false);
    avatar->Clear();
    DressHero();
    EXPECT_TRUE(Body().GetBone("Hand")->Find("Hand_boneeff")) << "as new";
    EXPECT_TRUE(Body().GetBone("Head")->Find("Head_boneeff"));
}
} // namespace
