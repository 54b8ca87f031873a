/*
 * Shows a loaded scene on its own stage and links the scripts' lists of items to the camera and to
 * touch. OnInitialize sets up the stage and opens the scene; once it is loaded, SceneReady hangs
 * it on the stage, finds its camera and raises onSceneLoadFinish. Scripts fill lists by index, and
 * a list comes into being when its index is first asked for, even before the scene is there.
 * Camera movement shifts the small map and makes the lists check their items again. Touches become
 * one press at a time, held in m_press, which EndPress alone turns into release and click events.
 */
#include "client/scene/stages/XRealSceneListView.h"

#include "client/core/EngineExtension.h"
#include "client/gui/touch/XTouchClick.h"
#include "client/scene/stages/SceneHeads.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XRealSceneListView::TemplateInfo)
{
    c.Field<&XRealSceneListView::TemplateInfo::Index>("Index");
    c.Field<&XRealSceneListView::TemplateInfo::PositionX>("PositionX");
    c.Field<&XRealSceneListView::TemplateInfo::PositionY>("PositionY");
    c.Field<&XRealSceneListView::TemplateInfo::PositionZ>("PositionZ");
    c.Field<&XRealSceneListView::TemplateInfo::TemplateAssetName>("TemplateAssetName");
    c.Field<&XRealSceneListView::TemplateInfo::CenterX>("CenterX");
    c.Field<&XRealSceneListView::TemplateInfo::CenterY>("CenterY");
    c.Field<&XRealSceneListView::TemplateInfo::CenterZ>("CenterZ");
    c.Field<&XRealSceneListView::TemplateInfo::SizeX>("SizeX");
    c.Field<&XRealSceneListView::TemplateInfo::SizeY>("SizeY");
    c.Field<&XRealSceneListView::TemplateInfo::SizeZ>("SizeZ");
}

REGISTER(XRealSceneListView::CurveInfo)
{
    c.Field<&XRealSceneListView::CurveInfo::itemIndex1>("itemIndex1");
    c.Field<&XRealSceneListView::CurveInfo::itemIndex2>("itemIndex2");
    c.Field<&XRealSceneListView::CurveInfo::position1X>("position1X");
    c.Field<&XRealSceneListView::CurveInfo::position1Y>("position1Y");
    c.Field<&XRealSceneListView::CurveInfo::position1Z>("position1Z");
    c.Field<&XRealSceneListView::CurveInfo::position2X>("position2X");
    c.Field<&XRealSceneListView::CurveInfo::position2Y>("position2Y");
    c.Field<&XRealSceneListView::CurveInfo::position2Z>("position2Z");
    c.Field<&XRealSceneListView::CurveInfo::tpoint1X>("tpoint1X");
    c.Field<&XRealSceneListView::CurveInfo::tpoint1Y>("tpoint1Y");
    c.Field<&XRealSceneListView::CurveInfo::tpoint1Z>("tpoint1Z");
    c.Field<&XRealSceneListView::CurveInfo::tpoint2X>("tpoint2X");
    c.Field<&XRealSceneListView::CurveInfo::tpoint2Y>("tpoint2Y");
    c.Field<&XRealSceneListView::CurveInfo::tpoint2Z>("tpoint2Z");
    c.Field<&XRealSceneListView::CurveInfo::materialName>("materialName");
}

REGISTER(XRealSceneListView, XView)
{
    c.Field<&XRealSceneListView::_cameraScroll>("_cameraScroll", Marks::Content);
    c.Field<&XRealSceneListView::_SceneAssetName>("_SceneAssetName", Marks::Content);
    c.Field<&XRealSceneListView::_mapViewport>("_mapViewport", Marks::Content);
    c.Field<&XRealSceneListView::_mapContent>("_mapContent", Marks::Content);
    c.Field<&XRealSceneListView::_clickSensitivity>("_clickSensitivity", Marks::Content);
    c.Callback<&XRealSceneListView::onSceneLoadFinish>("onSceneLoadFinish");
    c.Property<&XRealSceneListView::onCreateRenderer>("onCreateRenderer");
    c.Property<&XRealSceneListView::onUpdateRendererLua>("onUpdateRendererLua");
    c.Property<&XRealSceneListView::onRecycleRendererLua>("onRecycleRendererLua");
    c.Property<&XRealSceneListView::onPointDownRendererLua>("onPointDownRendererLua");
    c.Property<&XRealSceneListView::onPointUpRendererLua>("onPointUpRendererLua");
    c.Property<&XRealSceneListView::onClickRendererLua>("onClickRendererLua");
    c.Property<&XRealSceneListView::onAddRendererHUDLua>("onAddRendererHUDLua");
    c.Property<&XRealSceneListView::onRemoveRendererHUDLua>("onRemoveRendererHUDLua");
    c.Operation<&XRealSceneListView::OnInitialize>("OnInitialize");
    c.Operation<&XRealSceneListView::OnEnabled>("OnEnabled");
    c.Operation<&XRealSceneListView::OnDisable>("OnDisable");
    // Scripts may leave out the index, so this default has to match the one in the header.
    c.Operation<&XRealSceneListView::GetTemplateList>("GetTemplateList", {0});
    c.Operation<&XRealSceneListView::SetTemplateListItem>("SetTemplateListItem");
    c.Operation<&XRealSceneListView::SetCurveItem>("SetCurveItem");
    c.Operation<&XRealSceneListView::ScrollToIndex>("ScrollToIndex");
    c.Operation<&XRealSceneListView::ForceRefresh>("ForceRefresh");
}

