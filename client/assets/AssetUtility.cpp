/*
 * Static entry points that take asset names and pass the work to the asset manager, its options,
 * the cache and the download code. Loading returns the manager's loader, on which the scene and
 * preload calls then set flags. The bundle queries go from an asset name to its bundle or to the
 * bundles still needed. The low-detail names found are cached here, while the time mark for
 * unloading is a static of the manager. Methods that read the options need an initialized manager;
 * `Contains` just answers false without one.
 */
#include "client/assets/AssetUtility.h"

#include "client/assets/AssetCache.h"
#include "client/assets/AssetManager.h"
#include "client/assets/BundleDownload.h"
#include "client/assets/GameLoaderOptions.h"
#include "client/assets/GopManager.h"
#include "client/core/ObjectPool.h"
#include "client/core/Split.h"
#include "client/core/XLogger.h"
#include "engine/io/Files.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>

using namespace AssetManagement;

/// Scripts test for nil, not for an empty list.
static Ref<Shared<std::vector<std::string>>> FindAssetsOrNone(const std::string& pattern)
{
    std::vector<std::string> found = AssetUtility::FindAssets(pattern);
    return found.empty() ? nullptr : New<Shared<std::vector<std::string>>>(std::move(found));
}

REGISTER(AssetUtility, Counted)
{
    using Utility = AssetUtility;
    c.Operation<[](const std::string& assetName, const Class& type)
                { return Utility::LoadAsset(assetName, type); }>("LoadAsset");
    // The braces hold default arguments for scripts. A function pointer carries none, so a default
    // changed in the header has to change here too.
    c.Operation<&Utility::LoadScene>("LoadScene", {std::int64_t(0)});
    c.Operation<&Utility::PreLoadAsset>("PreLoadAsset", {nullptr});
    c.Operation<&Utility::PreLoadAssetGroup>("PreLoadAssetGroup");
    c.Operation<&Utility::DestroyAsset>("DestroyAsset", {0.0});
    c.Operation<&Utility::UnloadAsset>("UnloadAsset");
    c.Operation<&Utility::UnloadAllObjectPool>("UnloadAllObjectPool");
    c.Operation<&Utility::GetAssetMD5>("GetAssetMD5");
    c.Operation<&Utility::Contains>("Contains");
    c.Operation<&Utility::ContainsLocal>("ContainsLocal");
    c.Operation<&Utility::UnloadUnusedAssets>("UnloadUnusedAssets", {false});
    c.Operation<Overload<>(&Utility::UnloadAllAssets)>("UnloadAllAssets");
    c.Operation<Overload<float>(&Utility::UnloadAllAssets)>("UnloadAllAssets");
    c.Operation<&Utility::CheckUnloadTime>("CheckUnloadTime");
    c.Operation<&Utility::ResetUnloadTime>("ResetUnloadTime", {0.0});
    c.Operation<&Utility::UnloadUnusedCount>("UnloadUnusedCount");
    c.Operation<&Utility::GetNeedDownloadBundleCount>("GetNeedDownloadBundleCount");
    c.Operation<&Utility::GetNeedDownloadBundleNames>("GetNeedDownloadBundleNames");
    c.Operation<&Utility::DownloadAssetByAssetName>("DownloadAssetByAssetName", {std::int64_t(1)});
    c.Operation<&Utility::GetAssetConcernInfo>("GetAssetConcernInfo");
    c.Operation<&FindAssetsOrNone>("FindAssets");
    c.Operation<&Utility::GetLowLevelAssetName>("GetLowLevelAssetName");
    c.Operation<&Utility::CreateCachedAssetBundle>("CreateCachedAssetBundle");
    c.Static<&Utility::TryGetLowAssetName>("TryGetLowAssetName");
    c.Static<&Utility::LowLevelAssetNamePattern>("LowLevelAssetNamePattern");
}

namespace
{
const std::vector<std::string> c_lowPatterns{"_Low.prefab", "_low.prefab"};
State<std::unordered_map<std::string, std::string>> s_lowAssetNameCache;

// Without a slash, `rfind` gives `npos`, and adding 1 wraps it to 0, so the whole text is
// returned.
std::string_view FileName(std::string_view path)
{
    return path.substr(path.rfind('/') + 1);
}

// Owns a compiled PCRE2 pattern with its match data. Copying is deleted because two owners would
// free both twice.
struct Pattern
{
    explicit Pattern(const std::string& text)
    {
        int error = 0;
        std::size_t place = 0;
        // PCRE2_UTF makes the pattern and the names count as UTF-8, and PCRE2_UCP extends classes
        // such as \w beyond ASCII.
        code = pcre2_compile(reinterpret_cast<PCRE2_SPTR>(text.data()), text.size(), PCRE2_UTF | PCRE2_UCP,
                             &error, &place, nullptr);
        if (!code)
        {
            // Throwing from the constructor skips the destructor, but nothing is held yet: the
            // failed compile returned null.
            PCRE2_UCHAR message[256];
            pcre2_get_error_message(error, message, sizeof message);
            throw std::invalid_argument(reinterpret_cast<const char*>(message));
        }
        // One pair of offsets is enough, since only the fact of a match is wanted, not its groups.
        match = pcre2_match_data_create(1, nullptr);
    }
    ~Pattern()
    {
        pcre2_match_data_free(match);
        pcre2_code_free(code);
    }
    Pattern(const Pattern&) = delete;

