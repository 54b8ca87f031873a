#pragma once

#include "engine/objects/Component.h"

/// Removes itself in its second frame; scene content carries it.
class CheckFrame : public Component
{
    REGISTERED(CheckFrame)

protected:
    void Update() override;

private:
    std::int32_t frameCnt = 0;
};
