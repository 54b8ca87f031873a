/*
 * Lets the player take or choose a picture through the phone's plugin, loads it and hands it on as
 * a texture. OpenCamera and the album methods store the callback and start the plugin; the path
 * comes back to GetImagePath, which starts LoadImage, and that raises the callback and fills img.
 * Separately, CompressTexture looks for the JPG quality that fits a size limit and tells it
 * through CompressFunc.
 */
#include "client/platform/UploadPhoto.h"

#include "client/platform/AndroidPermission.h"
#include "client/platform/MobilePlugin.h"
#include "engine/assets/WebRequest.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/rendering/textures/Picture.h"

REGISTER(UploadPhoto, Component)
{
    c.Field<&UploadPhoto::CompressFunc>("CompressFunc", Marks::Content | Marks::Read);
    c.Field<&UploadPhoto::pictureName>("pictureName");
    c.Field<&UploadPhoto::img>("img");
    c.Operation<&UploadPhoto::RequestPermissions>("RequestPermissions");
    c.Operation<&UploadPhoto::OpenCamera>("OpenCamera", {nullptr});
    c.Operation<&UploadPhoto::OpenCamera>("OpenCameraEditor", {nullptr});
    c.Operation<&UploadPhoto::OpenAlbum>("OpenAlbum", {nullptr});
    c.Operation<&UploadPhoto::OpenAlbumEditor>("OpenAlbumEditor", {nullptr});
    c.Operation<&UploadPhoto::GetImagePath>("GetImagePath");
    c.Operation<&UploadPhoto::CompressTexture>("CompressTexture");
    c.Operation<&UploadPhoto::StopCompress>("StopCompress");
}

std::int32_t UploadPhoto::RequestPermissions()
{
    return AndroidPermission::RequestCamera();
}

void UploadPhoto::OpenCamera(LoadComplete func, const SpriteException& exception)
{
    loadComplete = std::move(func);
    // Any result but 0 leaves the camera closed; the callback is stored all the same.
    if (RequestPermissions() == 0)
        Open("OpenCamera", exception, "————调用了安卓打开相机方法————");
}

void UploadPhoto::OpenAlbum(LoadComplete func, const SpriteException& exception)
{
    loadComplete = std::move(func);
    Open("OpenGallery", exception, "调用了安卓打开相册方法");
}

void UploadPhoto::OpenAlbumEditor(LoadComplete func, const SpriteException& exception)
{
    loadComplete = std::move(func);
    Open("OpenGalleryCull", exception, "调用了安卓打开相册方法");
}

void UploadPhoto::Open(const char* operation, const SpriteException& exception, const char* done)
{
    if (CallPlugin(className, operation, exception))
        Log::Info(done);
}

void UploadPhoto::GetImagePath(const std::string& imagePath)
{
    // This text may come in place of a path. Neither it nor an empty path raises the callback.
    constexpr std::string_view c_noPermission = "没权限";
    if (imagePath.empty())
        return Log::Info("地址为空");
    if (imagePath == c_noPermission)
        return Log::Info(c_noPermission);
    StartRoutine(LoadImage("file://" + imagePath));
}

// Takes the address by value, because the routine goes on after the caller's string is gone. After
// a failed load, or when no texture can be made, it ends without raising loadComplete.
Ref<Routine> UploadPhoto::LoadImage(std::string address)
{
    Log::Info("imagePath:" + address);
    Log::Info("www开始加载");
    Ref<WebRequest> request = WebRequest::Get(address)->Send();
    co_await request;
    Log::Info("www加载完成");
    co_await NextFrame();
    if (!request->error().empty())
    {
        Log::Info(request->error());
        co_return;
    }
    Ref<Texture> texture = Pictures::Of(*request);
    if (!texture)
        co_return;
    loadComplete.Raise(texture);
    if (img)
        img->setSprite(New<Sprite>(texture));
}

void UploadPhoto::CompressTexture(Ref<Texture> texture, std::int32_t limitI)
{
    StartRoutine(compressJPG(std::move(texture), limitI));
}

Ref<Routine> UploadPhoto::compressJPG(Ref<Texture> texture, std::int32_t limitI)
{
    // Tries 75, 70 and so on down to 5. If 75 gives 120000 bytes and 70 gives 98000 with a limit
    // of 100000, listeners hear 70. If even 5 is too large, they hear 0; without a texture,
    // nothing.
    constexpr std::int32_t c_best = 75, c_step = 5;
    std::int32_t quality = c_best;
    while (texture && quality > 0 && std::int64_t(Pictures::EncodeJpg(*texture, quality).size()) > limitI)
    {
        quality -= c_step;
        if (quality > 0)
            co_await EndOfFrame(); // encoding takes a while
    }
    if (texture)
        CompressFunc->Invoke(quality);
}

void UploadPhoto::OnDestroy()
{
    loadComplete.Clear();
    CompressFunc->RemoveAllListeners();
}
