#pragma once

#include "engine/assets/WebRequest.h"
#include "engine/lua/LuaState.h"
#include "engine/objects/State.h"

#include <nlohmann/json_fwd.hpp>

/// Reason for a failed request.
enum class ErrorType : std::int32_t
{
    Request = 0, ///< no reply, an error status, or an invalid reply
    TimeOut = 1
};

ENUMERATION(ErrorType)

/// Requests to the web back end and other web servers: signed queries, posts, images and files. Each request
/// calls one of its two handlers, in a later frame. Time limits are in milliseconds of real time; 0 or less
/// for none.
///
/// `isVerify` asks for https and for a reply that proves where it comes from. One that does not is dropped without
/// a word, so callers that use it keep a time limit of their own.
class WebSCRequest
{
public:
    using ResponseAction = Action<std::string>;     ///< text of the reply
    using ResponseImagAction = Action<std::string>; ///< bytes of the reply
    using ErrorAction = Action<ErrorType, WebRequest*>;
    using Table = nlohmann::json;

    REGISTERED_VALUE(WebSCRequest)

    // To a port of the web back end, with compressed replies:
    static void NGet(const Table& param, const std::string& portType, const std::string& portName,
                     ResponseAction response, ErrorAction errAction, std::int32_t timeout = -1,
                     bool isVerify = false);
    static void Get(const Table& param, const std::string& portType, const std::string& portName,
                    ResponseAction response, ErrorAction errAction, std::int32_t timeout = -1,
                    bool isVerify = false);
    static void LGet(const LuaTable& param, const std::string& portType, const std::string& portName,
                     ResponseAction response, ErrorAction errAction, std::int32_t timeout = -1,
                     std::optional<std::string> sendImage = {}, bool isVerify = false);
    /// Posts the table's strings as a form.
    static void MultiFilePost(const LuaTable& param, const std::string& portType, const std::string& portName,
                              const LuaTable& fileTable, ResponseAction response, ErrorAction errAction,
                              std::int32_t timeout = -1);

    // To any address:
    static void LCPDataGet(std::string content, const std::string& url, ResponseAction response,
                           ErrorAction errAction = {}, std::int32_t timeout = -1);
    static void LCPDataPCPost(std::string content, const std::string& url, const std::string& secretKey,
                              ResponseAction response, ErrorAction errAction = {}, std::int32_t timeout = -1);
    static void LC2UrlGet(const LuaTable& param, const std::string& url, ResponseAction response,
                          ErrorAction errAction = {}, std::int32_t timeout = -1);
    static void LC2UrlGet(const std::string& url, const std::string& param, ResponseAction response,
                          ErrorAction errAction = {}, std::int32_t timeout = -1);
    static void DownloadFile(const LuaTable& param, const std::string& url, ResponseImagAction response,
                             ErrorAction errAction, std::int32_t timeout = -1);

    // To the image service:
    static void GetImage(const LuaTable& param, ResponseImagAction response, ErrorAction errAction,
                         std::int32_t timeout = -1);
    static void PostImage(const LuaTable& param, std::string byteArray, ResponseAction response,
                          ErrorAction errAction, std::int32_t timeout = -1);

    // In the system's browser:
    static void LC2OpenUrl(const LuaTable& param, const std::string& url, bool nonuseParam = false);
    static void LC2OpenUrl(const std::string& url, const std::string& param = {});

    // Only set while a form is being prepared.
    static inline State<std::vector<std::string>> tempfileBytelist;
    static inline State<std::vector<WebSection>> formData;
};
