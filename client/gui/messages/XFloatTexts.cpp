/*
 * Queues short texts and lets them float from a start position while they fade. Show only appends
 * to the queue; Update starts at most one waiting text per frame, then moves those in flight. A
 * text that has faded out goes to a list of unused ones, from which Take serves the next text
 * before it copies the template again. The number of copies therefore follows how many texts are
 * in flight at once, not how many were requested.
 */
#include "client/gui/messages/XFloatTexts.h"

#include "client/core/EngineExtension.h"
#include "client/gui/base/HideTemplate.h"
#include "client/gui/base/MakeItem.h"
#include "client/gui/texts/XTextMesh.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/ui/CanvasGroup.h"

using namespace XGUI;

REGISTER_ENUM(XFloatTexts::FloatDir)
{
    c.Value("UP", XFloatTexts::FloatDir::UP);
    c.Value("DOWN", XFloatTexts::FloatDir::DOWN);
}

REGISTER(XFloatTexts, Component)
{
    c.Field<&XFloatTexts::showEditor>("showEditor", Marks::Content);
    c.Field<&XFloatTexts::template_>("template", Marks::Content);
    c.Field<&XFloatTexts::direction>("direction", Marks::Content);
    c.Field<&XFloatTexts::interval>("interval");
    c.Field<&XFloatTexts::speed>("speed");
    c.Field<&XFloatTexts::fadeSpeed>("fadeSpeed");
    c.Field<&XFloatTexts::fadeDelay>("fadeDelay");
    c.Field<&XFloatTexts::startPos>("startPos");
    c.Operation<&XFloatTexts::Show>("Show");
    c.Operation<&XFloatTexts::Clear>("Clear");
}

void XFloatTexts::OnCreate()
{
    HideTemplate(template_ ? template_->sceneObject() : nullptr);
}

void XFloatTexts::Show(const std::string& text)
{
    if (!text.empty())
        waits.push_back(text);
}

void XFloatTexts::Update()
{
    const double now = Clock::unscaledTime();
    // The example goes through the same queue as real texts, once in 20 frames.
    if (showEditor && Clock::frameCount() % 20 == 0)
        Show("+300");
    // A mark of 0 means that no text was shown yet, so the first one does not wait. With an
    // interval of 0.2, a text shown at 10.0 is followed by the next in the first frame after 10.2.
    if (!waits.empty() && template_ && (markInterval == 0 || now - markInterval > interval))
    {
        markInterval = now;
        FloatData shown = Take();
        shown.text->setText(waits.front());
        waits.pop_front();
        // A reused entry still has the position and the used-up alpha of its last flight, so these
        // are set anew.
        shown.position = startPos;
        shown.alpha = 1;
        shown.birthTime = now + fadeDelay;
        floats.push_back(shown);
    }
    // Entries whose text no longer exists are dropped without being kept for reuse. A text added
    // above makes its first move in this same frame.
    std::erase_if(floats,
                  [this](FloatData& shown)
                  {
                      if (!shown.text)
                          return true;
                      bool isOver = !Move(shown);
                      if (isOver)
                          loops.push_back(shown);
                      return isOver;
                  });
}

XFloatTexts::FloatData XFloatTexts::Take()
{
    std::erase_if(loops, [](const FloatData& free) { return !free.text; });
    if (!loops.empty())
    {
        // Copied out first, since erasing the entry would invalidate a reference to it.
        FloatData free = loops.front();
        loops.erase(loops.begin());
        return free;
    }
    SceneObject& copy = *MakeItem(template_->sceneObject(), transform());
    copy.transform()->SetLocal(c_zero, c_identity, c_one);
    copy.SetActive(true);
    return {.text = copy.GetComponent<XTextMesh>(),
            .rect = RectTransform::Of(copy.transform()),
            .canvsgroup = EngineExtension::TryAddComponent<CanvasGroup>(copy)};
}

// With the default values, alpha stays 1 for 0.1 seconds and then falls to 0 within one second,
// while the text travels about 2.2 units.
bool XFloatTexts::Move(FloatData& shown) const
{
    constexpr Vector2 c_parked{0, 10000};
    const auto seconds = static_cast<float>(Clock::deltaTime());
    if (Clock::unscaledTime() > shown.birthTime)
        shown.alpha -= seconds * fadeSpeed;
    shown.position.y += seconds * (direction == FloatDir::UP ? speed : -speed);
    // The last step can take alpha below 0, so it is limited for display.
    shown.canvsgroup->alpha = std::max(shown.alpha, 0.0f);
    // A faded text is parked far away instead of being deactivated, so Take can hand it out again
    // as it is.
    shown.rect->setAnchoredPosition(shown.alpha > 0 ? shown.position : c_parked);
    return shown.alpha > 0;
}
