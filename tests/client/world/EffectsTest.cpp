/*
 * Plays effects on entities and checks where they are, when they end and what they show while
 * something is still loading. Prefabs are described in JSON and loaded before the effect manager
 * is initialized, and finished effects report their ids into one list that the tests compare. An
 * effect is usable as soon as it is created, but its contents come later, so settings made in
 * between must still hold once it is complete. The last test does the same for the placeholder
 * that stands in for a missing body.
 */
#include "client/avatar/parts/XAvatarPart.h"
#include "client/world/effects/PEffectManager.h"
#include "client/world/effects/XProjBornEntity.h"
#include "engine/io/LocalRead.h"
#include "engine/objects/Scene.h"
#include "tests/client/world/WorldFixture.h"

using RirUdero::PEffect;
using RirUdero::PEffectManager;
using testing::ElementsAre;

namespace
{
class EffectsTest : public WorldTest
{
protected:
    void SetUp() override
    {
        WorldTest::SetUp();
        // The parameter is given no value here, so a 1 found in it later has come from the effect.
        files.push_back({"burst.controller", R"({"parameters": [{"name": "stateInt"}], "layers": [
            {"name": "Base", "states": [{"name": "calm"}]}]})"});
        files.push_back(
            {"spark.prefab",
             R"({"components": [{"type": "AnimationController", "fields": {"controller": {"asset": "burst.controller"}}}],
                 "children": [{"name": "glow", "layer": "Particle_High", "components": [{"type": "ParticleSystem"}]},
                              {"name": "dot", "layer": "Particle_Low"}]})"});
        files.push_back({"rope.prefab", R"({"children": [{"name": "start_eff"}, {"name": "target_eff"},
            {"name": "line_eff", "components": [{"type": "LineRenderer"}]}]})"});
        Load();
        PEffectManager::Initialize();
        // The list belongs to the fixture, so each test begins with an empty one.
        PEffectManager::onEffectFinish = [this](std::int32_t id) { ended.push_back(id); };
    }
    static Ref<PEffect> Play(const char* name, const GMEntity& owner)
    {
        return PEffectManager::PlayEffect(name, owner.entityId());
    }

    std::vector<std::int32_t> ended;
};

TEST_F(EffectsTest, AnEffectThatLoadsSlowlyPlaysAsTheNextOneDoes)
{
    GMEntity& owner = Add(3, 0);
    // The slow pass goes first, while the prefab has not been loaded yet. Both passes then run
    // through the same checks.
    for (const bool isSlow : {true, false})
    {
        SCOPED_TRACE(isSlow);
        if (isSlow)
            LocalRead::Hold("test/spark");
        const Ref<PEffect> spark = Play("spark.prefab", owner);
        Steps(5);
        // After five steps the held effect is still waiting and the other one is complete, which
        // proves that the two passes really differ.
        EXPECT_EQ(spark->Loader_IsComplete(), !isSlow);
        LocalRead::LetGo();
        StepUntil([&] { return spark->Loader_IsComplete(); });
        Steps(2);
        // The animator may arrive long after the effect was started, and must still be told to
        // play.
        EXPECT_EQ(spark->ParticleAnimation_GetAnimator()->Get(NameHash::Of("stateInt")), 1);
        EXPECT_EQ(spark->transform()->position(), owner.worldPosition());
        spark->DelayDestroy(0.1f);
        // Three steps of 0.1 are well past the delay of 0.1. The object is gone then, while the
        // reference to the effect can still be asked.
        Steps(3, 0.1);
        EXPECT_EQ(spark->gameObject(), nullptr);
    }
    EXPECT_THAT(ended, ElementsAre(1, 2));
}

TEST_F(EffectsTest, ALineWhoseEntityLeftCanStillBeEnded)
{
    GMEntity &from = Add(0, 0), &to = Add(5, 0);
    std::vector<Ref<PEffect>> lines;
    for (int i = 0; i < 2; ++i)
        lines.push_back(PEffectManager::PlayLineEffect("rope.prefab", from.entityId(), to.entityId(), "", "",
                                                       1, true, from.entityId()));
    StepUntil([&] { return lines[0]->Loader_IsComplete() && lines[1]->Loader_IsComplete(); });
    Steps(3);
    EXPECT_TRUE(lines[0]->gameObject()->activeSelf());
    // This line is already on its way out when its target is deleted, the other one is not. Both
    // cases must end in order.
    lines[1]->DelayDestroy(1);
    Manager::DeleteEntity(to.entityId());
    Steps(3);
    // The line has lost its contents together with the entity, yet its id is still known and can
    // be deleted.
    EXPECT_FALSE(lines[0]->Loader_IsComplete());
    EXPECT_TRUE(PEffectManager::DeleteEffect(lines[0]->effectId()));
    // Twelve steps of 0.1 make 1.2, enough to outlast the delay of 1. Just one of the two lines
    // reports its end.
    Steps(12, 0.1);
    EXPECT_THAT(ended, ElementsAre(4)) << "in its time";
}

