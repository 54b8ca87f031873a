/*
 * Checks when cameras draw and call their hooks, and how they clear, project, pick shaders and
 * treat a minimised window. The hook components and some handlers append a line to one shared
 * list, s_heard, while the null device records the drawing; tests compare both with the expected
 * order. SetUp empties the list, so a test sees its own calls alone.
 */
#include "engine/device/Screen.h"
#include "engine/device/Window.h"
#include "engine/objects/Register.h"
#include "engine/rendering/camera/CameraHooks.h"
#include "engine/rendering/light/Environment.h"
#include "engine/rendering/materials/ShaderGlobals.h"
#include "tests/engine/rendering/RenderFixture.h"

#include <SDL.h>

using testing::ElementsAre;

namespace
{
std::vector<std::string> s_heard;

/// Changes a global for its own camera only, as fog and tint components do.
class TintHook : public Component, public CameraHook
{
    REGISTERED(TintHook)

public:
    float tint = 1;
    // Lets a test run code of its own in the middle of a camera's rendering.
    Action<> before;

    // Keeps the old global before overwriting it, for AfterRender to put back. The call of
    // `before` has to stay last: a test destroys this very component in it, and members may be
    // gone afterwards.
    void BeforeRender() override
    {
        s_heard.push_back("before " + name());
        m_old = ShaderGlobals::GetFloat("_Tint");
        ShaderGlobals::SetFloat("_Tint", tint);
        before();
    }
    void AfterRender() override
    {
        s_heard.push_back("after " + name());
        ShaderGlobals::SetFloat("_Tint", m_old);
    }

private:
    float m_old = 0;
};

class GreyHook : public Component, public ImageHook
{
    REGISTERED(GreyHook)

public:
    // When false, the hook leaves its destination untouched, so a test can see what the engine
    // does then.
    bool draws = true;
    void RenderImage(RenderTexture& source, RenderTexture* destination) override
    {
        s_heard.push_back("image " + name());
        if (draws)
            Graphics::Blit(&source, destination);
    }
};

class GridHook : public Component, public CameraRenderedHook
{
    REGISTERED(GridHook)

public:
    // Hears of cameras on other objects too: the depth test puts it on an object without a camera
    // and still expects a call for each of three cameras.
    void OnCameraRendered(Camera& camera) override
    {
        s_heard.push_back("rendered " + camera.name());
        LinePoint points[]{{Vector3(0)}, {Vector3(1)}};
        Ref<Material> material = New<Material>(Shader::Find("Hidden/Internal-Colored"));
        Graphics::DrawLines(*material, 0, transform()->localToWorld(), points);
    }
};

REGISTER(TintHook, Component) {}
REGISTER(GreyHook, Component) {}
REGISTER(GridHook, Component) {}
} // namespace

class CameraTest : public RenderTest
{
protected:
    void SetUp() override
    {
        RenderTest::SetUp();
        s_heard.clear();
    }
};

// Lower depth draws first, and the two cameras of depth 1 keep the order in which they were added.
// Around one camera the calls run: onPreRender, BeforeRender, AfterRender, OnCameraRendered.
TEST_F(CameraTest, DrawsByDepthWithEachCamerasHooksAroundIt)
{
    Camera* late = AddCamera("late", 1);
    Camera* early = AddCamera("early", -1);
    AddCamera("alsoLate", 1);
    late->sceneObject()->AddComponent<TintHook>()->tint = 5;
    SceneObject::Make("grid")->AddComponent<GridHook>();
    AddCube("cube");
    Camera::onPreRender.Add([](Camera* camera) { s_heard.push_back("about " + camera->name()); });
    ShaderGlobals::SetFloat("_Tint", 2);
    Step();
    EXPECT_THAT(s_heard, ElementsAre("about early", "rendered early", "about late", "before late",
                                     "after late", "rendered late", "about alsoLate", "rendered alsoLate"));

    std::vector<std::string> order;
    // Each camera leaves two steps, the cube and then the grid's lines. For "late" the cube is
    // drawn under tint 5, but the lines come after AfterRender has restored 2, hence "late 5",
    // "late 2".
    for (const RecordedStep& step : Record())
        if (step.kind == RecordedStep::Draw || step.kind == RecordedStep::Lines)
            order.push_back(step.camera->name() + " " + std::to_string(int(step.GetFloat("_Tint"))));
    EXPECT_THAT(order, ElementsAre("early 2", "early 2", "late 5", "late 2", "alsoLate 2", "alsoLate 2"));
    EXPECT_EQ(early->isActiveAndEnabled(), true);
}

