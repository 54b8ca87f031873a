/*
 * Reads a content folder's plan from its JSON file. The registrations give the names by which
 * JsonReader fills the fields, so keys in the file have to match them. Read hands back failures to
 * open, parse or fill as a Failure.
 */
#include "tools/pack/ContentPlan.h"

#include "engine/assets/JsonReader.h"
#include "engine/io/Files.h"
#include "engine/io/Json.h"
#include "engine/objects/Register.h"

#include <nlohmann/json.hpp>

REGISTER(PlannedBundle)
{
    c.Field<&PlannedBundle::files>("files");
    c.Field<&PlannedBundle::options>("options");
    c.Field<&PlannedBundle::tag>("tag");
    c.Field<&PlannedBundle::priority>("priority");
    c.Field<&PlannedBundle::inPackage>("inPackage");
}

REGISTER(ContentPlan)
{
    c.Field<&ContentPlan::bundles>("bundles");
    c.Field<&ContentPlan::package>("package");
    c.Field<&ContentPlan::program>("program");
    c.Field<&ContentPlan::art>("art");
}

Result<ContentPlan> ContentPlan::Read(const std::string& folder)
{
    std::string path = folder + '/' + std::string(c_fileName);
    Result<std::string> text = Files::ReadText(path);
    if (!text)
        return Failure{text.error()};
    Result<nlohmann::json> json = ParseJson(*text);
    if (!json)
        return Failure{path + ": " + json.error()};
    try
    {
        ContentPlan plan;
        JsonReader reader;
        // Makes a misspelt key an error, where it would otherwise leave a field at its default
        // unnoticed.
        reader.refuseUnknown = true;
        reader.Read(*json, TypeOf<ContentPlan>(), &plan);
        return plan;
    }
    catch (const JsonError& error)
    {
        return Failure{path + ": " + error.what()};
    }
}
