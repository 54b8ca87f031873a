/*
 * Opens the script bundle and serves module sources from it, from an overlay packed inside it or
 * from loose files. The constructor starts a routine that opens the bundles and raises
 * `initPrgoress` to 1, or sets an error when bundle mode finds no scripts. After that `LoadData`
 * answers each request, taking a source read ahead before it reads anything itself.
 * `AddPreLoadScript` fills that store through a queue which one routine empties over several
 * frames. The functions that open bundles are static, so the launcher can be read before a loader
 * exists.
 */
#include "client/scripts/LuaLoader.h"

#include "client/assets/AssetConvertManager.h"
#include "client/core/AssetDefine.h"
#include "client/core/LaunchMode.h"
#include "client/core/ShieldWordTrie.h"
#include "client/core/SportLibrary.h"
#include "client/core/XFileUtility.h"
#include "client/core/XLogger.h"
#include "client/scripts/LuaEnvironment.h"
#include "engine/assets/Bundle.h"
#include "engine/assets/TextAsset.h"
#include "engine/device/Device.h"
#include "engine/io/Files.h"
#include "engine/lua/LuaState.h"

using AssetManagement::AssetConvertManager;
using AssetManagement::AssetDefine;

const std::string LuaLoader::s_LuaAssetBundleName = "00/00000000000000000000000000000000.asset";

namespace
{
// Written without an extension, as `m_ParentCode` holds its names.
constexpr const char* c_Tempcode = "tempcode";

std::string LogFile()
{
    return AssetDefine::ExternalSDCardsPath() + "require.log";
}

// Changes just the letters A to Z, whatever the locale, and leaves the bytes of other UTF-8
// characters as they are.
std::string LowerCase(std::string text)
{
    for (char& c : text)
        if (c >= 'A' && c <= 'Z')
            c += 'a' - 'A';
    return text;
}

/// The text asset's bytes. The asset itself goes at once, since each module is read only once.
std::optional<std::string> TakeBytes(Object* asset)
{
    if (!asset)
        return std::nullopt;
    // Copied out first, because the asset is destroyed on the next line.
    std::string bytes = static_cast<TextAsset*>(asset)->bytes();
    DestroyNow(asset);
    return bytes;
}

// With a mask of 0 the file is opened from its path. Otherwise it is read into memory as a whole
// and unmasked there, and a failed read is handed on as the result's error.
Result<Ref<Bundle>> OpenShipped(const std::string& path, std::int64_t mask)
{
    if (mask == 0)
        return Bundle::Open(path);
    Result<std::string> bytes = XFileUtility::ReadPackage(path);
    if (!bytes)
        return Failure{bytes.error()};
    XFileUtility::Mask(*bytes, mask);
    return Bundle::OpenBytes(*std::move(bytes));
}
} // namespace

const std::string& LuaLoader::LuaPath()
{
    // Built at the first call and kept. A data path of "/game/Assets" gives
    // "/game/Assets/../A_Scripts/Lua/".
    if (s_LuaPath.empty())
        s_LuaPath = AssetDefine::dataPath() + "/../A_Scripts/Lua/";
    return s_LuaPath;
}

Ref<Bundle> LuaLoader::OpenScriptBundle(std::string& path)
{
    path = AssetDefine::ExternalSDCardsPath() + s_LuaAssetBundleName;
    if (Files::Exists(path))
    {
        Result<Ref<Bundle>> saved = Bundle::Open(path);
        if (saved)
            return *saved;
        XLogger::WARNING_Format("LuaLoader::OpenScriptBundle() the saved scripts are deleted: {0}",
                                saved.error());
        // Once deleted, the broken file does not stand in the way of the next call. If deleting
        // fails, that is logged and the shipped scripts are used all the same.
        if (Result<void> deleted = Files::Delete(path); !deleted)
            XLogger::WARNING_Format("LuaLoader::OpenScriptBundle() {0}", deleted.error());
    }
    return OpenShippedScripts(path);
}

Ref<Bundle> LuaLoader::OpenShippedScripts(std::string& path)
{
    const AssetConvertManager& tables = *AssetConvertManager::Instance();
    std::string converted = tables.GetConvertPath(s_LuaAssetBundleName);
    path = AssetDefine::BuildinAssetPath() + (converted.empty() ? s_LuaAssetBundleName : converted);
    // The mask is looked up under the original name, while the file may lie under a converted one.
    Result<Ref<Bundle>> shipped = OpenShipped(path, tables.GetAssetmodifyRecord(s_LuaAssetBundleName));
    if (!shipped)
        XLogger::WARNING_Format("LuaLoader::OpenShippedScripts() {0}", shipped.error());
    return std::move(shipped).ValueOr(nullptr);
}

