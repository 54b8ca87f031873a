/*
 * Feeds a reader with changed inputs and keeps those that reach new code as material for further
 * changes. Fuzz runs the seeds and the corpus files first, then asks Mutator for one input after
 * another; __sanitizer_cov_trace_pc counts branches in s_reached while the reader runs, and
 * HasReachedNew compares the counts with those before. If the program dies or hangs, LeaveInput
 * writes the current input to a file. This state is global, so two runs must not overlap.
 */
#include "tests/support/Fuzz.h"

#include "engine/io/Files.h"

#include <csignal>
#include <random>

#include <fcntl.h>
#include <unistd.h>

// Sanitizers call this before they end the program.
extern "C" __attribute__((weak)) void __sanitizer_set_death_callback(void (*callback)());

namespace
{
constexpr std::size_t c_places = 1 << 16;
std::uint8_t s_reached[c_places]; ///< by the input that runs now
std::uintptr_t s_last;

std::string s_file;
// Points to the caller's string while the reader runs and is null otherwise, so a death between
// inputs leaves no file.
const std::string* s_input;

void LeaveInput()
{
    if (!s_input)
        return;
    int file = open(s_file.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0644);
    [[maybe_unused]] ssize_t written = write(file, s_input->data(), s_input->size());
    close(file);
    s_input = nullptr;
}

void OnSignal(int signal)
{
    LeaveInput();
    // With the default action back, raising the signal again ends the program as it would have
    // ended without the handler.
    std::signal(signal, SIG_DFL);
    std::raise(signal);
}

class Mutator
{
public:
    explicit Mutator(const std::vector<std::string>& pool) : m_pool(pool) {}

    std::string Next()
    {
        std::string input = m_pool[Below(m_pool.size())];
        for (std::size_t times = 1 + Below(4); times > 0; --times)
            Change(input);
        return input;
    }

private:
    std::size_t Below(std::size_t end) { return end ? m_random() % end : 0; }

    void Change(std::string& input)
    {
        // The place may lie just past the end, so pieces can be appended too. The size stays
        // within what follows: in 10 bytes at place 8 it is at most 2.
        std::size_t at = Below(input.size() + 1),
                    size = Below(std::min<std::size_t>(input.size() - at, 64) + 1);
        switch (Below(8))
        {
        case 0:
            if (at < input.size())
                input[at] ^= static_cast<char>(1 << Below(8));
            break;
        case 1:
            if (at < input.size())
                input[at] = static_cast<char>(Below(256));
            break;
        case 2: // numbers at the edges of their range
        {
            static constexpr std::uint32_t c_edges[] = {0,      1,      0x7F,       0x80,      0xFF,
                                                        0x7FFF, 0xFFFF, 0x7FFFFFFF, 0xFFFFFFFF};
            std::uint32_t number = c_edges[Below(std::size(c_edges))];
            if (at + 4 <= input.size())
                std::memcpy(input.data() + at, &number, 4);
            break;
        }
        case 3:
            input.erase(at, size);
            break;
        case 4:
            input.insert(at, input.substr(at, size));
            break;
        case 5: // a piece of another input
        {
            const std::string& other = m_pool[Below(m_pool.size())];
            input.insert(at, other.substr(Below(other.size()), 1 + Below(64)));
            break;
        }
        case 6: // digits, for texts
            for (std::size_t i = at; i < input.size(); ++i)
                if (std::isdigit(static_cast<unsigned char>(input[i])))
                {
                    // An unsigned difference wraps around when the second draw is larger; where
                    // the type has 64 bits the cast makes it negative, so numbers with a minus
                    // sign come up too.
                    input.replace(i, 1, std::to_string(static_cast<std::int64_t>(m_random() - m_random())));
                    break;
                }
            break;
        default: // deep nesting
            input.insert(at, std::string(Below(300), input.empty() ? '[' : input[Below(input.size())]));
        }
        // Kept inputs are changed again and again; without this limit of 65536 bytes they could
        // keep growing.
        if (input.size() > 1 << 16)
            input.resize(1 << 16);
    }

    const std::vector<std::string>& m_pool;
    std::mt19937 m_random{1}; // the same inputs in every run
};

/// True when the last input reached code that none before it did.
bool HasReachedNew()
{
    static std::uint8_t s_known[c_places];
    bool isNew = false;
    for (std::size_t i = 0; i < c_places; ++i)
    {
        // Only the order of magnitude of how often counts.
        std::uint8_t often = std::bit_floor(s_reached[i]);
        // A count of 5 and a later one of 7 both give bit 4, so the second isn't new; 8 sets a bit
        // of its own and is.
        isNew |= (often & ~s_known[i]) != 0;
        s_known[i] |= often;
    }
    return isNew;
}
} // namespace

/// Called at every branch of a build for fuzzing.
extern "C" __attribute__((no_sanitize_coverage, no_sanitize("address", "undefined"))) void
__sanitizer_cov_trace_pc()
{
    auto here = reinterpret_cast<std::uintptr_t>(__builtin_return_address(0));
    // Mixing in the last place counts steps from one branch to the next. The shift below makes A
    // to B differ from B to A.
    std::uint8_t& count = s_reached[(here ^ s_last) % c_places];
    // Stops at 255, since a wrap to 0 would look like code not reached.
    if (count != 255)
        ++count;
    s_last = here >> 1;
}

void Fuzz(const std::string& name, const std::vector<std::string>& seeds,
          const std::function<void(const std::string& input)>& read, double seconds)
{
    using Clock = std::chrono::steady_clock;
    if (const char* wanted = std::getenv("FUZZ_SECONDS"))
        seconds = std::atof(wanted);
    s_file = "fuzz-" + name;
    // The symbol is weak: without a sanitizer its address is null, and plain signal handlers do
    // the work.
    if (__sanitizer_set_death_callback)
        __sanitizer_set_death_callback(&LeaveInput);
    else
        for (int signal : {SIGSEGV, SIGABRT, SIGFPE, SIGBUS, SIGILL})
            std::signal(signal, &OnSignal);
    std::signal(SIGALRM, &OnSignal);

    std::vector<std::string> pool = seeds;
    auto run = [&](const std::string& input)
    {
        std::memset(s_reached, 0, sizeof s_reached);
        s_input = &input;
        alarm(20); // it hangs
        try
        {
            read(input);
        }
        catch (const std::exception&)
        {
        }
        alarm(0);
        s_input = nullptr;
        return HasReachedNew();
    };
    std::string corpus = "tests/corpus/" + name;
    if (Files::FolderExists(corpus))
        for (const Files::Entry& entry : *Files::List(corpus))
            pool.push_back(Files::ReadBytes(corpus + '/' + entry.name).ValueOr({}));
    for (const std::string& input : std::vector(pool))
        run(input);

    Mutator mutator(pool);
    std::int64_t tried = 0;
    // Zero seconds, which FUZZ_SECONDS also gives when it isn't a number, means 2000 tries rather
    // than a time limit.
    for (auto end = Clock::now() + std::chrono::duration<double>(seconds);
         seconds > 0 ? Clock::now() < end : tried < 2000; ++tried)
    {
        std::string input = mutator.Next();
        if (run(input))
            pool.push_back(std::move(input));
    }
    if (seconds > 0)
        std::printf("%s: %lld inputs, %zu of them found something new\n", name.c_str(),
                    static_cast<long long>(tried), pool.size() - seeds.size());
}
