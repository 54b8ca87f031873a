#pragma once

#include "client/gui/screen/FXBehaviour.h"

#include <optional>

class Renderer;

namespace XGUI
{

/// Keeps the effects and models below it, or a canvas of its own, so many orders above the canvas that they
/// stand in.
class XSortingOrder : public FXBehaviour
{
    REGISTERED(XSortingOrder)

public:
    int sortingOrder() const { return m_sortingOrder; }
    void setSortingOrder(int order);
    /// Sorts a canvas on this object in place of the renderers.
    bool isUI() const { return m_isUI; }
    void setIsUI(bool isUI);
    /// Also finds renderers that have come since.
    void UpdateSortingOrder();

    /// Its own and all below, as last looked up.
    const std::vector<Ref<Renderer>>& CacheRenderers();
    Renderer* CacheRenderer() const;

protected:
    void Start() override;

private:
    void _updateSortingOrder();

    std::optional<std::vector<Ref<Renderer>>> m_renders;
    int m_sortingOrder = 0;
    bool m_isUI = false;
};

} // namespace XGUI
