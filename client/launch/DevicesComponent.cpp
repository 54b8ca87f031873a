/*
 * Polls the device and reports to scripts through static values and actions. Start takes the first
 * network state and measuring interval, then Update measures the frame rate and checks for
 * idleness in each frame, and for a changed network in every 60th. The actions are shared by the
 * whole program and would outlive the component, so OnDisable empties them; handlers have to be
 * set again after that.
 */
#include "client/launch/DevicesComponent.h"

#include "engine/device/Application.h"
#include "engine/device/Input.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

REGISTER_ENUM(DevicesState)
{
    c.Value("None", DevicesState::None);
    c.Value("PowerSave1", DevicesState::PowerSave1);
    c.Value("PowerSave2", DevicesState::PowerSave2);
}

REGISTER(DevicesComponent, Component)
{
    c.Static<&DevicesComponent::onLowMemory>("onLowMemory");
    c.Static<&DevicesComponent::onNetworkReachability>("onNetworkReachability");
    c.Static<&DevicesComponent::onDoAction>("onDoAction");
    c.Static<&DevicesComponent::noActionSecond1>("noActionSecond1");
    c.Static<&DevicesComponent::noActionSecond2>("noActionSecond2");
    c.Static<&DevicesComponent::currentFPS>("currentFPS");
    c.Static<&DevicesComponent::leaveFocusTime>("leaveFocusTime");
    c.Field<&DevicesComponent::updateInterval>("updateInterval");
}

namespace
{
constexpr std::int32_t c_firstLevel = 10, c_secondLevel = 20;
} // namespace

State<std::int32_t> DevicesComponent::noActionSecond1 = c_firstLevel;
State<std::int32_t> DevicesComponent::noActionSecond2 = c_secondLevel;

void DevicesComponent::Start()
{
    Application::onLowMemory.Add(this, &DevicesComponent::OnLowMemory);
    m_LastNetworkReachability = Device::facts.reachability;
    timeleft = updateInterval;
}

void DevicesComponent::Update()
{
    MeasureFrames();
    if (Clock::frameCount() % 60 == 0)
        CheckNetwork();
    CheckIdling();
}

void DevicesComponent::MeasureFrames()
{
    const auto delta = static_cast<float>(Clock::deltaTime());
    if (delta <= 0) // the game's time stands still
        return;
    timeleft -= delta;
    // The frame time is in game time, so the scale is divided out: at double speed a real frame of
    // 0.02 seconds counts as 0.04, and 2 / 0.04 gives the true 50.
    accum += static_cast<float>(Clock::timeScale()) / delta;
    ++frames;
    if (timeleft > 0)
        return;
    // The mean of the rates of single frames, not frames by time: frames of 0.01 and 0.03 seconds
    // give about 67, not 50.
    currentFPS = accum / static_cast<float>(frames);
    accum = 0;
    frames = 0;
    timeleft = updateInterval;
}

void DevicesComponent::CheckNetwork()
{
    // Stores the new state while comparing the old one, so a change is reported once.
    if (std::exchange(m_LastNetworkReachability, Device::facts.reachability) != Device::facts.reachability)
        onNetworkReachability();
}

void DevicesComponent::CheckIdling()
{
    if (Device::isMobile() ? Input::touchCount() > 0 : Input::anyKey())
    {
        m_LastDoActionTime = Clock::gameTime();
        // Reports the player's return only if a power saving level had been reached.
        if (std::exchange(currentState, DevicesState::None) != DevicesState::None)
            onDoAction(DevicesState::None);
        return;
    }
    const double idle = Clock::gameTime() - m_LastDoActionTime;
    auto raise = [&](DevicesState state, std::int32_t seconds)
    {
        // Levels only rise here; input alone takes them back. Without a handler the state stays as
        // it is, so that one set later is still told. With 10 and 20 seconds, an idle time of
        // exactly 10 raises nothing yet, and a handler first set at 25 gets both levels in order.
        if (idle <= seconds || currentState >= state || !onDoAction)
            return;
        currentState = state;
        onDoAction(state);
    };
    raise(DevicesState::PowerSave1, noActionSecond1);
    raise(DevicesState::PowerSave2, noActionSecond2);
}

void DevicesComponent::OnFocus(bool focused)
{
    if (focused)
        leaveFocusTime = static_cast<float>(Clock::realTime() - m_LastLeaveFocusTime);
    else
        m_LastLeaveFocusTime = Clock::realTime();
}

void DevicesComponent::OnDisable()
{
    onDoAction = nullptr;
    onLowMemory = nullptr;
    onNetworkReachability = nullptr;
}
