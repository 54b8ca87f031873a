#include "tests/client/Absurd.h"
#include "tests/client/classes/InUse.h"
#include "tests/client/Description.h"

namespace
{
/// Whoever gets something that was in use before must not find what its last owner did to it.
class SecondLivesTest : public InUseTest
{
protected:
    void SetUp() override
    {
        InUseTest::SetUp();
        Offer(files);
        Absurd::Learn();
        Lua("begin(1)");
    }
    /// Calls some of its operations and sets some of its properties: all of them in the course of the rounds.
    void Use(Counted& thing, int seed)
    {
        LuaState::Set("it", Ref(&thing));
        Lua(Format(R"(
            math.randomseed({0})
            for _, member in ipairs(members['{1}']) do
                if not member.isStatic and math.random(4) == 1 then use(it, member) end
            end)",
                   seed, std::string(thing.classRecord().name())));
    }
    static std::string DescribeAll()
    {
        std::string text;
        for (const Ref<Counted>& thing : Things())
            if (thing)
                text += Description::Of(*thing);
        return text;
    }
};
} // namespace

TEST_F(SecondLivesTest, WhatWasInUseBeforeIsAsNew)
{
    for (const InUse& kind : c_inUse)
    {
        SCOPED_TRACE(kind.name);
        const auto make = [&] { Make(kind); };
        make();
        const std::string fresh = DescribeAll();
        Lua(kind.end);
        Steps(2);
        int changed = 0;
        for (int seed = 1; seed <= 40; ++seed)
        {
            make();
            for (const Ref<Counted>& thing : Things())
                if (thing)
                    Use(*thing, seed);
            Steps(2);
            changed += DescribeAll() != fresh;
            Lua("pcall(function() " + std::string(kind.end) + " end)");
            Steps(2);
            for (std::size_t lines = log().size(); lines > 0; --lines)
                TakeLog("");
            make();
            EXPECT_EQ(DescribeAll(), fresh) << seed;
            Lua(kind.end);
            Steps(2);
        }
        EXPECT_GT(changed, 20);
    }
}
