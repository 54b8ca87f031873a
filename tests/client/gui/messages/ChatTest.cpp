/*
 * Inserts messages into a chat and checks where they stand, which of them have objects and how far
 * the view scrolls. For each message the chat creates or reuses a node and then raises an update
 * event, in which the listener sets the text or the height, and the layout follows from that
 * height. ChatTest does this in C++ with heights from a table, while ChannelsTest fills real text
 * from Lua. Places are measured downwards from the content's top, so they are negative, while the
 * scroll offset is positive.
 */
#include "client/gui/messages/XChatComponent.h"
#include "client/gui/touch/XScrollRect.h"
#include "engine/io/Text.h"
#include "engine/ui/Text.h"
#include "tests/client/PackageAssets.h"
#include "tests/engine/ui/UIFixture.h"

using namespace XGUI;
using testing::ElementsAre;

namespace
{
/// A chat in a view of 400 x 300. The messages are 50 high unless `heights` says so.
class ChatTest : public UITestOf<PackageAssetsTest>
{
protected:
    // `fields` is pasted into the component's JSON and has to be a list of members without braces.
    XChatComponent& Make(const std::string& fields = "")
    {
        SceneObject* object = ObjectFromJson(R"({"rect": {"sizeDelta": [400, 300]}, "components": [
            {"type": "XGUI::XScrollRect", "fields": {"content": {"ref": "Content"}, "inertia": false}},
            {"type": "XGUI::XChatComponent", "fields": {)" +
                                             fields + R"(}}],
            "children": [{"name": "Content",
                "rect": {"sizeDelta": [400, 0], "pivot": [0, 1], "anchorMin": [0, 1], "anchorMax": [0, 1]},
                "children": [{"name": "cell_tpl0", "active": false,
                    "rect": {"sizeDelta": [400, 50], "pivot": [0, 1], "anchorMin": [0, 1], "anchorMax": [0, 1]}}]}]})");
        object->transform()->SetParent(canvas->transform(), false);
        chat = object->GetComponent<XChatComponent>();
        content = chat->scrollRect()->content;
        chat->onCreateRenderer()->AddListener([this](XChatComponent::XChatNode* node)
                                              { nodes.emplace_back(node); });
        // The update event carries just an instance id, so the node must already have been
        // recorded by the listener for creation.
        chat->onUpdateRendererLua()->AddListener(
            [this](int id)
            {
                for (const Ref<XChatComponent::XChatNode>& node : nodes)
                    if (node->instanceID() == id)
                        Fill(*node);
            });
        chat->onRemoveRendererLua()->AddListener([this](int index)
                                                 { heard += "drop" + std::to_string(index) + " "; });
        Step();
        return *chat;
    }
    void Fill(const XChatComponent::XChatNode& node)
    {
        heard += std::to_string(node.index()) + " ";
        const auto height = heights.find(node.index());
        node.transform()->setSizeDelta({400, height == heights.end() ? 50 : height->second});
        // The function is taken out before it runs, so a message filled from inside it does not
        // start it again. It must stay the last step, because it may destroy the chat.
        if (whileFilling)
            std::exchange(whileFilling, {})();
    }
    /// Number and place of each message that has an object.
    std::vector<std::pair<int, float>> Places() const
    {
        std::vector<std::pair<int, float>> places;
        for (const Ref<XChatComponent::XChatNode>& node : nodes)
            if (const float y = node->transform()->localPosition().y; y > -1e6f)
                places.emplace_back(node->index(), y);
        std::sort(places.begin(), places.end());
        return places;
    }
    using Place = std::pair<int, float>;
    std::string Heard() { return std::exchange(heard, {}); }

