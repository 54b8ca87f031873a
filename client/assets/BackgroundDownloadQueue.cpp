/*
 * Feeds optional files to the inherited downloader group by group. SetFiles rebuilds the groups
 * and empties the current list. CompleteHandler then reports each successful file to the groups,
 * and the file that completes its group starts the next automatic download while isAutoNext is
 * set.
 */
#include "client/assets/BackgroundDownloadQueue.h"

#include "client/assets/AssetManager.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

using namespace AssetManagement;

REGISTER(BackgroundDownloadQueue, AssetFileDownloadQueue)
{
    c.Constructor();
    c.Property<&BackgroundDownloadQueue::Instance>("Instance");
    RegisterGroups(c);
}

BackgroundDownloadQueue* BackgroundDownloadQueue::Instance()
{
    static Ref<BackgroundDownloadQueue> s_Instance;
    if (!s_Instance)
        s_Instance = AssetManager::Instance()->AddComponent<BackgroundDownloadQueue>();
    return s_Instance.get();
}

AssetFileDownloadQueue* BackgroundDownloadQueue::SetFiles(FileList files)
{
    // Has to come before the move below, which takes the content out of `files`.
    m_groups.Init(files);
    m_totalFiles = std::move(files);
    m_currentFiles.clear();
    return this;
}

float BackgroundDownloadQueue::GetSignalProgress() const
{
    return currentDownloader() ? currentDownloader()->progress() : 0;
}

float BackgroundDownloadQueue::GetSignalSize() const
{
    return currentFS() ? static_cast<float>(currentFS()->size) : 0;
}

void BackgroundDownloadQueue::CompleteHandler(bool right)
{
    AssetFileDownloadQueue::CompleteHandler(right);
    if (right && m_groups.Finish(currentFS()) && isAutoNext)
        StartAutoDownload();
}
