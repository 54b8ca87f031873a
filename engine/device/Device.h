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

/// How the internet can be reached.
enum class Reachability : std::uint8_t
{
    None,
    Carrier,
    LocalNetwork
};

ENUMERATION(Reachability)

/// In bytes.
struct MemoryUse
{
    std::int64_t allocated = 0;
    std::int64_t reserved = 0;
    std::int64_t unusedReserved = 0;
    std::int64_t heapUsed = 0; ///< without what large blocks take
    std::int64_t heapSize = 0;
};

/// What is known of the device and of the build that runs on it. Scripts read all of it under the plain names
/// below, as in `native.Device.platform`; tests and the layers that know better set it.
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
        std::string uniqueId; ///< empty until someone asks for it
        /// A machine without a network counts as connected, since servers may run on it.
        Reachability reachability = Reachability::LocalNetwork;
        std::string graphicsDevice;
        std::vector<int> textureFormats{48, 49, 50, 51, 52, 53}; ///< compressed ones that it can show
        bool highDynamicRange = true;
        bool imageEffects = true;
        int systemMemory;                ///< in MB
        std::optional<MemoryUse> memory; ///< measured once a second unless set

        Facts();
    };
    static Facts facts;

    static bool isMobile();
    /// Made up once, and kept in the program's private folder.
    static const std::string& uniqueId();
    static bool SupportsTextureFormat(int format);
    static MemoryUse memory();

    /// The program first. It may hold the player's login, so it is not for lists and logs.
    static inline std::vector<std::string> commandLine;

    /// Name and value of everything above but the command line, always in the same order.
    static std::vector<std::pair<std::string, std::string>> List();
};
