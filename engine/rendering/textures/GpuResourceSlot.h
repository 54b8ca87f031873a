#pragma once

#include <memory>

/// What a device keeps for a texture or mesh.
class GpuResource
{
public:
    virtual ~GpuResource() = default;
};

/// The place for it. A copy of the owner starts without one.
struct GpuResourceSlot
{
    GpuResourceSlot() = default;
    GpuResourceSlot(const GpuResourceSlot&) {}
    GpuResourceSlot& operator=(const GpuResourceSlot&) { return *this; }

    std::unique_ptr<GpuResource> resource;
};