// The hook disables one waiting camera, destroys another and then its own object, all while the
// engine is going through its cameras. Nothing more may be heard after that, not even the "after"
// of the camera that had begun.
TEST_F(CameraTest, HooksMayEndAnyCameraTheirOwnIncluded)
{
    Camera* first = AddCamera("first");
    Camera* second = AddCamera("second", 1);
    Camera* third = AddCamera("third", 2);
    auto* hook = first->sceneObject()->AddComponent<TintHook>();
    hook->before = [&]
    {
        second->setEnabled(false);
        DestroyNow(third->sceneObject());
        DestroyNow(first->sceneObject());
    };
    Step();
    EXPECT_THAT(s_heard, ElementsAre("before first"));
    Step();
    // With no camera left to draw, a record that is not empty may begin with nothing but a change
    // of target.
    EXPECT_TRUE(Record().empty() || Record().front().kind == RecordedStep::Target);
}

TEST_F(CameraTest, ImageHooksFormAChainAndNothingDrawnMeansACopy)
{
    Camera* camera = AddCamera("camera");
    Ref<RenderTexture> target = New<RenderTexture>(100, 50, 24);
    target->setName("target");
    camera->setTarget(target);
    camera->sceneObject()->AddComponent<GreyHook>();
    camera->sceneObject()->AddComponent<GreyHook>()->draws = false;
    Step();
    // The pointers lead into the device's record, so no further frame may run before they are
    // read.
    std::vector<const RecordedStep*> passes;
    for (const RecordedStep& step : Record())
        if (step.kind == RecordedStep::FullScreen)
            passes.push_back(&step);
    ASSERT_EQ(passes.size(), 2u); // the first hook's own, then the engine's copy
    EXPECT_EQ(passes[0]->sourceSize, Vector2(100, 50));
    // The first hook writes to a picture in between, not to the camera's target. The second hook
    // draws nothing, so the engine copies that picture on, and the chain still ends in the target.
    EXPECT_NE(passes[0]->target, target);
    EXPECT_EQ(passes[1]->source, passes[0]->target);
    EXPECT_EQ(passes[1]->target, target);
}

// A disabled camera is left out of the frame, yet an explicit Render draws at once and calls the
// hooks on its object.
TEST_F(CameraTest, RendersOnRequestWithHooksWhileDisabled)
{
    Camera* camera = AddCamera("camera");
    camera->setEnabled(false);
    camera->sceneObject()->AddComponent<TintHook>();
    AddCube("cube");
    Step();
    EXPECT_TRUE(s_heard.empty());
    camera->Render();
    EXPECT_THAT(s_heard, ElementsAre("before camera", "after camera"));
    EXPECT_THAT(Drawn(camera), ElementsAre("cube"));
}

TEST_F(CameraTest, AHookThatRendersItsOwnCameraComesToAnEnd)
{
    AddCamera("mirror");
    // Render raises onPreRender, whose handler calls Render again. Unless the inner call is
    // refused, this would recurse without end; afterwards no camera may be left behind as the
    // current one.
    Camera::onPreRender.Add([](Camera* camera) { camera->Render(); });
    Step();
    TakeLog("\"mirror\" is not drawn");
    EXPECT_FALSE(Camera::current());
}

TEST_F(CameraTest, ClearsAsItsModeSays)
{
    // Without a sky material the Skybox mode would have nothing to draw, and its case could not be
    // told from Color.
    Environment::current().skybox = New<Material>(Shader::Find("Skybox/Panorama"));
    struct
    {
        CameraClear mode;
        bool color, depth, sky;
    } cases[] = {{CameraClear::Skybox, true, true, true},
                 {CameraClear::Color, true, true, false},
                 {CameraClear::Depth, false, true, false},
                 {CameraClear::Nothing, false, false, false}};
    Camera* camera = AddCamera("camera");
    for (auto& one : cases)
    {
        camera->clearMode = one.mode;
        Step();
        // A frame may clear in several steps, so the flags gather what its steps did before they
        // are compared.
        bool color = false, depth = false, sky = false;
        for (const RecordedStep& step : Record())
        {
            if (!step.camera)
                continue; // the engine's own, where nobody else clears the screen
            color |= step.kind == RecordedStep::Clear && step.clearsColor;
            depth |= step.kind == RecordedStep::Clear && step.clearsDepth;
            sky |= step.kind == RecordedStep::Skybox;
        }
        EXPECT_EQ(std::tie(color, depth, sky), std::tie(one.color, one.depth, one.sky)) << int(one.mode);
    }
}

