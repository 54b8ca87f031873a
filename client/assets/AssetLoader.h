#pragma once

#include "engine/objects/Routine.h"

namespace AssetManagement
{

/// Base of everything that loads or downloads. Coroutines can wait for it; the creator calls `Update` once a
/// frame until it is done.
class AssetLoader : public Waitable
{
    REGISTERED(AssetLoader)

public:
    virtual float GetProgress() { return 0; }
    virtual void Update() = 0;
    virtual bool IsDone() = 0;
    /// Empty without an error.
    virtual std::string Error() const { return {}; }
    virtual void Dispose() {}

    bool Advance() override { return !IsDone(); }
};

} // namespace AssetManagement
