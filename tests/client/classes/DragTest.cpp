/*
 * Plays the same finger stroke over a set of draggable components, at one frame rate after
 * another, and checks how far each has brought the thing it moves. Each entry of the table carries
 * Lua that builds its component inside a fresh `area` and returns a reader; `Drag` runs it, plays
 * the stroke and asks the reader for a number. C++ and Lua meet in the Lua globals `screen`,
 * `area` and `read`, so the set-up has to come before the first drag. A second test goes through
 * the class records and fails for a component that handles drags but has no entry.
 */
#include "client/core/XCamera.h"
#include "engine/io/Text.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/GraphicRaycaster.h"
#include "engine/ui/StandaloneInputModule.h"
#include "tests/client/PackageAssets.h"
#include "tests/engine/ui/UIFixture.h"
#include "tests/support/Fingers.h"

namespace
{
/// Something that fingers drag by (120, 90) within a fifth of a second.
struct Dragged
{
    const char* name; ///< its class, and what it does if there are several
    const char* make; ///< fills `area`; gives what tells how far it has come
    // What the reader must give after the stroke, in the reader's own unit: a scroll position, a
    // slider's share, an angle. The stroke goes 120 to the right and 90 up, so an upright scroll
    // ends at 90 and a sideways one at 120.
    double way;
    double slack = 0.01;
    // Without a comma `find` gives `npos`, and the whole name is the class. "XGUI::XScrollRect,
    // with a button in its row" gives "XGUI::XScrollRect", so several entries can count for one
    // class.
    std::string_view className() const
    {
        return std::string_view(name).substr(0, std::string_view(name).find(','));
    }
};

// Some expected values follow from the stroke: a slider over a 400 wide area moves by 120 / 400 =
// 0.3; the track bar that starts at 125 ends at 125 + 120 = 245; `TimeLineHelper` has its left
// edge 200 to the left of the finger, so the marker ends at 200 + 120 = 320. The reader of
// `XGUI::XTouchDrag` averages the summed deltas and the distance between the positions, (120 +
// 120) / 2, so either one being off moves the result.
constexpr Dragged c_dragged[] = {
    {"ScrollRect", "return scroll(area, 'ScrollRect')", 90},
    {"XGUI::XScrollRect", "return scroll(area, 'XGUI::XScrollRect')", 90},
    {"XGUI::XScrollRect, with a button in its row", R"(
        local read, content = scroll(area, 'XGUI::XScrollRect')
        local button = box(content, 400, 900):AddComponent('XGUI::XButton')
        button.onClick:AddListener(function() error('it was a swipe') end)
        return read)",
     90},
    {"XGUI::XScrollRect, in one that goes to the side", R"(
        local read, content = scroll(area, 'XGUI::XScrollRect', true)
        scroll(content, 'XGUI::XScrollRect')
        return read)",
     120},
    {"Slider", "return slide(area, 'Slider')", 0.3},
    {"XGUI::XSlider", "return slide(area, 'XGUI::XSlider')", 0.3},
    {"XGUI::XJoystick", R"(
        local base = rect(area, 'Background', 300, 300)
        local knob, last = rect(base, 'Pivot', 50, 50), 0
        local stick = area:AddComponent('XGUI::XJoystick')
        stick.MovementRange = 200
        stick.onDrag = function() last = knob.localPosition.x end
        return function() return last end)",
     120},
    {"XGUI::XDragHelper", R"(
        local item = box(area, 40, 40)
        item:AddComponent('XGUI::XDragHelper')
        return function() return item.anchoredPosition.x end)",
     120},
    {"XGUI::XTouchDrag", R"(
        local drag, way, from, to = area:AddComponent('XGUI::XTouchDrag'), 0, 0, 0
        drag.onDragBegin = function(event) from = event.position.x end
        drag.onDrag = function(event) way, to = way + event.delta.x, event.position.x end
        return function() return (way + to - from) / 2 end)",
     120},
    {"XGUI::XTouchPinch", R"(
        local pinch, way = area:AddComponent('XGUI::XTouchPinch'), 0
        pinch.onPinch = function(closer) way = way + closer end
        return function() return way end)",
     -187.7, 0.5},
    {"TimeLineHelper", R"(
        area.pivot = native.Vector2(0, 0.5)
        area.anchoredPosition = native.Vector2(-200, 0)
        local bar, marker = area:AddComponent('TimeLineHelper'), rect(area, 'marker', 10, 10)
        bar.target = marker
        return function() return marker.anchoredPosition.x end)",
     320},
    {"XGUI::XScrollCircle", R"(
        local ring = area:AddComponent('XGUI::XScrollCircle')
        ring.m_Continuous, ring.radian = true, 3
        return function() return ring.radian end)",
     3 - 120 / 360.0},
    {"XGUI::XScrollCircle, that nobody has turned yet", R"(
        local ring = area:AddComponent('XGUI::XScrollCircle')
        ring.m_Continuous = true
        return function() return ring.radian end)",
     6.2831855 - 120 / 360.0},
    {"XSlipTurn", R"(
        area.anchoredPosition = native.Vector2(-150, 0)
        local wheel, turn = area:AddComponent('XSlipTurn'), rect(area, 'turn', 10, 10)
        wheel._turn, wheel.UpValue, wheel.maxValue = turn, 10, 30
        return function() return turn.eulerAngles.z end)",
     45},
    {"XSlideRotate", R"(
        local ring = area:AddComponent('XSlideRotate')
        return function() return ring.rotateAngles end)",
     -90},
    {"XPassEvent", R"(
        local read = scroll(area, 'XGUI::XScrollRect')
        box(area, 400, 400):AddComponent('XPassEvent').isAll = true
        return read)",
     90},
    {"XGuidePass", R"(
        local read, content = scroll(area, 'XGUI::XScrollRect')
        box(content, 400, 900):AddComponent('XGuidePass') -- nothing moves under a guide
        return read)",
     0},
    {"XGUI::XTouchRotTarget", R"(
        local turn, figure = area:AddComponent('XGUI::XTouchRotTarget'), native.SceneObject('figure').transform
        turn.target = figure
        return function() return figure.localEulerAngles.y end)",
     360 - 120, 0.1},
    {"XGUI::XTouchRotTarget, of a head", R"(
        local turn, head = area:AddComponent('XGUI::XTouchRotTarget'), native.SceneObject('head').transform
        turn.target, turn.isHeadRotate = head, true
        turn:SetHeadRotate(80, -80, 0.2, 15)
        return function() return head.localEulerAngles.y end)",
     12, 1},
    {"XGUI::XCameraScroll", R"(
        local map, root = area:AddComponent('XGUI::XCameraScroll'), native.SceneObject('root').transform
        map.cameraRoot, map.dragBound, map.inertia = root, native.Vector4(99, -99, 99, -99), false
        return function() return root.localPosition.x end)",
     12},
    {"XGUI::X3DMapBackGround", R"(
        area:AddComponent('XGUI::XTouchDrag')
        area:AddComponent('XGUI::XTouchClick')
        local map = area:AddComponent('XGUI::X3DMapBackGround')
        map:SetCameraLimit(-99, 99, -99, 99)
        map.celerationRate = 0
        map:Open()
        return function()
            return native.SceneObject.Find('X3DMapRenderer'):GetComponentInChildren('MMOCamera', true).transform:Find('Pivot').localPosition.x
        end)",
     -24, 0.1},
    {"XEditorSkillTrackDrag", R"(
        area.pivot, area.anchoredPosition = native.Vector2(0, 0.5), native.Vector2(-200, 0)
        local bar = box(area, 150, 40)
        bar.pivot, bar.anchorMin, bar.anchorMax = native.Vector2(0, 0.5), native.Vector2(0, 0.5), native.Vector2(0, 0.5)
        bar.anchoredPosition = native.Vector2(125, 0)
        bar:AddComponent('XEditorSkillTrackDrag')
        return function() return bar.anchoredPosition.x end)",
     245},
    {"XProfilerDragButton", R"(
        local button, way = area:AddComponent('XProfilerDragButton'), 0
        button.onDrag = function(event) way = way + event.delta.x end
        return function() return way end)",
     120},
    {"CircleDraw", R"(
        area.anchoredPosition = native.Vector2(200, 0)
        local circle, last = area:AddComponent('CircleDraw'), 0
        circle.distance, circle.baseRect, circle.target = 200, screen, box(area, 40, 40).sceneObject
        circle.onValueChanged = function(value) last = value end
        return function() return last end)",
     0.369, 0.011}, // of the half circle
};

