/*
 * Checks the small store in which the game keeps values between runs: plain values, values that
 * end at some time, and marks for days. The fixture sets the clock to a fixed moment and the time
 * zone to a fixed place, because the answers about days depend on both. Opening the preferences
 * again from the same folder stands for a restart, so only what was saved by then can be found.
 * The limit on how much scripts may store is shared by the cache and the preferences beneath it.
 */
#include "client/core/LocalCacheUtility.h"

#include "client/core/LocalPrefs.h"
#include "tests/client/ClientFixture.h"

using testing::StartsWith;

namespace
{
class LocalCacheUtilityTest : public ClientTest
{
protected:
    static constexpr std::int64_t c_day = 86400, c_start = 1'700'000'000; ///< Unix seconds

    /// Local days are those of a place nine hours ahead of UTC.
    void SetUp() override
    {
        ClientTest::SetUp();
        // The sign in such a name counts the other way: -9 is nine hours ahead of UTC. The C
        // library takes the change over with `tzset`.
        setenv("TZ", "JST-9", 1);
        tzset();
        Go(c_start);
    }
    void TearDown() override
    {
        ClientTest::TearDown();
        // The environment belongs to the whole process, so tests that run later would otherwise
        // inherit this zone.
        unsetenv("TZ");
        tzset();
    }
    static void Go(std::int64_t unixSeconds)
    {
        constexpr std::int64_t c_epoch = 62135596800; ///< 1970 in seconds of the tick count
        // Ticks are 100 nanoseconds long and count from the year 1, so the seconds between that
        // and 1970 are added first.
        Clock::SetUtcTicks((unixSeconds + c_epoch) * 10'000'000);
    }
};

TEST_F(LocalCacheUtilityTest, KeepsValuesOverARestart)
{
    Lua(R"(
        local Cache = native.LocalCacheUtility
        Cache.SaveInt("int", 5) Cache.SaveFloat("float", 0.5) Cache.SaveString("text", "a") Cache.SaveInt("gone", 1)
        Cache.DeleteKey("gone")
        Cache.SaveAll())");
    // This comes after `SaveAll`, so it must be gone when the preferences are read again.
    LocalPrefs::SetInt("unsaved", 1);
    ASSERT_TRUE(Preferences::Open(folder / "preferences"));
    // Values keep their kind. An int asked for as text is "" and a text asked for as int is 0;
    // nothing is converted. The result joins 5, 0.5 and "a".
    EXPECT_EQ(Lua(R"(
        local Cache = native.LocalCacheUtility
        assert(not Cache.HasKey("gone") and not Cache.HasKey("unsaved") and Cache.HasKey("int"))
        assert(Cache.GetString("int") == "" and Cache.GetInt("text") == 0 and Cache.GetFloat("none") == 0)
        return Cache.GetInt("int") .. Cache.GetFloat("float") .. Cache.GetString("text"))"),
              "50.5a");
    EXPECT_EQ(Lua("return native.LocalPrefs.GetInt('none', 7) .. native.LocalPrefs.GetString('none', 'x')"),
              "7x");
    LocalCacheUtility::DeleteAll();
    EXPECT_FALSE(LocalCacheUtility::HasKey("int"));
}

TEST_F(LocalCacheUtilityTest, ScriptsCannotFillItWithoutEnd)
{
    // Each text is 1 MiB long. Fifteen fit and the sixteenth is refused, with an error that a
    // script can catch.
    EXPECT_THAT(Lua(R"(
        local Cache, text = native.LocalCacheUtility, ('x'):rep(1 << 20)
        for i = 1, 100 do
            local isSaved, problem = pcall(Cache.SaveString, 'text' .. i, text)
            if not isSaved then return i .. problem end
        end)"),
                testing::MatchesRegex("16.*The preferences have no room for \"text16\""));
    // Small numbers fill what room is left. Changing an entry must still work then: `number0`
    // keeps its size, and shortening `text1` frees enough for the new `text16`.
    EXPECT_EQ(Lua(R"(
        local Cache, i = native.LocalCacheUtility, 0
        while pcall(Cache.SaveInt, 'number' .. i, i) do i = i + 1 end
        Cache.SaveInt('number0', 7) Cache.SaveString('text1', 'short') Cache.SaveString('text16', 'y')
        return Cache.GetInt('number0') .. Cache.GetString('text1') .. Cache.GetString('text16'))"),
              "7shorty");
    // The program itself is not held to the limit, so its 2 MiB go in and survive the restart.
    // They do count, however: scripts can add nothing until they are deleted.
    LocalPrefs::SetString("own", std::string(1 << 21, 'z')); // the program's
    LocalCacheUtility::SaveAll();
    ASSERT_TRUE(Preferences::Open(folder / "preferences"));
    EXPECT_EQ(LocalPrefs::GetString("own").size(), 1u << 21);
    EXPECT_EQ(Lua("return pcall(native.LocalPrefs.SetFloat, 'more', 1)"), "false");
    LocalPrefs::DeleteKey("own");
    EXPECT_EQ(Lua("return pcall(native.LocalPrefs.SetFloat, 'more', 1)"), "true");
}

TEST_F(LocalCacheUtilityTest, TimedEntriesSayWhenTheyEnd)
{
    // The end is stored, not the duration: 1,700,000,000 + 60. The quote is escaped in the JSON
    // and plain again once it is read.
    LocalCacheUtility::SaveTimeData("a", "中\"", 60);
    EXPECT_EQ(LocalPrefs::GetString("a"), R"({"time":1700000060,"data":"中\""})");
    EXPECT_EQ(Lua("return native.LocalCacheUtility.GetTimeData('a'):ToString()"),
              "SaveData[ time=1700000060 data=中\" ]");
    EXPECT_EQ(LocalCacheUtility::GetTimeData("none"), nullptr);
    // A text that is no JSON gives null like a missing entry, but it leaves a line in the log.
    LocalPrefs::SetString("b", "abc");
    EXPECT_EQ(LocalCacheUtility::GetTimeData("b"), nullptr);
    EXPECT_THAT(TakeLog("LocalCacheUtility"), StartsWith("LocalCacheUtility::GetTimeData() "));
    // Twenty years are 630,720,000 seconds, which puts the end at 2,330,720,000, above the
    // 2,147,483,647 of a signed 32-bit number.
    LocalCacheUtility::SaveTimeData("late", "", 20 * 365 * c_day); // beyond what 32 bits can tell
    EXPECT_TRUE(LocalCacheUtility::GetDay("late"));
    // The current time plus the largest integer does not fit into 64 bits. The end must stay in
    // the far future and not wrap around into the past.
    Lua("native.LocalCacheUtility.SaveTimeData('ever', '', math.maxinteger)");
    EXPECT_TRUE(LocalCacheUtility::GetDay("ever"));
    EXPECT_FALSE(LocalCacheUtility::GetSameDay("ever"));
}

