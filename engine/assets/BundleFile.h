#pragma once

#include "engine/assets/BundleFormat.h"

#include <mutex>

/// Asset that has been read and decoded, ready to create its objects.
struct PreparedAsset
{
    AssetMaker make;                               ///< null after an error
    std::string error;                             ///< reason when it could not be read
    std::map<std::string, std::string> references; ///< asset names with the paths of their bundles

    std::once_flag once;
};

/// File of an open bundle, with its index. Any thread may read. It stays open by its descriptor, so the file
/// may be replaced or deleted meanwhile.
class BundleFile : public std::enable_shared_from_this<BundleFile>
{
public:
    /// Reads the index only, unless `checksum` is not 0: then the whole file is checked
    /// against it. Writes the progress to `progress`.
    static Result<std::shared_ptr<BundleFile>> Open(const std::string& file, std::uint32_t checksum,
                                                    std::atomic<float>& progress);
    static Result<std::shared_ptr<BundleFile>> OpenBytes(std::string bytes);
    ~BundleFile();
    BundleFile(const BundleFile&) = delete;

    const BundleFormat::Index& index() const { return m_index; }
    /// Names in packing order, in lower case.
    const std::vector<std::string>& names() const { return m_names; }

    /// Indices of the assets that a name may mean: exact names first, then those with an additional
    /// extension. Ignores case.
    std::vector<int> Find(std::string_view name) const;

    /// Reads and decodes the asset, unless the result of an earlier call is still in use.
    std::shared_ptr<PreparedAsset> Prepare(int asset);
    /// Like `Prepare`, for the caller that creates the objects: the next call reads the asset again.
    std::shared_ptr<PreparedAsset> Take(int asset);

    /// Set while the objects of the asset live, so that it is not prepared in vain.
    std::atomic<bool>& isLoaded(int asset) { return m_assets[asset].isLoaded; }

private:
    struct Asset
    {
        std::atomic<bool> isLoaded = false;
        std::weak_ptr<PreparedAsset> prepared;
    };

    BundleFile() = default;
    Result<void> ReadHeader(std::uint64_t size);
    Result<void> CheckAll(std::uint32_t checksum, std::atomic<float>& progress) const;
    bool ReadAt(std::uint64_t offset, std::span<char> to) const;
    std::string ReadAsset(const BundleFormat::Entry& entry) const;
    void ListNames();

    BundleFormat::Index m_index;
    std::vector<std::string> m_names;
    /// Hashes of the names, complete and without extension, with the index of the asset; sorted.
    std::vector<std::pair<std::size_t, int>> m_whole, m_stems;
    std::uint64_t m_assetsStart = 0;
    std::uint64_t m_size = 0;
    std::string m_bytes; ///< for a bundle in memory
    int m_handle = -1;   ///< file descriptor of a bundle on disk

    std::mutex m_mutex; ///< guards `prepared`
    std::unique_ptr<Asset[]> m_assets;
};
