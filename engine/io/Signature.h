#pragma once

#include "engine/io/Bytes.h"

#include <string_view>

/// Whether the holder of a key has signed these bytes (Ed25519). Signature and public key are Base64. Without
/// a key the answer is always false.
bool IsSigned(ByteView bytes, std::string_view signature, std::string_view publicKey);