TEST_F(EffectsTest, AnEffectKeepsToWhatItWasGiven)
{
    files.push_back({"spark_low.prefab", R"({"children": [{"name": "glow", "layer": "Particle_High"}]})"});
    files.push_back({"rings.prefab", R"({"children": [{"name": "Hand_boneeff"}, {"name": "_boneeff"}]})"});
    Load();
    GMEntity& owner = Add(3, 0);
    owner.Skin_CreateAvatar(true);
    owner.mainAvatar()->AddPart(0)->setAssetName("hero_tpose.prefab");
    // The bones come with the body, and effects that hang on a bone need them.
    StepUntil([&] { return owner.mainAvatar()->GetPart(0)->transform(); });
    LuaState::Set("id", owner.entityId());
    // The effects are kept in globals because later Lua calls ask for them again. Quality and
    // splitting are set before Init, which has to pick the prefab by them.
    Lua(R"(
        play = native.RirUdero.PEffectManager.PlayEffect
        plain = play('spark.prefab', id)
        plain.useSplitPrefab, plain.effectQualityIdx = true, 2
        plain:Init()
        held = play('spark.prefab', id)
        held:SetBoneName('Hand')
        held:Location_SetRTS(0, 1, 0, 0, 0, 0, 2, 2, 2)
        held:Location_SetConstraint(true, true, true)
        rings = play('rings.prefab', id)
        rings:SetIsBoneEffectSign(true)
        missile = play('spark.prefab', id) -- whose curve is not in the library
        missile:SetIsFollowEffectSign(true)
        missile:SetFollowTarget(native.Vector3(50, 10, 0)))");
    Steps(5);
    // With quality 2 the name spark becomes spark_low, and its glow on the high layer is switched
    // off.
    EXPECT_EQ(Lua("return plain.transform:GetChild(0).name"), "spark_low(Clone)");
    EXPECT_EQ(Lua("return tostring(plain.transform:Find('spark_low(Clone)/glow').sceneObject.activeSelf)"),
              "false");
    // Moving the owner from x = 3 to 4 separates the effects that follow from those that stay.
    // Places are measured from the new position.
    owner.SetPosition(4, c_floor, 0);
    Step();
    const auto place = [&](const char* what)
    { return Lua(std::string("return tostring(") + what + ".position - native.Vector3(4, 10, 0))"); };
    // The hand is at (1, 1, 0) from the owner and the given offset adds (0, 1, 0), which makes (1,
    // 2, 0).
    EXPECT_EQ(place("held.transform"), "(1.0, 2.0, 0.0)");
    // A child goes to the bone named before its _boneeff ending. With nothing before it, the next
    // child stays at the owner's own place.
    EXPECT_EQ(place("rings.transform:GetChild(0):GetChild(0)"), "(1.0, 1.0, 0.0)");
    EXPECT_EQ(place("rings.transform:GetChild(0):GetChild(1)"), "(0.0, 0.0, 0.0)");
    // Started at x = 3 and measured from 4, it is at -1: it has neither followed its owner nor
    // flown towards x = 50.
    EXPECT_EQ(place("missile.transform"), "(-1.0, 0.0, 0.0)") << "where it began";
}

TEST_F(EffectsTest, APlaceholderStandsInUntilTheBodyComes)
{
    files.push_back({"ui_wep_ds_tpose.prefab", R"({"components": [{"type": "SkinnedMeshRenderer"}]})"});
    Load();
    XProjBornEntity::isActive = true;
    GMEntity& entity = Add(3, 0);
    // The avatar is given no part, so the body stays missing for the whole test.
    entity.Skin_CreateAvatar(true);
    const auto placeholder = []
    { return Scenes::FindObject("XProjBornEntity_Active")->transform()->childCount(); };
    XProjBornEntity::AddCast(entity.mainAvatar()->instanceId(), entity.transform(), entity.entityId(), 4);
    // After 2.9 there is no placeholder yet, after 3.9 there is one. A body that comes quickly
    // would thus not be preceded by one.
    Steps(29, 0.1);
    EXPECT_EQ(placeholder(), 0);
    Steps(10, 0.1);
    EXPECT_EQ(placeholder(), 1);
    const SceneObject* model =
        Scenes::FindObject("XProjBornEntity_Active")->transform()->GetChild(0)->sceneObject();
    for (const bool isShown : {false, true})
    {
        // The placeholder has to obey the visibility of its entity, as the body would.
        entity.SetVisible(RirUdero::EntityVisibleTag::Other, isShown);
        Step();
        EXPECT_EQ(model->activeSelf(), isShown);
    }
    // Switched off before the cast is removed, so the removal must work without the feature being
    // active.
    XProjBornEntity::isActive = false;
    XProjBornEntity::RemoveCast(entity.mainAvatar()->instanceId());
    Steps(5, 0.1);
    EXPECT_EQ(placeholder(), 0) << "even if nobody gets one any more";
}
} // namespace
