#pragma once

#include "engine/io/Bytes.h"

#include <string_view>

/// Whether the holder of a key has signed these bytes (Ed25519). The signature and the public key are Base64; without
/// a key nothing is signed.
bool IsSigned(ByteView bytes, std::string_view signature, std::string_view publicKey);
