/*
 * Draws small scenes through the real graphics device and judges the pixels, so shaders, lights,
 * effects and the order of cameras are tested by what can be seen. A test builds its scene, takes
 * a picture, usually with Look, and compares colours at points given in world coordinates. Most
 * tests compare two places or two moments rather than exact colours. The last ones run frames
 * while the driver is still at work and check that nothing vanishes, stalls or flickers meanwhile.
 */
#include "engine/io/LocalRead.h"
#include "engine/objects/Register.h"
#include "engine/rendering/camera/CameraHooks.h"
#include "engine/rendering/effects/ColorCorrectionRamp.h"
#include "engine/rendering/effects/FastBloom.h"
#include "engine/rendering/effects/PostDepthOfField.h"
#include "engine/rendering/effects/PostProcessVolume.h"
#include "engine/rendering/gl/GlWarmUp.h"
#include "engine/rendering/light/RenderQuality.h"
#include "engine/rendering/materials/ShaderGlobals.h"
#include "engine/rendering/renderers/MirrorFloor.h"
#include "engine/rendering/renderers/ReflectiveWater.h"
#include "engine/rendering/renderers/TrailRenderer.h"
#include "tests/engine/rendering/GlFixture.h"

#include <thread>

namespace
{
/// Leaves the picture as it is, but makes its camera draw aside first.
class PlainHook : public Component, public ImageHook
{
    REGISTERED(PlainHook)

public:
    // Draws nothing, so the engine copies the picture on by itself.
    void RenderImage(RenderTexture&, RenderTexture*) override {}
};

REGISTER(PlainHook, Component) {}

constexpr float c_pi = 3.14159265f;

/// Round things with a picture's coordinates, to judge light and edges by.
Ref<Mesh> Ball(float height = 1)
{
    constexpr int c_across = 32, c_up = 24;
    Ref<Mesh> mesh = New<Mesh>();
    std::vector<Vector3> corners, normals;
    std::vector<Vector2> uv;
    std::vector<std::uint32_t> triangles;
    // Both loops include their last value, giving 25 rows of 33 points. The first and last column
    // share their places but have u = 0 and u = 1, so that a picture can close around the ball.
    for (int row = 0; row <= c_up; ++row)
        for (int column = 0; column <= c_across; ++column)
        {
            // Row 12 is the equator, rows 0 and 24 are the poles; `along` makes one full turn.
            float along = column * 2 * c_pi / c_across, up = (row - c_up / 2) * c_pi / c_up;
            Vector3 way(std::sin(along) * std::cos(up), std::sin(up), std::cos(along) * std::cos(up));
            corners.push_back(way * Vector3(0.5f, 0.5f * height, 0.5f));
            // Stretching a ball tilts its normals the other way, so they are divided by the scale
            // that the corners are multiplied by.
            normals.push_back(Normalized(way / Vector3(1, height, 1)));
            uv.emplace_back(column / float(c_across), row / float(c_up));
            // The last row and column begin no cell. From a corner, + 1 is the next column, + 33
            // the next row and + 34 the one across, which makes two triangles for each cell.
            if (row < c_up && column < c_across)
                for (int corner : {0, c_across + 2, c_across + 1, 0, 1, c_across + 2})
                    triangles.push_back(row * (c_across + 1) + column + corner);
        }
    mesh->setVertices(corners);
    mesh->setNormals(normals);
    mesh->setUv(uv);
    mesh->setTriangles(triangles);
    return mesh;
}

class LooksTest : public GlTest
{
protected:
    void SetUp() override
    {
        GlTest::SetUp();
        Environment& look = Environment::current();
        look.ambientLight = {0.45f, 0.47f, 0.52f, 1};
        look.fogColor = {0.75f, 0.82f, 0.9f, 1};
        // The sun is warm, with more red than blue. Tests that compare the two channels rely on
        // it.
        AddSun({40, 30, 0})->color = {0.9f, 0.85f, 0.75f, 1};
    }

    MeshRenderer* AddBall(Vector3 position, const std::string& shader, float size = 2.4f)
    {
        Ref<Material> material = MaterialOf("X_Shader/" + shader);
        material->setColor({0.8f, 0.45f, 0.3f, 1});
        MeshRenderer* renderer = AddCube("ball", position, material);
        // Takes the cube's object and swaps its mesh. The ball is 1 across before scaling, so the
        // default size gives a radius of 1.2.
        renderer->GetComponent<MeshFilter>()->setSharedMesh(Ball());
        renderer->transform()->setLocalScale(Vector3(size));
        return renderer;
    }

