#pragma once

#include "engine/objects/Component.h"

/// Moves or turns the player through its script object, once.
class XSCallEntityFunc : public Component
{
    REGISTERED(XSCallEntityFunc)

public:
    enum class EntiyFun : std::int32_t
    {
        SetPositionToServer = 0, ///< takes x, y and z
        SetRotationV = 1         ///< takes degrees
    };

    EntiyFun func = EntiyFun::SetPositionToServer;
    std::vector<std::string> args; ///< numbers

protected:
    void Start() override;
};

ENUMERATION(XSCallEntityFunc::EntiyFun)
