#pragma once

#include "client/assets/AssetLoader.h"
#include "engine/objects/State.h"

namespace AssetManagement
{

/// A bundle on its way from the content server to where downloads are saved.
class BundleDownload : public AssetLoader
{
public:
    virtual std::int64_t GetReceivedBytes() const = 0;
    /// Broken off from outside; whoever still needs the bundle asks again.
    virtual bool IsAborted() const = 0;

    /// Gives the download of that bundle, which may run already; higher priorities come first. Set by what downloads;
    /// without it a missing bundle is an error.
    using Starter = std::function<Ref<BundleDownload>(const std::string& bundle, const std::string& md5,
                                                      std::int32_t priority)>;
    static inline State<Starter> s_Start;

    /// None when nothing can download.
    static Ref<BundleDownload> Start(const std::string& bundle, std::int32_t priority);
};

} // namespace AssetManagement
