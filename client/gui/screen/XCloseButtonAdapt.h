#pragma once

#include "engine/objects/Component.h"

/// Keeps the size of a close button where the user interface is scaled to the device.
class XCloseButtonAdapt : public Component
{
    REGISTERED(XCloseButtonAdapt)

protected:
    void Start() override;
};
