/*
 * Feeds unsuitable values to the widgets as a faulty script might. The test walks the registered
 * classes, writes the member names of each concrete XGUI component into a Lua table, and lets one
 * Lua function set properties and call operations with odd arguments. Lua errors are caught and
 * logged lines discarded, so the test is about the program surviving and not about results.
 */
#include "engine/objects/Class.h"
#include "tests/client/PackageAssets.h"
#include "tests/engine/ui/UIFixture.h"

/// Scripts make mistakes: nothing that they pass may end the program.
class AbsurdScriptsTest : public UITestOf<PackageAssetsTest>
{
protected:
    // Builds the source of a Lua table, such as {operations = {'Show', }, properties = {}}; Lua
    // accepts the trailing comma. Properties that cannot be written are left out.
    static std::string MembersOf(const Class& kind)
    {
        std::string text = "{operations = {";
        for (const Operation& operation : kind.operations())
            if (!operation.isStatic) // what belongs to everybody would change the other tests
                text += "'" + std::string(operation.name) + "', ";
        text += "}, properties = {";
        for (const Property& property : kind.properties())
            if ((property.marks & Marks::Write) && !property.isStatic)
                text += "'" + std::string(property.name) + "', ";
        return text + "}}";
    }
};

TEST_F(AbsurdScriptsTest, WidgetsSurviveThem)
{
    // The list begins with nil, where Lua's length operator is not reliable, so its 11 entries are
    // counted by hand. Each access has its own pcall, so one error does not end the round.
    Lua(R"(
        local V, values = native.Vector2, {nil, 0 / 0, 1e38, -1, "", "no such thing", true, {}, function() end,
            2147483647, -2147483648}
        local count = 11
        function attack(parent, name, members)
            local object = native.SceneObject(name, parent)
            object:AddComponent("RectTransform")
            local widget = object:AddComponent(name)
            for i = 1, count do
                local value = values[i]
                for _, property in ipairs(members.properties) do
                    pcall(function() local before = widget[property] widget[property] = value end)
                end
                for _, operation in ipairs(members.operations) do
                    pcall(function() widget[operation](widget) end)
                    pcall(function() widget[operation](widget, value, value, value, value, value, value) end)
                    pcall(function() widget[operation](widget, V(value, value), value, value) end)
                end
            end
            return object
        end)");
    LuaState::Set("parent", Ref<Transform>(canvas->transform()));
    for (const Class* kind : Class::All())
    {
        if (!kind->Is(ClassOf<Component>()) || kind->isAbstract() || !kind->name().starts_with("XGUI::"))
            continue;
        SCOPED_TRACE(kind->name());
        Lua("victim = attack(parent, '" + std::string(kind->name()) + "', " + MembersOf(*kind) + ")");
        // Damage may show only when the widget next updates, so the game runs on before it is
        // destroyed.
        Steps(3);
        // One of the calls may already have destroyed the object, hence the pcall.
        Lua("pcall(function() victim:DestroyNow() end)");
        Step();
        // The number of lines is read once, before taking them shortens the log.
        for (std::size_t lines = log().size(); lines > 0; --lines)
            TakeLog("");
    }
}
