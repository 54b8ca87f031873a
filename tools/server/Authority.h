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

    /// What clients need in order to trust the servers.
    Result<void> WriteCertificate(const std::string& file) const;

    /// Settings for a server with a certificate for "localhost" and 127.0.0.1.
    std::shared_ptr<SSL_CTX> ServerContext() const;

private:
    std::shared_ptr<EVP_PKEY> m_key;
    std::shared_ptr<X509> m_certificate;
};
