/*
 * Checks which rectangle masks clip a graphic, when it counts as culled, and how that follows
 * changes in the hierarchy. Culling by position is read after a Step, while switching masks,
 * sorting or parents is expected to show in clip() at once.
 */
#include "engine/objects/Register.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/RectMask.h"
#include "tests/engine/ui/UIFixture.h"

using testing::ElementsAre;

class MaskTest : public UITest
{
};

TEST_F(MaskTest, ClipsToItsOwnAndAllOuterRectangles)
{
    auto& outer = Add<RectMask>("outer", {200, 200});
    auto& inner = Add<RectMask>("inner", {200, 200}, {150, 0}, outer.transform());
    auto& image = Add<RawImage>("image", {100, 100}, {-50, 0}, inner.transform());
    auto& far = Add<RawImage>("far", {100, 100}, {60, 0}, inner.transform());
    std::string events;
    far.onCullStateChanged()->AddListener([&](bool culled) { events += culled ? "out " : "in "; });
    Step();
    ASSERT_TRUE(image.clip());
    // The outer mask spans x from -100 to 100 and the inner from 50 to 250, which leaves 50 to
    // 100. The image reaches from 50 to 150 and is partly seen, while the other starts at 160.
    EXPECT_EQ(image.clip()->rect, (Rect{50, -100, 50, 200}));
    EXPECT_THAT(Drawn(), ElementsAre("image"));
    EXPECT_TRUE(far.isCulled());
    // Now spans 80 to 180 and overlaps the clip again.
    far.rectTransform()->setAnchoredPosition({-20, 0});
    Step();
    EXPECT_EQ(events, "out in ");
    EXPECT_THAT(Drawn(), ElementsAre("image", "far"));

    inner.setEnabled(false);
    Step();
    EXPECT_EQ(image.clip()->rect, (Rect{-100, -100, 200, 200}));
    image.setMaskable(false);
    EXPECT_FALSE(image.clip());
    outer.setEnabled(false);
    EXPECT_FALSE(far.clip());
}

TEST_F(MaskTest, ACanvasWithItsOwnOrderCutsElementsOff)
{
    auto& mask = Add<RectMask>("mask", {50, 50});
    auto& layer = Add<Canvas>("layer", {50, 50}, {0, 0}, mask.transform());
    auto& image = Add<RawImage>("image", {100, 100}, {500, 0}, layer.transform());
    Step();
    EXPECT_TRUE(image.isCulled());
    layer.setOverrideSorting(true);
    // Read without a Step: the canvas must release its elements from the mask immediately, or this
    // one would stay hidden.
    EXPECT_FALSE(image.isCulled());
    EXPECT_FALSE(image.clip());
    EXPECT_EQ(RectMask::Above(image), nullptr);
    // With true the search goes on past the canvas that sorts by itself.
    EXPECT_EQ(RectMask::Above(image, true), &mask);

    // Registered by hand, twice.
    mask.AddClippable(image);
    mask.AddClippable(image);
    Step();
    EXPECT_TRUE(image.isCulled());
    // One removal has to undo both additions, so an element is registered at most once.
    mask.RemoveClippable(image);
    EXPECT_FALSE(image.clip());
}

TEST_F(MaskTest, AHiddenElementLeavesNothingBehind)
{
    auto& mask = Add<RectMask>("mask", {50, 50});
    auto& image = Add<RawImage>("image", {10, 10});
    image.sceneObject()->SetActive(false);
    mask.AddClippable(image);
    // The mask must forget the element here, or the next Step would work on a destroyed object.
    DestroyNow(image.sceneObject());
    Step();
    Add<RawImage>("another", {10, 10}, {0, 0}, mask.transform());
    mask.setEnabled(false);
    Step();
    EXPECT_THAT(Drawn(), ElementsAre("another"));
}

TEST_F(MaskTest, ElementsFollowTheirParentsAndEnds)
{
    auto& mask = Add<RectMask>("mask", {50, 50});
    auto& box = Add<RectTransform>("box", {50, 50});
    auto& image = Add<RawImage>("image", {10, 10}, {0, 0}, &box);
    Step();
    EXPECT_FALSE(image.clip());
    box.SetParent(mask.transform());
    // Moving an ancestor is enough for the image to find its new mask.
    EXPECT_TRUE(image.clip());
    image.setEnabled(false);
    image.setEnabled(true);
    EXPECT_TRUE(image.clip());
    // The box and the image lie below the mask and go with it.
    DestroyNow(mask.sceneObject());
    Step();
    EXPECT_THAT(Drawn(), ElementsAre());
}
