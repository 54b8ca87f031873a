/*
 * Checks how values cross between C++ and Lua, by registering small types with members of many
 * kinds and then reading, writing and calling them from scripts. ValuesTest puts a Market into a
 * scene and into the global m; its helpers run pairs of a script and the expected text or error.
 * Numbers, texts and records cross as copies, lists and maps as views on the original, and counted
 * objects as proxies. Scripts in a test share one state and one Market, so later cases build on
 * what earlier ones have changed.
 */
#include "engine/objects/Curve.h"
#include "engine/objects/Register.h"
#include "tests/support/Fixture.h"

namespace
{
// Two members share the number 1, and one is negative. This shows which name a shared number gets
// and that the sign survives.
enum class Weather
{
    Sunny = 1,
    Fair = 1,
    Rain = -7
};

// Holds a list of its own kind, so a table for it may nest to any depth, or even contain itself.
struct Crate
{
    std::vector<Crate> crates;
    REGISTERED_VALUE(Crate)
};

// The defaults differ from zero and empty on purpose of the checks: a field that a table leaves
// out must come out as 5 or "apple", not as 0 or as the value of an earlier offer.
struct Offer
{
    int price = 5;
    std::string what = "apple";
    std::vector<int> days{1, 2};
    Vector3 where{1, 2, 3};
    REGISTERED_VALUE(Offer)
};

/// A plain object that a script may keep.
class Ledger : public Counted
{
    REGISTERED(Ledger)

public:
    std::vector<int> entries{1, 2, 3};
};

// Has a member for each kind of conversion under test. The initial contents are the numbers that
// the expected results are computed from, so changing one of them changes results in several
// tests.
class Market : public Component
{
    REGISTERED(Market)

public:
    std::int32_t color = 0;
    std::uint8_t small = 0;
    std::uint64_t hash = 0;
    float rate = 0;
    bool open = false;
    std::string name;
    std::optional<std::string> nickname;
    Weather weather = Weather::Rain;
    Offer offer;
    Vector3 place{0};
    Curve curve = Curve::Linear(0, 0, 1, 1);
    std::vector<std::vector<int>> rows{{1, 2}, {3}};
    std::map<std::string, std::map<int, std::string>> books{{"a", {{1, "one"}}}};
    std::array<int, 3> fixed{7, 8, 9};
    std::vector<std::string> words{"x", "y"};
    std::vector<LuaTable> tables;
    // Only the price is given, 1 and 2; the other fields keep their defaults.
    std::vector<Offer> offers{{1}, {2}};
    Ref<Ledger> ledger = New<Ledger>();
    Ref<Shared<std::vector<int>>> pool = New<Shared<std::vector<int>>>();

