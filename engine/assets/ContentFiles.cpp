/*
 * Turns an entry of a content folder, a file or a folder ending in "/", into the files to pack and
 * their names in the bundle. Find collects the paths, through AllBelow for a folder, then drops
 * settings files and derives the names from the extensions.
 */
#include "engine/assets/ContentFiles.h"

#include "engine/assets/AssetNames.h"
#include "engine/io/Files.h"

Result<std::vector<std::string>> ContentFiles::AllBelow(const std::string& folder)
{
    Result<std::vector<Files::Entry>> entries = Files::List(folder);
    if (!entries)
        return Failure{entries.error()};
    std::vector<std::string> files;
    for (const Files::Entry& entry : *entries)
    {
        // Leaves out hidden files, and hidden folders with what is below them.
        if (entry.name.starts_with('.'))
            continue;
        if (!entry.isFolder)
        {
            files.push_back(entry.name);
            continue;
        }
        Result<std::vector<std::string>> below = ContentFiles::AllBelow(folder + '/' + entry.name);
        if (!below)
            return below;
        // The inner paths are relative to the subfolder, so its name goes in front.
        for (const std::string& file : *below)
            files.push_back(entry.name + '/' + file);
    }
    return files;
}

Result<std::vector<ContentFileName>> ContentFiles::Find(const std::string& content, const std::string& entry,
                                                        bool keepFolders)
{
    std::string start;
    std::vector<std::string> files;
    if (entry.ends_with('/'))
    {
        start = entry;
        Result<std::vector<std::string>> below = ContentFiles::AllBelow(content + '/' + entry);
        if (!below)
            return Failure{below.error()};
        files = *below;
    }
    else if (Files::Exists(content + '/' + entry))
        files = {entry};
    else
        return Failure{"there is no file " + entry};

    std::vector<ContentFileName> found;
    for (const std::string& file : files)
    {
        // "a.png.json" is left out if "a.png" exists; a JSON file with no such neighbour is
        // content of its own.
        bool isSettings =
            file.ends_with(".json") && Files::Exists(content + '/' + start + file.substr(0, file.size() - 5));
        if (isSettings)
            continue; // goes with the file beside it
        // For the entry "art/" and the file "fx/a.png" the name is "a.png", or "fx/a.png" with
        // `keepFolders`.
        std::string name = file.substr(file.rfind('/') + 1);
        if (LowerCase(file).ends_with(".lua"))
        {
            name = file;
            // "ui/menu.lua" becomes "ui.menu.lua".
            std::replace(name.begin(), name.end(), '/', '.');
        }
        else if (LowerCase(file).ends_with(".scene"))
            name = start + file;
        else if (keepFolders)
            name = file;
        found.push_back({start + file, name});
    }
    return found;
}
