/*
 * Packs the content folder once for the suite, then opens the packed bundles and loads the valley
 * scene again for each test. Tests place figures on the shore with their motion held at one
 * moment, aim the camera and call Look. The checks then read pixels from `picture`, which the next
 * Look replaces, so a test that compares two keeps a reference to the earlier one. The last two
 * tests draw nothing and query the navigation mesh, a jump point and the floor instead.
 */
#include "client/assets/XShader.h"
#include "client/avatar/shadows/XProjShadow.h"
#include "client/core/SportLibrary.h"
#include "client/scene/look/XEnvironmentSetting.h"
#include "client/world/movement/AutoJumpPoint.h"
#include "engine/animation/AnimationController.h"
#include "engine/animation/Constraint.h"
#include "engine/objects/Layers.h"
#include "engine/physics/NavMesh.h"
#include "engine/physics/Physics.h"
#include "engine/rendering/materials/ShaderGlobals.h"
#include "engine/rendering/renderers/SkinnedMeshRenderer.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RawImage.h"
#include "tests/engine/rendering/GlFixture.h"
#include "tests/support/Bundles.h"
#include "tests/support/ScratchFolder.h"
#include "tools/pack/Packer.h"

/// The demo's valley with people in it, drawn for real.
class ValleyTest : public GlTest
{
protected:
    static void SetUpTestSuite()
    {
        // Made first because Pack writes into it, and kept for the whole suite, since each SetUp
        // opens bundles from it.
        s_folder = std::make_unique<ScratchFolder>();
        const Result<void> packed = Pack({.content = "content", .output = *s_folder / "out"});
        ASSERT_TRUE(packed) << packed.error();
    }
    static void TearDownTestSuite() { s_folder.reset(); }

    void SetUp() override
    {
        GlTest::SetUp();
        Screen::SetActual(1280, 720);
        // The order matters, because tests pick bundles by place: m_bundles[0] holds the shaders
        // and m_bundles[3] the figures.
        for (const char* bundle : {"01/shaders", "04/valley", "04/valley_scene", "05/figures", "06/effects"})
            m_bundles.push_back(*Bundle::Open(*s_folder / "out/" + bundle + ".asset"));
        m_scripts = *Bundle::Open(*s_folder / "out/00/00000000000000000000000000000000.asset");
        // A global that would outlive this test's bundles, which is why TearDown sets it back to
        // null.
        SportLibrary::sl = m_scripts->Load<SportLibrary>("SportLibrary");
        const Ref<SceneOperation> loading = Scenes::Load("valley");
        StepUntil([&] { return loading->done(); });
        ASSERT_TRUE(loading->scene()) << loading->error();
        Scenes::SetActive(loading->scene());
        camera = AddCamera("world");
        camera->clearMode = CameraClear::Skybox;
        camera->fieldOfView = 40;
    }

    void TearDown() override
    {
        SportLibrary::sl = nullptr;
        GlTest::TearDown();
    }

    /// A place on the shore, so many units to the right and towards the hills, as the camera on the lake sees it.
    static Vector3 Shore(float right, float away)
    {
        // Starts at x 12.6, z -18 and adds two directions at right angles, each about one unit
        // long, made of the sine and cosine of 35 degrees. Shore(1, 0) is at x 11.78, z -18.57 and
        // Shore(0, 1) at x 13.17, z -18.82.
        return Ground(12.6f + right * -0.82f + away * 0.57f, -18 + right * -0.57f + away * -0.82f);
    }
    // A figure turned by this angle looks from the shore to the lake, against the `away` direction
    // of Shore.
    static constexpr float c_toLake = -35; ///< degrees
    void LookAtShore(float right, float height, float distance, float down)
    {
        const Vector3 at = Shore(right, 0);
        // Steps from the target towards the lake, so that a yaw of 145 degrees looks back at the
        // shore. The height counts from the ground at the target, not from what lies below the
        // camera.
        camera->transform()->setPosition(at + Vector3(-0.57f, 0, 0.82f) * distance + Vector3(0, height, 0));
        camera->transform()->setEulerAngles({down, c_toLake + 180, 0});
    }

    static Vector3 Ground(float x, float z)
    {
        RaycastHit hit;
        const int floor = Layers::Bit(Layers::Find("Floor"));
        // The ray covers heights from 200 down to -100. A miss gives c_zero and so loses x and z
        // as well.
        return Physics::Raycast({x, 200, z}, {0, -1, 0}, hit, 300, floor) ? hit.point : c_zero;
    }

