/*
 * Remembers the frustums and layers of two frames. Add fills the current list, EndFrame makes it
 * the last one, and Saw looks only at that.
 */
#include "engine/rendering/camera/ViewHistory.h"

namespace
{
struct Seen
{
    Frustum frustum;
    int cullingMask;
};

std::vector<Seen> s_last, s_current;
} // namespace

void ViewHistory::Add(const View& view)
{
    s_current.push_back({view.frustum, view.cullingMask});
}

void ViewHistory::EndFrame()
{
    // Swapping lets both lists keep their memory.
    std::swap(s_last, s_current);
    s_current.clear();
}

bool ViewHistory::Saw(const Bounds& bounds, int layer)
{
    for (const Seen& seen : s_last)
        if (seen.cullingMask & static_cast<int>(1u << (layer & 31)) && Overlaps(seen.frustum, bounds))
            return true;
    return false;
}

void ViewHistory::Clear()
{
    s_last.clear();
    s_current.clear();
}
