/*
 * Converts the index, the asset heads and the asset bytes to their stored form and back. `Writer`
 * and `Reader` share one encoding, and each writing function has a counterpart that must take the
 * same fields in the same order. `Reader` throws on input that is too short; `ReadIndex` turns
 * that into a `Failure`, while `TakeHead` and `Decompress` let exceptions reach the caller.
 */
#include "engine/assets/BundleFormat.h"

#include "engine/io/Digest.h"
#include "engine/io/Json.h"

#include <stdexcept>

#include <lz4.h>
#include <lz4hc.h>
#include <nlohmann/json.hpp>

namespace
{
class Writer
{
public:
    // The argument's type decides how many bytes are written, so callers cast to the width of the
    // format. A 16-bit 513 becomes 01 02 on any machine.
    template <class Number>
    void Put(Number value)
    {
        for (std::size_t i = 0; i < sizeof value; ++i)
            bytes += static_cast<char>(static_cast<std::uint64_t>(value) >> (8 * i));
    }
    void Put(const std::string& text)
    {
        Put(static_cast<std::uint32_t>(text.size()));
        bytes += text;
    }

    std::string bytes;
};

/// Never reads beyond the end: it says so instead.
class Reader
{
public:
    explicit Reader(ByteView bytes) : m_rest(bytes) {}

    template <class Number>
    Number Take()
    {
        std::uint64_t value = 0;
        ByteView bytes = Take(sizeof(Number));
        for (std::size_t i = 0; i < sizeof(Number); ++i)
            value |= static_cast<std::uint64_t>(bytes[i]) << (8 * i);
        return static_cast<Number>(value);
    }
    std::string TakeText() { return std::string(Take(Take<std::uint32_t>()).text()); }
    /// A number of things that each need at least so many bytes.
    std::uint32_t TakeCount(std::size_t smallest)
    {
        auto count = Take<std::uint32_t>();
        // Stops a damaged count before anything is allocated for it. Dividing avoids an overflow:
        // with 100 bytes left and 25 per entry, 4 pass and 5 throw.
        if (count > m_rest.size() / smallest)
            throw std::length_error("more entries than bytes");
        return count;
    }
    ByteView Take(std::size_t size)
    {
        if (size > m_rest.size())
            throw std::length_error("it ends too early");
        // The view points into the caller's bytes, which must outlive it.
        ByteView taken = m_rest.first(size);
        m_rest = m_rest.subspan(size);
        return taken;
    }

private:
    ByteView m_rest;
};

std::string WriteIndex(const BundleFormat::Index& index)
{
    Writer writer;
    writer.Put(index.path);
    writer.Put(static_cast<std::uint8_t>(index.isScenes));
    writer.Put(static_cast<std::uint32_t>(index.classes.size()));
    for (const std::string& name : index.classes)
        writer.Put(name);
    writer.Put(static_cast<std::uint32_t>(index.entries.size()));
    for (const BundleFormat::Entry& entry : index.entries)
    {
        writer.Put(entry.name);
        // The count has one byte, so an entry can list at most 255 classes.
        writer.Put(static_cast<std::uint8_t>(entry.gives.size()));
        for (std::uint16_t one : entry.gives)
            writer.Put(one);
        writer.Put(entry.offset);
        writer.Put(entry.packedSize);
        writer.Put(entry.size);
        writer.Put(entry.checksum);
    }
    return writer.bytes;
}
} // namespace

std::string BundleFormat::Assemble(const Index& index, ByteView assets)
{
    std::string rest = WriteIndex(index);
    Writer start;
    start.Put(static_cast<std::uint32_t>(rest.size()));
    start.Put(Crc32(rest));
    // The length and CRC of the index go in front of it before the outer checksum is taken, which
    // therefore covers them, the index and the assets.
    rest.insert(0, start.bytes);
    rest += assets.text();

    Writer file;
    file.bytes = c_signature;
    file.Put(Crc32(rest));
    return file.bytes + rest;
}

