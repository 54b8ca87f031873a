#pragma once

#include "engine/io/Result.h"

#include <string_view>

#include <nlohmann/json_fwd.hpp>

/// Reads JSON of any shape. Faulty text and text nested too deep to be walked safely give the reason.
/// Include <nlohmann/json.hpp> in the .cpp that looks inside.
Result<nlohmann::json> ParseJson(std::string_view text);
