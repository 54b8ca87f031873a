/*
 * Exercises a scene's look end to end: post-processing volumes, environment, lightmaps,
 * projectors, GUI, screen capture and pooled textures. A typical test builds objects, runs one or
 * more steps, then reads the recorded steps to see what was drawn. Tinge feeds s_tinges through a
 * callback registered at static initialisation, and Panel supplies GUI elements whose rectangles
 * and state can be checked. Because s_tinges outlives a test, a test that counts its entries has
 * to clear it first.
 */
#include "engine/device/Input.h"
#include "engine/device/Screen.h"
#include "engine/objects/Register.h"
#include "engine/rendering/effects/PostBloom.h"
#include "engine/rendering/effects/PostProcessVolume.h"
#include "engine/rendering/gui/HierarchyInspector.h"
#include "engine/rendering/light/Environment.h"
#include "engine/rendering/light/Lightmaps.h"
#include "engine/rendering/renderers/Projector.h"
#include "tests/engine/rendering/RenderFixture.h"
#include "tests/support/Bundles.h"

using testing::ElementsAre;

namespace
{
class Tinge : public PostEffectSettings
{
    REGISTERED(Tinge)

public:
    PostParameter<float> blend{0.5f};
    PostParameter<int> steps{3};
};

REGISTER(Tinge, PostEffectSettings)
{
    c.Field<&Tinge::blend>("blend");
    c.Field<&Tinge::steps>("steps");
}

std::vector<std::pair<float, int>> s_tinges;

// The comma expression turns the registration into an initialiser, so it runs before main.
// s_tinges is defined above it and is therefore constructed earlier; keep that order.
const bool s_effect =
    (PostProcessLayer::AddEffect(ClassOf<Tinge>(),
                                 [](const PostEffectSettings& settings, PostProcessContext& context)
                                 {
                                     // The cast holds because the callback is registered under
                                     // Tinge's own class.
                                     auto& tinge = static_cast<const Tinge&>(settings);
                                     s_tinges.emplace_back(tinge.blend.value, tinge.steps.value);
                                     // A blit with no shader is what Passes reports as "copy", so
                                     // that word marks Tinge's pass in the expectations.
                                     Graphics::Blit(&context.source, context.destination);
                                 }),
     true);

class Panel : public Component, public GuiHook
{
    REGISTERED(Panel)

public:
    int presses = 0;
    std::string typed = "abc";

    void OnGui() override
    {
        Gui::BeginArea({10, 20, 300, 200});
        Gui::Label("<size=20>Hello</size>", Gui::labelStyle());
        Gui::BeginHorizontal();
        Gui::Label("left", Gui::labelStyle(), {150, 30});
        Gui::Label("right", Gui::labelStyle());
        Gui::EndHorizontal();
        Gui::Space(5);
        // The button's bool is added as 0 or 1, so presses counts the passes in which the button
        // answered, not the passes run.
        presses += Gui::Button("Go", Gui::buttonStyle(), {200, 100});
        typed = Gui::TextField(typed, 5);
        Gui::EndArea();
    }
};

REGISTER(Panel, Component) {}
} // namespace

class SceneLookTest : public RenderTest
{
protected:
    // Lists full-screen passes in drawing order. The record covers the latest step alone: the
    // volume test reads "copy" after one step and nothing after the next, without clearing
    // anything between.
    std::vector<std::string> Passes()
    {
        std::vector<std::string> passes;
        for (const RecordedStep& step : Record())
            if (step.kind == RecordedStep::FullScreen)
                passes.push_back(step.shader ? step.shader->name() : "copy");
        return passes;
    }
};

