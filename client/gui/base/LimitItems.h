#pragma once

#include "engine/objects/Component.h"

/// For widgets that create an object or a record for each item: limits the number to what the program can handle, with
/// an error in the log. Negative numbers become 0.
void LimitItems(int& count, const Component& widget);
