/*
 * Checks components that change how an image is drawn, by reading back its mesh (positions and the
 * second texture coordinates) and the values on its material. Adding or changing a component takes
 * effect on the mesh in the next Step, so tests step before they look. LoadShaders comes first
 * where an effect needs a material of its own; two tests leave it out on purpose, to see what
 * happens without one. Several tests also watch that one image's change does not leak into a
 * material that others share.
 */
#include "client/gui/images/CanvasExtension.h"
#include "client/gui/images/XImageFadeAnime.h"
#include "client/gui/images/XMask.h"
#include "client/gui/images/XMirrorImage.h"
#include "client/gui/motion/XSimpleTween.h"
#include "engine/ui/Image.h"
#include "tests/client/gui/ShadersFixture.h"

using namespace XGUI;
using testing::ElementsAre;

namespace
{
class ImageEffectTest : public ShadersTest
{
protected:
    /// The right upper quarter of a texture.
    static Ref<Sprite> Quarter() { return New<Sprite>(New<Texture>(16, 16), Rect{8, 8, 8, 8}); }
    static std::vector<Vector2> Uv1(const Graphic& graphic)
    {
        // Follows the mesh order, which for a plain image is lower left, upper left, upper right,
        // lower right.
        std::vector<Vector2> found;
        for (const Vertex& vertex : graphic.mesh().vertices)
            found.emplace_back(vertex.uv1);
        return found;
    }
};
} // namespace

TEST_F(ImageEffectTest, ScriptsTakeTheGreyMaterialBeforeAnythingIsGrey)
{
    LoadShaders();
    // Both reads must give the same material. Its saturation of 0 arrives as "0.0" because Lua
    // prints it as a float.
    EXPECT_EQ(
        Lua("gray = native.CanvasExtension.s_GrayMaterial "
            "return tostring(gray == native.CanvasExtension.s_GrayMaterial) .. gray:GetFloat('_Saturation')"),
        "true0.0");
}

TEST_F(ImageEffectTest, AMaskIsStretchedOverTheImage)
{
    LoadShaders();
    auto& image = Add<Image>("image");
    image.setSprite(Quarter());
    // Grey comes before the mask, so the mask has to carry an existing state over into its own
    // material.
    CanvasExtension::SetGray(image, true);
    auto& mask = *image.AddComponent<XMask>();
    mask.sprite = Quarter();
    Step();
    // The mask sprite covers 8 to 16 of 16 pixels, so the coordinates run from 0.5 to 1 and the
    // image shows just that part of the texture.
    EXPECT_THAT(Uv1(image), ElementsAre(Vector2(0.5f), Vector2(0.5f, 1), Vector2(1), Vector2(1, 0.5f)));
    const Material& material = *image.material();
    EXPECT_EQ(material.shader()->name(), "X_Shader/G_GUI/MaskGray");
    EXPECT_EQ(material.GetTexture("_MaskTex"), mask.sprite->texture());
    EXPECT_EQ(material.GetFloat("_Saturation"), 0) << "it was grey";
    // The reference taken above is read again afterwards, so SetGray must change the mask's
    // material in place instead of giving the image another one.
    CanvasExtension::SetGray(image, false);
    EXPECT_EQ(material.GetFloat("_Saturation"), 1);
    mask.SetBlendMode(5, 1);
    EXPECT_EQ(material.GetFloat("_DstBlend"), 1);
    EXPECT_TRUE(material.IsKeywordEnabled("UI_ALPHACLIP"));

    auto& turning = Add<Image>("turning");
    turning.setSprite(Quarter());
    auto& turner = *turning.AddComponent<XMask>();
    turner.sprite = Quarter();
    // With a rotation speed the coordinates run over the full 0 to 1 instead of the sprite's part
    // of the texture, although the sprite is the same quarter as before.
    turner.maskRotateSpeed = 2;
    Step();
    EXPECT_THAT(Uv1(turning), ElementsAre(Vector2(0), Vector2(0, 1), Vector2(1), Vector2(1, 0)));
    EXPECT_EQ(turning.material()->GetFloat("_RotateSpeed"), 2);

    // Without its mask the image must return to the material that a fresh plain image gets. The
    // mask reference is dead from here on.
    DestroyNow(&mask);
    Step();
    EXPECT_EQ(image.material(), Add<Image>("plain").material());
}

