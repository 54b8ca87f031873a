/*
 * Drives native classes from Lua with random and unfitting values. MembersOf writes a class record
 * out as the text of a Lua table, in which KindOf names the sort of value that a parameter or
 * property takes, and Learn runs these texts and then defines the Lua functions that act on them.
 * The state is kept in Lua globals, so Learn has to run before begin, and begin before add or
 * strike, since only begin creates things, victims and history. From victims strike draws a
 * target, and use asks give for values and makes the call under pcall.
 */
#pragma once

#include "engine/io/Text.h"
#include "engine/lua/LuaState.h"
#include "engine/objects/Class.h"

/// Scripts that know every member of every class, and use them with values that no honest one would.
namespace Absurd
{
// The strings are a small language that the Lua function give reads back, so a new one needs a
// branch there too. Lists nest by prefix: a list of lists of Vector3 is "list list Vector3", and
// give cuts five characters off the front per level until the bare kind is left.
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
        // A type without a class record becomes the empty string, for which give finds no things
        // and passes nil, or now and then a misfit.
        return type.classRecord ? std::string(type.classRecord().name()) : "";
    case Kind::Callback:
        return "callback";
    case Kind::List:
        return "list " + KindOf(*type.element);
    default:
        return "number";
    }
}
/// {{name = "Wear", "number", "Vector3"}, {name = "speed", isProperty = true, "number"}, ...}, with those of its bases.
/// A property that is only read has no kind.
inline std::string MembersOf(const Class& first)
{
    std::string members;
    // Leaves the table open: the doubled brace comes out of Format as a single one, and the loops
    // below close it after adding the kinds. Those become the positional entries of the Lua table,
    // so #member is the number of arguments that use passes.
    const auto begin = [&](std::string_view name, bool isStatic, bool isProperty)
    {
        members += Format("{{name = '{0}', isStatic = {1}, isProperty = {2}", std::string(name),
                          isStatic ? "true" : "false", isProperty ? "true" : "false");
    };
    for (const Class* kind = &first; kind; kind = kind->base())
    {
        // Does not apply to the first class, so Component and Counted still list their own members
        // when they are asked for themselves.
        if (kind != &first && (kind == &ClassOf<Component>() || kind == &ClassOf<Counted>()))
            break; // what all have
        for (const Operation& operation : kind->operations())
        {
            begin(operation.name, operation.isStatic, false);
            for (const Parameter& parameter : operation.parameters)
                if (parameter.passing != Passing::Out)
                    members += ", '" + KindOf(*parameter.type) + "'";
            members += "}, ";
        }
        for (const Property& property : kind->properties())
            if ((property.marks & Marks::ReadWrite) && property.type)
            {
                begin(property.name, property.isStatic, true);
                // Without a kind here member[1] is nil in Lua, and use stops after reading instead
                // of trying to set.
                if (property.marks & Marks::Write)
                    members += ", '" + KindOf(*property.type) + "'";
                members += "}, ";
            }
    }
    return "{" + members + "}";
}

