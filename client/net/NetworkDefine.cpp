#include "client/net/NetworkDefine.h"

#include "client/core/AssetDefine.h"
#include "client/core/XLogger.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

REGISTER(Network::NetworkDefine)
{
    c.Static<&NetworkDefine::RecvBufferSize>("RecvBufferSize");
    c.Static<&NetworkDefine::SendBufferSize>("SendBufferSize");
    c.Static<&NetworkDefine::HeartbeatTimeout>("HeartbeatTimeout");
    c.Static<&NetworkDefine::NetworkReceiverDelay>("NetworkReceiverDelay");
    c.Static<&NetworkDefine::testlog>("testlog");
    c.Static<&NetworkDefine::logsPath>("logsPath");
    c.Static<&NetworkDefine::isDebug>("isDebug");
}

namespace Network
{

std::int32_t NetworkDefine::RecvBufferSize;
std::int32_t NetworkDefine::SendBufferSize;
std::int32_t NetworkDefine::HeartbeatTimeout;
std::int32_t NetworkDefine::NetworkReceiverDelay;
bool NetworkDefine::testlog;
std::string NetworkDefine::logsPath;
bool NetworkDefine::isDebug;

void NetworkDefine::Reset()
{
    RecvBufferSize = 65536;
    SendBufferSize = 8192;
    HeartbeatTimeout = 30;
    NetworkReceiverDelay = 0;
    testlog = false;
    logsPath = "logs/networkMessage.log";
    isDebug = false;
}

[[maybe_unused]] static const bool s_set = (NetworkDefine::Reset(), true);

std::string NetworkDefine::TimeText()
{
    return ToText(Clock::wallTime(), "yyyy-MM-dd HH:mm:ss fff ");
}

std::string NetworkDefine::LogFile()
{
    return AssetManagement::AssetDefine::ExternalSDCardsPath() + logsPath;
}

void NetworkDefine::WriteLog(std::string_view text)
{
    if (writesLog())
        XLogger::RecordLog(LogFile(), text);
}

void NetworkDefine::ClearLog()
{
    XLogger::ClearRecordLog(LogFile());
}

} // namespace Network
