/*
 * Renders masks, mirrored, fading and moving images and progress bars into a real picture and
 * compares single pixels with the expected colours. The sprites are painted in code, so the colour
 * at each place is known beforehand. SetUp opens the drawing layer, loads the shaders and adds a
 * camera that clears to c_back, which is what shows wherever nothing is drawn. One run of two
 * seconds brings all the animations to the state that is checked, and the picture is taken after
 * it.
 */
#include "client/gui/controls/XProgressSize.h"
#include "client/gui/images/XImageFadeAnime.h"
#include "client/gui/images/XMask.h"
#include "client/gui/images/XMirrorImage.h"
#include "client/gui/motion/XSimpleTween.h"
#include "client/gui/texts/XTextMesh.h"
#include "engine/io/Files.h"
#include "engine/rendering/camera/Camera.h"
#include "tests/client/gui/ShadersFixture.h"
#include "tests/support/RealDrawing.h"

using namespace XGUI;

namespace
{
/// Draws for real.
class WidgetPictureTest : public ShadersTest
{
protected:
    void SetUp() override
    {
        ShadersTest::SetUp();
        ASSERT_TRUE(OpenDrawing(640, 240));
        LoadShaders();
        auto* camera = SceneObject::Make("camera")->AddComponent<Camera>();
        camera->clearMode = CameraClear::Color;
        camera->backgroundColor = c_back;
    }
    void TearDown() override
    {
        ShadersTest::TearDown();
        Drawing::layer.close();
    }

    // Asks colorAt for the colour at the centre of each pixel, as a share of the size from 0 to 1.
    // With 32 pixels, column 15 lies at 0.484 and column 16 at 0.516, so a test against 0.5 splits
    // the sprite evenly.
    template <class F>
    static Ref<Sprite> Paint(int size, F&& colorAt)
    {
        auto texture = New<Texture>(size, size);
        texture->wrapMode = TextureWrap::Clamp;
        for (int y = 0; y < size; ++y)
            for (int x = 0; x < size; ++x)
                texture->SetPixel(x, y, colorAt(Vector2(x + 0.5f, y + 0.5f) / static_cast<float>(size)));
        texture->Apply();
        return New<Sprite>(texture);
    }
    Image& AddImage(Ref<Sprite> sprite, Vector2 place, Vector2 size = {80, 80})
    {
        auto& image = Add<Image>("image", size, place);
        image.setSprite(std::move(sprite));
        return image;
    }
    // Takes x and y from the middle of the 640 by 240 picture, as the canvas does. The differences
    // of the three channels are added up and must stay below 0.08, which leaves room for rounding;
    // a failure prints the colour found.
    testing::AssertionResult Shows(float x, float y, Color wanted) const
    {
        Color found = picture->GetPixel(320 + static_cast<int>(x), 120 + static_cast<int>(y));
        float difference =
            std::abs(found.r - wanted.r) + std::abs(found.g - wanted.g) + std::abs(found.b - wanted.b);
        return difference < 0.08f
                   ? testing::AssertionSuccess()
                   : testing::AssertionFailure() << found.r << " " << found.g << " " << found.b;
    }

    static constexpr Color c_back{0.1f, 0.1f, 0.12f}, c_red{0.9f, 0.2f, 0.2f}, c_blue{0.2f, 0.4f, 0.9f};
    Ref<Texture> picture;
};
} // namespace

