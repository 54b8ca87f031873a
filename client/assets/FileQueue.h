#pragma once

#include "client/assets/AssetBundleDownloader.h"
#include "engine/objects/Action.h"
#include "engine/objects/Component.h"

namespace AssetManagement
{

/// Measures how long something takes.
class Stopwatch : public Counted
{
    REGISTERED(Stopwatch)

public:
    Stopwatch();
    double seconds() const;

private:
    double m_start;
};

/// What the download queues have in common: a list of files in order of priority, and what became of it.
class FileQueue : public Component
{
    REGISTERED(FileQueue)

public:
    using FileStruct = XAssetsFiles::FileStruct;
    using FileList = std::vector<Ref<FileStruct>>;

    /// A failed file stops the queue until it is started again; else it is passed over.
    bool errorPause = false;
    Action<> onProgress;
    Action<> onComplete;
    Ref<Stopwatch> m_Stopwatch;          ///< since the last start
    std::vector<std::string> exJoinList; ///< paths of files that someone else has downloaded

    /// Includes the received part of running downloads.
    virtual std::int64_t bytesReceived() const { return m_BytesReceived; }
    void setBytesReceived(std::int64_t bytes) { m_BytesReceived = bytes; }
    std::int64_t bytesTotal() const { return m_bytesTotal; }
    std::int64_t bytesReceivedError() const { return m_bytesReceivedError; }
    std::int64_t downloadSpeed() const; ///< bytes a second
    float progress() const;             ///< from 0 to 1

    const FileList& currentFiles() const { return m_currentFiles; }
    /// The last one handed out; -1 before the first.
    std::int32_t currentFileIdx() const { return m_currentFileIdx; }
    std::int32_t totalFileCount() const { return static_cast<std::int32_t>(m_currentFiles.size()); }
    const std::string& error() const { return m_error; } ///< one line for each
    const std::unordered_map<std::string, std::string>& errors() const { return m_errors; } ///< by path
    std::int32_t errorCount() const { return static_cast<std::int32_t>(m_errors.size()); }
    bool isDone() const { return m_isDone; }
    bool isPause() const { return m_isPause; }
    bool isRuning() const { return m_isRunning; }

    /// Also goes on after a pause.
    virtual void StartDownload(std::int8_t tag = -1);
    void Pause();

protected:
    virtual void RecalcInit();
    /// Adds files to a running list; files that wait in it already stay one entry.
    void RecalcInitAdd(const FileList& files);
    /// Files that are handed out and not done.
    virtual FileList OpenFiles() const = 0;
    virtual void PauseCurDownload() = 0;
    virtual void DownLoadNext() = 0;

    void Update() override;
    void OnDestroy() override;

    bool IsExtra(const std::string& path) const;
    bool AddExtra(const std::string& path); ///< false if it is one already
    bool HasNext() const { return m_currentFileIdx + 1 < totalFileCount(); }
    FileList::iterator FirstWaiting();
    void Complete();
    /// The first one of a path stays.
    void AddError(const std::string& path, const std::string& error) { m_errors.emplace(path, error); }
    /// True if the queue goes on without the file.
    bool HandleError(const FileStruct& file, const std::string& error);

    FileList m_currentFiles;
    std::int64_t m_BytesReceived = 0; ///< of the files that are done
    std::int32_t m_currentFileIdx = -1;

private:
    void FetchAhead();

    std::unordered_map<std::string, Ref<AssetBundleDownloader>>
        m_ahead; ///< next files that travel already, by path
    std::int64_t m_bytesTotal = 0;
    std::int64_t m_bytesReceivedError = 0;
    std::string m_error;
    std::unordered_map<std::string, std::string> m_errors;
    bool m_isDone = false;
    bool m_isPause = false;
    bool m_isRunning = false;
};

} // namespace AssetManagement
