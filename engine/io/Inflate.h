#pragma once

#include "engine/io/Bytes.h"
#include "engine/io/Result.h"

#include <string>

/// Unpacks a zlib or gzip stream. Fails beyond `limit` bytes, so that a small reply from outside cannot fill
/// the memory.
Result<std::string> Inflate(ByteView packed, std::size_t limit);
