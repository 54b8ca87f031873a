#pragma once

#include "client/gui/views/XView.h"
#include "client/scene/stages/StagedScene.h"
#include "client/scene/stages/XRealSceneList.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/RectTransform.h"

#include <optional>

namespace XGUI
{

/// View over a real scene, such as a map, in which scripts place items. The player drags the camera and clicks items.
/// Events pass the item's list first, then the id of its object.
class XRealSceneListView : public XView
{
    REGISTERED(XRealSceneListView)

public:
    /// Item, as described by the scripts.
    struct TemplateInfo
    {
        REGISTERED_VALUE(TemplateInfo)

        int Index = 0;
        float PositionX = 0, PositionY = 0, PositionZ = 0; ///< position on the stage
        std::string TemplateAssetName;
        float CenterX = 0, CenterY = 0, CenterZ = 0; ///< centre of the item's box, relative to its position
        float SizeX = 0, SizeY = 0, SizeZ = 0;
    };
    /// Line between two items, as described by the scripts.
    struct CurveInfo
    {
        REGISTERED_VALUE(CurveInfo)

        int itemIndex1 = 0, itemIndex2 = 0;
        float position1X = 0, position1Y = 0, position1Z = 0;
        float position2X = 0, position2Y = 0, position2Z = 0;
        float tpoint1X = 0, tpoint1Y = 0, tpoint1Z = 0; ///< point that the line bends towards
        float tpoint2X = 0, tpoint2Y = 0, tpoint2Z = 0;
        std::string materialName;
    };
    using ListEvent = Event<int, XRealSceneList::ListItemRenderer*>;
    using ListEventLua = Event<int, int>;

    Action<> onSceneLoadFinish;

    /// Loads the scene.
    void OnInitialize();
    void OnEnabled();
    void OnDisable() override;
    void OnDestroy() override;
    void ClearEvent() override;

    /// Created on first use.
    XRealSceneList* GetTemplateList(int index = 0);
    void SetTemplateListItem(int index, const TemplateInfo& info, bool isHud);
    void SetCurveItem(int index, const CurveInfo& info);
    void ScrollToIndex(int index, int itemIndex, float offSetX, float offSetZ, float smoothTime);
    void ForceRefresh(int index) { GetTemplateList(index)->ForceRefresh(); }

    ListEvent* onCreateRenderer() const { return m_OnCreateRenderer; }
    ListEventLua* onUpdateRendererLua() const { return m_OnUpdateRendererLua; } ///< created or updated
    ListEventLua* onRecycleRendererLua() const { return m_OnRecycleRendererLua; }
    ListEventLua* onPointDownRendererLua() const { return m_onPointDownRendererLua; }
    ListEventLua* onPointUpRendererLua() const { return m_onPointUpRendererLua; } ///< also after a drag
    ListEventLua* onClickRendererLua() const { return m_onClickRendererLua; }
    // Called with the item's index whenever the camera moves
    ListEventLua* onAddRendererHUDLua() const { return m_onAddRendererHUDLua; } ///< near enough for a head
    ListEventLua* onRemoveRendererHUDLua() const { return m_onRemoveRendererHUDLua; }
    static void Tell(ListEventLua* event, int list, int item);

protected:
    void Update() override;

private:
    void InitRootTrans();
    void SceneReady(SceneObject* scene);
    void InitCamera(Transform& scene);
    void CameraMoved();
    void MoveMap();

    void Pressed(Ref<PointerEvent> event);
    void Released(Ref<PointerEvent> event);
    void EndPress(bool isClick);

    Ref<SceneObject> _rootObj; ///< the stage
    Ref<Transform> _sceneRootObj;
    Ref<StagedScene> m_scene = New<StagedScene>();
    std::string _SceneAssetName;
    Ref<Transform> _cameraTrans; ///< transform that scrolling moves
    Ref<Camera> _sceneCamera;
    Ref<XCameraScroll> _cameraScroll;
    Ref<RectTransform> _mapViewport; ///< viewport of a small map, whose content follows the camera
    Ref<RectTransform> _mapContent;
    std::map<int, Ref<XRealSceneList>> _templateDic;

    struct Press
    {
        int list, item;
        int pointer; ///< finger that holds it; others cannot press items meanwhile
        float seconds = 0;
    };
    std::optional<Press> m_press;   ///< item that is pressed now
    float _clickSensitivity = 0.3f; ///< seconds after which a press stops the camera

    Ref<ListEvent> m_OnCreateRenderer = New<ListEvent>();
    Ref<ListEventLua> m_OnUpdateRendererLua = New<ListEventLua>();
    Ref<ListEventLua> m_OnRecycleRendererLua = New<ListEventLua>();
    Ref<ListEventLua> m_onPointDownRendererLua = New<ListEventLua>();
    Ref<ListEventLua> m_onPointUpRendererLua = New<ListEventLua>();
    Ref<ListEventLua> m_onClickRendererLua = New<ListEventLua>();
    Ref<ListEventLua> m_onAddRendererHUDLua = New<ListEventLua>();
    Ref<ListEventLua> m_onRemoveRendererHUDLua = New<ListEventLua>();
};

} // namespace XGUI
