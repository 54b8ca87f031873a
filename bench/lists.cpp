// uses client/gui
// Scrolling through a list of 100,000 items: it must cost no more than through a short one, and make nothing.

#include "bench/Measure.h"
#include "client/gui/lists/XListView.h"
#include "client/gui/touch/XScrollRect.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Scene.h"
#include "engine/ui/Canvas.h"

using namespace XGUI;

namespace
{
RectTransform& Add(const char* name, Vector2 size, Transform* parent)
{
    auto& rect = *SceneObject::Make(name, parent)->AddComponent<RectTransform>();
    rect.setSizeDelta(size);
    return rect;
}

/// A column of items 50 high, about 13 of which are in view.
struct Column
{
    Column(Transform* canvas, int count)
    {
        RectTransform& view = Add("list", {400, 600}, canvas);
        content = &Add("content", {400, 600}, &view);
        view.AddComponent<XScrollRect>()->content = content;
        list = view.AddComponent<XListView>();
        list->waitCreateCount = 20;
        // The template hangs below the view and not below the content, so it is not among the
        // children counted later.
        list->setItemTemplate(Add("item", {400, 50}, &view).sceneObject());
        list->setDataCount(count);
        // Holds the address of this column, so a column must not be copied or moved once it is
        // made.
        list->onUpdateRenderer()->AddListener([this](VirtualList::ListItemRenderer*) { ++updated; });
    }
    /// Most steps bring one new item.
    void Move()
    {
        // Less than the height of an item: 37 / 50 means about three new items in four steps.
        place += 37;
        // Past the last full view it starts again from the top, so it can go on for any number of
        // steps.
        if (place > content->size().y - 600)
            place = 0;
        content->setAnchoredPosition({0, place});
    }

    Ref<RectTransform> content;
    Ref<XListView> list;
    float place = 0;
    int updated = 0;
};
} // namespace

int main()
{
    auto* canvas = SceneObject::Make("canvas")->AddComponent<Canvas>();
    Column column(canvas->transform(), 100'000);
    auto frame = [&]
    {
        column.Move();
        Frame::Run(0.02);
    };
    // Gives the list time to make the items it needs for a view; only then can the count and the
    // allocations be expected to stand still.
    for (int i = 0; i < 100; ++i)
        frame();

    const int objects = column.content->childCount();
    column.updated = 0;
    std::int64_t allocations = AllocationsOf(
        [&]
        {
            for (int i = 0; i < 10'000; ++i)
                frame();
        });
    ReportAllocations("10,000 scroll steps", allocations);
    // Compared with the count taken before the 10,000 steps: items must be used again, not added.
    ReportCount("objects after them", column.content->childCount(), objects);
    std::printf("  %d items updated\n", column.updated);
    std::printf("  %.2f us for a whole frame\n", SecondsFor(frame) * 1e6);

    Column few(canvas->transform(), 100);
    // The short list gets a frame of its own before it is measured.
    Frame::Run(0.02);
    // Returns work that holds the column by reference. It calls the list's scroll handler itself,
    // because no frame runs here, and so leaves out everything but the step.
    auto step = [](Column& in)
    {
        in.list->waitCreateCount = 0; // updates at once
        return [&in]
        {
            in.Move();
            in.list->OnScrollValueChanged({0, 0});
        };
    };
    Report("a step among 100,000 items, against 100", Ratio(step(column), step(few)), 1.5);
    std::printf("  %.2f us for the step\n", SecondsFor(step(column)) * 1e6);
    return Verdict();
}
