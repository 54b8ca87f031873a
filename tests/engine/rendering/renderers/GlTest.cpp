/*
 * Draws small scenes through OpenGL and compares single pixels of the picture with colours worked
 * out by hand. A test builds its scene, calls Look() and then asks Shows() for a pixel or
 * ShowsAt() for a point of the world. The picture is 320 by 200 with rows counted from below, and
 * where nothing is drawn it shows (0, 0, 128). Two components defined here hook into image effects
 * and the GUI. Quads in s_shown reach the overlay through a draw source that outlives each test,
 * so a test that fills the list has to empty it again.
 */
#include "engine/assets/Bundle.h"
#include "engine/assets/BundleWriter.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"
#include "engine/rendering/camera/CameraHooks.h"
#include "engine/rendering/device/DebugDraw.h"
#include "engine/rendering/effects/PostBloom.h"
#include "engine/rendering/effects/PostProcessVolume.h"
#include "engine/rendering/gl/GlProgram.h"
#include "engine/rendering/gl/GlSources.h"
#include "engine/rendering/gui/Gui.h"
#include "engine/rendering/light/Lightmaps.h"
#include "engine/rendering/materials/BuiltIn.h"
#include "engine/rendering/materials/ShaderGlobals.h"
#include "engine/rendering/materials/ShaderTable.h"
#include "engine/rendering/renderers/LineRenderer.h"
#include "engine/rendering/renderers/ParticleRenderer.h"
#include "engine/rendering/renderers/Projector.h"
#include "engine/rendering/renderers/SkinnedMeshRenderer.h"
#include "engine/rendering/renderers/SpriteMask.h"
#include "engine/rendering/renderers/SpriteRenderer.h"
#include "engine/rendering/text/Font.h"
#include "tests/engine/rendering/GlFixture.h"

namespace
{
// Blurs the camera's picture in two textures of a quarter of its width and height. Pass 0 shrinks
// the source into the first, pass 1 writes the second, and pass 2 writes back into the first,
// which is then stretched over the destination.
class BlurHook : public Component, public ImageHook
{
    REGISTERED(BlurHook)

public:
    Ref<Material> material;

    void RenderImage(RenderTexture& source, RenderTexture* destination) override
    {
        material->SetVector("_Parameter", {2, -2, 0, 0});
        // A source of 320 by 200 gives 80 by 50. Two textures are needed so that no pass reads the
        // one it writes.
        Ref<RenderTexture> small = RenderTexture::GetTemporary({source.width() / 4, source.height() / 4});
        Ref<RenderTexture> other = RenderTexture::GetTemporary({source.width() / 4, source.height() / 4});
        Graphics::Blit(&source, small, material, 0);
        Graphics::Blit(small, other, material, 1);
        Graphics::Blit(other, small, material, 2);
        Graphics::Blit(small, destination);
        // Both go back only after the last Blit() that reads them, since a released temporary may
        // be handed out again.
        RenderTexture::ReleaseTemporary(small);
        RenderTexture::ReleaseTemporary(other);
    }
};

REGISTER(BlurHook, Component) {}

class Caption : public Component, public GuiHook
{
    REGISTERED(Caption)

public:
    void OnGui() override
    {
        Gui::Image({0, 0, 20, 20}, nullptr);
        Gui::BeginArea({30, 0, 120, 100});
        Gui::Label("<color=yellow>FPS</color> 帧率 60");
        Gui::Button("Go");
        Gui::EndArea();
        Gui::BeginArea({200, 0, 20, 20});
        // Positions inside an area still count from the corner of the screen. The image reaches
        // from 190 to 250, and the area lets 200 to 220 of it through.
        Gui::Image({190, 0, 60, 60}, nullptr);
        Gui::EndArea();
    }
};

REGISTER(Caption, Component) {}
} // namespace

TEST_F(GlTest, LitTexturedMeshesInFog)
{
    Environment& look = Environment::current();
    look.ambientLight = {0.2f, 0.2f, 0.2f, 1};
    AddSun({30, 20, 0});
    for (int i = 0; i < 4; ++i)
    {
        // The cubes stand at z = -3, 1, 5 and 9, which is 7 to 19 units from the camera. With fog
        // from 6 to 24, the first is almost clear and the last mostly covered.
        auto* cube = AddCube("cube", {i * 2.2f - 3, i * 0.8f - 1, i * 4.0f - 3});
        cube->transform()->setEulerAngles({20, 30, 0});
        cube->transform()->setLocalScale(Vector3(2));
        cube->sharedMaterial()->setColor({1, 0.5f, 0.3f, 1});
    }
    look.fog = true;
    look.fogColor = {0.7f, 0.7f, 0.8f, 1};
    look.fogStart = 6;
    look.fogEnd = 24;
    auto* wall = AddCube("wall", {2.5f, -2, 0});
    wall->GetComponent<MeshFilter>()->setSharedMesh(Quad());
    wall->transform()->setLocalScale(Vector3(3));
    wall->sharedMaterial()->setMainTexture(Checkers());
    Look("lit");
    // The corner keeps the clear colour, as fog tints what is drawn and not the empty background.
    EXPECT_TRUE(Shows(5, 5, {0, 0, 128}));
    EXPECT_TRUE(Shows(196, 84, {200, 62, 68}, 12));
}

