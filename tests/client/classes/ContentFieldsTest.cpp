/*
 * Tries concrete component classes with random, often absurd field values and demands that the
 * process survives. Forger writes a JSON template from the type descriptions of a class, Try reads
 * it, copies the result, runs a few frames and destroys it, and TryAll repeats that for eight
 * seeds per class. All this happens in a child process, which must exit with code 0. Before each
 * attempt the class and seed are written to a file, from which the parent names the culprit.
 */
#include "engine/assets/AssetReferences.h"
#include "engine/assets/TreeFile.h"
#include "engine/io/Files.h"
#include "engine/ui/UIElement.h"
#include "tests/client/fight/FightFixture.h"
#include "tests/engine/ui/UIFixture.h"

#include <iostream>
#include <random>

#include <nlohmann/json.hpp>

namespace
{
using nlohmann::json;

/// Writes templates as no honest author would: their fields reach the classes past all setters.
class Forger
{
public:
    // The seed alone decides what is drawn, so a class and seed from a failure message give the
    // same template again.
    explicit Forger(int seed) : m_random(static_cast<unsigned>(seed)) {}

    /// One object with that component, and others around it to refer to.
    json Template(const Class& kind)
    {
        json children = json::array();
        for (const char* beside : c_beside)
            children.push_back(
                {{"name", beside}, {"rect", json::object()}, {"components", {{{"type", beside}}}}});
        json fields = json::object();
        // Classes with fewer than four content fields get all of them. In larger ones each field
        // is written with a chance of two in three, so that defaults are mixed with forged values.
        for (const Property* field : kind.contentFields())
            if (Below(3) || kind.contentFields().size() < 4)
                fields[std::string(field->name)] = Value(field->isField() ? *field->type : *field->written);
        json components = json::array();
        for (const char* with : {"Camera", "MeshFilter", "MeshRenderer"})
            if (Below(2))
                components.push_back({{"type", with}});
        components.push_back({{"type", kind.name()}, {"fields", fields}});
        return {
            {"rect", {{"sizeDelta", {Number(), 100}}}}, {"components", components}, {"children", children}};
    }

private:
    static constexpr const char* c_beside[] = {"XGUI::XImage",  "XGUI::XTextMesh",     "XGUI::XScrollRect",
                                               "XGUI::XButton", "SkinnedMeshRenderer", "Camera",
                                               "AudioSource",   "AnimationController", "ParticleSystem"};

    // Gives a number from 0 to end - 1. end must not be 0, as it is a divisor.
    std::size_t Below(std::size_t end) { return m_random() / 7 % end; }
    json Number()
    {
        // JSON has no literals for NaN and the infinities, so they are written as text. 16777217
        // is 2^24 + 1, the first whole number that a float cannot hold.
        const json numbers[] = {0,          1,           -1,         2,           0.001,   1e-30,
                                3,          100,         100000,     1e38,        -1e38,   "NaN",
                                "Infinity", "-Infinity", 2147483647, -2147483648, 16777217};
        return numbers[Below(std::size(numbers))];
    }
    json Whole(const Type& type)
    {
        const std::int64_t numbers[] = {0, 1, 2, 3, 7, 100, 255, 100000, 2147483647, -1, -2147483648};
        const std::int64_t number = numbers[Below(std::size(numbers))];
        // An unsigned type cannot take a negative number, so -1 and -2147483648 both become
        // 4294967295, the largest value of 32 bits.
        return !type.isSigned && number < 0 ? 4294967295 : number;
    }
    json Text()
    {
        const std::string texts[] = {"",
                                     "x",
                                     "spark.prefab",
                                     "hero_tpose.prefab",
                                     "../x",
                                     "XGUI::XImage",
                                     "{0}%s",
                                     "<size=99999>a",
                                     std::string(3000, 'w'),
                                     "\n\n",
                                     "1,2;3|4",
                                     "stand"};
        return texts[Below(std::size(texts))];
    }
    json Reference(const Class& wanted)
    {
        // Draws up to four neighbours in search of one whose class fits. For an object or a
        // transform any of them will do, since each neighbour has both. If none fits, a component
        // or an abstract class gets null and another class is written out as a record, unless the
        // nesting is already deeper than 2.
        for (std::size_t tries = 0; tries < 4; ++tries)
        {
            const char* name = c_beside[Below(std::size(c_beside))];
            if (wanted.Is(ClassOf<SceneObject>()) || wanted.Is(ClassOf<Transform>()) ||
                Class::Find(name)->Is(wanted))
                return {{"ref", Below(5) ? name : ""}};
        }
        const bool isPart = wanted.Is(ClassOf<Component>()) || wanted.isAbstract();
        return isPart || m_depth > 2 ? json() : Record(wanted);
    }
    json Record(const Class& kind)
    {
        json fields = json::object();
        // Records can contain records of their own kind. The depth counted here is what ends that
        // recursion in Reference() and Value().
        ++m_depth;
        for (const Property* field : kind.contentFields())
            fields[std::string(field->name)] = Value(field->isField() ? *field->type : *field->written);
        --m_depth;
        return fields;
    }
    json Value(const Type& type)
    {
        switch (type.kind)
        {
        case Kind::Bool:
            return Below(2) == 1;
        case Kind::Integer:
            return Whole(type);
        case Kind::Float:
        case Kind::Double:
            return Number();
        case Kind::Text:
        case Kind::OptionalText:
        case Kind::TextView:
            return Text();
        case Kind::Enum:
            // Enums get the same numbers as integers, so values that no enumerator has turn up
            // too.
            return Whole(type);
        case Kind::Vector:
        {
            json parts = json::array();
            // One number for each float in the vector: a size of 12 bytes gives three.
            for (std::size_t i = 0; i < type.size / sizeof(float); ++i)
                parts.push_back(Number());
            return parts;
        }
        case Kind::Record:
            return m_depth > 3 ? json::object() : Record(type.classRecord());
        case Kind::Reference:
        case Kind::Backward:
        case Kind::Pointer:
            return type.callback ? json::array() : Reference(type.classRecord());
        case Kind::InPlace:
        case Kind::Shared:
            return Value(*type.element);
        case Kind::List:
        {
            json items = json::array();
            // A list has 0 to 3 items, but outside records one in twelve has 300. From depth 4 on
            // lists stay empty, so the template remains finite.
            if (m_depth < 4)
                for (std::size_t count = m_depth || Below(12) ? Below(4) : 300; count > 0; --count)
                    items.push_back(Value(*type.element));
            return items;
        }
        default:
            return nullptr;
        }
    }

