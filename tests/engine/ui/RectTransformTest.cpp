/*
 * Checks how a rect transform turns anchors, pivot, sizeDelta and anchoredPosition into a
 * rectangle and a local position, and that both sides agree whichever is written. The size is that
 * of the anchored part of the parent plus sizeDelta, and the place is the pivot's point in that
 * part plus anchoredPosition. A stretched child in an off-centre parent is set up before each
 * test, so that mixed up terms show in the numbers. Further tests change parents, replace a plain
 * transform and copy a template.
 */
#include "engine/ui/RectTransform.h"

#include "engine/ui/Graphic.h"
#include "tests/support/Fixture.h"

namespace
{
class RectTransformTest : public FrameTest
{
protected:
    static RectTransform& Make(const char* name = "rect", Transform* parent = nullptr)
    {
        return *SceneObject::Make(name, parent)->AddComponent<RectTransform>();
    }

    /// A parent of 400 x 200 with its pivot at a quarter, and a stretched child in it.
    RectTransform& parent = Make("parent");
    // Declared after parent because it is made inside it: members are initialised in the order of
    // their declaration.
    RectTransform& child = Make("child", &parent);

    void SetUp() override
    {
        FrameTest::SetUp();
        parent.setPivot({0.25f, 0.25f});
        parent.setSizeDelta({400, 200});
        child.setAnchorMin({0, 0.5f});
        child.setAnchorMax({0.5f, 1});
        child.setPivot({1, 0});
        child.setAnchoredPosition({10, 20});
        child.setSizeDelta({-30, 40});
    }
};
} // namespace

TEST_F(RectTransformTest, DefaultsAreACentredSquare)
{
    RectTransform& rect = Make();
    EXPECT_EQ(rect.rect(), (Rect{-50, -50, 100, 100}));
    EXPECT_EQ(rect.offsetMin(), Vector2(-50, -50));
    EXPECT_EQ(rect.localPosition(), c_zero);
}

TEST_F(RectTransformTest, AnchorsPivotAndOffsetsAgree)
{
    // The parent reaches from (-100, -50) to (300, 150), the anchored part from (-100, 50) to (100, 150).
    EXPECT_EQ(child.size(), Vector2(170, 140));
    // The anchored part of 200 x 100 and sizeDelta make 170 x 140. With the pivot at the lower
    // right, the whole width lies left of the origin.
    EXPECT_EQ(child.rect(), (Rect{-170, 0, 170, 140}));
    // The pivot (1, 0) falls on (100, 50) in the anchored part, and anchoredPosition adds (10,
    // 20).
    EXPECT_EQ(child.localPosition(), Vector3(110, 70, 0));
    // Offsets count from the corners of the anchored part: (-60, 70) less (-100, 50) is (40, 20).
    EXPECT_EQ(child.offsetMin(), Vector2(40, 20));
    EXPECT_EQ(child.offsetMax(), Vector2(10, 60));
    std::array<Vector3, 4> corners{Vector3(-60, 70, 0), Vector3(-60, 210, 0), Vector3(110, 210, 0),
                                   Vector3(110, 70, 0)};
    EXPECT_EQ(child.worldCorners(), corners);

    // Writing one offset leaves the opposite corner in place. With both at 0 the child just fills
    // the anchored part.
    child.setOffsetMin({0, 0});
    EXPECT_EQ(child.offsetMax(), Vector2(10, 60));
    child.setOffsetMax({0, 0});
    EXPECT_EQ(child.offsetMin(), Vector2(0, 0));
    EXPECT_EQ(child.size(), Vector2(200, 100));
    child.SetSizeWithCurrentAnchors(0, 50);
    child.SetSizeWithCurrentAnchors(1, 60);
    EXPECT_EQ(child.size(), Vector2(50, 60));
    // The anchors stay, so sizeDelta makes up the difference: 50 - 200 and 60 - 100.
    EXPECT_EQ(child.sizeDelta(), Vector2(-150, -40));
}

TEST_F(RectTransformTest, EveryWriteShowsAtOnceInBothTerms)
{
    child.setLocalPosition({0, 0, 7});
    // Again less the (100, 50) of the pivot's point. The 7 has no part in this and outlasts the
    // next write.
    EXPECT_EQ(child.anchoredPosition(), Vector2(-100, -50));
    child.setAnchoredPosition({10, 20});
    EXPECT_EQ(child.localPosition(), Vector3(110, 70, 7));

    RectTransform& grandchild = Make("grandchild", &child);
    grandchild.setAnchorMin({0, 0});
    grandchild.setAnchorMax({1, 1});
    grandchild.setSizeDelta({0, 0});
    grandchild.setAnchoredPosition({0, 0}); // it was made at the pivot
    parent.setSizeDelta({800, 200});
    // The parent now reaches from -200 to 600, so the anchored half is 400 wide, less 30.
    EXPECT_EQ(child.size(), Vector2(370, 140));
    EXPECT_EQ(grandchild.size(), child.size());
    // The centre of the child's rectangle, which spans -370 to 0 and 0 to 140.
    EXPECT_EQ(grandchild.localPosition(), Vector3(-185, 70, 0));

    child.setAnchorMax({0, 1});
    EXPECT_EQ(child.anchoredPosition(), Vector2(10, 20));
    EXPECT_EQ(child.sizeDelta(), Vector2(-30, 40));
}

