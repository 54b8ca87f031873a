#pragma once

#include "engine/assets/CachedBundle.h"
#include "engine/io/WebTransfer.h"
#include "engine/objects/Action.h"
#include "engine/objects/Routine.h"

class Bundle;

/// A named part of a form that is posted.
using WebSection = WebTransfer::Section;
template <>
const Class& ClassOf<WebSection>();

/// A request to a web address or a local file, for scripts and for routines that wait for it. It has no time
/// limit, keeps no cookies and tries nothing twice. When nobody refers to it any more, it ends silently.
///
/// Higher layers add what they make of a reply, such as pictures and sounds.
class WebRequest : public Waitable
{
    REGISTERED(WebRequest)

public:
    static Ref<WebRequest> Get(std::string url);
    static Ref<WebRequest> Post(std::string url, std::string body, const std::string& contentType = {});
    static Ref<WebRequest> PostForm(std::string url, std::vector<WebSection> sections);
    /// A bundle that is downloaded only if this version of it is not stored yet.
    static Ref<WebRequest> GetBundle(std::string url, CachedBundle version);

    void SetHeader(std::string name, std::string value);
    /// Takes the body in place of `data`.
    void SetReceiver(std::shared_ptr<WebReceiver> receiver) { m_request.receiver = std::move(receiver); }
    /// Begins. Gives itself, to be waited for.
    Ref<WebRequest> Send();

    const std::string& url() const { return m_request.url; }
    bool isDone() const { return m_isDone; }
    float progress() const { return m_isDone && error().empty() ? 1 : m_transfer.progress(); }
    std::int64_t downloadedBytes() const { return m_transfer.received(); }
    /// 0 until the server answers.
    int responseCode() const { return m_transfer.status(); }
    /// Empty while all is well. An answer of 400 and above is an error too.
    const std::string& error() const { return m_error.empty() ? m_transfer.error() : m_error; }
    bool isNetworkError() const { return m_transfer.isNetworkError(); }
    bool isHttpError() const { return m_transfer.isHttpError(); }

    const std::string& data() const { return m_transfer.body(); }
    /// The same as UTF-8, without a byte-order mark.
    std::string_view text() const;
    /// The reply as a bundle, opened when first asked for; none if it is not one.
    Bundle* bundle();

    Action<WebRequest*> onDone;

    /// Ends it as an error.
    void Abort() { m_transfer.Abort(); }
    /// Ends it silently.
    void Dispose();

    bool Advance() override { return !m_isDone && !m_isDisposed; }

private:
    void Finish();

    WebTransfer m_transfer;
    WebTransfer::Request m_request;
    std::optional<CachedBundle> m_version;
    std::string m_error; ///< of a bundle that arrived and is none
    Ref<Bundle> m_bundle;
    bool m_isDone = false;
    bool m_isDisposed = false;
};