TEST_F(GlTest, ASkinFollowsItsBones)
{
    // A strip whose upper end hangs on the second bone.
    Ref<Mesh> mesh = New<Mesh>();
    std::vector<Vector3> vertices;
    std::vector<BoneWeight> weights;
    std::vector<std::uint32_t> triangles;
    for (std::uint32_t i = 0; i < 9; ++i)
    {
        // Runs from 0 at the lowest row to 1 at the highest. It serves as the height, from -3 to
        // 3, and as the weight of the second bone; the two weights add up to 1 in each row.
        float share = i / 8.0f;
        for (float x : {-0.5f, 0.5f})
        {
            vertices.emplace_back(x, share * 6 - 3, 0);
            weights.push_back({{0, 1}, {1 - share, share, 0, 0}});
        }
        // Each row after the first closes a quad with the row below. Row 1 uses the corners 0 to
        // 3, as 0, 2, 3 and 3, 1, 0.
        if (i > 0)
            for (std::uint32_t corner : {0, 2, 3, 3, 1, 0})
                triangles.push_back(i * 2 - 2 + corner);
    }
    mesh->setVertices(vertices);
    mesh->setTriangles(triangles);
    mesh->RecalculateNormals();
    mesh->setBoneWeights(weights);
    // With identity bind poses a bone's own matrix moves the vertices. The elbow at the origin
    // leaves them in place, and the hand at x = 3 pulls each row sideways by 3 times its share.
    mesh->setBindPoses({Matrix4(1), Matrix4(1)});
    Environment::current().ambientLight = {0.8f, 0.8f, 0.8f, 1};
    auto* renderer = SceneObject::Make("arm")->AddComponent<SkinnedMeshRenderer>();
    renderer->setSharedMesh(mesh);
    renderer->setSharedMaterial(Lit());
    renderer->localBounds = {Vector3(0), Vector3(5)};
    Transform* hand = SceneObject::Make("hand")->transform();
    hand->setPosition({3, 0, 0});
    renderer->bones = {SceneObject::Make("elbow")->transform(), hand};
    Look("skin");
    // 10 units away the view is 11.55 units high, so a unit takes 17.3 pixels.
    EXPECT_TRUE(Shows(160, 50, {204, 204, 204}));
    EXPECT_TRUE(Shows(160 + 50, 150, {204, 204, 204}));
    // The upper end would be here if the bones were ignored.
    EXPECT_TRUE(Shows(160, 150, {0, 0, 128}));

    // The renderer itself must not draw, or its strip could pass for the baked one.
    renderer->setEnabled(false);
    Ref<Mesh> baked = New<Mesh>();
    // Both rounds bake into one mesh, so the second picture is right only if the changed vertices
    // are sent to the device again. At height 2.9 the share is 0.98 and the strip has moved by
    // about 2.95, hence the factor of 0.97.
    for (float x : {3.0f, -3.0f})
    {
        hand->setPosition({x, 0, 0});
        renderer->BakeMesh(*baked);
        Graphics::DrawMesh(baked, Matrix4(1), Lit());
        Look("baked");
        EXPECT_TRUE(ShowsAt({x * 0.97f, 2.9f, 0}, {204, 204, 204})) << "the same mesh shows each new pose";
    }

    renderer->setEnabled(true);
    std::vector<Vector2> uv;
    for (Vector3 vertex : vertices)
        uv.emplace_back(vertex.x / 2 + 0.25f, vertex.y / 2 + 2);
    mesh->setUv(uv);
    renderer->sharedMaterial()->setMainTexture(Checkers());
    AddSun({0, 60, 0});
    Environment& look = Environment::current();
    look.ambientLight = {0.25f, 0.25f, 0.25f, 1};
    look.fog = true;
    look.fogColor = c_white;
    look.fogEnd = 40;
    Look("skin-in-fog");
    // The red 204 is lit by 0.25 of ambient light and 0.5 from the sun at 60 degrees, which gives
    // 153. At 10 of 40 units a quarter is white fog: 153 * 0.75 + 255 * 0.25 = 179.
    EXPECT_TRUE(ShowsAt({-1.8f, 0.25f, 0}, {179, 79, 79})) << "3/4 of its red is lit, and 1/4 is fog";
}

TEST_F(GlTest, SpritesMasksLinesAndParticles)
{
    auto* sprite = SceneObject::Make("sprite")->AddComponent<SpriteRenderer>();
    // At one pixel per unit the sprite is 4 units wide, centred on its position.
    sprite->setSprite(New<Sprite>(Checkers(), Rect{0, 0, 4, 4}, Vector2(0.5f), 1));
    sprite->transform()->setPosition({-4, 0, 0});
    auto* masked = SceneObject::Make("masked")->AddComponent<SpriteRenderer>();
    masked->setSprite(sprite->sprite());
    masked->transform()->setPosition({4, 0, 0});
    masked->maskInteraction = MaskInteraction::VisibleInside;
    masked->color = {1, 1, 1, 0.5f};
    auto* mask = SceneObject::Make("mask")->AddComponent<SpriteMask>();
    // The mask is 2 units wide and covers only the middle of the masked sprite. 25 pixels from the
    // centre are 1.4 units and lie outside, 8 pixels are about half a unit and lie inside.
    mask->setSprite(New<Sprite>(New<Texture>(2, 2), Rect{0, 0, 2, 2}, Vector2(0.5f), 1));
    mask->transform()->setPosition({4, 0, 0});
    auto* line = SceneObject::Make("line")->AddComponent<LineRenderer>();
    line->SetPositions({{-6, -4, 0}, {0, -3, 0}, {6, -4, 0}});
    line->startWidth = 0.2f;
    line->endWidth = 1;
    line->endColor = {1, 0, 0, 1};
    auto* particles = SceneObject::Make("particles")->AddComponent<ParticleSystem>();
    particles->sceneObject()->AddComponent<ParticleRenderer>();
    // The turn makes the particles rise instead of flying into the depth.
    particles->transform()->setEulerAngles({-90, 0, 0});
    particles->startSize = 0.2f;
    particles->startSpeed = 2;
    particles->radius = 0.2f;
    particles->setRate(50);
    particles->startColor = {1, 1, 0, 1};
    Steps(60);
    Look("flat");
    EXPECT_TRUE(Shows(160 - 69 - 25, 100 - 25, {204, 26, 26}));
    EXPECT_TRUE(Shows(160 + 69 - 25, 100 - 25, {0, 0, 128})) << "outside the mask";
    // Half of (204, 26, 26) over half of the background (0, 0, 128) gives (102, 13, 77).
    EXPECT_TRUE(Shows(160 + 69 + 8, 100 + 8, {102, 13, 77}, 10)) << "half through";
    // This is the middle of the line, where its colour is half way between white and red. The wide
    // tolerance leaves room for where exactly the pixel falls.
    EXPECT_TRUE(Shows(160, 48, {255, 145, 145}, 60));
}

