#pragma once

#include "engine/rendering/camera/View.h"
#include "engine/rendering/device/Draw.h"

/// All that one camera draws, put in order.
class DrawList
{
public:
    /// Draws without a material or a shape are left out.
    void Add(const Draw& draw);
    void AddMask(const MaskShape& mask) { m_masks.push_back(mask); }
    std::span<const MaskShape> masks() const { return m_masks; }
    void Clear();
    std::size_t size() const { return m_draws.size(); }
    /// Those added since the list had that size, to be changed; one whose material is taken away is left out.
    std::span<Draw> AddedSince(std::size_t size) { return std::span(m_draws).subspan(size); }
    /// In the order of drawing. Allocates nothing once the list has been as long before.
    std::span<const Draw* const> Sorted();

    static constexpr int c_lastOfFirstRange = 2500;

private:
    struct Key
    {
        std::uint64_t order;    ///< range, sorting order, queue
        std::uint64_t distance; ///< then the number in the list
    };

    std::vector<Draw> m_draws;
    std::vector<MaskShape> m_masks;
    std::vector<std::pair<Key, const Draw*>> m_keys;
    std::vector<const Draw*> m_sorted;
};

/// Lets a layer above add draws that no renderer makes, such as canvases. Called for each camera when its turn
/// comes and once more, last, for the overlay. What it lends stays as it is until the next frame's layout.
using DrawSource = std::function<void(const View& view, DrawList& list)>;
void AddDrawSource(DrawSource source);
const std::vector<DrawSource>& DrawSources();
