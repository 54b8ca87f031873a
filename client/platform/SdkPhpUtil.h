#pragma once

#include "engine/objects/Type.h"

/// Texts in other encodings and IPv4 addresses, as web services exchange them.
class SdkPhpUtil
{
public:
    REGISTERED_VALUE(SdkPhpUtil)

    // Base64 of a text in the encoding of that name. An unknown one is an error to the first, and leaves the text as
    // it is for the second.
    static std::string EncodeBase64(const std::string& code_type, const std::string& code);
    static std::string DecodeBase64(const std::string& code_type, const std::string& code);

    static std::string GetAddressIP(); ///< of this device
    /// An address without the line feed behind it; any other text as it is.
    static std::string PickIPAddress(const std::string& ipAddress);
};
