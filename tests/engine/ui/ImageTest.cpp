/*
 * Checks the mesh Image builds for its plain, sliced, tiled and filled types, the sizes it
 * reports, and what mesh effects make of the result. The fixture gives the tests a 100 x 80 image
 * around the origin, so its corners run from (-50, -40) to (50, 40). A test changes properties and
 * calls Built, which runs a Step and then turns the mesh into one box text per quad. Reading
 * mesh() directly relies on an earlier Step, while the size test needs none.
 */
#include "engine/ui/Image.h"

#include "engine/objects/Register.h"
#include "engine/ui/MeshEffect.h"
#include "engine/ui/Shadow.h"
#include "tests/engine/ui/UIFixture.h"

using testing::ElementsAre;

namespace
{
class ImageTest : public UITest
{
protected:
    void SetUp() override
    {
        UITest::SetUp();
        image = &Add<Image>("image", {100, 80});
        // The middle 32 x 32 pixels of a larger sheet, with borders of 8, 4, 6 and 2 pixels.
        sheet = New<Texture>(64, 64);
        image->setSprite(
            New<Sprite>(sheet, Rect{16, 16, 32, 32}, Vector2(0.5f), 100.0f, Vector4(8, 4, 6, 2)));
    }

    std::vector<std::string> Built()
    {
        // Setters only mark the image, so without this step the texts would describe the mesh from
        // before the last change.
        Step();
        return Quads(*image);
    }

    Image* image = nullptr;
    Ref<Texture> sheet;
};

/// Moves the mesh, and notes the order in which effects ran.
class Shift : public MeshEffect
{
    REGISTERED(Shift)

public:
    float by = 0;
    void ModifyMesh(GraphicMesh& mesh) override
    {
        // Doubling before adding makes the order visible: by = 1 and then 10 gives 4x + 12, the
        // other way round 4x + 21.
        for (Vertex& vertex : mesh.vertices)
            vertex.position.x = vertex.position.x * 2 + by;
    }
};
} // namespace

REGISTER(Shift, MeshEffect) {}

TEST_F(ImageTest, AQuadRunsFromTheLowerLeftClockwise)
{
    image->setColor({1, 0.5f, 0.1f, 2});
    Step();
    const GraphicMesh& mesh = image->mesh();
    ASSERT_EQ(mesh.vertices.size(), 4u);
    const Vector2 corners[] = {{-50, -40}, {-50, 40}, {50, 40}, {50, -40}};
    // The sprite covers pixels 16 to 48 of 64, hence 0.25 to 0.75.
    const Vector2 uvs[] = {{0.25f, 0.25f}, {0.25f, 0.75f}, {0.75f, 0.75f}, {0.75f, 0.25f}};
    for (int i = 0; i < 4; ++i)
    {
        EXPECT_EQ(Vector2(mesh.vertices[i].position), corners[i]);
        EXPECT_EQ(Vector2(mesh.vertices[i].uv0), uvs[i]);
        // The alpha of 2 is clamped to 255, and 0.1 * 255 = 25.5 becomes 26.
        EXPECT_EQ(mesh.vertices[i].color, (Color32{255, 128, 26, 255})); // 127.5 goes to the even one
    }
    EXPECT_THAT(mesh.triangles, ElementsAre(0, 1, 2, 2, 3, 0));
}

TEST_F(ImageTest, SlicedKeepsItsBordersColumnByColumn)
{
    image->setType(Image::Type::Sliced);
    // The borders are left 8, bottom 4, right 6 and top 2, so the inner edges lie at x = -42 and
    // 44, y = -36 and 38. Each column runs from bottom to top.
    EXPECT_THAT(Built(), ElementsAre("(-50, -40)-(-42, -36)", "(-50, -36)-(-42, 38)", "(-50, 38)-(-42, 40)",
                                     "(-42, -40)-(44, -36)", "(-42, -36)-(44, 38)", "(-42, 38)-(44, 40)",
                                     "(44, -40)-(50, -36)", "(44, -36)-(50, 38)", "(44, 38)-(50, 40)"));
    // Four vertices a quad make vertex 16 the lower left corner of the fifth quad, the centre.
    EXPECT_EQ(image->mesh().vertices[16].uv0.x, (16 + 8) / 64.0f);
    image->setFillCenter(false);
    EXPECT_EQ(Built().size(), 8u);
    image->rectTransform()->setSizeDelta({7, 80}); // half as wide as both borders
    // The borders want 8 + 6 = 14 units but have 7, so they shrink to 4 and 3. The height has
    // room, so the lower border stays 4.
    EXPECT_EQ(Built()[0], "(-3.5, -40)-(0.5, -36)");
    // Index 5 is the right column's lowest quad only because the middle column, now without width,
    // still adds its two quads.
    EXPECT_EQ(Built()[5], "(0.5, -40)-(3.5, -36)");
}

TEST_F(ImageTest, PixelsPerUnitSetTheSize)
{
    EXPECT_EQ(image->nativeSize(), Vector2(32, 32));
    image->setSprite(New<Sprite>(sheet, Rect{0, 0, 32, 16}, Vector2(0.5f), 200.0f));
    image->SetNativeSize();
    // 200 pixels per unit is twice the 100 of the first sprite, which halves 32 x 16.
    EXPECT_EQ(image->rectTransform()->size(), Vector2(16, 8));
    EXPECT_EQ(image->GetLayoutSize(0).preferred, 16);
    image->setSprite(nullptr);
    EXPECT_EQ(image->GetLayoutSize(0).preferred, 0);
}