    // Returns by value, so a script gets a list of its own, and changing it leaves the Market
    // alone.
    std::vector<int> Copy() const { return {4, 5, 6}; }
    // Returns a reference to the member itself. What a script adds to this list is therefore added
    // to words.
    const std::vector<std::string>& AllWords() const { return words; }
    // Takes the list by a reference that can be written, so the test can see whether a script's
    // argument was the original or a copy.
    void Empty(std::vector<int>& list) { list.clear(); }
    int Sum(const std::vector<int>& list) const
    {
        int sum = 0;
        for (int one : list)
            sum += one;
        return sum;
    }
    // Takes two arguments that are converted one after the other, so reading the second can run
    // script code while the first is already in use.
    int Charge(const std::vector<int>& list, const Offer& offer) const { return Sum(list) * offer.price; }
    int Count(const std::map<std::string, int>& map) const { return static_cast<int>(map.size()); }
    void Keep(Ref<Shared<std::vector<int>>> list) { pool = std::move(list); }
    const std::string& title() const { return name; }
    // The added mark shows that the write went through the setter and not straight into the field.
    void setTitle(const std::string& title) { name = title + "!"; }
    void setSecret(int) { name = "told"; }
    static inline int s_visits = 0;
};

/// Takes the place of a plain transform.
class Board : public Transform
{
    REGISTERED(Board)

public:
    int width = 4;
};

REGISTER(Board, Transform)
{
    c.Field<&Board::width>("width");
}
REGISTER(Crate)
{
    c.Field<&Crate::crates>("crates");
}
REGISTER(Offer)
{
    c.Field<&Offer::price>("price");
    c.Field<&Offer::what>("what");
    c.Field<&Offer::days>("days");
    c.Field<&Offer::where>("where");
}
REGISTER(Ledger, Counted)
{
    c.Field<&Ledger::entries>("entries");
}
REGISTER(Market, Component)
{
    c.Constant("c_fee", 2.5);
    c.Static<&Market::s_visits>("visits");
    c.Field<&Market::color>("color");
    c.Field<&Market::small>("small");
    c.Field<&Market::hash>("hash");
    c.Field<&Market::rate>("rate");
    c.Field<&Market::open>("open");
    // The script name differs from the C++ name: a script sees label, and the title property works
    // on the same text.
    c.Field<&Market::name>("label");
    c.Field<&Market::nickname>("nickname");
    c.Field<&Market::weather>("weather");
    c.Field<&Market::offer>("offer");
    c.Field<&Market::place>("place");
    c.Field<&Market::curve>("curve");
    c.Field<&Market::rows>("rows");
    c.Field<&Market::books>("books");
    c.Field<&Market::fixed>("fixed");
    c.Field<&Market::words>("words");
    c.Field<&Market::tables>("tables");
    c.Field<&Market::offers>("offers");
    c.Field<&Market::ledger>("ledger");
    c.Field<&Market::pool>("pool");
    c.Property<&Market::title, &Market::setTitle>("title");
    c.WriteOnly<&Market::setSecret>("secret");
    c.Operation<&Market::Copy>("Copy");
    c.Operation<&Market::AllWords>("AllWords");
    c.Operation<&Market::Empty>("Empty");
    // The nullptr is the default for the one parameter, so m:Sum() counts like m:Sum(nil), and
    // both give 0.
    c.Operation<&Market::Sum>("Sum", {nullptr});
    c.Operation<&Market::Charge>("Charge");
    c.Operation<&Market::Count>("Count");
    c.Operation<&Market::Keep>("Keep");
}
} // namespace

ENUMERATION(Weather)
REGISTER_ENUM(Weather)
{
    // Stands before Fair, which has the same number, and the number 1 reads back as "Sunny".
    c.Value("Sunny", Weather::Sunny);
    c.Value("Fair", Weather::Fair);
    c.Value("Rain", Weather::Rain);
}

class ValuesTest : public FrameTest
{
protected:
    // The base has to be set up first, since making objects and setting globals need what it
    // prepares. The plain pointer is for looking at the C++ side in the tests.
    void SetUp() override
    {
        FrameTest::SetUp();
        market = SceneObject::Make("market")->AddComponent<Market>();
        LuaState::Set("m", Ref<Market>(market));
    }
    // Runs the cases in their order in one state. What one of them changes is still there for the
    // next, so they cannot be reordered freely.
    void Check(std::initializer_list<std::pair<const char*, const char*>> cases)
    {
        for (auto [chunk, expected] : cases)
            EXPECT_EQ(Lua(chunk), expected) << chunk;
    }
    // Expects each chunk to fail with a message that contains the given part.
    void CheckErrors(std::initializer_list<std::pair<const char*, const char*>> cases)
    {
        for (auto [chunk, message] : cases)
            EXPECT_THAT(LuaFails(chunk), testing::HasSubstr(message)) << chunk;
    }
    Market* market = nullptr;
};

