#pragma once

#include "engine/io/Bytes.h"
#include "engine/io/Result.h"

#include <memory>
#include <string>

std::string Md5Hex(ByteView bytes); ///< 32 lower-case hex digits

/// MD5 of bytes that arrive in pieces.
class Md5
{
public:
    Md5();
    ~Md5();

    void Add(ByteView bytes);
    std::string Hex(); ///< 32 lower-case hex digits; no piece may follow

private:
    struct State;
    std::unique_ptr<State> m_state;
};

std::uint32_t Crc32(ByteView bytes,
                    std::uint32_t before = 0); ///< `before`: the checksum of the bytes in front

std::string HmacSha1(ByteView key, ByteView bytes); ///< 20 raw bytes

std::string ToBase64(ByteView bytes);
Result<std::string> FromBase64(std::string_view text); ///< white space is skipped, padding is required
