#pragma once

#include "engine/io/Result.h"

#include <cstdint>
#include <string>
#include <string_view>

/// Small values that persist between runs: an integer, float or string for each key. Main thread only.
/// A missing key, or one that holds another kind, reads as the default given.
namespace Preferences
{

/// Discards all values in memory and reads the file; a missing file is an empty store.
Result<void> Open(std::string file);

std::int32_t GetInt(std::string_view key, std::int32_t otherwise = 0);
float GetFloat(std::string_view key, float otherwise = 0);
std::string GetString(std::string_view key, std::string_view otherwise = {});

void SetInt(std::string_view key, std::int32_t value);
void SetFloat(std::string_view key, float value);
void SetString(std::string_view key, std::string_view value);

/// For what scripts keep, which is bounded: all values are read and written as one text, at each start too.
bool HasRoom(std::string_view key, std::size_t valueSize);

bool HasKey(std::string_view key);
void DeleteKey(std::string_view key);
void DeleteAll();

Result<void> Save(); ///< writes the file if anything changed

} // namespace Preferences
