#pragma once

/// The shadows that the figures of the world throw onto its ground.
struct ProjectedShadows
{
    /// Shows or hides them, and tells how they were. Whoever draws them fills it in at program start.
    static inline bool (*SetVisible)(bool visible) = nullptr;
};
