#include "engine/io/Digest.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <zlib.h>

struct Md5::State
{
    EVP_MD_CTX* context = EVP_MD_CTX_new();
    ~State() { EVP_MD_CTX_free(context); }
};

Md5::Md5() : m_state(std::make_unique<State>())
{
    EVP_DigestInit_ex(m_state->context, EVP_md5(), nullptr);
}

Md5::~Md5() = default;

void Md5::Add(ByteView bytes)
{
    EVP_DigestUpdate(m_state->context, bytes.data(), bytes.size());
}

std::string Md5::Hex()
{
    std::uint8_t digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    EVP_DigestFinal_ex(m_state->context, digest, &size);
    std::string hex;
    for (std::uint8_t byte : std::span(digest, size))
    {
        hex += "0123456789abcdef"[byte >> 4];
        hex += "0123456789abcdef"[byte & 15];
    }
    return hex;
}

std::string Md5Hex(ByteView bytes)
{
    Md5 digest;
    digest.Add(bytes);
    return digest.Hex();
}

std::uint32_t Crc32(ByteView bytes, std::uint32_t before)
{
    return bytes.empty() ? before : std::uint32_t(crc32_z(before, bytes.data(), bytes.size()));
}

std::string HmacSha1(ByteView key, ByteView bytes)
{
    std::uint8_t digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    HMAC(EVP_sha1(), key.data(), static_cast<int>(key.size()), bytes.data(), bytes.size(), digest, &size);
    return std::string(ByteView(digest, size).text());
}

std::string ToBase64(ByteView bytes)
{
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
    text.resize(EVP_EncodeBlock(reinterpret_cast<std::uint8_t*>(text.data()), bytes.data(),
                                static_cast<int>(bytes.size())));
    return text;
}

Result<std::string> FromBase64(std::string_view text)
{
    std::string packed(text);
    std::erase_if(packed, [](char c) { return c == ' ' || (c >= '\t' && c <= '\r'); });
    std::size_t padding = packed.ends_with("==") ? 2 : packed.ends_with('=') ? 1 : 0;
    std::string bytes(packed.size() / 4 * 3, '\0');
    int size = EVP_DecodeBlock(reinterpret_cast<std::uint8_t*>(bytes.data()),
                               reinterpret_cast<const std::uint8_t*>(packed.data()),
                               static_cast<int>(packed.size()));
    if (packed.empty())
        return std::string();
    if (size < 0 || packed.size() % 4 != 0 || packed.find('=') < packed.size() - padding)
        return Failure{"Not Base64"};
    bytes.resize(size - padding);
    return bytes;
}
