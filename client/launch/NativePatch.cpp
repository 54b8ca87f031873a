#include "client/launch/NativePatch.h"

#include "client/assets/AssetLoaderOptions.h"
#include "client/assets/AssetManager.h"
#include "client/core/AssetDefine.h"
#include "client/core/LocalPrefs.h"
#include "client/core/Split.h"
#include "client/core/TimerManager.h"
#include "client/core/UpdateConst.h"
#include "client/core/XFileUtility.h"
#include "client/core/XLogger.h"
#include "client/launch/UpdateUtility.h"
#include "client/platform/XMobileUtility.h"
#include "engine/assets/Bundle.h"
#include "engine/assets/TextAsset.h"
#include "engine/assets/WebRequest.h"
#include "engine/device/Bootstrap.h"
#include "engine/device/Device.h"
#include "engine/io/Files.h"
#include "engine/io/OrThrow.h"
#include "engine/objects/Log.h"

using AssetManagement::AssetDefine;

namespace
{
constexpr const char* c_pendingKey = "NATCODE_PENDING"; ///< preference: path and digest of the bundle
constexpr const char* c_library = "libvirad.so";
constexpr const char* c_dataFolder = "assets_bin_Data/";
constexpr const char* c_runtimeCache = "/runtime_cache";

std::string Suffix()
{
    return Device::facts.engineVersion == NEW_PATCH_ENGINE ? "_new" : "";
}

std::string PathOf(const XAssetsFiles::FileStruct& patch)
{
    return AssetDefine::ExternalSDCardsPath() + patch.path;
}

std::string MarkOf(const XAssetsFiles::FileStruct& patch)
{
    return patch.path + "=" + patch.md5;
}

void Unpack(Bundle& bundle, const std::string& folder)
{
    const std::string& processor = Bootstrap::get_arch_abi();
    Log::Info("api 获取当前架构" + processor);
    for (const std::string& listed : bundle.names())
    {
        TextAsset* asset = bundle.Load<TextAsset>(listed);
        if (!asset)
            continue;
        const std::string name = asset->name();
        std::string target;
        if (name.find(c_library) == std::string::npos)
            target = OrThrow(Files::Join(folder + c_dataFolder, name));
        else if (name.find(processor) != std::string::npos)
        {
            target = folder + c_library + ".new";
            Log::Info("so保存路径：" + target + " 当前文件： " + name);
        }
        if (!target.empty())
        {
            const Files::Privilege own;
            XFileUtility::WriteBytes(target, asset->bytes());
        }
        DestroyNow(asset);
    }
}

/// Checks what was unpacked. Each line of the list is "path=digest".
void Check(const std::string& folder, std::string_view digests)
{
    const std::string library = folder + c_library + ".new";
    bool isLibraryListed = false;
    for (std::string_view line : Split(digests, '\n'))
    {
        if (line.ends_with('\r'))
            line.remove_suffix(1);
        if (line.empty())
            continue;
        const std::size_t mark = line.find('=');
        const std::string path = OrThrow(Files::Join(folder, line.substr(0, mark)));
        const std::string_view expected = mark == line.npos ? "" : line.substr(mark + 1);
        if (!Files::Exists(path))
            throw std::runtime_error("路径不存在:" + path);
        const std::string digest = XFileUtility::FileMd5(path);
        if (digest != expected)
            throw std::runtime_error(
                Format("md5对不上: path = {0},fileMd5 = {1},md5 = {2}", path, digest, expected));
        isLibraryListed |= path == library;
    }
    if (!isLibraryListed)
        throw std::runtime_error("The list of digests does not name " + library);
}

/// The code that runs now may lie in the folder, so it stays until the new one is complete and checked.
void Replace(const std::string& folder, Bundle& bundle)
{
    const std::string made = folder.substr(0, folder.size() - 1) + ".new/";
    UpdateUtility::DeleteDirectory(made);
    try
    {
        Unpack(bundle, made);
        Check(made, XAssetsFiles::s_natcodeMd5);
        const Files::Privilege own;
        OrThrow(Files::DeleteTree(folder));
        OrThrow(Files::Move(made, folder));
    }
    catch (const std::exception&)
    {
        UpdateUtility::DeleteDirectory(made);
        throw;
    }
}

void ClearRuntimeCache()
{
    const std::string cache = AssetDefine::persistentDataPath() + c_runtimeCache;
    Log::Info("cacheDir=" + cache);
    if (Files::FolderExists(cache))
        UpdateUtility::DeleteDirectory(cache);
    else
        Log::Warning("There is no runtime cache in " + cache);
}

/// Only phones start a program again by themselves; elsewhere the player does.
void Restart()
{
    const bool isPhone = Device::facts.platform == Platform::Android;
    if (!isPhone || !Log::Guard([] { XMobileUtility::RestartApplication(); }))
        TimerManager::AddCoroutine(UpdateUtility::CloseApplication());
}
} // namespace

