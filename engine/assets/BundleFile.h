#pragma once

#include "engine/assets/BundleFormat.h"

#include <mutex>

/// An asset that has been read and decoded, ready to make its objects.
struct PreparedAsset
{
    AssetMaker make;                               ///< none after an error
    std::string error;                             ///< why it could not be read
    std::map<std::string, std::string> references; ///< as in its head

    std::once_flag once;
};

/// The bytes of an open bundle, and its index. Any thread may read. A file stays open by its handle, so it may be
/// replaced or deleted meanwhile.
class BundleFile : public std::enable_shared_from_this<BundleFile>
{
public:
    /// Reads the index only, unless `checksum` is not 0: then all that follows the file's own checksum must have
    /// it. Writes how far it is into `progress`.
    static Result<std::shared_ptr<BundleFile>> Open(const std::string& file, std::uint32_t checksum,
                                                    std::atomic<float>& progress);
    static Result<std::shared_ptr<BundleFile>> OpenBytes(std::string bytes);
    ~BundleFile();
    BundleFile(const BundleFile&) = delete;

    const BundleFormat::Index& index() const { return m_index; }
    /// In packing order, in lower case.
    const std::vector<std::string>& names() const { return m_names; }

    /// The assets that a name may mean: those of exactly that name, then those with an extension more. Case does
    /// not count.
    std::vector<int> Find(std::string_view name) const;

    /// Reads and decodes the asset, unless that has been done for someone who still holds it.
    std::shared_ptr<PreparedAsset> Prepare(int asset);
    /// The same for the one who makes the objects: the next to ask gets it read anew.
    std::shared_ptr<PreparedAsset> Take(int asset);

    /// Set while its objects live, so that nobody prepares it in vain.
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
    /// Hashes of the names, whole and without their extension, with the places in the index; sorted.
    std::vector<std::pair<std::size_t, int>> m_whole, m_stems;
    std::uint64_t m_assetsStart = 0;
    std::uint64_t m_size = 0;
    std::string m_bytes; ///< of a bundle in memory
    int m_handle = -1;   ///< of one in a file

    std::mutex m_mutex; ///< of `prepared`
    std::unique_ptr<Asset[]> m_assets;
};
