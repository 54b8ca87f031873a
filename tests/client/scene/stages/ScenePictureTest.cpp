/*
 * Draws a scene list view and two interface lists into a real drawing surface and checks the
 * colours of single pixels. The fixture opens the surface around each test and offers a pixel
 * reader that counts from the middle of the picture. The test itself loads its prefabs from
 * memory, fills the scene with seven items and six links, lays a masked strip and a group of
 * badges over it, lets frames run and only then keeps the picture. Reading a pixel before that
 * point has no picture to read from.
 */
#include "client/gui/lists/XCenterLayoutLoader.h"
#include "client/gui/lists/XListView.h"
#include "client/gui/lists/XScroRectAid.h"
#include "client/scene/stages/XRealSceneListView.h"
#include "engine/rendering/renderers/SpriteRenderer.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectMask.h"
#include "tests/client/gui/ListFixture.h"
#include "tests/support/RealDrawing.h"

using namespace XGUI;

/// Draws for real.
class ScenePictureTest : public ListTest
{
protected:
    void SetUp() override
    {
        ListTest::SetUp();
        // A fatal failure here makes the test framework skip the test body, so nothing is drawn or
        // sampled without a surface.
        ASSERT_TRUE(OpenDrawing(1280, 720));
    }
    void TearDown() override
    {
        // The base takes its objects down first, while the drawing layer is still open; closing
        // comes last.
        ListTest::TearDown();
        Drawing::layer.close();
    }
    // Offsets count from the middle, x to the right and y upwards: At(0, 125) reads pixel (640,
    // 485). Valid offsets run from -640 to 639 and from -360 to 359.
    Color At(int x, int y) const { return picture->GetPixel(640 + x, 360 + y); }

    // Empty until the test has kept its picture, so At may be called only after that.
    Ref<Texture> picture;
};

