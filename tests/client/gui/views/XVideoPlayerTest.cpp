/*
 * Checks a player that starts a video as soon as it is given a file name, taken from the package,
 * from saved data or from a bundle. Its ready, finish and error events are appended to one string,
 * so a test sees their number and order at a glance. The picture goes either to the backdrop of
 * the camera or to a RawImage, depending on the size mode. A bundled video is first loaded, then
 * written to a temporary file, and later played from there without another load.
 */
#include "client/gui/views/XVideoPlayer.h"

#include "client/assets/AssetCache.h"
#include "client/assets/AssetManager.h"
#include "client/core/AssetDefine.h"
#include "client/core/XCamera.h"
#include "engine/device/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RawImage.h"
#include "tests/client/ClientFixture.h"
#include "tests/client/ContentOptions.h"
#include "tests/support/Bundles.h"
#include "tests/support/RealDrawing.h"
#include "tools/studio/Encoder.h"

using namespace AssetManagement;
using testing::HasSubstr;

namespace
{
/// Half a second: red above, blue below.
std::string Video(int width = 64, int height = 48)
{
    Film film{.width = width, .height = height, .pictures = Film::c_rate / 2};
    film.paint = [](int, std::span<Color32> pixels)
    {
        // The pixels begin with the bottom row, so the first half of them is the lower half of the
        // picture.
        std::ranges::fill(pixels.first(pixels.size() / 2), Color32{0, 0, 255});
        std::ranges::fill(pixels.subspan(pixels.size() / 2), Color32{255, 0, 0});
    };
    return Encoder::Video(film);
}

class XVideoPlayerTest : public ClientTest
{
protected:
    void SetUp() override
    {
        ClientTest::SetUp();
        SceneObject* object = SceneObject::Make("gui camera");
        // The player is never handed this camera, yet the tests expect its backdrop to change; the
        // tag has to be there before the player looks for it.
        object->tag = "GUICamera";
        camera = object->AddComponent<Camera>();
        SceneObject* parent = SceneObject::Make("parent");
        // The player is made below an object on layer 5 and is expected to be on that layer too.
        parent->setLayer(5);
        video = SceneObject::Make("video", parent->transform())->AddComponent<XVideoPlayer>();
        video->onReady.Add([this] { events += "ready "; });
        video->onFinish.Add([this] { events += "finish "; });
        video->onError.Add([this] { events += "error "; });
    }

    void TearDown() override
    {
        // The fixture ends before the drawing layer is closed, and the layer is closed only if a
        // test has opened it.
        ClientTest::TearDown();
        if (isDrawing)
            Drawing::layer.close();
    }

    /// From a bundle from now on. It lists a video that it does not hold, too.
    void OpenContent()
    {
        // The listed names end in ".bytes" while the tests ask for ".mp4": the player changes the
        // ending before it looks in a bundle, as the log for "none.bytes" shows.
        Ref<ContentOptions> options = New<ContentOptions>(std::set<std::string>{"intro.bytes", "lost.bytes"});
        AssetManager::Instance()->Initialize(options);
        WriteFile(options->GetBuildinAssetPath(ContentOptions::c_bundle),
                  BundleBytes({{"intro.bytes", Video()}}, ContentOptions::c_bundle));
        video->pathType = XVideoPlayer::PathType::AssetBundle;
    }

