/*
 * Feeds made-up touches and mouse input to a canvas with an event system and checks which objects
 * hear which pointer events, and in which order. Input is posted first and takes effect in the
 * next step. The listeners append what they get to one shared string, which Frame hands over and
 * empties, so an expectation covers one frame. Other tests ask the ray casts directly, or read the
 * place of a scroll view's content after drags, swipes and taps.
 */
#include "engine/device/Input.h"
#include "engine/io/Text.h"
#include "engine/objects/Register.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/EventTrigger.h"
#include "engine/ui/GraphicRaycaster.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/RectMask.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/StandaloneInputModule.h"
#include "tests/engine/ui/UIFixture.h"
#include "tests/support/Fingers.h"

using testing::ElementsAre;

namespace
{
// Shared by the listeners and some event triggers. It outlives a test, so SetUp empties it.
std::string s_heard;

/// Writes down every event that reaches its object.
class Listener : public Component,
                 public PointerEnterHandler,
                 public PointerExitHandler,
                 public PointerDownHandler,
                 public PointerUpHandler,
                 public PointerClickHandler,
                 public PotentialDragHandler,
                 public BeginDragHandler,
                 public DragHandler,
                 public EndDragHandler
{
    REGISTERED(Listener)

public:
    std::function<void(PointerEvent&)> onClick;

    void OnPointerEnter(PointerEvent& event) override { Hear("enter", event); }
    void OnPointerExit(PointerEvent& event) override { Hear("exit", event); }
    void OnPointerDown(PointerEvent& event) override { Hear("down", event); }
    void OnPointerUp(PointerEvent& event) override { Hear("up", event); }
    void OnPointerClick(PointerEvent& event) override
    {
        Hear("click", event);
        if (onClick)
            onClick(event);
    }
    void OnPotentialDrag(PointerEvent& event) override { Hear("potential", event); }
    void OnBeginDrag(PointerEvent& event) override { Hear("begin", event); }
    void OnDrag(PointerEvent& event) override { Hear("drag", event); }
    void OnEndDrag(PointerEvent& event) override { Hear("end", event); }

private:
    void Hear(const char* what, const PointerEvent& event)
    {
        // The id is written only above 0, so finger 0 and the mouse, whose ids are negative, read
        // the same: "box down", against "box down1" for finger 1.
        s_heard += name() + " " + what;
        if (event.pointerId > 0)
            s_heard += std::to_string(event.pointerId);
        s_heard += ", ";
    }
};

/// Counts how often it is asked whether it is hit.
class Counting : public Graphic
{
    REGISTERED(Counting)

public:
    int asked = 0;
    // The count has just been raised and is not 0, so the answer is yes.
    bool IsRaycastLocationValid(Vector2, Camera*) override { return ++asked; }
};

class PointerTest : public UITest
{
protected:
    void SetUp() override
    {
        UITest::SetUp();
        canvas->AddComponent<GraphicRaycaster>();
        // Adding the input module brings an EventSystem to the same object.
        system =
            SceneObject::Make("events")->AddComponent<StandaloneInputModule>()->GetComponent<EventSystem>();
        s_heard.clear();
    }

    /// A box that takes pointers, with a listener.
    Listener& Box(const char* name, Vector2 size = {100, 100}, Vector2 position = {0, 0},
                  Transform* parent = nullptr)
    {
        return *Add<RawImage>(name, size, position, parent).AddComponent<Listener>();
    }
    /// One frame with the finger there, seen from the middle of the screen; what was heard.
    std::string Touch(TouchPhase phase, Vector2 position, int finger = 0)
    {
        // The screen is 1280 x 720, so (640, 360) is its middle. A touch of another finger can be
        // posted before this call to land in the same frame.
        Input::PostTouch(finger, phase, position + Vector2(640, 360));
        return Frame();
    }
    std::string Frame()
    {
        Step();
        return std::exchange(s_heard, {});
    }

    EventSystem* system = nullptr;
};
} // namespace

REGISTER(Listener, Component) {}
REGISTER(Counting, Graphic) {}

