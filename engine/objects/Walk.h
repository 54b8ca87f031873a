#pragma once

#include "engine/objects/Type.h"

#include <functional>

// Access to registered values by their type records, for scripts, content, copies and animation.

/// Reads a flag, an enumeration or an integer of any size.
std::int64_t LoadInteger(const Type& type, const void* at);
/// Whether a variable of the type has the bits for it, with or without a sign: colours and hashes come either way.
bool FitsInteger(const Type& type, std::int64_t value);
/// Writes the low bits.
void StoreInteger(const Type& type, void* at, std::int64_t value);
/// Truncates the fraction. Returns 0 for values beyond 64 bits and NaN.
std::int64_t ToInteger(double number);

/// Called with the address of each reference: of kind Reference, Backward, Pointer or Shared.
using ReferenceVisitor = std::function<void(const Type& type, void* at)>;
/// Visits the references in a value and in the lists, maps and records inside it. Does not follow them.
void VisitReferences(const Type& type, void* at, const ReferenceVisitor& visit);
/// Visits the references in the stored content fields of an object or record.
void VisitReferences(const Class& record, void* self, const ReferenceVisitor& visit);
