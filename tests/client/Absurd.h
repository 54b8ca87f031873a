#pragma once

#include "engine/lua/LuaState.h"
#include "engine/objects/Class.h"

/// Lets scripts call and set all that they can reach, with values that no honest one would use.
namespace Absurd
{
inline std::string KindOf(const Type& type)
{
    switch (type.kind)
    {
    case Kind::Bool:
        return "bool";
    case Kind::Text:
    case Kind::TextView:
    case Kind::OptionalText:
        return "text";
    case Kind::Vector:
    case Kind::Reference:
    case Kind::Pointer:
    case Kind::Backward:
    case Kind::Record:
        return type.classRecord ? std::string(type.classRecord().name()) : "";
    case Kind::Callback:
        return "callback";
    case Kind::List:
        return "list " + KindOf(*type.element);
    default:
        return "number";
    }
}
/// {name = {{"number", "Vector3"}, ...}}, and what can be written.
inline std::string MembersOf(const Class& first)
{
    std::string operations, properties;
    for (const Class* kind = &first; kind && kind != &ClassOf<Component>() && kind != &ClassOf<Counted>();
         kind = kind->base())
    {
        for (const Operation& operation : kind->operations())
        {
            operations += "{'" + std::string(operation.name) + "'";
            for (const Parameter& parameter : operation.parameters)
                operations += ", '" + KindOf(*parameter.type) + "'";
            operations += "}, ";
        }
        for (const Property& property : kind->properties())
            if ((property.marks & Marks::Write) && !property.isStatic && property.type)
                properties += "{'" + std::string(property.name) + "', '" + KindOf(*property.type) + "'}, ";
    }
    return "{operations = {" + operations + "}, properties = {" + properties + "}}";
}

/// Teaches the scripts the members of all classes whose names begin so. Afterwards `begin(seed)` starts a round, `add(thing,
/// class)` names what is attacked, `know(thing, class)` what is only passed along, and `strike(count)` does it. The
/// functions in `callbacks` are what listeners do.
inline void Learn(std::initializer_list<std::string_view> beginnings)
{
    LuaState::Run("members = {}", "=absurd");
    for (const Class* kind : Class::All())
        for (const std::string_view beginning : beginnings)
            if (kind->name().starts_with(beginning))
                LuaState::Run("members['" + std::string(kind->name()) + "'] = " + MembersOf(*kind),
                              "=absurd");
    LuaState::Run(R"(
        local numbers = {0, 1, -1, 0.02, 3, 0 / 0, 1 / 0, -1 / 0, 1e38, 2147483647, -2147483648}
        texts = {"", "no such thing", "spark.prefab", "hero_tpose.prefab", "sword.prefab", "Hand", "[1,1,4,2]", "a;b+c", "2_7"}
        function any(list) return list[math.random(#list)] end
        things = {}
        function give(kind)
            if kind == "number" then return any(numbers) end
            if kind == "bool" then return math.random(2) == 1 end
            if kind == "text" then return any(texts) end
            if kind == "callback" then
                return any(callbacks)
            end
            if kind:sub(1, 5) == "list " then
                local list = {}
                for i = 1, math.random(0, 3) do list[i] = give(kind:sub(6)) end
                return list
            end
            if kind == "Vector2" then return native.Vector2(any(numbers), any(numbers)) end
            if kind == "Vector3" then return native.Vector3(any(numbers), any(numbers), any(numbers)) end
            if kind == "Vector4" or kind == "Color" or kind == "Quaternion" then
                return native[kind](any(numbers), any(numbers), any(numbers), any(numbers))
            end
            return things[kind] and any(things[kind]) or nil
        end
        function know(thing, name)
            if thing ~= nil then
                things[name] = things[name] or {}
                table.insert(things[name], thing)
            end
            return {thing = thing, members = members[name]}
        end
        function attack(victim)
            local m, thing = victim.members, victim.thing
            if math.random(3) == 1 and #m.properties > 0 then
                local property = any(m.properties)
                said = property[1]
                pcall(function() thing[property[1]] = give(property[2]) end)
                return
            end
            if #m.operations == 0 then return end
            local operation, arguments = any(m.operations), {}
            for i = 2, #operation do arguments[i - 1] = give(operation[i]) end
            said = operation[1]
            pcall(function() thing[operation[1]](thing, table.unpack(arguments, 1, #operation - 1)) end)
            pcall(function() thing[operation[1]](table.unpack(arguments, 1, #operation - 1)) end)
        end
        function strike(count)
            for i = 1, count do
                attack(any(victims))
                history[#history + 1] = said
            end
        end
        -- From here on everything begins anew, in the order that the seed gives.
        function begin(seed)
            math.randomseed(seed)
            things, history, victims = {}, {}, {}
        end
        function add(thing, name)
            if thing ~= nil then table.insert(victims, know(thing, name)) end
        end
    )",
                  "=absurd");
}
} // namespace Absurd