    Ref<XChatComponent> chat;
    Ref<RectTransform> content;
    std::vector<Ref<XChatComponent::XChatNode>> nodes;
    std::map<int, float> heights;
    std::function<void()> whileFilling;
    std::string heard;
};

TEST_F(ChatTest, MessagesStandBelowEachOther)
{
    heights = {{1, 80}, {2, 30}};
    Make();
    for (int i = 0; i < 4; ++i)
        EXPECT_TRUE(chat->InsertItem(0, i));
    EXPECT_EQ(Heard(), "0 1 2 3 ");
    // The heights 50, 80, 30 and 50 put the tops at 0, 50, 130 and 160. Their sum of 210 is less
    // than the view, so the content keeps 300.
    EXPECT_THAT(Places(), ElementsAre(Place(0, 0), Place(1, -50), Place(2, -130), Place(3, -160)));
    EXPECT_EQ(content->size(), Vector2(400, 300)) << "never smaller than the view";
    // Positions are asked for by a number that counts from one: 3 is the message with index 2,
    // which begins at 130. A number below the range gives the top.
    EXPECT_EQ(chat->GetItemPositionByIndex(3), Vector2(0, 130));
    EXPECT_EQ(chat->GetItemPositionByIndex(-1), Vector2(0, 0));
    chat->CalculatePos(false, 2);
    chat->InsertItem(0, 4);
    chat->InsertItem(0, 5);
    chat->InsertItem(0, 6);
    // Three more messages of 50 make 210 + 150 = 360, and the view of 300 follows by 60.
    EXPECT_EQ(content->size(), Vector2(400, 360));
    EXPECT_EQ(content->anchoredPosition().y, 60) << "the view follows, whatever was asked for an old message";
}

TEST_F(ChatTest, AMessageThatGrowsPushesTheNextOnesDown)
{
    Make();
    for (int i = 0; i < 4; ++i)
        chat->InsertItem(0, i);
    heights = {{1, 120}};
    // Inserting an index that exists fills that message again and moves those after it: 50 + 120
    // puts the next one at 170.
    chat->InsertItem(0, 1);
    EXPECT_THAT(Places(), ElementsAre(Place(0, 0), Place(1, -50), Place(2, -170), Place(3, -220)));
    heights = {{3, 150}};
    chat->InsertItem(0, 3);
    // 50 + 120 + 50 + 150 = 370, which is 70 more than the view.
    EXPECT_EQ(content->size().y, 370);
    EXPECT_EQ(content->anchoredPosition().y, 70) << "the view follows";
    heights = {};
    chat->InsertItem(0, 1);
    EXPECT_THAT(Places(), ElementsAre(Place(0, 0), Place(1, -50), Place(2, -100), Place(3, -150)));
}

TEST_F(ChatTest, OnlyMessagesNearTheViewHaveObjects)
{
    heights = {{40, 700}};
    Make();
    for (int i = 0; i < 100; ++i)
        chat->InsertItem(0, i);
    // The content is 99 * 50 + 700 = 5650 high, so the view begins at 5350. Message 91 begins at
    // 5200, just 150 higher.
    EXPECT_EQ(Places().front().first, 91) << "150 above the view";
    EXPECT_LE(nodes.size(), 12u);
    Heard();

    content->setAnchoredPosition({0, 0});
    Step();
    // The view ends at 300, and 200 more reach 500, where message 10 begins.
    EXPECT_EQ(Heard(), "0 1 2 3 4 5 6 7 8 9 10 ") << "down to 200 below the view";
    content->setAnchoredPosition({0, 2300});
    Step();
    // Message 40 covers 2000 to 2700 and the view 2300 to 2600. Judging by the top alone would
    // remove it while it is being read.
    EXPECT_EQ(Places().front(), Place(40, -2000)) << "its top is far above, but it fills the view";

    // One comes in while others are read.
    content->setAnchoredPosition({0, 0});
    Step();
    // Told before message 100 arrives, so the view stays at the top. The message adds to the
    // content's height but gets no object until the view comes near.
    chat->CalculatePos(false, 100);
    chat->InsertItem(0, 100);
    EXPECT_EQ(Places().back().first, 10);
    EXPECT_EQ(content->size().y, 5700);
    // Counts from one as well, so 101 is the message with index 100.
    chat->ScrollToIndex(101, 0.01f);
    Steps(50);
    EXPECT_EQ(Places().back(), Place(100, -5650));
}

TEST_F(ChatTest, TheOldestMessagesAreDropped)
{
    heights = {{0, 30}, {1, 60}};
    Make(R"("m_limitNum": 3)");
    for (int i = 0; i < 4; ++i)
        chat->InsertItem(0, i);
    // The oldest message is dropped before the new one is filled, which lets its node serve again
    // and keeps the nodes at three.
    EXPECT_EQ(Heard(), "0 1 2 drop0 3 ");
    // Dropping message 0 moves the others up by its height of 30, so message 1 begins at 0.
    EXPECT_THAT(Places(), ElementsAre(Place(1, 0), Place(2, -60), Place(3, -110)));
    EXPECT_EQ(nodes.size(), 3u);
    chat->ClearAll();
    EXPECT_THAT(Places(), ElementsAre());
    // After clearing, the numbering may begin anywhere, and the first message stands at the top
    // again.
    chat->InsertItem(0, 9);
    EXPECT_THAT(Places(), ElementsAre(Place(9, 0)));
}

TEST_F(ChatTest, WhatIsBeingReadStaysWhereItIs)
{
    Make(R"("m_limitNum": 40)");
    for (int i = 0; i < 40; ++i)
        heights[i] = static_cast<float>(30 + i % 7 * 10);
    for (int i = 0; i < 40; ++i)
        chat->InsertItem(0, i);
    content->setAnchoredPosition({0, 1200});
    Step();
    // Where a message stands in the view: its place plus the scroll offset. Message 24 begins at
    // 1380, which gives -180 at an offset of 1200. A message without an object gives NAN, which
    // fails the comparison below.
    auto seenAt = [&](int index)
    {
        for (auto [number, y] : Places())
            if (number == index)
                return y + content->anchoredPosition().y;
        return NAN;
    };
    const float before = seenAt(24);
    chat->CalculatePos(false, 40); // the script no longer follows
    for (int i = 40; i < 60; ++i)
    {
        // With a limit of 40, each insertion drops the oldest message and moves the rest up. The
        // offset has to shrink by the same height, or the text being read would jump.
        chat->InsertItem(0, i);
        Step();
        ASSERT_NEAR(seenAt(24), before, 0.01f) << i;
    }
    for (int i = 60; i < 100; ++i)
        chat->InsertItem(0, i);
    Step();
    // Message 64 pushes out message 24, and later ones remove what followed it, so the offset has
    // run down to its lower limit.
    EXPECT_EQ(content->anchoredPosition().y, 0) << "until it is dropped itself";
    EXPECT_EQ(Places().front(), Place(60, 0));
}

TEST_F(ChatTest, AnHourOfMessagesStaysInOrder)
{
    Make(R"("m_limitNum": 100)");
    for (int i = 0; i < 5000; ++i)
    {
        // Heights range from 30 to 119 and keep changing, so an error in adding or removing them
        // would build up over the 4900 messages that are dropped.
        heights[i] = static_cast<float>(30 + i * 37 % 90);
        chat->InsertItem(0, i);
        if (i % 7 != 0)
            continue;
        Step();
        const std::vector<Place> places = Places();
        // The view follows the newest message, so that one must have an object. The loop then
        // checks that the numbers have no gap and that each message begins where the one before it
        // ends.
        ASSERT_EQ(places.back().first, i);
        for (std::size_t at = 1; at < places.size(); ++at)
        {
            ASSERT_EQ(places[at].first, places[at - 1].first + 1) << i;
            ASSERT_NEAR(places[at].second, places[at - 1].second - heights[places[at - 1].first], 0.01f) << i;
        }
    }
    EXPECT_LE(nodes.size(), 20u);
}

TEST_F(ChatTest, AScriptMayInsertWhileItFillsAMessage)
{
    Make();
    // An insertion during a filling returns false and is put off. Message 1 appears once message 0
    // is finished, below it and at its proper height.
    whileFilling = [this] { EXPECT_FALSE(chat->InsertItem(0, 1)); };
    EXPECT_TRUE(chat->InsertItem(0, 0));
    EXPECT_THAT(Places(), ElementsAre(Place(0, 0), Place(1, -50)));
    // The message being filled is removed too, so the insertion must not place it afterwards.
    whileFilling = [this] { chat->ClearAll(); };
    chat->InsertItem(0, 2);
    EXPECT_THAT(Places(), ElementsAre());
    // The chat ends inside its own insertion, which then has to return without using it.
    whileFilling = [this] { DestroyNow(chat->sceneObject()); };
    chat->InsertItem(0, 3);
    EXPECT_EQ(chat, nullptr);
}

TEST_F(ChatTest, MessagesWaitForTheirTemplates)
{
    const std::string cell =
        R"({"rect": {"sizeDelta": [400, 50], "pivot": [0, 1], "anchorMin": [0, 1], "anchorMax": [0, 1]}})";
    Offer({{"chat1.prefab", cell}, {"chat2.prefab", cell}});
    Make(R"("m_fontName": "chat")");
    // Template 1 is loaded as "chat1.prefab". Until the templates have come, an insertion returns
    // false and the message waits.
    EXPECT_FALSE(chat->InsertItem(1, 0));
    EXPECT_FALSE(chat->InsertItem(2, 1));
    EXPECT_FALSE(chat->InsertItem(1, 2));
    EXPECT_FALSE(chat->InsertItem(3, 3));
    // Three nodes and not four, since nothing was offered for template 3. The others keep the
    // order of their insertion although they use different templates.
    WaitUntil([this] { return nodes.size() == 3; });
    EXPECT_EQ(Heard(), "0 1 2 ");
    TakeLog("template 3 are lost");
    EXPECT_TRUE(chat->InsertItem(2, 3)) << "the missing one holds nobody up";
    EXPECT_THAT(Places(), ElementsAre(Place(0, 0), Place(1, -50), Place(2, -100), Place(3, -150)));
}

/// Messages with links and pictures, whose height follows from their text, as scripts fill them in every game.
class ChannelsTest : public UITestOf<PackageAssetsTest>
{
protected:
    // The object starts inactive so that the sprites and the font are in place before its
    // components first run. `isOpen` then decides whether the ten messages meet an active or a
    // closed chat.
    SceneObject* Make(bool isOpen)
    {
        SceneObject* object =
            ObjectFromJson(R"({"active": false, "rect": {"sizeDelta": [400, 300]}, "components": [
            {"type": "XGUI::XScrollRect", "fields": {"content": {"ref": "Content"}, "inertia": false}},
            {"type": "XGUI::XChatComponent"}, {"type": "XGUI::EmojiText::XInlineManager", "fields": {"_spriteGraphics": [{"ref": "Sheet"}]}}],
            "children": [{"name": "Sheet", "rect": {}, "components": [{"type": "XGUI::EmojiText::SpriteGraphic"}]}, {"name": "Content",
                "rect": {"sizeDelta": [400, 0], "pivot": [0, 1], "anchorMin": [0, 1], "anchorMax": [0, 1]},
                "children": [{"name": "cell_tpl0", "active": false,
                    "rect": {"sizeDelta": [400, 50], "pivot": [0, 1], "anchorMin": [0, 1], "anchorMax": [0, 1]},
                    "components": [{"type": "XGUI::EmojiText::XInlineText", "fields": {"verticalOverflow": "Overflow", "fontSize": 24}},
                                   {"type": "ContentSizeFitter", "fields": {"verticalFit": "Preferred"}}]}]}]})");
        object->transform()->SetParent(canvas->transform(), false);
        LuaState::Set("chat", Ref<XChatComponent>(object->GetComponent<XChatComponent>()));
        Lua(R"(
            local Emoji, V = native.XGUI.EmojiText, native.Vector2
            local frame, group, sheet = Emoji.SpriteInfor(), Emoji.SpriteInforGroup(), Emoji.SpriteAsset()
            frame.Uv = {V(0, 1), V(1, 1), V(1, 0), V(0, 0)}
            group.Tag, group.ListSpriteInfor, group.Size = "smile", {frame}, 60
            sheet.Id, sheet.ListSpriteGroup = 1, {group}
            chat.transform:Find("Sheet"):GetComponent("XGUI::EmojiText::SpriteGraphic").m_spriteAsset = sheet
            chat.transform:Find("Content/cell_tpl0"):GetComponent("XGUI::EmojiText::XInlineText").font = native.Font.packaged)");
        object->SetActive(isOpen);
        Lua(R"(
            nodes = {}
            chat.onCreateRenderer:AddListener(function(node) nodes[node.instanceID] = node end)
            chat.onUpdateRendererLua:AddListener(function(id)
                local node = nodes[id]
                node.hreftext.text = ("%d &me#7#ff0000& "):format(node.index) .. ("&smile#1& and more words "):rep(node.index % 4)
            end)
            for i = 0, 9 do chat:InsertItem(0, i) end)");
        return object;
    }
    std::vector<std::string> Messages(const SceneObject& object) const
    {
        std::vector<std::string> messages;
        // Inactive objects are included, because the messages of a closed chat are to be read as
        // well.
        object.ForEachInChildren<Text>(true,
                                       [&](const Text& text)
                                       {
                                           if (text.text().empty())
                                               return; // the template, or one that waits to be used again
                                           const RectTransform& rect = *text.rectTransform();
                                           messages.push_back(Format("{0} at {1:0}, {2:0} high", text.text(),
                                                                     rect.localPosition().y, rect.size().y));
                                       });
        return messages;
    }
};

TEST_F(ChannelsTest, WhatComesToAClosedChatStandsAsInAnOpenOne)
{
    SceneObject *open = Make(true), *closed = Make(false);
    const std::vector<std::string> expected = Messages(*open);
    // Shows that the tags have been turned into markup. Without this, two chats that both left
    // their text raw would also agree.
    EXPECT_THAT(expected.front(), testing::HasSubstr("quad"));
    EXPECT_EQ(Messages(*closed), expected);
    closed->SetActive(true);
    Steps(5);
    // Opening the chat must not shift or resize what was laid out while it was closed.
    EXPECT_EQ(Messages(*closed), expected);
    EXPECT_EQ(Messages(*open), expected);
}
} // namespace
