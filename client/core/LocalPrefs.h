/*
 * Gives scripts a static front to Preferences. Reads, key checks and deletions pass straight
 * through and nothing is cached here, so code that uses Preferences directly works on the same
 * entries.
 */
#pragma once

#include "engine/io/Preferences.h"
#include "engine/objects/Type.h"

/// Preferences under the name that scripts use.
struct LocalPrefs
{
    REGISTERED_VALUE(LocalPrefs)

    static void SetInt(std::string_view key, std::int32_t value);
    static std::int32_t GetInt(std::string_view key, std::int32_t defaultValue = 0)
    {
        return Preferences::GetInt(key, defaultValue);
    }
    static void SetString(std::string_view key, std::string_view value);
    // The default is only viewed during the call and the result is a string of its own, so a
    // temporary may be passed as the default.
    static std::string GetString(std::string_view key, std::string_view defaultValue = {})
    {
        return Preferences::GetString(key, defaultValue);
    }
    static void SetFloat(std::string_view key, float value);
    static float GetFloat(std::string_view key, float defaultValue = 0)
    {
        return Preferences::GetFloat(key, defaultValue);
    }
    // Not limited to keys set through this struct, since no record of those is kept.
    static void DeleteAll() { Preferences::DeleteAll(); }
    static void DeleteKey(std::string_view key) { Preferences::DeleteKey(key); }
    static bool HasKey(std::string_view key) { return Preferences::HasKey(key); }
    static void Save();
};