Result<BundleFormat::Index> BundleFormat::ReadIndex(ByteView bytes)
{
    try
    {
        Reader reader(bytes);
        Index index;
        index.path = reader.TakeText();
        index.isScenes = reader.Take<std::uint8_t>() != 0;
        // Even an empty name takes the 4 bytes of its length.
        index.classes.resize(reader.TakeCount(4));
        for (std::string& name : index.classes)
            name = reader.TakeText();
        // The smallest entry has 4 bytes of name length, 1 of class count, 8 of offset and three
        // numbers of 4, which makes 25.
        index.entries.resize(reader.TakeCount(25));
        for (Entry& entry : index.entries)
        {
            entry.name = reader.TakeText();
            entry.gives.resize(reader.Take<std::uint8_t>());
            // Checked here so that these values can index `classes` directly later.
            for (std::uint16_t& one : entry.gives)
                if ((one = reader.Take<std::uint16_t>()) >= index.classes.size())
                    return Failure{"the index names a class that it does not have"};
            entry.offset = reader.Take<std::uint64_t>();
            entry.packedSize = reader.Take<std::uint32_t>();
            entry.size = reader.Take<std::uint32_t>();
            entry.checksum = reader.Take<std::uint32_t>();
        }
        return index;
    }
    catch (const std::length_error& error)
    {
        return Failure{std::string("the index is damaged: ") + error.what()};
    }
}

std::string BundleFormat::WriteHead(const Head& head)
{
    Writer writer;
    nlohmann::json json;
    if (head.settings)
        json["settings"] = *head.settings;
    if (!head.references.empty())
        json["references"] = head.references;
    // Without settings or references the JSON is still null, and an empty text is written: four
    // zero bytes, which `TakeHead` expects even then.
    writer.Put(json.is_null() ? std::string() : json.dump());
    return writer.bytes;
}

BundleFormat::Head BundleFormat::TakeHead(std::string& bytes)
{
    Reader reader(bytes);
    std::string text = reader.TakeText();
    // The text is a copy, so it survives the removal. A text of 20 bytes removes 24, its length
    // included.
    bytes.erase(0, 4 + text.size());
    Head head;
    if (text.empty())
        return head;
    Result<nlohmann::json> json = ParseJson(text);
    if (!json || !json->is_object())
        throw std::invalid_argument("its head is damaged");
    if (auto settings = json->find("settings"); settings != json->end())
        head.settings = std::make_shared<const nlohmann::json>(std::move(*settings));
    // Throws if the values are not texts.
    if (auto references = json->find("references"); references != json->end())
        references->get_to(head.references);
    return head;
}

std::string BundleFormat::Compress(ByteView bytes)
{
    std::string plain(bytes.text());
    if (bytes.size() > LZ4_MAX_INPUT_SIZE)
        return plain;
    std::string packed(LZ4_compressBound(static_cast<int>(bytes.size())), '\0');
    int size = LZ4_compress_HC(plain.data(), packed.data(), static_cast<int>(plain.size()),
                               static_cast<int>(packed.size()), LZ4HC_CLEVEL_DEFAULT);
    packed.resize(size);
    // Packed bytes are used only if strictly shorter, because `Decompress` takes equal sizes to
    // mean uncompressed. A failed compression gives size 0 and also falls back to the plain bytes.
    return size > 0 && packed.size() < plain.size() ? packed : plain;
}

std::string BundleFormat::Decompress(std::string packed, std::uint32_t size)
{
    // With 10 packed bytes, a size of 10 returns them as they are, 2804 passes the next check and
    // 2805 does not.
    if (packed.size() == size)
        return packed;
    // The format cannot shrink by more than 255 to 1, so a damaged size does not fill the memory.
    if (size > LZ4_MAX_INPUT_SIZE || size / 255 > packed.size())
        throw std::length_error("its size is damaged");
    std::string plain(size, '\0');
    int written = LZ4_decompress_safe(packed.data(), plain.data(), static_cast<int>(packed.size()),
                                      static_cast<int>(size));
    // Malformed data gives a negative number, and a size that is too large gives a smaller one.
    if (written != static_cast<int>(size))
        throw std::invalid_argument("it cannot be decompressed");
    return plain;
}
