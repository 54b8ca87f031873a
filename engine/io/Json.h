#pragma once

#include "engine/io/Result.h"

#include <string_view>

#include <nlohmann/json_fwd.hpp>

/// Parses JSON. Fails with the reason on faulty text and on text nested too deep to be walked safely.
/// Include <nlohmann/json.hpp> in the .cpp that looks inside.
Result<nlohmann::json> ParseJson(std::string_view text);
