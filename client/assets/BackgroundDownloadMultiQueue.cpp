/*
 * Downloads files in groups on top of the shared queue, with one instance added as a component to
 * the asset manager. `SetFiles` hands the files to the groups and adds what they still need to the
 * total. `CompleteHandler` then reports each finished file to its group, and when that completes
 * the group, it raises `onGroupComplete` and may start the next downloads.
 */
#include "client/assets/BackgroundDownloadMultiQueue.h"

#include "client/assets/AssetDownloadManager.h"
#include "client/assets/AssetManager.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

using namespace AssetManagement;

REGISTER(BackgroundDownloadMultiQueue, AssetFileDownloadMultiQueue)
{
    c.Constructor();
    c.Property<&BackgroundDownloadMultiQueue::Instance>("Instance");
    c.Callback<&BackgroundDownloadMultiQueue::onGroupComplete>("onGroupComplete");
    c.Property<&BackgroundDownloadMultiQueue::currentFS>("currentFS");
    RegisterGroups(c);
}

BackgroundDownloadMultiQueue* BackgroundDownloadMultiQueue::Instance()
{
    static Ref<BackgroundDownloadMultiQueue> s_Instance;
    if (!s_Instance)
        s_Instance = AssetManager::Instance()->AddComponent<BackgroundDownloadMultiQueue>();
    return s_Instance.get();
}

AssetFileDownloadMultiQueue* BackgroundDownloadMultiQueue::SetFiles(FileList files)
{
    m_groups.Init(std::move(files));
    m_currentFiles.clear();
    InitDownloadGroup();
    return this;
}

void BackgroundDownloadMultiQueue::InitDownloadGroup()
{
    AddToTotal(m_groups.totalNeedDownload);
}

void BackgroundDownloadMultiQueue::OperateCurFSMap(FileStruct& fs, bool add)
{
    AssetFileDownloadMultiQueue::OperateCurFSMap(fs, add);
    // Removing a file leaves this as it is, so `currentFS` still gives the last one after it has
    // finished.
    if (add)
        m_currentFS = &fs;
}

std::int32_t BackgroundDownloadMultiQueue::maxDownLoaderCount() const
{
    return AssetDownloadManager::Instance()->MaxDownLoaderCount();
}

// A plain mean, whatever the file sizes: 0.2 and 0.8 give 0.5. Without downloads it is 0, which
// avoids a division by zero.
float BackgroundDownloadMultiQueue::GetSignalProgress() const
{
    float sum = 0;
    for (const auto& [path, loader] : curDownloaderMap)
        sum += loader->progress();
    return curDownloaderMap.empty() ? 0 : sum / static_cast<float>(curDownloaderMap.size());
}

float BackgroundDownloadMultiQueue::GetSignalSize() const
{
    float sum = 0;
    for (const auto& [path, file] : curFSMap)
        sum += static_cast<float>(file->size);
    return sum;
}

void BackgroundDownloadMultiQueue::CompleteHandler(const Ref<FileStruct>& fs, const std::string& error)
{
    // A failed file isn't reported to its group, so it can't complete the group.
    if (!error.empty() || !m_groups.Finish(fs))
        return;
    OnGroupComplete(fs->tag);
    if (isAutoNext && isRuning()) // others may have brought the last file
        StartAutoDownload();
}

void BackgroundDownloadMultiQueue::OnDestroy()
{
    // Handlers go first, so none of them can be called during the base class's cleanup.
    onGroupComplete.Clear();
    AssetFileDownloadMultiQueue::OnDestroy();
}
