/*
 * Prepares the Lua state with basic functions and the launcher script, then loads the game's
 * modules and hands over to them. `CreateLuaEnv` can run before the component exists; `OnCreate`
 * later runs a launcher that differs, if there is one, and registers a `LuaLoader` as a source of
 * modules. `LuaMain` starts a routine that waits for that loader, follows the start module until
 * it reports full progress and then calls main. It tells its state through `initProgress` and
 * `startError`. `Update` tunes the collector once `GCOptimize` has noted a base, and `OnDestroy`
 * lets go of listeners and interfaces before it closes the state.
 */
#include "client/scripts/LuaEnvironment.h"

#include "client/core/AssetDefine.h"
#include "client/core/LaunchMode.h"
#include "client/core/XConfig.h"
#include "client/core/XLogger.h"
#include "client/scripts/CorecodeLuaInterface.h"
#include "engine/assets/Bundle.h"
#include "engine/assets/TextAsset.h"
#include "engine/device/Device.h"
#include "engine/io/Files.h"
#include "engine/lua/LuaState.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scheduler.h"

using AssetManagement::AssetDefine;

REGISTER(LuaEnvironment, Component) {}

namespace
{
// Also what each full 100 of growth adds in `Update`, so the first such step already reaches this
// limit.
constexpr std::int32_t c_maxGcStepmul = 5000;

constexpr double c_stall = 3; ///< seconds without progress after a routine that loads modules has failed

int s_prepared = 0; ///< the state in which `CreateLuaEnv` has run

/// For whoever looks after the deployment.
void Report(const char* where, const std::string& error)
{
    XLogger::ERROR_Format("{0} {1}", where, error);
    XLogger::ReportException(where, error, {});
}

State<std::string> s_launcher; ///< the launcher script that ran last

// The caller chooses which bundle is opened: the shipped one before the update, the downloaded one
// first after it. Without bundle mode `openScripts` is not called and both starts read the same
// loose file. An empty result stands for no launcher.
std::string LauncherScript(Ref<Bundle> (*openScripts)(std::string& path))
{
    constexpr const char* c_name = "game.config.launcher";
    if (!LaunchMode::assetBundleMode)
        return Files::ReadBytes(LuaLoader::LuaPath() + "game/config/launcher.lua").ValueOr({});
    std::string path;
    Ref<Bundle> bundle = openScripts(path);
    if (!bundle)
    {
        XLogger::DEBUG_Format("LuaEnvironment::InitLuaLauncher. not exist luaScript={0}", path);
        return {};
    }
    auto* script = bundle->Load<TextAsset>(c_name);
    // The source is held in a string of its own, so it outlives the bundle. `LuaLoader` opens the
    // script bundle again for itself, and nothing here has to keep it.
    std::string source = script ? script->bytes() : std::string();
    bundle->Unload(true);
    return source;
}

// A source equal to the last one is skipped, so `OnCreate` runs the launcher again just when the
// update has brought another text.
void RunLauncher(std::string source)
{
    if (source.empty() || source == s_launcher)
        return;
    // Noted before the run, so a script that fails is not tried a second time with the same text.
    s_launcher = std::move(source);
    try
    {
        LuaState::Run(s_launcher, "=launcher");
    }
    catch (const std::exception& error)
    {
        // The start goes on: the update may bring better scripts.
        Report("LuaEnvironment::CreateLuaEnv()", error.what());
    }
}

/// Development builds run the script that a developer has put there.
void RunOverride(const std::string& path)
{
    if (!Device::facts.developmentBuild || !Files::Exists(path))
        return;
    try
    {
        LuaState::Run(Files::ReadText(path).ValueOr({}), "=launcher");
    }
    catch (const LuaError& error)
    {
        XLogger::ERROR(error.what());
    }
}

std::string OverridePath()
{
    return AssetDefine::ExternalSDCardsPath() + "x.lua";
}

/// The start module's table, with a function to start.
LuaTable RequireStart()
{
    // The shape of the module is checked here, so a wrong one ends as a readable `startError` and
    // not as a failed call later in the start.
    std::vector<LuaValue> results = LuaState::Run("return require 'game.require'", "=launcher require");
    LuaTable start(results.empty() ? LuaValue() : results[0]);
    if (!start.Get<LuaValue>("start").isFunction())
        throw std::runtime_error("The module game.require gives no table with a function \"start\"");
    return start;
}
} // namespace

