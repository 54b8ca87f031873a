/*
 * Draws a generated town for real and follows one visitor through it, judging the result by the
 * brightness of pictures and the number of houses standing. SetUp writes meshes, materials and
 * houses as content, builds the streamed scene from them and adds light and a camera that follows
 * the visitor. The single test then goes through walking, weather, night, quality levels, bloom
 * and a wall behind the visitor. Its stages build on each other, since many compare with a figure
 * taken earlier, so their order matters.
 */
#include "client/assets/AssetUtility.h"
#include "client/scene/camera/MMOCamera.h"
#include "client/scene/look/XEnvironmentSetting.h"
#include "client/scene/posteffects/BloomPlus.h"
#include "client/scene/scenes/XSceneMatQuality.h"
#include "engine/device/Device.h"
#include "engine/io/Text.h"
#include "engine/physics/BoxCollider.h"
#include "engine/rendering/renderers/MeshRenderer.h"
#include "tests/client/scene/posteffects/CameraPictures.h"
#include "tests/support/RealDrawing.h"

using Setting = XEnvironmentSetting;

namespace
{
constexpr int c_blocks = 14; ///< to each side of a town

/// A town that streams in around its visitor, drawn for real.
class WorldPictureTest : public CameraPicturesTest
{
protected:
    void SetUp() override
    {
        CameraPicturesTest::SetUp();
        // The camera of the base fixture has to go, as the rig created below brings its own.
        DestroyNow(camera->sceneObject());
        ASSERT_TRUE(OpenDrawing(640, 360));
        // Comes before anything is built: AddBox and AddLight look up shaders by name, and the
        // houses refer to files of this content.
        LoadShaders(TownContent());
        AddLight();
        const Ref<AssetManagement::AssetInternalLoader> loader =
            AssetManagement::AssetUtility::LoadAsset<Mesh>("box.mesh");
        // Loading takes frames. AddBox puts this mesh on what it makes, so the box must be there
        // before the first call.
        StepUntil([&] { return loader->IsDone(); });
        box = loader->GetRawObject<Mesh>();
        // The ground. The mesh reaches from 0 to 1 in height, so one unit thick at -1 puts its top
        // at 0, where the houses stand.
        AddBox({0, -1, 0}, {400, 1, 400}, {0.45f, 0.5f, 0.35f, 1});
        town = ObjectFromJson(TownText());
        visitor = AddBox({0, 0, -3}, {0.6f, 1.8f, 0.6f}, {0.9f, 0.25f, 0.2f, 1});
        rig = MMOCamera::CreateCamera();
        rig->mcamera()->sceneObject()->tag = "MainCamera";
        rig->mcamera()->farPlane = 400;
        rig->m_Target = visitor;
        rig->m_ZoomRangeMax = 30;
        rig->SetControllValuesImmediately(24, 12, 18);
    }
    void TearDown() override
    {
        CameraPicturesTest::TearDown();
        Drawing::layer.close();
    }