LuaLoader::LuaLoader()
{
    // Each loader begins a new log. The result is ignored, since there may be no old file.
    if (recordRequire)
        (void)Files::Delete(LogFile());
    LuaEnvironment::Instance()->StartRoutine(LoadLuaAssetBundle());
}

// A developer's bundle comes first, then, in bundle mode, the downloaded or shipped one. With
// neither, the progress goes to 1 at once and `LoadData` reads loose files. Opening the
// developer's bundle fills the first three quarters: half opened shows as 0.375.
Ref<Routine> LuaLoader::LoadLuaAssetBundle()
{
    std::string path = AssetDefine::ExternalSDCardsPath() + "devscript.lua";
    if (Device::facts.developmentBuild && Files::Exists(path))
    {
        XLogger::DEBUG_Format("LuaLoader::LoadLuaAssetBundle.  luaScript={0}", path);
        XLogger::INFO("loading code");
        Ref<BundleRequest> opening = Bundle::OpenAsync(path);
        while (!opening->done())
        {
            initPrgoress = 0.75f * opening->progress();
            co_await NextFrame();
        }
        if (!opening->bundle())
            XLogger::ERROR_Format("LuaLoader::LoadLuaAssetBundle. {0}", opening->error());
        m_ScriptsAssetBundle = opening->bundle();
        initPrgoress = 0.75f;
    }
    else if (LaunchMode::assetBundleMode)
    {
        m_ScriptsAssetBundle = OpenScriptBundle(path);
        XLogger::DEBUG_Format("LuaLoader::LoadLuaAssetBundle.  luaScript={0}", path);
        XLogger::INFO("loading code");
        initPrgoress = 0.75f;
        XLogger::INFO("loading code finish");
        if (!m_ScriptsAssetBundle)
        {
            m_error = Format("LuaLoader::LoadLuaAssetBundle. not exist luaScript={0}", path);
            XLogger::DEBUG(m_error);
            // The progress stays at 0.75 here, and the error is what ends the wait in
            // `LuaEnvironment::StartScripts`.
            co_return;
        }
    }

    // Cuts the extension, so "game.main.bytes" is kept as "game.main", the form in which scripts
    // ask for it.
    if (m_ScriptsAssetBundle)
        for (const std::string& name : m_ScriptsAssetBundle->names())
            m_ParentCode.insert(name.substr(0, name.rfind('.')));
    if (m_ParentCode.contains(c_Tempcode))
    {
        XLogger::INFO("loading tempcode");
        Ref<AssetRequest> loading = m_ScriptsAssetBundle->LoadAsync(c_Tempcode, ClassOf<TextAsset>());
        co_await loading;
        // A missing asset gives an empty string. The size passed to the copy below keeps the
        // signature from being written past the end of a short one. The signature replaces the
        // first bytes, and the length stays the same.
        std::string bytes = TakeBytes(loading->asset()).value_or("");
        // The overlay travels without the mark of a bundle.
        Bundle::c_signature.copy(bytes.data(), bytes.size());
        co_await NextFrame();
        Ref<BundleRequest> opening = Bundle::OpenBytesAsync(std::move(bytes));
        while (!opening->done())
        {
            initPrgoress = 0.75f + 0.24f * loading->progress();
            co_await NextFrame();
        }
        // A failed overlay is logged but does not stop the start: `m_TempcodeAssetBundle` stays
        // empty and `LoadFromBundles` then asks the script bundle for everything.
        if (!opening->bundle())
            XLogger::ERROR_Format("LuaLoader::LoadLuaAssetBundle. tempcode {0}", opening->error());
        m_TempcodeAssetBundle = opening->bundle();
    }

    // Just one bundle is asked: when there is an overlay, both libraries are taken from it and not
    // from the script bundle.
    if (Bundle* libraries = m_TempcodeAssetBundle ? m_TempcodeAssetBundle : m_ScriptsAssetBundle)
    {
        SportLibrary::sl = libraries->Load<SportLibrary>("SportLibrary");
        SensitiveLibrary::sl = libraries->Load<SensitiveLibrary>("SensitiveLibrary");
    }
    initPrgoress = 1;
    XLogger::INFO("code ready finish!");
}