TEST_F(GlTest, SpritesSendNoMoreThanTheirShaderReads)
{
    constexpr int c_count = 50;
    const Ref<Sprite> sprite = New<Sprite>(Checkers(), Rect{0, 0, 4, 4}, Vector2(0.5f), 1);
    for (int i = 0; i < c_count; ++i)
        SceneObject::Make()->AddComponent<SpriteRenderer>()->setSprite(sprite);
    Step();
    GLint bytes = 0;
    // The query answers for the buffer that is bound at the moment, so it has to follow the step
    // directly, before anything else binds another.
    glGetBufferParameteriv(GL_ARRAY_BUFFER, GL_BUFFER_SIZE, &bytes); // of the buffer that was filled last
    constexpr int c_corner = sizeof(Vector3) + sizeof(Vector2) + sizeof(Color32);
    // A corner takes 12 + 8 + 4 = 24 bytes, so 50 sprites of 4 corners need 4800. The lower bound
    // also shows that all of them went into one buffer; the upper one allows 12 more bytes a
    // corner, 7200 in total.
    EXPECT_GE(bytes, c_count * 4 * c_corner);
    EXPECT_LE(bytes, c_count * 4 * (c_corner + int(sizeof(Vector3)))) << "some drivers leave the normal in";
}

TEST_F(GlTest, TheFirstPictureOfASceneWaitsForNoPrograms)
{
    BundleWriter writer;
    // The material lies in another bundle than the scene that uses it, so loading the scene has to
    // follow the reference across bundles to learn which shader it needs.
    writer.Add("art", "land.shader", std::string(R"({"program": "lit/land"})"));
    writer.Add("art", "land.mat", std::string(R"({"shader": {"asset": "land.shader"}})"));
    writer.Add("places", "isle.scene", std::string(R"({"objects": [{"components": [{"type": "MeshFilter"},
        {"type": "MeshRenderer", "fields": {"materials": [{"asset": "land.mat"}]}}]}]})"));
    const Ref<Bundle> art = *Bundle::OpenBytes(*writer.Write("art"));
    const Ref<Bundle> places = *Bundle::OpenBytes(*writer.Write("places"));
    // Counts the program names in use by trying the numbers below 1000. This is enough to notice
    // new ones, as long as the driver hands out small numbers.
    const auto programs = []
    {
        int count = 0;
        for (GLuint number = 1; number < 1000; ++number)
            count += glIsProgram(number);
        return count;
    };
    // One frame before counting, so that programs which any frame needs are not mistaken for those
    // of the scene.
    Step();
    const int before = programs();
    int opened = 0;
    Scenes::onLoaded.Add(
        [&](Scene* scene, bool)
        {
            // The count is taken before the object has a mesh, so these programs cannot come from
            // drawing it. The quad set afterwards makes the next step draw it for real.
            opened = programs();
            scene->rootObjects()[0]->GetComponent<MeshFilter>()->setSharedMesh(Quad());
        });
    Scenes::Load("isle", true);
    Step();
    // The handler refers to local variables and must be gone before the test ends.
    Scenes::onLoaded.Clear();
    EXPECT_GT(opened, before);
    EXPECT_EQ(programs(), opened);
}

TEST_F(GlTest, CamerasShareTheScreenByTheirClearModes)
{
    Environment::current().ambientLight = c_white;
    AddCube("back", {-2, 0, 0})->sharedMaterial()->setColor({1, 0, 0, 1});
    auto* front = AddCube("front", {-2, 0, 5}); // behind the other, but a later camera sees it alone
    front->sceneObject()->setLayer(3);
    front->sharedMaterial()->setColor({0, 1, 0, 1});
    front->transform()->setLocalScale({0.5f, 2, 0.5f});
    // A mask of 1 is layer 0 alone, so the first camera sees the red cube and leaves the green one
    // to the second.
    camera->cullingMask = 1;
    Camera* second = AddCamera("second", 1);
    // Clearing only the depth keeps the first camera's picture and lets the green cube be drawn
    // over it, although it stands farther away.
    second->clearMode = CameraClear::Depth;
    second->cullingMask = 1 << 3;
    Look("cameras");
    EXPECT_TRUE(Shows(5, 5, {0, 0, 128}));
    EXPECT_TRUE(Shows(160 - 42, 100, {255, 0, 0}));
    // At distance 15 a unit takes 17.3 * 10 / 15 = 11.5 pixels, so x = -2 lies 23 pixels left of
    // the middle.
    EXPECT_TRUE(Shows(160 - 23, 100, {0, 255, 0}));
}

