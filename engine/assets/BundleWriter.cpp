/*
 * Collects content and live objects, then packs them bundle by bundle. Adding a file puts it in
 * the list of its bundle and in a name index shared by the bundles, where references are looked
 * up. Write sends the files of one bundle through Pack, which checks their references with a
 * Checker, then compresses the results and builds the index. Where packing one file needs the
 * object of another, Make packs that file first and reads it back with a Maker. Faults travel as
 * exceptions up to Write, which turns them into lines of text.
 */
#include "engine/assets/BundleWriter.h"

#include "engine/assets/AssetNames.h"
#include "engine/assets/AssetReferences.h"
#include "engine/assets/BundleFormat.h"
#include "engine/assets/JsonReader.h"
#include "engine/assets/RecordFile.h"
#include "engine/assets/Resources.h"
#include "engine/assets/TemporaryValue.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "engine/io/Json.h"
#include "engine/objects/SceneObject.h"

#include <sstream>

#include <nlohmann/json.hpp>

namespace
{
// Throws instead of returning a failure, so that faults in JSON reach the same handler in Write as
// the others.
nlohmann::json Parse(std::string_view text)
{
    Result<nlohmann::json> json = ParseJson(text);
    if (!json)
        throw JsonError(json.error());
    return *std::move(json);
}

/// Of a template's root, by its text.
bool HasComponent(const nlohmann::json& root, const Class& wanted)
{
    if (!root.is_object())
        return false;
    // The transform is not among the listed components, so its type follows from whether the root
    // has a "rect".
    std::vector<std::string> types = {root.contains("rect") ? "RectTransform" : "Transform"};
    if (auto components = root.find("components"); components != root.end() && components->is_array())
        for (const nlohmann::json& component : *components)
            if (component.is_object())
                types.push_back(component.value("type", ""));
    return std::any_of(types.begin(), types.end(),
                       [&](const std::string& type)
                       {
                           const Class* kind = Class::Find(type);
                           return kind && kind->Is(wanted);
                       });
}
} // namespace

// One added asset in one of three forms: content in memory, a path to read it from, or a live
// object. The form decides what Read, Gives and Pack do.
struct BundleWriter::File
{
    std::string bundle;
    std::string name;
    std::string content;
    std::string settings;
    std::string path = {}; ///< where both come from, if not from memory
    Ref<Object> object = {};
    // True only for content that came from `path`, so Forget leaves alone what was given in
    // memory.
    bool isRead = false;
    // Set while the kind's own packing runs, so that Make can tell a request that leads back to
    // this file.
    bool isPacking = false;
    bool isPartOfScene = false; ///< baked from a scene of its bundle: it travels with it, and is not listed
    std::optional<AssetObjects> made = {}; ///< by `Make`

    void Read()
    {
        if (path.empty() || std::exchange(isRead, true))
            return;
        Result<std::string> bytes = Files::ReadBytes(path);
        if (!bytes)
            throw std::runtime_error(bytes.error());
        content = *std::move(bytes);
        if (Files::Exists(path + ".json"))
            settings = *Files::ReadText(path + ".json");
    }
    /// There may be more content than memory.
    void Forget()
    {
        if (std::exchange(isRead, false))
            content.clear();
    }

    /// Names of the classes of which it gives an object.
    std::vector<std::string> Gives()
    {
        // The name must have a known kind; Find and Pack check that before they lead here.
        const AssetKind& kind = *AssetKinds::Find(name);
        std::vector<std::string> names;
        for (auto record : kind.gives)
            names.emplace_back(record().name());
        if (!names.empty())
            return names;
        if (object)
            return {std::string(object->classRecord().name())};
        Read();
        return {RecordFile::TypeName(content)};
    }

    // A match is the wanted class or one derived from it. A template also matches a component
    // class if its root carries such a component, since a field for a component may refer to the
    // template.
    bool Gives(const Class& wanted)
    {
        bool isTemplate = false;
        for (const std::string& one : Gives())
        {
            const Class* kind = Class::Find(one);
            if (kind && kind->Is(wanted))
                return true;
            isTemplate |= kind == &ClassOf<SceneObject>();
        }
        if (!isTemplate || !wanted.Is(ClassOf<Component>()))
            return false;
        if (object)
            return static_cast<SceneObject&>(*object).GetComponent(wanted);
        Read();
        return HasComponent(Parse(content), wanted);
    }
};

/// Finds nothing itself, but makes sure that whoever reads the bundle will, and notes where.
class BundleWriter::Checker : public References
{
public:
    Checker(BundleWriter& writer, std::string bundle) : m_writer(writer), m_bundle(std::move(bundle)) {}

