/*
 * Checks the image widgets that lay out their own quads or pick their own sprites: tiled images,
 * progress bars and groups of images with variants. Layout is compared as quads in the image's
 * local units after a Step has rebuilt the mesh. Sprites given by asset name may arrive later, so
 * those tests wait for them, or run frames to prove that a late one is not taken. Some properties
 * are set through Lua to cover the script side as well.
 */
#include "client/gui/controls/XProgressImage.h"
#include "client/gui/images/XImageGroup.h"
#include "client/gui/images/XImageNode.h"
#include "client/gui/images/XTiledImage.h"
#include "tests/client/gui/PicturesFixture.h"

using testing::ElementsAre;
using namespace XGUI;

class ImageKindsTest : public PicturesTest
{
protected:
    /// Square, with such a border on each side.
    static Ref<Sprite> Square(int size, float border = 0)
    {
        Ref<Texture> texture = New<Texture>(size, size);
        // Clamping rules out drawing many tiles as one quad with repeated coordinates; the tests
        // below count a quad for each tile.
        texture->wrapMode = TextureWrap::Clamp;
        Rect all{0, 0, static_cast<float>(size), static_cast<float>(size)};
        Ref<Sprite> sprite = New<Sprite>(texture, all, Vector2(0.5f), 100.0f, Vector4(border));
        // The bar test finds its sprites by this name, with ".png" added.
        sprite->setName("square " + std::to_string(size));
        return sprite;
    }
};

TEST_F(ImageKindsTest, TilesFollowTheirAlignmentAndOverlap)
{
    XTiledImage& image = Add<XTiledImage>("stars");
    LuaState::Set("image", Ref<XTiledImage>(&image));
    image.setSprite(Square(32));
    using List = std::vector<std::string>;
    struct Case
    {
        const char* align;
        Vector2 count, offset;
        List quads;
    };
    // Tiles are 32 wide. A count of 2.5 makes 80, from -40 to 40, and cuts the third tile to 16.
    // An offset of 8 pulls each tile 8 over the one before it: from the left they start at -48,
    // -24 and 0. The rectangle keeps its 96 all the same, so the alignment decides where the spare
    // 16 lie. An offset of -40 spreads the tiles: the second starts at 24 and is cut at 48.
    const Case cases[] = {
        {"LeftTop", {2.5f, 1}, {0, 0}, {"(-40, -16)-(-8, 16)", "(-8, -16)-(24, 16)", "(24, -16)-(40, 16)"}},
        {"Left", {3, 1}, {8, 0}, {"(-48, -16)-(-16, 16)", "(-24, -16)-(8, 16)", "(0, -16)-(32, 16)"}},
        {"Center", {3, 1}, {8, 0}, {"(-40, -16)-(-8, 16)", "(-16, -16)-(16, 16)", "(8, -16)-(40, 16)"}},
        {"Right", {3, 1}, {8, 0}, {"(16, -16)-(48, 16)", "(-8, -16)-(24, 16)", "(-32, -16)-(0, 16)"}},
        {"Left", {3, 1}, {-40, 0}, {"(-48, -16)-(-16, 16)", "(24, -16)-(48, 16)"}}, // the third has no room
        {"LeftBottom", {1, 1.5f}, {0, 0}, {"(-16, 8)-(16, 24)", "(-16, -24)-(16, 8)"}},
        {"Bottom", {1, 2}, {0, 8}, {"(-16, -8)-(16, 24)", "(-16, -32)-(16, 0)"}},
        {"Top", {1, 2}, {0, 8}, {"(-16, 0)-(16, 32)", "(-16, -24)-(16, 8)"}},
    };
    for (const Case& wanted : cases)
    {
        // setRow takes the number of tiles along x, setColumn the number along y.
        image.setRow(wanted.count.x);
        image.setColumn(wanted.count.y);
        image.setAdjustOffset(wanted.offset);
        Lua("image.TiledAlignMode = native.XGUI.XTiledImage.AlignMode." + std::string(wanted.align));
        image.SetVerticesDirty();
        Step();
        EXPECT_EQ(image.rectTransform()->size(), wanted.count * 32.0f);
        EXPECT_EQ(Quads(image), wanted.quads) << wanted.align;
    }

    // Half a tile shows half of the sprite.
    image.setRow(1.5f);
    image.setColumn(1);
    image.setAdjustOffset({0, 0});
    Step();
    // The last vertex is the lower right corner of the half tile, so u ends at 0.5 rather than 1.
    EXPECT_EQ(Vector2(image.mesh().vertices.back().uv0), Vector2(0.5f, 0));

    image.setVisible(false);
    // A count set while the image is hidden is kept and applied when it is shown: 5 times 32 is
    // 160.
    image.setRow(5);
    image.setVisible(true);
    EXPECT_EQ(image.rectTransform()->size(), Vector2(160, 32));
}