class DragTest : public UITestOf<PackageAssetsTest>
{
protected:
    void SetUp() override
    {
        UITestOf<PackageAssetsTest>::SetUp();
        canvas->AddComponent<GraphicRaycaster>();
        SceneObject::Make("events")->AddComponent<StandaloneInputModule>();
        Offer({{"ui_ditu.prefab", R"({"children": [{"name": "Scene"}]})"}});
        // The entries' Lua hangs each area below the canvas by this name, and `CircleDraw` also
        // takes it as its base.
        LuaState::Set("screen", Ref<Transform>(canvas->transform()));
        // These are globals because the entries run later, in Lua calls of their own. `box`
        // carries a `RawImage` so that the raycaster has a graphic to hit; `rect` alone has none.
        // The content in `scroll` is 900 long in a view of 400, which leaves 500 to move, well
        // beyond the stroke, and inertia is off so that it stays where the finger left it. `slide`
        // starts at 0.5 and takes that off again when it is read.
        Lua(R"(
            local Vector2 = native.Vector2
            function rect(parent, name, width, height)
                local made = native.SceneObject(name, parent.transform):AddComponent('RectTransform')
                made.sizeDelta = Vector2(width, height)
                return made
            end
            function box(parent, width, height)
                local made = rect(parent, 'box', width, height)
                made:AddComponent('RawImage')
                return made
            end
            function scroll(parent, class, isSideways)
                local view = box(parent, 400, 400):AddComponent(class)
                view.content = rect(view, 'content', isSideways and 900 or 400, isSideways and 400 or 900)
                view.horizontal, view.vertical, view.inertia = isSideways or false, not isSideways, false
                return function()
                    local place = view.content.anchoredPosition
                    return isSideways and place.x or place.y
                end, view.content
            end
            function slide(parent, class)
                local slider = parent:AddComponent(class)
                slider.handleRect = box(parent, 40, 40)
                slider.value = 0.5
                return function() return slider.value - 0.5 end
            end)");
    }