    Camera* camera = nullptr;
    XVideoPlayer* video = nullptr;
    std::string events;
    bool isDrawing = false;
};

TEST_F(XVideoPlayerTest, PlaysAFileOfThePackageBehindTheInterface)
{
    EXPECT_EQ(video->sceneObject()->layer(), 5);
    EXPECT_FALSE(video->videoPlayer()->enabled()) << "without a name";
    WritePackage("a.mp4", Video());
    WritePackage("b.mp4", Video());
    // The same name exists twice, 64 wide in the package and 32 wide among the saved data, so the
    // width tells which file was opened.
    WriteFile(folder / "data/b.mp4", Video(32, 32));
    video->setFileName("a.mp4");
    Steps(3);
    EXPECT_EQ(events, "ready ");
    EXPECT_EQ(camera->backdrop, video->videoPlayer()->picture());
    EXPECT_TRUE(camera->backdrop);
    video->setFileName("a.mp4");
    Steps(40);
    EXPECT_EQ(events, "ready finish ") << "the same name starts nothing";

    video->isLoop = true;
    // Added after the listener that notes "ready", this one throws. The error is logged, and the
    // video goes on playing.
    video->onReady.Add([] { throw std::runtime_error("no time"); });
    video->setFileName("b.mp4");
    Steps(3);
    TakeLog("no time");
    EXPECT_EQ(video->videoPlayer()->width(), 32) << "the saved one comes first";
    Steps(60);
    // The looping video reports a finish at the end of each round: two of them in these steps
    // after its one "ready".
    EXPECT_EQ(events, "ready finish ready finish finish ");
    video->PlayerPause();
    double time = video->videoPlayer()->time();
    Steps(5);
    EXPECT_EQ(video->videoPlayer()->time(), time);

    // An empty name switches the player off and takes its picture from the camera.
    video->setFileName("");
    EXPECT_FALSE(video->videoPlayer()->enabled());
    EXPECT_FALSE(camera->backdrop);
    // This source is not supported: naming a file only writes to the log, and the player stays
    // off.
    video->pathType = XVideoPlayer::PathType::PersistentDataFolder;
    video->setFileName("b.mp4");
    TakeLog("XVideoPlayer.RefreshSource: 暂未实现扩展目录加载");
    EXPECT_FALSE(video->videoPlayer()->enabled());
}

TEST_F(XVideoPlayerTest, WhatCannotBePlayedIsAnError)
{
    WriteFile(folder / "secret.mp4", Video());
    video->setFileName("missing.mp4");
    Steps(3);
    TakeLog("XVideoPlayer::videoplayer. err = ");
    // This name leads out of the data folder to a video that does exist, and it still ends as an
    // error, just like the missing file.
    video->setFileName("../secret.mp4");
    Steps(3);
    TakeLog("../secret.mp4");
    EXPECT_EQ(events, "error error ");
}

TEST_F(XVideoPlayerTest, AVideoOfABundleIsWrittenOutOnce)
{
    OpenContent();
    video->setFileName("none.mp4");
    TakeLog("asset is null none.bytes");
    TakeLog("none.bytes");
    video->setFileName("lost.mp4");
    const std::string reason = "XAssetBundle Contains false name=lost.bytes";
    // A load that fails raises no event, so the test has to watch the log. The one "error " comes
    // from "none.mp4", which was not listed at all.
    WaitUntil([&] { return std::ranges::count(log(), reason) > 0; });
    TakeLog(reason);
    EXPECT_EQ(events, "error ") << "a failed load only writes to the log";

    const std::string file = AssetDefine::TempVideoPath() + "0c5e.mp4";
    // The second name overtakes the first while that is loading, and a single "ready " is heard.
    video->setFileName("lost.mp4");
    video->setFileName("intro.mp4");
    WaitUntil([&] { return events == "error ready "; });
    // Video() encodes the film anew, so this comparison needs an encoder that gives the same bytes
    // each time. Once the file is written, the asset itself is let go.
    EXPECT_EQ(*Files::ReadBytes(file), Video());
    EXPECT_FALSE(AssetCache::ContainsRawObject("intro.bytes"));

    // Switching off and on starts the video again from the written file, hence "ready " with no
    // loader at work.
    video->setEnabled(false);
    events.clear();
    video->setEnabled(true);
    EXPECT_TRUE(AssetManager::Instance()->assetLoader().empty()) << "nothing is loaded again";
    Steps(3);
    EXPECT_EQ(events, "ready ");
}

TEST_F(XVideoPlayerTest, LooksRightBehindACameraAndInAWindow)
{
    // The flag is set only after the drawing has opened, because TearDown closes the layer by it.
    ASSERT_TRUE(OpenDrawing(320, 180));
    isDrawing = true;
    WritePackage("a.mp4", Video());
    SceneObject* screen = SceneObject::Make("screen");
    screen->AddComponent<Canvas>();
    auto* window = SceneObject::Make("window", screen->transform())->AddComponent<RawImage>();
    // Centred on 320 by 180, the window covers x 80 to 240 and y 45 to 135. The points at x 10 lie
    // outside it, while (160, 120) and (160, 60) lie in its upper and lower half.
    window->rectTransform()->setSizeDelta({160, 90});
    window->sceneObject()->SetActive(false);
    video->setRawImage(window);
    video->setFileName("a.mp4");

    // Colours need not match exactly after encoding: the three differences may add up to just
    // under 0.15, so (0.95, 0.04, 0.04) still counts as red with 0.13.
    auto isNear = [](Color a, Color b)
    { return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) < 0.15f; };
    const Color red{1, 0, 0}, blue{0, 0, 1}, behind = camera->backgroundColor;
    const std::tuple<const char*, XVideoPlayer::SizeMode, Color, Color> looks[] = {
        {"behind", XVideoPlayer::SizeMode::FullScreen, red, blue},
        {"window", XVideoPlayer::SizeMode::WindowSize, behind, behind},
        {"behind again", XVideoPlayer::SizeMode::FullScreen, red, blue}};
    // Clearing to a colour makes the corners show the camera's background when the video is in the
    // window.
    camera->clearMode = CameraClear::Color;
    for (const auto& [name, mode, above, below] : looks)
    {
        video->SetSizeMode(mode);
        Steps(4);
        Ref<Texture> picture = KeepPicture("video " + std::string(name));
        EXPECT_TRUE(isNear(picture->GetPixel(10, 170), above)) << name;
        EXPECT_TRUE(isNear(picture->GetPixel(10, 10), below)) << name;
        EXPECT_TRUE(isNear(picture->GetPixel(160, 120), red)) << name;
        EXPECT_TRUE(isNear(picture->GetPixel(160, 60), blue)) << name;
        // Hidden again after each look, the window is seen only if the size mode itself shows it.
        window->sceneObject()->SetActive(false);
    }
}

