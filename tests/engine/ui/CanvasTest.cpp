/*
 * Checks how a canvas gets its size and its place, and which of its graphics are drawn, in which
 * order and with what alpha. The fixture supplies a canvas, Add puts objects below it, and Drawn
 * returns the names of what is drawn in order. Settings are often changed between two calls of
 * Drawn without a frame in between, so they have to count at once. The details in draws are read
 * after a call of Drawn, which brings them up to date.
 */
#include "engine/objects/Layers.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/RawImage.h"
#include "tests/engine/ui/UIFixture.h"

using testing::ElementsAre;
using testing::FloatNear;

class CanvasTest : public UITest
{
};

TEST_F(CanvasTest, TheScalerFollowsTheScreenAndItsSettings)
{
    auto* scaler = canvas->AddComponent<CanvasScaler>();
    scaler->setScaleMode(ScaleMode::WithScreenSize);
    scaler->setReferenceResolution({1280, 720});
    struct Case
    {
        int width, height;
        float match, factor;
    };
    // The reference is 1280 by 720. A screen of 2400 by 1080 gives 2400 / 1280 = 1.875 by width
    // and 1080 / 720 = 1.5 by height. A match of 0.5 takes their geometric mean, not the
    // arithmetic one.
    const Case cases[] = {{1280, 720, 0, 1},
                          {2400, 1080, 0, 1.875f},
                          {2400, 1080, 1, 1.5f},
                          {2400, 1080, 0.5f, std::sqrt(1.875f * 1.5f)},
                          {960, 720, 0, 0.75f}};
    for (auto [width, height, match, factor] : cases)
    {
        Screen::SetResolution(width, height, false);
        Step();
        scaler->setMatchWidthOrHeight(match);
        EXPECT_FLOAT_EQ(canvas->scaleFactor(), factor);
        // The canvas measures itself in units, pixels divided by the factor: 2400 / 1.875 = 1280.
        // Its world corners stay in pixels and span the whole screen.
        EXPECT_NEAR(canvas->rectTransform()->size().x, width / factor, 1e-3);
        EXPECT_NEAR(canvas->rectTransform()->size().y, height / factor, 1e-3);
        auto corners = canvas->rectTransform()->worldCorners();
        EXPECT_LT(glm::distance(corners[0], Vector3(0, 0, 0)), 0.01f);
        EXPECT_LT(glm::distance(corners[2], Vector3(width, height, 0)), 0.01f);
    }
    scaler->setScaleMode(ScaleMode::ToFit);
    EXPECT_EQ(canvas->scaleFactor(), 0.75f); // the last one is narrow
    Screen::SetResolution(2400, 1080, false);
    Step();
    // Fitting takes the smaller of the two ratios, here the 1.5 of the height, and 0.75 of the
    // width on the narrow screen before.
    EXPECT_EQ(canvas->scaleFactor(), 1.5f);
    Screen::SetResolution(960, 720, false);
    Step();
    scaler->setScaleMode(ScaleMode::PhysicalSize);
    scaler->setScaleFactor(2);
    EXPECT_EQ(canvas->scaleFactor(), 2);
    EXPECT_EQ(canvas->rectTransform()->size(), Vector2(480, 360));
}

TEST_F(CanvasTest, ThroughACameraItFillsTheView)
{
    auto* camera = SceneObject::Make("camera")->AddComponent<Camera>();
    camera->transform()->setPosition({5, -3, 2});
    camera->transform()->setEulerAngles({10, 30, 0});
    canvas->setRenderMode(RenderMode::ScreenCamera);
    canvas->setWorldCamera(camera);
    for (bool orthographic : {false, true})
    {
        camera->orthographic = orthographic;
        // Moving the camera after the canvas was attached shows that the canvas follows it. The
        // second round changes the projection alone.
        camera->transform()->setPosition({1, 2, 3});
        Step();
        auto corners = canvas->rectTransform()->worldCorners();
        Vector3 low = camera->WorldToScreenPoint(corners[0]), high = camera->WorldToScreenPoint(corners[2]);
        // Corner 0 is the lower left and corner 2 the upper right. The z of 10 is the distance
        // from the camera, which this test leaves at its default.
        EXPECT_LT(glm::distance(low, Vector3(0, 0, 10)), 0.05f);
        EXPECT_LT(glm::distance(high, Vector3(1280, 720, 10)), 0.05f);
        EXPECT_EQ(canvas->rectTransform()->size(), Vector2(1280, 720));
    }
}

