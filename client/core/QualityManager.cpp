/*
 * Keeps the general quality level and the named ones in file-wide state, and tells listeners about
 * changes. Getters and setters first call Load, which reads the saved values once. Changing a
 * level and saving it are separate steps: SetQuality saves only on request, and named levels are
 * written by SaveCustomQuality.
 */
#include "client/core/QualityManager.h"

#include "client/core/LocalCacheUtility.h"
#include "client/core/XLogger.h"
#include "engine/assets/JsonRecord.h"
#include "engine/objects/Register.h"

using QualityLevel = QualityManager::QualityLevel;

REGISTER_ENUM(QualityManager::QualityLevel)
{
    // Scripts can also reach the enumeration under this second name.
    c.Alias("ParticleQualityComponent::QualityLevel");
    c.Value("Invalid", QualityLevel::Invalid);
    c.Value("None", QualityLevel::None);
    c.Value("SLow", QualityLevel::SLow);
    c.Value("Low", QualityLevel::Low);
    c.Value("Middle", QualityLevel::Middle);
    c.Value("High", QualityLevel::High);
    c.Value("Shigh", QualityLevel::Shigh);
}

REGISTER(QualityManager::CustomSerializeData)
{
    c.Field<&QualityManager::CustomSerializeData::name>("name");
    c.Field<&QualityManager::CustomSerializeData::level>("level");
}

REGISTER(QualityManager::CustomSerializeList)
{
    c.Field<&QualityManager::CustomSerializeList::list>("list");
}

REGISTER(QualityManager)
{
    c.Constructor<>();
    c.Constant("CACHEKEY", std::string(QualityManager::CACHEKEY));
    c.Constant("CACHEKEY_CUSTOM", std::string(QualityManager::CACHEKEY_CUSTOM));
    c.Static<&QualityManager::onChange>("onChange");
    c.Static<&QualityManager::onChangeEx>("onChangeEx");
    c.Property<&QualityManager::currentLevel>("currentLevel");
    c.Property<&QualityManager::lastLevel>("lastLevel");
    c.Property<&QualityManager::currentLevelInt>("currentLevelInt");
    c.Property<&QualityManager::lastLevelInt>("lastLevelInt");
    c.Property<&QualityManager::qualityMap>("qualityMap");
    c.Operation<&QualityManager::LoadSaveQuality>("LoadSaveQuality");
    c.Operation<&QualityManager::SetQuality>("SetQuality");
    c.Operation<&QualityManager::SetCustomQuality>("SetCustomQuality");
    c.Operation<&QualityManager::GetCustomQuality>("GetCustomQuality");
    c.Operation<&QualityManager::SaveCustomQuality>("SaveCustomQuality");
}

namespace
{
State<bool> s_isLoaded = false;
State<QualityLevel> s_current = QualityLevel::None;
State<QualityLevel> s_last = QualityLevel::None;
State<Ref<QualityManager::CustomLevels>> s_custom;
} // namespace

void QualityManager::ClearCallbacks()
{
    onChange = nullptr;
    onChangeEx = nullptr;
}

void QualityManager::Load()
{
    if (!s_isLoaded)
        LoadSaveQuality();
}

QualityLevel QualityManager::currentLevel()
{
    Load();
    return s_current;
}

QualityLevel QualityManager::lastLevel()
{
    Load();
    return s_last;
}

const Ref<QualityManager::CustomLevels>& QualityManager::qualityMap()
{
    Load();
    return s_custom;
}

void QualityManager::LoadSaveQuality()
{
    // Set before anything is read, because ReadCustomLevels calls SetCustomQuality, which calls
    // Load again. Set later, the two would call each other without end.
    s_isLoaded = true;
    s_current = static_cast<QualityLevel>(LocalCacheUtility::GetInt(CACHEKEY));
    // A stored 0 counts as no choice and becomes Low.
    if (s_current == QualityLevel::None)
        s_current = QualityLevel::Low;
    if (const std::string custom = LocalCacheUtility::GetString(CACHEKEY_CUSTOM); !custom.empty())
        ReadCustomLevels(custom);
}

void QualityManager::ReadCustomLevels(std::string_view text)
{
    const auto saved = FromJson<CustomSerializeList>(text);
    // Covers both text that cannot be parsed and valid JSON without a list. Either is logged and
    // leaves the named levels as they were.
    if (!saved || !saved->list)
    {
        XLogger::ERROR_Format("QualityManager::LoadSaveQuality {0}",
                              saved ? "There is no list" : saved.error());
        return;
    }
    // Loading raises no events. Entries are merged into the map, so on a repeated load names that
    // are not in the saved text keep their level.
    for (const CustomSerializeData& entry : saved->list->items)
        SetCustomQuality(entry.name, entry.level, false);
}

void QualityManager::SetQuality(QualityLevel level, bool isSendEvent, bool isSave)
{
    // This call also loads the saved level, so the exchange below stores the real previous level
    // in s_last.
    if (level == currentLevel())
        return;
    // With Low as the current level, setting High leaves s_last = Low and s_current = High;
    // listeners get (Low, High), then (2, 4), and 4 is saved.
    s_last = std::exchange(s_current.stored(), level);
    if (isSendEvent)
        SendEvent();
    if (isSave)
        LocalCacheUtility::SaveInt(CACHEKEY, currentLevelInt());
}

void QualityManager::SendEvent()
{
    onChange.Raise(s_last, s_current);
    // The numbers are read anew after the first event, so a listener that changed the level there
    // affects what is passed here.
    onChangeEx.Raise(lastLevelInt(), currentLevelInt());
}

void QualityManager::SetCustomQuality(const std::string& qualityName, QualityLevel level, bool isSendEvent)
{
    Load();
    if (!s_custom)
        s_custom = New<CustomLevels>();
    const QualityLevel* before = s_custom->items.TryGet(qualityName);
    // Setting the same level again ends here, without an event. A new name always goes on, even
    // with None.
    if (before && *before == level)
        return;
    s_custom->items.Set(qualityName, level);
    if (isSendEvent)
        SendEvent();
}

QualityLevel QualityManager::GetCustomQuality(const std::string& qualityName, QualityLevel level)
{
    Load();
    // Reading does not create the map; without one, the caller's level is returned.
    const QualityLevel* custom = s_custom ? s_custom->items.TryGet(qualityName) : nullptr;
    return custom ? *custom : level;
}

void QualityManager::SaveCustomQuality()
{
    Load();
    // Without a map nothing is written, so a previously saved text stays.
    if (!s_custom)
        return;
    CustomSerializeList saved{New<Shared<std::vector<CustomSerializeData>>>()};
    // Goes through the names in the order of the list, so that loading, which sets them one by
    // one, restores the same order.
    for (const std::string& name : s_custom->items.mList)
        saved.list->items.push_back({name, s_custom->items[name]});
    LocalCacheUtility::SaveString(CACHEKEY_CUSTOM, ToJson(saved));
}
