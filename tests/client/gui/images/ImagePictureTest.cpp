/*
 * Draws widgets with the real shaders into a picture of 640 by 240 and checks the colour at chosen
 * points. Each test builds its sprites pixel by pixel, places the widgets on the canvas, runs
 * frames until the wanted moment and then keeps the picture. At reads it in canvas units from the
 * centre, and IsNear compares with some tolerance. The camera's dark background is what shows
 * wherever a widget must not draw, so the checks compare with it too.
 */
#include "client/assets/XShader.h"
#include "client/gui/controls/XProgressImage.h"
#include "client/gui/controls/XToggle.h"
#include "client/gui/images/CanvasExtension.h"
#include "client/gui/images/XBlur.h"
#include "client/gui/images/XDissovle.h"
#include "client/gui/images/XImageSequence.h"
#include "client/gui/images/XTiledImage.h"
#include "tests/client/gui/PicturesFixture.h"
#include "tests/support/RealDrawing.h"

using namespace XGUI;

/// Draws for real.
class ImagePictureTest : public PicturesTest
{
protected:
    void SetUp() override
    {
        PicturesTest::SetUp();
        // Drawing must be open before the shaders are loaded, and the wait makes sure that they
        // are ready before a test builds its widgets.
        ASSERT_TRUE(OpenDrawing(640, 240));
        SceneObject::Make("shaders")->AddComponent<XShader>();
        WaitUntil([] { return XShader::isInitSuccessful.stored(); });
        camera = SceneObject::Make("camera")->AddComponent<Camera>();
        camera->clearMode = CameraClear::Color;
        camera->backgroundColor = {0.1f, 0.1f, 0.12f, 1};
    }
    void TearDown() override
    {
        // The base class cleans up first, while the drawing layer is still open.
        PicturesTest::TearDown();
        Drawing::layer.close();
    }

    /// A green bar with red ends, a golden edge and a light middle.
    static Ref<Sprite> Bar()
    {
        Ref<Texture> texture = New<Texture>(48, 24);
        texture->wrapMode = TextureWrap::Clamp;
        for (int y = 0; y < 24; ++y)
            for (int x = 0; x < 48; ++x)
            {
                // The distance to the nearest side decides the colour. At (20, 1) the edge is 1,
                // so gold; at (5, 10) side is 5, so red; at (20, 10) green. The red ends are as
                // wide as the sprite's border of 12.
                int side = std::min(x, 47 - x), edge = std::min({side, y, 23 - y});
                texture->SetPixel(x, y,
                                  edge < 2    ? Color{1, 0.85f, 0.3f}
                                  : side < 12 ? Color{0.9f, 0.2f, 0.2f}
                                              : Color{0.2f, 0.8f, 0.3f});
            }
        texture->Apply();
        return New<Sprite>(texture, Rect{0, 0, 48, 24}, Vector2(0.5f), 100.0f, Vector4(12, 4, 12, 4));
    }
    /// Four cells: red, green, blue, white, row by row from the upper left.
    static Ref<Sprite> Sheet()
    {
        Ref<Texture> texture = New<Texture>(32, 32);
        // Row 0 of a texture is the lowest, so the lower cells come first. The pixel (20, 20)
        // takes index 1 + 1 * 2 = 3, green, in the upper right.
        const Color cells[] = {{0, 0, 1}, c_white, {1, 0, 0}, {0, 1, 0}};
        for (int y = 0; y < 32; ++y)
            for (int x = 0; x < 32; ++x)
                texture->SetPixel(x, y, cells[x / 16 + y / 16 * 2]);
        texture->Apply();
        return New<Sprite>(texture);
    }
    template <class T>
    T& AddImage(Ref<Sprite> sprite, Vector2 size, Vector2 place)
    {
        T& image = Add<T>("image", size, place);
        image.setSprite(std::move(sprite));
        return image;
    }
    static Color At(const Texture& picture, float x, float y)
    {
        // The canvas has its origin in the middle, the picture in the lower left corner: (0, 0) is
        // the pixel (320, 120).
        return picture.GetPixel(320 + static_cast<int>(x), 120 + static_cast<int>(y));
    }
    static bool IsNear(Color a, Color b)
    {
        // Adds up the differences of the three channels; alpha is not compared.
        return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) < 0.08f;
    }

    Camera* camera = nullptr;
};

