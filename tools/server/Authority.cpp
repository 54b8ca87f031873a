/*
 * Makes a self-signed certificate authority and uses it to sign short-lived certificates for TLS
 * servers on the loopback address. Keep takes the authority from disk when it is still usable and
 * otherwise makes and writes one; ServerContext then signs a fresh certificate with the
 * authority's key at each call. Both kinds start in NewCertificate, get their issuer and
 * extensions, and are signed last, because the signature covers all the rest. Failed steps that
 * are checked end in an exception that names the step.
 */
#include "tools/server/Authority.h"

#include "engine/io/Files.h"

#include <stdexcept>

#include <openssl/pem.h>
#include <openssl/rand.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <sys/stat.h>

namespace
{

// In seconds: 2592000, counted from the moment a certificate is made.
constexpr long c_lifetime = 30 * 24 * 3600;

void Check(bool worked, const char* step)
{
    if (!worked)
        throw std::runtime_error(std::string("certificate: ") + step);
}

std::shared_ptr<EVP_PKEY> NewKey()
{
    std::shared_ptr<EVP_PKEY> key(EVP_EC_gen("P-256"), EVP_PKEY_free);
    Check(key != nullptr, "key");
    return key;
}

// The issuer is passed as well as the certificate because some values are worked out from them:
// "hash" from the certificate's own public key, "keyid" from the issuer's key identifier. So the
// key must be set, and the authority must have its identifier, before this is called for those.
void AddExtension(X509* certificate, X509* issuer, int kind, const char* value)
{
    X509V3_CTX context;
    X509V3_set_ctx_nodb(&context);
    X509V3_set_ctx(&context, issuer, certificate, nullptr, nullptr, 0);
    X509_EXTENSION* extension = X509V3_EXT_conf_nid(nullptr, &context, kind, value);
    Check(extension && X509_add_ext(certificate, extension, -1), value);
    // X509_add_ext puts a copy into the certificate, so this one is still ours to free.
    X509_EXTENSION_free(extension);
}

/// A certificate for the key, still to be given its extensions and signed.
std::shared_ptr<X509> NewCertificate(const char* name, EVP_PKEY* key)
{
    std::shared_ptr<X509> certificate(X509_new(), X509_free);
    Check(certificate != nullptr, "memory");
    uint64_t number = 0;
    RAND_bytes(reinterpret_cast<unsigned char*>(&number), sizeof number);
    X509_set_version(certificate.get(), X509_VERSION_3);
    // The shift clears the top bit, so the number stays positive within eight bytes.
    ASN1_INTEGER_set_uint64(X509_get_serialNumber(certificate.get()), number >> 1);
    // It begins an hour ago, so that a clock that is somewhat behind does not find it not yet
    // valid.
    X509_gmtime_adj(X509_getm_notBefore(certificate.get()), -3600);
    X509_gmtime_adj(X509_getm_notAfter(certificate.get()), c_lifetime);
    X509_NAME_add_entry_by_txt(X509_get_subject_name(certificate.get()), "CN", MBSTRING_UTF8,
                               reinterpret_cast<const unsigned char*>(name), -1, -1, 0);
    X509_set_pubkey(certificate.get(), key);
    return certificate;
}

} // namespace

// The certificate is built from the key, which relies on m_key being declared before
// m_certificate.
Authority::Authority() : m_key(NewKey()), m_certificate(NewCertificate("Loopback authority", m_key.get()))
{
    X509* own = m_certificate.get();
    X509_set_issuer_name(own, X509_get_subject_name(own));
    AddExtension(own, own, NID_basic_constraints, "critical,CA:TRUE");
    AddExtension(own, own, NID_key_usage, "critical,keyCertSign,cRLSign");
    AddExtension(own, own, NID_subject_key_identifier, "hash");
    Check(X509_sign(own, m_key.get(), EVP_sha256()) > 0, "signature");
}

Authority Authority::Keep(const std::string& file)
{
    using Source = std::unique_ptr<BIO, decltype(&BIO_free)>;
    const std::string keyFile = file + ".key";
    if (Files::Exists(file) && Files::Exists(keyFile))
    {
        const Source certificateText(BIO_new_file(file.c_str(), "r"), BIO_free);
        const Source keyText(BIO_new_file(keyFile.c_str(), "r"), BIO_free);
        const std::shared_ptr<X509> certificate(
            PEM_read_bio_X509(certificateText.get(), nullptr, nullptr, nullptr), X509_free);
        const std::shared_ptr<EVP_PKEY> key(PEM_read_bio_PrivateKey(keyText.get(), nullptr, nullptr, nullptr),
                                            EVP_PKEY_free);
        // One that ends in 20 hours fails this comparison and is replaced, while one with 25 hours
        // left is kept.
        time_t tomorrow = time(nullptr) + 24 * 3600;
        if (certificate && key && X509_check_private_key(certificate.get(), key.get()) == 1 &&
            X509_cmp_time(X509_get0_notAfter(certificate.get()), &tomorrow) > 0)
            return {key, certificate};
    }
    const Authority made;
    if (const Result<void> written = made.WriteCertificate(file); !written)
        throw std::runtime_error(written.error());
    // The rights are narrowed while the file is still empty, so the key is never in it under wider
    // ones. If this step fails after the certificate was written, the pair does not match at the
    // next run and a new one is made.
    const Source keyText(BIO_new_file(keyFile.c_str(), "w"), BIO_free);
    Check(keyText && chmod(keyFile.c_str(), 0600) == 0 &&
              PEM_write_bio_PrivateKey(keyText.get(), made.m_key.get(), nullptr, nullptr, 0, nullptr,
                                       nullptr) == 1,
          keyFile.c_str());
    return made;
}

Result<void> Authority::WriteCertificate(const std::string& file) const
{
    const std::unique_ptr<BIO, decltype(&BIO_free)> memory(BIO_new(BIO_s_mem()), BIO_free);
    PEM_write_bio_X509(memory.get(), m_certificate.get());
    char* text = nullptr;
    // The text belongs to the memory BIO and is good only while that lives.
    const long size = BIO_get_mem_data(memory.get(), &text);
    return Files::Write(file, {text, size_t(size)});
}

std::shared_ptr<SSL_CTX> Authority::ServerContext() const
{
    const std::shared_ptr<EVP_PKEY> key = NewKey();
    const std::shared_ptr<X509> certificate = NewCertificate("localhost", key.get());
    X509* own = certificate.get();
    // This must equal the authority's subject, since clients find the signer by that name.
    X509_set_issuer_name(own, X509_get_subject_name(m_certificate.get()));
    AddExtension(own, m_certificate.get(), NID_subject_alt_name, "DNS:localhost,IP:127.0.0.1");
    AddExtension(own, m_certificate.get(), NID_authority_key_identifier, "keyid");
    Check(X509_sign(own, m_key.get(), EVP_sha256()) > 0, "signature");

    std::shared_ptr<SSL_CTX> context(SSL_CTX_new(TLS_server_method()), SSL_CTX_free);
    // The context takes its own references to the certificate and the key, so both may go when
    // this returns. The certificate goes in first, and the key is then checked against it.
    Check(context && SSL_CTX_use_certificate(context.get(), own) == 1 &&
              SSL_CTX_use_PrivateKey(context.get(), key.get()) == 1,
          "server context");
    return context;
}
