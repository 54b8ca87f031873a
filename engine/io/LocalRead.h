#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <string>

/// Reads local files on worker threads. Main thread only.
///
/// While deterministic, a read that starts in one frame is complete in the next: the main thread waits for it
/// or does it itself, so that runs without a window are always the same. Otherwise no frame waits.
class LocalRead
{
public:
    static void SetDeterministic(bool isDeterministic); ///< on by default
    static bool isDeterministic();

    /// Runs `read` on a pool thread or, when a caller waits for it, on the main thread. Then `done` runs on
    /// the main thread with its posted work.
    static std::shared_ptr<LocalRead> Start(std::string path, std::function<void()> read,
                                            std::function<void()> done);

    void Finish(); ///< completes the read within this call, even if it is held

    /// For tests: reads whose path contains the text stay incomplete until they are released.
    static void Hold(std::string partOfPath);
    static void LetGo();

private:
    void Read() { std::call_once(m_once, m_read); }

    std::string m_path;
    std::function<void()> m_read;
    std::function<void()> m_done;
    std::once_flag m_once;
};
