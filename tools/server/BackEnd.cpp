/*
 * Answers the game's signed queries and those of its voice and picture services from one table of
 * state in memory. A game query runs through Port: Reply checks the signature and any refusal
 * before it asks the answer function, Note records the outcome, and Pack adds the token and
 * compresses. Service queries go through CheckService instead and get plain JSON or raw bytes.
 * Routes hold copies of the BackEnd, which share the State, so they work on after the object that
 * added them is gone. The State's mutex is not recursive: it is let go before another method that
 * takes it is called.
 */
#include "tools/server/BackEnd.h"

#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "engine/io/Json.h"

#include <charconv>

#include <curl/curl.h>
#include <nlohmann/json.hpp>
#include <zlib.h>

using nlohmann::json;

namespace
{

constexpr int c_success = 1000;
constexpr int c_notSigned = 1001;
constexpr int c_nobody = 1002;
constexpr int c_serviceSuccess = 1;

// A file that cannot be read, is not JSON, or holds something other than an object ends in an
// exception with the file's name in front.
json ReadJson(const std::string& file)
{
    const Result<std::string> text = Files::ReadText(file);
    Result<json> content = text ? ParseJson(*text) : Failure{text.error()};
    if (!content || !content->is_object())
        throw std::runtime_error(file + ": " + (content ? "no JSON object" : content.error()));
    return *std::move(content);
}

/// Clients undo percent escapes, "+" and backslashes before they read the JSON. This leaves it what it was for them,
/// and JSON before that too, since they check the token first.
std::string Protect(const std::string& text)
{
    // For example, the two characters \" leave as %5C%5C%22. Undoing percent escapes gives \\" and
    // undoing backslashes gives \" again, which the JSON reader takes as a quote within the text.
    // A backslash pair leaves as four %5C for the same reason.
    std::string safe;
    for (size_t i = 0; i < text.size(); i++)
        switch (text[i])
        {
        case '%':
            safe += "%25";
            break;
        case '+':
            safe += "%2B";
            break;
        case '\\':
            safe += "%5C%5C";
            // The character after a backslash is taken in the same step, or the second of a pair
            // would be read as the start of another escape. Text from a JSON writer has one there
            // each time.
            i++; // what it stands before
            safe += text[i] == '"' ? "%22" : text[i] == '\\' ? "%5C%5C" : std::string(1, text[i]);
            break;
        default:
            safe += text[i];
        }
    return safe;
}

/// Accounts come from outside and may be any bytes.
std::string ToText(const json& reply)
{
    // With replace, bytes that are not UTF-8 become the replacement character; by default dump
    // would throw on them.
    return Protect(reply.dump(-1, ' ', false, json::error_handler_t::replace));
}

std::string Escape(const std::string& text)
{
    // curl allocates the result, so it has to go back through curl_free.
    const std::unique_ptr<char, decltype(&curl_free)> escaped(
        curl_easy_escape(nullptr, text.data(), int(text.size())), curl_free);
    return escaped ? escaped.get() : "";
}

/// Clients sign a query before blanks and characters beyond ASCII are escaped for its way.
std::string BeforeItsWay(std::string_view query)
{
    std::string text;
    for (size_t i = 0; i < query.size(); i++)
    {
        // It stays 0 unless hex digits follow the percent sign. One digit alone gives at most 15,
        // which is below a blank and so leaves the text as it is.
        unsigned byte = 0;
        if (query[i] == '%' && i + 2 < query.size())
            std::from_chars(query.data() + i + 1, query.data() + i + 3, byte, 16);
        // Other escapes were there when the client signed and must stay: "a=%20b%2B" becomes "a=
        // b%2B", with the plus still escaped.
        const bool isEscaped = byte == ' ' || byte >= 0x80;
        text += isEscaped ? char(byte) : query[i] == '+' ? ' ' : query[i];
        i += isEscaped ? 2 : 0;
    }
    return text;
}

int ToNumber(const std::string& text, int otherwise)
{
    // On text without a number, or with one too large for int, from_chars leaves the value alone,
    // so the fallback comes back. Trailing text is ignored: "12x" gives 12.
    std::from_chars(text.data(), text.data() + text.size(), otherwise);
    return otherwise;
}

} // namespace

