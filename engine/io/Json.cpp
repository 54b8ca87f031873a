#include "engine/io/Json.h"

#include <nlohmann/json.hpp>

namespace
{

/// Whoever walks JSON does so by recursion, which hostile text could drive through the stack. Looking ahead is
/// far cheaper than the parser's own callbacks.
bool IsTooDeep(std::string_view text)
{
    constexpr int c_deepest = 200;
    int depth = 0;
    bool quoted = false;
    for (std::size_t i = 0; i < text.size() && depth <= c_deepest; i++)
    {
        char c = text[i];
        if (c == '"')
            quoted = !quoted;
        else if (quoted)
            i += c == '\\';
        else if (c == '[' || c == '{')
            depth++;
        else if (c == ']' || c == '}')
            depth--;
    }
    return depth > c_deepest;
}

} // namespace

Result<nlohmann::json> ParseJson(std::string_view text)
{
    if (IsTooDeep(text))
        return Failure{"JSON is nested too deep"};
    try
    {
        return nlohmann::json::parse(text);
    }
    catch (const nlohmann::json::exception& error)
    {
        return Failure{error.what()};
    }
}
