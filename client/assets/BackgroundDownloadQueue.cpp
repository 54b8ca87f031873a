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

void BackgroundDownloadQueue::RecalcInit()
{
    m_currentFiles = m_groups.CurrentFiles();
    AssetFileDownloadQueue::RecalcInit();
}

void BackgroundDownloadQueue::StartDownload(std::int8_t tag)
{
    m_groups.currentDownloadTag = tag;
    RecalcInit();
    AssetFileDownloadQueue::StartDownload(tag);
}

void BackgroundDownloadQueue::StartAutoDownload()
{
    if (const DownloadGroup* next = m_groups.Next())
        StartDownload(next->donwloadtag);
}

void BackgroundDownloadQueue::StartLimitDownload(std::int32_t tag)
{
    DownloadGroup* group = m_groups.Find(tag);
    if (!group)
        return;
    group->downloadable = true;
    StartDownload(group->donwloadtag);
}

void BackgroundDownloadQueue::ExternalDownload(const std::string& downStr, std::int8_t tag)
{
    std::vector<std::int8_t> emptied; // nobody hears of groups here
    const FileList files = m_groups.PutFirst(downStr, tag, emptied);
    if (files.empty())
        return;
    if (tag != currentDownloadTag() || (!isRuning() && !isPause()))
        StartDownload(tag);
    else
        RecalcInitAdd(files);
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
