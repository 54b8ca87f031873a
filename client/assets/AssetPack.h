#pragma once

#include "engine/assets/Bundle.h"

namespace AssetManagement
{

/// Bundles that the store delivers beside the package: a folder of them, by their paths.
class AssetPack : public Counted
{
public:
    AssetPack(std::string folder, std::int32_t error) : m_folder(std::move(folder)), m_error(error) {}

    /// Why the store delivered nothing; 0 when it did.
    std::int32_t error() const { return m_error; }
    Ref<BundleRequest> LoadAssetBundleAsync(const std::string& path) const
    {
        return Bundle::OpenAsync(m_folder + "/" + path);
    }

private:
    std::string m_folder;
    std::int32_t m_error;
};

} // namespace AssetManagement