TEST_F(ImagePictureTest, BarsSequencesAndGreyLookRight)
{

    const float amounts[] = {1, 0.97f, 0.5f, 0.03f};
    for (int i = 0; i < 4; ++i)
    {
        SceneObject* object = ObjectFromJson(R"({"components": [{"type": "RectTransform"},
            {"type": "XGUI::XImage", "fields": {"m_SlicedClipMode": true, "type": "Filled"}}]})");
        object->transform()->SetParent(canvas->transform(), false);
        auto& bar = *object->GetComponent<XImage>();
        bar.setSprite(Bar());
        bar.setFillMethod(Image::FillMethod::Horizontal);
        bar.setFillAmount(amounts[i]);
        bar.rectTransform()->setSizeDelta({240, 36});
        // The bars stand at heights 80, 30, -20 and -70, each from -290 to -50 when full.
        bar.rectTransform()->setAnchoredPosition({-170, 80 - 50.0f * static_cast<float>(i)});
    }
    auto& gray = AddImage<XImage>(Bar(), {100, 50}, {40, 60});
    auto& sequence = AddImage<XImageSequence>(Sheet(), {80, 80}, {160, 60});
    // The two sequences bear different group names. Greying the second must leave the first in
    // colour, which is checked below.
    sequence.groupName = "colours";
    auto& dull = AddImage<XImageSequence>(Sheet(), {80, 80}, {260, 60});
    dull.groupName = "dull";
    Step();
    CanvasExtension::SetGray(gray, true);
    // Two by two cells at 10 frames a second: after 0.15 seconds the second frame shows, which is
    // the green cell.
    sequence.SetSeqData(2, 2, 10, 1);
    dull.SetSeqData(2, 2, 10, 1);
    CanvasExtension::SetGray(dull, true);
    Step(0.15); // the second of four frames
    Ref<Texture> picture = KeepPicture("images");

    const Color red{0.9f, 0.2f, 0.2f}, green{0.2f, 0.8f, 0.3f}, back = camera->backgroundColor;
    EXPECT_TRUE(IsNear(At(*picture, -55, 80), red)) << "the right end of the full bar";
    // Half of 240 ends at -170. Green at -175 means that the bar is cut there; if it were
    // squeezed, its red end would lie at this point.
    EXPECT_TRUE(IsNear(At(*picture, -175, -20), green)) << "half a bar";
    EXPECT_TRUE(IsNear(At(*picture, -165, -20), back)) << "the other half";
    Color shade = At(*picture, 40, 60);
    // Equal channels mean no colour is left, and the lower bound rules out a black area.
    EXPECT_TRUE(shade.r == shade.g && shade.g == shade.b && shade.r > 0.2f) << "the grey one";
    EXPECT_TRUE(IsNear(At(*picture, 160, 60), {0, 1, 0})) << "the sequence's second frame";
    shade = At(*picture, 260, 60);
    EXPECT_TRUE(shade.r == shade.g && shade.g == shade.b && shade.r > 0.2f) << "the same in grey";
}