TEST_F(ValuesTest, NumbersTextsAndFlags)
{
    // Whole numbers lose what does not fit: 0xFF00FF00 is 4278255360, less 2^32 gives -16711936,
    // and 258 in eight bits is 2. Fractions are cut towards zero, so -2.9 becomes -2, and infinity
    // becomes 0. The 64-bit hash comes back as Lua's signed integer, hence -1. A text made from
    // 35.0 has no ".0", while a float field keeps it, as 3 becomes "3.0".
    Check({{"m.color = 0xFF00FF00 return m.color", "-16711936"}, // keeps the low 32 bits
           {"m.color = 2.9 return m.color", "2"},
           {"m.color = -2.9 return m.color", "-2"},
           {"m.color = 4294967295.0 return m.color", "-1"},
           {"m.color = '17' return m.color", "17"},
           {"m.color = 1/0 return m.color", "0"},
           {"m.color = (7 << 32) + 5 return m.color", "5"}, // as a hash that a script has computed
           {"m.small = 258 return m.small", "2"},
           {"m.hash = -1 return m.hash", "-1"},
           {"m.rate = 3 return m.rate", "3.0"},
           {"return math.type(m.rate) .. math.type(m.color)", "floatinteger"},
           {"m.open = 1 return m.open", "true"},
           {"m.label = 35.0 return m.label", "35"},
           {"m.label = 'a\\0b' return #m.label", "3"},
           {"m.label = nil return m.label == ''", "true"},
           {"return m.nickname", "nil"},
           {"m.nickname = '' return m.nickname == ''", "true"},
           {"m.nickname = nil return m.nickname", "nil"},
           {"m.title = 'hi' return m.title", "hi!"},
           {"m.secret = 1 return m.label", "told"},
           {"m.visits = 3 return native.Market.visits + m.visits", "6"},
           {"native.Market.visits = 4 return m.visits", "4"},
           {"return native.Market.c_fee", "2.5"},
           {"return native.Market.nothing", "nil"}});
    // A text is taken for a number only if it reads as one: '17' passes above, 'red' does not. For
    // flags the message also names the member.
    CheckErrors({{"m.color = 'red'", "number expected, got string"},
                 {"m.color = {}", "number expected, got table"},
                 {"m.label = {}", "string expected, got table"},
                 {"m.open = print", "open: boolean expected, got function"},
                 {"m.open = native.Market", "open: boolean expected, got table"},
                 {"return m.secret", "secret can only be written"},
                 {"native.Market.nothing = 1", "Market has no member nothing to write"}});
    // In Lua 0 and 'false' both count as true, so the flag is set as the language says, and a
    // message points to the line where that happened.
    EXPECT_EQ(Lua("m.open = 0 return m.open"), "true");
    EXPECT_EQ(TakeLog("true"), "test:1: 0 counts as true");
    Lua("m.open = 'false'");
    EXPECT_EQ(TakeLog("true"), "test:1: false counts as true");
}

TEST_F(ValuesTest, EnumerationMembersAreValuesOfTheirOwn)
{
    // A member is not equal to its bare number; the number is in its value field. Sunny and Fair
    // are one value because the number decides. A member also works as a table key, so it must be
    // the same value each time it is read. 99 belongs to no member and is kept all the same.
    Check({{"return m.weather == native.Weather.Rain", "true"},
           {"return m.weather == -7", "false"},
           {"return m.weather.value", "-7"},
           {"return m.weather.name .. tostring(m.weather)", "RainRain"},
           {"return native.Weather.Sunny == native.Weather.Fair", "true"},
           {"local t = {[native.Weather.Rain] = 'wet'} return t[m.weather]", "wet"},
           {"m.weather = 1 return m.weather.name", "Sunny"},
           {"m.weather = 99 return m.weather.value", "99"},
           {"m.color = native.Weather.Rain return m.color", "-7"}});
    // An enumeration field takes its own members or a number, but neither a member of another
    // enumeration nor a name as text.
    CheckErrors({{"m.weather = native.CurveWrap.Loop", "Weather expected, got CurveWrap"},
                 {"m.weather = 'Rain'", "number expected"}});
    // The loop meets the misspelt name three times, and the log must hold exactly one message. The
    // name gives nil, so the comparison is just false.
    Lua("for i = 1, 3 do\n if m.weather == native.Weather.Rian then return end end");
    EXPECT_THAT(log(), testing::ElementsAre("test:2: native.Weather has no member \"Rian\""));
}

