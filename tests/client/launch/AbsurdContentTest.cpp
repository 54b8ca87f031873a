#include "engine/assets/TreeFile.h"
#include "engine/objects/SceneObject.h"
#include "tests/client/ClientFixture.h"

#include <nlohmann/json.hpp>

using nlohmann::json;

namespace
{
/// What an artist's slip or a broken tool could have written, in four flavours.
json Absurd(const Type& type, int flavour, int depth = 0)
{
    const auto pick = [flavour](auto... values) { return std::array<json, 4>{json(values)...}[flavour]; };
    switch (type.kind)
    {
    case Kind::Bool:
        return flavour % 2 == 0;
    case Kind::Int8:
        return pick(-128, 127, 0, -1);
    case Kind::UInt8:
        return pick(0, 255, 1, 128);
    case Kind::Int16:
        return pick(-32768, 32767, 0, -1);
    case Kind::UInt16:
        return pick(0, 65535, 1, 32768);
    case Kind::Int32:
    case Kind::Int64:
        return pick(-2147483648LL, 2147483647LL, 0LL, -1LL);
    case Kind::UInt32:
    case Kind::UInt64:
        return pick(0LL, 4294967295LL, 1LL, 2147483648LL);
    case Kind::Enum:
        return pick(-1, 99, 0, 2147483647);
    case Kind::Float:
    case Kind::Double:
        return pick(-1e38, 1e38, 0.0, -1.0);
    case Kind::Text:
    case Kind::OptionalText:
        return pick("", "<color=", "nowhere/nothing.png", std::string(5000, '%'));
    case Kind::Vector:
    {
        json vector = json::array();
        for (std::size_t i = 0; i < type.classRecord().properties().size() && i < type.size / sizeof(float);
             ++i)
            vector.push_back(pick(-1e38, 1e38, 0.0, -1.0));
        return vector;
    }
    case Kind::Record:
    {
        json record = json::object();
        if (depth < 4)
            for (const Property* field : type.classRecord().contentFields())
                record[std::string(field->name)] = Absurd(*field->type, flavour, depth + 1);
        return record;
    }
    case Kind::List:
    {
        if (flavour == 3 || depth > 3)
            return json::array();
        return json::array({Absurd(*type.element, flavour, depth + 1), Absurd(*type.element, 2, depth + 1),
                            Absurd(*type.element, flavour, depth + 1)});
    }
    default:
        return nullptr;
    }
}

class AbsurdContentTest : public ClientTest
{
};
} // namespace

TEST_F(AbsurdContentTest, NoFieldOfATemplateEndsTheProgram)
{
    const json canvas = json::parse(R"({"name": "screen", "rect": {}, "components": [{"type": "Canvas"}]})");
    for (const Class* kind : Class::All())
    {
        if (!kind->Is(ClassOf<Component>()) || kind->isAbstract())
            continue;
        for (int flavour = 0; flavour < 4; ++flavour)
        {
            json fields = json::object();
            for (const Property* field : kind->contentFields())
                fields[std::string(field->name)] = Absurd(*field->type, flavour);
            json tree = canvas;
            tree["children"] = {{{"name", "child"},
                                 {"rect", {{"sizeDelta", {100, 100}}}},
                                 {"components", {{{"type", kind->name()}, {"fields", fields}}}},
                                 {"children", {{{"name", "Background"}, {"rect", json::object()}}}}}};
            SCOPED_TRACE(kind->name());
            TreeReader reader(nullptr);
            const Ref<SceneObject> made = reader.Add(tree, "screen");
            reader.SetFields();
            Ref<SceneObject> shown = Instantiate(made.get());
            Steps(3);
            const Ref<SceneObject> copy = Instantiate(shown.get());
            shown->SetActive(false);
            Steps(2);
            shown->SetActive(true);
            Destroy(copy.get());
            Step();
            Destroy(shown.get());
            Steps(2);
            while (!log().empty()) // complaints are fine
                TakeLog("");
        }
    }
}
