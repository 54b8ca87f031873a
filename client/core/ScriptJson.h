#pragma once

#include "engine/lua/LuaState.h"

#include <nlohmann/json_fwd.hpp>

/// A table with the entries of a JSON object or list; a list counts from 1. Keys with dots address fields of
/// nested tables.
LuaTable ToLuaTable(const nlohmann::json& table);
/// Texts, numbers, flags and nested tables; entries of other kinds are left out.
nlohmann::json FromLuaTable(const LuaTable& table);
/// A value's text: the text itself, a number's digits, "True" or "False", nothing for null.
std::string TextOf(const nlohmann::json& value);
/// The same of a table's entry; none when there is no such entry or table.
std::optional<std::string> TextAt(const nlohmann::json& table, const char* key);
std::optional<std::string> TextAt(const LuaTable& table, const char* key);
