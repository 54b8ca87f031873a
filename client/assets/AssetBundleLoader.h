#pragma once

#include "client/assets/BundleDownload.h"
#include "engine/assets/Bundle.h"
#include "engine/device/AssetPackRequest.h"
#include "engine/objects/State.h"

namespace AssetManagement
{

/// Reads a bundle: the saved copy, else the one in the package, else a new download. Falls back to the next
/// of these when a copy cannot be read.
class AssetBundleLoader : public AssetLoader
{
public:
    enum class LoaderType
    {
        None,
        Buidling,
        LocalSave,
        Download
    };

    static constexpr const char* NullError = "AssetBundle is Null";
    /// For bundles that the app store delivers separately; set once it has answered.
    static inline State<Ref<AssetPackRequest>> s_playAssetPackRequest;
    /// Seconds by which tests of loading screens delay every bundle.
    static inline State<float> delayTest = 0;

    explicit AssetBundleLoader(std::string name);

    const std::string& assetBundleName() const { return m_AssetBundleName; }
    bool isDownloaderType() const { return m_LoaderType == LoaderType::Download; }
    bool isLoading() const { return m_Loading; }
    bool correctionOfError() const { return m_CorrectionOfError; }
    /// Null until it is read.
    Bundle* assetBundle() const;
    /// Bundles that are being read already come first.
    std::int32_t priority() const { return m_Loading ? 65535 : m_Priority; }
    void setPriority(std::int32_t priority) { m_Priority = priority; }
    std::int64_t GetDownloadReceivedBytes() const;

    float GetProgress() override;
    void Update() override;
    bool IsDone() override;
    std::string Error() const override;
    void Dispose() override;

    bool hasCounted = false; ///< whether what it needs has been counted for it
    double notBefore = 0;    ///< real time, as the next; it begins no earlier
    double startTime = 0;
    double startDownloadTime = 0;

private:
    /// False while there is nothing to read yet.
    bool CehckedDownloader();
    void ExecuteLoader(bool correctionOfError);
    void StartDownload();
    void ReadBuilding(const std::string& path);
    /// Continues with the next copy. True after the last one.
    bool CorrectionOfError();

    std::string m_AssetBundleName;
    LoaderType m_LoaderType = LoaderType::None;
    std::string m_Error;
    std::int32_t m_Priority;
    bool m_Loading = false;
    bool m_CorrectionOfError = false;
    bool m_isconvert = false;  ///< read from a path of the conversion table
    bool m_Downloaded = false; ///< a second download would bring the same file
    bool m_Finished = false;
    Ref<BundleRequest> m_AssetBundleCreateRequest;
    Ref<BundleDownload> m_AssetBundleDownloader;
};

} // namespace AssetManagement
