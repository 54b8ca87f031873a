#include "engine/io/WebThread.h"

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

// Certificates that are trusted beside the system's.
std::mutex s_authorityLock;
std::vector<std::unique_ptr<X509, decltype(&X509_free)>> s_authorities;
std::vector<std::string> s_authorityFiles;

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
        curl_easy_setopt(m_curl, CURLOPT_BUFFERSIZE, 128L << 10);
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
            curl_easy_setopt(m_curl, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body->size()));
            curl_easy_setopt(m_curl, CURLOPT_POSTFIELDS, request.body->data());
            if (std::ranges::none_of(request.headers,
                                     [](auto& header) { return HasName(header, "Content-Type"); }))
                AddHeader("Content-Type: application/octet-stream");
        }
        AddHeader("Expect:"); // large posts go out at once instead of waiting for leave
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
    WebJob* job() const { return m_job.get(); }

    void End(CURLcode code)
    {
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
        long status = 0;
        curl_off_t length = -1;
        curl_easy_getinfo(m_curl, CURLINFO_RESPONSE_CODE, &status);
        curl_easy_getinfo(m_curl, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
        m_job->Begin(static_cast<int>(status), length);
    }

    void PassOn()
    {
        m_job->PostNews();
        if (m_job->NeedsWriting())
            Threads::Run(
                [job = m_job]
                {
                    job->Write();
                    job->PostNews();
                });
    }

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
        transfer.Begin();
        if (transfer.m_job->HasEnough())
            return CURL_WRITEFUNC_PAUSE;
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
        curl_multi_wakeup(m_multi);
    }

    void Start(std::shared_ptr<WebJob> job)
    {
        if (job->request.maxAtOnce <= 0)
            return Begin(std::move(job));
        const int priority = job->request.priority;
        Wait({std::move(job), priority});
        BeginWaiting();
    }

    void SetPriority(WebJob* job, int priority)
    {
        const auto found = FindWaiting(job);
        if (found == m_waiting.end())
            return;
        Waiting waiting = std::move(*found);
        waiting.priority = priority;
        m_waiting.erase(found);
        Wait(std::move(waiting));
    }

    void Resume(WebJob* job)
    {
        if (const auto found = m_transfers.find(job); found != m_transfers.end())
            curl_easy_pause(found->second.curl(), CURLPAUSE_CONT);
    }

    void Stop(WebJob* job)
    {
        if (const auto found = FindWaiting(job); found != m_waiting.end())
            m_waiting.erase(found);
        if (const auto found = m_transfers.find(job); found != m_transfers.end())
        {
            curl_multi_remove_handle(m_multi, found->second.curl());
            Forget(found);
        }
    }

private:
    using Transfers = std::unordered_map<WebJob*, Transfer>;
    struct Waiting
    {
        std::shared_ptr<WebJob> job;
        int priority;
    };

    void Wait(Waiting waiting)
    {
        const auto before = [](const Waiting& one, const Waiting& other)
        { return one.priority > other.priority; };
        m_waiting.insert(std::upper_bound(m_waiting.begin(), m_waiting.end(), waiting, before), waiting);
    }

    std::deque<Waiting>::iterator FindWaiting(const WebJob* job)
    {
        return std::ranges::find(m_waiting, job, [](const Waiting& waiting) { return waiting.job.get(); });
    }

    void Begin(std::shared_ptr<WebJob> job)
    {
        m_limited += job->request.maxAtOnce > 0;
        WebJob* const key = job.get();
        Transfer& transfer = m_transfers.try_emplace(key, std::move(job)).first->second;
        curl_multi_add_handle(m_multi, transfer.curl());
    }

    void BeginWaiting()
    {
        while (!m_waiting.empty() && m_limited < m_waiting.front().job->request.maxAtOnce)
        {
            Begin(std::move(m_waiting.front().job));
            m_waiting.pop_front();
        }
    }

    void Forget(Transfers::iterator transfer)
    {
        m_limited -= transfer->first->request.maxAtOnce > 0;
        m_transfers.erase(transfer);
        BeginWaiting();
    }

    Loop()
    {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        m_multi = curl_multi_init();
        m_thread = std::thread([this] { Run(); });
    }

    void End()
    {
        Do([this] { m_isEnding = true; });
        m_thread.join();
    }

    void Run()
    {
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
            s_isBusy = !m_transfers.empty() || !m_waiting.empty(); // before the poll, which may last
            curl_multi_poll(m_multi, nullptr, 0, 60'000, nullptr);
            m_tasks.Run();
        }
    }

    void EndFinished()
    {
        int left = 0;
        while (const CURLMsg* message = curl_multi_info_read(m_multi, &left))
        {
            Transfer* transfer = nullptr;
            curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
            const CURLcode code = message->data.result;
            curl_multi_remove_handle(m_multi, transfer->curl());
            transfer->End(code);
            Forget(m_transfers.find(transfer->job()));
        }
    }

    CURLM* m_multi;
    TaskQueue m_tasks;
    Transfers m_transfers;
    std::deque<Waiting> m_waiting; ///< for their limit, in order
    int m_limited = 0;             ///< that run and have one
    bool m_isEnding = false;
    std::thread m_thread;
};

} // namespace

bool WebThread::IsBusy()
{
    return s_isBusy;
}

void WebThread::Start(std::shared_ptr<WebJob> job)
{
    s_isBusy = true;
    Loop::Get().Do([job = std::move(job)] { Loop::Get().Start(job); });
}

void WebThread::Resume(std::shared_ptr<WebJob> job)
{
    Loop::Get().Do([job = std::move(job)] { Loop::Get().Resume(job.get()); });
}

void WebThread::SetPriority(std::shared_ptr<WebJob> job, int priority)
{
    Loop::Get().Do([job = std::move(job), priority] { Loop::Get().SetPriority(job.get(), priority); });
}

void WebThread::Stop(std::shared_ptr<WebJob> job)
{
    Loop::Get().Do([job = std::move(job)] { Loop::Get().Stop(job.get()); });
}

Result<void> WebTransfer::SetCertificateAuthority(const std::string& file)
{
    const std::unique_ptr<BIO, decltype(&BIO_free)> source(BIO_new_file(file.c_str(), "r"), BIO_free);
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
    const Transfer transfer(std::make_shared<WebJob>(Request{.url = url, .maxBytes = 0}));
    curl_easy_setopt(transfer.curl(), CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(transfer.curl(), CURLOPT_XFERINFODATA, &stop);
    curl_easy_setopt(
        transfer.curl(), CURLOPT_XFERINFOFUNCTION,
        +[](void* flag, curl_off_t, curl_off_t, curl_off_t, curl_off_t) -> int
        { return static_cast<const std::atomic<bool>*>(flag)->load(); });
    curl_easy_perform(transfer.curl()); // ends with the first byte
    const char* place = nullptr;
    curl_easy_getinfo(transfer.curl(), CURLINFO_EFFECTIVE_URL, &place);
    return place && curl_strnequal(place, "https:", 6) ? place : url;
}