void XRealSceneListView::Tell(ListEventLua* event, int list, int item)
{
    if (event)
        event->Invoke(list, item);
}

void XRealSceneListView::OnInitialize()
{
    // The stage has to exist before the scene is opened, because SceneReady attaches the loaded
    // scene to _sceneRootObj.
    InitRootTrans();
    m_scene->Open(_SceneAssetName, {this, &XRealSceneListView::SceneReady});
}

void XRealSceneListView::InitRootTrans()
{
    // GetTemplateList also comes here, possibly before OnInitialize. Whichever is first makes the
    // stage, and later calls keep it, so that lists and scene share one stage.
    if (_rootObj)
        return;
    _rootObj = StagedScene::MakeStage("XRealSceneList", {-5000, -5000, 0});
    _sceneRootObj = SceneObject::Make("SceneRoot", _rootObj->transform())->transform();
    if (auto* touch = GetComponent<XTouchClick>())
    {
        touch->onPointerDown = {this, &XRealSceneListView::Pressed};
        touch->onPointerUp = {this, &XRealSceneListView::Released};
    }
}

void XRealSceneListView::SceneReady(SceneObject* scene)
{
    scene->transform()->SetParent(_sceneRootObj, false);
    scene->SetActive(isActiveAndEnabled()); // the view may have been hidden during the load
    scene->transform()->setLocalPosition(c_zero);
    InitCamera(*scene->transform());
    onSceneLoadFinish();
}

void XRealSceneListView::InitCamera(Transform& scene)
{
    // Scrolling moves this transform, while the camera component sits on its first child. If
    // either is absent, _sceneCamera stays as it was; while that is null, Pressed finds no items.
    _cameraTrans = scene.Find("Camera");
    if (!_cameraTrans || _cameraTrans->childCount() == 0)
        return;
    _sceneCamera = EngineExtension::TryAddComponent<Camera>(*_cameraTrans->GetChild(0)->sceneObject());
    if (_cameraScroll)
    {
        _cameraScroll->setCameraRoot(_cameraTrans);
        if (_cameraScroll->onCameraMove())
        {
            // Removing the listener first keeps it registered once if a scene becomes ready again;
            // otherwise each movement would be handled twice.
            _cameraScroll->onCameraMove()->RemoveListener(this, &XRealSceneListView::CameraMoved);
            _cameraScroll->onCameraMove()->AddListener(this, &XRealSceneListView::CameraMoved);
        }
        _cameraScroll->setCamera(_sceneCamera);
    }
    SceneHeads::Open(_sceneCamera);
}

void XRealSceneListView::CameraMoved()
{
    MoveMap();
    // Loops over a copy, since the checks can raise script events, and a script may call
    // GetTemplateList, which adds to _templateDic. A list added that way is checked at the next
    // movement.
    for (const auto& [index, list] : std::map(_templateDic))
        if (list)
            list->CheckItemVisiable();
}

void XRealSceneListView::MoveMap()
{
    if (!_mapViewport || !_mapContent || !_cameraTrans)
        return;
    // x and y bound the camera's x, z and w its z. The content moves by its spare size times the
    // camera's distance from the middle, as a share of the range. With x 50 and y -50, content 400
    // wide in a viewport of 200 and the camera at 25, the result is 200 * 25 / 100 = 50; in the
    // middle it is 0.
    const Vector4 bound = _cameraScroll->dragBound;
    const Vector2 most(bound.x, bound.z), least(bound.y, bound.w), wide = most - least;
    // An axis without any range would divide by zero below.
    if (wide.x == 0 || wide.y == 0)
        return;
    const Vector3 place = _cameraTrans->localPosition();
    _mapContent->setAnchoredPosition((_mapContent->sizeDelta() - _mapViewport->size()) *
                                     (Vector2(place.x, place.z) - (most + least) / 2.0f) / wide);
}

XRealSceneList* XRealSceneListView::GetTemplateList(int index)
{
    // Creates an empty entry for a new index, filled below. The reference stays valid because a
    // std::map doesn't move its entries. ScrollToIndex, SetCurveItem and ForceRefresh come through
    // here too, so they also create a list that is not there yet.
    Ref<XRealSceneList>& list = _templateDic[index];
    if (!list)
    {
        InitRootTrans();
        const std::string name = "TemplateList_" + std::to_string(index);
        list = SceneObject::Make(name, _rootObj->transform())->AddComponent<XRealSceneList>();
        list->listIndex = index;
        list->cameraScroll = _cameraScroll;
        list->realSceneListView = this;
    }
    return list;
}

