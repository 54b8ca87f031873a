/*
 * Checks how a quality level reaches what it governs: scene materials, streaming and water,
 * particle layers, parts of effects, effect agents and post effects of cameras. A test builds a
 * small object tree, sets a level through QualityManager or hands one straight to the applier, and
 * reads the tree back. Components that listen to the manager react to a change of level, so tables
 * that go through it use a different level in each row. The other appliers take the level, or the
 * object to fit, as an argument.
 */
#include "client/scene/posteffects/BloomQuality.h"
#include "client/scene/quality/ParticleQualityComponent.h"
#include "client/scene/quality/QualityCtrlUtilty.h"
#include "client/scene/quality/WaterQuality.h"
#include "client/scene/quality/XEffectVisible.h"
#include "client/scene/scenes/XScene.h"
#include "client/scene/scenes/XSceneMatQuality.h"
#include "engine/device/Device.h"
#include "engine/io/Text.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"
#include "engine/rendering/stored/Terrain.h"
#include "tests/client/ClientFixture.h"
#include "tests/support/Bundles.h"

using testing::ElementsAre;
using Level = QualityManager::QualityLevel;
using MaterialQuality = XSceneMatQuality::MaterialQuality;

namespace
{
// Tells listeners but does not save, so no level stays behind in the cache. Plain numbers are
// cast, which lets tables include -1.
void SetLevel(int level)
{
    QualityManager::SetQuality(static_cast<Level>(level), true, false);
}

/// Stands for the fights' component; notes what it is asked.
class Agent : public Component, public EffectAgent
{
    REGISTERED(Agent)

public:
    void SetOwner(std::int32_t entityType) override { asked += Format("owner {0}, ", entityType); }
    void MarkAsStory() override { asked += "story, "; }
    void ShowByQuality(std::int32_t level, bool force) override { asked += Format("{0} {1}", level, force); }

    // Calls are appended without a break between rounds: owner and story end in a comma,
    // ShowByQuality does not. Two fittings in a row therefore read as "3 Trueowner 0", and a test
    // has to clear this before it looks at a new call.
    std::string asked;
};
REGISTER(Agent, Component)
{
    // The appliers are given a scene object and cannot know this class, so they have to reach it
    // through the interface.
    c.Interface<EffectAgent>();
}

class Character : public Counted, public EffectOwner
{
    REGISTERED(Character)

public:
    Look effectLook() const override { return look; }

    Look look{};
};
REGISTER(Character, Counted)
{
    c.Interface<EffectOwner>();
}

class QualityAppliersTest : public ClientTest
{
protected:
    /// Objects on the particle layers, and one on no such layer, as "high mid low hide other".
    static SceneObject* Particles()
    {
        // Shown reads the children in this order, so keep it. "high" and "hide" share an initial
        // and are told apart by place: "hmlho" is all five, while the h in "mlho" is "hide", as it
        // follows the l.
        return ObjectFromJson(R"({"children": [
            {"name": "high", "layer": "Particle_High"}, {"name": "mid", "layer": "Particle_Mid"},
            {"name": "low", "layer": "Particle_Low"}, {"name": "hide", "layer": "Particle_SHide"},
            {"name": "other"}]})");
    }
    /// The initials of the children that are active.
    static std::string Shown(const SceneObject* object)
    {
        std::string shown;
        // Looks at direct children and their own switch, so an inactive parent makes no
        // difference.
        for (const Transform* child : object->transform()->children())
            if (child->sceneObject()->activeSelf())
                shown += child->name()[0];
        return shown;
    }
};

