/*
 * Dresses figures from the content folders, draws them for real and keeps pictures under given
 * names. SetUp swaps the small wardrobe of AvatarTest for the drawn one and builds a camera, a sun
 * and a floor that takes shadows. The tests make people with Hero, hang further parts on them,
 * wait for all of them, start effects or animations, and let Show step and keep a picture. Some
 * pixels are compared, but much of what is drawn is only kept to be looked at. Pixel positions
 * depend on the screen size, the camera and the places of the heroes, so these change together.
 */
#include "client/avatar/shadows/XProjShadow.h"
#include "client/avatar/viewers/XGUIAvatar.h"
#include "client/avatar/viewers/XGUIMultiAvatar.h"
#include "engine/objects/Layers.h"
#include "engine/rendering/light/Environment.h"
#include "engine/rendering/renderers/MeshRenderer.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectTransform.h"
#include "tests/client/avatar/AvatarFixture.h"
#include "tests/support/RealDrawing.h"
#include "tools/studio/FigureSketch.h"
#include "tools/studio/Sketch.h"

namespace
{
/// The demo's own people, drawn for real.
class AvatarPictureTest : public AvatarTest
{
protected:
    // The base fills the list with its own wardrobe, which is cleared here before anything of it
    // has been offered. Load must come before LoadShaders, and MakeStage last, because it asks
    // XShader for the shader of the floor.
    void SetUp() override
    {
        AvatarTest::SetUp();
        Screen::SetActual(1280, 720);
        const auto shader = [](const std::string& name) -> ContentFile {
            return {name + ".shader", *Files::ReadText("content/shaders/" + name + ".shader")};
        };
        Offer({{"Default-Texture.shader", R"({"shaderName": "X_Shader/G_GUI/FrameAnimation"})"},
               {"dissolve.shader", R"({"shaderName": "X_Shader/D_Effect/Dissolve"})"},
               {"ghost.shader", R"({"shaderName": "X_Shader/D_Effect/GhostEye"})"},
               {"DissolveEffect.mat", R"({"shader": {"asset": "dissolve.shader"}})"},
               {"InvisibleEffect.mat", R"({"shader": {"asset": "ghost.shader"}})"},
               shader("default-fastshadowsproj"),
               shader("default-fastshadowsprojcollect"),
               shader("scene-lit-blinnphong")},
              "shaders");
        // The others are the figures' own choice.
        files.clear();
        for (const Files::Entry& entry : *Files::List("content/shaders/"))
            if (entry.name.ends_with(".shader"))
                files.push_back({entry.name, *Files::ReadText("content/shaders/" + entry.name)});
        files.push_back(
            {"floor.mesh", R"({"vertices": [[-3,0,-3], [-3,0,3], [3,0,3], [3,0,-3]], "normals": [[0,1,0],
            [0,1,0], [0,1,0], [0,1,0]], "subMeshes": [{"triangles": [0, 1, 2, 0, 2, 3]}]})"});
        files.push_back({"floor.mat", R"({"shader": {"asset": "scene-lit-blinnphong.shader"}})"});
        // The camera stands 4 in front of the figure and is turned by 180 degrees to look back at
        // it. Tilted by 5 degrees from a height of 1.2, it aims about 0.85 above the floor where
        // the figure stands.
        files.push_back(
            {"stage.prefab",
             R"({"components": [{"type": "BoundsObject", "fields": {"bounds": {"extents": [3, 2, 3]}}}],
            "children": [
                {"name": "Camera", "position": [0, 1.2, 4], "rotation": [5, 180, 0], "components": [{"type": "Camera",
                    "fields": {"fieldOfView": 36, "clearMode": "Color", "backgroundColor": [0.2, 0.25, 0.35, 1]}}]},
                {"name": "Avatar"},
                {"name": "Floor", "components": [{"type": "MeshFilter", "fields": {"mesh": {"asset": "floor.mesh"}}},
                    {"type": "MeshRenderer", "fields": {"materials": [{"asset": "floor.mat"}]}}]}]})"});
        const std::string figures = "content/figures/";
        // Files of both folders are offered under their bare names, so a name may occur in only
        // one of them.
        for (const char* folder : {"", "slots/"})
            for (const Files::Entry& entry : *Files::List(figures + folder))
                if (entry.name.ends_with(FigureSketch::c_extension))
                {
                    auto drawn = FigureSketch::Draw(figures + entry.name);
                    // A fatal failure in SetUp also keeps the test body from running, so no test
                    // meets a half-filled wardrobe.
                    ASSERT_TRUE(drawn) << drawn.error();
                    // One figure sketch may give several files, and each is offered under the name
                    // that the drawing chose.
                    for (DrawnFile& file : *drawn)
                        files.push_back({file.name, std::move(file.bytes)});
                }
                else if (!entry.isFolder)
                {
                    ContentFile file{entry.name, *Files::ReadText(figures + folder + entry.name)};
                    if (file.name.ends_with(Sketch::c_extension))
                    {
                        // The extension goes first, because the shortened name is both what
                        // Sketch::Draw is told and what prefabs ask for.
                        file.name.resize(file.name.size() - Sketch::c_extension.size());
                        file.content = *Sketch::Draw(file.content, file.name);
                    }
                    files.push_back(std::move(file));
                }
        Load();
        LoadShaders();
        MakeStage();
    }

