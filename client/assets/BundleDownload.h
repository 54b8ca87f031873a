#pragma once

#include "client/assets/AssetLoader.h"
#include "engine/objects/State.h"

namespace AssetManagement
{

/// Download of a bundle from the content server to the folder for downloads.
class BundleDownload : public AssetLoader
{
public:
    virtual std::int64_t GetReceivedBytes() const = 0;
    /// Whether it was aborted; code that still needs the bundle requests it again.
    virtual bool IsAborted() const = 0;

    /// Starts the download of a bundle, or returns the running one; higher priorities come first. Set by the
    /// download manager; without it a missing bundle is an error.
    using Starter = std::function<Ref<BundleDownload>(const std::string& bundle, const std::string& md5,
                                                      std::int32_t priority)>;
    static inline State<Starter> s_Start;

    /// Null when nothing can download.
    static Ref<BundleDownload> Start(const std::string& bundle, std::int32_t priority);
};

} // namespace AssetManagement
