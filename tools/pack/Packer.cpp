/*
 * Builds bundles from a content plan: planned files are read or drawn, packed, and written with a
 * file list, a manifest and a version record, and if asked a second set for the package. Pack
 * makes one Packer, whose Run keeps an order that matters: AddFiles fills the writer, WriteBundle
 * packs from it, WriteLists describes the finished bundles, and WritePackage copies what these
 * left. Results gather in m_files and problems in m_faults, so a fault before the final writing
 * leaves the output and package folders untouched. Warnings go to the caller and stop nothing.
 */
#include "tools/pack/Packer.h"

#include "client/scripts/LuaEnvironment.h"
#include "engine/assets/AssetKinds.h"
#include "engine/assets/AssetNames.h"
#include "engine/assets/BundleWriter.h"
#include "engine/assets/ContentFiles.h"
#include "engine/assets/JsonRecord.h"
#include "engine/assets/Resources.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "engine/lua/LuaState.h"
#include "engine/lua/Syntax.h"
#include "engine/ui/RectTransform.h"
#include "tools/pack/ContentPlan.h"
#include "tools/pack/Mistakes.h"
#include "tools/studio/FigureSketch.h"
#include "tools/studio/Sketch.h"

#include <filesystem>

#include <nlohmann/json.hpp>

using nlohmann::ordered_json;

namespace
{
constexpr std::string_view c_contentFolder = "/A_AssetBundles/"; ///< in the package
constexpr const char* c_versionFile = "/version.txt";

/// Of a file that is delivered as it is: at the package's top, or in the folder where stories look for their videos.
std::string PlaceInPackage(const std::string& path)
{
    constexpr std::string_view c_videos = "Video/";
    // In "a/Video/b.mp4" the file starts at 8, and 8 - 6 gives "Video/b.mp4"; "a/b.txt" gives
    // "b.txt".
    const std::size_t file = path.rfind('/') + 1;
    // The slash put in front lets a Video folder at the very top match, while one called "MyVideo"
    // does not.
    const bool isVideo = ('/' + path.substr(0, file)).ends_with('/' + std::string(c_videos));
    return path.substr(isVideo ? file - c_videos.size() : file);
}

/// Whether the program has the class, namespace or static member "Key.Space" below `native`. What a member leads to is
/// known only while the game runs.
bool IsNative(std::string_view members)
{
    // Walks the parts from left to right. If XGUI::XButton is a class, "XGUI.XButton.Click" passes
    // XGUI as the beginning of a class name, takes XGUI::XButton as the kind and looks for Click
    // in it. Once set, kind is never lost: a part either leads to an inner class or ends the walk.
    const Class* kind = nullptr;
    std::string space;
    while (!members.empty())
    {
        const std::string name(members.substr(0, members.find('.')));
        members.remove_prefix(std::min(name.size() + 1, members.size()));
        const Class* inner = kind ? nullptr : Class::Find(space + name);
        for (const Class* at = kind; at && !inner; at = at->base())
        {
            inner = Class::Find(std::string(at->name()) + "::" + name);
            if (std::ranges::any_of(at->constants(), [&](const auto& one) { return one.first == name; }))
                return true;
        }
        if (!inner && kind)
            return kind->FindProperty(name) || kind->FindOperation(name) || kind->FindValue(name);
        kind = inner;
        space += name + "::";
        // A part that is no class may still be a namespace, if some class name starts with it. The
        // "::" at the end of space keeps "XG" from passing for "XGUI". Where no class lies below
        // util, it is accepted with all that follows.
        if (!kind && std::ranges::none_of(Class::All(),
                                          [&](const Class* one) { return one->name().starts_with(space); }))
            return space == "util::";
    }
    return true;
}

/// Whether a transform gives a copy of a vector by that name.
bool IsVector(const std::string& name)
{
    const Property* property = ClassOf<RectTransform>().FindProperty(name);
    return property && property->type && property->type->kind == Kind::Vector;
}

/// Keys that stand twice in one object of a JSON text: only the last one counts.
std::set<std::string> FindRepeatedKeys(const std::string& text)
{
    using Event = ordered_json::parse_event_t;
    std::set<std::string> repeated;
    // One set of keys for each object still open, the innermost last, so equal keys in nested or
    // neighbouring objects do not clash: {"a":1,"b":{"a":2},"a":3} tells "a" because of the outer
    // object alone.
    std::vector<std::set<std::string>> open;
    const auto look = [&](int, Event event, const ordered_json& value)
    {
        if (event == Event::object_start)
            open.emplace_back();
        else if (event == Event::object_end)
            open.pop_back();
        else if (event == Event::key && !open.back().insert(value).second)
            repeated.insert(value);
        return true;
    };
    const ordered_json all = ordered_json::parse(text, look, false);
    return all.is_discarded() ? std::set<std::string>() : repeated; // what is no JSON is told elsewhere
}

// Good for one run, since the writer, the lists and the faults are not reset. It refers to the
// options, which have to outlive it.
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
        m_writer.others.emplace();
        for (const std::string& file : m_plan.package)
        {
            const std::string name = file.substr(file.rfind('/') + 1);
            m_writer.others->insert({name, std::string(WithoutExtension(name))}); // of a sketch
        }
        AddFiles();
        if (!m_faults.empty()) // others would miss what could not be drawn
            return Failure{m_faults};
        if (m_options.warn)
        {
            CheckNames();
            CheckTexts();
        }
        for (const auto& [path, bundle] : m_plan.bundles)
            WriteBundle(path, bundle);
        if (m_faults.empty())
            WriteLists();
        if (m_faults.empty() && !m_options.package.empty())
            WritePackage();
        // The records of the version come last: whoever reads one finds all that it names.
        for (const bool isRecord : {false, true})
            for (const auto& [path, content] : m_files)
                if (m_faults.empty() && path.ends_with(c_versionFile) == isRecord)
                    WriteFile(path, content);
        // A failed write gets here too: WriteFile adds a fault, and the loops above then skip what
        // is left, which keeps version records from naming content that was not written. Files
        // already written stay.
        if (!m_faults.empty())
            return Failure{m_faults};
        return {};
    }

