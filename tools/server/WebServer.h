#pragma once

#include "tools/server/Http.h"
#include "tools/server/Listener.h"

#include <atomic>
#include <chrono>
#include <functional>
#include <optional>

class Authority;

/// A web server on the loopback address, http or https, that can be told to misbehave. It answers requests on
/// several threads at once, and so calls its routes.
///
/// From outside the process it is steered by requests of its own:
///
///     /control/fault?path=/files/&status=500&times=1   sets a fault, with the fields of Fault
///     /control/requests                                lists the requests so far
class WebServer
{
public:
    using Route = std::function<HttpReply(const HttpRequest&)>;

    /// What goes wrong, in any combination.
    struct Fault
    {
        int status = 0;       ///< answers with this status instead
        int delay = 0;        ///< milliseconds before the answer
        int64_t rate = 0;     ///< bytes of the body a second
        int64_t stallAt = -1; ///< after this many bytes of the body nothing more comes
        int64_t cutAt = -1;   ///< after this many bytes of the body the connection closes
        int64_t wrongAt = -1; ///< the byte of the body at this place is not the right one
        int times = -1;       ///< goes after so many requests
        int seconds = -1;     ///< goes after that time
        int retryAfter = -1;  ///< seconds that the answer asks clients to wait
    };

    /// What was asked for and what became of it.
    struct Entry
    {
        std::string method;
        std::string target; ///< path and query as they came
        int status = 0;
        int64_t sent = 0;   ///< bytes of the body
        int connection = 0; ///< requests with the same number came over one connection
    };

    /// With an authority it speaks https. Port 0 takes a free one.
    explicit WebServer(int port = 0, const Authority* authority = nullptr);

    int port() const { return m_listener->port(); }
    std::string address() const; ///< "http://127.0.0.1:8080", to put a path after

    /// Answers the path or, if it ends in "/", all below it that no longer route answers.
    void Add(const std::string& path, Route route);

    /// Answers all below the path, which ends in "/", with the files of the folder.
    void AddFolder(const std::string& path, const std::string& folder);

    /// Spoils the answers to all targets that start with the text, until another fault is set for it.
    void SetFault(const std::string& targetStart, Fault fault);

    std::vector<Entry> requests() const;

private:
    class Channel;

    void Serve(TcpSocket& socket);
    bool Answer(Channel& channel, const HttpRequest& request, const std::string& target, int connection);
    bool SendBody(Channel& channel, std::string_view body, const Fault& fault, int64_t& sent);
    HttpReply Reply(const HttpRequest& request) const;
    HttpReply Control(const HttpRequest& request);
    Fault TakeFault(const std::string& target);

    std::shared_ptr<struct ssl_ctx_st> m_tls;
    mutable std::mutex m_lock;
    std::map<std::string, Route> m_routes;
    std::map<std::string, std::pair<Fault, std::chrono::steady_clock::time_point>>
        m_faults; ///< and when they go
    std::vector<Entry> m_requests;
    std::atomic<int> m_connections = 0;
    std::optional<Listener> m_listener; ///< last, so that it ends first
};
