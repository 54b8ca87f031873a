#pragma once

#include "engine/rendering/Camera.h"
#include "engine/rendering/Draw.h"

/// All that one camera draws, put in order.
class DrawList
{
public:
    /// Draws without a material or a shape are left out.
    void Add(const Draw& draw);
    void Clear();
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
    std::vector<std::pair<Key, const Draw*>> m_keys;
    std::vector<const Draw*> m_sorted;
};

/// What is being drawn: a camera's picture, or what lies over all of them.
struct View
{
    Camera* camera = nullptr; ///< none for the overlay, where world units are the screen's pixels
    int width = 0;            ///< of the target, in pixels
    int height = 0;
};

/// Lets a layer above add draws that no renderer makes, such as canvases. Called for each camera when its turn
/// comes and once more, last, for the overlay. What it lends stays as it is until the next frame's layout.
using DrawSource = std::function<void(const View& view, DrawList& list)>;
void AddDrawSource(DrawSource source);
