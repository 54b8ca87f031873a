/*
 * Start finds the sliders and texts, and Update then repeats Refresh whenever a second has passed.
 * Each refresh reads the memory figures of the device and of the scripts and shows them as bars
 * and text. The script bar is measured against the highest use this page has seen.
 */
#include "client/devtools/profiler/XProfilerState.h"

#include "client/core/XUtility.h"
#include "client/devtools/profiler/Part.h"
#include "client/scripts/LuaEnvironment.h"
#include "engine/device/Device.h"
#include "engine/io/Text.h"
#include "engine/lua/LuaState.h"
#include "engine/objects/Register.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"

REGISTER(XProfilerState, Component) {}

void XProfilerState::Gauge::Show(std::int64_t used, std::int64_t whole, const std::string& words) const
{
    // Divided as double, since large byte counts would lose digits as float. 256 of 1024 gives
    // 0.25, and a whole of 0 gives an empty bar instead of a division by zero.
    slider->setValue(whole > 0 ? static_cast<float>(double(used) / double(whole)) : 0);
    text->setText(Format(words, XUtility::FormatBytes(used), XUtility::FormatBytes(whole)));
}

void XProfilerState::Start()
{
    m_heap = {&Part<Slider>(*this, "Heap/Slider"), &Part<Text>(*this, "Heap/Heap_Txt")};
    m_lua = {&Part<Slider>(*this, "Lua/Slider"), &Part<Text>(*this, "Lua/Lua Heap_Txt")};
    m_TotalText = &Part<Text>(*this, "Total_Txt");
    Refresh();
}

void XProfilerState::Update()
{
    if (m_refreshed.Reach(1))
        Refresh();
}

void XProfilerState::Refresh()
{
    const MemoryUse memory = Device::memory();
    m_heap.Show(memory.heapUsed, memory.heapSize, "Used: {0}  Heap: {1}");
    // While the scripts are not running, their gauge keeps its last reading.
    if (LuaEnvironment::Instance() && LuaState::isOpen())
    {
        const auto used = static_cast<std::int64_t>(LuaState::memoryKilobytes() * 1024);
        // Raised before it is shown, so the bar never goes beyond full: with a peak of 40 MB, a
        // use of 30 MB gives 0.75, and a new peak gives 1.
        m_maxLua = std::max(m_maxLua, used);
        m_lua.Show(used, m_maxLua, "  Cur: {0}\nHeap: {1}");
    }
    m_TotalText->setText(
        Format("Allocated：{0}\nUnusedReserved：{1}\nReserved：{2}", XUtility::FormatBytes(memory.allocated),
               XUtility::FormatBytes(memory.unusedReserved), XUtility::FormatBytes(memory.reserved)));
}
