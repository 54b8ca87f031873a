#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// What a client asks for.
struct HttpRequest
{
    std::string method;
    std::string path;                           ///< without the query, unescaped
    std::string queryText;                      ///< as it came
    std::map<std::string, std::string> query;   ///< unescaped
    std::map<std::string, std::string> headers; ///< names in lower case
    std::string body;

    /// A field of the query or a header; empty if it is not there.
    std::string Field(const std::string& name) const;
    std::string Header(const std::string& name) const;

    /// The sections of a multipart form, by name and in order.
    std::vector<std::pair<std::string, std::string>> FormSections() const;
};

/// What it gets.
struct HttpReply
{
    int status = 200;
    std::string body;
    std::string type = "application/octet-stream";
    std::vector<std::pair<std::string, std::string>> headers;
};

/// Reads everything in front of the body. False if it is no proper request.
bool ParseHead(std::string_view head, HttpRequest& request);

/// Status line and headers for the reply.
std::string FormatHead(const HttpReply& reply);
