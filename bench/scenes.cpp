// uses client/scene
// Moving a camera over a scene of 1,000 items, 50 of which are in sight.

#include "bench/Measure.h"
#include "client/assets/AssetCache.h"
#include "client/scene/stages/XRealSceneListView.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Scene.h"

using namespace XGUI;

// Fills a list with 1,000 items one unit apart along x, brings a camera to their middle and
// measures moves of two sizes. A small move, after which the same items stay in view, is set
// against testing all 1,000 boxes directly; a large one swaps items at both edges. Counting the
// list's objects before and after the timed moves shows whether they pile up. The template is
// registered before the items that name it.
int main()
{
    const Ref<SceneObject> place = SceneObject::MakeTemplate("place");
    AssetManagement::AssetCache::AddRawObjectNotRef(nullptr, place, "place");

    Transform* root = SceneObject::Make("Camera")->transform();
    root->setLocalPosition({-5000, -5000, 0}); // over the stage
    auto* camera = SceneObject::Make("Eye", root)->AddComponent<Camera>();
    camera->orthographic = true;
    // Half the height of the view. With an aspect of 1 it is 50 wide, which gives the 50 items in
    // sight.
    camera->orthographicSize = 25;
    camera->setAspect(1);
    auto* view = SceneObject::Make("view")->AddComponent<XRealSceneListView>();
    auto* scroll = SceneObject::Make("scroll")->AddComponent<XCameraScroll>();
    scroll->dragBound = {5000, -5000, 5000, -5000};
    scroll->radius = 30;
    scroll->angle = 90;
    scroll->setCameraRoot(root);
    scroll->setCamera(camera);

    XRealSceneList* list = view->GetTemplateList(0);
    list->cameraScroll = scroll;
    int told = 0;
    for (auto* event : {view->onAddRendererHUDLua(), view->onRemoveRendererHUDLua()})
        event->AddListener([&](int, int) { ++told; });
    // Index and x are the same number, so the move to 500 below puts the camera amid the items.
    for (int i = 0; i < 1000; ++i)
        view->SetTemplateListItem(0,
                                  {.Index = i,
                                   .PositionX = static_cast<float>(i),
                                   .PositionZ = 10,
                                   .TemplateAssetName = "place",
                                   .SizeX = 0.5f,
                                   .SizeY = 0.5f,
                                   .SizeZ = 0.5f},
                                  true);
    scroll->MoveCamera({500, 0});
    scroll->MoveCamera({0, 0}); // what it sees is taken before each move
    list->ForceRefresh();
    // Gives the list time to bring in its objects before anything is measured.
    for (int i = 0; i < 20; ++i)
        Frame::Run(0.02);

    // The sign flips at each call, so the camera steps back and forth by 0.1 and never drifts,
    // however often the timing repeats it.
    float way = 0.1f;
    auto move = [&](float by)
    {
        scroll->MoveCamera({by, 0});
        list->CheckItemVisiable();
    };
    auto little = [&] { move(way = -way); }; // nobody comes or leaves
    auto boxes = [&]
    {
        int seen = 0;
        for (int i = 0; i < 1000; ++i)
            seen += Overlaps(scroll->cameraPlane(),
                             Bounds{{static_cast<float>(i) - 5000, -5000, 10}, Vector3(0.25f)});
        // Uses the result, so that the loop cannot be optimised away.
        told += seen;
    };
    told = 0;
    little();
    std::printf("  %d items in sight\n", told);
    ReportAllocations("a small move", AllocationsOf(little));
    Report("a small move, against 1,000 boxes", Ratio(little, boxes), 5);
    float far = 5;
    auto large = [&] { move(far = -far); }; // five leave and five come
    // An even number of moves brings the camera back to where it started. The frame after each
    // lets the list finish its changes before the objects are counted.
    for (int i = 0; i < 4; ++i)
    {
        large();
        Frame::Run(0.02);
    }
    const int objects = list->transform()->Find("Content")->childCount();
    std::printf("  %.2f us for a small move, %.2f us for one that changes ten items\n",
                SecondsFor(little) * 1e6, SecondsFor(large) * 1e6);
    Frame::Run(0.02);
    ReportCount("objects after many moves", list->transform()->Find("Content")->childCount(), objects);
    return Verdict();
}