void LuaLoader::Record(const std::string& name) const
{
    if (recordRequire)
        XLogger::RecordLog(LogFile(), name);
}

std::optional<std::string> LuaLoader::TakePreloaded(const std::string& name)
{
    // Takes the entry out of the map, so its memory goes with the first use. Lua keeps a loaded
    // module in `package.loaded` and does not ask for it again.
    auto node = m_Scripts.extract(name);
    return node ? std::optional(std::move(node.mapped())) : std::nullopt;
}

std::optional<std::string> LuaLoader::LoadFromBundles(std::string name)
{
    // Looked up before the name is changed, because `PreLoadScript` stores sources under the
    // spelling it was given.
    if (auto preloaded = TakePreloaded(name))
        return preloaded;
    name = LowerCase(std::move(name));
    // The script bundle wins for every name it lists, and other names go to the overlay. Without
    // an overlay all names go to the script bundle, which must be there; `LoadData` checks that
    // before it calls.
    bool isParents = !m_TempcodeAssetBundle || m_ParentCode.contains(name);
    Bundle& bundle = isParents ? *m_ScriptsAssetBundle : *m_TempcodeAssetBundle;
    Record(name);
    return TakeBytes(bundle.Load<TextAsset>(name));
}

std::optional<std::string> LuaLoader::LoadData(std::string& filepath)
{
    // A module missing from the bundles is not an error yet: the search goes on with the loose
    // files. `filepath` keeps the module's name when the bundles have it.
    if (!assetBundleModeLocalCode && m_ScriptsAssetBundle)
        if (auto source = LoadFromBundles(filepath))
            return source;
    Record(filepath);
    // Sources read ahead are stored under the dotted name, so it is saved before `filepath`
    // changes: "game.main" becomes the Lua folder followed by "game/main.lua".
    std::string name = filepath;
    std::replace(filepath.begin(), filepath.end(), '.', '/');
    filepath = LuaPath() + filepath + ".lua";
    if (auto preloaded = TakePreloaded(name))
        return preloaded;
    Result<std::string> source = Files::ReadBytes(filepath);
    return source ? std::optional(*std::move(source)) : std::nullopt;
}

void LuaLoader::AddPreLoadScript(std::string name)
{
    m_WaitLoadCodeNames.push_back(std::move(name));
    // One routine serves the whole queue. While it runs, a new name just joins the queue and is
    // found by its loop.
    if (!m_WaitLoadCoroutine)
        m_WaitLoadCoroutine = LuaEnvironment::Instance()->StartRoutine(PreLoadScript());
}

Ref<Routine> LuaLoader::PreLoadScript()
{
    const LuaTable loaded = LuaState::Get<LuaTable>("package.loaded");
    while (!m_WaitLoadCodeNames.empty())
    {
        // Spreads the reading over frames. As the queue is not empty at the start, the routine
        // also waits here before it can end, so `AddPreLoadScript` has stored it by the time the
        // last line clears it.
        co_await NextFrame();
        std::string name = std::move(m_WaitLoadCodeNames.front());
        m_WaitLoadCodeNames.pop_front();
        if (name.empty() || loaded.Contains(name))
            continue;

        std::optional<std::string> source;
        if (!assetBundleModeLocalCode && m_ScriptsAssetBundle)
        {
            Ref<AssetRequest> loading = m_ScriptsAssetBundle->LoadAsync(name, ClassOf<TextAsset>());
            co_await loading;
            // Scripts may have required the module during the wait. Its source is then dropped,
            // since nobody would fetch it from the store.
            source = TakeBytes(loading->asset());
            if (!source)
                XLogger::ERROR_Format("LuaLoader.PreLoadScript 不存在 {0}", name);
            else if (loaded.Contains(name)) // meanwhile
                source.reset();
        }
        else
        {
            // `LoadData` turns its argument into a path, so it gets a copy and `name` stays the
            // key.
            std::string path = name;
            source = LoadData(path);
        }
        // `emplace` does not replace a source that is still waiting, and the event is raised just
        // when one has been stored.
        if (source && m_Scripts.emplace(name, *std::move(source)).second)
            LuaEnvironment::onSyncScriptLoad.Raise(name);
    }
    m_WaitLoadCoroutine = nullptr;
}