    std::map<std::string, std::string> used; ///< names in lower case, with the paths of other bundles
    // Set when packing opened a scene of the same bundle; Pack hands it on as `isPartOfScene`.
    bool hasOpenedOwnScene = false;

    // Throws if nothing of the wanted class has the name. A "builtin" is looked for among the
    // resources, an "asset" among added files and open bundles, and only the latter is noted in
    // `used`.
    Counted* Find(const nlohmann::json& reference, const Class& wanted) override
    {
        auto builtin = reference.find("builtin");
        auto asset = builtin != reference.end() ? builtin : reference.find("asset");
        if (asset == reference.end() || !asset->is_string())
            throw JsonError("a reference names an asset, got " + reference.dump());
        std::string name = LowerCase(asset->get_ref<const std::string&>());
        if (builtin != reference.end() ? !HasBuiltin(name, wanted) : !HasAsset(name, wanted))
            throw JsonError("there is no " + std::string(wanted.name()) + ' ' + asset->dump());
        // With null the reader also skips its own check of the class, which HasAsset or HasBuiltin
        // has made already.
        return nullptr;
    }

    // A live object that was added is recognized by identity and described by its name; the rest
    // is left to AssetReferences.
    nlohmann::ordered_json Describe(const Counted& object, const Class& field) override
    {
        for (const auto& [path, files] : m_writer.m_bundles)
            for (const auto& file : files)
                if (file->object == &object)
                    return {{"asset", file->name}};
        return AssetReferences().Describe(object, field);
    }

    // For packing that needs the object itself and not just proof that it exists. Make may pack
    // that other file in turn.
    Ref<Object> Open(const std::string& asset, const Class& wanted) override
    {
        File* file = m_writer.Find(LowerCase(asset), wanted, m_bundle);
        if (!file)
            throw JsonError("there is no " + std::string(wanted.name()) + " \"" + asset + '"');
        hasOpenedOwnScene |= file->bundle == m_bundle && LowerCase(file->name).ends_with(".scene");
        return m_writer.Make(*file, wanted);
    }

    // With `others` unset every text passes. Otherwise a text that looks like a file name of a
    // known kind must be in `others` or match an added file. A text with a space or slash, or one
    // that starts with a dot, is not taken for a name.
    bool MayStand(const std::string& text) const override
    {
        // Others are sentences, addresses, paths, patterns, or what names begin or end with.
        const bool isName = text.find_first_of(" /\\{}%*?:") == std::string::npos &&
                            text.find_first_of("._") != 0 && AssetKinds::Find(text);
        return !m_writer.others || !isName || m_writer.others->contains(text) || m_writer.HasFile(text);
    }

private:
    bool HasAsset(const std::string& name, const Class& wanted)
    {
        if (const File* file = m_writer.Find(name, wanted, m_bundle))
        {
            // An empty path stands for the asking bundle itself; Pack skips it when it collects
            // the bundles referred to.
            used[name] = file->bundle == m_bundle ? "" : file->bundle;
            return true;
        }
        for (const Ref<Bundle>& open : Bundle::AllOpen())
            if (open->Contains(name, wanted))
            {
                used[name] = open->path();
                return true;
            }
        return false;
    }

    bool HasBuiltin(const std::string& name, const Class& wanted) const
    {
        const File* file = m_writer.Find(name, wanted, Resources::c_fileName);
        // Find may also return a file from another bundle, which does not count as builtin.
        return file ? file->bundle == Resources::c_fileName : Resources::Load(name, wanted) != nullptr;
    }

    BundleWriter& m_writer;
    std::string m_bundle;
};

/// Leads to the objects themselves.
class BundleWriter::Maker : public References
{
public:
    Maker(BundleWriter& writer, std::string bundle) : m_writer(writer), m_bundle(std::move(bundle)) {}

    // The plain pointer to an added file's object stays valid because the file holds the object,
    // in `object` or in `made`.
    Counted* Find(const nlohmann::json& reference, const Class& wanted) override
    {
        bool isBuiltin = reference.contains("builtin");
        auto asset = reference.find(isBuiltin ? "builtin" : "asset");
        std::string near(isBuiltin ? Resources::c_fileName : m_bundle);
        File* file = asset == reference.end()
                         ? nullptr
                         : m_writer.Find(LowerCase(asset->get<std::string>()), wanted, near);
        if (!file)
            return AssetReferences().Find(reference, wanted);
        if (!wanted.Is(ClassOf<Component>()))
            return m_writer.Make(*file, wanted);
        // A field for a component takes the one at the root of a template.
        Ref<Object> root = m_writer.Make(*file, ClassOf<SceneObject>());
        return root ? static_cast<SceneObject&>(*root).GetComponent(wanted) : nullptr;
    }
    nlohmann::ordered_json Describe(const Counted&, const Class&) override { return nullptr; }

private:
    BundleWriter& m_writer;
    std::string m_bundle;
};