    static std::string HouseName(int i) { return "house" + std::to_string(i) + ".prefab"; }
    static Vector3 PlaceOf(int i)
    {
        // Columns lie on both sides of x = 0, rows mostly ahead. House 0 stands at (-104, 0, -64),
        // house 195 at (104, 0, 144). The columns next to the middle are at -8 and 8, and as a
        // house is at most 8 wide, a street stays free along x = 0 for the visitor.
        return {(i % c_blocks - c_blocks / 2 + 0.5f) * 16.0f, 0, (i / c_blocks - c_blocks / 3) * 16.0f};
    }
    static std::vector<ContentFile> TownContent()
    {
        std::string corners, triangles;
        for (int side = 0; side < 6; ++side)
        {
            for (int corner = 0; corner < 4; ++corner)
            {
                float at[3];
                // side / 2 is the axis a face looks along and side % 2 its direction; the two bits
                // of corner spread over the other axes. For side 3 and corner 1 that is y = 0.5, z
                // = 0.5 and x = -0.5. Height is then raised by 0.5, giving (-0.5, 1, 0.5), so a
                // box stands on its position and grows upwards when scaled.
                at[side / 2] = side % 2 ? 0.5f : -0.5f;
                at[(side / 2 + 1) % 3] = corner % 2 ? 0.5f : -0.5f;
                at[(side / 2 + 2) % 3] = corner / 2 ? 0.5f : -0.5f;
                corners +=
                    Format("{0}[{1}, {2}, {3}]", corners.empty() ? "" : ",", at[0], at[1] + 0.5f, at[2]);
            }
            // Faces on opposite sides need opposite turns, or half of them would look inwards.
            // Corners are not shared between faces, so each side starts at its own index, side *
            // 4.
            const int turns[2][6] = {{0, 2, 1, 1, 2, 3}, {0, 1, 2, 1, 3, 2}};
            for (int corner : turns[side % 2])
                triangles += (triangles.empty() ? "" : ",") + std::to_string(side * 4 + corner);
        }
        std::vector<ContentFile> files{
            {"box.mesh",
             R"({"vertices": [)" + corners + R"(], "subMeshes": [{"triangles": [)" + triangles + "]}]}"},
            {"weather.shader", R"({"shaderName": "X_Shader/B_Scene/Light BlinnPhong RSKY Weather"})"}};
        constexpr const char* c_walls[] = {"0.85, 0.72, 0.55", "0.75, 0.5, 0.38", "0.6, 0.62, 0.66",
                                           "0.8, 0.78, 0.7"};
        // Doubled braces come out of Format as single ones; the numbered ones are filled in.
        for (int i = 0; i < 4; ++i)
            files.push_back(
                {Format("wall{0}.mat", i),
                 Format(R"({{"shader": {{"asset": "weather.shader"}}, "vectors": {{"_Color": [{0}, 1]}}}})",
                        c_walls[i])});
        // Remainders vary the houses without chance, so each run draws the same town. Width is 5
        // to 8, height 4 to 12, and there are four walls. House 3 gets width 5 + 21 % 4 = 6,
        // height 4 + 39 % 9 = 7 and wall 15 % 4 = 3.
        for (int i = 0; i < c_blocks * c_blocks; ++i)
        {
            const Vector3 place = PlaceOf(i);
            files.push_back(
                {HouseName(i), Format(R"({{"position": [{0}, 0, {1}], "scale": [{2}, {3}, 7], "components": [
                {{"type": "XStreamSceneObject"}}, {{"type": "MeshFilter", "fields": {{"mesh": {{"asset": "box.mesh"}}}}}},
                {{"type": "MeshRenderer", "fields": {{"materials": [{{"asset": "wall{4}.mat"}}]}}}}]}})",
                                      place.x, place.z, 5 + i * 7 % 4, 4 + i * 13 % 9, i * 5 % 4)});
        }
        return files;
    }
    static std::string TownText()
    {
        std::string objects;
        // Every third house is marked Low and the others High: 66 against 130 of the 196. This is
        // what makes the count fall at the lowest quality level.
        for (int i = 0; i < c_blocks * c_blocks; ++i)
            objects +=
                Format(R"({0}{{"assetName": "{1}", "loadLevel": "{2}", "bounds": {{"center": [{3}, 5, {4}],
                "extents": [4, 6, 4]}}}})",
                       i ? "," : "", HouseName(i), i % 3 ? "High" : "Low", PlaceOf(i).x, PlaceOf(i).z);
        return R"({"name": "XScene", "components": [{"type": "XStreamScene", "fields": {"streamObjects": [)" +
               objects + R"(]}}, {"type": "XSceneMatQuality"}]})";
    }
    Transform* AddBox(Vector3 position, Vector3 size, Color color)
    {
        SceneObject* object = SceneObject::Make("box");
        object->AddComponent<MeshFilter>()->setSharedMesh(box);
        // A material of its own for each box, as the colour is set on the material and would
        // otherwise change the others too.
        Ref<Material> material =
            New<Material>(Shader::Find("X_Shader/B_Scene/Light BlinnPhong RSKY Weather"));
        material->setColor(color);
        object->AddComponent<MeshRenderer>()->setSharedMaterial(material);
        object->transform()->setPosition(position);
        object->transform()->setLocalScale(size);
        return object->transform();
    }
    /// One look for the day, one for the night, and the weather on top.
    void AddLight()
    {
        auto* sun = SceneObject::Make("sun")->AddComponent<Light>();
        sun->type = LightType::Directional;
        sun->transform()->setEulerAngles({48, -35, 0});
        Environment& environment = Environment::current();
        environment.sun = sun;
        environment.fog = true;
        environment.fogColor = {0.72f, 0.8f, 0.88f, 1};
        environment.fogStart = 30;
        environment.fogEnd = 190;
        environment.ambientMode = AmbientMode::Flat;
        environment.ambientLight = {0.42f, 0.45f, 0.5f, 1};
        auto sky = New<Texture>(1, 64);
        // Up to row 32 the sky has the first colour, from row 52 on the second, and in between it
        // blends: row 42 is halfway.
        for (int y = 0; y < 64; ++y)
            sky->SetPixel(0, y,
                          Lerp(Color{0.75f, 0.83f, 0.9f, 1}, Color{0.2f, 0.42f, 0.75f, 1},
                               std::clamp((y - 32) / 20.0f, 0.0f, 1.0f)));
        sky->Apply();
        environment.skybox = New<Material>(Shader::Find("Skybox/Panorama"));
        environment.skybox.Get()->setMainTexture(sky);

        setting = SceneObject::Make("environment")->AddComponent<Setting>();
        setting->sunSource = sun;
        setting->skyboxMaterial = environment.skybox;
        auto night = New<Setting::WeatherDayandnight>();
        night->dayandNightType = Setting::DayandNightType::Night;
        // A copy, so that the low exposure set next does not darken the sky of the day, which uses
        // the first material.
        night->skyboxMaterial = environment.skybox.Get()->Copy();
        night->skyboxMaterial->SetFloat("_Exposure", 0.15f);
        night->sunColor = {0.5f, 0.6f, 1, 1};
        night->sunIntensity = 0.25f;
        night->lfogStart = 10;
        night->lfogEnd = 130;
        night->lfogColor = {0.07f, 0.09f, 0.16f, 1};
        night->hfogColor = {0.1f, 0.12f, 0.2f, 1};
        night->hfogStart = 0;
        night->hfogEnd = 6;
        night->envColor = {0.55f, 0.6f, 0.85f, 1};
        // The night is the one entry listed here; the look of the day is what was set on the
        // Environment above.
        setting->parameter = {night};
    }
    /// Without drawing, which takes most of the time.
    void Pass(int frames, double seconds)
    {
        // Time, streaming and weather go on while the camera is off. It has to be on again
        // afterwards, because Look takes its picture from a frame that is drawn.
        rig->mcamera()->setEnabled(false);
        Steps(frames, seconds);
        rig->mcamera()->setEnabled(true);
    }
    /// How bright a share of the picture is on average, from its bottom.
    double Look(const char* name, float from = 0, float to = 1)
    {
        Step(1 / 30.0);
        const Ref<Texture> picture = KeepPicture(name);
        const auto width = static_cast<std::size_t>(picture->width());
        const auto rows = static_cast<float>(picture->height());
        // Rows are taken as shares of the height: with 360 rows, 0 to 0.4 is the lowest 144.
        // Summing the three colour parts gives at most 765 for a pixel.
        const std::span pixels = std::span(picture->pixels())
                                     .subspan(width * static_cast<std::size_t>(rows * from),
                                              width * static_cast<std::size_t>(rows * (to - from)));
        double sum = 0;
        for (const Color32& pixel : pixels)
            sum += pixel.r + pixel.g + pixel.b;
        return sum / static_cast<double>(pixels.size());
    }
    int CountHouses() const
    {
        const auto& all = town->GetComponent<XStreamScene>()->streamObjects;
        // A stream object has its ssObject while its house stands in the scene.
        return int(std::ranges::count_if(all, [](const auto& each) { return bool(each->ssObject); }));
    }

    Ref<Mesh> box;
    SceneObject* town = nullptr;
    Transform* visitor = nullptr;
    MMOCamera* rig = nullptr;
    Ref<Setting> setting;
};
} // namespace

