/*
 * Keeps a list of template copies in step with a requested number. A change either rebuilds the
 * list at once or sets a flag that the next update consumes. A rebuild hides the shown copies and
 * files them in a pool by index, then takes each index from that pool or makes a new copy,
 * activates it, lets scripts fill it and lets a derived class adjust its anchors. Listeners may
 * hide, rebuild or destroy the list in the middle of this, so the steps are ordered to survive
 * such calls.
 */
#include "client/gui/lists/XLayoutLoader.h"

#include "client/core/EngineExtension.h"
#include "client/gui/base/HideTemplate.h"
#include "client/gui/base/LimitItems.h"
#include "client/gui/base/MakeItem.h"
#include "engine/objects/Register.h"
#include "engine/ui/LayoutElement.h"

using namespace XGUI;

REGISTER(XLayoutLoader::LayoutItemRenderer, ItemRenderer)
{
    c.Property<&XLayoutLoader::LayoutItemRenderer::layoutElement>("layoutElement");
    c.Operation<&XLayoutLoader::LayoutItemRenderer::Active>("Active");
    c.Operation<&XLayoutLoader::LayoutItemRenderer::Recycle>("Recycle");
}

REGISTER(XLayoutLoader, XLoader)
{
    c.Field<&XLayoutLoader::content>("content");
    c.Field<&XLayoutLoader::isNextFrameCreate>("isNextFrameCreate");
    c.Callback<&XLayoutLoader::UpdateContentSize>("UpdateContentSize");
    c.Property<&XLayoutLoader::dataCount, &XLayoutLoader::setDataCount>("dataCount");
    c.Property<&XLayoutLoader::listItems>("listItems");
    c.Property<&XLayoutLoader::recyclePool>("recyclePool");
    c.Property<&XLayoutLoader::onCreateRenderer>("onCreateRenderer");
    c.Property<&XLayoutLoader::onUpdateRendererLua>("onUpdateRendererLua");
    c.Property<&XLayoutLoader::onCompleteLua>("onCompleteLua");
    c.Operation<&XLayoutLoader::Update>("Update");
    c.Operation<&XLayoutLoader::ForceRefresh>("ForceRefresh");
    c.Operation<&XLayoutLoader::Recycle>("Recycle");
}

LayoutElement* XLayoutLoader::LayoutItemRenderer::layoutElement()
{
    if (!m_LayoutElement && gameObject())
        m_LayoutElement = EngineExtension::TryAddComponent<LayoutElement>(*gameObject());
    return m_LayoutElement;
}

void XLayoutLoader::LayoutItemRenderer::Active()
{
    if (!gameObject())
        return;
    layoutElement()->setIgnoreLayout(false);
    gameObject()->SetActive(true);
}

void XLayoutLoader::LayoutItemRenderer::Recycle()
{
    if (!gameObject())
        return;
    // The object stays active, so the layout has to ignore it, otherwise it would still take up a
    // place. `Active` reverts this.
    layoutElement()->setIgnoreLayout(true);
    gameObject()->transform()->setLocalPosition({-9999, -9999, 0});
}

void XLayoutLoader::StartLoad()
{
    HideTemplate(m_Template);
    XLoader::StartLoad();
}

void XLayoutLoader::setDataCount(int count)
{
    LimitItems(count, *this);
    // Setting 5 twice refreshes once, but 5, `Recycle` and 5 again refreshes twice, because hiding
    // leaves the number unchanged.
    if (std::exchange(m_DataCount, count) != count || m_isHidden)
        ForceRefresh();
}

void XLayoutLoader::ForceRefresh()
{
    if (isNextFrameCreate)
        m_Recalculate = true;
    else
        RecalculateView();
}

void XLayoutLoader::Update()
{
    // Without a template the flag is not touched, so the request waits until there is one.
    if (m_Template && std::exchange(m_Recalculate, false)) // by listeners again, for the next frame
        RecalculateView();
}

void XLayoutLoader::RecalculateView()
{
    Recycle();
    // Has to follow `Recycle`, which sets the flag.
    m_isHidden = false;
    if (m_DataCount > 0 && m_Template)
        CreateItemRenderer();
}

void XLayoutLoader::Recycle()
{
    m_isHidden = true;
    int index = 0;
    for (const auto& item : std::exchange(m_ListItems, {}))
    {
        item->Recycle();
        // Replaces an entry whose object was gone and for which `Obtain` made a new copy.
        m_RecyclePool[index++] = item;
    }
}

void XLayoutLoader::CreateItemRenderer()
{
    // Nothing is left to do when a listener has started another layout.
    for (int i = 0; i < m_DataCount && i == std::ssize(m_ListItems); ++i)
    {
        const Ref<LayoutItemRenderer> item = Obtain(i);
        // Added before the listeners run, so that the size is i + 1 when the loop goes on. If the
        // listener of copy 1 hides the list, the size is 0 instead of 2 and the loop ends.
        m_ListItems.push_back(item);
        item->Active();
        if (m_OnUpdateRendererLua)
            m_OnUpdateRendererLua->Invoke(item->instanceID());
        if (item->transform())
            AdjustAnchors(*item);
    }
    if (m_OnCompleteLua)
        m_OnCompleteLua->Invoke();
}

Ref<XLayoutLoader::LayoutItemRenderer> XLayoutLoader::Obtain(int index)
{
    // The entry remains in the pool while its copy is shown, so list and pool can share a copy.
    if (auto known = m_RecyclePool.find(index); known != m_RecyclePool.end() && known->second->gameObject())
        return known->second;
    auto item = New<LayoutItemRenderer>();
    item->SetData(index, *MakeItem(m_Template, content ? content.get() : transform()));
    if (m_OnCreateRenderer)
        m_OnCreateRenderer->Invoke(item);
    return item;
}

void XLayoutLoader::ClearAll()
{
    // Copies that were never hidden are only in the list, so both containers need a pass.
    for (const auto& [index, item] : std::exchange(m_RecyclePool, {}))
        item->Destroy();
    for (const auto& item : std::exchange(m_ListItems, {}))
        item->Destroy();
}

void XLayoutLoader::ClearEvent()
{
    XLoader::ClearEvent();
    Drop(m_OnCreateRenderer);
    Drop(m_OnUpdateRendererLua);
    Drop(m_OnCompleteLua);
    UpdateContentSize = nullptr;
}

void XLayoutLoader::OnDestroy()
{
    m_DataCount = 0; // listeners may call this during an update
    ClearEvent();
    ClearAll();
    XLoader::OnDestroy();
}
