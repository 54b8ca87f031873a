/*
 * Downloads a list strictly one file at a time. DownLoadNext opens the next file, gets its
 * downloader and follows it; OnLoaderComplete settles the file and calls DownLoadNext again.
 * m_isOpen means that the current file is not settled yet: it stays set through a pause or a
 * retry, while m_currentDownloader may be null.
 */
#include "client/assets/AssetFileDownloadQueue.h"

#include "client/assets/AssetBundleDownloader.h"
#include "client/assets/AssetDownloadManager.h"
#include "engine/objects/Register.h"

using namespace AssetManagement;

REGISTER(AssetFileDownloadQueue, FileQueue)
{
    c.Constructor();
    c.Callback<&AssetFileDownloadQueue::onBeginStep>("onBeginStep");
    c.Callback<&AssetFileDownloadQueue::onEndStep>("onEndStep");
    c.Property<&AssetFileDownloadQueue::totalFiles>("totalFiles");
    c.Property<&AssetFileDownloadQueue::currentFS>("currentFS");
    c.Property<&AssetFileDownloadQueue::currentDownloader>("currentDownloader");
    c.Operation<&AssetFileDownloadQueue::SetFiles>("SetFiles");
    c.Operation<&AssetFileDownloadQueue::ExtraDownload>("ExtraDownload");
    c.Operation<&AssetFileDownloadQueue::CheckContainsExtra>("CheckContainsExtra");
}

namespace
{
constexpr std::int32_t c_priority = -2; ///< after all that the game waits for
}

AssetFileDownloadQueue* AssetFileDownloadQueue::SetFiles(FileList files)
{
    // Comes before the new list is stored, because the abort needs the path of the old current
    // file.
    PauseCurDownload();
    // A download that has not begun belongs to the old list.
    Follow(false);
    m_currentDownloader = nullptr;
    m_isOpen = false;
    m_currentFiles = std::move(files);
    RecalcInit();
    return this;
}

void AssetFileDownloadQueue::ExtraDownload(const std::string& path)
{
    AddExtra(path);
    if (m_currentFS && m_currentFS->path == path)
        PauseCurDownload();
}

std::int64_t AssetFileDownloadQueue::bytesReceived() const
{
    // The downloader stays set after its file is complete, when the size is already in the sum.
    // Without m_isOpen, a finished file of 200 bytes would count as 400.
    return m_BytesReceived + (m_isOpen && m_currentDownloader ? m_currentDownloader->bytesReceived() : 0);
}

FileQueue::FileList AssetFileDownloadQueue::OpenFiles() const
{
    return m_isOpen ? FileList{m_currentFS} : FileList();
}

void AssetFileDownloadQueue::PauseCurDownload()
{
    if (!m_currentDownloader)
        return;
    AssetDownloadManager::Instance()->Abort(m_currentFS->path, c_priority);
    if (!m_currentDownloader->IsAbort()) // it is there, or another user wants it sooner
        return;
    // m_isOpen is left set, so DownLoadNext asks for the same file again instead of the next one.
    Follow(false);
    m_currentDownloader = nullptr;
}

void AssetFileDownloadQueue::Follow(bool follow)
{
    if (!m_currentDownloader)
        return;
    // Removed first in either case, so following the same downloader again, as after a retry, does
    // not call the listeners twice.
    m_currentDownloader->onProgress.Remove(this, &AssetFileDownloadQueue::OnLoaderProgress);
    m_currentDownloader->onComplete.Remove(this, &AssetFileDownloadQueue::OnLoaderComplete);
    if (!follow)
        return;
    m_currentDownloader->onProgress.Add(this, &AssetFileDownloadQueue::OnLoaderProgress);
    m_currentDownloader->onComplete.Add(this, &AssetFileDownloadQueue::OnLoaderComplete);
}

void AssetFileDownloadQueue::DownLoadNext()
{
    if (m_currentDownloader && !m_currentDownloader->IsDone() && !m_currentDownloader->IsAbort())
        return;
    // True after a pause, when the file is open without a finished downloader; onBeginStep is then
    // not repeated. A retry after an error has a finished one and raises it again.
    const bool isResumed = m_isOpen && !(m_currentDownloader && m_currentDownloader->IsDone());
    if (!m_isOpen)
    {
        if (!HasNext())
            return Complete();
        m_currentFS = m_currentFiles[static_cast<std::size_t>(++m_currentFileIdx)];
        m_isOpen = true;
        if (IsExtra(m_currentFS->path))
            return CompleteHandler(true);
    }
    // One that was broken off comes back from the download manager.
    m_currentDownloader = AssetBundleDownloader::GetFile(*m_currentFS, c_priority);
    // A file that was already open skipped the check above and may have been noted as extra during
    // the pause.
    if (IsExtra(m_currentFS->path))
        return CompleteHandler(true);
    Follow(true);
    if (!isResumed)
        onBeginStep.Raise();
}

void AssetFileDownloadQueue::OnDestroy()
{
    Follow(false);
    onBeginStep.Clear();
    onEndStep.Clear();
    FileQueue::OnDestroy();
}

void AssetFileDownloadQueue::OnLoaderComplete()
{
    if (!m_currentDownloader) // an earlier listener has made the queue let go of it
        return;
    if (m_currentDownloader->IsDone())
        CompleteHandler(m_currentDownloader->Error().empty());
    else
        m_currentDownloader = nullptr; // broken off: the next step asks for it again
    onEndStep.Raise();
    if (isRuning())
        DownLoadNext(); // its slot is free
}

void AssetFileDownloadQueue::CompleteHandler(bool right)
{
    // Extra files arrive here with true and perhaps no downloader, so the error is read only on
    // failure. If HandleError returns true, the file is closed without adding its size and the
    // queue moves on.
    if (right)
        m_BytesReceived += m_currentFS->size;
    else if (!HandleError(*m_currentFS, m_currentDownloader->Error()))
        return; // it is asked for again after the pause
    m_isOpen = false;
}