// `line` counts with `words.n`, which includes nil values: print_info(nil, 3) writes "[Lua]: nil",
// a tab and "3". `class` copies members when it is called, so a function added to the base later
// does not reach classes already made, and a later table wins over an earlier one with the same
// key. `base` and `__index` are set after the base's members are copied, since the copied values
// would still point to the base's own parent and to the base.
const char* const LuaEnvironment::c_globals = R"lua(
local XLogger = native.XLogger

local function line(...)
    local words = table.pack(...)
    for i = 1, words.n do words[i] = tostring(words[i]) end
    return "[Lua]: " .. table.concat(words, "\t")
end
---Writes a line into the log. Several values stand side by side, as `print` has them.
---@param ... any
function print_info(...) XLogger.INFO(line(...)) end
---Writes an error into the log.
---@param ... any
function print_err(...) XLogger.ERROR(line(...)) end
---Writes a warning into the log.
---@param ... any
function print_war(...) XLogger.WARNING(line(...)) end

---Tells whoever looks after the deployment.
---@param name string
---@param message string
---@param stackTrace string
function reportException(name, message, stackTrace)
    XLogger.ReportException(name, message, stackTrace)
end

---A class with the members of its base and of the further tables; `class("Name")` has no base. Calling it makes an
---instance, whose `ctor` gets the arguments.
---@param base table|string
---@param className? string
---@param ... table
---@return table
function class(base, className, ...)
    local made = {}
    if type(base) == "table" then
        for key, value in pairs(base) do made[key] = value end
        made.base = base
        made.__className = className
        for _, other in ipairs({...}) do
            for key, value in pairs(other) do
                print(key, value)
                made[key] = value
            end
        end
    elseif type(base) == "string" then
        made.__className = base
    end
    made.__index = made
    return setmetatable(made, {
        __call = function(_, ...)
            local instance = setmetatable({}, made)
            if instance.ctor then instance:ctor(...) end
            return instance
        end
    })
end
)lua";

void LuaEnvironment::CreateLuaEnv()
{
    if (!LuaState::isOpen())
        LuaState::Open();
    // `s_prepared` takes the present generation and the old value is compared: with 0 noted and
    // generation 1 the work is done, and a second call finds 1 and returns. A state opened anew
    // has another generation and is prepared again.
    if (std::exchange(s_prepared, LuaState::generation()) == LuaState::generation())
        return;
    LuaState::Run(c_globals, "=globals");
    // Downloaded scripts may have come from a foreign server, which only the update check finds out.
    s_launcher = {};
    // The note was cleared above because a new state has not seen the launcher, even if its text
    // is the same as before.
    RunLauncher(LauncherScript(&LuaLoader::OpenShippedScripts));
}

void LuaEnvironment::OnCreate()
{
    // Must come before the loader is made, whose constructor starts its routine on `Instance()`.
    m_Instance = this;
    CreateLuaEnv();
    RunLauncher(LauncherScript(&LuaLoader::OpenScriptBundle)); // the update may have another one
    m_LuaLoader = New<LuaLoader>();
    // The callback holds its own reference to the loader, so dropping `m_LuaLoader` does not take
    // the loader away from it.
    LuaState::AddLoader([loader = m_LuaLoader](std::string& name) { return loader->LoadData(name); });
    XLogger::DEBUG("LuaEnvironment::InitLuaEnv launcher .");
}

void LuaEnvironment::LuaMain()
{
    Log::Info(" -------------------" + AssetDefine::ExternalSDCardsPath());
    // A first run before the start modules are loaded; `StartScripts` runs the same file again
    // after main, when it can act on what the game has set up.
    RunOverride(OverridePath());
    StartRoutine(StartScripts());
}

