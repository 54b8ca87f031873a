/*
 * Moves pictures between the screen, a folder of saved files, the device's album and the scripts.
 * A capture waits for the frame's end, lands in curCapturer and is announced by onCaptureEvent;
 * making a sprite of it or saving it works on that one texture, so those calls belong after the
 * event. Saved pictures load through a cache keyed by name. Album requests share the single
 * callback m_PictureCallLua, which the next loaded picture uses up.
 */
#include "client/platform/ImageExtensionUtil.h"

#include "client/core/AssetDefine.h"
#include "client/core/PersistentObject.h"
#include "client/platform/AndroidPermission.h"
#include "client/platform/GameSdkProxy.h"
#include "engine/assets/WebRequest.h"
#include "engine/device/Screen.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "engine/io/OrThrow.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/rendering/device/Graphics.h"
#include "engine/rendering/textures/Picture.h"

REGISTER(ImageExtensionUtil, Component)
{
    using Util = ImageExtensionUtil;
    c.Constant("PhotographFolder", std::string(Util::PhotographFolder));
    c.Property<&Util::PhotographsPath>("PhotographsPath");
    c.Property<&Util::instance>("instance");
    c.Field<&Util::curCapturer>("curCapturer", Marks::ReadWrite);
    c.Callback<&Util::onCaptureEvent>("onCaptureEvent");
#define OPERATION(name) c.Operation<&Util::name>(#name)
    OPERATION(RegisterHandler);
    OPERATION(ApplyScreenCapturer);
    OPERATION(GetScreenCapturer);
    OPERATION(CacheScreenCapturer);
    OPERATION(SetCompressTexture2D);
    OPERATION(CacheCompressTexture2D);
    c.Operation<&Util::CutTexture2D>("CutTexture2D", {0.5});
    OPERATION(ScaleTextureCutOut);
    OPERATION(DestroyCapturer);
    OPERATION(ClearCapturer);
    OPERATION(GetImagePath);
    OPERATION(GetExsitImagePath);
    c.Operation<&Util::StartLoadQuaueImage>("StartLoadQuaueImage", {nullptr});
    OPERATION(GetTakePhotoImage);
    OPERATION(OpenCamera);
    OPERATION(OnOpenTakePhotosHandler);
    OPERATION(LoadProtoImageIOS);
    OPERATION(RequestPermission);
    OPERATION(OnLoadSaveImage);
#undef OPERATION
}

static std::string Describe(const Texture* texture)
{
    return texture ? Format("{0} x {1}", texture->width(), texture->height()) : "";
}

std::string ImageExtensionUtil::PhotographsPath()
{
    return AssetManagement::AssetDefine::persistentDataPath() + PhotographFolder;
}

// Adds the component only when the persistent object doesn't have it yet. RegisterHandler runs
// just on this path, so calls that find the instance don't subscribe again.
ImageExtensionUtil* ImageExtensionUtil::instance()
{
    if (m_instance)
        return m_instance;
    SceneObject* object = FindPersistentObject("ImageExtensionUtil");
    m_instance = object->GetComponent<ImageExtensionUtil>();
    if (!m_instance)
        m_instance = object->AddComponent<ImageExtensionUtil>();
    m_instance->RegisterHandler();
    return m_instance;
}

void ImageExtensionUtil::RegisterHandler()
{
    GameSdkProxy::instance()->onOpenTakePhotos.Add(this, &ImageExtensionUtil::OnOpenTakePhotosHandler);
}

void ImageExtensionUtil::OnDestroy()
{
    ClearCapturer();
}

// Only starts the work: curCapturer still holds the earlier capture when this returns.
void ImageExtensionUtil::ApplyScreenCapturer(const std::string& name)
{
    Log::Info("截屏开始：" + name);
    StartRoutine(Capture(name));
}

// The texture is stored before the event goes out, so that a listener can call GetScreenCapturer
// at once. The name is taken by value because the routine outlives the call that started it.
Ref<Routine> ImageExtensionUtil::Capture(std::string name)
{
    co_await EndOfFrame();
    curCapturer = ReadScreen();
    onCaptureEvent.Raise(name);
}

Ref<Texture> ImageExtensionUtil::ReadScreen()
{
    auto picture = New<Texture>(Screen::width(), Screen::height(), TextureFormat::Rgb24, true);
    Graphics::ReadScreen(*picture, Rect(0, 0, picture->width(), picture->height()));
    picture->Apply();
    return picture;
}

Ref<Sprite> ImageExtensionUtil::GetScreenCapturer() const
{
    Log::Info("GetScreenCapturer: " + Describe(curCapturer));
    return curCapturer ? New<Sprite>(curCapturer) : nullptr;
}