TEST_F(CanvasTest, DrawsBySortingOrderThenHierarchy)
{
    Add<RawImage>("a");
    auto& b = Add<RawImage>("b");
    Add<RawImage>("b1", {10, 10}, {0, 0}, b.transform());
    auto& layer = Add<Canvas>("layer");
    layer.setSortingOrder(-1);
    Add<RawImage>("layered", {10, 10}, {0, 0}, layer.transform());
    Add<RawImage>("c");
    Step();
    // Parents come before their children and siblings go in order. The sorting order of -1 has no
    // effect until the nested canvas overrides sorting.
    EXPECT_THAT(Drawn(), ElementsAre("a", "b", "b1", "layered", "c"));
    layer.setOverrideSorting(true);
    EXPECT_THAT(Drawn(), ElementsAre("layered", "a", "b", "b1", "c"));
    b.transform()->SetAsFirstSibling();
    EXPECT_THAT(Drawn(), ElementsAre("layered", "b", "b1", "a", "c"));
    layer.setEnabled(false); // hides what is below it
    b.sceneObject()->SetActive(false);
    EXPECT_THAT(Drawn(), ElementsAre("a", "c"));
    canvas->setEnabled(false);
    EXPECT_THAT(Drawn(), ElementsAre());
}

TEST_F(CanvasTest, TheLayerOfTheNearestCanvasCounts)
{
    auto* camera = SceneObject::Make("camera")->AddComponent<Camera>();
    camera->cullingMask = Layers::Bit(Layers::c_ui);
    canvas->setRenderMode(RenderMode::ScreenCamera);
    canvas->setWorldCamera(camera);
    Add<RawImage>("a"); // its own layer does not matter
    auto& page = Add<Canvas>("page");
    Add<RawImage>("paged", {10, 10}, {0, 0}, page.transform());
    Step();
    EXPECT_THAT(Drawn(camera), ElementsAre());
    // Setting the layer does not reach the nested canvas, so what lies below page stays hidden
    // until page gets the layer itself.
    canvas->sceneObject()->setLayer(Layers::c_ui);
    EXPECT_THAT(Drawn(camera), ElementsAre("a"));
    page.sceneObject()->setLayer(Layers::c_ui);
    EXPECT_THAT(Drawn(camera), ElementsAre("a", "paged"));
    EXPECT_TRUE(page.isShown());
    // The mask now holds the lowest bit alone, which leaves out the layer of page.
    camera->cullingMask = 1;
    EXPECT_FALSE(page.isShown());
}

TEST_F(CanvasTest, AlphasOfColourRendererAndGroupsMultiply)
{
    auto& outer = Add<CanvasGroup>("outer");
    outer.alpha = 0.5f;
    auto& inner = Add<CanvasGroup>("inner", {10, 10}, {0, 0}, outer.transform());
    inner.alpha = 0.5f;
    // Two groups on one object both count, also when the first of them ignores the groups above.
    inner.sceneObject()->AddComponent<CanvasGroup>()->alpha = 0.8f;
    auto& image = Add<RawImage>("image", {10, 10}, {0, 0}, inner.transform());
    image.setColor({1, 1, 1, 0.4f});
    image.setRendererAlpha(0.5f);
    Step();
    Drawn();
    ASSERT_EQ(draws().size(), 1u);
    EXPECT_FLOAT_EQ(draws()[0]->color.a, 0.5f * 0.5f * 0.8f * 0.5f);
    // The colour's own alpha travels in the vertices as a byte, 0.4 * 255 = 102. The groups and
    // the renderer's alpha are in the colour of the draw: 0.5 * 0.5 * 0.8 * 0.5 = 0.1.
    EXPECT_EQ(draws()[0]->vertices[0].color.a, 102);
    inner.ignoreParentGroups = true;
    Drawn();
    EXPECT_FLOAT_EQ(draws()[0]->color.a, 0.5f * 0.8f * 0.5f);
    outer.alpha = 0;
    inner.ignoreParentGroups = false;
    EXPECT_THAT(Drawn(), ElementsAre());

    image.CrossFadeAlpha(1, 0.1f, true);
    Clock::setTimeScale(0);
    Step(0.05);
    // The fade runs from 0.5 to 1 and ignores the time scale, so half of its 0.1 s gives 0.75
    // although the clock stands still.
    EXPECT_FLOAT_EQ(image.rendererAlpha(), 0.75f);
    Step(0.05);
    EXPECT_EQ(image.rendererAlpha(), 1);
    // Without a duration the new alpha holds at once, with no frame needed. Fades leave the alpha
    // of the colour alone.
    image.CrossFadeAlpha(0, 0, false);
    EXPECT_EQ(image.rendererAlpha(), 0);
    EXPECT_EQ(image.color().a, 0.4f);
}
