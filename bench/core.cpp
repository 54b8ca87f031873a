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
    // Naming the member through the derived struct makes it reachable here, while the pointer
    // keeps the type of the class that declares Update. It can thus be called on a plain
    // TimerManager.
    static void Step(TimerManager& service) { (service.*&Service::Update)(); }
};

void IdleTimers()
{
    constexpr int c_count = 10'000;
    std::vector<double> deadlines;
    for (int i = 0; i < c_count; ++i)
    {
        // Over a million seconds ahead, so none comes due during the run. The timer gets the value
        // as a float, which at this size moves in steps of 1/16 second; the plain list keeps the
        // double.
        deadlines.push_back(1e6 + Random::Range(0.0f, 1000.0f));
        TimerManager::AddTimer([] {}, 1, 0, static_cast<float>(deadlines.back()));
    }
    TimerManager& service = *Scenes::FindComponent<TimerManager>();
    // One step ahead of the timing, so that work done once for new timers is not counted.
    Service::Step(service);
    // Printed at the end, which gives the loop in walk a result that is used.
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

// Draws ideographs from U+4E00 upwards. Each takes three bytes in UTF-8 but one unit in UTF-16,
// which is what Masking counts.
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
    // Both words are among the first ten, which the small trie holds as well; one from further on
    // would be known to the large trie alone.
    line += words[3] + words[7];
    line = Utf8::Utf16Prefix(line, 200);
    Ref<ShieldWordTrie> few = TrieOf({words.begin(), words.begin() + 10}), all = TrieOf(words);
    Report("masking a line against 10,000 words, not 10",
           Ratio([&] { all->FilterShieldWord(line); }, [&] { few->FilterShieldWord(line); }), 2);
}

/// Texts made to wear a matcher out, against plain ones of the same length. In square time they would take thousands
/// of times as long.
void HostileTexts()
{
    constexpr std::size_t c_length = 30'000;
    // Appends whole parts only, so a character is never cut in two. The result may run a little
    // over: the plain text has parts of 26 bytes and ends at 30,004.
    auto repeated = [](const std::string& part, std::size_t length)
    {
        std::string text;
        while (text.size() < length)
            text += part;
        return text;
    };
    // Words that begin everywhere in the text and end nowhere.
    Ref<ShieldWordTrie> trie = TrieOf({repeated("a", 5000) + "b", repeated("ab", 5000) + "c"});
    std::string match;
    // In a text of nothing but "a", each position begins the first word and fails only at its
    // final "b". Following it anew from each of 30,000 places would take up to 5,000 steps a time,
    // some 150 million in all.
    auto mask = [&](const std::string& text) { trie->FilterShieldWord(text); };
    auto find = [&](const std::string& text) { trie->GetShieldWord(text, match); };
    auto clean = [](const std::string& text) { StringUtils::VldString(text); };
    auto read = [](const std::string& text) { StringUtils::AnalysisRtf(text); };
    const struct
    {
        const char* name;
        std::string part;
        std::function<void(const std::string&)> work;
    } cases[] = {
        {"masking starts of long words", "a", mask},      {"finding starts of long words", "ab", find},
        {"masking broken UTF-8", "\xF0\x9F", mask},       {"cleaning tags that nothing closes", "<p", clean},
        {"cleaning breaks that are none", "<br/", clean}, {"cleaning half entities", " &nbsp", clean},
        {"reading marks that nothing closes", "[{", read}};
    // One plain text serves all cases, so each is held against the same length of ordinary input.
    std::string plain = repeated("Some plain words, 中文. ", c_length);
    for (const auto& [name, part, work] : cases)
    {
        std::string text = repeated(part, c_length);
        Report(name, Ratio([&] { work(text); }, [&] { work(plain); }), 3);
    }
}

struct Plain
{
    std::array<int, 16> values;
};

void Pools()
{
    std::vector<Plain*> taken;
    // Room for all pointers, so that the list itself allocates nothing while the pools are
    // watched.
    taken.reserve(1000);
    auto use = [&]
    {
        // All 1,000 are taken before one is released, so the pool has to hold that many and can't
        // pass a single object round.
        for (int i = 0; i < 1000; ++i)
            taken.push_back(Pool<Plain>::Get());
        for (Plain* plain : taken)
            Pool<Plain>::Release(plain);
        taken.clear();
        // The temporary list ends with its statement, so each turn takes a list and gives it back.
        for (int i = 0; i < 1000; ++i)
            PooledList<int>()->push_back(i);
    };
    // The first round fills the pools; only the second is counted.
    use();
    ReportAllocations("2,000 pooled objects taken and released", AllocationsOf(use));
}
} // namespace

int main()
{
    // A fixed seed gives the same deadlines, words and line in each run.
    Random::Seed(1);
    IdleTimers();
    Masking();
    HostileTexts();
    Pools();
    Frame::Reset();
    return Verdict();
}
