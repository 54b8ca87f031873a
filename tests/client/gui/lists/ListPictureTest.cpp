/*
 * Renders three scrolled lists, a column, a grid and an arc, into a real picture and checks single
 * pixels of it. SetUp opens the drawing before the interface is initialized and points the canvas
 * at the interface's 3D camera. Show builds each list with numbered items in two colours chosen by
 * index, and At reads a pixel from the kept picture. The picture has to be taken with KeepPicture
 * before At is called.
 */
#include "client/gui/lists/XAnnulusListView.h"
#include "client/gui/lists/XListView.h"
#include "client/gui/screen/XGUIManager.h"
#include "engine/objects/Layers.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectMask.h"
#include "engine/ui/Text.h"
#include "tests/client/gui/ListFixture.h"
#include "tests/support/RealDrawing.h"

using namespace XGUI;

/// Draws for real.
class ListPictureTest : public ListTest
{
protected:
    void SetUp() override
    {
        ListTest::SetUp();
        ASSERT_TRUE(OpenDrawing(1280, 720));
        XGUIManager::Instance()->Initialize();
        Steps(2);
        camera = XGUIManager::Instance()->camera3d;
        camera->clearMode = CameraClear::Color;
        camera->backgroundColor = {0.1f, 0.1f, 0.12f, 1};
        canvas->setRenderMode(RenderMode::ScreenCamera);
        canvas->setWorldCamera(camera);
        canvas->sceneObject()->setLayer(Layers::Find("UI"));
    }
    void TearDown() override
    {
        // The fixture's objects go first, while the drawing is still open.
        ListTest::TearDown();
        Drawing::layer.close();
    }

    /// A list behind a mask whose items show their numbers.
    template <class List>
    List& Show(float x, Vector2 view, const std::string& fields)
    {
        List& list = Make<List>(view, fields + R"(, "m_WaitCreateCount": 60)");
        RectTransform::Of(list.transform())->setAnchoredPosition({x, 0});
        list.template AddComponent<RectMask>();
        // Label and image sit on the template, so each item made from it carries its own.
        auto& label = Add<Text>("label", {100, 100}, {0, 0}, list.itemTemplate()->transform());
        label.setFont(Font::Packaged());
        label.setFontSize(40);
        label.setAlignment(Anchor::MiddleCenter);
        list.itemTemplate()->template AddComponent<Image>();
        // The listener is added before the count is set, so the first items are coloured too: even
        // indices reddish, odd ones bluish.
        list.onUpdateRenderer()->AddListener(
            [](VirtualList::ListItemRenderer* item)
            {
                item->gameObject()->GetComponentInChildren<Text>()->setText(std::to_string(item->index()));
                item->gameObject()->GetComponent<Image>()->setColor(
                    item->index() % 2 ? Color{0.2f, 0.4f, 0.7f, 1} : Color{0.6f, 0.3f, 0.2f, 1});
            });
        list.setDataCount(200);
        return list;
    }
    /// At a place of the screen, from its middle.
    Color At(Vector2 place) const
    {
        // {0, 0} is pixel 640, 360 of the 1280 by 720 picture, and {-545, 290} is pixel 95, 650.
        return picture->GetPixel(static_cast<int>(640 + place.x), static_cast<int>(360 + place.y));
    }

    Ref<Camera> camera;
    Ref<Texture> picture;
};

TEST_F(ListPictureTest, ScrolledListsAreFullOfItems)
{
    auto& column = Show<XListView>(-500, {100, 600}, R"("m_ListLayout": 1)");
    auto& grid = Show<XListView>(-150, {430, 600}, R"("m_ListLayout": 2, "m_GridConstraintCount": 4)");
    auto& arc = Show<XAnnulusListView>(350, {300, 600}, R"("radianRate": 0.4)");
    // The curve's middle lies half a view below the view's own place.
    RectTransform* view = RectTransform::Of(arc.transform());
    // With its upper edge at 300 the view still spans 300 to -300, so the curve's middle falls at
    // height 0.
    view->setPivot({0.5f, 1});
    view->setAnchoredPosition({350, 300});
    Steps(3);
    for (VirtualList* list : {static_cast<VirtualList*>(&column), static_cast<VirtualList*>(&grid),
                              static_cast<VirtualList*>(&arc)})
        ScrollTo(*list, {0, 1240});
    Steps(2);
    picture = KeepPicture("lists");

    auto isBlue = [](Color color) { return color.b > 0.6f && color.r < 0.3f; };
    auto isRed = [](Color color) { return color.r > 0.5f && color.b < 0.3f; };
    // The eleventh item was to begin 30 above the view's upper edge, which lies at 300.
    EXPECT_TRUE(isBlue(At({-545, 290})));
    EXPECT_FALSE(isBlue(At({-545, 310}))) << "cut by the mask";
    // Rows are 110 apart, so row 12 begins at 1320, 80 below the upper edge, and covers 220 down
    // to 120.
    EXPECT_TRUE(isRed(At({-545, 210})));
    EXPECT_TRUE(isRed(At({-360, 210}))) << "the grid's first column";
    EXPECT_TRUE(isBlue(At({-250, 210}))) << "its second one";
    // Item 14 begins at 1540, 300 below the edge and so on the curve's middle, where items stand
    // furthest right. Item 16 begins 520 below and is drawn back to the left of 490.
    EXPECT_TRUE(isRed(At({490, -20}))) << "the arc's middle";
    EXPECT_FALSE(isRed(At({490, -280}))) << "its end";
}