TEST_F(QualityAppliersTest, ASceneFollowsItsOwnLevel)
{
    SceneObject* root = ObjectFromJson(R"({"components": [{"type": "XStreamScene"}, {"type": "Terrain"}],
        "children": [{"name": "lake", "components": [{"type": "BasicWater"}, {"type": "ReflectiveWater"}]}]})");
    auto* quality = root->AddComponent<XSceneMatQuality>();
    const auto isHigh = [root]
    { return root->GetComponent<XStreamScene>()->currentLoadLevel() == XStreamScene::LoadLevel::High; };
    auto* lake = root->GetComponentInChildren<ReflectiveWater>();
    // More than the component's memorySize, so that the level alone decides about rich streaming
    // in the table. The end of the test covers the limit itself.
    Device::facts.systemMemory = 4096;
    Step();
    EXPECT_EQ(root->GetComponent<Terrain>()->baseMapResolution, 16);

    struct Case
    {
        int level;
        MaterialQuality materials;
        bool isRich;
        int water;
    };
    // Levels 1 and 2 are the poor ones; -1 and 0 get middle materials and rich streaming, but the
    // lowest water. Water rises from level 3 on: 3 gives 1, 4 and 5 both give 2.
    for (auto [level, materials, isRich, water] : {Case{-1, MaterialQuality::Mid, true, 0},
                                                   {0, MaterialQuality::Mid, true, 0},
                                                   {1, MaterialQuality::Low, false, 0},
                                                   {2, MaterialQuality::Low, false, 0},
                                                   {3, MaterialQuality::Mid, true, 1},
                                                   {4, MaterialQuality::Hih, true, 2},
                                                   {5, MaterialQuality::Hih, true, 2}})
    {
        SetLevel(level);
        EXPECT_EQ(quality->materialQuality(), materials) << level;
        EXPECT_EQ(isHigh(), isRich) << level;
        EXPECT_EQ(lake->renderMode, water) << level;
        EXPECT_EQ(root->GetComponentInChildren<BasicWater>()->quality, water) << level;
    }
    // Memory has to exceed the limit: being equal to it still keeps streaming low. The named level
    // lifts the materials to Mid although the general level is 1, so the scene's own level goes
    // before the general one.
    Device::facts.systemMemory = quality->memorySize;
    SetLevel(1);
    QualityManager::SetCustomQuality(XScene::GLOBAL_SCENE_MAT_QUALITY, Level::Middle, true);
    EXPECT_EQ(quality->materialQuality(), MaterialQuality::Mid);
    EXPECT_FALSE(isHigh()) << "the device has too little memory";
    Device::facts.systemMemory = quality->memorySize + 1;
    // The change makes the component look at the memory again. General level 2 gave no rich
    // streaming in the table, so High comes from the named Middle level, which is still set.
    SetLevel(2);
    EXPECT_TRUE(isHigh());
}

TEST_F(QualityAppliersTest, ScenesShowTheParticlesOfTheirLayers)
{
    SceneObject* effects = Particles();
    // Enough nested objects that the search has to go on over several frames; it must also find
    // those below a child that is on no particle layer itself.
    for (int i = 0; i < 300; ++i)
        SceneObject::Make("x", effects->transform()->Find("other"))->setLayer(Layers::Find("Particle_High"));
    effects->AddComponent<ParticleQualityComponent>();
    Steps(5); // it looks for them bit by bit
    EXPECT_EQ(Shown(effects), "lho");
    EXPECT_EQ(Shown(effects->transform()->Find("other")->sceneObject()), "");
    // Level 0 hides even "hide", and -1 shows everything. The first entry names the pair type,
    // which the braces after it are converted to.
    for (auto [level, shown] : {std::pair(0, "o"), {1, "lho"}, {3, "mlho"}, {4, "hmlho"}, {-1, "hmlho"}})
    {
        SetLevel(level);
        EXPECT_EQ(Shown(effects), shown) << level;
    }
    DestroyNow(effects);
    // One more change after the component is gone: a listener left behind would now run on
    // destroyed objects.
    SetLevel(2);
}

TEST_F(QualityAppliersTest, EffectsShowTheParticlesOfTheirLayers)
{
    // Single effects follow a table of their own: at 0 they keep one more child than a scene does,
    // and at 1 they show all, where a scene shows "lho".
    for (auto [level, shown] : {std::pair(-1, "hmlho"),
                                {0, "ho"},
                                {1, "hmlho"},
                                {2, "lho"},
                                {3, "mlho"},
                                {4, "hmlho"},
                                {5, "hmlho"}})
    {
        SceneObject* effect = Particles();
        // The script finds the effect by the name an unnamed object gets. The effect of the last
        // round must therefore be destroyed at once, or Find could return that one.
        Lua("native.QualityCtrlUtilty.EffectQualityHandle(native.SceneObject.Find('Object'), " +
            std::to_string(level) + ")");
        EXPECT_EQ(Shown(effect), shown) << level;
        DestroyNow(effect);
    }
}