TEST_F(LocalCacheUtilityTest, RemembersDays)
{
    // Zero days are over at once, yet the mark still tells that it was made today. A mark never
    // made is neither.
    LocalCacheUtility::SaveDay("today", 0);
    LocalCacheUtility::SaveDay("three", 3);
    EXPECT_FALSE(LocalCacheUtility::GetDay("today"));
    EXPECT_TRUE(LocalCacheUtility::GetSameDay("today"));
    EXPECT_FALSE(LocalCacheUtility::GetSameDay("none") || LocalCacheUtility::GetDay("none"));

    // 2023-11-15 07:13:20 where the player is.
    constexpr std::int64_t c_midnight = c_start + 16 * 3600 + 46 * 60 + 40;
    const struct
    {
        // The two questions count differently. The same day ends at local midnight, 16:46:40 after
        // the start. Three days include the one on which they were saved, so they end 48 hours
        // later to the second, whatever the calendar says. Thirty days later the day of the month
        // is 15 again, so comparing only that number would be wrong.
        std::int64_t now;
        bool isSameDay, areThreeLeft;
    } cases[] = {{c_midnight - 1, true, true},
                 {c_midnight, false, true},
                 {c_start + 2 * c_day - 1, false, true},
                 {c_start + 2 * c_day, false, false},
                 {c_start + 30 * c_day, false, false}}; // the 15th again
    for (const auto& [now, isSameDay, areThreeLeft] : cases)
    {
        Go(now);
        EXPECT_EQ(LocalCacheUtility::GetSameDay("today"), isSameDay) << now;
        EXPECT_EQ(LocalCacheUtility::GetDay("three"), areThreeLeft) << now;
    }
}
} // namespace
