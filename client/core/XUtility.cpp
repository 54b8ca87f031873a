#include "client/core/XUtility.h"

#include "client/core/XAssetsFiles.h"
#include "client/core/XCamera.h"
#include "client/core/XVersionFile.h"
#include "engine/device/Device.h"
#include "engine/io/Files.h"
#include "engine/io/Text.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"
#include "engine/objects/Walk.h"
#include "engine/physics/Physics.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/device/DebugDraw.h"

REGISTER(XUtility)
{
    c.Constructor<>();
    using Layers = const std::vector<std::string>&;
    c.Operation<&XUtility::LoadAssembly>("LoadAssembly");
    c.Operation<Overload<std::int64_t>(&XUtility::FormatBytes)>("FormatBytes");
    c.Operation<Overload<double>(&XUtility::FormatBytes)>("FormatBytes");
    c.Operation<&XUtility::AddMask>("AddMask");
    c.Operation<&XUtility::SubMask>("SubMask");
    c.Operation<Overload<Vector3, RaycastHit&, Layers>(&XUtility::ScreenPointToScene)>("ScreenPointToScene");
    c.Operation<Overload<float, float, float, RaycastHit&, Layers>(&XUtility::ScreenPointToScene)>(
        "ScreenPointToScene");
    c.Operation<&XUtility::GetGameVerion>("GetGameVerion");
    c.Operation<&XUtility::ColorToUint>("ColorToUint");
    c.Operation<&XUtility::UintToColor>("UintToColor");
    c.Operation<&XUtility::IsNetworkValid>("IsNetworkValid");
    c.Operation<&XUtility::IsNetworkWifi>("IsNetworkWifi");
    c.Operation<&XUtility::IsNetwork4G>("IsNetwork4G");
    c.Operation<&XUtility::IsSupportsASTC>("IsSupportsASTC");
    c.Operation<&XUtility::IsSupportsHDR>("IsSupportsHDR");
    c.Operation<&XUtility::GetGameBatches>("GetGameBatches");
    c.Operation<&XUtility::L2CGetFileName>("L2CGetFileName");
}

void XUtility::LoadAssembly(const std::string& file)
{
    Result<std::string> code = Files::ReadBytes(file);
    throw std::runtime_error(code ? "Code cannot be loaded from files" : code.error());
}

std::string XUtility::FormatBytes(std::int64_t bytes)
{
    if (bytes < 1024)
        return Format("{0} B", bytes);
    if (bytes < 1024 * 1024)
        return Format("{0:F2} KB", static_cast<float>(bytes) / 1024);
    return Format("{0:F2} MB", static_cast<float>(bytes) / (1024 * 1024));
}

std::string XUtility::FormatBytes(double bytes)
{
    return FormatBytes(ToInteger(bytes));
}

std::int32_t XUtility::AddMask(std::int32_t target, const std::vector<std::int32_t>& masks)
{
    for (std::int32_t mask : masks)
        target |= Layers::Bit(mask);
    return target;
}

std::int32_t XUtility::SubMask(std::int32_t target, const std::vector<std::int32_t>& masks)
{
    for (std::int32_t mask : masks)
        target &= ~Layers::Bit(mask);
    return target;
}

bool XUtility::ScreenPointToScene(Vector3 screenPos, RaycastHit& hitInfo,
                                  const std::vector<std::string>& layerMask)
{
    Camera* interface = XCamera::guiCamera();
    Camera* world = XCamera::mainCamera();
    if (!interface || !world)
        return false;
    std::int32_t mask = 0;
    for (const std::string& name : layerMask)
        if (int layer = Layers::Find(name); layer >= 0)
            mask |= Layers::Bit(layer);
    Ray ray = world->ViewportPointToRay(interface->ScreenToViewportPoint(screenPos));
    bool isHit = Physics::Raycast(ray, hitInfo, INFINITY, mask);
    DebugDraw::Ray(ray.origin, ray.direction * 1000.0f, isHit ? Color{0, 1, 0} : Color{1, 0, 0}, 3);
    return isHit;
}

bool XUtility::ScreenPointToScene(float x, float y, float z, RaycastHit& hitInfo,
                                  const std::vector<std::string>& layerMask)
{
    return ScreenPointToScene({x, y, z}, hitInfo, layerMask);
}

std::string XUtility::GetGameVerion()
{
    const std::string& version = Device::facts.applicationVersion;
    const XVersionFile* record = XAssetsFiles::s_CurrentVersion;
    if (!record)
        return version;
    return Format("Art     {0}.{1}\nDev    {0}.{2}", version, record->p_ArtVersion.svnVer,
                  record->p_DevVersion.svnVer);
}

std::uint32_t XUtility::ColorToUint(Color color)
{
    auto byte = [](float part) { return static_cast<std::uint32_t>(std::clamp(part, 0.0f, 1.0f) * 255); };
    return byte(color.a) << 24 | byte(color.r) << 16 | byte(color.g) << 8 | byte(color.b);
}

Color XUtility::ColorOf(std::uint32_t argb)
{
    auto part = [argb](int shift) { return static_cast<float>(argb >> shift & 255) / 255; };
    return {part(16), part(8), part(0), part(24)};
}

void XUtility::UintToColor(std::uint32_t value, Color& color)
{
    color = ColorOf(value);
}

bool XUtility::IsNetworkValid()
{
    return Device::facts.reachability != Reachability::None;
}

bool XUtility::IsNetworkWifi()
{
    return Device::facts.reachability == Reachability::LocalNetwork;
}

bool XUtility::IsNetwork4G()
{
    return Device::facts.reachability == Reachability::Carrier;
}

std::int32_t XUtility::IsSupportsASTC()
{
    for (std::int32_t format = 48; format <= 53; ++format) // blocks of 4x4 to 12x12
        if (!Device::SupportsTextureFormat(format))
            return format;
    return -1;
}

bool XUtility::IsSupportsHDR()
{
    return Device::facts.highDynamicRange;
}

std::string XUtility::L2CGetFileName(const std::string& path)
{
    return path.substr(path.find_last_of("/\\") + 1);
}

std::string XUtility::GetTimeTicks()
{
    using Ticks = std::chrono::duration<std::int64_t, std::ratio<1, 10'000'000>>;
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    return std::to_string(std::chrono::duration_cast<Ticks>(now).count());
}
