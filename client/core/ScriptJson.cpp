/*
 * Carries values between Lua tables and JSON and turns single values into text. Each direction is
 * a pair of functions that call each other, one round for each level of nesting. Both lookups by
 * key end in TextOf, and the Lua one converts its entry to JSON first, so both kinds of table
 * follow the same rules for text.
 */
#include "client/core/ScriptJson.h"

#include "engine/io/Text.h"

#include <nlohmann/json.hpp>

namespace
{
template <class Set>
void Store(const nlohmann::json& value, Set set)
{
    // A JSON null matches no branch, so `set` is not called and the key stays absent from the
    // table.
    if (value.is_structured())
        set(ToLuaTable(value));
    else if (value.is_string())
        set(value.get<std::string>());
    else if (value.is_boolean())
        set(value.get<bool>());
    else if (value.is_number_integer())
        set(value.get<std::int64_t>());
    else if (value.is_number())
        set(value.get<double>());
}

/// None for what JSON has no form for.
std::optional<nlohmann::json> FromLuaValue(const LuaValue& value)
{
    std::int64_t whole;
    double number;
    bool flag;
    std::string text;
    if (value.isTable())
        return FromLuaTable(LuaTable(value));
    if (value.ReadAs(TypeOf<bool>(), &flag))
        return flag;
    // Integers are tried before other numbers, as a double holds whole numbers exactly only up to
    // 2^53.
    if (value.isInteger() && value.ReadAs(TypeOf<std::int64_t>(), &whole))
        return whole;
    if (value.isNumber() && value.ReadAs(TypeOf<double>(), &number))
        return number;
    if (value.ReadAs(TypeOf<std::string>(), &text))
        return text;
    return {};
}
} // namespace

LuaTable ToLuaTable(const nlohmann::json& table)
{
    if (!LuaState::isOpen() || !table.is_structured())
        return {};
    LuaTable result = LuaTable::New();
    // Element 0 goes to key 1. The list [5, null, 7] sets keys 1 and 3 and leaves 2 out.
    if (table.is_array())
        for (std::size_t i = 0; i < table.size(); ++i)
            Store(table[i], [&](const auto& value) { result.Set(static_cast<int>(i) + 1, value); });
    else
        for (const auto& [key, value] : table.items())
            Store(value, [&, &name = key](const auto& stored) { result.SetPath(name, stored); });
    return result;
}

nlohmann::json FromLuaTable(const LuaTable& table)
{
    constexpr int c_maxDepth = 100;
    // Shared by the nested calls. The destructor of Level lowers it even when an exception leaves
    // the function, so a failed conversion does not use up depth for the next one.
    static int s_depth = 0;
    struct Level
    {
        Level() { ++s_depth; }
        ~Level() { --s_depth; }
    } const level;
    if (s_depth > c_maxDepth)
        throw std::invalid_argument("A table is nested too deep, or contains itself");
    auto result = nlohmann::json::object();
    table.ForEach(
        [&](const LuaValue& key, const LuaValue& value)
        {
            if (std::optional<nlohmann::json> entry = FromLuaValue(value))
                result[key.As<std::string>()] = *std::move(entry);
        });
    return result;
}

std::string TextOf(const nlohmann::json& value)
{
    if (value.is_null())
        return {};
    if (value.is_string())
        return value.get<std::string>();
    if (value.is_boolean())
        return ToText(value.get<bool>());
    if (value.is_number_integer())
        return ToText(value.get<std::int64_t>());
    if (value.is_number())
        return ToText(value.get<double>());
    return value.dump();
}

std::optional<std::string> TextAt(const nlohmann::json& table, const char* key)
{
    auto found = table.find(key);
    // A null entry counts as absent, while an empty string is a present, empty text.
    return found == table.end() || found->is_null() ? std::nullopt : std::optional(TextOf(*found));
}

std::optional<std::string> TextAt(const LuaTable& table, const char* key)
{
    const std::optional<nlohmann::json> value = FromLuaValue(table.Get<LuaValue>(key));
    return value ? std::optional(TextOf(*value)) : std::nullopt;
}
