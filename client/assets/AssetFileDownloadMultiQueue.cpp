/*
 * Keeps several files of a list downloading at once through the shared download manager. SetFiles
 * enters the files by path and listens to the manager; DownLoadNext then restarts aborted
 * downloads and either completes the queue or requests more files. Each download that ends comes
 * back through OnLoaderComplete, which settles its file and calls DownLoadNext again. A requested
 * file stays in curFSMap and curDownloaderMap until its downloader is done, and m_currentFileIdx
 * is the last file handed out. New requests are limited by a number of slots and by a byte budget
 * from the measured speed.
 */
#include "client/assets/AssetFileDownloadMultiQueue.h"

#include "client/assets/AssetDownloadManager.h"
#include "client/assets/XWebFileClient.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace AssetManagement;

REGISTER(AssetFileDownloadMultiQueue, FileQueue)
{
    using Queue = AssetFileDownloadMultiQueue;
    c.Constructor();
    c.Callback<&Queue::onBeginStep>("onBeginStep");
    c.Callback<&Queue::onEndStep>("onEndStep");
    c.Field<&Queue::totalFilesMap>("totalFilesMap", Marks::ReadWrite);
    c.Field<&Queue::curFSMap>("curFSMap", Marks::ReadWrite);
    c.Field<&Queue::curDownloaderMap>("curDownloaderMap", Marks::ReadWrite);
    c.Field<&Queue::checkKBInterval>("checkKBInterval", Marks::ReadWrite);
    c.Property<&Queue::maxDownLoaderCount>("maxDownLoaderCount");
    c.Operation<&Queue::SetFiles>("SetFiles");
    c.Operation<&Queue::ExtraDownload>("ExtraDownload");
    c.Operation<&Queue::CheckContainsExtra>("CheckContainsExtra");
    c.Operation<&Queue::GetCurFileStructPaths>("GetCurFileStructPaths");
    c.Operation<&Queue::OperateCurFSMap>("OperateCurFSMap");
}

namespace
{
constexpr std::int32_t c_priority = -2;               ///< after all that the game waits for
constexpr std::int64_t c_unmeasuredBudget = 30 << 20; ///< bytes under way before the speed is known
} // namespace

AssetFileDownloadMultiQueue* AssetFileDownloadMultiQueue::SetFiles(FileList files)
{
    m_currentFiles = std::move(files);
    InitDownloadGroup();
    RecalcInit();
    return this;
}

void AssetFileDownloadMultiQueue::InitDownloadGroup()
{
    AddToTotal(m_currentFiles);
}

void AssetFileDownloadMultiQueue::AddToTotal(const FileList& files)
{
    AssetDownloadManager* manager = AssetDownloadManager::Instance();
    manager->onProgress.Add(this, &AssetFileDownloadMultiQueue::OnLoaderProgress);
    manager->onComplete.Add(this, &AssetFileDownloadMultiQueue::OnLoaderComplete);
    totalFilesMap.reserve(totalFilesMap.size() + files.size());
    for (const Ref<FileStruct>& file : files)
        if (!totalFilesMap.emplace(file->path, file).second)
            throw std::invalid_argument("The queue has this file already: " + file->path);
}

void AssetFileDownloadMultiQueue::StartDownload(std::int8_t tag)
{
    // Without a baseline, Budget returns its fixed 30 MiB until the next measurement. A call while
    // the queue runs keeps the measured speed.
    if (!isRuning())
        m_intervalBytes = 0;
    FileQueue::StartDownload(tag);
}

void AssetFileDownloadMultiQueue::ExtraDownload(FileStruct& fs, AssetDownloader& loader)
{
    // Noted first, so that CompleteHandler treats the file as settled even if this downloader is
    // not done.
    AddExtra(fs.path);
    CompleteHandler(&fs, loader);
}

void AssetFileDownloadMultiQueue::OperateCurFSMap(FileStruct& fs, bool add)
{
    if (add)
        curFSMap[fs.path] = &fs;
    else
        curFSMap.erase(fs.path);
}

std::int64_t AssetFileDownloadMultiQueue::bytesReceived() const
{
    // Settled files count with their full size, running ones with what has arrived: 100 and 200
    // bytes complete and 50 bytes of a third give 350.
    std::int64_t bytes = m_BytesReceived;
    for (const auto& [path, loader] : curDownloaderMap)
        bytes += loader->bytesReceived();
    return bytes;
}

