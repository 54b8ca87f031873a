#include "client/core/ScriptJson.h"

#include "engine/io/Text.h"

#include <nlohmann/json.hpp>

namespace
{
template <class Set>
void Store(const nlohmann::json& value, Set set)
{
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
} // namespace

LuaTable ToLuaTable(const nlohmann::json& table)
{
    if (!LuaState::isOpen() || !table.is_structured())
        return {};
    LuaTable result = LuaTable::New();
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
    auto result = nlohmann::json::object();
    table.ForEach(
        [&](const LuaValue& key, const LuaValue& value)
        {
            nlohmann::json& entry = result[key.As<std::string>()];
            std::int64_t whole;
            double number;
            bool flag;
            if (value.isTable())
                entry = FromLuaTable(LuaTable(value));
            else if (value.ReadAs(TypeOf<bool>(), &flag))
                entry = flag;
            else if (value.isInteger() && value.ReadAs(TypeOf<std::int64_t>(), &whole))
                entry = whole;
            else if (value.isNumber() && value.ReadAs(TypeOf<double>(), &number))
                entry = number;
            else if (std::string text; value.ReadAs(TypeOf<std::string>(), &text))
                entry = text;
            else
                result.erase(key.As<std::string>());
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
    return found == table.end() || found->is_null() ? std::nullopt : std::optional(TextOf(*found));
}
