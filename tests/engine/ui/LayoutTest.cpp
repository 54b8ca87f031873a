/*
 * Checks how rows, columns, grids and size fitters place and size their children. Tests set
 * properties and let Step run the pending layout, or call Layout::Rebuild when the sizes are
 * needed at once. Places then reads the results back as texts measured from the parent's upper
 * left corner, in sibling order. Several tests go on changing the same group, so their later
 * numbers depend on the earlier settings.
 */
#include "engine/ui/Layout.h"

#include "engine/objects/Register.h"
#include "engine/ui/ContentSizeFitter.h"
#include "engine/ui/GridLayoutGroup.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/LinearLayoutGroup.h"
#include "engine/ui/RawImage.h"
#include "tests/engine/ui/UIFixture.h"

using testing::ElementsAre;

namespace
{
/// Where the children lie in their parent, from its upper left corner: "left,top width x height".
std::vector<std::string> Places(const RectTransform& parent)
{
    std::vector<std::string> places;
    for (Transform* child : parent.children())
    {
        const RectTransform& rect = *RectTransform::Of(child);
        // The local position is that of the child's pivot, so adding rect().min() gives its lower
        // left corner, and taking off the parent's minimum makes this independent of the parent's
        // pivot.
        Vector2 low = Vector2(rect.localPosition()) + rect.rect().min() - parent.rect().min();
        char text[80];
        // Heights count upwards in the rectangles but downwards in the text, so top = parent
        // height - low.y - own height.
        std::snprintf(text, sizeof text, "%g,%g %gx%g", low.x, parent.size().y - low.y - rect.size().y,
                      rect.size().x, rect.size().y);
        places.push_back(text);
    }
    return places;
}

class LayoutTest : public UITest
{
protected:
    // A flexible width of -1 claims no share of the spare room, as the first two elements of the
    // row test show. The size of 30 x 20 is merely a start that a controlling group overwrites.
    LayoutElement& Element(Transform& parent, float min, float preferred, float flexible = -1)
    {
        auto& element = Add<LayoutElement>("element", {30, 20}, {0, 0}, &parent);
        element.setMinWidth(min);
        element.setPreferredWidth(preferred);
        element.setFlexibleWidth(flexible);
        return element;
    }
};

/// A layout of its own kind.
class Diagonal : public LayoutGroup
{
    REGISTERED(Diagonal)

public:
    std::string passes;

protected:
    // Leaves a trace of the passes instead of placing anything: axis 0 adds "h", axis 1 adds "v".
    void ApplyLayout(int axis) override { passes += axis ? "v" : "h"; }
};
} // namespace

REGISTER(Diagonal, LayoutGroup) {}

TEST_F(LayoutTest, RowsShareTheirRoom)
{
    auto& row = Add<HorizontalLayoutGroup>("row", {300, 50});
    row.setPadding({10, 20, 5, 5});
    row.setSpacing(10);
    row.setChildForceExpandWidth(false);
    Element(*row.transform(), 20, 60);
    Element(*row.transform(), 40, 100);
    Add<RawImage>("ignored", {7, 7}, {0, 0}, row.transform())
        .AddComponent<LayoutElement>()
        ->setIgnoreLayout(true);
    Element(*row.transform(), 0, 0, 1).sceneObject()->SetActive(false);
    const RectTransform& rect = *row.rectTransform();
    Step();
    // The padding is left 10, right 20 and 5 above and below, which leaves 50 - 10 = 40 of height.
    // The second element starts at 10 + 60 + 10 = 80.
    EXPECT_EQ(Places(rect)[0], "10,5 60x40");
    EXPECT_EQ(Places(rect)[1], "80,5 100x40");
    EXPECT_EQ(Places(rect)[2], "146.5,21.5 7x7"); // as it was
    // 10 + 60 + 10 + 100 + 20 = 200. The ignored and the inactive child add neither width nor
    // spacing.
    EXPECT_EQ(Layout::SizeOf(rect, 0).preferred, 200);

    row.setChildAlignment(Anchor::MiddleCenter);
    Step();
    // 300 - 200 leaves 100 spare, and half of it goes in front.
    EXPECT_EQ(Places(rect)[0], "60,5 60x40");

    row.rectTransform()->setSizeDelta({150, 50}); // half of what they want beyond their minimum
    Step();
    // Padding, spacing and minimum widths take 100, and 200 would be preferred. At 150 each
    // element gets half of its difference: 20 + 20 = 40 and 40 + 30 = 70.
    EXPECT_EQ(Places(rect)[0], "10,5 40x40");
    EXPECT_EQ(Places(rect)[1], "60,5 70x40");

    row.rectTransform()->setSizeDelta({300, 50});
    row.transform()->GetChild(3)->sceneObject()->SetActive(true);
    Step();
    // The fourth child brings another gap, so 300 - 210 = 90 is spare, and it goes entirely to the
    // one flexible element.
    EXPECT_EQ(Places(rect)[3], "190,5 90x40");

    row.setChildControlWidth(false);
    row.setChildControlHeight(false);
    row.setChildForceExpandHeight(false);
    row.setChildAlignment(Anchor::LowerRight);
    Step();
    // The widths of the last pass, 60 + 100 + 90, fill the 300 exactly with 30 of padding and 20
    // of spacing.
    EXPECT_EQ(Places(rect)[3], "190,5 90x40"); // keeps its size, against the right edge
}

