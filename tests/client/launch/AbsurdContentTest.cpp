/*
 * Puts nonsense into the content fields of each component class that is not abstract and runs the
 * result for a few frames. Slips makes the values from a seed, guided by the type of each field,
 * and collects the components that its references need. The test builds a tree from them, reads
 * it, copies it, hides and shows it, and destroys it. Nothing is compared: the test passes if the
 * program survives, and whatever was logged is thrown away.
 */
#include "engine/assets/TreeFile.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/Transform.h"
#include "tests/client/ClientFixture.h"

#include <random>

#include <nlohmann/json.hpp>

using nlohmann::json;

namespace
{
/// Field values as an artist's slip or a broken tool writes them: of the right type, and nonsense.
class Slips
{
public:
    // The same seed gives the same values, so a failure can be repeated from the class name and
    // seed in the trace.
    explicit Slips(unsigned seed) : m_random(seed) {}

    json Value(const Type& type, int depth = 0)
    {
        switch (type.kind)
        {
        case Kind::Bool:
            return Any(true, false);
        case Kind::Integer:
        {
            // The largest value that fits, with sizes above four bytes treated as four. One
            // unsigned byte gives 2^8 - 1 = 255; four signed bytes give 2^31 - 1 = 2147483647, and
            // -most - 1 is then the smallest.
            const std::int64_t most =
                (std::int64_t(1) << (std::min<int>(type.size, 4) * 8 - type.isSigned)) - 1;
            return type.isSigned ? Any(-most - 1, most, 0, -1, 1, 3) : Any(most, 0, 1, 3);
        }
        case Kind::Enum:
            return Any(-1, 99, 0, 1, 2, 3, 2147483647);
        case Kind::Float:
        case Kind::Double:
            // 1e38 still fits a float, whose limit is about 3.4e38, but multiplying it by ten
            // overflows to infinity.
            return Any(-1e38, 1e38, 0.0, -1.0, 1.0, 1e-30);
        case Kind::Text:
        case Kind::OptionalText:
            return Any("", "<color=", "nowhere/nothing.png", "text", std::string(5000, '%'));
        case Kind::Vector:
        {
            json vector = json::array();
            // One number is drawn for each float in the vector. The second 1.0 makes that ordinary
            // value twice as likely as the others.
            for (std::size_t i = 0; i < type.size / sizeof(float); ++i)
                vector.push_back(Any(-1e38, 1e38, 0.0, -1.0, 1.0, 1.0));
            return vector;
        }
        case Kind::Record:
        {
            json record = json::object();
            // From depth 4 on, records and lists stay empty. Without this limit a type that
            // contains itself would never end.
            if (depth < 4)
                for (const Property* field : type.classRecord().contentFields())
                    record[std::string(field->name)] = Value(*field->type, depth + 1);
            return record;
        }
        case Kind::List:
        {
            json list = json::array();
            for (int i = Any(0, 1, 3); i > 0 && depth < 4; --i)
                list.push_back(Value(*type.element, depth + 1));
            return list;
        }
        case Kind::Reference:
        case Kind::Backward:
            // Half of the references are null. The others go through Part, which may add a
            // component to "parts" as a side effect.
            return Any(false, true) ? Part(type.classRecord()) : json();
        default:
            return nullptr;
        }
    }

    /// The components that the values refer to.
    json parts = json::array();

private:
    template <class... T>
    json Any(T... values)
    {
        // The values are turned into json first, so that numbers, texts and truth values fit in
        // one array.
        return std::array<json, sizeof...(T)>{json(values)...}[m_random() % sizeof...(T)];
    }
    json Part(const Class& kind)
    {
        if (&kind == &ClassOf<SceneObject>())
            return {{"ref", "child/Background"}};
        // References to abstract classes, to Transform and to anything that is no component stay
        // null, since none of these can be listed as a part to add.
        if (!kind.Is(ClassOf<Component>()) || kind.isAbstract() || kind.Is(ClassOf<Transform>()))
            return nullptr;
        const json part = {{"type", kind.name()}};
        // Several fields may refer to the same class; they share one component instead of adding
        // it twice.
        if (std::ranges::find(parts, part) == parts.end())
            parts.push_back(part);
        return {{"ref", "child/Background:" + std::string(kind.name())}};
    }

    std::minstd_rand m_random;
};

class AbsurdContentTest : public ClientTest
{
protected:
    void TakeComplaints()
    {
        // Complaints are expected here, so the log is emptied entry by entry, whatever it says.
        while (!log().empty())
            TakeLog("");
    }
};
} // namespace

TEST_F(AbsurdContentTest, NoFieldOfATemplateEndsTheProgram)
{
    for (const Class* kind : Class::All())
    {
        if (!kind->Is(ClassOf<Component>()) || kind->isAbstract())
            continue;
        for (unsigned seed = 1; seed <= 12; ++seed)
        {
            SCOPED_TRACE(std::string(kind->name()) + ' ' + std::to_string(seed));
            Slips slips(seed);
            // The fields must be filled before the tree is written below, because drawing the
            // values is what fills slips.parts, and the tree takes a copy of that list.
            json fields = json::object();
            for (const Property* field : kind->contentFields())
                fields[std::string(field->name)] = slips.Value(*field->type);
            const json tree = {
                {"name", "screen"},
                {"rect", json::object()},
                {"components", {{{"type", "Canvas"}}}},
                {"children",
                 {{{"name", "child"},
                   {"rect", {{"sizeDelta", {100, 100}}}},
                   {"components", {{{"type", kind->name()}, {"fields", fields}}}},
                   {"children",
                    {{{"name", "Background"}, {"rect", json::object()}, {"components", slips.parts}}}}}}}};

            TreeReader reader(nullptr);
            const Ref<SceneObject> made = reader.Add(tree, "screen");
            // Fields are set once the whole tree has been added, so a reference to
            // "child/Background" finds its object.
            reader.SetFields();
            const Ref<SceneObject> shown = Instantiate(made.get());
            Steps(3);
            // This copies an object that has already run for three frames, not a fresh template,
            // so state gathered while running is copied too. The copy then runs on while the first
            // is hidden.
            const Ref<SceneObject> copy = Instantiate(shown.get());
            shown->SetActive(false);
            Steps(2);
            shown->SetActive(true);
            Destroy(copy.get());
            Step();
            Destroy(shown.get());
            // Destroy is followed by steps so that the objects' end runs within this seed, under
            // its trace.
            Steps(2);
            TakeComplaints();
        }
    }
}