// The routine holds its own reference to the texture, so a new capture in the meantime doesn't
// change what is written.
void ImageExtensionUtil::CacheScreenCapturer(const std::string& name)
{
    Log::Info("CacheScreenCapturer: " + Describe(curCapturer));
    if (curCapturer)
        StartRoutine(WriteFile(GetImagePath(name), curCapturer, true));
}

// Saves the capture at half its width and height: 1920 x 1080 becomes 960 x 540. Without a
// capture, null passes through CutTexture2D and CacheCompressTexture2D ignores it.
void ImageExtensionUtil::SetCompressTexture2D(const std::string& fileName)
{
    CacheCompressTexture2D(fileName, CutTexture2D(curCapturer));
}

void ImageExtensionUtil::CacheCompressTexture2D(const std::string& fileName, Ref<Texture> texture)
{
    if (!texture)
        return;
    // Only a log line; WriteFile makes the folder.
    if (!Files::FolderExists(PhotographsPath()))
        Log::Info("构建文件夹" + PhotographsPath());
    StartRoutine(WriteFile(GetImagePath(fileName), std::move(texture), false));
}

// The format follows isPng, not the ending of the path. A folder or file that can't be written
// throws, so the last log line is reached only after a finished write.
Ref<Routine> ImageExtensionUtil::WriteFile(std::string path, Ref<Texture> texture, bool isPng)
{
    co_await EndOfFrame();
    Log::Info("path: " + path);
    if (!texture)
        co_return;
    OrThrow(Files::CreateFoldersFor(path));
    OrThrow(Files::Write(path, isPng ? Pictures::EncodePng(*texture) : Pictures::EncodeJpg(*texture)));
    Log::Info("写入完成 +=" + path);
}

void ImageExtensionUtil::DestroyCapturer()
{
    Log::Info("Destroy Succese!");
    if (curCapturer)
        DestroyNow(curCapturer);
}

// Drops the listeners along with the capture; whoever wants later captures has to subscribe again.
void ImageExtensionUtil::ClearCapturer()
{
    curCapturer = nullptr;
    onCaptureEvent.Clear();
}

// Makes a resized copy by picking one source pixel for each target pixel, without blending. With
// no texture, or a ratio that is zero, negative or NaN, the argument itself comes back, not a
// copy.
Ref<Texture> ImageExtensionUtil::CutTexture2D(Ref<Texture> texture, float ratio)
{
    if (!texture || !(ratio > 0))
        return texture;
    const std::span<const Color32> source = texture->pixels();
    if (source.empty())
        throw std::invalid_argument("Such a texture has no pixels to copy");
    // A side of 1080 at ratio 0.5 gives 540. The limit applies before the cast, because casting a
    // float beyond the range of int is undefined.
    auto scaled = [ratio](int side)
    {
        constexpr float c_max = 1e6f; // more than any texture may have
        return static_cast<int>(std::min(static_cast<float>(side) * ratio, c_max));
    };
    // Maps a target position back to the source: at ratio 0.5, position 3 reads from 6. The bound
    // keeps rounding from stepping past the last pixel.
    auto origin = [ratio](int at, int side)
    { return std::min(static_cast<int>(float(at) / ratio), side - 1); };

    auto cut = New<Texture>(scaled(texture->width()), scaled(texture->height()), TextureFormat::Rgb24);
    // The source columns are the same for each row, so they are worked out once.
    std::vector<int> columns(static_cast<std::size_t>(cut->width()));
    for (int x = 0; x < cut->width(); ++x)
        columns[x] = origin(x, texture->width());
    Color32* to = cut->writablePixels().data();
    for (int y = 0; y < cut->height(); ++y)
    {
        const Color32* row = &source[std::size_t(origin(y, texture->height())) * texture->width()];
        for (int column : columns)
        {
            *to = row[column];
            to++->a = 255;
        }
    }
    cut->Apply();
    return cut;
}

// Squeezes the whole picture into a square, whatever its proportions. Sample positions run from 0
// to 127/128, so x = 64 reads at 0.5.
Ref<Texture> ImageExtensionUtil::ScaleTextureCutOut(const Texture& texture) const
{
    constexpr int c_side = 128;
    auto scaled = New<Texture>(c_side, c_side, texture.format(), true);
    for (int y = 0; y < c_side; ++y)
        for (int x = 0; x < c_side; ++x)
            scaled->SetPixel(x, y, texture.GetPixelBilinear(float(x) / c_side, float(y) / c_side));
    scaled->Apply();
    return scaled;
}

