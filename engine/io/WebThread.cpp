/*
 * Runs web requests on one network thread with curl's multi interface. The functions of WebThread
 * queue orders, and Loop carries them out between its rounds, so its lists need no lock. A
 * Transfer sets up curl for one job and hands status, bytes and end to the WebJob, which passes
 * them on. Jobs with a limit stand in m_limited, where FillPlaces decides which of them run, pause
 * or wait, with regard to servers that have too much to do. FinalAddress instead drives a Transfer
 * of its own on the calling thread.
 */
#include "engine/io/WebThread.h"

#include "engine/io/StartThread.h"
#include "engine/io/TaskQueue.h"
#include "engine/io/Threads.h"
#include "engine/io/WebJob.h"

#include <csignal>

#include <curl/curl.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>

namespace
{

/// Requests beyond this number wait for a connection instead of using up the descriptors of the process.
constexpr long c_maxConnections = 200;

// For a busy server.
constexpr std::chrono::milliseconds c_firstPause(500), c_maxOwnPause(2000);
constexpr std::chrono::milliseconds c_maxPause(60'000); ///< if it asks for more

// Certificates that are trusted beside the system's.
std::mutex s_authorityLock;
std::vector<std::unique_ptr<X509, decltype(&X509_free)>> s_authorities;
std::vector<std::string> s_authorityFiles;

// Called by curl for each new TLS context. The store takes its own reference to a certificate, so
// the list keeps its own.
CURLcode TrustAuthorities(CURL*, void* context, void*)
{
    X509_STORE* store = SSL_CTX_get_cert_store(static_cast<SSL_CTX*>(context));
    const std::lock_guard lock(s_authorityLock);
    for (const auto& authority : s_authorities)
        X509_STORE_add_cert(store, authority.get());
    return CURLE_OK;
}

/// The address as it may travel, with blanks and characters beyond ASCII escaped; empty if it is none.
std::string AddressOnTheWire(const std::string& url)
{
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parts(curl_url(), curl_url_cleanup);
    char* text = nullptr;
    if (curl_url_set(parts.get(), CURLUPART_URL, url.c_str(), CURLU_ALLOW_SPACE | CURLU_URLENCODE) !=
            CURLUE_OK ||
        curl_url_get(parts.get(), CURLUPART_URL, &text, 0) != CURLUE_OK)
        return {};
    const std::unique_ptr<char, decltype(&curl_free)> owner(text, curl_free);
    return text;
}

bool HasName(const std::pair<std::string, std::string>& header, std::string_view name)
{
    return header.first.size() == name.size() &&
           curl_strnequal(header.first.c_str(), name.data(), name.size());
}

/// A job in the library's hands.
class Transfer
{
public:
    explicit Transfer(std::shared_ptr<WebJob> job) : m_job(std::move(job)), m_curl(curl_easy_init())
    {
        const WebTransfer::Request& request = m_job->request;
        // Lets EndFinished find the transfer by its handle. It must stay where it is for that, so
        // Loop builds it inside the map and never copies it.
        curl_easy_setopt(m_curl, CURLOPT_PRIVATE, this);
        curl_easy_setopt(m_curl, CURLOPT_URL, AddressOnTheWire(request.url).c_str());
        curl_easy_setopt(m_curl, CURLOPT_PROTOCOLS_STR, "http,https");
        // What began in secret stays so: a redirected login would show its secrets, and believe any answer.
        const bool isSecret = curl_strnequal(request.url.c_str(), "https:", 6);
        curl_easy_setopt(m_curl, CURLOPT_REDIR_PROTOCOLS_STR, isSecret ? "https" : "http,https");
        curl_easy_setopt(m_curl, CURLOPT_FOLLOWLOCATION, 1L);
        curl_easy_setopt(m_curl, CURLOPT_MAXREDIRS, 30L);
        curl_easy_setopt(m_curl, CURLOPT_PROXY, "");
        curl_easy_setopt(m_curl, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(m_curl, CURLOPT_QUICK_EXIT, 1L); // a slow name look-up must not hold up the others
        curl_easy_setopt(m_curl, CURLOPT_BUFFERSIZE,
                         64L << 10); // larger ones are mapped anew for each transfer
        curl_easy_setopt(m_curl, CURLOPT_ERRORBUFFER, m_error);
        curl_easy_setopt(m_curl, CURLOPT_SSL_CTX_FUNCTION, TrustAuthorities);
        curl_easy_setopt(m_curl, CURLOPT_HEADERFUNCTION, OnHeader);
        curl_easy_setopt(m_curl, CURLOPT_HEADERDATA, this);
        curl_easy_setopt(m_curl, CURLOPT_WRITEFUNCTION, OnBody);
        curl_easy_setopt(m_curl, CURLOPT_WRITEDATA, this);

        if (!request.sections.empty())
        {
            m_form = curl_mime_init(m_curl);
            for (const WebTransfer::Section& section : request.sections)
            {
                curl_mimepart* part = curl_mime_addpart(m_form);
                curl_mime_name(part, section.name.c_str());
                curl_mime_data(part, section.content.data(), section.content.size());
            }
            curl_easy_setopt(m_curl, CURLOPT_MIMEPOST, m_form);
        }
        else if (request.body)
        {
            // The size is given because a body may contain zero bytes, at which curl would stop
            // otherwise. curl does not copy the body; the job's request keeps it alive.
            curl_easy_setopt(m_curl, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body->size()));
            curl_easy_setopt(m_curl, CURLOPT_POSTFIELDS, request.body->data());
            if (std::ranges::none_of(request.headers,
                                     [](auto& header) { return HasName(header, "Content-Type"); }))
                AddHeader("Content-Type: application/octet-stream");
        }
        AddHeader("Expect:"); // large posts go out at once instead of waiting for leave
        // For curl, a name with a colon and no value removes a header; the semicolon sends it
        // empty.
        for (const auto& [name, value] : request.headers)
            AddHeader(value.empty() ? name + ";" : name + ": " + value);
        curl_easy_setopt(m_curl, CURLOPT_HTTPHEADER, m_headers);
    }

    ~Transfer()
    {
        curl_easy_cleanup(m_curl);
        curl_mime_free(m_form);
        curl_slist_free_all(m_headers);
    }

    Transfer(const Transfer&) = delete;

    CURL* curl() const { return m_curl; }
    const std::shared_ptr<WebJob>& job() const { return m_job; }

    std::chrono::steady_clock::time_point lastSign() const { return m_lastSign; }

    void End(CURLcode code)
    {
        // A reply without a body never came to OnBody, so its status is passed on here.
        Begin();
        std::string failure;
        if (code != CURLE_OK)
            failure = m_error[0] ? m_error : curl_easy_strerror(code);
        m_job->End(failure, m_statusLine);
        PassOn();
    }

private:
    void AddHeader(const std::string& line) { m_headers = curl_slist_append(m_headers, line.c_str()); }

    void Begin()
    {
        if (std::exchange(m_hasBegun, true))
            return;
        // Asked at the first byte of the body or at the end, when redirections are done and the
        // status is the last one's. An unknown length is -1.
        long status = 0;
        curl_off_t length = -1;
        curl_easy_getinfo(m_curl, CURLINFO_RESPONSE_CODE, &status);
        curl_easy_getinfo(m_curl, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
        m_job->Begin(static_cast<int>(status), length);
    }

    void PassOn()
    {
        m_job->PostNews();
        // Another thread writes, as a slow disk would hold up all transfers. The task shares the
        // job, which may outlive this transfer.
        if (m_job->NeedsWriting())
            Threads::Run(
                [job = m_job]
                {
                    job->Write();
                    job->PostNews();
                });
    }

    // Keeps the status line without its line end, since the job uses it as the error text.
    static std::size_t OnHeader(const char* data, std::size_t, std::size_t size, void* self)
    {
        // Redirections bring several; the last one counts.
        if (const std::string_view line(data, size); line.starts_with("HTTP/"))
            static_cast<Transfer*>(self)->m_statusLine = line.substr(0, line.find_last_not_of(" \r\n") + 1);
        return size;
    }

    static std::size_t OnBody(const char* data, std::size_t, std::size_t size, void* self)
    {
        auto& transfer = *static_cast<Transfer*>(self);
        transfer.m_lastSign = std::chrono::steady_clock::now();
        transfer.Begin();
        // Must come before Receive: curl keeps a held-back piece and brings the same bytes again
        // after the pause, so they are neither lost nor counted twice.
        if (transfer.m_job->HasEnough())
            return CURL_WRITEFUNC_PAUSE;
        // Anything but the full size makes curl end the transfer.
        if (!transfer.m_job->Receive({data, size}))
            return 0;
        transfer.PassOn();
        return size;
    }

    const std::shared_ptr<WebJob> m_job;
    CURL* const m_curl;
    curl_mime* m_form = nullptr;
    curl_slist* m_headers = nullptr;
    std::string m_statusLine;
    char m_error[CURL_ERROR_SIZE] = "";
    bool m_hasBegun = false;
    std::chrono::steady_clock::time_point m_lastSign = std::chrono::steady_clock::now(); ///< of life
};

std::atomic<bool> s_isBusy = false;

class Loop
{
public:
    static Loop& Get()
    {
        // Never destroyed: objects that end later may still give orders, which then go nowhere.
        static Loop& s_loop = *new Loop;
        static const struct EndAtExit
        {
            ~EndAtExit() { s_loop.End(); }
        } s_endAtExit;
        return s_loop;
    }

    void Do(std::function<void()> order)
    {
        m_tasks.Add(std::move(order));
        // May be called from other threads, unlike the rest of curl's multi interface. The order
        // is queued by then, so the woken loop finds it.
        curl_multi_wakeup(m_multi);
    }

    void Start(std::shared_ptr<WebJob> job)
    {
        const WebTransfer::Request& request = job->request;
        // Without a limit a job starts at once; its delay, rank and priority have no effect.
        if (request.maxAtOnce <= 0)
            return Begin(std::move(job));
        const auto delay =
            std::chrono::duration_cast<Time::duration>(std::chrono::duration<double>(request.delay));
        m_limited.push_back(
            {job, request.rank, request.priority, ServerOf(request.url), SteadyClock::now() + delay});
        FillPlaces();
    }

    void SetPriority(WebJob* job, int rank, int priority)
    {
        const auto found = FindLimited(job);
        if (found == m_limited.end())
            return;
        found->rank = rank;
        found->priority = priority;
        FillPlaces();
    }

    void Resume(WebJob* job)
    {
        // A job whose place went to a higher rank stays paused although its body was taken;
        // FillPlaces lets it go on later.
        const auto limited = FindLimited(job);
        if (limited != m_limited.end() && limited->state == Limited::Paused)
            return;
        if (const auto found = m_transfers.find(job); found != m_transfers.end())
            curl_easy_pause(found->second.curl(), CURLPAUSE_CONT);
    }

    void Stop(WebJob* job)
    {
        if (const auto found = m_transfers.find(job); found != m_transfers.end())
        {
            // curl must let go of the handle before the transfer's destructor frees it. The job is
            // not told of an end.
            curl_multi_remove_handle(m_multi, found->second.curl());
            m_transfers.erase(found);
        }
        DropLimited(job);
    }

private:
    using SteadyClock = std::chrono::steady_clock;
    using Time = SteadyClock::time_point;
    using Transfers = std::unordered_map<WebJob*, Transfer>;

    /// A job that shares its limit with others.
    struct Limited
    {
        enum State
        {
            Waiting,
            Paused, ///< one with a higher rank has its place
            Running
        };

        std::shared_ptr<WebJob> job;
        int rank;
        int priority;
        std::string server;
        Time start; ///< not before
        State state = Waiting;

        // Rank goes first, then state in the order of the enum, then priority among waiting ones.
        // A running job of rank 1 and priority 0 stays before a waiting one of rank 1 and priority
        // 5, but behind a waiting one of rank 2.
        bool IsBefore(const Limited& other) const
        {
            return std::tuple(rank, state, state == Waiting ? priority : 0) >
                   std::tuple(other.rank, other.state, other.state == Waiting ? other.priority : 0);
        }
    };

    /// A server that has too much to do.
    struct Busy
    {
        Time end{}; ///< of the pause
        // Length of the next pause: 500, 1000, then 2000 ms for each further one.
        std::chrono::milliseconds pause = c_firstPause;
    };

    static std::string ServerOf(const std::string& url)
    {
        const size_t host = url.find("://");
        return host == url.npos ? url : url.substr(0, url.find('/', host + 3));
    }

    std::deque<Limited>::iterator FindLimited(const WebJob* job)
    {
        return std::ranges::find(m_limited, job, [](const Limited& limited) { return limited.job.get(); });
    }

    void Begin(std::shared_ptr<WebJob> job)
    {
        WebJob* const key = job.get();
        key->start = SteadyClock::now();
        Transfer& transfer = m_transfers.try_emplace(key, std::move(job)).first->second;
        curl_multi_add_handle(m_multi, transfer.curl());
    }

    /// Lets those run whose turn it is.
    void FillPlaces()
    {
        // Best first; equal ones keep their order. One pass then gives out the places, with each
        // job measured against its own limit: of three alike with a limit of 2, the first two run
        // and the third waits.
        std::ranges::stable_sort(m_limited, &Limited::IsBefore);
        const Time now = SteadyClock::now();
        m_nextStart = Time::max();
        int running = 0, lowestRank = std::numeric_limits<int>::min();
        for (Limited& limited : m_limited)
        {
            bool isNext = running < limited.job->request.maxAtOnce && limited.rank >= lowestRank;
            // A busy server or a start time holds back only jobs that have not begun. One held
            // back takes no place, so those behind it may run meanwhile.
            if (isNext && limited.state == Limited::Waiting)
            {
                const auto busy = m_busy.find(limited.server);
                const Time start = std::max(limited.start, busy == m_busy.end() ? Time() : busy->second.end);
                isNext = start <= now;
                if (!isNext)
                    m_nextStart = std::min(m_nextStart, start);
            }
            running += isNext;
            // Once a job of positive rank runs, lower ranks get no place: with ranks 2 and 1, the
            // job of rank 1 must pause or wait even if there is room.
            if (isNext && limited.rank > 0)
                lowestRank = limited.rank;
            SetRunning(limited, isNext);
        }
    }

    void SetRunning(Limited& limited, bool isRunning)
    {
        limited.job->isWaiting = !isRunning;
        if (isRunning == (limited.state == Limited::Running))
            return;
        // Whoever is not waiting has a transfer, so at() finds it. A paused one keeps that
        // transfer and goes on where it stopped.
        if (limited.state != Limited::Waiting)
            curl_easy_pause(m_transfers.at(limited.job.get()).curl(),
                            isRunning ? CURLPAUSE_CONT : CURLPAUSE_RECV);
        else if (isRunning)
            Begin(limited.job);
        else
            return;
        limited.state = isRunning ? Limited::Running : Limited::Paused;
        if (!isRunning)
            limited.job->hasYielded = true;
    }

    void DropLimited(const WebJob* job)
    {
        const auto found = FindLimited(job);
        if (found == m_limited.end())
            return;
        // Before FillPlaces, which would otherwise look for a transfer that End and Stop have
        // already removed.
        m_limited.erase(found);
        FillPlaces();
    }

    /// A busy server gets a pause, which grows until it gives something out again.
    void NoteStatus(const WebJob* job, CURL* curl)
    {
        const auto limited = FindLimited(job);
        if (limited == m_limited.end())
            return;
        long status = 0;
        curl_off_t wanted = 0; // seconds
        curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
        curl_easy_getinfo(curl, CURLINFO_RETRY_AFTER, &wanted);
        const bool isBusy = WebTransfer::IsBusyStatus(int(status));
        if (!isBusy && !m_busy.contains(limited->server))
            return;
        Busy& busy = m_busy[limited->server];
        const Time now = SteadyClock::now();
        // Three refusals that arrive together thus cause one pause of 500 ms, not three growing
        // ones.
        if (now < busy.end)
            return; // it was asked before the pause
        if (!isBusy)
        {
            m_busy.erase(limited->server);
            return;
        }
        // If the next pause would be 1000 ms and the server refuses more than 1000 ms after the
        // last one ended, it begins with 500 again.
        if (now > busy.end + busy.pause)
            busy.pause = c_firstPause; // the last rush is over
        // With an own pause of 500 ms, a server that asks for nothing gets 500 ms, one that asks
        // for 10 s gets 10 s and one that asks for 300 s gets 60 s. The inner limit of 3600 keeps
        // the conversion to milliseconds from overflowing.
        busy.end =
            now + std::clamp<std::chrono::milliseconds>(
                      std::chrono::seconds(std::min<curl_off_t>(wanted, 3600)), busy.pause, c_maxPause);
        busy.pause = std::min(2 * busy.pause, c_maxOwnPause);
    }

    Loop()
    {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        m_multi = curl_multi_init();
        m_thread = StartThread([this] { Run(); });
    }

    void End()
    {
        Do([this] { m_isEnding = true; });
        m_thread.join();
    }

    void Run()
    {
        // Writing to a connection that the other side has closed may raise SIGPIPE, which would
        // end the process. Blocked in this thread, it leaves only a failed write.
        sigset_t brokenPipe;
        sigemptyset(&brokenPipe);
        sigaddset(&brokenPipe, SIGPIPE);
        pthread_sigmask(SIG_BLOCK, &brokenPipe, nullptr);
        curl_multi_setopt(m_multi, CURLMOPT_MAX_TOTAL_CONNECTIONS, c_maxConnections);

        while (!m_isEnding)
        {
            int running = 0;
            curl_multi_perform(m_multi, &running);
            EndFinished();
            EndSilent();
            if (m_nextStart <= SteadyClock::now())
                FillPlaces();
            s_isBusy = !m_transfers.empty() || !m_limited.empty(); // before the poll, which may last
            curl_multi_poll(m_multi, nullptr, 0, PollTime(), nullptr);
            m_tasks.Run();
        }
    }

    bool areConnectionsScarce() const { return m_transfers.size() > size_t(c_maxConnections); }

    void EndSilent()
    {
        if (!areConnectionsScarce())
            return;
        // The check above also makes sure that there is one. At most one goes in a round; PollTime
        // shortens the wait so that the next round comes soon.
        const auto silent = std::ranges::min_element(
            m_transfers, {}, [](const Transfers::value_type& entry) { return entry.second.lastSign(); });
        const std::chrono::duration<double> silence = SteadyClock::now() - silent->second.lastSign();
        if (silence.count() < WebThread::maxSilence)
            return;
        End(silent->second, CURLE_OPERATION_TIMEDOUT);
    }

    void End(Transfer& transfer, CURLcode code)
    {
        // Held here, because the job is still needed after its transfer is erased.
        const std::shared_ptr<WebJob> job = transfer.job();
        curl_multi_remove_handle(m_multi, transfer.curl());
        // Asks the handle and the job's entry in m_limited, so it comes before both are gone.
        NoteStatus(job.get(), transfer.curl());
        transfer.End(code);
        m_transfers.erase(job.get());
        DropLimited(job.get());
    }

    /// Milliseconds until something may begin or has been silent for too long.
    int PollTime() const
    {
        const std::chrono::milliseconds longest(areConnectionsScarce() ? 100 : 60'000);
        if (m_nextStart == Time::max())
            return int(longest.count());
        // Rounded up: 0.4 ms left gives 1, where 0 would make the loop spin until the time comes.
        // A time already past gives 0.
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(m_nextStart - SteadyClock::now());
        return int(std::clamp<std::chrono::milliseconds>(left, {}, longest).count());
    }

    void EndFinished()
    {
        int left = 0;
        while (const CURLMsg* message = curl_multi_info_read(m_multi, &left))
        {
            Transfer* transfer = nullptr;
            curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
            // The result is read before End removes the handle, which makes the message invalid.
            End(*transfer, message->data.result);
        }
    }

    CURLM* m_multi;
    TaskQueue m_tasks;
    Transfers m_transfers;
    std::deque<Limited> m_limited;                ///< in order of their turns
    std::unordered_map<std::string, Busy> m_busy; ///< by server
    Time m_nextStart = Time::max();               ///< of one that has a place and waits for its time
    bool m_isEnding = false;
    std::thread m_thread;
};

} // namespace

bool WebThread::IsBusy()
{
    return s_isBusy;
}

void WebThread::Prepare()
{
    Loop::Get();
}

void WebThread::Start(std::shared_ptr<WebJob> job)
{
    s_isBusy = true;
    Loop::Get().Do([job = std::move(job)] { Loop::Get().Start(job); });
}

// Only queues, as TakeBody calls it with the job's lock held. The order keeps the job alive until
// it is carried out.
void WebThread::Resume(std::shared_ptr<WebJob> job)
{
    Loop::Get().Do([job = std::move(job)] { Loop::Get().Resume(job.get()); });
}

void WebThread::SetPriority(std::shared_ptr<WebJob> job, int rank, int priority)
{
    Loop::Get().Do([job = std::move(job), rank, priority]
                   { Loop::Get().SetPriority(job.get(), rank, priority); });
}

void WebThread::Stop(std::shared_ptr<WebJob> job)
{
    Loop::Get().Do([job = std::move(job)] { Loop::Get().Stop(job.get()); });
}

Result<void> WebTransfer::SetCertificateAuthority(const std::string& file)
{
    const std::unique_ptr<BIO, decltype(&BIO_free)> source(BIO_new_file(file.c_str(), "r"), BIO_free);
    // Takes the first certificate of the file. It serves connections whose TLS context is made
    // later.
    X509* authority = source ? PEM_read_bio_X509(source.get(), nullptr, nullptr, nullptr) : nullptr;
    if (!authority)
        return Failure{file + ": no certificate"};
    const std::lock_guard lock(s_authorityLock);
    s_authorities.emplace_back(authority, X509_free);
    s_authorityFiles.push_back(file);
    return {};
}

std::vector<std::string> WebTransfer::CertificateAuthorities()
{
    const std::lock_guard lock(s_authorityLock);
    return s_authorityFiles;
}

std::string WebTransfer::FinalAddress(const std::string& url, const std::atomic<bool>& stop)
{
    // With a limit of 0 bytes Receive refuses the first piece, so the transfer follows the
    // redirections and then stops without loading the page.
    const Transfer transfer(std::make_shared<WebJob>(Request{.url = url, .maxBytes = 0}));
    // curl calls the progress function only with this set. A nonzero result, here the raised flag,
    // breaks the transfer off.
    curl_easy_setopt(transfer.curl(), CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(transfer.curl(), CURLOPT_XFERINFODATA, &stop);
    curl_easy_setopt(
        transfer.curl(), CURLOPT_XFERINFOFUNCTION,
        +[](void* flag, curl_off_t, curl_off_t, curl_off_t, curl_off_t) -> int
        { return static_cast<const std::atomic<bool>*>(flag)->load(); });
    curl_easy_perform(transfer.curl()); // ends with the first byte
    const char* place = nullptr;
    curl_easy_getinfo(transfer.curl(), CURLINFO_EFFECTIVE_URL, &place);
    // Only an address reached over https replaces the given one; a redirection to another http
    // address gives url back. The text belongs to the handle and is copied before transfer is
    // destroyed.
    return place && curl_strnequal(place, "https:", 6) ? place : url;
}
