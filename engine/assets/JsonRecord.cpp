/*
 * Turns JSON text into registered values and back, handing parsed text to JsonReader and values to
 * JsonWriter. Reads report a parse error or a thrown std::exception as a Failure. FromJson for an
 * existing object reads the text twice, the first time only to check it.
 */
#include "engine/assets/JsonRecord.h"

#include "engine/assets/JsonReader.h"
#include "engine/assets/JsonWriter.h"
#include "engine/assets/TemporaryValue.h"
#include "engine/io/Json.h"
#include "engine/objects/Object.h"

#include <nlohmann/json.hpp>

namespace
{
template <class F>
Result<void> ReadText(std::string_view text, F&& read)
{
    const Result<nlohmann::json> json = ParseJson(text);
    if (!json)
        return Failure{json.error()};
    try
    {
        read(*json);
        return {};
    }
    catch (const std::exception& error)
    {
        return Failure{error.what()};
    }
}

std::string ToText(const nlohmann::ordered_json& json, bool indented)
{
    // An indent of -1 puts everything on one line. Bytes that are not valid UTF-8 become the
    // replacement character, where the default handler would throw.
    return json.dump(indented ? 4 : -1, ' ', false, nlohmann::ordered_json::error_handler_t::replace);
}
} // namespace

Result<void> detail::ReadJson(std::string_view text, const Type& type, void* to)
{
    return ReadText(text, [&](const nlohmann::json& json) { JsonReader().Read(json, type, to); });
}

std::string detail::WriteJson(const Type& type, const void* from, bool indented)
{
    return ToText(JsonWriter().Write(type, from), indented);
}

Result<void> detail::ReadJson(std::string_view text, Counted& to)
{
    return ReadText(text,
                    [&](const nlohmann::json& json)
                    {
                        JsonReader().ReadFields(json, to);
                        // Reached only once the fields are read, since a misfit throws before it.
                        if (auto* asset = dynamic_cast<Asset*>(&to))
                            asset->OnAfterRead();
                    });
}

Result<void> FromJson(std::string_view text, Counted& to)
{
    Result<void> fits = ReadText(text,
                                 [&](const nlohmann::json& json)
                                 {
                                     JsonReader reader;
                                     // The trial run sets nothing and skips OnAfterRead, so a
                                     // misfit in the last field still leaves the first ones as
                                     // they were.
                                     reader.checkOnly = true;
                                     reader.ReadFields(json, to);
                                 });
    return fits ? detail::ReadJson(text, to) : fits;
}

std::string ToJson(const Counted& object, bool indented)
{
    return ToText(JsonWriter().WriteFields(object), indented);
}
