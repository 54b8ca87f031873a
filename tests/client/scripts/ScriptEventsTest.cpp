/*
 * Raises events from the host by module and name: the name is looked up in EventDefine, where a
 * dot leads into a group, and its number goes to the script's Dispatcher.dispatchEvent.
 */
#include "client/scripts/ScriptEvents.h"

#include "tests/support/Fixture.h"

using ScriptEventsTest = FrameTest;

TEST_F(ScriptEventsTest, ScriptsHearOfEventsByNumber)
{
    ScriptEvents::Raise("OPEN", "ActionModule");
    TakeLog("ScriptEvents::Raise ActionModule: there is no Dispatcher.dispatchEvent");

    Lua(R"(
        heard = ""
        EventDefine = {OPEN = 7, TALE = {OVER = 7}}
        Dispatcher = {dispatchEvent = function(...)
            local id, data = ...
            heard = heard .. id .. (data and data.code or "none") .. select("#", ...) .. " "
            assert(id == 7, "unknown event")
        end})");
    LuaTable data = LuaTable::New();
    data.Set("code", 5);
    ScriptEvents::Raise("OPEN", "ActionModule", data);
    ScriptEvents::Raise("OPEN", "ActionModule");
    ScriptEvents::Raise("CLOSE", "TinyGameModule");
    TakeLog("XSInterfaceImpl::DoLuaAction TinyGameModule:dispatchEvent  ");
    ScriptEvents::Raise("TALE.OVER", "ActionModule"); // of a group
    // Each entry is the id, the data's code and the argument count, so 7, 5 and 3 read 753. CLOSE
    // is not defined and arrives as 0, which trips the assert after it was noted.
    EXPECT_EQ(Lua("return heard"), "753 7none3 0none3 7none3 ");
}