TEST_F(ImagePictureTest, StarsBarsSwitchesAndEffectsLookRight)
{
    // Stars that overlap, from the left and from the right.
    Ref<Texture> texture = New<Texture>(32, 32);
    texture->wrapMode = TextureWrap::Clamp;
    for (int y = 0; y < 32; ++y)
        for (int x = 0; x < 32; ++x)
        {
            const Vector2 place(static_cast<float>(x) - 15.5f, static_cast<float>(y) - 15.5f);
            // The outline swings between 7 and 15 from the centre, five times around. Taking x
            // before y measures the angle from straight up, so one point of the star looks
            // upwards.
            const float edge = 11 + 4 * std::cos(5 * std::atan2(place.x, place.y)), far = glm::length(place);
            texture->SetPixel(x, y,
                              far > edge       ? c_clear
                              : far > edge - 2 ? Color{0.5f, 0.3f, 0}
                                               : Color{1, 0.8f, 0});
        }
    texture->Apply();
    const std::pair<XTiledImage::AlignMode, float> rows[] = {{XTiledImage::AlignMode::Left, 100},
                                                             {XTiledImage::AlignMode::Right, 60}};
    for (const auto& [align, y] : rows)
    {
        // The size of zero does not matter, as the image sizes itself by its tiles: 4.5 stars of
        // 32 make 144, from -292 to -148.
        auto& stars = AddImage<XTiledImage>(New<Sprite>(texture), {0, 0}, {-220, y});
        stars.setRow(4.5f);
        stars.setTiledAlignMode(align);
        stars.setAdjustOffset({8, 0});
    }
    float y = 20;
    for (float amount : {1.0f, 0.6f, 0.06f})
    {
        auto& bar = AddImage<XProgressImage>(Bar(), {200, 24}, {-200, y});
        bar.setType(Image::Type::Sliced);
        bar.setFillAmount(amount);
        y -= 40;
    }

    auto& toggle = *AddImage<XImage>(Bar(), {100, 40}, {20, 90}).AddComponent<XToggle>();
    auto& knob = Add<Image>("knob", {40, 40}, {0, 0}, toggle.transform());
    // With the pivot on its left edge, the knob is placed by that edge and not by its centre.
    knob.rectTransform()->setPivot({0, 0.5f});
    toggle.m_MoveGameObject = knob.rectTransform();
    toggle.setIsOn(true);

    AddImage<XBlur>(Sheet(), {80, 80}, {10, 0});
    auto& dissolving = AddImage<XImage>(Bar(), {160, 80}, {170, 0});
    auto& effect = *dissolving.AddComponent<XDissovle>();
    Ref<Texture> pattern = New<Texture>(32, 32);
    // The pattern grows brighter from left to right, so the image dissolves from one side and the
    // two ends can be told apart.
    for (int column = 0; column < 32; ++column)
        for (int row = 0; row < 32; ++row)
            pattern->SetPixel(column, row, {column / 31.0f, column / 31.0f, column / 31.0f, 1});
    pattern->Apply();
    effect.setPSprite(New<Sprite>(pattern));
    effect.duration = 1;
    Step();
    effect.setIsOn(true);
    // Stops well before the duration of 1 is over, while part of the image is still there.
    Steps(15);
    Ref<Texture> picture = KeepPicture("image widgets");

    const Color gold{1, 0.8f, 0}, green{0.2f, 0.8f, 0.3f}, red{0.9f, 0.2f, 0.2f},
        back = camera->backgroundColor;
    // The left row begins with a whole star centred at -292 + 16 = -276. The right row ends with
    // one at -148 - 16 = -164.
    EXPECT_TRUE(IsNear(At(*picture, -276, 100), gold)) << "the first star";
    EXPECT_TRUE(IsNear(At(*picture, -164, 60), gold)) << "the last one";
    // Six tenths of 200 is 120, so the bar runs from -300 to -180. Its red end, from -192 to -180,
    // moves along with the amount, unlike the cut bars of the other test.
    EXPECT_TRUE(IsNear(At(*picture, -200, -20), green)) << "a bar of six tenths";
    EXPECT_TRUE(IsNear(At(*picture, -186, -20), red)) << "its end";
    EXPECT_TRUE(IsNear(At(*picture, -150, -20), back));
    EXPECT_TRUE(IsNear(At(*picture, 50, 90), c_white)) << "the knob";
    EXPECT_TRUE(IsNear(At(*picture, 0, 90), green));
    // The first point lies on the line between the red and the green cell, the second deep in the
    // green one. Without a blur the first could still be plain green.
    EXPECT_FALSE(IsNear(At(*picture, 10, 20), At(*picture, 40, 35))) << "a blurred border of two colours";
    // Exactly one of the two ends must be gone; which one is left open.
    EXPECT_NE(IsNear(At(*picture, 110, 0), back), IsNear(At(*picture, 235, 0), back)) << "half dissolved";
}
