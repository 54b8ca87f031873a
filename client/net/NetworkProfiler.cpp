/*
 * Measures requests and pushes and prints them as two tables. A request passes through
 * BeginProfilerInvoke, BeginProfilerInvokeResponse and EndProfilerInvoke under one send id; its
 * record waits in s_InvokeTemp until the last call adds it to the totals of its message name. A
 * push passes through BeginProfilerCall and EndProfilerCall and is totalled by its id. The three
 * begin calls hand a line to the network log even while Enabled is off.
 */
#include "client/net/NetworkProfiler.h"

#include "client/core/XLogger.h"
#include "client/net/NetworkDefine.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/objects/WrappingSum.h"

REGISTER(Network::NetworkProfiler::CallInfo)
{
    c.Field<&CallInfo::p_MsgName>("p_MsgName");
    c.Field<&CallInfo::p_CallNum>("p_CallNum");
    c.Field<&CallInfo::p_TotalTime>("p_TotalTime");
    c.Field<&CallInfo::p_TotalReceiverSize>("p_TotalReceiverSize");
}

REGISTER(Network::NetworkProfiler::InvokeInfo)
{
    c.Field<&InvokeInfo::p_MsgName>("p_MsgName");
    c.Field<&InvokeInfo::p_CallNum>("p_CallNum");
    c.Field<&InvokeInfo::p_TotalTime>("p_TotalTime");
    c.Field<&InvokeInfo::p_NetTotalTime>("p_NetTotalTime");
    c.Field<&InvokeInfo::p_ReqSize>("p_ReqSize");
    c.Field<&InvokeInfo::p_ReceiverSize>("p_ReceiverSize");
}

REGISTER(Network::NetworkProfiler)
{
    c.Static<&NetworkProfiler::Enabled>("Enabled");
    c.Operation<&NetworkProfiler::BeginProfilerInvoke>("BeginProfilerInvoke", {std::int64_t(0)});
    c.Operation<&NetworkProfiler::BeginProfilerInvokeResponse>("BeginProfilerInvokeResponse",
                                                               {std::int64_t(0)});
    c.Operation<&NetworkProfiler::EndProfilerInvoke>("EndProfilerInvoke");
    c.Operation<&NetworkProfiler::BeginProfilerCall>("BeginProfilerCall", {std::int64_t(0)});
    c.Operation<&NetworkProfiler::EndProfilerCall>("EndProfilerCall");
    c.Operation<&NetworkProfiler::ToOutinptString>("ToOutinptString");
    c.Operation<&NetworkProfiler::Print>("Print");
    c.Property<&NetworkProfiler::allCallInfo>("allCallInfo");
    c.Property<&NetworkProfiler::allInvokeInfo>("allInvokeInfo");
    // The counters are atomic, so they are exposed through a load and a store instead of as a
    // field. Scripts can thereby also set them back to zero.
    c.Property<[] { return m_TotalReceiverBytes.load(); },
               [](std::int64_t bytes) { m_TotalReceiverBytes = bytes; }>("totalReceiverBytes");
    c.Property<[] { return m_TotalSenderBytes.load(); },
               [](std::int64_t bytes) { m_TotalSenderBytes = bytes; }>("totalSenderBytes");
}