// The index keeps plain pointers, so files are held by shared_ptr and stay put when the list
// grows. "Spark.prefab" is entered as "spark" and as "spark.prefab"; the short form goes first
// because the last line moves `name` away.
void BundleWriter::Add(File file)
{
    auto& files = m_bundles[file.bundle];
    files.push_back(std::make_shared<File>(std::move(file)));
    std::string name = LowerCase(files.back()->name);
    m_byName.emplace(WithoutExtension(name), files.back().get());
    m_byName.emplace(std::move(name), files.back().get());
}

void BundleWriter::Add(const std::string& bundle, std::string name, std::string content, std::string settings)
{
    Add({bundle, std::move(name), std::move(content), std::move(settings)});
}

// Nothing is read yet, so an unreadable path shows up when the file is packed or its class is
// asked for.
void BundleWriter::AddFile(const std::string& bundle, std::string name, std::string path)
{
    Add({.bundle = bundle, .name = std::move(name), .path = std::move(path)});
}

void BundleWriter::Add(const std::string& bundle, std::string name, Ref<Object> object)
{
    Add({.bundle = bundle, .name = std::move(name), .object = std::move(object)});
}

/// The game finds assets by their exact names, without folders.
bool BundleWriter::HasFile(const std::string& name) const
{
    // The index ignores case, so the original name is compared again: "spark.prefab" does not
    // match "Spark.prefab".
    const auto [from, to] = m_byName.equal_range(LowerCase(name));
    return std::any_of(from, to,
                       [&](const auto& entry)
                       { return entry.second->name.substr(entry.second->name.rfind('/') + 1) == name; });
}

/// Prefers the bundle that asks.
BundleWriter::File* BundleWriter::Find(const std::string& name, const Class& wanted,
                                       const std::string& near) const
{
    File* found = nullptr;
    // `name` must be in lower case, as the index is. Without an extension it can lead to files of
    // several kinds, of which those that give the wanted class count.
    auto [at, end] = m_byName.equal_range(name);
    for (; at != end; ++at)
    {
        File* file = at->second;
        if (!AssetKinds::Find(file->name) || !file->Gives(wanted))
            continue;
        if (file->bundle == near)
            return file;
        // Hits in two other bundles are refused, since the reference does not say which is meant.
        if (found && found->bundle != file->bundle)
            throw JsonError('"' + name + "\" is in " + found->bundle + " and in " + file->bundle);
        found = file;
    }
    return found;
}

// Checks one file and returns its bytes as they are before compression: a head with the settings
// and the references used, then the content. The paths of other bundles it refers to are added to
// `referred`.
std::string BundleWriter::Pack(File& file, std::set<std::string>& referred)
{
    const AssetKind* kind = AssetKinds::Find(file.name);
    if (!kind)
        throw std::runtime_error("no asset has such an extension");
    auto references = std::make_shared<Checker>(*this, file.bundle);
    file.Read();
    AssetFile source{.name = file.name, .bytes = file.content, .references = references};
    if (file.object)
    {
        if (!kind->save)
            throw std::runtime_error("this kind cannot be written from an object");
        source.bytes = kind->save(*file.object, *references);
    }
    if (!file.settings.empty())
    {
        if (!kind->settings)
            throw std::runtime_error("this kind has no settings beside it");
        nlohmann::json settings = Parse(file.settings);
        JsonReader reader(references.get());
        reader.refuseUnknown = true;
        // The settings are read into a temporary value just to find faults; what goes into the
        // bundle is the JSON itself.
        Within("settings",
               [&] { reader.Read(settings, *kind->settings, TemporaryValue(*kind->settings).get()); });
        source.settings = std::make_shared<const nlohmann::json>(std::move(settings));
    }
    file.isPacking = true;
    std::string packed = kind->pack ? kind->pack(source) : std::move(source.bytes);
    file.isPacking = false;
    if (!file.object && !file.Gives(ClassOf<SceneObject>()))
    {
        // Some faults only show when it is made: better here than where the game needs it.
        AssetObjects made;
        kind->read({file.name, packed, source.settings, references})(made);
    }
    file.isPartOfScene = references->hasOpenedOwnScene;
    for (const auto& [name, bundle] : references->used)
        if (!bundle.empty())
            referred.insert(bundle);
    // The head is written last because packing and the trial read may still add to `used`.
    return BundleFormat::WriteHead({source.settings, references->used}) + packed;
}

