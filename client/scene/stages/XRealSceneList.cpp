/*
 * Gives the items of a list an object once they overlap the camera's view. CreateItem just records
 * an item; a check requested through m_Recalculate recycles objects that left the view, reuses
 * parked ones of the same template and queues the remaining items. BeginLoads turns a limited
 * number of queued items per update into routines, and LoadTemplateAsset loads a template when it
 * is first needed and creates the object. The members live, isWaiting and isLoading keep an item
 * from being requested twice. With isHud set, a second check tells the view which live items lie
 * within a sector around the camera's focus.
 */
#include "client/scene/stages/XRealSceneList.h"

#include "client/assets/AssetCache.h"
#include "client/assets/AssetUtility.h"
#include "client/assets/XShader.h"
#include "client/core/XLogger.h"
#include "client/scene/stages/XRealSceneListView.h"
#include "engine/objects/Register.h"
#include "engine/rendering/renderers/LineRenderer.h"

using namespace XGUI;
using namespace AssetManagement;

REGISTER(XRealSceneList::ListItemRenderer, Counted)
{
    c.Property<&XRealSceneList::ListItemRenderer::index>("index");
    c.Property<&XRealSceneList::ListItemRenderer::listIndex>("listIndex");
    c.Property<&XRealSceneList::ListItemRenderer::instanceID>("instanceID");
    c.Property<&XRealSceneList::ListItemRenderer::gameObject>("gameObject");
    c.Property<&XRealSceneList::ListItemRenderer::transform>("transform");
    c.Property<&XRealSceneList::ListItemRenderer::templateName>("templateName");
    c.Operation<&XRealSceneList::ListItemRenderer::SetData>("SetData");
    c.Operation<&XRealSceneList::ListItemRenderer::SetInstance>("SetInstance");
    c.Operation<&XRealSceneList::ListItemRenderer::Destroy>("Destroy");
}

REGISTER(XRealSceneList, Component)
{
    c.Constant("GloablFrameCreateCount", XRealSceneList::GloablFrameCreateCount);
    c.Constant("VertexCont", XRealSceneList::VertexCont);
    c.Field<&XRealSceneList::listIndex>("listIndex", Marks::ReadWrite);
    c.Field<&XRealSceneList::realSceneListView>("realSceneListView", Marks::ReadWrite);
    c.Field<&XRealSceneList::cameraScroll>("cameraScroll", Marks::ReadWrite);
    c.Field<&XRealSceneList::isHud>("isHud", Marks::ReadWrite);
    c.Operation<&XRealSceneList::Update>("Update");
    c.Operation<&XRealSceneList::CreateItem>("CreateItem");
    c.Operation<&XRealSceneList::ScrollToIndex>("ScrollToIndex");
    c.Operation<&XRealSceneList::CheckItemVisiable>("CheckItemVisiable");
    c.Operation<&XRealSceneList::CheckVisiableInCameraSector>("CheckVisiableInCameraSector");
    c.Operation<&XRealSceneList::LoadTemplateAsset>("LoadTemplateAsset");
    c.Operation<&XRealSceneList::ForceRefresh>("ForceRefresh");
    c.Operation<&XRealSceneList::CreateLine>("CreateLine");
}

void XRealSceneList::ListItemRenderer::SetData(int listIndex, int index, const std::string& templateName)
{
    m_listIndex = listIndex;
    m_Index = index;
    m_templateName = templateName;
}

void XRealSceneList::ListItemRenderer::SetInstance(SceneObject& object)
{
    m_GameObject = &object;
    m_Transform = object.transform();
    m_InstanceID = object.id();
    object.SetActive(true);
}

void XRealSceneList::ListItemRenderer::Destroy()
{
    ::Destroy(m_GameObject);
}

void XRealSceneList::OnCreate()
{
    _listRootObj = SceneObject::Make("Content", transform())->transform();
    _lineRootObj = SceneObject::Make("Content_Line", transform())->transform();
}

void XRealSceneList::OnDisable()
{
    // Routines end when the object becomes inactive. Items without an object are requested again.
    for (Item& item : m_items)
        item.isLoading = false;
}

void XRealSceneList::OnDestroy()
{
    m_templates.clear();
}

XRealSceneList::Item* XRealSceneList::Find(int index)
{
    auto found = m_byIndex.find(index);
    return found == m_byIndex.end() ? nullptr : found->second;
}

void XRealSceneList::CreateItem(int index, const std::string& tempAsset, Vector3 position, Bounds bounds)
{
    // The first item with an index is kept, and later ones are ignored. m_byIndex and m_waiting
    // hold pointers into m_items, so its elements must stay where they are when it grows.
    if (!Find(index))
        m_byIndex[index] = &m_items.emplace_back(Item{index, tempAsset, position, bounds});
}

