/*
 * Describes widgets as data, so that one loop can build and use very different classes alike. A
 * WidgetCase carries pieces of JSON and Lua; MakeWidget pastes the JSON into a common object with
 * a scroll rect and a few named children, and the uses are Lua chunks for the caller to run. Those
 * chunks and the helpers in c_widgetUses work on the global w, so the script must have been run
 * and w set before the first use. EventsOf finds by reflection what a listener can be attached to.
 */
#pragma once

#include "engine/objects/Event.h"
#include "engine/ui/RectTransform.h"
#include "tests/support/Bundles.h"

/// Widgets that show what scripts give them, with what scripts and players do with each.
struct WidgetCase
{
    // The full class name. It serves as the component type in the JSON and for looking the class
    // up, so both must know it by this spelling.
    const char* kind;
    // Stands between the braces of the component's fields: pairs with commas between them and none
    // in front, or empty for the defaults.
    std::string fields;
    std::string more;              ///< further components, each with a comma before it
    // The strings are not copied, only pointed to, so they have to be literals or live as long as
    // the case.
    std::vector<const char*> uses; ///< of the widget `w`, in turn
};

/// What the uses call.
constexpr const char* c_widgetUses = R"(
    function click(object)
        native.EventSystem.Execute(object, native.EventKind.PointerClick, native.PointerEvent())
    end
    --- Rows of the list inside the widget.
    function inner(count)
        local list = w.transform:Find("Inner"):GetComponent("XGUI::XListView")
        list.onUpdateRenderer:RemoveAllListeners()
        list.onUpdateRenderer:AddListener(function(row)
            row.gameObject:GetComponentInChildren("XGUI::XTextMesh", true).text = "inner " .. row.index
        end)
        list.dataCount = count
    end
    function scroll(x, y) w:GetComponent("XGUI.XScrollRect").content.anchoredPosition = native.Vector2(x, y) end)";

// Builds the widget with everything that a case may refer to. Item, Other and Inner/Row serve as
// templates, Content is what scrolls, Slot is a parent to find by name, and Inner is a complete
// list of its own for widgets that hold another one. Fields name these children in "ref", deeper
// ones by their path, as in "Inner/Rows". The object is returned inactive, and the caller has to
// activate it.
inline SceneObject* MakeWidget(const WidgetCase& widget, Transform& parent)
{
    // The object starts inactive, so the widget can be placed, and its component handed to
    // scripts, before it comes to life. A scroll rect always comes before the widget's own
    // component; in the case that is about XGUI::XScrollRect the object therefore has two of them.
    // Renaming a child here breaks the cases and Lua helpers that look for it by name.
    SceneObject* object = ObjectFromJson(
        R"({"active": false, "rect": {"sizeDelta": [300, 250]}, "components": [)"
        R"({"type": "XGUI::XScrollRect", "fields": {"content": {"ref": "Content"}, "inertia": false}}, {"type": ")" +
        std::string(widget.kind) + R"(", "fields": {)" + widget.fields + "}}" + widget.more +
        R"(], "children": [
            {"name": "Content", "rect": {"sizeDelta": [300, 0], "pivot": [0, 1], "anchorMin": [0, 1], "anchorMax": [0, 1]},
             "children": [{"name": "Slot", "rect": {}}, {"name": "cell_tpl0", "active": false,
                "components": [{"type": "XGUI::XTextMesh"}, {"type": "ContentSizeFitter", "fields": {"verticalFit": "Preferred"}}],
                "rect": {"sizeDelta": [300, 100], "pivot": [0, 1], "anchorMin": [0, 1], "anchorMax": [0, 1]}}]},
            {"name": "Item", "rect": {"sizeDelta": [100, 100]}, "components": [{"type": "XGUI::XButton"}],
             "children": [{"name": "Text", "rect": {}, "components": [{"type": "XGUI::XTextMesh"}]}]},
            {"name": "Other", "active": false, "rect": {"sizeDelta": [150, 60]},
             "children": [{"name": "Text", "rect": {"sizeDelta": [150, 60]}, "components": [{"type": "XGUI::XTextMesh"}]}]},
            {"name": "Inner", "rect": {"sizeDelta": [200, 150], "pivot": [0, 1], "anchorMin": [0, 1], "anchorMax": [0, 1]},
             "components": [{"type": "XGUI::XScrollRect", "fields": {"content": {"ref": "Inner/Rows"}}},
                            {"type": "XGUI::XListView", "fields": {"m_Template": {"ref": "Inner/Row"}}}],
             "children": [{"name": "Rows", "rect": {}},
                {"name": "Row", "rect": {"sizeDelta": [100, 30]},
                 "children": [{"name": "Text", "rect": {}, "components": [{"type": "XGUI::XTextMesh"}]}]}]}]})");
    // The parent is set while the object is still inactive, so the widget is already below the
    // canvas when it wakes.
    object->transform()->SetParent(&parent, false);
    return object;
}

