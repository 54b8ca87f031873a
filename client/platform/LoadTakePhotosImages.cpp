/*
 * Loads two kinds of pictures: saved ones by name, for later lookup, and the one chosen in the
 * album, which is announced through onTakePhotosComplete. Each kind has its own cache, so a
 * picture loaded before isn't read again. Both loads run as routines of this component, and
 * starting either one stops whatever is still running. The album's choices arrive through the
 * event that Start subscribes to.
 */
#include "client/platform/LoadTakePhotosImages.h"

#include "client/platform/GameSdkProxy.h"
#include "client/platform/ImageExtensionUtil.h"
#include "engine/assets/WebRequest.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/rendering/textures/Picture.h"

REGISTER(LoadTakePhotosImages, Component)
{
    c.Operation<&LoadTakePhotosImages::StartLoadTakePhotImages>("StartLoadTakePhotImages");
    c.Operation<&LoadTakePhotosImages::GetTextureByPhotoName>("GetTextureByPhotoName");
    c.Callback<&LoadTakePhotosImages::onTakePhotosComplete>("onTakePhotosComplete");
}

void LoadTakePhotosImages::Start()
{
    m_bridge = GameSdkProxy::instance();
    m_bridge->onOpenTakePhotos.Add(this, &LoadTakePhotosImages::OnPicked);
}

// The bridge is null if Start never ran, and then there is nothing to unsubscribe.
void LoadTakePhotosImages::OnDestroy()
{
    if (m_bridge)
        m_bridge->onOpenTakePhotos.Remove(this, &LoadTakePhotosImages::OnPicked);
}

void LoadTakePhotosImages::StartLoadTakePhotImages(const LuaTable& table)
{
    // The flag is set before the table is looked at, so a call that finds nothing to load also
    // uses up the one chance.
    if (std::exchange(m_loadTakeImgFlag, true))
        return;
    std::vector<TakePhotosImage> images;
    table.ForEach<std::string, std::string>(
        [&](const std::string& key, const std::string& name)
        {
            // Keys only have to be non-empty; the names are what counts.
            if (key.empty() || name.empty() || m_CacheTextDict2Type.contains(name))
                return;
            if (std::string path = ImageExtensionUtil::instance()->GetExsitImagePath(name); !path.empty())
                images.push_back({std::move(path), name});
        });
    if (images.empty())
        return;
    StopAllRoutines();
    StartRoutine(LoadNamed(std::move(images)));
}

// Loads one picture after another. A failure is logged or skipped and the rest still load. The
// routine owns the list, since the caller's is gone by the first wait.
Ref<Routine> LoadTakePhotosImages::LoadNamed(std::vector<TakePhotosImage> images)
{
    for (const TakePhotosImage& image : images)
    {
        Ref<WebRequest> request = WebRequest::Get(image.url)->Send();
        co_await request;
        if (!request->error().empty())
            Log::Error(Format("DownLoadError error +={0}", request->error()));
        else if (Ref<Texture> texture = Pictures::Of(*request))
            m_CacheTextDict2Type.try_emplace(image.photosName, texture);
    }
}

Ref<Sprite> LoadTakePhotosImages::GetTextureByPhotoName(const std::string& name) const
{
    auto found = m_CacheTextDict2Type.find(name);
    return found != m_CacheTextDict2Type.end() && found->second ? New<Sprite>(found->second) : nullptr;
}

void LoadTakePhotosImages::OnPicked(std::string path)
{
    if (path.empty())
        return;
    if (auto known = m_CacheUri2KeyTypeDict.find(path); known != m_CacheUri2KeyTypeDict.end())
    {
        const Ref<Sprite> sprite = known->second; // also when a listener ends this component
        return onTakePhotosComplete.Raise(sprite);
    }
    // The latest choice wins: an earlier one that is still loading is never announced.
    StopAllRoutines();
    StartRoutine(LoadPicked(std::move(path)));
}

Ref<Routine> LoadTakePhotosImages::LoadPicked(std::string path)
{
    Ref<WebRequest> request = WebRequest::Get("file://" + path)->Send();
    co_await request;
    if (!request->error().empty())
    {
        Log::Error("LoadImage>>> 打开相册资源失败 +=" + request->error());
        co_return;
    }
    Ref<Texture> texture = Pictures::Of(*request);
    if (!texture)
    {
        Log::Error("Load Texture 失败 +=" + path);
        co_return;
    }
    // Without a listener the picture isn't cached either, so choosing it again loads it again.
    if (!onTakePhotosComplete)
        co_return;
    Ref<Sprite> sprite = m_CacheUri2KeyTypeDict.try_emplace(path, New<Sprite>(texture)).first->second;
    onTakePhotosComplete.Raise(sprite);
}
