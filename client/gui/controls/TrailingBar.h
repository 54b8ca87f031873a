#pragma once

#include "engine/ui/Image.h"

namespace XGUI
{

/// A bar over somebody's head: a fill, another one that trails behind it, and a marker where the fill ends. Each of the
/// images may be missing. Classes that content sets up take it in as a base.
struct TrailingBar
{
    Ref<Image> fill, trail, marker;
    float share = 1; ///< that the fill shows

    float width() const { return fill ? fill->rectTransform()->sizeDelta().x : 0; }
    /// The trailing fill follows by and by, or is there at once. The marker hides at both ends.
    void SetShare(float newShare, bool trails);
    /// Shows it at once, also in images that have just come or showed somebody else's.
    void Begin(float newShare);
    /// One frame of following, at so much of the way a second.
    void Follow(float rate, float seconds);
};

} // namespace XGUI
