#pragma once

#include "client/net/MessageReader.h"
#include "client/net/NetworkInterface.h"
#include "engine/io/TcpSocket.h"

#include <optional>

#include <sys/socket.h>

/// A connection whose peer is the caller, for the reply reader alone.
class FedConnection : public Network::NetworkInterface
{
public:
    FedConnection()
    {
        int ends[2];
        if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0)
            throw std::system_error(errno, std::system_category());
        m_Socket = std::make_shared<TcpSocket>(ends[0]);
        m_peer.emplace(ends[1]);
    }

    /// Handles as much as these bytes complete.
    void Feed(std::string_view bytes)
    {
        if (!bytes.empty() && m_peer->Send(bytes).ValueOr(0) != bytes.size())
            throw std::runtime_error("too much at once");
        m_reader->ProcessNotThread();
    }

private:
    std::optional<TcpSocket> m_peer;
    Ref<Network::MessageReader> m_reader = New<Network::MessageReader>(*this);
};
