#pragma once

#include "engine/objects/Component.h"

/// Gives all meshes below its object one place in the order of drawing.
class RenderOderComponent : public Component
{
    REGISTERED(RenderOderComponent)

public:
    std::int32_t order = 200;

    std::int32_t Order() const { return order; }
    void setOrder(std::int32_t value);
    void SetOrder();

protected:
    void OnCreate() override { SetOrder(); }
};
