#pragma once

#include "client/core/XAssetsFiles.h"
#include "client/core/XVersionFile.h"
#include "engine/io/Result.h"

/// One bundle of the plan.
struct PlannedBundle
{
    /// Files, and folders with a "/" at the end, in the order in which the bundle lists them. Those of a folder
    /// follow by name.
    std::vector<std::string> files;
    XAssetsFiles::FileOptions options = XAssetsFiles::FileOptions::NONE; ///< a list of their names
    int tag = -1;                                                        ///< download group
    int priority = -1;                                                   ///< higher ones are downloaded first
    bool inPackage = false; ///< lies beside the program and is no downloadable content

    REGISTERED_VALUE(PlannedBundle)
};

/// What a content folder says of itself in its "bundles.json".
struct ContentPlan
{
    std::map<std::string, PlannedBundle> bundles; ///< by their paths
    /// Files that lie beside the program as they are; those of a folder "Video" in one of that name, for stories.
    std::vector<std::string> package;
    XVersionFile::VersionStruct program; ///< what the version record says of program and scripts
    XVersionFile::VersionStruct art;     ///< and of all else

    REGISTERED_VALUE(ContentPlan)

    static constexpr std::string_view c_fileName = "bundles.json";
    static Result<ContentPlan> Read(const std::string& folder);
};