TEST_F(LayoutTest, FittersGrowWithWhatIsInside)
{
    auto& outer = Add<VerticalLayoutGroup>("outer", {200, 10});
    outer.AddComponent<ContentSizeFitter>()->setVerticalFit(ContentSizeFitter::Fit::Preferred);
    outer.setSpacing(5);
    auto& inner = Add<VerticalLayoutGroup>("inner", {10, 10}, {0, 0}, outer.transform());
    for (int i = 0; i < 3; ++i)
        Add<LayoutElement>("row", {10, 10}, {0, 0}, inner.transform()).setPreferredHeight(20);
    Add<LayoutElement>("last", {10, 10}, {0, 0}, outer.transform()).setPreferredHeight(15);
    // The next statement reads the sizes.
    Layout::Rebuild(*outer.rectTransform());
    // The inner group reports 3 * 20 = 60 without a fitter of its own, and 60 + 5 + 15 = 80.
    EXPECT_EQ(outer.rectTransform()->size(), Vector2(200, 80));
    EXPECT_THAT(Places(*outer.rectTransform()), ElementsAre("0,0 200x60", "0,65 200x15"));
    EXPECT_THAT(Places(*inner.rectTransform()), ElementsAre("0,0 200x20", "0,20 200x20", "0,40 200x20"));

    // A change deep inside reaches the outermost group in the pass.
    inner.transform()->GetChild(1)->sceneObject()->GetComponent<LayoutElement>()->setPreferredHeight(50);
    Step();
    // The inner group now wants 20 + 50 + 20 = 90, and 5 + 15 come on top.
    EXPECT_EQ(outer.rectTransform()->size().y, 110);
    inner.transform()->GetChild(1)->sceneObject()->SetActive(false);
    Step();
    // An inactive row no longer counts: 40 + 5 + 15.
    EXPECT_EQ(outer.rectTransform()->size().y, 60);
}

TEST_F(LayoutTest, GridsFillFromTheirCorner)
{
    auto& grid = Add<GridLayoutGroup>("grid", {250, 200});
    grid.setCellSize({50, 40});
    grid.setSpacing({10, 10});
    for (int i = 0; i < 5; ++i)
        Add<RawImage>("cell", {10, 10}, {0, 0}, grid.transform());
    const RectTransform& rect = *grid.rectTransform();
    Step();
    // Four columns take 4 * 50 + 3 * 10 = 230 of the 250, and a fifth would need 290.
    EXPECT_THAT(Places(rect),
                ElementsAre("0,0 50x40", "60,0 50x40", "120,0 50x40", "180,0 50x40", "0,50 50x40"));
    grid.setConstraint(GridLayoutGroup::Constraint::FixedColumnCount);
    grid.setConstraintCount(3);
    grid.setChildAlignment(Anchor::LowerRight);
    Step();
    // Alignment moves the block of 170 x 90 as a whole, by 80 and 110. The short last row still
    // starts at the block's left edge.
    EXPECT_THAT(Places(rect), ElementsAre("80,110 50x40", "140,110 50x40", "200,110 50x40", "80,160 50x40",
                                          "140,160 50x40"));
    grid.setChildAlignment(Anchor::UpperLeft);
    grid.setStartCorner(GridLayoutGroup::Corner::LowerRight);
    grid.setStartAxis(GridLayoutGroup::Axis::Vertical);
    Step();
    // Five cells in three columns make two rows. Filling starts at the lower right, goes up and
    // then moves a column to the left, so the fifth cell is at the bottom of the first column.
    EXPECT_EQ(Places(rect)[0], "120,50 50x40");
    EXPECT_EQ(Places(rect)[1], "120,0 50x40");
    EXPECT_EQ(Places(rect)[4], "0,50 50x40");
}