TEST_F(RectTransformTest, ANewParentKeepsTheStoredValuesOrThePlace)
{
    RectTransform& other = Make("other");
    other.setSizeDelta({1000, 1000});
    other.setLocalPosition({5, 5, 0});
    child.SetParent(&other, false);
    EXPECT_EQ(child.anchoredPosition(), Vector2(10, 20));
    // The anchored part is 500 x 500 here, changed by -30 and 40.
    EXPECT_EQ(child.size(), Vector2(470, 540));

    Vector3 place = child.position();
    child.SetParent(&parent, true);
    EXPECT_EQ(child.position(), place);
    // Keeping the place does not keep the size: sizeDelta stays as stored, and the size follows
    // the new parent.
    EXPECT_EQ(child.sizeDelta(), Vector2(-30, 40));
    EXPECT_EQ(child.size(), Vector2(170, 140));

    child.SetParent(nullptr, false); // without a parent the anchors span nothing
    EXPECT_EQ(child.size(), Vector2(-30, 40));
}

TEST_F(RectTransformTest, ReplacesAPlainTransformInPlace)
{
    Transform* old = SceneObject::Make("old", &parent)->transform();
    old->setLocalPosition({1, 2, 3});
    SceneObject* below = SceneObject::Make("below", old);
    Ref<Transform> reference(old);
    int id = old->id();
    auto* rect = old->sceneObject()->AddComponent<RectTransform>();
    // A Ref taken before now leads to the new transform, which has also taken over the id, the
    // child and the place.
    EXPECT_EQ(reference.get(), rect);
    EXPECT_EQ(rect->id(), id);
    EXPECT_EQ(below->transform()->parent(), rect);
    EXPECT_EQ(rect->localPosition(), Vector3(1, 2, 3));
    // The default anchors sit at the parent's centre, (100, 50).
    EXPECT_EQ(rect->anchoredPosition(), Vector2(-99, -48));
    EXPECT_EQ(rect->sceneObject()->AddComponent<RectTransform>(), rect);
    EXPECT_EQ(rect->sceneObject()->components().size(), 1u);
    Step();
    EXPECT_TRUE(reference);
}

TEST_F(RectTransformTest, ElementsHaveTheirsFromTheStart)
{
    SceneObject* hidden = SceneObject::Make("hidden", &parent);
    hidden->SetActive(false);
    hidden->transform()->setLocalPosition({1, 2, 0});
    // The element brings its rect transform even while the object is inactive, and the place set
    // before is kept.
    RectTransform* rect = hidden->AddComponent<Graphic>()->rectTransform();
    ASSERT_TRUE(rect);
    rect->setSizeDelta({30, 20});
    hidden->SetActive(true);
    EXPECT_EQ(hidden->GetComponent<Graphic>()->rectTransform()->size(), Vector2(30, 20));
    EXPECT_EQ(hidden->transform()->localPosition(), Vector3(1, 2, 0));
    EXPECT_TRUE(SceneObject::MakeTemplate("template")->AddComponent<Graphic>()->rectTransform());
}

TEST_F(RectTransformTest, CopiesAndTemplatesHaveTheirSizes)
{
    Ref<SceneObject> root = SceneObject::MakeTemplate("template");
    auto* rect = root->AddComponent<RectTransform>();
    rect->setAnchorMin({0, 0});
    rect->setAnchorMax({1, 1});
    auto* inner = SceneObject::Make("inner", rect)->AddComponent<RectTransform>();
    inner->setAnchorMin({1, 1});
    inner->setAnchorMax({1, 1});
    // Without a parent the root keeps its 100 x 100, so its upper right corner is at (50, 50).
    // Below parent, 400 x 200 are added, and the corner moves to (250, 150).
    EXPECT_EQ(inner->localPosition(), Vector3(50, 50, 0));
    SceneObject* copy = Instantiate(root, &parent);
    EXPECT_EQ(RectTransform::Of(copy->transform())->size(), Vector2(500, 300));
    EXPECT_EQ(copy->transform()->GetChild(0)->localPosition(), Vector3(250, 150, 0));
}
