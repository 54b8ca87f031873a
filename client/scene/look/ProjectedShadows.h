#pragma once

/// Shadows that characters cast on the ground.
struct ProjectedShadows
{
    /// Shows or hides the shadows, and returns the previous state. Set at program start by the class that draws them.
    static inline bool (*SetVisible)(bool visible) = nullptr;
};
