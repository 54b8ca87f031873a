/*
 * Draws a grid of white squares for real and measures how blurred the result is, where the other
 * camera tests only look at recorded passes. Sharpness() draws a frame, keeps its picture and
 * averages the steps in brightness between neighbouring pixels. Each test measures the plain grid
 * first and then compares with a share of that value, so no exact pixels are expected. The shaders
 * must have loaded before a test begins, which SetUp waits for.
 */
#include "client/assets/XShader.h"
#include "client/scene/posteffects/CameraResolution.h"
#include "client/scene/posteffects/RadialBlurEffect2.h"
#include "engine/device/Screen.h"
#include "engine/rendering/renderers/MeshRenderer.h"
#include "engine/ui/Canvas.h"
#include "tests/client/PackageAssets.h"
#include "tests/support/RealDrawing.h"

namespace
{
/// A grid of white squares, drawn for real.
class CameraLookTest : public PackageAssetsTest
{
protected:
    void SetUp() override
    {
        PackageAssetsTest::SetUp();
        ASSERT_TRUE(OpenDrawing(640, 360));
        Offer({{"Default-Texture.shader", R"({"shaderName": "Default-Texture"})"},
               {"fastblur.shader", R"({"shaderName": "X_Shader/P_PosEffect/FastBlur"})"},
               {"radial.shader", R"({"shaderName": "UlmShader/PostEffect/RadialBlurShader2"})"}});
        SceneObject::Make("shaders")->AddComponent<XShader>();
        StepUntil([] { return XShader::isInitSuccessful.stored(); });

        camera = SceneObject::Make("camera")->AddComponent<Camera>();
        camera->clearMode = CameraClear::Color;
        camera->backgroundColor = c_black;
        Ref<Mesh> grid = New<Mesh>();
        std::vector<Vector3> corners;
        std::vector<std::uint32_t> triangles;
        // Twenty squares in each of twenty rows, one unit apart and half a unit wide, so the gaps
        // give the edges that Sharpness() counts. Number 25 stands at x = -5, y = -9.
        for (int i = 0; i < 400; ++i)
        {
            const Vector3 at(i % 20 - 10, i / 20 - 10, 10);
            // Taken before the corners are added, so it is the index of this square's first one:
            // the second square uses 4, 5, 6 and 4, 6, 7.
            const auto first = static_cast<std::uint32_t>(corners.size());
            corners.insert(corners.end(), {at, at + Vector3(0, 0.5f, 0), at + Vector3(0.5f, 0.5f, 0),
                                           at + Vector3(0.5f, 0, 0)});
            for (std::uint32_t corner : {0, 1, 2, 0, 2, 3})
                triangles.push_back(first + corner);
        }
        grid->setVertices(std::move(corners));
        grid->setTriangles(std::move(triangles));
        SceneObject* object = SceneObject::Make("grid");
        object->AddComponent<MeshFilter>()->setSharedMesh(grid);
        object->AddComponent<MeshRenderer>()->setSharedMaterial(
            New<Material>(Shader::Find("Hidden/Internal-Colored")));
    }
    void TearDown() override
    {
        // The drawing layer and the screen are shared by all tests, so they are put back here and
        // not left at 640 by 360.
        PackageAssetsTest::TearDown();
        Drawing::layer.close();
        Screen::Reset();
    }

    /// How much neighbours differ, on average, in a part of the screen.
    float Sharpness(const char* name, int left, int low, int size = 80)
    {
        Step();
        const Ref<Texture> picture = KeepPicture(name);
        float sum = 0;
        // Walks the square row by row. It reads one column beyond the part, so left + size has to
        // stay below the width of the picture.
        for (int i = 0; i < size * size; ++i)
        {
            const int x = left + i % size, y = low + i / size;
            sum += std::abs(picture->GetPixel(x, y).g - picture->GetPixel(x + 1, y).g);
        }
        return sum / static_cast<float>(size * size);
    }

    Camera* camera = nullptr;
};
} // namespace

TEST_F(CameraLookTest, ARadialBlurLeavesTheMiddleSharp)
{
    const float sharp = Sharpness("sharp", 20, 20);
    auto* blur = camera->AddComponent<RadialBlurEffect2>();
    // Set to full at once, so that the first frame drawn already has the whole blur and no fade
    // has to be waited for.
    blur->lerpFactor = 1;
    blur->blurFactor = 0.03f;
    blur->Show(1, -1);
    EXPECT_LT(Sharpness("radial", 20, 20), sharp * 0.8f);
    // This part lies around the centre at 320, 180. It is held against the sharpness of the
    // corner, which works because the grid looks much the same everywhere.
    EXPECT_GT(Sharpness("radial", 300, 160, 30), sharp * 0.8f);
}

TEST_F(CameraLookTest, AStillStandsBehindTheInterface)
{
    const float sharp = Sharpness("sharp", 280, 140);
    auto* canvas = SceneObject::Make("canvas")->AddComponent<Canvas>();
    auto* image = SceneObject::Make("image", canvas->transform())->AddComponent<RawImage>();
    // As large as the screen, so what is measured below is the picture in the image.
    image->rectTransform()->setSizeDelta({640, 360});
    auto* resolution = camera->AddComponent<CameraResolution>();
    resolution->rawImage = image;
    resolution->setScaleFactor(0.5f);
    // At half scale the squares lose some edges but keep over a third of the sharpness. The still
    // has to fall below a quarter, so the two cannot be mistaken for each other.
    EXPECT_GT(Sharpness("half", 280, 140), sharp / 3);
    resolution->isCapture = true;
    EXPECT_LT(Sharpness("still", 280, 140), sharp / 4);
    EXPECT_FALSE(camera->enabled());
}
