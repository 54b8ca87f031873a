/*
 * Checks that widgets end up showing the same texts in the same places however and whenever they
 * were told what to show. For each widget and each number of uses, `Use` builds the widget under
 * the shared canvas, goes through the uses in one manner, undoes that manner, waits and lets
 * `Seen` describe the result as text. The run in the usual manner is the measure for the others.
 * The scripts loaded in `SetUp` have to be there first, because they define the uses and the
 * listener that fills rows.
 */
#include "engine/io/Text.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/TextMeshText.h"
#include "tests/client/gui/WidgetCases.h"
#include "tests/client/PackageAssets.h"
#include "tests/engine/ui/UIFixture.h"

#include <regex>

/// What a widget shows in the end depends on what it was told, not on the moment. Scripts fill the rows as they come,
/// and lay them out at once, since others stand below them.
class WidgetsTest : public UITestOf<PackageAssetsTest>
{
protected:
    // One way of going through the uses. The defaults are the usual way, and each of the others
    // changes a single field, so a difference points to its cause.
    struct Manner
    {
        const char* name;
        bool isHidden = false;  ///< until the end
        bool isSmaller = false; ///< until the end
        bool isAtOnce = false;  ///< all of it in one frame
        bool isTwice = false;
        bool isReopened = false; ///< closed for a while in the end
        double frame = 0.1;      ///< seconds
    };

    void SetUp() override
    {
        UITestOf<PackageAssetsTest>::SetUp();
        Log::SetSink([](Log::Level, std::string_view) {}); // some uses are mistakes
        Lua(c_widgetUses);
        // `fill` is called with a row or with the number of one. Rows are remembered by their
        // instance ID, so a number can be turned back into the row it stands for. An unknown
        // number gives false, reading `gameObject` from it fails inside `pcall`, and the call is
        // ignored. Row 4 gets one further line and row 5 two, since the remainder by 3 decides, so
        // the rows differ in height. An event that is an object gets a listener, any other is
        // assigned the function.
        Lua(R"(
            rows = {}
            local function fill(row)
                local known = type(row) == "number" and rows[row] or type(row) == "userdata" and row
                local isRow, object = pcall(function() return known.gameObject end)
                if not isRow or not object then return end
                rows[known.instanceID] = known
                local text = object:GetComponentInChildren("XGUI::XTextMesh", true)
                text.text = "row " .. known.index .. ("\nand more"):rep(known.index % 3)
                native.Layout.Rebuild(text.transform)
            end
            function listen(w, event)
                local known = w[event]
                if type(known) == "userdata" then known:AddListener(fill) else w[event] = fill end
            end)");
    }

    void Wait(const Manner& manner, double seconds)
    {
        // With usual frames of 0.1 seconds, 1 second would be 10 steps, so the minimum makes it
        // 20. Frames of 0.01 give 100 steps. Frames of 0.5 would give only 2, too few for widgets
        // that build up over frames, so they get 20 as well.
        constexpr int c_min = 20; // some make one object a frame
        Steps(std::max(static_cast<int>(std::lround(seconds / manner.frame)), c_min), manner.frame);
    }

    /// What can be seen of it after so many uses.
    std::string Use(const WidgetCase& widget, std::size_t uses, const Manner& manner)
    {
        const Ref<SceneObject> object = MakeWidget(widget, *canvas->transform());
        RectTransform& rect = *RectTransform::Of(object->transform());
        // Kept so that the smaller manner can be undone before the result is described.
        const Vector2 size = rect.sizeDelta();
        if (manner.isSmaller)
            rect.setSizeDelta(size * 0.6f);
        // Size and visibility are set before the listeners and the first use, so that the widget
        // gets its rows under these conditions.
        object->SetActive(!manner.isHidden);
        const Class& kind = *Class::Find(widget.kind);
        LuaState::Set("w", Ref<Component>(object->GetComponent(kind)));
        // The uses speak of the widget as `w`, so it is set before them. An event that cannot be
        // listened to fails inside `pcall` and the others still get their listener.
        for (const std::string& event : EventsOf(kind))
            Lua("pcall(listen, w, '" + event + "')");
        Step();
        // Twice means the whole sequence again: uses A and B run as A B A B, not as A A B B.
        for (std::size_t i = 0; i < (manner.isTwice ? 2 * uses : uses); ++i)
        {
            // Players touch only what they see.
            const std::string_view use = widget.uses[i % uses];
            if (!use.starts_with("scroll") && !use.starts_with("click"))
                Lua("pcall(function() " + std::string(use) + " end)");
            // All at once leaves out the waiting, so no frame passes between one use and the next.
            if (!manner.isAtOnce)
                Wait(manner, 1);
        }
        if (manner.isReopened)
        {
            // The widget is closed after its last use, and frames pass while it is, so whatever it
            // had still to do is interrupted.
            object->SetActive(false);
            Wait(manner, 1);
        }
        // This ends hiding and closing alike. From here on all manners are the same: the first
        // size again and 2 seconds to come to rest, without which moves under way would look like
        // differences.
        object->SetActive(true);
        rect.setSizeDelta(size);
        Wait(manner, 2);
        const std::string seen = Seen(*object);
        // The canvas serves all the runs, so the widget is taken off it before the next one comes.
        // The description must have been made by then.
        DestroyNow(object);
        Step();
        return seen;
    }

