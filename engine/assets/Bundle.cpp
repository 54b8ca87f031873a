/*
 * Opens bundles and hands out their assets as shared live objects. Load finds an entry and returns
 * its live object, or has Make create it. Asynchronous loads first read the entry and all that it
 * leads to through LocalRead, then make those dependencies in short slices, and the wanted assets
 * last. The tables in s_open tell which bundles are open; readers on other threads use only
 * `files`, under its mutex. Unload takes a bundle out of these tables and gives up or destroys its
 * objects.
 */
#include "engine/assets/Bundle.h"

#include "engine/assets/AssetNames.h"
#include "engine/assets/AssetPreparation.h"
#include "engine/assets/BundleFile.h"
#include "engine/assets/OrphanedAssets.h"
#include "engine/io/LocalRead.h"
#include "engine/io/Threads.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

REGISTER(Bundle, Counted)
{
    c.Property<&Bundle::path>("path");
    c.Property<[](Bundle& bundle) { return bundle.names(); }>("names"); // a copy: they end with its file
    c.Property<&Bundle::isOpen>("isOpen");
    c.Property<&Bundle::isScenes>("isScenes");
    c.Property<&Bundle::scenePaths>("scenePaths");
    // A call through the registry may leave out the kind, which then means any object.
    c.Operation<[](Bundle& self, std::string_view name, const Class* kind)
                { return self.Contains(name, kind ? *kind : ClassOf<Object>()); }>("Contains", {nullptr});
    c.Operation<[](Bundle& self, std::string_view name, const Class* kind)
                { return self.Load(name, kind ? *kind : ClassOf<Object>()); }>("Load", {nullptr});
    c.Operation<[](Bundle& self, std::string_view name, const Class* kind)
                { return self.LoadAsync(name, kind ? *kind : ClassOf<Object>()); }>("LoadAsync", {nullptr});
    c.Operation<&Bundle::Unload>("Unload");
}

const std::string_view Bundle::c_signature = BundleFormat::c_signature;

namespace
{
struct OpenBundles
{
    // Main thread only.
    std::vector<Bundle*> inOrder;
    std::unordered_map<const BundleFile*, Bundle*> byFile;

