#include "engine/io/Text.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "tests/client/gui/PicturesFixture.h"

#include <random>

namespace
{
/// Rows of lists are used again and again: what a widget shows must not depend on when it was told, nor on what it was
/// told before.
class LooksTest : public PicturesTest
{
protected:
    void SetUp() override
    {
        PicturesTest::SetUp();
        Log::SetSink([](Log::Level, std::string_view) {}); // some values are mistakes
        Lua(R"(pictures = {}
            for _, name in ipairs({"red.png", "blue.png"}) do
                local image = native.SceneObject(name):AddComponent("XGUI::XImage")
                image.spriteAssetName = name
                pictures[#pictures + 1] = image
            end)");
        WaitUntil([this] { return Lua("return pictures[1].sprite and pictures[2].sprite") != "nil"; });
    }

    /// As a script writes it. Empty for references, since the widget that one led to before keeps its look.
    std::string ValueOf(const Property& property)
    {
        const auto any = [this](const std::vector<std::string>& values)
        { return values[m_random() % values.size()]; };
        switch (property.type->kind)
        {
        case Kind::Bool:
            return any({"true", "false"});
        case Kind::Enum:
            return any({"0", "1"});
        case Kind::Integer:
        case Kind::Float:
            return any({"0", "1", "2", "5"});
        case Kind::Text:
            return property.name.ends_with("Name") ? any({"'red.png'", "'blue.png'", "'unknown.png'", "''"})
                                                   : any({"'one'", "'two words'", "'<b>b</b>'", "''"});
        case Kind::Vector:
            if (property.type->classRecord().name() == "Color")
                return any({"native.Color(1, 0, 0, 1)", "native.Color(0, 1, 0, 0.5)"});
            return "";
        default:
            return "";
        }
    }

    /// Gives what can be seen after so many scripts, some seconds after each. The first one comes before it is shown.
    std::string Look(const Class& kind, std::initializer_list<std::string> scripts)
    {
        const Ref<SceneObject> object = Add<RectTransform>("it", {200, 100}).sceneObject();
        object->SetActive(false);
        if (!kind.Is(Graphic::StaticClass())) // controls and effects change one
            object->AddComponent<Text>()->setText("some words");
        LuaState::Set("it", Ref(object->AddComponent(kind)));
        Lua("if it.spriteAssetName then it.spriteAssetName = 'red.png' end"); // without a sprite it is hidden
        for (const std::string& script : scripts)
        {
            Lua("pcall(function() " + script + " end)");
            object->SetActive(true);
            Steps(15, 0.1);
        }
        Drawn();
        std::string look;
        for (const Draw* draw : draws())
            for (const Vertex& corner : draw->vertices)
                if (corner.color.a > 0)
                    look +=
                        Format("{0:0} {1:0} {2} {3} {4:0.0} {5:0.0}, ", corner.position.x, corner.position.y,
                               int(corner.color.g), int(corner.color.a), draw->color.g, draw->color.a);
        DestroyNow(object);
        Step();
        return look;
    }

    std::mt19937 m_random{1};
};
} // namespace

TEST_F(LooksTest, DoNotDependOnTheMoment)
{
    // What is there keeps its size, and the file of an image comes later.
    const std::set<std::string_view> stated{"autoSetNativeSize", "horizontalFit", "verticalFit",
                                            "XGUI::XTiledImage.spriteAssetName", "XGUI::XImageFile.visible"};
    int seen = 0;
    const auto check = [&](const Class& kind, const Property& property)
    {
        const std::string name = Format("{0}.{1}", std::string(kind.name()), std::string(property.name));
        const std::string before = ValueOf(property), value = ValueOf(property);
        if (value.empty() || stated.contains(name) || stated.contains(property.name))
            return;
        const auto set = [&](const std::string& to)
        { return Format("it.{0} = {1}", std::string(property.name), to); };
        const std::string look = Look(kind, {set(value)});
        EXPECT_EQ(Look(kind, {"", set(value)}), look) << name << " = " << value << " while it is shown";
        EXPECT_EQ(Look(kind, {set(before), set(value)}), look)
            << name << " = " << value << " after " << before;
        seen += !look.empty();
    };
    for (int round = 0; round < 3; ++round)
        for (const Class* kind : Class::All())
            if (kind->Is(UIElement::StaticClass()) && !kind->isAbstract() &&
                !kind->Is(LayoutGroup::StaticClass()))
                for (const Class* record = kind; record != &ClassOf<Component>(); record = record->base())
                    for (const Property& property : record->properties())
                        if ((property.marks & Marks::Write) && !property.isStatic && property.type)
                            check(*kind, property);
    EXPECT_GT(seen, 500);
}
