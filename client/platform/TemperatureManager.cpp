/*
 * Collects the phone's battery temperature, a frame rate and memory figures, draws them as text
 * and writes the memory figures to a log. Start asks the phone's plugin for readings, which come
 * back as text through TemperatureBroadcast. Update averages the frame rate; OnGui samples memory,
 * draws through Show while the text is wanted and calls WriteLog now and then. OnCreate reads what
 * the run before left in the log, so it has to come before the first write.
 */
#include "client/platform/TemperatureManager.h"

#include "client/assets/AssetBundleManager.h"
#include "client/assets/AssetCache.h"
#include "client/core/AssetDefine.h"
#include "client/core/PersistentObject.h"
#include "client/core/XConfig.h"
#include "client/core/XUtility.h"
#include "client/platform/MobilePlugin.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/io/Files.h"
#include "engine/io/Text.h"
#include "engine/lua/LuaState.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

#include <charconv>

using AssetManagement::AssetBundleManager;
using AssetManagement::AssetCache;

REGISTER(TemperatureManager, Component)
{
    using Manager = TemperatureManager;
    c.Property<&Manager::Instance>("Instance");
    c.Callback<&Manager::temperatureFunc>("temperatureFunc");
#define FIELD(name) c.Field<&Manager::name>(#name)
    FIELD(isShowTemperature);
    FIELD(firstTemperature);
    FIELD(temperatureInt);
    FIELD(updateInterval);
    FIELD(fps);
#undef FIELD
#define STATIC(name) c.Static<&Manager::name>(#name)
    STATIC(curHeapMem);
    STATIC(peakHeapMem);
    STATIC(curLuaMem);
    STATIC(peakLuaMem);
    STATIC(curAllocated);
    STATIC(peakAllocated);
#undef STATIC
    c.Operation<&Manager::StartGetTemperature>("StartGetTemperature", {nullptr});
    c.Operation<&Manager::StopGetTemperature>("StopGetTemperature", {nullptr});
    c.Operation<&Manager::TemperatureBroadcast>("TemperatureBroadcast");
}

TemperatureManager* TemperatureManager::Instance()
{
    // Messages from the phone are addressed to the object by the name given here, so the sender's
    // name must agree with it.
    if (!m_Instance)
        m_Instance = MakePersistentObject("Temperature")->AddComponent<TemperatureManager>();
    return m_Instance;
}

void TemperatureManager::OnCreate()
{
    logpath = AssetManagement::AssetDefine::ExternalSDCardsPath() + "logs/mem.log";
    if (Result<void> made = Files::CreateFoldersFor(logpath); !made)
        Log::Error(made.error());
    // A file that cannot be read counts as empty, and the text then has no "last" part.
    std::string last = Files::ReadText(logpath).ValueOr({});
    if (!last.empty())
        lastMemInfo = "last:-> " + last;
}

void TemperatureManager::Start()
{
    timeleft = updateInterval;
    StartGetTemperature();
}

void TemperatureManager::OnDestroy()
{
    temperatureFunc.Clear();
}

void TemperatureManager::StartGetTemperature(const TemperatureException& exception)
{
    if (XConfig::Get().m_SDKPattern && CallPlugin(className, "StartGetTemperature", exception))
        Log::Info("————调用了获取安卓电池温度方法————");
}

void TemperatureManager::StopGetTemperature(const TemperatureException& exception)
{
    if (CallPlugin(className, "StopGetTemperature", exception))
        Log::Info("————调用了关闭安卓电池温度方法————");
}

void TemperatureManager::TemperatureBroadcast(const std::string& text)
{
    std::int32_t temperature = 0;
    // The whole text must be a number that fits 32 bits: "300" passes, while an empty text, "30.5"
    // or "300 " throws before a field changes.
    const char* end = text.data() + text.size();
    if (auto read = std::from_chars(text.data(), end, temperature); read.ec != std::errc() || read.ptr != end)
        throw std::invalid_argument("No temperature: " + text);
    temperatureInt = temperature;
    // The first reading alone sets firstTemperature. Both values are stored before the listeners
    // are called, so they can already read them.
    if (std::exchange(firstEnable, false))
        firstTemperature = static_cast<float>(temperature);
    temperatureFunc.Raise(temperature);
}

