#include "tools/pack/ContentPlan.h"

#include "engine/assets/AssetNames.h"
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
        reader.refuseUnknown = true;
        reader.Read(*json, TypeOf<ContentPlan>(), &plan);
        return plan;
    }
    catch (const JsonError& error)
    {
        return Failure{path + ": " + error.what()};
    }
}

Result<std::vector<std::string>> AllFilesBelow(const std::string& folder)
{
    Result<std::vector<Files::Entry>> entries = Files::List(folder);
    if (!entries)
        return Failure{entries.error()};
    std::vector<std::string> files;
    for (const Files::Entry& entry : *entries)
    {
        if (entry.name.starts_with('.'))
            continue;
        if (!entry.isFolder)
        {
            files.push_back(entry.name);
            continue;
        }
        Result<std::vector<std::string>> below = AllFilesBelow(folder + '/' + entry.name);
        if (!below)
            return below;
        for (const std::string& file : *below)
            files.push_back(entry.name + '/' + file);
    }
    return files;
}

Result<std::vector<PlannedFile>> FilesOf(const std::string& folder, const std::string& entry, bool isBuiltin)
{
    std::string start;
    std::vector<std::string> files;
    if (entry.ends_with('/'))
    {
        start = entry;
        Result<std::vector<std::string>> below = AllFilesBelow(folder + '/' + entry);
        if (!below)
            return Failure{below.error()};
        files = *below;
    }
    else if (Files::Exists(folder + '/' + entry))
        files = {entry};
    else
        return Failure{"there is no file " + entry};

    std::vector<PlannedFile> planned;
    for (const std::string& file : files)
    {
        bool isSettings =
            file.ends_with(".json") && Files::Exists(folder + '/' + start + file.substr(0, file.size() - 5));
        if (isSettings)
            continue; // goes with the file beside it
        std::string name = file.substr(file.rfind('/') + 1);
        if (LowerCase(file).ends_with(".lua"))
        {
            name = file;
            std::replace(name.begin(), name.end(), '/', '.');
        }
        else if (LowerCase(file).ends_with(".scene"))
            name = start + file;
        else if (isBuiltin)
            name = file;
        planned.push_back({start + file, name});
    }
    return planned;
}
