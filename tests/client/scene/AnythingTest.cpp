#include "engine/io/Text.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/renderers/MeshRenderer.h"
#include "tests/client/PackageAssets.h"

#include <filesystem>
#include <regex>

namespace
{
/// Those that the folder's files register.
std::vector<const Class*> ClassesOf(const std::string& folder)
{
    std::set<std::string> names;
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
        if (names.contains(name) ||
            names.contains(name.substr(name.find("::") == name.npos ? 0 : name.find("::") + 2)))
            classes.push_back(record);
    }
    return classes;
}

template <class T>
std::string NamesOf(const Class& record, const std::vector<T>& (Class::*members)() const)
{
    std::string names;
    for (const Class* each = &record; each && each != &ClassOf<Component>(); each = each->base())
        for (const T& member : (each->*members)())
            names += Format("'{0}',", std::string(member.name));
    return names;
}

/// Sets and calls members of `it` and of its class at random.
constexpr const char* c_play = R"(
    math.randomseed(seed)
    local values = {-1, 0, 1, 2147483647, -2147483648, 1e38, -1e38, 0/0, 1/0, 0.5, '', 'x', true, false, {},
                    function() end, it, object, object.transform, object.transform.position}
    local function any() return values[math.random(0, #values)] end
    local class = it
    for try = 1, isComponent and 0 or 9 do
        pcall(function() it = class(any(), any()) end)
    end
    for round = 1, 40 do
        local name, call = properties[math.random(#properties)], operations[math.random(#operations)]
        pcall(function() local old = it[name] it[name] = any() end)
        local list = {any() or 0, any() or 0, any() or 0, any() or 0, any() or 0, any() or 0, any() or 0, any() or 0}
        for count = 0, 8 do
            pcall(function() it[call](it, table.unpack(list, 1, count)) end)
            pcall(function() class[call](table.unpack(list, 1, count)) end)
            pcall(function() it[call](it, nil, table.unpack(list, 1, count)) end)
        end
    end)";
} // namespace

using AnythingTest = PackageAssetsTest;

TEST_F(AnythingTest, ScriptsSetAndCallWhatTheyLike)
{
    Log::SetSink([](Log::Level, std::string_view) {}); // they are told of it in hundreds of lines
    Offer({{"nothing.txt", "x"}});
    const std::vector<const Class*> classes = ClassesOf("client/scene");
    EXPECT_GT(classes.size(), 100u);
    for (const Class* record : classes)
        for (int seed = 1; seed < 3; ++seed)
        {
            const bool isComponent = record->Is(ClassOf<Component>());
            if (isComponent && record->isAbstract())
                break;
            const Ref<SceneObject> object = SceneObject::Make("it");
            object->AddComponent<Camera>();
            object->AddComponent<MeshFilter>();
            object->AddComponent<MeshRenderer>();
            LuaState::Set("object", object);
            LuaState::Set("seed", seed);
            LuaState::Set("isComponent", isComponent);
            if (isComponent)
                LuaState::Set("it", Ref<Component>(object->AddComponent(*record)));
            else
                Lua("it = native." + std::regex_replace(std::string(record->name()), std::regex("::"), "."));
            Lua(Format("properties, operations = {{{0} 'name'}}, {{{1} 'GetType'}}",
                       NamesOf(*record, &Class::properties), NamesOf(*record, &Class::operations)));
            for (int i = 0; i < 3 && object; ++i)
            {
                Lua(c_play);
                Steps(2, 1 / 30.0);
            }
            if (object)
                DestroyNow(object);
            Step();
        }
}