    /// By their own paths, the last opened one last, for readers on other threads.
    std::unordered_map<std::string, std::vector<std::shared_ptr<BundleFile>>> files;
    std::mutex mutex; ///< of `files`
};
OpenBundles& s_open = *new OpenBundles(); // bundles in static variables close after all else

std::shared_ptr<BundleFile> FindFile(const std::string& path)
{
    std::lock_guard lock(s_open.mutex);
    auto at = s_open.files.find(path);
    // The list is never empty here, because Unload erases a path together with its last file. The
    // returned pointer keeps the file alive after the lock is gone.
    return at == s_open.files.end() ? nullptr : at->second.back();
}

struct Ahead
{
    std::shared_ptr<BundleFile> file;
    int asset;
    std::shared_ptr<PreparedAsset> held;
    bool isWanted = false; ///< asked for itself
};
using Prepared = std::vector<Ahead>; ///< each before those that it leads to

/// A scene asks for its assets only when it is made. Until then, whoever asked for the scene holds them ready.
class SceneRequest : public AssetRequest
{
public:
    explicit SceneRequest(std::shared_ptr<Prepared> ahead) : m_ahead(std::move(ahead)) {}

private:
    // Not read, only held: the prepared data lives as long as the request does.
    std::shared_ptr<Prepared> m_ahead;
};

/// Reads an asset and all that it leads to, so that nothing remains to be read when it is made.
void PrepareAll(const std::shared_ptr<BundleFile>& file, int asset, Prepared& prepared)
{
    // A scene asks for its assets each time that it is made, and some may have gone since.
    if (file->isLoaded(asset) && !file->index().isScenes)
        return;
    std::shared_ptr<PreparedAsset> one = file->Prepare(asset);
    // Ends the descent at what is already listed, so two assets that refer to each other don't
    // recurse forever. This needs Prepare to give the same pointer for the same asset.
    if (std::ranges::find(prepared, one, &Ahead::held) != prepared.end())
        return;
    // Listed before its references are followed. When A leads to B and B to C, the order is A, B,
    // C, and MakeAhead, which runs from the back, makes C before B.
    prepared.push_back({file, asset, one});
    // An empty path means the same file. A reference into a bundle that is not open is passed over
    // here.
    for (const auto& [name, path] : one->references)
        if (auto other = path.empty() ? file : FindFile(path))
            for (int found : other->Find(name))
                PrepareAll(other, found, prepared);
}

std::vector<void (*)(Object&)>& Preparations()
{
    static std::vector<void (*)(Object&)> s_preparations; // layers join before main runs
    return s_preparations;
}

std::vector<bool (*)()>& Checks()
{
    static std::vector<bool (*)()> s_checks;
    return s_checks;
}

void MakeReady(Object& made)
{
    // Guarded one by one, so that a failing function doesn't keep the others from the asset.
    for (void (*prepare)(Object&) : Preparations())
        Log::Guard([&] { prepare(made); });
}

/// Goes on when all that was prepared is ready, perhaps some frames later.
void AwaitReady(std::function<void()> then)
{
    if (AssetPreparation::IsReady())
        return then();
    MainThread::Post([then = std::move(then)] { AwaitReady(then); });
}

/// Makes what the wanted ones lead to, from the last of the first `count` to the first, and then goes on.
void MakeAhead(std::shared_ptr<Prepared> prepared, std::size_t count, std::function<void()> then)
{
    constexpr auto c_share = std::chrono::milliseconds(3); // of a frame
    const auto start = std::chrono::steady_clock::now();
    while (count > 0)
    {
        // Looked at between assets, so a single slow one can still exceed the share. The next
        // slice goes on with the `count` that is left. A deterministic run makes everything in one
        // go, so that the result doesn't hang on the clock.
        if (!LocalRead::isDeterministic() && std::chrono::steady_clock::now() - start > c_share)
            return MainThread::Post([=] { MakeAhead(prepared, count, then); });
        const auto& [file, asset, held, isWanted] = (*prepared)[--count];
        Bundle* bundle = Bundle::Of(*file);
        // Passed over when its bundle has closed, when Make has already taken its maker or reading
        // failed, or when it was asked for itself, since the request makes those at the end.
        if (!bundle || !held->make || isWanted)
            continue;
        if (Object* made = bundle->Load(file->names()[asset]))
            MakeReady(*made);
    }
    then();
}
} // namespace

void AssetPreparation::Add(void (*prepare)(Object& asset))
{
    Preparations().push_back(prepare);
}

void AssetPreparation::AddCheck(bool (*isReady)())
{
    Checks().push_back(isReady);
}

bool AssetPreparation::IsReady()
{
    // A deterministic run doesn't wait for the checks, and without any check all is ready.
    return LocalRead::isDeterministic() ||
           std::ranges::all_of(Checks(), [](bool (*isReady)()) { return isReady(); });
}

Result<Ref<Bundle>> Bundle::Open(const std::string& file, std::uint32_t checksum)
{
    std::atomic<float> progress;
    auto opened = BundleFile::Open(file, checksum, progress);
    return opened ? Result(New<Bundle>(*opened)) : Failure{opened.error()};
}

Result<Ref<Bundle>> Bundle::OpenBytes(std::string bytes)
{
    auto opened = BundleFile::OpenBytes(std::move(bytes));
    return opened ? Result(New<Bundle>(*opened)) : Failure{opened.error()};
}

