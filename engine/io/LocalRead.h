#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <string>

/// Reads local files beside the main thread. Main thread only.
///
/// In step with the frames, a read that starts in one is complete in the next, since the main thread then does it
/// itself or waits for it: so runs without a window are always the same. Out of step no frame waits for the disk.
class LocalRead
{
public:
    static void SetDeterministic(bool isDeterministic); ///< at first they are
    static bool isDeterministic();

    /// `read` runs on a pool thread or, when someone waits for it, on the main thread. Then `done` runs on the
    /// main thread with its posted work.
    static std::shared_ptr<LocalRead> Start(std::string path, std::function<void()> read,
                                            std::function<void()> done);

    void Finish(); ///< now, within this call, even if it is held

    /// For tests: reads whose path contains the text stay incomplete until they are let go.
    static void Hold(std::string partOfPath);
    static void LetGo();

private:
    void Read() { std::call_once(m_once, m_read); }

    std::string m_path;
    std::function<void()> m_read;
    std::function<void()> m_done;
    std::once_flag m_once;
};
