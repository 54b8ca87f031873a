#pragma once

#include "engine/objects/Math.h"

struct RaycastHit;

/// Small helpers for scripts and for the client's own code.
class XUtility
{
public:
    REGISTERED_VALUE(XUtility)

    /// Always an error: no code from files runs here.
    static void LoadAssembly(const std::string& file);

    /// "1.50 MB"
    static std::string FormatBytes(std::int64_t bytes);
    static std::string FormatBytes(std::int32_t bytes) { return FormatBytes(std::int64_t(bytes)); }
    static std::string FormatBytes(double bytes);

    /// Sets or clears the bits with these numbers, of which the lowest five bits count.
    static std::int32_t AddMask(std::int32_t target, const std::vector<std::int32_t>& masks);
    static std::int32_t SubMask(std::int32_t target, const std::vector<std::int32_t>& masks);

    /// What lies in these layers of the world under a point of the interface.
    static bool ScreenPointToScene(Vector3 screenPos, RaycastHit& hitInfo,
                                   const std::vector<std::string>& layerMask);
    static bool ScreenPointToScene(float x, float y, float z, RaycastHit& hitInfo,
                                   const std::vector<std::string>& layerMask);

    /// The program's version, with the revisions of art and scripts once they are known.
    static std::string GetGameVerion();

    /// 0xAARRGGBB
    static std::uint32_t ColorToUint(Color color);
    static void UintToColor(std::uint32_t value, Color& color);
    static Color ColorOf(std::uint32_t argb);

    /// Time since 1970 in units of 100 ns; makes each address new to whoever caches it.
    static std::string GetTimeTicks();

    static bool IsNetworkValid();
    static bool IsNetworkWifi();
    static bool IsNetwork4G();

    /// -1 when all compressed textures of the package can be shown, else the first format that cannot.
    static std::int32_t IsSupportsASTC();
    static bool IsSupportsHDR();
    static std::int32_t GetGameBatches() { return 0; }
    static std::string L2CGetFileName(const std::string& path);
};