std::int32_t AssetFileDownloadMultiQueue::maxDownLoaderCount() const
{
    return AssetDownloadManager::Instance()->MaxLaunchDownLoaderCount();
}

std::string AssetFileDownloadMultiQueue::GetCurFileStructPaths() const
{
    std::string paths;
    for (const auto& [path, file] : curFSMap)
        paths += path + " \n";
    return paths;
}

void AssetFileDownloadMultiQueue::RecalcInit()
{
    FileQueue::RecalcInit();
    m_counted.clear();
    m_intervalBytes = 0;
}

FileQueue::FileList AssetFileDownloadMultiQueue::OpenFiles() const
{
    // A copy, because DownLoadRecoverAbort walks it while CompleteHandler may erase entries of
    // curFSMap.
    FileList files;
    for (const auto& [path, file] : curFSMap)
        files.push_back(file);
    return files;
}

void AssetFileDownloadMultiQueue::PauseCurDownload()
{
    // The entries stay in both maps, so that DownLoadRecoverAbort can find the files later. A
    // download that someone else requested with a higher priority goes on.
    for (const auto& [path, loader] : curDownloaderMap)
        AssetDownloadManager::Instance()->Abort(path, c_priority);
}

void AssetFileDownloadMultiQueue::Update()
{
    CheckIntervalBytes();
    FileQueue::Update();
}

void AssetFileDownloadMultiQueue::OnDestroy()
{
    onBeginStep.Clear();
    onEndStep.Clear();
    FileQueue::OnDestroy();
}

void AssetFileDownloadMultiQueue::CheckIntervalBytes()
{
    // An interval of zero or less turns the measurement off and keeps zero out of the division
    // below.
    if (!isRuning() || m_currentFileIdx >= totalFileCount() || checkKBInterval <= 0)
        return;
    m_checkKBTime += static_cast<float>(Clock::unscaledDeltaTime());
    if (m_checkKBTime <= checkKBInterval)
        return;
    m_checkKBTime = 0;
    const std::int64_t received = bytesReceived();
    // With 5,000,000 new bytes in an interval of 10 seconds, the speed is 500,000 bytes per
    // second; times TIME_OUT_VALUE, that is what may be under way.
    m_calculateReceived = static_cast<std::int64_t>(static_cast<double>(received - m_intervalBytes) /
                                                    checkKBInterval * XWebFileClient::TIME_OUT_VALUE);
    m_intervalBytes = received;
}

void AssetFileDownloadMultiQueue::DownLoadNext()
{
    // Counts the downloads of all users of the manager, not just those of this queue. A limit of
    // -1 never blocks, and an empty manager lets the queue pass even with a limit of 0.
    const std::size_t waiting = AssetDownloadManager::Instance()->DownloadingKeys().size();
    const std::int32_t most = maxDownLoaderCount();
    if (waiting > 0 && most >= 0 && waiting >= static_cast<std::size_t>(most))
        return;
    // Must come before new requests: aborted files lie at or before m_currentFileIdx, where
    // DownLoadAddList no longer looks.
    DownLoadRecoverAbort();
    if (CheckAllCompleteDownload())
        Complete();
    else
        DownLoadAddList();
}

/// What a pause broke off goes on.
void AssetFileDownloadMultiQueue::DownLoadRecoverAbort()
{
    for (const Ref<FileStruct>& file : OpenFiles())
    {
        const Ref<AssetDownloader> recovered = AssetDownloadManager::Instance()->RecoverAbort(file->path);
        auto* loader = dynamic_cast<AssetBundleDownloader*>(recovered.get());
        if (!loader)
            continue;
        curDownloaderMap[file->path] = loader;
        if (IsExtra(file->path))
            CompleteHandler(file, *loader);
    }
}

