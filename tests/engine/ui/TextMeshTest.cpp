/*
 * Checks a TextMeshText by the numbers in the mesh it builds: packed style values, corner colours,
 * and the quads of letters, underlines and pictures. The fixture puts one text of font size 40
 * into a box of 400 by 100. A test changes it, calls Step so that the mesh is built anew, and then
 * reads quads; measuring preferred sizes needs no Step.
 */
#include "engine/rendering/camera/Camera.h"
#include "engine/ui/TextMeshText.h"
#include "tests/engine/ui/UIFixture.h"

namespace
{
class TextMeshTest : public UITest
{
protected:
    void SetUp() override
    {
        UITest::SetUp();
        text = &Add<TextMeshText>("text", {400, 100});
        text->setFontSize(40);
    }

    std::span<const Vertex> Quad(std::size_t number)
    {
        // The span looks into the mesh's own vertices, so take it again after a Step.
        return std::span(text->mesh().vertices).subspan(number * 4, 4);
    }

    TextMeshText* text = nullptr;
};
} // namespace

TEST_F(TextMeshTest, StyleIsPackedIntoTheVertices)
{
    text->setText("A");
    Step();
    ASSERT_EQ(text->mesh().vertices.size(), 4u);
    const Vertex& plain = Quad(0)[0];
    // The packed numbers here and below stay under 2^24, so a 32-bit float holds them exactly and
    // EXPECT_EQ can compare them.
    EXPECT_EQ(plain.tangent, Vector4(1, 1, 1, 63 * 4096 + 63 * 64));
    EXPECT_EQ(plain.uv2, Vector4(0));
    EXPECT_EQ(plain.uv3, Vector4(31 * 4096, (7 << 18) + (31 << 12) + (31 << 6) + 31, 0, 0));
    EXPECT_EQ(canvas->shaderChannels(), ShaderChannels::All);

    text->useOutline = true;
    text->useUnderlay = true;
    text->faceDilate = 1;
    text->underlayColor = {1, 2, 3, 0};
    text->setOutlineColor({255, 0, 128, 255});
    Step();
    const Vertex& styled = Quad(0)[2];
    EXPECT_EQ(styled.tangent.w, 63 * 4096 + 0x3f);
    // Red is the highest byte: {255, 0, 128} becomes 0xff0080 and {1, 2, 3} becomes 0x010203.
    EXPECT_EQ(styled.uv2, Vector4(0xff0080, 0x010203, 0, 0));
    EXPECT_EQ(styled.uv3.x, 63 * 4096);
}

TEST_F(TextMeshTest, GradientsColourTheCornersOfEachCharacter)
{
    text->setText("AB");
    text->setColor({1, 1, 1, 0.5f});
    text->setEnableVertexGradient(true);
    // The corners are given row by row, but the vertices go round the quad, so FourCorners expects
    // the last two swapped: yellow before blue. The alpha of 128 is 0.5 * 255 = 127.5, rounded up.
    text->setColorGradient({{1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {1, 1, 0}});
    const Color32 red{255, 0, 0, 128}, green{0, 255, 0, 128}, blue{0, 0, 255, 128}, yellow{255, 255, 0, 128};
    const std::pair<GradientMode, std::array<Color32, 4>> cases[] = {
        {GradientMode::Single, {red, red, red, red}},
        {GradientMode::Horizontal, {red, green, green, red}},
        {GradientMode::Vertical, {red, red, blue, blue}},
        {GradientMode::FourCorners, {red, green, yellow, blue}}};
    for (const auto& [mode, colors] : cases)
    {
        text->setColorMode(mode);
        Step();
        for (int corner = 0; corner < 4; ++corner)
            EXPECT_EQ(Quad(1)[corner].color, colors[corner]) << static_cast<int>(mode) << corner;
    }
}

TEST_F(TextMeshTest, MarkupMakesLinksLinesAndPictures)
{
    auto sprites = New<TextMeshSprites>();
    auto sheet = New<Texture>(64, 32);
    for (const char* name : {"smile", "frown"})
    {
        sprites->sprites.push_back(New<Sprite>(sheet, Rect{0, 0, 32, 16}));
        sprites->sprites.back()->setName(name);
    }
    text->setSpriteAsset(sprites);
    text->setText(
        "<u>ab</u> <link=\"home\">Go</link><sprite name=\"frown\"><sprite=0><sprite=7><color=#ff0000>c");
    Step();
    // Five letters, an underline, and the pictures beside them; there is no eighth picture.
    EXPECT_EQ(text->mesh().vertices.size(), (5 + 1) * 4u);
    // The blank makes no quad, so a, b, G, o and c are quads 0 to 4 and the underline comes after
    // them as 5.
    EXPECT_EQ(Quad(4)[0].color, (Color32{255, 0, 0, 255}));
    const Vertex& stroke = Quad(5)[0];
    EXPECT_EQ(stroke.tangent.x, 31 * 4096);
    EXPECT_EQ(stroke.uv3, Vector4(0));
    ASSERT_EQ(text->transform()->childCount(), 1);
    auto* pictures = text->transform()->GetChild(0)->sceneObject()->GetComponent<TextMeshSubMesh>();
    EXPECT_EQ(pictures->mesh().vertices.size(), 8u);
    EXPECT_NEAR(pictures->mesh().vertices[1].position.x - pictures->mesh().vertices[0].position.x, 80, 1e-3);
    EXPECT_EQ(Drawn(), (std::vector<std::string>{"text", "SubMesh"}));
    EXPECT_EQ(draws()[1]->texture, sheet.get());

    std::string id, shown;
    // FindLink takes screen pixels, while vertices count from the middle of the box, which lies at
    // (640, 360). The point is 5 right of the G's left edge and 25 below the top of the box.
    Vector2 middle(Quad(2)[0].position.x + 5 + 640, 360 + 50 - 25);
    EXPECT_TRUE(text->FindLink(middle, nullptr, id, shown));
    EXPECT_EQ(id + " " + shown, "home Go");
    EXPECT_FALSE(text->FindLink({640 - 195, 360 + 25}, nullptr, id, shown));

    // A copy uses its own pictures.
    SceneObject* copy = Instantiate(text->sceneObject(), canvas->transform());
    Step();
    EXPECT_EQ(copy->transform()->childCount(), 1);
    text->setText("plain");
    Step();
    EXPECT_TRUE(pictures->mesh().vertices.empty());
}

TEST_F(TextMeshTest, SizesAreMeasuredWithAndWithoutALimit)
{
    text->setText("one two three");
    Vector2 whole = text->GetPreferredSize();
    EXPECT_GT(whole.x, 160);
    Vector2 narrow = text->GetPreferredSize(whole.x - 10);
    EXPECT_LT(narrow.x, whole.x);
    EXPECT_NEAR(narrow.y, whole.y * 2, 1e-3);
    text->setFontSize(80);
    EXPECT_NEAR(text->preferredWidth(), whole.x * 2, 1e-2);
    // At size 80 the text may be wider than its box of 400; without wrapping it stays one line, so
    // the height just doubles.
    text->setEnableWordWrapping(false);
    EXPECT_NEAR(text->preferredHeight(), whole.y * 2, 1e-2);
}
