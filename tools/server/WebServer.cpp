/*
 * Answers HTTP requests, plain or over TLS, and spoils chosen answers on request. The listener
 * hands a connection to Serve, which reads one request after another through a Channel and passes
 * them to Answer. Answer looks up a fault, gets the reply from the route with the longest fitting
 * path or from the fault itself, sends it and logs what became of it. Routes, faults and the log
 * are shared between threads under m_lock, which is not held while a route runs or bytes are sent.
 */
#include "tools/server/WebServer.h"

#include "engine/io/Files.h"
#include "tools/server/Authority.h"

#include <charconv>

#include <openssl/ssl.h>
#include <poll.h>

namespace
{

constexpr size_t c_largestHead = 64 << 10;
constexpr size_t c_largestBody = 256 << 20;

constexpr std::chrono::milliseconds c_slice(20); ///< a slow answer comes in pieces this far apart

// from_chars leaves its target untouched when the text holds no number or one out of range, so the
// fallback doubles as the result. What follows the digits is ignored: "12ab" gives 12.
int64_t ToNumber(const std::string& text, int64_t otherwise)
{
    std::from_chars(text.data(), text.data() + text.size(), otherwise);
    return otherwise;
}

/// The entry with the longest key that fits, or none.
template <class Map>
auto FindLongest(Map& entries, const std::function<bool(const std::string& key)>& fits)
{
    // Looks at all entries, since a map's order does not put the longest fitting key first. With
    // "/" and "/content/" both fitting "/content/a", the second wins. Callers must compare the
    // result with end().
    auto best = entries.end();
    for (auto entry = entries.begin(); entry != entries.end(); ++entry)
        if (fits(entry->first) && (best == entries.end() || entry->first.size() > best->first.size()))
            best = entry;
    return best;
}

HttpReply PlainText(int status, std::string text)
{
    return {.status = status, .body = std::move(text), .type = "text/plain; charset=utf-8"};
}

} // namespace

/// The bytes of one connection, encrypted or not.
class WebServer::Channel
{
public:
    // Without a TLS context the SSL pointer stays null, and the other methods take that as the
    // sign for a plain connection. The socket is borrowed and must outlive the channel.
    Channel(TcpSocket& socket, SSL_CTX* tls) : m_socket(socket), m_tls(tls ? SSL_new(tls) : nullptr, SSL_free)
    {
        if (m_tls)
            SSL_set_fd(m_tls.get(), socket.descriptor());
    }

    bool Open() { return !m_tls || SSL_accept(m_tls.get()) == 1; }

    void End()
    {
        if (m_tls)
            SSL_shutdown(m_tls.get());
    }

    /// Moves what comes up to the mark into the text. False if it does not come or is too long.
    bool ReadUpTo(std::string_view mark, std::string& text)
    {
        // The search runs over the whole buffer after each read, because the mark can be split
        // between two reads. The size is tested before reading, so the buffer can pass the limit
        // by one read at most. The mark itself is dropped, and what lies behind it stays for the
        // body or the next request.
        size_t end;
        while ((end = m_read.find(mark)) == m_read.npos)
            if (m_read.size() > c_largestHead || !ReadMore())
                return false;
        text = m_read.substr(0, end);
        m_read.erase(0, end + mark.size());
        return true;
    }

    bool ReadCount(size_t count, std::string& text)
    {
        // Bytes that came along with the head are used first. A count of 0 succeeds at once with
        // an empty text, so requests without a body do not wait here.
        while (m_read.size() < count)
            if (!ReadMore())
                return false;
        text = m_read.substr(0, count);
        m_read.erase(0, count);
        return true;
    }

    bool Write(std::string_view bytes)
    {
        // One call may take just a part of the bytes, so it goes on with the rest. A count of 0
        // stands for failure on both paths.
        while (!bytes.empty())
        {
            size_t count = 0;
            if (m_tls)
                SSL_write_ex(m_tls.get(), bytes.data(), bytes.size(), &count);
            else
                count = m_socket.Send(bytes).ValueOr(0);
            if (count == 0)
                return false;
            bytes.remove_prefix(count);
        }
        return true;
    }

    /// False if the peer leaves or the server ends meanwhile. Negative: for ever.
    bool Sleep(std::chrono::milliseconds time)
    {
        // Asks for the peer's hang-up alone, so a further request that arrives meanwhile does not
        // cut the sleep short. poll returns 0 when the time has run out undisturbed.
        pollfd state = {m_socket.descriptor(), POLLRDHUP, 0};
        return poll(&state, 1, int(time.count())) == 0;
    }

private:
    bool ReadMore()
    {
        uint8_t buffer[16 << 10];
        size_t count = 0;
        if (m_tls)
            SSL_read_ex(m_tls.get(), buffer, sizeof buffer, &count);
        else
            count = m_socket.Receive(buffer).ValueOr(0);
        // A closed connection and a failed read both come out as 0 bytes, so callers cannot tell
        // them apart and simply give up.
        m_read.append(reinterpret_cast<char*>(buffer), count);
        return count > 0;
    }

