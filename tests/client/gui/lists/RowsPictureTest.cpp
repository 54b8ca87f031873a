/*
 * Builds a tree, a chat, a grid of rewards, a ring of items and rising alerts on one canvas, draws
 * them through a real camera and checks single pixels of the picture. Each Show method sets up one
 * widget in its own part of the screen. The test waits for the rewards to load and settle, shows
 * the alerts last and then keeps the picture. Places count from the middle of a 1280 by 720
 * screen, for building and for reading alike.
 */
#include "client/gui/controls/XButton.h"
#include "client/gui/lists/XGiftView.h"
#include "client/gui/lists/XListTreeView.h"
#include "client/gui/lists/XListView.h"
#include "client/gui/lists/XScrollCircle.h"
#include "client/gui/messages/XAlert.h"
#include "client/gui/messages/XChatComponent.h"
#include "client/gui/screen/XGUIManager.h"
#include "client/gui/texts/XInlineText.h"
#include "client/gui/texts/XTextMesh.h"
#include "client/gui/touch/XScrollRect.h"
#include "engine/io/Text.h"
#include "engine/objects/Layers.h"
#include "engine/ui/ContentSizeFitter.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectMask.h"
#include "tests/client/PackageAssets.h"
#include "tests/engine/ui/UIFixture.h"
#include "tests/support/RealDrawing.h"

using namespace XGUI;

/// Draws for real.
class RowsPictureTest : public UITestOf<PackageAssetsTest>
{
protected:
    void SetUp() override
    {
        UITestOf<PackageAssetsTest>::SetUp();
        // Drawing has to be open before the manager and its camera are set up; without it the rest
        // of SetUp is skipped.
        ASSERT_TRUE(OpenDrawing(1280, 720));
        XGUIManager::Instance()->Initialize();
        Steps(2);
        Camera* camera = XGUIManager::Instance()->camera3d;
        camera->clearMode = CameraClear::Color;
        // Bare screen is dark, with no channel above 0.12, so the checks for 0.4 and more cannot
        // pass on it.
        camera->backgroundColor = {0.1f, 0.1f, 0.12f, 1};
        canvas->setRenderMode(RenderMode::ScreenCamera);
        canvas->setWorldCamera(camera);
        canvas->sceneObject()->setLayer(Layers::Find("UI"));
    }
    void TearDown() override
    {
        // The scene is taken down while the drawing layer is still open, and the layer closes
        // last.
        UITestOf<PackageAssetsTest>::TearDown();
        Drawing::layer.close();
    }

    /// A masked scroll view on a dark ground, in the screen's terms from its middle.
    XScrollRect& AddView(Vector2 size, Vector2 place)
    {
        // The ground lies outside the masked part and has a colour of its own, so a pixel can tell
        // an empty place in a view from the bare screen.
        auto& ground = Add<Image>("view", size, place);
        ground.setColor({0.17f, 0.18f, 0.22f, 1});
        auto& scroll = Add<XScrollRect>("scroll", size, {0, 0}, ground.transform());
        scroll.AddComponent<RectMask>();
        scroll.content = &Add<RectTransform>("content", size, {0, 0}, scroll.transform());
        AnchorUpperLeft(*scroll.content);
        return scroll;
    }
    /// A coloured template with a text.
    SceneObject* AddCell(Vector2 size, Color color, Transform* parent)
    {
        auto& cell = Add<Image>("cell", size, {0, 0}, parent);
        cell.setColor(color);
        Add<XTextMesh>("Text", size - Vector2(16, 4), {0, 0}, cell.transform()).setFontSize(22);
        // Templates stay hidden, so only what the lists make from them can appear in the picture.
        cell.sceneObject()->SetActive(false);
        return cell.sceneObject();
    }
    static void Write(VirtualList::ListItemRenderer* item)
    {
        item->gameObject()->GetComponentInChildren<XTextMesh>()->setText(std::to_string(item->index()));
    }
    Color At(Vector2 place) const
    {
        // Turns a place from the middle into a pixel: (-400, 318) is read at (240, 678).
        return picture->GetPixel(static_cast<int>(640 + place.x), static_cast<int>(360 + place.y));
    }

