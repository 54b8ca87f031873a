#pragma once

#include "client/assets/AssetDownloader.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"

namespace AssetManagement
{

/// Runs all downloads of content files: one per asset path, highest priority first, a few at a time.
class AssetDownloadManager : public Component
{
    REGISTERED(AssetDownloadManager)

public:
    using Loaders = std::unordered_map<std::string, Ref<AssetDownloader>>;

    static inline State<bool> LogEnabled = false;           ///< logs warnings of the downloaders
    static inline State<std::int32_t> DefBufferSize = 1024; ///< read buffer of a file downloader, in bytes
    static inline State<bool> UseNewDownloadQueue = true;   ///< for scripts

    /// Created with the asset manager, and again after a script has ended it.
    static Ref<AssetDownloadManager> Instance();
    static bool exists() { return m_Instance; }

    Action<AssetDownloader*> onProgress; ///< in each frame, for each running download
    Action<AssetDownloader*> onComplete; ///< after success, failure or an abort

    /// Returns the downloader of this path, created and queued if necessary. Null when it is of another type.
    template <class T>
    Ref<T> GetDownloadInstance(const std::string& assetPath, std::int32_t priority = 0)
    {
        return dynamic_cast<T*>(
            Register(assetPath, priority, []() -> Ref<AssetDownloader> { return New<T>(); }).get());
    }
    /// Restarts an aborted download at once. Null when there is none.
    Ref<AssetDownloader> RecoverAbort(const std::string& assetPath);

    /// Aborts a download, even a queued one, unless it was requested with a higher priority.
    void Abort(const std::string& assetPath, std::int32_t priority);
    /// Uses this downloader when the path is requested, if references to it are left.
    void ExpectAhead(const std::string& assetPath, const Ref<AssetDownloader>& loader);

    // By asset path:
    const std::vector<std::string>& DownloadingKeys() const { return m_DownloadingKeys; }       ///< all
    const std::vector<std::string>& CurDownloadingKeys() const { return m_CurDownloadingKeys; } ///< running
    const Loaders& Downloading() const { return m_Downloading; }
    const Loaders& Aborting() const { return m_Aborting; }
    const std::unordered_map<std::string, std::string>& AllError() const { return m_AllError; }

    bool IsPause() const { return m_IsPause; }
    std::int32_t secondByte() const { return m_SecondByte; } ///< bytes per second, of all downloads
    // Of successful downloads:
    std::int64_t totalByteSize() const { return m_TotalByteSize; }
    std::int32_t downloadTotalCount() const { return m_DownloadTotalCount; }
    const std::vector<std::string>& alreadyDownlaod() const { return m_AlreadyDownlaod; } ///< their addresses

    // Maximum number at once; -1 for no limit.
    std::int32_t MaxDownLoaderCount() const;
    std::int32_t MaxLaunchDownLoaderCount() const; ///< for the queues of the launcher

protected:
    void OnCreate() override;
    void Update() override;

private:
    Ref<AssetDownloader> Register(const std::string& assetPath, std::int32_t priority,
                                  Ref<AssetDownloader> (*make)());
    /// Null only for a key that a script has changed: it can access the lists.
    AssetDownloader* Find(const std::string& key) const;
    void Sort();
    void Promote();
    void Advance(const std::string& key); ///< updates a running one
    void Finish(const std::string& key);

    static inline State<Ref<AssetDownloadManager>> m_Instance;

    std::vector<std::string> m_DownloadingKeys;
    std::vector<std::string> m_CurDownloadingKeys;
    Loaders m_Downloading;
    Loaders m_Aborting;
    std::unordered_map<std::string, Weak<AssetDownloader>> m_Ahead;
    std::unordered_map<std::string, std::string> m_AllError;
    std::vector<std::string> m_AlreadyDownlaod;
    std::vector<std::string> m_TempList; ///< completed in this frame
    std::string m_Advancing;             ///< copy of the key, since callbacks may change the lists
    std::int32_t m_SecondByte = 0;
    std::int64_t m_TotalByteSize = 0;
    std::int32_t m_DownloadTotalCount = 0;
    bool m_SortFlag = false;
    bool m_IsPause = false;
};

} // namespace AssetManagement