TEST_F(QualityAppliersTest, AnEffectHidesItsPartsAndBringsThemBack)
{
    // One part for each list, and two in the lowest one, where "x" has hideScene set. The null
    // between them checks that an empty entry is passed over.
    SceneObject* effect = ObjectFromJson(R"({"components": [{"type": "XEffectVisible", "fields": {
            "Shigh_nodes": [{"transform": {"ref": "arm/s"}}], "High_nodes": [{"transform": {"ref": "arm/h"}}],
            "Middle_nodes": [{"transform": {"ref": "arm/m"}}], "Low_nodes": [{"transform": {"ref": "arm/l"}}],
            "Slow_nodes": [{"transform": {"ref": "arm/x"}, "hideScene": true}, null, {"transform": {"ref": "arm/y"}}]}}],
        "children": [{"name": "arm", "children": [{"name": "s", "position": [1, 2, 3]}, {"name": "h"}, {"name": "m"},
            {"name": "l"}, {"name": "x"}, {"name": "y"}]}]})");
    auto* parts = effect->GetComponent<XEffectVisible>();
    const auto shown = [&]
    {
        std::string names = Shown(effect->transform()->Find("arm")->sceneObject());
        // Sorted, so the expected names do not depend on the order in the tree.
        std::sort(names.begin(), names.end());
        return names;
    };
    parts->UpdateQaulity(1);
    EXPECT_EQ(shown(), "hlmsxy") << "it belongs to nobody";
    parts->entityType = 0;
    // Each list joins at its own level: l from 2, m from 3, h from 4, s at 5. "y" stays
    // throughout, while "x" is hidden at all of them because of hideScene.
    for (auto [level, names] : {std::pair(0, "y"), {2, "ly"}, {3, "lmy"}, {4, "hlmy"}, {5, "hlmsy"}})
    {
        parts->UpdateQaulity(level);
        EXPECT_EQ(shown(), names) << level;
    }
    // "s" was hidden and has come back, and must stand where it stood.
    EXPECT_EQ(effect->transform()->Find("arm/s")->localPosition(), Vector3(1, 2, 3));
    // Avatars see one level more from 1 on: 3 shows what 4 showed above, and 4 what 5 showed.
    for (auto [level, names] : {std::pair(0, "y"), {1, "ly"}, {3, "hlmy"}, {4, "hlmsy"}})
    {
        parts->UpdateAvatarQaulity(level);
        EXPECT_EQ(shown(), names) << level;
    }

    parts->UpdateQaulity(2);
    parts->entityType = -1;
    parts->UpdateQaulity(1); // below the level at which they were hidden
    // At level 2 the parts s, h, m and x were hidden already, and there is one log line for each
    // of these four. With no owner nothing is shown again either.
    for (int i = 0; i < 4; ++i)
        TakeLog(" 挂件重复 !");
    EXPECT_EQ(shown(), "ly");
}

TEST_F(QualityAppliersTest, LoadedEffectsTellTheirAgent)
{
    SceneObject* story =
        ObjectFromJson(R"({"children": [{"name": "effect", "components": [{"type": "Agent"}]}]})");
    auto* agent = story->GetComponentInChildren<Agent>();
    SetLevel(3);
    QualityCtrlUtilty::CGEffectQualityCtrl(story);
    QualityCtrlUtilty::MyEffectCtrl(agent->sceneObject());
    // The first call gives "story, owner 0, 3 True", the second "owner 0, 3 False". The owner is
    // set before the level is shown.
    EXPECT_EQ(agent->asked, "story, owner 0, 3 Trueowner 0, 3 False");

    Ref<Character> character = New<Character>();
    struct Case
    {
        EffectOwner::Look look;
        const char* asked;
    };
    // The general level is 3 here. The second value is passed on as the owner, unless the third is
    // set, which makes it -1. {3, 2, false} gets the general level; {3, 0, false} and the last row
    // get one more, the first two rows one less.
    for (auto [look, asked] : {Case{{0, 2, false}, "owner 2, 2 True"},
                               {{3, 1, false}, "owner 1, 2 True"},
                               {{3, 2, false}, "owner 2, 3 True"},
                               {{3, 0, false}, "owner 0, 4 True"},
                               {{3, 2, true}, "owner -1, 4 True"}})
    {
        agent->asked.clear();
        character->look = look;
        QualityCtrlUtilty::AvatarEffectQualityCtrl(character, agent->sceneObject(), true);
        EXPECT_EQ(agent->asked, asked);
    }
    agent->asked.clear();
    QualityCtrlUtilty::AvatarEffectQualityCtrl(character, agent->sceneObject(), false);
    QualityCtrlUtilty::AvatarEffectQualityCtrl(character, nullptr, true);
    // The agent sits on this very object, and the story's control looks for agents below the one
    // it is given.
    QualityCtrlUtilty::CGEffectQualityCtrl(agent->sceneObject());
    EXPECT_EQ(agent->asked, "") << "there is nothing to fit";
}

TEST_F(QualityAppliersTest, CamerasLoseTheirEffectsOnLowLevels)
{
    SceneObject* camera = SceneObject::Make("camera");
    auto* layer = camera->AddComponent<PostProcessLayer>();
    auto* quality = camera->AddComponent<BloomQuality>();
    EXPECT_EQ(layer->volumeMask, Layers::Bit(Layers::Find("UIModel")));
    EXPECT_TRUE(layer->enabled());
    // Until this is set the layer stays on, although the level at the start is 2, for which the
    // loop expects it to be off.
    quality->checkPostState = true;
    for (int level : {0, 1, 2, 3, 4, 5})
    {
        SetLevel(level);
        EXPECT_EQ(layer->enabled(), level > 2) << level;
    }
}
} // namespace
