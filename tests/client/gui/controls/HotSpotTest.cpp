/*
 * Exercises the tree of notification dots, whose nodes are named by paths such as "a/b/c". Setting
 * a leaf makes the nodes on its way and lights those above it; badges attach to a node by taking
 * its path and then show its state and count. The tree is shared by all badges and reached through
 * static functions, so tests change it by path and look at it through IsShowing, GetNodeByHotName
 * or ToStringInfo. The harder tests change badges and tree from inside the callbacks that announce
 * a change.
 */
#include "client/gui/controls/HotSpotNode.h"
#include "client/gui/images/XImage.h"
#include "client/gui/texts/XTextMesh.h"
#include "tests/support/Bundles.h"
#include "tests/support/Fixture.h"

using namespace XGUI;
using testing::ElementsAre;

namespace
{
class HotSpotTest : public FrameTest
{
protected:
    static void Set(const char* path, bool active) { XHotSpot::SetHotSpotActive(path, active); }
    /// Those of the paths that show.
    static std::vector<std::string> Showing(std::vector<std::string> paths)
    {
        // Drops the paths that do not show and keeps the order of the rest, so results can be
        // compared element by element.
        std::erase_if(paths, [](const std::string& path) { return !XHotSpot::IsShowing(path); });
        return paths;
    }
    static Ref<XHotSpot> Badge(const std::string& path)
    {
        // Each call makes a scene object of its own, so several badges can share one path.
        Ref<XHotSpot> badge = SceneObject::Make("badge")->AddComponent<XHotSpot>();
        badge->setHotName(path);
        return badge;
    }
};

TEST_F(HotSpotTest, ADotShowsWhileAnythingBelowItDoes)
{
    int changes = 0;
    XHotSpot::s_OnChange = [&] { ++changes; };
    Set("a/b/c", true);
    // Three nodes light up, yet the change is told once.
    EXPECT_EQ(changes, 1);
    EXPECT_THAT(Showing({"a", "a/b", "a/b/c", "b"}), ElementsAre("a", "a/b", "a/b/c"));
    Set("a/b/d", true);
    Set("a/b/c", false);
    // "a/b/c" has gone dark, but "a/b/d" still holds up both nodes above it.
    EXPECT_THAT(Showing({"a", "a/b", "a/b/c", "a/b/d"}), ElementsAre("a", "a/b", "a/b/d"));
    Set("a/b", false); // only leaves are set
    EXPECT_TRUE(XHotSpot::IsShowing("a/b"));
    // The child of "a" is "a/b", which is no leaf, so nothing goes dark. Clearing "a/b" next
    // reaches the leaf "a/b/d", and with it "a/b" and "a" go out.
    XHotSpot::ClearHotSpotActive("a");
    EXPECT_TRUE(XHotSpot::IsShowing("a")) << "it reaches one level down";
    XHotSpot::ClearHotSpotActive("a/b");
    EXPECT_THAT(Showing({"a", "a/b", "a/b/d"}), ElementsAre());
    // The five steps since the first check add a single change between them; in that time "a" went
    // dark just once.
    EXPECT_EQ(changes, 2);

    Set("a/b/c", true);
    Set("x", true);
    // Switches off everything at once, over separate branches.
    XHotSpot::DefaultHotSpotMap();
    EXPECT_THAT(Showing({"a", "a/b", "a/b/c", "x"}), ElementsAre());
}

TEST_F(HotSpotTest, TakesOddPathsAsTheyAre)
{
    int changes = 0;
    XHotSpot::s_OnChange = [&] { ++changes; };
    // An empty path and nil from a script are both ignored: nothing is lit and no change is told.
    Set("", true);
    Lua("native.XGUI.XHotSpot.SetHotSpotActive(nil, true)");
    EXPECT_EQ(changes, 0);
    // The slash at the end does not become part of a name: the path leads to the node "a", as the
    // badge further down shows.
    Set("a/", true);
    Set("a/", false);
    EXPECT_EQ(changes, 2) << "never found under its own text";
    EXPECT_FALSE(XHotSpot::IsShowing("a"));
    // A slash in front makes a first node with an empty name and puts the new one below it, so the
    // child is found through "" and not as "/a".
    Set("/a", true);
    EXPECT_EQ(XHotSpot::GetNodeByHotName("")->childs.size(), 1u);
    EXPECT_EQ(XHotSpot::GetNodeByHotName("/a"), nullptr) << "not of the first level";

    // A badge with such a path can still leave it.
    Ref<XHotSpot> badge = Badge("a/");
    badge->setHotName("b");
    // Leaving must find the node that was joined through "a/", or the badge would stay behind on
    // "a".
    EXPECT_EQ(XHotSpot::GetNodeByHotName("a")->target(), nullptr);
}

TEST_F(HotSpotTest, BadgesShowStateAndCount)
{
    SceneObject* object = ObjectFromJson(R"({
        "active": false,
        "components": [{"type": "XGUI::XHotSpot", "fields": {"m_TargetImage": {"ref": "Image"},
                        "m_TargetText": {"ref": "Text"}, "m_TargetGameObject": {"ref": "Extra"}}}],
        "children": [{"name": "Image", "components": [{"type": "XGUI::XImage"}]},
                     {"name": "Text", "components": [{"type": "XGUI::XTextMesh"}]}, {"name": "Extra"}]
    })");
    auto* badge = object->GetComponent<XHotSpot>();
    XImage* image = badge->targetImage();
    XTextMesh* text = badge->targetText();
    SceneObject* extra = object->transform()->Find("Extra")->sceneObject();
    // The path is taken while the object is inactive and the leaf is lit before it wakes, so
    // activation has to bring image, text and extra object up to date.
    badge->setHotName("mail"); // before it was ever active
    Set("mail/old", true);
    object->SetActive(true);
    EXPECT_TRUE(image->visible() && text->enabled() && extra->activeSelf());
    // The number is that of the lit leaves below "mail", here "mail/old" alone.
    EXPECT_EQ(text->text(), "1");