TEST_F(ImageEffectTest, AMaskWithoutItsShaderLeavesTheCommonMaterialAlone)
{
    auto& image = Add<Image>("image");
    auto& mask = *image.AddComponent<XMask>();
    Step();
    // The mask has no material of its own here, so the image still uses the common one. Writing
    // the blend mode there would change other images too; _DstBlend must stay at 10.
    mask.SetBlendMode(1, 1);
    EXPECT_EQ(image.material()->GetFloat("_DstBlend"), 10);
}

TEST_F(ImageEffectTest, AMirroredImageFillsBothHalves)
{
    struct Case
    {
        XMirrorImage::MirrorDirection direction;
        Vector2 pivot;
        std::vector<std::string> quads;
    };
    using enum XMirrorImage::MirrorDirection;
    // The image spans -50 to 50 and -25 to 25. It is squeezed into one half, and the copy fills
    // the other. To the right, the offset of 10 is shared: -50 to 0 moves by 5 to -55 to -5. To
    // the left and down, each half moves by the whole 10, which leaves a gap of 20. With the pivot
    // at the bottom the halves are 0 to 25 and 25 to 50, moved to -10 to 15 and 35 to 60.
    const Case cases[] = {{Right, {0.5f, 0.5f}, {"(-55, -25)-(-5, 25)", "(5, -25)-(55, 25)"}},
                          {Left, {0.5f, 0.5f}, {"(10, -25)-(60, 25)", "(-60, -25)-(-10, 25)"}},
                          {Down, {0.5f, 0.5f}, {"(-50, 10)-(50, 35)", "(-50, -35)-(50, -10)"}},
                          {Down, {0.5f, 0}, {"(-50, 35)-(50, 60)", "(-50, -10)-(50, 15)"}}};
    for (const auto& [direction, pivot, quads] : cases)
    {
        auto& image = Add<Image>("image", {100, 50});
        image.rectTransform()->setPivot(pivot);
        auto& mirror = *image.AddComponent<XMirrorImage>();
        mirror.m_MirrorDirection = direction;
        mirror.m_Offset = 10;
        Step();
        EXPECT_EQ(Quads(image), quads) << static_cast<int>(direction);
        EXPECT_EQ(image.mesh().triangles.size(), 12u);
    }
}

TEST_F(ImageEffectTest, AMirroredFrameKeepsItsBorder)
{
    auto& image = Add<Image>("frame", {100, 50});
    image.setSprite(New<Sprite>(New<Texture>(32, 32), Rect{0, 0, 32, 32}, Vector2(0.5f), 100, Vector4(8)));
    image.setType(Image::Type::Sliced);
    auto& mirror = *image.AddComponent<XMirrorImage>();
    Step();
    auto quads = Quads(image);
    // Nine quads of the sliced frame and nine of its mirror image. They come in columns of three,
    // so 1, 4 and 7 are the middle row, and 16 is 7 in the second nine. That row runs from -17 to
    // 17: half of 50, less the border of 8.
    ASSERT_EQ(quads.size(), 18u);
    EXPECT_EQ(quads[1], "(-50, -17)-(-42, 17)");
    EXPECT_EQ(quads[4], "(-42, -17)-(0, 17)");
    EXPECT_EQ(quads[7], "(0, -17)-(8, 17)");
    EXPECT_EQ(quads[16], "(42, -17)-(50, 17)");
    mirror.m_MirrorDirection = XMirrorImage::MirrorDirection::Down;
    // The direction is written straight to the field, so the mesh has to be marked for rebuilding
    // by hand.
    image.SetVerticesDirty();
    Step();
    EXPECT_EQ(Quads(image)[7], "(42, -17)-(50, 17)") << "not squeezed";
}

