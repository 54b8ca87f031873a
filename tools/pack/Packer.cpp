#include "tools/pack/Packer.h"

#include "engine/assets/AssetNames.h"
#include "engine/assets/BundleWriter.h"
#include "engine/assets/Resources.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "tools/pack/ContentPlan.h"

#include <nlohmann/json.hpp>

using nlohmann::ordered_json;

namespace
{
constexpr std::string_view c_contentFolder = "/A_AssetBundles/"; ///< in the package

/// As the update check knows them.
const std::map<std::string, int> c_fileOptions = {
    {"BUILDING", 1}, {"DLL", 2}, {"LUA", 4}, {"INSTALL", 8}, {"LAUNCHDOWNLOAD", 16}, {"BUILDINGIGNORE", 32}};

class Packer
{
public:
    explicit Packer(const PackOptions& options) : m_options(options) {}

    Result<void> Run()
    {
        Result<ContentPlan> plan = ContentPlan::Read(m_options.content);
        if (!plan)
            return Failure{plan.error()};
        m_plan = *std::move(plan);
        AddFiles();
        for (const auto& [path, bundle] : m_plan.bundles)
            WriteBundle(path, bundle);
        if (m_faults.empty())
            WriteLists();
        if (m_faults.empty() && !m_options.package.empty())
            WritePackage();
        for (const auto& [path, content] : m_files)
            if (m_faults.empty())
                WriteFile(path, content);
        if (!m_faults.empty())
            return Failure{m_faults};
        return {};
    }

private:
    void Fault(const std::string& line) { m_faults += (m_faults.empty() ? "" : "\n") + line; }

    void AddFiles()
    {
        std::set<std::string> used(m_plan.package.begin(), m_plan.package.end());
        used.emplace(ContentPlan::c_fileName);
        for (const auto& [path, bundle] : m_plan.bundles)
        {
            std::set<std::string> inside; // a file may be named before its folder, to come first
            for (const std::string& entry : bundle.files)
            {
                Result<std::vector<PlannedFile>> files =
                    FilesOf(m_options.content, entry, path == Resources::c_fileName);
                if (!files)
                {
                    Fault(path + ": " + files.error());
                    continue;
                }
                for (const PlannedFile& file : *files)
                    if (inside.insert(file.path).second)
                        m_writer.AddFile(path, file.name, m_options.content + '/' + file.path);
            }
            for (const std::string& file : inside)
                used.insert({file, file + ".json"});
        }
        Result<std::vector<std::string>> all = AllFilesBelow(m_options.content);
        if (!all)
            return Fault(all.error());
        for (const std::string& file : *all)
            if (!used.contains(file))
                Fault(file + ": it is in no bundle");
    }

    void WriteBundle(const std::string& path, const PlannedBundle& bundle)
    {
        Result<std::string> bytes = m_writer.Write(path);
        if (!bytes)
            return Fault(bytes.error());
        if (bundle.inPackage)
        {
            if (!m_options.package.empty())
                m_files[m_options.package + '/' + path] = *std::move(bytes);
            return;
        }
        int options = 0;
        for (const std::string& name : bundle.options)
            if (auto option = c_fileOptions.find(name); option != c_fileOptions.end())
                options |= option->second;
            else
                Fault(path + ": there is no option " + name);
        m_list.push_back({{"path", path},
                          {"md5", Md5Hex(*bytes)},
                          {"size", bytes->size()},
                          {"tag", bundle.tag},
                          {"priority", bundle.priority},
                          {"options", options}});
        m_files[m_options.output + '/' + path] = *std::move(bytes);
    }

    /// The file list, the manifest of all bundles, and the version record that names both.
    void WriteLists()
    {
        ordered_json list{{"p_FileCount", m_list.size()}, {"p_AllFiles", m_list}};
        m_writer.Add("files", "files.txt", list.dump());
        m_writer.AddRecord("xassetmanifest", "XAssetManifest.asset", "XAssetManifest", Manifest().dump());
        Result<std::string> files = m_writer.Write("files"), manifest = m_writer.Write("xassetmanifest");
        if (!files || !manifest)
            return Fault(files.error() + manifest.error());
        auto version = [](const PlannedVersion& from) {
            return ordered_json{{"svnVer", from.revision}, {"buildDate", from.date}};
        };
        ordered_json record{{"p_DevVersion", version(m_plan.program)}, {"p_ArtVersion", version(m_plan.art)},
                            {"p_files_md5", Md5Hex(*files)},           {"p_manifest_md5", Md5Hex(*manifest)},
                            {"codes", ordered_json::array()},          {"p_code_md5", ""}};
        m_files[m_options.output + "/files"] = *std::move(files);
        m_files[m_options.output + "/xassetmanifest"] = *std::move(manifest);
        m_files[m_options.output + "/version.txt"] = record.dump(4);
    }

