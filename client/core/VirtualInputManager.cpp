/*
 * Passes static calls for axes, buttons and the mouse position on to one shared input object.
 * Registering, removing and looking up work directly on that object's maps, while reading and
 * setting go through its virtual methods. A button reaches its axis by name through the same
 * static calls: a press writes a value and locks the axis, a release unlocks it and writes 0.
 * Presses and releases are remembered as frame numbers, so no step is needed to reset them.
 */
#include "client/core/VirtualInputManager.h"

#include "client/core/MobileInput.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"

namespace
{
// The pointer is borrowed from the map's reference; whoever keeps it beyond the entry's removal
// needs a `Ref` of their own.
template <class Map>
auto* Find(const Map& map, const std::string& name)
{
    auto found = map.find(name);
    return found == map.end() ? nullptr : found->second.get();
}

template <class Map, class T>
void Register(Map& map, Ref<T> entry, const char* kind)
{
    // `try_emplace` leaves an existing entry untouched. `entry` is copied rather than moved, since
    // the message still needs its name after a failed insertion.
    if (!map.try_emplace(entry->name, entry).second)
        Log::Error(std::string("There is already a virtual ") + kind + " named " + entry->name +
                   " registered.");
}
} // namespace

State<std::unique_ptr<VirtualInput>> VirtualInputManager::s_activeInput;

VirtualInput& VirtualInputManager::activeInput()
{
    // Every access goes through here, so no caller has to set up the input first.
    if (!s_activeInput)
        s_activeInput = std::make_unique<MobileInput>();
    return *s_activeInput;
}

void VirtualInputManager::RegisterVirtualAxis(Ref<VirtualAxis> axis)
{
    Register(activeInput().m_VirtualAxes, std::move(axis), "axis");
}

void VirtualInputManager::RegisterVirtualButton(Ref<VirtualButton> button)
{
    Register(activeInput().m_VirtualButtons, std::move(button), "button");
}

// The name may be part of what goes away.
void VirtualInputManager::UnRegisterVirtualAxis(const std::string& name)
{
    activeInput().m_VirtualAxes.erase(std::string(name));
}

void VirtualInputManager::UnRegisterVirtualButton(const std::string& name)
{
    activeInput().m_VirtualButtons.erase(std::string(name));
}

VirtualInputManager::VirtualAxis* VirtualInputManager::VirtualAxisReference(const std::string& name)
{
    return Find(activeInput().m_VirtualAxes, name);
}

VirtualInputManager::VirtualButton* VirtualInputManager::VirtualButtonReference(const std::string& name)
{
    return Find(activeInput().m_VirtualButtons, name);
}

float VirtualInputManager::GetAxis(const std::string& name, bool raw)
{
    return activeInput().GetAxis(name, raw);
}

bool VirtualInputManager::GetButton(const std::string& name)
{
    return activeInput().GetButton(name);
}

bool VirtualInputManager::GetButtonDown(const std::string& name)
{
    return activeInput().GetButtonDown(name);
}

bool VirtualInputManager::GetButtonUp(const std::string& name)
{
    return activeInput().GetButtonUp(name);
}

void VirtualInputManager::SetButtonDown(const std::string& name)
{
    activeInput().SetButtonDown(name);
}

void VirtualInputManager::SetButtonUp(const std::string& name)
{
    activeInput().SetButtonUp(name);
}

void VirtualInputManager::SetAxisPositive(const std::string& name)
{
    activeInput().SetAxisPositive(name);
}

void VirtualInputManager::SetAxisNegative(const std::string& name)
{
    activeInput().SetAxisNegative(name);
}

void VirtualInputManager::SetAxisZero(const std::string& name)
{
    activeInput().SetAxisZero(name);
}

void VirtualInputManager::SetAxis(const std::string& name, float value)
{
    activeInput().SetAxis(name, value);
}

void VirtualInputManager::SetAxisChange(const std::string& name, bool isChange)
{
    activeInput().SetAxisChange(name, isChange);
}

Vector3 VirtualInputManager::mousePosition()
{
    return activeInput().MousePosition();
}

void VirtualInputManager::SetVirtualMousePositionX(float x)
{
    activeInput().virtualMousePosition.x = x;
}

void VirtualInputManager::SetVirtualMousePositionY(float y)
{
    activeInput().virtualMousePosition.y = y;
}

void VirtualInputManager::SetVirtualMousePositionZ(float z)
{
    activeInput().virtualMousePosition.z = z;
}

void VirtualInputManager::VirtualAxis::Update(float value)
{
    // While a button has the axis locked, other values are dropped, not saved for later.
    if (isChange)
        m_Value = value;
}

void VirtualInputManager::VirtualButton::Pressed()
{
    // Repeated calls during one press end here, so the frame of the first one stays and
    // GetButtonDown does not fire again.
    if (std::exchange(m_Pressed, true))
        return;
    // The value goes in before the lock, because a locked axis ignores updates.
    SetAxis(axisName, value);
    SetAxisChange(axisName, false);
    m_LastPressedFrame = Clock::frameCount();
}

void VirtualInputManager::VirtualButton::Released()
{
    m_Pressed = false;
    // Unlocking comes first here, or the 0 would be ignored like any other value.
    SetAxisChange(axisName, true);
    SetAxis(axisName, 0);
    m_ReleasedFrame = Clock::frameCount();
}

bool VirtualInputManager::VirtualButton::GetButtonDown() const
{
    // A press in frame 100 is reported throughout frame 101 and no longer in 102. The initial -5
    // matches no frame count from 0 up.
    return m_LastPressedFrame == Clock::frameCount() - 1;
}

bool VirtualInputManager::VirtualButton::GetButtonUp() const
{
    return m_ReleasedFrame == Clock::frameCount() - 1;
}
