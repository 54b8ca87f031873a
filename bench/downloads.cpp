// uses client/assets tools/server

#include "bench/Measure.h"
#include "client/assets/AssetFileDownloadMultiQueue.h"
#include "client/assets/AssetManager.h"
#include "client/assets/DefaultAssetLoaderOptions.h"
#include "client/core/AssetDefine.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "engine/io/OrThrow.h"
#include "engine/io/TcpSocket.h"
#include "engine/io/Threads.h"
#include "engine/io/WebTransfer.h"
#include "engine/objects/Frame.h"
#include "engine/objects/SceneObject.h"
#include "tests/support/ScratchFolder.h"
#include "tools/server/WebServer.h"

#include <cstdio>
#include <future>

namespace
{

constexpr int c_files = 2000;
constexpr size_t c_fileSize = 64 << 10;
constexpr int c_atOnce = 8;

/// Fetches all files, so many at once.
void Download(const WebServer& server, const ScratchFolder& folder, int atOnce)
{
    // Plain integers without a lock: start and onDone have to run on this thread, which the loop
    // at the end sees to by running what was posted.
    int next = 0, done = 0;
    // The deque is never resized, so the references that the lambdas keep to its elements stay
    // valid.
    std::deque<WebTransfer> transfers(atOnce);
    for (WebTransfer& transfer : transfers)
    {
        const auto start = [&]
        {
            const std::string name = std::to_string(next++);
            transfer.Start({.url = server.address() + "/" + name, .file = folder / name});
        };
        // Takes a copy of start, because the local one ends with this turn of the loop while the
        // callback is still to come. The counters are taken by reference and outlive it.
        transfer.onDone = [&, start]
        {
            if (!transfer.error().empty())
                std::printf("%s\n", transfer.error().c_str());
            // A failed file counts too; otherwise the loop below would wait for ever.
            done++;
            // Each end starts one more file, so with atOnce at 8 there are eight under way until
            // the numbers run out. With all 2,000 started at once, nothing is left to start here.
            if (next < c_files)
                start();
        };
        start();
    }
    while (done < c_files)
    {
        // Sleeps until something is posted, for a second at most, so waiting costs hardly any
        // processor time.
        MainThread::WaitForPost(std::chrono::seconds(1));
        MainThread::RunPosted();
    }
}

/// The same by hand: one thread a connection, no more than the bytes need.
void DownloadByHand(const WebServer& server, const ScratchFolder& folder)
{
    // Shared by the eight threads. Each increment hands out a number once, and a thread stops when
    // it draws one past the last file.
    std::atomic<int> next = 0;
    std::vector<std::thread> threads;
    for (int i = 0; i < c_atOnce; i++)
        threads.emplace_back(
            [&]
            {
                // One connection serves all files of its thread, so connecting is paid for eight
                // times and not 2,000 times.
                const auto socket = std::make_shared<TcpSocket>();
                std::promise<void> connected;
                socket->ConnectAsync("127.0.0.1", server.port(),
                                     [&](std::error_code) { connected.set_value(); });
                // The callback refers to the local promise, so the thread must not go on before it
                // has been called.
                connected.get_future().wait();
                std::vector<uint8_t> buffer(128 << 10);
                for (int file; (file = next++) < c_files;)
                {
                    const std::string name = std::to_string(file);
                    (void)socket->Send("GET /" + name + " HTTP/1.1\r\n\r\n");
                    std::string reply;
                    size_t head = 0;
                    // A head of 0 means that the blank line after the headers has not come yet,
                    // and then the length says nothing. Once it is found, say at 200 bytes, the
                    // loop goes on until 200 + 65,536 bytes are there.
                    while (reply.size() < head + c_fileSize || head == 0)
                    {
                        reply.append(reinterpret_cast<char*>(buffer.data()), *socket->Receive(buffer));
                        if (const size_t end = reply.find("\r\n\r\n"); head == 0 && end != reply.npos)
                            head = end + 4;
                    }
                    // Only the body is written, from head onwards, as the other side's files have
                    // no headers either.
                    std::FILE* to = std::fopen((folder / name).c_str(), "wb");
                    std::fwrite(reply.data() + head, 1, c_fileSize, to);
                    std::fclose(to);
                }
            });
    for (std::thread& thread : threads)
        thread.join();
}

using namespace AssetManagement;

/// The limits of the game as it ships.
class Options : public DefaultAssetLoaderOptions
{
public:
    std::int32_t GetDownLoaderMaxNum() const override { return 2; }
    std::int32_t GetLaunchDownLoaderMaxNum() const override { return 5; }
};

/// Through the client's download queue, with digests, at the pace that players have.
void DownloadInQueue(const FileQueue::FileList& files)
{
    constexpr auto c_frame = std::chrono::microseconds(33'333);
    auto* queue = AssetManager::Instance()->AddComponent<AssetFileDownloadMultiQueue>();
    queue->SetFiles(files)->StartDownload();
    // The next time is counted from the last planned one and not from the end of the frame. After
    // a slow frame the sleep is shorter or left out, so the pace holds on average.
    for (auto next = std::chrono::steady_clock::now(); !queue->isDone();)
    {
        std::this_thread::sleep_until(next += c_frame);
        Frame::Run(1 / 30.0);
    }
    // A download with errors ends the run, as missing files would make it look fast.
    if (queue->errorCount() > 0)
        throw std::runtime_error(queue->error());
    // Each round adds a component of its own, so the old one must not stay behind and take part in
    // later frames.
    DestroyNow(queue);
}

/// The command-line tool, without digests.
void DownloadByCurl(const std::string& list)
{
    // The flag --fail turns an HTTP error into a failed exit code, which the next line relies on.
    // The config file lists a url and an output for each file.
    const std::string command = "curl --silent --fail --no-progress-meter --parallel --config " + list;
    if (std::system(command.c_str()) != 0)
        throw std::runtime_error("curl failed");
}

void AgainstCurl(const WebServer& server, const ScratchFolder& source, int count)
{
    const ScratchFolder folder;
    Files::SetRoots({.persistentData = folder.path()});
    AssetDefine::Reset();
    AssetDefine::RemoteDownloadUrl = server.address() + "/";
    AssetDefine::RemoteSpareUrls = {AssetDefine::RemoteDownloadUrl};
    AssetManager::Instance()->Initialize(New<Options>());
    const std::string saved = AssetDefine::ExternalSDCardsPath();
    FileQueue::FileList files;
    std::string list;
    for (int i = 0; i < count; i++)
    {
        auto file = New<XAssetsFiles::FileStruct>();
        file->path = std::to_string(i);
        // Worked out from the source files before the timing starts.
        file->md5 = *Files::Md5(source / file->path);
        file->size = c_fileSize;
        files.push_back(file);
        // curl writes to the same folder and names as the queue, so both sides put the same files
        // in the same place.
        list += "url = " + server.address() + "/" + file->path + "\noutput = " + saved + file->path + "\n";
    }
    OrThrow(Files::Write(folder / "list", list));
    // Each round starts with an empty folder, as a player's download does: a file that is there is not replaced.
    const auto seconds = [&saved](const std::function<void()>& download)
    {
        OrThrow(Files::DeleteTree(saved));
        OrThrow(Files::CreateFolders(saved));
        // The clock starts after the folder has been emptied, so clean-up is not charged to either
        // side.
        const auto start = std::chrono::steady_clock::now();
        download();
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    };
    // Higher than any real time, so the first round replaces it. The best of five is kept, since
    // disturbances only add time, and taking turns lets a slow spell hit both sides.
    double queue = 1e9, curl = 1e9;
    for (int round = 0; round < 5; round++)
    {
        queue = std::min(queue, seconds([&] { DownloadInQueue(files); }));
        curl = std::min(curl, seconds([&] { DownloadByCurl(folder / "list"); }));
    }
    // No player's line is faster than a gigabit a second, whatever this machine's own network gives.
    const double line = count * c_fileSize * 8 / 1e9;
    // For 2,000 files the line takes 2,000 * 65,536 * 8 bits at a gigabit a second, about 1,049
    // ms; for 200 files it is about 105 ms.
    std::printf("  %.0f ms against %.0f ms, %.0f ms over a line of a gigabit\n", queue * 1e3, curl * 1e3,
                line * 1e3);
    // The slower of curl and the line is the yardstick: where curl beats a gigabit, the queue is
    // only asked to keep up with the line.
    Report(std::to_string(count) +
               " through the client's queue at 30 frames a second, against curl --parallel "
               "or that line",
           queue / std::max(curl, line), 1.5);
}

} // namespace

int main()
{
    // In memory where the system has a place for that: a disk may take seconds now and then, for either side.
    if (std::filesystem::exists("/dev/shm"))
        setenv("TMPDIR", "/dev/shm", 0);
    // Made after TMPDIR is set, so that the setting can reach them. A TMPDIR that was there before
    // is kept, as the last argument of setenv is 0.
    const ScratchFolder source, folder;
    // Each file is filled with one byte, the low eight bits of its number: file 300 holds the byte
    // 44.
    for (int i = 0; i < c_files; i++)
        if (!Files::Write(source / std::to_string(i), std::string(c_fileSize, char(i))))
            return 1;
    WebServer server;
    server.AddFolder("/", source.path());

    const auto byHand = [&] { DownloadByHand(server, folder); };
    // Takes the number by copy, because the parameter is gone by the time the returned lambda
    // runs.
    const auto download = [&](int atOnce) { return [&, atOnce] { Download(server, folder, atOnce); }; };
    // Processor time: on a busy machine, eight threads by hand would get eight times the share of one.
    const auto cost = [](const std::function<void()>& work)
    {
        const double start = ProgramSeconds();
        work();
        return ProgramSeconds() - start;
    };
    double many = 1e9, plain = 1e9;
    for (int round = 0; round < 5; round++)
    {
        // 2,000 transfers at once on this side, eight threads with blocking sockets on the other.
        // Both fetch the same files into the same folder.
        many = std::min(many, cost(download(c_files)));
        plain = std::min(plain, cost(byHand));
    }
    std::printf("  %.0f ms of all threads against %.0f ms\n", many * 1e3, plain * 1e3);
    Report("2,000 files of 64 KiB at once, against plain sockets", many / plain, 3);
    // These are times by the clock, unlike the processor times above, and show what fetching by
    // eights changes.
    std::printf("  %.0f ms, %.0f ms by eights\n", SecondsFor(download(c_files)) * 1e3,
                SecondsFor(download(c_atOnce)) * 1e3);
    for (int count : {200, c_files})
        AgainstCurl(server, source, count);
    return Verdict();
}
