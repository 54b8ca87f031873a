#pragma once

#include "tools/server/WebServer.h"

#include <nlohmann/json_fwd.hpp>

/// How the web back end speaks: its ports answer signed queries only, in compressed JSON that carries a token as a
/// proof of where it comes from.
///
///     server.Add("/client/get_version", backEnd.Port([](const HttpRequest&) { return Version(); }));
class BackEnd
{
public:
    struct Secrets
    {
        std::string signingKey;
        std::string replySuffix;
        std::string client; ///< the client's resource code, then its platform name
    };
    /// Gives a reply with its "code", which is 1000 on success.
    using Answer = std::function<nlohmann::json(const HttpRequest&)>;

    explicit BackEnd(Secrets secrets) : m_secrets(std::move(secrets)) {}

    WebServer::Route Port(Answer answer) const;

private:
    bool IsSigned(std::string_view query) const;
    HttpReply Reply(nlohmann::json reply) const;

    const Secrets m_secrets;
};