struct BackEnd::State
{
    struct Refusal
    {
        int code = 0;
        // Counts down only from above 0; at 0 or below the refusal stays until it is taken back.
        int times = -1;
    };

    /// The code to refuse this path with, or 0.
    int TakeRefusal(const std::string& path)
    {
        for (auto entry = refusals.begin(); entry != refusals.end(); ++entry)
            if (path.starts_with(entry->first))
            {
                // Copied first, since erasing the entry would leave nothing to read it from.
                const int code = entry->second.code;
                if (entry->second.times > 0 && --entry->second.times == 0)
                    refusals.erase(entry);
                return code;
            }
        return 0;
    }

    // Never changed after construction, so it is read without the lock.
    const Secrets secrets;
    std::mutex lock; ///< of the rest
    json version;
    std::map<std::string, Refusal> refusals;
    std::vector<Query> queries;
    std::map<std::string, int> players;        ///< numbers by account, which is escaped
    std::string playersFile;                   ///< where they are kept, if anywhere
    std::map<std::string, std::string> stored; ///< of the services, by id
};

// An entry that is absent gives empty text, but one that is not text makes this throw, as does a
// file that ReadJson refuses.
BackEnd::Secrets BackEnd::SecretsOf(const std::string& package)
{
    const json settings = ReadJson(package + "/client.settings");
    const json configuration = ReadJson(package + "/default.xcfg");
    return {settings.value("signingKey", ""), settings.value("replySuffix", ""),
            configuration.value("m_ResourceCode", ""), configuration.value("m_ChannelName", "")};
}

BackEnd::BackEnd(Secrets secrets) : m_state(new State{std::move(secrets)})
{
    // The platform is read from the state, because the parameter has been moved from by now.
    m_state->version = {{"platform", m_state->secrets.platform},
                        {"ht_platform", ""},
                        {"login_api", "lomira"},
                        {"login_type", "0"},
                        {"verify_app", "0"},
                        {"close_trade", "0"},
                        {"hx", "0"},
                        {"force", "0"},
                        {"ip", "127.0.0.1"},
                        {"res_url", ""},
                        {"res_url2", ""}};
}

void BackEnd::KeepPlayers(const std::string& file)
{
    const std::lock_guard lock(m_state->lock);
    m_state->playersFile = file;
    // If the file cannot be read or parsed there is nothing to take over, and the first new login
    // writes it.
    const json kept = ParseJson(Files::ReadText(file).ValueOr("")).ValueOr({});
    // Entries that are not whole numbers are skipped. An account that is already known takes the
    // number from the file.
    for (const auto& [account, number] : kept.items())
        if (number.is_number_integer())
            m_state->players[account] = number;
}

void BackEnd::AddTo(WebServer& server) const
{
    server.Add("/client/get_version",
               Port(
                   [self = *this](const HttpRequest&)
                   {
                       const std::lock_guard lock(self.m_state->lock);
                       return json{{"code", c_success}, {"data", self.m_state->version}};
                   }));
    server.Add("/client/step_record", Port([](const HttpRequest&) { return json{{"code", c_success}}; }));
    server.Add("/login/", Port([self = *this](const HttpRequest& request) { return self.Login(request); }));
    server.Add("/kq_voice/upVoice.php", Store("voiceId"));
    server.Add("/kq_voice/downVoice.php", Fetch("voiceId"));
    server.Add("/kq_api/upImage2.php", Store("imageId"));
    server.Add("/kq_api/downImage2.php", Fetch("imageId"));

    // The control ports do not go through Port: they need no signature, cannot be refused and do
    // not show up among the queries. Without a readable code this takes the refusal back, and
    // without a readable count it has no limit.
    server.Add("/control/refuse",
               [self = *this](const HttpRequest& request) mutable
               {
                   self.Refuse(request.Field("path"), ToNumber(request.Field("code"), 0),
                               ToNumber(request.Field("times"), -1));
                   return HttpReply();
               });
    server.Add("/control/queries",
               [self = *this](const HttpRequest& request)
               {
                   json list = json::array();
                   for (const Query& query : self.queries(request.Field("path")))
                       list.push_back({{"path", query.path}, {"fields", query.fields}, {"code", query.code}});
                   // Fields may hold any bytes as well, so the listing replaces bad ones instead
                   // of throwing.
                   return HttpReply{.body = list.dump(2, ' ', false, json::error_handler_t::replace),
                                    .type = "application/json"};
               });
}