    /// Where it is after the drag, at so many frames a second.
    double Drag(const Dragged& dragged, double rate)
    {
        Lua("area = box(screen, 400, 400)");
        // The wrapping function keeps the entry's locals to itself, and what it returns becomes
        // the global `read`. A `make` must therefore return a function, and must not end in a Lua
        // comment, which would swallow the closing `end)()`.
        Lua(std::string("read = (function() ") + dragged.make + " end)()");
        Steps(40);
        // The centre of an area that its entry has not moved. An entry that moves its area thereby
        // chooses where on it the finger comes down.
        const Vector2 middle(640, 360);
        std::vector<Stroke> strokes{
            {.finger = 0, .begins = 0.013, .from = middle, .to = middle + Vector2(120, 90)}};
        // A pinch needs a second finger. The two start 50 apart and end at (120, 90) and (-100, 0)
        // from the middle, which is sqrt(220 * 220 + 90 * 90) = 237.7 apart, so the expected way
        // is 50 - 237.7 = -187.7.
        if (dragged.className() == "XGUI::XTouchPinch")
            strokes.push_back({.finger = 1,
                               .begins = 0.013,
                               .from = middle - Vector2(50, 0),
                               .to = middle - Vector2(100, 0)});
        // `Play` gets the length of a frame, not the rate: 50 frames a second become steps of 0.02
        // seconds.
        Play(strokes, 1 / rate, 3, [this](double seconds) { Step(seconds); });
        // The answer comes back as text; one that is no number makes `std::stod` throw, which
        // fails the test.
        const double place = std::stod(Lua("return read()"));
        // The next drag meets the same spot in the same program, so this area has to be gone by
        // then, or it could take the finger instead.
        Lua("area.sceneObject:DestroyNow()");
        Step();
        return place;
    }
};
} // namespace

TEST_F(DragTest, WhateverIsDraggedFollowsTheFingerAtAnyFrameRate)
{
    for (const Dragged& dragged : c_dragged)
        for (double rate : c_frameRates)
            EXPECT_NEAR(Drag(dragged, rate), dragged.way, dragged.slack)
                << dragged.name << " at " << rate << " frames a second";
}

TEST_F(DragTest, NoDraggableClassIsLeftOut)
{
    Log::SetSink([](Log::Level, std::string_view) {});
    for (const Class* record : Class::All())
    {
        if (!record->Is(ClassOf<Component>()) || record->isAbstract() || record->Is(ClassOf<Transform>()))
            continue;
        // A bare instance will do, as it is only asked for its type: `dynamic_cast` finds
        // `DragHandler` wherever it stands among the bases.
        const auto* made = SceneObject::Make("it", canvas->transform())->AddComponent(*record);
        const bool isTried = std::ranges::any_of(c_dragged, [&](const Dragged& dragged)
                                                 { return dragged.className() == record->name(); });
        EXPECT_TRUE(isTried || !dynamic_cast<const DragHandler*>(made)) << record->name();
    }
}