Ref<Routine> LuaEnvironment::StartScripts()
{
    try
    {
        // The loader goes from 0 to 1 and this value is passed on as it is. When there is no
        // script bundle the loader stops short of 1 and sets its error, so the error has to be
        // looked at in each frame.
        while (m_LuaLoader->initPrgoress < 1)
        {
            if (!m_LuaLoader->error().empty())
                throw std::runtime_error(m_LuaLoader->error());
            initProgress = m_LuaLoader->initPrgoress;
            co_await NextFrame();
        }
        LuaState::Run("require 'native.util' require 'game.config.zh_cn'", "=launcher require");
        co_await NextFrame();

        const LuaTable start = RequireStart();
        Scheduler::Watch([&start] { start.Get<LuaValue>("start").Call(); });
        CorecodeLuaInterface::InitAllInterface();
        float progress = 0;
        double moved = Clock::realTime();
        while (progress < 1)
        {
            // The time is renewed whenever the progress differs from that of the frame before. If
            // it last moved at 12 seconds and a watched routine has failed, the start is given up
            // once the clock is past 15.
            if (const float now = start.GetPath<float>("progress"); std::exchange(progress, now) != now)
                moved = Clock::realTime();
            // A module that fails ends the routine that loads them, and the bar would stand for ever.
            if (!Scheduler::watchedError().empty() && Clock::realTime() > moved + c_stall)
                throw std::runtime_error(Scheduler::watchedError());
            initProgressText = start.GetPath<std::string>("progressText");
            // Shifted by one to follow the loader's share: a progress of 0.4 shows as 1.4. When
            // the scripts report 1, this pass still publishes 2 before the loop ends.
            initProgress = progress + 1;
            if (const auto error = start.GetPath<std::string>("error"); !error.empty())
                throw std::runtime_error(error);
            co_await NextFrame();
        }

        bool isEditor = XConfig::s_DefaultConfig && XConfig::s_DefaultConfig->isEditorModel;
        LuaState::Run(isEditor ? "require('game.main').main_editor()" : "require('game.main').main()",
                      "=launcher");
        // Set after main has returned, so an error thrown by main leaves the value below 10 and
        // goes to `startError` instead.
        initProgress = 10;
        XLogger::INFO(OverridePath());
        XLogger::INFO_Format("Exists = {0}", Files::Exists(OverridePath()));
        RunOverride(OverridePath());
    }
    catch (const std::exception& error)
    {
        // Kept for whoever polls `startError`, since the routine ends here and does not pass the
        // exception on.
        m_startError = error.what();
        Report("LuaEnvironment::LuaMain()", m_startError);
    }
}

void LuaEnvironment::Update()
{
    // The frame loop itself lets the binding clean up, since scripts run before this component is there.
    if (baseMem <= 0 || Clock::frameCount() % 5 != 0 || !LuaState::isOpen())
        return;
    // Integer division makes this a step, counted in thousands of kilobytes. From a base of 200,
    // memory of 290 gives 90 / 100 = 0 and the multiplier stays at 200; 350 gives 1, so 200 + 5000
    // is cut to 5000. Shrunken memory can make the sum negative, and the lower bound brings it
    // back to `stepBaseMem`.
    std::int32_t grown = static_cast<std::int32_t>(LuaState::memoryKilobytes()) / 1000 - baseMem;
    std::int32_t multiplier = stepBaseMem + grown / 100 * c_maxGcStepmul;
    LuaState::setStepMultiplier(std::max(std::min(multiplier, c_maxGcStepmul), stepBaseMem));
}

void LuaEnvironment::GCOptimize()
{
    if (!LuaState::isOpen())
        return;
    LuaState::setPause(100);
    LuaState::setStepMultiplier(c_maxGcStepmul);
    // Divided by 1000 like the reading in `Update`, so that the two can be subtracted. A value
    // above 0 is what switches `Update` on.
    baseMem = static_cast<std::int32_t>(LuaState::memoryKilobytes() / 1000);
}

void LuaEnvironment::OnDestroy()
{
    // Listeners and interfaces may hold script functions, so they are released while the state is
    // still open.
    onSyncScriptLoad.Clear();
    CorecodeLuaInterface::UnAllInterface();
    m_LuaLoader = nullptr;
    try
    {
        LuaState::Close();
    }
    catch (const LuaError& error)
    {
        // Closing has failed, so the scripts are asked to print the functions that are still held.
        // `StartScripts` requires this module early in the start.
        LuaState::Run("require('native.util').printHeldFunctions()", "=DisposeLuaEnv");
        XLogger::WARNING(error.what());
    }
}
