#include "engine/objects/Class.h"
#include "tests/client/PackageAssets.h"
#include "tests/engine/ui/UIFixture.h"

/// Scripts make mistakes: nothing that they pass may end the program.
class AbsurdScriptsTest : public UITestOf<PackageAssetsTest>
{
protected:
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
    /// Fills it with what fits the type and makes no sense; `turn` is 0, 1 or 2.
    static void Spoil(const Type& type, void* value, int turn)
    {
        constexpr float c_numbers[] = {NAN, -1, 1e38f};
        constexpr std::int32_t c_wholes[] = {INT_MIN, -1, INT_MAX};
        switch (type.kind)
        {
        case Kind::Int32:
        case Kind::UInt32:
        case Kind::Enum:
            std::memcpy(value, &c_wholes[turn], std::min<std::size_t>(type.size, sizeof *c_wholes));
            break;
        case Kind::Float:
        case Kind::Vector:
            std::fill_n(static_cast<float*>(value), type.size / sizeof(float), c_numbers[turn]);
            break;
        case Kind::Text:
            *static_cast<std::string*>(value) = "no such thing";
            break;
        case Kind::Record:
            for (const Property& part : type.classRecord().properties())
                if (part.isField() && !part.isStatic)
                    Spoil(*part.type, part.At(value), turn);
            break;
        case Kind::List:
            for (int i = 0; type.list->insert && i < 3; ++i)
                type.list->insert(value, 0);
            for (std::size_t i = 0; i < type.list->size(value); ++i)
                Spoil(*type.element, type.list->at(value, i), turn);
            break;
        default:
            break;
        }
    }
    void ForgetLog()
    {
        for (std::size_t lines = log().size(); lines > 0; --lines)
            TakeLog("");
    }
};

TEST_F(AbsurdScriptsTest, WidgetsSurviveThem)
{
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
        Steps(3);
        Lua("pcall(function() victim:DestroyNow() end)");
        Step();
        ForgetLog();
    }
}

TEST_F(AbsurdScriptsTest, WidgetsSurviveAbsurdContent)
{
    for (const Class* kind : Class::All())
        for (int turn = 0; turn < 3 && kind->Is(ClassOf<Component>()) && !kind->isAbstract(); ++turn)
        {
            SCOPED_TRACE(std::string(kind->name()) + " " + std::to_string(turn));
            const Ref<SceneObject> original = SceneObject::MakeTemplate("template");
            original->AddComponent<RectTransform>();
            Component* widget = original->AddComponent(*kind);
            for (const Property* field : kind->contentFields())
                if (widget && field->isField())
                    Spoil(*field->type, field->At(static_cast<Counted*>(widget)), turn);
            const Ref<SceneObject> copy = Instantiate(original, canvas->transform());
            Steps(3);
            DestroyNow(copy);
            DestroyNow(original);
            Step();
            ForgetLog();
        }
}