    void ShowTree();
    void ShowChat();
    XGiftView& ShowGifts();
    void ShowRing();
    void ShowAlerts();

    std::vector<Ref<XChatComponent::XChatNode>> messages;
    Ref<Texture> picture;
};

void RowsPictureTest::ShowTree()
{
    XScrollRect& scroll = AddView({240, 420}, {-500, 130});
    auto* tree = scroll.AddComponent<XListTreeView>();
    tree->m_scrollRect = &scroll;
    tree->m_content = scroll.content;
    // One template for each depth, in order. Green comes from the width, so the first depth has
    // 240 / 500 = 0.48.
    for (float width : {240.0f, 200.0f})
    {
        SceneObject* cell = AddCell({width, 44}, {0.1f, width / 500, 0.5f, 1}, scroll.transform());
        cell->AddComponent<XButton>()->isSelectChangeColor = true;
        tree->templates.push_back(New<ListTreeObj>(cell, Vector2(0, 4)));
    }
    tree->SetData(R"({"list": [{"title": "Weapons", "list": [{"title": "Swords"}, {"title": "Bows"}]},
                               {"title": "Armour"}, {"title": "Potions"}]})");
    Steps(3);
    // The path leads through the first entry, Weapons, to its second one, Bows, so Weapons has to
    // be open.
    tree->SetSeleIndex("0_1");
}

void RowsPictureTest::ShowChat()
{
    XScrollRect& scroll = AddView({420, 280}, {-140, 200});
    auto* chat = scroll.AddComponent<XChatComponent>();
    auto& cell = Add<EmojiText::XInlineText>("cell_tpl0", {400, 30}, {0, 0}, scroll.content);
    AnchorUpperLeft(*cell.rectTransform());
    cell.setFont(Font::Packaged());
    cell.setFontSize(22);
    cell.setVerticalOverflow(Text::VerticalOverflow::Overflow); // else it is never higher than now
    cell.AddComponent<ContentSizeFitter>()->setVerticalFit(ContentSizeFitter::Fit::Preferred);
    cell.sceneObject()->SetActive(false);
    // The listener for texts gets only an id, so nodes are collected here to be found by it. Both
    // listeners must be there before the first message goes in.
    chat->onCreateRenderer()->AddListener([this](XChatComponent::XChatNode* node)
                                          { messages.emplace_back(node); });
    chat->onUpdateRendererLua()->AddListener(
        [this](int id)
        {
            for (const Ref<XChatComponent::XChatNode>& node : messages)
                if (node->instanceID() == id)
                    node->hreftext()->setText(
                        node->index() % 3
                            ? Format("Message {0}", node->index())
                            : Format("A longer one, {0},\nwith &a link#home#7fd0ff& below", node->index()));
        });
    // Twenty messages need far more than the view's 280, so the newest shows only if the chat has
    // scrolled to its end.
    for (int i = 0; i < 20; ++i)
        chat->InsertItem(0, i);
}

XGiftView& RowsPictureTest::ShowGifts()
{
    XScrollRect& scroll = AddView({380, 280}, {320, 200});
    auto* gifts = scroll.AddComponent<XGiftView>();
    gifts->onUpdateRenderer()->AddListener(&Write);
    // Three in a line: 8 rewards make lines of 3, 3 and 2.
    gifts->setTotalRow(3);
    gifts->setDataCount(8);
    return *gifts;
}

void RowsPictureTest::ShowRing()
{
    auto& view = Add<RectTransform>("ring", {700, 300}, {150, -180});
    auto* list = view.AddComponent<XListView>();
    list->setItemTemplate(AddCell({90, 60}, {0.35f, 0.25f, 0.5f, 1}, &view));
    list->waitCreateCount = 10;
    list->onUpdateRenderer()->AddListener(&Write);
    // A custom layout leaves the placing of items to the ring, which is added below.
    list->setLayout(VirtualList::ListLayout::Custom);
    list->setDataCount(7);
    // Gives the list time to make its items before the ring takes hold of them.
    Steps(3);
    auto* ring = view.AddComponent<XScrollCircle>();
    ring->m_ListView = list;
    ring->setHorizontalAxisLength(560);
    ring->setVerticalAxisLength(200);
}

