#pragma once

#include <memory>

/// What a device keeps for a texture or mesh.
class DeviceResource
{
public:
    virtual ~DeviceResource() = default;
};

/// The place for it. A copy of the owner starts without one.
struct DeviceSlot
{
    DeviceSlot() = default;
    DeviceSlot(const DeviceSlot&) {}
    DeviceSlot& operator=(const DeviceSlot&) { return *this; }

    std::unique_ptr<DeviceResource> resource;
};