    bool Matches(const std::string& text) const
    {
        // A pattern with groups returns 0 when they don't fit the match data, and that is still a
        // match. Negative values mean no match or an error, such as a name that isn't valid UTF-8.
        // The search isn't anchored: "ab" also finds "xaby".
        return pcre2_match(code, reinterpret_cast<PCRE2_SPTR>(text.data()), text.size(), 0, 0, match,
                           nullptr) >= 0;
    }

    pcre2_code* code;
    pcre2_match_data* match;
};
} // namespace

// Has to stay below `c_lowPatterns`, because objects of one file are initialized in the order of
// their definitions.
State<std::vector<std::string>> AssetUtility::LowLevelAssetNamePattern = c_lowPatterns;

AssetInternalLoader* AssetUtility::LoadAsset(const std::string& assetName, const Class& type)
{
    return AssetManager::Instance()->LoadBundleAsset(assetName, type);
}

// Requests the asset as a plain `Object` and marks the loader afterwards. If an earlier call got
// the same loader, the new mode replaces the old one.
AssetInternalLoader* AssetUtility::LoadScene(const std::string& assetName, LoadSceneMode mode)
{
    AssetInternalLoader* loader = AssetManager::Instance()->LoadBundleAsset(assetName);
    if (loader)
    {
        loader->isSceneLoad = true;
        loader->loadSceneMode = mode;
    }
    return loader;
}

AssetInternalLoader* AssetUtility::PreLoadAsset(const std::string& assetName, const Class* type)
{
    AssetInternalLoader* loader = LoadAsset(assetName, type ? *type : ClassOf<Object>());
    if (loader && !loader->isSceneLoad) // else it would never open
        loader->isPreLoad = true;
    return loader;
}

// Each loader is dropped, so a name without an asset doesn't keep the later ones from being
// requested.
void AssetUtility::PreLoadAssetGroup(const std::string& preStr)
{
    for (std::string_view name : Split(preStr, ','))
        PreLoadAsset(std::string(name));
}

void AssetUtility::DestroyAsset(Ref<Object> obj, float t)
{
    AssetCache::DestroyAsset(obj, t);
}

void AssetUtility::UnloadAllObjectPool(const std::vector<std::string>& ignores)
{
    if (GopManager* pools = GopManager::Instance())
        pools->ClearAll(ignores);
}

// Releases nothing and ignores the flag; whoever waits for the routine goes on a frame later.
Ref<Routine> AssetUtility::UnloadUnusedAssets(bool)
{
    co_await NextFrame();
}

// Nothing is released here, as bundles are unloaded automatically. The call only makes sure that
// the manager exists.
void AssetUtility::UnloadAllAssets()
{
    AssetManager::Instance();
}

void AssetUtility::UnloadAllAssets(float time)
{
    // The time mark isn't moved here, so once the time has passed, the test holds until
    // `ResetUnloadTime` is called.
    if (CheckUnloadTime(time))
        UnloadAllAssets();
}

// With the mark at 100 and the clock at 160, a `time` of 60 passes and 61 doesn't. Before the
// first reset the mark is 0.
bool AssetUtility::CheckUnloadTime(float time)
{
    return time <= static_cast<float>(Clock::realTime()) - AssetManager::unloadtimetag;
}

// A positive `time` sets the mark back, as if the reset had come earlier: at 200 with 30 it
// becomes 170, so `CheckUnloadTime(60)` passes from 230 on.
void AssetUtility::ResetUnloadTime(float time)
{
    AssetManager::unloadtimetag = static_cast<float>(Clock::realTime()) - time;
}

void AssetUtility::UnloadUnusedCount()
{
    AssetManager::Instance()->UnloadUnusedAssetsCount();
}

// The checksum belongs to the whole bundle, so assets packed together share it.
std::string AssetUtility::GetAssetMD5(const std::string& assetName)
{
    const AssetLoaderOptions& options = AssetManager::Instance()->options();
    return options.GetAssetBundleMd5(options.GetAssetBundleName(assetName));
}

