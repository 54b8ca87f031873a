/*
 * Binds a loopback port and runs one thread that accepts clients and one more for each client. A
 * connection is over when its socket is gone from the list; its thread is joined at the next
 * accept or at the end. The lock guards the list and those socket pointers.
 */
#include "tools/server/Listener.h"

#include <csignal>

#include <arpa/inet.h>
#include <sys/socket.h>

Listener::Listener(int port, std::function<void(TcpSocket&)> serve) : m_serve(std::move(serve))
{
    const int reuse = 1;
    setsockopt(m_socket.descriptor(), SOL_SOCKET, SO_REUSEADDR, &reuse, sizeof reuse);
    sockaddr_in own = {};
    own.sin_family = AF_INET;
    own.sin_port = htons(uint16_t(port));
    own.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof own;
    auto* address = reinterpret_cast<sockaddr*>(&own);
    if (bind(m_socket.descriptor(), address, size) != 0 || listen(m_socket.descriptor(), SOMAXCONN) != 0)
        throw std::system_error(errno, std::system_category(), "port " + std::to_string(port));
    // For port 0 this tells which one the system has chosen.
    getsockname(m_socket.descriptor(), address, &size);
    m_port = ntohs(own.sin_port);
    m_thread = std::thread([this] { Accept(); });
}

Listener::~Listener()
{
    m_socket.Close();
    // Once the accepting thread has ended, the list no longer changes, so the last loop needs no
    // lock. It must not hold it either: Serve takes the lock before its thread can end.
    m_thread.join();
    {
        const std::lock_guard lock(m_lock);
        for (Connection& connection : m_connections)
            if (connection.socket)
                connection.socket->Close();
    }
    for (Connection& connection : m_connections)
        connection.thread.join();
}

void Listener::Accept()
{
    // A peer that has gone must not end the program; the connections' threads inherit this.
    sigset_t brokenPipe;
    sigemptyset(&brokenPipe);
    sigaddset(&brokenPipe, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &brokenPipe, nullptr);

    for (;;)
    {
        const int accepted = accept4(m_socket.descriptor(), nullptr, nullptr, SOCK_CLOEXEC);
        if (accepted < 0 && errno == EINVAL)
            return; // shut down
        if (accepted < 0)
        {
            // Out of descriptors, most likely: some will be free soon.
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            continue;
        }
        const std::lock_guard lock(m_lock);
        // The socket is reset under this lock as a thread's last act, so joining here is short and
        // cannot deadlock.
        std::erase_if(m_connections,
                      [](Connection& connection)
                      {
                          if (connection.socket)
                              return false;
                          connection.thread.join();
                          return true;
                      });
        // The thread keeps a reference to its entry, which a list leaves in place when others come
        // and go. As the lock is held, the entry cannot count as over before its thread is stored.
        Connection& connection = m_connections.emplace_back(std::make_unique<TcpSocket>(accepted));
        connection.thread = std::thread([this, &connection] { Serve(connection); });
    }
}

void Listener::Serve(Connection& connection)
{
    connection.socket->SetNoDelay(true);
    m_serve(*connection.socket);
    connection.socket->Close();
    const std::lock_guard lock(m_lock);
    connection.socket.reset();
}