    TcpSocket& m_socket;
    std::unique_ptr<SSL, decltype(&SSL_free)> m_tls;
    std::string m_read;
};

WebServer::WebServer(int port, const Authority* authority)
{
    if (authority)
        m_tls = authority->ServerContext();
    Add("/control/", [this](const HttpRequest& request) { return Control(request); });
    // Must come last: from here on Serve can run on other threads, and it reads m_tls and the
    // routes.
    m_listener.emplace(port, [this](TcpSocket& socket) { Serve(socket); });
}

std::string WebServer::address() const
{
    return (m_tls ? "https://127.0.0.1:" : "http://127.0.0.1:") + std::to_string(port());
}

void WebServer::Add(const std::string& path, Route route)
{
    // Routes may be added while requests are being answered. A second route for the same path
    // replaces the first.
    const std::lock_guard lock(m_lock);
    m_routes[path] = std::move(route);
}

void WebServer::AddFolder(const std::string& path, const std::string& folder)
{
    Add(path,
        [path, folder](const HttpRequest& request)
        {
            // The route's own path is cut off: with "/files/", a request for "/files/a/b.bin"
            // looks for "a/b.bin" in the folder. A path that cannot be joined and a file that
            // cannot be read both end in 404.
            const Result<std::string> file = Files::Join(folder, request.path.substr(path.size()));
            Result<std::string> content = file ? Files::ReadBytes(*file) : Failure{file.error()};
            return content ? HttpReply{.body = *std::move(content)} : PlainText(404, "no such file");
        });
}

void WebServer::SetFault(const std::string& targetStart, Fault fault)
{
    const std::lock_guard lock(m_lock);
    using Time = std::chrono::steady_clock;
    // A negative time never runs out. 0 seconds ends the fault at once, as TakeFault counts an end
    // that equals the present as over. Setting a fault for the same text again also starts its
    // count of requests anew.
    m_faults[targetStart] = {fault, fault.seconds < 0 ? Time::time_point::max()
                                                      : Time::now() + std::chrono::seconds(fault.seconds)};
}

std::vector<WebServer::Entry> WebServer::requests() const
{
    const std::lock_guard lock(m_lock);
    return m_requests;
}

void WebServer::Serve(TcpSocket& socket)
{
    Channel channel(socket, m_tls.get());
    // Counts from 1 and is atomic, as connections are served at the same time. A connection whose
    // handshake fails uses up a number too.
    const int connection = ++m_connections;
    if (!channel.Open())
        return;
    for (;;)
    {
        HttpRequest request;
        std::string head;
        if (!channel.ReadUpTo("\r\n\r\n", head))
            return;
        const bool isProper = ParseHead(head, request);
        const int64_t size = ToNumber(request.Header("content-length"), 0);
        // The length of a body is taken from content-length alone, so chunked bodies are refused.
        // After a refusal the place where the next request would begin is unknown, hence the
        // connection ends. These requests do not reach the log.
        if (!isProper || request.headers.contains("transfer-encoding") || size < 0 ||
            size > int64_t(c_largestBody))
        {
            channel.Write(FormatHead({.status = 400}));
            return channel.End();
        }
        if (!channel.ReadCount(size_t(size), request.body))
            return;
        // Cuts the target out of the request line as it came: "GET /a?b=1 HTTP/1.1" has its first
        // space at 3, so start is 4 and the target "/a?b=1". Faults and the log go by this text,
        // query included, while routes go by request.path.
        const size_t start = head.find(' ') + 1;
        if (!Answer(channel, request, head.substr(start, head.find(' ', start) - start), connection))
            return;
        if (request.Header("connection") == "close")
            return channel.End();
    }
}

/// False if the connection is over.
bool WebServer::Answer(Channel& channel, const HttpRequest& request, const std::string& target,
                       int connection)
{
    const Fault fault = TakeFault(target);
    // If the client leaves during the delay, no route is called and nothing is logged.
    if (fault.delay > 0 && !channel.Sleep(std::chrono::milliseconds(fault.delay)))
        return false;
    // A fault with a status takes the place of the route, which then does not run.
    HttpReply reply = fault.status ? PlainText(fault.status, "as told") : Reply(request);
    if (fault.retryAfter >= 0)
        reply.headers.emplace_back("Retry-After", std::to_string(fault.retryAfter));
    // Flips the lowest bit of one byte, so the length stays right and just the content differs. A
    // place beyond the end of the body changes nothing.
    if (fault.wrongAt >= 0 && fault.wrongAt < int64_t(reply.body.size()))
        reply.body[size_t(fault.wrongAt)] ^= 1;

    Entry entry = {request.method, target, reply.status, 0, connection};
    // SendBody counts into entry.sent as it goes, so the log also tells how far a broken answer
    // got. The entry is added after sending, so an answer still under way is not in the list yet.
    const bool goesOn = channel.Write(FormatHead(reply)) && SendBody(channel, reply.body, fault, entry.sent);
    const std::lock_guard lock(m_lock);
    m_requests.push_back(std::move(entry));
    return goesOn;
}

