#pragma once

#include "engine/device/Device.h"
#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"

/// How long the player has left the game alone, so that scripts can save power.
enum class DevicesState : std::int32_t
{
    None = 0,
    PowerSave1 = 1,
    PowerSave2 = 2
};

ENUMERATION(DevicesState)

/// Watches the device for the scripts: frame rate, network, idle player, low memory, time in the background.
class DevicesComponent : public Component
{
    REGISTERED(DevicesComponent)

public:
    static inline State<Action<>> onLowMemory;
    static inline State<Action<>> onNetworkReachability; ///< the way to the internet has changed
    static inline State<Action<DevicesState>> onDoAction;
    static State<std::int32_t> noActionSecond1; ///< idle seconds before the first level
    static State<std::int32_t> noActionSecond2;
    static inline State<float> currentFPS = 0;     ///< 0 until the first measurement
    static inline State<float> leaveFocusTime = 0; ///< seconds of real time of the last absence

    float updateInterval = 0.5f; ///< seconds of one measurement

protected:
    void Start() override;
    void Update() override;
    void OnFocus(bool focused) override;
    void OnDisable() override;

private:
    void MeasureFrames();
    void CheckNetwork();
    void CheckIdling();
    void OnLowMemory() { onLowMemory(); }

    float accum = 0;
    std::int32_t frames = 0;
    float timeleft = 0;
    double m_LastDoActionTime = 0;
    DevicesState currentState = DevicesState::None;
    Reachability m_LastNetworkReachability = Reachability::None;
    double m_LastLeaveFocusTime = 0;
};