void RowsPictureTest::ShowAlerts()
{
    SceneObject* object = ObjectFromJson(
        R"({"rect": {"anchoredPosition": [-480, -280]}, "components": [{"type": "XGUI::XAlert", "fields": {
                "m_Template": {"ref": "Item"}, "m_itemMask": {"ref": "Mask"}, "m_OffsetPos": [0, 60, 0]}}],
            "children": [{"name": "Mask", "rect": {}},
                {"name": "Item", "active": false, "rect": {"sizeDelta": [260, 40]},
                 "components": [{"type": "Image", "fields": {"color": [0.5, 0.2, 0.2, 1]}}],
                 "children": [{"name": "Text", "rect": {"sizeDelta": [240, 36]},
                               "components": [{"type": "XGUI::XTextMesh", "fields": {"fontSize": 22}}]}]}]})");
    object->transform()->SetParent(canvas->transform(), false);
    // Three at once, so that the later ones have to push the first one up.
    for (const char* text : {"A sword", "Two bows", "Enough"})
        object->GetComponent<XAlert>()->ShowAlert(text, false, 0, false);
}

TEST_F(RowsPictureTest, RowsMessagesAndRewardsShow)
{
    // The rewards are made from this prefab, so it must be on offer before ShowGifts asks for
    // them.
    Offer({{"GUI_Good_Item.prefab",
            R"({"rect": {"sizeDelta": [100, 86]},
                "components": [{"type": "Image", "fields": {"color": [0.6, 0.45, 0.2, 1]}}],
                "children": [{"name": "Text", "rect": {"sizeDelta": [80, 60]},
                              "components": [{"type": "XGUI::XTextMesh", "fields": {"fontSize": 30}}]}]})"}});
    ShowTree();
    ShowChat();
    XGiftView& gifts = ShowGifts();
    ShowRing();
    // The prefab may take a while to load, so first wait for a sign of life, then for the end of
    // the animation.
    WaitUntil([&] { return gifts.Pause() || gifts.transform()->Find("content")->childCount() > 0; });
    StepUntil([&] { return gifts.IsAnimationEnd; });
    // Shown last, so that the alerts are exactly 45 steps old in the picture, however long the
    // rewards took.
    ShowAlerts();
    Steps(45);
    picture = KeepPicture("rows");

    // The tree's view reaches from y = 340 down to -80. The first point is 330 below its top,
    // under all five rows; the second is 22 below, in the middle of the first row.
    const Color ground = At({-540, 10}), row = At({-400, 318});
    EXPECT_GT(row.g, 0.4f);
    // 70 below the top is the middle of the second row: 44 + 4 + 22. The point is 20 inside the
    // view's right edge, where a row of full width would cover it.
    EXPECT_EQ(At({-400, 270}), ground) << "rows of the second depth are narrower";
    // Two rewards of 100 on either side of x = 320 cover 280 but not 160, where the first of a
    // full line would be.
    EXPECT_GT(At({280, 80}).r, 0.5f) << "the last line of rewards is centred";
    EXPECT_EQ(At({160, 80}), ground);
    // The point is 120 below the ring's middle, at the front of the ellipse.
    EXPECT_GT(At({180, -300}).b, 0.4f) << "the ring's first item is in front";
    // This is 100 above the place of the alerts, and an item is only 40 high, so one that had not
    // risen would miss it.
    EXPECT_GT(At({-390, -180}).r, 0.4f) << "the oldest message has risen";
    int bright = 0;
    // Searches the view's whole width, 14 above its lower edge, for light text; the exact shape of
    // the letters does not matter.
    for (int x = -350; x < 70; ++x)
        bright += At({x, 74}).g > 0.8f;
    EXPECT_GT(bright, 10) << "the chat's last line shows";
}
