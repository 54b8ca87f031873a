#pragma once

#include "client/gui/screen/FXBehaviour.h"

#include <optional>

class Renderer;

namespace XGUI
{

/// Sorts the effects and models below it, or its own canvas, by an offset from the canvas above.
class XSortingOrder : public FXBehaviour
{
    REGISTERED(XSortingOrder)

public:
    int sortingOrder() const { return m_sortingOrder; }
    void setSortingOrder(int order);
    /// Whether it sorts a canvas on this object instead of the renderers.
    bool isUI() const { return m_isUI; }
    void setIsUI(bool isUI);
    /// Includes renderers that were added since.
    void UpdateSortingOrder();

    /// Renderers on its object and below, from the last search.
    const std::vector<Ref<Renderer>>& CacheRenderers();
    Renderer* CacheRenderer() const;

protected:
    void Start() override;

private:
    void _updateSortingOrder();

    std::vector<Ref<Renderer>> m_renders;
    bool m_hasRenders = false;
    int m_sortingOrder = 0;
    bool m_isUI = false;
};

} // namespace XGUI