TEST_F(PointerTest, AClickRunsInOrder)
{
    Box("box");
    EXPECT_EQ(Touch(TouchPhase::Began, {0, 0}), "box enter, box down, box potential, ");
    EXPECT_TRUE(system->IsPointerOver(0));
    EXPECT_EQ(Touch(TouchPhase::Moved, {5, 0}), ""); // too little for a drag
    // A lifted finger does not hover, so the exit follows at once. IsPointerOver still says yes in
    // this frame and no after the next.
    EXPECT_EQ(Touch(TouchPhase::Ended, {5, 0}), "box up, box click, box exit, ");
    EXPECT_TRUE(system->IsPointerOver(0)) << "to its end";
    Frame();
    EXPECT_FALSE(system->IsPointerOver(0));
    EXPECT_EQ(Touch(TouchPhase::Began, {400, 0}), "");
    EXPECT_FALSE(system->IsPointerOver(0));
}

TEST_F(PointerTest, ADragRunsInOrder)
{
    Box("box");
    Touch(TouchPhase::Began, {0, 0});
    EXPECT_EQ(Touch(TouchPhase::Moved, {20, 0}), "box begin, box drag, ");
    EXPECT_EQ(Frame(), ""); // no movement, no drag
    EXPECT_EQ(Touch(TouchPhase::Moved, {30, 0}), "box drag, ");
    // The box ends at 50, so it hears the exit, but the drag stays with it wherever the finger
    // goes.
    EXPECT_EQ(Touch(TouchPhase::Moved, {300, 0}), "box exit, box drag, ");
    EXPECT_EQ(Touch(TouchPhase::Ended, {300, 0}), "box up, box end, "); // released elsewhere: no click
}

TEST_F(PointerTest, EventsGoToTheNearestHandlerAndEnteringToAllAbove)
{
    Listener& outer = Box("outer", {300, 300});
    Listener& inner = Box("inner", {100, 100}, {0, 0}, outer.transform());
    // The label lies on top and has no listener, so its events climb to inner, the nearest object
    // that handles them.
    Add<RawImage>("label", {50, 50}, {0, 0}, inner.transform());
    EXPECT_EQ(Touch(TouchPhase::Began, {0, 0}), "inner enter, outer enter, inner down, inner potential, ");
    // 100 is outside inner, which ends at 50, but inside outer, which ends at 150, so outer hears
    // no exit.
    EXPECT_EQ(Touch(TouchPhase::Moved, {100, 0}), "inner exit, inner begin, inner drag, ");
    EXPECT_EQ(Touch(TouchPhase::Moved, {45, 0}), "inner enter, inner drag, ");
    // The finger is back over inner, which took both the press and the drag, so the click still
    // comes.
    EXPECT_EQ(Touch(TouchPhase::Ended, {45, 0}),
              "inner up, inner click, inner end, inner exit, outer exit, ");
    inner.setEnabled(false); // a disabled one gets nothing
    EXPECT_EQ(Touch(TouchPhase::Began, {0, 0}), "outer enter, outer down, outer potential, ");
    Touch(TouchPhase::Ended, {0, 0});
}

TEST_F(PointerTest, AButtonInADraggedScrollViewGetsItsUpAndNoClick)
{
    auto& scroll = Add<ScrollRect>("scroll", {300, 300});
    auto& content = Add<RawImage>("content", {300, 900}, {0, 0}, scroll.transform());
    scroll.content = content.rectTransform();
    auto& button = Add<RawImage>("button", {80, 80}, {0, 0}, content.transform());
    int clicks = 0;
    button.AddComponent<Button>()->onClick->AddListener([&] { ++clicks; });
    auto* trigger = button.AddComponent<EventTrigger>();
    for (EventKind kind : {EventKind::PointerUp, EventKind::PointerClick})
        trigger->On(kind).AddListener([kind](const Ref<PointerEvent>&)
                                      { s_heard += kind == EventKind::PointerUp ? "up " : "click "; });
    Touch(TouchPhase::Began, {0, 0});
    EXPECT_EQ(system->selectedObject(), button.sceneObject());
    EXPECT_EQ(Touch(TouchPhase::Ended, {0, 0}), "up click ");
    EXPECT_EQ(clicks, 1);

    Touch(TouchPhase::Began, {0, 0});
    // The drag belongs to the scroll view and not to the button, so the button is let go as soon
    // as the drag begins. That is its one up: lifting the finger later brings neither an up nor a
    // click.
    EXPECT_EQ(Touch(TouchPhase::Moved, {0, 30}), "up ");
    EXPECT_EQ(content.rectTransform()->anchoredPosition(), Vector2(0, 30)); // counts from the press on
    Touch(TouchPhase::Moved, {0, 50});
    EXPECT_EQ(content.rectTransform()->anchoredPosition(), Vector2(0, 50));
    EXPECT_EQ(Touch(TouchPhase::Ended, {0, 50}), "");
    EXPECT_EQ(clicks, 1);

    Touch(TouchPhase::Began, {500, 0}); // beside everything: nothing is selected
    EXPECT_EQ(system->selectedObject(), nullptr);
}

