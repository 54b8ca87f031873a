#pragma once

#include "engine/objects/Type.h"

/// Persistent key-value store for scripts and the client's own code, with entries that expire.
class LocalCacheUtility
{
public:
    /// String with an expiry time. Stored as JSON in this order.
    class SaveData : public Counted
    {
        REGISTERED(SaveData)

    public:
        std::int64_t time = 0; ///< Unix seconds
        std::string data;

        std::string ToString() const;
    };

    REGISTERED_VALUE(LocalCacheUtility)

    static void SaveFloat(std::string_view key, float value);
    static float GetFloat(std::string_view key);
    static void SaveInt(std::string_view key, std::int32_t value);
    static std::int32_t GetInt(std::string_view key);
    static void SaveString(std::string_view key, std::string_view value);
    static std::string GetString(std::string_view key);
    static bool HasKey(std::string_view key);
    static void DeleteKey(std::string_view key);
    static void DeleteAll();
    static void SaveAll();

    static void SaveTimeData(std::string_view key, std::string data, std::int64_t seconds);
    /// Null when the key has no such entry.
    static Ref<SaveData> GetTimeData(std::string_view key);
    /// Stores the key for a number of days, today included.
    static void SaveDay(std::string_view key, std::int32_t day);
    static bool GetDay(std::string_view key);
    /// Whether the entry was made on the current local date.
    static bool GetSameDay(std::string_view key);
};
