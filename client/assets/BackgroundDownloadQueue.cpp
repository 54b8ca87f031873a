#include "client/assets/BackgroundDownloadQueue.h"

#include "client/assets/AssetManager.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

using namespace AssetManagement;

REGISTER(BackgroundDownloadQueue, AssetFileDownloadQueue)
{
    using Queue = BackgroundDownloadQueue;
    c.Constructor();
    c.Property<&Queue::Instance>("Instance");
    c.Field<&Queue::isAutoNext>("isAutoNext", Marks::ReadWrite);
    c.Property<&Queue::currentDownloadTag>("currentDownloadTag");
    c.Property<&Queue::currentDownloadStr, &Queue::setCurrentDownloadStr>("currentDownloadStr");
    c.Property<&Queue::totalNeedDownload>("totalNeedDownload");
    c.Property<&Queue::allGroups>("allGroups");
    c.Operation<&Queue::StartAutoDownload>("StartAutoDownload");
    c.Operation<&Queue::StartLimitDownload>("StartLimitDownload");
    c.Operation<&Queue::ExternalDownload>("ExternalDownload", {std::int64_t(-1)});
    c.Operation<&Queue::GetDownloadGroup>("GetDownloadGroup");
    c.Operation<&Queue::GetSignalProgress>("GetSignalProgress");
    c.Operation<&Queue::GetSignalSize>("GetSignalSize");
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
