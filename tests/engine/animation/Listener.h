#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Component.h"

/// Hands what animation events call to a script.
class Listener : public Component
{
    REGISTERED(Listener)

public:
    Action<std::string> heard;
    void OnStep(const std::string& foot) { heard(foot); }
};
