/*
 * Holds the state of one input source and the calls by which it is read and written.
 * VirtualInputManager forwards its static calls to such an object and reaches into the two maps
 * and the mouse position directly, so an implementation must work with entries that come and go
 * between calls.
 */
#pragma once

#include "client/core/VirtualInputManager.h"

/// Interface of a source for the values of axes and buttons.
class VirtualInput
{
public:
    using Axes = std::unordered_map<std::string, Ref<VirtualInputManager::VirtualAxis>>;
    using Buttons = std::unordered_map<std::string, Ref<VirtualInputManager::VirtualButton>>;

    virtual ~VirtualInput() = default;

    virtual float GetAxis(const std::string& name, bool raw) = 0;
    virtual bool GetButton(const std::string& name) = 0;
    virtual bool GetButtonDown(const std::string& name) = 0;
    virtual bool GetButtonUp(const std::string& name) = 0;
    virtual void SetButtonDown(const std::string& name) = 0;
    virtual void SetButtonUp(const std::string& name) = 0;
    virtual void SetAxisPositive(const std::string& name) = 0;
    virtual void SetAxisNegative(const std::string& name) = 0;
    virtual void SetAxisZero(const std::string& name) = 0;
    virtual void SetAxis(const std::string& name, float value) = 0;
    virtual void SetAxisChange(const std::string& name, bool isChange) = 0;
    virtual Vector3 MousePosition() = 0;

    Vector3 virtualMousePosition{0};
    // Keyed by the entry's own `name`, which is const, so key and entry cannot drift apart.
    Axes m_VirtualAxes;
    Buttons m_VirtualButtons;
};
