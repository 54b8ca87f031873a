#pragma once

#include <memory>

/// Data that a render device keeps for a texture, mesh or shader.
class GpuResource
{
public:
    virtual ~GpuResource() = default;
};

/// Owner of that data. A copy of the texture, mesh or shader starts without any.
struct GpuResourceSlot
{
    GpuResourceSlot() = default;
    GpuResourceSlot(const GpuResourceSlot&) {}
    GpuResourceSlot& operator=(const GpuResourceSlot&) { return *this; }

    std::unique_ptr<GpuResource> resource;
};
