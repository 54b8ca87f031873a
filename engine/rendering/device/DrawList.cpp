/*
 * Collects the draws of a camera and sorts them by keys of two packed numbers, so that the draws
 * themselves stay in place. The pointers that Sorted returns lead into m_draws and must not be
 * used after the next Add or Clear.
 */
#include "engine/rendering/device/DrawList.h"

#include "engine/objects/Register.h"

REGISTER_ENUM(MaskInteraction)
{
    c.Value("None", MaskInteraction::None);
    c.Value("VisibleInside", MaskInteraction::VisibleInside);
    c.Value("VisibleOutside", MaskInteraction::VisibleOutside);
}

namespace
{
/// Keeps the order of floats in whole numbers.
std::uint32_t Ordered(float value)
{
    auto bits = std::bit_cast<std::uint32_t>(value);
    // The bits of negative floats grow as the value falls, so they are inverted; the others get
    // the top bit and land above them. -1 becomes 0x407FFFFF and 1 becomes 0xBF800000.
    return bits & 0x80000000u ? ~bits : bits | 0x80000000u;
}

/// Sources join before main runs.
std::vector<DrawSource>& Sources()
{
    // Built on first use, so that it exists whichever static initialiser calls first.
    static std::vector<DrawSource> s_sources;
    return s_sources;
}
} // namespace

void DrawList::Add(const Draw& draw)
{
    if (draw.material && (draw.mesh || !draw.triangles.empty()))
        m_draws.push_back(draw);
}

void DrawList::Clear()
{
    m_draws.clear();
    m_masks.clear();
}

std::span<const Draw* const> DrawList::Sorted()
{
    m_keys.clear();
    for (const Draw& draw : m_draws)
    {
        if (!draw.material)
            continue;
        int queue = draw.queueInForce();
        bool second = queue > c_lastOfFirstRange;
        // One queue for all canvas draws leaves their order to distance and index.
        if (second && draw.inCanvas)
            queue = 3000;
        std::uint32_t distance = Ordered(draw.distance);
        // Bit 63 is the range, bits 31 to 62 the sorting order and bits 0 to 30 the queue.
        // Flipping the sign bit puts -1 (0x7FFFFFFF) before 0 (0x80000000).
        std::uint64_t order = std::uint64_t(second) << 63 |
                              (std::uint64_t(std::uint32_t(draw.sortingOrder) ^ 0x80000000u) << 31) |
                              std::uint32_t(std::max(queue, 0));
        // The index in the low half breaks ties, so std::sort need not be stable.
        m_keys.push_back(
            {{order, std::uint64_t(second ? ~distance : distance) << 32 | m_keys.size()}, &draw});
    }
    std::sort(
        m_keys.begin(), m_keys.end(),
        [](const auto& a, const auto& b)
        { return std::tie(a.first.order, a.first.distance) < std::tie(b.first.order, b.first.distance); });
    m_sorted.clear();
    for (const auto& [key, draw] : m_keys)
        m_sorted.push_back(draw);
    return m_sorted;
}

void AddDrawSource(DrawSource source)
{
    Sources().push_back(std::move(source));
}

const std::vector<DrawSource>& DrawSources()
{
    return Sources();
}
