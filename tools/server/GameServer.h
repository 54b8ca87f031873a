#pragma once

#include "tools/server/Listener.h"

#include <atomic>
#include <deque>
#include <map>
#include <mutex>

/// A game server on the loopback address, login or gate: the other side of the client's connection. It can be told to
/// misbehave.
///
/// Clients may ask for these from the start. Values are written as the client writes them.
///
///     IKeepActive::keepActive   an empty response
///     ILogin::login             account (string); gives the gate server's address (string) and port (int)
///     IEcho::echo               gives what it got
///     IEcho::fail               the same as an error response
///     IServer::push             pushes what it got to all clients
///     IServer::send             sends it to them as it is: whole packets, or damaged ones
///     IServer::behave           how the server behaves from now on: the fields of Behaviour, as ints
///     IServer::leave            closes all connections
class GameServer
{
public:
    struct Request
    {
        std::int32_t sendId = 0;
        std::string name;    ///< "identity::operation"
        std::string payload; ///< the values as they came
        int connection = 0;  ///< requests with the same number come from one client
    };
    struct Response
    {
        std::string data;
        bool isError = false;
    };
    using Operation = std::function<Response(const Request&)>;

    struct Behaviour
    {
        std::int32_t delay = 0;     ///< milliseconds before each response
        std::int32_t pieceSize = 0; ///< what it sends leaves in pieces of so many bytes; 0 for whole packets
        std::int32_t isSilent = 0;  ///< takes requests, but sends nothing more
        std::int32_t isDeaf = 0;    ///< does not even read them
    };

    /// Port 0 takes a free one. A login server names the port of the gate server; by default it is both.
    explicit GameServer(int port = 0, int gatePort = 0);

    int port() const { return m_listener->port(); }

    /// Answers a request by its name. It may be called on several threads at once.
    void Add(const std::string& name, Operation operation);
    /// Serves nobody any more. Whoever answers requests calls it before it ends.
    void End() { m_listener.reset(); }

    void Behave(Behaviour behaviour);
    void Push(std::string_view data);  ///< to all clients
    void Send(std::string_view bytes); ///< to all clients, as they are
    void Leave();                      ///< closes all connections
    void Leave(int connection);        ///< closes that one
    bool IsHere(int connection);       ///< until either side has closed it

    std::deque<Request> requests() const; ///< the latest
    int connections() const;              ///< so far

    /// A text as it stands in messages, and the one that a payload begins with.
    static std::string Text(std::string_view text);
    static std::string ReadText(std::string_view payload);
    /// A body of messages as it travels.
    static std::string Packet(std::string_view body);
    static std::string PushMessage(std::string_view data);
    static std::string ResponseMessage(std::int32_t sendId, std::uint8_t state, std::string_view data);

private:
    void Serve(TcpSocket& socket);
    Response Answer(const Request& request) const;
    void SendTo(TcpSocket& socket, std::string_view bytes) const;
    Behaviour behaviour() const;

    mutable std::mutex m_lock; ///< of these
    Behaviour m_behaviour;
    std::map<std::string, Operation> m_operations;
    std::deque<Request> m_requests;

    std::mutex m_sending;                ///< keeps packets whole and clients there
    std::map<int, TcpSocket*> m_clients; ///< by the numbers of their connections
    std::atomic<int> m_connections = 0;

    std::optional<Listener> m_listener; ///< last, so that it ends first
};