TEST_F(XVideoPlayerTest, AHiddenPageIsSetUpBeforeItIsShown)
{
    WritePackage("a.mp4", Video());
    SceneObject* page = SceneObject::Make("page");
    // The page is inactive while the player is added and set up, so the image, name and mode must
    // be kept until the page is shown. Two steps later the video plays into the window's texture.
    page->SetActive(false);
    auto* window = SceneObject::Make("window", page->transform())->AddComponent<RawImage>();
    auto* player = window->AddComponent<XVideoPlayer>();
    player->setRawImage(window);
    player->setFileName("a.mp4");
    player->SetSizeMode(XVideoPlayer::SizeMode::WindowSize);
    page->SetActive(true);
    Steps(2);
    EXPECT_TRUE(window->texture());
    EXPECT_EQ(player->videoPlayer()->targetTexture, window->texture());
    EXPECT_TRUE(player->videoPlayer()->playing());
}

TEST_F(XVideoPlayerTest, AWindowFadesWhenItsVideoChanges)
{
    OpenContent();
    auto* window = SceneObject::Make("window")->AddComponent<RawImage>();
    video->setRawImage(window);
    video->setIsFade(true);
    video->floatBackColorChangeSpeed = 0.2f;
    video->setFileName("intro.mp4");
    Steps(2);
    // The window is transparent while the video loads, and has faded to full white within twenty
    // steps of "ready ".
    EXPECT_EQ(window->color().a, 0);
    WaitUntil([&] { return events == "ready "; });
    Steps(20);
    EXPECT_EQ(window->color(), c_white);

    // Also when its file is there already.
    video->setFileName("");
    // The file was written by the first round, so there is no load to wait for, but the fade must
    // still begin at 0 at once. Five steps later it is on its way, neither 0 nor 1.
    video->setFileName("intro.mp4");
    EXPECT_EQ(window->color().a, 0);
    Steps(5);
    EXPECT_GT(window->color().a, 0);
    EXPECT_LT(window->color().a, 1);
}
} // namespace
