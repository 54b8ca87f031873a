#include "tools/server/BackEnd.h"

#include "engine/io/Digest.h"

#include <nlohmann/json.hpp>
#include <zlib.h>

namespace
{

constexpr int c_notSigned = 1001;

std::string Compress(const std::string& text)
{
    uLongf size = compressBound(text.size());
    std::string packed(size, '\0');
    compress(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(text.data()),
             text.size());
    packed.resize(size);
    return packed;
}

/// Clients undo percent escapes, "+" and backslashes before they read the JSON. This leaves it what it was for them,
/// and JSON before that too, since they check the token first.
std::string Protect(const std::string& json)
{
    std::string text;
    for (size_t i = 0; i < json.size(); i++)
        switch (json[i])
        {
        case '%':
            text += "%25";
            break;
        case '+':
            text += "%2B";
            break;
        case '\\':
            text += "%5C%5C";
            i++; // what it stands before
            text += json[i] == '"' ? "%22" : json[i] == '\\' ? "%5C%5C" : std::string(1, json[i]);
            break;
        default:
            text += json[i];
        }
    return text;
}

} // namespace

WebServer::Route BackEnd::Port(Answer answer) const
{
    return [self = *this, answer = std::move(answer)](const HttpRequest& request)
    {
        if (!self.IsSigned(request.queryText))
            return self.Reply({{"code", c_notSigned}, {"msg", "the query is not signed"}});
        return self.Reply(answer(request));
    };
}

/// The signature stands at the end and covers all that is in front of it.
bool BackEnd::IsSigned(std::string_view query) const
{
    constexpr std::string_view c_mark = "&sign=";
    const size_t end = query.rfind(c_mark);
    return end != query.npos && query.substr(end + c_mark.size()) ==
                                    Md5Hex(std::string(query.substr(0, end)) + m_secrets.signingKey);
}

HttpReply BackEnd::Reply(nlohmann::json reply) const
{
    // The token covers the reply as it is without it.
    reply["token"] = "";
    reply["token"] = Md5Hex(m_secrets.client + Protect(reply.dump()) + m_secrets.replySuffix);
    return {.body = Compress(Protect(reply.dump()))};
}
