/*
 * Adds m_sortingOrder to baseOrder() and writes the sum either to the renderers on the object and
 * below, or to a canvas on the object itself. Both setters, Start and UpdateSortingOrder end in
 * _updateSortingOrder. The renderers are searched once and kept until UpdateSortingOrder discards
 * the list, so it must be called after children were added.
 */
#include "client/gui/screen/XSortingOrder.h"

#include "engine/objects/Register.h"
#include "engine/rendering/renderers/Renderer.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/GraphicRaycaster.h"

using namespace XGUI;

REGISTER(XSortingOrder, FXBehaviour)
{
    c.Field<&XSortingOrder::m_sortingOrder>("m_sortingOrder", Marks::Content);
    c.Field<&XSortingOrder::m_isUI>("m_isUI", Marks::Content);
    c.Operation<&XSortingOrder::Start>("Start");
    c.Operation<&XSortingOrder::UpdateSortingOrder>("UpdateSortingOrder");
    c.Property<&XSortingOrder::CacheRenderers>("CacheRenderers");
    c.Property<&XSortingOrder::CacheRenderer>("CacheRenderer");
    c.Property<&XSortingOrder::sortingOrder, &XSortingOrder::setSortingOrder>("sortingOrder");
    c.Property<&XSortingOrder::isUI, &XSortingOrder::setIsUI>("isUI");
}

void XSortingOrder::setSortingOrder(int order)
{
    m_sortingOrder = order;
    _updateSortingOrder();
}

void XSortingOrder::setIsUI(bool isUI)
{
    m_isUI = isUI;
    _updateSortingOrder();
}

void XSortingOrder::UpdateSortingOrder()
{
    m_hasRenders = false;
    _updateSortingOrder();
}

void XSortingOrder::Start()
{
    _updateSortingOrder();
}

const std::vector<Ref<Renderer>>& XSortingOrder::CacheRenderers()
{
    // The flag is set whatever the search finds, so an empty result is kept too and not searched
    // for again.
    if (!std::exchange(m_hasRenders, true))
    {
        m_renders.clear();
        sceneObject()->ForEachInChildren<Renderer>(true,
                                                   [&](Renderer& found) { m_renders.emplace_back(&found); });
    }
    return m_renders;
}

Renderer* XSortingOrder::CacheRenderer() const
{
    return GetComponent<Renderer>();
}

void XSortingOrder::_updateSortingOrder()
{
    const int order = baseOrder() + m_sortingOrder;
    if (!m_isUI)
    {
        // A renderer may have been destroyed since the search, hence the test. With a base of 20
        // and an offset of 3, the others get 23.
        for (const Ref<Renderer>& renderer : CacheRenderers())
            if (renderer)
                renderer->sortingOrder = order;
        return;
    }
    auto* canvas = GetComponent<Canvas>();
    // The raycaster is added only along with a new canvas; a canvas that exists already keeps the
    // components it has.
    if (!canvas)
    {
        canvas = AddComponent<Canvas>();
        AddComponent<GraphicRaycaster>();
    }
    canvas->setOverrideSorting(true);
    canvas->setSortingOrder(order);
}