TEST_F(GlTest, ABlurredCopyOfTheScreen)
{
    auto* sprite = SceneObject::Make("sprite")->AddComponent<SpriteRenderer>();
    // The pivot at the left edge puts that edge at x = 0, on pixel 160. The sprite reaches 4
    // units, or 69 pixels, to the right.
    sprite->setSprite(New<Sprite>(New<Texture>(4, 4), Rect{0, 0, 4, 4}, Vector2(0, 0.5f), 1));
    Look("sharp");
    EXPECT_TRUE(Shows(157, 100, {0, 0, 128}));
    EXPECT_TRUE(Shows(163, 100, {255, 255, 255}));
    camera->sceneObject()->AddComponent<BlurHook>()->material = MaterialOf("X_Shader/P_PosEffect/FastBlur");
    Look("blurred");
    // On the edge, white and background mix in equal parts: (0 + 255) / 2 = 128 and (128 + 255) /
    // 2 = 191.
    EXPECT_TRUE(Shows(160, 100, {128, 128, 191}, 40));
    EXPECT_TRUE(Shows(200, 100, {255, 255, 255}));
    EXPECT_TRUE(Shows(60, 100, {0, 0, 128})) << "nothing is turned upside down or round";
}

TEST_F(GlTest, SkyShadowsAndStencils)
{
    Ref<Texture> sky = New<Texture>(8, 4);
    sky->filterMode = FilterMode::Point;
    for (int x = 0; x < 8; ++x)
        for (int y = 0; y < 4; ++y)
            sky->SetPixel(x, y, y < 2 ? Color{0.3f, 0.2f, 0.1f} : Color{0.4f, 0.6f, 1});
    Ref<Material> skybox = New<Material>(Shader::Find("Skybox/Panorama"));
    skybox->setMainTexture(sky);
    Environment::current().skybox = skybox;
    Environment::current().ambientLight = c_white;
    camera->clearMode = CameraClear::Skybox;
    camera->transform()->SetLocal({0, 5, -10}, FromEuler(25, 0, 0), Vector3(1));

    auto* floor = AddCube("floor", {0, -0.5f, 0});
    floor->transform()->setLocalScale({8, 1, 8});
    Ref<Texture> shape = New<Texture>(2, 2); // opaque all over
    auto* projector = SceneObject::Make("projector")->AddComponent<Projector>();
    projector->transform()->SetLocal({0, 10, 0}, FromEuler(90, 0, 0), Vector3(1));
    projector->orthographic = true;
    // The projector looks straight down and covers x from -1 to 1. The origin lies in its shadow
    // and x = -2 does not. Half strength turns the white floor into 128.
    projector->orthographicSize = 1;
    projector->material = MaterialOf("X_Shader/A_Default/FastShadowsProj");
    projector->material->SetTexture("_ShadowTex", shape);
    projector->material->SetFloat("_Strength", 0.5f);

    // A mask that writes 2, and a wall that shows only there.
    auto* mask = AddCube("mask", {3, 1, 0}, Lit(2450));
    mask->transform()->setLocalScale(Vector3(1));
    auto* wall = AddCube("wall", {3, 1, 1}, Lit(2501));
    wall->transform()->setLocalScale({3, 3, 0.1f});
    // The mask must leave neither colour nor depth. It stands nearer to the camera than the wall,
    // and its depth would hide the very part of the wall that is to be seen.
    mask->sharedMaterial()->SetFloat("_ColorMask", 0);
    mask->sharedMaterial()->SetFloat("_ZWrite", 0);
    // Both refer to the stencil value 2. The order matters too: queue 2450 draws the mask before
    // the wall with 2501, so the value is there when the wall is compared with it.
    for (auto [renderer, comparison, operation] : {std::tuple(mask, 8, 2), {wall, 3, 0}})
    {
        renderer->sharedMaterial()->SetFloat("_Stencil", 2);
        renderer->sharedMaterial()->SetFloat("_StencilComp", comparison);
        renderer->sharedMaterial()->SetFloat("_StencilOp", operation);
    }
    wall->sharedMaterial()->setColor({0, 0, 1, 1});
    Look("sky");
    EXPECT_TRUE(Shows(10, 195, {102, 153, 255}));
    Vector3 middle = camera->WorldToScreenPoint({0, 0, 0}), beside = camera->WorldToScreenPoint({-2, 0, 0});
    EXPECT_TRUE(Shows(int(middle.x), int(middle.y), {128, 128, 128}));
    EXPECT_TRUE(Shows(int(beside.x), int(beside.y), {255, 255, 255}));
    // The wall spans x from 1.5 to 4.5 and y from -0.5 to 2.5, so both points are on it, but only
    // the first is behind the mask.
    Vector3 inside = camera->WorldToScreenPoint({3, 1, 0.9f}),
            outside = camera->WorldToScreenPoint({4.2f, 2, 0.9f});
    EXPECT_TRUE(Shows(int(inside.x), int(inside.y), {0, 0, 255}));
    EXPECT_FALSE(Shows(int(outside.x), int(outside.y), {0, 0, 255}));

    skybox->SetColor("_Tint", {1, 0, 1, 1});
    skybox->SetFloat("_Exposure", 0.5f);
    Look("dusk");
    // The sky (102, 153, 255) times the tint (1, 0, 1) and the exposure 0.5 gives (51, 0, 128).
    EXPECT_TRUE(Shows(10, 195, {51, 0, 128}));
}

