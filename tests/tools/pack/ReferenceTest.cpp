/*
 * Checks the description of the native classes that lua::Reference writes for editors. Two small
 * components are registered with the kinds of members scripts can meet: fields, properties,
 * overloads, callbacks, an enumeration and a member passed through. The first test uses the
 * registration alone; the second adds names and comments, which Headers takes from C++ source
 * given as text. That text repeats the registered members by name, so a change to the classes may
 * need one there too. The result must also parse as Lua.
 */
#include "tools/pack/Reference.h"

#include "engine/lua/Syntax.h"
#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/objects/RegisterPart.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace
{
/// Held by the kettle; scripts know its members as the kettle's own.
class Lamp
{
public:
    float light = 0;
    void Shine(float brightness) { light = brightness; }
};

// The bodies are mostly empty, as only names and signatures reach the reference; nothing here is
// ever called.
class Kettle : public Component
{
    REGISTERED(Kettle)

public:
    Lamp lamp;
    enum class Lid
    {
        Open,
        Shut
    };

    float m_Heat = 0;
    int cups = 0;
    std::string label() const { return {}; }
    void setLabel(std::string) {}
    void Pour(int, float) {}
    void Pour(const std::string&, float) {}
    void Pour(const std::string&) {}
    void Whistle(bool) {}
    void Fill(int) {}
    void Drain(int) {}
    Action<int, bool> onBoiled;
    Action<Kettle*, int> onWhistled;
};

class Teapot : public Component
{
    REGISTERED(Teapot)

public:
    // Becomes table<string, native.Teapot> in the reference.
    std::map<std::string, Ref<Teapot>> friends;
    Action<int> onPoured;
    int pours() const { return 0; }
    std::string Greet(const std::string&, int) { return {}; }
    std::string Greet(Kettle::Lid) { return {}; }
};
} // namespace

ENUMERATION(Kettle::Lid)

REGISTER_ENUM(Kettle::Lid)
{
    c.Value("Open", Kettle::Lid::Open);
    c.Value("Shut", Kettle::Lid::Shut);
}

REGISTER(Kettle, Component)
{
    // Two names for one field: templates use m_Heat, scripts use heat. The reference shows both.
    c.Field<&Kettle::m_Heat>("m_Heat", "heat");
    c.Field<&Kettle::cups>("cups");
    c.Property<&Kettle::label, &Kettle::setLabel>("label");
    // The cast picks one of the overloads. The first one registered becomes the function in the
    // reference, and the later ones are added as "@overload" lines, so the order matters.
    c.Operation<static_cast<void (Kettle::*)(int, float)>(&Kettle::Pour)>("Pour");
    c.Operation<static_cast<void (Kettle::*)(const std::string&, float)>(&Kettle::Pour)>("Pour");
    c.Operation<static_cast<void (Kettle::*)(const std::string&)>(&Kettle::Pour)>("Pour");
    c.Operation<&Kettle::Whistle>("Whistle");
    c.Operation<&Kettle::Fill>("Fill");
    c.Operation<&Kettle::Drain>("Drain");
    c.Callback<&Kettle::onBoiled>("onBoiled");
    c.Callback<&Kettle::onWhistled>("onWhistled");
    // What is registered through lamp appears as the kettle's own, such as native.Kettle:Shine.
    Through<&Kettle::lamp> lamp(c);
    lamp.Field<&Lamp::light>("light");
    lamp.Operation<&Lamp::Shine>("Shine");
}

REGISTER(Teapot, Component)
{
    c.Field<&Teapot::friends>("friends");
    c.Callback<&Teapot::onPoured>("onPoured");
    // With no setter given, the reference marks it "only read".
    c.Property<&Teapot::pours>("pours");
    // The 3 is the default of the last parameter, which is therefore written as "integer?" with
    // its value.
    c.Operation<Overload<const std::string&, int>(&Teapot::Greet)>("Greet", {std::int64_t(3)});
    c.Operation<Overload<Kettle::Lid>(&Teapot::Greet)>("Greet");
}

TEST(ReferenceTest, EditorsSeeWhatThereIs)
{
    const std::string reference = lua::Reference();
    // Without headers, parameters are named after their types: text, integer, lid.
    for (const char* part :
         {"---@class native.Teapot: native.Component\n", "---@field heat number\n",
          "---@field onPoured fun(integer: integer)\n", "---@field pours integer only read\n",
          "---@field friends table<string, native.Teapot>\n", "---@field Shut native.Kettle.Lid 1\n",
          "---@param text string\n---@param integer? integer 3\n---@return string\n"
          "function native.Teapot:Greet(text, integer) end\n",
          "---@overload fun(self: native.Teapot, lid: native.Kettle.Lid): string\n"})
        EXPECT_THAT(reference, testing::HasSubstr(part));
    EXPECT_EQ(SyntaxError(reference, "reference"), "");
}

