// uses engine/ui
// A screen of 1,000 graphics: what a change, a ray cast and a frame without changes cost.

#include "bench/Measure.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/GraphicRaycaster.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/RectMask.h"
#include "engine/ui/StandaloneInputModule.h"
#include "engine/ui/Text.h"
#include "engine/ui/UIRebuild.h"

namespace
{
const std::string c_texts[] = {"The quick brown fox jumps over the lazy dog, 天地玄黄宇宙洪荒",
                               "天地玄黄宇宙洪荒, the lazy dog sleeps under the quick brown fox"};

// The RectTransform is added and placed before T, so the graphic finds it there from the start.
template <class T>
T& Add(Transform& parent, Vector2 place)
{
    auto* object = SceneObject::Make("graphic", &parent);
    auto* rect = object->AddComponent<RectTransform>();
    rect->setAnchoredPosition(place);
    return *object->AddComponent<T>();
}
} // namespace

int main()
{
    auto* canvas = SceneObject::Make("canvas")->AddComponent<Canvas>();
    canvas->AddComponent<GraphicRaycaster>();
    SceneObject::Make("events")->AddComponent<StandaloneInputModule>();
    Transform* parent = canvas->transform();
    // A new mask begins at 0, 100 and so on up to 900, which makes ten. The 999 images and the
    // text below are the 1,000 graphics.
    for (int i = 0; i < 999; ++i)
    {
        if (i % 100 == 0)
            parent = Add<RectMask>(*canvas->transform(), {0, 0}).transform();
        // Each mask has the same grid of ten by ten places from -50 to 40: image 237 goes to x =
        // 20 and y = -20, right over image 137.
        Add<RawImage>(*parent, {i % 10 * 10.0f - 50, i / 10 % 10 * 10.0f - 50});
    }
    auto& text = Add<Text>(*canvas->transform(), {0, 0});
    text.setFont(Font::Packaged());
    text.rectTransform()->setSizeDelta({300, 200});
    // Both strings are shown twice before anything is measured, so that work done once for a new
    // text is over.
    for (int i = 0; i < 4; ++i)
    {
        text.setText(c_texts[i % 2]);
        Frame::Run(0.02);
    }

    int turn = 0;
    // Runs just the rebuild, not a whole frame. Set against measuring the same strings alone, the
    // ratio tells what the other graphics add; 1.5 allows half as much again.
    auto change = [&]
    {
        text.setText(c_texts[++turn % 2]);
        UIRebuild::Run();
    };
    TextMeasurer measurer;
    auto alone = [&] { measurer.Populate(c_texts[++turn % 2], text.GetSettings({300, 200})); };
    Report("changing one text among 1,000 graphics", Ratio(change, alone), 1.5);
    ReportAllocations("a frame without changes", AllocationsOf([] { Frame::Run(0.02); }));

    PointerEvent event;
    event.position = {640, 360};
    std::vector<PointerHit> hits;
    auto cast = [&] { EventSystem::RaycastAll(event, hits); };
    // The first cast lets hits grow to its size, so that the counted one can reuse its memory.
    cast();
    ReportAllocations("a ray cast over 1,000 graphics behind masks", AllocationsOf(cast));
    std::printf("  %.1f us for the ray cast with %zu hits, %.1f us for the frame\n", SecondsFor(cast) * 1e6,
                hits.size(), SecondsFor([] { Frame::Run(0.02); }) * 1e6);
    return Verdict();
}
