#include "engine/io/Inflate.h"

#include <algorithm>

#include <zlib.h>

Result<std::string> Inflate(ByteView packed, std::size_t limit)
{
    constexpr int c_zlibOrGzip = 32 + MAX_WBITS;
    z_stream stream{};
    if (inflateInit2(&stream, c_zlibOrGzip) != Z_OK)
        return Failure{"Cannot inflate: out of memory"};

    std::string out;
    int state = Z_OK;
    while (state == Z_OK)
    {
        if (stream.avail_in == 0)
        {
            stream.next_in = const_cast<std::uint8_t*>(packed.data());
            stream.avail_in = uInt(std::min<std::size_t>(packed.size(), 1 << 30));
            packed = packed.subspan(stream.avail_in);
        }
        char piece[1 << 14];
        stream.next_out = reinterpret_cast<std::uint8_t*>(piece);
        stream.avail_out = sizeof piece;
        state = inflate(&stream, Z_NO_FLUSH); // without further input it ends with Z_BUF_ERROR
        out.append(piece, sizeof piece - stream.avail_out);
        if (out.size() > limit)
            break;
    }
    std::string reason = stream.msg ? stream.msg : "the data end too early";
    inflateEnd(&stream);
    if (out.size() > limit)
        return Failure{"Cannot inflate: more than " + std::to_string(limit) + " bytes"};
    if (state != Z_STREAM_END)
        return Failure{"Cannot inflate: " + reason};
    return out;
}
