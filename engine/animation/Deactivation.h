#pragma once

#include "engine/objects/Component.h"

/// For `OnDisable`: makes the call now if the object is inactive, else at the moment it is deactivated, of which a
/// disabled component hears nothing. Stop the routine when the component is enabled again.
Ref<Routine> WhenDeactivated(Component& disabled, std::function<void()> call);