// Throws when the name can't be joined to the folder; GetExsitImagePath answers the same case with
// an empty text.
std::string ImageExtensionUtil::GetImagePath(const std::string& name) const
{
    return OrThrow(Files::Join(PhotographsPath(), name));
}

std::string ImageExtensionUtil::GetExsitImagePath(const std::string& name) const
{
    Result<std::string> path = Files::Join(PhotographsPath(), name);
    return path && Files::Exists(*path) ? *path : "";
}

// The entry is in the cache before its load starts, which keeps a second call from loading again.
// A picture that is already loaded reaches the callback before this returns.
void ImageExtensionUtil::StartLoadQuaueImage(const std::string& name, SpriteAction action)
{
    std::shared_ptr<LoadQuaueImage>& image = m_CacheLoadQuaue2Dict[name];
    if (image)
    {
        if (image->texture2D)
            action.Raise(name, New<Sprite>(image->texture2D));
        return;
    }
    image = std::make_shared<LoadQuaueImage>();
    image->name = name;
    image->url = "file://" + GetExsitImagePath(name);
    image->SpriteCallLua = std::move(action);
    StartRoutine(LoadImage(image));
}

// Shares the entry with the cache, so it stays valid across the wait. The texture is stored before
// the callback runs, so asking for the same name from inside the callback is served from the
// cache.
Ref<Routine> ImageExtensionUtil::LoadImage(std::shared_ptr<LoadQuaueImage> image)
{
    Log::Info("请求加载的URL +=" + image->url);
    Ref<WebRequest> request = WebRequest::Get(image->url)->Send();
    co_await request;
    Log::Info("加载完成+=" + image->url);
    if (!request->error().empty())
        Log::Error(Format("DownLoadError error +={0}", request->error()));
    else if ((image->texture2D = Pictures::Of(*request)))
        image->SpriteCallLua.Raise(image->name, New<Sprite>(image->texture2D));
}

// The callback is stored before the album opens, so that the answer finds it in place. It replaces
// one that is still waiting.
void ImageExtensionUtil::GetTakePhotoImage(Action<Texture*> callback)
{
    m_PictureCallLua = std::move(callback);
    GameSdkProxy::instance()->sdk.OpenTakePhotos();
}

void ImageExtensionUtil::OnOpenTakePhotosHandler(std::string path)
{
    if (path.empty())
        Log::Info("路径不能为null");
    else
        StartRoutine(LoadPicked("file://" + path));
}

Ref<Routine> ImageExtensionUtil::LoadPicked(std::string address)
{
    Log::Info("请求加载的URL +=" + address);
    Ref<WebRequest> request = WebRequest::Get(address)->Send();
    co_await request;
    // A failed request and bytes that aren't a picture both give null; in the second case the
    // logged error is empty. The callback stays in place for the next choice.
    Ref<Texture> texture = request->error().empty() ? Pictures::Of(*request) : nullptr;
    if (!texture)
    {
        Log::Info("相册加载错误 +=" + request->error());
        co_return;
    }
    Log::Info("相册加载成功" + address);
    if (!m_PictureCallLua)
        co_return;
    Log::Info("加载相册完成进行回调");
    // Taken out first, since the callback may ask for the next one.
    std::exchange(m_PictureCallLua, {}).Raise(texture);
}

// Bad Base64 or an undecodable picture throws before the callback is taken, which leaves it
// waiting.
void ImageExtensionUtil::LoadProtoImageIOS(const std::string& text)
{
    const std::string file = OrThrow(FromBase64(text));
    auto texture = New<Texture>();
    OrThrow(Pictures::Load(file, *texture));
    Log::Info(Format("加载ios相册数组长度{0}/{1}", text.size(), file.size()));
    std::exchange(m_PictureCallLua, {}).Raise(texture);
}

std::int32_t ImageExtensionUtil::RequestPermission()
{
    return AndroidPermission::RequestAlbum();
}

// The JPG is written in full before the SDK hears of its path.
void ImageExtensionUtil::OnLoadSaveImage(const Texture& texture, const std::string& fileName)
{
    const std::string path = OrThrow(Files::Join(Files::roots().album + "/SaveImage", fileName));
    OrThrow(Files::CreateFoldersFor(path));
    OrThrow(Files::Write(path, Pictures::EncodeJpg(texture)));
    Log::Info(Format("缓存到相册资源路径 +={0}", path));
    if (ChannelSdk::isThere()) // a PC's album is a plain folder
        GameSdkProxy::instance()->sdk.OnSaveImagePhoto(path);
}
