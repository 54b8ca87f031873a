#pragma once

#include "tools/server/WebServer.h"

#include <nlohmann/json_fwd.hpp>

/// The web back end as the game sees it: it tells the version, takes the beacons of the start and checks logins. Its
/// ports answer signed queries only, in compressed JSON that carries a token as a proof of where it comes from.
///
///     BackEnd backEnd({signingKey, replySuffix, "100100", "demo"});
///     backEnd.AddTo(server);
///     backEnd.Refuse("/login/", 1002, 1);              // the next login
///     server.SetFault("/login/", {.delay = 9000});     // errors and delays are the server's
///     backEnd.queries("/login/").back().fields["uid"]; // what arrived
///
/// From outside the process it is steered by requests, beside those of the server:
///
///     /control/refuse?path=/login/&code=1002&times=1   refuses with this code
///     /control/queries?path=/login/                    lists what arrived, as JSON
///
/// It also keeps voice messages and pictures for the players, at the ports of those services. They answer in plain JSON
/// with the code "1", or the one to refuse with; a download that is refused is empty.
///
/// Copies share everything. It may be used from any thread.
class BackEnd
{
public:
    struct Secrets
    {
        std::string signingKey;
        std::string replySuffix;
        // The client that it speaks with.
        std::string resourceCode;
        std::string platform;
    };
    /// Those in the settings of the client's package.
    static Secrets SecretsOf(const std::string& package);

    /// Gives a reply with its "code", which is 1000 on success.
    using Answer = std::function<nlohmann::json(const HttpRequest&)>;

    explicit BackEnd(Secrets secrets);

    /// Adds the game's own ports, which are /client/get_version, /client/step_record and all below /login/, and those
    /// of the services below /kq_voice/ and /kq_api/.
    void AddTo(WebServer& server) const;
    /// A port with another answer, for a route.
    WebServer::Route Port(Answer answer) const;

    /// Where the content servers are. The version tells it.
    void SetContent(const std::string& address, const std::string& spare = {});
    /// Accounts have the numbers that this file gives them, and new ones come in: what clients keep for a number is
    /// still that player's when the server starts again.
    void KeepPlayers(const std::string& file);
    /// Replaces these entries of the version table.
    void SetVersion(const nlohmann::json& entries);

    /// Refuses all queries to paths that start with the text, or the next so many. Code 0 takes that back.
    void Refuse(const std::string& pathStart, int code, int times = -1);

    struct Query
    {
        std::string path;
        std::map<std::string, std::string> fields;
        int code = 0; ///< what it was answered with
    };
    /// Those that arrived so far at paths that start with the text.
    std::vector<Query> queries(const std::string& pathStart = "/") const;

    /// Replies travel like this.
    static std::string Compress(const std::string& text);

private:
    struct State;

    bool IsSigned(std::string_view query, std::string_view mark = "&sign=") const;
    nlohmann::json Reply(const HttpRequest& request, const Answer& answer) const;
    /// Keeps what is posted under a new id, which the reply has in that field.
    WebServer::Route Store(const std::string& idField) const;
    /// Gives it out to those who know its id.
    WebServer::Route Fetch(const std::string& idField) const;
    int CheckService(const HttpRequest& request) const;
    void Note(const HttpRequest& request, int code) const;
    HttpReply Pack(nlohmann::json reply) const;
    nlohmann::json Login(const HttpRequest& request) const;

    std::shared_ptr<State> m_state;
};
