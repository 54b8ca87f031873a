/*
 * Fetches an address through a WebTransfer and, for a versioned bundle, consults the cache before
 * and fills it after. The static makers only fill in the request; nothing starts until Send. That
 * either starts the transfer or, when the version is already stored or its place cannot be
 * prepared, posts Finish to the main thread. Finish stores a downloaded version, sets m_isDone and
 * raises onDone, and only from then on does bundle() open anything.
 */
#include "engine/assets/WebRequest.h"

#include "engine/assets/Bundle.h"
#include "engine/io/Files.h"
#include "engine/io/Threads.h"
#include "engine/io/Utf8.h"
#include "engine/objects/Register.h"

REGISTER_FOREIGN(WebSection, "WebSection")
{
    c.Constructor<std::string, std::string>();
    c.Field<&WebSection::name>("name");
    c.Field<&WebSection::content>("content");
}

REGISTER(WebRequest, Waitable)
{
    c.Operation<&WebRequest::Get>("Get");
    // The default stands for contentType, which scripts may leave out.
    c.Operation<&WebRequest::Post>("Post", {std::string()});
    c.Operation<&WebRequest::PostForm>("PostForm");
    c.Operation<&WebRequest::GetBundle>("GetBundle");
    c.Operation<&WebRequest::SetHeader>("SetHeader");
    c.Operation<&WebRequest::Send>("Send");
    c.Operation<&WebRequest::Abort>("Abort");
    c.Operation<&WebRequest::Dispose>("Dispose");
    c.Property<&WebRequest::url>("url");
    c.Property<&WebRequest::isDone>("isDone");
    c.Property<&WebRequest::progress>("progress");
    c.Property<&WebRequest::downloadedBytes>("downloadedBytes");
    c.Property<&WebRequest::responseCode>("responseCode");
    c.Property<&WebRequest::error>("error");
    c.Property<&WebRequest::isNetworkError>("isNetworkError");
    c.Property<&WebRequest::isHttpError>("isHttpError");
    c.Property<&WebRequest::data>("data");
    c.Property<&WebRequest::text>("text");
    c.Property<&WebRequest::bundle>("bundle");
    c.Callback<&WebRequest::onDone>("onDone");
}

Ref<WebRequest> WebRequest::Get(std::string url)
{
    auto request = New<WebRequest>();
    request->m_request.url = std::move(url);
    return request;
}

Ref<WebRequest> WebRequest::Post(std::string url, std::string body, const std::string& contentType)
{
    Ref<WebRequest> request = Get(std::move(url));
    request->m_request.body = std::move(body);
    // Without a type no header is set here; a later SetHeader("Content-Type", ...) replaces one
    // that is.
    if (!contentType.empty())
        request->SetHeader("Content-Type", contentType);
    return request;
}

Ref<WebRequest> WebRequest::PostForm(std::string url, std::vector<WebSection> sections)
{
    Ref<WebRequest> request = Get(std::move(url));
    request->m_request.sections = std::move(sections);
    return request;
}

Ref<WebRequest> WebRequest::GetBundle(std::string url, CachedBundle version)
{
    Ref<WebRequest> request = Get(std::move(url));
    request->m_version = std::move(version);
    return request;
}

void WebRequest::SetHeader(std::string name, std::string value)
{
    // The old entry has to go first, as the next line moves the name away.
    std::erase_if(m_request.headers, [&](const auto& header) { return header.first == name; });
    m_request.headers.emplace_back(std::move(name), std::move(value));
}

Ref<WebRequest> WebRequest::Send()
{
    // A request may be sent again, so what the last run left behind is cleared, including a bundle
    // that was opened from it.
    m_isDone = m_isDisposed = false;
    m_error.clear();
    m_bundle = nullptr;
    m_transfer.onDone = [this] { Finish(); };
    if (m_version)
    {
        Result<std::string> stored = m_version->path();
        if (stored && !m_version->isStored())
        {
            static int s_parts = 0; // two requests may download the same version at once
            // With a counter of 1 the file is the stored path plus ".part1", and the next request
            // gets ".part2", even for the same version.
            m_request.file = *stored + ".part" + std::to_string(++s_parts);
            m_digest = std::make_shared<std::string>();
            // The function holds its own copy of the file name and shares the digest, so it does
            // not reach into the request.
            m_request.inspect = [file = m_request.file, digest = m_digest]
            {
                *digest = Files::Md5(file).ValueOr({});
                return nullptr;
            };
            const Files::Privilege own;
            if (Result<void> made = Files::CreateFoldersFor(*stored); !made)
                stored = Failure{made.error()};
        }
        // Nothing is to be downloaded: either there is an error to report, or the version is there
        // and the error stays empty.
        if (!stored || m_version->isStored())
        {
            m_error = stored.error();
            // Posted rather than called, so that the caller can still add a listener to onDone
            // after Send returns. The weak reference lets the request disappear in the meantime.
            MainThread::Post(
                [self = Weak<WebRequest>(this)]
                {
                    if (self && !self->m_isDisposed)
                        self->Finish();
                });
            return this;
        }
    }
    constexpr std::int64_t c_maxInMemory = 64 << 20; // an endless reply must not fill it
    if (!m_request.receiver && m_request.url.starts_with("http"))
        m_request.maxBytes = c_maxInMemory;
    m_transfer.Start(m_request);
    return this;
}

void WebRequest::Finish()
{
    Ref<WebRequest> self(this); // a listener may drop the last reference
    // Only a download without an error enters the cache; if storing fails, that becomes the error
    // of the request.
    if (m_version && error().empty() && !m_version->isStored())
        m_error = m_version->Store(m_request.file, *m_digest).error();
    if (m_version && !m_request.file.empty()) // it was no bundle, or another request was faster
        (void)Files::Delete(m_request.file);
    // Set before the listeners are called, since bundle() returns null until then.
    m_isDone = true;
    onDone.Raise(this);
}

std::string_view WebRequest::text() const
{
    return Utf8::WithoutMark(data());
}

Bundle* WebRequest::bundle()
{
    if (!m_bundle && m_isDone && error().empty())
    {
        auto opened = m_version ? Bundle::Open(*m_version->path()) : Bundle::OpenBytes(data());
        // A failure sets the error, so the condition above keeps later calls from trying again.
        if (opened)
            m_bundle = *opened;
        else
            m_error = opened.error();
    }
    return m_bundle;
}

void WebRequest::Dispose()
{
    // Makes Advance return false, so that a waiting coroutine goes on, and stops a Finish that
    // Send has posted.
    m_isDisposed = true;
    m_transfer.Dispose();
}
