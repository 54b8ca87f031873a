#pragma once

#include "engine/objects/Action.h"

/// Has one of the app's own plugins do something with the current activity. False where there is no activity, and
/// after a failure, which is logged and told to the callback.
bool CallPlugin(const char* className, std::string_view operation, const Action<>& onFailure);