void XRealSceneList::ScrollToIndex(int index, float offSetX, float offSetZ, float smoothTime)
{
    const Item* item = Find(index);
    if (cameraScroll && item)
        cameraScroll->ScrollToPosition({item->position.x + offSetX, item->position.z + offSetZ}, smoothTime);
}

void XRealSceneList::Update()
{
    if (std::exchange(m_Recalculate, false)) // by listeners again, for the next frame
    {
        // While this is set, UpdateVisibleItem also places objects that are already shown and
        // announces them again. A direct call of CheckItemVisiable leaves them as they are.
        m_isRefreshing = true;
        CheckItemVisiable();
        m_isRefreshing = false;
    }
    // Comes after the check, so that items queued there can start in the same frame.
    if (!m_waiting.empty())
        BeginLoads();
}

void XRealSceneList::CheckItemVisiable()
{
    // Goes first, since the sector check looks at live items only.
    CheckVisiableInCameraByBounds();
    CheckVisiableInCameraSector();
}

void XRealSceneList::CheckVisiableInCameraByBounds()
{
    if (!cameraScroll || !cameraScroll->camera())
        return;
    // A copy, so that both loops use the same view even if a listener moves the camera. The loops
    // count by index and ask for the size each time because listeners may add items.
    const Frustum sight = cameraScroll->cameraPlane();
    // Items that leave the view come first, so that their objects can be reused.
    for (std::size_t i = 0; i < m_items.size(); ++i)
        if (m_items[i].live && !Overlaps(sight, m_items[i].bounds))
            Recycle(m_items[i]);
    for (std::size_t i = 0; i < m_items.size(); ++i)
        if (Overlaps(sight, m_items[i].bounds))
            UpdateVisibleItem(m_items[i]);
}

void XRealSceneList::UpdateVisibleItem(Item& item)
{
    if (item.live)
    {
        if (m_isRefreshing)
            Place(item, item.live);
        return;
    }
    // Objects are parked by template, as one can only stand in for an item with the same template.
    // Renderers whose object is gone are dropped on the way.
    std::deque<Ref<ListItemRenderer>>& parked = m_RecyclePool[item.templateAsset];
    while (!parked.empty())
    {
        const Ref<ListItemRenderer> render = parked.front();
        parked.pop_front();
        if (!render->gameObject())
            continue;
        render->SetData(listIndex, item.index, item.templateAsset);
        return Place(item, render);
    }
    // An item may be in m_waiting only once, and a running load will create its object anyway.
    if (!item.isWaiting && !item.isLoading)
    {
        item.isWaiting = true;
        m_waiting.push_back(&item);
    }
}

void XRealSceneList::Place(Item& item, const Ref<ListItemRenderer>& render)
{
    item.live = render;
    if (SceneObject* object = render->gameObject())
    {
        // A reused object still carries the name of its previous item and the parking position.
        object->setName("ItemRenderer_" + std::to_string(item.index));
        object->transform()->setLocalPosition(item.position);
        object->SetActive(true);
    }
    TellUpdate(*render);
}

void XRealSceneList::TellUpdate(const ListItemRenderer& render) const
{
    if (realSceneListView)
        realSceneListView->Tell(realSceneListView->onUpdateRendererLua(), listIndex, render.instanceID());
}

void XRealSceneList::Recycle(Item& item)
{
    // Keeps the renderer alive after item.live is cleared below. Callers make sure that the item
    // is live.
    const Ref<ListItemRenderer> render = item.live;
    if (realSceneListView)
        realSceneListView->Tell(realSceneListView->onRecycleRendererLua(), listIndex, render->instanceID());
    item.live = nullptr;
    m_RecyclePool[item.templateAsset].push_back(render);
    if (render->transform())
        render->transform()->setLocalPosition({-9999, -9999, 0});
}

void XRealSceneList::BeginLoads()
{
    for (int i = 0; i < GloablFrameCreateCount && !m_waiting.empty(); ++i)
    {
        Item& item = *m_waiting.front();
        m_waiting.pop_front();
        // Cleared as the item leaves the queue, so that a later check can queue it again if the
        // load fails.
        item.isWaiting = false;
        auto render = New<ListItemRenderer>();
        render->SetData(listIndex, item.index, item.templateAsset);
        StartRoutine(LoadTemplateAsset(item.index, render));
    }
    if (m_waiting.empty())
        CheckVisiableInCameraSector();
}

