#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Object.h"
#include "engine/objects/Routine.h"

class Bundle;

/// Asynchronous load of assets from a bundle. It completes at the start of a later frame, never inside the
/// call that started it.
class AssetRequest : public Waitable
{
    REGISTERED(AssetRequest)

public:
    bool done() const { return m_done; }
    float progress() const { return m_done ? 1.0f : 0.0f; }
    /// The asset, or the first of several. Null until it is done, and when there is no such asset.
    Object* asset() const { return m_assets.empty() ? nullptr : m_assets[0].get(); }
    const std::vector<Ref<Object>>& assets() const { return m_assets; }

    Action<AssetRequest*> onDone;

    bool Advance() override { return !m_done; }

private:
    friend class Bundle;

    void Finish(std::vector<Ref<Object>> assets);

    std::vector<Ref<Object>> m_assets;
    bool m_done = false;
};

/// Asynchronous opening of a bundle.
class BundleRequest : public Waitable
{
    REGISTERED(BundleRequest)

public:
    bool done() const { return m_done; }
    float progress() const { return m_done ? 1.0f : m_progress->load(); }
    /// Null until it is done, and after an error.
    Bundle* bundle() const;
    /// Reason for a failure.
    const std::string& error() const { return m_error; }

    Action<BundleRequest*> onDone;

    bool Advance() override { return !m_done; }

private:
    friend class Bundle;

    Ref<Bundle> m_bundle;
    std::string m_error;
    std::shared_ptr<std::atomic<float>> m_progress = std::make_shared<std::atomic<float>>(0.0f);
    bool m_done = false;
};
