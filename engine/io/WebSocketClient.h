#pragma once

#include "engine/io/Bytes.h"

#include <functional>
#include <memory>
#include <string>

/// Web socket to a "ws://" address. Main thread only; its events run with the main thread's posted work.
class WebSocketClient
{
public:
    enum State
    {
        Connecting,
        Open,
        Closing,
        Closed
    };

    explicit WebSocketClient(std::string address) : m_address(std::move(address)) {}
    ~WebSocketClient(); ///< closes without an event
    WebSocketClient(const WebSocketClient&) = delete;

    void ConnectAsync(); ///< also again after a close or an error; no effect while connecting or open
    void CloseAsync();

    // Sent only while the socket is open, dropped otherwise.
    void SendText(const std::string& message) { Send(message, false); }
    void SendBytes(ByteView message) { Send(std::string(message.text()), true); }

    State state() const { return m_state; }
    const std::string& address() const { return m_address; }

    std::function<void()> onOpen;
    std::function<void(const std::string& message, bool isBinary)> onMessage;
    std::function<void(const std::string& reason)> onError; ///< onClose follows
    std::function<void(int code, const std::string& reason)> onClose;

private:
    friend class WebSocketSession;

    void Send(std::string message, bool isBinary);
    void Leave();

    std::string m_address;
    State m_state = Closed;
    std::shared_ptr<class WebSocketSession> m_session;
};
