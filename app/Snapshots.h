#pragma once

#include "app/Options.h"
#include "engine/objects/Log.h"

/// Saves the frames that were asked for on the command line.
class Snapshots
{
public:
    explicit Snapshots(const std::vector<Options::Picture>& wanted);
    ~Snapshots();
    Snapshots(const Snapshots&) = delete;

    /// Whether the frame that begins may be one of them.
    bool AwaitsFrame() const;
    void OnFrameDone();
    /// What is still missing is taken of the last frame, if its line has come. False when any picture failed.
    bool Finish();

private:
    struct Wanted : Options::Picture
    {
        std::int64_t heard = -1; ///< the frame in which its line came
        bool taken = false;
    };

    void Save(Wanted& picture);

    std::vector<Wanted> m_wanted;
    Action<std::string, std::string, Log::Level> m_listener;
    bool m_failed = false;
};
