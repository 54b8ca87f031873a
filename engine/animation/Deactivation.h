#pragma once

#include "engine/objects/Component.h"

/// For `OnDisable`: calls the function now if the object is inactive, else when it is deactivated, of which a
/// disabled component is not notified. Stop the coroutine when the component is enabled again.
Ref<Routine> WhenDeactivated(Component& disabled, std::function<void()> call);