// Each parameter is settled separately: the highest-priority volume that overrides it wins. Here
// enabled comes from low, blend 0.75 from high and steps 7 from low.
TEST_F(SceneLookTest, VolumesMergeByPriorityAndOverriddenValuesOnly)
{
    Camera* camera = AddCamera("camera");
    auto* layer = camera->sceneObject()->AddComponent<PostProcessLayer>();
    s_tinges.clear();
    auto add = [&](float priority)
    {
        auto* volume = SceneObject::Make("volume")->AddComponent<PostProcessVolume>();
        volume->priority = priority;
        volume->profile = New<PostProcessProfile>();
        return volume->profile->Obtain<Tinge>();
    };
    Tinge* high = add(2);
    Tinge* low = add(1);
    low->enabled.Override(true);
    low->blend.Override(0.25f);
    low->steps.Override(7);
    high->blend.Override(0.75f);
    high->steps.value = 9; // without the mark it means nothing
    Step();
    EXPECT_THAT(s_tinges, ElementsAre(std::pair(0.75f, 7)));
    EXPECT_THAT(Passes(), ElementsAre("copy"));

    // Priority 2 beats low's true, so the effect is off. The callback list is not cleared, so a
    // size still at 1 proves there was no further call.
    high->enabled.Override(false);
    Step();
    EXPECT_EQ(s_tinges.size(), 1u);
    EXPECT_TRUE(Passes().empty()) << "without effects the camera draws straight to its target";

    // An empty mask matches no volume, so even high's renewed enabling must not reach the camera.
    layer->volumeMask = 0;
    high->enabled.Override(true);
    Step();
    EXPECT_EQ(s_tinges.size(), 1u);
}

TEST_F(SceneLookTest, BloomRunsBeforeRegisteredEffects)
{
    AddCamera("camera")->sceneObject()->AddComponent<PostProcessLayer>();
    auto* volume = SceneObject::Make("volume")->AddComponent<PostProcessVolume>();
    volume->sharedProfile = New<PostProcessProfile>();
    volume->sharedProfile->Obtain<Tinge>()->enabled.Override(true);
    volume->sharedProfile->Obtain<PostBloom>()->enabled.Override(true);
    Step();
    std::vector<std::string> passes = Passes();
    EXPECT_EQ(passes.front(), "Hidden/PostBloom");
    EXPECT_EQ(passes.back(), "copy");
    const RecordedStep& first = Find(RecordedStep::FullScreen);
    // The first bloom pass already shrinks the image by four along both sides: a 400 by 200 source
    // would need a 100 by 50 target.
    EXPECT_EQ(first.sourceSize, first.targetSize * 4.0f);
}

// Fog is set on the scene active at the start; switching to the other scene must reveal that
// scene's own values, with fog and sun still at their defaults.
TEST_F(SceneLookTest, TheActiveScenesLookIsInForce)
{
    Environment::current().fog = true;
    Scene* other = Scenes::Create("other");
    other->Data<Environment>().fogEnd = 50;
    Scenes::SetActive(other);
    EXPECT_FALSE(Environment::current().fog);
    EXPECT_EQ(Environment::current().fogEnd, 50);
    EXPECT_FALSE(Environment::current().sun);
}

