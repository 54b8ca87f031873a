/*
 * Describes this build to the web back end, asks it for the version table and hands the outcome to
 * one of two callbacks. The reply's text goes through `WholeReply` and `ReadReply`, and a usable
 * table is stored in `GameSdkData` before `take` is called, so `take` may read it from there. A
 * refusal, an unreadable reply, a table that `take` turns down and a failed connection all end in
 * `fail`. Nothing here asks again; that is left to `fail`.
 */
#include "client/launch/VersionQuery.h"

#include "client/core/GameSdkData.h"
#include "client/core/ReplyText.h"
#include "client/core/ScriptJson.h"
#include "client/core/WebSCRequest.h"
#include "client/core/XConfig.h"
#include "client/core/XLogger.h"
#include "client/core/XWebUtility.h"
#include "engine/device/Device.h"
#include "engine/io/Json.h"

#include <nlohmann/json.hpp>

using nlohmann::json;

namespace
{
constexpr std::int32_t c_timeLimit = 3000; ///< milliseconds

/// None when the reply is a refusal or makes no sense; then `code` tells which.
std::optional<json> ReadReply(const std::string& reply, std::string& code)
{
    const Result<json> table = ParseJson(reply);
    if (!table || !table->is_object())
        return {};
    // Written before the checks below, so that a refusal's own code reaches the log. Without this
    // field the caller's "0" stays.
    if (const auto found = table->find("code"); found != table->end())
        code = TextOf(*found);
    const auto data = table->find("data");
    if (code != "1000" || data == table->end() || !data->is_object())
        return {};
    return *data;
}
} // namespace

json VersionQuery::Describe(const XConfig& config, const std::string& channelId)
{
    const Platform platform = Device::facts.platform;
    return {{"app_ver", Device::facts.applicationVersion},
            {"code_ver", config.m_CodeVer},
            {"img_sub", "1"},
            {"os_code", platform == Platform::Android  ? "2"
                        : platform == Platform::IPhone ? "1"
                                                       : "3"},
            {"channel_id", channelId}};
}

void VersionQuery::Send(const json& query, std::function<bool(const json& data)> take,
                        std::function<void()> fail)
{
    // `take` can be moved, as only this handler needs it. `fail` is copied, because the error
    // handler below holds it too.
    const auto onReply = [take = std::move(take), fail](std::string text)
    {
        const std::string reply = WholeReply(std::move(text));
        XLogger::INFO("php返回  get_version " + XWebUtility::JsonForLog(reply));
        std::string code = "0";
        if (const std::optional<json> data = ReadReply(reply, code))
        {
            GameSdkData::versionStr = reply;
            GameSdkData::SetVersionData(ToLuaTable(*data));
            if (take(*data))
                return;
        }
        XLogger::INFO("PHP get_version 失败 code " + code + "立即重试!");
        fail();
    };
    const auto onError = [fail](ErrorType, WebRequest* request)
    {
        XLogger::INFO("PHP get_version 连接失败立即重试! " + request->error());
        fail();
    };
    WebSCRequest::NGet(query, "client", "get_version", onReply, onError, c_timeLimit);
}
