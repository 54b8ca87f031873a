#pragma once

#include "engine/io/Result.h"

#include <memory>
#include <string>

using SSL_CTX = struct ssl_ctx_st;
using EVP_PKEY = struct evp_pkey_st;
using X509 = struct x509_st;

/// A certificate authority made on the spot, for servers that run on this machine.
class Authority
{
public:
    Authority();
    /// The one that an earlier run left in the file, with its key beside it, as long as it is good for another day;
    /// else a new one, which is left there. So clients that run on can go on trusting it.
    static Authority Keep(const std::string& file);

    /// What clients need in order to trust the servers.
    Result<void> WriteCertificate(const std::string& file) const;

    /// Settings for a server with a certificate for "localhost" and 127.0.0.1.
    std::shared_ptr<SSL_CTX> ServerContext() const;

private:
    Authority(std::shared_ptr<EVP_PKEY> key, std::shared_ptr<X509> certificate)
        : m_key(std::move(key))
        , m_certificate(std::move(certificate))
    {
    }

    std::shared_ptr<EVP_PKEY> m_key;
    std::shared_ptr<X509> m_certificate;
};