// The arguments are taken by value because the routine may outlive the call that started it.
Ref<Routine> XRealSceneList::LoadTemplateAsset(int index, Ref<ListItemRenderer> render)
{
    Item* item = Find(index);
    if (!item || !render || item->isLoading)
        co_return;
    const std::string name = render->templateName();
    if (name.empty())
    {
        XLogger::WARNING_Format("XRealSceneList.LoadTemplateAsset TemplateAssetName IsNullOrEmpty index:{0}",
                                index);
        co_return;
    }
    if (!m_templates.contains(name))
    {
        HeldAsset<SceneObject> loaded;
        std::string error;
        // Stops UpdateVisibleItem from queueing the item again during the wait. A failed load
        // stores no template, so the next attempt loads anew.
        item->isLoading = true;
        co_await loaded.Load(name, &error);
        item->isLoading = false;
        if (!error.empty())
        {
            XLogger::WARNING_Format("XRealSceneList.LoadTemplateAsset load error index:{0}  {1}", index,
                                    error);
            co_return;
        }
        m_templates.try_emplace(name, std::move(loaded)); // another item may have loaded it meanwhile
    }
    // The item may have received a parked object while the template was loading, and must not get
    // a second one.
    if (!m_templates[name] || item->live)
        co_return;

    render->SetInstance(*Instantiate(m_templates[name], _listRootObj));
    render->gameObject()->setName("ItemRenderer_" + std::to_string(index));
    render->transform()->setLocalPosition(item->position);
    item->live = render;
    // A load may end after the queue is empty, when BeginLoads has already run its sector check
    // without this item.
    if (m_waiting.empty())
        CheckVisiableInCameraSector();
    if (realSceneListView && realSceneListView->onCreateRenderer())
        realSceneListView->onCreateRenderer()->Invoke(listIndex, render);
    TellUpdate(*render);
}

void XRealSceneList::CheckVisiableInCameraSector()
{
    Transform* root = cameraScroll ? cameraScroll->cameraRoot() : nullptr;
    const Camera* camera = cameraScroll ? cameraScroll->camera() : nullptr;
    if (!isHud || !root || !camera || !realSceneListView)
        return;
    const Vector3 focus = root->localPosition() + camera->transform()->localPosition();
    const Vector3 axis = Normalized(Vector3(0, 0, -cameraScroll->radius));
    for (std::size_t i = 0; i < m_items.size(); ++i)
    {
        const Transform* place = m_items[i].live ? m_items[i].live->transform() : nullptr;
        if (!place || !realSceneListView)
            continue;
        const Vector3 way = (place->localPosition() - focus) * Vector3(1, 0, 1);
        // With a radius of 10 and an angle of 45, an item at (3, 0, -4) from the focus is 5 away
        // at about 37 degrees and counts as near, while (4, 0, -3) is at about 53 degrees and
        // doesn't. The angle applies to both sides of the axis. The clamp is needed because
        // rounding can push the product slightly past 1, where acos has no result.
        const float angle = glm::degrees(std::acos(std::clamp(glm::dot(axis, Normalized(way)), -1.0f, 1.0f)));
        const bool isNear = glm::length(way) <= cameraScroll->radius && angle <= cameraScroll->angle;
        // Each check reports the live items again, changed or not, so listeners must accept
        // repeated calls. They receive the item's index, unlike the update and recycle calls,
        // which pass an instance ID.
        realSceneListView->Tell(isNear ? realSceneListView->onAddRendererHUDLua()
                                       : realSceneListView->onRemoveRendererHUDLua(),
                                listIndex, m_items[i].index);
    }
}

/// Position on the curve that leaves the first point towards the second, and reaches the last one from the third.
static Vector3 OnCurve(std::array<Vector3, 4> points, float way)
{
    // Each round replaces neighbours by a point between them, until one is left: for x values of
    // 0, 0, 10, 10 and a way of 0.5, the rounds give 0, 5, 10, then 2.5, 7.5, then 5.
    for (int left = 3; left > 0; --left)
        for (int i = 0; i < left; ++i)
            points[i] = Lerp(points[i], points[i + 1], way);
    return points[0];
}

void XRealSceneList::CreateLine(int itemIndex1, int itemIndex2, Vector3 point1, Vector3 point2,
                                Vector3 tangencyPoint1, Vector3 tangencyPoint2,
                                const std::string& materialName)
{
    // The key is ordered, so lines from 1 to 2 and from 2 to 1 are separate. A repeated call
    // updates the existing line.
    Ref<LineRenderer>& line = _lineItems[{itemIndex1, itemIndex2}];
    if (!line)
    {
        const std::string name =
            "LineRenderer_" + std::to_string(itemIndex1) + "_" + std::to_string(itemIndex2);
        line = SceneObject::Make(name, _lineRootObj)->AddComponent<LineRenderer>();
    }
    std::vector<Vector3> points;
    for (int i = 0; i < VertexCont; ++i)
        points.push_back(OnCurve({point1, tangencyPoint1, tangencyPoint2, point2},
                                 static_cast<float>(i) / static_cast<float>(VertexCont)));
    // The loop ends one step short of the end, at (VertexCont - 1) / VertexCont. Adding the exact
    // end point makes VertexCont + 1 points.
    points.push_back(point2);
    line->useWorldSpace = false;
    line->setSharedMaterial(XShader::GetMaterial(materialName));
    line->textureMode = LineTextureMode::Tile;
    line->SetPositions(std::move(points));
}