    ordered_json Manifest()
    {
        std::vector<std::string> paths;
        std::map<std::string, std::size_t> places;
        for (const auto& [path, bundle] : m_plan.bundles)
            if (!bundle.inPackage)
            {
                places[path] = paths.size();
                paths.push_back(path);
            }
        ordered_json infos = ordered_json::array(), names = ordered_json::array(),
                     indices = ordered_json::array();
        std::map<std::string, std::string> homes;
        for (const std::string& path : paths)
        {
            ordered_json dependencies = ordered_json::array();
            for (const std::string& one : Closure(path))
                if (places.contains(one))
                    dependencies.push_back(places[one]);
                else
                    Fault(path + ": it refers to " + one + ", which lies in the package only");
            infos.push_back(
                {{"m_AssetBundleCrc", BundleWriter::Checksum(m_files[m_options.output + '/' + path])},
                 {"m_AssetBundleDependencies", dependencies}});
            for (const std::string& asset : m_writer.written(path).names)
            {
                if (LowerCase(asset).ends_with(".lua")) // the script loader finds these by itself
                    continue;
                std::string name = asset.substr(asset.rfind('/') + 1);
                if (auto [home, isNew] = homes.emplace(LowerCase(name), path); !isNew)
                    Fault(path + '/' + asset + ": " + home->second + " has an asset of this name too");
                names.push_back(name);
                indices.push_back(places[path]);
            }
        }
        return {{"m_AssetBundleNames", paths},
                {"m_AssetBundleInfos", infos},
                {"m_AssetRomKeySer", names},
                {"m_AssetRomIndexSer", indices}};
    }

    /// All bundles that this one needs, however indirectly.
    std::set<std::string> Closure(const std::string& path)
    {
        std::set<std::string> closure;
        std::vector<std::string> open = {path};
        while (!open.empty())
        {
            std::string one = open.back();
            open.pop_back();
            for (const std::string& next : m_writer.written(one).referred)
                if (next != path && closure.insert(next).second)
                    open.push_back(next);
        }
        return closure;
    }

    /// Copies what the package carries, with the tables that say where it lies and how to read it.
    void WritePackage()
    {
        std::string folder = m_options.package + std::string(c_contentFolder);
        std::string convert, masks;
        for (const ordered_json& entry : m_list)
        {
            if (!(entry["options"].get<int>() & c_fileOptions.at("BUILDING")))
                continue;
            std::string path = entry["path"], stored = path;
            std::string bytes = m_files[m_options.output + '/' + path];
            for (char& byte : bytes)
                byte ^= static_cast<char>(m_options.mask);
            if (m_options.convertNames)
            {
                stored = Md5Hex(path);
                convert += path + '|' + stored + '|' + Md5Hex(bytes) + '\n';
            }
            if (m_options.mask)
                masks += path + '|' + std::to_string(m_options.mask) + '\n';
            m_files[folder + stored] = std::move(bytes);
        }
        for (const char* list : {"files", "xassetmanifest", "version.txt"})
            m_files[folder + list] = m_files[m_options.output + '/' + list];
        m_files[folder + "convert.txt"] = convert;
        m_files[folder + "assetmodify.txt"] = masks;
        std::string names;
        for (const std::string& file : m_plan.package)
        {
            std::string name = file.substr(file.rfind('/') + 1);
            Result<std::string> bytes = Files::ReadBytes(m_options.content + '/' + file);
            if (!bytes)
                Fault(bytes.error());
            else
                m_files[m_options.package + '/' + name] = *std::move(bytes);
            names += name + ',' + name + '\n';
        }
        m_files[m_options.package + "/streamingAssetsMap.txt"] = names;
    }

    void WriteFile(const std::string& path, const std::string& content)
    {
        Result<void> done = Files::CreateFoldersFor(path);
        if (done)
            done = Files::Write(path, content);
        if (!done)
            Fault(done.error());
    }

    const PackOptions& m_options;
    ContentPlan m_plan;
    BundleWriter m_writer;
    std::vector<ordered_json> m_list;
    std::map<std::string, std::string> m_files; ///< to be written when all is well
    std::string m_faults;
};
} // namespace

Result<void> Pack(const PackOptions& options)
{
    return Packer(options).Run();
}
