#pragma once

#include "engine/objects/State.h"
#include "engine/objects/Type.h"

#include <atomic>

namespace Network
{

/// Counts and times requests and pushes for the developer tools. Main thread only, but for the totals.
class NetworkProfiler
{
public:
    REGISTERED_VALUE(NetworkProfiler)

    /// Pushes of one kind. Times are in seconds.
    struct CallInfo
    {
        std::string p_MsgName;
        std::int32_t p_CallNum = 0;
        float p_TotalTime = 0; ///< in the handlers
        std::int32_t p_TotalReceiverSize = 0;

        REGISTERED_VALUE(CallInfo)
    };

    /// Answered requests of one kind.
    struct InvokeInfo
    {
        std::string p_MsgName;
        std::int32_t p_CallNum = 0;
        float p_TotalTime = 0;    ///< in the handlers
        float p_NetTotalTime = 0; ///< from sending to the response
        std::int32_t p_ReqSize = 0;
        std::int32_t p_ReceiverSize = 0;

        REGISTERED_VALUE(InvokeInfo)
    };

    static inline State<bool> Enabled = false; ///< while it is not set only the totals grow

    static void BeginProfilerInvoke(std::int32_t sendId, std::string_view identity,
                                    std::string_view operation, std::int32_t size = 0);
    static void BeginProfilerInvokeResponse(std::int32_t sendId, std::int32_t size = 0);
    static void EndProfilerInvoke(std::int32_t sendId);
    static void BeginProfilerCall(std::int32_t callId, std::int32_t size = 0);
    static void EndProfilerCall(std::int32_t callId);

    static const std::map<std::int32_t, CallInfo>& allCallInfo() { return s_AllCallInfo; }
    static const std::map<std::string, InvokeInfo>& allInvokeInfo() { return s_AllInvokeInfo; }

    /// All of it as a table of text.
    static std::string ToOutinptString();
    static void Print();

    /// Bytes over all connections. Any thread may add to them.
    static inline State<std::atomic<std::int64_t>> m_TotalReceiverBytes;
    static inline State<std::atomic<std::int64_t>> m_TotalSenderBytes;

private:
    static inline State<std::map<std::int32_t, CallInfo>> s_AllCallInfo;
    static inline State<std::map<std::string, InvokeInfo>> s_AllInvokeInfo;
};

} // namespace Network