/// Whoever comes with an account is a player.
json BackEnd::Login(const HttpRequest& request) const
{
    // The first of these fields that is not empty names the account, in this order.
    std::string account;
    for (const char* name : {"user_id", "uid", "openid", "identity"})
        if (account.empty())
            account = request.Field(name);
    if (account.empty())
        return {{"code", c_nobody}, {"msg", "nobody logs in"}};

    const std::lock_guard lock(m_state->lock);
    constexpr int c_firstPlayer = 10001;
    // Players are not removed, so the count moves on with each new one: after two, the next gets
    // 10003. For a known account emplace changes nothing and this number is dropped.
    const int next = c_firstPlayer + int(m_state->players.size());
    // Escaping keeps the key plain ASCII, so writing the table as JSON below cannot fail on odd
    // bytes.
    const auto [entry, isNew] = m_state->players.emplace(Escape(account), next);
    // The lock is held through the write, so that two new players cannot write the file at once. A
    // failure is only printed; the login still succeeds and the number holds while the state
    // lives.
    if (isNew && !m_state->playersFile.empty())
        if (const Result<void> written = Files::Write(m_state->playersFile, json(m_state->players).dump());
            !written)
            std::fprintf(stderr, "server: %s\n", written.error().c_str());
    const std::string player = std::to_string(entry->second);
    // Derived from the number alone, so a player gets the same token at each login.
    const std::string token = Md5Hex(m_state->secrets.signingKey + player);
    return {{"code", c_success},
            {"data",
             {{"user_id", player},
              {"user_name", account},
              {"access_token", token},
              {"ext_info", {{"access_token", "ext-" + token}, {"unique_id", "unique-" + player}}}}}};
}

// The answer has to give a JSON object, since its code is looked up by name. The code may be a
// number or text such as "1000"; anything else is noted as 0.
WebServer::Route BackEnd::Port(Answer answer) const
{
    return [self = *this, answer = std::move(answer)](const HttpRequest& request)
    {
        json reply = self.Reply(request, answer);
        const json code = reply.value("code", json());
        // Noted before the reply goes out, so whoever has the reply can already find the query in
        // the list.
        self.Note(request, code.is_string() ? ToNumber(code, 0) : code.is_number() ? code.get<int>() : 0);
        return self.Pack(std::move(reply));
    };
}

void BackEnd::Note(const HttpRequest& request, int code) const
{
    const std::lock_guard lock(m_state->lock);
    m_state->queries.push_back({request.path, request.query, code});
}

/// The code to answer with.
int BackEnd::CheckService(const HttpRequest& request) const
{
    const std::string& query = request.queryText;
    int code = c_notSigned;
    // Three forms are accepted: the query as it came, as it was before blanks and non-ASCII bytes
    // were escaped, and with the other mark before the signature. A query that fits none keeps the
    // code for unsigned ones and does not use up a refusal.
    if (IsSigned(query) || IsSigned(BeforeItsWay(query)) || IsSigned(query, "&99="))
    {
        const std::lock_guard lock(m_state->lock);
        code = m_state->TakeRefusal(request.path);
    }
    // TakeRefusal gives 0 when nothing is refused, which these services report as 1.
    code = code ? code : c_serviceSuccess;
    Note(request, code);
    return code;
}

WebServer::Route BackEnd::Store(const std::string& idField) const
{
    return [self = *this, idField](const HttpRequest& request)
    {
        const int code = self.CheckService(request);
        json reply = {{"code", std::to_string(code)}};
        if (code == c_serviceSuccess)
        {
            const std::lock_guard lock(self.m_state->lock);
            // All ports share one count: after a first voice message with "voiceId1", the first
            // picture gets "imageId2".
            const std::string id = idField + std::to_string(self.m_state->stored.size() + 1);
            self.m_state->stored[id] = request.body;
            reply[idField] = id;
        }
        return HttpReply{.body = reply.dump(), .type = "application/json"};
    };
}

