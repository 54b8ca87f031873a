#pragma once

#include "client/assets/HeldAsset.h"
#include "client/scene/stages/XCameraScroll.h"

#include <deque>
#include <unordered_map>

class LineRenderer;

namespace XGUI
{

class XRealSceneListView;

/// Items of one kind in a scene that the player can scroll. Visible items have an object, which is reused for other
/// items of the same template. The view passes events on.
class XRealSceneList : public Component
{
    REGISTERED(XRealSceneList)

public:
    static constexpr int GloablFrameCreateCount = 5; ///< items that start loading in one frame
    static constexpr int VertexCont = 10;            ///< segments of a link line

    /// Object of an item, as scripts see it.
    class ListItemRenderer : public Counted
    {
        REGISTERED(ListItemRenderer)

    public:
        int index() const { return m_Index; }
        int listIndex() const { return m_listIndex; }
        int instanceID() const { return m_InstanceID; }
        SceneObject* gameObject() const { return m_GameObject; }
        Transform* transform() const { return m_Transform; }
        const std::string& templateName() const { return m_templateName; }

        void SetData(int listIndex, int index, const std::string& templateName);
        /// Also activates the object.
        void SetInstance(SceneObject& object);
        void Destroy();

    private:
        int m_Index = 0;
        int m_listIndex = 0;
        int m_InstanceID = 0;
        Ref<SceneObject> m_GameObject;
        Ref<Transform> m_Transform;
        std::string m_templateName;
    };

    int listIndex = 0;
    Ref<XRealSceneListView> realSceneListView;
    Ref<XCameraScroll> cameraScroll;
    bool isHud = false; ///< reports which items are near enough for head displays

    /// Only the first call counts. The box is in world space, the position relative to the stage.
    void CreateItem(int index, const std::string& tempAsset, Vector3 position, Bounds bounds);
    /// Updates all visible items in the next frame.
    void ForceRefresh() { m_Recalculate = true; }
    void ScrollToIndex(int index, float offSetX, float offSetZ, float smoothTime);
    void CheckItemVisiable();
    void CheckVisiableInCameraSector();
    /// Creates the item's object.
    Ref<Routine> LoadTemplateAsset(int index, Ref<ListItemRenderer> render);
    /// Adds a curve between two items, bent towards the two other points. Replaces the curve of the same pair.
    void CreateLine(int itemIndex1, int itemIndex2, Vector3 point1, Vector3 point2, Vector3 tangencyPoint1,
                    Vector3 tangencyPoint2, const std::string& materialName);

    void Update() override;

protected:
    void OnCreate() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    struct Item
    {
        int index;
        std::string templateAsset;
        Vector3 position;
        Bounds bounds;
        Ref<ListItemRenderer> live;
        bool isWaiting = false; ///< waits to be loaded
        bool isLoading = false;
    };

    Item* Find(int index);
    void CheckVisiableInCameraByBounds();
    void UpdateVisibleItem(Item& item);
    void Recycle(Item& item);
    void BeginLoads();
    void Place(Item& item, const Ref<ListItemRenderer>& render);
    void TellUpdate(const ListItemRenderer& render) const;

    bool m_Recalculate = false;
    bool m_isRefreshing = false;
    std::deque<Item> m_items; ///< a deque, so that items stay in place when a listener adds new ones
    std::unordered_map<int, Item*> m_byIndex;
    std::deque<Item*> m_waiting;
    std::unordered_map<std::string, std::deque<Ref<ListItemRenderer>>> m_RecyclePool; ///< by template
    std::unordered_map<std::string, AssetManagement::HeldAsset<SceneObject>>
        m_templates; ///< held until the end
    std::map<std::pair<int, int>, Ref<LineRenderer>> _lineItems;
    Ref<Transform> _listRootObj;
    Ref<Transform> _lineRootObj;
};

} // namespace XGUI
