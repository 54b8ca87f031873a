#include "engine/assets/TreeFile.h"

#include "engine/io/Json.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"
#include "tests/engine/assets/Samples.h"
#include "tests/support/Bundles.h"
#include "tests/support/Fixture.h"

#include <nlohmann/json.hpp>

namespace
{
using TreeFileTest = FrameTest;

/// What a scene keeps for another layer.
class Weather : public Counted
{
    REGISTERED(Weather)

public:
    float wind = 0;
    Ref<SceneObject> cloud;
};
} // namespace

REGISTER(Weather, Counted)
{
    c.Field<&Weather::wind>("wind");
    c.Field<&Weather::cloud>("cloud");
}

static const bool s_weather = (Scenes::RegisterData("weather", ClassOf<Weather>()), true);

namespace
{
TEST_F(TreeFileTest, AnObjectHasWhatItsTextSays)
{
    SceneObject* object = ObjectFromJson(R"({
        "tag": "Door", "layer": "Water", "position": [1, 2, 3], "rotation": [0, 90, 0], "scale": [2, 2, 2],
        "components": [{"type": "Signpost", "enabled": false, "fields": {"m_label": "exit"}}],
        "children": [{"name": "Left", "active": false}, {"name": "Right"}]})");
    EXPECT_EQ(object->tag, "Door");
    EXPECT_EQ(Layers::Name(object->layer()), "Water");
    EXPECT_TRUE(NearlyEqual(object->transform()->localPosition(), {1, 2, 3}));
    EXPECT_TRUE(NearlyEqual(object->transform()->forward(), c_right));
    EXPECT_EQ(object->transform()->localScale(), Vector3(2));
    EXPECT_EQ(object->GetComponent<Signpost>()->label(), "exit");
    EXPECT_FALSE(object->GetComponent<Signpost>()->enabled());
    ASSERT_EQ(object->transform()->childCount(), 2);
    EXPECT_FALSE(object->transform()->Find("Left")->sceneObject()->activeSelf());
    EXPECT_TRUE(object->transform()->Find("Right")->sceneObject()->activeInHierarchy());
}

TEST_F(TreeFileTest, ReferencesLeadToWhatTheFieldHolds)
{
    const char* tree = R"({
        "components": [{"type": "Signpost", "fields": {"target": {"ref": "%s"}, "anchor": {"ref": "%s"},
                        "next": {"ref": "%s"}, "anything": {"ref": "%s"}}}],
        "children": [
            {"name": "Item"},
            {"name": "Item", "components": [{"type": "Signpost"}, {"type": "Signpost", "fields": {"mask": 2, "m_label": "last"}}]},
            {"name": "a/b:c[1]", "children": [{"name": "Item"}]}]})";
    auto read = [&](const char* target, const char* anchor, const char* next, const char* anything)
    {
        char text[2000];
        std::snprintf(text, sizeof text, tree, target, anchor, next, anything);
        return ObjectFromJson(text)->GetComponent<Signpost>();
    };

    Signpost* post = read("", "Item[1]", "Item[1]:[1]", "a/b:c[1]/Item");
    Transform* top = post->transform();
    EXPECT_EQ(post->target, top->sceneObject());
    EXPECT_EQ(post->anchor, top->GetChild(1));
    ASSERT_TRUE(post->next);
    EXPECT_EQ(post->next->mask, 2);
    EXPECT_EQ(post->anything, top->GetChild(2)->GetChild(0)->sceneObject());
    EXPECT_EQ(post->seen, "last") << "all fields are in place before any callback runs";

    post = read("a/b:c[1]", "", "Item[1]", "Item[1]:Signpost[1]");
    top = post->transform();
    EXPECT_EQ(post->target, top->GetChild(2)->sceneObject());
    EXPECT_EQ(post->next->mask, 0);
    EXPECT_EQ(dynamic_cast<Signpost*>(post->anything.get())->mask, 2);
}

TEST_F(TreeFileTest, ChildrenCanBeCopiesOfTemplates)
{
    const Ref<Bundle> bundle = OpenBundle({{"tree.prefab", R"({"layer": "Water", "scale": [2, 2, 2],
            "components": [{"type": "Signpost", "fields": {"m_label": "oak", "target": {"ref": "Crown"}}}],
            "children": [{"name": "Crown"}]})"},
                                           {"wood.prefab", R"({"children": [
            {"template": {"asset": "tree.prefab"}},
            {"name": "Old", "template": {"asset": "tree.prefab"}, "position": [1, 2, 3], "active": false,
             "children": [{"name": "Nest"}]}]})"}});
    const Transform* wood = Instantiate(bundle->Load<SceneObject>("wood"))->transform();
    ASSERT_EQ(wood->childCount(), 2);
    const Transform *plain = wood->GetChild(0), *old = wood->GetChild(1);
    EXPECT_EQ(plain->name(), "tree");
    EXPECT_EQ(Layers::Name(plain->sceneObject()->layer()), "Water");
    EXPECT_EQ(plain->sceneObject()->GetComponent<Signpost>()->target, plain->GetChild(0)->sceneObject());
    EXPECT_EQ(old->name(), "Old");
    EXPECT_EQ(old->localPosition(), Vector3(1, 2, 3));
    EXPECT_EQ(old->localScale(), Vector3(2));
    EXPECT_FALSE(old->sceneObject()->activeSelf());
    EXPECT_TRUE(old->Find("Crown") && old->Find("Nest"));
}

