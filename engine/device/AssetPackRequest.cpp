/*
 * Answers a request for an asset pack by looking for its folder in the package.
 */
#include "engine/device/AssetPackRequest.h"

#include "engine/io/Files.h"
#include "engine/io/Threads.h"
#include "engine/objects/Register.h"

REGISTER(AssetPackRequest, Waitable)
{
    c.Property<&AssetPackRequest::done>("done");
    c.Property<&AssetPackRequest::error>("error");
}

Ref<AssetPackRequest> AssetPackRequest::Start(const std::string& pack)
{
    Ref<AssetPackRequest> request = New<AssetPackRequest>();
    request->m_folder = Files::roots().package + "/" + pack;
    // Posted, so that a caller sees the request unfinished first; the captured reference keeps it
    // alive until then.
    MainThread::Post(
        [request]
        {
            request->m_error = Files::FolderExists(request->m_folder) ? None : Unavailable;
            request->m_done = true;
        });
    return request;
}
