
/*
 * Builds the sample screen on a canvas, draws it for real and compares the colours of nine places
 * with what should be there. Each parameter opens the drawing in its own size, and one of them
 * draws through a turned camera. The canvas scales by height, so places are given in units of the
 * 720 high layout, and At turns them into pixels of the kept picture, which has to be taken first.
 */
#include "engine/io/Files.h"
#include "engine/ui/CanvasScaler.h"
#include "tests/engine/ui/SampleScreen.h"
#include "tests/engine/ui/UIFixture.h"
#include "tests/support/RealDrawing.h"

namespace
{
struct Look
{
    int width, height;
    bool throughCamera;
};
} // namespace

/// Draws for real, into a texture.
class UIPictureTest : public UITest, public testing::WithParamInterface<Look>
{
protected:
    void SetUp() override
    {
        UITest::SetUp();
        ASSERT_TRUE(OpenDrawing(GetParam().width, GetParam().height));
    }
    void TearDown() override
    {
        UITest::TearDown();
        Drawing::layer.close();
    }

    /// At a place of the screen that was laid out, from its upper left corner.
    Color At(float x, float y) const
    {
        // The picture counts its rows from below, hence the flip. At 2400 x 1080 the factor is
        // 1.5, so (300, 21) is column 450 and row 31 from above, which is 1079 - 31 = 1048 from
        // below.
        float factor = canvas->scaleFactor();
        auto column = static_cast<int>(x * factor), row = static_cast<int>(y * factor);
        return picture->GetPixel(column, picture->height() - 1 - row);
    }

    Ref<Texture> picture;
};

TEST_P(UIPictureTest, ASampleScreenLooksRight)
{
    auto* camera = SceneObject::Make("camera")->AddComponent<Camera>();
    camera->clearMode = CameraClear::Color;
    camera->backgroundColor = {0.1f, 0.1f, 0.12f, 1};
    if (GetParam().throughCamera)
    {
        canvas->setRenderMode(RenderMode::ScreenCamera);
        canvas->setWorldCamera(camera);
        camera->transform()->setEulerAngles({20, 50, 0});
    }
    auto* scaler = canvas->AddComponent<CanvasScaler>();
    scaler->setScaleMode(ScaleMode::WithScreenSize);
    scaler->setReferenceResolution({1280, 720});
    scaler->setMatchWidthOrHeight(1);
    BuildSampleScreen(*canvas);
    Steps(8); // the mark of the toggle fades in
    picture = KeepPicture((GetParam().throughCamera ? "camera" : "ui") + std::to_string(GetParam().width));

    auto isNear = [](Color a, Color b)
    { return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) < 0.08f; };
    const Color gold{1, 0.85f, 0.4f}, dark{0.2f, 0.25f, 0.4f};
    EXPECT_TRUE(isNear(At(300, 21), gold)) << "the sliced border keeps its width";
    EXPECT_TRUE(isNear(At(560, 300), dark));
    // The tiled image spans 70 to 170 and lays its 64 wide tiles from the lower left corner.
    EXPECT_TRUE(isNear(At(40 + 64 + 32, 170 - 32), c_white)) << "the middle of the second tile";
    EXPECT_TRUE(isNear(At(150, 680), {0.5f, 0.55f, 0.8f})) << "a row that is cut";
    // Row 7 would reach down to 696, but the view ends at 688, so the frame has to show here.
    EXPECT_TRUE(isNear(At(150, 693), {0.35f, 0.45f, 0.7f})) << "the frame below the view";
    EXPECT_TRUE(isNear(At(700, 388), {0.3f, 0.8f, 0.4f})) << "the filled part of the slider";
    EXPECT_TRUE(isNear(At(1040, 388), {0.3f, 0.3f, 0.35f})) << "the other part";
    EXPECT_TRUE(isNear(At(680, 450), {0.1f, 0.5f, 0.2f})) << "the toggle that is on";
    EXPECT_TRUE(isNear(At(880, 450), c_white)) << "the one that is off";
}

INSTANTIATE_TEST_SUITE_P(Sizes, UIPictureTest,
                         testing::Values(Look{1280, 720, false}, Look{2400, 1080, false},
                                         Look{1280, 720, true}));
