/*
 * Plays the uses of each widget case against a fresh widget whose Lua listener turns on it. One
 * run is made per case, event and deed: EventsOf gives the events from the class, the deeds sit in
 * a Lua table filled by SetUp, and the Lua global w joins both sides. Lua errors end in pcall, so
 * a run passes by coming through to its end. The one thing expected of a case is that some
 * listener was called.
 */
#include "tests/client/gui/WidgetCases.h"
#include "tests/engine/ui/UIFixture.h"

/// Listeners end, hide or empty the very widget that calls them, in each of its events.
class HostileListenersTest : public UITest
{
protected:
    void SetUp() override
    {
        UITest::SetUp();
        Lua(c_widgetUses);
        LuaState::Set("parent", Ref<Transform>(canvas->transform()));
        // A deed may not fit the widget, for instance when it has no ClearAll, so hear calls it
        // through pcall and counts the call beforehand. Events that are userdata take a listener,
        // the others are assigned the function itself.
        Lua(R"(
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
        )");
    }
    void TakeAll()
    {
        // The size is read once, before the loop, because taking lines may change it.
        for (std::size_t lines = log().size(); lines > 0; --lines)
            TakeLog("");
    }
};

TEST_F(HostileListenersTest, WidgetsSurviveThem)
{
    for (const WidgetCase& widget : WidgetCases())
    {
        const Class* kind = Class::Find(widget.kind);
        ASSERT_TRUE(kind) << widget.kind;
        // The count runs over all events and deeds of one case, so a single event that never fires
        // goes unnoticed as long as another one does.
        Lua("heard = 0");
        // The bound 11 is the length of the deeds table in SetUp. A deed added there is played
        // only when this bound grows with it.
        for (const std::string& event : EventsOf(*kind))
            for (int deed = 1; deed <= 11; ++deed)
            {
                SCOPED_TRACE(widget.kind + (" " + event) + " " + std::to_string(deed));
                // Deeds 1 to 3 may destroy the object or its component during the uses, so it is
                // held by a Ref up to the final DestroyNow.
                Ref<SceneObject> object = MakeWidget(widget, *canvas->transform());
                object->SetActive(true);
                LuaState::Set("w", Ref<Component>(object->GetComponent(*kind)));
                // The listener is attached after the object became active but before its first
                // frame, so events of that frame reach it.
                Lua("pcall(listen, '" + event + "', " + std::to_string(deed) + ")");
                Step();
                for (const std::string use : widget.uses)
                {
                    // Each use has its own pcall: when one fails on a widget that is already gone,
                    // the next ones are still tried. An empty use just lets two frames pass.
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