TEST(ReferenceTest, HeadersGiveNamesAndComments)
{
    lua::Headers headers;
    // Full of things that can mislead a simple reader: a macro with an open brace, braces in a
    // character and in a string, a forward declaration, a plain comment that must not be taken.
    // Fill has no comment of its own and gets "to the brim" from its base class, while Drain must
    // not get the one of Lamp::Drain. The free function Whistle describes the method of that name.
    headers.Read(R"(#pragma once
#define TWICE(x) \
    { x
class Kettle;
template <class T>
struct Vessel
{
    virtual void Pour(int table, float amount); ///< out
    virtual void Fill(int);                     ///< to the brim
};
class Lamp
{
    float light = 0; ///< as bright as that
    /// At once.
    void Shine(float brightness);
    void Drain(int); ///< no kettle's
};
/// Boils water;
/// slowly.
class Kettle : public Vessel<int>, public Component
{
    REGISTERED(Kettle)

public:
    enum class Lid
    {
        Open = 0, ///< lets steam out
        Shut      ///< @home
    };

    Lamp lamp{*this};
    float m_Heat = 0; ///< in degrees,
                      ///< from 0
    int cups{'}'}, spoons = 3; ///< in the box
    std::string label() const { return "}"; } // not this
    /// What stands on it.
    void setLabel(std::string);

    /// @once a day
    void Pour(const std::string& guest, float amount = std::max(1, 2));
    void Pour(int table, float amount); ///< at once
    void Fill(int) override;
    void Drain(int cupful);
    Action<int /*degrees*/, bool /*end*/> onBoiled;
    State<Action<Kettle* /*who*/, int /*so loud*/>> onWhistled; ///< from afar, too
    template <class T, class = std::enable_if_t<true>>
    void Pour(const std::map<std::string, T>& end) { if (end) { return; } }
};
/// Of a kettle.
void Whistle(Kettle& kettle, bool end);
)");
    // Operations may be registered as lambdas. The body of the second holds a ">" and braces,
    // which must not be taken for the end of the template argument; its name only follows on the
    // next line.
    headers.ReadRegistrations(R"(
REGISTER(Kettle, Component)
{
    c.Operation<[](Kettle&, int) {}>("Fill");
    c.Operation<[](Kettle& self, int cupful) { if (self.cups > 0) { self.cups -= cupful; } }>(
        "Drain");
    Through<&Kettle::lamp> lamp(c);
}
)");
    const std::string reference = lua::Reference(headers);
    // "end" is a keyword in Lua and becomes "end_". A comment that starts with "@" gets a
    // backslash, as editors would read it as a tag. Names of callback parameters come from the
    // comments within Action; "so loud" is no single name, so that one falls back to its type.
    for (const char* part :
         {"\n---Boils water; slowly.\n---Template fields: m_Heat (number: in degrees, from 0), cups "
          "(integer), light (number).\n"
          "---@class native.Kettle: native.Component\n",
          "---@field heat number # in degrees, from 0\n", "---@field cups integer # in the box\n",
          "---@field label string # What stands on it.\n",
          "---@field Open native.Kettle.Lid 0 # lets steam out\n",
          "---@field Shut native.Kettle.Lid 1 # @home\n",
          "---\\@once a day\n---at once\n---@overload fun(self: native.Kettle, guest: string, amount: "
          "number)\n"
          "---@overload fun(self: native.Kettle, end_: string)\n---@param table integer\n---@param amount "
          "number\n"
          "function native.Kettle:Pour(table, amount) end\n",
          "---Of a kettle.\n---@param end_ boolean\nfunction native.Kettle:Whistle(end_) end\n",
          "---to the brim\n---@param integer integer\nfunction native.Kettle:Fill(integer) end\n",
          "end\n---@param cupful integer\nfunction native.Kettle:Drain(cupful) end\n",
          "---@field onBoiled fun(degrees: integer, end_: boolean)\n",
          "---@field onWhistled fun(who: native.Kettle, integer: integer) # from afar, too\n",
          "---@field light number # as bright as that\n",
          "---At once.\n---@param brightness number\nfunction native.Kettle:Shine(brightness) end\n"})
        EXPECT_THAT(reference, testing::HasSubstr(part));
    EXPECT_EQ(SyntaxError(reference, "reference"), "");
}

// Source that breaks off anywhere must neither hang nor crash the reader.
TEST(ReferenceTest, BrokenHeadersEnd)
{
    lua::Headers headers;
    for (const char* text :
         {"class A : A { int a; /// x", "}}} class B { int b; };", "enum {", "int f(", "\"abc", "'", "/*",
          "template <class T", "#define x \\", "struct C : C { void f(", "R\"(", "<<<>>>)"})
        headers.Read(text);
    for (const char* text :
         {"Operation<[](", "Operation<[](int a) {}>(", "Operation<[](int a) {}>(\"", "\n{Operation<[]()}>("})
        headers.ReadRegistrations(text);
    // A names itself as its base, so a search through base classes must stop, and find "a" once.
    EXPECT_EQ(headers.Find("A", "a").size(), 1u);
}
