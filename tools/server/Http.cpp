/*
 * Parses the head of an HTTP/1.x request into an HttpRequest and writes the head of a reply;
 * moving the bytes is left to the caller. Parsing rests on CutUpTo, which eats a view from the
 * front, so the cuts must follow the order of the text. FormSections works later, on the headers
 * and body of a filled request.
 */
#include "tools/server/Http.h"

#include <memory>

#include <curl/curl.h>

namespace
{

/// Cuts the text at the first occurrence of the mark and gives the part in front of it, or all.
std::string_view CutUpTo(std::string_view& text, std::string_view mark)
{
    // Without the mark, end is npos: the front is all of the text and nothing remains, which ends
    // the callers' loops. "a=b" cut at "=" gives "a" and leaves "b".
    const size_t end = text.find(mark);
    const std::string_view front = text.substr(0, end);
    text.remove_prefix(end == text.npos ? text.size() : end + mark.size());
    return front;
}

std::string Unescape(std::string_view text)
{
    // Curl takes a length of 0 as a wish to measure the text with strlen, but a view need not end
    // in a zero.
    if (text.empty())
        return {};
    int size = 0;
    const std::unique_ptr<char, decltype(&curl_free)> plain(
        curl_easy_unescape(nullptr, text.data(), int(text.size()), &size), curl_free);
    // With curl's own size a %00 does not end the text early. A failure gives an empty text.
    return plain ? std::string(plain.get(), size_t(size)) : std::string();
}

std::string UnescapeField(std::string_view text)
{
    std::string blanks(text);
    // Blanks come first, so that a plus sign written as %2B survives.
    std::ranges::replace(blanks, '+', ' ');
    return Unescape(blanks);
}

std::string LowerCase(std::string_view text)
{
    std::string lower(text);
    for (char& c : lower)
        if (c >= 'A' && c <= 'Z')
            c += 'a' - 'A';
    return lower;
}

std::string_view Trim(std::string_view text)
{
    const size_t start = text.find_first_not_of(" \t");
    return start == text.npos ? std::string_view()
                              : text.substr(start, text.find_last_not_of(" \t") - start + 1);
}

std::string Find(const std::map<std::string, std::string>& values, const std::string& name)
{
    const auto found = values.find(name);
    return found == values.end() ? std::string() : found->second;
}

const char* Reason(int status)
{
    switch (status)
    {
    case 200:
        return "OK";
    case 302:
        return "Found";
    case 400:
        return "Bad Request";
    case 404:
        return "Not Found";
    case 500:
        return "Internal Server Error";
    default:
        return "Other";
    }
}

} // namespace

std::string HttpRequest::Field(const std::string& name) const
{
    return Find(query, name);
}

std::string HttpRequest::Header(const std::string& name) const
{
    return Find(headers, name);
}

std::vector<std::pair<std::string, std::string>> HttpRequest::FormSections() const
{
    std::string_view type =
        headers.contains("content-type") ? headers.at("content-type") : std::string_view();
    CutUpTo(type, "boundary=");
    std::vector<std::pair<std::string, std::string>> sections;
    if (type.empty())
        return sections;

    // The line break in front of a mark belongs to the mark, or each content would end with it.
    const std::string mark = "\r\n--" + std::string(type);
    const std::string whole = "\r\n" + body; // the first mark opens the body
    std::string_view rest = whole;
    CutUpTo(rest, mark);
    // The closing mark is followed by "--" instead of a line break, which ends the loop.
    while (rest.starts_with("\r\n"))
    {
        std::string_view content = CutUpTo(rest, mark);
        std::string_view head = CutUpTo(content, "\r\n\r\n");
        CutUpTo(head, "name=\"");
        sections.emplace_back(CutUpTo(head, "\""), content);
    }
    return sections;
}

bool ParseHead(std::string_view head, HttpRequest& request)
{
    // "GET /a%20b?x=1 HTTP/1.1" gives "GET", "/a b" and "x=1", and leaves the version in first.
    // The path is cut before it is unescaped, so a %3F stays part of it.
    std::string_view first = CutUpTo(head, "\r\n");
    request.method = CutUpTo(first, " ");
    std::string_view query = CutUpTo(first, " ");
    request.path = Unescape(CutUpTo(query, "?"));
    request.queryText = query;
    if (!first.starts_with("HTTP/1.") || !request.path.starts_with("/"))
        return false;
    while (!query.empty())
    {
        std::string_view value = CutUpTo(query, "&");
        // Split first and unescaped afterwards, so %26 and %3D can stand in a value. Of equal
        // names the last one wins.
        const std::string name = UnescapeField(CutUpTo(value, "="));
        request.query[name] = UnescapeField(value);
    }
    while (!head.empty())
    {
        std::string_view value = CutUpTo(head, "\r\n");
        const std::string name = LowerCase(CutUpTo(value, ":"));
        request.headers[name] = Trim(value);
    }
    return true;
}

std::string FormatHead(const HttpReply& reply)
{
    std::string head = "HTTP/1.1 " + std::to_string(reply.status) + " " + Reason(reply.status) + "\r\n";
    head += "Content-Type: " + reply.type + "\r\n";
    head += "Content-Length: " + std::to_string(reply.body.size()) + "\r\n";
    for (const auto& [name, value] : reply.headers)
        head += name + ": " + value + "\r\n";
    return head + "\r\n";
}