    /// Draws frames as in play, where the driver works beside them, until `step` returns true.
    static void PlayUntil(const std::function<bool()>& step)
    {
        LocalRead::SetDeterministic(false);
        bool isDone = false;
        // A state that is never reached fails the test after a minute instead of hanging it.
        const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
        while (!isDone && std::chrono::steady_clock::now() < end)
        {
            isDone = step();
            // Leaves the driver some time between frames.
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        // Back to the setting that tests outside this loop run with.
        LocalRead::SetDeterministic(true);
        EXPECT_TRUE(isDone);
    }

    // Reads the last picture taken, so a picture must come first, and the camera must not have
    // moved since. Rows lie one after the other: in a picture 320 wide, the screen point (10.7,
    // 5.2) is pixel 5 * 320 + 10 = 1610. The point has to lie in view, as the index is not
    // checked.
    Color32 At(Vector3 world)
    {
        Vector3 at = camera->WorldToScreenPoint(world);
        return picture->pixels()[std::size_t(at.y) * picture->width() + int(at.x)];
    }
    /// How bright it is there, from 0 to 765.
    int LightAt(Vector3 world)
    {
        Color32 color = At(world);
        return color.r + color.g + color.b;
    }
};
} // namespace

TEST_F(LooksTest, BodiesTakeDyesAndEffects)
{
    // Two rows of five: i = 7 gives x = 7 % 5 * 3 - 6 = 0 in the lower row.
    auto place = [](int i) { return Vector3(i % 5 * 3 - 6, i < 5 ? 1.6f : -1.6f, 0); };
    int count = 0;
    // Each call takes the next place, so the order of the calls decides which ball the checks
    // below look at: 0 is plain, 1 dyed, 2 frozen and 9 grey.
    auto add = [&](const char* shader = "C_Charactar/PBR/Standard") -> Material&
    {
        MeshRenderer* ball = AddBall(place(count++), shader);
        ball->sharedMaterial()->EnableKeyword("_USE_CHARACTER_EFFECT");
        return *ball->sharedMaterial();
    };
    add();
    Ref<Texture> mask = New<Texture>(2, 1);
    // Without smoothing, the red and the green half of the mask meet in a hard edge, and each half
    // of the ball takes one dye alone.
    mask->filterMode = FilterMode::Point;
    mask->SetPixel(0, 0, {1, 0, 0});
    mask->SetPixel(1, 0, {0, 1, 0});
    Material& dyed = add();
    dyed.EnableKeyword("_MULTICOLOR");
    dyed.SetTexture("_MultiColorMask", mask);
    dyed.SetColor("_MultiColorR", {0.2f, 0.4f, 1, 1});
    dyed.SetColor("_MultiColorG", {0.3f, 1, 0.3f, 1});
    Material& frozen = add();
    frozen.SetFloat("_Frozen", 1);
    frozen.SetFloat("_Frezz", 0.85f);
    frozen.SetColor("_FrezzeColor", {0.58f, 0.65f, 0.85f, 1});
    frozen.SetColor("_FrozenRimColor", c_white);
    Material& struck = add();
    struck.SetFloat("_ElectricFlow", 1);
    struck.SetColor("_ElectricFlowColor", {0.21f, 0.32f, 0.88f, 1});
    struck.SetFloat("_ElectricFlowColorStrength", 4.37f);
    struck.SetFloat("_ElectricFlowWidth", 0.31f);
    struck.SetFloat("_ElectricFlowPowStrength", 1.5f);
    Material& shining = add();
    shining.SetFloat("_Shining", 1);
    shining.SetColor("_ShiningRimColor", {1, 0.8f, 0.2f, 1});
    shining.SetColor("_ShiningUpColor", {1, 0.9f, 0.5f, 1});
    shining.SetFloat("_ShiningStrength", 1);
    shining.SetFloat("_ShiningUpIntensity", 1);
    add("C_Charactar/YinYang");
    add("C_Charactar/Fur/FurUnlit");
    add("D_Effect/GhostEye");
    Material& edged = add();
    edged.SetFloat("_FresnelOn", 1);
    edged.SetColor("_FresnelColor", {0.2f, 1, 0.4f, 1});
    edged.SetFloat("_FresnelWidth", 0.5f);
    add("C_Charactar/Grey");
    Look("bodies");

    const Color32 plain = At(place(0)), ice = At(place(2)), grey = At(place(9));
    EXPECT_GT(plain.r, plain.b + 40);
    // A ball's picture is joined at the far side, so the two halves of the mask meet before the eye.
    const Color32 left = At(place(1) + Vector3(-0.9f, 0, 0)), right = At(place(1) + Vector3(0.4f, 0, 0));
    EXPECT_GT(left.g, left.b + 40);
    EXPECT_GT(right.b, right.g + 40);
    EXPECT_GT(ice.b, ice.r);
    // Equal red and blue under a warm sun and on an orange material: the shader has taken the
    // colour out.
    EXPECT_EQ(grey.r, grey.b);
}

TEST_F(LooksTest, OneBodyComesAsTheOtherGoes)
{
    const float now = float(Clock::realTime());
    auto add = [&](float x, Color color, Vector4 fade)
    {
        MeshRenderer* ball = AddBall({x, 0, 0}, "C_Charactar/PBR/Standard", 4);
        Ref<Material> material = ball->sharedMaterial();
        material->setColor(color);
        material->EnableKeyword("_USE_CHARACTER_EFFECT");
        material->SetFloat("_SrcBlend", 5);
        material->SetFloat("_DstBlend", 10);
        material->setRenderQueue(3000);
        material->SetVector("_ModelFadeParam", fade);
        // The sign of the third fade value tells the coming body from the going one; only the
        // coming one is given the 0.3 here.
        material->SetVector("_ModelFadeWaveParam", {3.5f, 0.03f, 0, fade.z > 0 ? 0.3f : 0.0f});
    };
    const Color old{1, 0.3f, 0.2f, 1}, next{0.2f, 0.4f, 1, 1};
    // Two pairs in one picture: on the left the change began 0.25 of its 0.55 seconds ago and is
    // about half done, on the right it began 2 seconds ago and is over.
    for (auto [x, start] : {std::pair(-3.0f, now - 0.25f), {3.0f, now - 2}})
    {
        add(x, old, {start, start + 0.55f, -4, -2});
        add(x, next, {start, start + 0.54f, 4, -2});
    }
    Look("cross-fade");
    EXPECT_GT(At({-3, -1, 0}).b, At({-3, -1, 0}).r) << "below the line the new one";
    EXPECT_GT(At({-3, 1.2f, 0}).r, At({-3, 1.2f, 0}).b) << "above it the old one";
    EXPECT_GT(At({3, 1.2f, 0}).b, At({3, 1.2f, 0}).r) << "the new one alone";
}

TEST_F(LooksTest, ABlockLeavesNoBlendingBehind)
{
    MeshRenderer* wall = AddWall({0, 0, 0}, MaterialOf("X_Shader/C_Charactar/PBR/Standard"));
    wall->sharedMaterial()->setColor({1, 1, 1, 0.2f});
    // The block brings blend factors, yet the wall must come out solid. Blended by its alpha of
    // 0.2, it would show a red of at most 0.2 * 255 = 51 over a background without red, well below
    // the 90 asked for.
    Ref<PropertyBlock> block = New<PropertyBlock>();
    block->SetFloat("_SrcBlend", 5);
    block->SetFloat("_DstBlend", 10);
    wall->SetPropertyBlock(block);
    Look("after-a-fade");
    EXPECT_GT(At({0, 0, 0}).r, 90);
}

TEST_F(LooksTest, XrayShowsWhoStandsBehindAWall)
{
    // Three balls behind the plane of the wall: this one and a plain one are covered by it, the
    // third stands at x = 5.5. The wall is 7 wide and ends at 3.5, so the third is seen directly.
    MeshRenderer* seen = AddBall({-2, 0, 4}, "C_Charactar/PBR/StandardXray");
    seen->sharedMaterial()->setRenderQueue(1999);
    AddBall({2, 0, 4}, "C_Charactar/PBR/Standard");
    AddBall({5.5f, 0, 4}, "C_Charactar/PBR/StandardXray")->sharedMaterial()->setRenderQueue(1999);
    AddCube("wall", {0, 0, 0}, MaterialOf("X_Shader/B_Scene/Building-Full-PBR"))
        ->transform()
        ->setLocalScale({7, 3, 0.5f});
    Look("xray");
    // Seen through the wall's front, which the ball's middle lies behind.
    auto through = [&](float x) { return At(Vector3(x, 0, 4)); };
    // The hidden ball shines through in blue, while at the plain one's place the wall keeps its
    // neutral colour.
    EXPECT_GT(through(-2).b, through(-2).r + 15);
    EXPECT_LT(std::abs(through(2).b - through(2).r), 30);
    EXPECT_GT(through(5.5f).r, through(5.5f).b) << "in the open it looks like anybody";
}

TEST_F(LooksTest, SnowRainAndMistChangeTheLand)
{
    camera->transform()->SetLocal({0, 4, -12}, FromEuler(14, 0, 0), Vector3(1));
    Environment& look = Environment::current();
    look.fog = true;
    look.fogStart = 20;
    look.fogEnd = 90;
    camera->backgroundColor = look.fogColor;
    auto add = [&](Vector3 position, Vector3 scale, Color color)
    {
        MeshRenderer* cube = AddCube("land", position, MaterialOf("X_Shader/B_Scene/Terrain-Full-PBR"));
        // Wide pieces are flat ground, the others round hills.
        cube->GetComponent<MeshFilter>()->setSharedMesh(scale.x > 10 ? Cube() : Ball());
        cube->transform()->setLocalScale(scale);
        cube->sharedMaterial()->setColor(color);
    };
    add({0, -0.5f, 20}, {80, 1, 80}, {0.4f, 0.5f, 0.25f, 1});
    // Scatters the hills without chance, so that pictures can be repeated: i = 4 gives x = 148 %
    // 19 - 9 = 6, z = 18 and a height of 2 + 1 = 3.
    for (int i = 0; i < 9; ++i)
        add({i * 37 % 19 - 9, 0.3f, i * 5 - 2}, {2.5f, 2 + i % 3, 2.5f}, {0.5f, 0.45f, 0.4f, 1});
    // A point on top of the ground, whose cube reaches up to y = 0. The same point is measured in
    // each weather.
    const Vector3 ground{1, 0, -4};
    Look("dry");
    const int dry = LightAt(ground);

    ShaderGlobals::EnableKeyword("_WEATHER_SNOW");
    // In this test the second value drives the snow and the first the rain; 1 is full strength and
    // 0.01 next to nothing.
    ShaderGlobals::SetVector("virad_weatherParams", {0.01f, 1, 0.01f, 0.01f});
    Look("snow");
    EXPECT_GT(LightAt(ground), dry + 150);
    ShaderGlobals::SetVector("virad_weatherParams", {0.01f, 0.01f, 0.01f, 0.01f});
    Look("before-snow");
    EXPECT_NEAR(LightAt(ground), dry, 40) << "it grows";

    // Keywords are global, so one weather has to be switched off before the next is judged.
    ShaderGlobals::DisableKeyword("_WEATHER_SNOW");
    ShaderGlobals::EnableKeyword("_WEATHER_WETNESS");
    ShaderGlobals::SetVector("virad_weatherParams", {1, 0.01f, 0.01f, 0.01f});
    Look("rain");
    EXPECT_NE(LightAt(ground), dry);
    ShaderGlobals::DisableKeyword("_WEATHER_WETNESS");

    ShaderGlobals::SetFloat("_HFogStart", 0);
    ShaderGlobals::SetFloat("_HFogEnd", 2);
    ShaderGlobals::SetColor("_HFogColor", {0.9f, 0.92f, 1, 1});
    Look("mist");
    EXPECT_GT(LightAt({3, 0, 20}), dry + 150);
    // Start and end are equal, so there is no height to spread the mist over. Dividing by it would
    // spoil the colour; the land must look dry again.
    ShaderGlobals::SetFloat("_HFogStart", 0.1f);
    ShaderGlobals::SetFloat("_HFogEnd", 0.1f);
    Look("no-mist");
    EXPECT_NEAR(LightAt(ground), dry, 3) << "a layer without height is none";
}

TEST_F(LooksTest, EachViewerHasItsOwnLight)
{
    // Without ambient light, what is seen comes from the lamps.
    Environment::current().ambientLight = c_black;
    constexpr int c_layer = 9;
    SceneObject* all = SceneObject::Make("viewers");
    // Builds a lamp, a camera and a wall under one root. Both lamps are directional, so distance
    // does not weaken them, and both walls lie on one layer: what keeps each camera to its own
    // lamp is the root they share. The stages stand 1000 apart, out of each other's view.
    auto stage = [&](float x, Color color)
    {
        SceneObject* root = SceneObject::Make("stage", all->transform());
        root->transform()->setPosition({x, 0, 0});
        auto* lamp = SceneObject::Make("lamp", root->transform())->AddComponent<Light>();
        lamp->type = LightType::Directional;
        lamp->color = color;
        auto* eye = SceneObject::Make("eye", root->transform())->AddComponent<Camera>();
        eye->transform()->setPosition({x, 0, -10});
        eye->clearMode = CameraClear::Color;
        eye->setTarget(New<RenderTexture>(8, 8, 24));
        AddWall({x, 0, 0}, Lit())->sceneObject()->setLayer(c_layer);
        return eye;
    };
    Camera* red = stage(-500, {1, 0, 0, 1});
    Camera* green = stage(500, {0, 1, 0, 1});
    // Made for one layer, it goes before the sun that reaches everything.
    auto* lamp = SceneObject::Make("lamp")->AddComponent<Light>();
    lamp->type = LightType::Directional;
    lamp->cullingMask = 1 << c_layer;
    lamp->color = {0, 0, 1, 1};
    // One wall lies on the lamp's layer and turns blue; the other stays on its default layer and
    // keeps the light of the sun.
    AddWall({-2, 0, 0}, Lit())->sceneObject()->setLayer(c_layer);
    AddWall({2, 0, 0}, Lit());
    Environment::current().sun = Light::active()[0];
    Look("lamps");
    auto middleOf = [](Camera& eye)
    {
        Color32 pixel[1];
        // Looks at the middle of the 8 by 8 target and reduces it to which channels are bright, so
        // small differences in shading do not matter.
        Graphics::device().ReadPixels(*eye.target(), 4, 4, 1, 1, pixel);
        return std::tuple(pixel[0].r > 200, pixel[0].g > 200, pixel[0].b > 200);
    };
    EXPECT_EQ(middleOf(*red), std::tuple(true, false, false));
    EXPECT_EQ(middleOf(*green), std::tuple(false, true, false));
    EXPECT_TRUE(ShowsAt({-2, 0, 0}, {0, 0, 255}));
    EXPECT_GT(At({2, 0, 0}).r, At({2, 0, 0}).b) << "the sun is warm";
}

TEST_F(LooksTest, WhatACameraDrewHidesWhatTheNextOneAdds)
{
    AddWall({0, 0, 0}, Lit());
    auto* behind = AddWall({0.7f, 0, 3}, Lit());
    behind->sceneObject()->setLayer(5);
    behind->sharedMaterial()->setColor({1, 0, 0, 1});
    // Layer 0 alone, so the red wall on layer 5 is left to the second camera.
    camera->cullingMask = 1;
    camera->sceneObject()->AddComponent<PlainHook>();
    Camera* second = AddCamera("second", 1);
    // The second camera clears nothing and so depends on the depth the first one left, although
    // that one drew aside because of its hook.
    second->clearMode = CameraClear::Nothing;
    second->cullingMask = 1 << 5;
    for (bool withEffects : {false, true})
    {
        if (withEffects)
            second->sceneObject()->AddComponent<PlainHook>();
        Look("two-cameras");
        // The red wall has no green. Had it been drawn over the one in front, green would be near
        // 0 here.
        EXPECT_GT(At({0.5f, 0, 0}).g, 60) << "the wall in front";
        EXPECT_LT(At({1.6f, 0, 3}).g, 20) << "the red one beside it";
    }
}

TEST_F(LooksTest, DepthOfFieldBlursWhatIsFar)
{
    // The far wall is 8 wide around x = 8, so its left edge is at 4; the near one is 2 wide around
    // -2, with its edge at -3. Those are the two edges measured below.
    for (auto [x, z] : {std::pair(-2.0f, 0.0f), {8.0f, 30.0f}})
        AddWall({x, 0, z}, Lit())->transform()->setLocalScale(Vector3(z > 0 ? 8 : 2));
    Look("sharp-distance");
    // Counts the half tones among 16 pixels across an upright edge. A sharp edge has none, a
    // blurred one has some.
    auto softness = [&](Vector3 edge)
    {
        // Pixels of a row that are neither background nor wall.
        Vector3 at = camera->WorldToScreenPoint(edge);
        int found = 0;
        for (int x = int(at.x) - 8; x < int(at.x) + 8; ++x)
        {
            int red = picture->pixels()[std::size_t(at.y) * picture->width() + x].r;
            found += red > 15 && red < 130;
        }
        return found;
    };
    // Measured before the effect is added, to show that the softness found later comes from it.
    EXPECT_EQ(softness({4, 0, 30}), 0);
    camera->sceneObject()->AddComponent<PostProcessLayer>();
    auto* volume = SceneObject::Make("volume")->AddComponent<PostProcessVolume>();
    volume->profile = New<PostProcessProfile>();
    auto* focus = volume->profile->Obtain<PostDepthOfField>();
    focus->enabled.Override(true);
    focus->focusDistance.Override(10);
    focus->focalLength.Override(100);
    Look("depth-of-field");
    EXPECT_GE(softness({4, 0, 30}), 2);
    EXPECT_EQ(softness({-3, 0, 0}), 0);
}

TEST_F(LooksTest, ABladeLeavesATrail)
{
    SceneObject* arm = SceneObject::Make("arm");
    auto* trail = SceneObject::Make("blade", arm->transform())->AddComponent<TrailRenderer>();
    trail->transform()->setLocalPosition({0, 3, 0});
    trail->startWidth = trail->endWidth = 2;
    trail->sweepsUpAxis = true;
    trail->startColor = {0.6f, 0.9f, 1, 1};
    trail->endColor = {0.2f, 0.4f, 1, 0};
    for (int i = 0; i <= 6; ++i)
    {
        // Seven frames swing the arm from 80 to -76 degrees in steps of 26, so the trail has to
        // bridge wide gaps.
        arm->transform()->setEulerAngles({0, 0, 80 - i * 26.0f});
        Step(0.033);
    }
    picture = KeepPicture("trail");
    // Follows the blade's own circle: turning (0, 3, 0) by an angle gives -sin and cos times 3.
    // Near -70 the blade has just passed; at 0 it was about three frames earlier, so the trail is
    // fainter there.
    auto at = [&](float degrees)
    {
        float angle = degrees * c_pi / 180;
        return At(Vector3(-std::sin(angle), std::cos(angle), 0) * 3.0f);
    };
    EXPECT_GT(at(-70).r, 90) << "behind the blade";
    EXPECT_GT(at(-70).r, at(0).r + 20) << "it fades";
    Step(1);
    // The trail can run empty only once no new points are added; the step that follows then lets
    // the last ones expire.
    trail->emitting = false;
    Step(1);
    EXPECT_EQ(trail->positionCount(), 0);
}

TEST_F(LooksTest, APolishedFloorMirrorsTheRoom)
{
    camera->transform()->SetLocal({0, 3, -10}, FromEuler(15, 0, 0), Vector3(1));
    auto* floor = AddCube("floor", {0, -0.05f, 0}, MaterialOf("X_Shader/B_Scene/Building-Full-PBR"));
    floor->transform()->setLocalScale({12, 0.1f, 12});
    floor->sharedMaterial()->setColor({0.3f, 0.3f, 0.35f, 1});
    AddBall({0, 1.5f, 1}, "C_Charactar/PBR/Standard")->sharedMaterial()->setColor({1, 0.1f, 0.1f, 1});
    // Reaches from y = -3 to -1, below the floor's surface at 0. It lies about where the ball's
    // image appears, but may neither cover that image nor show in the mirror.
    AddCube("cellar", {0, -2, 0})->transform()->setLocalScale({8, 2, 8});
    Look("dull-floor");
    // The ball's image lies as far below the floor as the ball above it.
    const Color32 dull = At({0, -1.5f, 1});
    floor->AddComponent<MirrorFloor>();
    // The stage shares the floor's material but lies at another height, so its mirror needs a
    // different picture. A picture left in the shared material would show on both.
    auto* stage = AddCube("stage", {4, 1, 9}, floor->sharedMaterial());
    stage->AddComponent<MirrorFloor>();
    Look("mirror");
    EXPECT_GT(At({0, -1.5f, 1}).r, dull.r + 25) << "each has a picture of its own";
    EXPECT_FALSE(floor->sharedMaterial()->GetTexture("_ReflectionTex")) << "the picture goes back";
}

TEST_F(LooksTest, WhatWaterMirrorsComesAndGoesSoftly)
{
    camera->transform()->SetLocal({0, 3, -10}, FromEuler(15, 0, 0), Vector3(1));
    auto* lake = AddCube("lake", {0, -0.05f, 0}, MaterialOf("X_Shader/B_Scene/wate02"));
    lake->transform()->setLocalScale({12, 0.1f, 12});
    AddBall({0, 1.5f, 1}, "C_Charactar/PBR/Standard")->sharedMaterial()->setColor({1, 0.1f, 0.1f, 1});
    auto* water = lake->AddComponent<ReflectiveWater>();
    // Lets time pass, takes a picture and returns how much redder than blue the water is where the
    // red ball's image lies.
    const auto red = [this](double seconds)
    {
        Step(seconds);
        Look("lake");
        return int(At({0, -1.5f, 1}).r) - int(At({0, -1.5f, 1}).b);
    };
    const int mirrored = red(0.02);
    // Turns the mirroring off; twelve steps of half a second then follow it fading.
    water->renderMode = 0;
    std::vector<int> seen{mirrored};
    for (int i = 0; i < 12; ++i)
        seen.push_back(red(0.5));
    // One step may change by at most a third of the whole drop: if the image loses 60, no step may
    // take more than 20. A sudden switch would lose it all at once and fail.
    for (std::size_t i = 1; i < seen.size(); ++i)
        EXPECT_NEAR(seen[i], seen[i - 1], (mirrored - seen.back()) / 3) << i;
    EXPECT_LT(seen.back(), mirrored - 25);
    EXPECT_FALSE(lake->sharedMaterial()->GetTexture("_ReflectionTex"));

    // The mode changes while the lake is inactive. Once back, it must mirror fully within 0.02
    // seconds instead of fading in.
    lake->sceneObject()->SetActive(false);
    water->renderMode = 2;
    lake->sceneObject()->SetActive(true);
    EXPECT_GT(red(0.02), seen.back() + 25) << "nobody saw it change";
}

TEST_F(LooksTest, PicturesGlareChangeTheirColoursAndShimmer)
{
    AddWall({0, 0, 0}, Lit())->transform()->setLocalScale(Vector3(0.5f));
    Look("lamp");
    auto image = [](const char* name) { return MaterialOf(std::string("X_Shader/P_PosEffect/") + name); };
    // The streaks are made from a copy a quarter as wide and high, which makes each blur step
    // reach further on the screen.
    Ref<RenderTexture> plain = New<RenderTexture>(320, 200), light = New<RenderTexture>(80, 50);
    Ref<RenderTexture> streaks[] = {New<RenderTexture>(160, 100), New<RenderTexture>(160, 100)};
    Graphics::Blit(&Graphics::screen(), plain);
    Graphics::Blit(plain, light, image("CrossFlareCutoff"));
    Ref<Material> blend = image("CrossFlareBlend");
    // First pass sideways, second upwards. Each of the four vectors carries two offsets: k = 1
    // gives 1 and 2 pixels, k = 4 gives 7 and 8, with weights that fall from 0.4 to 0.05.
    for (int i : {0, 1})
    {
        Ref<Material> blur = image("CrossFlareBlur");
        const Vector2 way = i ? Vector2(0, 1) : Vector2(1, 0);
        for (int k = 1; k <= 4; ++k)
            blur->SetVector("_Off" + std::to_string(k), Vector4(way * (2.0f * k - 1), way * (2.0f * k)));
        blur->SetVector("_BlurOffset", {-0.01f, 0.01f, 0, 0});
        blur->SetVector("_Weight1", {0.4f, 0.35f, 0.3f, 0.25f});
        blur->SetVector("_Weight2", {0.2f, 0.15f, 0.1f, 0.05f});
        Graphics::Blit(light, streaks[i], blur);
        blend->SetTexture(i ? "_BlurTexV" : "_BlurTexH", streaks[i]);
    }
    Graphics::Blit(plain, nullptr, blend);
    picture = KeepPicture("glare");
    EXPECT_GT(At({0.9f, 0, 0}).r, 40) << "along the streaks";
    EXPECT_LT(At({0.9f, 0.9f, 0}).r, 20) << "not between them";

    Ref<Texture> ramp = New<Texture>(2, 1); // dark becomes light
    // The other pixel keeps the white of a new texture. The background (0, 0, 128) thus becomes
    // (255, 255, 127): no red turns into full red, and half blue stays half.
    ramp->SetPixel(1, 0, c_black);
    Ref<Material> corrected = image("ColorCorrectionEffect");
    Graphics::Blit(plain, nullptr, corrected);
    picture = Graphics::Capture();
    EXPECT_TRUE(Shows(10, 10, {0, 0, 128})) << "without a ramp";
    auto* correction = camera->sceneObject()->AddComponent<ColorCorrectionRamp>();
    correction->shader = corrected->shader();
    correction->replacementRamp = ramp;
    Look("ramp");
    EXPECT_TRUE(Shows(10, 10, {255, 255, 127}));
    // Switched off, so that the bloom below is judged without it.
    correction->setEnabled(false);

    auto* bloom = camera->sceneObject()->AddComponent<FastBloom>();
    bloom->shader = image("FastBloom")->shader();
    bloom->intensity = 3;
    Look("fast-bloom");
    EXPECT_GT(At({0.45f, 0, 0}).r, 20);
    // The glow stays near the lamp and does not tint the far background.
    EXPECT_EQ(At({3, 0, 0}).r, 0);

    Ref<Material> air = New<Material>(Shader::Find("UlmShader/Distort"));
    air->SetFloat("_DistortStrength", 0.05f);
    air->SetFloat("_DistortTimeFactor", 0.1f);
    Graphics::Blit(plain, nullptr, air);
    picture = KeepPicture("hot-air");
    // The background is of one colour, so shifting its pixels about must leave it as it was.
    EXPECT_TRUE(Shows(10, 10, {0, 0, 128}));
}

TEST_F(LooksTest, SeveralSamplesSmoothEdges)
{
    // Turned by 20 degrees, the edges cut through pixels. Upright ones might fall between them and
    // look smooth without any sampling.
    AddWall({0, 0, 0}, New<Material>(Shader::Find("Hidden/Internal-Colored")))
        ->transform()
        ->SetLocal({0, 0, 0}, FromEuler(0, 0, 20), Vector3(6));
    // Counts pixels whose red is neither background nor wall; they can only stem from smoothing or
    // stretching.
    auto between = [&]
    {
        Look("edges");
        return std::ranges::count_if(picture->pixels(),
                                     [](Color32 pixel) { return pixel.r > 30 && pixel.r < 225; });
    };
    EXPECT_EQ(between(), 0);
    RenderQuality::settings.antiAliasing = 4;
    EXPECT_GT(between(), 200);
    camera->allowMsaa = false;
    EXPECT_EQ(between(), 0) << "interface cameras ask for none";
    // A quarter of the pixels, stretched over the whole picture.
    Screen::settings.bufferScale = Vector2(0.5f);
    EXPECT_EQ(between(), 0);
    // The smaller buffer takes effect only once the camera allows it. The stretching then brings
    // half tones, and the bright middle shows that the picture still fills the screen.
    camera->allowDynamicResolution = true;
    EXPECT_GT(between(), 100);
    EXPECT_GT(LightAt({0, 0, 0}), 200);
}

TEST_F(LooksTest, LampsAndLitWindowsShineAtNight)
{
    Environment::current().ambientLight = {0.05f, 0.05f, 0.08f, 1};
    // Goes through a copy, because disabling a light changes the list of active ones.
    for (Light* sun : std::vector(Light::active()))
        sun->setEnabled(false);
    MeshRenderer* land = AddCube("land", {0, -2, 4}, MaterialOf("X_Shader/B_Scene/Terrain-Full-PBR"));
    land->transform()->setLocalScale({30, 1, 20});
    MeshRenderer* window = AddWall({4, 1, 3}, MaterialOf("X_Shader/B_Scene/Building-Full-PBR"));
    AddBall({-3, -0.5f, 3}, "C_Charactar/PBR/Standard", 2);
    Look("dark");
    // The same three places are measured in the dark, so the checks below judge what the lamp and
    // the window add.
    const int dark = LightAt({-3, -1.5f, -1}), body = LightAt({-3, -0.5f, 2}), glass = LightAt({4, 1, 3});
    auto* lamp = SceneObject::Make("lamp")->AddComponent<Light>();
    lamp->transform()->setPosition({-3, 1.5f, 0});
    lamp->range = 6;
    // The window is about 7.6 from the lamp, beyond its range of 6, so its gain comes from its own
    // glow.
    window->sharedMaterial()->SetColor("_EmissionColor", {1, 0.8f, 0.5f, 1});
    Look("lamp-at-night");
    EXPECT_GT(LightAt({-3, -1.5f, -1}), dark + 100);
    EXPECT_GT(LightAt({-3, -0.5f, 2}), body + 50);
    EXPECT_GT(LightAt({4, 1, 3}), glass + 400);
    // This point is nearly 14 from the lamp.
    EXPECT_LT(LightAt({8, -1.5f, 8}), 120) << "out of its range";
}

TEST_F(LooksTest, ANewPlaceAppearsLittleByLittleAndNothingVanishes)
{
    // Three balls with three shaders, which may become ready at different times.
    const std::vector<Vector3> places{{-3, 0, 4}, {0, 0, 4}, {3, 0, 4}};
    AddBall(places[0], "C_Charactar/PBR/Standard");
    AddBall(places[1], "B_Scene/Building-Full-PBR");
    AddBall(places[2], "B_Scene/Light BlinnPhong Terrain");
    std::ptrdiff_t before = 0;
    PlayUntil(
        [&]
        {
            Look("new-place");
            // A ball counts as shown once its place differs from the blue background.
            const auto shown = std::ranges::count_if(places,
                                                     [&](Vector3 place) {
                                                         return !ShowsAt(place, {0, 0, 128, 255}, 20);
                                                     });
            // The number may grow or stay from frame to frame, but a ball that has appeared must
            // not go away again.
            EXPECT_GE(shown, before);
            before = shown;
            return shown == std::ssize(places);
        });
}

TEST_F(LooksTest, TheFirstLampReachesOneLookAfterTheOther)
{
    Environment::current().ambientLight = {0.05f, 0.05f, 0.08f, 1};
    for (Light* sun : std::vector(Light::active()))
        sun->setEnabled(false);
    const std::vector<Vector3> places{{-3, 0, 4}, {0, 0, 4}, {3, 0, 4}};
    AddBall(places[0], "C_Charactar/PBR/Standard");
    AddBall(places[1], "B_Scene/Building-Full-PBR");
    AddBall(places[2], "B_Scene/Light BlinnPhong Terrain");
    // Taken before PlayUntil, as the picture of the unlit balls that the later frames are compared
    // with.
    Look("before-the-lamp");
    std::vector<int> dark;
    for (Vector3 place : places)
        dark.push_back(LightAt(place));

    auto* lamp = SceneObject::Make("lamp")->AddComponent<Light>();
    // Stands at the origin; the balls are at most 5 away, well within range.
    lamp->range = 30;
    int before = 0;
    PlayUntil(
        [&]
        {
            Look("lamp-arrives");
            int lit = 0;
            for (std::size_t i = 0; i < places.size(); ++i)
            {
                // While the lit look is being prepared, the ball has to keep its unlit one. A gap
                // would show the background or black.
                EXPECT_GE(LightAt(places[i]), dark[i]) << "it vanished";
                lit += LightAt(places[i]) > dark[i] + 50;
            }
            // A look that has taken up the lamp must not fall back to the dark one.
            EXPECT_GE(lit, before);
            before = lit;
            return lit == 3;
        });
}

TEST_F(LooksTest, SnowStaysWhileTheFirstLampIsMadeReady)
{
    camera->transform()->SetLocal({0, 4, -12}, FromEuler(14, 0, 0), Vector3(1));
    MeshRenderer* land = AddCube("land", {0, -0.5f, 20}, MaterialOf("X_Shader/B_Scene/Terrain-Full-PBR"));
    land->transform()->setLocalScale({80, 1, 80});
    // Nearly black ground, so that both lamp and snow stand out clearly.
    land->sharedMaterial()->setColor({0.1f, 0.1f, 0.1f, 1});
    const Vector3 ground{1, 0, -4};
    Look("before-snow-at-night");
    const int bare = LightAt(ground);
    auto* lamp = SceneObject::Make("lamp")->AddComponent<Light>();
    lamp->transform()->setPosition({1, 2, -4});
    lamp->range = 10;
    // Lights the lamp and waits until the ground is brighter than `before`, while no frame may be
    // more than 10 darker. Called first on bare ground, then on snow, where losing the snow for
    // one frame would fall far below that limit. The lamp goes off again for the next call.
    const auto lightUp = [&](int before)
    {
        lamp->setEnabled(true);
        PlayUntil(
            [&]
            {
                Look("lamp-at-night");
                EXPECT_GT(LightAt(ground), before - 10) << "it has gone";
                return LightAt(ground) > before + 10;
            });
        lamp->setEnabled(false);
    };
    lightUp(bare);

    ShaderGlobals::EnableKeyword("_WEATHER_SNOW");
    // Waits for the snow with the lamp off, so that the next call meets snow and lamp together for
    // the first time.
    PlayUntil(
        [&]
        {
            Look("snow-at-night");
            return LightAt(ground) > bare + 150;
        });
    lightUp(LightAt(ground));
    ShaderGlobals::DisableKeyword("_WEATHER_SNOW");
}

TEST_F(LooksTest, ABodyStaysInViewWhileItsNewLookIsMadeReady)
{
    MeshRenderer* body = AddBall({0, 0, 4}, "C_Charactar/PBR/Standard");
    Look("before-the-grey");
    // The material stays and only its shader changes, as for a body already in view.
    body->sharedMaterial()->setShader(MaterialOf("X_Shader/C_Charactar/Grey")->shader());
    int frames = 0;
    PlayUntil(
        [&]
        {
            ++frames;
            Look("turns-grey");
            const Color32 now = At({0, 0, 4});
            EXPECT_FALSE(ShowsAt({0, 0, 4}, {0, 0, 128, 255}, 20)) << "it vanished";
            // Red and blue are equal only in the grey look; the old one is orange.
            return std::abs(now.r - now.b) <= 2;
        });
    // The new look may not be there in the very first frame. If it were, that frame would have
    // stood still until the driver was done.
    EXPECT_GT(frames, 1) << "a frame waited for the driver";
}

TEST_F(LooksTest, NobodyWaitsForWhatIsOnlyLikelyToBeNeeded)
{
    GlWarmUp warmUp;
    const ProgramUse use{.variant = "interface", .samples = 1, .textures = {{0, {}}}};
    // Work started early does not count as busy: the warm-up still calls itself idle, though the
    // program is not ready.
    warmUp.StartEarly(1, use);
    EXPECT_TRUE(warmUp.IsIdle());
    EXPECT_FALSE(warmUp.IsDoneFor(1, 4)) << "nobody has started it";
    PlayUntil([&] { return warmUp.IsDoneFor(1, 4); });
    EXPECT_TRUE(warmUp.IsDone(1) || warmUp.IsIdle());

    // Started in earnest, the work does count: idle now means that it is done.
    warmUp.Start(2, [&] { return ProgramUse{.variant = "sprite", .samples = 4}; });
    PlayUntil([&] { return warmUp.IsIdle(); });
    EXPECT_TRUE(warmUp.IsDone(2)) << "somebody waits for it";
    // Nothing in this test asks for "particle", yet it has to get linked while time passes.
    PlayUntil([&] { return warmUp.IsLinked("particle", 0); });
}

TEST_F(LooksTest, ACameraShowsItsLargeTargetOnceThatIsThere)
{
    const Ref<RenderTexture> target =
        New<RenderTexture>(RenderDescription{.width = 2048, .height = 1024, .depth = 24, .samples = 4});
    AddWall({0, 0, 4}, New<Material>(Shader::Find("Hidden/Internal-Colored")));
    camera->setTarget(target);
    // The camera draws into its target, not onto the screen, so the target's middle pixel is read
    // directly. The wall is bright there, the background is not.
    const auto showsWall = [&]
    {
        Step();
        std::vector<Color32> middle(1);
        Graphics::device().ReadPixels(*target, 1024, 512, 1, 1, middle);
        return middle[0].r > 200;
    };
    PlayUntil(showsWall);
    // Draws one more frame: the target must not fall back to empty after it has shown the wall
    // once.
    EXPECT_TRUE(showsWall()) << "it stays";
}