void XRealSceneListView::SetTemplateListItem(int index, const TemplateInfo& info, bool isHud)
{
    XRealSceneList* list = GetTemplateList(index);
    // Applies to the whole list, so the item set last decides for all of them.
    list->isHud = isHud;
    const Vector3 place(info.PositionX, info.PositionY, info.PositionZ);
    // The list wants the box in world space but the position relative to the stage, so only the
    // box gets the stage's position added. With the stage at x -5000, an item at x 10 and CenterX
    // 1, the box is centred at -4989 while place.x stays 10.
    Bounds box{place + _rootObj->transform()->position() + Vector3(info.CenterX, info.CenterY, info.CenterZ)};
    box.setSize({info.SizeX, info.SizeY, info.SizeZ});
    list->CreateItem(info.Index, info.TemplateAssetName, place, box);
}

void XRealSceneListView::SetCurveItem(int index, const CurveInfo& info)
{
    GetTemplateList(index)->CreateLine(
        info.itemIndex1, info.itemIndex2, {info.position1X, info.position1Y, info.position1Z},
        {info.position2X, info.position2Y, info.position2Z}, {info.tpoint1X, info.tpoint1Y, info.tpoint1Z},
        {info.tpoint2X, info.tpoint2Y, info.tpoint2Z}, info.materialName);
}

void XRealSceneListView::ScrollToIndex(int index, int itemIndex, float offSetX, float offSetZ,
                                       float smoothTime)
{
    GetTemplateList(index)->ScrollToIndex(itemIndex, offSetX, offSetZ, smoothTime);
}

void XRealSceneListView::Pressed(Ref<PointerEvent> event)
{
    const Transform* hit = _sceneCamera ? StagedScene::Hit(event->position, *_sceneCamera) : nullptr;
    // An item counts as hit only if the hit transform itself has an XView and its grandparent
    // carries the list: the list keeps its item objects under a root of their own, one level below
    // itself.
    const Transform* above = hit && hit->GetComponent<XView>() ? hit->parent() : nullptr;
    const auto* list = above && above->parent() ? above->parent()->GetComponent<XRealSceneList>() : nullptr;
    // A second finger is ignored while the first holds an item. The same finger may press again,
    // which ends its old press without a click.
    if (!list || (m_press && m_press->pointer != event->pointerId))
        return;
    EndPress(false); // its release was never reported
    m_press = {list->listIndex, hit->sceneObject()->id(), event->pointerId};
    Tell(m_onPointDownRendererLua, m_press->list, m_press->item);
}

void XRealSceneListView::Released(Ref<PointerEvent> event)
{
    if (m_press && m_press->pointer == event->pointerId)
        EndPress(true);
}

void XRealSceneListView::Update()
{
    if (!m_press)
        return;
    // A press has two outcomes besides a plain release. Once it has lasted longer than
    // _clickSensitivity, the camera can no longer be dragged until EndPress allows it again; at
    // 0.3 and frames of 0.125 seconds that is the third frame, at 0.375. If the camera is dragged
    // before that, the press ends without a click.
    m_press->seconds += static_cast<float>(Clock::deltaTime());
    if (!_cameraScroll)
        return;
    if (m_press->seconds > _clickSensitivity)
        _cameraScroll->enableDrag = false;
    if (_cameraScroll->dragging())
        EndPress(false);
}

void XRealSceneListView::EndPress(bool isClick)
{
    if (!m_press)
        return;
    // Empties m_press before any event is raised. A script may react by hiding the view, and
    // OnDisable calls EndPress again; that call then finds no press, so the release is told once.
    // The local copy keeps the ids for the click.
    const Press press = *std::exchange(m_press, std::nullopt);
    if (_cameraScroll)
        _cameraScroll->enableDrag = true;
    Tell(m_onPointUpRendererLua, press.list, press.item);
    if (isClick)
        Tell(m_onClickRendererLua, press.list, press.item);
}

void XRealSceneListView::OnEnabled()
{
    if (_sceneCamera)
        _sceneCamera->setEnabled(true);
    // There is no object until the scene has loaded; SceneReady then sets the active state itself.
    if (m_scene->object())
        m_scene->object()->SetActive(true);
}

void XRealSceneListView::OnDisable()
{
    EndPress(false); // nobody will tell of its release
    if (_sceneCamera)
        _sceneCamera->setEnabled(false);
    if (m_scene->object())
        m_scene->object()->SetActive(false);
}

void XRealSceneListView::ClearEvent()
{
    XView::ClearEvent();
    onSceneLoadFinish = nullptr;
    Drop(m_OnCreateRenderer);
    Drop(m_OnUpdateRendererLua);
    if (_cameraScroll)
        _cameraScroll->ClearEvent();
}

void XRealSceneListView::OnDestroy()
{
    // The heads were opened with the scene's camera, so they are closed before the scene ends and
    // the stage that holds it is destroyed.
    SceneHeads::Close(_sceneCamera);
    XView::OnDestroy();
    m_scene->End();
    Destroy(_rootObj);
}
