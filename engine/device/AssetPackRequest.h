#pragma once

#include "engine/objects/Routine.h"

/// Downloads an asset pack, which the app store delivers separately from the program. On the desktop the
/// folder of that name in the package replaces it.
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

    /// Never true within the call that started it.
    bool done() const { return m_done; }
    int error() const { return m_error; }
    /// Path of a bundle in the downloaded pack.
    std::string PathOf(const std::string& bundle) const { return m_folder + "/" + bundle; }

    bool Advance() override { return !m_done; }

private:
    std::string m_folder;
    bool m_done = false;
    Error m_error = None;
};