bool WebServer::SendBody(Channel& channel, std::string_view body, const Fault& fault, int64_t& sent)
{
    const int64_t size = int64_t(body.size());
    // Sending ends at the smallest of size, cutAt and stallAt: a body of 1000 with cutAt 300 and
    // stallAt 500 stops at 300.
    int64_t end = size;
    if (fault.cutAt >= 0)
        end = std::min(end, fault.cutAt);
    if (fault.stallAt >= 0)
        end = std::min(end, fault.stallAt);
    // Bytes for one slice of 20 ms: a rate of 10000 gives 200. At least 1, since a low rate such
    // as 10 would round to 0 and the loop would not get on. Without a rate everything goes in one
    // piece.
    const int64_t piece = fault.rate > 0 ? std::max<int64_t>(1, fault.rate * c_slice.count() / 1000) : end;

    while (sent < end)
    {
        const std::string_view next = body.substr(size_t(sent), size_t(std::min(piece, end - sent)));
        if (!channel.Write(next))
            return false;
        sent += int64_t(next.size());
        if (fault.rate > 0 && !channel.Sleep(c_slice))
            return false;
    }
    // Stalls only if that point was reached, so not when a cut comes earlier or the body is
    // shorter. The wait has no time limit and ends when the connection does.
    if (fault.stallAt >= 0 && end == fault.stallAt)
        channel.Sleep(std::chrono::milliseconds(-1));
    // The connection is kept only after a full body without a cut or stall fault, even if those
    // points lie beyond its end.
    return end == size && fault.cutAt < 0 && fault.stallAt < 0;
}

HttpReply WebServer::Reply(const HttpRequest& request) const
{
    // The route is copied under the lock and called after its release. Control takes the same lock
    // through SetFault and requests(), and the mutex is not recursive, so calling it inside would
    // deadlock.
    Route route;
    {
        const std::lock_guard lock(m_lock);
        const auto found = FindLongest(m_routes, [&path = request.path](const std::string& key)
                                       { return key.ends_with("/") ? path.starts_with(key) : path == key; });
        if (found != m_routes.end())
            route = found->second;
    }
    return route ? route(request) : PlainText(404, "no such page");
}

HttpReply WebServer::Control(const HttpRequest& request)
{
    if (request.path == "/control/fault")
    {
        const auto number = [&request](const char* name, int64_t otherwise)
        { return ToNumber(request.Field(name), otherwise); };
        // The values fill Fault in the order of its members, so a change of order there must be
        // made here too. A field without a number gets the default given beside it.
        SetFault(request.Field("path"),
                 {int(number("status", 0)), int(number("delay", 0)), number("rate", 0), number("stallAt", -1),
                  number("cutAt", -1), number("wrongAt", -1), int(number("times", -1)),
                  int(number("seconds", -1)), int(number("retryAfter", -1))});
        return PlainText(200, "");
    }
    if (request.path != "/control/requests")
        return PlainText(404, "no such page");
    // The request for this list is not in it, as Answer logs it after the reply is sent; the next
    // list shows it.
    std::string list;
    for (const Entry& entry : requests())
        list += entry.method + " " + entry.target + " " + std::to_string(entry.status) + " " +
                std::to_string(entry.sent) + "\n";
    return PlainText(200, list);
}

WebServer::Fault WebServer::TakeFault(const std::string& target)
{
    // Control requests are exempt, or a fault on "/" would also spoil the requests that replace
    // it.
    if (target.starts_with("/control/"))
        return {};
    const std::lock_guard lock(m_lock);
    const auto found =
        FindLongest(m_faults, [&](const std::string& start) { return target.starts_with(start); });
    if (found == m_faults.end())
        return {};
    // A copy, so it outlives the erasing below.
    const auto [fault, end] = found->second;
    // An expired fault is removed and has no effect. Otherwise a positive count goes down by one:
    // with times=2 the first request leaves 1, the second reaches 0, removes the fault and still
    // suffers it. A count of 0 or less sets no limit.
    if (const bool isOver = end <= std::chrono::steady_clock::now();
        isOver || (fault.times > 0 && --found->second.first.times == 0))
    {
        m_faults.erase(found);
        return isOver ? Fault() : fault;
    }
    return fault;
}
