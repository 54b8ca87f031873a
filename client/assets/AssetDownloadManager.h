#pragma once

#include "client/assets/AssetDownloader.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"

namespace AssetManagement
{

/// Runs every download of content files: one for each asset path, the most urgent first, a few at a time.
class AssetDownloadManager : public Component
{
    REGISTERED(AssetDownloadManager)

public:
    using Loaders = std::unordered_map<std::string, Ref<AssetDownloader>>;

    static inline State<bool> LogEnabled = false;           ///< warnings of the downloaders
    static inline State<std::int32_t> DefBufferSize = 1024; ///< bytes that a file downloader takes at once
    static inline State<bool> UseNewDownloadQueue = true;   ///< for scripts

    /// Made with the asset manager.
    static Ref<AssetDownloadManager> Instance() { return m_Instance; }

    Action<AssetDownloader*> onProgress; ///< each frame for each download that runs
    Action<AssetDownloader*> onComplete; ///< it came, failed or was broken off

    /// The downloader under this path, made and queued when there is none. None when it is of another kind.
    template <class T>
    Ref<T> GetDownloadInstance(const std::string& assetPath, std::int32_t priority = 0)
    {
        return dynamic_cast<T*>(
            Register(assetPath, priority, []() -> Ref<AssetDownloader> { return New<T>(); }).get());
    }
    /// Starts a download again that was broken off, at once. None when there is no such one.
    Ref<AssetDownloader> RecoverAbort(const std::string& assetPath);

    /// Breaks a download off, also one that has not begun, unless something more urgent has asked for it.
    void Abort(const std::string& assetPath, std::int32_t priority);
    /// Takes this one on when the path is asked for, if somebody still refers to it.
    void ExpectAhead(const std::string& assetPath, const Ref<AssetDownloader>& loader);

    // By asset path.
    const std::vector<std::string>& DownloadingKeys() const { return m_DownloadingKeys; }       ///< all
    const std::vector<std::string>& CurDownloadingKeys() const { return m_CurDownloadingKeys; } ///< running
    const Loaders& Downloading() const { return m_Downloading; }
    const Loaders& Aborting() const { return m_Aborting; }
    const std::unordered_map<std::string, std::string>& AllError() const { return m_AllError; }

    bool IsPause() const { return m_IsPause; }
    std::int32_t secondByte() const { return m_SecondByte; } ///< bytes a second, of all together
    // Of the downloads that ended well.
    std::int64_t totalByteSize() const { return m_TotalByteSize; }
    std::int32_t downloadTotalCount() const { return m_DownloadTotalCount; }
    const std::vector<std::string>& alreadyDownlaod() const { return m_AlreadyDownlaod; } ///< their addresses

    // The most at once; -1 for no limit.
    std::int32_t MaxDownLoaderCount() const;
    std::int32_t MaxLaunchDownLoaderCount() const; ///< for the queues of the launch

protected:
    void OnCreate() override;
    void Update() override;

private:
    Ref<AssetDownloader> Register(const std::string& assetPath, std::int32_t priority,
                                  Ref<AssetDownloader> (*make)());
    /// None only for a key that a script has meddled with: it sees the lists themselves.
    AssetDownloader* Find(const std::string& key) const;
    void Sort();
    void Promote();
    void Advance(const std::string& key); ///< of a running one
    void Finish(const std::string& key);

    static inline State<Ref<AssetDownloadManager>> m_Instance;

    std::vector<std::string> m_DownloadingKeys;
    std::vector<std::string> m_CurDownloadingKeys;
    Loaders m_Downloading;
    Loaders m_Aborting;
    std::unordered_map<std::string, Weak<AssetDownloader>> m_Ahead;
    std::unordered_map<std::string, std::string> m_AllError;
    std::vector<std::string> m_AlreadyDownlaod;
    std::vector<std::string> m_TempList; ///< ended in this frame
    std::string m_Advancing;             ///< a copy of the key, since callbacks may change the lists
    std::int32_t m_SecondByte = 0;
    std::int64_t m_TotalByteSize = 0;
    std::int32_t m_DownloadTotalCount = 0;
    bool m_SortFlag = false;
    bool m_IsPause = false;
};

} // namespace AssetManagement
