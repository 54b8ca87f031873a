#include "engine/io/Preferences.h"

#include "engine/io/Files.h"
#include "engine/io/Json.h"

#include <map>
#include <variant>

#include <nlohmann/json.hpp>

namespace
{

using Value = std::variant<std::int32_t, float, std::string>;

std::string s_file;
std::map<std::string, Value, std::less<>> s_values;
bool s_changed = false;
std::size_t s_size = 0; ///< of all values, with their keys

template <class T>
T Get(std::string_view key, T otherwise)
{
    auto it = s_values.find(key);
    const T* value = it == s_values.end() ? nullptr : std::get_if<T>(&it->second);
    return value ? *value : otherwise;
}

std::size_t SizeOf(std::string_view key, std::size_t valueSize)
{
    constexpr std::size_t c_entry = 64; // takes an entry with nothing in it
    return c_entry + key.size() + valueSize;
}

std::size_t SizeOf(const std::pair<const std::string, Value>& entry)
{
    const auto* text = std::get_if<std::string>(&entry.second);
    return SizeOf(entry.first, text ? text->size() : 0);
}

void Set(std::string_view key, Value value)
{
    auto [it, added] = s_values.try_emplace(std::string(key));
    s_changed |= added || it->second != value;
    s_size -= added ? 0 : SizeOf(*it);
    it->second = std::move(value);
    s_size += SizeOf(*it);
}

} // namespace

namespace Preferences
{

Result<void> Open(std::string file)
{
    s_file = std::move(file);
    s_values.clear();
    s_size = 0;
    s_changed = false;
    if (!Files::Exists(s_file))
        return {};

    Result<std::string> text = Files::ReadText(s_file);
    if (!text)
        return Failure{text.error()};
    Result<nlohmann::json> json = ParseJson(*text);
    if (!json)
        return Failure{"Damaged preferences " + s_file + ": " + json.error()};
    // A float is always written with a point or an exponent, so the kinds stay apart.
    for (const auto& [key, value] : json->items())
    {
        if (value.is_string())
            Set(key, value.get<std::string>());
        else if (value.is_number_float())
            Set(key, value.get<float>());
        else if (value.is_number_integer())
            Set(key, value.get<std::int32_t>());
    }
    s_changed = false;
    return {};
}

std::int32_t GetInt(std::string_view key, std::int32_t otherwise)
{
    return Get(key, otherwise);
}
float GetFloat(std::string_view key, float otherwise)
{
    return Get(key, otherwise);
}
std::string GetString(std::string_view key, std::string_view otherwise)
{
    return Get(key, std::string(otherwise));
}

void SetInt(std::string_view key, std::int32_t value)
{
    Set(key, value);
}
void SetFloat(std::string_view key, float value)
{
    Set(key, value);
}
void SetString(std::string_view key, std::string_view value)
{
    Set(key, std::string(value));
}

bool HasRoom(std::string_view key, std::size_t valueSize)
{
    constexpr std::size_t c_most = 16 << 20;
    const auto it = s_values.find(key);
    const std::size_t before = it == s_values.end() ? 0 : SizeOf(*it), after = SizeOf(key, valueSize);
    return after <= before || s_size - before + after <= c_most;
}

bool HasKey(std::string_view key)
{
    return s_values.contains(key);
}

void DeleteKey(std::string_view key)
{
    auto it = s_values.find(key);
    if (it == s_values.end())
        return;
    s_size -= SizeOf(*it);
    s_values.erase(it);
    s_changed = true;
}

void DeleteAll()
{
    s_changed |= !s_values.empty();
    s_values.clear();
    s_size = 0;
}

Result<void> Save()
{
    if (!s_changed)
        return {};
    nlohmann::json json = nlohmann::json::object();
    for (const auto& [key, value] : s_values)
        std::visit([&](const auto& plain) { json[key] = plain; }, value);
    std::string text = json.dump(1, '\t', false, nlohmann::json::error_handler_t::replace);
    const Files::Privilege own;
    Result<void> written = Files::Write(s_file, text);
    s_changed = !written;
    return written;
}

} // namespace Preferences
