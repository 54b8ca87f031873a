/*
 * Collects draws and sorts them by whole-number keys made from range, sorting order, queue,
 * distance and place in the list. Sorted returns pointers into m_draws, so they hold only until
 * the next Add or Clear.
 */
#include "engine/rendering/DrawList.h"

namespace
{
/// Keeps the order of floats in whole numbers.
std::uint32_t Ordered(float value)
{
    auto bits = std::bit_cast<std::uint32_t>(value);
    // Negative floats grow in bits as they fall, so all their bits flip; others only get the top
    // bit. Thus -2, -1, 1 become 0x3FFFFFFF, 0x407FFFFF, 0xBF800000.
    return bits & 0x80000000u ? ~bits : bits | 0x80000000u;
}

std::vector<DrawSource> s_sources;
} // namespace

void DrawList::Add(const Draw& draw)
{
    if (draw.material && (draw.mesh || !draw.triangles.empty()))
        m_draws.push_back(draw);
}

void DrawList::Clear()
{
    m_draws.clear();
}

std::span<const Draw* const> DrawList::Sorted()
{
    m_keys.clear();
    for (const Draw& draw : m_draws)
    {
        int queue = draw.material->renderQueue();
        bool second = queue > c_lastOfFirstRange;
        if (second && draw.inCanvas)
            queue = 3000;
        std::uint32_t distance = Ordered(draw.distance);
        // Bit 63 holds the range, bits 31 to 62 the sorting order with its sign flipped so that
        // negative ones come first, and the rest the queue.
        std::uint64_t order = std::uint64_t(second) << 63 |
                              (std::uint64_t(std::uint32_t(draw.sortingOrder) ^ 0x80000000u) << 31) |
                              std::uint32_t(std::max(queue, 0));
        // The second range goes from far to near. The number in the list keeps equal draws in the
        // order they were added.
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
    s_sources.push_back(std::move(source));
}
