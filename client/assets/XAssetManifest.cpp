/*
 * Answers lookups between assets, bundles and their dependencies, and turns the manifest into
 * bytes and back. Bundles are known by their index in `m_AssetBundleNames`, which the infos, the
 * dependencies and the asset entries all share. Reading first fills plain lists, then
 * `OnAfterRead` builds the maps that the lookups need; `FromBytes` calls it itself. Before the
 * lists are written as fields, `OnBeforeWrite` fills them again from the maps, while `ToBytes`
 * reads the maps directly.
 */
#include "client/assets/XAssetManifest.h"

#include "client/core/AssetDefine.h"
#include "engine/objects/Register.h"

REGISTER(XAssetManifest::AssetBundleInfo)
{
    c.Field<&AssetBundleInfo::m_AssetBundleCrc>("m_AssetBundleCrc", Marks::Content);
    c.Field<&AssetBundleInfo::m_AssetBundleDependencies>("m_AssetBundleDependencies", Marks::Content);
}

REGISTER(XAssetManifest, Asset)
{
    c.Field<&XAssetManifest::m_AssetBundleNames>("m_AssetBundleNames", Marks::Content);
    c.Field<&XAssetManifest::m_AssetBundleInfos>("m_AssetBundleInfos", Marks::Content);
    c.Field<&XAssetManifest::m_AssetRomKeySer>("m_AssetRomKeySer", Marks::Content);
    c.Field<&XAssetManifest::m_AssetRomIndexSer>("m_AssetRomIndexSer", Marks::Content);
}

namespace
{
// Gives -1 for an unknown name, which the range checks in the callers turn into an empty text or
// null.
template <class Map>
auto Find(const Map& map, const std::string& name)
{
    auto found = map.find(name);
    return found == map.end() ? -1 : found->second;
}

// Lookups return references, so the empty answer needs an object that outlives the call.
const std::string c_none;

/// Takes numbers and texts off the compact form: first all numbers, then the bytes of all texts. A text has its length
/// among the numbers.
class Cursor
{
public:
    // Fewer than four bytes leave `m_size` at 0 and both views empty, so the first `Number`
    // throws.
    explicit Cursor(std::string_view bytes) : m_numbers(bytes.substr(std::min(sizeof(m_size), bytes.size())))
    {
        if (bytes.size() >= sizeof(m_size))
            std::memcpy(&m_size, bytes.data(), sizeof(m_size));
        // Checked before the split, because `substr` would quietly shorten a view that is too
        // small.
        if (m_size > m_numbers.size())
            throw std::length_error("The manifest ends too early");
        m_texts = m_numbers.substr(m_size);
        m_numbers = m_numbers.substr(0, m_size);
    }

    std::uint32_t Number()
    {
        std::uint32_t number = 0;
        std::memcpy(&number, Take(m_numbers, sizeof(number)).data(), sizeof(number));
        return number;
    }
    /// Count of entries that take so many numbers each.
    std::size_t Count(std::size_t numbersEach)
    {
        // The bound is checked here so that a damaged count throws before a caller resizes a list
        // to it. With 40 bytes of numbers left and 3 numbers each, 40 / 4 / 3 allows 3 entries,
        // and a count of 4 throws.
        const std::size_t count = Number();
        if (count > m_numbers.size() / sizeof(std::uint32_t) / numbersEach)
            throw std::length_error("The manifest ends too early");
        return count;
    }
    // The view points into the bytes given to the constructor, so callers copy it into a string of
    // their own.
    std::string_view Text() { return Take(m_texts, Number()); }

private:
    static std::string_view Take(std::string_view& from, std::size_t size)
    {
        // Each read passes through this check, so a length that is too large throws and never
        // reaches past the end.
        if (size > from.size())
            throw std::length_error("The manifest ends too early");
        const std::string_view taken = from.substr(0, size);
        from.remove_prefix(size);
        return taken;
    }

