/*
 * Stores numbers and strings under text keys through LocalPrefs, and builds entries with an expiry
 * time on top. SaveTimeData packs a text and its time as JSON into an ordinary string entry, so
 * HasKey and DeleteKey work for these too, and saving a plain value under the same key replaces
 * them. GetTimeData reads an entry back whether or not it has expired; GetDay and GetSameDay
 * compare its time with the clock. Nothing here deletes an expired entry.
 */
#include "client/core/LocalCacheUtility.h"

#include "client/core/LocalPrefs.h"
#include "engine/assets/JsonRecord.h"
#include "engine/io/Text.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

REGISTER(LocalCacheUtility::SaveData, Counted)
{
    c.Field<&SaveData::time>("time");
    c.Field<&SaveData::data>("data");
    c.Operation<&SaveData::ToString>("ToString");
}

REGISTER(LocalCacheUtility)
{
    c.Constructor<>();
    c.Operation<&LocalCacheUtility::SaveFloat>("SaveFloat");
    c.Operation<&LocalCacheUtility::GetFloat>("GetFloat");
    c.Operation<&LocalCacheUtility::SaveInt>("SaveInt");
    c.Operation<&LocalCacheUtility::GetInt>("GetInt");
    c.Operation<&LocalCacheUtility::SaveString>("SaveString");
    c.Operation<&LocalCacheUtility::GetString>("GetString");
    c.Operation<&LocalCacheUtility::HasKey>("HasKey");
    c.Operation<&LocalCacheUtility::DeleteKey>("DeleteKey");
    c.Operation<&LocalCacheUtility::DeleteAll>("DeleteAll");
    c.Operation<&LocalCacheUtility::SaveAll>("SaveAll");
    c.Operation<&LocalCacheUtility::SaveTimeData>("SaveTimeData");
    c.Operation<&LocalCacheUtility::GetTimeData>("GetTimeData");
    c.Operation<&LocalCacheUtility::SaveDay>("SaveDay");
    c.Operation<&LocalCacheUtility::GetDay>("GetDay");
    c.Operation<&LocalCacheUtility::GetSameDay>("GetSameDay");
}

namespace
{
constexpr std::int64_t c_daySeconds = 86400;
/// A century, for what scripts want to keep without end.
constexpr std::int64_t c_forEver = 36525 * c_daySeconds;

std::int64_t Now()
{
    // Rounds down to whole seconds, the unit in which entries are stored and compared.
    return std::chrono::floor<std::chrono::seconds>(Clock::wallTime()).time_since_epoch().count();
}

std::string LocalDate(std::int64_t unixSeconds)
{
    // The text includes year and month, so two times compare equal only if they fall on the same
    // calendar day.
    return ToText(TextArg::Time(std::chrono::seconds(unixSeconds)), "yyyy-MM-dd");
}
} // namespace

std::string LocalCacheUtility::SaveData::ToString() const
{
    return Format("SaveData[ time={0} data={1} ]", time, data);
}

void LocalCacheUtility::SaveFloat(std::string_view key, float value)
{
    LocalPrefs::SetFloat(key, value);
}
float LocalCacheUtility::GetFloat(std::string_view key)
{
    return LocalPrefs::GetFloat(key);
}
void LocalCacheUtility::SaveInt(std::string_view key, std::int32_t value)
{
    LocalPrefs::SetInt(key, value);
}
std::int32_t LocalCacheUtility::GetInt(std::string_view key)
{
    return LocalPrefs::GetInt(key);
}
void LocalCacheUtility::SaveString(std::string_view key, std::string_view value)
{
    LocalPrefs::SetString(key, value);
}
std::string LocalCacheUtility::GetString(std::string_view key)
{
    return LocalPrefs::GetString(key);
}
bool LocalCacheUtility::HasKey(std::string_view key)
{
    return LocalPrefs::HasKey(key);
}
void LocalCacheUtility::DeleteKey(std::string_view key)
{
    LocalPrefs::DeleteKey(key);
}
void LocalCacheUtility::DeleteAll()
{
    LocalPrefs::DeleteAll();
}
void LocalCacheUtility::SaveAll()
{
    // A failure is logged by LocalPrefs and does not reach the caller.
    LocalPrefs::Save();
}

void LocalCacheUtility::SaveTimeData(std::string_view key, std::string data, std::int64_t seconds)
{
    SaveData entry;
    // The clamp keeps the sum from overflowing when a script passes a huge number to mean "for
    // ever"; the limit is 36525 * 86400 = 3155760000 s. A negative number is allowed and makes an
    // entry that has already expired.
    entry.time = Now() + std::clamp(seconds, -c_forEver, c_forEver);
    entry.data = std::move(data);
    SaveString(key, ToJson(entry));
}

Ref<LocalCacheUtility::SaveData> LocalCacheUtility::GetTimeData(std::string_view key)
{
    std::string text = GetString(key);
    // Empty text counts as no entry and is not logged. Text that cannot be read as an entry, such
    // as a plain string saved under the same key, is logged and also gives null.
    if (text.empty())
        return nullptr;
    Result<Ref<SaveData>> entry = FromJson<SaveData>(text);
    if (!entry)
    {
        Log::Error("LocalCacheUtility::GetTimeData() " + entry.error());
        return nullptr;
    }
    return *entry;
}

void LocalCacheUtility::SaveDay(std::string_view key, std::int32_t day)
{
    // The first day adds no time: 1 stores the current time, 3 stores 2 * 86400 = 172800 s more,
    // and 0 or less counts as 1. Widening to 64 bits before the subtraction avoids overflow at the
    // lowest day number and in the product.
    SaveTimeData(key, {}, std::max<std::int64_t>(std::int64_t(day) - 1, 0) * c_daySeconds);
}

bool LocalCacheUtility::GetDay(std::string_view key)
{
    Ref<SaveData> entry = GetTimeData(key);
    // The comparison is strict, so an entry is over in the very second that it names.
    return entry && entry->time > Now();
}

bool LocalCacheUtility::GetSameDay(std::string_view key)
{
    Ref<SaveData> entry = GetTimeData(key);
    // Compares calendar dates and not a span of 24 hours. An entry that SaveDay made for one day
    // carries the time of saving, so it matches until local midnight.
    return entry && LocalDate(entry->time) == LocalDate(Now());
}