TEST_F(WidgetPictureTest, MasksMirrorsFadesAndBarsLookRight)
{
    // Red to the left, blue to the right.
    Ref<Sprite> halves = Paint(32, [](Vector2 at) { return at.x < 0.5f ? c_red : c_blue; });
    // White throughout, with alpha alone drawing the shape: opaque inside the circle and clear in
    // the corners.
    Ref<Sprite> disc = Paint(64,
                             [](Vector2 at) {
                                 return Color{1, 1, 1, glm::distance(at, Vector2(0.5f)) < 0.5f ? 1.0f : 0};
                             });
    Ref<Sprite> lower = Paint(32, [](Vector2 at) { return Color{1, 1, 1, at.y < 0.5f ? 1.0f : 0}; });
    AddImage(halves, {-260, 60}).AddComponent<XMask>()->sprite = disc;
    auto& turning = *AddImage(halves, {-160, 60}).AddComponent<XMask>();
    turning.sprite = lower;
    // The speed is in radians per second. The run below adds 20 * 0.1 = 2 seconds to the present
    // time, and the speed is chosen so that the angle is then a quarter turn.
    turning.maskRotateSpeed =
        glm::half_pi<float>() / static_cast<float>(Clock::realTime() + 2); // a quarter by then
    AddImage(halves, {-40, 60}, {120, 80}).AddComponent<XMirrorImage>()->m_Offset = 10;
    auto& fading = *AddImage(halves, {80, 60}).AddComponent<XImageFadeAnime>();
    fading.blendAlpha = true;
    ASSERT_TRUE(fading.Play(2, 1, false));
    // The offset of 30 shifts an image that spans -40 to 40 around its place to -10 to 70. That is
    // why the place 20 to the left shows the background and the one 60 to the right is blue.
    auto& moved = *AddImage(halves, {200, 60}).AddComponent<XSimpleTween>();
    moved.GroupName = "moved";
    moved.setOffsetX(30);
    moved.setSpeedMove(turning.maskRotateSpeed);

    const char* fields[] = {
        R"("m_progressType": "Simple")",
        R"("m_progressType": "Filled")",
        R"("m_progressType": "Filled", "driction": "REDAIL360", "labeStyle": "Normal")",
    };
    // The bars differ in the fields above, and the Fill image is Simple for the first and Filled
    // for the other two, to match their progress type. They stand at x = -200, 0 and 200, each at
    // 25 of 100.
    for (int i = 0; i < 3; ++i)
    {
        SceneObject* object = ObjectFromJson(
            R"({"rect": {"sizeDelta": [160, 60]}, "components": [{"type": "XGUI::XProgressSize", "fields": {
                "bg_img": {"ref": "Back"}, "progress_img": {"ref": "Fill"}, "label": {"ref": "Label"}, )" +
            std::string(fields[i]) + R"(}}], "children": [
                {"name": "Back", "rect": {}, "components": [{"type": "Image", "fields": {"color": [0.3, 0.3, 0.3, 1]}}]},
                {"name": "Fill", "rect": {"sizeDelta": [60, 60]}, "components": [{"type": "Image",
                    "fields": {"color": [0.2, 0.4, 0.9, 1], "type": ")" +
            (i ? "Filled" : "Simple") + R"("}}]},
                {"name": "Label", "rect": {"sizeDelta": [160, 40]}, "components": [{"type": "XGUI::XTextMesh",
                    "fields": {"fontSize": 24, "alignment": "MiddleCenter"}}]}]})");
        object->transform()->SetParent(canvas->transform(), false);
        RectTransform::Of(object->transform())->setAnchoredPosition({-200 + 200 * i, -60});
        object->transform()->Find("Fill")->GetComponent<Image>()->setSprite(disc);
        object->GetComponent<XProgressSize>()->InitValue(25, 100);
    }
    // Long steps make up the two seconds that the mask's speed was worked out for.
    Steps(20, 0.1);
    picture = KeepPicture("widgets");

    EXPECT_TRUE(Shows(-260 - 20, 60, c_red));
    // This corner is about 51 units from the centre, beyond the disc's radius of 40 but still
    // within the 80 by 80 image, so only the mask can have removed it.
    EXPECT_TRUE(Shows(-260 - 36, 60 + 36, c_back)) << "outside the disc";
    EXPECT_TRUE(Shows(-40 - 55, 60, c_red)) << "the image";
    EXPECT_TRUE(Shows(-40 - 15, 60, c_blue));
    EXPECT_TRUE(Shows(-40, 60, c_back)) << "the gap";
    // The copy is flipped, so its outer end is red like the outer end of the image, with both blue
    // parts next to the gap.
    EXPECT_TRUE(Shows(-40 + 55, 60, c_red)) << "its copy";
    // Halfway through the fade the pixel is an even mix of the image and the background behind it.
    EXPECT_TRUE(Shows(80 - 20, 60, Lerp(c_red, c_back, 0.5f))) << "half faded";
    EXPECT_TRUE(Shows(200 - 20, 60, c_back)) << "moved to the right";
    EXPECT_TRUE(Shows(200 + 60, 60, c_blue));
}