TEST_F(GlTest, EveryLookCompiles)
{
    // "mask" is added by hand so that it is compiled even if no entry of the table names it. The
    // set compiles a program once, however many shaders use it.
    std::set<std::string> looks{"mask"};
    for (const ShaderEntry& entry : ShaderEntries())
        looks.insert(entry.program);
    for (const std::string& look : looks)
        for (int extras = 0; extras < ShaderFeature::c_variants; ++extras)
        {
            // Each bit of extras stands for one feature. A combination with a bit that this look
            // does not know is skipped: if it knew only bits 0 and 2, then 2, 3, 6 and 7 would be
            // left out.
            if (extras & ~ShaderFeaturesOf(look))
                continue;
            EXPECT_NO_THROW(GlProgram(look, extras)) << look << " " << extras;
        }
}

namespace
{
/// Puts glyphs on the overlay, as texts of the interface do.
struct Shown
{
    std::vector<Vertex> vertices;
    Texture* texture;
    Material* material;
    const Clip* clip;
};
// The list holds plain pointers to textures, materials and clips. Whoever fills it must keep them
// alive while frames are drawn, and clear it before they go.
std::vector<Shown> s_shown;

// Registered once, when the program starts, and never removed. Views with a camera are passed
// over, so the quads end up on the overlay alone.
const bool s_source = (AddDrawSource(
                           [](const View& view, DrawList& list)
                           {
                               for (const Shown& line : s_shown)
                               {
                                   Draw draw;
                                   draw.vertices = line.vertices;
                                   // Vertices have to come in groups of four, one group for each
                                   // quad.
                                   draw.triangles = BuiltIn::QuadTriangles(line.vertices.size() / 4);
                                   draw.texture = line.texture;
                                   draw.material = line.material;
                                   draw.clip = line.clip;
                                   if (!view.camera)
                                       list.Add(draw);
                               }
                           }),
                       true);

// Lays out a line of text from the pen to the right and adds it to s_shown as one draw. Nothing is
// visible until the next frame.
void Write(std::u32string_view text, Vector2 pen, float size, const Vertex& style, bool distance,
           const Clip* clip = nullptr)
{
    Font& font = *Font::Packaged();
    Shown line{{},
               distance ? font.distanceTexture() : font.texture(),
               distance ? BuiltIn::textMesh() : BuiltIn::interface(),
               clip};
    // Distance field glyphs exist in one size and are scaled to the wanted one; at 32 the factor
    // is 32 / c_distanceSize. Plain glyphs are fetched at their final size and keep the scale 1.
    float scale = distance ? size / Font::c_distanceSize : 1;
    for (char32_t character : text)
    {
        Glyph glyph = distance ? font.GetDistanceGlyph(character) : font.GetGlyph(character, int(size));
        // The same corner picks the position in the box and the place in the texture, so the two
        // stay matched. The order goes round the quad from the upper left.
        constexpr Vector2 c_corners[]{{0, 1}, {1, 1}, {1, 0}, {0, 0}};
        for (Vector2 corner : c_corners)
        {
            Vertex vertex = style;
            vertex.position = Vector3(pen + (glyph.box.min() + glyph.box.size() * corner) * scale, 0);
            vertex.uv0 = Vector4(glyph.place.min() + glyph.place.size() * corner, 0, 0);
            line.vertices.push_back(vertex);
        }
        pen.x += glyph.advance * scale;
    }
    s_shown.push_back(std::move(line));
}
} // namespace

TEST_F(GlTest, PlainAndDistanceFieldTexts)
{
    Vertex plain;
    Write(U"Plain 简单文字 20", {10, 170}, 20, plain, false);
    Clip clip{{0, 0, 100, 200}};
    Write(U"clipped in the middle", {10, 145}, 18, plain, false, &clip);

    // The parameters as a text packs them: 6 bits each.
    auto pack = [](float a, float b, float c, float d)
    { return float(int(a * 63) << 18 | int(b * 63) << 12 | int(c * 63) << 6 | int(d * 63)); };
    Vertex glyphs;
    glyphs.tangent = {1, 1, 1, pack(0, 1, 1, 0)};
    glyphs.uv3 = {pack(0, 0.5f, 0, 0), pack(0.125f, 0.5f, 0.5f, 0.5f), 0, 0};
    Write(U"Field 距离场", {10, 100}, 32, glyphs, true);
    // The last 6 bits were packed as 0, so adding sets bits without a carry: 56 here, and 63 once
    // 0x07 is added below.
    glyphs.tangent.w += 0x38;
    glyphs.uv2 = {0xFF0000, 0x000000, 0, 0};
    glyphs.uv3.x = pack(0, 0.5f, 0.2f, 0.2f);
    Write(U"Outline 描边", {10, 60}, 32, glyphs, true);
    glyphs.tangent.w += 0x07;
    glyphs.uv3.y = pack(0.125f, 0.9f, 0.1f, 0.5f);
    Write(U"Both 阴影", {10, 15}, 40, glyphs, true);
    Look("text");
    // The list refers to the local clip, which ends with the test. The checks below need only the
    // picture already taken.
    s_shown.clear();
    EXPECT_TRUE(Shows(105, 150, {0, 0, 128})) << "nothing beyond the clip";
    // Counts the pixels near a colour in the rows from fromRow up to, but not including, toRow.
    // Lower bounds are enough below, as the exact shapes of the glyphs depend on the font.
    auto count = [&](Color32 wanted, int fromRow, int toRow)
    {
        int found = 0;
        for (int y = fromRow; y < toRow; ++y)
            for (int x = 0; x < 320; ++x)
                found += bool(Shows(x, y, wanted, 20));
        return found;
    };
    EXPECT_GT(count({255, 255, 255}, 95, 130), 300);
    EXPECT_EQ(count({255, 0, 0}, 95, 130), 0);
    EXPECT_GT(count({255, 0, 0}, 50, 90), 200);
    EXPECT_GT(count({0, 0, 0}, 5, 50), 50);
}

