/*
 * Checks a helper that loads a video asset by name into a player and shows it on an image. The
 * tests load through Lua, and four callbacks append their names to the global "heard"; WaitFor
 * steps frames until a given text is in it, and Heard reads and empties it. Loading and playing
 * are separate: onComplete tells that a load has ended, well or badly, and Play starts the clip.
 * The cache is asked again and again to see that a video is held just as long as the helper uses
 * it.
 */
#include "client/gui/views/XVideoHelper.h"

#include "client/assets/AssetCache.h"
#include "client/assets/AssetManager.h"
#include "engine/ui/RawImage.h"
#include "tests/client/ClientFixture.h"
#include "tests/client/ContentOptions.h"
#include "tests/engine/ui/UIFixture.h"
#include "tests/support/Bundles.h"
#include "tools/studio/Encoder.h"

using AssetManagement::AssetCache;
using namespace XGUI;

namespace
{
/// A view with a video, and a bundle with two of them; one more is only listed.
class XVideoHelperTest : public UITestOf<ClientTest>
{
protected:
    void SetUp() override
    {
        UITestOf<ClientTest>::SetUp();
        Ref<ContentOptions> options =
            New<ContentOptions>(std::set<std::string>{"a.mp4", "b.mp4", "lost.mp4"});
        AssetManagement::AssetManager::Instance()->Initialize(options);
        const auto paint = [](int, std::span<Color32> pixels) {
            std::ranges::fill(pixels, Color32{255, 0, 0});
        };
        // "b.mp4" is made 32 wide so that a test can tell by the width which of the two clips
        // arrived.
        WriteFile(options->GetBuildinAssetPath(ContentOptions::c_bundle),
                  BundleBytes({{"a.mp4", Encoder::Video({.pictures = 5, .paint = paint})},
                               {"b.mp4", Encoder::Video({.width = 32, .pictures = 5, .paint = paint})}},
                              ContentOptions::c_bundle));
        SceneObject* object = ObjectFromJson(R"({"rect": {}, "components": [
            {"type": "RawImage"}, {"type": "VideoPlayer"},
            {"type": "XGUI::XVideoHelper", "fields": {"videoPlayer": {"ref": ""}, "rawImage": {"ref": ""}}}]})");
        video = object->GetComponent<XVideoHelper>();
        LuaState::Set("video", Ref<XVideoHelper>(video));
        // Lua makes a new "name" for each round of the loop, so each function keeps its own.
        Lua(R"(heard = ""
            for _, name in ipairs {"videoPrepared", "videoCompleted", "onComplete", "onVideoError"} do
                video[name] = function() heard = heard .. name .. " " end
            end)");
    }
    std::string Heard() { return Lua("local text = heard; heard = ''; return text"); }
    void WaitFor(const std::string& event)
    {
        // The text is searched, not emptied, so waiting for "onComplete onComplete" means two
        // loads since the last Heard.
        WaitUntil([&] { return Lua("return heard").find(event) != std::string::npos; });
    }

    XVideoHelper* video = nullptr;
};
} // namespace

TEST_F(XVideoHelperTest, ShowsAVideoOfTheContent)
{
    // The image and the player share a texture, 1280 wide, before there is a clip.
    EXPECT_EQ(video->rawImage->texture(), video->videoPlayer->targetTexture);
    EXPECT_EQ(video->rawImage->texture()->width(), 1280);
    Lua("video:LoadAsset('a.mp4')");
    WaitFor("onComplete");
    Steps(5);
    EXPECT_FALSE(video->videoPlayer->playing());
    Lua("video:Play()");
    Steps(20);
    EXPECT_EQ(Heard(), "onComplete videoPrepared videoCompleted ");
    // One error of the player gives two log lines but a single callback.
    video->videoPlayer->InjectError("a scratch");
    Step();
    TakeLog("VideoPlayerView::ErrorEventHandler:a scratch");
    TakeLog("VideoPlayerView::ErrorEventHandler - message:a scratch");
    EXPECT_EQ(Heard(), "onVideoError ");
    // Destroying a copy must not take the clip from the original, which still holds it until
    // Release.
    DestroyNow(Instantiate(video->sceneObject()));
    EXPECT_TRUE(AssetCache::ContainsRawObject("a.mp4")) << "the copy held it for itself";

    Lua("video:Release()");
    EXPECT_FALSE(AssetCache::ContainsRawObject("a.mp4"));
    EXPECT_EQ(video->assetName, "");
}

TEST_F(XVideoHelperTest, EachLoadEndsOnceAndTheLastOneCounts)
{
    // Neither name leads to a load, so both calls report their end at once, with no step between.
    // The listed "lost.mp4" is really tried and ends some frames later.
    Lua("video:LoadAsset('') video:LoadAsset('none.mp4')");
    TakeLog("asset is null none.mp4");
    TakeLog("none.mp4");
    EXPECT_EQ(Heard(), "onComplete onComplete ");
    Lua("video:LoadAsset('lost.mp4')");
    WaitFor("onComplete");
    TakeLog("lost.mp4");
    EXPECT_FALSE(video->videoPlayer->clip());

    Heard();
    // The second call overtakes the first. Both report an end, but the clip is that of "b.mp4" and
    // "a.mp4" is no longer in the cache.
    Lua("video:LoadAsset('a.mp4') video:LoadAsset('b.mp4')");
    WaitFor("onComplete onComplete");
    EXPECT_EQ(video->videoPlayer->clip()->width(), 32);
    EXPECT_FALSE(AssetCache::ContainsRawObject("a.mp4"));
    Lua("video:LoadAsset('a.mp4')");
    WaitFor("onComplete onComplete onComplete");
    EXPECT_FALSE(AssetCache::ContainsRawObject("b.mp4")) << "its place has been taken";

    Heard();
    // The clip was "a.mp4" until now, so a width of 32 proves that the load went through on an
    // inactive object.
    Lua("video.sceneObject:SetActive(false) video:LoadAsset('b.mp4')");
    WaitFor("onComplete");
    EXPECT_EQ(video->videoPlayer->clip()->width(), 32) << "its page need not be shown yet";
    Lua("video.sceneObject:SetActive(true)");

    Heard();
    Lua("video:LoadAsset('a.mp4')");
    // Destroyed during a load, the helper calls nobody back in the next fifty frames and gives
    // back the clip it still held. The pointer "video" must not be used after this.
    DestroyNow(video->sceneObject());
    Steps(50);
    EXPECT_EQ(Heard(), "");
    EXPECT_FALSE(AssetCache::ContainsRawObject("b.mp4"));
}