    /// Only what is kept is drawn for real.
    void Show(const std::string& name)
    {
        // A failure here leaves only Show, not the test that called it; picture then still holds
        // what it held before.
        ASSERT_TRUE(OpenDrawing(1280, 720));
        // Two steps of a thousandth draw the scene while effects and animations hardly move on, so
        // the times counted in the tests stay true.
        Steps(2, 0.001);
        // The picture is taken while the drawing is still open.
        picture = KeepPicture(name);
        Drawing::layer.close();
    }

    Ref<Texture> picture;

    void MakeStage()
    {
        auto* camera = SceneObject::Make("camera")->AddComponent<Camera>();
        camera->clearMode = CameraClear::Color;
        camera->backgroundColor = {0.62f, 0.7f, 0.72f, 1};
        camera->fieldOfView = 36;
        // The camera is about 7.6 away from its target. With 36 degrees from top to bottom and a
        // screen of 1280 by 720 it sees some 4.4 to either side, so heroes from -3 to 3 fit in.
        camera->transform()->setPosition({0, 2.2f, -7.5f});
        camera->transform()->LookAt({0, 0.9f, 0});
        Environment::current().ambientMode = AmbientMode::Flat;
        Environment::current().ambientLight = {0.4f, 0.45f, 0.52f, 1};
        auto* sun = SceneObject::Make("sun")->AddComponent<Light>();
        sun->type = LightType::Directional;
        // The light comes down from the right of the picture and from the viewer's side, so
        // shadows fall to the left of the people and behind them. The pixels that are tested for
        // shadow rely on this angle.
        sun->transform()->setRotation(FromEuler(50, -40, 0));
        sun->shadowStrength = 1;

        auto ground = New<Mesh>();
        ground->setVertices({{-20, 0, -20}, {-20, 0, 20}, {20, 0, 20}, {20, 0, -20}});
        ground->setNormals(std::vector<Vector3>(4, c_up));
        ground->setTriangles({0, 1, 2, 0, 2, 3});
        SceneObject* floor = SceneObject::Make("floor");
        // Only the floor is put in this layer, so that it can receive the projected shadows.
        floor->setLayer(Layers::Find("ShadowsReceive"));
        floor->AddComponent<MeshFilter>()->setSharedMesh(ground);
        auto earth = New<Material>(XShader::GetShader("X_Shader/B_Scene/Light BlinnPhong"));
        earth->setColor({0.55f, 0.6f, 0.45f, 1});
        floor->AddComponent<MeshRenderer>()->setSharedMaterial(earth);
        XProjShadow::scene()->SetLight(sun);
    }
    // Orders everything but waits for nothing: the caller passes the hero to Wait before looking
    // at what it wears.
    XAvatar* Hero(float x, const char* hair = "z_zs_tou_skin.prefab")
    {
        auto* hero = SceneObject::Make("hero")->AddComponent<XAvatar>();
        hero->transform()->setPosition({x, 0, 0});
        // Turned half round, to face the camera on the negative side of z.
        hero->transform()->setEulerAngles({0, 180, 0});
        auto& body = static_cast<XAvatarBodyPart&>(*hero->AddPart(0));
        body.setAssetName("z_zs_skl.prefab");
        body.setAnimationAssetName("z_zs_oc.overrideController");
        body.SetSkinName(Skin::Body, "z_zs_skin.prefab");
        body.SetSkinName(Skin::Face, "z_zs_lian_skin.prefab");
        body.SetSkinName(Skin::Hair, hair);
        Hang(hero, XAvatar::rWeapon, "w_jian_tpose.prefab", "Bip001 Prop1");
        hero->setShadowQuality(XAvatar::ShadowQuality::High);
        return hero;
    }
    // The parent and its bone are named before the asset, so the part already knows its place when
    // the model comes. Type 0 is the body.
    static XAvatarPart& Hang(XAvatar* hero, int type, const char* asset, const char* bone)
    {
        XAvatarPart& part = *hero->AddPart(type);
        part.setParentPartType(0);
        part.setParentBoneName(bone);
        part.setAssetName(asset);
        return part;
    }
    void Wait(std::initializer_list<XAvatar*> heroes)
    {
        // IsAtRest of the fixture knows only its own avatar, so each hero is asked here. The steps
        // move all of them, and the later ones are often done by the time their turn comes.
        for (XAvatar* hero : heroes)
            StepUntil([&] { return !hero->loadCoroutine() && hero->waitLoadParts().empty(); });
        Steps(5);
    }
};

