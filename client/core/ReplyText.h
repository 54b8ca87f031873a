#pragma once

#include <optional>
#include <string>
#include <string_view>

/// Decodes percent escapes and "+", as in an address.
std::string DecodeAddress(std::string_view text);

/// Decodes a reply of the web back end: percent escapes and "+" as in an address, then backslash
/// escapes. Empty when a backslash precedes a character that cannot be escaped.
std::optional<std::string> DecodeReply(std::string_view reply);

/// Reply for a handler. Decoding damages JSON with quotes in its strings: returns the reply, or the original
/// text when only that is a JSON object; nothing when it is longer than any that the program itself reads.
std::string WholeReply(std::string reply);

/// Keeps the original text while its handler runs. Main thread only.
class UndecodedReply
{
public:
    explicit UndecodedReply(std::string_view text);
    ~UndecodedReply();
    UndecodedReply(const UndecodedReply&) = delete;

private:
    const std::string_view m_before;
};