// Packs and reads a content file once and keeps the result in `made`, so that those who refer to
// it share one object. Null means that it is still being made or has nothing of the wanted class.
Ref<Object> BundleWriter::Make(File& file, const Class& wanted)
{
    if (file.object)
        return file.object;
    if (file.isPacking) // a scene names what is being baked from it; once is enough
        return nullptr;
    if (!file.made)
    {
        file.made.emplace(); // whoever refers back to it meanwhile finds none
        // Not used further: what this file refers to is counted when Write packs it for its own
        // bundle.
        std::set<std::string> referred;
        std::string bytes = Pack(file, referred);
        BundleFormat::Head head = BundleFormat::TakeHead(bytes);
        // A Maker takes the place of the Checker, because references must now lead to objects.
        AssetFile packed{file.name, std::move(bytes), head.settings,
                         std::make_shared<Maker>(*this, file.bundle)};
        AssetKinds::Find(file.name)->read(std::move(packed))(*file.made);
    }
    for (const Ref<Object>& object : *file.made)
        if (object && object->classRecord().Is(wanted))
            return object;
    return nullptr;
}

std::uint32_t BundleWriter::Checksum(std::string_view bytes)
{
    // Skips the signature and the four bytes after it, which hold the checksum. Input shorter than
    // that makes `substr` throw.
    return Crc32(bytes.substr(BundleFormat::c_signature.size() + 4));
}

Result<std::string> BundleWriter::Write(const std::string& bundle)
{
    BundleFormat::Index index{.path = bundle};
    // Starts empty, so that writing a bundle again does not add to the facts of the last time.
    Written& written = m_written[bundle] = {};
    std::string assets, faults;
    std::set<std::string> names;
    std::map<std::string, std::uint16_t> classes;
    for (const std::shared_ptr<File>& file : m_bundles[bundle])
    {
        try
        {
            // Compared in lower case because lookups are: "A.png" and "a.png" collide.
            if (!names.insert(LowerCase(file->name)).second)
                throw std::runtime_error("another file has this name");
            // Must run before `isPartOfScene` is looked at, which it sets.
            std::string content = Pack(*file, written.referred);
            if (!file->isPartOfScene)
                written.names.push_back(file->name);
            // Offsets count from the start of the packed data: after files of 100 and 50 packed
            // bytes the third begins at 150.
            BundleFormat::Entry entry{.name = file->name, .offset = assets.size()};
            for (const std::string& one : file->Gives())
            {
                // The size is taken before the insertion, so the first class gets 0 and the second
                // 1, the same as their places in `index.classes`.
                auto [at, isNew] = classes.emplace(one, static_cast<std::uint16_t>(classes.size()));
                if (isNew)
                    index.classes.push_back(one);
                entry.gives.push_back(at->second);
            }
            if (content.size() > UINT32_MAX)
                throw std::runtime_error("it is larger than 4 GiB");
            std::string packed = BundleFormat::Compress(content);
            entry.size = static_cast<std::uint32_t>(content.size());
            entry.packedSize = static_cast<std::uint32_t>(packed.size());
            entry.checksum = Crc32(packed);
            assets += packed;
            index.entries.push_back(std::move(entry));
            index.isScenes |= LowerCase(file->name).ends_with(".scene");
        }
        catch (const std::exception& error)
        {
            std::istringstream lines(error.what()); // a template tells all its faults at once
            for (std::string line; std::getline(lines, line);)
                faults += (faults.empty() ? "" : "\n") + bundle + '/' + file->name + ": " + line;
        }
        // Runs after a fault as well, so that content read from disk does not pile up.
        file->Forget();
    }
    // Waits for the end of the loop, as a scene may come after other files. What was baked from a
    // scene is not in `written.names` and so is let through.
    if (index.isScenes)
        for (const std::string& name : written.names)
            if (!LowerCase(name).ends_with(".scene"))
                faults += (faults.empty() ? "" : "\n") + bundle + '/' + name +
                          ": a bundle of scenes holds no other assets";
    if (!faults.empty())
        return Failure{faults};
    return BundleFormat::Assemble(index, assets);
}
