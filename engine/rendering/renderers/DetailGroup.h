#pragma once

#include "engine/rendering/renderers/Renderer.h"

/// Level of detail: hides its renderers when the object looks too small. Switched off, they are always drawn.
class DetailGroup : public Component
{
    REGISTERED(DetailGroup)

public:
    float threshold = 0.01f; ///< the least share of the view's height
    std::vector<Ref<Renderer>> renderers;

    /// Around its object; follows the renderers when asked to.
    Bounds bounds() const { return m_bounds; }
    void RecalculateBounds();
    /// Its height in the view, where 1 fills it.
    float ShareOf(const View& view) const;

    /// Tells the renderers of all groups whether this view is to show them.
    static void Choose(const View& view);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Bounds m_bounds;
};
