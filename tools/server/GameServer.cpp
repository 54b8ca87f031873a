/*
 * Speaks the game's binary protocol with many clients: Serve reads masked requests from one
 * connection, looks up the named operation and sends its response, while Push and Send reach all
 * connections from elsewhere. Behaviour settings can delay, silence, deafen or chop up this
 * traffic. Two locks are in play: m_lock for operations, settings and recorded requests, and
 * m_sending for the client table and for writing. SendTo reads the settings under m_lock while
 * m_sending is held, so m_sending must not be taken with m_lock held.
 */
#include "tools/server/GameServer.h"

#include <cstring>
#include <stdexcept>

#include <poll.h>

namespace
{

constexpr uint8_t c_requestFrame = 0x12;
constexpr uint32_t c_largestFrame = 1 << 20;
constexpr size_t c_keptRequests = 1000;
constexpr uint8_t c_longSize = 255; ///< says that four bytes with the length follow

constexpr uint8_t c_response = 1;
constexpr uint8_t c_push = 4;

constexpr std::chrono::microseconds c_pause(200);    ///< between pieces, so that they travel alone
constexpr std::chrono::milliseconds c_pollTime(10);  ///< between looks at whether it hears again
constexpr std::chrono::milliseconds c_patience(500); ///< with a client that reads nothing: others wait too

class Malformed : public std::runtime_error
{
public:
    Malformed() : runtime_error("malformed request") {}
};

/// Takes values off the front of a text.
class Values
{
public:
    explicit Values(std::string_view bytes) : m_rest(bytes) {}

    template <class T>
    T Number()
    {
        // Copied because the bytes may lie at any address. They are taken in the machine's own
        // byte order, just as Bytes writes them.
        T value;
        std::memcpy(&value, Bytes(sizeof value).data(), sizeof value);
        return value;
    }
    std::string_view Bytes(size_t count)
    {
        if (count > m_rest.size())
            throw Malformed();
        const std::string_view bytes = m_rest.substr(0, count);
        m_rest.remove_prefix(count);
        return bytes;
    }
    std::string_view Text()
    {
        const uint8_t size = Number<uint8_t>();
        return Bytes(size == c_longSize ? Number<uint32_t>() : size);
    }
    std::string_view rest() const { return m_rest; }

private:
    std::string_view m_rest;
};

template <class T>
std::string Bytes(T value)
{
    return {reinterpret_cast<const char*>(&value), sizeof value};
}

// The counterpart of Values::Text. Up to 254 bytes take one size byte; 300 bytes take the byte
// 255, then 300 in four bytes.
std::string WithSize(std::string_view text)
{
    const std::string size = text.size() < c_longSize ? Bytes(uint8_t(text.size()))
                                                      : Bytes(c_longSize) + Bytes(int32_t(text.size()));
    return size + std::string(text);
}

/// An error if the client leaves or the server ends meanwhile.
void Sleep(const TcpSocket& socket, std::chrono::milliseconds time)
{
    // Arriving data is not asked for, so a request that is waiting does not cut the sleep short.
    // Only a hang-up or an error does.
    pollfd state = {socket.descriptor(), POLLRDHUP, 0};
    if (poll(&state, 1, int(time.count())) != 0)
        throw std::runtime_error("the client has left");
}

std::string Receive(TcpSocket& socket, size_t count)
{
    std::string bytes(count, '\0');
    // A stream may hand over fewer bytes than asked for, so it reads on until all are there. An
    // error counts as 0 bytes, like a client that has left.
    for (size_t read = 0; read < count;)
    {
        const size_t more =
            socket.Receive({reinterpret_cast<uint8_t*>(bytes.data()) + read, count - read}).ValueOr(0);
        if (more == 0)
            throw std::runtime_error("the client has left");
        read += more;
    }
    return bytes;
}

GameServer::Request ReceiveRequest(TcpSocket& socket)
{
    const std::string head = Receive(socket, 5);
    Values frame(head);
    const bool isRequest = frame.Number<uint8_t>() == c_requestFrame;
    const uint32_t size = frame.Number<uint32_t>();
    // Checked before the block is read, so that a wrong size cannot make it allocate up to 4 GB.
    if (!isRequest || size > c_largestFrame)
        throw Malformed();

    // Three masks in clear, then the body with its length, each byte under one of them in turn.
    std::string block = Receive(socket, size);
    // Byte 3 goes with mask 0, byte 4 with mask 1, byte 5 with mask 2, byte 6 with mask 0 again.
    // Starting at 3 leaves the masks themselves unchanged.
    for (size_t i = 3; i < block.size(); i++)
        block[i] ^= block[i % 3];
    Values masked(block);
    masked.Bytes(3);
    Values body(masked.Text());
    // The body has to fill the block exactly; bytes left behind it mean a malformed request.
    if (!masked.rest().empty() || body.Number<uint8_t>() != 0)
        throw Malformed();
    GameServer::Request request;
    request.sendId = body.Number<int32_t>();
    if (body.Number<uint8_t>() != 1)
        throw Malformed();
    // The two texts are read in separate statements because their order matters. "ILogin" and
    // "login" become "ILogin::login", the form in which operations are registered.
    request.name = body.Text();
    request.name.append("::").append(body.Text());
    if (body.Number<int32_t>() != 0 || body.Number<uint8_t>() != 0)
        throw Malformed();
    request.payload = body.rest();
    return request;
}

} // namespace