TEST_F(PointerTest, FingersAreIndependent)
{
    Box("left", {100, 100}, {-100, 0});
    Box("right", {100, 100}, {100, 0});
    Touch(TouchPhase::Began, {-100, 0}, 0);
    EXPECT_EQ(Touch(TouchPhase::Began, {100, 0}, 1), "right enter1, right down1, right potential1, ");
    // Posted without a step, so that both fingers move in one frame. The events of finger 0 come
    // first.
    Input::PostTouch(0, TouchPhase::Moved, Vector2(640 - 120, 360));
    EXPECT_EQ(Touch(TouchPhase::Moved, {120, 0}, 1), "left begin, left drag, right begin1, right drag1, ");
    // The finger has moved by 20 and is still on its box, which reaches to -150, so the click
    // comes despite the drag.
    EXPECT_EQ(Touch(TouchPhase::Ended, {-120, 0}, 0), "left up, left click, left end, left exit, ");
    EXPECT_TRUE(system->IsPointerOver(1));
    EXPECT_EQ(Touch(TouchPhase::Ended, {120, 0}, 1), "right up1, right click1, right end1, right exit1, ");
}

TEST_F(PointerTest, AFingerBelongsToWhatItWentDownOn)
{
    Listener& box = Box("box");
    Touch(TouchPhase::Began, {0, 0}, 0);
    // Finger 1 goes down beside the box, and then the two swap places. IsPointerOver goes by where
    // each of them went down.
    Touch(TouchPhase::Began, {300, 0}, 1);
    auto isOver = [&] { return std::pair(system->IsPointerOver(0), system->IsPointerOver(1)); };
    Touch(TouchPhase::Moved, {300, 0}, 0);
    Touch(TouchPhase::Moved, {0, 0}, 1);
    EXPECT_EQ(isOver(), std::pair(true, false)) << "wherever it goes";
    EXPECT_TRUE(system->IsPointerOver()) << "the first one stands for the mouse";
    box.sceneObject()->SetActive(false);
    Frame();
    EXPECT_EQ(isOver(), std::pair(true, false)) << "also when that has gone";
    // Made last and as large as the screen, the page lies under both fingers and takes over the
    // hovering, but not the press.
    Box("page", {1280, 720});
    Frame();
    EXPECT_EQ(isOver(), std::pair(true, false)) << "or a page has opened over it";
    s_heard.clear();
    Input::PostTouch(0, TouchPhase::Ended, {640, 360});
    // The press was on the box, which is inactive by now, so the page gets the exits and nothing
    // else.
    EXPECT_EQ(Touch(TouchPhase::Cancelled, {0, 0}, 1), "page exit, page exit1, ") << "no click";
    EXPECT_EQ(isOver(), std::pair(true, false));
    Frame();
    EXPECT_EQ(isOver(), std::pair(false, false));
}

TEST_F(PointerTest, MouseAndFingerWorkSideBySide)
{
    Box("left", {100, 100}, {-100, 0});
    Box("right", {100, 100}, {100, 0});
    // 740 is 640 + 100, the middle of the right box: mouse places count from the corner of the
    // screen, not from its middle as in Touch.
    Input::PostMousePosition({740, 360});
    Input::PostMouseButton(0, true);
    EXPECT_EQ(Frame(), "right enter, right down, right potential, ");
    EXPECT_EQ(Touch(TouchPhase::Began, {-100, 0}), "left enter, left down, left potential, ");
    Input::PostMousePosition({760, 360});
    EXPECT_EQ(Touch(TouchPhase::Moved, {-130, 0}), "left begin, left drag, right begin, right drag, ");
    Input::PostMouseButton(0, false);
    // No exit here: unlike a finger, the mouse goes on hovering once its button is up.
    EXPECT_EQ(Frame(), "right up, right click, right end, ");
    EXPECT_EQ(Touch(TouchPhase::Ended, {-130, 0}), "left up, left click, left end, left exit, ");

    // No mouse button is held now, so the finger acts as the mouse as well and the right box loses
    // the hovering.
    EXPECT_EQ(Touch(TouchPhase::Began, {-100, 0}), "left enter, left down, left potential, right exit, ");
    EXPECT_TRUE(Input::GetMouseButton(0)) << "it has taken the mouse over";
    // Moving the real mouse takes it back: the button that the finger held down goes up in one
    // frame, and the box is entered in the next. The finger itself goes on undisturbed and still
    // gets its click.
    Input::PostMousePosition({740, 360});
    Frame();
    EXPECT_TRUE(Input::GetMouseButtonUp(0));
    EXPECT_EQ(Frame(), "right enter, ");
    EXPECT_FALSE(Input::mouseIsTouch());
    EXPECT_EQ(Touch(TouchPhase::Ended, {-100, 0}), "left up, left click, left exit, ");
}

