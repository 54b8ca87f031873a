#include "engine/animation/AnimationController.h"
#include "engine/rendering/SkinnedMeshRenderer.h"
#include "tests/engine/rendering/GlFixture.h"
#include "tests/support/Bundles.h"
#include "tools/studio/FigureSketch.h"

/// The content's own figures, drawn for real.
class FigureTest : public GlTest
{
protected:
    void SetUp() override
    {
        GlTest::SetUp();
        Screen::SetActual(900, 700);
        camera->backgroundColor = {0.62f, 0.7f, 0.72f, 1};
        Environment::current().ambientMode = AmbientMode::Flat;
        Environment::current().ambientLight = {0.4f, 0.45f, 0.52f, 1};
        AddSun({44, 38, 0})->color = {1, 0.93f, 0.8f, 1};
    }

    static void Open(std::initializer_list<const char*> figures)
    {
        std::vector<ContentFile> files;
        for (const char* name : {"person.mat", "person.controller"})
            files.push_back({name, *Files::ReadText(std::string("content/figures/") + name)});
        for (const auto& slot : std::filesystem::directory_iterator("content/figures/slots"))
            files.push_back({slot.path().filename(), *Files::ReadText(slot.path())});
        files.push_back(
            {"charactar-pbr-standard.shader", R"({"shaderName": "X_Shader/C_Charactar/PBR/StandardXray"})"});
        for (const char* figure : figures)
        {
            auto drawn = FigureSketch::Draw(std::string("content/figures/") + figure + ".figure.sketch");
            ASSERT_TRUE(drawn) << drawn.error();
            for (DrawnFile& file : *drawn)
                files.push_back({file.name, std::move(file.bytes)});
        }
        s_bundle = OpenBundle(files);
    }

    static inline Ref<Bundle> s_bundle;
};

TEST_F(FigureTest, Looks)
{
    const char* names = std::getenv("FIGURES");
    Open({names ? names : "z_zs"});
    auto* body =
        Instantiate(s_bundle->Load<SceneObject>(std::string(names ? names : "z_zs") + "_tpose.prefab"));
    body->transform()->setEulerAngles({0, 180, 0});
    camera->transform()->setPosition({0, 1.1f, -3.1f});
    camera->fieldOfView = 40;
    Look("figure_front");
    body->transform()->setEulerAngles({0, 140, 0});
    Look("figure_side");
    body->transform()->setEulerAngles({0, 0, 0});
    Look("figure_back");
    body->transform()->setEulerAngles({0, 160, 0});
    camera->transform()->setPosition({0, 1.62f, -0.95f});
    Look("figure_face");
    body->SetActive(false);
    camera->transform()->setPosition({0, 1, -7.5f});
    camera->fieldOfView = 38;
    const std::vector<std::pair<const char*, float>> poses{
        {"base_stand", 0.5f}, {"base_walk", 0.02f}, {"base_walk", 0.3f},  {"base_run", 0.02f},
        {"base_run", 0.2f},   {"base_run", 0.4f},   {"base_jump", 0.1f},  {"base_jump", 0.4f},
        {"base_fall", 0.2f},  {"base_land", 0.35f}, {"base_swim", 0.02f}, {"base_swim", 0.55f},
        {"base_ride", 0.1f},  {"attack_1", 0.3f},   {"attack_1", 0.5f},   {"attack_1", 0.62f},
        {"attack_2", 0.36f},  {"hit", 0.3f},        {"dead", 0.35f},      {"dead", 0.62f},
        {"dead", 1},          {"greet", 0.5f}};
    std::vector<SceneObject*> all;
    for (std::size_t i = 0; i < poses.size(); ++i)
    {
        auto* one =
            Instantiate(s_bundle->Load<SceneObject>(std::string(names ? names : "z_zs") + "_tpose.prefab"));
        one->transform()->setPosition({-3.3f + 0.95f * (i % 8), 1.7f - 1.9f * (i / 8), 0});
        one->transform()->setEulerAngles({0, 125, 0});
        auto* controller = one->GetComponent<AnimationController>();
        controller->Play(poses[i].first, 0, poses[i].second);
        controller->speed = 0;
        all.push_back(one);
    }
    Screen::SetActual(1400, 1000);
    Look("figure_poses");
}
