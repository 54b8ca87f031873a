#pragma once

#include "engine/objects/Type.h"

#include <functional>

// What all who handle registered values by their record share: scripts, content, copies and animation.

/// A flag, a whole number of any size or an enumeration.
std::int64_t LoadInteger(const Type& type, const void* at);
/// Keeps the low bits.
void StoreInteger(const Type& type, void* at, std::int64_t value);
/// Cuts off the fraction. What lies beyond 64 bits, or is no number, has no sensible whole value and gives 0.
std::int64_t ToInteger(double number);

/// Called with each place that refers to something: of kind Reference, Backward, Pointer or Shared.
using ReferenceVisitor = std::function<void(const Type& type, void* at)>;
/// In a value, and in the lists, maps and records inside it. What it refers to is not entered.
void VisitReferences(const Type& type, void* at, const ReferenceVisitor& visit);
/// In the stored content fields of an object or record.
void VisitReferences(const Class& record, void* self, const ReferenceVisitor& visit);