TEST_F(PointerTest, HandlersMayEndTheirOwnObject)
{
    Listener& outer = Box("outer", {300, 300});
    Listener& box = Box("box", {100, 100}, {0, 0}, outer.transform());
    // The box goes in the midst of its own click. It hears no exit, while outer, which lives on,
    // still does.
    box.onClick = [&](PointerEvent&) { DestroyNow(box.sceneObject()); };
    Touch(TouchPhase::Began, {0, 0});
    EXPECT_EQ(Touch(TouchPhase::Ended, {0, 0}), "box up, box click, outer exit, ");
    EXPECT_EQ(Touch(TouchPhase::Began, {0, 0}), "outer enter, outer down, outer potential, ");
    // Now the event system itself goes during the click. The exit is still delivered, and later
    // touches reach nobody.
    outer.onClick = [&](PointerEvent&) { DestroyNow(system->sceneObject()); };
    EXPECT_EQ(Touch(TouchPhase::Ended, {0, 0}), "outer up, outer click, outer exit, ");
    EXPECT_EQ(EventSystem::current(), nullptr);
    EXPECT_EQ(Touch(TouchPhase::Began, {0, 0}), "");
}

TEST_F(PointerTest, TheMouseHoversScrollsAndCountsClicks)
{
    Listener& box = Box("box");
    std::vector<int> counts;
    // Packs two values into one number. A second click of the left button, whose id is -1, gives 2
    // * 10 - 1 = 19, and a first click of the right one, -2, gives 10 - 2 = 8.
    box.onClick = [&](PointerEvent& event) { counts.push_back(event.clickCount * 10 + event.pointerId); };
    Input::PostMousePosition({640, 360});
    EXPECT_EQ(Frame(), "box enter, ");
    EXPECT_TRUE(system->IsPointerOver());
    // Each pause comes before its click. After 0.02 the second click counts as a double one, and
    // after 1.0 the count starts again at 1. The right button does not count on from the left.
    for (double pause : {0.02, 0.02, 1.0})
    {
        Step(pause);
        Input::PostMouseButton(0, true);
        Frame();
        Input::PostMouseButton(0, false);
        Frame();
    }
    Input::PostMouseButton(1, true);
    Frame();
    Input::PostMouseButton(1, false);
    Frame();
    EXPECT_THAT(counts, ElementsAre(9, 19, 9, 8));
    auto& scroll = Add<ScrollRect>("scroll", {300, 300});
    auto& content = Add<RawImage>("content", {300, 900}, {0, 0}, scroll.transform());
    scroll.content = content.rectTransform();
    // The mouse still rests in the middle, over the new content. A turn of -1 moves that up by one
    // scrollSensitivity.
    Input::PostMouseScroll({0, -1});
    Frame();
    EXPECT_EQ(content.rectTransform()->anchoredPosition().y, scroll.scrollSensitivity);
}

TEST_F(PointerTest, RayCastsGoFrontToBackAndRespectWhatHides)
{
    auto names = [this](Vector2 position)
    {
        // The event needs no more than a place, and no input is posted. The names come in the
        // order of the hits, the front one first.
        PointerEvent event;
        event.position = position + Vector2(640, 360);
        std::vector<PointerHit> hits;
        EventSystem::RaycastAll(event, hits);
        std::vector<std::string> found;
        for (const PointerHit& hit : hits)
            found.push_back(hit.object->name());
        return found;
    };
    Add<RawImage>("back");
    auto& layer = Add<Canvas>("layer");
    layer.setOverrideSorting(true);
    layer.setSortingOrder(5);
    Add<RawImage>("top", {100, 100}, {0, 0}, layer.transform());
    auto& group = Add<CanvasGroup>("group");
    Add<RawImage>("grouped", {100, 100}, {0, 0}, group.transform());
    auto& mask = Add<RectMask>("mask", {20, 20});
    Add<RawImage>("masked", {100, 100}, {0, 0}, mask.transform());
    // Made last, it would be the first hit of this canvas if it were a target.
    Add<RawImage>("front").setRaycastTarget(false);
    Step();
    EXPECT_THAT(names({0, 0}), ElementsAre("masked", "grouped", "back")); // the layer has no ray caster
    layer.AddComponent<GraphicRaycaster>();
    // The masked image is 100 wide, but its mask reaches only to 10, so it drops out at 30. The
    // layer now comes first because of its sorting order.
    EXPECT_THAT(names({30, 0}), ElementsAre("top", "grouped", "back"));
    // Takes out what is below the group, and shows without another step.
    group.blocksRaycasts = false;
    EXPECT_THAT(names({30, 0}), ElementsAre("top", "back"));
    EXPECT_THAT(names({50, 0}), ElementsAre()); // the right edge is outside
}