TEST_F(AvatarPictureTest, PeopleWearFadeDissolveAndFreeze)
{
    XAvatar *plain = Hero(-3), *dyed = Hero(-1.5f), *fading = Hero(0), *dissolving = Hero(1.5f),
            *frozen = Hero(3);
    Hang(plain, XAvatar::cloakType, "p_pifeng_tpose.prefab", "Bip001 Back");
    Wait({plain, dyed, fading, dissolving, frozen});
    // The fading one stands at 0, in the middle of the five, so the shadows of the outer ones are
    // equally far from the centre.
    XProjShadow::scene()->centerTransform = fading->transform();
    dyed->Material_SetMulityColors({0.8f, 0.15f, 0.15f, 1}, {0.9f, 0.75f, 0.2f, 1}, {0.1f, 0.1f, 0.3f, 1});
    dyed->Material_SetHairColor({0.9f, 0.5f, 0.2f, 1});
    // The fade and the dissolve both last 1 s. The first picture is taken after 0.5 s, halfway
    // through, and the second after 1.1 s, when both are over.
    fading->Material_SetFade(0, 1, 0, -1, false, false);
    dissolving->Material_SetDissolve(1, 1, 0);
    frozen->Material_SetFrozen(0, 2, 0.1f, true);
    Steps(5, 0.1);
    Show("avatars");
    // The second pixel lies left of the frozen hero, in his full shadow; the first is open floor.
    const Color ground = picture->GetPixel(600, 100), shadow = picture->GetPixel(970, 260);
    EXPECT_LT(shadow.g, ground.g * 0.7f);
    // Both pixels are at the same height on the outermost two, who wear the same dress, so the ice
    // alone makes the difference in red.
    const Color dress = picture->GetPixel(178, 400), ice = picture->GetPixel(1064, 400);
    EXPECT_GT(ice.r, dress.r + 0.1f);
    // This one lies in the shadow of the fading hero. Halfway it has to be darker than the floor
    // but lighter than a full shadow.
    const Color paler = picture->GetPixel(575, 255);
    EXPECT_TRUE(paler.g < ground.g * 0.95f && paler.g > shadow.g) << "it fades with the body";
    Steps(6, 0.1);
    Show("avatars_gone");
    // With the hero gone his shadow is gone too, and the pixel has the colour of open floor again.
    EXPECT_NEAR(picture->GetPixel(575, 255).g, ground.g, 0.01f);
}

