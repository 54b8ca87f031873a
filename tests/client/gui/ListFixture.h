/*
 * Builds a virtual list of a chosen class from JSON and records what it tells as plain text. Make
 * puts the list under the canvas, has Listen attach its listeners and runs one frame; from then on
 * the events gather in the shared string heard. Heard hands that string over and empties it, so a
 * test compares just what came since the last look. ScrollTo and HeardInStep run a frame
 * themselves, as the list's answer is looked for after one.
 */
#pragma once

#include "client/gui/lists/VirtualList.h"
#include "client/gui/touch/XScrollRect.h"
#include "tests/client/PackageAssets.h"
#include "tests/engine/ui/UIFixture.h"

/// Lists of items that are 100 x 100 with gaps of 10, and what they tell.
class ListTest : public UITestOf<PackageAssetsTest>
{
protected:
    /// `fields` are more of the list's settings. The list's children below "Content" may be given too.
    template <class List>
    List& Make(Vector2 view, const std::string& fields = "", const std::string& slots = "")
    {
        // The texts are pasted into the JSON: fields goes behind a comma that is added here, so it
        // must not begin with one, and slots stands inside the brackets of Content's children, so
        // it must be whole objects with commas between them.
        std::string text = R"({"rect": {"sizeDelta": [)" + std::to_string(view.x) + "," +
                           std::to_string(view.y) +
                           R"(]}, "components": [
            {"type": "XGUI::XScrollRect", "fields": {"content": {"ref": "Content"}, "inertia": false}},
            {"type": ")" + std::string(List::StaticClass().name()) +
                           R"(", "fields": {"m_Template": {"ref": "Item"}, "m_Spacing": [10, 10])" +
                           (fields.empty() ? "" : ", " + fields) + R"(}}],
            "children": [
                {"name": "Content", "rect": {"anchorMin": [0, 1], "anchorMax": [0, 1], "pivot": [0, 1]},
                 "children": [)" +
                           slots + R"(]},
                {"name": "Item", "rect": {"sizeDelta": [100, 100]}, "children": [{"name": "Button", "rect": {}}]}]})";
        SceneObject* object = ObjectFromJson(text);
        object->transform()->SetParent(canvas->transform(), false);
        auto& list = *object->GetComponent<List>();
        // Listening starts before the first frame, so heard already holds the events of that frame
        // when Make returns. A test that cares for later events alone calls Heard first.
        Listen(list);
        Step();
        return list;
    }
    /// Writes down all events, items by their index.
    void Listen(XGUI::VirtualList& list)
    {
        using Item = XGUI::VirtualList::ListItemRenderer;
        // Makes a listener that adds its word, the item's index and a space: "show" for the item
        // of index 3 becomes "show3 ". The word is kept as a pointer, so it must outlive the list,
        // as literals do.
        auto write = [this](const char* what)
        { return [this, what](Item* item) { heard += what + std::to_string(item->index()) + " "; }; };
        list.onCreateRenderer()->AddListener(write("new"));
        list.onUpdateRenderer()->AddListener(write("show"));
        list.onRecycleRenderer()->AddListener(write("leave"));
        list.onUpdatePost()->AddListener([this](int) { heard += "post "; });
        list.onDataUpdateComplete()->AddListener([this](int) { heard += "complete "; });
    }
    // The exchange leaves an empty string behind, so two calls in a row give the text and then
    // nothing.
    std::string Heard() { return std::exchange(heard, {}); }
    /// What one frame makes the list tell.
    std::string HeardInStep()
    {
        Step();
        return Heard();
    }
    static std::vector<int> Live(const XGUI::VirtualList& list)
    {
        // The indices come in the order in which listItems yields them; nothing is sorted here.
        std::vector<int> live;
        for (const auto& [index, item] : list.listItems())
            live.push_back(index);
        return live;
    }
    void ScrollTo(XGUI::VirtualList& list, Vector2 position)
    {
        // The content moves, not the list. Its anchors and pivot are at the top left, so a y of
        // 110 shifts it by one row, an item of 100 and its gap of 10.
        list.content()->setAnchoredPosition(position);
        Step();
    }

    std::string heard;
};
