#pragma once

#include "engine/assets/CachedBundle.h"
#include "engine/io/WebTransfer.h"
#include "engine/objects/Action.h"
#include "engine/objects/Routine.h"

class Bundle;

/// Named part of a posted form.
using WebSection = WebTransfer::Section;
template <>
const Class& ClassOf<WebSection>();

/// Request to a web address or a local file, for scripts and for coroutines that wait for it. It has no time
/// limit, cookies or retries. When no references to it are left, it ends silently.
///
/// Higher layers add conversions of the reply, such as textures and sounds.
class WebRequest : public Waitable
{
    REGISTERED(WebRequest)

public:
    static Ref<WebRequest> Get(std::string url);
    static Ref<WebRequest> Post(std::string url, std::string body, const std::string& contentType = {});
    static Ref<WebRequest> PostForm(std::string url, std::vector<WebSection> sections);
    /// Request for a bundle that is downloaded only if this version is not in the cache.
    static Ref<WebRequest> GetBundle(std::string url, CachedBundle version);

    void SetHeader(std::string name, std::string value);
    /// Sets a receiver for the body, in place of `data`.
    void SetReceiver(std::shared_ptr<WebReceiver> receiver) { m_request.receiver = std::move(receiver); }
    /// Starts the request and returns it, to be waited for.
    Ref<WebRequest> Send();

    const std::string& url() const { return m_request.url; }
    bool isDone() const { return m_isDone; }
    float progress() const { return m_isDone && error().empty() ? 1 : m_transfer.progress(); }
    std::int64_t downloadedBytes() const { return m_transfer.received(); }
    /// 0 until the server answers.
    int responseCode() const { return m_transfer.status(); }
    /// Empty without an error. A status of 400 and above is an error too.
    const std::string& error() const { return m_error.empty() ? m_transfer.error() : m_error; }
    bool isNetworkError() const { return m_transfer.isNetworkError(); }
    bool isHttpError() const { return m_transfer.isHttpError(); }
    /// The server is too busy, or the connection was refused or cut: a later request may do better.
    bool isWorthRepeating() const { return m_transfer.isServerBusy() || m_transfer.isLineLost(); }

    const std::string& data() const { return m_transfer.body(); }
    /// Reply as UTF-8, without a byte-order mark.
    std::string_view text() const;
    /// Reply as a bundle, opened at the first call; null if it is not one.
    Bundle* bundle();

    Action<WebRequest*> onDone;

    /// Ends the request with an error.
    void Abort() { m_transfer.Abort(); }
    /// Ends the request silently.
    void Dispose();

    bool Advance() override { return !m_isDone && !m_isDisposed; }

private:
    void Finish();

    WebTransfer m_transfer;
    WebTransfer::Request m_request;
    std::optional<CachedBundle> m_version;
    /// Of its file, once that has arrived.
    std::shared_ptr<std::string> m_digest = std::make_shared<std::string>();
    std::string m_error; ///< for a reply that is not a bundle
    Ref<Bundle> m_bundle;
    bool m_isDone = false;
    bool m_isDisposed = false;
};
