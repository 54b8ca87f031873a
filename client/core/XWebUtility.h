#pragma once

#include "client/core/DictionaryExt.h"
#include "engine/lua/LuaState.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"

#include <nlohmann/json_fwd.hpp>

/// Prepares what the web back end exchanges with the client: escaped and signed queries, inflated replies,
/// the payload cipher, and the signature of one PC platform. Client and back end share every detail of it.
class XWebUtility : public Counted
{
    REGISTERED(XWebUtility)

public:
    /// A table of entries: texts, numbers, and tables of them.
    using Table = nlohmann::json;
    using Entries = std::vector<std::pair<std::string, std::string>>;

    static constexpr const char* REGEX_SIGNATURE_END = "&sign=.*$";
    static inline State<std::string> s_UploadVoiceUrl;
    static inline State<std::string> s_DownloadVoiceUrl;
    static inline State<std::string>
        s_UploadImageUrl; ///< base address of the image service, ends in "/kq_api/"

    static std::string EscapeURL(std::string_view text);
    /// What players write to some ports is cleaned first.
    static std::string EscapeURL(std::string_view text, std::string_view portType, std::string_view portName);
    static std::string UrlEncode(std::string_view text);

    /// Sorted and escaped, unsigned; nested tables contribute their own pairs.
    static std::string GenUrlParam(const Table& table);
    static std::string GenUrlParam(const LuaTable& table);
    /// For servers that want values escaped in another way.
    static std::string GenUrlParam(const Table& table, std::string (*escape)(std::string_view));
    static std::string GenSCParameters(const Table& table);
    static std::string GenSCParameters(const LuaTable& table);
    /// "/portType/portName?" with the signed query.
    static std::string GenSCParameters(const Table& table, std::string_view portType,
                                       std::string_view portName);
    static std::string GenSCParameters(const LuaTable& table, std::string_view portType,
                                       std::string_view portName);
    static std::string GenImageParameters(const Table& table, bool isUseSCkey = false);
    static std::string GenImageParameters(const LuaTable& table, bool isUseSCkey = false);

    /// Empty when the bytes do not inflate.
    static std::string Decompress(std::string_view bytes);

    std::string Encryption(const std::string& text);
    static std::string Decryption(const std::string& text);
    static std::optional<std::string> AesEncrypt(const std::optional<std::string>& text,
                                                 const std::string& key);
    static std::optional<std::string> AesDecrypt(const std::optional<std::string>& text,
                                                 const std::string& key);
    static std::string StrToBase64String(const std::string& text);
    static std::string StrBase64ToString(const std::string& text);

    static std::string PCUrlEncode(std::string_view text);
    static std::string PCGenOrderParamString(const Table& table);
    static std::string PCGenOrderParamString(const DictionaryExt<std::string, std::string>& parameters);
    static std::string PCGenGetSubjectParam(std::string_view method, std::string_view url,
                                            std::string_view paramStr, std::string_view openkey);
    static std::string PCHacsha1Encryption(std::string_view secret, std::string_view subject);
    static std::string PCGenWebSign(std::string_view url, const Table& table, std::string_view openkey);
    static std::string PCGenWebSign(std::string_view url, const LuaTable& table, std::string_view openkey);
    static std::string EscapeEncode(std::string_view, const LuaTable&, std::string_view) { return {}; }

    /// The query's MD5 with the signing key.
    static std::string Sign(std::string_view query);
    /// Whether a value of this name lets its reader log in, pay or sign.
    static bool IsSecret(std::string_view name);
    /// An address or query fit for a log: what signs or identifies a player is blotted out.
    static std::string ForLog(std::string_view address);
    /// The same for any other text, in JSON and in texts inside it too. Damaged JSON shows only its length.
    static std::string JsonForLog(const std::string& text);

    /// The order of keys in a query: "_" before digits before letters, case only where nothing else differs.
    static bool KeyBefore(std::string_view a, std::string_view b);
};

/// MD5 digests as 32 lower-case hex digits.
struct MD5Utility
{
    REGISTERED_VALUE(MD5Utility)

    static std::string StringMd5(std::string_view text);
    static std::string ByteMd5(std::string_view bytes);
    /// An error when the file cannot be read.
    static std::string FileMd5(const std::string& path);
};

/// Kept for scripts that ask for it; the address itself is never given out.
class IPAddessUtility : public Component
{
    REGISTERED(IPAddessUtility)

public:
    static std::string GetIpAssress(const LuaTable&) { return {}; }
};