TEST_F(ScenePictureTest, ASceneStandsBehindItsView)
{
    constexpr Color c_colors[] = {{0.8f, 0.3f, 0.2f, 1}, {0.2f, 0.6f, 0.3f, 1}, {0.2f, 0.4f, 0.8f, 1}};
    // The camera clears to a colour that none of the items uses, so an empty spot can be told from
    // a covered one. The sprite renderer comes without a sprite; the listener below supplies it.
    Offer({{"map.prefab", R"({"children": [{"name": "Camera", "children": [{"name": "Eye", "components": [
            {"type": "Camera", "fields": {"clearMode": "Color", "backgroundColor": [0.1, 0.12, 0.2, 1]}}]}]}]})"},
           {"place.prefab", R"({"components": [{"type": "SpriteRenderer"}]})"}});
    SceneObject* object = ObjectFromJson(R"({"rect": {}, "components": [{"type": "XGUI::XCameraScroll"},
        {"type": "XGUI::XRealSceneListView", "fields": {"_SceneAssetName": "map.prefab", "_cameraScroll": {"ref": ""}}}]})");
    auto& view = *object->GetComponent<XRealSceneListView>();
    view.OnInitialize();
    auto white = New<Texture>(100, 100);
    // One counter runs over all 100 by 100 pixels: i = 250 becomes column 50, row 2.
    for (int i = 0; i < 10'000; ++i)
        white->SetPixel(i % 100, i / 100, c_white);
    white->Apply();
    const Ref<Sprite> square = New<Sprite>(white);
    // Added before any item is set, so that it is in place when the refresh asks for items to be
    // dressed.
    view.onCreateRenderer()->AddListener(
        [&](int, XRealSceneList::ListItemRenderer* item)
        {
            auto* shape = item->gameObject()->GetComponent<SpriteRenderer>();
            shape->setSprite(square);
            shape->color = c_colors[item->index() % 3];
        });
    for (int i = 0; i < 7; ++i)
    {
        // The items zigzag from x = -6 to 6 in steps of 2, even ones at height 0.5 and odd ones at
        // 2. Item 3 therefore stands at (0, 2), right above the middle.
        const float x = 2.0f * static_cast<float>(i) - 6, y = i % 2 ? 2.0f : 0.5f;
        view.SetTemplateListItem(0,
                                 {.Index = i,
                                  .PositionX = x,
                                  .PositionY = y,
                                  .PositionZ = 10,
                                  .TemplateAssetName = "place.prefab",
                                  .SizeX = 1,
                                  .SizeY = 1},
                                 false);
        // Seven items have six gaps. 2.5 - y gives the height of the next item (0.5 becomes 2, and
        // 2 becomes 0.5), and both control points lie halfway in x, which bends the link into an
        // S. Its depth of 10.1 puts it just behind the items at 10.
        if (i < 6)
            view.SetCurveItem(0, {.itemIndex1 = i,
                                  .itemIndex2 = i + 1,
                                  .position1X = x,
                                  .position1Y = y,
                                  .position1Z = 10.1f,
                                  .position2X = x + 2,
                                  .position2Y = 2.5f - y,
                                  .position2Z = 10.1f,
                                  .tpoint1X = x + 1,
                                  .tpoint1Y = y,
                                  .tpoint1Z = 10.1f,
                                  .tpoint2X = x + 1,
                                  .tpoint2Y = 2.5f - y,
                                  .tpoint2Z = 10.1f});
    }
    view.ForceRefresh(0);

    // In front of it a strip whose middle card is the largest, and rows of badges.
    auto& strip = Make<XListView>({700, 140}, R"("m_ListLayout": 0, "m_WaitCreateCount": 50)");
    RectTransform::Of(strip.transform())->setAnchoredPosition({-200, -240});
    strip.AddComponent<RectMask>();
    // The template gets its image before any card is copied from it; the update listener relies on
    // finding one.
    strip.itemTemplate()->transform()->Find("Button")->sceneObject()->AddComponent<Image>();
    strip.onUpdateRenderer()->AddListener(
        [&](VirtualList::ListItemRenderer* item)
        { item->moveRect()->GetComponent<Image>()->setColor(c_colors[item->index() % 3]); });
    LuaState::Set("aid", Ref<XScroRectAid>(strip.AddComponent<XScroRectAid>()));
    Lua("aid.Target = 'Button' aid.mulriple = 1.3 aid.IsBuffer = true aid.IsOverlay = true");
    strip.setDataCount(9);

    // With the pivot in its upper left corner the block hangs to the right of and below its
    // anchored position. Each 60 unit look inside a 70 unit badge leaves a gap between neighbours.
    SceneObject* rows = ObjectFromJson(
        R"({"rect": {"sizeDelta": [350, 150], "pivot": [0, 1], "anchoredPosition": [230, -170]},
        "components": [{"type": "XGUI::XCenterLayoutLoader", "fields": {"m_Template": {"ref": "Badge"}}}],
        "children": [{"name": "Badge", "rect": {"sizeDelta": [70, 70]},
            "children": [{"name": "Look", "rect": {"sizeDelta": [60, 60]}, "components": [{"type": "Image"}]}]}]})");
    rows->transform()->SetParent(canvas->transform(), false);
    auto& badges = *rows->GetComponent<XCenterLayoutLoader>();
    badges.StartLoad();
    badges.setDataCount(7);

    // The strip gets a frame to build its cards before it is scrolled, and sixty more to settle
    // before the picture is kept.
    Step();
    ScrollTo(strip, {-30, 0});
    Steps(60);
    picture = KeepPicture("scene");

    // The differences of red, green and blue are summed and alpha is ignored. An error of 0.01 in
    // each channel gives 0.03 and passes; 0.02 in each gives 0.06 and fails.
    auto isLike = [&](int x, int y, Color wanted)
    {
        const Color found = At(x, y);
        return std::abs(found.r - wanted.r) + std::abs(found.g - wanted.g) + std::abs(found.b - wanted.b) <
               0.05f;
    };
    // At this depth a unit is about 62 pixels, so item 3 at (0, 2) appears 125 pixels above the
    // middle. Its colour is number 3 % 3 = 0.
    EXPECT_TRUE(isLike(0, 125, c_colors[0])) << "an item";
    // The link from item 3 at (0, 2) to item 4 at (2, 0.5) passes its midpoint at (1, 1.25), which
    // is about (63, 78) in pixels.
    EXPECT_TRUE(isLike(63, 78, c_white)) << "its link to the next one";
    EXPECT_TRUE(isLike(0, 30, {0.1f, 0.12f, 0.2f, 1}));
    // Adjacent cards differ in colour because their indices differ by one modulo 3. Finding the
    // same colour 60 pixels to either side of the strip's middle means that one card covers both
    // points.
    EXPECT_TRUE(isLike(-200 + 60, -220, c_colors[0])) << "the middle card covers its neighbours";
    EXPECT_TRUE(isLike(-200 - 60, -220, c_colors[0]));
    EXPECT_TRUE(isLike(335, -240, c_white)) << "the last row's first badge";
    // One badge width of 70 to the left of the last row's first badge there must be nothing, which
    // shows where the centred row begins.
    EXPECT_FALSE(isLike(265, -240, c_white));
}