GameServer::GameServer(int port, int gatePort)
{
    m_operations = {
        {"IKeepActive::keepActive", [](const Request&) { return Response(); }},
        {"ILogin::login",
         [this, gatePort](const Request& request)
         {
             // Read only to make sure that it is there: a payload without it throws, and the
             // client is dropped.
             Values(request.payload).Text(); // the account
             // Without a gate of its own the client is sent back to this server. The port is asked
             // for at the time of the request, because the listener does not exist yet when this
             // table is filled.
             const int32_t gate = gatePort ? gatePort : this->port();
             return Response{WithSize("127.0.0.1") + Bytes(gate)};
         }},
        {"IEcho::echo", [](const Request& request) { return Response{request.payload}; }},
        {"IEcho::fail",
         [](const Request& request) {
             return Response{request.payload, true};
         }},
        {"IServer::push",
         [this](const Request& request)
         {
             Push(request.payload);
             return Response();
         }},
        {"IServer::send",
         [this](const Request& request)
         {
             Send(request.payload);
             return Response();
         }},
        {"IServer::behave",
         [this](const Request& request)
         {
             // The payload is the bare memory of a Behaviour, so a change to that struct's layout
             // changes this request too. The response already goes out under the new settings; if
             // they are silent, it does not come.
             Behave(Values(request.payload).Number<Behaviour>());
             return Response();
         }},
        {"IServer::leave",
         [this](const Request&)
         {
             Leave();
             return Response();
         }},
    };
    // Started last, as clients may be served from here on and need the table.
    m_listener.emplace(port, [this](TcpSocket& socket) { Serve(socket); });
}

void GameServer::Add(const std::string& name, Operation operation)
{
    const std::lock_guard lock(m_lock);
    // An operation of the same name is replaced, built-in ones included. A call that is running
    // has its own copy and goes on with that.
    m_operations[name] = std::move(operation);
}

void GameServer::Behave(Behaviour behaviour)
{
    const std::lock_guard lock(m_lock);
    m_behaviour = behaviour;
}

GameServer::Behaviour GameServer::behaviour() const
{
    const std::lock_guard lock(m_lock);
    return m_behaviour;
}

std::deque<GameServer::Request> GameServer::requests() const
{
    const std::lock_guard lock(m_lock);
    return m_requests;
}

int GameServer::connections() const
{
    // Counts all that ever came, as it does not go down when one leaves.
    return m_connections;
}

std::string GameServer::Text(std::string_view text)
{
    return WithSize(text);
}

std::string GameServer::ReadText(std::string_view payload)
{
    return std::string(Values(payload).Text());
}

std::string GameServer::Packet(std::string_view body)
{
    // The size is four bytes here whatever the length. A push of the text "hi" is 3 bytes, 5 as a
    // message with its kind and size, and 10 as a packet.
    return Bytes(uint8_t(0)) + Bytes(int32_t(body.size())) + std::string(body);
}

