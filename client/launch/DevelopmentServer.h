#pragma once

#include <string>
#include <string_view>
#include <vector>

/// The layout of a development content server: a project folder with one folder for each version.
struct DevelopmentServer
{
    /// From the address of any of its versions.
    explicit DevelopmentServer(const std::string& contentAddress);

    std::string root;    ///< "http://host"
    std::string project; ///< where the versions are

    std::string Join(const std::string& version) const
    {
        return project + "/" + version + "/StandaloneWindows/";
    }

    /// The versions that the project's page links to.
    static std::vector<std::string> VersionsOnPage(std::string_view page);
    /// Those of the server's own list, for servers whose pages link to nothing.
    std::string listAddress() const;
    static std::vector<std::string> VersionsInList(std::string_view json);
};