TEST_F(LayoutTest, OwnKindsGetTheHorizontalPassFirst)
{
    auto& diagonal = Add<Diagonal>("diagonal");
    Step();
    EXPECT_EQ(diagonal.passes, "hv");
    // Nothing has changed since the last step, so no further pass may run.
    Step();
    EXPECT_EQ(diagonal.passes, "hv");
}

TEST_F(LayoutTest, RowsNeedNoElementOfTheirOwn)
{
    // A content that grows with its rows, which are bare rectangles.
    auto& column = Add<VerticalLayoutGroup>("column", {100, 10});
    // Without height control the group takes each row's own height, both for placing it and for
    // the total the fitter uses.
    column.setChildControlHeight(false);
    column.setChildForceExpandHeight(false);
    column.AddComponent<ContentSizeFitter>()->setVerticalFit(ContentSizeFitter::Fit::Preferred);
    Transform* parent = column.transform();
    const RectTransform& rect = *column.rectTransform();
    auto row = [&](const char* name, float height) -> RectTransform& {
        return Add<RectTransform>(name, {100, height}, {0, 0}, parent);
    };
    // The upper edges of the rows that show, and the height of all.
    auto tops = [&]
    {
        // No change below asks for a rebuild, so this step finds the right heights only if the
        // change itself marked the column.
        Step();
        std::string text;
        for (Transform* child : parent->children())
            if (child->sceneObject()->activeSelf())
            {
                const RectTransform& at = *RectTransform::Of(child);
                text += child->name() +
                        std::to_string(
                            std::lround(rect.rect().max().y - at.localPosition().y - at.rect().max().y)) +
                        " ";
            }
        return text + std::to_string(std::lround(rect.size().y));
    };
    RectTransform& a = row("a", 50);
    EXPECT_EQ(tops(), "a0 50");
    row("b", 30);
    RectTransform& c = row("c", 20);
    EXPECT_EQ(tops(), "a0 b50 c80 100");
    a.sceneObject()->SetActive(false);
    EXPECT_EQ(tops(), "b0 c30 50");
    a.sceneObject()->SetActive(true);
    a.setSizeDelta({100, 60});
    EXPECT_EQ(tops(), "a0 b60 c90 110");
    c.SetAsFirstSibling();
    EXPECT_EQ(tops(), "c0 a20 b80 110");
    // The copy goes to the end of the siblings, below b at 80 + 30 = 110.
    Instantiate(c.sceneObject(), parent)->setName("d");
    EXPECT_EQ(tops(), "c0 a20 b80 d110 130");
    // The reference a is dangling from here on, while c stays valid because it only moves to
    // another parent.
    DestroyNow(a.sceneObject());
    EXPECT_EQ(tops(), "c0 b20 d50 70");
    c.SetParent(canvas->transform());
    EXPECT_EQ(tops(), "b0 d30 50");
}

TEST_F(LayoutTest, HiddenOnesAreLaidOutWhenAskedFor)
{
    // A page of two columns, of which one is switched off by itself.
    auto make = [&](bool isShown) -> const RectTransform&
    {
        SceneObject* page = SceneObject::Make("page", canvas->transform());
        // Set before the column is added, so the hidden column is never active in the scene.
        page->SetActive(isShown);
        auto& column = Add<VerticalLayoutGroup>("column", {100, 10}, {0, 0}, page->transform());
        column.setSpacing(5);
        column.AddComponent<ContentSizeFitter>()->setVerticalFit(ContentSizeFitter::Fit::Preferred);
        for (const float height : {40.0f, 25.0f, 60.0f})
            Add<LayoutElement>("row", {10, 10}, {0, 0}, column.transform()).setPreferredHeight(height);
        // This row is off by itself and must be left out on both pages, while rows hidden only
        // through their page still count: 40 + 5 + 60 = 105.
        column.transform()->GetChild(1)->sceneObject()->SetActive(false);
        Layout::Rebuild(*column.rectTransform());
        return *column.rectTransform();
    };
    const RectTransform &shown = make(true), &hidden = make(false);
    EXPECT_EQ(shown.size(), Vector2(100, 105));
    EXPECT_EQ(hidden.size(), shown.size());
    EXPECT_EQ(Places(hidden), Places(shown));
}