Ref<BundleRequest> Bundle::Request(const std::string& name, Opening open)
{
    auto request = New<BundleRequest>();
    // Shared by the two functions below: the first fills it while reading, the second turns it
    // into a Bundle. The constructor belongs in the second, because it changes tables of the main
    // thread.
    auto opened = std::make_shared<Result<std::shared_ptr<BundleFile>>>(Failure{});
    LocalRead::Start(
        name, [opened, open = std::move(open), progress = request->m_progress] { *opened = open(*progress); },
        [opened, request]
        {
            // Result and error are in place before onDone is raised. The captured request stays
            // alive until then, even if the caller has dropped it.
            if (*opened)
                request->m_bundle = New<Bundle>(**opened);
            request->m_error = opened->error();
            request->m_done = true;
            request->onDone.Raise(request);
        });
    return request;
}

Ref<BundleRequest> Bundle::OpenAsync(std::string file, std::uint32_t checksum)
{
    return Request(file, [file, checksum](std::atomic<float>& progress)
                   { return BundleFile::Open(file, checksum, progress); });
}

Ref<BundleRequest> Bundle::OpenBytesAsync(std::string bytes)
{
    // Copies of the function share this one string instead of duplicating it. The bytes are moved
    // out, so the function can run only once.
    auto held = std::make_shared<std::string>(std::move(bytes));
    return Request("", [held](std::atomic<float>&) { return BundleFile::OpenBytes(std::move(*held)); });
}

Bundle::Bundle(std::shared_ptr<BundleFile> file) : m_file(std::move(file))
{
    // Resolved once, in the order of the index, because entries name their classes by position in
    // this list. A class may be null here, and Gives passes over it.
    for (const std::string& name : m_file->index().classes)
        m_classes.push_back(Class::Find(name));
    m_loaded.resize(m_file->index().entries.size());
    s_open.inOrder.push_back(this);
    s_open.byFile[m_file.get()] = this;
    std::lock_guard lock(s_open.mutex);
    // The same path may be open more than once, so each path has a list.
    s_open.files[m_file->index().path].push_back(m_file);
}

Bundle::~Bundle()
{
    // Objects that are still in use outlive the bundle.
    Unload(false);
}

Bundle* Bundle::Of(const BundleFile& file)
{
    auto at = s_open.byFile.find(&file);
    // A bundle that counts as destroyed can still be in the table until its destructor runs.
    return at == s_open.byFile.end() || at->second->destroyed() ? nullptr : at->second;
}

Bundle* Bundle::FindOpen(std::string_view path)
{
    auto file = FindFile(std::string(path));
    return file ? Of(*file) : nullptr;
}

std::vector<Ref<Bundle>> Bundle::AllOpen()
{
    std::vector<Ref<Bundle>> all(s_open.inOrder.begin(), s_open.inOrder.end());
    std::erase(all, nullptr); // released, but not closed yet
    return all;
}

const std::string& Bundle::path() const
{
    // Returned by reference, so there must be an empty string that outlasts a closed bundle. A
    // reference taken while it was open ends with the file.
    static const std::string c_none;
    return m_file ? m_file->index().path : c_none;
}

const std::vector<std::string>& Bundle::names() const
{
    static const std::vector<std::string> c_none;
    return m_file ? m_file->names() : c_none;
}

bool Bundle::isScenes() const
{
    return m_file && m_file->index().isScenes;
}

std::vector<std::string> Bundle::scenePaths() const
{
    std::vector<std::string> paths;
    if (isScenes())
        for (const BundleFormat::Entry& entry : m_file->index().entries)
            if (LowerCase(entry.name).ends_with(".scene")) // the others were baked from them
                paths.push_back(entry.name);
    return paths;
}

bool Bundle::Gives(int asset, const Class& kind) const
{
    // Answered without the class list, so an entry whose classes are unknown here can still be
    // asked for as an Object.
    if (&kind == &ClassOf<Object>())
        return true;
    for (std::uint16_t one : m_file->index().entries[asset].gives)
        if (m_classes[one] && m_classes[one]->Is(kind))
            return true;
    return false;
}

