#pragma once

#include "engine/lua/LuaState.h"

#include <nlohmann/json_fwd.hpp>

/// Converts a JSON object or list to a table; lists count from 1. Keys with dots address fields of
/// nested tables.
LuaTable ToLuaTable(const nlohmann::json& table);
/// Converts strings, numbers, booleans and nested tables; leaves out other entries.
nlohmann::json FromLuaTable(const LuaTable& table);
/// Value as text: a string itself, a number's digits, "True" or "False", nothing for null.
std::string TextOf(const nlohmann::json& value);
/// Entry of a table as text; empty when there is no such entry or table.
std::optional<std::string> TextAt(const nlohmann::json& table, const char* key);
std::optional<std::string> TextAt(const LuaTable& table, const char* key);
