#pragma once

#include "engine/ui/Image.h"

namespace XGUI
{

/// Health bar over a character: a fill, a second one that trails behind it, and a marker at the end of the fill. Each
/// image may be missing. Base of classes that content sets up.
struct TrailingBar
{
    Ref<Image> fill, trail, marker;
    float share = 1; ///< fraction that the fill shows

    float width() const { return fill ? fill->rectTransform()->sizeDelta().x : 0; }
    /// Shows a fraction from 0 to 1. The trailing fill follows slowly, or at once. The marker is hidden at both ends.
    void SetShare(float newShare, bool trails);
    /// Shows a fraction at once, also in images that are new or showed another character's.
    void Begin(float newShare);
    /// Moves the trailing fill for one frame, by that fraction of the distance per second.
    void Follow(float rate, float seconds);
};

} // namespace XGUI