std::string NativePatch::BundleName()
{
    return Format("00/00000000000000000000000000000002_{0}{1}.asset", Bootstrap::get_arch_abi(), Suffix());
}

void NativePatch::Expect(const FileStruct& patch)
{
    LocalPrefs::SetString(c_pendingKey, MarkOf(patch));
    LocalPrefs::Save();
}

bool NativePatch::IsPending(const FileStruct& patch)
{
    return LocalPrefs::GetString(c_pendingKey) == MarkOf(patch) && Files::Exists(PathOf(patch));
}

Result<void> NativePatch::Forget()
{
    LocalPrefs::DeleteKey(c_pendingKey);
    return Preferences::Save();
}

Ref<Routine> NativePatch::Install(Ref<FileStruct> patch, bool isFirstAttempt)
{
    const std::string address = AssetManagement::AssetManager::Instance()->options().GetAssetDownloadUrl(
        Format("00/natcode_md5_{0}{1}.txt", Bootstrap::get_arch_abi(), Suffix()));
    for (;;)
    {
        co_await DownloadDigests(address + "?v=" + patch->md5);
        const Result<void> installed =
            XAssetsFiles::s_natcodeMd5.empty() ? Failure{address} : NewInitNatcode(*patch);
        if (installed)
            co_return;
        XLogger::ERROR_Format("UpdateUtility::InitDll error:{0}", installed.error());
        if (!std::exchange(isFirstAttempt, false))
            co_return;
        co_await UpdateUtility::Ask(Format(UpdateConst::GetLanguage(13013), installed.error()), 11304);
    }
}

Ref<Routine> NativePatch::DownloadDigests(std::string address)
{
    XAssetsFiles::s_natcodeMd5.clear();
    const Ref<WebRequest> request = WebRequest::Get(address);
    co_await UpdateUtility::Fetch(request);
    if (request->error().empty())
    {
        XAssetsFiles::s_natcodeMd5 = request->text();
        Log::Info("下载 s_natcodeMd5 成功");
    }
    else
        XLogger::ERROR_Format("LaunchUpdate::CheckRemoteVersionCoroutine() remote version download error ! "
                              "remoteVerUrl={0} error={1} url={2}",
                              address, request->error(), address);
    request->Dispose();
}

Result<void> NativePatch::NewInitNatcode(const FileStruct& patch)
try
{
    const std::string file = PathOf(patch);
    if (!Files::Exists(file))
        return Failure{file + " -- 不存在 InitNatcode"};
    if (XFileUtility::FileMd5(file) != patch.md5)
    {
        // The next start downloads it again.
        OrThrow(Files::Delete(file));
        return Failure{file + " is damaged"};
    }

    const Result<Ref<Bundle>> bundle = Bundle::Open(file);
    if (!bundle)
        return Failure{bundle.error()};
    const std::string& folder = AssetDefine::RuntimePatchPath();
    Replace(folder, **bundle);
    (*bundle)->Unload(true);

    const std::string refusal = Bootstrap::use_data_dir(folder, "");
    Log::Info("use_data_dir 2----------------");
    // If this is not stored, the next start would install and restart again, without end.
    OrThrow(Forget());
    if (!refusal.empty())
    {
        Log::Error(refusal);
        return {};
    }
    ClearRuntimeCache();
    Restart();
    return {};
}
catch (const std::exception& error)
{
    return Failure{error.what()};
}