/// The names of all that scripts can listen to.
inline std::vector<std::string> EventsOf(const Class& widget)
{
    // Names are gathered as copies, so they stay good without the properties they came from.
    std::vector<std::string> events;
    // Climbs from the class to its bases, so inherited events are found too, behind the class's
    // own. The type is checked for null before it is looked into. Static properties and those
    // without a read or write mark are left out. What remains must be a callback, which a script
    // assigns, or a pointer to a class that is an EventBase, to which it adds a listener.
    for (const Class* kind = &widget; kind; kind = kind->base())
        for (const Property& property : kind->properties())
            if (const Type* type = property.type;
                type && !property.isStatic && (property.marks & Marks::ReadWrite) &&
                (type->callback ||
                 (type->kind == Kind::Pointer && type->classRecord().Is(ClassOf<EventBase>()))))
                events.emplace_back(property.name);
    // Empty for a class without events. A name that a class and its base both have would be in it
    // twice.
    return events;
}

// The list is built anew on each call and returned by value, so callers may keep or change their
// copy. A class appears several times where its settings lead through different code.
inline std::vector<WidgetCase> WidgetCases()
{
    // Has no comma at either end. Further fields are added with one in front: item with a layout
    // of 3 becomes "m_Template": {"ref": "Item"}, "m_ListLayout": 3.
    const std::string item = R"("m_Template": {"ref": "Item"})";
    // The usual life of a list: fill it, scroll away and back, glide to the last item and shrink
    // it. Indices count from 0, so 8 is the last of 9. In a single column nine items of 100 are
    // 900 high in a view of 250, so scrolling by 300 brings other items into sight. Shrinking to 2
    // comes while the glide to item 8 may still be under way.
    const std::vector<const char*> list = {"w.dataCount = 9 w:ForceRefresh()", "scroll(0, 300)",
                                           "scroll(0, 0)", "w:ScrollToIndex(8, 0.02, false, 0, 0)",
                                           "w.dataCount = 2"};
    // Loaders are not scrolled here; they grow to 5, refresh and shrink to 2, so that items are
    // both made and given up.
    const std::vector<const char*> loader = {"w.dataCount = 5", "w:ForceRefresh()", "w.dataCount = 2"};
    // The second alert comes while the first may still show. The two empty uses let frames pass,
    // so that StopAnim meets alerts that are already on their way.
    const std::vector<const char*> alert = {"w:ShowAlert('a', false, 0, false)",
                                            "w:ShowAlert('b', false, 0, false)", "", "", "w:StopAnim()"};
    // Each use starts a new run, possibly before the last one is through. The empty one at the end
    // gives the last SetValue more frames.
    const std::vector<const char*> bar = {"w:runProgress(50, 0.05)", "w:startProgress(90, 20)",
                                          "w:SetValue(1, 2, 0.02, true)", "w:SetValue(2, 2, 0.02, true)", ""};
    // Statements within one string run in the same frame, those in separate strings have frames
    // between them. That is why "w:OpenExpanded(0, 2) inner(2)" is a single use: the rows are
    // filled before the next frame. Cases of the same class differ in their fields or uses, but
    // messages built from kind alone do not tell them apart, so a new case is easier to trace when
    // its uses are distinct. Backwards steps, such as going from 30 rows to 0 and then to 4, are
    // there on purpose, as they make widgets give items up and need them again.
    return {
        {"XGUI::XListView", item, "", list},
        {"XGUI::XListView", item + R"(, "m_WaitCreateCount": 2, "m_ListLayout": 2)", "", list},
        {"XGUI::XListView", item + R"(, "m_ListLayout": 3)", "", list},
        {"XGUI::XListView",
         item,
         "",
         {"w.dataCount = 30", "w:ScrollToVisible(20, 0.02)", "w.verticalSpacing = 20",
          "w.template = w.transform:Find('Other').sceneObject w:ForceRefresh()",
          "w:ScrollToIndex(10, 0.02, true, 0, 0)",
          "w.layout = native.XGUI.XListView.ListLayout.Horizontal w:ScrollToIndex(3, 0.02, false, 0, 0)",
          "w.layout = native.XGUI.XListView.ListLayout.Grid w:ScrollToIndex(0, 0, false, 0, 0)",
          "w:ScrollToIndex(29, 0, false, 0, 0)", "w.dataCount = 0", "w.dataCount = 4"}},
        {"XGUI::XAnnulusListView", item, "", list},
        {"XGUI::XSlipListView", item, "", {"w.dataCount = 4", "w:PlayCheckAnim(2, 0.1)", "", ""}},
        {"XGUI::XListView", item, R"(, {"type": "XGUI::XListViewCenter"}, {"type": "XListViewAutoSub"})",
         list},
        {"XGUI::XFlexView",
         item,
         "",
         {"w.totalCount = 9 w:Init()", "w:ForceRefresh()", "scroll(0, 300)", "scroll(0, 0)"}},
        {"XGUI::XFlexView",
         item,
         "",
         {"w.totalCount = 40 w:Init() w:ForceRefresh()", "w:ScrollToIndex(20, 0.02, 0, 0)",
          "w.rowSpace = 30 w:ForceRefresh()", "w.totalCount = 3 w:ForceRefresh()"}},
        {"XGUI::XDepthView",
         item + R"(, "m_Template_ParentName": "Slot")",
         "",
         {"w.dataCount = 3 w:ForceRefresh()", "w:ForceRefresh()"}},
        {"XGUI::XGiftView",
         item + R"(, "m_TemplateAsset": "", "m_TotalRow": 2, "m_DelayTime": 0, "m_FastDelayTime": 0)",
         "",
         {"w.dataCount = 9 w:PlayGiftAnim()", "", "w:ShowGiftImmediately()", "scroll(0, 300)", "scroll(0, 0)",
          "w.dataCount = 0"}},
        {"XGUI::XTabListView",
         R"("m_templateItem": {"ref": "Item"}, "totalCount": 3)",
         "",
         {"w:ForceRefresh()", "w:OpenExpanded(1, 2)", "w:ForceRefresh()", "w:CloseExpanded()"}},
        {"XGUI::XTabListView",
         R"("m_templateItem": {"ref": "Item"}, "totalCount": 3, "viewChildCount": 3, "m_listViewRect": {"ref": "Inner"},
            "m_childList": {"ref": "Inner"})",
         "",
         {"w:ForceRefresh() w:OpenExpanded(0, 2) inner(2)", "w:OpenExpanded(1, 9) inner(9)",
          "w:CloseExpanded()", "w:OpenExpanded(2, 1) inner(1)"}},
        {"XGUI::XListTreeView",
         R"("m_scrollRect": {"ref": ""}, "m_content": {"ref": "Content"}, "m_scrollToSelect": true,
            "templates": [{"template": {"ref": "Item"}}])",
         "",
         {R"(w:SetData('{"list": [{"title": "a", "list": [{"title": "b"}, {"title": "c"}]}, {"title": "d"}, {}, {}, {}, {}]}'))",
          "", "w:SetSeleIndex('0_1')", "", "", "scroll(0, 300)", "click(w:GetTreeItem('1').gameObject)",
          "w:CancelSelected()", R"(w:SetData('{"list": []}'))"}},
        {"XGUI::XChatComponent",
         R"("m_limitNum": 5)",
         "",
         {"for i = 1, 9 do w:InsertItem(0, i) end", "scroll(0, 400)", "scroll(0, 0)", "w:InsertItem(0, 2)"}},
        {"XGUI::XChatComponent",
         "",
         "",
         {"for i = 1, 30 do w:InsertItem(0, i) end", "w:ScrollToIndex(5, 0.02)",
          "w:InsertItem(0, 40) w:InsertItem(0, 35)", "w:CalculatePos(false, 50) w:InsertItem(0, 50)",
          "w:ClearAll() w:InsertItem(0, 7)"}},
        {"XGUI::XAlert",
         item +
             R"(, "m_itemMask": {"ref": "Content"}, "m_FadeTime": 0.02, "m_DelayTime": 0.02, "m_FadeOutTime": 0.02)",
         "", alert},
        {"XGUI::XMagicalAlert",
         item + R"(, "m_itemMask": {"ref": "Content"}, "m_FadeTime": 0.02, "m_DelayTime": 0.02)", "", alert},
        {"XGUI::XSideAlert",
         item + R"(, "m_itemMask": {"ref": "Content"}, "m_FadeTime": 0.02, "m_DelayTime": 0.02)",
         "",
         {"local c = native.Color(1, 1, 1, 1) w:ShowAlert('a', c, c, c, c)", "", "", ""}},
        {"XGUI::XLayoutLoader", item, R"(, {"type": "VerticalLayoutGroup"})", loader},
        {"XLayoutLoaderList", item + R"(, "m_ListLayout": 2)", "", loader},
        {"XGUI::XCenterLayoutLoader", item, "", loader},
        {"XGUI::XListHorizontalLayoutGroup", item, "", {"w:Count(5)", "w:Count(2)", "w:Count(4)"}},
        {"XGUI::XToggle",
         R"("m_MoveGameObject": {"ref": "Item"})",
         "",
         {"click(w.sceneObject)", "w.isOn = not w.isOn", "w.enabledSelect = false click(w.sceneObject)"}},
        {"XGUI::XVoiceToggle", "", "", {"w:ChageValue()", "w:SwitchOn()", "w:SwitchOff()"}},
        {"XGUI::XButton",
         "",
         R"(, {"type": "XGUI::XButtonGroup"})",
         {"w.group = w:GetComponent('XGUI.XButtonGroup')", "click(w.sceneObject)", "w.isSelected = false",
          "w:SetSelected(true, true)"}},
        {"XGUI::XButtonTime", "", "", {"w:SetTime('{0}', 0)", "click(w.sceneObject)"}},
        {"XGUI::XDropDown",
         R"("options": [{"text": "a"}, {"text": "b"}], "template": {"ref": "Item"})",
         "",
         {"click(w.sceneObject)", "w.value = 1", "w:Hide()"}},
        {"XGUI::XProgress", R"("maxValue": 100)", "", bar},
        {"XGUI::XProgressSize", R"("progress_img": null, "m_playType": 1)", "", bar},
        {"XGUI::XScrollRect",
         R"("content": {"ref": "Content"})",
         "",
         {"w.content.sizeDelta = native.Vector2(900, 900)", "scroll(0, 300)", "w:ScrollToBottom(0)",
          "w:ScrollToTop(0.02)", "w:ScrollToPosition(native.Vector2(50, 50), 0.02)",
          "w:OnBeginDrag(native.PointerEvent())", "w:OnEndDrag(native.PointerEvent())"}},
        {"XGUI::XSlider", "", "", {"w.value = 0.5", "w.Value2 = 1", "click(w.sceneObject)"}},
    };
}
