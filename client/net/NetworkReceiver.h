#pragma once

#include "client/net/MessageReader.h"

namespace Network
{

/// Reads a connection's replies once a frame, and notices when the connection has ended.
class NetworkReceiver : public Counted
{
    REGISTERED(NetworkReceiver)

public:
    explicit NetworkReceiver(NetworkInterface& connection);

    bool isDispose() const { return m_isDispose; }

    void Update();
    /// What came before the end still counts: a last notice is often among it.
    void ReadRest();
    void Dispose() { m_isDispose = true; }

private:
    Weak<NetworkInterface> m_NetworkInterface;
    Ref<MessageReader> m_MessageReader;
    bool m_isDispose = false;
};

} // namespace Network
