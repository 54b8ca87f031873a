/*
 * Each Update reads what a valid connection has received through the MessageReader, then closes
 * the socket if the peer has ended the stream. A connection that is already invalid skips the
 * reading. Both cases end in the same log text and CloseLater. ReadRest does the same reading
 * without looking at the connection's state.
 */
#include "client/net/NetworkReceiver.h"

#include "client/core/XLogger.h"
#include "client/net/NetworkDefine.h"
#include "client/net/NetworkInterface.h"
#include "engine/io/TcpSocket.h"
#include "engine/objects/Register.h"

REGISTER(Network::NetworkReceiver, Counted)
{
    c.Property<&NetworkReceiver::isDispose>("isDispose");
}

namespace Network
{

NetworkReceiver::NetworkReceiver(NetworkInterface& connection)
    : m_NetworkInterface(&connection)
    , m_MessageReader(New<MessageReader>(connection))
{
}

void NetworkReceiver::Update()
{
    NetworkInterface& connection = *m_NetworkInterface;
    if (connection.Valid())
    {
        // Asked first, so that all that the peer has sent is read by the time it counts.
        std::shared_ptr<TcpSocket> socket = connection.socket();
        bool ended = socket->endOfStream();
        m_MessageReader->ProcessNotThread();
        // After Dispose the reading goes on, but an ended stream no longer makes this method close
        // the socket.
        if (!ended || m_isDispose)
            return;
        socket->Close();
    }
    std::string text =
        "NetworkReceiver::Update(): network interface invalid!" +
        Format("m_Socket = {0},m_Socket.connect = {1}", connection.endPoint(), connection.connected());
    NetworkDefine::WriteLog(text);
    XLogger::WARNING(text);
    connection.CloseLater(text);
}

void NetworkReceiver::ReadRest()
{
    m_MessageReader->ProcessNotThread();
}

} // namespace Network