    std::uint32_t m_size = 0; ///< bytes of all numbers
    std::string_view m_numbers, m_texts;
};
} // namespace

const std::string& XAssetManifest::GetAssetNameAtIdx(std::int32_t index) const
{
    // The sign is tested first: -1 cast to `size_t` would become a huge number.
    bool isThere = index >= 0 && static_cast<std::size_t>(index) < m_AssetBundleNames.size();
    return isThere ? m_AssetBundleNames[index] : c_none;
}

const std::string& XAssetManifest::GetAssetBundleNameAtAssetName(const std::string& assetName) const
{
    return GetAssetNameAtIdx(Find(m_AssetsOrmBundles, assetName));
}

// An asset whose bundle index is out of range counts as absent, just like an unknown one.
bool XAssetManifest::ContainsAsset(const std::string& assetName) const
{
    return !GetAssetBundleNameAtAssetName(assetName).empty();
}

std::int32_t XAssetManifest::GetAssetBundleIdxAlName(const std::string& assetBundleName) const
{
    return Find(m_AssetBundleOrmName, assetBundleName);
}

const XAssetManifest::AssetBundleInfo* XAssetManifest::FindInfo(const std::string& assetBundleName) const
{
    std::int32_t index = GetAssetBundleIdxAlName(assetBundleName);
    // Tested against the infos and not the names, since the two lists are read as separate fields
    // and may differ in length.
    bool isThere = index >= 0 && static_cast<std::size_t>(index) < m_AssetBundleInfos.size();
    return isThere ? &m_AssetBundleInfos[index] : nullptr;
}

std::vector<std::string> XAssetManifest::GetAllDependencies(const std::string& assetBundleName) const
{
    std::vector<std::string> list;
    GetAllDependencies(assetBundleName, list);
    return list;
}

void XAssetManifest::GetAllDependencies(const std::string& assetBundleName,
                                        std::vector<std::string>& list) const
{
    // Appends without clearing, so several bundles can be gathered in one list, repeats included.
    // It does not follow the dependencies of dependencies, because each info already lists them
    // all.
    if (const AssetBundleInfo* info = FindInfo(assetBundleName))
        for (std::int32_t index : info->m_AssetBundleDependencies)
            list.push_back(GetAssetNameAtIdx(index));
}

std::uint32_t XAssetManifest::GetAssetBundleCrc(const std::string& assetBundleName) const
{
    const AssetBundleInfo* info = FindInfo(assetBundleName);
    // An unknown bundle gives the same 0 as one without a check.
    return info ? info->m_AssetBundleCrc : 0;
}

void XAssetManifest::OnAfterRead()
{
    // If one list is longer, its surplus entries are ignored.
    std::size_t count = std::min(m_AssetRomKeySer.size(), m_AssetRomIndexSer.size());
    m_AssetsOrmBundles.clear();
    m_AssetsOrmBundles.reserve(count);
    m_AssetsInOrder.clear();
    m_AssetsInOrder.reserve(count);
    for (std::size_t i = 0; i < count; ++i)
    {
        auto [at, isNew] = m_AssetsOrmBundles.emplace(std::move(m_AssetRomKeySer[i]), m_AssetRomIndexSer[i]);
        if (!isNew)
            throw std::invalid_argument("The manifest names an asset twice");
        // Pointers to the entries of an `unordered_map` stay valid when it grows, so this list can
        // point into the map and keep no second copy of the names.
        m_AssetsInOrder.push_back(&*at);
    }
    m_AssetRomKeySer = {};
    m_AssetRomIndexSer = {};

    m_AssetBundleOrmName.clear();
    m_AssetBundleOrmName.reserve(m_AssetBundleNames.size());
    for (const std::string& name : m_AssetBundleNames)
    {
        AssetManagement::CheckContentPath(name);
        // The size before the insertion is the index: the third name gets 2. This matches the
        // position in `m_AssetBundleNames` only because a repeated name throws.
        if (!m_AssetBundleOrmName.emplace(name, static_cast<std::int32_t>(m_AssetBundleOrmName.size()))
                 .second)
            throw std::invalid_argument("The manifest names " + name + " twice");
    }
}

