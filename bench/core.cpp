// uses client/core
// Timers, masking and pools against the plainest code that does the same.

#include "bench/Measure.h"
#include "client/core/ObjectPool.h"
#include "client/core/ShieldWordTrie.h"
#include "client/core/StringUtils.h"
#include "client/core/TimerManager.h"
#include "engine/io/Utf8.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Random.h"
#include "engine/objects/Scene.h"

#include <cstdio>

using VIrad::Utils::StringUtils;

namespace
{
/// The service's own step, without the rest of the frame.
struct Service : TimerManager
{
    static void Step(TimerManager& service) { (service.*&Service::Update)(); }
};

void IdleTimers()
{
    constexpr int c_count = 10'000;
    std::vector<double> deadlines;
    for (int i = 0; i < c_count; ++i)
    {
        deadlines.push_back(1e6 + Random::Range(0.0f, 1000.0f));
        TimerManager::AddTimer([] {}, 1, 0, static_cast<float>(deadlines.back()));
    }
    TimerManager& service = *Scenes::FindComponent<TimerManager>();
    Service::Step(service);
    int due = 0;
    auto walk = [&]
    {
        double now = Clock::realTime();
        for (double deadline : deadlines)
            due += deadline <= now;
    };
    Report("an update with 10,000 idle timers", Ratio([&] { Service::Step(service); }, walk), 3);
    std::printf("  (%d were due)\n", due);
}

std::string Word(int most)
{
    std::string word;
    for (int count = Random::Range(2, most); count > 0; --count)
        Utf8::Append(word, static_cast<char32_t>(0x4E00 + Random::Range(0, 3000)));
    return word;
}

Ref<ShieldWordTrie> TrieOf(const std::vector<std::string>& words)
{
    Ref<ShieldWordTrie> trie = New<ShieldWordTrie>();
    trie->CreateTree(words);
    trie->InsertKeys(" &*.\\/");
    return trie;
}

void Masking()
{
    std::vector<std::string> words;
    for (int i = 0; i < 10'000; ++i)
        words.push_back(Word(6));
    std::string line;
    while (Utf8::Utf16Length(line) < 190)
        line += Word(10);
    line += words[3] + words[7];
    line = Utf8::Utf16Prefix(line, 200);
    Ref<ShieldWordTrie> few = TrieOf({words.begin(), words.begin() + 10}), all = TrieOf(words);
    Report("masking a line against 10,000 words, not 10",
           Ratio([&] { all->FilterShieldWord(line); }, [&] { few->FilterShieldWord(line); }), 2);
}

/// Four times the text takes four times as long, and some more where it no longer fits the caches. In square time
/// it would take sixteen times as long.
void HostileTexts()
{
    constexpr int c_length = 20'000;
    auto repeated = [](const std::string& part, int count)
    {
        std::string text;
        while (count-- > 0)
            text += part;
        return text;
    };
    // Words that begin everywhere in the text and end nowhere.
    Ref<ShieldWordTrie> trie = TrieOf({repeated("a", 500) + "b", repeated("ab", 200) + "c"});
    std::string match;
    const struct
    {
        const char* name;
        std::string part;
        std::function<void(const std::string&)> read;
    } cases[] = {
        {"masking starts of long words", "a", [&](auto& text) { trie->FilterShieldWord(text); }},
        {"finding starts of long words", "ab", [&](auto& text) { trie->GetShieldWord(text, match); }},
        {"masking broken UTF-8", "\xF0\x9F", [&](auto& text) { trie->FilterShieldWord(text); }},
        {"cleaning tags that nothing closes", "<p", [](auto& text) { StringUtils::VldString(text); }},
        {"cleaning breaks that are none", "<br/", [](auto& text) { StringUtils::VldString(text); }},
        {"cleaning half entities", " &nbsp", [](auto& text) { StringUtils::VldString(text); }},
        {"reading marks that nothing closes", "[{", [](auto& text) { StringUtils::AnalysisRtf(text); }}};
    for (const auto& [name, part, read] : cases)
    {
        std::string text = repeated(part, c_length), longer = text + text + text + text;
        Report(name, Ratio([&] { read(longer); }, [&] { read(text); }), 8);
    }
}

struct Plain
{
    std::array<int, 16> values;
};

void Pools()
{
    std::vector<Plain*> taken;
    taken.reserve(1000);
    auto use = [&]
    {
        for (int i = 0; i < 1000; ++i)
            taken.push_back(Pool<Plain>::Get());
        for (Plain* plain : taken)
            Pool<Plain>::Release(plain);
        taken.clear();
        for (int i = 0; i < 1000; ++i)
            PooledList<int>()->push_back(i);
    };
    use();
    ReportAllocations("2,000 pooled objects taken and released", AllocationsOf(use));
}
} // namespace

int main()
{
    Random::Seed(1);
    IdleTimers();
    Masking();
    HostileTexts();
    Pools();
    Frame::Reset();
    return Verdict();
}
