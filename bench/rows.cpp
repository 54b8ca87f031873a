// uses client/gui
// One scroll change of lists whose rows have sizes of their own, a tree and a chat: the rows out of view cost nothing.

#include "bench/Measure.h"
#include "client/gui/lists/XListTreeView.h"
#include "client/gui/messages/XChatComponent.h"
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

/// A scroll view 600 high.
XScrollRect& AddView(Transform* canvas)
{
    RectTransform& view = Add("view", {400, 600}, canvas);
    auto* scroll = view.AddComponent<XScrollRect>();
    scroll->content = &Add("content", {400, 600}, &view);
    AnchorUpperLeft(*scroll->content);
    return *scroll;
}

/// Moves on through the content, so that most frames bring a new row.
auto Scrolling(XScrollRect& scroll)
{
    return [content = scroll.content, place = 0.0f]() mutable
    {
        place += 37;
        if (place > content->size().y - 600)
            place = 0;
        content->setAnchoredPosition({0, place});
        Frame::Run(0.02);
    };
}

XScrollRect& Tree(Transform* canvas, int count)
{
    XScrollRect& scroll = AddView(canvas);
    auto* tree = scroll.AddComponent<XListTreeView>();
    tree->m_scrollRect = &scroll;
    tree->m_content = scroll.content;
    tree->templates = {New<ListTreeObj>(Add("row", {400, 50}, canvas).sceneObject())};
    std::string rows = "{}";
    for (int i = 1; i < count; ++i)
        rows += ",{}";
    tree->SetData(R"({"list": [)" + rows + "]}");
    return scroll;
}

XScrollRect& Chat(Transform* canvas, int count)
{
    XScrollRect& scroll = AddView(canvas);
    auto* chat = scroll.AddComponent<XChatComponent>();
    AnchorUpperLeft(Add("cell_tpl0", {400, 50}, scroll.content));
    Frame::Run(0.02);
    for (int i = 0; i < count; ++i)
        chat->InsertItem(0, i);
    return scroll;
}

void Check(const char* what, XScrollRect& many, XScrollRect& few)
{
    // The most objects are there when all rows in view change at once.
    for (int i = 0; i < 18; ++i)
    {
        many.setVerticalNormalizedPosition(static_cast<float>(i / 3 % 3) / 2.1f);
        Frame::Run(0.02);
    }
    const int objects = many.content->childCount();
    auto frame = Scrolling(many);
    Report(what, Ratio(frame, Scrolling(few)), 1.5);
    std::printf("  %.2f us for a whole frame\n", SecondsFor(frame) * 1e6);
    // A place between two rows shows one more.
    ReportCount("  objects after it", many.content->childCount(), objects + 1);
}
} // namespace

int main()
{
    Transform* canvas = SceneObject::Make("canvas")->AddComponent<Canvas>()->transform();
    Check("scrolling a tree of 10,000 open rows, against 100", Tree(canvas, 10'000), Tree(canvas, 100));
    Check("scrolling a chat of 10,000 messages, against 100", Chat(canvas, 10'000), Chat(canvas, 100));
    return Verdict();
}
