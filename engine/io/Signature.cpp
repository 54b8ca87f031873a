#include "engine/io/Signature.h"

#include "engine/io/Digest.h"

#include <openssl/evp.h>

bool IsSigned(ByteView bytes, std::string_view signature, std::string_view publicKey)
{
    const std::string proof = FromBase64(signature).ValueOr({}), rawKey = FromBase64(publicKey).ValueOr({});
    auto data = [](const std::string& text) { return reinterpret_cast<const unsigned char*>(text.data()); };
    const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(
        EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, data(rawKey), rawKey.size()), &EVP_PKEY_free);
    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> check(EVP_MD_CTX_new(), &EVP_MD_CTX_free);
    return key && check && EVP_DigestVerifyInit(check.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
           EVP_DigestVerify(check.get(), data(proof), proof.size(), bytes.data(), bytes.size()) == 1;
}