TEST_F(GlTest, InterfaceLooksFollowTheirProperties)
{
    // Row 0 is the lower one, so the upper half of the sheet is red and green. The pixel at (1, 0)
    // is not set and stays white.
    Ref<Texture> sheet = New<Texture>(2, 2); // red, green / blue, white
    sheet->filterMode = FilterMode::Point;
    sheet->SetPixel(0, 1, {1, 0, 0});
    sheet->SetPixel(1, 1, {0, 1, 0});
    sheet->SetPixel(0, 0, {0, 0, 1});
    Ref<Texture> half = New<Texture>(2, 1); // covers its left side only
    half->filterMode = FilterMode::Point;
    half->SetPixel(1, 0, c_clear);
    Ref<Texture> slope = New<Texture>(8, 1);
    for (int x = 0; x < 8; ++x)
        slope->SetPixel(x, 0, {x / 7.0f, 0, 0});

    // One quad for each case, with the colours expected at the left and right of its upper half.
    // Grey follows the usual weights: red gives 0.299 * 255 = 76 and green 0.587 * 255 = 150.
    // Where (0, 0, 128) is expected, the look has to leave the quad transparent.
    struct
    {
        const char* shader;
        std::vector<std::pair<const char*, float>> numbers;
        std::pair<const char*, Ref<Texture>> texture;
        Color32 left, right; ///< in the upper half
    } cases[] = {
        {"Gray", {}, {}, {76, 76, 76}, {150, 150, 150}},
        {"Gray", {{"_Saturation", 1}}, {}, {255, 0, 0}, {0, 255, 0}},
        {"FrameAnimation", {{"_XCount", 2}, {"_YCount", 2}}, {}, {255, 0, 0}, {255, 0, 0}},
        {"MaskGray", {}, {"_MaskTex", half}, {255, 0, 0}, {0, 0, 128}},
        {"Dissovle", {{"_DissolvePower", 0.5f}}, {"_DissolveTex", slope}, {0, 0, 128}, {0, 255, 0}},
        {"EffectAdditive", {{"_Range", 0.5f}}, {}, {255, 0, 0}, {0, 0, 128}},
        {"FadeAnimeViaTexture", {}, {}, {0, 0, 128}, {0, 0, 128}}, // faded out long ago
        {"ModelStenil", {}, {}, {255, 0, 0}, {0, 255, 0}},
        // Two seconds have passed: half a turn, the second cell, the second of four frames.
        {"MaskRotate", {{"_RotateSpeed", 1.57f}}, {"_MaskTex", half}, {0, 0, 128}, {0, 255, 0}},
        {"Emoji", {{"_CellAmount", 2}, {"_Speed", 0.75f}}, {}, {0, 255, 0}, {255, 0, 0}},
        {"FrameAnimation", {{"_XCount", 2}, {"_YCount", 2}, {"_Speed", 0.75f}}, {}, {0, 255, 0}, {0, 255, 0}},
        {"MaskGray",
         {{"_SrcBlend", 1}, {"_DstBlend", 0}, {"_UseUIAlphaClip", 1}},
         {"_MaskTex", half},
         {255, 0, 0},
         {0, 0, 128}},
        {"GuideMask", {{"_ScreenWidth", 320}}, {}, {0, 0, 128}, {0, 255, 0}}};
    // Eight quads to a row, 38 pixels apart, with rows 40 apart. Case 9 is the second of the
    // second row, at (48, 60).
    auto placeOf = [](int i) { return Vector2(10 + i % 8 * 38, 100 - i / 8 * 40); };
    // Keeps the materials alive while s_shown points to them. The vector may move its references
    // as it grows, but the materials stay where they are.
    std::vector<Ref<Material>> materials;
    for (std::size_t i = 0; i < std::size(cases); ++i)
    {
        Material& material =
            *materials.emplace_back(MaterialOf(std::string("X_Shader/G_GUI/") + cases[i].shader));
        for (auto [name, value] : cases[i].numbers)
            material.SetFloat(name, value);
        material.EnableKeyword("EMOJI_ANIMATION");
        // The centre is the left point checked below, so "GuideMask" has its hole there and still
        // covers the right point, 20 pixels away.
        material.SetVector("_Origin", Vector4(placeOf(i) + Vector2(6, 26), 8, 0));
        if (cases[i].texture.first)
            material.SetTexture(cases[i].texture.first, cases[i].texture.second);
        Shown quad{std::vector<Vertex>(4), sheet, &material, nullptr};
        constexpr Vector2 c_corners[]{{0, 0}, {0, 1}, {1, 1}, {1, 0}};
        for (int k = 0; k < 4; ++k)
        {
            quad.vertices[k].position = Vector3(placeOf(i) + c_corners[k] * 32.0f, 0);
            quad.vertices[k].uv0 = quad.vertices[k].uv1 = Vector4(c_corners[k], 0, 0);
        }
        s_shown.push_back(quad);
    }
    // Brings the clock to 2 seconds, whatever earlier steps have used up. The animated cases above
    // are worked out for that time.
    Step(2 - Clock::realTime());
    Look("looks");
    s_shown.clear();
    for (int i = 0; i < int(std::size(cases)); ++i)
    {
        // Rows 0 to 15 of a quad show the lower half of the sheet, so row 26 is in the upper half.
        // Columns 6 and 26 are left and right of its middle.
        int x = int(placeOf(i).x), y = int(placeOf(i).y) + 26;
        EXPECT_TRUE(Shows(x + 6, y, cases[i].left)) << cases[i].shader << " " << i;
        EXPECT_TRUE(Shows(x + 26, y, cases[i].right)) << cases[i].shader << " " << i;
    }
}

