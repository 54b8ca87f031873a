#pragma once

#include "engine/objects/Object.h"

/// A file as it is: a script, a table, raw bytes.
class TextAsset : public Asset
{
    REGISTERED(TextAsset)

public:
    TextAsset() = default;
    explicit TextAsset(std::string bytes) : m_bytes(std::move(bytes)) {}

    const std::string& bytes() const { return m_bytes; }
    /// The same as UTF-8, without the mark that some editors put in front.
    std::string_view text() const;

private:
    std::string m_bytes;
};
