/*
 * Converts JSON text to nested script tables: ToTable walks a list or an object, and Set stores
 * one value, calling ToTable again for what is nested.
 */
#include "engine/assets/ScriptJson.h"

#include "engine/io/Json.h"

#include <nlohmann/json.hpp>

namespace
{
LuaTable ToTable(const nlohmann::json& json);

template <class Key>
void Set(LuaTable& table, const Key& key, const nlohmann::json& value)
{
    // Whole numbers are tested before numbers in general, which include them: 3 stays whole, while
    // 3.0 is stored as a double.
    if (value.is_boolean())
        table.Set(key, value.get<bool>());
    else if (value.is_number_integer())
        table.Set(key, value.get<std::int64_t>());
    else if (value.is_number())
        table.Set(key, value.get<double>());
    else if (value.is_string())
        table.Set(key, value.get_ref<const std::string&>());
    else if (value.is_structured())
        table.Set(key, ToTable(value));
}

LuaTable ToTable(const nlohmann::json& json)
{
    LuaTable table = LuaTable::New();
    // A null keeps its position as a gap: [5, null, 7] sets the keys 1 and 3.
    if (json.is_array())
        for (std::size_t i = 0; i < json.size(); ++i)
            Set(table, i + 1, json[i]);
    else
        for (const auto& [key, value] : json.items())
            Set(table, key, value);
    return table;
}
} // namespace

Result<LuaTable> TableFromJson(std::string_view text)
{
    Result<nlohmann::json> json = ParseJson(text);
    if (!json)
        return Failure{json.error()};
    if (!json->is_structured())
        return Failure{"An object or a list is expected"};
    return ToTable(*json);
}