TEST_F(GlTest, CharactersFadeFlashAndTurnGrey)
{
    Environment::current().ambientLight = c_white;
    auto add = [&](float x)
    {
        Ref<Material> material = MaterialOf("X_Shader/C_Charactar/PBR/Standard");
        material->setColor({1, 0, 0, 1});
        return AddWall({x, 0, 0}, material);
    };
    add(-6);
    Ref<PropertyBlock> block = New<PropertyBlock>();
    block->SetInt("_Saturation", 0);
    add(-3)->SetPropertyBlock(block);
    // Half way through a fade, as a timed effect writes it.
    Material* fading = add(0)->sharedMaterial();
    // The fade runs from one second before this time to one second after it, so it is half done. A
    // frame a few hundredths of a second off changes the colour by a step or two only.
    float now = float(Clock::realTime()) + 0.02f;
    fading->SetVector("_FadeParameter", {now - 1, now + 1, 0, 1});
    fading->SetFloat("_SrcBlend", 5);
    fading->SetFloat("_DstBlend", 10);
    fading->setRenderQueue(3000);
    Material* flash = add(3)->sharedMaterial();
    flash->SetColor("_FlashColor", {0, 1, 0, 1});
    flash->SetFloat("_ColorRange", 2);
    Look("characters");
    EXPECT_TRUE(Shows(160 - 104, 100, {255, 0, 0}));
    EXPECT_TRUE(Shows(160 - 52, 100, {76, 76, 76}));
    // Half red over the background: 255 / 2 = 128 and 128 / 2 = 64.
    EXPECT_TRUE(Shows(160, 100, {128, 0, 64}));
    EXPECT_TRUE(Shows(160 + 52, 100, {255, 255, 0}));
}

TEST_F(GlTest, BodiesDissolveAndTakeTheirOwnLight)
{
    // Without ambient light a wall can be white only through the light given in its block, so the
    // visible cases test that light as well.
    Environment::current().ambientLight = c_black;
    const float now = float(Clock::realTime());
    const Color32 body{255, 255, 255}, gone{0, 0, 128};
    const struct
    {
        const char* shader;
        Vector4 dissolve;
        // The second case has not begun to dissolve and the third is done. The fourth has the same
        // times but runs backwards, so the body is back. The fifth repeats the third with a shader
        // that does not dissolve.
        Color32 shows;
    } cases[] = {{"C_Charactar/PBR/Standard", Vector4(0), body},
                 {"D_Effect/Dissolve", {now + 1, now + 2, 1, 0}, body},
                 {"D_Effect/Dissolve", {now - 1, now + 0.01f, 1, 0}, gone},
                 {"D_Effect/Dissolve", {now - 1, now + 0.01f, -1, 1}, body},
                 {"C_Charactar/PBR/Standard", {now - 1, now + 0.01f, 1, 0}, body}};
    for (int i = 0; i < int(std::size(cases)); ++i)
    {
        Ref<PropertyBlock> block = New<PropertyBlock>();
        block->SetVector("_DissolveParameter", cases[i].dissolve);
        block->SetInt("_EnabledCustomLight", 1);
        block->SetVector("_LightDir", {0, 0, -1, 1}); // a light that is not turned shines on the front
        AddWall({i * 3 - 6, 0, 0}, MaterialOf(std::string("X_Shader/") + cases[i].shader))
            ->SetPropertyBlock(block);
    }
    Look("dissolve");
    for (int i = 0; i < int(std::size(cases)); ++i)
        EXPECT_TRUE(ShowsAt({i * 3 - 6, 0, 0}, cases[i].shows)) << i;
}

