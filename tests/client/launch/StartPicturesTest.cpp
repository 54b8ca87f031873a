#include "client/core/XConfig.h"
#include "client/launch/LauncherJugglery.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/ui/Image.h"
#include "tests/client/launch/ViewFixture.h"

namespace
{
/// The slideshow before the loading screen.
class StartPicturesTest : public ViewTest
{
protected:
    void SetUp() override
    {
        ViewTest::SetUp();
        XConfig::s_DefaultConfig = New<XConfig>();
        for (const char* name : {"start_1.jpg", "start_2.jpg"})
            WritePackage(name, Packed(name));
        LauncherJugglery::ContinueFun = [this] { isOver = true; };
    }
    void Show(std::vector<std::string> names)
    {
        XConfig::s_DefaultConfig->m_startScreenImgs = std::move(names);
        LauncherJugglery::Open();
    }

    bool isOver = false;
};

TEST_F(StartPicturesTest, EachReadablePictureLastsTwoSeconds)
{
    Show({"start_1.jpg", "missing.jpg", "start_2.jpg"});
    auto* top = Scenes::FindObject("ScreenImage/Image2")->GetComponent<Image>();
    auto* shown = Scenes::FindObject("ScreenImage/Image1")->GetComponent<Image>();
    Steps(10, 0.1);
    EXPECT_EQ(shown->rectTransform()->size(), Vector2(1280, 720));
    EXPECT_EQ(shown->color().a + top->color().a, 1);
    Sprite* first = shown->sprite();
    Steps(16, 0.1); // into the second one
    EXPECT_NE(shown->sprite(), first);
    EXPECT_EQ(top->sprite(), first);
    EXPECT_EQ(top->color().a, 0);
    EXPECT_EQ(shown->color().a, 1);
    Steps(10, 0.1);
    EXPECT_FALSE(isOver);
    Steps(8, 0.1);
    EXPECT_TRUE(isOver);
}

TEST_F(StartPicturesTest, WithoutPicturesTheStartGoesOnAtOnce)
{
    Show({});
    EXPECT_TRUE(isOver);
    isOver = false;
    LauncherJugglery::ContinueFun = [this] { isOver = true; };
    Show({"missing.jpg"});
    EXPECT_TRUE(isOver);
}

TEST_F(StartPicturesTest, EndedEarlyItCallsNobodyAndLeavesNothing)
{
    const std::size_t cameras = Camera::all().size();
    Show({"start_1.jpg"});
    Steps(3, 0.1);
    EXPECT_EQ(Camera::all().size(), cameras + 1);
    LauncherJugglery::Destroy();
    Steps(40, 0.1);
    EXPECT_FALSE(isOver);
    EXPECT_EQ(Camera::all().size(), cameras);
    EXPECT_FALSE(Scenes::FindObject("ScreenImage"));
}
} // namespace
