#include "engine/io/Cipher.h"

#include <memory>

#include <openssl/evp.h>

namespace
{

Result<std::string> Run(bool encrypt, ByteView in, ByteView key)
{
    const EVP_CIPHER* cipher = key.size() == 16   ? EVP_aes_128_ecb()
                               : key.size() == 24 ? EVP_aes_192_ecb()
                               : key.size() == 32 ? EVP_aes_256_ecb()
                                                  : nullptr;
    if (!cipher)
        return Failure{"An AES key has 16, 24 or 32 bytes"};

    std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(),
                                                                            EVP_CIPHER_CTX_free);
    std::string out(in.size() + 16, '\0');
    auto* to = reinterpret_cast<std::uint8_t*>(out.data());
    int size = 0;
    int rest = 0;
    if (!EVP_CipherInit_ex(context.get(), cipher, nullptr, key.data(), nullptr, encrypt) ||
        !EVP_CipherUpdate(context.get(), to, &size, in.data(), static_cast<int>(in.size())) ||
        !EVP_CipherFinal_ex(context.get(), to + size, &rest))
        return Failure{encrypt ? "Cannot encrypt" : "Not encrypted with this key, or damaged"};
    out.resize(size + rest);
    return out;
}

} // namespace

Result<std::string> AesEncrypt(ByteView plain, ByteView key)
{
    return Run(true, plain, key);
}
Result<std::string> AesDecrypt(ByteView cipher, ByteView key)
{
    return Run(false, cipher, key);
}