void TemperatureManager::Update()
{
    // Halted game time measures nothing, and then the rate is to read 0.
    const double scale = Clock::timeScale();
    const auto step = static_cast<float>(scale > 0 ? Clock::deltaTime() : Clock::unscaledDeltaTime());
    if (step <= 0)
        return;
    timeleft -= step;
    // deltaTime is scaled, so scale / step gives real frames a second: at scale 2 and 0.02 real
    // seconds a frame, 2 / 0.04 is 50.
    accum += static_cast<float>(scale) / step;
    ++frames;
    if (timeleft > 0)
        return;
    // The mean of the frames' rates. With steps of 0.04 and an interval of 0.1, the third frame
    // brings timeleft below 0, and 150 / 3 gives 50.
    fps = accum / static_cast<float>(frames);
    timeleft = updateInterval;
    accum = 0;
    frames = 0;
}

void TemperatureManager::OnGui()
{
    const MemoryUse memory = Device::memory();
    // Lua's memory comes in kilobytes and the other figures are in bytes; without a Lua state it
    // counts as 0.
    const std::int64_t lua = LuaState::isOpen() ? std::int64_t(LuaState::memoryKilobytes() * 1024) : 0;
    if (isShowTemperature)
    {
        curHeapMem = memory.heapUsed;
        curLuaMem = lua;
        curAllocated = memory.allocated;
        Show(memory, lua);
    }
    peakHeapMem = std::max<std::int64_t>(peakHeapMem, memory.heapUsed);
    peakLuaMem = std::max<std::int64_t>(peakLuaMem, lua);
    peakAllocated = std::max<std::int64_t>(peakAllocated, memory.allocated);
    constexpr int c_framesBetweenWrites = 120;
    // At 60 frames a second this writes about once in 2 seconds. The current figures in the line
    // are those from the last time the text was shown.
    if (Clock::frameCount() % c_framesBetweenWrites == 0)
        WriteLog();
}

void TemperatureManager::Show(const MemoryUse& memory, std::int64_t lua) const
{
    // A reading of 312 becomes 31.2; the cast keeps the tenth that an integer division would lose.
    const std::string temperature =
        Format(" 温度：{0}℃ -> {1}℃", firstTemperature / 10, static_cast<float>(temperatureInt) / 10);
    const std::string heap = Format("\nHeap: {0}/{1} ", XUtility::FormatBytes(memory.heapUsed),
                                    XUtility::FormatBytes(memory.heapSize));
    const std::string scripts = LuaState::isOpen() ? Format(" Lua: {0}/{1} ", XUtility::FormatBytes(lua),
                                                            XUtility::FormatBytes(peakLuaMem))
                                                   : "";
    const std::string engine =
        Format("\nAllocated：{0}/{1}/{2}", XUtility::FormatBytes(memory.allocated),
               XUtility::FormatBytes(memory.reserved), XUtility::FormatBytes(memory.unusedReserved));
    const std::string rate = Format("  FPS:{0:F2} ", fps);
    std::string assets;
    if (const AssetBundleManager* bundles = AssetBundleManager::Instance())
        assets = Format("\nab:{0}  raw:{1}  newgo:{2}", bundles->XAssetBundleMap().size(),
                        AssetCache::AllRawObjectMap().size(), AssetCache::AllInstanceObjectMap().size());
    // {4} comes before {3}: the engine's part begins with a line break, so the frame rate joins
    // the line of the heap and Lua. On a screen 1280 wide the label starts at 512.
    Gui::Label({0.4f * static_cast<float>(Screen::width()), 10, 1000, 80},
               Format("<color=#00ff00><size=16>{0}{1}{2}{4}{3}{5}{6}</size></color>", lastMemInfo, heap,
                      scripts, engine, rate, assets, temperature));
}

void TemperatureManager::WriteLog() const
{
    // May be null: the bundle count is then written as 0, where Show leaves out its whole line of
    // assets.
    const AssetBundleManager* bundles = AssetBundleManager::Instance();
    const std::string line =
        Format("asset:{0}/{1} Heap:{2}/{3} lua:{4}/{5} ab:{6}/{7}/{8}", XUtility::FormatBytes(curAllocated),
               XUtility::FormatBytes(peakAllocated), XUtility::FormatBytes(curHeapMem),
               XUtility::FormatBytes(peakHeapMem), XUtility::FormatBytes(curLuaMem),
               XUtility::FormatBytes(peakLuaMem), bundles ? bundles->XAssetBundleMap().size() : 0,
               AssetCache::AllRawObjectMap().size(), AssetCache::AllInstanceObjectMap().size());
    if (Result<void> written = Files::Write(logpath, line); !written)
        Log::Error(written.error());
}