TEST_F(ImageKindsTest, TilesKeepTheSizeThatTheyHadWhenFirstShown)
{
    XTiledImage& image = Add<XTiledImage>("tiles");
    // Without a sprite there is no tile size to multiply, so the rectangle keeps the size it was
    // made with.
    EXPECT_EQ(image.rectTransform()->size(), Vector2(100, 100));
    image.setRow(3);
    image.setSpriteAssetName("red.png");
    WaitUntil([&] { return image.sprite() != nullptr; });
    EXPECT_EQ(image.rectTransform()->size(), Vector2(96, 16)) << "a loaded sprite leaves the number of tiles";
    Step();
    image.setSprite(Square(8));
    // The first sprite's size stays in force for the next sprite. Setting it to zero falls back on
    // the sprite's own size: 3 tiles of 8 make 24.
    EXPECT_EQ(image.OverrideSpriteSize(), Vector2(32, 16));
    image.setOverrideSpriteSize({0, 0});
    EXPECT_EQ(image.rectTransform()->size(), Vector2(24, 8));
    image.setVisible(false);
    image.setRow(1);
    // While hidden, the new count leaves the rectangle alone.
    EXPECT_EQ(image.rectTransform()->size(), Vector2(24, 8));
}

TEST_F(ImageKindsTest, ManyTilesBecomeLargerOnes)
{
    XTiledImage& image = Add<XTiledImage>("sea");
    struct Case
    {
        float border;
        bool fillCenter;
        Vector2 count;
        std::size_t quads; ///< with few tiles, which stay as they are
    };
    // With a border of 4, two tiles of 16 leave an inner area of 24 by 8, filled by 3 tiles of 8.
    // Top and bottom take 3 each, the sides 1 each and the corners 4, which makes 15, or 12
    // without the centre. Without either border or centre nothing is left to draw. The cases
    // without a quad count are checked against the vertex limits alone.
    const Case cases[] = {{0, true, {2, 2}, 4},      {4, true, {2, 1}, 15}, {4, false, {2, 1}, 12},
                          {0, false, {2, 2}, 0},     {0, true, {20000, 1}}, {0, true, {1, 20000}},
                          {4, true, {20000, 1}},     {4, true, {300, 300}}, {4, false, {20000, 1}},
                          {4, false, {20000, 20000}}};
    for (const auto& [border, fillCenter, count, quads] : cases)
    {
        image.setSprite(Square(16, border));
        image.setFillCenter(fillCenter);
        image.setRow(count.x);
        image.setColumn(count.y);
        Step();
        const std::size_t vertices = image.mesh().vertices.size();
        if (count.x * count.y <= 4)
        {
            EXPECT_EQ(vertices, quads * 4) << border << fillCenter;
            continue;
        }
        TakeLog("Too many sprite tiles on Image \"sea\". The tile size will be increased.");
        // The lower bound keeps the tiles from growing much more than the vertex limit asks for.
        EXPECT_GT(vertices, 30000u) << border << fillCenter;
        EXPECT_LE(vertices, GraphicMesh::c_maxVertices) << border << fillCenter;
    }
}

TEST_F(ImageKindsTest, ABarGrowsBetweenItsEnds)
{
    XProgressImage& bar = Add<XProgressImage>("bar", {200, 20});
    bar.setSprite(Square(40, 10));
    bar.setType(Image::Type::Sliced);
    // At 0.5 the bar is 100 wide and both ends keep their 10. At 0.05 it is 10 wide, less than the
    // two ends need, so they shrink to 5 each and the middle has no width. Each part is as high as
    // the bar, although the sprite has borders above and below too.
    const std::pair<float, std::vector<std::string>> cases[] = {
        {1.0f, {"(-100, -10)-(-90, 10)", "(-90, -10)-(90, 10)", "(90, -10)-(100, 10)"}},
        {0.5f, {"(-100, -10)-(-90, 10)", "(-90, -10)-(-10, 10)", "(-10, -10)-(0, 10)"}},
        {0.05f, {"(-100, -10)-(-95, 10)", "(-95, -10)-(-95, 10)", "(-95, -10)-(-90, 10)"}}};
    for (const auto& [amount, quads] : cases)
    {
        bar.setFillAmount(amount);
        Step();
        EXPECT_EQ(Quads(bar), quads);
        // The right end of the sprite is shown at each amount: the bar is shortened, not cut off.
        EXPECT_EQ(Vector2(bar.mesh().vertices.back().uv0), Vector2(1, 0));
    }
    bar.setVisible(false);
    Step();
    EXPECT_TRUE(bar.mesh().vertices.empty());
}