TEST_F(AvatarPictureTest, TheyAreRedressedWhileTheyRunAndRide)
{
    XAvatar *runner = Hero(-1.5f), *rider = Hero(1.5f);
    // Turned 60 degrees away from the camera, so that the mount is not seen from straight ahead.
    rider->transform()->setEulerAngles({0, 120, 0});
    XAvatarPart& mount = *rider->AddPart(XAvatar::mountType);
    mount.setAssetName("m_1jzq_tpose.prefab");
    XAvatarPart& body = *rider->GetPart(0);
    // Here the body hangs on the mount instead of standing by itself, while the sword still hangs
    // on the body: three parts in a chain.
    body.setParentPartType(XAvatar::mountType);
    body.setParentBoneName("zuoqidian1");
    Wait({runner, rider});
    body.Anim_SetTrigger(NameHash::Of("rideTrigger"));
    runner->GetPart(0)->Anim_SetInteger(NameHash::Of("move"), 1);
    Steps(12, 0.05);
    Show("avatars_before");
    // Only skins change and the skeleton keeps its asset, so the animation has no reason to start
    // again.
    static_cast<XAvatarBodyPart*>(runner->GetPart(0))->SetSkinName(Skin::Hair, "n_ce_tou_skin.prefab");
    static_cast<XAvatarBodyPart*>(runner->GetPart(0))->SetSkinName(Skin::Body, "n_ce_skin.prefab");
    Hang(runner, XAvatar::cloakType, "p_pifeng_tpose.prefab", "Bip001 Back");
    // An empty name takes the sword away.
    rider->GetPart(XAvatar::rWeapon)->setAssetName("");
    Wait({runner, rider});
    Steps(8, 0.05);
    Show("avatars_after");
    // He still runs: new hair, a new dress and a cloak did not put the controller back to its
    // first state. The pictures before and after are kept but not compared.
    EXPECT_EQ(runner->GetPart(0)->transform()->GetComponent<AnimationController>()->GetState().name,
              "base_run");
}

TEST_F(AvatarPictureTest, TheInterfaceShowsThemToo)
{
    auto* canvas = SceneObject::Make("canvas")->AddComponent<Canvas>();
    // Images 400 wide at -350 and 350 cover -550 to -150 and 150 to 550, so they do not overlap.
    const auto add = [&](float x)
    {
        auto* object = SceneObject::Make("image", canvas->transform());
        auto* rect = object->AddComponent<RectTransform>();
        rect->setSizeDelta({400, 600});
        rect->setAnchoredPosition({x, 0});
        return object->AddComponent<RawImage>();
    };
    // One description serves all figures, and later again with only the dress changed.
    XGUI::AvatarPartInfo info;
    info.sklAssetName = "z_zs_skl.prefab";
    info.animatorController = "z_zs_oc.overrideController";
    info.meshAssetName = "z_zs_skin.prefab";
    info.faceAssetName = "z_zs_lian_skin.prefab";
    info.hairAssetName = "z_zs_tou_skin.prefab";

    auto* single = XGUI::XGUIAvatar::Get();
    auto* several = XGUI::XGUIMultiAvatar::Get();
    single->setSceneAssetName("stage.prefab");
    several->setSceneAssetName("stage.prefab");
    single->texDescriptor.depth = 24;
    single->setRawImage(add(-350));
    several->setRawImage(add(350));
    single->setCameraActive(true);
    several->setCameraActive(true);
    single->SetAvatarInfo(info, "");
    single->xAvatar()->setShadowQuality(XAvatar::ShadowQuality::High);
    for (int i = 0; i < 2; ++i)
    {
        several->SetPureAvatarInfo(info, i);
        // The first figure stands at -0.5 and is turned by 20 degrees, the second at 0.5 and by
        // -20, so they turn towards each other.
        several->SetAvatarTransform(i, {i - 0.5f, 0, 0}, {0, 20.0f - 40.0f * i, 0}, {1, 1, 1});
    }
    Steps(40);
    // Only figure 1 is dyed, and only after 40 steps, when its hair should be there; figure 0
    // stays as the comparison.
    several->SetAvatarHairColors(1, 0xFFE0A040);
    Steps(2);
    // Both viewers have their stages in the one world. More than 50 between stages of 6 across
    // keeps the figures of one out of the camera of the other.
    EXPECT_GT(glm::distance(single->transform()->position(), several->transform()->position()), 50);
    Show("avatars_interface");

    // The old dress goes as the new one comes.
    info.meshAssetName = "n_ce_skin.prefab";
    single->SetAvatarInfo(info, "");
    // Parts are waited for before the fade-in starts, so that it is the new dress that fades in.
    StepUntil([&] { return single->xAvatar()->waitLoadParts().empty(); });
    single->xAvatar()->SetAvatarPartFadeIn(0);
    // One picture is kept 0.25 s into the change and another a second later.
    Steps(5, 0.05);
    Show("avatars_change");
    Steps(10, 0.1);
    Show("avatars_changed");
}
} // namespace