TEST_F(ValuesTest, RecordsAreCopiesAndTablesStandForThem)
{
    // Reading m.offer gives a copy, so m.offer.price = 9 changes only that copy and the field
    // stays 5; the changed record has to be assigned back. A table makes a new record from the
    // defaults. In the last case 3 and the float 1.0 add up to "4.0".
    Check({{"m.offer = {price = 3} return m.offer.price .. m.offer.what", "3apple"},
           {"m.offer = {what = 'pear'} return m.offer.price .. m.offer.what",
            "5pear"}, // a new one, not the old mended
           {"m.offer.price = 9 return m.offer.price", "5"},
           {"local o = m.offer o.price = 9 m.offer = o return m.offer.price", "9"},
           {"m.place = {y = 2} return tostring(m.place)", "(0.0, 2.0, 0.0)"},
           {"return native.Offer().what", "apple"},
           {"m.offer = {days = {3}, where = {z = 1}} return m.offer.days[0] + m.offer.where.z", "4.0"}});
    // In the first table the price is good and the text is not. The conversion fails as a whole,
    // before the field is assigned.
    CheckErrors({{"m.offer = {price = 1, what = {}}", "string expected"}, {"m.offer = 3", "Offer expected"}});
    EXPECT_EQ(Lua("return m.offer.what"), "apple"); // an error changes nothing
    // A part of a record lives as long as someone looks at it, also when the record was only passing by.
    Check({{"days = m.offer.days keys = m.curve.keys return #days + #keys", "3"}});
    // The offer and the curve that days and keys came from were passing copies that no variable
    // holds. Collecting now would free them if the views did not keep them alive.
    LuaState::Collect();
    LuaState::Tick();
    // days is still {3} from the table assigned above, and the second key of the curve has the
    // value 1.0.
    Check({{"return days[0] + keys[1].value", "4.0"}});
}

TEST_F(ValuesTest, ATableMayBeDeepButNotInsideItself)
{
    // The loop wraps the innermost table 40 times, which makes 41 tables. Each is one crate on the
    // way down, so the depth is 41.
    EXPECT_EQ(
        Lua("local box = {} for i = 1, 40 do box = {crates = {box}} end "
            "local crate, depth = native.Crate(), 0 crate.crates = {box} "
            "while crate.crates.Count > 0 do crate, depth = crate.crates[0], depth + 1 end return depth"),
        "41");
    // Converting a table that holds itself would never come to an end, so it has to be noticed,
    // while mere depth as above is fine.
    EXPECT_THAT(LuaFails("local box = {} box.crates = {box} native.Crate().crates = {box}"),
                testing::HasSubstr("contains itself"));
}

TEST_F(ValuesTest, ViewsReadAndWriteTheOriginal)
{
    // In the first case 20 + 2 + 2 is 24. The second shows that a view of an inner list stands for
    // a position: row is index 1, after the insertion that is the old first row, and adding 5
    // gives it three elements. Indices begin at 0, also in pairs. Assigning nil takes an entry out
    // of a map, even the current one in the middle of a loop.
    Check({{"m.rows[0][1] = 20 return m.rows[0][1] + #m.rows + #m.rows[0]", "24"},
           {"local row = m.rows[1] m.rows:Insert(0, {}) row:Add(5) return #m.rows[1]", "3"},
           {"m.books.a[2] = 'two' return m.books.a[2] .. m.books.a[1]", "twoone"},
           {"m.books.b = {[3] = 'three'} return m.books.b[3] .. #m.books", "three2"},
           {"m.books.b = nil return #m.books", "1"},
           {"return m.books.c", "nil"},
           {"m.fixed[2] = 1 return m.fixed[0] + m.fixed[2]", "8"},
           {"return tostring(m.words:Contains('y')) .. m.words:IndexOf('y') .. m.words:IndexOf('z')",
            "true1-1"},
           {"m.words:Remove('x') m.words:RemoveAt(0) return m.words.Count", "0"},
           {"m.words = {'a', 'b'} return m:AllWords()[1]", "b"},
           {"m:AllWords():Add('c') return #m.words", "3"},
           {"local t = '' for i, w in pairs(m.words) do t = t .. i .. w end return t", "0a1b2c"},
           {"local n = 0 for k in pairs(m.books) do m.books.zz = nil m.books[k] = nil n = n + 1 end return n",
            "1"},
           {"local offers = m.offers offers[1] = {price = 7} return offers[0].price + m.offers[1].price",
            "8"}});
    // A list grows by Add and Insert only, so writing past its end is an error and does not extend
    // it. The last case keeps a view of a row whose outer list is then cleared; using it must
    // raise an error and not touch the memory of a row that is gone.
    CheckErrors({{"return m.rows[9]", "Index 9 is outside the list"},
                 {"m.rows[5] = {}", "outside the list"},
                 {"m.rows[0] = {1, 'x'}", "number expected"},
                 {"m.rows[0][-1] = 1", "outside the list"},
                 {"m.words:Insert(-1, 'x')", "outside the list"},
                 {"m.fixed:Add(1)", "fixed length"},
                 {"m.fixed:Clear()", "fixed length"},
                 {"local row = m.rows[0] m.rows:Clear() return #row", "no longer in the one that held it"}});
    EXPECT_EQ(market->rows.size(), 0u);
}

