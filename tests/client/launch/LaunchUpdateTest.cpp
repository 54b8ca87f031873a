/*
 * Plays whole program starts against a local web server and compares the storage folder, the
 * requests and the player's message with what each situation calls for. The package holds version
 * 1 and the server version 2; a test then publishes further versions, sets server faults or alters
 * storage, and starts again. Begin creates the update without taking a step, Run steps frames
 * until it completes or a message opens, and Start demands completion. Asked reports only requests
 * since the latest Begin, whose Restart moves the mark.
 */
#include "client/assets/XWebFileClient.h"
#include "client/core/LocalPrefs.h"
#include "engine/device/Device.h"
#include "tests/client/launch/LaunchFixture.h"
#include "tests/support/FullDisk.h"

using AssetManagement::AssetDefine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsSupersetOf;
using testing::UnorderedElementsAre;

namespace
{
class LaunchUpdateTest : public LaunchTest
{
protected:
    void SetUp() override
    {
        // The base goes first: it puts the served folder on the server and fills in the address
        // that Begin hands to the configuration.
        LaunchTest::SetUp();
        Ship("1", {{"00/boot", "boot", c_shipped}});
        Serve("2", c_version2);
    }
    void TearDown() override
    {
        // Device::facts outlives the fixture. OverMobileDataThePlayerIsAskedFirst ends on Carrier,
        // which the next test in the same process would otherwise inherit.
        Device::facts.reachability = Reachability::LocalNetwork;
        LaunchTest::TearDown();
    }
    // Expects the stored records to match those on the server at this moment, so call it before
    // serving another version. The list names only the files that belong in storage.
    void ExpectAllCurrent(const std::vector<File>& files)
    {
        for (const char* record : {"files", "xassetmanifest"})
            EXPECT_EQ(Saved(record), Served(record)) << record;
        // Compared by content, not by layout: the stored text is parsed and written anew by
        // ToJson, which also wrote the served one.
        EXPECT_EQ(ToJson(**FromJson<XVersionFile>(Saved("version.txt"))), Served("version.txt"));
        for (const File& file : files)
            EXPECT_EQ(Saved(file.path), file.content) << file.path;
    }
    // True as soon as either record exists, so a false result proves that neither was written.
    static bool IsStored()
    {
        return Files::Exists(AssetDefine::ExternalSDCardsPath() + "version.txt") ||
               Files::Exists(AssetDefine::ExternalSDCardsPath() + "files");
    }
    void EmptyStorage() { ASSERT_TRUE(Files::DeleteTree(AssetDefine::ExternalSDCardsPath())); }

