/*
 * Implements VirtualInput for controls drawn on the screen. Widgets write through the Set methods,
 * and game code reads the result by the same name through the Get methods.
 */
#pragma once

#include "client/core/VirtualInput.h"

/// Input from the widgets on the screen only, without keyboard or mouse.
class MobileInput final : public VirtualInput
{
public:
    float GetAxis(const std::string& name, bool raw) override;
    bool GetButton(const std::string& name) override;
    bool GetButtonDown(const std::string& name) override;
    bool GetButtonUp(const std::string& name) override;
    void SetButtonDown(const std::string& name) override;
    void SetButtonUp(const std::string& name) override;
    // These three go through Axis and so create a missing axis, whereas SetAxis and SetAxisChange
    // ignore an unknown name.
    void SetAxisPositive(const std::string& name) override { Axis(name).Update(1); }
    void SetAxisNegative(const std::string& name) override { Axis(name).Update(-1); }
    void SetAxisZero(const std::string& name) override { Axis(name).Update(0); }
    void SetAxis(const std::string& name, float value) override;
    void SetAxisChange(const std::string& name, bool isChange) override;
    // Returns the stored position, so it changes only when virtualMousePosition is written.
    Vector3 MousePosition() override { return virtualMousePosition; }

private:
    /// Registers the axis if necessary.
    VirtualInputManager::VirtualAxis& Axis(const std::string& name);
};