TEST_F(ImageKindsTest, ABarHasSpritesOfItsOwn)
{
    XProgressImage& bar = Add<XProgressImage>("bar");
    // The empty first entry must not trip the search by name.
    bar.spriteAssets = {nullptr, Square(8), Square(12)};
    LuaState::Set("bar", Ref<XProgressImage>(&bar));
    EXPECT_EQ(Lua("bar.spriteAssetName = 'square 12.png' return bar.spriteAssetName"), "square 12.png");
    EXPECT_EQ(bar.sprite(), bar.spriteAssets[2]);
    EXPECT_EQ(Lua("bar.spriteAssetName = 'blue.png' return bar.spriteAssetName"), "blue.png");
    // "blue.png" is not among the bar's own sprites, so it has to be loaded, and the old sprite
    // may stay for a while.
    WaitUntil([&] { return bar.sprite() && bar.sprite() != bar.spriteAssets[2]; });

    // Neither the loaded one nor one on its way comes back.
    for (const char* loaded : {"blue.png", "red.png"})
    {
        bar.setSpriteAssetName(loaded);
        bar.setSpriteAssetName("square 8.png");
        Steps(30);
        // Switching off and on gives a replaced request another chance to bring its sprite back.
        bar.sceneObject()->SetActive(false);
        bar.sceneObject()->SetActive(true);
        Steps(30);
        EXPECT_EQ(bar.sprite(), bar.spriteAssets[1]) << loaded;
    }
    bar.setSpriteAssetName("red.png"); // the last loaded one
    WaitUntil([&] { return bar.sprite() && bar.sprite() != bar.spriteAssets[1]; });
    // The width tells the loaded picture from the bar's own sprites, which are 8 and 12 wide.
    EXPECT_EQ(bar.sprite()->rect().width, 32);
    bar.setSpriteAssetName("");
    bar.setSpriteAssetName("square 8.png");
    bar.setSpriteAssetName("");
    EXPECT_EQ(bar.color(), XImage::s_DefulatColor);
}

TEST_F(ImageKindsTest, AGroupSwitchesItsImagesToAVariant)
{
    SceneObject* root = ObjectFromJson(R"({"components": [{"type": "XGUI::XImageGroup"}], "children": [
        {"name": "a", "rect": {}, "components": [{"type": "XGUI::XImage"},
            {"type": "XGUI::XImageNode", "fields": {"imageName": "red", "imageGroup": {"ref": ""}}}]},
        {"name": "b", "active": false, "rect": {}, "components": [{"type": "XGUI::XImage"},
            {"type": "XGUI::XImageNode", "fields": {"imageName": "red", "imageGroup": {"ref": ""}}}]}]})");
    auto& group = *root->GetComponent<XImageGroup>();
    SceneObject *first = root->transform()->Find("a")->sceneObject(),
                *second = root->transform()->Find("b")->sceneObject();
    auto& image = *first->GetComponent<XImage>();
    // Registering a node twice must do no harm to the switches that follow.
    group.RegisterGroup(*first->GetComponent<XImageNode>()); // a second time
    LuaState::Set("group", Ref<XImageGroup>(&group));

    // Until a suffix is set, the node leaves its image without a name. Then "red" and "night" are
    // joined to "red_night.png".
    EXPECT_EQ(image.spriteAssetName(), "");
    Lua("group.nameSuffix = 'night'");
    EXPECT_EQ(image.spriteAssetName(), "red_night.png");
    second->SetActive(true); // joins only now
    EXPECT_EQ(second->GetComponent<XImage>()->spriteAssetName(), "red_night.png");
    image.setSpriteAssetName("blue.png");
    // Setting the suffix it already has changes nothing, so a sprite chosen by hand in between
    // survives.
    Lua("group.nameSuffix = 'night'");
    EXPECT_EQ(image.spriteAssetName(), "blue.png");
    // The next switch must cope with a member that is gone.
    DestroyNow(second);
    Lua("group.nameSuffix = 'unknown'");
    // There is no picture for this suffix, so the node falls back on its plain name.
    EXPECT_EQ(image.spriteAssetName(), "red.png");
    Lua("group.nameSuffix = ''");
    EXPECT_EQ(image.spriteAssetName(), "red.png");
}