    LuaState::Set("badge", Ref<XHotSpot>(badge));
    Lua("states = '' badge.OnStateChange = function(on) states = states .. tostring(on) .. ' ' end");
    Set("mail/new", true);
    EXPECT_EQ(text->text(), "2");
    Set("mail/new", false);
    Set("mail/old", false);
    EXPECT_FALSE(image->visible() || text->enabled() || extra->activeSelf());
    // Two leaves lit, then one, then none: the listener hears true when the count rises to 2, true
    // again when it falls to 1, and false at 0. It is thus told of a new count too, not just of on
    // and off.
    EXPECT_EQ(Lua("return states"), "true true false ");

    // In a row that shows others in turn.
    for (const char* path : {"shop/a", "shop/b", "gifts/a"})
        Set(path, true);
    Lua("states = '' badge.hotName = 'shop'");
    EXPECT_EQ(text->text(), "2");
    badge->setHotName("gifts");
    EXPECT_EQ(text->text(), "1");
    Lua("badge.hotName = '' badge.hotName = 'mail'");
    // The badge went through shop, gifts, the empty path and mail, but was told just twice.
    // Between shop and gifts it stays on, and only the number goes from 2 to 1.
    EXPECT_EQ(Lua("return states"), "true false ");
    EXPECT_FALSE(text->enabled());

    Set("mail/old", true);
    Lua("states = ''");
    object->SetActive(false);
    // Letting go of the path is silent, so the states stay empty until the badge wakes again
    // without a path and tells false.
    EXPECT_EQ(badge->hotName(), "") << "a hidden badge lets go of its path";
    EXPECT_EQ(Lua("return states"), "");
    object->SetActive(true);
    EXPECT_EQ(Lua("return states"), "false ");
    object->SetActive(false);
    EXPECT_FALSE(image->visible());
    // With the reset turned off the path outlives being hidden, so the badge would show the right
    // thing on its return.
    Lua("badge.resetNameWhenDisabled = false badge.hotName = 'mail'");
    object->SetActive(true);
    object->SetActive(false);
    EXPECT_EQ(badge->hotName(), "mail");
}

