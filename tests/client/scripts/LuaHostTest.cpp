/*
 * Starts the Lua host on script bundles that are built in memory, and checks the order of the
 * scripts, the choice of bundle and the handling of errors. The scripts write to one Lua global,
 * story, so the order in which they ran can be read back as text. A test edits the list with
 * Script and then calls Ship, which packs the list as it stands at that moment. StoryOfStart plays
 * the start through and returns the error text followed by the story. Log lines that a test
 * expects are taken with TakeLog.
 */
#include "client/core/LaunchMode.h"
#include "client/core/ShieldWordTrie.h"
#include "client/core/SportLibrary.h"
#include "client/core/XConfig.h"
#include "client/scripts/CorecodeLuaInterface.h"
#include "client/scripts/LuaCoroutine.h"
#include "client/scripts/LuaEnvironment.h"
#include "engine/device/CrashReports.h"
#include "engine/device/Device.h"
#include "tests/client/ClientFixture.h"
#include "tests/support/Bundles.h"

using AssetManagement::AssetDefine;
using testing::HasSubstr;

namespace
{
class LuaHostTest : public ClientTest
{
protected:
    void SetUp() override
    {
        ClientTest::SetUp();
        // The flag is static, so it is set anew for each test; DevelopersUseLooseFiles turns it
        // off afterwards.
        LaunchMode::assetBundleMode = true;
        // A full start reads "launcher texts start main". The launcher assigns to story while the
        // others append, so a launcher that ran late would wipe what came before it. theStart is
        // global so that tests can move its progress by hand, and get_lan exists only once start()
        // has run.
        m_scripts = {{"game.config.launcher.lua", "story = 'launcher'"},
                     {"game.config.zh_cn.lua", "story = story .. ' texts'"},
                     {"game.require.lua", R"(
                         local start = {progress = 0, progressText = "ready"}
                         function start.start()
                             story = story .. " start"
                             function get_lan(id) return "text " .. id end
                         end
                         theStart = start
                         return start)"},
                     {"game.main.lua", R"(
                         local function go(mode) return function() story = story .. mode end end
                         return {main = go(" main"), main_editor = go(" editor")})"}};
    }

    /// Replaces one of the scripts, or adds it.
    void Script(const std::string& name, const std::string& content)
    {
        // Without this the list would hold two entries of one name, and the outcome would rest on
        // which of them the loader finds.
        std::erase_if(m_scripts, [&](const ContentFile& file) { return file.name == name; });
        m_scripts.push_back({name, content});
    }
    // The tests of downloads ship one launcher this way, then change the list and save the result
    // as the download.
    void Ship() { WritePackage("A_AssetBundles/" + LuaLoader::s_LuaAssetBundleName, BundleBytes(m_scripts)); }
    std::string savedPath() const
    {
        // Same name as the shipped bundle but under the external folder, so both can exist side by
        // side.
        return AssetDefine::ExternalSDCardsPath() + LuaLoader::s_LuaAssetBundleName;
    }

    // This only begins the start. The caller steps frames until initProgress or startError
    // changes.
    LuaEnvironment* Start()
    {
        auto* environment = SceneObject::Make("host")->AddComponent<LuaEnvironment>();
        environment->LuaMain();
        return environment;
    }
    /// Runs the whole start, with the start module done at once.
    std::string StoryOfStart()
    {
        LuaEnvironment* environment = Start();
        // Progress 1 means that start() has been called. An error ends the wait as well.
        StepUntil([&] { return environment->initProgress >= 1 || !environment->startError().empty(); }, 20);
        // A start that failed early never set theStart, and indexing nil would raise an error in
        // the test's own script.
        Lua("if theStart then theStart.progress = 1 end");
        StepUntil([&] { return environment->initProgress == 10 || !environment->startError().empty(); }, 20);
        // On success the error is empty and only the story is left. On failure the error comes
        // first, so those tests look for a substring.
        return environment->startError() + Lua("return story");
    }

    std::vector<ContentFile> m_scripts;
};

// Follows initProgress through its stages: 1 once the start module runs, then 1 plus
// theStart.progress, then 10 after main. A progress of 0.5 gives 1.5, while a full 1 gives 10 and
// not 2.
TEST_F(LuaHostTest, HandsOverStepByStep)
{
    Ship();
    LuaEnvironment::CreateLuaEnv();
    LuaEnvironment::CreateLuaEnv(); // runs nothing twice
    EXPECT_EQ(Lua("return story"), "launcher");
    // Until start() has defined get_lan the host answers with this sign instead of failing.
    EXPECT_EQ(CorecodeLuaInterface::GetLanguage(5), "⊙");

    LuaEnvironment* environment = Start();
    StepUntil([&] { return environment->initProgress >= 1; }, 10);
    EXPECT_EQ(environment->initProgress, 1);
    EXPECT_EQ(environment->initProgressText, "ready");
    EXPECT_EQ(CorecodeLuaInterface::GetLanguage(5), "text 5");
    Lua("theStart.progress = 0.5 theStart.progressText = 'half'");
    Steps(2);
    EXPECT_EQ(environment->initProgress, 1.5f);
    EXPECT_EQ(environment->initProgressText, "half");
    EXPECT_EQ(Lua("return story"), "launcher texts start");
    Lua("theStart.progress = 1");
    Steps(2);
    EXPECT_EQ(environment->initProgress, 10);
    EXPECT_EQ(Lua("return story"), "launcher texts start main");
    TakeLog("x.lua");
    // No x.lua was written for this run; DevelopersUseLooseFiles writes one and finds True here.
    TakeLog("Exists = False");

    // Destroying the host's object closes the Lua state, so GetLanguage has to fall back to its
    // sign again.
    DestroyNow(environment->sceneObject());
    EXPECT_FALSE(LuaState::isOpen());
    EXPECT_EQ(LuaEnvironment::Instance(), nullptr);
    EXPECT_EQ(CorecodeLuaInterface::GetLanguage(5), "⊙");
}

// The script destroys the host of the very state it runs in. A state cannot close with a call
// still on its stack, so the close is refused with a log line and the rest of the script runs on.
TEST_F(LuaHostTest, AScriptCannotEndItsOwnState)
{
    Ship();
    LuaState::Set("host", Ref<SceneObject>(Start()->sceneObject()));
    Lua("host:DestroyNow() story = 'still here'");
    EXPECT_EQ(Lua("return story"), "still here");
    TakeLog("cannot close inside a script call");
    TakeLog("Script functions still held:");
}

TEST_F(LuaHostTest, EditorsEnterByTheirOwnDoor)
{
    Ship();
    XConfig::s_DefaultConfig = New<XConfig>();
    XConfig::s_DefaultConfig->isEditorModel = true;
    EXPECT_EQ(StoryOfStart(), "launcher texts start editor");
}

// The saved launcher assigns to story, so it would wipe the word of a launcher that ran earlier.
// The result shows that the saved one ran last, not that the shipped one never ran.
TEST_F(LuaHostTest, ADownloadedBundleBeatsTheShippedOneIfItOpens)
{
    Ship();
    Script("game.config.launcher.lua", "story = 'new'");
    WriteFile(savedPath(), BundleBytes(m_scripts));
    EXPECT_EQ(StoryOfStart(), "new texts start main");
}

// CreateLuaEnv runs the shipped launcher although a saved bundle lies ready, and the saved one
// follows in LuaMain. Here the new launcher appends, so both runs can be seen in order.
TEST_F(LuaHostTest, ADownloadedLauncherWaitsForTheUpdateCheck)
{
    Ship();
    Script("game.config.launcher.lua", "story = story .. ' new'");
    WriteFile(savedPath(), BundleBytes(m_scripts));
    LuaEnvironment::CreateLuaEnv();
    EXPECT_EQ(Lua("return story"), "launcher");
    EXPECT_EQ(StoryOfStart(), "launcher new texts start main");
}

TEST_F(LuaHostTest, ADamagedDownloadIsDeleted)
{
    Ship();
    // Forty bytes are a bundle cut short: it fails to open, is deleted, and the start goes on with
    // the shipped scripts.
    WriteFile(savedPath(), BundleBytes(m_scripts).substr(0, 40));
    EXPECT_EQ(StoryOfStart(), "launcher texts start main");
    EXPECT_FALSE(Files::Exists(savedPath()));
}

TEST_F(LuaHostTest, ShippedScriptsMayBeMaskedUnderAnotherName)
{
    std::string bytes = BundleBytes(m_scripts);
    // XOR undoes itself when it is applied twice: a byte 0x00 is stored as 0x2C, and 0x2C ^ 0x2C
    // is 0x00 again.
    for (char& byte : bytes)
        byte ^= 0x2C;
    WritePackage("A_AssetBundles/x/1", bytes);
    // Ship is not called, so nothing lies under the bundle's usual name. This line leads from that
    // name to the file x/1.
    WritePackage("A_AssetBundles/convert.txt", LuaLoader::s_LuaAssetBundleName + "|x/1|md5");
    WritePackage("A_AssetBundles/assetmodify.txt", LuaLoader::s_LuaAssetBundleName + "|300");
    EXPECT_EQ(StoryOfStart(), "launcher texts start main");
}

// tempcode.bytes is a second bundle carried inside the first. Its game.main must lose against the
// outer one, while game.more, the word list and the curves exist only in it and must be found.
TEST_F(LuaHostTest, TheOverlayAddsWhatTheBundleLacks)
{
    constexpr const char* c_words = R"({"type": "SensitiveLibrary", "fields": {"list": ["bad"]}})";
    constexpr const char* c_curves = R"({"type": "SportLibrary", "fields": {"list": [{"curveId": 3}]}})";
    std::string overlay = BundleBytes({{"game.main.lua", "return {main = function() story = 'wrong' end}"},
                                       {"game.more.lua", "return 'more'"},
                                       {"SensitiveLibrary.asset", c_words},
                                       {"SportLibrary.asset", c_curves}});
    // The inner bundle has zeros in place of its signature and must open all the same. The length
    // is unchanged, so the bytes behind it keep their places.
    overlay.replace(0, Bundle::c_signature.size(), Bundle::c_signature.size(), '\0');
    Script("tempcode.bytes", overlay);
    Ship();
    EXPECT_EQ(StoryOfStart(), "launcher texts start main");
    // The file is game.more.lua, so the module is found whatever the case of the letters.
    EXPECT_EQ(Lua("return require 'Game.More'"), "more");
    // The word becomes a single star, not one for each letter.
    EXPECT_EQ(ShieldWordTrie::GetFilterWord("a bad word"), "a * word");
    EXPECT_TRUE(SportLibrary::sl->GetCurve(3));
}

TEST_F(LuaHostTest, AFailedStartIsMarkedAndReported)
{
    const struct
    {
        std::string name, content, error;
    } cases[] = {{"game.config.zh_cn.lua", "error 'no texts'", "no texts"},
                 {"game.require.lua", "return 5", "no table"},
                 {"game.require.lua", "return {}", "no table"},
                 {"game.main.lua", "return {}", "main"}};
    // SetUp assigns the whole script list, so a broken script does not leak into the next round.
    // The last SetUp is matched by the TearDown that the test framework runs itself.
    for (const auto& [name, content, error] : cases)
    {
        Script(name, content);
        Ship();
        EXPECT_THAT(StoryOfStart(), HasSubstr(error));
        EXPECT_THAT(TakeLog("ERROR LuaEnvironment::LuaMain()"), HasSubstr(error));
        EXPECT_EQ(CrashReports::reports().size(), 1u);
        TearDown(); // the next one is another program run
        SetUp();
    }
}

TEST_F(LuaHostTest, OnlyTheStartsOwnErrorEndsIt)
{
    for (const std::string answer : {"good", "broken"})
    {
        // The work is done in a coroutine, so start() returns at once and the error comes in a
        // later frame, outside the call. The start still has to know it as its own.
        Script("game.require.lua", R"(
            theStart = {progress = 0}
            function theStart.start()
                native.TimerManager.AddCoroutine(native.util.routine(function()
                    while not answer do coroutine.yield() end
                    if answer == "broken" then error("a module is broken") end
                    theStart.progress = 1
                end))
            end
            return theStart)");
        Ship();
        LuaEnvironment* environment = Start();
        StepUntil([&] { return environment->initProgress >= 1; }, 20);
        // An exception from elsewhere: it is logged, and startError must stay empty.
        Log::Guard([] { throw std::runtime_error("somebody else's"); });
        TakeLog("somebody else's");
        Steps(10, 1); // a server takes its time
        EXPECT_EQ(environment->startError(), "");
        Lua("answer = '" + answer + "'");
        Steps(10, 1);
        if (answer == "good")
            EXPECT_EQ(environment->initProgress, 10) << environment->startError();
        else
        {
            EXPECT_THAT(environment->startError(), HasSubstr("a module is broken"));
            // The error shows up twice in the log, once by itself and once as the failed start,
            // and both lines have to be taken.
            TakeLog("a module is broken");
            TakeLog("ERROR LuaEnvironment::LuaMain()");
        }
        TearDown(); // the next one is another program run
        SetUp();
    }
}

// Nothing is shipped, so even the launcher is absent. The start must end with an error instead of
// waiting for ever.
TEST_F(LuaHostTest, WithoutScriptsTheStartFailsToo)
{
    LuaEnvironment* environment = Start();
    StepUntil([&] { return !environment->startError().empty(); }, 10);
    EXPECT_EQ(environment->initProgress, 0);
    TakeLog("LuaEnvironment::InitLuaLauncher. not exist luaScript=");
    TakeLog("ERROR LuaEnvironment::LuaMain()");
}

TEST_F(LuaHostTest, AFaultyLauncherDoesNotStopTheStart)
{
    // Joining nil to a text raises an error after story has been set. It is logged and reported
    // once, but unlike an error in a later script it does not end the start.
    Script("game.config.launcher.lua", "story = 'launcher' local x = nil .. ''");
    Ship();
    EXPECT_EQ(StoryOfStart(), "launcher texts start main");
    EXPECT_THAT(TakeLog("ERROR LuaEnvironment::CreateLuaEnv()"), HasSubstr("launcher:1"));
    EXPECT_EQ(CrashReports::reports().size(), 1u);
}

TEST_F(LuaHostTest, DevelopersUseLooseFiles)
{
    LaunchMode::assetBundleMode = false;
    Device::facts.developmentBuild = true;
    for (const ContentFile& script : m_scripts)
    {
        // The suffix goes first, or its dot would become a slash too: game.config.launcher.lua
        // turns into game/config/launcher and then gets .lua back.
        std::string path = script.name.substr(0, script.name.size() - 4);
        std::replace(path.begin(), path.end(), '.', '/');
        WriteFile(folder / "A_Scripts/Lua/" + path + ".lua", script.content);
    }
    // x.lua runs twice, after the launcher and after main. The first time theStart is still nil,
    // so it raises an error after adding its word, and the start goes on regardless.
    WriteFile(AssetDefine::ExternalSDCardsPath() + "x.lua",
              "story = (story or '') .. ' x' if not theStart then error 'x' end");
    EXPECT_EQ(StoryOfStart(), "launcher x texts start main x");
    TakeLog("ERROR launcher:1");
    TakeLog("Exists = True");
    EXPECT_THAT(LuaFails("require 'game.missing'"), HasSubstr("A_Scripts/Lua/game/missing.lua"));
}

TEST_F(LuaHostTest, ReadsModulesAhead)
{
    Script("game.ahead.lua", "return 'from the bundle'");
    Ship();
    LuaLoader::recordRequire = true;
    StoryOfStart();
    LuaEnvironment& environment = *LuaEnvironment::Instance();
    std::vector<std::string> ready;
    // The listener throws on purpose. The error is logged, and the module must still be ready for
    // require.
    LuaEnvironment::onSyncScriptLoad = [&](const std::string& name)
    {
        ready.push_back(name);
        throw std::runtime_error("a faulty listener");
    };
    // A name that does not exist, an empty one, one that the start has loaded already and a new
    // one; only the last reaches the listener.
    for (const char* name : {"game.none", "", "game.main", "game.ahead"})
        environment.AddPreLoadScript(name);
    Steps(12);
    TakeLog("LuaLoader.PreLoadScript 不存在 game.none");
    TakeLog("a faulty listener");
    EXPECT_THAT(ready, testing::ElementsAre("game.ahead"));
    EXPECT_EQ(Lua("return require 'game.ahead'"), "from the bundle");

    std::string asked = *Files::ReadText(AssetDefine::ExternalSDCardsPath() + "require.log");
    EXPECT_THAT(asked, HasSubstr("] LOG game.main\n"));
    EXPECT_THAT(asked, testing::Not(HasSubstr("game.ahead"))); // it was there already
}

TEST_F(LuaHostTest, TheCollectorFollowsTheMemory)
{
    Ship();
    LuaEnvironment* environment = Start();
    int before = LuaState::stepMultiplier();
    environment->GCOptimize();
    EXPECT_EQ(LuaState::pause(), 100);
    EXPECT_EQ(LuaState::stepMultiplier(), 5000);
    EXPECT_EQ(environment->baseMem, 0); // a small state needs no tuning
    // Puts the earlier value back, so that a change made by the next frames would show. With
    // baseMem at 0 they make none.
    LuaState::setStepMultiplier(before);
    Steps(5);
    EXPECT_EQ(LuaState::stepMultiplier(), before);
    // A baseMem above 0 turns the tuning on: the multiplier is 200 while little memory is in use
    // and 5000 when there is much.
    environment->baseMem = 1;
    Steps(5);
    EXPECT_EQ(LuaState::stepMultiplier(), 200);
    // 110 << 20 is 115,343,360 bytes. The global keeps the text alive, so the collector cannot
    // free it before the check.
    Lua("big = string.rep('x', 110 << 20)");
    Steps(5);
    EXPECT_EQ(LuaState::stepMultiplier(), 5000);
}

TEST_F(LuaHostTest, ScriptsHaveTheirBasicFunctions)
{
    // No bundle is shipped, so the functions used below come from the host itself.
    LuaEnvironment::CreateLuaEnv();
    Lua(R"(
        print_info("a", nil) print_war(5)
        reportException("n", "m", "s")
        Base = class("Base")
        function Base:ctor(x) self.x = x end
        function Base:get() return self.x end
        Derived = class(Base, "Derived", {extra = "e"}, nil, {late = "l"})
        object = Derived(7))");
    TakeLog("INFO [Lua]: a\tnil");
    TakeLog("WARNING [Lua]: 5");
    TakeLog("extra\te");
    EXPECT_EQ(CrashReports::reports().back().stackTrace, "s");
    // In order: 7 from the inherited constructor, e from the extra table, the two class names, nil
    // because the fifth argument's fields do not show on the class, and true because class() also
    // works without arguments.
    EXPECT_EQ(Lua("return object:get() .. object.extra .. Derived.__className .. Derived.base.__className .. "
                  "tostring(Derived.late) .. tostring(class().__index ~= nil)"),
              "7eDerivedBaseniltrue");
}

TEST_F(LuaHostTest, ScriptsWaitForAnything)
{
    LuaState::Set("waiter", Ref<LuaCoroutine>(SceneObject::Make()->AddComponent<LuaCoroutine>()));
    Lua(R"(
        log = ""
        local util = require "native.util"
        local function note(text) return function() log = log .. text end end
        waiter:YieldAndCallback(nil, note "frame ")
        waiter:YieldAndCallback(0, note "number ")
        waiter:YieldAndCallback(native.Wait.Seconds(1), note "second ")
        waiter:YieldAndCallback(util.routine(function()
            for i = 1, 3 do log = log .. i .. " " coroutine.yield() end
        end), note "routine "))");
    // A routine runs up to its first yield inside the call itself, before any frame has passed.
    EXPECT_EQ(Lua("return log"), "1 ");
    Step();
    // Both nil and a plain number wait for one frame, and they are called back in the order in
    // which they were asked for.
    EXPECT_EQ(Lua("return log"), "1 frame number 2 ");
    Steps(4);
    EXPECT_EQ(Lua("return log"), "1 frame number 2 3 routine ");
    Steps(50);
    EXPECT_EQ(Lua("return log"), "1 frame number 2 3 routine second ");
}
} // namespace
