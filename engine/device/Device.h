#pragma once

#include "engine/objects/Type.h"

enum class Platform : std::uint8_t
{
    Other,
    Android,
    IPhone,
    Windows
};

ENUMERATION(Platform)

/// Type of the internet connection.
enum class Reachability : std::uint8_t
{
    None,
    Carrier,
    LocalNetwork
};

ENUMERATION(Reachability)

/// Memory use of the program, in bytes.
struct MemoryUse
{
    std::int64_t allocated = 0;
    std::int64_t reserved = 0;
    std::int64_t unusedReserved = 0;
    std::int64_t heapUsed = 0; ///< without large blocks
    std::int64_t heapSize = 0;
};

/// Facts about the phone or computer and about this build. Scripts read them under the plain names
/// below, as in `native.Device.platform`; tests and platform layers can set them.
class Device
{
public:
    REGISTERED_VALUE(Device)

    struct Facts
    {
        Platform platform;
        bool developmentBuild;
        bool gameRunning = true;
        bool editor = false;
        std::string applicationVersion;
        std::string applicationIdentifier;
        std::string buildId;
        std::string engineVersion;
        std::string deviceModel;
        std::string uniqueId; ///< empty until its first use
        /// A machine without a network counts as connected, since servers may run on it.
        Reachability reachability = Reachability::LocalNetwork;
        std::string graphicsDevice;
        std::vector<int> textureFormats{48, 49, 50, 51, 52, 53}; ///< supported compressed formats
        bool highDynamicRange = true;
        bool imageEffects = true;
        int systemMemory;                ///< in MB
        std::optional<MemoryUse> memory; ///< measured once a second unless set

        Facts();
    };
    static Facts facts;

    static bool isMobile();
    /// Random id, created once and stored in the program's private folder.
    static const std::string& uniqueId();
    static bool SupportsTextureFormat(int format);
    static MemoryUse memory();

    /// Begins with the program's name. May contain the player's login, so never log it.
    static inline std::vector<std::string> commandLine;

    /// Names and values of all facts except the command line, in constant order.
    static std::vector<std::pair<std::string, std::string>> List();
};