    std::minstd_rand m_random;
    int m_depth = 0;
};

/// Bundles come from a server, which may lie: whatever their templates say, the program goes on.
class ContentFieldsTest : public UITestOf<FightTest>
{
protected:
    /// Ends the process: much of what goes on belongs to the whole program.
    [[noreturn]] void TryAll()
    {
        Log::SetSink([](Log::Level, std::string_view) {}); // it is told of it in thousands of lines
        Offer(files);
        // Relative paths now lead into the test's folder, so files that a component writes there
        // go away with it.
        std::filesystem::current_path(folder.path());
        // With a random seed of 7 the seeds run from 700 to 707, so different runs do not overlap.
        const int first = 100 * GTEST_FLAG_GET(random_seed); // --gtest_random_seed=7 tries others
        for (const Class* kind : Class::All())
            for (int seed = first; seed < first + 8; ++seed)
                if (kind->Is(ClassOf<Component>()) && !kind->isAbstract())
                    Try(*kind, seed);
        std::filesystem::remove_all(folder.path());
        // Leaves without running destructors or exit handlers, so the exit code speaks for the
        // attempts and not for the clean-up after them.
        std::_Exit(0);
    }

private:
    void Try(const Class& kind, int seed)
    {
        // Written before the attempt, and the temporary stream is closed at the end of this
        // statement, so the file is complete even if the process dies in the next one.
        std::ofstream(std::getenv("LAST_TRIED")) << kind.name() << ", " << seed;
        const json text = Forger(seed).Template(kind);
        const Ref<SceneObject> screen = SceneObject::Make("screen");
        screen->AddComponent<Canvas>();
        // Refusing a template with an exception is a proper answer. What counts as failure is that
        // the process ends.
        try
        {
            AssetReferences references;
            TreeReader reader(&references);
            const Ref<SceneObject> made = reader.Add(text, "it");
            reader.SetFields();
            // The screen is tested here and again before it is destroyed, as is the copy after the
            // frames, because what a template sets off may have removed them.
            const Ref<SceneObject> copy = Instantiate(made.get(), screen ? screen->transform() : nullptr);
            Steps(2, 1 / 30.0);
            // One long frame after two short ones, to let timers and animations jump ahead.
            Step(0.5);
            if (copy)
                DestroyNow(Instantiate(copy.get()));
        }
        catch (const std::exception&)
        {
        }
        if (screen)
            DestroyNow(screen);
        // One more frame after the screen is gone, in which anything still pointing to the
        // destroyed objects would show.
        Step();
    }
};

TEST_F(ContentFieldsTest, NoneEndsTheProgram)
{
    setenv("LAST_TRIED", (folder / "last").c_str(), 0); // the process that tries them has it from this one
    // In this style the child starts the program afresh and runs this test up to the EXPECT_EXIT,
    // instead of going on from a fork of a process that may have threads. It therefore passes the
    // setenv above itself.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(TryAll(), testing::ExitedWithCode(0), "")
        << "The last one tried was " << *Files::ReadText(folder / "last");
    unsetenv("LAST_TRIED");
}
} // namespace
