#pragma once

#include "client/assets/HeldAsset.h"
#include "client/scene/stages/XCameraScroll.h"

#include <deque>
#include <unordered_map>

class LineRenderer;

namespace XGUI
{

class XRealSceneListView;

/// The items of one kind in a scene that the player looks over. Those in the camera's sight have an object; the objects
/// of those that leave it serve others of the same template. Its view passes on what happens to them.
class XRealSceneList : public Component
{
    REGISTERED(XRealSceneList)

public:
    static constexpr int GloablFrameCreateCount = 5; ///< items that begin to load in a frame
    static constexpr int VertexCont = 10;            ///< parts of a link line

    /// An item's object, as the scripts get to know it.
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
        /// Activates the object too.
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
    bool isHud = false; ///< tells which items are near enough for their heads

    /// Only the first time counts. The box stands in the world, the place on the stage.
    void CreateItem(int index, const std::string& tempAsset, Vector3 position, Bounds bounds);
    /// Places and updates all items in sight in the next frame.
    void ForceRefresh() { m_Recalculate = true; }
    void ScrollToIndex(int index, float offSetX, float offSetZ, float smoothTime);
    void CheckItemVisiable();
    void CheckVisiableInCameraSector();
    /// Makes the item's object.
    Ref<Routine> LoadTemplateAsset(int index, Ref<ListItemRenderer> render);
    /// A curve between two items, bent towards the two other points. A second one for the same pair replaces it.
    void CreateLine(int itemIndex1, int itemIndex2, Vector3 point1, Vector3 point2, Vector3 tangencyPoint1,
                    Vector3 tangencyPoint2, const std::string& materialName);

    void Update() override;

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    struct Item
    {
        int index;
        std::string templateAsset;
        Vector3 position;
        Bounds bounds;
        Ref<ListItemRenderer> live;
        bool isWaiting = false; ///< for its load to begin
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
    std::deque<Item> m_items; ///< they never move: a listener may bring new ones
    std::unordered_map<int, Item*> m_byIndex;
    std::deque<Item*> m_waiting;
    std::unordered_map<std::string, std::deque<Ref<ListItemRenderer>>> m_RecyclePool; ///< by template
    std::unordered_map<std::string, AssetManagement::HeldAsset<SceneObject>>
        m_templates; ///< in use until the end
    std::map<std::pair<int, int>, Ref<LineRenderer>> _lineItems;
    Ref<Transform> _listRootObj;
    Ref<Transform> _lineRootObj;
};

} // namespace XGUI