std::string GameServer::PushMessage(std::string_view data)
{
    return WithSize(Bytes(c_push) + std::string(data));
}

std::string GameServer::ResponseMessage(int32_t sendId, uint8_t state, std::string_view data)
{
    return WithSize(Bytes(c_response) + Bytes(sendId) + Bytes(state) + std::string(5, '\0') +
                    std::string(data));
}

void GameServer::Push(std::string_view data)
{
    Send(Packet(PushMessage(data)));
}

void GameServer::Send(std::string_view bytes)
{
    // Held until all have been written to, so the bytes of two messages never mix on a connection.
    const std::lock_guard lock(m_sending);
    for (const auto& [connection, client] : m_clients)
        SendTo(*client, bytes);
}

void GameServer::Leave()
{
    const std::lock_guard lock(m_sending);
    // Entries stay in the table; each goes when its Serve notices the end.
    for (const auto& [connection, client] : m_clients)
        client->Close();
}

void GameServer::Leave(int connection)
{
    const std::lock_guard lock(m_sending);
    if (const auto client = m_clients.find(connection); client != m_clients.end())
        client->second->Close();
}

bool GameServer::IsHere(int connection)
{
    const std::lock_guard lock(m_sending);
    return m_clients.contains(connection);
}

// The caller holds m_sending. The settings are read once, so a change takes effect with the next
// message. With a piece size of 4, ten bytes leave as 4, 4 and 2. A silent server drops the bytes
// without an error.
void GameServer::SendTo(TcpSocket& socket, std::string_view bytes) const
{
    const Behaviour now = behaviour();
    const size_t piece = now.pieceSize > 0 ? size_t(now.pieceSize) : bytes.size();
    while (!bytes.empty() && !now.isSilent)
    {
        const size_t count = socket.Send(bytes.substr(0, piece)).ValueOr(0);
        // Nothing went out, as when the client has not read for the length of c_patience. It is
        // closed, or each later message would wait for it again.
        if (count == 0)
            return socket.Close();
        bytes.remove_prefix(count);
        if (now.pieceSize > 0)
            std::this_thread::sleep_for(c_pause);
    }
}

void GameServer::Serve(TcpSocket& socket)
{
    const int connection = ++m_connections;
    socket.SetTimeouts({}, c_patience);
    {
        const std::lock_guard lock(m_sending);
        m_clients[connection] = &socket;
    }
    try
    {
        for (;;)
        {
            // Looked at only between requests: a read that is already waiting still takes one more
            // before the server goes deaf.
            if (behaviour().isDeaf)
            {
                Sleep(socket, c_pollTime);
                continue;
            }
            Request request = ReceiveRequest(socket);
            request.connection = connection;
            {
                // Recorded before the delay, so a request can be seen while its response is still
                // held back.
                const std::lock_guard lock(m_lock);
                m_requests.push_back(request);
                if (m_requests.size() > c_keptRequests)
                    m_requests.pop_front();
            }
            Sleep(socket, std::chrono::milliseconds(behaviour().delay));
            // Answered before m_sending is taken, because operations such as a push take that lock
            // themselves.
            const Response response = Answer(request);
            const std::lock_guard lock(m_sending);
            SendTo(socket, Packet(ResponseMessage(request.sendId, response.isError ? 2 : 0, response.data)));
        }
    }
    catch (const std::exception&)
    {
        // It has left, or does not speak properly and is not spoken to any longer.
    }
    // Waits for a send in progress, so that nobody uses the pointer once the socket is gone. It
    // stands after the catch so that a failed connection is removed too.
    const std::lock_guard lock(m_sending);
    m_clients.erase(connection);
}

GameServer::Response GameServer::Answer(const Request& request) const
{
    // Copied out and run without the lock, since an operation may take it itself, as
    // IServer::behave does. An unknown name gives an error response and the connection stays.
    Operation operation;
    {
        const std::lock_guard lock(m_lock);
        if (const auto found = m_operations.find(request.name); found != m_operations.end())
            operation = found->second;
    }
    return operation ? operation(request) : Response{WithSize("no operation " + request.name), true};
}