namespace Network
{

namespace
{
class Stopwatch
{
public:
    /// Whole milliseconds since it was made or last asked, in seconds.
    float Restart()
    {
        // The old start is swapped for the present time, so one call both reads and restarts.
        // Example: 0.0129 s gives 12.9, floored to 12, so 0.012 is returned; anything under a
        // millisecond counts as 0.
        double begun = std::exchange(m_begun, Clock::realTime());
        return static_cast<float>(std::floor((m_begun - begun) * 1000) * 0.001);
    }

private:
    double m_begun = Clock::realTime();
};

/// A request on its way.
struct InvokeTempInfo
{
    Stopwatch p_Stopwatch;
    std::string p_MsgName;
    float p_ResponseTime = 0;
    std::int32_t p_ReqSize = 0;
    std::int32_t p_ReceiverSize = 0;
};

State<std::unordered_map<std::int32_t, InvokeTempInfo>> s_InvokeTemp; ///< by send id
State<std::optional<Stopwatch>> s_Stopwatch;                          ///< of the push that is being handled

void AddRow(std::string& table, std::string_view name, std::string_view count, std::string_view netTime,
            std::string_view logicTime)
{
    table += Format("|     {0,-30}|   {1,-30}|   {2,-30}|   {3,-30}|\n", name, count, netTime, logicTime);
}

void AddHead(std::string& table)
{
    AddRow(table, "MsgName", "TotalCount", "TotalNetTime/Avg", "TotalLogicTime/Avg");
}

std::string TotalAndAverage(float total, std::int32_t count)
{
    return Format("{0}/{1}", total, total / static_cast<float>(count));
}
} // namespace

void NetworkProfiler::BeginProfilerInvoke(std::int32_t sendId, std::string_view identity,
                                          std::string_view operation, std::int32_t size)
{
    NetworkDefine::WriteLogFormat("发送时间:{0} <发送sendId={1},identity={2},operation={3} 发送大小:{4}>",
                                  sendId, identity, operation, size);
    if (!Enabled)
        return;
    // A new record starts its stopwatch as it is made. A second call with the same id finds the
    // record, so the watch runs on, the name stays and only the size grows.
    InvokeTempInfo& request = s_InvokeTemp[sendId];
    if (request.p_MsgName.empty())
        request.p_MsgName = Format("{0}::{1}", identity, operation);
    // Signed overflow is undefined in C++, so the sizes are not added with a plain +=.
    request.p_ReqSize = WrappingSum(request.p_ReqSize, size);
}

void NetworkProfiler::BeginProfilerInvokeResponse(std::int32_t sendId, std::int32_t size)
{
    NetworkDefine::WriteLogFormat("接收时间:{0} <接收sendId={1} 接收大小:{2}>", sendId, size);
    auto request = s_InvokeTemp.find(sendId);
    if (!Enabled || request == s_InvokeTemp.end())
        return;
    // Takes the time since sending and restarts the watch, which from here on measures the
    // handlers for EndProfilerInvoke.
    request->second.p_ResponseTime = request->second.p_Stopwatch.Restart();
    request->second.p_ReceiverSize = WrappingSum(request->second.p_ReceiverSize, size);
}

void NetworkProfiler::EndProfilerInvoke(std::int32_t sendId)
{
    // An id without a record, such as that of a request sent while Enabled was off, is ignored.
    auto found = s_InvokeTemp.find(sendId);
    if (!Enabled || found == s_InvokeTemp.end())
        return;
    InvokeTempInfo request = std::move(found->second);
    s_InvokeTemp.erase(found);
    InvokeInfo& info = s_AllInvokeInfo[request.p_MsgName];
    info.p_MsgName = request.p_MsgName;
    info.p_CallNum++;
    // The time since the response. If no response was noted, the watch has run since sending, and
    // that whole span is added here.
    info.p_TotalTime += request.p_Stopwatch.Restart();
    info.p_NetTotalTime += request.p_ResponseTime;
    info.p_ReqSize = WrappingSum(info.p_ReqSize, request.p_ReqSize);
    info.p_ReceiverSize = WrappingSum(info.p_ReceiverSize, request.p_ReceiverSize);
}

void NetworkProfiler::BeginProfilerCall(std::int32_t callId, std::int32_t size)
{
    NetworkDefine::WriteLogFormat("下推时间:{0} <下推号:{1} 下推大小:{2}>", callId, size);
    if (!Enabled)
        return;
    CallInfo& info = s_AllCallInfo[callId];
    info.p_MsgName = std::to_string(callId);
    info.p_TotalReceiverSize = WrappingSum(info.p_TotalReceiverSize, size);
    // One stopwatch serves all pushes, so a push that begins before another has ended takes it
    // over.
    s_Stopwatch.emplace();
}

void NetworkProfiler::EndProfilerCall(std::int32_t callId)
{
    auto info = s_AllCallInfo.find(callId);
    if (!Enabled || info == s_AllCallInfo.end())
        return;
    info->second.p_CallNum++;
    // There is no stopwatch if, for example, Enabled was set between the two calls and the id is
    // known from before. The push is then counted without a time.
    if (s_Stopwatch)
        info->second.p_TotalTime += s_Stopwatch->Restart();
    s_Stopwatch.reset();
}

std::string NetworkProfiler::ToOutinptString()
{
    std::string line = " ";
    // The line gets 1 + 69 * 2 = 139 characters, the width of a row whose texts fit: 6 + 30 for
    // the first column, 3 * (4 + 30) for the others and 1 for the last bar.
    for (int i = 0; i < 69; ++i)
        line += "- ";
    line += "\n";

    std::string table = line;
    AddHead(table);
    // The map is sorted, so rows come in order of message name. An entry is made and counted in
    // the same call, so the average has at least one call to divide by.
    for (const auto& [name, info] : s_AllInvokeInfo)
        AddRow(table, name, std::to_string(info.p_CallNum),
               TotalAndAverage(info.p_NetTotalTime, info.p_CallNum),
               TotalAndAverage(info.p_TotalTime, info.p_CallNum));
    table += line + "\n" + line;
    AddHead(table);
    // Sorted by push id. A push answers no request, so its network column is fixed at 0/0.
    for (const auto& [id, info] : s_AllCallInfo)
        AddRow(table, info.p_MsgName, std::to_string(info.p_CallNum), "0/0",
               TotalAndAverage(info.p_TotalTime, info.p_CallNum));
    return table + line;
}

void NetworkProfiler::Print()
{
    XLogger::DEBUG(ToOutinptString());
}

} // namespace Network