TEST_F(TreeFileTest, EventsCallTheListenersThatContentSet)
{
    SceneObject* object = ObjectFromJson(R"({
        "components": [{"type": "Signpost", "fields": {"onTurn": [
            {"target": {"ref": ":Signpost"}, "operation": "Turn", "number": 4},
            {"target": {"ref": ""}, "operation": "SetActive", "number": 0}]}}]})");
    auto* post = object->GetComponent<Signpost>();
    post->onTurn->Invoke(9);
    EXPECT_EQ(post->turned, 4);
    EXPECT_FALSE(object->activeSelf());
}

TEST_F(TreeFileTest, LayersGoByNameInMasks)
{
    auto* post =
        ObjectFromJson(R"({"components": [{"type": "Signpost", "fields": {"mask": ["Default", "UI"]}}]})")
            ->GetComponent<Signpost>();
    EXPECT_EQ(post->mask, Layers::Bit(Layers::c_default) | Layers::Bit(Layers::c_ui));
}

TEST_F(TreeFileTest, AFaultyComponentCostsNoMoreThanItself)
{
    SceneObject* object = ObjectFromJson(R"({
        "components": [{"type": "NoSuchThing"}, {"type": "Signpost", "fields": {"mask": "x"}},
                       {"type": "Signpost", "fields": {"mask": 3}}]})",
                                         "Post");
    EXPECT_THAT(TakeLog("NoSuchThing"), testing::HasSubstr("Post"));
    EXPECT_THAT(TakeLog("mask"), testing::HasSubstr("Post Signpost.mask: no layer \"x\""));
    EXPECT_EQ(object->GetComponents(ClassOf<Signpost>()).size(), 2u);
    EXPECT_EQ(static_cast<Signpost&>(*object->GetComponents(ClassOf<Signpost>())[1]).mask, 3);
}

TEST_F(TreeFileTest, FieldsThatNobodyKnowsAreToldAndCostNothing)
{
    auto* post = ObjectFromJson(R"({"components": [{"type": "Signpost",
                                    "fields": {"colour": 1, "old_mask": 2, "mask": 3}}]})",
                                "Post")
                     ->GetComponent<Signpost>();
    EXPECT_EQ(post->mask, 3);
    EXPECT_THAT(TakeLog("no field"), testing::HasSubstr("Post Signpost: Signpost has no field \"colour\""));
    EXPECT_THAT(log(), testing::Not(testing::Contains(testing::HasSubstr("old_mask"))))
        << "known to be unused";
}

TEST_F(TreeFileTest, ATreeWrittenAsTextReadsBackTheSame)
{
    Ref<SceneObject> original = TemplateFromJson(R"({
        "tag": "x", "layer": 9, "position": [0.1, 0, 0], "rotation": [10, 20, 30],
        "components": [{"type": "Signpost", "fields": {
            "next": {"ref": "A[1]:[1]"}, "anything": {"ref": "A:Transform"}, "m_label": "in",
            "all": [{"ref": "A[1]"}, null],
            "onTurn": [{"target": {"ref": ""}, "operation": "SetActive", "number": 1}]}}],
        "children": [{"name": "A"}, {"name": "A", "active": false, "components": [
            {"type": "Signpost"}, {"type": "Signpost", "enabled": false}]}]})");
    auto write = [](const SceneObject& root)
    {
        TreeReferences references(nullptr);
        references.roots.emplace_back(const_cast<SceneObject*>(&root));
        return WriteTree(root, references).dump();
    };
    std::string text = write(*original);
    Ref<SceneObject> copy = TemplateFromJson(text);
    EXPECT_EQ(write(*copy), text);
    auto* post = copy->GetComponent<Signpost>();
    ASSERT_TRUE(post->next);
    EXPECT_FALSE(post->next->enabled());
    EXPECT_EQ(post->anything, copy->transform()->GetChild(0));
    EXPECT_EQ(post->onTurn->contentListeners[0].target, copy);
}

TEST_F(TreeFileTest, ASceneHasRootsAndTheDataOfOtherLayers)
{
    Ref<Bundle> bundle = OpenBundle({{"World/Meadow_01.scene", R"({
        "objects": [{"name": "Sky", "children": [{"name": "Cloud"}]},
                    {"name": "Ground", "components": [{"type": "Signpost",
                        "fields": {"target": {"ref": "Sky/Cloud"}}}]}],
        "weather": {"wind": 4.5, "cloud": {"ref": "Sky/Cloud"}}})"}});
    EXPECT_TRUE(bundle->isScenes());
    EXPECT_THAT(bundle->names(), testing::ElementsAre("world/meadow_01.scene"));

    EXPECT_THAT(bundle->scenePaths(), testing::ElementsAre("World/Meadow_01.scene"));

    Ref<SceneOperation> load = Scenes::Load("world/meadow_01.scene");
    EXPECT_FALSE(load->done());
    Step();
    ASSERT_TRUE(load->done());
    Scene* scene = load->scene();
    ASSERT_TRUE(scene) << load->error();
    EXPECT_EQ(scene->name(), "Meadow_01");
    ASSERT_EQ(scene->rootObjects().size(), 2u);
    SceneObject* cloud = Scenes::FindObject("Sky/Cloud");
    EXPECT_EQ(Scenes::FindObject("Ground")->GetComponent<Signpost>()->target, cloud);
    EXPECT_EQ(scene->Data<Weather>().wind, 4.5f);
    EXPECT_EQ(scene->Data<Weather>().cloud, cloud);

    Ref<SceneOperation> again = Scenes::Load("meadow_01", true);
    Step();
    EXPECT_TRUE(again->scene());
    EXPECT_EQ(Scenes::count(), 2);
}
} // namespace