TEST_F(GlTest, ScenesHaveBakedLightHolesAndATint)
{
    Environment::current().ambientLight = c_white;
    auto stone = [] { return MaterialOf("X_Shader/B_Scene/Building-Full-PBR"); };
    Ref<Texture> halves = New<Texture>(2, 1);
    halves->filterMode = FilterMode::Point;
    // The right pixel has an alpha of 0. The texture serves twice: as a lightmap its colour
    // counts, and as the picture of the fence its alpha cuts a hole.
    halves->SetPixel(1, 0, {0.25f, 0.5f, 0, 0});
    Scenes::active()->Data<SceneLightmaps>().textures = {halves};
    MeshRenderer* baked = AddWall({-4, 0, 0}, stone());
    baked->mesh()->setUv2(baked->mesh()->uv());
    baked->lightmapIndex = 0;
    // Scale 0.5 and offset 0.5 move u from 0..1 to 0.5..1, so the whole wall reads the right
    // pixel. The light counts double: 0.25 and 0.5 become 0.5 and 1, which shows as (128, 255, 0)
    // on white.
    baked->lightmapScaleOffset = {0.5f, 1, 0.5f, 0};
    Material* fence = AddWall({0, 0, 0}, stone())->sharedMaterial();
    fence->setMainTexture(halves);
    fence->EnableKeyword("_ALPHATEST_ON");
    Look("baked-light");
    EXPECT_TRUE(ShowsAt({-4.5f, 0, 0}, {128, 255, 0}));
    EXPECT_TRUE(ShowsAt({-0.5f, 0, 0}, {255, 255, 255}));
    EXPECT_TRUE(ShowsAt({0.5f, 0, 0}, {0, 0, 128}));

    ShaderGlobals::SetColor("_XEnvColor", {1, 0.5f, 0, 1});
    Look("tinted");
    EXPECT_TRUE(ShowsAt({-0.5f, 0, 0}, {255, 128, 0}));
    // The tint colour is still set, so white returns through this switch alone.
    ShaderGlobals::SetFloat("_DisabledXEnvColor", 1);
    Look("untinted");
    EXPECT_TRUE(ShowsAt({-0.5f, 0, 0}, {255, 255, 255}));
}

TEST_F(GlTest, AWorldAppearsInAGrowingCircle)
{
    Environment::current().ambientLight = c_white;
    camera->transform()->SetLocal({0, 10, 0}, FromEuler(90, 0, 0), Vector3(1));
    AddCube("ground", Vector3(0), MaterialOf("X_Shader/B_Scene/Terrain-Full-PBR"))
        ->transform()
        ->setLocalScale({30, 0.1f, 30});
    const float now = float(Clock::realTime());
    ShaderGlobals::SetVector("_DitherGlobalCircleFadeAnimaCenter", {0, 0, 0, 8});
    // The time is in the middle of the ten seconds, so the circle has grown to about half of its
    // radius of 8. A point 2 units away is inside and one at 6 is not.
    ShaderGlobals::SetVector("_DitherGlobalCircleFadeAnimaParams", {now - 5, now + 5, 0.28f, 0});
    Look("circle");
    EXPECT_TRUE(ShowsAt({2, 0, 0}, {255, 255, 255}));
    EXPECT_TRUE(ShowsAt({6, 0, 0}, {0, 0, 128}));
    // Five more seconds end the growth. The point at 9 lies outside the radius of 8 and would stay
    // hidden if the circle still applied.
    Step(5);
    Look("circle-over");
    EXPECT_TRUE(ShowsAt({9, 0, 0}, {255, 255, 255})) << "beyond the radius too";
}

TEST_F(GlTest, BloomShinesOverEdgesAndGreyTakesTheColour)
{
    Environment::current().ambientLight = c_white;
    AddWall({0, 0, 0}, Lit())->sharedMaterial()->setColor({1, 0, 0, 1});
    camera->sceneObject()->AddComponent<PostProcessLayer>();
    auto* volume = SceneObject::Make("volume")->AddComponent<PostProcessVolume>();
    volume->profile = New<PostProcessProfile>();
    auto* bloom = volume->profile->Obtain<PostBloom>();
    bloom->enabled.Override(true);
    // The red of the wall is 1 and passes, while the blue of the background is 128 / 255 = 0.5 and
    // does not. So red spills over the edge and the blue stays at 128.
    bloom->threshold.Override(0.6f);
    bloom->intensity.Override(3);
    Look("bloom");
    EXPECT_TRUE(ShowsAt({1.3f, 0, 0}, {90, 0, 128}, 40));
    EXPECT_TRUE(ShowsAt({6, 0, 0}, {0, 0, 128})) << "what is below the threshold stays";

    Ref<Material> grey = MaterialOf("Hidden/Custom/Grayscale");
    grey->SetFloat("_Blend", 1);
    Graphics::Blit(&Graphics::screen(), nullptr, grey);
    // The effect was applied to the finished screen, so the picture is taken again by hand; Look()
    // would draw a new frame without it.
    picture = Graphics::Capture();
    EXPECT_TRUE(ShowsAt({0, 0, 0}, {76, 76, 76}));
}

TEST_F(GlTest, ToolsDrawOverThePicture)
{
    SceneObject::Make("caption")->AddComponent<Caption>();
    DebugDraw::isShown = true;
    // Pixel row 100 has its middle half a pixel above the centre of the view, and 0.5 / 17.3 =
    // 0.03 units puts the line right on it.
    DebugDraw::Line({-5, 0.03f, 0}, {5, 0.03f, 0}, {0, 1, 0, 1});
    DebugDraw::Box({3, -2, 0}, Vector3(2));
    Look("tools");
    // The image takes the uppermost 20 rows, which are 180 to 199 when counted from below.
    EXPECT_TRUE(Shows(10, 190, {255, 255, 255})) << "elements count from the upper left";
    EXPECT_TRUE(Shows(10, 10, {0, 0, 128}));
    EXPECT_TRUE(Shows(160, 100, {0, 255, 0}));
    EXPECT_TRUE(Shows(210, 190, {255, 255, 255}));
    EXPECT_TRUE(Shows(195, 190, {0, 0, 128})) << "areas cut off what stands out";
    EXPECT_TRUE(Shows(225, 190, {0, 0, 128}));
}