    SceneObject* Place(const char* figure, Vector3 at, float turn, const char* motion, float moment)
    {
        auto* made = Instantiate(m_bundles[3]->Load<SceneObject>(std::string(figure) + "_tpose.prefab"));
        made->transform()->setPosition(at);
        made->transform()->setEulerAngles({0, turn, 0});
        // Without a controller the figure stays as loaded, and `motion` and `moment` have no
        // effect.
        if (auto* controller = made->GetComponent<AnimationController>())
        {
            controller->Play(motion, 0, moment);
            // Holds the pose, so that pictures taken one after another differ by what the test
            // changed and not by the motion.
            controller->speed = 0;
        }
        return made;
    }

    // Ties `thing` to a bone by a constraint and does not move it in the hierarchy. The search
    // goes on after a match, so two bones of one name add two constraints; without a match `thing`
    // stays where it was placed.
    static void Hang(SceneObject* thing, SceneObject* on, const std::string& name)
    {
        on->ForEachInChildren<Transform>(true,
                                         [&](Transform& bone)
                                         {
                                             if (bone.sceneObject()->name() != name)
                                                 return;
                                             auto* constraint = thing->AddComponent<ParentConstraint>();
                                             constraint->AddSource({&bone});
                                             constraint->active = true;
                                         });
    }

    static void Change(SkinnedMeshRenderer& skin, const std::string& look)
    {
        if (!skin.material())
            return;
        // Values go into this block, while keywords and blend modes are set on the material
        // itself. "plain" matches none of the branches and sets an empty block.
        PropertyBlock block;
        if (look == "dyed")
        {
            skin.material()->EnableKeyword("_MULTICOLOR");
            block.SetFloat("_MultiColorEnabled", 1);
            block.SetColor("_MultiColorR", {0.75f, 0.3f, 0.55f, 1});
            block.SetColor("_MultiColorG", {0.95f, 0.75f, 0.3f, 1});
            block.SetColor("_MultiColorB", {0.4f, 0.55f, 0.9f, 1});
        }
        if (look == "faded")
        {
            skin.material()->SetFloat("_SrcBlend", 5);
            skin.material()->SetFloat("_DstBlend", 10);
            block.SetVector("_FadeParameter", {0, 0.001f, 0.35f, 1});
        }
        if (look == "frozen")
        {
            skin.material()->EnableKeyword("_USE_CHARACTER_EFFECT");
            block.SetFloat("_Frozen", 1);
            block.SetFloat("_Frezz", 0.85f);
            block.SetColor("_FrezzeColor", {0.58f, 0.65f, 0.85f, 1});
            block.SetColor("_FrozenRimColor", c_white);
        }
        skin.SetPropertyBlock(&block);
    }

    static inline std::unique_ptr<ScratchFolder> s_folder;
    std::vector<Ref<Bundle>> m_bundles;
    Ref<Bundle> m_scripts;
};

TEST_F(ValleyTest, PeopleStandRunAndStrikeByTheLake)
{
    EXPECT_GT(Shore(0, 0).y, 10);
    Place("n_ce", Shore(-0.7f, 0.5f), c_toLake + 15, "base_stand", 0.2f);
    Place("z_zs", Shore(-2.4f, -0.4f), c_toLake + 80, "base_run", 0.1f);
    SceneObject* fighter = Place("z_zs", Shore(1.6f, -0.6f), c_toLake - 45, "attack_1", 0.42f);
    Hang(Place("w_jian", c_zero, 0, "", 0), fighter, "Bip001 Prop1");
    Hang(Place("p_pifeng", c_zero, 0, "base_run", 0.3f), fighter, "Bip001 Spine2");
    SceneObject* mount = Place("m_1jzq", Shore(3.2f, 2.5f), c_toLake + 70, "base_run", 0.1f);
    Hang(Place("n_bh", c_zero, 0, "base_ride", 0.2f), mount, "zuoqidian1");
    LookAtShore(0, 1.7f, 7, 4);
    Look("valley_people");
}

