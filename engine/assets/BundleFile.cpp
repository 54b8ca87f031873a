/*
 * Opens a bundle from disk or memory, checks its index and then reads single assets on demand.
 * Both ways of opening go through `ReadHeader`, which fills the index, the name tables and one
 * slot per asset before the object is handed out. `ReadAt` hides where the bytes come from.
 * `Prepare` and `Take` let threads share one decoded result per asset through a weak pointer in
 * its slot, guarded by `m_mutex`.
 */
#include "engine/assets/BundleFile.h"

#include "engine/assets/AssetNames.h"
#include "engine/assets/AssetReferences.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"

#include <fcntl.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

namespace
{
std::uint32_t NumberAt(std::string_view bytes, std::size_t offset)
{
    std::uint32_t number = 0;
    // Goes from the highest byte down, so 01 02 00 00 gives 513. The caller ensures that four
    // bytes follow the offset.
    for (int i = 3; i >= 0; --i)
        number = number << 8 | static_cast<std::uint8_t>(bytes[offset + i]);
    return number;
}

/// Each open bundle keeps its file open, and a game holds thousands: more than the 1,024 that a process starts with. A
/// quarter of all that the system allows is left to files that close again. Returns -1 on a failure.
int OpenForLong(const std::string& file)
{
    rlimit limit;
    if (getrlimit(RLIMIT_NOFILE, &limit) == 0 && limit.rlim_cur != limit.rlim_max)
    {
        limit.rlim_cur = limit.rlim_max;
        setrlimit(RLIMIT_NOFILE, &limit);
    }
    const int handle = Files::IsInReach(file) ? open(file.c_str(), O_RDONLY | O_CLOEXEC) : -1;
    // A new descriptor gets the lowest free number, so the number tells how full the table is.
    // With a limit of 4096, handles up to 3071 are kept and 3072 is closed again.
    if (handle < 0 || rlim_t(handle) < limit.rlim_cur - limit.rlim_cur / 4)
        return handle;
    close(handle);
    return -1;
}
} // namespace

Result<std::shared_ptr<BundleFile>> BundleFile::Open(const std::string& file, std::uint32_t checksum,
                                                     std::atomic<float>& progress)
{
    // Created before the file is opened, so that the destructor closes the descriptor on every
    // early return.
    std::shared_ptr<BundleFile> self(new BundleFile());
    self->m_handle = OpenForLong(file);
    struct stat status;
    if (self->m_handle < 0 || fstat(self->m_handle, &status) != 0 || !S_ISREG(status.st_mode))
        return Failure{"The bundle " + file + " cannot be opened"};
    Result<void> read = self->ReadHeader(status.st_size);
    if (read && checksum)
        read = self->CheckAll(checksum, progress);
    if (!read)
        return Failure{"The bundle " + file + " is unusable: " + read.error()};
    return self;
}

Result<std::shared_ptr<BundleFile>> BundleFile::OpenBytes(std::string bytes)
{
    std::shared_ptr<BundleFile> self(new BundleFile());
    self->m_bytes = std::move(bytes);
    if (Result<void> read = self->ReadHeader(self->m_bytes.size()); !read)
        return Failure{"The bundle in memory is unusable: " + read.error()};
    return self;
}

BundleFile::~BundleFile()
{
    if (m_handle >= 0)
        close(m_handle);
}

bool BundleFile::ReadAt(std::uint64_t offset, std::span<char> to) const
{
    // Subtracts because offset plus size could wrap around. Of 100 bytes, 10 at offset 90 pass and
    // 11 do not.
    if (offset > m_size || to.size() > m_size - offset)
        return false;
    if (m_handle < 0)
    {
        std::copy_n(m_bytes.data() + offset, to.size(), to.data());
        return true;
    }
    // `pread` leaves the shared file position alone, so threads do not disturb each other. It may
    // deliver less than asked, hence the loop; 0 means that the file has become shorter.
    while (!to.empty())
    {
        ssize_t count = pread(m_handle, to.data(), to.size(), static_cast<off_t>(offset));
        if (count < 0 && errno == EINTR)
            continue;
        if (count <= 0)
            return false;
        to = to.subspan(count);
        offset += count;
    }
    return true;
}

Result<void> BundleFile::ReadHeader(std::uint64_t size)
{
    m_size = size;
    std::string start(BundleFormat::c_indexStart, '\0');
    if (!ReadAt(0, start) || !start.starts_with(BundleFormat::c_signature))
        return Failure{"it is no bundle"};
    // The signature takes bytes 0 to 6 and the file checksum 7 to 10, so the index length is at 11
    // and its CRC at 15.
    std::size_t at = BundleFormat::c_signature.size() + 4;
    std::uint64_t length = NumberAt(start, at);
    // Checked before the allocation, so that a damaged length cannot claim up to 4 GiB.
    if (length > size - start.size())
        return Failure{"it ends too early"};
    std::string bytes(length, '\0');
    if (!ReadAt(start.size(), bytes))
        return Failure{"it ends too early"};
    if (Crc32(bytes) != NumberAt(start, at + 4))
        return Failure{"the index is damaged"};
    Result<BundleFormat::Index> index = BundleFormat::ReadIndex(bytes);
    if (!index)
        return Failure{index.error()};
    m_index = *std::move(index);
    m_assetsStart = start.size() + length;
    // `ReadAsset` allocates by the packed size and relies on this check. With 100 bytes of assets,
    // 30 at offset 80 are refused because only 20 follow.
    for (const BundleFormat::Entry& entry : m_index.entries)
        if (entry.offset > size - m_assetsStart || entry.packedSize > size - m_assetsStart - entry.offset)
            return Failure{"it ends too early"};
    m_assets = std::make_unique<Asset[]>(m_index.entries.size());
    ListNames();
    return {};
}

