/*
 * Keeps the order, the byte counts and the state of a download list, while derived queues do the
 * transfers. RecalcInit and RecalcInitAdd arrange the list so that files already handed out come
 * first and the waiting ones follow by falling priority, with m_currentFileIdx on the last one
 * handed out. After StartDownload, each Update fetches small files ahead and then lets
 * DownLoadNext hand out work, until Pause or Complete ends the run.
 */
#include "client/assets/FileQueue.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace AssetManagement;

REGISTER(Stopwatch, Counted)
{
    c.Property<&Stopwatch::seconds>("seconds");
}

REGISTER(FileQueue, Component)
{
    c.Field<&FileQueue::errorPause>("errorPause", Marks::ReadWrite);
    c.Callback<&FileQueue::onProgress>("onProgress");
    c.Callback<&FileQueue::onComplete>("onComplete");
    c.Field<&FileQueue::m_Stopwatch>("m_Stopwatch", Marks::ReadWrite);
    c.Field<&FileQueue::exJoinList>("exJoinList", Marks::ReadWrite);
    c.Property<&FileQueue::bytesReceived, &FileQueue::setBytesReceived>("bytesReceived");
    c.Property<&FileQueue::bytesTotal>("bytesTotal");
    c.Property<&FileQueue::bytesReceivedError>("bytesReceivedError");
    c.Property<&FileQueue::downloadSpeed>("downloadSpeed");
    c.Property<&FileQueue::progress>("progress");
    c.Property<&FileQueue::currentFiles>("currentFiles");
    c.Property<&FileQueue::currentFileIdx>("currentFileIdx");
    c.Property<&FileQueue::totalFileCount>("totalFileCount");
    c.Property<&FileQueue::error>("error");
    c.Property<&FileQueue::errors>("errors");
    c.Property<&FileQueue::errorCount>("errorCount");
    c.Property<&FileQueue::isDone>("isDone");
    c.Property<&FileQueue::isPause>("isPause");
    c.Property<&FileQueue::isRuning>("isRuning");
    c.Operation<&FileQueue::StartDownload>("StartDownload", {std::int64_t(-1)});
    c.Operation<&FileQueue::Pause>("Pause");
}

namespace
{
constexpr std::size_t c_maxAhead = 128; ///< what a fast line brings from one frame to the next
constexpr std::int64_t c_bytesAhead = 8 << 20;

// Has to stay a strict comparison: with `>=`, equal priorities would break the ordering that the
// sort requires.
bool FileComparer(const Ref<FileQueue::FileStruct>& a, const Ref<FileQueue::FileStruct>& b)
{
    return a->priority > b->priority;
}

bool Contains(const FileQueue::FileList& files, const Ref<FileQueue::FileStruct>& file)
{
    return std::find(files.begin(), files.end(), file) != files.end();
}

std::int64_t SizeOf(const FileQueue::FileList& files)
{
    std::int64_t size = 0;
    for (const Ref<FileQueue::FileStruct>& file : files)
        size += file->size;
    return size;
}
} // namespace

Stopwatch::Stopwatch() : m_start(Clock::realTime()) {}

double Stopwatch::seconds() const
{
    return Clock::realTime() - m_start;
}

std::int64_t FileQueue::downloadSpeed() const
{
    const double seconds = m_Stopwatch ? m_Stopwatch->seconds() : 0;
    // 0 before the first start and while no time has passed, which avoids a division by zero.
    return seconds > 0 ? static_cast<std::int64_t>(static_cast<double>(bytesReceived()) / seconds) : 0;
}

// Failed files count like received ones, so a list with errors still reaches its end: 60 bytes
// received and 40 failed of 100 give 1. A list without bytes has no ratio and jumps from 0 to 1
// when it is done.
float FileQueue::progress() const
{
    if (m_bytesTotal <= 0)
        return m_isDone ? 1.0f : 0.0f;
    // What came from elsewhere meanwhile may belong to another list.
    return std::min(
        1.0f, static_cast<float>(double(bytesReceived() + m_bytesReceivedError) / double(m_bytesTotal)));
}

void FileQueue::StartDownload(std::int8_t)
{
    // A second start must not reset the errors and the stopwatch of a running queue.
    if (m_isRunning)
        return;
    m_isDone = m_isPause = false;
    m_isRunning = true;
    m_error.clear();
    m_Stopwatch = New<Stopwatch>();
}

