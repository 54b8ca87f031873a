#include "engine/io/Addresses.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <unistd.h>

/// The IPv4 addresses among those of the family.
static Result<std::vector<std::string>> Resolve(const std::string& host, int family)
{
    addrinfo wanted = {};
    wanted.ai_family = family;
    wanted.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    if (const int error = getaddrinfo(host.c_str(), nullptr, &wanted, &found); error != 0)
        return Failure{host + ": " + gai_strerror(error)};
    const std::unique_ptr<addrinfo, void (*)(addrinfo*)> list(found, freeaddrinfo);

    std::vector<std::string> addresses;
    for (const addrinfo* entry = found; entry; entry = entry->ai_next)
    {
        if (entry->ai_family != AF_INET)
            continue;
        char text[INET_ADDRSTRLEN];
        inet_ntop(AF_INET, &reinterpret_cast<sockaddr_in*>(entry->ai_addr)->sin_addr, text, sizeof text);
        addresses.emplace_back(text);
    }
    return addresses;
}

Result<std::vector<std::string>> ResolveAddresses(const std::string& host)
{
    return Resolve(host, AF_INET);
}

Result<std::vector<std::string>> OwnAddresses()
{
    char name[256] = {};
    if (gethostname(name, sizeof name - 1) != 0)
        return Failure{"no host name"};
    return Resolve(name, AF_UNSPEC);
}

std::string WithoutCredentials(std::string_view text)
{
    std::string result;
    for (std::size_t scheme; (scheme = text.find("://")) != std::string_view::npos;)
    {
        result += text.substr(0, scheme + 3);
        text.remove_prefix(scheme + 3);
        const std::string_view host = text.substr(0, text.find_first_of("/?# \t\r\n\"'<>"));
        if (const std::size_t at = host.rfind('@'); at != std::string_view::npos)
            text.remove_prefix(at + 1);
    }
    return result.append(text);
}