int Bundle::Find(std::string_view name, const Class& kind) const
{
    // Several entries may share a name; the first one that gives the wanted kind is taken.
    if (m_file)
        for (int asset : m_file->Find(name))
            if (Gives(asset, kind))
                return asset;
    return -1;
}

std::vector<int> Bundle::FindAll(const Class& kind) const
{
    std::vector<int> found;
    // Unload empties m_loaded, so a closed bundle finds nothing and m_file is not touched.
    for (int asset = 0; asset < static_cast<int>(m_loaded.size()); ++asset)
        if (Gives(asset, kind))
            found.push_back(asset);
    return found;
}

bool Bundle::Contains(std::string_view name, const Class& kind) const
{
    return Find(name, kind) >= 0;
}

Object* Bundle::Load(std::string_view name, const Class& kind)
{
    int asset = Find(name, kind);
    return asset < 0 ? nullptr : Obtain(asset, kind);
}

std::vector<Ref<Object>> Bundle::LoadAll(const Class& kind)
{
    std::vector<Ref<Object>> objects;
    for (int asset : FindAll(kind))
        if (Object* object = Obtain(asset, kind))
            objects.emplace_back(object);
    return objects;
}

Ref<AssetRequest> Bundle::LoadAsync(std::string_view name, const Class& kind)
{
    int asset = Find(name, kind);
    // An unknown name still gives a request, which completes with no assets.
    return Request(asset < 0 ? std::vector<int>() : std::vector{asset}, kind, name);
}

Ref<AssetRequest> Bundle::Request(std::vector<int> assets, const Class& kind, std::string_view name)
{
    // PrepareAll goes by this flag instead of m_loaded, so it has to be right before the reading
    // starts.
    for (int asset : assets)
        m_file->isLoaded(asset) = FindLoaded(asset, kind) != nullptr; // it may have been released meanwhile
    auto prepared = std::make_shared<Prepared>();
    const Ref<AssetRequest> request = isScenes() ? New<SceneRequest>(prepared) : New<AssetRequest>();
    LocalRead::Start(
        path() + '/' + std::string(name),
        [file = m_file, assets, prepared]
        {
            for (int asset : assets)
                PrepareAll(file, asset, *prepared);
            // An index means something only within its own file, hence the first comparison. The
            // binary search needs `assets` in ascending order, as FindAll returns them and as a
            // single one trivially is.
            for (Ahead& one : *prepared)
                one.isWanted = one.file == file && std::ranges::binary_search(assets, one.asset);
        },
        [self = Ref<Bundle>(this), assets, &kind, request, prepared, isScenes = isScenes()]
        {
            const auto finish = [=, &kind]
            {
                std::vector<Ref<Object>> objects;
                // The bundle may have been closed since the request was made, or by making the
                // asset before. The request then finishes without the remaining objects instead of
                // waiting forever.
                for (int asset : assets)
                    if (Object* object = self->isOpen() ? self->Obtain(asset, kind) : nullptr)
                        MakeReady(*objects.emplace_back(object));
                // Releases what was read, which the objects no longer need. For scenes it stays
                // with the request until they are made.
                if (!self->isScenes())
                    prepared->clear();
                request->Finish(std::move(objects));
            };
            MakeAhead(prepared, prepared->size(), [=] { isScenes ? AwaitReady(finish) : finish(); });
        });
    return request;
}

Object* Bundle::FindLoaded(int asset, const Class& kind) const
{
    // Entries turn null when their objects have ended, and an asset may hold several objects, so
    // the first live one of the kind is taken.
    if (m_file && m_loaded[asset])
        for (const Ref<Object>& object : m_loaded[asset]->objects)
            if (object && object->classRecord().Is(kind))
                return object;
    return nullptr;
}

