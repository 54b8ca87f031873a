/*
 * Scrolls views by smooth moves, drags, wheel, slider and velocity, and checks where the content
 * comes to rest. Most tests call the view directly and step the clock; the last touch tests go
 * through posted touches, because they depend on which finger is bound to which view. A smooth
 * move switches inertia off while it runs and restores it at the end, so several tests wait for
 * inertia to return as the sign that the move is over.
 */
#include "client/gui/touch/XScrollRect.h"
#include "client/gui/touch/XSlider.h"
#include "engine/device/Input.h"
#include "engine/ui/ContentSizeFitter.h"
#include "engine/ui/GraphicRaycaster.h"
#include "engine/ui/LinearLayoutGroup.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/StandaloneInputModule.h"
#include "tests/engine/ui/UIFixture.h"

using namespace XGUI;

namespace
{
class ScrollRectTest : public UITest
{
protected:
    /// A view with content of that size, at its upper left corner.
    XScrollRect& Make(Vector2 view, Vector2 size, Transform* parent = nullptr)
    {
        // Pivot and anchors sit at the upper left, so (0, 0) shows the start of the content.
        // Scrolling down raises y and scrolling right lowers x: a view of 100 x 200 over content
        // of 300 x 1000 allows x from -200 to 0 and y from 0 to 800.
        auto& content = Add<RectTransform>("content", size);
        content.setPivot({0, 1});
        content.setAnchorMin({0, 1});
        content.setAnchorMax({0, 1});
        auto& rect = Add<RectTransform>("scroll", view, {0, 0}, parent);
        auto& scroll = *rect.AddComponent<XScrollRect>();
        content.SetParent(&rect, false);
        // Set after the change of parent, because the position counts from the anchors in the new
        // parent.
        content.setAnchoredPosition({0, 0});
        scroll.content = &content;
        // Only a direction in which the content is larger than the view can scroll. Tests with
        // nested views rely on this to decide which one answers.
        scroll.horizontal = size.x > view.x;
        scroll.vertical = size.y > view.y;
        return scroll;
    }
    static Vector2 PlaceOf(const XScrollRect& scroll) { return scroll.content->anchoredPosition(); }
    static void Drag(XScrollRect& scroll, Vector2 by)
    {
        PointerEvent event;
        scroll.OnBeginDrag(event);
        event.position = event.delta = by;
        scroll.OnDrag(event);
    }
};

TEST_F(ScrollRectTest, SmoothMovesEndWithinTheContent)
{
    XScrollRect& scroll = Make({100, 200}, {300, 1000});
    struct Case
    {
        std::function<void()> start;
        Vector2 end;
    };
    // The cases run in order, each from where the last one ended. (100, -50) lies outside the
    // range and is held at (0, 0). A page is one view size, 100 x 200, so from (-50, 310) the next
    // page is (-150, 510) and the previous one leads back.
    const Case cases[] = {
        {[&] {
             scroll.ScrollToPosition({100, -50}, 0.1f);
         },
         {0, 0}},
        {[&] {
             scroll.ScrollToPosition({-50, 310}, 0.1f);
         },
         {-50, 310}},
        {[&] { scroll.ScrollToNextPage(); }, {-150, 510}},
        {[&] { scroll.ScrollToPrevPage(); }, {-50, 310}},
        {[&] { scroll.ScrollToBottom(0.01f); }, {-200, 800}},
        {[&] { scroll.ScrollToTop(0.01f); }, {0, 0}},
    };
    Clock::setTimeScale(0); // they run on real time
    for (const Case& one : cases)
    {
        Vector2 before = PlaceOf(scroll);
        one.start();
        EXPECT_FALSE(scroll.inertia);
        // Starting a move doesn't shift the content yet; that begins with the next frame.
        EXPECT_EQ(PlaceOf(scroll), before);
        StepUntil([&] { return scroll.inertia; });
        EXPECT_LT(glm::distance(PlaceOf(scroll), one.end), 0.2f) << one.end.x << ", " << one.end.y;
    }

    // Started before the page is shown for the first time.
    SceneObject* page = SceneObject::Make("page", canvas->transform());
    page->SetActive(false);
    XScrollRect& hidden = Make({100, 200}, {100, 1000}, page->transform());
    // The view isn't active yet, so the request has to wait until the page is shown.
    hidden.ScrollToPosition({0, 300}, 0.1f);
    page->SetActive(true);
    StepUntil([&] { return hidden.inertia; });
    EXPECT_NEAR(PlaceOf(hidden).y, 300, 0.2f);

    // The jump with zero duration must also cancel the move that is under way, or that one would
    // pull the content back towards 100.
    scroll.ScrollToPosition({0, 100}, 1);
    scroll.ScrollToBottom(0);
    Step();
    EXPECT_FLOAT_EQ(PlaceOf(scroll).y, 800) << "at once";
    // With the check off, a target outside the range comes back unchanged.
    scroll.checkScrollValid = false;
    EXPECT_EQ(scroll.ScrollValid({100, -50}), Vector2(100, -50));
    EXPECT_TRUE(scroll.isOutOfScroll());
}

TEST_F(ScrollRectTest, ALogShowsTheLineThatWasJustWritten)
{
    XScrollRect& scroll = Make({200, 200}, {200, 100});
    // Make left this off, since the initial content of 100 is lower than the view. The fitter
    // makes it grow with the lines.
    scroll.vertical = true;
    // The lines keep their own height of 60, which the sums below rest on.
    scroll.content->AddComponent<VerticalLayoutGroup>()->setChildControlHeight(false);
    scroll.content->AddComponent<ContentSizeFitter>()->setVerticalFit(ContentSizeFitter::Fit::Preferred);
    auto write = [&] { Add<RawImage>("line", {200, 60}, {0, 0}, scroll.content); };
    for (int i = 0; i < 5; ++i)
        write();
    Step();
    // No step follows, so the new line isn't laid out yet when the scroll is asked for. The scroll
    // must bring the layout up to date first: 6 lines of 60 less the view's 200 give 160. With the
    // stale height of 300 it would stop at 100.
    write();
    scroll.ScrollToBottom(0);
    EXPECT_EQ(PlaceOf(scroll).y, 160);
    write();
    scroll.ScrollToBottom(0.05f);
    Steps(60);
    EXPECT_NEAR(PlaceOf(scroll).y, 220, 0.2f);
    write();
    // Zero is the bottom end. Setting the position this way has to count the fresh line too: 8 x
    // 60 - 200 = 280.
    scroll.setVerticalNormalizedPosition(0);
    EXPECT_EQ(PlaceOf(scroll).y, 280);
}

TEST_F(ScrollRectTest, ASmoothMoveLeavesTheInertiaAsItWas)
{
    XScrollRect& scroll = Make({100, 200}, {100, 1000});
    for (const bool inertia : {false, true, false})
    {
        scroll.inertia = inertia;
        scroll.ScrollToPosition({0, 300}, 0.1f);
        Step();
        // The first move is still running and has inertia switched off. The second must not take
        // that for the setting to restore, or inertia would stay off for good.
        scroll.ScrollToPosition({0, 100}, 0.1f);
        Steps(60);
        EXPECT_EQ(scroll.inertia, inertia);
    }
    // Inertia is off after the loop, but the move restores the value held here, so it ends
    // switched on.
    scroll.originInertia = true;
    scroll.ScrollToPosition({0, 0}, 0.1f);
    Steps(60);
    EXPECT_TRUE(scroll.inertia);
}

TEST_F(ScrollRectTest, ADragEndsASmoothMove)
{
    XScrollRect& scroll = Make({100, 200}, {100, 1000});
    std::string heard;
    scroll.onBeginDrag = [&] { heard += "begin "; };
    scroll.onEndDrag = [&] { heard += "end "; };
    Step();
    scroll.ScrollToPosition({0, 800}, 1);
    Steps(5);
    Vector2 there = PlaceOf(scroll);
    PointerEvent event;
    // Beginning a drag drops the move where it is. The next step must not carry it on, and inertia
    // is back at once for the glide after the drag.
    scroll.OnBeginDrag(event);
    Step();
    EXPECT_EQ(PlaceOf(scroll), there);
    EXPECT_TRUE(scroll.inertia);
    event.position = {0, 30};
    scroll.OnDrag(event);
    EXPECT_FLOAT_EQ(PlaceOf(scroll).y, there.y + 30);
    event.position = {0, 34};
    scroll.OnDrag(event);
    // Holds the movement since the previous drag event, 34 - 30 = 4, and not the distance from
    // where the drag began.
    EXPECT_NEAR(scroll.PostionOffes, 4, 1e-3f);
    scroll.OnEndDrag(event);
    EXPECT_EQ(heard, "begin end ");
}

TEST_F(ScrollRectTest, ArrowsAndSliderShowWhatIsHidden)
{
    SceneObject* up = SceneObject::Make("up");
    SceneObject* down = SceneObject::Make("down");
    auto& slider = Add<XSlider>("slider");
    // Hidden while the view is built, so the arrows and the slider are in place before it becomes
    // active.
    canvas->sceneObject()->SetActive(false);
    XScrollRect& scroll = Make({100, 200}, {80, 1000}, canvas->transform());
    // The fields are reached by name through the class record. The cast relies on each being
    // stored as a Ref, so the names and that layout must stay as they are.
    const Class& record = scroll.classRecord();
    for (auto [name, value] : {std::pair<const char*, Ref<Object>>{"m_UpArrow", up},
                               {"m_DownArrow", down},
                               {"m_VerticalSlider", &slider}})
        *static_cast<Ref<Object>*>(record.FindProperty(name)->At(&scroll)) = value;
    std::string heard;
    // Each callback notes the direction in which content is still hidden: at the top "down " is
    // heard, in the middle both are. The content is narrower than the view, so "right " must not
    // appear.
    scroll.onScrollToTopMost = [&] { heard += "down "; };
    scroll.onScrollToBottomMost = [&] { heard += "up "; };
    scroll.onScrollToLeftMost = [&] { heard += "right "; };
    canvas->sceneObject()->SetActive(true);
    auto shown = [&] { return std::pair(up->activeSelf(), down->activeSelf()); };

    Steps(2);
    EXPECT_EQ(shown(), std::pair(false, true));
    EXPECT_THAT(heard, testing::HasSubstr("down "));
    EXPECT_EQ(slider.value(), 1);
    heard.clear();
    Step();
    EXPECT_EQ(heard, "") << "nothing moved";

    // The hidden height is 1000 - 200 = 800, so half of it is 400. The slider runs from 1 at the
    // top to 0 at the bottom.
    slider.setValue(0.5f);
    EXPECT_EQ(PlaceOf(scroll).y, 400);
    Step();
    EXPECT_EQ(heard, "down up ");
    EXPECT_EQ(shown(), std::pair(true, true));

    // The view moves the slider while it glides. If that change came back as a request to scroll,
    // it would end the glide.
    scroll.velocity = {0, 1000};
    Steps(3);
    EXPECT_GT(scroll.velocity.y, 500) << "the slider follows and does not stop the glide";
    EXPECT_FLOAT_EQ(slider.value(), scroll.verticalNormalizedPosition());

    scroll.ScrollToBottom(0);
    Step();
    EXPECT_EQ(shown(), std::pair(true, false));
    // The content now fits into the view, so neither arrow nor slider has anything to show.
    scroll.content->setSizeDelta({80, 100});
    heard.clear();
    Step();
    EXPECT_EQ(shown(), std::pair(false, false));
    EXPECT_FALSE(slider.sceneObject()->activeSelf());
    EXPECT_EQ(heard, "");
}

TEST_F(ScrollRectTest, DragsAcrossGoToTheViewAround)
{
    XScrollRect& outer = Make({200, 200}, {1000, 200});
    XScrollRect& inner = Make({200, 200}, {200, 1000}, outer.content);
    struct Case
    {
        Vector2 delta;
        bool outerMoves;
    };
    // The way from press to the start of the drag decides. (-9, 8) goes more sideways than up, so
    // the outer view takes it; the tie (-8, 8) stays with the inner one.
    for (auto [delta, outerMoves] : {Case{{-9, 8}, true}, Case{{-8, 8}, false}, Case{{1, 9}, false}})
    {
        inner.content->setAnchoredPosition({0, 0});
        outer.content->setAnchoredPosition({0, 0});
        int ended = 0;
        outer.onEndDrag = [&] { ++ended; };
        PointerEvent event;
        // The event's position is still zero at this point, so pressing at -delta makes the way
        // travelled equal to delta.
        event.pressPosition = -delta;
        event.delta = {2, 1}; // the last frame's movement, which may point anywhere
        inner.OnBeginDrag(event);
        // Both directions are offered, but the view that has the drag uses only its own: the outer
        // moves to (-20, 0), the inner to (0, 20).
        event.position = {-20, 20};
        inner.OnDrag(event);
        inner.OnEndDrag(event);
        EXPECT_EQ(PlaceOf(outer), outerMoves ? Vector2(-20, 0) : Vector2(0)) << delta.x;
        EXPECT_EQ(PlaceOf(inner), outerMoves ? Vector2(0) : Vector2(0, 20)) << delta.x;
        EXPECT_EQ(ended, outerMoves);
    }
}

TEST_F(ScrollRectTest, TheWheelTurnsTheViewThatGoesItsWay)
{
    XScrollRect& pager = Make({200, 200}, {1000, 200});
    XScrollRect& column = Make({200, 200}, {200, 1000}, pager.content);
    XScrollRect& strip = Make({200, 50}, {1000, 50}, column.content);
    struct Case
    {
        XScrollRect& under;
        Vector2 notches;
        XScrollRect& moved;
    };
    // A view that can't go the wheel's way passes the turn to the one around it. The pager has no
    // view around it, so a vertical turn moves it sideways instead.
    for (const Case& each :
         {Case{column, {0, -1}, column}, Case{column, {-1, 0}, pager}, Case{strip, {0, -1}, column},
          Case{strip, {-1, 0}, strip}, Case{pager, {0, -1}, pager}})
    {
        for (XScrollRect* view : {&pager, &column, &strip})
            view->content->setAnchoredPosition({0, 0});
        PointerEvent event;
        event.scrollDelta = each.notches;
        each.under.OnScroll(event);
        for (XScrollRect* view : {&pager, &column, &strip})
            EXPECT_EQ(PlaceOf(*view) != Vector2(0), view == &each.moved)
                << each.notches.x << ", " << each.notches.y;
    }
}

TEST_F(ScrollRectTest, SmoothMovesEndWhateverBecomesOfTheContent)
{
    XScrollRect& scroll = Make({100, 200}, {100, 30'000});
    Step();
    scroll.ScrollToPosition({0, 25'000}, 0.3f);
    Steps(10);
    // The target of 25,000 is now far out of reach. The move must aim at the new end, 500 - 200 =
    // 300, and still finish so that inertia returns.
    scroll.content->setSizeDelta({100, 500});
    StepUntil([&] { return scroll.inertia; });
    EXPECT_NEAR(PlaceOf(scroll).y, 300, 0.2f);

    scroll.ScrollToPosition({0, 0}, 1);
    Steps(5);
    PointerEvent wheel;
    wheel.scrollDelta = {0, 1};
    scroll.OnScroll(wheel);
    EXPECT_TRUE(scroll.inertia) << "the player has taken over";
}

TEST_F(ScrollRectTest, NoMoveLeadsOutOfTheWorld)
{
    XScrollRect& scroll = Make({100, 200}, {100, 1000});
    Step();
    // With the check off, the range no longer holds targets back, so wrong numbers have to be
    // refused on their own account.
    scroll.checkScrollValid = false;
    for (const float wrong : {INFINITY, -INFINITY, NAN})
    {
        scroll.velocity = {0, wrong};
        Steps(3);
        scroll.ScrollToPosition({0, wrong}, 0.1f);
        Steps(3);
        EXPECT_EQ(PlaceOf(scroll), Vector2(0)) << wrong;
    }
    // An ordinary velocity still works, which it would not if a NaN had stayed behind, as any sum
    // with NaN is NaN.
    scroll.velocity = {0, 1000};
    Step();
    EXPECT_GT(PlaceOf(scroll).y, 0);
}

TEST_F(ScrollRectTest, ADragOutlivesTheRowOnWhichItBegan)
{
    canvas->AddComponent<GraphicRaycaster>();
    SceneObject::Make("events")->AddComponent<StandaloneInputModule>();
    XScrollRect& list = Make({200, 200}, {200, 1000});
    XScrollRect& row = Make({200, 200}, {1000, 200}, list.content);
    row.rectTransform()->setAnchoredPosition({0, 400}); // the first one
    // The graphic gives the raycaster something to hit, so the touch lands on the row and not on
    // the list.
    row.content->AddComponent<RawImage>();
    auto touch = [this](TouchPhase phase, float y)
    {
        Input::PostTouch(0, phase, {640, 360 + y});
        Step();
    };
    touch(TouchPhase::Began, 0);
    touch(TouchPhase::Moved, 20);
    touch(TouchPhase::Moved, 30);
    // The row scrolls sideways only and hands the upward drag to the list, which follows the whole
    // way from the press, not just the last move.
    EXPECT_FLOAT_EQ(PlaceOf(list).y, 30);
    row.sceneObject()->SetActive(false); // as lists do with rows that have left the view
    touch(TouchPhase::Moved, 50);
    EXPECT_FLOAT_EQ(PlaceOf(list).y, 50);
    // This pulls the list beyond its top end, where the content may go while the finger holds it.
    touch(TouchPhase::Moved, -200);
    EXPECT_LT(PlaceOf(list).y, -50);
    touch(TouchPhase::Ended, -200);
    Steps(60);
    EXPECT_NEAR(PlaceOf(list).y, 0, 0.1f) << "it is let go, and comes back";
}

TEST_F(ScrollRectTest, AFingerOnARowLeavesTheListToAnotherOne)
{
    canvas->AddComponent<GraphicRaycaster>();
    SceneObject::Make("events")->AddComponent<StandaloneInputModule>();
    XScrollRect& list = Make({200, 200}, {200, 1000});
    // Without inertia the list stays at 20 after the first drag, so the places used below are
    // exact.
    list.inertia = false;
    list.content->AddComponent<RawImage>();
    XScrollRect& row = Make({200, 50}, {1000, 50}, list.content);
    row.rectTransform()->setAnchoredPosition({0, 400});
    row.content->AddComponent<RawImage>();
    auto touch = [this](int finger, TouchPhase phase, Vector2 place)
    {
        Input::PostTouch(finger, phase, Vector2(640, 360) + place);
        Step();
    };
    touch(0, TouchPhase::Began, {0, 0});
    touch(0, TouchPhase::Moved, {0, 20}); // handed over to the list
    touch(0, TouchPhase::Ended, {0, 20});

    // The list has moved by 20 and the row with it, so the finger must press 20 higher to hit the
    // row again.
    touch(0, TouchPhase::Began, {0, 20});
    touch(0, TouchPhase::Moved, {-50, 20});
    EXPECT_FLOAT_EQ(PlaceOf(row).x, -50);
    // This place is below the row, on the list itself. The list must no longer count finger 0 as
    // its own from the earlier hand-over, or this finger would be turned away. It travels 80, and
    // 20 + 80 = 100.
    touch(1, TouchPhase::Began, {0, -80});
    touch(1, TouchPhase::Moved, {0, 0});
    EXPECT_FLOAT_EQ(PlaceOf(list).y, 100);
}

TEST_F(ScrollRectTest, ASliderTellsOfItsDragsAndClicks)
{
    auto& slider = Add<XSlider>("slider");
    LuaState::Set("slider", Ref<XSlider>(&slider));
    // Value2 sets the slider without telling the listeners, so 0.25 is missing from what was
    // heard. Setting value does tell them, and Value2 then reads the same 0.5.
    Lua("heard = '' "
        "slider.onValueChanged:AddListener(function(value) heard = heard .. value .. ' ' end) "
        "slider.onEndDrag = function() heard = heard .. 'end ' end "
        "slider.onClick = function() heard = heard .. 'click ' end "
        "slider.Value2 = 0.25 slider.value = 0.5");
    PointerEvent event;
    slider.OnEndDrag(event);
    slider.OnPointerClick(event);
    EXPECT_EQ(Lua("return heard .. slider.Value2"), "0.5 end click 0.5");
}
} // namespace
