#pragma once

#include "engine/objects/Component.h"

/// For widgets that make an object or keep a record for each item: cuts their number down to what a program can hold,
/// with an error in the log. Only a script's mistake is that large.
void LimitItems(int& count, const Component& widget);