TEST_F(PointerTest, EachGraphicIsAskedAtMostOnce)
{
    std::vector<Counting*> all;
    // All lie at one place, each below a mask of its own, so the ray meets 50 of both.
    for (int i = 0; i < 50; ++i)
        all.push_back(&Add<Counting>("graphic", {100, 100}, {0, 0}, Add<RectMask>("mask").transform()));
    Step();
    // The step may have asked them already, so the counts start here.
    for (Counting* one : all)
        one->asked = 0;
    PointerEvent event;
    event.position = {640, 360};
    std::vector<PointerHit> hits;
    EventSystem::RaycastAll(event, hits);
    EXPECT_EQ(hits.size(), 50u);
    for (Counting* one : all)
        EXPECT_EQ(one->asked, 1);
}

TEST_F(PointerTest, ClicksTellHowTheyCameAbout)
{
    auto& image = Add<RawImage>("box", {100, 100});
    auto* trigger = image.AddComponent<EventTrigger>();
    trigger->On(EventKind::PointerClick)
        .AddListener(
            [](const Ref<PointerEvent>& event)
            { s_heard += std::to_string(event->clickCount) + (event->dragging ? " moved, " : ", "); });
    auto tap = [&](Vector2 to)
    {
        Touch(TouchPhase::Began, {0, 0});
        Touch(TouchPhase::Moved, to);
        return Touch(TouchPhase::Ended, to);
    };
    EXPECT_EQ(tap({0, 0}), "1, ");
    EXPECT_EQ(tap({0, 0}), "2, "); // the second of a double tap
    // Lets the time for a double tap run out, so that the next count starts at 1.
    for (int i = 0; i < 40; ++i)
        Step();
    EXPECT_EQ(tap({40, 0}), "1 moved, "); // a finger that wandered, though nothing here takes drags
    EXPECT_EQ(tap({0, 0}), "1, ") << "that was no tap";
}

namespace
{
/// A column of 900 in a view of 300, with a button all over it.
class ScrollingTest : public PointerTest
{
protected:
    void SetUp() override
    {
        PointerTest::SetUp();
        scroll = &Add<ScrollRect>("scroll", {300, 300});
        // Both are centred, so 900 in a view of 300 can move by 300 either way before its end
        // shows.
        auto& rows = Add<RawImage>("content", {300, 900}, {0, 0}, scroll->transform());
        rows.AddComponent<Button>()->onClick->AddListener([this] { ++clicks; });
        scroll->content = rows.rectTransform();
        // Without a glide the content stands exactly where the finger has put it.
        scroll->inertia = false;
        Step();
    }
    float place() const { return scroll->content->anchoredPosition().y; }

    ScrollRect* scroll = nullptr;
    int clicks = 0;
};
} // namespace

TEST_F(ScrollingTest, TheFirstFingerKeepsTheContentUntilItIsLifted)
{
    Touch(TouchPhase::Began, {0, 0});
    Touch(TouchPhase::Moved, {0, 20}); // the drag begins
    Touch(TouchPhase::Moved, {0, 30});
    EXPECT_FLOAT_EQ(place(), 30);
    Touch(TouchPhase::Began, {100, -100}, 1);
    // The second finger moves by 70 in all, and the content ignores it as long as the first one is
    // down.
    Touch(TouchPhase::Moved, {100, -40}, 1);
    Touch(TouchPhase::Moved, {100, -30}, 1);
    EXPECT_FLOAT_EQ(place(), 30);
    Touch(TouchPhase::Moved, {0, 50});
    EXPECT_FLOAT_EQ(place(), 50);

    // The thumbs take turns.
    Touch(TouchPhase::Ended, {0, 50});
    // The finger that is left takes over from where it is now, not from its press: going from -30
    // to -20 adds 10 to the 50.
    Touch(TouchPhase::Moved, {100, -20}, 1);
    EXPECT_FLOAT_EQ(place(), 60);
    Touch(TouchPhase::Moved, {100, 0}, 1);
    EXPECT_FLOAT_EQ(place(), 80);
    // Finger 0 comes back while finger 1 has the content, so its 40 count for nothing and the next
    // 10 of finger 1 lead from 80 to 90.
    Touch(TouchPhase::Began, {0, 0});
    Touch(TouchPhase::Moved, {0, 40});
    Touch(TouchPhase::Ended, {0, 40});
    Touch(TouchPhase::Moved, {100, 10}, 1);
    EXPECT_FLOAT_EQ(place(), 90);
    Touch(TouchPhase::Ended, {100, 10}, 1);
    Touch(TouchPhase::Began, {0, 0});
    Touch(TouchPhase::Moved, {0, 20});
    Touch(TouchPhase::Moved, {0, 25});
    // A new press starts from the place of the content: 90 + 25.
    EXPECT_FLOAT_EQ(place(), 115);
}

