#include "client/launch/DefaultAlertGUI.h"
#include "client/launch/DefaultLoaderGUI.h"
#include "client/launch/UpdateConst.h"
#include "engine/assets/Resources.h"
#include "engine/device/Drawing.h"
#include "engine/device/Screen.h"
#include "engine/io/Text.h"
#include "engine/rendering/Graphics.h"
#include "engine/rendering/Picture.h"
#include "engine/ui/Dropdown.h"
#include "tests/client/launch/ViewFixture.h"

namespace
{
/// Draws the start-up views for real. With VIRAD_PICTURES the pictures go to that folder.
class ViewPictureTest : public ViewTest, public testing::WithParamInterface<Vector2>
{
protected:
    void SetUp() override
    {
        ViewTest::SetUp();
        Screen::SetActual(int(GetParam().x), int(GetParam().y));
        Result<void> opened = Drawing::layer.open(nullptr);
        ASSERT_TRUE(opened) << opened.error();
    }
    void TearDown() override
    {
        ViewTest::TearDown();
        Drawing::layer.close();
    }
    Ref<Texture> Draw(const std::string& name)
    {
        Steps(3);
        Ref<Texture> picture = Graphics::Capture();
        if (const char* folder = std::getenv("VIRAD_PICTURES"))
        {
            const std::string file = Format("{0}/{1}{2}.png", folder, name, picture->width());
            EXPECT_TRUE(Files::Write(file, Pictures::EncodePng(*picture)));
        }
        return picture;
    }
    /// In canvas units from the middle of the lower edge.
    static Color At(const Texture& picture, float x, float y)
    {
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
    const Color full = At(*loading, -100, 76), empty = At(*loading, 300, 76);
    EXPECT_GT(full.r, 0.8f) << "the filled part of the bar";
    EXPECT_LT(empty.r, 0.3f) << "the rest";

    DefaultAlertGUI::Open("", Format(UpdateConst::GetLanguage(11306), "RemoteVerDownloaderError"));
    Ref<Texture> alert = Draw("alert");
    EXPECT_GT(At(*alert, 50, 238).r, 0.8f) << "the golden button";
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
    EXPECT_LT(At(*open, -230, 320).r, 0.3f) << "the list lies over it";
}

INSTANTIATE_TEST_SUITE_P(Sizes, ViewPictureTest, testing::Values(Vector2(1280, 720), Vector2(2400, 1080)));
} // namespace