TEST_F(ValuesTest, ATableGoesAsACopyAndAViewAsItself)
{
    // A table is turned into a new list for the call, so Empty leaves t with its one element,
    // while a view hands over the list itself. Copy gives 4, 5, 6, and with 1 added the sum is 16.
    // Keep makes a shared list from a table; the script's shared holds it while the pool is nil,
    // so it can be handed back with its contents.
    Check({{"return m:Sum({1, 2, 3}) + m:Sum(nil) + m:Sum()", "6"},
           {"local l = m:Copy() l:Add(1) return m:Sum(l)", "16"},
           {"local l = m:Copy() m:Empty(l) return #l", "0"},
           {"local t = {1} m:Empty(t) return #t", "1"},
           {"m:Empty(m.ledger.entries) return #m.ledger.entries", "0"},
           {"return m:Count({a = 1, b = 2})", "2"},
           {"m:Keep({1, 2}) shared = m.pool shared:Add(3) return #m.pool", "3"},
           {"m:Keep(nil) return m.pool", "nil"},
           {"m:Keep(shared) shared[0] = 9 return m.pool[0]", "9"}});
    // The script wrote 9 through its own variable after giving the list back, and the program sees
    // it, so both hold one list.
    EXPECT_EQ(market->pool->items, (std::vector<int>{9, 2, 3}));
    // m.words is already a view of a list of texts. Unlike a table, it is not converted element by
    // element, so the wrong kind is an error.
    CheckErrors({{"m:Sum(m.words)", "this kind"},
                 {"m:Sum(3)", "table expected"},
                 {"return -m.offer", "no arithmetic"}});
}

TEST_F(ValuesTest, AListMayEndWhileItIsInUse)
{
    // The first row is {1, 2}, so 3 times the price of 2 makes 6.
    EXPECT_EQ(Lua("return m:Charge(m.rows[0], {price = 2})"), "6");
    // The list is taken first, then reading the price runs a metamethod that clears the rows. The
    // C++ method would get a reference to a row that no longer exists, so the list must be checked
    // once more after all arguments have been read.
    EXPECT_THAT(LuaFails("m:Charge(m.rows[0], setmetatable({}, {__index = function(_, key) m.rows:Clear() "
                         "return key == 'price' and 2 or nil end}))"),
                testing::HasSubstr("no longer in the one that held it"));
    EXPECT_EQ(Lua("return (pairs(m.words))(m.books)"), "0") << "it steps through its own list";
    // Comparing an element runs the script's __eq, which empties the list in the middle of the
    // search. The search must notice the new length and end with -1.
    EXPECT_EQ(Lua("m.tables = {{}, {}, {}} return m.tables:IndexOf(setmetatable({}, {__eq = function() "
                  "m.tables:Clear() return false end}))"),
              "-1");
}

TEST_F(ValuesTest, WhatTheProgramSetsIsACopyToo)
{
    {
        // The vector ends with this block, before the script reads the global, so only a copy can
        // give 1 + 3 + 3.
        std::vector<int> list{1, 2, 3};
        LuaState::Set("list", list);
    }
    Check({{"return list[0] + list[2] + #list", "7"}});
    std::string heard = LuaState::Get<LuaValue>("tostring").Call<std::string>(c_up);
    EXPECT_EQ(heard, "(0.0, 1.0, 0.0)");
    LuaValue keep = LuaState::Run("return function(list) kept = list end", "=test")[0];
    // The argument is a temporary, but the script keeps it in a global and reads it after the call
    // has ended.
    keep.Call(std::vector<int>{4, 5});
    Check({{"return kept[1]", "5"}});
}