Result<void> BundleFile::CheckAll(std::uint32_t checksum, std::atomic<float>& progress) const
{
    std::string piece(1 << 20, '\0');
    std::uint32_t found = 0;
    // Starts behind the stored checksum and carries the CRC from piece to piece. Only the last
    // piece can be shorter, and its size brings `at` exactly to the end.
    for (std::uint64_t at = BundleFormat::c_signature.size() + 4; at < m_size; at += piece.size())
    {
        piece.resize(std::min<std::uint64_t>(piece.size(), m_size - at));
        if (!ReadAt(at, piece))
            return Failure{"it ends too early"};
        found = Crc32(piece, found);
        progress = static_cast<float>(at) / static_cast<float>(m_size);
    }
    if (found != checksum)
        return Failure{"its checksum is not the expected one"};
    return {};
}

void BundleFile::ListNames()
{
    std::hash<std::string_view> hash;
    for (const BundleFormat::Entry& entry : m_index.entries)
    {
        int place = static_cast<int>(m_names.size());
        m_names.push_back(LowerCase(entry.name));
        m_whole.emplace_back(hash(m_names.back()), place);
        m_stems.emplace_back(hash(WithoutExtension(m_names.back())), place);
    }
    std::sort(m_whole.begin(), m_whole.end());
    std::sort(m_stems.begin(), m_stems.end());
}

std::vector<int> BundleFile::Find(std::string_view name) const
{
    std::string wanted = LowerCase(name);
    std::size_t hash = std::hash<std::string_view>()(wanted);
    std::vector<int> found;
    // Index 0 makes the search land on the first pair with this hash. The names are compared as
    // well, since different names can share a hash. An asset is listed twice if its name is the
    // same without extension.
    for (const auto* sorted : {&m_whole, &m_stems})
        for (auto at = std::lower_bound(sorted->begin(), sorted->end(), std::pair(hash, 0));
             at != sorted->end() && at->first == hash; ++at)
        {
            std::string_view listed = m_names[at->second];
            if ((sorted == &m_whole ? listed : WithoutExtension(listed)) == wanted)
                found.push_back(at->second);
        }
    return found;
}

std::string BundleFile::ReadAsset(const BundleFormat::Entry& entry) const
{
    std::string bytes(entry.packedSize, '\0');
    if (!ReadAt(m_assetsStart + entry.offset, bytes))
        throw std::length_error("the bundle ends too early");
    // The checksum is that of the packed bytes, so damage shows before decompression.
    if (Crc32(bytes) != entry.checksum)
        throw std::invalid_argument("it is damaged");
    return BundleFormat::Decompress(std::move(bytes), entry.size);
}

std::shared_ptr<PreparedAsset> BundleFile::Prepare(int asset)
{
    std::shared_ptr<PreparedAsset> prepared;
    {
        // Held only to find or create the shared result. Decoding happens outside it, so different
        // assets can be decoded in parallel, while callers for the same one wait at `call_once`.
        std::lock_guard lock(m_mutex);
        prepared = m_assets[asset].prepared.lock();
        if (!prepared)
            m_assets[asset].prepared = prepared = std::make_shared<PreparedAsset>();
    }
    std::call_once(prepared->once,
                   [&]
                   {
                       const BundleFormat::Entry& entry = m_index.entries[asset];
                       // An exception that left `call_once` would make the next caller run it
                       // again. Caught here, the failure is kept as text and `make` stays null.
                       try
                       {
                           const AssetKind* kind = AssetKinds::Find(entry.name);
                           if (!kind)
                               throw std::invalid_argument("its kind is unknown");
                           AssetFile file{.name = entry.name, .bytes = ReadAsset(entry)};
                           BundleFormat::Head head = BundleFormat::TakeHead(file.bytes);
                           // Copied, because the original is moved away two steps later.
                           prepared->references = head.references;
                           file.settings = std::move(head.settings);
                           file.references = std::make_shared<AssetReferences>(weak_from_this(),
                                                                               std::move(head.references));
                           prepared->make = kind->read(std::move(file));
                       }
                       catch (const std::exception& error)
                       {
                           prepared->error =
                               "Cannot read " + entry.name + " of " + m_index.path + ": " + error.what();
                       }
                   });
    return prepared;
}

std::shared_ptr<PreparedAsset> BundleFile::Take(int asset)
{
    std::shared_ptr<PreparedAsset> prepared = Prepare(asset);
    std::lock_guard lock(m_mutex);
    // Holders of the result keep it; only the slot forgets it, so the next `Prepare` starts
    // afresh.
    m_assets[asset].prepared.reset();
    return prepared;
}