WebServer::Route BackEnd::Fetch(const std::string& idField) const
{
    return [self = *this, idField](const HttpRequest& request)
    {
        // A refused query and an unknown id look alike to the client: both give an empty reply.
        if (self.CheckService(request) != c_serviceSuccess)
            return HttpReply();
        const std::lock_guard lock(self.m_state->lock);
        const auto found = self.m_state->stored.find(request.Field(idField));
        return found == self.m_state->stored.end() ? HttpReply() : HttpReply{.body = found->second};
    };
}

json BackEnd::Reply(const HttpRequest& request, const Answer& answer) const
{
    // The signature comes first, so that a stray unsigned query does not use up a refusal meant
    // for the next proper one.
    if (!IsSigned(request.queryText))
        return {{"code", c_notSigned}, {"msg", "the query is not signed"}};
    int refusal;
    {
        // Held only for the lookup, because the answer may take the same lock, as Login does.
        const std::lock_guard lock(m_state->lock);
        refusal = m_state->TakeRefusal(request.path);
    }
    return refusal ? json{{"code", refusal}, {"msg", "refused as told"}} : answer(request);
}

void BackEnd::SetContent(const std::string& address, const std::string& spare)
{
    // The addresses stay escaped until the client reads the entry: "a:b" is kept as "a%3Ab",
    // travels as "a%253Ab" after Protect, and arrives as "a%3Ab".
    SetVersion({{"res_url", Escape(address)}, {"res_url2", Escape(spare)}});
}

void BackEnd::SetVersion(const json& entries)
{
    const std::lock_guard lock(m_state->lock);
    // Entries that are not named stay as they are, and new names are added.
    m_state->version.update(entries);
}

void BackEnd::Refuse(const std::string& pathStart, int code, int times)
{
    const std::lock_guard lock(m_state->lock);
    // Only an entry with exactly this text is dropped, so code 0 for "/" leaves one for "/login/"
    // in force. A new refusal starts its count afresh.
    m_state->refusals.erase(pathStart);
    if (code != 0)
        m_state->refusals[pathStart] = {code, times};
}

std::vector<BackEnd::Query> BackEnd::queries(const std::string& pathStart) const
{
    const std::lock_guard lock(m_state->lock);
    std::vector<Query> found;
    std::ranges::copy_if(m_state->queries, std::back_inserter(found),
                         [&](const Query& query) { return query.path.starts_with(pathStart); });
    return found;
}

std::string BackEnd::Compress(const std::string& text)
{
    // Room for the worst case; compress then sets the size to what it really used, and the rest is
    // cut off.
    uLongf size = compressBound(text.size());
    std::string packed(size, '\0');
    compress(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(text.data()),
             text.size());
    packed.resize(size);
    return packed;
}

/// The signature stands at the end and covers all that is in front of it.
bool BackEnd::IsSigned(std::string_view query, std::string_view mark) const
{
    // The last mark counts, so one within an earlier value is part of what is signed. For
    // "uid=7&sign=X", X must be the digest of "uid=7" followed by the key. Anything after the
    // signature makes it fail.
    const size_t end = query.rfind(mark);
    return end != query.npos && query.substr(end + mark.size()) ==
                                    Md5Hex(std::string(query.substr(0, end)) + m_state->secrets.signingKey);
}

HttpReply BackEnd::Pack(json reply) const
{
    // The token covers the reply as it is without it.
    const Secrets& secrets = m_state->secrets;
    // The digest is taken with the field present but empty. Filling it in afterwards changes only
    // that value, as the object keeps its keys in order, so a reader can blank it and compute the
    // same.
    reply["token"] = "";
    reply["token"] = Md5Hex(secrets.resourceCode + secrets.platform + ToText(reply) + secrets.replySuffix);
    return {.body = Compress(ToText(reply))};
}
