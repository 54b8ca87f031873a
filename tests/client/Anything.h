/*
 * Throws random values at the classes that one folder registers. ClassesOf finds them by searching
 * the sources for REGISTER, and Play builds a scene object for one of them, hands it to Lua
 * through globals and runs c_play on it with frames in between. The script makes its random calls
 * under pcall, so Lua errors raised by them do not end the run. A test may set the global friends
 * beforehand to add values of its own.
 */
#pragma once

#include "engine/io/Text.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/renderers/MeshRenderer.h"
#include "tests/client/ClientFixture.h"

#include <filesystem>
#include <regex>

/// Scripts set and call at random what a folder's classes offer, and must not end the program by it.
namespace Anything
{
/// Those that the folder's files register.
inline std::vector<const Class*> ClassesOf(const std::string& folder)
{
    std::set<std::string> names;
    // Captures the first argument of REGISTER up to its comma, made of letters, digits,
    // underscores and colons.
    const std::regex registration(R"(REGISTER\(([\w:]+),)");
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.path().extension() == ".cpp")
        {
            const std::string text = *Files::ReadText(entry.path().string());
            for (std::sregex_iterator found(text.begin(), text.end(), registration), end; found != end;
                 ++found)
                names.insert((*found)[1]);
        }
    std::vector<const Class*> classes;
    for (const Class* record : Class::All())
    {
        const std::string name(record->name());
        // The sources may leave out the outermost namespace: a record named A::B::C is found as
        // A::B::C or as B::C, while a name without :: is compared as it is.
        if (names.contains(name) ||
            names.contains(name.substr(name.find("::") == name.npos ? 0 : name.find("::") + 2)))
            classes.push_back(record);
    }
    return classes;
}

// One loop serves both properties and operations, as the member pointer says which list to read.
// What Component and its bases have is left out. The result ends in a comma, as in 'a','b', so
// that Play can append one more name.
template <class T>
std::string NamesOf(const Class& record, const std::vector<T>& (Class::*members)() const)
{
    std::string names;
    for (const Class* each = &record; each && each != &ClassOf<Component>(); each = each->base())
        for (const T& member : (each->*members)())
            names += Format("'{0}',", std::string(member.name));
    return names;
}

/// Sets and calls members of `it` and of its class at random, also from the callbacks that it is given. `friends` are
/// values that make sense to some of them.
constexpr const char* c_play = R"(
    math.randomseed(seed)
    local function careless() error('careless') end
    local function ends() native.Object.DestroyNow(object) end
    local function hides() object:SetActive(false) object:SetActive(true) end
    local depth = 0
    local function again()
        if depth > 3 then return end
        depth = depth + 1
        pcall(function() it[last](it, table.unpack(lastList)) end)
        depth = depth - 1
    end
    local values = {-1, 0, 1, 2147483647, -2147483648, 1e38, -1e38, 0/0, 1/0, 0.5, '', 'x', true, false, {},
                    function() end, careless, hides, again, seed % 4 == 0 and ends or again, it, object,
                    object.transform, object.transform.position, gone}
    for _, value in ipairs(friends or {}) do values[#values + 1] = value end
    local function any() return values[math.random(0, #values)] end
    local class = it
    for try = 1, isComponent and 0 or 9 do
        pcall(function() it = class(any(), any()) end)
    end
    for round = 1, 40 do
        local name, call = properties[math.random(#properties)], operations[math.random(#operations)]
        pcall(function() local old = it[name] it[name] = any() end)
        local list = {any() or 0, any() or 0, any() or 0, any() or 0, any() or 0, any() or 0, any() or 0, any() or 0}
        last, lastList = call, list
        for count = 0, 8 do
            pcall(function() it[call](it, table.unpack(list, 1, count)) end)
            pcall(function() class[call](table.unpack(list, 1, count)) end)
            pcall(function() it[call](it, nil, table.unpack(list, 1, count)) end)
        end
    end)";

// Fixture has to supply Lua, Step and Steps. They are called through this-> because the base
// depends on the template parameter.
template <class Fixture>
class Test : public Fixture
{
protected:
    void Play(const Class& record, int seed)
    {
        const bool isComponent = record.Is(ClassOf<Component>());
        // An abstract component cannot be added to an object, so there is nothing to play with.
        if (isComponent && record.isAbstract())
            return;
        SCOPED_TRACE(Format("{0} {1}", std::string(record.name()), seed));
        const Ref<SceneObject> object = SceneObject::Make("it"), gone = SceneObject::Make("gone");
        object->AddComponent<Camera>();
        object->AddComponent<MeshFilter>();
        object->AddComponent<MeshRenderer>();
        LuaState::Set("object", object);
        LuaState::Set("gone", gone);
        // Destroyed only after Lua has it, so the script holds a reference to an object that is no
        // more.
        DestroyNow(gone);
        LuaState::Set("seed", seed);
        LuaState::Set("isComponent", isComponent);
        // A component is ready as an instance. For other classes `it` starts as the class itself,
        // A::B being native.A.B, and c_play makes nine attempts at constructing one, a success
        // replacing it.
        if (isComponent)
            LuaState::Set("it", Ref<Component>(object->AddComponent(record)));
        else
            this->Lua("it = native." + std::regex_replace(std::string(record.name()), std::regex("::"), "."));
        // The fixed last names keep both lists from being empty, as the script draws an index from
        // 1 to their length. With one property speed the first becomes {'speed', 'name'}.
        this->Lua(Format("properties, operations = {{{0} 'name'}}, {{{1} 'GetType'}}",
                         NamesOf(record, &Class::properties), NamesOf(record, &Class::operations)));
        // The script reseeds at its start, so the three goes begin with the same draws but meet an
        // object that the earlier ones and the frames may have changed. With a seed divisible by
        // four it also has a callback that destroys the object, hence the test here and below.
        for (int i = 0; i < 3 && object; ++i)
        {
            this->Lua(c_play);
            this->Steps(2, 1 / 30.0);
        }
        if (object)
            DestroyNow(object);
        this->Step();
    }
};
} // namespace Anything