TEST_F(ImageEffectTest, AFadeIsATimeWindowForTheShader)
{
    LoadShaders();
    auto& image = Add<Image>("image");
    auto& fade = *image.AddComponent<XImageFadeAnime>();
    LuaState::Set("fade", Ref<XImageFadeAnime>(&fade));
    EXPECT_EQ(Lua("return fade:Play(0.5, 1, false)"), "true");
    const auto now = static_cast<float>(Clock::realTime());
    // The window opens after the delay of 1 and closes 0.5 later. The exact comparison works
    // because no step lies between Play and the reading of the clock.
    EXPECT_EQ(image.material()->GetVector("_FadeParam"), Vector4(now + 1, now + 1.5f, 0, 0));
    EXPECT_NE(image.material(), XShader::GetMaterial("FadeAnimeViaTexture"))
        << "others must not fade with it";
    Step();
    EXPECT_THAT(Uv1(image), ElementsAre(Vector2(0), Vector2(0, 1), Vector2(1), Vector2(1, 0)));

    // Playing again moves the end. After 0.8 seconds in all, the second run is just 0.4 old and
    // nothing is reported; at 0.6 it ends, and the count is 1, not 2, because the first run was
    // dropped.
    Lua("count = 0 fade.onComplete:AddListener(function() count = count + 1 end) fade:Play(true, true)");
    Steps(4, 0.1);
    Lua("fade:Play(true, true)");
    Steps(4, 0.1);
    EXPECT_EQ(Lua("return count"), "0");
    Steps(2, 0.1);
    EXPECT_EQ(Lua("return count"), "1");
    Lua("fade:Play(true, true)");
    // Disabling the component in the middle of a run drops its end as well, so the count stays at
    // 1.
    fade.setEnabled(false);
    Steps(10, 0.1);
    EXPECT_EQ(Lua("return count"), "1");
}

TEST_F(ImageEffectTest, WithoutItsMaterialNothingFades)
{
    auto& fade = *Add<Image>("image").AddComponent<XImageFadeAnime>();
    EXPECT_FALSE(fade.Play(true, true));
    TakeLog("Find not material: <color=yellow>FadeAnimeViaTexture</color> from XShader");
}

TEST_F(ImageEffectTest, AGroupMovesTogether)
{
    LoadShaders();
    auto& a = Add<Image>("a");
    auto& below = Add<Image>("below", {10, 10}, {0, 0}, a.transform());
    // An inactive child must get the group's material too.
    below.sceneObject()->SetActive(false);
    auto& b = Add<Image>("b");
    auto &first = *a.AddComponent<XSimpleTween>(), &second = *b.AddComponent<XSimpleTween>();
    first.GroupName = second.GroupName = "waves";
    // Set before the first step, so the value has to find its way into the shared material when
    // the group forms.
    second.setOffsetX(7);
    Step();
    EXPECT_EQ(a.material()->name(), "waves");
    EXPECT_EQ(a.material(), b.material());
    EXPECT_EQ(a.material(), below.material());
    first.setSpeedMove(3);
    first.setSpeedFade(4);
    EXPECT_EQ(b.material()->GetFloat("_SpeedMove"), 3);
    EXPECT_EQ(b.material()->GetFloat("_ArangeX"), 7) << "the others' values stay";
    // Turning to Fade clears the move speed for the whole group and puts in the fade speed that
    // was given while the type was still another.
    first.setTweenType(XSimpleTween::TweenType::Fade);
    EXPECT_EQ(b.material()->GetFloat("_SpeedMove"), 0);
    EXPECT_EQ(b.material()->GetFloat("_SpeedFade"), 4);
    Add<Image>("nameless").AddComponent<XSimpleTween>();
    Step();
    TakeLog("m_GroupName IsNullOrEmpty");
}