TEST_F(ScrollingTest, ASwipeEndsAtTheSamePlaceAtAnyFrameRate)
{
    // The content could otherwise come to rest no further than 300, far short of the 1050 expected
    // below.
    scroll->movementType = ScrollRect::MovementType::Unrestricted;
    // Different starts shift the touches against the frames, so that press and lift fall on
    // different points within a frame.
    for (double begins : {0.001, 0.033, 0.05, 0.099})
        for (double rate : c_frameRates)
            for (bool inertia : {false, true})
            {
                SCOPED_TRACE(Format("{0} frames a second, from {1} on", rate, begins));
                scroll->content->setAnchoredPosition({0, 0});
                scroll->inertia = inertia;
                Play({{.begins = begins, .moves = 0.15, .from = {640, 200}, .to = {640, 500}}}, 1 / rate, 6,
                     [this](double seconds) { Step(seconds); });
                EXPECT_EQ(scroll->velocity.y, 0);
                // 300 in 0.15 seconds is a speed of 2000, so 2000 / rate is the way of one frame:
                // at 60 frames a second the margin is 50 + 33. The 1050 are the 300 of the swipe
                // and 750 of glide.
                if (inertia) // how fast it was lifted is known to a frame
                    EXPECT_NEAR(place(), 1050, 50 + 2000 / rate);
                else
                    EXPECT_FLOAT_EQ(place(), 300);
            }
    // Every swipe begins on the button, but the scroll view makes a drag of it.
    EXPECT_EQ(clicks, 0);
}

TEST_F(ScrollingTest, ATapThatStopsAGlideIsNoClick)
{
    scroll->inertia = true;
    // The clicks add up over the rounds. At 2000 the tap does no more than stop the glide, at 20
    // the content is slow enough for the tap to count, and at 0 there is nothing to stop.
    for (auto [speed, expected] : {std::pair(2000.0f, 0), std::pair(20.0f, 1), std::pair(0.0f, 2)})
    {
        scroll->velocity = {0, speed};
        Touch(TouchPhase::Began, {0, 0});
        Touch(TouchPhase::Ended, {0, 0});
        EXPECT_EQ(clicks, expected) << speed;
        EXPECT_EQ(scroll->velocity.y, 0);
    }
}

TEST_F(ScrollingTest, ContentThatBecomesShorterStaysInView)
{
    RectTransform& content = *scroll->content;
    // Hung from its top, the content stands at 0 at its start and at its height less 300 at its
    // end: 8700 for now, and 700 once it is 1000 high.
    content.setPivot({0.5f, 1});
    content.setAnchorMin({0.5f, 1});
    content.setAnchorMax({0.5f, 1});
    content.setSizeDelta({300, 9000});
    content.setAnchoredPosition({0, 8000});
    Step();
    Touch(TouchPhase::Began, {0, 0});
    Touch(TouchPhase::Moved, {0, 20});
    content.setSizeDelta({300, 1000});
    Step();
    EXPECT_FLOAT_EQ(place(), 700) << "at its end, with the finger still on it";
    // The finger was at 20 when the content was pulled back to 700, so going to -30 takes off 50.
    // Counting from the press would lead back to the old place near 8000.
    Touch(TouchPhase::Moved, {0, -30});
    EXPECT_FLOAT_EQ(place(), 650) << "which goes on from there";
    Touch(TouchPhase::Ended, {0, -30});
    Steps(5);
    EXPECT_FLOAT_EQ(place(), 650);
}