bool AssetUtility::Contains(const std::string& assetName)
{
    const AssetManager& manager = *AssetManager::Instance();
    // `isInitialized` has to be tested before `options()`, which throws without options.
    return !assetName.empty() && manager.isInitialized() && manager.options().ContainsAsset(assetName);
}

std::int32_t AssetUtility::GetNeedDownloadBundleCount(const std::string& assetName)
{
    PooledList<std::string> bundles;
    AssetManager::Instance()->GetNeedDownloadAssetBundleByAssetName(assetName, *bundles);
    return static_cast<std::int32_t>(bundles->size());
}

std::vector<std::string> AssetUtility::GetNeedDownloadBundleNames(const std::string& assetName)
{
    std::vector<std::string> bundles;
    AssetManager::Instance()->GetNeedDownloadAssetBundleByAssetName(assetName, bundles);
    return bundles;
}

std::int32_t AssetUtility::DownloadAssetByAssetName(const std::string& assetName, std::int32_t priority)
{
    PooledList<std::string> bundles;
    AssetManager::Instance()->GetNeedDownloadAssetBundleByAssetName(assetName, *bundles);
    // Starts the downloads while counting: each bundle is visited once, and a null from `Start`
    // isn't counted. If one of three gives null, the result is 2.
    return static_cast<std::int32_t>(std::count_if(
        bundles->begin(), bundles->end(),
        [&](const std::string& name) { return BundleDownload::Start(name, priority) != nullptr; }));
}

std::string AssetUtility::GetAssetConcernInfo(const std::string& assetName)
{
    constexpr const char* c_line = "{0,-50},{1,-20},{2,-50},{3,-50},{4,-50}\n";
    const AssetManager& manager = *AssetManager::Instance();
    const AssetLoaderOptions& options = manager.options();
    // An asset without a bundle gives an empty text, not a table with only its header.
    if (options.GetAssetBundleName(assetName).empty())
        return {};
    std::string text = Format(c_line, "Name", "Size", "Hash", "L_md5", "S_md5");
    // `L_md5` is computed now from the file at the save path, and is empty if that fails; `S_md5`
    // is the value listed in the options. Where they differ, the saved file isn't the listed one.
    for (const std::string& name : manager.GetAssetBundleNameRelevance(assetName))
        text += Format(c_line, name, options.GetAssetBundleByteSize(name), options.GetAssetBundleHash(name),
                       Files::Md5(options.GetAssetDownloadSavePath(name)).ValueOr(""),
                       options.GetAssetBundleMd5(name));
    return text;
}

std::vector<std::string> AssetUtility::FindAssets(const std::string& pattern)
{
    std::vector<std::string> found;
    // Only `GameLoaderOptions` has the manifest searched here, so with other options, or while it
    // is null, nothing is found.
    auto* options = dynamic_cast<GameLoaderOptions*>(&AssetManager::Instance()->options());
    if (!options || !options->xAssetManifest())
        return found;
    // A pattern that doesn't compile is logged and gives an empty result, so the exception never
    // reaches the caller.
    try
    {
        const Pattern wanted(pattern);
        for (const XAssetManifest::AssetEntry* asset : options->xAssetManifest()->assetsInOrder())
            if (wanted.Matches(asset->first))
                found.push_back(asset->first);
    }
    catch (const std::exception& error)
    {
        XLogger::ERROR_Format("AssetUtility.FindAssets {0}", error.what());
    }
    return found;
}

// For "ui/hero.prefab" the folder and the extension are dropped, then "hero_Low.prefab" and
// "hero_low.prefab" are tried in turn. The endings bring their own extension.
std::string AssetUtility::GetLowLevelAssetName(const std::string& assetName)
{
    if (!TryGetLowAssetName || assetName.empty())
        return assetName;
    // The entry starts as the name itself, which stays when no variant is found. A cached name
    // isn't looked up again, even if the patterns change later.
    auto [at, isNew] = s_lowAssetNameCache.try_emplace(assetName, assetName);
    if (isNew)
    {
        std::string_view file = FileName(assetName);
        const std::string base(file.substr(0, file.rfind('.')));
        for (const std::string& ending : LowLevelAssetNamePattern)
            if (Contains(base + ending))
            {
                at->second = base + ending;
                break;
            }
    }
    return at->second;
}

// Only the file name goes into the result: "ui/main" becomes "main".
CachedBundle AssetUtility::CreateCachedAssetBundle(const std::string& m_AssetBundleName,
                                                   const std::string& md5)
{
    return {std::string(FileName(m_AssetBundleName)), md5};
}
