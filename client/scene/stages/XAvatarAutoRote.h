#pragma once

#include "engine/objects/Component.h"

namespace XGUI
{

/// Turns its object slowly.
class XAvatarAutoRote : public Component
{
    REGISTERED(XAvatarAutoRote)

public:
    float speed = 20; ///< degrees a second

protected:
    void Update() override;
};

} // namespace XGUI
