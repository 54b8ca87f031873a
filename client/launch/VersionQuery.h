#pragma once

#include <functional>
#include <string>

#include <nlohmann/json_fwd.hpp>

class XConfig;

/// The launchers' question to the web back end: which content servers to use, and how this build is set up.
namespace VersionQuery
{

/// What the back end wants to know of any build.
nlohmann::json Describe(const XConfig& config, const std::string& channelId);

/// Later one of the two hears. `take` gets the version table, which `GameSdkData` has by then; it answers whether the
/// table is of use, and `fail` follows if not.
void Send(const nlohmann::json& query, std::function<bool(const nlohmann::json& data)> take,
          std::function<void()> fail);

} // namespace VersionQuery
