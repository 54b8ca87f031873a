#include "engine/io/Json.h"

#include <nlohmann/json.hpp>

Result<nlohmann::json> ParseJson(std::string_view text)
{
    constexpr int c_deepest = 200;
    bool tooDeep = false;
    auto keep = [&](int depth, nlohmann::json::parse_event_t, nlohmann::json&)
    {
        tooDeep |= depth > c_deepest;
        return !tooDeep;
    };
    try
    {
        nlohmann::json json = nlohmann::json::parse(text, keep);
        if (tooDeep)
            return Failure{"JSON is nested too deep"};
        return json;
    }
    catch (const nlohmann::json::exception& error)
    {
        return Failure{error.what()};
    }
}