void XAssetManifest::OnBeforeWrite()
{
    m_AssetRomKeySer.clear();
    m_AssetRomIndexSer.clear();
    // Goes by the ordered list, as the map's own order is arbitrary and would change the written
    // file.
    for (const AssetEntry* asset : m_AssetsInOrder)
    {
        m_AssetRomKeySer.push_back(asset->first);
        m_AssetRomIndexSer.push_back(asset->second);
    }
}

std::string XAssetManifest::ToBytes()
{
    std::vector<std::uint32_t> numbers{0}; // how many bytes follow
    std::string texts;
    auto addText = [&](const std::string& text)
    {
        numbers.push_back(static_cast<std::uint32_t>(text.size()));
        texts += text;
    };

    // Gives each name an info, so that both lists can be walked with one index; an added one has
    // crc 0 and no dependencies.
    m_AssetBundleInfos.resize(m_AssetBundleNames.size());
    numbers.push_back(static_cast<std::uint32_t>(m_AssetBundleNames.size()));
    for (std::size_t i = 0; i < m_AssetBundleNames.size(); ++i)
    {
        const AssetBundleInfo& info = m_AssetBundleInfos[i];
        addText(m_AssetBundleNames[i]);
        numbers.push_back(info.m_AssetBundleCrc);
        numbers.push_back(static_cast<std::uint32_t>(info.m_AssetBundleDependencies.size()));
        numbers.insert(numbers.end(), info.m_AssetBundleDependencies.begin(),
                       info.m_AssetBundleDependencies.end());
    }
    numbers.push_back(static_cast<std::uint32_t>(m_AssetsOrmBundles.size()));
    for (const AssetEntry* asset : m_AssetsInOrder)
    {
        addText(asset->first);
        numbers.push_back(static_cast<std::uint32_t>(asset->second));
    }
    // The size leaves itself out. One bundle "a" with crc 7, no dependencies and no assets gives
    // the numbers 20, 1, 1, 7, 0, 0: five after the first, thus 20 bytes, and then the single byte
    // of text.
    numbers[0] = static_cast<std::uint32_t>((numbers.size() - 1) * sizeof(std::uint32_t));
    return std::string(reinterpret_cast<const char*>(numbers.data()),
                       numbers.size() * sizeof(std::uint32_t)) +
           texts;
}

void XAssetManifest::FromBytes(std::string_view bytes)
{
    Cursor cursor(bytes);
    // Each bundle takes at least three numbers: length of its name, crc and count of dependencies.
    // The reads below must keep the order in which `ToBytes` writes.
    m_AssetBundleNames.resize(cursor.Count(3));
    m_AssetBundleInfos.resize(m_AssetBundleNames.size());
    for (std::size_t i = 0; i < m_AssetBundleNames.size(); ++i)
    {
        m_AssetBundleNames[i] = cursor.Text();
        m_AssetBundleInfos[i].m_AssetBundleCrc = cursor.Number();
        m_AssetBundleInfos[i].m_AssetBundleDependencies.resize(cursor.Count(1));
        for (std::int32_t& needed : m_AssetBundleInfos[i].m_AssetBundleDependencies)
            needed = static_cast<std::int32_t>(cursor.Number());
    }
    // Two numbers for each asset: length of its name and index of its bundle.
    m_AssetRomKeySer.resize(cursor.Count(2));
    m_AssetRomIndexSer.resize(m_AssetRomKeySer.size());
    for (std::size_t i = 0; i < m_AssetRomKeySer.size(); ++i)
    {
        m_AssetRomKeySer[i] = cursor.Text();
        m_AssetRomIndexSer[i] = static_cast<std::int32_t>(cursor.Number());
    }
    OnAfterRead();
}