TEST_F(ValuesTest, ProxiesHoldPlainObjectsButNotThoseOfAScene)
{
    // Watches the ledger without keeping it alive, so the checks below show whether the script is
    // what holds it.
    Weak<Ledger> ledger = market->ledger;
    Lua("mine = m.ledger entries = mine.entries same = mine == m.ledger");
    EXPECT_EQ(Lua("return same"), "true");
    // The Market goes with its object although the script still has m; the ledger stays because
    // mine holds it. From here on m only gives errors or counts as null.
    DestroyNow(market->sceneObject());
    Step();
    EXPECT_TRUE(ledger);
    Check({{"return mine.entries[0]", "1"},
           {"return tostring(native.util.isNull(m)) .. tostring(native.util.isNull(mine))", "truefalse"}});
    CheckErrors({{"return m.color", "The Market \"market\" has been destroyed"},
                 {"m.color = 1", "The Market \"market\" has been destroyed"},
                 {"return m:Copy()", "The Market \"market\" has been destroyed"}});
    Lua("mine = nil");
    // Collect finds what the script has dropped, and the Tick after it lets the objects go. Both
    // are needed before a check that something has ended.
    LuaState::Collect();
    LuaState::Tick();
    EXPECT_TRUE(ledger); // the view of its list still holds it
    Check({{"return entries[1]", "2"}});
    Lua("entries = nil");
    LuaState::Collect();
    EXPECT_TRUE(ledger); // never inside the collector
    LuaState::Tick();
    EXPECT_FALSE(ledger);
}

TEST_F(ValuesTest, AReplacedTransformIsStillTheSameValue)
{
    // Adding a Board takes the place of the transform. The value that the script got before must
    // now stand for the Board, so the width written through old is the one read from m.transform.
    Check({{"old = m.transform board = m.sceneObject:AddComponent('Board') return tostring(old == board)",
            "true"},
           {"old.width = 5 return m.transform.width", "5"}});
}

TEST_F(ValuesTest, TablesFillRecordsAndReadTyped)
{
    // The key 'a.b' has a dot in it, to tell a path from a plain key in the reads below.
    Lua("shop = {offer = {price = 12, days = {4, 5}}, ['a.b'] = 1, weather = native.Weather.Rain, f = 3.7, "
        "self = m, words = {'p', 'q'}}");
    Offer offer = LuaState::Get<Offer>("shop.offer");
    EXPECT_EQ(offer.price, 12);
    EXPECT_EQ(offer.days, (std::vector<int>{4, 5}));
    EXPECT_EQ(offer.what, "apple");
    EXPECT_EQ(LuaState::Get<Weather>("shop.weather"), Weather::Rain);
    EXPECT_EQ(LuaState::Get<int>("shop.f"), 3);
    EXPECT_EQ(LuaState::Get<Ref<Market>>("shop.self"), market);
    // Asking for the wrong class gives null instead of an error.
    EXPECT_EQ(LuaState::Get<Ref<Ledger>>("shop.self"), nullptr);
    // A path does not end at tables: it goes on through the proxy of the Market into its fields.
    EXPECT_EQ(LuaState::Get<int>("shop.self.offer.price"), 5);
    EXPECT_EQ(LuaState::Get<std::vector<std::string>>("shop.words"), (std::vector<std::string>{"p", "q"}));
    // A path that leads nowhere gives the default of the type, here an empty text.
    EXPECT_EQ(LuaState::Get<std::string>("shop.words.x.y"), "");
    // LuaState::Get splits its path at the dots, but Get on a table takes the key as a whole, so
    // it finds the entry 'a.b'.
    EXPECT_EQ(LuaState::Get<LuaTable>("shop").Get<int>("a.b"), 1);
    // A number is no table, so the result is an empty LuaTable that tests as false.
    EXPECT_FALSE(LuaState::Get<LuaTable>("shop.f"));
}