/// Teaches the scripts all classes. Afterwards `begin(seed)` starts a round, `add(thing, class)` names what is attacked,
/// `know(thing, class)` what is only passed along, and `strike(count)` does it. The functions in `callbacks` are what
/// listeners do.
inline void Learn()
{
    LuaState::Run("members = {}", "=absurd");
    // One chunk per class, filed under the name of its record. The Lua function add looks members
    // up by that same name; with another it would store nil, and strike would raise an error on
    // taking its length, outside of pcall.
    for (const Class* kind : Class::All())
        LuaState::Run("members['" + std::string(kind->name()) + "'] = " + MembersOf(*kind), "=absurd");
    // Some draws start at 0, an index the tables leave empty, so nil turns up among the misfits
    // and strike sometimes skips a go. things is searched by the exact class name: an object also
    // serves a parameter of its base class only if know was called with that name too. note sets
    // said before the call is made, and strike adds it to history after. The unpack calls pass
    // #member because a nil among the arguments would make the length of the list unreliable.
    // meddles is not set here, so meddle is not called until a test sets it.
    LuaState::Run(R"(
        local numbers = {0, 1, -1, 0.02, 3, 0 / 0, 1 / 0, -1 / 0, 1e38, 2147483647, -2147483648}
        local ring, deep, full = {}, {}, {}
        ring[1], ring.x, ring.ring = ring, ring, ring
        for i = 1, 100000 do deep = {deep} end
        for i = 1, 3000 do full[i] = i end
        local misfits = {0.5, "x", true, {}, function() end, native.Vector2(0 / 0, 1e38), ring, deep, full,
            setmetatable({}, {__index = function() error("careless") end, __len = function() return 2^31 end}),
            coroutine.create(function() end), native.SceneObject, 2^53, 100000}
        --- Of what writers of scripts, players and servers send along.
        local rare = {("long "):rep(20000), "a\0b", "\xff\xfe\x80", ("<b><color=#f00>"):rep(3000), ("["):rep(100000),
            ('{"a":'):rep(50000), "../../../x", "/etc/passwd", "%s%n%99999999d", "{0}{99999999}{-1}", "(a*)*b", ("(a|a)*"):rep(30),
            "1e999", "-0", "http://127.0.0.1:1/x", "http://[", "\n\r\t", "a/b/../../..", (" "):rep(5000), "<sprite=99999999>"}
        texts = {"", "no such thing", "spark.prefab", "hero_tpose.prefab", "sword.prefab", "Hand", "[1,1,4,2]", "a;b+c", "2_7"}
        callbacks = {function() end}
        function any(list) return list[math.random(#list)] end
        function give(kind)
            if math.random(20) == 1 then return misfits[math.random(0, #misfits)] end -- or none
            if kind == "number" then return any(numbers) end
            if kind == "bool" then return math.random(2) == 1 end
            if kind == "text" then return any(math.random(8) == 1 and rare or texts) end
            if kind == "callback" then return any(callbacks) end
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
        end
        function note(name) said = name end
        --- Changes one of the program's own lists or maps, which may then say so in the log. Only where `meddles` is set.
        function meddle(list)
            pcall(any({function() list:Clear() end, function() list:RemoveAt(0) end, function() list:Add(list[0]) end,
                function() list:Add(any(numbers)) end, function() list:Add() end,
                function() for key in pairs(list) do list[key] = any(numbers) end end,
                function() for key in pairs(list) do list[key] = nil end end}))
        end
        --- Reads and sets the property or calls the operation, with what `give` has for it; gives what pcall does.
        function use(thing, member)
            note(member.name)
            if member.isProperty then
                local isRead, before = pcall(function() return thing[member.name] end)
                if meddles and type(before) == "userdata" and math.random(3) == 1 then meddle(before) end
                if not member[1] then return isRead, before end
                return pcall(function() thing[member.name] = give(member[1], before) end)
            end
            local arguments = {}
            for i, kind in ipairs(member) do arguments[i] = give(kind) end
            return pcall(function()
                if member.isStatic then return thing[member.name](table.unpack(arguments, 1, #member)) end
                return thing[member.name](thing, table.unpack(arguments, 1, #member))
            end)
        end
        function strike(count)
            for i = 1, count do
                local victim = any(victims)
                local member = victim.members[math.random(0, #victim.members)]
                if member and not (member.isProperty and member.isStatic) then -- those would stay for the next test
                    use(victim.thing, member)
                    history[#history + 1] = said
                end
            end
        end
        -- From here on everything begins anew, in the order that the seed gives.
        function begin(seed)
            math.randomseed(seed)
            things, history, victims = {}, {}, {}
        end
        function add(thing, name)
            know(thing, name)
            if thing ~= nil then table.insert(victims, {thing = thing, members = members[name]}) end
        end
    )",
                  "=absurd");
}
} // namespace Absurd
