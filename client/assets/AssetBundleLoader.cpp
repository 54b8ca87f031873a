/*
 * Opens one bundle from a saved file, from the package or after a download. Update starts the
 * attempts and watches a download; IsDone watches the file being opened and, if no bundle comes of
 * it, switches to the next source. A finished download opens nothing itself: it lets Update run
 * ExecuteLoader once more, which then finds the saved file. Both methods therefore have to be
 * called again and again. Any text in m_Error ends the work.
 */
#include "client/assets/AssetBundleLoader.h"

#include "client/assets/AssetBundleManager.h"
#include "client/assets/AssetConvertManager.h"
#include "client/assets/AssetManager.h"
#include "client/core/XConfig.h"
#include "client/core/XFileUtility.h"
#include "client/core/XLogger.h"
#include "engine/io/Files.h"
#include "engine/objects/Clock.h"

using namespace AssetManagement;

namespace
{
// Indexed by the value of the type, so the names must keep the order of LoaderType.
const char* NameOf(AssetBundleLoader::LoaderType type)
{
    static constexpr const char* c_names[] = {"None", "Buidling", "LocalSave", "Download"};
    return c_names[static_cast<int>(type)];
}
} // namespace

AssetBundleLoader::AssetBundleLoader(std::string name)
    : m_AssetBundleName(std::move(name))
    , m_Priority(m_AssetBundleName.starts_with("01") ? 512 : -1) // the interface
{
}

Bundle* AssetBundleLoader::assetBundle() const
{
    return m_AssetBundleCreateRequest ? m_AssetBundleCreateRequest->bundle() : nullptr;
}

std::int64_t AssetBundleLoader::GetDownloadReceivedBytes() const
{
    return isDownloaderType() && m_AssetBundleDownloader ? m_AssetBundleDownloader->GetReceivedBytes() : 0;
}

void AssetBundleLoader::Update()
{
    if (!m_Error.empty() || Clock::realTime() < notBefore || !CehckedDownloader())
        return;
    // Set anew for the attempt after a download, so that loadTime covers the opening alone.
    startTime = Clock::realTime();
    m_Loading = true;
    ExecuteLoader(false);
}

// Tells whether ExecuteLoader may run: before the first attempt, and once more when a download has
// ended well.
bool AssetBundleLoader::CehckedDownloader()
{
    if (!m_Loading)
        return true;
    // Loading without a downloader means that a file is being opened, which is up to IsDone.
    if (!m_AssetBundleDownloader)
        return false;
    // An aborted download is no error: it is asked for again.
    if (m_AssetBundleDownloader->IsAborted())
    {
        StartDownload();
        return false;
    }
    if (std::string error = m_AssetBundleDownloader->Error(); !error.empty())
    {
        m_Error = Format("AssetBundleDownloader error {0}", error);
        m_AssetBundleDownloader = nullptr;
        return false;
    }
    if (!m_AssetBundleDownloader->IsDone())
        return false;
    AssetBundleManager::Instance()->GetAssetBundleLoadInfo(m_AssetBundleName).downloadTime =
        static_cast<float>(Clock::realTime() - startDownloadTime);
    m_AssetBundleDownloader = nullptr;
    m_Downloaded = true;
    return true;
}

// At first the source is chosen in a fixed order: a saved file goes before the package, and the
// package before a download. In a correction CorrectionOfError has already chosen, and only a
// missing saved file changes that to a download.
void AssetBundleLoader::ExecuteLoader(bool correctionOfError)
{
    const AssetLoaderOptions& options = AssetManager::Instance()->options();
    std::string path = options.GetAssetDownloadSavePath(m_AssetBundleName);
    const bool isSaved = Files::Exists(path);
    if (correctionOfError)
    {
        if (m_LoaderType == LoaderType::LocalSave && !isSaved)
            m_LoaderType = LoaderType::Download;
    }
    else if (isSaved)
        m_LoaderType = LoaderType::LocalSave;
    else if (options.GetAssetBundleIsBuildin(m_AssetBundleName))
    {
        m_LoaderType = LoaderType::Buidling;
        std::string converted = AssetConvertManager::Instance()->GetConvertPath(m_AssetBundleName);
        m_isconvert = !converted.empty();
        path = options.GetBuildinAssetPath(m_isconvert ? converted : m_AssetBundleName);
    }
    else if (options.GetAssetBundleIsNeeedDownload(m_AssetBundleName))
        m_LoaderType = LoaderType::Download;

    switch (m_LoaderType)
    {
    case LoaderType::None:
        m_Error = Format("AssetBundleLoader::Update Unsigned condition loading {0}", m_AssetBundleName);
        XLogger::WARNING(m_Error);
        break;
    case LoaderType::Buidling:
        ReadBuilding(path);
        break;
    case LoaderType::LocalSave:
        m_AssetBundleCreateRequest = Bundle::OpenAsync(path, options.GetAssetBundleCrc(m_AssetBundleName));
        break;
    case LoaderType::Download:
        StartDownload();
        break;
    }
}

