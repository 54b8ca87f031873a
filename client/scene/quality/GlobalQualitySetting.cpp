/*
 * Keeps a table of numbers by id, with one number for each of five quality levels, and opens it to
 * the scripts. Rows are either added once or set at will, and a lookup picks the column that
 * belongs to the level. After `AddQuality(7, 1, 2, 3, 4, 5)`, id 7 gives 3 at the middle level.
 */
#include "client/scene/quality/GlobalQualitySetting.h"

#include "client/core/XLogger.h"
#include "engine/objects/Register.h"

using QualityLevel = QualityManager::QualityLevel;

REGISTER(GlobalQualitySetting::Quality)
{
    c.Field<&GlobalQualitySetting::Quality::slow>("slow");
    c.Field<&GlobalQualitySetting::Quality::low>("low");
    c.Field<&GlobalQualitySetting::Quality::mid>("mid");
    c.Field<&GlobalQualitySetting::Quality::high>("high");
    c.Field<&GlobalQualitySetting::Quality::shigh>("shigh");
}

REGISTER(GlobalQualitySetting)
{
    c.Constructor<>();
    c.Static<&GlobalQualitySetting::s_QualityMap>("s_QualityMap", Marks::Read);
    c.Operation<&GlobalQualitySetting::AddQuality>("AddQuality");
    c.Operation<&GlobalQualitySetting::SetQualityValue>("SetQualityValue");
    c.Operation<Overload<std::int32_t>(&GlobalQualitySetting::GetQuality)>("GetQuality");
    c.Operation<Overload<std::int32_t, QualityLevel>(&GlobalQualitySetting::GetQuality)>("GetQuality");
}

void GlobalQualitySetting::AddQuality(std::int32_t id, std::int32_t slow, std::int32_t low, std::int32_t mid,
                                      std::int32_t high, std::int32_t shigh)
{
    // `try_emplace` leaves an existing row untouched and reports that in `second`, so a repeated
    // id is logged and its new numbers are dropped.
    if (!s_QualityMap.try_emplace(id, Quality{slow, low, mid, high, shigh}).second)
        XLogger::ERROR_Format("GlobalQualitySetting.AddQuality 重复的数据 id={0}", id);
}

void GlobalQualitySetting::SetQualityValue(std::int32_t id, std::int32_t slow, std::int32_t low,
                                           std::int32_t mid, std::int32_t high, std::int32_t shigh)
{
    // Creates the row or replaces all five numbers, without a message.
    s_QualityMap[id] = {slow, low, mid, high, shigh};
}

std::int32_t GlobalQualitySetting::GetQuality(std::int32_t id, QualityLevel level)
{
    // `find` is used because `[]` would insert a row of zeros for an unknown id, and the next
    // lookup would return 0 instead of -1.
    const auto at = s_QualityMap.find(id);
    if (at == s_QualityMap.end())
        return -1;
    const Quality& row = at->second;
    switch (level)
    {
    case QualityLevel::SLow:
        return row.slow;
    case QualityLevel::Low:
        return row.low;
    case QualityLevel::Middle:
        return row.mid;
    case QualityLevel::High:
        return row.high;
    case QualityLevel::Shigh:
        return row.shigh;
    // Levels without a column end here. A stored -1 looks the same to the caller.
    default:
        return -1;
    }
}
