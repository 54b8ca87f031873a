#pragma once

#include "engine/objects/Object.h"

/// Objects that outlive their bundle as long as references to them are left.
///
/// Most end with their last reference. Templates do not: a reference to one of their parts counts too, and
/// one from a part to its own root does not. Nor do objects that refer to each other. These are collected by
/// mark and sweep when another bundle leaves its objects behind.
namespace OrphanedAssets
{
void Add(std::vector<Ref<Object>> objects);
/// Destroys objects without references from outside.
void Sweep();
} // namespace OrphanedAssets
