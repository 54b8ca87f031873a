/*
 * Drives the picture functions that scripts call, on a simulated phone: capturing the screen,
 * saving and loading files, resizing, exchanging photos with the album and uploading. Most calls
 * go in through Lua, and the callbacks append what they receive to a Lua global, which the tests
 * read back as text. Loading and the phone's answers take frames, so a test steps the game before
 * it compares. The upload fixture builds on the photo fixture and adds a component that reports
 * through the same global.
 */
#include "client/platform/ImageExtensionUtil.h"
#include "engine/device/Screen.h"
#include "engine/io/Digest.h"
#include "engine/rendering/textures/Picture.h"
#include "tests/client/platform/PhoneFixture.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace
{
/// A player with pictures on the phone: "red.png" of 4 x 2 pixels is saved, "/album/blue.png" of 8 x 8 is in the album.
class PhotoTest : public PhoneTest
{
protected:
    // The Lua part defines what the tests share: hear, heard and util. UploadPhotoTest runs this
    // first and then adds a listener that calls hear.
    void SetUp() override
    {
        PhoneTest::SetUp();
        WriteFile(ImageExtensionUtil::PhotographsPath() + "red.png", Png(4, 2));
        WriteFile(folder / "album/blue.png", Png(8, 8));
        // hear writes each argument with a space after it: a string as it is, anything else as the
        // width of its texture or of itself. A sprite 8 pixels wide gives "8 ". A number or
        // boolean has no width, so callers pass it through tostring. ipairs stops at the first
        // nil, so a nil argument leaves no trace.
        Lua(R"(
            heard = ''
            function hear(...) for _, v in ipairs({...}) do
                heard = heard .. (type(v) == 'string' and v or tostring((v.texture or v).width)) .. ' ' end end
            util = native.ImageExtensionUtil.instance)");
    }
    // Runs four steps so that pending loads and callbacks can finish, then returns the text and
    // empties it. Two calls in a row therefore never report the same callback twice. Code that
    // must count frames or check an immediate answer reads heard directly.
    std::string Heard()
    {
        Steps(4);
        return Lua("local h = heard heard = '' return h");
    }
    // Each pixel has the same colour because the tests tell pictures apart by size alone. The cast
    // makes the multiplication happen in std::size_t.
    static std::string Png(int width, int height)
    {
        return Pictures::EncodePng(
            width, height, std::vector<Color32>(static_cast<std::size_t>(width) * height, {9, 9, 9, 9}));
    }
};

TEST_F(PhotoTest, CapturesTheScreenAndSavesIt)
{
    Screen::SetResolution(41, 20, false);
    Step();
    EXPECT_EQ(Lua("return util:GetScreenCapturer()"), "nil");
    Lua("util.onCaptureEvent = hear util:ApplyScreenCapturer('shot')");
    EXPECT_EQ(Heard(), "shot ");
    EXPECT_EQ(Lua("return util:GetScreenCapturer().texture.width"), "41");

    // Saves the same capture twice, whole and halved. Half of 41 is 20.5 and becomes 20, so the
    // second file is 20 x 10.
    Lua("util:CacheScreenCapturer('a/shot.png') util:SetCompressTexture2D('half.jpg')");
    Step();
    for (const auto& [name, width, height] : {std::tuple("a/shot.png", 41, 20), {"half.jpg", 20, 10}})
    {
        // A file that cannot be read turns into empty bytes, so a failed save shows up as a
        // decoding error in the assertion below.
        Result<Picture> saved = Pictures::Decode(
            Files::ReadBytes(Lua(std::string("return util:GetExsitImagePath('") + name + "')")).ValueOr(""));
        ASSERT_TRUE(saved) << saved.error();
        EXPECT_EQ(saved->width, width);
        EXPECT_EQ(saved->height, height);
    }
    Lua("util:DestroyCapturer()");
    EXPECT_EQ(Lua("return util:GetScreenCapturer()"), "nil");
}

TEST_F(PhotoTest, NamesStayInTheirFolder)
{
    // The first path climbs two folders up, and '/a' further down starts at the root. Saving and
    // path building raise an error for such names instead of correcting them.
    Lua("util.curCapturer = native.Texture(2, 2) path = '../../private/a.png'");
    for (const char* call : {"util:CacheScreenCapturer(path)", "util:GetImagePath(path)",
                             "util:GetImagePath('/a')", "util:OnLoadSaveImage(util.curCapturer, path)"})
        EXPECT_THAT(LuaFails(call), HasSubstr("Not a name inside the folder")) << call;
    // The file is there before the lookup, so that the empty answer speaks of the name and not of
    // an absent picture. Unlike the calls above, the lookup answers '' and raises nothing.
    WriteFile(folder / "private/a.png", Png(2, 2));
    EXPECT_EQ(Lua("return util:GetExsitImagePath('../../private/a.png')"), "");
}

TEST_F(PhotoTest, CutsPictures)
{
    // Odd sides show the rounding: at the default ratio of one half, 101 x 51 becomes 50 x 25.
    auto texture = New<Texture>(101, 51);
    texture->SetPixel(2, 4, {1, 0, 0, 0.5f});
    Ref<Texture> half = ImageExtensionUtil::CutTexture2D(texture);
    EXPECT_EQ(half->width(), 50);
    EXPECT_EQ(half->height(), 25);
    // Pixel (2, 4) of the source lands at (1, 2) of the half, which is index 2 * 50 + 1 = 101. Its
    // alpha of 0.5 comes out as 255, so the result is opaque.
    EXPECT_EQ(half->pixels()[2 * 50 + 1], Color32(255, 0, 0, 255));
    EXPECT_EQ(ImageExtensionUtil::CutTexture2D(texture, 2)->width(), 202);
    // A ratio that is zero, negative or not a number hands back the very same texture, not a copy.
    // Callers may thus hold the source itself.
    for (float ratio : {0.0f, -1.0f, NAN})
        EXPECT_EQ(ImageExtensionUtil::CutTexture2D(texture, ratio), texture);
    EXPECT_FALSE(ImageExtensionUtil::CutTexture2D(nullptr));
    // These ratios are positive but give impossible sizes: 101 * 0.001 is less than one pixel, and
    // 1e30 is beyond any texture. They raise an error, whereas the ratios above are ignored.
    for (float ratio : {0.001f, 1e30f})
        EXPECT_ANY_THROW(ImageExtensionUtil::CutTexture2D(texture, ratio));
    EXPECT_EQ(ImageExtensionUtil::instance()->ScaleTextureCutOut(*texture)->width(), 128);
}

TEST_F(PhotoTest, LoadsEachSavedPictureOnce)
{
    // Two requests for one name before the load has finished lead to a single callback.
    Lua("util:StartLoadQuaueImage('red.png', hear) util:StartLoadQuaueImage('red.png', hear)");
    EXPECT_EQ(Heard(), "red.png 4 ");
    // A picture that is loaded already is handed over within the call. That is why the next check
    // reads heard without a step, and why Heard() follows it just to empty the text. The second
    // request shows that the callback may be left out.
    Lua("util:StartLoadQuaueImage('red.png', hear) util:StartLoadQuaueImage('red.png')");
    EXPECT_EQ(Lua("return heard"), "red.png 4 ") << "at once";
    Heard();

    // A name that failed once stays failed: the file appears afterwards, yet the second request is
    // not answered. The check at the end covers both requests, since nothing empties heard between
    // them.
    Lua("util:StartLoadQuaueImage('late.png', hear)");
    Steps(4);
    TakeLog("DownLoadError error +=");
    WriteFile(ImageExtensionUtil::PhotographsPath() + "late.png", Png(2, 2));
    Lua("util:StartLoadQuaueImage('late.png', hear)");
    EXPECT_EQ(Heard(), "");
}

TEST_F(PhotoTest, TakesPicturesFromTheAlbumAndPutsThemThere)
{
    // sdk->photo is the file that the simulated phone hands over when a photo is asked for.
    sdk->photo = folder / "album/blue.png";
    Lua("util:GetTakePhotoImage(hear)");
    EXPECT_EQ(Heard(), "8 ");
    Lua("util:OnOpenTakePhotosHandler(path or '')");
    // A photo that cannot be found does not call the listener, but the listener stays registered.
    // The picture that LoadProtoImageIOS brings as Base64 then reaches it, which gives "3 ".
    sdk->photo = folder / "missing.png";
    Lua("util:GetTakePhotoImage(hear)");
    EXPECT_EQ(Heard(), "");
    Lua("util:LoadProtoImageIOS('" + ToBase64(Png(3, 3)) + "')");
    EXPECT_EQ(Heard(), "3 ") << "who waited";
    LuaFails("util:LoadProtoImageIOS('" + ToBase64("no picture") + "')");

    // Empties the list of plugin calls, so that the comparison below sees just the one that saving
    // causes.
    TakeSdkCalls();
    Lua("util:OnLoadSaveImage(native.Texture(2, 2), 'mine.jpg')");
    const std::string path = folder / "album/SaveImage/mine.jpg";
    EXPECT_TRUE(Files::Exists(path));
    EXPECT_THAT(TakeSdkCalls(), ElementsAre("OnSeaveImagePhoto(\"" + path + "\")"));
}

TEST_F(PhotoTest, ATemplateShowsPhotosByName)
{
    // This file exists but cannot be decoded, which is a different failure from 'missing.png',
    // where there is no file.
    WriteFile(ImageExtensionUtil::PhotographsPath() + "broken.png", "no picture");
    LuaState::Set("photos", ObjectFromJson(R"({"components": [{"type": "LoadTakePhotosImages"}]})"));
    Step();
    Lua(R"(photos = photos:GetComponent('LoadTakePhotosImages')
        photos:StartLoadTakePhotImages({a = 'red.png', b = 'missing.png', c = 'broken.png', d = '../../private/x'}))");
    Steps(6);
    TakeLog("broken.png");
    // The four parts are the width 4, a comparison, and two nils. The comparison is false because
    // each lookup by name makes a new sprite, so callers should keep the one they got. A broken
    // picture and an empty name both give nil.
    EXPECT_EQ(Lua("local p = photos return p:GetTextureByPhotoName('red.png').texture.width .. "
                  "tostring(p:GetTextureByPhotoName('red.png') == p:GetTextureByPhotoName('red.png')) .. "
                  "tostring(p:GetTextureByPhotoName('broken.png')) .. tostring(p:GetTextureByPhotoName(''))"),
              "4falsenilnil");

    // What is chosen while nobody listens is not kept.
    sdk->photo = folder / "album/blue.png";
    Lua("util:GetTakePhotoImage(nil)");
    Steps(4);
    // The handler compares each sprite with the one before. Two photos of the same file are chosen
    // after this, and the second arrives as the same sprite, so same ends as true.
    Lua("photos.onTakePhotosComplete = function(sprite) hear(sprite) same = last == sprite last = sprite "
        "end");
    Lua("util:GetTakePhotoImage(nil)");
    EXPECT_EQ(Heard(), "8 ");
    Lua("util:GetTakePhotoImage(nil)");
    EXPECT_EQ(Heard(), "8 ");
    EXPECT_EQ(Lua("return same"), "true");

    // The step lets the destruction take effect. A photo chosen afterwards must not reach the
    // handler of the destroyed component, although Lua still holds it.
    Destroy(LuaState::Get<Ref<Component>>("photos")->sceneObject());
    Step();
    Lua("util:GetTakePhotoImage(nil)");
    EXPECT_EQ(Heard(), "");
}

/// The component that uploads photos, on the object that the phone's plugin answers.
class UploadPhotoTest : public PhotoTest
{
protected:
    // The base comes first because it loads the script that defines hear, which the listener below
    // calls. The quality arrives as a number, hence the tostring.
    void SetUp() override
    {
        PhotoTest::SetUp();
        ObjectFromJson(R"({"components": [{"type": "UploadPhoto"}]})", "UploadPhoto");
        LuaState::Set("photo", Scenes::FindObject("UploadPhoto"));
        Lua("photo = photo:GetComponent('UploadPhoto') photo.CompressFunc:AddListener(function(q) "
            "hear(tostring(q)) end)");
        sdk->photo = folder / "album/blue.png";
    }
};

TEST_F(UploadPhotoTest, ThePlayerTakesOrPicksAPhoto)
{
    Lua("photo.img = photo.sceneObject:AddComponent('Image') photo:OpenCamera(hear, nil)");
    EXPECT_EQ(Heard(), "8 ") << "the phone grants the camera within the call";
    EXPECT_EQ(Lua("return photo.img.sprite.texture.width"), "8");
    Lua("photo:OpenAlbum(hear) photo:OpenAlbumEditor(hear)");
    EXPECT_EQ(Heard(), "8 8 ");

    // With the camera refused, the listener gets nothing. The three answers after it (empty, the
    // words for "no permission" and a path without a file) bring no picture either, and none of
    // them may call a listener.
    phone->permissions["android.permission.CAMERA"] = {.playerGrants = false};
    Lua("photo:OpenCamera(hear)");
    EXPECT_EQ(Heard(), "");
    Lua("photo:GetImagePath('') photo:GetImagePath('没权限') photo:GetImagePath('/missing')");
    EXPECT_EQ(Heard(), "");

    // Without its operations the plugin class fails on the first call. The failure then reaches
    // the second callback instead of the one for the picture.
    phone->Class("com.manager.PhotoManager").operations.clear();
    Lua("photo:OpenAlbum(hear, function() hear('failed') end)");
    EXPECT_EQ(Heard(), "failed ");
    TakeLog("GetInstance");
}

TEST_F(UploadPhotoTest, FindsTheQualityThatFits)
{
    // Varied pixels make the size of the JPG depend on the quality. With a plain colour, different
    // qualities could fit the same limit.
    auto texture = New<Texture>(64, 64);
    for (int i = 0; i < 64 * 64; ++i)
        texture->writablePixels()[i] = {std::uint8_t(i * 37), std::uint8_t(i * 11 >> 2), std::uint8_t(i),
                                        255};
    LuaState::Set("texture", texture);
    // Returns the quality that was reported and the number of frames until then, as in "60 3". It
    // steps by itself because Heard() would add four frames of its own. The bound of 20 keeps a
    // search that never answers from hanging the test.
    auto search = [&](std::size_t limit)
    {
        Lua("photo:CompressTexture(texture, " + std::to_string(limit) + ")");
        int frames = 0;
        for (; Lua("return heard") == "" && frames < 20; ++frames)
            Step();
        return Lua("local h = heard heard = '' return h") + std::to_string(frames);
    };
    // A limit of 1 MiB accepts the first quality, 75, within the call. A limit of exactly the size
    // at 60 is met after three frames, which fits a walk of 75, 70, 65, 60, and shows that a size
    // equal to the limit passes. No JPG fits into 10 bytes, so the last search ends with 0.
    EXPECT_EQ(search(1 << 20), "75 0");
    EXPECT_EQ(search(Pictures::EncodeJpg(*texture, 60).size()), "60 3");
    EXPECT_EQ(search(10), "0 14");
    // The same search took 14 frames above, so 20 silent frames show that it was really stopped.
    Lua("photo:CompressTexture(texture, 10) photo:StopCompress()");
    Steps(20);
    EXPECT_EQ(Heard(), "");
}

TEST_F(PhotoTest, ARefusalForGoodLeadsToTheSettings)
{
    const struct
    {
        const char *permission, *key, *ask, *why, *settings;
    } cases[] = {{"android.permission.CAMERA", "camera_shouldShowRequestPermissionRationale",
                  "return native.SceneObject():AddComponent(native.UploadPhoto):RequestPermissions()", "相机",
                  "200"},
                 {"android.permission.RECORD_AUDIO", "audio_shouldShowRequestPermissionRationale",
                  "return native.EngineVoiceManager.instance:RequestPermissions()", "录音", "300"}};
    // Both permissions follow one course. The first refusal is merely remembered, and the second
    // request shows an alert that leads to the settings. Each case carries the text that its alert
    // must contain and the number that is logged on return.
    for (const auto& [permission, key, ask, why, settings] : cases)
    {
        phone->permissions[permission] = {.playerGrants = false, .askAgain = false};
        EXPECT_EQ(Lua(ask), "-1");
        Step();
        // The fallback is 1, so reading 0 shows that the refusal was stored and is not just a
        // missing entry.
        EXPECT_EQ(Preferences::GetInt(key, 1), 0);
        EXPECT_TRUE(phone->alerts.empty());
        EXPECT_EQ(Lua(ask), "-1");
        ASSERT_EQ(phone->alerts.size(), 1u);
        EXPECT_THAT(phone->alerts[0].message, HasSubstr(why));
        phone->Press("设 置");
        Steps(2);
        TakeLog(std::string("The player is back from the settings: ") + settings);

        // Stands for the player switching the permission on in the settings; the next request then
        // succeeds without a question.
        phone->permissions[permission].granted = true;
        EXPECT_EQ(Lua(ask), "0");
    }
    phone->permissions["android.permission.WRITE_EXTERNAL_STORAGE"] = {};
    Lua("native.AndroidPermission.SDWriteCallLua = function(granted) hear(tostring(granted)) end");
    EXPECT_EQ(Lua("return util:RequestPermission()"), "0");
    EXPECT_EQ(Heard(), "true ");
}
} // namespace
