/*
 * Renders the start-up views and the login screen at two screen sizes and judges them by the
 * colour of single points. A test opens a view, lets Draw step some frames and take the picture,
 * and then reads points with At, which uses canvas units so that the same numbers fit both sizes.
 * A picture does not follow later changes, so each new state needs another Draw. The login test
 * also sends mouse input and asks the scripts how many clicks arrived.
 */
#include "client/assets/AssetManager.h"
#include "client/core/LaunchMode.h"
#include "client/core/UIAdpat.h"
#include "client/core/UpdateConst.h"
#include "client/gui/images/XImage.h"
#include "client/gui/screen/XGUIManager.h"
#include "client/gui/screen/XUISafeAreaAdapter.h"
#include "client/launch/DefaultAlertGUI.h"
#include "client/launch/DefaultLoaderGUI.h"
#include "client/platform/GameSdkProxy.h"
#include "client/scripts/LuaEnvironment.h"
#include "engine/assets/Resources.h"
#include "engine/device/Screen.h"
#include "engine/io/Text.h"
#include "engine/media/VideoPlayer.h"
#include "engine/ui/Dropdown.h"
#include "tests/client/ContentOptions.h"
#include "tests/client/launch/ViewFixture.h"
#include "tests/support/RealDrawing.h"

namespace
{
/// Draws the start-up views for real.
class ViewPictureTest : public ViewTest, public testing::WithParamInterface<Vector2>
{
protected:
    void SetUp() override
    {
        ViewTest::SetUp();
        ASSERT_TRUE(OpenDrawing(int(GetParam().x), int(GetParam().y)));
    }
    // The views are torn down first, while the drawing layer they were drawn with is still open.
    void TearDown() override
    {
        ViewTest::TearDown();
        Drawing::layer.close();
    }
    Ref<Texture> Draw(const std::string& name)
    {
        // Some frames pass before the picture is taken. The width in the name keeps the sizes
        // apart, as in loading1280 and loading2400.
        Steps(3);
        return KeepPicture(name + std::to_string(int(GetParam().x)));
    }
    /// In canvas units from the middle of the lower edge.
    static Color At(const Texture& picture, float x, float y)
    {
        // The canvas is 720 units high at either size. At 2400 by 1080 a unit is 1.5 pixels, so
        // the point (-100, 76) is read at pixel (1050, 114); at 1280 by 720 it is pixel (540, 76).
        const float unit = float(picture.height()) / 720;
        return picture.GetPixel(int(float(picture.width()) / 2 + x * unit), int(y * unit));
    }
};

TEST_P(ViewPictureTest, TheyLookRight)
{
    DefaultLoaderGUI::Open();
    DefaultLoaderGUI::SetContenText("正在更新文件12.50 MB/80.00 MB  文件数3/20  1.20 MB/s");
    DefaultLoaderGUI::SetVerText("资源:1.0.120 程序:1.0.7");
    DefaultLoaderGUI::SetDescText("适度游戏益脑");
    DefaultLoaderGUI::SetProgress(0.6f, 0);
    Ref<Texture> loading = Draw("loading");
    // At a progress of 0.6 the first point lies in the filled part and the second beyond its end.
    const Color full = At(*loading, -100, 76), empty = At(*loading, 300, 76);
    EXPECT_GT(full.r, 0.8f) << "the filled part of the bar";
    EXPECT_LT(empty.r, 0.3f) << "the rest";

    DefaultAlertGUI::Open("", Format(UpdateConst::GetLanguage(11306), "RemoteVerDownloaderError"));
    Ref<Texture> alert = Draw("alert");
    EXPECT_GT(At(*alert, 50, 238).r, 0.8f) << "the golden button";
    // The same point was read before the alert opened, so the limit is relative to its former
    // brightness.
    EXPECT_LT(At(*alert, -100, 76).r, full.r * 0.6f) << "what lies behind is dimmed";
}

TEST_P(ViewPictureTest, DevelopersSeeTheVersions)
{
    const Ref<Bundle> builtin = *Bundle::OpenBytes(Packed(Resources::c_fileName));
    auto* view = Instantiate(builtin->Load<SceneObject>("WindowsLauncher"));
    auto* versions = view->GetComponentInChildren<Dropdown>();
    versions->setOptions({{.text = "assetbundles_1.2.3"}, {.text = "assetbundles_1.3.0"}});
    Ref<Texture> closed = Draw("versions");
    EXPECT_GT(At(*closed, -230, 320).r, 0.6f) << "the golden button";
    versions->Show();
    Ref<Texture> open = Draw("versions_open");
    // This is the point that showed the button before, now covered by the opened list.
    EXPECT_LT(At(*open, -230, 320).r, 0.3f) << "the list lies over it";
}

/// The demo's login screen, opened by its own script out of the packed content.
TEST_P(ViewPictureTest, TheLoginScreenKeepsClearOfANotchAndAnswersThePlayer)
{
    using AssetManagement::AssetDefine;
    WritePackage("loadingCg.mp4", Packed("loadingCg.mp4"));
    WriteFile(AssetDefine::BuildinAssetPath() + LuaLoader::s_LuaAssetBundleName,
              Packed(LuaLoader::s_LuaAssetBundleName));
    Ref<ContentOptions> options = New<ContentOptions>(
        std::set<std::string>{"GUI_Login_View.prefab", "GUI_Notices_View.prefab", "login_hills.png"});
    WriteFile(options->GetBuildinAssetPath(ContentOptions::c_bundle), Packed("03/gui.asset"));
    AssetManagement::AssetManager::Instance()->Initialize(options);
    LaunchMode::assetBundleMode = true;
    auto* scripts = SceneObject::Make("scripts")->AddComponent<LuaEnvironment>();
    XGUIManager::Instance()->Initialize();
    SceneObject::Make("launcher")->AddComponent<XUISafeAreaAdapter>();
    // The login script can run only when the script loader has finished and the GUI has its root,
    // and both take some frames.
    StepUntil([&] { return scripts->Loader()->initPrgoress == 1 && XGUIManager::Instance()->root3d; });

    const bool hasNotch = GetParam().x > 1280;
    GameSdkProxy::instance()->onAdapterEvent(hasNotch ? "100|0|2400|1080" : "0|0|1280|720");
    Lua(R"(require("game.config.zh_cn")
           require("game.login").open(print)
           native.SystemTipGUI.ShowTip(get_lan(9), true))");
    // The sprite and the first video picture arrive later than the objects that show them. Drawing
    // earlier could catch either of them empty.
    WaitUntil(
        []
        {
            const SceneObject* hills = Scenes::FindObject("Hills");
            const auto* video = Scenes::FindComponent<VideoPlayer>();
            return hills && hills->GetComponent<XGUI::XImage>()->sprite() && video && video->picture();
        });
    Steps(15); // the tip rises
    Ref<Texture> picture = Draw("login");

    // Half the screen's width in canvas units: 640 at 1280 by 720 and 800 at 2400 by 1080. The
    // left and right edges thus lie at minus and plus this value.
    const float right = GetParam().x / GetParam().y * 360, inset = UIAdpat::offsetMin.x;
    EXPECT_EQ(inset > 0, hasNotch);
    // Both points are 4 units from an edge, well within the inset, so they show that the
    // background ignores the notch while the controls keep clear of it.
    const Color sky = At(*picture, 4 - right, 700), hill = At(*picture, right - 4, 10);
    EXPECT_GT(sky.r + sky.g + sky.b, 0.4f) << "the video behind, whatever it shows by now";
    EXPECT_TRUE(hill.g > hill.r + 0.08f && std::abs(hill.b - hill.g) < 0.05f) << "hills in the corner too";
    EXPECT_GT(At(*picture, -110, 250).r, 0.8f) << "the golden button";
    auto showsDot = [&]
    {
        // Without an inset on the smaller screen this is x = 588; with a notch the dot moves
        // inwards by the inset.
        const Color dot = At(*picture, right - inset - 52, 678);
        return dot.r > 0.8f && dot.g < 0.4f;
    };
    EXPECT_TRUE(showsDot()) << "as far from the edge as the notch reaches";
    // Along the stem of the title's last letter.
    EXPECT_GT(At(*picture, 133, 598).b, At(*picture, 133, 516).b + 0.25f) << "from cream to gold";
    const Color outline = At(*picture, 137, 560);
    EXPECT_TRUE(outline.r < 0.2f && outline.g > outline.r + 0.08f) << "dark green around it";
    int white = 0;
    // Of the 2800 points looked at just over 100 need to be white, so the exact shape of the
    // letters does not matter.
    for (float x = -70; x < 70; ++x)
        for (float y = 460; y < 480; ++y)
            white += At(*picture, x, y).b > 0.9f;
    EXPECT_GT(white, 100) << "the tip";

    auto hold = [&](float x, float y, bool down)
    {
        // Here x counts from the middle, as in At, but the mouse wants pixels from the left edge.
        // On the larger screen (0, 230) becomes (1200, 345).
        Input::PostMousePosition(Vector2(right + x, y) * (GetParam().y / 720));
        Input::PostMouseButton(0, down);
        Steps(6);
    };
    auto click = [&](float x, float y)
    {
        hold(x, y, true);
        hold(x, y, false);
        return Lua("return clicks");
    };
    Lua("clicks = 0 require('game.login').button().onClick:AddListener(function() clicks = clicks + 1 end)");
    EXPECT_GT(At(*picture, -144, 230).r, 0.8f) << "the button's edge";
    hold(0, 230, true);
    // The point at -144 is on the button while it has its full size and outside it once it
    // shrinks.
    EXPECT_LT(At(*Draw("login_held"), -144, 230).r, 0.6f) << "it shrinks while it is held";
    hold(0, 230, false);
    // Letting go of the held button was the first click. This one follows at once and is not
    // counted, so the number stays at 1 until a longer step has passed.
    EXPECT_EQ(click(0, 230), "1") << "the second click comes too soon";
    Step(1);
    EXPECT_EQ(click(0, 230), "2");

    click(right - inset - 80, 650);
    // The lambda showsDot refers to this variable, so the new picture must be stored in it before
    // the dot is looked for again.
    picture = Draw("login_read");
    EXPECT_FALSE(showsDot()) << "the notice has been read";
    EXPECT_GT(At(*picture, -144, 230).r, 0.8f) << "the button has its size again";
}

INSTANTIATE_TEST_SUITE_P(Sizes, ViewPictureTest, testing::Values(Vector2(1280, 720), Vector2(2400, 1080)));
} // namespace
