#pragma once

#include "engine/lua/LuaState.h"

#include <nlohmann/json_fwd.hpp>

namespace VIrad::Utils
{

/// Checks, cleans, cuts and formats what players write and read. Lengths count UTF-16 units.
struct StringUtils
{
    using Texts = std::vector<std::string>;

    REGISTERED_VALUE(StringUtils)

    static bool VldInt(const std::optional<std::string>& num);
    /// Whether it holds anything beyond ASCII.
    static bool IsChina(std::string_view CString);
    /// Trimmed, without tags, runs of blanks and entities of blanks; quotes are doubled.
    static std::string VldString(std::string_view text);
    static std::string GetHtmlEditReplace(std::string str);
    /// Up to and including the character that exceeds the width; wide characters count 2. With `flg`, "..."
    /// follows when the text is longer.
    static std::string GetSubString(std::string_view str, std::int32_t num, bool flg);
    static std::string InputText(std::string_view text, std::int32_t maxLength);
    static std::string GetQuanJiao(std::string_view BJstr); ///< full width
    static std::string GetBanJiao(std::string_view QJstr);  ///< half width
    /// "[a,b][c]" gives (a, b) and (c).
    static std::vector<Texts> AnalysisToArray(std::string_view source);
    static std::string FormattingNumber(std::int64_t number);
    static std::string FormattingFloat(float number);
    /// "a[b]{c}" gives (normal, a), (param, b) and (item, c).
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
    /// None without a script state.
    static LuaTable ToLuaTable(const nlohmann::json& table);
};