TEST_F(ValleyTest, TheyCanBeDyedAndFadedAndStandInRainAndMist)
{
    const char* c_looks[] = {"plain", "dyed", "faded", "frozen"};
    for (int i = 0; i < 4; ++i)
    {
        // Plain and faded fall to "z_zs", dyed and frozen to "n_ce". They stand at -1.6, -0.5, 0.6
        // and 1.7 to the right.
        SceneObject* person = Place(i % 2 ? "n_ce" : "z_zs", Shore(static_cast<float>(i) * 1.1f - 1.6f, 0),
                                    c_toLake + 5, "base_stand", 0.2f);
        person->ForEachInChildren<SkinnedMeshRenderer>(false, [&](SkinnedMeshRenderer& skin)
                                                       { Change(skin, c_looks[i]); });
    }
    LookAtShore(0, 1.5f, 5.5f, 4);
    Look("valley_looks");
    const Ref<Texture> dry = picture;

    ShaderGlobals::EnableKeyword("_WEATHER_WETNESS");
    ShaderGlobals::SetVector("virad_weatherParams", {1, 0.01f, 0.01f, 0.01f});
    Look("valley_rain");
    // The lowest rows show the ground alone.
    auto light = [](const Texture& shown)
    {
        // The mean green value of the first 60 rows, cut to a whole number; at a width of 1280
        // that is 76800 pixels.
        std::int64_t sum = 0;
        for (int i = 0; i < shown.width() * 60; ++i)
            sum += shown.pixels()[static_cast<std::size_t>(i)].g;
        return sum / (shown.width() * 60);
    };
    EXPECT_GT(light(*dry), 60);
    EXPECT_LT(light(*picture), light(*dry) - 5) << "wet ground is darker";

    auto* air = Scenes::FindComponent<XEnvironmentSetting>();
    air->hfogEnd = Shore(0, 0).y + 1.6f;
    air->hfogColor.a = 1;
    // Measured on the rainy picture, since the rain is still on when the mist is drawn.
    const std::int64_t clear = light(*picture);
    Look("valley_mist");
    EXPECT_GT(light(*picture), clear + 5) << "mist is bright";
}

TEST_F(ValleyTest, PeopleThrowShadowsTheWayTheSunShines)
{
    const auto* sun = Scenes::FindObject("XScene/Sun")->transform();
    SceneObject* person = Place("n_ce", Shore(-1, 0), c_toLake + 15, "base_stand", 0.2f);
    SceneObject* mount = Place("m_1jzq", Shore(1, 0.5f), c_toLake + 70, "base_stand", 0.1f);
    LookAtShore(0, 3, 7, 18);
    Look("valley_without_shadows");
    const Ref<Texture> bright = picture;
    for (const char* shader : {"default-fastshadowsproj.shader", "default-fastshadowsprojcollect.shader"})
        ASSERT_TRUE(m_bundles[0]->Load<Shader>(shader)) << shader;
    // One figure is added before onShaderInitFinish is raised and the other after it, so that both
    // orders are covered.
    XProjShadow::scene()->AddCast(person);
    XShader::onShaderInitFinish.Raise();
    XProjShadow::scene()->AddCast(mount);
    XProjShadow::scene()->SetDiraction(sun->eulerAngles());
    Look("valley_shadows");
    for (const SceneObject* one : {person, mount})
    {
        // Where the middle of the body keeps the light from the ground.
        const Vector3 way = sun->forward();
        // Follows the light from 0.9 above the figure's position down to its level. For a `way` of
        // (0.6, -0.8, 0) the factor is 1.125 and the spot lies 0.675 along x. The sun must shine
        // downwards, with way.y below 0.
        const Vector3 at = one->transform()->position() + way * (0.9f / -way.y);
        const Vector3 seen = camera->WorldToScreenPoint(Ground(at.x, at.z));
        const int x = static_cast<int>(seen.x), y = static_cast<int>(seen.y);
        EXPECT_LT(picture->GetPixel(x, y).g, bright->GetPixel(x, y).g * 0.8f) << one->name();
    }
}

TEST_F(ValleyTest, ASwordLeavesATrailAsItStrikes)
{
    SceneObject* fighter = Place("z_zs", Shore(0, 0), c_toLake + 35, "attack_1", 0);
    SceneObject* sword = Place("w_jian", c_zero, 0, "", 0);
    Hang(sword, fighter, "Bip001 Prop1");
    SceneObject* effect = Instantiate(m_bundles[3]->Load<SceneObject>("w_jian_tpose_BoneEffs"));
    effect->transform()->GetChild(0)->SetParent(sword->transform()->Find("w_jian/daoguang"), false);
    // Place stopped the motion, and the strike has to run for a trail to appear.
    fighter->GetComponent<AnimationController>()->speed = 1;
    LookAtShore(0, 1.2f, 4.5f, 0);
    Look("sword_still");
    const Ref<Texture> still = picture;
    for (int i = 0; i < 20; ++i)
        Step(0.0175);
    Look("sword_trail");
    int bright = 0;
    // Each comparison adds 0 or 1. The sum on its right is an int, so a bright value such as 240
    // becomes 270 and does not wrap round.
    for (std::size_t i = 0; i < picture->pixels().size(); ++i)
        bright += picture->pixels()[i].b > still->pixels()[i].b + 30;
    EXPECT_GT(bright, 3000);
}

