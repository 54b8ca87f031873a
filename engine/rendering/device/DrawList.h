#pragma once

#include "engine/rendering/camera/View.h"
#include "engine/rendering/device/Draw.h"

/// Draw calls of one camera, in drawing order.
class DrawList
{
public:
    /// Ignores draws without a material or a shape.
    void Add(const Draw& draw);
    void AddMask(const MaskShape& mask) { m_masks.push_back(mask); }
    std::span<const MaskShape> masks() const { return m_masks; }
    void Clear();
    std::size_t size() const { return m_draws.size(); }
    /// Draws added since the list had that size, for changes; those without a material are left out then.
    std::span<Draw> AddedSince(std::size_t size) { return std::span(m_draws).subspan(size); }
    /// Draws in drawing order. Allocates nothing once the list has been as long before.
    std::span<const Draw* const> Sorted();

    static constexpr int c_lastOfFirstRange = 2500;

private:
    struct Key
    {
        std::uint64_t order;    ///< range, sorting order, queue
        std::uint64_t distance; ///< then the index in the list
    };

    std::vector<Draw> m_draws;
    std::vector<MaskShape> m_masks;
    std::vector<std::pair<Key, const Draw*>> m_keys;
    std::vector<const Draw*> m_sorted;
};

/// Function that adds draws without a renderer, such as canvases. Called for each camera when it renders
/// and once more, last, for the overlay. The data must not change until the next frame's layout.
using DrawSource = std::function<void(const View& view, DrawList& list)>;
void AddDrawSource(DrawSource source);
const std::vector<DrawSource>& DrawSources();
