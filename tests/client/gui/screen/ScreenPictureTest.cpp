/*
 * Draws a page with a dotted button and two tips for real and checks pixels of the result. Each
 * run opens a drawing of the size in its Look, builds the page in a layer of the root and shifts
 * it by the notch offsets. Draw runs some frames and keeps the picture, which At then reads in
 * interface units. A second picture is taken once the dot has been cleared.
 */
#include "client/core/UIAdpat.h"
#include "client/gui/controls/XHotSpot.h"
#include "client/gui/images/XImage.h"
#include "client/gui/messages/SystemTipGUI.h"
#include "client/gui/screen/XGUIManager.h"
#include "client/gui/screen/XUISafeAreaAdapter.h"
#include "client/gui/texts/XTextMesh.h"
#include "client/platform/GameSdkProxy.h"
#include "engine/device/Screen.h"
#include "engine/io/Files.h"
#include "engine/rendering/camera/Camera.h"
#include "tests/support/Bundles.h"
#include "tests/support/Fixture.h"
#include "tests/support/RealDrawing.h"

using namespace XGUI;

namespace
{
struct Look
{
    int width, height, notch; ///< in pixels
};

/// A page as a screen's template brings it: a panel over the whole screen, with a button that has a dot.
constexpr const char* c_page = R"({
    "layer": "UI",
    "rect": {"anchorMin": [0, 0], "anchorMax": [1, 1], "sizeDelta": [0, 0]},
    "components": [{"type": "Image", "fields": {"color": [0.15, 0.2, 0.35, 1]}}],
    "children": [{
        "name": "Mail", "layer": "UI",
        "rect": {"anchorMin": [0, 1], "anchorMax": [0, 1], "pivot": [0, 1], "anchoredPosition": [20, -20],
                 "sizeDelta": [160, 60]},
        "components": [{"type": "Image", "fields": {"color": [0.4, 0.5, 0.8, 1]}},
                       {"type": "XGUI::XHotSpot", "fields": {"m_HotName": "mail",
                            "m_TargetImage": {"ref": "Mail/Dot"}, "m_TargetText": {"ref": "Mail/Dot/Count"}}}],
        "children": [{
            "name": "Dot", "layer": "UI",
            "rect": {"anchorMin": [1, 1], "anchorMax": [1, 1], "sizeDelta": [30, 30]},
            "components": [{"type": "XGUI::XImage", "fields": {"color": [1, 0.1, 0.1, 1]}}],
            "children": [{
                "name": "Count", "layer": "UI", "rect": {"sizeDelta": [30, 30]},
                "components": [{"type": "XGUI::XTextMesh",
                                "fields": {"fontSize": 22, "alignment": "MiddleCenter"}}]
            }]
        }]
    }]
})";

// A white disc with a soft rim: alpha is 16 minus the distance from the middle at 15.5, held
// between 0 and 1. Pixel (31, 15) lies 15.51 away and gets 0.49; the corner (0, 0) lies 21.9 away
// and gets 0.
Ref<Sprite> MakeDisc()
{
    auto texture = New<Texture>(32, 32);
    for (int y = 0; y < 32; ++y)
        for (int x = 0; x < 32; ++x)
            texture->SetPixel(x, y, {1, 1, 1, Clamp01(16 - glm::distance(Vector2(x, y), Vector2(15.5f)))});
    texture->Apply();
    return New<Sprite>(texture);
}