TEST_F(SceneLookTest, ASceneBringsItsLook)
{
    Ref<Bundle> bundle = OpenBundle({{"valley.scene", R"({
        "environment": {"fog": true, "fogEnd": 70, "ambientMode": "Flat", "sun": {"ref": "Sun"}},
        "lightmaps": {"textures": [{"type": "Texture"}]},
        "objects": [{"name": "Sun", "components": [{"type": "Light", "fields": {"intensity": 0.5}}]}]})"}});
    Scenes::Load("valley.scene");
    Steps(3);
    EXPECT_TRUE(Environment::current().fog);
    EXPECT_EQ(Environment::current().fogEnd, 70);
    // ASSERT stops the test here, since the next line dereferences the sun that was resolved from
    // the "Sun" reference.
    ASSERT_TRUE(Environment::current().sun);
    EXPECT_EQ(Environment::current().sun->intensity, 0.5f);
    EXPECT_EQ(Lightmaps::count(), 1);
}

// Lightmap indices run on across scenes: the first scene takes 0 and 1, the second takes 2.
// Unloading the first empties its slots instead of closing the gap, so an index into a later
// scene's maps stays valid.
TEST_F(SceneLookTest, AdditiveScenesAppendTheirLightmaps)
{
    Scene* first = Scenes::Create("first");
    first->Data<SceneLightmaps>().textures = {New<Texture>(1, 1), New<Texture>(2, 2)};
    EXPECT_EQ(Lightmaps::count(), 2);
    Scene* second = Scenes::Create("second");
    second->Data<SceneLightmaps>().textures = {New<Texture>(3, 3)};
    EXPECT_EQ(Lightmaps::count(), 3);
    Scenes::Unload(first);
    Step();
    EXPECT_EQ(Lightmaps::At(2)->width(), 3) << "the places of later scenes stay";
    EXPECT_FALSE(Lightmaps::At(0));
}

// Each cube but the floor has one reason to be left out: glass its material, aside its offset of 4
// against a size of 1, ignored its layer 9, whose bit is in the mask.
TEST_F(SceneLookTest, ProjectorsThrowTheirMaterialOntoSolidThingsInReach)
{
    AddCamera("camera");
    AddCube("floor");
    AddCube("glass", {}, Lit(3000));
    AddCube("aside", {4, 0, 0});
    AddCube("ignored")->sceneObject()->setLayer(9);
    SceneObject* object = SceneObject::Make("projector");
    // Ten units up and turned 90 degrees about x, the projector looks straight down at the floor.
    object->transform()->SetLocal({0, 10, 0}, FromEuler(90, 0, 0), Vector3(1));
    auto* projector = object->AddComponent<Projector>();
    projector->orthographic = true;
    projector->orthographicSize = 1;
    projector->ignoredLayers = 1 << 9;
    projector->material = Lit();
    // The name is how the loop below tells projected draws from ordinary ones.
    projector->material->setName("shadow");
    Step();
    std::vector<std::string> thrown;
    for (const RecordedStep& step : Record())
        if (step.material && step.material->name() == "shadow")
            thrown.push_back(step.text);
    EXPECT_THAT(thrown, ElementsAre("floor"));
}

TEST_F(SceneLookTest, GuiElementsFlowAndAnswerOncePerPress)
{
    AddCamera("camera");
    auto* panel = SceneObject::Make("panel")->AddComponent<Panel>();
    Step();
    EXPECT_EQ(Find(RecordedStep::Gui, "left").rect.width, 150);
    // The area starts at x 10 and "left" is 150 wide, so the next element in the row begins at
    // 160.
    EXPECT_EQ(Find(RecordedStep::Gui, "right").rect.x, 160);
    const Rect button = Find(RecordedStep::Gui, "Go").rect;
    EXPECT_EQ(button.x, 10);
    EXPECT_EQ(button.height, 100);
    // The row is 30 high, set by "left", and the space adds 5.
    EXPECT_EQ(button.y, Find(RecordedStep::Gui, "right").rect.y + 35);
    EXPECT_EQ(panel->presses, 0);
    Gui::Press("Go");
    Steps(2);
    EXPECT_EQ(panel->presses, 1);

    const Rect field = Find(RecordedStep::Gui, "abc").rect;
    // Mouse positions count up from the bottom of the screen while GUI rectangles count down from
    // the top, hence the flip. The 2 puts the click just inside the field.
    Input::PostMousePosition({field.x + 2, Screen::height() - field.y - 2});
    Input::PostMouseButton(0, true);
    Step();
    Input::PostText("你好吗");
    Input::PostKey(Key::Backspace, true);
    Input::PostText("!");
    Step();
    // "abc" has room for two more characters, so the third is dropped; backspace removes the
    // second and "!" follows. The limit counts characters, not bytes.
    EXPECT_EQ(panel->typed, "abc你!") << "five at most, and a backspace takes a whole character";
    EXPECT_THROW(Gui::Space(1), std::logic_error) << "outside the pass";
    EXPECT_THROW(Gui::BeginHorizontal(), std::logic_error);

    panel->setEnabled(false);
    Step();
    // Begin and end come from separate calls, so Record must hand out the same container both
    // times.
    EXPECT_TRUE(std::none_of(Record().begin(), Record().end(),
                             [](auto& step) { return step.kind == RecordedStep::Gui; }));
}

// The log prints the whole tree, indented by depth and with "- " before inactive objects. The
// screen shows one level at a time, with the child count in brackets. Captions are matched
// exactly, leading spaces included, so changing the indentation breaks the presses too.
TEST_F(SceneLookTest, TheInspectorListsTheScenesInTheLogAndLevelByLevelOnTheScreen)
{
    SceneObject* root = SceneObject::Make("root");
    SceneObject::Make("child", root->transform())->SetActive(false);
    AddCamera("eye")->transform()->SetParent(root->transform());
    const Ref<SceneObject> inspector = SceneObject::Make("inspector");
    inspector->AddComponent<HierarchyInspector>();
    Scenes::Persist(inspector);
    const auto shown = []
    {
        std::vector<std::string> captions;
        for (const RecordedStep& step : Record())
            if (step.kind == RecordedStep::Gui)
                captions.push_back(step.text);
        return captions;
    };
    Step();
    EXPECT_EQ(TakeLog("root:"), "root: Transform\n  - child: Transform\n  eye: Transform Camera\ninspector: "
                                "Transform HierarchyInspector\n");
    EXPECT_THAT(shown(), ElementsAre("Close", "   root (2)", "   inspector (0)"));
    Gui::Press("   root (2)");
    Steps(2);
    EXPECT_THAT(shown(), ElementsAre("Close", "Up", " root: Transform", "   - child (0)", "   eye (0)"));
    root->transform()->GetChild(0)->sceneObject()->SetActive(true);
    Gui::Press("Up");
    Steps(2);
    EXPECT_THAT(shown(), ElementsAre("Close", "   root (2)", "   inspector (0)"));
    // Enough top-level objects to overflow one page, so "More" moves on and root drops out of
    // view.
    for (int i = 0; i < 100; ++i)
        SceneObject::Make("more");
    Gui::Press("More");
    Steps(2);
    EXPECT_THAT(shown(), testing::Not(testing::Contains("   root (2)")));
    Gui::Press("Close");
    Steps(2);
    // The reference is still held, yet tests false once closing has destroyed the object.
    EXPECT_FALSE(inspector);
    EXPECT_THAT(shown(), ElementsAre());
}

TEST_F(SceneLookTest, TheScreenHoldsClearColoursOrWhatATestPutsThere)
{
    Camera* camera = AddCamera("camera");
    camera->clearMode = CameraClear::Color;
    camera->backgroundColor = {0, 0.2f, 1, 1};
    Step();
    Ref<Texture> capture = Graphics::Capture();
    // Green 0.2 becomes 0.2 * 255 = 51.
    EXPECT_EQ(capture->pixels()[5], Color32(0, 51, 255, 255));
    std::vector<Color32> pixels(std::size_t(capture->width()) * capture->height(), Color32{1, 2, 3, 4});
    pixels[0] = {9, 9, 9, 9};
    // No step may run between this and the capture, as the camera's clear would paint over the
    // pixels.
    NullDevice::Current().SetScreen(pixels);
    capture = Graphics::Capture();
    EXPECT_EQ(capture->pixels()[0], Color32(9, 9, 9, 9));
    EXPECT_EQ(capture->pixels()[1], Color32(1, 2, 3, 4));
}

TEST_F(SceneLookTest, TemporaryTexturesComeBackFromThePool)
{
    Ref<RenderTexture> first = RenderTexture::GetTemporary({100, 50, 0, RenderFormat::Default, 0});
    EXPECT_EQ(first->samples(), 1) << "0 means one";
    first->setName("blur");
    // Kept as a plain number because the reference is dropped before the comparison.
    int id = first->id();
    RenderTexture::ReleaseTemporary(first);
    // A second release must not pool the texture twice, or second and third below would be the
    // same object.
    RenderTexture::ReleaseTemporary(first); // once too often
    first = nullptr;
    Ref<RenderTexture> second = RenderTexture::GetTemporary({100, 50});
    Ref<RenderTexture> third = RenderTexture::GetTemporary({100, 50});
    EXPECT_EQ(second->id(), id);
    // Reuse keeps the id but wipes the name given by the previous user.
    EXPECT_EQ(second->name(), "");
    EXPECT_NE(third, second);
    // Sizes below one are raised to one.
    EXPECT_EQ(RenderTexture(0, -5).height(), 1);
}
