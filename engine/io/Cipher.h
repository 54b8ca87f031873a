#pragma once

#include "engine/io/Bytes.h"
#include "engine/io/Result.h"

#include <string>

/// AES in ECB mode with PKCS#7 padding, as the web back end uses it. The key has 16, 24 or 32 bytes.
Result<std::string> AesEncrypt(ByteView plain, ByteView key);
Result<std::string> AesDecrypt(ByteView cipher, ByteView key);