TEST_F(CameraTest, ProjectsBothWaysAndStaysFinite)
{
    Camera* camera = AddCamera("camera", 0, {0, 0, 0});
    Ref<RenderTexture> target = New<RenderTexture>(200, 100);
    camera->setTarget(target);
    camera->transform()->setEulerAngles({0, 90, 0}); // looks along +x; -z is to its right
    // The expected values follow from a half angle of 30 degrees and the target's aspect of 2. At
    // distance 10 the upper edge lies 10 * tan 30 = 5.77 up and the right edge twice as far out,
    // 11.55. The orthographic view reaches 5 up and 10 sideways, and +z is on the left, so (10, 5,
    // 10) lands at (0, 1).
    struct
    {
        bool orthographic;
        Vector3 world, viewport;
    } cases[] = {{false, {10, 0, 0}, {0.5f, 0.5f, 10}},
                 {false, {10, 10 * std::tan(glm::radians(30.0f)), 0}, {0.5f, 1, 10}},
                 {false, {10, 0, -20 * std::tan(glm::radians(30.0f))}, {1, 0.5f, 10}},
                 {true, {10, 5, 10}, {0, 1, 10}},
                 {true, {-7, 0, 0}, {0.5f, 0.5f, -7}}};
    for (auto& one : cases)
    {
        camera->orthographic = one.orthographic;
        // The third component is the distance along the view, negative behind the camera. The way
        // back to the world needs it.
        Vector3 viewport = camera->WorldToViewportPoint(one.world);
        EXPECT_LT(glm::distance(viewport, one.viewport), 1e-4f) << viewport.x << " " << viewport.y;
        EXPECT_LT(glm::distance(camera->ViewportToWorldPoint(viewport), one.world), 1e-3f);
        Vector3 screen = camera->WorldToScreenPoint(one.world);
        // Screen coordinates are the viewport's times the target's 200 by 100 pixels, with the
        // distance left as it is.
        EXPECT_LT(glm::distance(screen, one.viewport * Vector3(200, 100, 1)), 1e-2f);
    }
    camera->orthographic = false;
    EXPECT_LT(camera->WorldToViewportPoint({-10, 0, 0}).z, 0);
    // A point at the camera itself has distance zero, where a plain perspective division would
    // give infinity or NaN.
    EXPECT_TRUE(IsFinite(camera->WorldToScreenPoint(camera->transform()->position())));
    // Pixel (100, 50) is the middle of the target, so its ray runs straight along the view.
    Ray ray = camera->ScreenPointToRay({100, 50, 0});
    EXPECT_LT(glm::distance(ray.direction, Vector3(1, 0, 0)), 1e-4f);

    Frustum planes = camera->frustum();
    EXPECT_TRUE(Overlaps(planes, Bounds{{10, 0, 0}, Vector3(1)}));
    EXPECT_FALSE(Overlaps(planes, Bounds{{-10, 0, 0}, Vector3(1)}));
    EXPECT_GT(planes[4].DistanceTo({10, 0, 0}), 0) << "planes face inwards";
}

// The aspect comes from the screen, then from the target: 300 / 100 = 3. Once set by hand it stays
// 2, whatever target follows.
TEST_F(CameraTest, AspectFollowsTheTargetUntilItIsSet)
{
    Camera* camera = AddCamera("camera");
    EXPECT_FLOAT_EQ(camera->aspect(), float(Screen::width()) / Screen::height());
    camera->setTarget(New<RenderTexture>(300, 100));
    EXPECT_FLOAT_EQ(camera->aspect(), 3);
    camera->setAspect(2);
    camera->setTarget(nullptr);
    EXPECT_FLOAT_EQ(camera->aspect(), 2);
}

TEST_F(CameraTest, ReplacementShaderDrawsTaggedMaterialsOnly)
{
    Camera* camera = AddCamera("camera");
    Ref<Material> tagged = Lit(), untagged = Lit();
    // Sets the tag and takes it away again, so this material must be skipped like one that never
    // had it.
    for (const char* value : {"a", ""}) // none gives the shader's own back
        untagged->SetOverrideTag("Kind", value);
    tagged->SetOverrideTag("Kind", "a");
    AddCube("tagged", Vector3(0), tagged);
    AddCube("untagged", Vector3(1, 0, 0), untagged);
    camera->SetReplacementShader(Shader::Find("Hidden/Internal-Colored"), "Kind");
    Step();
    EXPECT_THAT(Drawn(), ElementsAre("tagged"));
    EXPECT_EQ(Find(RecordedStep::Draw).shader->name(), "Hidden/Internal-Colored");
}

TEST_F(CameraTest, AMinimisedWindowDrawsNothing)
{
    // SDL reads the hint when its video part starts, so it has to come before the window is
    // opened. The offscreen driver needs no display.
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    const Result<void> opened = Window::Open("test");
    ASSERT_TRUE(opened) << opened.error();
    AddCamera("camera");
    auto* cube = AddCube("cube");
    Steps(2);
    EXPECT_FALSE(Record().empty());
    for (bool hidden : {true, false})
    {
        SDL_Event pushed{
            .window = {.type = SDL_WINDOWEVENT,
                       .event = Uint8(hidden ? SDL_WINDOWEVENT_MINIMIZED : SDL_WINDOWEVENT_RESTORED)}};
        // The event goes through SDL's own queue, as a real one would. Several frames follow, so
        // that it has been taken in before the last frame's record is judged.
        SDL_PushEvent(&pushed);
        Steps(3);
        EXPECT_EQ(Record().empty(), hidden);
        // Being drawn and counting as visible are kept apart: the cube stays visible although
        // nothing is recorded while the window is hidden.
        EXPECT_TRUE(cube->isVisible()) << "or streaming would take it away";
    }
    Window::Close();
}
