/*
 * Checks how QualityManager keeps the general level and the named ones, whom it tells, and what it
 * writes to and reads from the local cache. It also checks the numbers GlobalQualitySetting holds
 * for an id, of which the level picks one. The second argument of SetQuality decides whether
 * listeners are told, the third whether the level is saved.
 */
#include "client/core/LocalCacheUtility.h"
#include "client/scene/quality/GlobalQualitySetting.h"
#include "engine/io/Text.h"
#include "tests/client/ClientFixture.h"

using testing::ElementsAre;
using Level = QualityManager::QualityLevel;

namespace
{
class QualityManagerTest : public ClientTest
{
protected:
    /// Every event from now on, as "last>current".
    void Listen()
    {
        // A change that is told leaves two entries, one from each event, so sizes below count in
        // twos.
        QualityManager::onChange.Add(
            [this](Level last, Level current)
            { heard.push_back(Format("{0}>{1}", static_cast<int>(last), static_cast<int>(current))); });
        QualityManager::onChangeEx.Add([this](std::int32_t last, std::int32_t current)
                                       { heard.push_back(Format("ex {0}>{1}", last, current)); });
    }

    std::vector<std::string> heard;
};

TEST_F(QualityManagerTest, TheLevelIsToldAndSavedOnlyWhenItChanges)
{
    Listen();
    EXPECT_EQ(QualityManager::currentLevel(), Level::Low);
    // Both flags are set, yet the same level again is neither told nor saved.
    QualityManager::SetQuality(Level::Low, true, true);
    EXPECT_TRUE(heard.empty());
    EXPECT_FALSE(LocalCacheUtility::HasKey("QualityManager.currentLevel"));

    QualityManager::SetQuality(Level::High, true, false);
    EXPECT_THAT(heard, ElementsAre("2>4", "ex 2>4"));
    EXPECT_FALSE(LocalCacheUtility::HasKey("QualityManager.currentLevel"));
    QualityManager::SetQuality(Level::SLow, false, true);
    EXPECT_EQ(heard.size(), 2u);
    // A silent change still moves the last level along.
    EXPECT_EQ(QualityManager::lastLevel(), Level::High);
    EXPECT_EQ(LocalCacheUtility::GetInt("QualityManager.currentLevel"), 1);
}

TEST_F(QualityManagerTest, NamedLevelsReplaceTheGeneralOneAndComeBack)
{
    // This text is no JSON, so reading it logs a line. With no named level to write, saving must
    // leave it untouched.
    LocalCacheUtility::SaveString("QualityManager.customLevels", "kept");
    QualityManager::SaveCustomQuality();
    TakeLog("QualityManager::LoadSaveQuality ");
    EXPECT_EQ(LocalCacheUtility::GetString("QualityManager.customLevels"), "kept")
        << "there was none to save";
    EXPECT_FALSE(QualityManager::qualityMap());

    Listen();
    QualityManager::SetCustomQuality("water", Level::High, true);
    QualityManager::SetCustomQuality("water", Level::High, true);
    // Listeners get the general levels, not the name or its level: water went to 4, and they hear
    // "0>2". Setting the same value again tells nobody.
    EXPECT_THAT(heard, ElementsAre("0>2", "ex 0>2")) << "the general levels, once";
    QualityManager::SetCustomQuality("air", Level::SLow, false);
    QualityManager::SaveCustomQuality();
    EXPECT_EQ(LocalCacheUtility::GetString("QualityManager.customLevels"),
              R"({"list":[{"name":"water","level":4},{"name":"air","level":1}]})");

    // Drops what is held in memory, listeners included, so the levels below must come from the
    // cache. The two entries at the end are still those from before: loading told nobody.
    Frame::Reset();
    Listen();
    EXPECT_EQ(QualityManager::GetCustomQuality("water", Level::Low), Level::High);
    EXPECT_EQ(QualityManager::GetCustomQuality("fire", Level::Middle), Level::Middle);
    EXPECT_EQ(heard.size(), 2u);
}

TEST_F(QualityManagerTest, WhatWasSavedIsTakenAsItIs)
{
    // 0 yields Low, the level the manager starts with. Other numbers are taken without a check of
    // their range, as 7 shows.
    for (auto [saved, level] : {std::pair(0, 2), {-1, -1}, {7, 7}, {5, 5}})
    {
        LocalCacheUtility::SaveInt("QualityManager.currentLevel", saved);
        QualityManager::LoadSaveQuality();
        EXPECT_EQ(QualityManager::currentLevelInt(), level);
    }
    // No list, a level that is a word, and no JSON at all: each is given up with one log line.
    for (const char* text : {"{}", R"({"list":[{"name":"a","level":"high"}]})", "nonsense"})
    {
        LocalCacheUtility::SaveString("QualityManager.customLevels", text);
        QualityManager::LoadSaveQuality();
        TakeLog("QualityManager::LoadSaveQuality ");
    }
}

TEST_F(QualityManagerTest, ScriptsSetLevelsAndTheirNumbers)
{
    // The globals set here are used by the later scripts of this test, and the level stays at 4
    // for them.
    EXPECT_EQ(Lua(R"(
        Quality, Setting = native.QualityManager, native.GlobalQualitySetting
        Quality.onChange = function(last, now) heard = last == Quality.QualityLevel.Low and now end
        Quality.SetQuality(4, true, false)
        return heard == Quality.QualityLevel.High and Quality.currentLevelInt)"),
              "4");
    EXPECT_EQ(
        Lua("Quality.SetCustomQuality('a', Quality.QualityLevel.Middle, false) return #Quality.qualityMap"),
        "1");
    // The five numbers belong to levels 1 to 5. A second entry for the same id is refused and
    // logged, so level 4 still gives 4. An unknown id and the level None give -1.
    Lua("Setting.AddQuality(90, 1, 2, 3, 4, 5) Setting.AddQuality(90, 9, 9, 9, 9, 9)");
    TakeLog("GlobalQualitySetting.AddQuality 重复的数据 id=90");
    EXPECT_EQ(Lua("return Setting.GetQuality(90)"), "4");
    EXPECT_EQ(Lua("return Setting.GetQuality(90, Quality.QualityLevel.None)"), "-1");
    EXPECT_EQ(Lua("return Setting.GetQuality(90, 5)"), "5");
    EXPECT_EQ(Lua("return Setting.GetQuality(91)"), "-1");
    // Unlike AddQuality, this replaces an entry and also creates one that is absent: 90 gives 6 at
    // level 1 and 91 gives 1, together 7.
    Lua("Setting.SetQualityValue(90, 6, 7, 8, 9, 10) Setting.SetQualityValue(91, 1, 1, 1, 1, 1)");
    EXPECT_EQ(Lua("return Setting.GetQuality(90, 1) + Setting.GetQuality(91)"), "7");
}
} // namespace
