/*
 * Reads a picture in a routine that waits for a web request on a file address, decodes it into a
 * new texture and hands that to loadComplete and then to loadImage. The first error, of the
 * request or of the decoding, is logged instead.
 */
#include "client/scene/loaders/XLoadExImage.h"

#include "engine/assets/WebRequest.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/rendering/textures/Picture.h"

REGISTER(XLoadExImage, Component)
{
    c.Callback<&XLoadExImage::loadComplete>("loadComplete");
    c.Field<&XLoadExImage::loadImage>("loadImage");
    c.Operation<&XLoadExImage::StartLoadImage>("StartLoadImage");
}

void XLoadExImage::StartLoadImage(const std::optional<std::string>& imagePath)
{
    // Null leaves a running load alone, since the return comes before the stop.
    if (!imagePath)
        return Log::Info("地址为空");
    StopAllRoutines();
    StartRoutine(Load("file://" + *imagePath));
}

// The address is taken by value, so that it outlives the caller's temporary string while the
// routine waits.
Ref<Routine> XLoadExImage::Load(std::string address)
{
    Log::Info("imagePath:" + address);
    Log::Info("www开始加载");
    const Ref<WebRequest> request = WebRequest::Get(address)->Send();
    co_await request;
    const Ref<Texture> texture = New<Texture>();
    std::string error = request->error();
    if (error.empty())
        error = Pictures::Load(request->data(), *texture).error();
    if (error.empty())
    {
        loadComplete.Raise(texture);
        if (loadImage)
            loadImage->setSprite(New<Sprite>(texture));
        texture->Compress();
    }
    else
        Log::Info(error);
    request->Dispose();
    Log::Info("www加载完成");
}
