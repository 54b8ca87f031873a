#pragma once

#include "engine/objects/Transform.h"

/// Converts a point from the local space of one transform to that of another, through what is above both. By way of
/// the world it would be lost while a scale of 0 hides the window that they are in.
Vector3 ConvertPoint(Vector3 point, const Transform& from, const Transform& to);
