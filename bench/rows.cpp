// uses client/gui
// One scroll change of lists whose rows have sizes of their own: a tree of 5,000 open rows, a chat of 2,000 messages.

#include "bench/Measure.h"
#include "client/gui/XChatComponent.h"
#include "client/gui/XListTreeView.h"
#include "client/gui/XScrollRect.h"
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

void Check(const char* what, XScrollRect& scroll, double limit)
{
    auto frame = Scrolling(scroll);
    for (int i = 0; i < 200; ++i)
        frame();
    const int objects = scroll.content->childCount();
    Report(what, SecondsFor(frame) * 1e6, limit);
    Report("  objects after that, against before",
           static_cast<double>(scroll.content->childCount()) / objects, 1);
}
} // namespace

int main()
{
    auto* canvas = SceneObject::Make("canvas")->AddComponent<Canvas>();
    {
        XScrollRect& scroll = AddView(canvas->transform());
        auto* tree = scroll.AddComponent<XListTreeView>();
        tree->m_scrollRect = &scroll;
        tree->m_content = scroll.content;
        std::string rows;
        for (int i = 0; i < 5000; ++i)
            rows += i ? ",{}" : "{}";
        tree->SetData(R"({"list": [)" + rows + "]}");
        for (int i = 0; i < 5; ++i)
            Frame::Run(0.02);
        Check("us for a frame of a scrolled tree of 5,000 rows", scroll, 300);
        DestroyNow(scroll.sceneObject());
    }
    XScrollRect& scroll = AddView(canvas->transform());
    auto* chat = scroll.AddComponent<XChatComponent>();
    AnchorUpperLeft(Add("cell_tpl0", {400, 50}, scroll.content));
    Frame::Run(0.02);
    for (int i = 0; i < 2000; ++i)
        chat->InsertItem(0, i);
    Check("us for a frame of a scrolled chat of 2,000 messages", scroll, 300);
    return Verdict();
}
