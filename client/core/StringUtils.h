#pragma once

#include "engine/lua/LuaState.h"

#include <nlohmann/json_fwd.hpp>

namespace VIrad::Utils
{

/// Checks, cleans, shortens and formats texts of players. Lengths count UTF-16 units.
struct StringUtils
{
    using Texts = std::vector<std::string>;

    REGISTERED_VALUE(StringUtils)

    static bool VldInt(const std::optional<std::string>& num);
    /// Whether it contains characters beyond ASCII.
    static bool IsChina(std::string_view CString);
    /// Removes tags, white space at the ends, repeated spaces and space entities; doubles quotes.
    static std::string VldString(std::string_view text);
    static std::string GetHtmlEditReplace(std::string str);
    /// Prefix up to and including the character that exceeds the width; wide characters count 2. With `flg`,
    /// "..." is added to shortened texts.
    static std::string GetSubString(std::string_view str, std::int32_t num, bool flg);
    static std::string InputText(std::string_view text, std::int32_t maxLength);
    static std::string GetQuanJiao(std::string_view BJstr); ///< full width
    static std::string GetBanJiao(std::string_view QJstr);  ///< half width
    /// Splits "[a,b][c]" into (a, b) and (c).
    static std::vector<Texts> AnalysisToArray(std::string_view source);
    static std::string FormattingNumber(std::int64_t number);
    static std::string FormattingFloat(float number);
    /// Splits "a[b]{c}" into (normal, a), (param, b) and (item, c).
    static std::vector<Texts> AnalysisRtf(std::string_view rtf);
};

} // namespace VIrad::Utils

struct XBaseUtility
{
    REGISTERED_VALUE(XBaseUtility)

    /// Whether one of the two ends with the other.
    static bool EndsWithEx(std::string_view a, std::string_view b)
    {
        return a.ends_with(b) || b.ends_with(a);
    }
    static bool StartsWithEx(std::string_view a, std::string_view b)
    {
        return a.starts_with(b) || b.starts_with(a);
    }
    /// Null without a script state.
    static LuaTable ToLuaTable(const nlohmann::json& table);
};