TEST_F(ValleyTest, InTheInterfaceSomeoneHasALampOfHisOwn)
{
    constexpr int c_side = 600;
    SceneObject* stage = SceneObject::Make("stage");
    // Far from the valley, so that neither camera has the other's figure in view.
    stage->transform()->setPosition({-5000, 0, 0});
    auto* lamp = SceneObject::Make("lamp", stage->transform())->AddComponent<Light>();
    lamp->type = LightType::Directional;
    lamp->color = {1, 0.62f, 0.35f, 1};
    lamp->transform()->setEulerAngles({20, -35, 0});
    SceneObject* person = Place("n_ce", {-5000, 0, 0}, 190, "base_stand", 0.4f);
    person->transform()->SetParent(stage->transform());
    auto* eye = SceneObject::Make("eye", stage->transform())->AddComponent<Camera>();
    eye->transform()->setPosition({-5000, 1.25f, -2.6f});
    eye->fieldOfView = 40;
    eye->clearMode = CameraClear::Color;
    eye->backgroundColor = {0.1f, 0.12f, 0.16f, 1};
    eye->setTarget(New<RenderTexture>(c_side, c_side, 24));

    auto* canvas = SceneObject::Make("canvas")->AddComponent<Canvas>();
    auto* image = SceneObject::Make("viewer", canvas->transform())->AddComponent<RawImage>();
    image->setTexture(eye->target());
    image->rectTransform()->setSizeDelta({c_side, c_side});
    // A square of 600, centred 300 to the right of the middle of a 1280 by 720 screen, spans x 640
    // to 1240 and y 60 to 660. The offset (640, 60) added to `inside` below depends on this.
    image->rectTransform()->setAnchoredPosition({300, 0});
    Place("n_ce", Shore(-1.5f, 0), c_toLake + 10, "base_stand", 0.4f);
    LookAtShore(0, 1.4f, 5, 2);
    Look("valley_viewer");
    auto warmth = [&](Vector3 at)
    {
        // Pixels lie row by row, and fractions of the position are cut off. The 1 added to blue
        // below keeps a pixel without blue from dividing by 0.
        const Color32 color = picture->pixels()[std::size_t(at.y) * picture->width() + std::size_t(at.x)];
        return static_cast<float>(color.r) / static_cast<float>(color.b + 1);
    };
    // Both on the skirt.
    const Vector3 inside = eye->WorldToScreenPoint({-4999.9f, 0.8f, 0}) + Vector3(640, 60, 0);
    EXPECT_GT(warmth(inside),
              warmth(camera->WorldToScreenPoint(Shore(-1.45f, 0) + Vector3(0, 0.8f, 0))) * 1.2f);
}

TEST_F(ValleyTest, AWayLeadsRoundTheLakeAndOverIt)
{
    Ref<NavMeshPath> path = New<NavMeshPath>();
    // With Walkable alone in the mask the way has to go round the lake, because water is an area
    // of its own, as the sample below shows.
    ASSERT_TRUE(
        NavMesh::CalculatePath(Ground(0, -24), Ground(24, 6), 1 << NavMeshAreas::Find("Walkable"), *path));
    EXPECT_EQ(path->status, NavMeshPathStatus::Complete);
    NavMeshHit hit;
    ASSERT_TRUE(NavMesh::SamplePosition({0, 10.1f, 0}, hit, 1));
    EXPECT_EQ(hit.mask, 1 << NavMeshAreas::Find("Water"));

    RirUdero::AutoJumpPoint* gate = RirUdero::AutoJumpPoint::JumpPoints[1001];
    ASSERT_TRUE(gate);
    // CurveMove takes the share of the jump from 0 to 1. Both ends must lie within 0.2 of the
    // ground, at z -20.5 and z 20.5.
    EXPECT_LT(glm::distance(gate->CurveMove(0), Ground(0, -20.5f)), 0.2f);
    EXPECT_GT(gate->CurveMove(0.3f).y, 15) << "high over the lake";
    EXPECT_LT(glm::distance(gate->CurveMove(1), Ground(0, 20.5f)), 0.2f);
}

TEST_F(ValleyTest, ThereIsGroundAsFarAsAnybodyGets)
{
    // The wind holds players 80 metres from the lake, with the camera up to 30 behind them.
    for (int degrees = 0; degrees < 360; degrees += 5)
        for (int away = 0; away <= 110; away += 5)
        {
            // 0 degrees points along z and 90 along x; 72 directions by 23 distances make 1656
            // rays.
            const float angle = glm::radians(float(degrees));
            const Vector3 at = Ground(std::sin(angle) * float(away), std::cos(angle) * float(away));
            // Ground gives c_zero on a miss, so a hole shows as a height of 0. EXPECT lets the
            // loop go on to report further ones.
            EXPECT_GT(at.y, 0) << away << " metres away at " << degrees << " degrees";
        }
}
