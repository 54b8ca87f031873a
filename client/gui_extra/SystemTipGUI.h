#pragma once

#include "engine/objects/Component.h"

/// Short floating messages above everything else.
class SystemTipGUI : public Component
{
    REGISTERED(SystemTipGUI)

public:
    /// Only development builds show it, unless forced.
    static void ShowTip(const std::string& content, bool fore = false);
};
