#pragma once

#include "engine/rendering/renderers/Renderer.h"

/// Level of detail: hides its renderers when the object looks too small. While disabled, it shows them.
class DetailGroup : public Component
{
    REGISTERED(DetailGroup)

public:
    float threshold = 0.01f; ///< minimum height, as a fraction of the view
    std::vector<Ref<Renderer>> renderers;

    /// Bounding box; updated from the renderers on request.
    Bounds bounds() const { return m_bounds; }
    void RecalculateBounds();
    /// Height as a fraction of the view.
    float ShareOf(const View& view) const;

    /// Updates the visibility of all groups for a view.
    static void Choose(const View& view);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Bounds m_bounds;
    std::int64_t m_shown = 0; ///< last frame in which a camera showed it
};
