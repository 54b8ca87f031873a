/*
 * Converts texts to and from Base64 in a named encoding, finds this device's address and trims a
 * received IPv4 address; nothing is kept between calls.
 */
#include "client/platform/SdkPhpUtil.h"

#include "engine/io/Addresses.h"
#include "engine/io/Digest.h"
#include "engine/io/OrThrow.h"
#include "engine/io/Utf8.h"
#include "engine/objects/Register.h"

#include <arpa/inet.h>

REGISTER(SdkPhpUtil)
{
    c.Operation<&SdkPhpUtil::EncodeBase64>("EncodeBase64");
    c.Operation<&SdkPhpUtil::DecodeBase64>("DecodeBase64");
    c.Operation<&SdkPhpUtil::GetAddressIP>("GetAddressIP");
    c.Operation<&SdkPhpUtil::PickIPAddress>("PickIPAddress");
}

std::string SdkPhpUtil::EncodeBase64(const std::string& code_type, const std::string& code)
{
    return ToBase64(OrThrow(Utf8::Encode(code, code_type)));
}

std::string SdkPhpUtil::DecodeBase64(const std::string& code_type, const std::string& code)
{
    // Broken Base64 raises an error, but bytes that cannot be decoded give back the Base64 text
    // itself.
    return Utf8::Decode(OrThrow(FromBase64(code)), code_type).ValueOr(code);
}

std::string SdkPhpUtil::GetAddressIP()
{
    const std::vector<std::string> addresses = OrThrow(OwnAddresses());
    return addresses.empty() ? "" : addresses.back();
}

std::string SdkPhpUtil::PickIPAddress(const std::string& ipAddress)
{
    // One line feed is cut for the test. If inet_pton then rejects the rest, the text comes back
    // with its line feed.
    std::string address = ipAddress;
    if (address.ends_with('\n'))
        address.pop_back();
    in_addr read{};
    return inet_pton(AF_INET, address.c_str(), &read) == 1 ? address : ipAddress;
}
