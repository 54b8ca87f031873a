/*
 * Checks hashing, Base64, AES and unpacking against fixed values and round trips. Failures are
 * expected as results that test false, some with a reason, and not as exceptions. The unpacking
 * tests get their input from Packed, which calls zlib directly, so Inflate is measured against
 * zlib's own output.
 */
#include "engine/io/Digest.h"

#include "engine/io/Cipher.h"
#include "engine/io/Inflate.h"

#include <gtest/gtest.h>
#include <zlib.h>

namespace
{

TEST(Digest, KnownValues)
{
    EXPECT_EQ(Md5Hex(""), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(Md5Hex("The quick brown fox jumps over the lazy dog"), "9e107d9d372bb6826bd81d3542a419d6");
    EXPECT_EQ(Crc32("123456789"), 0xCBF43926u);
    // The second argument carries on an earlier checksum, and an empty piece in between must leave
    // it as it was.
    EXPECT_EQ(Crc32("6789", Crc32("", Crc32("12345"))), 0xCBF43926u);
    EXPECT_EQ(ToBase64(HmacSha1("key", "The quick brown fox jumps over the lazy dog")),
              "3nybhbi3iqa8ino29wqQcBydtNk=");
}

TEST(Digest, Base64)
{
    // The last text states its length because its zero bytes would otherwise end it early.
    for (std::string_view plain : {std::string_view(""), std::string_view("f"), std::string_view("fo"),
                                   std::string_view("foo"), std::string_view("\0\xFF\0", 3)})
        EXPECT_EQ(*FromBase64(ToBase64(plain)), plain);
    EXPECT_EQ(ToBase64("fo"), "Zm8=");
    EXPECT_EQ(*FromBase64(" Zm\r\n8 =\t"), "fo");
    for (const char* faulty : {"Zm8", "Zm8==", "Z", "=", "====", "Zm=8", "Zg=a", "Zm8-", "Zm8=Zm8=", "你好"})
        EXPECT_FALSE(FromBase64(faulty)) << faulty;
}

TEST(Cipher, AesSpeaksTheCommonForm)
{
    std::string key = "0123456789abcdef0123456789abcdef";
    // The result is 16 bytes, one block: "hello" is padded and nothing, such as a start vector, is
    // put in front.
    EXPECT_EQ(ToBase64(*AesEncrypt("hello", key)), "pZwJZBLuy3mDACEQT4YTBw==");
    for (size_t keySize : {16, 24, 32})
        for (size_t size : {0, 1, 15, 16, 17, 1000})
        {
            std::string plain(size, 'x');
            std::string part = key.substr(0, keySize);
            EXPECT_EQ(*AesDecrypt(*AesEncrypt(plain, part), part), plain);
        }

    EXPECT_FALSE(AesEncrypt("x", "short"));
    EXPECT_FALSE(AesDecrypt("", key));
    EXPECT_FALSE(AesDecrypt("not whole blocks", key));
    std::string damaged = *AesEncrypt("hello", key);
    damaged.pop_back();
    EXPECT_FALSE(AesDecrypt(damaged, key));
}

// Compresses in a single deflate call, which works because the extra 100 bytes leave room for
// header and trailer even when plain is empty.
std::string Packed(std::string_view plain, int windowBits)
{
    z_stream stream{};
    deflateInit2(&stream, 6, Z_DEFLATED, windowBits, 8, Z_DEFAULT_STRATEGY);
    std::string out(plain.size() + 100, '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(plain.data()));
    stream.avail_in = plain.size();
    stream.next_out = reinterpret_cast<Bytef*>(out.data());
    stream.avail_out = out.size();
    EXPECT_EQ(deflate(&stream, Z_FINISH), Z_STREAM_END);
    out.resize(stream.total_out);
    deflateEnd(&stream);
    return out;
}

TEST(Inflate, BothKindsOfStreamsUpToTheLimit)
{
    constexpr int c_zlib = 15;
    constexpr int c_gzip = 31;
    std::string plain(100'000, 'x');
    for (int kind : {c_zlib, c_gzip})
    {
        std::string packed = Packed(plain, kind);
        EXPECT_EQ(*Inflate(packed, plain.size()), plain);
        // The limit is inclusive: 100,000 bytes pass at 100,000 and fail at 99,999.
        EXPECT_FALSE(Inflate(packed, plain.size() - 1));
        EXPECT_EQ(*Inflate(Packed("", kind), 0), "");

        // Just the last trailer byte is gone, so all content could be unpacked, yet the stream
        // must count as incomplete.
        EXPECT_FALSE(Inflate(std::string_view(packed).substr(0, packed.size() - 1), plain.size()));
        std::string wrongSum = packed;
        // Flips one bit of the checksum. A zlib stream ends with a 4-byte sum, so size - 3 is
        // within it; gzip puts a 4-byte length after its sum, so size - 5 is the sum's last byte.
        wrongSum[wrongSum.size() - 5 + (kind == c_zlib ? 2 : 0)] ^= 1;
        EXPECT_NE(Inflate(wrongSum, plain.size()).error(), "");
    }
    EXPECT_NE(Inflate("", 100).error(), "");
    EXPECT_NE(Inflate("<html>not packed</html>", 100).error(), "");
}

} // namespace
