#include "engine/assets/JsonRecord.h"

#include "tests/engine/assets/Samples.h"
#include "tests/support/Fixture.h"

namespace
{
using JsonRecordTest = FrameTest;

TEST_F(JsonRecordTest, WritesFieldsInTheirOrderWithoutWhiteSpace)
{
    Price price{5, "\"a\"\n€"};
    EXPECT_EQ(ToJson(price), R"({"gold":5,"note":"\"a\"\n€"})");
    EXPECT_EQ(ToJson(price, true), "{\n    \"gold\": 5,\n    \"note\": \"\\\"a\\\"\\n€\"\n}");
    EXPECT_EQ(ToJson(std::map<std::string, std::string>{{"b", "2"}, {"a", "1"}}), R"({"a":"1","b":"2"})");
}

TEST_F(JsonRecordTest, WhatIsWrittenReadsBackTheSame)
{
    auto one = New<Catalogue>();
    one->title = "first";
    one->prices = {{1, "x"}, {2, ""}};
    one->stock = {{"apples", 4}, {"", -1}};
    one->byNumber = {{-5, 0.25f}, {1000, 1e-30f}};
    one->season = Season::Winter;
    one->remark = std::nullopt;
    one->total = -(std::int64_t(1) << 60);
    one->tag = -128;
    one->place = {1, -2.5f, 3e8f};
    one->color = {0.2f, 0.3f, 0.4f, 0.5f};
    one->curve = Curve::Linear(0, 1, 2, 5);
    one->curve.keys[1].inSlope = INFINITY;
    one->curve.postWrap = CurveWrap::Loop;
    one->steps = New<Stage>();
    auto last = New<LongStage>();
    last->seconds = 7;
    one->steps->next = last;

    std::string text = ToJson(*one);
    Result<Ref<Catalogue>> read = FromJson<Catalogue>(text);
    ASSERT_TRUE(read) << read.error();
    const Catalogue& two = **read;
    EXPECT_EQ(ToJson(two), text);
    EXPECT_EQ(two.remark, std::nullopt);
    EXPECT_EQ(two.season, Season::Winter);
    EXPECT_EQ(two.byNumber, one->byNumber);
    EXPECT_EQ(two.curve.Evaluate(1), one->curve.Evaluate(1));
    ASSERT_TRUE(two.steps && two.steps->next);
    EXPECT_EQ(dynamic_cast<LongStage*>(two.steps->next.get())->seconds, 7);
    EXPECT_EQ(one->written, 1);
    EXPECT_EQ(two.read, 1);
}

TEST_F(JsonRecordTest, FloatsKeepTheirValueInFewDigits)
{
    EXPECT_EQ(ToJson(0.1f), "0.1");
    std::uint32_t bits = 1;
    for (int i = 0; i < 200'000; ++i, bits = bits * 1664525 + 1013904223)
    {
        float value = std::bit_cast<float>(bits);
        if (!std::isfinite(value))
            continue;
        ASSERT_EQ(*FromJson<float>(ToJson(value)), value) << bits;
    }
}

TEST_F(JsonRecordTest, LeftOutAndUnknownKeysAreHarmless)
{
    auto read =
        FromJson<Catalogue>(R"({"count": 3, "isNew": true, "season": 1, "prices": [{}], "remark": null})");
    ASSERT_TRUE(read) << read.error();
    EXPECT_EQ((*read)->title, "none");
    EXPECT_EQ((*read)->count, 3);
    EXPECT_EQ((*read)->season, Season::Spring);
    EXPECT_EQ((*read)->prices[0].gold, 3);
}

TEST_F(JsonRecordTest, AFaultFailsTheWholeReadAndTellsThePlace)
{
    const std::pair<const char*, const char*> cases[] = {
        {R"({"count": 3)", "parse error"},
        {R"([1])", "an object expected, got array"},
        {R"({"count": "3"})", "count: a whole number expected, got string"},
        {R"({"count": 3.5})", "count: the number 3.5 does not fit"},
        {R"({"count": 3000000000})", "count: the number 3000000000 does not fit"},
        {R"({"tag": 200})", "tag: the number 200 does not fit"},
        {R"({"title": 5})", "title: a text expected, got number"},
        {R"({"count": 1, "prices": [{}, {"gold": []}]})",
         "prices[1].gold: a whole number expected, got array"},
        {R"({"stock": {"apples": true}})", "stock.apples: a whole number expected, got boolean"},
        {R"({"byNumber": {"one": 1}})", "byNumber.one: a whole number expected, got string"},
        {R"({"place": [1, 2]})", "place: 3 numbers expected, got 2"},
        {R"({"season": "Autumn"})", "season: Season has no value \"Autumn\""},
        {R"({"steps": {"type": "Price", "fields": {}}})", "steps: no Stage is called \"Price\""},
        {R"({"figure": {"name": "x"}})", "figure: a SceneObject cannot stand here"},
        {R"({"other": {"asset": "x"}})", "other: a plain record cannot refer to content"},
    };
    for (auto [text, reason] : cases)
    {
        auto existing = New<Catalogue>();
        existing->count = 77;
        Result<void> read = FromJson(text, *existing);
        EXPECT_FALSE(read) << text;
        EXPECT_THAT(read.error(), testing::HasSubstr(reason)) << text;
        EXPECT_EQ(existing->count, 77) << text;
    }
}

TEST_F(JsonRecordTest, ARecordThatContainsItselfIsRefused)
{
    auto ring = New<Catalogue>();
    ring->steps = New<Stage>();
    ring->steps->next = ring->steps;
    EXPECT_THROW(ToJson(*ring), std::exception);
    ring->steps->next = nullptr;
}
} // namespace