private:
    // Gathers lines instead of stopping at the first. An empty m_faults means success, so a line
    // must have some text.
    void Fault(const std::string& line) { m_faults += (m_faults.empty() ? "" : "\n") + line; }

    void AddFiles()
    {
        // Whatever is not in here at the end is told as a stray file, so files that are used
        // outside of bundles have to be entered as well.
        std::set<std::string> used(m_plan.package.begin(), m_plan.package.end());
        used.emplace(ContentPlan::c_fileName);
        for (const auto& [path, bundle] : m_plan.bundles)
        {
            std::set<std::string> inside; // a file may be named before its folder, to come first
            for (const std::string& entry : bundle.files)
            {
                Result<std::vector<ContentFileName>> files =
                    ContentFiles::Find(m_options.content, entry, path == Resources::c_fileName);
                if (!files)
                {
                    Fault(path + ": " + files.error());
                    continue;
                }
                // The first mention fixes a file's place in the bundle, and a later folder that
                // holds it does not add it again. The set is new for each bundle, so two bundles
                // may share a file.
                for (const ContentFileName& file : *files)
                    if (inside.insert(file.path).second)
                        AddFile(path, file);
            }
            for (const std::string& file : inside)
                used.insert({file, file + ".json"});
        }
        Result<std::vector<std::string>> all = ContentFiles::AllBelow(m_options.content);
        if (!all)
            return Fault(all.error());
        // The second test is reached by files in use and by READMEs. It finds settings such as
        // "x.png.json" that a bundle takes in by themselves while "x.png" is missing.
        for (const std::string& file : *all)
            if (!used.contains(file) && !file.ends_with("README.md"))
                Fault(file + ": it is in no bundle");
            else if (const std::string_view owner = WithoutExtension(file); file.ends_with(".json"))
                if (const AssetKind* kind = AssetKinds::Find(owner);
                    kind && kind->settings && !Files::Exists(m_options.content + '/' + std::string(owner)))
                    Fault(file + ": there is no file " + std::string(owner) + " for these settings");
    }

    /// Warns of names that nobody defines: an error of the script, but only once it comes to that line.
    void CheckNames()
    {
        std::set<std::string> globals, modules;
        // A Lua state is opened just to learn which globals and modules exist before any script
        // has run. Their names are copied out as strings, so they can still be used after Close.
        LuaState::Open();
        LuaState::Run(LuaEnvironment::c_globals, "=globals");
        const auto addTo = [](std::set<std::string>& names)
        { return [&](const std::string& name, const LuaValue&) { names.insert(name); }; };
        LuaState::globals().ForEach<std::string, LuaValue>(addTo(globals));
        for (const char* list : {"package.preload", "package.loaded"})
            LuaState::Get<LuaTable>(list).ForEach<std::string, LuaValue>(addTo(modules));
        LuaState::Close();

        // Uses are judged after all scripts have been read, because a global that one script reads
        // may be set in a later one.
        std::vector<std::pair<std::string, GlobalUse>> uses;
        for (const ContentFileName& file : m_scripts)
        {
            modules.insert(LowerCase(WithoutExtension(file.name)));
            for (GlobalUse& use :
                 FindGlobals(Files::ReadText(m_options.content + '/' + file.path).ValueOr({})))
                if (use.kind == GlobalUse::Set)
                    globals.insert(std::move(use.name));
                else
                    uses.emplace_back(file.path, std::move(use));
        }
        for (const auto& [file, use] : uses)
        {
            const std::string place = file + ':' + std::to_string(use.line) + ": ";
            if (use.kind == GlobalUse::Read && !globals.contains(use.name))
                m_options.warn(place + "nothing defines the global \"" + use.name + '"');
            else if (use.kind == GlobalUse::Native && !IsNative(use.name))
                m_options.warn(place + "nothing defines \"native." + use.name + '"');
            else if (use.kind == GlobalUse::Module && !modules.contains(LowerCase(use.name)))
                m_options.warn(place + "there is no module \"" + use.name + '"');
            else if (use.kind == GlobalUse::Part && IsVector(use.name.substr(0, use.name.find('.'))))
                m_options.warn(place + '"' + use.name + "\" changes a copy only; assign the whole vector");
        }
    }

    void CheckTexts()
    {
        std::map<std::string, std::string> texts;
        Mistakes mistakes;
        // This takes two rounds, since a material may come before its shader in the list: the
        // first collects texts and gives the shaders to Mistakes, the second looks. The first byte
        // decides, so a text that starts with a space or a square bracket is not looked at.
        for (const std::string& file : ContentFiles::AllBelow(m_options.content).ValueOr({}))
            if (std::string text = Files::ReadBytes(m_options.content + '/' + file).ValueOr({});
                text.starts_with('{'))
            {
                if (LowerCase(file).ends_with(".shader"))
                    mistakes.AddShader(file, text);
                texts.emplace(file, std::move(text));
            }
        for (const auto& [file, text] : texts)
        {
            for (const std::string& key : FindRepeatedKeys(text))
                m_options.warn(file + ": \"" + key +
                               "\" stands twice in one object; only the last one counts");
            mistakes.Find(file, text, [&](const std::string& line) { m_options.warn(file + ": " + line); });
        }
    }

    void AddFile(const std::string& bundle, const ContentFileName& file)
    {
        if (file.name.ends_with(".lua"))
            m_scripts.push_back(file);
        if (!file.name.ends_with(Sketch::c_extension))
            return m_writer.AddFile(bundle, file.name, m_options.content + '/' + file.path);
        // Names of figures end with both extensions, so they have to be sorted out before the
        // general case below, which makes just one file of a sketch.
        if (file.name.ends_with(FigureSketch::c_extension))
        {
            Result<std::vector<DrawnFile>> figure = FigureSketch::Draw(m_options.content + '/' + file.path);
            if (!figure)
                return Fault(file.path + ": " + figure.error());
            for (DrawnFile& drawn : *figure)
                m_writer.Add(bundle, std::move(drawn.name), std::move(drawn.bytes));
            return;
        }
        std::string name = file.name;
        // ReadFile cuts the sketch's extension off name, so the writer gets that copy and not
        // file.name. After a failure empty bytes are added, but they go nowhere, as Run returns
        // after AddFiles when there is a fault.
        std::string bytes = ReadFile(file.path, name);
        const std::string settings = m_options.content + '/' + file.path + ".json";
        m_writer.Add(bundle, name, std::move(bytes), Files::ReadText(settings).ValueOr({}));
    }

    /// A file of the content folder, or what its sketch describes. Then the name is changed to that file's.
    std::string ReadFile(const std::string& path, std::string& name)
    {
        Result<std::string> bytes = Files::ReadBytes(m_options.content + '/' + path);
        if (bytes && name.ends_with(Sketch::c_extension))
        {
            // The name is shortened before Draw, which takes that of the finished file, and the
            // caller sees the change.
            name.resize(name.size() - Sketch::c_extension.size());
            bytes = Draw(*bytes, name);
        }
        if (!bytes)
            Fault(path + ": " + bytes.error());
        return std::move(bytes).ValueOr({});
    }

    Result<std::string> Draw(const std::string& sketch, const std::string& name) const
    {
        if (m_options.drawn.empty())
            return Sketch::Draw(sketch, name);
        // Another build of this program may draw in another way.
        static const std::string s_build =
            std::to_string(std::filesystem::last_write_time("/proc/self/exe").time_since_epoch().count());
        // The digest covers the build, the name and the sketch, so a change to any of them misses
        // the old drawing. The line break keeps the last two apart: otherwise "ab" with "c" would
        // give the same digest as "a" with "bc".
        const std::string kept = m_options.drawn + '/' + Md5Hex(s_build + name + '\n' + sketch);
        if (Result<std::string> bytes = Files::ReadBytes(kept))
            return bytes;
        Result<std::string> bytes = Sketch::Draw(sketch, name);
        if (bytes && Files::CreateFoldersFor(kept))
            (void)Files::Write(kept, *bytes); // if it fails, the next time draws again
        return bytes;
    }

    void WriteBundle(const std::string& path, const PlannedBundle& bundle)
    {
        Result<std::string> bytes = m_writer.Write(path);
        if (!bytes)
            return Fault(bytes.error());
        // These bundles enter neither the file list nor the manifest. Without a package folder
        // their bytes are dropped, though packing them has still brought out their faults.
        if (bundle.inPackage)
        {
            if (!m_options.package.empty())
                m_files[m_options.package + '/' + path] = *std::move(bytes);
            return;
        }
        auto entry = New<XAssetsFiles::FileStruct>();
        entry->path = path;
        entry->md5 = Md5Hex(*bytes);
        entry->size = static_cast<std::int32_t>(bytes->size());
        entry->tag = static_cast<std::int8_t>(bundle.tag);
        entry->priority = static_cast<std::int16_t>(bundle.priority);
        entry->options = bundle.options;
        m_list->p_AllFiles.push_back(entry);
        m_files[m_options.output + '/' + path] = *std::move(bytes);
    }

    /// The file list, the manifest of all bundles, and the version record that names both.
    void WriteLists()
    {
        // The list is complete only after all calls of WriteBundle. The two bundles made here do
        // not list themselves; the version record gives their digests instead.
        m_writer.Add("files", "files.txt", ToJson(*m_list));
        m_writer.Add("xassetmanifest", "XAssetManifest.manifest", Manifest().dump());
        Result<std::string> files = m_writer.Write("files"), manifest = m_writer.Write("xassetmanifest");
        if (!files || !manifest)
            return Fault(files.error() + manifest.error());
        auto version = New<XVersionFile>();
        version->p_DevVersion = m_plan.program;
        version->p_ArtVersion = m_plan.art;
        // The digests are of the packed bundles, not of the texts in them, and have to be taken
        // before the moves below.
        version->p_files_md5 = Md5Hex(*files);
        version->p_manifest_md5 = Md5Hex(*manifest);
        m_files[m_options.output + "/files"] = *std::move(files);
        m_files[m_options.output + "/xassetmanifest"] = *std::move(manifest);
        m_files[m_options.output + c_versionFile] = ToJson(*version, true);
    }

    ordered_json Manifest()
    {
        std::vector<std::string> paths;
        std::map<std::string, std::size_t> places;
        for (const auto& [path, bundle] : m_plan.bundles)
            if (!bundle.inPackage)
            {
                // The size before the push is the index that the path gets, 0 for the first. The
                // table has to be complete before dependencies are looked up, as a bundle may
                // refer to a later one.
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
            // This needs the bytes that WriteBundle left under exactly this key. Another key would
            // make an empty entry in m_files, which would then be written as a file.
            infos.push_back(
                {{"m_AssetBundleCrc", BundleWriter::Checksum(m_files[m_options.output + '/' + path])},
                 {"m_AssetBundleDependencies", dependencies}});
            for (const std::string& asset : m_writer.written(path).names)
            {
                if (LowerCase(asset).ends_with(".lua")) // the script loader finds these by itself
                    continue;
                std::string name = asset.substr(asset.rfind('/') + 1);
                // Names are compared without folder and case, so "a/Icon.png" and "b/icon.png"
                // clash, even within one bundle.
                if (auto [home, isNew] = homes.emplace(LowerCase(name), path); !isNew)
                    Fault(path + '/' + asset + ": " + home->second + " has an asset of this name too");
                // The two lists run in step: for each asset name, the same position in the other
                // holds the index of its bundle.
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
        // A bundle is put into open just once, when it is new in closure, so circles come to an
        // end. With a referring to b, and b to both c and a, the result for a is b and c.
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
        for (const Ref<XAssetsFiles::FileStruct>& entry : m_list->p_AllFiles)
        {
            if (!entry->Has(XAssetsFiles::FileOptions::BUILDING))
                continue;
            const std::string& path = entry->path;
            std::string stored = path;
            std::string bytes = m_files[m_options.output + '/' + path];
            // Using the same mask twice gives the old byte again: 0x41 with 5 becomes 0x44, and
            // that with 5 becomes 0x41. The bytes are a copy, because those for the output folder
            // stay unmasked.
            for (char& byte : bytes)
                byte ^= static_cast<char>(m_options.mask);
            if (m_options.convertNames)
            {
                // The last column is the digest of the masked bytes, so this has to come after the
                // masking.
                stored = Md5Hex(path);
                convert += path + '|' + stored + '|' + Md5Hex(bytes) + '\n';
            }
            if (m_options.mask)
                masks += path + '|' + std::to_string(m_options.mask) + '\n';
            m_files[folder + stored] = std::move(bytes);
        }
        // These are copied unmasked and under their own names, whatever the options say.
        // WriteLists must have made them before.
        for (const char* list : {"files", "xassetmanifest", "version.txt"})
            m_files[folder + list] = m_files[m_options.output + '/' + list];
        m_files[folder + "convert.txt"] = convert;
        m_files[folder + "assetmodify.txt"] = masks;
        std::string names;
        for (const std::string& file : m_plan.package)
        {
            std::string name = PlaceInPackage(file);
            // For a sketch this changes name to that of its drawing, so the key and the table
            // below may use it only afterwards.
            std::string bytes = ReadFile(file, name);
            m_files[m_options.package + '/' + name] = std::move(bytes);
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
    Ref<XAssetsFiles> m_list = New<XAssetsFiles>();
    std::vector<ContentFileName> m_scripts;
    std::map<std::string, std::string> m_files; ///< to be written when all is well
    std::string m_faults;
};
} // namespace

Result<void> Pack(const PackOptions& options)
{
    return Packer(options).Run();
}