Object* Bundle::Obtain(int asset, const Class& kind)
{
    // As long as an object lives, everybody who asks gets the same one.
    if (Object* loaded = FindLoaded(asset, kind))
        return loaded;
    // Stops an endless recursion when an asset leads back to itself while it is being made.
    if (m_loaded[asset] && !m_loaded[asset]->isReady)
        return nullptr; // it refers to a part of itself that does not exist yet
    // Making an asset runs other code that could drop the last reference to this bundle, and
    // members are still read afterwards.
    Ref<Bundle> self(this);
    Make(asset);
    return FindLoaded(asset, kind);
}

void Bundle::Make(int asset)
{
    // Put into m_loaded before anything is made, so that references back to this asset find the
    // objects already listed. The local pointers keep the list and the file alive if the bundle is
    // unloaded meanwhile.
    auto made = std::make_shared<Loaded>();
    std::shared_ptr<Loaded> before = std::exchange(m_loaded[asset], made);
    std::shared_ptr<BundleFile> file = m_file;
    std::shared_ptr<PreparedAsset> prepared = file->Take(asset);
    const std::string& name = file->index().entries[asset].name;
    // Whoever prepared it may hold it for longer, but not what it was made from.
    const AssetMaker make = std::exchange(prepared->make, nullptr);
    try
    {
        // Without a maker the preparation has failed, and its error is logged as it stands.
        if (!make)
            throw std::runtime_error(prepared->error);
        make(made->objects);
    }
    catch (const std::exception& error)
    {
        Log::Error(make ? "Cannot make " + name + " of " + file->index().path + ": " + error.what()
                        : error.what());
        // Half-made objects are dropped. The empty list still becomes ready, so the next Load
        // tries again.
        made->objects.clear();
    }
    // Old and new objects are matched by position. If a picture gave a texture and a sprite, and
    // only the texture still lives, the list ends up with the old texture and the new sprite.
    for (std::size_t i = 0; i < made->objects.size(); ++i)
    {
        // Only some of its objects may have ended. Those that live stay the ones that everybody gets.
        if (before && i < before->objects.size() && before->objects[i])
            made->objects[i] = before->objects[i];
        if (made->objects[i]->name().empty())
            made->objects[i]->setName(AssetFile{.name = name}.objectName());
    }
    made->isReady = true;
    file->isLoaded(asset) = !made->objects.empty();
}

void Bundle::Unload(bool withObjects)
{
    // Taken out first, so that a second call, such as the destructor's after an explicit Unload,
    // returns at once.
    std::shared_ptr<BundleFile> file = std::exchange(m_file, nullptr);
    if (!file)
        return;
    std::erase(s_open.inOrder, this);
    s_open.byFile.erase(file.get());
    {
        std::lock_guard lock(s_open.mutex);
        auto at = s_open.files.find(file->index().path);
        std::erase(at->second, file);
        // FindFile takes the last file of a list, so an empty one must not remain.
        if (at->second.empty())
            s_open.files.erase(at);
    }
    std::vector<Ref<Object>> objects;
    // The table is emptied before any object ends, so code that runs during the destruction finds
    // nothing loaded here.
    for (const std::shared_ptr<Loaded>& loaded : std::exchange(m_loaded, {}))
        if (loaded)
            std::move(loaded->objects.begin(), loaded->objects.end(), std::back_inserter(objects));
    if (!withObjects)
        return OrphanedAssets::Add(std::move(objects));
    for (const Ref<Object>& object : objects)
        DestroyNow(object);
}

std::string Bundle::NameOf(const Counted& object) const
{
    // Compares identity, not names. Positions in m_loaded match those in names(), and after Unload
    // there are none to look at.
    for (std::size_t asset = 0; asset < m_loaded.size(); ++asset)
        if (m_loaded[asset])
            for (const Ref<Object>& loaded : m_loaded[asset]->objects)
                if (loaded == &object)
                    return names()[asset];
    return {};
}
