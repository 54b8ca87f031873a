#pragma once

#include "client/core/DictionaryExt.h"
#include "engine/objects/Action.h"
#include "engine/objects/State.h"

/// Quality levels: a general one, and named ones that replace it in single
/// areas. Components that adapt listen for changes. The saved levels are read at the first use.
class QualityManager
{
public:
    REGISTERED_VALUE(QualityManager)

    /// Ordered: components compare whether a level is above another.
    enum class QualityLevel : std::int32_t
    {
        Invalid = -1,
        None = 0,
        SLow = 1,
        Low = 2,
        Middle = 3,
        High = 4,
        Shigh = 5
    };
    /// By name, in the order in which they were first set.
    using CustomLevels = Shared<DictionaryExt<std::string, QualityLevel>>;

    // Formats of the saved named levels.

    struct CustomSerializeData
    {
        std::string name;
        QualityLevel level = QualityLevel::None;

        REGISTERED_VALUE(CustomSerializeData)
    };
    struct CustomSerializeList
    {
        Ref<Shared<std::vector<CustomSerializeData>>> list;

        REGISTERED_VALUE(CustomSerializeList)
    };

    static constexpr const char* CACHEKEY = "QualityManager.currentLevel";
    static constexpr const char* CACHEKEY_CUSTOM = "QualityManager.customLevels";

    /// Old and new general level; for a change of a named level both are the current one.
    static inline State<Action<QualityLevel /*lastLevel*/, QualityLevel /*level*/>> onChange;
    static inline State<Action<std::int32_t /*lastLevel*/, std::int32_t /*level*/>>
        onChangeEx; ///< the same, raised afterwards

    static QualityLevel currentLevel();
    /// Level before the last change; `None` until there was one.
    static QualityLevel lastLevel();
    static std::int32_t currentLevelInt() { return static_cast<std::int32_t>(currentLevel()); }
    static std::int32_t lastLevelInt() { return static_cast<std::int32_t>(lastLevel()); }
    /// Null until a named level was set.
    static const Ref<CustomLevels>& qualityMap();

    static void LoadSaveQuality();
    static void SetQuality(QualityLevel level, bool isSendEvent, bool isSave);
    static void SetCustomQuality(const std::string& qualityName, QualityLevel level, bool isSendEvent);
    /// Returns `level` when that name was never set.
    static QualityLevel GetCustomQuality(const std::string& qualityName, QualityLevel level);
    static void SaveCustomQuality();

    /// Removes all listeners when the scripts end.
    static void ClearCallbacks();

private:
    static void Load();
    static void ReadCustomLevels(std::string_view text);
    static void SendEvent();
};

ENUMERATION(QualityManager::QualityLevel)