    /// The texts in view, with their places in the widget.
    static std::string Seen(const SceneObject& widget)
    {
        // The set sorts the lines, so the order of the children does not count. Equal texts at the
        // same place and of the same size count once.
        std::set<std::string> lines;
        const RectTransform& whole = *RectTransform::Of(widget.transform());
        widget.ForEachInChildren<TextMeshText>(
            false,
            [&](const TextMeshText& text)
            {
                const RectTransform& rect = *text.rectTransform();
                // Corners 0 and 2 are opposite ones. Taken into the space of the widget, they
                // don't depend on where the widget stands on the canvas.
                const Vector2 low(whole.InverseTransformPoint(rect.worldCorners()[0])),
                    high(whole.InverseTransformPoint(rect.worldCorners()[2]));
                const Rect& view = whole.rect();
                // A text counts when it overlaps the view by more than this. In a view from 0 to
                // 100, one that ends at 0.5 is out and one that ends at 1.5 is in. Without the
                // margin, a row that comes to rest a fraction off its aim would be in view in one
                // run and not in the next.
                constexpr float c_hair = 1; // moves end that near to their aim
                if (high.x > view.x + c_hair && high.y > view.y + c_hair && low.x < view.max().x - c_hair &&
                    low.y < view.max().y - c_hair && CanvasGroup::On(rect).alpha > 0 && !text.text().empty())
                    lines.insert(Format("{0} at {1:0} {2:0}, {3:0} x {4:0}\n", text.text(), low.x, low.y,
                                        high.x - low.x, high.y - low.y));
            });
        std::string all;
        for (const std::string& line : lines)
            all += line;
        return all;
    }
};

TEST_F(WidgetsTest, ShowTheSameWheneverTheyWereTold)
{
    const Manner usual{"as usual"};
    const Manner others[] = {{.name = "while it was hidden", .isHidden = true},
                             {.name = "while it was smaller", .isSmaller = true},
                             {.name = "all at once", .isAtOnce = true},
                             {.name = "twice", .isTwice = true},
                             {.name = "before it was closed and opened", .isReopened = true},
                             {.name = "on a quick device", .frame = 0.01},
                             {.name = "on a very slow one", .frame = 0.5}};
    const std::regex c_scrolls("Scroll|Sele|CalculatePos"); // others go further, or come from elsewhere
    // Two widgets that show nothing are equal too. Counting the usual runs that show some text
    // keeps the test from passing on empty descriptions alone.
    int filled = 0;
    for (const WidgetCase& widget : WidgetCases())
    {
        // Reopening such a widget may move it by itself, so that manner is left out for it.
        const bool snaps = widget.more.find("XListViewCenter") != std::string::npos; // whenever it is opened
        bool isScrolled =
            widget.kind == std::string_view("XGUI::XCenterLayoutLoader"); // counts from its middle
        // Each length of the sequence is tried: three uses give runs of one, two and three. A
        // failure thus names the use after which the results part.
        for (std::size_t uses = 1; uses <= widget.uses.size(); ++uses)
        {
            const std::string seen = Use(widget, uses, usual);
            filled += !seen.empty();
            // Looking at the newest use is enough, as the earlier ones were looked at in the
            // shorter runs. Once set, the flag stays for all longer runs, because they contain
            // that use as well.
            isScrolled |= std::regex_search(widget.uses[uses - 1], c_scrolls);
            for (const Manner& manner : others)
            {
                // How far a scroll goes depends on the size of the view and on where it starts, so
                // a smaller widget or a second time may rightly end elsewhere.
                if (((manner.isSmaller || manner.isTwice) && isScrolled) || (manner.isReopened && snaps))
                    continue;
                EXPECT_EQ(Use(widget, uses, manner), seen) << widget.kind << widget.fields << " after "
                                                           << widget.uses[uses - 1] << ' ' << manner.name;
            }
        }
    }
    EXPECT_GT(filled, 60);
}
