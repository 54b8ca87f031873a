#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"
#include "engine/rendering/gui/Gui.h"

struct MemoryUse;

/// For testers: the battery's temperature, the frame rate and what memory is used for, as a text near the screen's
/// top. A small file keeps the last figures, so that the next run can tell what this one ended with.
class TemperatureManager : public Component, public GuiHook
{
    REGISTERED(TemperatureManager)

public:
    using TemperatureBroadcastFunc = Action<std::int32_t>;
    using TemperatureException = Action<>; ///< the phone could not be asked

    static TemperatureManager* Instance(); ///< made on first use; lives for the whole run

    static constexpr const char* className = "com.manager.SensorTemperatureManager";

    bool isShowTemperature = false; ///< the text is shown

    // In tenths of a degree Celsius.
    TemperatureBroadcastFunc temperatureFunc; ///< hears every one
    float firstTemperature = 0;
    std::int32_t temperatureInt = 0;

    float updateInterval = 0.1f; ///< seconds that the frame rate is measured over
    float fps = 0;

    // In bytes. The peaks rise at all times, the others only while the text is shown.
    static inline State<std::int64_t> curHeapMem = 0;
    static inline State<std::int64_t> peakHeapMem = 0;
    static inline State<std::int64_t> curLuaMem = 0;
    static inline State<std::int64_t> peakLuaMem = 0;
    static inline State<std::int64_t> curAllocated = 0;
    static inline State<std::int64_t> peakAllocated = 0;

    void StartGetTemperature(const TemperatureException& exception = {});
    void StopGetTemperature(const TemperatureException& exception = {});
    void TemperatureBroadcast(const std::string& text); ///< the phone's message

    void OnGui() override;

protected:
    void OnCreate() override;
    void Start() override;
    void Update() override;
    void OnDestroy() override;

private:
    void Show(const MemoryUse& memory, std::int64_t lua) const;
    void WriteLog() const;

    static inline State<Ref<TemperatureManager>> m_Instance;

    bool firstEnable = true; ///< no temperature has come yet
    float accum = 0;
    std::int32_t frames = 0;
    float timeleft = 0;
    std::string logpath;
    std::string lastMemInfo;
};