TEST_F(WorldPictureTest, ATownStreamsInAroundItsVisitorInEveryWeather)
{
    // Enough memory for rich streaming, so houses marked High may come too.
    Device::facts.systemMemory = 4096;
    Steps(10, 1 / 30.0);
    Look("town-0-first");
    const int first = CountHouses();
    Pass(90, 1 / 30.0);
    const double day = Look("town-1-day");
    const int seen = CountHouses();
    EXPECT_GT(seen, first);
    EXPECT_LT(seen, c_blocks * c_blocks) << "those behind the camera wait";

    // 40 steps of 0.675 take the visitor 27 units along the street, from z = -3 to 24. These
    // frames are drawn, as Pass is not used here.
    for (int i = 0; i < 40; ++i) // up the street, and round
    {
        visitor->setPosition(visitor->position() + Vector3(0, 0, 0.675f));
        rig->SimpleControll(1.95f, 0, 0);
        Step(1 / 30.0);
    }
    Pass(50, 1 / 30.0);
    Look("town-2-follow");
    EXPECT_GT(CountHouses(), seen);

    setting->weatherType = Setting::WeatherType::SNOW;
    // Long frames get through 2.4 seconds in 12 steps. Only the lowest 40 percent of the picture
    // is compared for snow and rain, which is mostly ground, so that the sky does not blur the
    // difference.
    Pass(12, 0.2);
    const double snow = Look("town-3-snow", 0, 0.4f);
    setting->weatherType = Setting::WeatherType::WATER;
    Pass(20, 0.2);
    EXPECT_LT(Look("town-4-rain", 0, 0.4f), snow);
    // The weather is cleared first, so that the picture of the night is compared with a day
    // without snow or rain. That day was taken before the walk and from another place, hence the
    // demand for a clear drop, to less than 0.6 of it.
    setting->weatherType = Setting::WeatherType::NONE;
    setting->dayandNightType = Setting::DayandNightType::Night;
    Pass(25, 0.2);
    EXPECT_LT(Look("town-5-night"), day * 0.6);
    // Back to daylight, or the brightness at the lowest and the highest level would be measured at
    // night.
    setting->dayandNightType = Setting::DayandNightType::Day;
    Pass(25, 0.2);

    QualityManager::SetQuality(QualityManager::QualityLevel::SLow, true, false);
    Pass(3, 1 / 30.0);
    // Both figures are taken before the level rises and bloom is added; the checks below need them
    // as the lower bound.
    const int few = CountHouses();
    const double plain = Look("town-6-lowest");
    QualityManager::SetQuality(QualityManager::QualityLevel::Shigh, true, false);
    // A component added from code has no shaders assigned, so all four are looked up by hand.
    auto& bloom = *rig->mcamera()->AddComponent<XImageEffects::BloomPlus>();
    bloom.lensFlareShader = Shader::Find("Hidden/LensFlareCreate");
    bloom.screenBlendShader = Shader::Find("Hidden/BlendForBloom");
    bloom.blurAndFlaresShader = Shader::Find("Hidden/BlurAndFlares");
    bloom.brightPassFilterShader = Shader::Find("Hidden/BrightPassFilter2");
    // The houses that went at the lowest level need frames to come back before they are counted.
    Pass(50, 1 / 30.0);
    EXPECT_GT(Look("town-7-highest"), plain) << "bright parts shine";
    EXPECT_GT(CountHouses(), few) << "less stands there at the lowest level";
    bloom.setEnabled(false);

    // What the camera would stand in brings it nearer.
    const float before = rig->currentDist();
    const Vector3 back = -rig->mcamera()->transform()->forward();
    // Placed 15 units from the visitor towards the camera. The mesh starts at its foot, so
    // lowering it by 5 makes the wall cover the line of sight from below as well.
    Transform* wall = AddBox(visitor->position() + back * 15.0f - Vector3(0, 5, 0), {12, 20, 12}, c_white);
    wall->setRotation(rig->transform()->rotation());
    // AddBox makes something that is only seen; the camera needs a collider to notice it. Its
    // centre is raised by half, since the mesh reaches from 0 to 1 in height and not from -0.5 to
    // 0.5.
    wall->sceneObject()->AddComponent<BoxCollider>()->setCenter({0, 0.5f, 0});
    Pass(40, 1 / 30.0);
    Look("town-8-wall");
    EXPECT_LT(rig->currentDist(), before - 3);
}
