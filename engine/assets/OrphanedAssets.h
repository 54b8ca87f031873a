#pragma once

#include "engine/objects/Object.h"

/// Objects that outlive their bundle until nobody refers to them any more.
///
/// Most end by themselves with their last reference. Templates do not: a reference to one of their parts counts
/// too, and one from a part to its own root does not. Nor do objects that refer to each other. These are looked
/// through when another bundle leaves its objects behind.
namespace OrphanedAssets
{
void Add(std::vector<Ref<Object>> objects);
/// Ends what is held by nobody outside.
void Sweep();
} // namespace OrphanedAssets
