/*
 * Starts the 360 platform's engine and passes payment windows, their size and parameter lookups on
 * to it. Init stores the engine's number in GameSdkData::cj360NativeObject, and the other calls
 * read it from there each time, so they have an effect only after a successful Init. While the
 * number is 0 they return false or an empty string.
 */
#include "client/platform/Cj360.h"

#include "client/core/ClientSettings.h"
#include "client/core/GameSdkData.h"
#include "client/core/XConfig.h"
#include "client/platform/GameEngine360.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"

/// The engine's number; 0 while there is none, and then the log says whom that concerns.
static std::int64_t EngineFor(const char* operation)
{
    if (!GameSdkData::cj360NativeObject)
        Log::Info(std::string(operation) + " cj360NativeObject is null");
    return GameSdkData::cj360NativeObject;
}

// The result depends on PfState and m_SDKPattern, not directly on the engine. SetCj360GameInfo
// also sets PfState to CJ360, so the answer can be true although no engine was started here.
bool Cj360::Init()
{
    const XConfig& config = XConfig::Get();
    if (config.m_ResourceCode == "600002")
    {
        constexpr std::int32_t c_gameType = 2;
        std::int64_t engine = 0;
        // The interface is asked for only after a successful start. If either step fails, engine
        // stays 0 and the shared state is left as it was.
        if (GameEngine360::GameEngine_Init_f(ClientSettings::Get().gameKey360, c_gameType, 0))
            engine = GameEngine360::GameEngine_GetInterface_f();
        Log::Info(std::string("初始化") + (engine ? "成功" : "失败"));
        if (engine)
        {
            GameSdkData::cj360NativeObject = engine;
            GameSdkData::PfState = GameSdkData::PfGameState::CJ360;
        }
    }
    return GameSdkData::IsPfState(GameSdkData::PfGameState::CJ360) && config.m_SDKPattern;
}

bool Cj360::ShowIapPayWnd(const std::string& userid, const std::string& skey, const std::string& amount)
{
    const std::int64_t engine = EngineFor("ShowIapPayWnd");
    if (!engine)
        return false;
    Log::Info(Format("userid:{0} skey:{1} amount:{2}", userid, skey, amount));
    return GameEngine360::BShowIapPayWnd_f(engine, userid, skey, amount);
}

bool Cj360::ShowMiniPayWnd(const std::string& userid, const std::string& skey, const std::string& amount,
                           const std::string& rid, const std::string& pid, const std::string& extscp)
{
    const std::int64_t engine = EngineFor("ShowMiniPayWnd");
    if (!engine)
        return false;
    Log::Info(Format("userid:{0} skey:{1} amount:{2} rid:{3} pid:{4} extscp:{5}", userid, skey, amount, rid,
                     pid, extscp));
    // The pay key comes from the client's settings; callers do not supply it.
    return GameEngine360::BShowMiniPayWnd_f(engine, userid, skey, amount, rid, pid, extscp,
                                            ClientSettings::Get().payKey360);
}

bool Cj360::SetPayWndSize(std::int32_t w, std::int32_t h)
{
    const std::int64_t engine = EngineFor("SetPayWndSize");
    return engine && GameEngine360::BSetPayWndSize_f(engine, w, h);
}

std::string Cj360::GetCj360GameValue(const std::string& key)
{
    // Reads the number directly, so a missing engine gives an empty string without a line in the
    // log.
    const std::int64_t engine = GameSdkData::cj360NativeObject;
    return engine ? GameEngine360::IGetGameParamByKey_f(engine, key) : std::string();
}
