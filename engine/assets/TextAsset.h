#pragma once

#include "engine/objects/Object.h"

/// File with its original bytes: a script, a table, binary data.
class TextAsset : public Asset
{
    REGISTERED(TextAsset)

public:
    TextAsset() = default;
    explicit TextAsset(std::string bytes) : m_bytes(std::move(bytes)) {}

    const std::string& bytes() const { return m_bytes; }
    /// Content as UTF-8, without a byte-order mark.
    std::string_view text() const;

private:
    std::string m_bytes;
};
