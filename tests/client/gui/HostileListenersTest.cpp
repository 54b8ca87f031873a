#include "engine/objects/Event.h"
#include "tests/engine/ui/UIFixture.h"
#include "tests/support/Bundles.h"

/// Listeners end, hide or empty the very widget that calls them, in each of its events.
class HostileListenersTest : public UITest
{
protected:
    struct Case
    {
        const char* kind;
        std::string fields;
        std::string more;              ///< further components, each with a comma before it
        std::vector<const char*> uses; ///< what scripts and players do with the widget `w`, in turn
    };

    void SetUp() override
    {
        UITest::SetUp();
        LuaState::Set("parent", Ref<Transform>(canvas->transform()));
        Lua(R"(
            local V = native.Vector2
            deeds = {
                function(w) w.sceneObject:DestroyNow() end,
                function(w) w.sceneObject:Destroy() end,
                function(w) w:DestroyNow() end,
                function(w) w.sceneObject:SetActive(false) end,
                function(w) w:ClearEvent() end,
                function(w) w:ClearAll() end,
                function(w) w.dataCount = 0 w.dataCount = 3 w:ForceRefresh() end,
                function(w) w.totalCount = 1 w:ForceRefresh() end,
                function(w) w:GetComponent("XGUI.XScrollRect").content:DestroyNow() end,
                function(w) w:Recycle() w:RecyclesAll() end,
                function(w) w.transform:Find("Item").sceneObject:DestroyNow() end,
            }
            function listen(event, deed)
                local function hear() heard = heard + 1 pcall(deeds[deed], w) end
                local known = w[event]
                if type(known) == "userdata" then known:AddListener(hear) else w[event] = hear end
            end
            function click(object)
                native.EventSystem.Execute(object, native.EventKind.PointerClick, native.PointerEvent())
            end
            function scroll(x, y) w:GetComponent("XGUI.XScrollRect").content.anchoredPosition = V(x, y) end
        )");
    }
    SceneObject* Make(const Case& widget)
    {
        SceneObject* object = ObjectFromJson(
            R"({"rect": {"sizeDelta": [300, 250]}, "components": [)"
            R"({"type": "XGUI::XScrollRect", "fields": {"content": {"ref": "Content"}, "inertia": false}}, {"type": ")" +
            std::string(widget.kind) + R"(", "fields": {)" + widget.fields + "}}" + widget.more +
            R"(], "children": [
                {"name": "Content", "rect": {"sizeDelta": [300, 0], "pivot": [0, 1], "anchorMin": [0, 1], "anchorMax": [0, 1]},
                 "children": [{"name": "Slot", "rect": {}}, {"name": "cell_tpl0", "active": false,
                    "rect": {"sizeDelta": [300, 100], "pivot": [0, 1], "anchorMin": [0, 1], "anchorMax": [0, 1]}}]},
                {"name": "Item", "rect": {"sizeDelta": [100, 100]}, "components": [{"type": "XGUI::XButton"}],
                 "children": [{"name": "Text", "rect": {}, "components": [{"type": "XGUI::XTextMesh"}]}]}]})");
        object->transform()->SetParent(canvas->transform(), false);
        return object;
    }
    void TakeAll()
    {
        for (std::size_t lines = log().size(); lines > 0; --lines)
            TakeLog("");
    }
    static bool IsEvent(const Property& property)
    {
        const Type* type =
            property.isStatic || !(property.marks & Marks::ReadWrite) ? nullptr : property.type;
        return type && (type->callback ||
                        (type->kind == Kind::Pointer && type->classRecord().Is(ClassOf<EventBase>())));
    }
    static std::vector<std::string> EventsOf(const Class& widget)
    {
        std::vector<std::string> events;
        for (const Class* kind = &widget; kind; kind = kind->base())
            for (const Property& property : kind->properties())
                if (IsEvent(property))
                    events.emplace_back(property.name);
        return events;
    }
};

TEST_F(HostileListenersTest, WidgetsSurviveThem)
{
    const std::string item = R"("m_Template": {"ref": "Item"})";
    const std::vector<const char*> list = {"w.dataCount = 9 w:ForceRefresh()", "scroll(0, 300)",
                                           "scroll(0, 0)", "w:ScrollToIndex(8, 0.02, false, 0, 0)",
                                           "w.dataCount = 2"};
    const std::vector<const char*> loader = {"w.dataCount = 5", "w:ForceRefresh()", "w.dataCount = 2"};
    const std::vector<const char*> alert = {"w:ShowAlert('a', false, 0, false)",
                                            "w:ShowAlert('b', false, 0, false)", "", "", "w:StopAnim()"};
    const std::vector<const char*> bar = {"w:runProgress(50, 0.05)", "w:startProgress(90, 20)",
                                          "w:SetValue(1, 2, 0.02, true)", "w:SetValue(2, 2, 0.02, true)", ""};
    const Case cases[] = {
        {"XGUI::XListView", item, "", list},
        {"XGUI::XListView", item + R"(, "m_WaitCreateCount": 2, "m_ListLayout": 2)", "", list},
        {"XGUI::XListView", item + R"(, "m_ListLayout": 3)", "", list},
        {"XGUI::XAnnulusListView", item, "", list},
        {"XGUI::XSlipListView", item, "", {"w.dataCount = 4", "w:PlayCheckAnim(2, 0.1)", "", ""}},
        {"XGUI::XListView", item,
         R"(, {"type": "XGUI::XListViewCenter"}, {"type": "XGUI::XListViewAutoSub"})", list},
        {"XGUI::XFlexView",
         item,
         "",
         {"w.totalCount = 9 w:Init()", "w:ForceRefresh()", "scroll(0, 300)", "scroll(0, 0)"}},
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
        {"XGUI::XListTreeView",
         R"("m_scrollRect": {"ref": ""}, "m_content": {"ref": "Content"}, "m_scrollToSelect": true,
            "templates": [{"template": {"ref": "Item"}}])",
         "",
         {R"(w:SetData('{"list": [{"title": "a", "list": [{"title": "b"}, {"title": "c"}]}, {"title": "d"}, {}, {}, {}, {}]}'))",
          "", "w:SetSeleIndex('0_1')", "", "", "scroll(0, 300)", "click(w:GetTreeItem('1').gameObject)",
          "w:CancelSelected()", "w:SetData('{}')"}},
        {"XGUI::XChatComponent",
         R"("m_limitNum": 5)",
         "",
         {"for i = 1, 9 do w:InsertItem(0, i) end", "scroll(0, 400)", "scroll(0, 0)", "w:InsertItem(0, 2)"}},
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
        {"XGUI::XLayoutLoader", item, "", loader},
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
    for (const Case& widget : cases)
    {
        const Class* kind = Class::Find(widget.kind);
        ASSERT_TRUE(kind) << widget.kind;
        Lua("heard = 0");
        for (const std::string& event : EventsOf(*kind))
            for (int deed = 1; deed <= 11; ++deed)
            {
                SCOPED_TRACE(widget.kind + (" " + event) + " " + std::to_string(deed));
                Ref<SceneObject> object = Make(widget);
                LuaState::Set("w", Ref<Component>(object->GetComponent(*kind)));
                Lua("pcall(listen, '" + event + "', " + std::to_string(deed) + ")");
                Step();
                for (const std::string use : widget.uses)
                {
                    Lua("pcall(function() " + use + " end)");
                    Steps(2);
                }
                DestroyNow(object);
                Step();
                TakeAll();
            }
        EXPECT_NE(Lua("return heard"), "0") << widget.kind << " never called anybody";
    }
}
