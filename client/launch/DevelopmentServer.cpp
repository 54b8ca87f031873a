/*
 * Works out the addresses of a development content server from that of one version, and reads
 * version names from two kinds of reply. The constructor sets both addresses: listAddress builds
 * on the root, Join on the project. The two parsers need no object and return names without
 * slashes, as Join expects them; a reply without usable names gives an empty list.
 */
#include "client/launch/DevelopmentServer.h"

#include "client/core/ScriptJson.h"
#include "client/core/XWebUtility.h"
#include "engine/io/Json.h"

#include <nlohmann/json.hpp>

namespace
{
constexpr std::string_view c_versionStart = "assetbundles_";

std::string WithoutSlashes(std::string text)
{
    std::erase(text, '/');
    return text;
}

/// Where the host's name begins.
std::size_t HostStart(const std::string& address)
{
    const std::size_t scheme = address.find("://");
    return scheme == address.npos ? 0 : scheme + 3;
}

/// A slash at the end counts as a level of its own, several in a row as one.
void CutLevel(std::string& address)
{
    const std::size_t slash = address.rfind('/');
    if (slash == address.npos || slash < HostStart(address))
        return;
    address.resize(slash);
    while (address.ends_with('/'))
        address.pop_back();
}
} // namespace

DevelopmentServer::DevelopmentServer(const std::string& contentAddress)
    : root(contentAddress.substr(0, contentAddress.find('/', HostStart(contentAddress))))
    , project(contentAddress)
{
    constexpr std::string_view c_system = "android";
    for (char& c : project)
        c = c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c == '\\' ? '/' : c;
    for (std::size_t at; (at = project.find(c_system)) != project.npos;)
        project.erase(at, c_system.size());
    CutLevel(project);
    CutLevel(project);
}

std::vector<std::string> DevelopmentServer::VersionsOnPage(std::string_view page)
{
    constexpr std::string_view c_link = "href=\"";
    std::vector<std::string> versions;
    for (std::size_t at = page.find(c_link); at != page.npos; at = page.find(c_link, at))
    {
        at += c_link.size();
        // Without a closing quote the count becomes huge and substr takes the rest of the page.
        const std::string_view target = page.substr(at, page.find('"', at) - at);
        // The link must be relative and lead to a folder: "assetbundles_12/" gives
        // "assetbundles_12".
        if (target.starts_with(c_versionStart) && target.ends_with('/'))
            versions.push_back(WithoutSlashes(std::string(target)));
    }
    return versions;
}

std::string DevelopmentServer::listAddress() const
{
    return root + "/~/api/get_file_list?uri=" + XWebUtility::EscapeURL("/vq2");
}

std::vector<std::string> DevelopmentServer::VersionsInList(std::string_view json)
{
    std::vector<std::string> versions;
    const Result<nlohmann::json> reply = ParseJson(json);
    if (!reply || !reply->is_object() || !reply->contains("list") || !(*reply)["list"].is_array())
        return versions;
    // Entries that are no objects or have no "n" are skipped. Names are not tested for their
    // beginning, as those of a page are.
    for (const nlohmann::json& entry : (*reply)["list"])
        if (const auto name = entry.is_object() ? entry.find("n") : entry.end(); name != entry.end())
            versions.push_back(WithoutSlashes(TextOf(*name)));
    return versions;
}
