#pragma once

#include "engine/objects/Component.h"

/// Keeps a close button at its size where the interface is scaled to the device.
class XCloseButtonAdapt : public Component
{
    REGISTERED(XCloseButtonAdapt)

protected:
    void Start() override;
};