void AssetFileDownloadMultiQueue::DownLoadAddList()
{
    const std::int32_t most = maxDownLoaderCount();
    // A limit of 5 with 3 downloaders in the map leaves 2 slots. The count is checked after each
    // file, so one file passes even when no slot is left.
    std::int64_t slots = most < 0 ? std::numeric_limits<std::int64_t>::max()
                                  : most - static_cast<std::int64_t>(curDownloaderMap.size());
    const std::int64_t budget = Budget();
    while (HasNext() && !isPause())
    {
        const Ref<FileStruct> file = m_currentFiles[static_cast<std::size_t>(m_currentFileIdx + 1)];
        // A file has to be smaller than the budget, unless nothing is running. Without that
        // exception, a 40 MiB file would never start on a budget of 30 MiB.
        if (budget <= file->size && !curDownloaderMap.empty())
            return;
        if (IsExtra(file->path))
            ++m_currentFileIdx;
        else
        {
            const Ref<AssetBundleDownloader> loader = AssetBundleDownloader::GetFile(*file, c_priority);
            if (!loader)
                return; // another kind of download has the path: wait for its end
            // Moved only once there is a downloader, so that a file whose path is taken stays the
            // next one. The maps are filled before onBeginStep, whose listeners therefore find the
            // file in them.
            ++m_currentFileIdx;
            OperateCurFSMap(*file, true);
            curDownloaderMap[file->path] = loader;
            onBeginStep.Raise(loader.get());
        }
        if (--slots <= 0)
            return;
    }
}

/// How many bytes a new file may have.
std::int64_t AssetFileDownloadMultiQueue::Budget() const
{
    if (m_intervalBytes <= 0)
        return c_unmeasuredBudget;
    // What running downloads still have to fetch is taken off: 10,000,000 less a file of 4,000,000
    // with 1,000,000 received leaves 7,000,000. The result can be negative; then a new file starts
    // only when nothing is running.
    std::int64_t budget = m_calculateReceived;
    for (const auto& [path, loader] : curDownloaderMap)
        budget -= loader->totalByteSize() - loader->bytesReceived();
    return budget;
}

void AssetFileDownloadMultiQueue::OnLoaderComplete(AssetDownloader* loader)
{
    const std::string path = loader->AssetBundleName();
    // The manager reports downloads of other code too. A requested file is settled here, a listed
    // file that someone else fetched successfully is noted as extra, and other paths are ignored.
    const auto known = totalFilesMap.find(path);
    if (const auto open = curFSMap.find(path); open != curFSMap.end())
        CompleteHandler(open->second, *loader);
    else if (known != totalFilesMap.end() && loader->state() == AssetDownloader::State::Done)
        ExtraDownload(*known->second, *loader);
    if (isRuning())
        DownLoadNext(); // its slot is free
}

void AssetFileDownloadMultiQueue::CompleteHandler(Ref<FileStruct> fs, AssetDownloader& loader)
{
    // Holds the downloader while its map entry is erased and listeners run. The file is passed by
    // value for the same reason: the caller's reference points into curFSMap. The error is copied
    // now because a restart would clear it.
    const Ref<AssetDownloader> kept = &loader;
    const std::string error = loader.Error();
    // One that was broken off says nothing about the file, even if someone has started it again meanwhile.
    const bool isKnown = loader.IsDone() || IsExtra(fs->path);
    if (loader.IsDone())
    {
        OperateCurFSMap(*fs, false);
        curDownloaderMap.erase(fs->path);
    }
    // A failed file goes back in line when HandleError returns false. A success adds its size only
    // the first time, as m_counted refuses a path it already holds; the same file may be
    // downloaded again by other code.
    if (isKnown && !error.empty())
    {
        if (!HandleError(*fs, error))
            HandOutAgain(fs);
    }
    else if (isKnown && m_counted.insert(fs->path).second)
        m_BytesReceived += fs->size;
    onEndStep.Raise(&loader);
    if (isKnown)
        CompleteHandler(fs, error);
}

/// Makes a file that failed the next one.
void AssetFileDownloadMultiQueue::HandOutAgain(const Ref<FileStruct>& fs)
{
    const auto end = FirstWaiting();
    const auto place = std::find(m_currentFiles.begin(), end, fs);
    if (place == end)
        return;
    // With A B C handed out and D waiting, a failure of A gives B C A D. The index drops from 2 to
    // 1, so A is next and B and C still count as handed out.
    std::rotate(place, place + 1, end);
    --m_currentFileIdx;
}
