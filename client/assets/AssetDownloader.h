#pragma once

#include "client/assets/BundleDownload.h"
#include "engine/assets/WebRequest.h"
#include "engine/objects/Action.h"

namespace AssetManagement
{
class AssetLoaderOptions;

/// Downloads a content file from the content server. The download manager lists it by its asset path, so that
/// a path never has two downloads, and updates it once a frame.
class AssetDownloader : public BundleDownload
{
    REGISTERED(AssetDownloader)

public:
    enum class State : std::int32_t
    {
        None = 0,
        Processing = 1,
        Error = 2,
        ErrorMd5 = 3,
        Pause = 4,
        Abort = 5,
        Done = 6,
        ReStart = 7
    };

    Action<> onComplete; ///< raised by the download manager, like the next
    Action<> onProgress;
    std::int64_t advancedFrame = -1; ///< last update by the download manager
    bool isBack = false;             ///< background download; for the developer tools, like the next
    bool isTimeout = false;          ///< has exceeded its time limit

    const std::string& WebUrl() const { return m_WebUrl; }
    std::string Error() const override { return m_Error; }
    float Timeout() const { return m_Timeout; }
    std::int32_t Priority() const { return m_Priority; } ///< higher ones go first
    void setPriority(std::int32_t priority) { m_Priority = priority; }
    const std::string& AssetBundleName() const { return m_AssetBundleName; }
    State state() const { return m_State; }
    WebRequest* EngineWebRequest() const { return m_EngineWebRequest; }
    std::int32_t secondByte() const { return m_secondByte; } ///< bytes per second
    std::int32_t bytesReceived() const { return m_bytesReceived; }

    bool IsLoading() const { return m_State == State::Processing; }
    bool IsPause() const { return m_State == State::Pause; }
    bool IsAbort() const { return m_State == State::Abort; }
    bool IsAborted() const override { return IsAbort(); }
    std::int64_t GetReceivedBytes() const override { return m_bytesReceived; }

    bool IsDone() override; ///< after success or failure: see `Error`
    void Update() override;
    void Dispose() override; ///< stops it; it can be started again
    virtual std::int32_t totalByteSize() const { return 0; }
    void Start();
    void Pause() { Stop(State::Pause); }
    void Abort() { Stop(State::Abort); }
    /// Stops a download that has not begun.
    void Withdraw();

    /// Updates a download that runs ahead of the queue. True once it has finished or failed.
    virtual bool AdvanceAhead() { return false; }

    /// As if new, for one that is asked for again after it ended.
    void Renew();

protected:
    /// Creates the transfer and starts it.
    virtual void InitResetWebRequest() = 0;
    /// Called in each frame while it runs.
    virtual void DoLoadingUpdate() = 0;
    /// Stops the transfer, if there is one.
    virtual void StopTransfer();
    /// Name of the class for the log.
    virtual std::string_view LogName() const { return "AssetDownloader"; }
    void Fail(State state, std::string error);

    static AssetLoaderOptions& Options();
    /// Takes the addresses from the options.
    void SetSource(const std::string& assetPath, bool withSpare, std::int32_t timeout);

    std::string m_WebUrl;
    std::string m_WebUrl2;
    std::string m_Error;
    float m_Timeout = 0;
    std::int32_t m_Priority = 0;
    std::string m_AssetBundleName;
    State m_State = State::None;
    Ref<WebRequest> m_EngineWebRequest;
    std::int32_t m_secondByte = 0;
    std::int32_t m_bytesReceived = 0;

private:
    void Stop(State state);
};

} // namespace AssetManagement