    // Tests pick entries 1 and 2 by index as the files a start must fetch, so keep the order.
    // Entry 0 has the content that the package ships, and entry 3 has no launch flag and thus
    // waits for background downloads. The 5000 bytes of 01/a let a fault at byte 1000 strike in
    // the middle.
    const std::vector<File> c_version2 = {{"00/boot", "boot", c_shipped | c_launch},
                                          {"01/a", std::string(5000, 'a'), c_launch},
                                          {"01/scripts", "scripts 2", c_launch | c_script},
                                          {"02/later", "later", 0, 3}};
};

TEST_F(LaunchUpdateTest, AStartDownloadsWhatIsNewAndNothingElse)
{
    Begin();
    // Stops at the first record in storage, which may come before completion. An open message ends
    // the wait too, so a failed update is not waited out.
    WaitUntil([this] { return IsStored() || DefaultAlertGUI::IsOpen(); });
    ExpectAllCurrent({c_version2[1], c_version2[2]}); // the version counts only when all is there
    WaitUntil([this] { return isComplete; });
    // The two files may be requested in either order, so their places are left open here and their
    // names are checked separately.
    EXPECT_THAT(Asked(), ElementsAre("version.txt", "files", "xassetmanifest", testing::_, testing::_));
    EXPECT_THAT(Asked(), IsSupersetOf({"01/a", "01/scripts"}));
    ExpectAllCurrent({c_version2[1], c_version2[2]});

    Start();
    EXPECT_THAT(Asked(), ElementsAre("version.txt"));

    // 01/a keeps its content and so its checksum; only 01/scripts differs, which leaves one file
    // to request after the three records.
    const std::vector<File> version3 = {{"01/a", std::string(5000, 'a'), c_launch},
                                        {"01/scripts", "scripts 3", c_launch | c_script}};
    Serve("3", version3);
    Start();
    EXPECT_THAT(Asked(), ElementsAre("version.txt", "files", "xassetmanifest", "01/scripts"));
    ExpectAllCurrent(version3);
}

TEST_F(LaunchUpdateTest, TheDemosContentArrives)
{
    ASSERT_TRUE(Pack({.content = "content", .output = folder / "served", .package = folder / "package"}));
    Start();
    const Ref<XAssetsFiles> files = XAssetsFiles::s_CurrentAssets;
    std::size_t saved = 0;
    for (const auto& file : files->p_AllFiles)
    {
        // Storage must hold exactly the files that are wanted at launch and are not in the
        // package. A copy of a shipped file would fail the test as well.
        const bool isNeeded = file->Has(Options::LAUNCHDOWNLOAD) && !file->Has(Options::BUILDING);
        EXPECT_EQ(Saved(file->path) != "(none)", isNeeded) << file->path;
        saved += isNeeded;
    }
    // Without this the loop would also pass on content in which no file needs a download.
    EXPECT_GT(saved, 0u);
    Start();
    EXPECT_THAT(Asked(), ElementsAre("version.txt"));
}

TEST_F(LaunchUpdateTest, BackgroundFilesFollowWhenTheyAreWanted)
{
    // Set before Start, because Begin copies config into the one that the program uses.
    config.m_BackgroundDownload = true;
    Start();
    // Completion does not depend on this file, so Start may return before it has arrived.
    WaitUntil([this] { return Saved("02/later") == "later"; });
    Start();
    EXPECT_THAT(Asked(), ElementsAre("version.txt"));
}

TEST_F(LaunchUpdateTest, EachFailureIsToldAndMadeGoodByTheNextAttempt)
{
    struct Case
    {
        const char* path;
        WebServer::Fault fault;
        const char* error;
        // Seconds of game time per step. A silent server fails only when time runs out: at 0.2, a
        // hundred steps make 20 seconds of game time while Run sleeps about a tenth of a second.
        double frame = 0.002;
    };
    // The error names the stage that failed, not the kind of fault. The manifest is the exception:
    // an altered byte there has an error of its own, while in the file list it counts as a failed
    // download.
    const Case cases[] = {
        {"/version.txt", {.status = 500}, "RemoteVerDownloaderError"},
        {"/version.txt", {.stallAt = 10}, "RemoteVerDownloaderError", 0.2},
        {"/files", {.status = 404}, "RemoteFileListDownloaderError"},
        {"/files", {.stallAt = 20}, "RemoteFileListDownloaderError", 0.2},
        {"/files", {.wrongAt = 20}, "RemoteFileListDownloaderError"},
        {"/xassetmanifest", {.status = 500}, "ManifestDownloaderError"},
        {"/xassetmanifest", {.stallAt = 3}, "ManifestDownloaderError", 0.2},
        {"/xassetmanifest", {.wrongAt = 3}, "ManifestMD5Error"},
        {"/01/scripts", {.status = 404}, "DownloaderHotUpdateError"},
        {"/01/a", {.stallAt = 1000}, "DownloaderHotUpdateError", 0.2},
        {"/01/a", {.cutAt = 1000}, "DownloaderHotUpdateError"},
        {"/01/a", {.wrongAt = 1000}, "DownloaderHotUpdateError"},
    };
    // Twelve faults with two ways to recover make 24 passes: the button continues the same update,
    // while Start replaces it as if the program had been killed.
    for (const Case& c : cases)
        for (const bool isPressed : {true, false})
        {
            SCOPED_TRACE(std::string(c.path) + (isPressed ? " pressed" : " started anew"));
            // What the previous pass stored is current, so without this the start would stop after
            // version.txt and never reach a fault further on.
            EmptyStorage();
            server.SetFault(c.path, c.fault);
            Begin();
            ASSERT_FALSE(Run(c.frame));
            EXPECT_EQ(Failure(), c.error);
            EXPECT_THAT(Message(), HasSubstr(c.error));
            EXPECT_FALSE(IsStored());
            // An empty fault lifts the one set above. It has to go before the retry, which would
            // otherwise fail in the same way.
            server.SetFault(c.path, {});
            if (isPressed)
            {
                Agree();
                ASSERT_TRUE(Run());
            }
            else
                Start();
            ExpectAllCurrent({c_version2[1], c_version2[2]});
            DropLog();
        }
}

TEST_F(LaunchUpdateTest, ASpareServerStepsIn)
{
    // Nothing is expected to listen here, so requests fail without any fault being set on the test
    // server.
    const std::string closed = "http://127.0.0.1:1";
    urls = {closed};
    Begin();
    EXPECT_FALSE(Run());
    EXPECT_EQ(Failure(), "RemoteVerDownloaderError");

    urls = {closed, server.address()};
    Start();
    ExpectAllCurrent({c_version2[1], c_version2[2]});
    TakeLog("切换cdn from:" + closed + "  to:" + server.address());

    urls = {closed, closed + "/spare"};
    Begin();
    EXPECT_FALSE(Run());
    EXPECT_EQ(Failure(), "RemoteVerDownloaderError");
    // With both servers out of reach, the address stays on the last one tried.
    EXPECT_EQ(AssetDefine::RemoteDownloadUrl, closed + "/spare");

    // The main one is away for a moment, and the spare one for good.
    server.SetFault("/version.txt", {.status = 500, .times = 1});
    // The fault is used up by the first request, and the spare server never answers. Success after
    // the button therefore shows that a new attempt goes back to the main server.
    urls = {server.address(), closed};
    Begin();
    EXPECT_FALSE(Run());
    Agree();
    EXPECT_TRUE(Run());
    DropLog();
}

TEST_F(LaunchUpdateTest, RecordsThatAreNoneAreRefused)
{
    // These arrive whole, so the error is about decoding and not about the download. Some are no
    // JSON, and others are JSON of the wrong shape or with a number where text belongs.
    for (const char* record : {"", "<html>", "[]", R"({"code": 1000})", R"({"p_files_md5": 5})"})
    {
        SCOPED_TRACE(record);
        WriteFile(folder / "served/version.txt", record);
        Begin();
        EXPECT_FALSE(Run());
        EXPECT_EQ(Failure(), "RemoteVerDecodeError");
    }
    // From text that is no bundle, through a bundle without a usable list, to lists whose paths
    // climb out of the storage folder or name no file.
    const std::string lists[] = {
        "no bundle", BundleBytes({{"files.txt", ""}}), BundleBytes({{"files.txt", R"({"code": 1000})"}}),
        BundleBytes({{"files.txt", R"({"p_AllFiles": [{"path": "../../outside", "md5": "m"}]})"}}),
        BundleBytes({{"files.txt", R"({"p_AllFiles": [{"path": "", "md5": "m"}]})"}})};
    for (const std::string& list : lists)
    {
        SCOPED_TRACE(list);
        // Restores a readable version.txt, which the loop above and each earlier pass have
        // overwritten; the next line has to parse it.
        Serve("2", c_version2);
        auto record = *FromJson<XVersionFile>(Served("version.txt"));
        // The checksum is made to fit the bad list. Otherwise the start would already end in
        // RemoteFileListDownloaderError, and the decoding would not be reached.
        record->p_files_md5 = Md5Hex(list);
        WriteFile(folder / "served/version.txt", ToJson(*record));
        WriteFile(folder / "served/files", list);
        Begin();
        EXPECT_FALSE(Run());
        EXPECT_EQ(Failure(), "RemoteFileListDecodeError");
        EXPECT_FALSE(IsStored());
    }
    DropLog();
}

TEST_F(LaunchUpdateTest, WhatIsDamagedHereIsMadeGood)
{
    Start();
    for (const char* name : {"version.txt", "files", "xassetmanifest", "01/a", "01/scripts"})
        for (const char* content : {"", "{}", "garbage"})
        {
            SCOPED_TRACE(std::string(name) + " " + content);
            const std::string path = AssetDefine::ExternalSDCardsPath() + name;
            // Deleted in each pass, then written back with other content where that can be
            // noticed. 01/a is not written back, so its three passes all test absence.
            ASSERT_TRUE(Files::Delete(path));
            // Contents are vouched for by the list; only their absence shows. Scripts are looked at each time.
            if (*content && std::string_view(name) != "01/a")
                WriteFile(path, content);
            Start();
            ExpectAllCurrent({c_version2[1], c_version2[2]});
        }
}

TEST_F(LaunchUpdateTest, AVersionTakenBackBringsTheOldFilesBack)
{
    Start();
    Serve("3", {{"01/a", "a 3", c_launch},
                {"01/scripts", "scripts 3", c_launch | c_script},
                {"01/z", "z", c_launch}});
    // Holds back 01/z so that version 3 never completes: its files lie in storage while the
    // records there are still those of version 2.
    server.SetFault("/01/z", {.stallAt = 0});
    Begin();
    WaitUntil([this] { return Saved("01/a") == "a 3" && Saved("01/scripts") == "scripts 3"; });
    Serve("2", c_version2);
    // Stored and served version are both 2 again, so comparing versions alone would find nothing
    // to do and leave the files of version 3 in place.
    Start();
    ExpectAllCurrent({c_version2[1], c_version2[2]});
}

TEST_F(LaunchUpdateTest, AFullDiskIsToldAndForgotten)
{
    // Without room the first write to fail is that of the file list. Room for 4000 gets past the
    // records but not past 01/a, which has 5000 bytes.
    for (const auto& [room, error] :
         {std::pair{0, "RemoteFileListDownloaderError"}, {4000, "DownloaderHotUpdateError"}})
    {
        EmptyStorage();
        {
            // The disk is full only within this block, so the attempt after Agree finds room
            // again.
            const FullDisk full(room);
            Begin();
            EXPECT_FALSE(Run());
            EXPECT_THAT(Message(), testing::AllOf(HasSubstr(error), HasSubstr("存储空间不足")));
            EXPECT_FALSE(IsStored());
        }
        Agree();
        EXPECT_TRUE(Run());
        ExpectAllCurrent({c_version2[1], c_version2[2]});
    }
    DropLog();
    const FullDisk full(0);
    Start(); // nothing is new, so nothing has to be written
    DropLog();
}

TEST_F(LaunchUpdateTest, AListReplacesNoRecordOfTheProgram)
{
    Serve("3", {{"01/a", "a 3", c_launch}, {"x.lua", "foreign", c_launch}, {"unsure.json", "[]", c_launch}});
    Start();
    EXPECT_EQ(Saved("01/a"), "a 3");
    // Joined so that one check covers both names. The start succeeds all the same: such entries
    // are passed over and not treated as an error.
    EXPECT_EQ(Saved("x.lua") + Saved("unsure.json"), "(none)(none)");

    // The next list does not name it, and yet it stays.
    Serve("4", {{"01/a", "a 3", c_launch}, {"xassetmanifest", "manifest of 4", c_launch}});
    Start();
    Serve("5", {{"01/a", "a 3", c_launch}});
    Start();
    // Files that a new list no longer names are deleted from storage. Version 4 listed the
    // manifest as such a file and version 5 does not, yet the program's own record must survive.
    EXPECT_EQ(Saved("xassetmanifest"), "manifest of 5");
}

TEST_F(LaunchUpdateTest, AServerThatIsAwayForAMomentStopsNoStart)
{
    // Two broken replies per path are within what one start retries by itself. Without the limit,
    // such a cut ends in a message, as EachFailureIsToldAndMadeGoodByTheNextAttempt shows.
    for (const char* path : {"/version.txt", "/files", "/01/"})
        server.SetFault(path, {.cutAt = 10, .times = 2});
    Start();
    ExpectAllCurrent({c_version2[1], c_version2[2]});
    DropLog();
}

TEST_F(LaunchUpdateTest, ARecordThatTricklesInIsAFailure)
{
    // Bytes keep coming, so a limit on silence alone would not end this download; the whole time
    // has to be limited too.
    server.SetFault("/version.txt", {.rate = 2});
    Begin();
    double seconds = 0;
    for (; !DefaultAlertGUI::IsOpen() && seconds < 60; seconds += 0.5)
    {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        Step(0.5);
    }
    // The message must open within 69 steps of half a second, which is 34.5. If none opens, the
    // loop ends at 60 and this fails.
    EXPECT_LT(seconds, 35);
    EXPECT_EQ(Failure(), "RemoteVerDownloaderError");
    DropLog();
}

TEST_F(LaunchUpdateTest, WhatEarlierStartsLeftIsUsedOrGone)
{
    Start();
    Serve("3", {c_version2[1], {"01/z", "all of it", c_launch}});
    const std::string& storage = AssetDefine::ExternalSDCardsPath();
    // The content is already complete and fits the list, so the start takes it over and does not
    // request 01/z.
    WriteFile(storage + "01/z.temp", "all of it");
    for (const char* name : {"01/a.temp", "01/a.temp2", "01/own.temp"})
        WriteFile(storage + name, "half");
    Start();
    EXPECT_THAT(Asked(), ElementsAre("version.txt", "files", "xassetmanifest"));
    EXPECT_EQ(Saved("01/z"), "all of it");
    // 01/scripts goes because version 3 no longer lists it, and 01/z.temp because it has become
    // 01/z.
    for (const char* name : {"01/a.temp", "01/a.temp2", "01/z.temp", "01/scripts"})
        EXPECT_EQ(Saved(name), "(none)") << name;
    EXPECT_EQ(Saved("01/own.temp"), "half") << "no download has made it";
}

TEST_F(LaunchUpdateTest, AFolderInThePlaceOfARecordGivesWay)
{
    for (const char* record : {"files", "version.txt"})
    {
        SCOPED_TRACE(record);
        EmptyStorage();
        const std::string obstacle = AssetDefine::ExternalSDCardsPath() + record;
        ASSERT_TRUE(Files::CreateFolders(obstacle));
        Start();
        ExpectAllCurrent({c_version2[1], c_version2[2]});
    }
    DropLog();
}

TEST_F(LaunchUpdateTest, WithoutANetworkTheStartWaitsForIt)
{
    Begin();
    // Begin takes no step, so the very first one already finds no network and nothing is
    // requested.
    Device::facts.reachability = Reachability::None;
    EXPECT_FALSE(Run());
    EXPECT_THAT(Message(), HasSubstr("当前没有可使用的网络"));
    EXPECT_THAT(Asked(), ElementsAre());
    Device::facts.reachability = Reachability::LocalNetwork;
    Step();
    EXPECT_FALSE(DefaultAlertGUI::IsOpen());

    server.SetFault("/01/", {.status = 503});
    // More than the three records means that a file was requested, so the network is lost in the
    // middle of the downloads.
    WaitUntil([this] { return Asked().size() > 3; });
    Device::facts.reachability = Reachability::None;
    EXPECT_FALSE(Run());
    server.SetFault("/01/", {});
    // The server is well again, but that alone must not close the message; only the network's
    // return does.
    Steps(5);
    EXPECT_TRUE(DefaultAlertGUI::IsOpen());
    Device::facts.reachability = Reachability::LocalNetwork;
    Step();
    EXPECT_TRUE(Run());
    // A lost network is waited out and not reported as a failed update.
    EXPECT_EQ(Failure(), "");
    ExpectAllCurrent({c_version2[1], c_version2[2]});
    DropLog();
}

TEST_F(LaunchUpdateTest, OverMobileDataThePlayerIsAskedFirst)
{
    Start();
    Serve("3", {{"01/a", "a 3", c_launch}});
    Begin();
    Device::facts.reachability = Reachability::Carrier;
    EXPECT_FALSE(Run());
    // The new 01/a is "a 3", three bytes, and it is the only file to fetch. The records are
    // requested before the question because the size comes from them.
    EXPECT_THAT(Message(), HasSubstr("3 B"));
    EXPECT_THAT(Asked(), ElementsAre("version.txt", "files", "xassetmanifest"));
    EXPECT_EQ(Saved("01/a"), c_version2[1].content);
    Agree();
    EXPECT_TRUE(Run());
    EXPECT_EQ(Saved("01/a"), "a 3");
    Begin();
    Device::facts.reachability = Reachability::Carrier;
    EXPECT_TRUE(Run()) << "no question without a download";
}

TEST_F(LaunchUpdateTest, ANewerPackageReplacesOutdatedCopies)
{
    Start();
    LocalPrefs::SetString(LaunchUpdate::FIRST_PACK, "another package");
    // Begin opens the preferences anew from their file, so a value that was not saved would be
    // lost.
    ASSERT_TRUE(Preferences::Save());
    const std::vector<File> version3 = {{"01/a", "a 3", c_launch | c_shipped},
                                        {"01/scripts", "scripts 3", c_script | c_shipped}};
    Ship("3", version3);
    Serve("3", version3);
    // The flag is still false here, as the stored mark is compared with the package only in the
    // steps that follow.
    EXPECT_FALSE(Begin().isOverwriteInstall);
    EXPECT_TRUE(Run());
    EXPECT_TRUE(LaunchUpdate::Instance()->isOverwriteInstall);
    EXPECT_THAT(Asked(), ElementsAre("version.txt", "files", "xassetmanifest"));
    // The package now holds the same content as the server, so the copies from version 2 are
    // deleted and nothing is fetched in their place.
    EXPECT_EQ(Saved("01/a"), "(none)");
    EXPECT_EQ(Saved("01/scripts"), "(none)");
    EXPECT_TRUE(XAssetsFiles::s_BuildingtAssets);
}

TEST_F(LaunchUpdateTest, ThePackagesListVouchesOnlyForWhatCameUnderIt)
{
    // Each package is as new as the server, so no list is ever stored.
    const auto install = [this](const std::string& version)
    {
        const std::vector<File> files = {{"01/a.asset", "a " + version, c_launch}};
        Ship(version, files);
        Serve(version, files);
        Start();
        EXPECT_FALSE(IsStored());
        EXPECT_EQ(Saved("01/a.asset"), "a " + version);
    };
    install("3");
    // The file from version 3 is still in storage, where the new package's list did not put it. It
    // has to be replaced although package and server agree.
    install("4");

    // What it vouches for is not read at each start, unless scripts can write it.
    WriteFile(AssetDefine::ExternalSDCardsPath() + "01/a.asset", "never looked at");
    Start();
    EXPECT_THAT(Asked(), ElementsAre("version.txt"));

    // Nor does it know what came under a stored list that is lost.
    Serve("5", {{"01/a.asset", "a 5", c_launch}});
    Start();
    for (const char* record : {"files", "version.txt"})
        ASSERT_TRUE(Files::Delete(AssetDefine::ExternalSDCardsPath() + record));
    // Storage holds "a 5", while server and package list both say "a 4". Taking the package's list
    // for a description of storage would find them equal and keep the wrong file.
    Serve("6", {{"01/a.asset", "a 4", c_launch}});
    Start();
    EXPECT_EQ(Saved("01/a.asset"), "a 4");
}

TEST_F(LaunchUpdateTest, WithoutACheckTheContentIsTakenAsItIs)
{
    // Still in time, since the update has not taken a step yet.
    Begin().p_IsCheckUpdate = false;
    EXPECT_TRUE(Run());
    EXPECT_THAT(Asked(), ElementsAre());
    // The one file is 00/boot, from the list in the package; version 2 on the server stays
    // unnoticed.
    EXPECT_EQ(XAssetsFiles::s_CurrentAssets->p_AllFiles.size(), 1u);
    EXPECT_EQ(XAssetsFiles::s_CurrentVersion->p_ArtVersion.svnVer, "1");
}

TEST_F(LaunchUpdateTest, ANewVersionShowsDuringPlay)
{
    Start();
    std::vector<bool> answers;
    LaunchUpdate* update = LaunchUpdate::Instance();
    update->onPlayingEvent.Add([&](bool isNew) { answers.push_back(isNew); });
    auto check = [&]
    {
        // Answers pile up over the calls, so the count tells a new one from those before.
        const std::size_t before = answers.size();
        update->PlayingCheckVer();
        WaitUntil([&] { return answers.size() > before; });
        return answers.back();
    };
    EXPECT_FALSE(check());
    // The same files under a new number: the version alone decides.
    Serve("3", c_version2);
    EXPECT_TRUE(check());
    // Asking does not take the new version over, so the answer stays the same until the program
    // starts again.
    EXPECT_TRUE(check());
    EXPECT_EQ(XAssetsFiles::s_CurrentVersion->p_ArtVersion.svnVer, "2");
}

TEST_F(LaunchUpdateTest, ChannelsHaveRecordsOfTheirOwn)
{
    struct Case
    {
        const char *extension, *code, *version, *files;
    };
    // In the first row the extension names the records although the code is 6402, which by itself
    // leads to the ending _6401. Code 6403 by itself leads to the plain names.
    for (const Case& c :
         {Case{"abc", "6402", "version_abc.txt", "files_abc"},
          Case{"", "6402", "version_6401.txt", "files_6401"}, Case{"", "6403", "version.txt", "files"}})
    {
        Frame::Reset();
        XConfig::s_DefaultConfig = New<XConfig>();
        XConfig::s_DefaultConfig->m_Extension = c.extension;
        XConfig::s_DefaultConfig->m_CodeVer = c.code;
        LaunchUpdate::InitExtension();
        EXPECT_EQ(LaunchUpdate::VersionExFileName, c.version);
        EXPECT_EQ(LaunchUpdate::FileListExFileName, c.files);
    }
    // The package has the plain records for those that only the program's code tells apart.
    config.m_CodeVer = "6401";
    for (const char* name : {"version", "files"})
    {
        // Only the version record has a file ending, and the channel's mark goes before it:
        // version_6401.txt, but files_6401.
        const std::string end = *name == 'v' ? ".txt" : "";
        WriteFile(folder / ("served/" + std::string(name) + "_6401" + end), Served(name + end));
    }
    Start();
    EXPECT_EQ(Saved("files_6401"), Served("files"));
    Start();
    EXPECT_THAT(Asked(), ElementsAre("version_6401.txt"));
}

TEST_F(LaunchUpdateTest, TheLogOfTheStartsDoesNotGrowForEver)
{
    const std::string path = LaunchUpdate::s_LogFilePath();
    // One byte below the limit the log stays; at exactly the limit it is deleted.
    WriteFile(path, std::string(LaunchUpdate::s_LogFileSize - 1, '\n'));
    LaunchUpdate::CheckUpdateLoggerSize();
    EXPECT_TRUE(Files::Exists(path));
    WriteFile(path, std::string(LaunchUpdate::s_LogFileSize, '\n'));
    LaunchUpdate::CheckUpdateLoggerSize();
    EXPECT_FALSE(Files::Exists(path));
}
} // namespace
