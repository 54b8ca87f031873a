#pragma once

#include "engine/objects/Routine.h"

/// Fetches a pack of content that the app store delivers beside the program. Here the folder of that name in the
/// package stands for it.
class AssetPackRequest : public Waitable
{
    REGISTERED(AssetPackRequest)

public:
    enum Error : int
    {
        None,
        Unavailable
    };

    static Ref<AssetPackRequest> Start(const std::string& pack);

    /// Never within the call that started it.
    bool done() const { return m_done; }
    int error() const { return m_error; }
    /// The file of a bundle in the fetched pack.
    std::string PathOf(const std::string& bundle) const { return m_folder + "/" + bundle; }

    bool Advance() override { return !m_done; }

private:
    std::string m_folder;
    bool m_done = false;
    Error m_error = None;
};