void FileQueue::Pause()
{
    if (m_isPause)
        return;
    // The flags change first, so that whatever PauseCurDownload sets off already finds the queue
    // paused.
    m_isPause = true;
    m_isRunning = false;
    m_ahead.clear();
    PauseCurDownload();
}

void FileQueue::RecalcInit()
{
    m_bytesReceivedError = m_BytesReceived = 0;
    m_errors.clear();
    m_bytesTotal = SizeOf(m_currentFiles);
    // Both this sort and the partition below are stable: equal priorities keep their order, and
    // the waiting files stay sorted after the open ones are moved to the front.
    std::ranges::stable_sort(m_currentFiles, FileComparer);
    // Files of an earlier list that are still downloading count as handed out.
    const FileList open = OpenFiles();
    const auto next = std::stable_partition(m_currentFiles.begin(), m_currentFiles.end(),
                                            [&open](const auto& file) { return Contains(open, file); });
    // Two open files give index 1, none gives -1.
    m_currentFileIdx = static_cast<std::int32_t>(next - m_currentFiles.begin()) - 1;
}

void FileQueue::RecalcInitAdd(const FileList& files)
{
    const FileList open = OpenFiles();
    // Completed files drop out of the list here, but their bytes stay in the totals.
    FileList list(FirstWaiting(), m_currentFiles.end());
    for (const Ref<FileStruct>& file : files)
    {
        if (Contains(open, file) || Contains(list, file))
            continue;
        list.push_back(file);
        // A file that failed earlier is part of m_bytesTotal already, so a new attempt only takes
        // its size back from the errors.
        if (m_errors.erase(file->path) > 0)
            m_bytesReceivedError -= file->size;
        else
            m_bytesTotal += file->size;
    }
    std::ranges::stable_sort(list, FileComparer);
    // Open files go in front whatever their priority, because everything up to m_currentFileIdx
    // counts as handed out.
    list.insert(list.begin(), open.begin(), open.end());
    m_currentFiles = std::move(list);
    m_currentFileIdx = static_cast<std::int32_t>(open.size()) - 1;
}

void FileQueue::Update()
{
    if (!m_isRunning)
        return;
    FetchAhead();
    DownLoadNext();
}

/// Downloads small files ahead, without waiting for the next frame between them.
void FileQueue::FetchAhead()
{
    std::int64_t bytes = 0;
    // The map is refilled from the old one, so entries that are no longer among the next files are
    // released with `before`.
    auto before = std::exchange(m_ahead, {});
    for (auto next = FirstWaiting(); next != m_currentFiles.end() && m_ahead.size() < c_maxAhead; ++next)
    {
        const FileStruct& file = **next;
        // The first file that exceeds the limit ends the search, even if smaller ones follow: of 5
        // MiB and then 4 MiB, only the first is fetched ahead.
        if ((bytes += file.size) > c_bytesAhead)
            return;
        if (auto known = before.extract(file.path))
        {
            // Null entries are carried over too, which keeps GetFileAhead from being called for
            // the same file in every frame.
            if (known.mapped() && !known.mapped()->IsLoading())
                known.mapped()->TravelAhead(file.priority);
            m_ahead.insert(std::move(known));
        }
        else if (!IsExtra(file.path))
            m_ahead.emplace(file.path, AssetBundleDownloader::GetFileAhead(file));
    }
}

void FileQueue::OnDestroy()
{
    onProgress.Clear();
    onComplete.Clear();
}

bool FileQueue::IsExtra(const std::string& path) const
{
    return std::find(exJoinList.begin(), exJoinList.end(), path) != exJoinList.end();
}

bool FileQueue::AddExtra(const std::string& path)
{
    if (IsExtra(path))
        return false;
    exJoinList.push_back(path);
    return true;
}

FileQueue::FileList::iterator FileQueue::FirstWaiting()
{
    // A script may have shortened the list.
    return m_currentFiles.begin() + std::min(m_currentFileIdx + 1, totalFileCount());
}

void FileQueue::Complete()
{
    // The state is final before the event, so a handler can start the queue again; StartDownload
    // would ignore it while the queue is marked as running.
    m_isDone = true;
    m_isPause = m_isRunning = false;
    onComplete.Raise();
}

bool FileQueue::HandleError(const FileStruct& file, const std::string& error)
{
    m_error += error + "\n";
    // Pausing returns before the file is booked as failed, so errors() and the error bytes do not
    // change.
    if (errorPause)
    {
        Pause();
        return false;
    }
    AddError(file.path, error);
    m_bytesReceivedError += file.size;
    return true;
}