TEST_F(HotSpotTest, BadgesComeAndGoWhileTheyAreTold)
{
    Ref<XHotSpot> first = Badge("a"), second = Badge("a"), third = Badge("a");
    // The reference is used across changes to the tree, so the node must stay in place while
    // badges come and go.
    XHotSpot::HotSpotNode& node = *XHotSpot::GetNodeByHotName("a");
    EXPECT_THAT(node.targets(), ElementsAre(first, second, third));
    // With three badges on the node, target gives null and only targets lists them, in the order
    // in which they joined.
    EXPECT_EQ(node.target(), nullptr);

    std::string told;
    // Runs while the node is going through its badges. It takes away the next one, adds a new one
    // and lights a node below, so the list being walked changes and the telling starts again from
    // within.
    first->OnStateChange = [&](bool)
    {
        told += "first ";
        second->setHotName("b");
        Badge("a");
        Set("a/deeper", true);
    };
    second->OnStateChange = [&](bool) { told += "second "; };
    third->OnStateChange = [&](bool) { told += "third "; };
    Set("a", true);
    EXPECT_EQ(told.substr(0, 6), "first ");
    // The second badge left before its turn and must not be told. Only the start of the text is
    // fixed, as the nested change may tell the others again.
    EXPECT_EQ(told.find("second"), std::string::npos);
    EXPECT_TRUE(XHotSpot::IsShowing("a/deeper"));

    // The change raised by leaving for "new" sends the badge straight back to "a". The inner move
    // has to win, so "new" must end up without a badge.
    XHotSpot::s_OnChange = [&] { third->setHotName("a"); };
    third->setHotName("new");
    EXPECT_EQ(XHotSpot::GetNodeByHotName("new")->target(), nullptr);

    // Without this the first badge would repeat its moves at the next change.
    first->OnStateChange = nullptr;
    DestroyNow(third->sceneObject());
    told.clear();
    Set("a/deeper", false);
    // The third badge is destroyed and the second sits on "b", so neither may be heard when "a"
    // goes dark.
    EXPECT_EQ(told, "");
    EXPECT_FALSE(first->hotActive());
}

TEST_F(HotSpotTest, ABadgeThatKeepsItsPathLeavesItAtItsEnd)
{
    // Path and setting come in as fields here, not through their setters, and must still join the
    // badge to its node.
    SceneObject* object = ObjectFromJson(R"({"components": [
        {"type": "XGUI::XHotSpot", "fields": {"m_HotName": "a", "m_ResetNameWhenDisabled": false}}]})");
    object->SetActive(false);
    // Hidden, the badge still counts as a target because it keeps its path. Destroying it takes it
    // off the node, while the node itself stays.
    EXPECT_EQ(XHotSpot::ToStringInfo(), "hotName[a]  target:[1]  child:[0]  \n");
    DestroyNow(object);
    EXPECT_EQ(XHotSpot::ToStringInfo(), "hotName[a]  target:[0]  child:[0]  \n");
}

TEST_F(HotSpotTest, ScriptsSearchTheTree)
{
    Set("a/x1", true);
    Set("a/y1", true);
    // Setting a path to false makes its node as well, which is why "a" has three children below.
    Set("a/z1", false);
    // The first answer is whether a lit child matches the text, without regard to case; a leaf is
    // judged by its own name. For 'a' and 'z' it is false, as "a/z1" is dark, while the second
    // answer is true because "a" still shows. A path that has no node gives false twice.
    const std::pair<const char*, const char*> cases[] = {
        {"'a', 'X'", "true true"},     {"'a', 'z'", "false true"},     {"'a/x1', 'x'", "true true"},
        {"'a/x1', 'y'", "false true"}, {"'a/z1', 'z'", "false false"}, {"'b', 'b'", "false false"}};
    for (auto [arguments, expected] : cases)
        EXPECT_EQ(Lua("local found, other = native.XGUI.XHotSpot.IsShowingChildNode(" +
                      std::string(arguments) + ") return tostring(found) .. ' ' .. tostring(other)"),
                  expected)
            << arguments;
    // The list counts from 0 and holds lit children only, so index 1 is the second of them.
    EXPECT_EQ(Lua("return native.XGUI.XHotSpot.GetNodeByHotName('a'):GetActiveChildNodeName()[1]"), "a/y1");
    // Three children, and nil instead of an empty list both for the children of a leaf and for the
    // badges of a node without one.
    EXPECT_EQ(Lua("local node = native.XGUI.XHotSpot.GetNodeByHotName('a') "
                  "return #node.childs .. tostring(node.childs[0].childs) .. tostring(node.targets)"),
              "3nilnil");
    EXPECT_EQ(Lua("local node = native.XGUI.XHotSpot.GetNodeByHotName('a') "
                  "return tostring(pcall(function() node.parent = node end))"),
              "false")
        << "a circle would be climbed for ever";
    // One line per node, children indented below their parent, with a tick at the end of those
    // that show. "a/z1" is dark and ends in blanks, which are part of the text.
    EXPECT_EQ(XHotSpot::ToStringInfo(), "hotName[a]  target:[0]  child:[3]  √\n"
                                        "        |_ hotName[a/x1]  target:[0]  child:[0]  √\n"
                                        "        |_ hotName[a/y1]  target:[0]  child:[0]  √\n"
                                        "        |_ hotName[a/z1]  target:[0]  child:[0]  \n");
}
} // namespace
