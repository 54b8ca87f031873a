#pragma once

#include <optional>
#include <string>
#include <string_view>

/// Percent escapes and "+", as in an address, become what they stand for.
std::string DecodeAddress(std::string_view text);

/// Makes the web back end's reply what its sender meant: percent escapes and "+" as in an address, then backslash
/// escapes. None when a backslash stands before something that it cannot escape.
std::optional<std::string> DecodeReply(std::string_view reply);

/// Undoing the escapes spoils JSON with quotes in its texts. For a reply's handler while it runs: the reply, or the
/// text as it came when only that is a JSON object; nothing when it is longer than any that the program itself reads.
std::string WholeReply(std::string reply);

/// Keeps the text as it came while its handler runs. Main thread only.
class UndecodedReply
{
public:
    explicit UndecodedReply(std::string_view text);
    ~UndecodedReply();
    UndecodedReply(const UndecodedReply&) = delete;

private:
    const std::string_view m_before;
};
