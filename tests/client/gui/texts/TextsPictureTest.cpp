/*
 * Draws rich text and inline chat text for real, then reads one pixel back to prove that a picture
 * stands where its mesh says. The fixture writes the shader bundle first, and the test waits until
 * the shaders are loaded before it makes any text. In the chat the text names its pictures, the
 * manager refers to the sprite graphic, and that builds the corners from the sheet.
 */
#include "client/assets/XShader.h"
#include "client/gui/texts/LRichText.h"
#include "client/gui/texts/XInlineText.h"
#include "engine/rendering/camera/Camera.h"
#include "tests/client/gui/PicturesFixture.h"
#include "tests/support/RealDrawing.h"

using namespace XGUI;

/// Draws for real.
class TextsPictureTest : public PicturesTest
{
protected:
    void SetUp() override
    {
        PicturesTest::SetUp();
        WriteFile(
            options->GetBuildinAssetPath("pictures"),
            BundleBytes({{"default-texture.shader", R"({"shaderName": "X_Shader/G_GUI/FrameAnimation"})"},
                         {"emoji.shader", R"({"shaderName": "X_Shader/G_GUI/Emoji"})"}},
                        "pictures"));
        ASSERT_TRUE(OpenDrawing(640, 240));
    }
    void TearDown() override
    {
        PicturesTest::TearDown();
        Drawing::layer.close();
    }

    /// Two frames side by side: a yellow disc, then an orange one.
    static Ref<EmojiText::SpriteAsset> MakeSheet()
    {
        auto texture = New<Texture>(64, 32);
        for (int y = 0; y < 32; ++y)
            for (int x = 0; x < 64; ++x)
            {
                // Pixels of a frame run from 0 to 31, so its middle is 15.5. The alpha falls from
                // 1 to 0 between 14 and 15 units from there, which gives a soft rim: at 14.5 it is
                // 0.5.
                const float edge = 15 - glm::distance(Vector2(x % 32, y), Vector2(15.5f));
                texture->SetPixel(x, y, {1, x < 32 ? 0.9f : 0.5f, 0, Clamp01(edge)});
            }
        texture->Apply();
        auto sheet = New<EmojiText::SpriteAsset>();
        sheet->Id = 1;
        sheet->TexSource = texture;
        // Only the left half of the sheet is named, which is the first frame; the graphic's
        // _cellAmount of 2 covers the other.
        EmojiText::SpriteInfor frame;
        frame.Uv = {{0, 1}, {0.5f, 1}, {0.5f, 0}, {0, 0}};
        sheet->ListSpriteGroup = {{"smile", {frame}}};
        return sheet;
    }
};

TEST_F(TextsPictureTest, RunsLinksAndPicturesStandInLine)
{
    SceneObject::Make("shaders")->AddComponent<XShader>();
    WaitUntil([] { return XShader::isInitSuccessful.stored(); });
    auto* camera = SceneObject::Make("camera")->AddComponent<Camera>();
    camera->clearMode = CameraClear::Color;
    camera->backgroundColor = {0.1f, 0.1f, 0.12f, 1};

    auto& rich = Add<LRichText>("rich", {10, 10}, {-300, 110});
    rich.font = Font::Packaged();
    rich.defaultLabColor = "#ffffff";
    rich.maxLineWidth = 600;
    rich.setText(
        R"(The <lab txt="Red Fox" color=#f44 size=32 isUnderLine=true /> jumps over )"
        R"(<lab txt="天地玄黄" isGradient=true topColor=#ff0 bottomColor=#f40 isOutLine=true size=28 />.)"
        R"(<newline />And <lab txt="sleeps" color=#4f4 isOutLine=true outLineColor=#063 />)");

    // Made inactive, so that the font and the sheet can be set before the components wake.
    SceneObject* chat = ObjectFromJson(R"({
        "active": false, "rect": {"anchoredPosition": [0, -50], "sizeDelta": [600, 100]},
        "components": [{"type": "XGUI::EmojiText::XInlineManager",
                        "fields": {"_spriteGraphics": [{"ref": "pictures"}]}}],
        "children": [
            {"name": "text", "rect": {"sizeDelta": [600, 100]},
             "components": [{"type": "XGUI::EmojiText::XInlineText", "fields": {"fontSize": 24,
                 "text": "你好 &smile#1& go &Home#home& or buy the &Sword#svrItem@7#ff8800& &smile#1&"}}]},
            {"name": "pictures", "rect": {},
             "components": [{"type": "XGUI::EmojiText::SpriteGraphic",
                             "fields": {"_cellAmount": 2, "_speed": 1}}]}]})");
    chat->transform()->SetParent(canvas->transform(), false);
    auto& text = *chat->transform()->Find("text")->GetComponent<EmojiText::XInlineText>();
    text.setFont(Font::Packaged());
    auto& pictures = *chat->transform()->Find("pictures")->GetComponent<EmojiText::SpriteGraphic>();
    pictures.m_spriteAsset = MakeSheet();
    chat->SetActive(true);
    Steps(3);
    Ref<Texture> picture = KeepPicture("texts");
    const auto& corners = pictures.mesh().vertices;
    // Two smiles with four corners each; the indices below rely on it.
    ASSERT_EQ(corners.size(), 8u);
    const Vector3 middle =
        pictures.transform()->TransformPoint((corners[0].position + corners[2].position) / 2.0f);
    // Yellow and orange both have full red and no blue, so either frame passes. The background,
    // with red 0.1 and blue 0.12, fails both checks, and white text fails the second.
    const Color face = picture->GetPixel(static_cast<int>(middle.x), static_cast<int>(middle.y));
    EXPECT_GT(face.r, 0.9f);
    EXPECT_LT(face.b, 0.1f);
}