void AssetBundleLoader::StartDownload()
{
    // One finished download is the limit. If the bundle still cannot be opened after it, the
    // loader ends with an error instead of downloading in a circle.
    if (m_Downloaded)
    {
        m_Error = NullError;
        return;
    }
    // Later requests get a higher priority: 1059 after 60 seconds of game time, 1060 a second
    // later.
    startDownloadTime = Clock::realTime();
    m_AssetBundleDownloader =
        BundleDownload::Start(m_AssetBundleName, static_cast<std::int32_t>(Clock::gameTime()) + 999);
    if (!m_AssetBundleDownloader)
        m_Error = Format("AssetBundleDownloader error {0}", "nothing can download " + m_AssetBundleName);
}

void AssetBundleLoader::ReadBuilding(const std::string& path)
{
    if (XConfig::s_DefaultConfig && XConfig::s_DefaultConfig->m_usePAD)
    {
        if (!s_playAssetPackRequest)
            m_Loading = false; // the store has not answered yet: the next step tries again
        else if (s_playAssetPackRequest->error() != AssetPackRequest::None)
            m_Error = Format("AssetPack error {0}", s_playAssetPackRequest->error());
        else
            m_AssetBundleCreateRequest = Bundle::OpenAsync(s_playAssetPackRequest->PathOf(m_AssetBundleName));
        return;
    }
    // A file without a mask is opened straight from its path. A masked one has to be read into
    // memory as a whole and unmasked first.
    const std::int64_t mask = AssetConvertManager::Instance()->GetAssetmodifyRecord(m_AssetBundleName);
    if (mask == 0)
    {
        m_AssetBundleCreateRequest =
            Bundle::OpenAsync(path, AssetManager::Instance()->options().GetAssetBundleCrc(m_AssetBundleName));
        return;
    }
    std::string bytes;
    // A failed read leaves bytes empty. The request then ends without a bundle, and IsDone goes on
    // to the next source.
    if (Result<std::string> read = XFileUtility::ReadPackage(path))
        bytes = std::move(*read);
    XFileUtility::Mask(bytes, mask);
    m_AssetBundleCreateRequest = Bundle::OpenBytesAsync(std::move(bytes)); // no bytes are no bundle
}

// Not a mere query: it may start another source and writes the load time. It is also true after a
// failure, so callers have to look at Error() as well.
bool AssetBundleLoader::IsDone()
{
    if (delayTest > 0 && Clock::realTime() - startTime < delayTest)
        return false;
    if (m_Finished || !m_Error.empty())
        return true;
    if (!m_AssetBundleCreateRequest || !m_AssetBundleCreateRequest->done())
        return false;
    // True only if the next source has failed at once; otherwise the loader is busy again.
    if (!assetBundle())
        return CorrectionOfError();
    m_Finished = true;
    if (m_CorrectionOfError)
        XLogger::ReportException(
            "本地文件修复成功",
            Format("m_LoaderType={0}  assetBundleName={1}", NameOf(m_LoaderType), m_AssetBundleName), "");
    auto& info = AssetBundleManager::Instance()->GetAssetBundleLoadInfo(m_AssetBundleName);
    // Only the first load of a bundle is recorded; later ones leave the time as it is.
    if (info.loadTime <= 0)
        info.loadTime = static_cast<float>(Clock::realTime() - startTime);
    return true;
}

bool AssetBundleLoader::CorrectionOfError()
{
    m_CorrectionOfError = true;
    if (m_isconvert)
        XLogger::ERROR_Format("Convert转换路径加载失败{0} to {1}", m_AssetBundleName,
                              AssetConvertManager::Instance()->GetConvertPath(m_AssetBundleName));
    else
        XLogger::ERROR_Format("本地文件异常修复 m_LoaderType={0}  assetBundleName={1}", NameOf(m_LoaderType),
                              m_AssetBundleName);
    // Cleared after the message above, which still needs it.
    m_isconvert = false;
    m_AssetBundleCreateRequest = nullptr;
    // The package is followed by the saved file, and that by a download. A packaged bundle without
    // a saved copy goes straight to the download, as ExecuteLoader finds no file.
    m_LoaderType = m_LoaderType == LoaderType::Buidling ? LoaderType::LocalSave : LoaderType::Download;
    ExecuteLoader(true);
    return !m_Error.empty();
}

float AssetBundleLoader::GetProgress()
{
    if (IsDone())
        return 1;
    // A download fills just the first half: 0.8 of the bytes show as 0.4.
    if (isDownloaderType())
        return m_AssetBundleDownloader ? m_AssetBundleDownloader->GetProgress() * 0.5f : 0;
    return m_AssetBundleCreateRequest ? m_AssetBundleCreateRequest->progress() : 0;
}

std::string AssetBundleLoader::Error() const
{
    // Holds between the end of a request without a bundle and the next IsDone(), which drops that
    // request and tries another source.
    if (m_Error.empty() && m_AssetBundleCreateRequest && m_AssetBundleCreateRequest->done() && !assetBundle())
        return NullError;
    return m_Error;
}

void AssetBundleLoader::Dispose()
{
    m_AssetBundleName.clear();
    m_AssetBundleCreateRequest = nullptr;
    m_AssetBundleDownloader = nullptr;
}