/// Draws for real.
class ScreenPictureTest : public FrameTest, public testing::WithParamInterface<Look>
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        ASSERT_TRUE(OpenDrawing(GetParam().width, GetParam().height));
    }
    void TearDown() override
    {
        // The base class goes first, so that what it takes down still finds the drawing open.
        FrameTest::TearDown();
        Drawing::layer.close();
    }

    /// In units of the interface, from the upper left corner.
    Color At(float x, float y) const
    {
        // Holds while the interface is 720 units high, that is, for sizes of 16:9 or wider. A
        // narrower one would match its width instead.
        float factor = static_cast<float>(GetParam().height) / 720;
        // Pictures count rows from the bottom, so y is turned round: at a height of 1080 the
        // factor is 1.5, and (20, 50) reads pixel (30, 1004).
        return picture->GetPixel(static_cast<int>(x * factor),
                                 picture->height() - 1 - static_cast<int>(y * factor));
    }
    void Draw(const std::string& name)
    {
        Steps(20);
        picture = KeepPicture(name + std::to_string(GetParam().width));
    }

    Ref<Texture> picture;
};

TEST_P(ScreenPictureTest, ShowsAPageWithADotAndATip)
{
    const auto [width, height, notch] = GetParam();
    XGUIManager& root = *XGUIManager::Instance();
    root.Initialize();
    SceneObject::Make("launcher")->AddComponent<XUISafeAreaAdapter>();
    Steps(2);
    GameSdkProxy::instance()->onAdapterEvent(std::to_string(notch) + "|0|" + std::to_string(width) + "|" +
                                             std::to_string(height));
    Canvas* layer = root.LuaInitLayer(0, "page", 1, 1);
    Ref<SceneObject> pageTemplate = TemplateFromJson(c_page);
    // Set on the template, so that the copy made below brings the disc along.
    pageTemplate->GetComponentInChildren<XHotSpot>(true)->targetImage()->setSprite(MakeDisc());
    SceneObject* page = Instantiate(pageTemplate, layer->transform());
    LuaState::Set("page", Ref<Object>(page->transform()));
    // What the scripts do with each of their panels.
    Lua("page.offsetMin = native.UIAdpat.offsetMin page.offsetMax = native.UIAdpat.offsetMax");
    // The button is bound to mail, so a spot below that name lights its dot as well, and clearing
    // mail later puts the dot out again.
    XHotSpot::SetHotSpotActive("mail/new", true);
    SystemTipGUI::ShowTip("背包已满 The bag is full", true);
    SystemTipGUI::ShowTip("A second tip", true);
    Draw("page");

    auto isNear = [](Color a, Color b)
    { return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) < 0.08f; };
    const Color panel{0.15f, 0.2f, 0.35f}, button{0.4f, 0.5f, 0.8f}, red{1, 0.1f, 0.1f};
    const float left = UIAdpat::offsetMin.x;
    EXPECT_EQ(left > 0, notch > 0);
    EXPECT_TRUE(!notch || isNear(At(left - 2, 300), c_black)) << "beside the notch";
    EXPECT_TRUE(isNear(At(left + 2, 300), panel));
    EXPECT_TRUE(isNear(At(left + 40, 50), button));
    // The dot is 30 wide and centred on the corner at (left + 180, 20). Eight units right and up
    // is 11.3 from its centre: inside the disc, outside the button and clear of a number in the
    // middle.
    EXPECT_TRUE(isNear(At(left + 180 + 8, 20 - 8), red)) << "the dot on the button's corner";

    // Tips stand above the middle of the screen, whatever lies there.
    int bright = 0;
    // Rows count upwards, so this strip is the quarter above the middle. Panel and button have too
    // little red to pass 0.9, and the red dot stands higher than the strip, so it cannot add to
    // the count.
    for (int x = 0; x < width; ++x)
        for (int y = height / 2; y < height * 3 / 4; ++y)
            bright += picture->GetPixel(x, y).r > 0.9f;
    EXPECT_GT(bright, 200);

    XHotSpot::ClearHotSpotActive("mail");
    Draw("read");
    EXPECT_TRUE(isNear(At(left + 180 + 8, 20 - 8), panel));
}

INSTANTIATE_TEST_SUITE_P(Sizes, ScreenPictureTest,
                         testing::Values(Look{1280, 720, 0}, Look{2400, 1080, 100}));
} // namespace
