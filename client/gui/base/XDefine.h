#pragma once

#include "engine/objects/Layers.h"
#include "engine/objects/State.h"
#include "engine/objects/Type.h"

/// Layers that show and hide whole pages.
struct XDefine
{
    REGISTERED_VALUE(XDefine)

    static inline State<std::int32_t> s_UILayer = Layers::c_ui;
    static inline State<std::int32_t> s_HideLayer = 3; ///< "UIHide"
};
