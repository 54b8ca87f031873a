/*
 * Keeps settings in four lists, one per value type, which are searched by key. The public getters
 * and setters just pick the list; Get and Set do the work, and both use Obtain to find or add the
 * entry. The same key can therefore exist once per type, with unrelated values.
 */
#pragma once

#include "engine/objects/Object.h"

/// Settings of the tools that build streamed scenes, by key. Reading a missing setting stores the default.
class XStreamingEditorCache : public Asset
{
    REGISTERED(XStreamingEditorCache)

public:
    template <class T>
    struct KeyValuePair
    {
        std::string Key;
        T Value{};
    };

    std::vector<KeyValuePair<std::string>> strings;
    std::vector<KeyValuePair<std::int32_t>> intgers;
    std::vector<KeyValuePair<float>> floats;
    std::vector<KeyValuePair<bool>> booleans;
    bool isChanged = false; ///< a value was set

    std::string GetString(const std::string& key, const std::string& value)
    {
        return Get(strings, key, value);
    }
    std::int32_t GetInt(const std::string& key, std::int32_t value) { return Get(intgers, key, value); }
    float GetFloat(const std::string& key, float value) { return Get(floats, key, value); }
    bool GetBool(const std::string& key, bool value) { return Get(booleans, key, value); }
    void SetString(const std::string& key, const std::string& value) { Set(strings, key, value); }
    void SetInt(const std::string& key, std::int32_t value) { Set(intgers, key, value); }
    void SetFloat(const std::string& key, float value) { Set(floats, key, value); }
    void SetBool(const std::string& key, bool value) { Set(booleans, key, value); }

private:
    /// Returns the setting, and creates it with the default when missing.
    template <class T>
    static T& Obtain(std::vector<KeyValuePair<T>>& list, const std::string& key, const T& value)
    {
        // The first match wins, and an entry is added only after a failed search, so keys stay
        // unique.
        for (KeyValuePair<T>& entry : list)
            if (entry.Key == key)
                return entry.Value;
        // The reference points into the vector and becomes invalid when a later entry makes it
        // grow.
        return list.emplace_back(KeyValuePair<T>{key, value}).Value;
    }
    template <class T>
    static T Get(std::vector<KeyValuePair<T>>& list, const std::string& key, const T& value)
    {
        // An empty key yields the default and stores nothing. On an empty list, a default 4 is
        // stored and returned; a later default 9 for that key still returns 4. isChanged stays as
        // it was.
        return key.empty() ? value : Obtain(list, key, value);
    }
    template <class T>
    void Set(std::vector<KeyValuePair<T>>& list, const std::string& key, const T& value)
    {
        Obtain(list, key, value) = value;
        // Also set when the new value equals the old one.
        isChanged = true;
    }
};

template <>
const Class& ClassOf<XStreamingEditorCache::KeyValuePair<std::string>>();
template <>
const Class& ClassOf<XStreamingEditorCache::KeyValuePair<std::int32_t>>();
template <>
const Class& ClassOf<XStreamingEditorCache::KeyValuePair<float>>();
template <>
const Class& ClassOf<XStreamingEditorCache::KeyValuePair<bool>>();
