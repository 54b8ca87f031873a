#pragma once

#include "engine/assets/AssetKinds.h"
#include "engine/io/Bytes.h"
#include "engine/io/Result.h"

#include <memory>
#include <mutex>

/// Layout of a bundle file. All numbers are little-endian.
///
///     signature     7 bytes, always the same
///     checksum      CRC-32 of all that follows it
///     index         its length, its CRC-32, then the bundle's own path and a list of the assets
///     assets        one after the other, each compressed by itself
namespace BundleFormat
{
constexpr std::string_view c_signature = "ViradBd";
constexpr std::size_t c_indexStart = c_signature.size() + 3 * 4;

struct Entry
{
    std::string name; ///< of the content file, in its original case; scenes and built-in assets with folders
    std::vector<std::uint16_t> gives; ///< classes of its objects, as indices into the index's list
    std::uint64_t offset = 0;         ///< from the end of the index
    std::uint32_t packedSize = 0;
    std::uint32_t size = 0; ///< equal to the packed size when it is not compressed
    std::uint32_t checksum = 0;
};

struct Index
{
    std::string path;
    bool isScenes = false;
    std::vector<std::string> classes;
    std::vector<Entry> entries;
};

/// Joins a whole file. `assets` are the bytes that the entries refer to, one after the other.
std::string Assemble(const Index& index, ByteView assets);
Result<Index> ReadIndex(ByteView bytes);

/// Header in front of an asset's own bytes when it has settings or references.
struct Head
{
    std::shared_ptr<const nlohmann::json> settings;
    /// Names in lower case, with the paths of their bundles; "" for the asset's own bundle.
    std::map<std::string, std::string> references;
};

std::string WriteHead(const Head& head);
/// Splits the header from the bytes.
Head TakeHead(std::string& bytes);

std::string Compress(ByteView bytes); ///< unchanged when compression would not make it shorter
std::string Decompress(std::string packed, std::uint32_t size);
} // namespace BundleFormat
