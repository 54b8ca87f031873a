/*
 * Checks that preferences survive a save and a new load with kind and value intact, and that
 * neither damage nor a killed process loses what was saved. Preferences is one store for the whole
 * process, so the fixture opens a scratch file before each test and leaves it afterwards. Reopen
 * saves and loads again, which makes later reads depend on the file.
 */
#include "engine/io/Preferences.h"

#include "engine/io/Files.h"
#include "tests/support/ScratchFolder.h"

#include <csignal>
#include <limits>

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

namespace
{

struct PreferencesTest : testing::Test
{
    ScratchFolder scratch;
    // Built from scratch, so it must be declared after it.
    std::string file = scratch / "preferences.json";

    void SetUp() override { Open(); }
    // Runs before scratch is destroyed, so the store has left the file by then.
    void TearDown() override { ASSERT_TRUE(Preferences::Open("")); }
    void Open()
    {
        Result<void> opened = Preferences::Open(file);
        ASSERT_TRUE(opened) << opened.error();
    }
    void Reopen()
    {
        ASSERT_TRUE(Preferences::Save());
        Open();
    }
};

TEST_F(PreferencesTest, ValuesKeepTheirKindAndEveryBit)
{
    Preferences::SetInt("least", std::numeric_limits<int32_t>::min());
    Preferences::SetInt("most", std::numeric_limits<int32_t>::max());
    Preferences::SetFloat("third", 1 / 3.0f);
    Preferences::SetFloat("round", 2);
    Preferences::SetFloat("huge", std::numeric_limits<float>::max());
    Preferences::SetFloat("tiny", std::numeric_limits<float>::denorm_min());
    Preferences::SetString("音量", "{\"time\":5,\"data\":\"a\\n\"}");
    Preferences::SetString("digits", "12");
    Reopen();

    EXPECT_EQ(Preferences::GetInt("least"), std::numeric_limits<int32_t>::min());
    EXPECT_EQ(Preferences::GetInt("most"), std::numeric_limits<int32_t>::max());
    EXPECT_EQ(Preferences::GetFloat("third"), 1 / 3.0f);
    EXPECT_EQ(Preferences::GetFloat("round"), 2);
    EXPECT_EQ(Preferences::GetFloat("huge"), std::numeric_limits<float>::max());
    EXPECT_EQ(Preferences::GetFloat("tiny"), std::numeric_limits<float>::denorm_min());
    EXPECT_EQ(Preferences::GetString("音量"), "{\"time\":5,\"data\":\"a\\n\"}");

    // A value read as another kind gives the default: 2 saved as a float is no int, and the text
    // "12" is not parsed. The file must therefore tell 2 from 2.0.
    EXPECT_EQ(Preferences::GetInt("round", 7), 7);
    EXPECT_EQ(Preferences::GetInt("digits", 7), 7);
    EXPECT_EQ(Preferences::GetFloat("most", 7), 7);
    EXPECT_EQ(Preferences::GetString("most", "seven"), "seven");
    EXPECT_EQ(Preferences::GetString("missing"), "");

    // Setting a key again replaces its kind too, so the int is gone.
    Preferences::SetString("most", "now a text");
    EXPECT_EQ(Preferences::GetInt("most", 7), 7);
}

TEST_F(PreferencesTest, DeletedKeysStayAway)
{
    Preferences::SetInt("a", 1);
    Preferences::SetInt("b", 2);
    Reopen();
    Preferences::DeleteKey("a");
    Reopen();
    EXPECT_FALSE(Preferences::HasKey("a"));
    EXPECT_TRUE(Preferences::HasKey("b"));
    Preferences::DeleteAll();
    Reopen();
    EXPECT_FALSE(Preferences::HasKey("b"));
}

TEST_F(PreferencesTest, ADamagedFileIsReportedAndAFailedSaveIsTriedAgain)
{
    ASSERT_TRUE(Files::Write(file, "{\"a\": 1"));
    EXPECT_NE(Preferences::Open(file).error(), "");
    EXPECT_FALSE(Preferences::HasKey("a"));

    // Opening a file that does not exist yet is no error, even when its folder is missing; the
    // save is what fails.
    ASSERT_TRUE(Preferences::Open(scratch / "later/preferences.json"));
    Preferences::SetInt("a", 1);
    EXPECT_FALSE(Preferences::Save());
    ASSERT_TRUE(Files::CreateFolders(scratch / "later"));
    // Nothing was set since the failed save, so the change must have stayed marked as unsaved.
    EXPECT_TRUE(Preferences::Save());
    EXPECT_TRUE(Files::Exists(scratch / "later/preferences.json"));
}

TEST_F(PreferencesTest, SurviveBeingKilledWhileSaving)
{
    // Makes a save take long enough for the kill to land in the middle of one.
    std::string large(200'000, 'x');
    Preferences::SetString("large", large);
    Preferences::SetInt("round", 0);
    ASSERT_TRUE(Preferences::Save());
    for (int delay = 0; delay < 20; delay++)
    {
        int saved[2];
        ASSERT_EQ(pipe(saved), 0);
        pid_t child = fork();
        // The child saves rising numbers until it is killed, so it never returns into the test
        // framework.
        if (child == 0)
            for (int round = delay + 1;; round++)
            {
                Preferences::SetInt("round", round);
                char ok = bool(Preferences::Save());
                (void)!write(saved[1], &ok, 1);
            }
        char ok = 0;
        // Waits for the first finished save, which stored delay + 1. Later saves can only raise
        // the number, hence the check for more than delay below.
        ASSERT_EQ(read(saved[0], &ok, 1), 1);
        EXPECT_TRUE(ok);
        // The waits run from 0 to 3230 microseconds.
        usleep(delay * 170); // somewhere within one of the next saves
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        close(saved[0]);
        close(saved[1]);

        Open();
        EXPECT_GT(Preferences::GetInt("round"), delay);
        ASSERT_EQ(Preferences::GetString("large"), large);
    }
}

} // namespace