TEST_F(ImageTest, TilesAreCutWhereTheRoomEnds)
{
    image->setSprite(New<Sprite>(sheet, Rect{16, 16, 32, 32}));
    image->setType(Image::Type::Tiled);
    image->rectTransform()->setSizeDelta({80, 32});
    EXPECT_THAT(Built(), ElementsAre("(-40, -16)-(-8, 16)", "(-8, -16)-(24, 16)", "(24, -16)-(40, 16)"));
    // Vertex 10 is the upper right corner of the third tile. That tile shows 16 of its 32 pixels,
    // so its uv ends at (16 + 16) / 64.
    EXPECT_EQ(image->mesh().vertices[10].uv0.x, 0.5f);

    image->setSprite(New<Sprite>(sheet)); // whole and repeating: the texture does it
    EXPECT_THAT(Built(), ElementsAre("(-40, -16)-(40, 16)"));
    // The uv runs past 1 to repeat the texture: 80 / 64 = 1.25 across and 32 / 64 = 0.5 up.
    EXPECT_EQ(Vector2(image->mesh().vertices[2].uv0), Vector2(1.25f, 0.5f));

    image->setSprite(New<Sprite>(sheet, Rect{0, 0, 1, 1}));
    image->rectTransform()->setSizeDelta({2000, 1000});
    // One-pixel tiles would need 2,000,000 quads here, so the mesh has to stop at its limit and
    // yet not come out nearly empty.
    Step();
    EXPECT_LE(image->mesh().vertices.size(), GraphicMesh::c_maxVertices);
    EXPECT_GT(image->mesh().vertices.size(), 50000u);
}

TEST_F(ImageTest, FilledShowsItsShare)
{
    image->rectTransform()->setSizeDelta({100, 100});
    image->setType(Image::Type::Filled);
    using Method = Image::FillMethod;
    struct Case
    {
        Method method;
        int origin;
        bool clockwise;
        float amount;
        std::vector<std::string> expected;
    };
    // The texts are bounding boxes, so a triangle reads like the full rectangle around it. A half
    // turn around the centre takes two quads, one for each quarter it passes.
    const Case cases[] = {
        {Method::Horizontal, 0, true, 0.25f, {"(-50, -50)-(-25, 50)"}},
        {Method::Horizontal, 1, true, 0.25f, {"(25, -50)-(50, 50)"}},
        {Method::Vertical, 1, true, 0.5f, {"(-50, 0)-(50, 50)"}},
        {Method::Radial90, 0, true, 0.5f, {"(-50, -50)-(50, 50)"}}, // the triangle above the diagonal
        {Method::Radial180, 0, true, 0.5f, {"(-50, -50)-(0, 50)"}},
        {Method::Radial180, 0, false, 0.5f, {"(0, -50)-(50, 50)"}},
        {Method::Radial360, 2, true, 0.25f, {"(0, 0)-(50, 50)"}},
        {Method::Radial360, 2, false, 0.5f, {"(-50, 0)-(0, 50)", "(-50, -50)-(0, 0)"}},
        {Method::Radial360, 0, true, 0.125f, {"(-50, -50)-(0, 0)"}},
        {Method::Radial360, 0, true, 0, {}},
    };
    for (const auto& [method, origin, clockwise, amount, expected] : cases)
    {
        image->setFillMethod(method);
        image->setFillOrigin(origin);
        image->setFillClockwise(clockwise);
        image->setFillAmount(amount);
        EXPECT_EQ(Built(), expected) << static_cast<int>(method) << " from " << origin << ", " << amount;
    }
    // An eighth of the way round from the bottom, clockwise, ends in the lower left corner.
    image->setFillAmount(0.125f);
    // The last case left Radial360, origin 0 and clockwise in place, so the amount is all that
    // changes. The vertex is checked because the box is the same for a full quarter.
    Step();
    EXPECT_LT(glm::distance(Vector2(image->mesh().vertices[2].position), Vector2(-50, -50)), 1e-3f);
}

TEST_F(ImageTest, OnlyMarkedGraphicsAreBuiltAndEffectsRunInTheirOrder)
{
    auto* first = image->AddComponent<Shift>();
    first->by = 1;
    image->AddComponent<Shift>()->by = 10;
    // The left edge goes from -50 to -99 and then to -188.
    EXPECT_EQ(Built()[0], "(-188, -40)-(212, 40)");
    image->setColor({1, 0, 0});
    EXPECT_EQ(Built()[0], "(-188, -40)-(212, 40)");
    first->setEnabled(false);
    // With the second effect alone, -50 * 2 + 10 = -90.
    EXPECT_EQ(Built()[0], "(-90, -40)-(110, 40)");
    first->by = 7; // nothing was marked
    EXPECT_EQ(Built()[0], "(-90, -40)-(110, 40)");
}

TEST_F(ImageTest, OutlinesAreDrawnBehindAndKeepTheNumbersOfTheCorners)
{
    image->setColor({1, 1, 1, 0.5f});
    auto* outline = image->AddComponent<Outline>();
    outline->setEffectColor({1, 0, 0, 1});
    EXPECT_THAT(Built(), ElementsAre("(-50, -40)-(50, 40)", "(-49, -41)-(51, 39)", "(-49, -39)-(51, 41)",
                                     "(-51, -41)-(49, 39)", "(-51, -39)-(49, 41)"));
    // The four copies are drawn first and take 4 * 6 = 24 indices, though their vertices follow
    // the picture's own 0 to 3.
    EXPECT_EQ(image->mesh().triangles.front(), 4);
    EXPECT_EQ(image->mesh().triangles[24], 0); // the picture itself comes last
    // The outline's alpha of 1 is multiplied by the image's 0.5.
    EXPECT_EQ(image->mesh().vertices[4].color, (Color32{255, 0, 0, 128}));
}
