#pragma once

#include "engine/objects/Routine.h"

namespace AssetManagement
{

/// Base of everything that loads or downloads. A routine can wait for it; whoever makes one calls `Update` once a
/// frame until it is done.
class AssetLoader : public Waitable
{
    REGISTERED(AssetLoader)

public:
    virtual float GetProgress() { return 0; }
    virtual void Update() = 0;
    virtual bool IsDone() = 0;
    /// Empty while all is well.
    virtual std::string Error() const { return {}; }
    virtual void Dispose() {}

    bool Advance() override { return !IsDone(); }
};

} // namespace AssetManagement
