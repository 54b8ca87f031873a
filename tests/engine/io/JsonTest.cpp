/*
 * Checks that ParseJson turns malformed, badly encoded or too deeply nested text into an error
 * with a reason.
 */
#include "engine/io/Json.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

namespace
{

TEST(Json, FaultsBecomeReasons)
{
    EXPECT_EQ((*ParseJson(R"({"a": [1, 2.5, "你", null]})"))["a"][1], 2.5);
    for (const char* faulty : {"", "{", "{\"a\":}", "[1,]", "{} {}", "\"\xFF\"", "nope"})
        EXPECT_NE(ParseJson(faulty).error(), "") << faulty;

    auto nested = [](size_t depth) { return std::string(depth, '[') + std::string(depth, ']'); };
    EXPECT_TRUE(ParseJson(nested(200)));
    EXPECT_FALSE(ParseJson(nested(201)));
    // The escaped quote must not end the string: a depth count that thought so would take the
    // brackets after it for text and let a million levels reach the parser.
    EXPECT_FALSE(ParseJson("[\"\\\"\"," + nested(1'000'000) + "]"));
    // Brackets within a string are no nesting.
    EXPECT_TRUE(ParseJson("[\"" + std::string(1000, '[') + "\"]"));
}

} // namespace
